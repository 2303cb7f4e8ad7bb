// What the records of a draw command carry for each type of item, and the item made from it.

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxellipse.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxstrokebase.h"

#include <QDebug>

namespace Board {

namespace {

const quint32 mostPoints = 100000;
const int widestPen = 50;
/** Nobody draws this many items. Ids made after such a number would soon start again from 0. */
const quint64 damagedSequence = quint64(1) << 47;
/** Comes in records of other boards only. */
const int foreignPressureStroke = 21;

bool isFinite(const ZelXTabletPoint &point)
{
    return qIsFinite(point.x()) && qIsFinite(point.y()) && qIsFinite(point.pressure());
}

} // namespace

ZelXShape *CommandDraw::createItem(bool realTime)
{
    ZelXShape *item = ZelXShape::createShape(m_shapeType, m_scene);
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
    // A sticker keeps the style of its grade.
    if (m_shapeType != ShapeGradeSticker) {
        item->setDashPattern(m_dashPattern);
        item->setPenWidth(m_penWidth);
        item->setLineColor(m_lineColor);
        item->setFillColor(m_fillColor);
    }

    const QPointF first = m_pendingPoints.first().pos();
    switch (item->getType()) {
    case ShapeStroke:
    case ShapeHighlighter:
        if (auto stroke = dynamic_cast<ZelXStrokeBase *>(item)) {
            if (!m_accelerationAllowed || item->getType() == ShapeHighlighter)
                stroke->setAccelerateEnabled(false);
        }
        item->drawPt(first, true, realTime);
        break;
    case ShapeCircle:
    case ShapeEllipse:
        if (auto ellipse = dynamic_cast<ZelXEllipse *>(item))
            ellipse->setDrawFromCenter(m_drawFromCenter);
        item->drawPt(first, true, realTime);
        break;
    case ShapePressureStroke:
        if (auto line = dynamic_cast<ZelXPressureLine *>(item))
            line->drawTPt(m_pendingPoints.first());
        break;
    case ShapeText:
        item->setPos(first.x(), first.y());
        break;
    case foreignPressureStroke:
        break;
    default:
        item->drawPt(first, true, realTime);
        break;
    }
    return item;
}

QByteArray CommandDraw::serialize()
{
    // Without a point there is nothing to show, and no other board hears of it.
    if (m_phase == PhaseStart && m_pointsToSend.isEmpty())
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
           << m_scene->normalizeY(first.y()) << m_scaleX << m_scaleY << m_rotation << m_lockFlags;
    switch (m_shapeType) {
    case ShapeStroke:
    case ShapeLine:
    case ShapeHighlighter:
        writeStyle(stream);
        break;
    case ShapeRectangle:
    case ShapeTriangle:
    case ShapeGradeSticker:
        writeStyle(stream);
        stream << m_fillColor;
        break;
    case ShapeCircle:
    case ShapeEllipse:
        writeStyle(stream);
        stream << m_fillColor << m_drawFromCenter;
        break;
    case ShapeText:
        stream << m_penWidth << m_lineColor;
        break;
    case ShapePressureStroke:
        stream << first.pressure();
        writeStyle(stream);
        break;
    case ShapePolygon:
        writeStyle(stream);
        stream << m_fillColor << m_polylineVisible;
        break;
    case ShapeArc:
        stream << m_penWidth << m_lineColor << m_scene->normalizeX(m_arc.radius) << m_arc.startAngle << m_arc.endAngle
               << m_arc.flags[0] << m_arc.flags[1] << m_arc.flags[2];
        writeDashes(stream);
        stream << m_fillColor;
        break;
    default:
        break;
    }
}

void CommandDraw::readStart(QDataStream &stream)
{
    double x = 0;
    double y = 0;
    stream >> m_shapeType >> m_shapeVersion >> m_itemId >> m_zValue >> x >> y >> m_scaleX >> m_scaleY >> m_rotation >>
        m_lockFlags;
    ZelXTabletPoint point(QPointF(m_scene->recoveryX(x), m_scene->recoveryY(y)));
    if (stream.status() != QDataStream::Ok || !isFinite(point)) {
        qWarning() << "draw record without a place on the board" << toKeyString();
        return;
    }
    // Items made here later must not take an id that this user has used elsewhere.
    if (m_view && m_uid == m_view->getUid() && m_itemId.sequence() < damagedSequence)
        m_view->setCurrentItemId(m_itemId.sequence());
    readTypeData(stream, point);
    m_firstPoint = point.pos();
    m_pendingPoints.append(point);
}

void CommandDraw::readTypeData(QDataStream &stream, ZelXTabletPoint &point)
{
    const auto readDashes = [&] {
        quint8 count = 0;
        stream >> count;
        m_dashPattern = readEntries(stream, count, [](QDataStream &in) {
            quint8 length = 0;
            in >> length;
            return double(length);
        });
    };
    const auto readPen = [&] {
        stream >> m_penWidth >> m_lineColor;
        if (m_penWidth < 1 || m_penWidth > widestPen)
            m_penWidth = 1;
    };
    const auto readStyle = [&] {
        readPen();
        readDashes();
    };
    const auto readPressure = [&] {
        double pressure = 0;
        stream >> pressure;
        point.setPressure(qIsFinite(pressure) ? pressure : 1.0);
    };

    switch (m_shapeType) {
    case ShapeStroke:
    case ShapeLine:
    case ShapeHighlighter:
        readStyle();
        break;
    case ShapeRectangle:
    case ShapeTriangle:
    case ShapeGradeSticker:
        readStyle();
        stream >> m_fillColor;
        break;
    case ShapeCircle:
    case ShapeEllipse:
        readStyle();
        stream >> m_fillColor >> m_drawFromCenter;
        break;
    case ShapeText:
        stream >> m_penWidth >> m_lineColor;
        break;
    case ShapePicture:
        stream >> m_picture.width >> m_picture.height >> m_picture.flags[0] >> m_picture.flags[1] >> m_picture.data >>
            m_picture.appendix;
        break;
    case ShapePressureStroke:
        readPressure();
        readStyle();
        break;
    case ShapePolygon:
        readStyle();
        stream >> m_fillColor >> m_polylineVisible;
        break;
    case ShapeArc: {
        double radius = 0;
        stream >> m_penWidth >> m_lineColor >> radius >> m_arc.startAngle >> m_arc.endAngle >> m_arc.flags[0] >>
            m_arc.flags[1] >> m_arc.flags[2];
        m_arc.radius = m_scene->recoveryX(radius);
        readDashes();
        stream >> m_fillColor;
        break;
    }
    case foreignPressureStroke: {
        double unused = 0;
        readPressure();
        stream >> unused;
        readPen();
        break;
    }
    case ShapeAudio:
    case ShapeVideo:
        stream >> m_picture.width >> m_picture.height >> m_media.duration >> m_media.fileId >> m_media.flags[0] >>
            m_media.flags[1] >> m_media.appendix;
        break;
    default:
        break;
    }
}

void CommandDraw::writeStyle(QDataStream &stream) const
{
    stream << m_penWidth << m_lineColor;
    writeDashes(stream);
}

void CommandDraw::writeDashes(QDataStream &stream) const
{
    if (m_dashPattern.size() % 2 != 0) {
        stream << quint8(0);
        return;
    }
    stream << quint8(m_dashPattern.size());
    for (double length : m_dashPattern)
        stream << quint8(int(length));
}

void CommandDraw::writeDrawing(QDataStream &stream) const
{
    stream << m_shapeType;
    switch (m_shapeType) {
    case ShapeStroke:
    case ShapeRectangle:
    case ShapeCircle:
    case ShapeEllipse:
    case ShapeLine:
    case ShapeTriangle:
    case ShapePressureStroke:
    case ShapePolygon:
    case ShapeHighlighter:
    case ShapeGradeSticker:
        stream << quint32(m_pointsToSend.size());
        for (const ZelXTabletPoint &point : m_pointsToSend) {
            stream << m_scene->normalizeX(point.x()) << m_scene->normalizeY(point.y());
            if (m_shapeType == ShapePressureStroke)
                stream << point.pressure();
        }
        break;
    case ShapeText:
        stream << m_text;
        break;
    case ShapeArc:
        stream << m_arc.endAngle << m_arc.flags[0];
        break;
    default:
        break;
    }
}

void CommandDraw::readDrawing(QDataStream &stream)
{
    // The type only tells the layout: the item and its type came with the start.
    quint8 type = 0;
    stream >> type;
    switch (type) {
    case ShapeStroke:
    case ShapeRectangle:
    case ShapeCircle:
    case ShapeEllipse:
    case ShapeLine:
    case ShapeTriangle:
    case ShapePolygon:
    case ShapeHighlighter:
    case ShapeGradeSticker:
        readPoints(stream, false);
        break;
    case ShapePressureStroke:
        readPoints(stream, true);
        break;
    case ShapeText:
        stream >> m_text;
        break;
    case ShapePicture:
        stream >> m_picture.flags[0] >> m_picture.flags[1] >> m_picture.data;
        break;
    case ShapeArc: {
        ArcData arc;
        stream >> arc.endAngle >> arc.flags[0];
        m_hasArcEnd = stream.status() == QDataStream::Ok && qIsFinite(arc.endAngle);
        if (m_hasArcEnd)
            m_arc = arc;
        break;
    }
    default:
        break;
    }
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
