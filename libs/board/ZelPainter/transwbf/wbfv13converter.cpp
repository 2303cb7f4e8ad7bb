/*
 * Converts documents of version 13 or 14, which are binary JSON, into the stream form of version
 * 30. convert() checks the document's marks, then chooses a class for each item by its type, lets
 * it read the JSON and, unless the item is skipped, write its header and record. Places change
 * twice on the way: read() turns them into the units of version 15, and write() turns those into
 * shares of the board.
 */
#include "transwbf/wbfv13converter.h"

#include "ZelPainterBase/painttypes.h"
#include "transwbf/binaryjson.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QJsonArray>
#include <QJsonObject>

#include <cmath>
#include <limits>
#include <memory>

namespace {

/** The old board's units begin so far above its items. */
const double topOfBoard = 14700;

double number(const QJsonObject &object, const char *key)
{
    return object.value(QLatin1String(key)).toDouble();
}

/** Halves go upward. */
double wholeNumber(const QJsonObject &object, const char *key)
{
    return std::floor(number(object, key) + 0.5);
}

double boardUnits(double hundredths)
{
    // Hundredths of the board's width, for vertical places too: 50 becomes 640.
    return 1280 * hundredths / 100;
}

QPointF point(const QJsonObject &object)
{
    return QPointF(number(object, "pointX"), number(object, "pointY"));
}

QPointF place(const QJsonObject &object)
{
    return QPointF(boardUnits(number(object, "pointX")), boardUnits(number(object, "pointY")));
}

QColor colour(const QJsonObject &object)
{
    // A missing part counts as 0, so a colour without alpha is fully transparent.
    const auto part = [&object](const char *key) { return qBound(0, object.value(QLatin1String(key)).toInt(), 255); };
    return QColor(part("red"), part("green"), part("blue"), part("alpha"));
}

/** Whatever the document says, the result is one of the type's numbers. */
template <typename Integer>
Integer limited(double value)
{
    using Limits = std::numeric_limits<Integer>;
    // Casting a double from outside the type's range is undefined, so it is bounded first: 70000
    // becomes 65535 as a quint16. NaN and the infinities become 0.
    return std::isfinite(value) ? Integer(qBound<double>(Limits::min(), value, Limits::max())) : Integer(0);
}

} // namespace

/** The items of such a document, one class for each kind. */
namespace WBFV13Adapter {

class ZelShape
{
public:
    virtual ~ZelShape() = default;

    /** Whoever reads a kind of item decides whether it is skipped. */
    virtual void read(const QJsonObject &item, bool &skip)
    {
        m_shape.id.id = QUuid(item.value(QStringLiteral("id")).toString());
        // Rounded and bounded as in convert(), so that the type written is the one by which the
        // class was chosen.
        m_shape.type = limited<quint16>(wholeNumber(item, "shapeType"));
        m_shape.layer = limited<qint32>(wholeNumber(item, "zValue"));
        // The derived classes call this first, and moved() then has the last word. A stroke
        // without points never gets there and stays skipped.
        skip = true;
    }
    virtual void write(QDataStream &stream) const = 0;

protected:
    /** The place in the units of version 15. What lies below the board is skipped. */
    static QPointF moved(QPointF place, bool &skip)
    {
        // Each call sets this anew. A y of 0 is the lowest that is kept and becomes 14700; -14700
        // becomes 0, for which toShare() gives 14700 / 29500, about 0.498.
        skip = place.y() > 0;
        return QPointF(place.x(), place.y() + topOfBoard);
    }

    // Rotation and scale aren't read from the item and keep 0 and 1.
    WbfObject::_tagShape m_shape;
};

class ZelTraceline : public ZelShape
{
public:
    void read(const QJsonObject &item, bool &skip) override
    {
        ZelShape::read(item, skip);
        const QJsonObject pen = item.value(QStringLiteral("pen")).toObject();
        // Without the lower bound a negative width would become a huge unsigned one.
        m_penWidth = quint32(qMax(0, pen.value(QStringLiteral("penWidth")).toInt()));
        m_penColour = colour(pen.value(QStringLiteral("penColor")).toObject());
        // Only the origin is in hundredths; the points are relative to it and already in units.
        // With an origin at x = 25 and a point at 10, the result is 320 + 10 = 330.
        const QPointF origin = place(item.value(QStringLiteral("pos")).toObject());
        // The last point decides whether the stroke is skipped.
        for (const QJsonValue &data : item.value(QStringLiteral("data")).toArray())
            m_points.append(moved(point(data.toObject()) + origin, skip));
    }

