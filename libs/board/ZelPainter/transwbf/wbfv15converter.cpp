/*
 * Reads a version 15 document item by item and writes each readable one again as the shape and
 * record types of the outer WbfObject namespace. convert checks the head and lets convertItem take
 * one item after another from the same stream; a converted overload rebuilds the record and
 * nextItem() receives the result. The stream's status is the shared sign of a document that ends
 * too early, so it is asked after a record is read and before anything is written.
 */
#include "transwbf/wbfv15converter.h"

#include "ZelPainterBase/painttypes.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QtEndian>

/** The records of version 15, which are only read. */
namespace WBFV15 {
namespace WbfObject {

struct _tagShape
{
    quint16 type = 255;
    quint16 layer = 0;
    quint32 flags = 0;
    Board::UUID id;
    float x = 0;
    float y = 0;
};

// The order is the format: a field read out of turn shifts whatever follows in the stream.
static QDataStream &operator>>(QDataStream &stream, _tagShape &shape)
{
    return stream >> shape.type >> shape.layer >> shape.flags >> shape.id >> shape.x >> shape.y;
}

/** Its points are pairs of x and y in single precision, 8 bytes a point. */
using _tagStroke = ::WbfObject::_tagStroke;

struct _tagText
{
    quint32 fontSize = 0;
    ZelXColor color;
    Board::_tagBinary text;
};

static QDataStream &operator>>(QDataStream &stream, _tagText &text)
{
    return stream >> text.fontSize >> text.color >> text.text;
}

struct _tagPixmap
{
    float xScale = 1;
    float yScale = 1;
    float viewScale = 1;
    Board::_tagBinary picture;
};

static QDataStream &operator>>(QDataStream &stream, _tagPixmap &pixmap)
{
    return stream >> pixmap.xScale >> pixmap.yScale >> pixmap.viewScale >> pixmap.picture;
}

} // namespace WbfObject
} // namespace WBFV15

namespace Old = WBFV15::WbfObject;

namespace {

const int bytesPerPoint = 2 * sizeof(float);

// The points lie in one block of little-endian floats that the stream hands over undecoded, so
// they are taken apart here: point 3 has its x at byte 24 and its y at byte 28. usablePoints, not
// pointCount, bounds the walk over the block.
WbfObject::_tagStroke converted(const Old::_tagStroke &old)
{
    const int count = int(old.usablePoints(bytesPerPoint));
    QVector<QPointF> points;
    points.reserve(count);
    const char *bytes = old.points.data();
    for (int i = 0; i < count; ++i, bytes += bytesPerPoint)
        points.append(QPointF(qFromLittleEndian<float>(bytes), qFromLittleEndian<float>(bytes + sizeof(float))));
    return OldBoard::stroke(old.penWidth, old.color, points);
}

WbfObject::_tagText converted(const Old::_tagText &old, QPointF place)
{
    return {place.x(), place.y(), old.fontSize, old.color, old.text};
}

WbfObject::_tagPixmap converted(const Old::_tagPixmap &old, QPointF place)
{
    // The size in pixels is found from the picture's bytes, then scaled and divided by the old
    // board's: 400 pixels at a viewScale of 0.5 become 200 / OldBoard::width.
    const QSize size = OldBoard::pictureSize(old.picture.bytes);
    // Those boards multiplied in single precision.
    const float width = float(size.width()) * old.viewScale;
    const float height = float(size.height()) * old.viewScale;
    return {place.x(),  place.y(), old.xScale, old.yScale, width / OldBoard::width, height / OldBoard::height,
            old.picture};
}

} // namespace

QByteArray WbfV15Converter::convert(QByteArray &document)
{
    WbfObject::_tagHead head;
    QDataStream stream(document);
    stream >> head;
    const bool isWhole = stream.status() == QDataStream::Ok;
    if (!isWhole || head.version != 15 || head.pages != 50 || head.magic != "wbf") {
        qCInfo(logDocuments) << "unsupported wbf, version error or page num error!";
        return QByteArray();
    }
    // count comes from the document, so the status ends the loop at the first failed read, however
    // large the number is.
    for (quint32 i = 0; i < head.count && stream.status() == QDataStream::Ok; ++i)
        convertItem(stream);
    return finish();
}

void WbfV15Converter::convertItem(QDataStream &stream)
{
    Old::_tagShape old;
    stream >> old;
    WbfObject::_tagShape shape;
    shape.type = old.type;
    shape.layer = old.layer;
    shape.flags = old.flags;
    shape.id = old.id;
    const QPointF place = OldBoard::toShare(old.x, old.y);

    const auto isWhole = [&stream] { return stream.status() == QDataStream::Ok; };
    Old::_tagStroke stroke;
    Old::_tagText text;
    Old::_tagPixmap pixmap;
    switch (old.type) {
    case ShapeStroke:
        stream >> stroke;
        // nextItem() waits until the record is known to be complete, or a shape would be written
        // without its record. Strokes hand over no place, since their points say where they lie.
        if (isWhole() && stroke.usablePoints(bytesPerPoint) > 0)
            nextItem() << shape << converted(stroke);
        else if (stroke.pointCount > 0)
            leaveOutItem();
        break;
    case ShapeText:
        stream >> text;
        if (isWhole())
            nextItem() << shape << converted(text, place);
        break;
    case ShapePicture:
        stream >> pixmap;
        if (isWhole())
            nextItem() << shape << converted(pixmap, place);
        break;
    default:
        // Its record, if it has one, is taken for the next item.
        leaveOutItem();
        break;
    }
    if (!isWhole())
        leaveOutItem();
}
