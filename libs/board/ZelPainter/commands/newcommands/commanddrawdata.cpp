// The records of a draw command, and the item made from them. What is special to a type is read and written by the
// item.

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/recordentries.h"
#include "scene/itemids.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxtraceline.h"

#include <QDebug>

namespace Board {

namespace {

const quint32 mostPoints = 100000;
/** Nobody draws this many items. Ids made after such a number would soon start again from 0. */
const quint64 damagedSequence = quint64(1) << 47;

bool isFinite(const ZelXTabletPoint &point)
{
    return UBGeometryUtils::isFinitePoint(point.pos()) && qIsFinite(point.pressure());
}

/**
 * Whether the records of a growing item hold points. The type in the record decides, not the item: what took the place
 * of a recognised stroke goes on with the points of the stroke.
 */
bool growsByPoints(int type)
{
    return type != ShapeText && type != ShapePicture && type != ShapeArc && type != ShapeAudio && type != ShapeVideo;
}

QByteArray readRest(QDataStream &stream)
{
    return stream.device()->readAll();
}

} // namespace

ZelXShape *CommandDraw::createItem(bool realTime)
{
    // Nobody draws a group, and nothing would ever delete one that waits for a package.
    ZelXShape *item = m_shapeType == ShapeGroup ? nullptr : ZelXShape::createShape(m_shapeType, m_scene);
    if (!item)
        return nullptr;
    item->setDrawCommand(this);
    item->setItemId(m_itemId);
    item->setOperatorUid(m_uid);
    item->setVersion(m_shapeVersion);
    item->setZValue(m_zValue);
    item->setOwnerUid(m_uid);
    item->setPosAndRotation(0.0, 0.0, m_rotation);
    item->setCenterAndScale(0.0, 0.0, m_scaleX, m_scaleY);
    item->setFlags(m_lockFlags);
    if (auto stroke = dynamic_cast<ZelXStrokeBase *>(item); stroke && !m_accelerationAllowed)
        stroke->setAccelerateEnabled(false);
    if (m_firstExecution) {
        pressItem(item);
    } else {
        QDataStream stream(m_startFields);
        item->decodeDrawFields(stream, m_pendingPoints.first());
        m_startFields.clear();
        if (stream.status() == QDataStream::ReadCorruptData) {
            delete item;
            return nullptr;
        }
    }
    auto *line = dynamic_cast<ZelXTraceline *>(item);
    const bool hasTail = line && line->isSmoothEnabled();
    item->startDrawing(m_pendingPoints.first(), realTime);
    // A line that is dashed from the start has no tail. The original of a copy may have got its dashes later.
    if (line && !m_firstExecution)
        line->setSmoothEnabled(hasTail);
    if (item->hasPlace())
        return item;
    qCWarning(logBoard) << "draw record without a place on the board" << toKeyString();
    delete item;
    return nullptr;
}

void CommandDraw::pressItem(ZelXShape *item)
{
    item->setDrawPen(m_penWidth, m_lineColor, m_dashPattern);
    ZelXTabletPoint &first = m_pendingPoints.first();
    first = ZelXTabletPoint(item->takePress(first.pos(), m_pressModifiers), first.pressure());
}

QByteArray CommandDraw::serialize()
{
    // Without a point there is nothing to show, and no other board hears of it.
    if (m_phase == PhaseStart && (!m_item || m_pointsToSend.isEmpty()))
        return QByteArray();
    QByteArray record = CommandHeader::serialize();
    QDataStream stream(&record, QIODevice::Append);
    if (m_phase == PhaseStart)
        writeStart(stream);
    else if (m_phase == PhaseRunning)
        writeDrawing(stream);
    return record;
}

void CommandDraw::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    clearTracelineOption(); // the panel draws only where the pen is
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    if (m_phase == PhaseStart)
        readStart(stream);
    else if (m_phase == PhaseRunning)
        readDrawing(stream);
    m_pointsToSend = m_pendingPoints;
}

void CommandDraw::writeStart(QDataStream &stream)
{
    const ZelXTabletPoint first = m_pointsToSend.takeFirst();
    stream << m_shapeType << m_shapeVersion << m_itemId << m_zValue << m_scene->normalizeX(first.x())
           << m_scene->normalizeY(first.y()) << m_scaleX << m_scaleY << m_rotation << m_item->getFlags();
    m_item->encodeDrawFields(stream);
}

void CommandDraw::readStart(QDataStream &stream)
{
    double x = 0;
    double y = 0;
    stream >> m_shapeType >> m_shapeVersion >> m_itemId >> m_zValue >> x >> y >> m_scaleX >> m_scaleY >> m_rotation >>
        m_lockFlags;
    const ZelXTabletPoint point(QPointF(m_scene->recoveryX(x), m_scene->recoveryY(y)));
    if (stream.status() != QDataStream::Ok || !isFinite(point)) {
        qCWarning(logBoard) << "draw record without a place on the board" << toKeyString();
        return;
    }
    // Items made here later must not take an id that this user has used elsewhere.
    ItemIds &ids = m_scene->itemIds();
    if (m_uid == ids.userId() && m_itemId.sequence() < damagedSequence)
        ids.passOver(m_itemId.sequence());
    m_startFields = readRest(stream);
    m_pendingPoints.append(point);
}

void CommandDraw::writeDrawing(QDataStream &stream) const
{
    stream << m_shapeType;
    if (!growsByPoints(m_shapeType)) {
        if (m_item)
            m_item->encodeDrawing(stream);
        return;
    }
    stream << quint32(m_pointsToSend.size());
    for (const ZelXTabletPoint &point : m_pointsToSend) {
        stream << m_scene->normalizeX(point.x()) << m_scene->normalizeY(point.y());
        if (m_shapeType == ShapePressureStroke)
            stream << point.pressure();
    }
}

void CommandDraw::readDrawing(QDataStream &stream)
{
    quint8 type = 0;
    stream >> type;
    if (growsByPoints(type))
        readPoints(stream, type == ShapePressureStroke);
    else
        m_drawing = readRest(stream);
}

void CommandDraw::readPoints(QDataStream &stream, bool withPressure)
{
    quint32 count = 0;
    stream >> count;
    if (count > mostPoints)
        return;
    const auto readPoint = [this, withPressure](QDataStream &in) {
        double x = 0;
        double y = 0;
        double pressure = 1.0;
        in >> x >> y;
        if (withPressure)
            in >> pressure;
        return ZelXTabletPoint(QPointF(m_scene->recoveryX(x), m_scene->recoveryY(y)), pressure);
    };
    for (const ZelXTabletPoint &point : readEntries(stream, count, readPoint)) {
        if (isFinite(point))
            m_pendingPoints.append(point);
    }
}

} // namespace Board