    void write(QDataStream &stream) const override
    {
        stream << m_shape << OldBoard::stroke(m_penWidth, m_penColour, m_points);
    }

private:
    quint32 m_penWidth = 0;
    QColor m_penColour;
    QVector<QPointF> m_points;
};

class ZelText : public ZelShape
{
public:
    void read(const QJsonObject &item, bool &skip) override
    {
        ZelShape::read(item, skip);
        m_text = item.value(QStringLiteral("text")).toString();
        m_colour = colour(item.value(QStringLiteral("textColor")).toObject());
        m_fontSize = limited<quint32>(boardUnits(number(item, "fontSize")));
        m_place = moved(place(item.value(QStringLiteral("data")).toObject()), skip);
    }

    void write(QDataStream &stream) const override
    {
        const QPointF share = OldBoard::toShare(m_place.x(), m_place.y());
        stream << m_shape
               << WbfObject::_tagText{share.x(), share.y(), m_fontSize, m_colour, Board::_tagBinary(m_text.toUtf8())};
    }

private:
    QPointF m_place;
    QString m_text;
    QColor m_colour;
    quint32 m_fontSize = 0;
};

class ZelPixmap : public ZelShape
{
public:
    void read(const QJsonObject &item, bool &skip) override
    {
        ZelShape::read(item, skip);
        m_xScale = boardUnits(number(item, "xscale"));
        m_yScale = boardUnits(number(item, "yscale"));
        if (item.contains(QStringLiteral("vscale")))
            m_viewScale = boardUnits(number(item, "vscale"));
        if (item.value(QStringLiteral("isLocked")).toBool())
            m_shape.flags = 1;
        m_picture = item.value(QStringLiteral("pixmap")).toString();
        m_place = moved(place(item.value(QStringLiteral("data")).toObject()), skip);
    }

    void write(QDataStream &stream) const override
    {
        const QPointF share = OldBoard::toShare(m_place.x(), m_place.y());
        // One byte for each character of the JSON string; the same bytes are measured and stored.
        const QByteArray picture = m_picture.toLatin1();
        const QSize size = OldBoard::pictureSize(picture);
        // Takes back what boardUnits() did in read(): a vscale of 1 was kept as 12.8 and is 1
        // again, so a picture 640 pixels wide gets the width 640 / 1280 = 0.5.
        const double viewScale = m_viewScale * 100 / 1280;
        stream << m_shape
               << WbfObject::_tagPixmap{share.x(),
                                        share.y(),
                                        m_xScale * 100 / 1280,
                                        m_yScale * 100 / 1280,
                                        size.width() * viewScale / OldBoard::width,
                                        size.height() * viewScale / OldBoard::height,
                                        Board::_tagBinary(picture)};
    }

private:
    QPointF m_place;
    QString m_picture;
    double m_xScale = 0;
    double m_yScale = 0;
    double m_viewScale = 1;
};

static std::unique_ptr<ZelShape> createShape(quint16 type)
{
    switch (type) {
    case ShapeStroke:
        return std::make_unique<ZelTraceline>();
    case ShapeText:
        return std::make_unique<ZelText>();
    case ShapePicture:
        return std::make_unique<ZelPixmap>();
    default:
        return nullptr;
    }
}

} // namespace WBFV13Adapter

QByteArray WbfV13Converter::convert(QByteArray &document)
{
    qCInfo(logDocuments) << "unsupport wbf format";
    const QJsonObject board = BinaryJson::read(document);
    const quint16 version = quint16(board.value(QStringLiteral("version")).toInt());
    // Bytes that can't be read gave an empty object, whose pagenum counts as 0, so they end here
    // too.
    if (board.value(QStringLiteral("pagenum")).toInt() != 100 || (version != 13 && version != 14) ||
        board.value(QStringLiteral("docid")).toString() != QLatin1String("vezazedirizov"))
        return QByteArray();

    for (const QJsonValue &value : board.value(QStringLiteral("items")).toArray()) {
        const QJsonObject item = value.toObject();
        const auto shape = WBFV13Adapter::createShape(limited<quint16>(wholeNumber(item, "shapeType")));
        if (!shape) {
            leaveOutItem();
            continue;
        }
        bool skip = false;
        shape->read(item, skip);
        // nextItem() raises the count in the head, so it is called only for an item that is
        // written. A skipped item isn't reported as left out, unlike one of an unknown kind.
        if (!skip)
            shape->write(nextItem());
    }
    // A document without items still gives a head, so it differs from the empty bytes of a refused
    // one.
    return finish();
}
