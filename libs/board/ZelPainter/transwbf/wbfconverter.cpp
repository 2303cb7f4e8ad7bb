/*
 * Brings old documents up to version 30 and holds what the converters of the single layouts share.
 * The static methods read the head, choose by its version and return or save the result. A
 * converter calls nextItem() for each item and writes to the stream it gets; finish() then puts
 * the head in front. OldBoard turns the old units into shares of the board.
 */
#include "transwbf/wbfconverter.h"

#include "transwbf/wbfv13converter.h"
#include "transwbf/wbfv15converter.h"
#include "zel_guard/picturefile.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>
#include <QFile>
#include <QtEndian>

namespace {

WbfObject::_tagHead readHead(const QByteArray &data)
{
    WbfObject::_tagHead head;
    QDataStream stream(data);
    stream >> head;
    return head;
}

QByteArray convertBy(WbfConverter &converter, QByteArray &data, bool &hasLeftOutItems)
{
    const QByteArray converted = converter.convert(data);
    hasLeftOutItems = converter.hasLeftOutItems();
    return converted;
}

} // namespace

QByteArray WbfConverter::upgraded(QByteArray data, bool &hasLeftOutItems)
{
    hasLeftOutItems = false;
    const WbfObject::_tagHead head = readHead(data);
    const bool isOurs = head.magic == "wbf";
    if (head.version == 40 || (isOurs && (head.version >= 30 || head.version == 20)))
        return data;
    if (isOurs && head.version == 15) {
        WbfV15Converter converter;
        return convertBy(converter, data, hasLeftOutItems);
    }
    // Nothing needs to be tested for this layout here: convert() checks the document itself and
    // gives empty bytes for any other.
    WbfV13Converter converter;
    return convertBy(converter, data, hasLeftOutItems);
}

bool WbfConverter::versionUpgrade(QString &source, QString &target)
{
    QFile file(source);
    if (!file.open(QIODevice::ReadOnly)) {
        qCWarning(logDocuments) << "Couldn't open file.";
        return false;
    }
    QByteArray data = file.readAll();
    file.close();

    const WbfObject::_tagHead head = readHead(data);
    if (head.magic == "wbf" && (head.version == 30 || head.version == 20))
        return true;
    bool hasLeftOutItems = false;
    QByteArray converted = head.version < 20 ? upgraded(data, hasLeftOutItems) : QByteArray();
    // Without converted bytes save() isn't called, so a failed conversion leaves the target as it
    // was.
    return !converted.isEmpty() && save(target, converted);
}

bool WbfConverter::save(QString path, QByteArray &bytes)
{
    if (ZelXDataMgr::replaceFile(path, bytes))
        return true;
    qCWarning(logDocuments) << "Couldn't open save file.";
    return false;
}

QDataStream &WbfConverter::nextItem()
{
    ++m_count;
    return m_stream;
}

QByteArray WbfConverter::finish() const
{
    WbfObject::_tagHead head;
    head.version = 30;
    head.pages = 50;
    head.count = m_count;
    QByteArray document;
    QDataStream stream(&document, QIODevice::WriteOnly);
    stream << head;
    // The items were collected apart because the head before them needs their final count.
    return document + m_items;
}

QPointF OldBoard::toShare(double x, double y)
{
    // The corner (-640, -14700) becomes (0, 0) and the opposite one, (640, 14800), becomes (1, 1).
    return QPointF((x + 640) / width, (y + 14700) / height);
}

QSize OldBoard::pictureSize(const QByteArray &picture)
{
    // An invalid QSize has sides of -1, which expandedTo() raises to 0, so no negative size gets
    // into a record.
    return PictureFile::sizeFromData(picture).expandedTo(QSize(0, 0));
}

WbfObject::_tagStroke OldBoard::stroke(quint32 penWidth, const ZelXColor &colour, const QVector<QPointF> &points)
{
    WbfObject::_tagStroke stroke;
    stroke.penWidth = penWidth;
    stroke.color = colour;
    stroke.pointCount = quint32(points.size());
    stroke.points.bytes.resize(points.size() * int(2 * sizeof(double)));
    char *bytes = stroke.points.bytes.data();
    for (const QPointF &point : points) {
        const QPointF share = toShare(point.x(), point.y());
        // Written by hand, since the stream's own doubles would be big-endian. Three points fill
        // 48 bytes.
        qToLittleEndian(double(share.x()), bytes);
        qToLittleEndian(double(share.y()), bytes + sizeof(double));
        bytes += 2 * sizeof(double);
    }
    return stroke;
}
