/*
 * Turns items into byte records and back, in a full form and a compact one. A record is a header
 * of type, length, identity and placing, then a payload that item classes fill through
 * writePayload and readPayload and that is empty by default. Reading starts behind type and
 * length, takes the fields in the order of writing and ends with updateGeometry. Looks reuse the
 * payload without the identity, and draw records have a field order of their own. The free
 * functions at the end carry blocks of coordinates and the pen records of older documents.
 */
#include "zelx/zelxrecord.h"

#include "scene/itemids.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <QDataStream>
#include <QtEndian>

namespace {

// Both lengths count the type and the length field too. The compact one is 1 + 4 + 1 + 2 for type,
// length, version and index, 4 + 4 for layer and flags and 3 * 4 for the single-precision numbers,
// which makes 28. A field added to writeRecord changes these as well.
const quint32 fullHeaderLength = 62;
const quint32 compactHeaderLength = 28;
// Of a newer record only the header is taken. Its payload stays unread, and the item keeps what
// its constructor gave it.
const quint8 newestFullVersion = 40;
const quint8 newestCompactVersion = 50;

// The form decides the size on both sides, so a write and its read must name the same CompactType.
template <typename CompactType>
void writeNumber(QDataStream &stream, const ZelXShape::RecordForm &form, int number)
{
    if (form.compact)
        stream << CompactType(number);
    else
        stream << qint32(number);
}

template <typename CompactType>
int readNumber(QDataStream &stream, const ZelXShape::RecordForm &form)
{
    CompactType small = 0;
    qint32 number = 0;
    if (form.compact)
        stream >> small;
    else
        stream >> number;
    return form.compact ? small : number;
}

} // namespace

void ZelXShape::encode(QDataStream &stream, int mode, int layer)
{
    writeRecord(stream, {false, mode, false}, layer);
}

void ZelXShape::encodeZip(QDataStream &stream, int mode, int layer, bool flag)
{
    writeRecord(stream, {true, mode, flag}, layer);
}

/** The payload first: the header tells its length. */
void ZelXShape::writeRecord(QDataStream &stream, const RecordForm &form, int layer)
{
    QByteArray payload;
    QDataStream body(&payload, QIODevice::WriteOnly);
    // The payload is copied raw behind the header, so its numbers must already have the precision
    // of the outer stream.
    body.setFloatingPointPrecision(stream.floatingPointPrecision());
    writePayload(body, form);

    const quint32 headerLength = form.compact ? compactHeaderLength : fullHeaderLength;
    stream << quint8(m_type) << headerLength + quint32(payload.size()) << m_version;
    if (form.compact)
        stream << m_itemIndex;
    else
        stream << m_itemId << m_ownerUid;
    stream << qint32(layer) << m_flags << m_rotation << m_scaleX << m_scaleY;
    stream.writeRawData(payload.constData(), payload.size());
}

void ZelXShape::decode(QDataStream &stream, TransMatrix m)
{
    stream >> m_version >> m_itemId >> m_ownerUid;
    readPlacing(stream);
    if (m_version <= newestFullVersion)
        readPayload(stream, m, {});
    updateGeometry();
}

void ZelXShape::decodeZip(QDataStream &stream, TransMatrix m, bool flag)
{
    stream >> m_version >> m_itemIndex;
    // A compact record carries only the index, from which the scene makes an id. The owner isn't
    // stored either and stays as it was.
    if (m_scene)
        m_itemId = m_scene->itemIds().newItemId(m_itemIndex);
    readPlacing(stream);
    if (m_version <= newestCompactVersion)
        readPayload(stream, m, {true, 0, flag});
    updateGeometry();
}

void ZelXShape::readPlacing(QDataStream &stream)
{
    qint32 layer;
    double rotation, scaleX, scaleY;
    stream >> layer >> m_flags >> rotation >> scaleX >> scaleY;
    // Only the field is set here. The graphics side gets its z value through setZValue.
    m_layer = layer;
    setRotationAngle(rotation);
    setScaleFactors(scaleX, scaleY);
}

// The compact form tells all of every class. In a stream of double precision it loses nothing.
static const ZelXShape::RecordForm lookForm{true, 0, true};

QByteArray ZelXShape::getLook()
{
    QByteArray look;
    QDataStream stream(&look, QIODevice::WriteOnly);
    stream << m_rotation << m_scaleX << m_scaleY;
    writePayload(stream, lookForm);
    return look;
}

void ZelXShape::setLook(const QByteArray &look)
{
    // A QDataStream has double precision unless told otherwise, so this agrees with getLook. The
    // default matrix neither moves nor stretches the points.
    QDataStream stream(look);
    double rotation, scaleX, scaleY;
    stream >> rotation >> scaleX >> scaleY;
    setRotationAngle(rotation);
    setScaleFactors(scaleX, scaleY);
    readPayload(stream, TransMatrix(), lookForm);
    updateGeometry();
}

void ZelXShape::writePayload(QDataStream &, const RecordForm &) {}

void ZelXShape::readPayload(QDataStream &, const TransMatrix &, const RecordForm &) {}

// One byte in the compact form, which has room for widths up to 255.
void ZelXShape::writePenWidth(QDataStream &stream, const RecordForm &form) const
{
    writeNumber<quint8>(stream, form, m_penWidth);
}

void ZelXShape::readPenWidth(QDataStream &stream, const RecordForm &form)
{
    m_penWidth = readNumber<quint8>(stream, form);
}

// Two bytes in the compact form, which has room for counts up to 65535.
void ZelXShape::writeCount(QDataStream &stream, const RecordForm &form, int count)
{
    writeNumber<quint16>(stream, form, count);
}

int ZelXShape::readCount(QDataStream &stream, const RecordForm &form)
{
    return readNumber<quint16>(stream, form);
}

void ZelXShape::encodeDrawStart(QDataStream &stream)
{
    stream << m_version << m_itemId << qint32(m_layer);
    writePoint(stream, drawOrigin());
    // The scales come before rotation and flags here, unlike in writeRecord, so readPlacing
    // doesn't fit this record.
    stream << m_scaleX << m_scaleY << m_rotation << m_flags;
    encodeDrawFields(stream);
}

QPointF ZelXShape::drawOrigin() const
{
    return QPointF(m_originX, m_originY);
}

void ZelXShape::encodeDrawFields(QDataStream &) {}

void ZelXShape::decodeDrawFields(QDataStream &, ZelXTabletPoint &) {}

void ZelXShape::encodeDrawing(QDataStream &) {}

void ZelXShape::decodeDrawing(QDataStream &) {}

void ZelXShape::encodeDrawEnd(QDataStream &) {}

void ZelXShape::writePoint(QDataStream &stream, QPointF scenePoint) const
{
    stream << m_scene->normalizeX(scenePoint.x()) << m_scene->normalizeY(scenePoint.y());
}

QPointF ZelXShape::readPoint(QDataStream &stream, TransMatrix m) const
{
    double x, y;
    stream >> x >> y;
    return placedPoint(x, y, m, *m_scene);
}

QPointF placedPoint(double x, double y, const ZelXShape::TransMatrix &m, const ZelGraphicsScene &scene)
{
    // The scale applies to the stored share, the offset to the scene position. For x = 0.25, a
    // scale of 2 and an offset of 10 this gives recoveryX(0.5) + 10.
    return QPointF(scene.recoveryX(x * m.xScale) + m.xOffset, scene.recoveryY(y * m.yScale) + m.yOffset);
}

template <typename Number>
static void writeNumbersAs(QDataStream &stream, const QVector<double> &numbers)
{
    QByteArray bytes(numbers.size() * int(sizeof(Number)), Qt::Uninitialized);
    char *place = bytes.data();
    for (double number : numbers) {
        // Big-endian is the default byte order of QDataStream, so the block looks like numbers
        // streamed one at a time.
        qToBigEndian(Number(number), place);
        place += sizeof(Number);
    }
    stream.writeRawData(bytes.constData(), bytes.size());
}

template <typename Number>
static QVector<double> readNumbersAs(QDataStream &stream, int count)
{
    QByteArray bytes(count * int(sizeof(Number)), Qt::Uninitialized);
    // A short read drops a number that isn't whole: 20 bytes of doubles give 2. A failed read
    // returns -1, which the division turns into 0.
    const int there = stream.readRawData(bytes.data(), bytes.size()) / int(sizeof(Number));
    QVector<double> numbers(there);
    const char *place = bytes.constData();
    for (double &number : numbers) {
        number = qFromBigEndian<Number>(place);
        place += sizeof(Number);
    }
    return numbers;
}

void writeNumbers(QDataStream &stream, const QVector<double> &numbers)
{
    if (stream.floatingPointPrecision() == QDataStream::SinglePrecision)
        writeNumbersAs<float>(stream, numbers);
    else
        writeNumbersAs<double>(stream, numbers);
}

QVector<double> readNumbers(QDataStream &stream, int count)
{
    if (stream.floatingPointPrecision() == QDataStream::SinglePrecision)
        return readNumbersAs<float>(stream, count);
    return readNumbersAs<double>(stream, count);
}

ZelXPenRecord readPenRecord(QDataStream &stream, const ZelGraphicsScene *scene)
{
    WbfObject::_tagStroke stored;
    stream >> stored;
    const int count = int(stored.usablePoints());
    // The stored stroke may hold fewer points than its pointCount says. Only the usable ones are
    // read below, and isCut remembers the difference.
    ZelXPenRecord record{int(stored.penWidth), stored.color, {}, quint32(count) < stored.pointCount};
    record.points.reserve(count);
    const char *bytes = stored.points.data();
    for (int i = 0; i < count; ++i, bytes += 2 * sizeof(double)) {
        // The points are little-endian pairs of doubles, 16 bytes each, whatever byte order and
        // precision the stream has.
        const double x = qFromLittleEndian<double>(bytes);
        const double y = qFromLittleEndian<double>(bytes + sizeof(double));
        record.points.append(QPointF(scene->recoveryX(x), scene->recoveryY(y)));
    }
    return record;
}
