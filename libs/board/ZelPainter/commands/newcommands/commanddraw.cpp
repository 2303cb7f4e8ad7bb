#include "commands/newcommands/commanddraw.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/paintparam.h"
#include "commands/newcommands/commandgroups.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/performancestatistics.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtraceline.h"

#include <QDebug>
#include <QGuiApplication>

#include <cmath>

namespace Board {

namespace {

/** A drag this close to a square becomes one. */
const double squareSnap = 3.0;
/** A line needs two different ends. */
const double shortestLine = 0.1;
const double smallestMarkedSquare = 20.0;

} // namespace

CommandDraw::CommandDraw(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeDraw;
}

CommandDraw::~CommandDraw() = default;

void CommandDraw::drawPt(ShapeType type, const ZelXTabletPoint &point, bool)
{
    m_applied = false;
    m_done = false;
    m_isRealTime = true;
    m_phase = PhaseStart;
    m_shapeType = quint8(type);
    m_itemId = m_view->createNewItemId();
    m_zValue = m_scene->getMaxZValue() + 1;
    m_scene->updateZValueRange(m_zValue);

    const PaintParam *param = m_scene->getPaintParam();
    const bool isText = type == ShapeText;
    m_penWidth = isText ? param->getTextFontSize() : param->getLineWidth();
    m_lineColor = isText ? param->getTextColor() : param->getLineColor();
    m_dashPattern = ZelGraphicsView::getLineStyleData(param->getLineStyle(), m_penWidth);
    m_drawFromCenter = QGuiApplication::keyboardModifiers() & Qt::ControlModifier;
    qInfo() << "create item : " << type << ";ctrl is pressed : " << m_drawFromCenter;

    m_pendingPoints = {point};
    m_firstPoint = point.pos();
}

void CommandDraw::setPenTool(const BoardToolPen *tool)
{
    if (!tool)
        return;
    m_lineColor = tool->getToolColor();
    m_penWidth = tool->getToolSize();
    m_dashPattern = ZelGraphicsView::getLineStyleData(tool->getLineStyle(), m_penWidth);
}

void CommandDraw::appendPoint(const ZelXTabletPoint &point)
{
    m_applied = false;
    m_phase = PhaseRunning;
    m_pendingPoints.append(constrained(point));
}

ZelXTabletPoint CommandDraw::constrained(const ZelXTabletPoint &point) const
{
    const double dx = point.x() - m_firstPoint.x();
    const double dy = point.y() - m_firstPoint.y();
    switch (m_shapeType) {
    case ShapeCircle: {
        const double side = qMax(std::abs(dx), std::abs(dy));
        return ZelXTabletPoint(m_firstPoint + QPointF(dx > 0 ? side : -side, dy > 0 ? side : -side));
    }
    case ShapeRectangle:
    case ShapeEllipse:
        if (std::abs(std::abs(dx) - std::abs(dy)) < squareSnap)
            return ZelXTabletPoint(m_firstPoint + QPointF(std::copysign(dy, dx), dy));
        return point;
    case ShapeLine:
        if (std::abs(dx) < shortestLine && std::abs(dy) < shortestLine) {
            ZelXTabletPoint moved = point;
            moved.setX(m_firstPoint.x() + shortestLine);
            return moved;
        }
        return point;
    default:
        return point;
    }
}

void CommandDraw::setDrawingPoints(const QVector<ZelXTabletPoint> &points)
{
    m_applied = false;
    m_phase = PhaseRunning;
    m_pendingPoints = points;
}

void CommandDraw::setText(const QString &text)
{
    m_done = false;
    m_applied = false;
    m_phase = PhaseRunning;
    m_text.setString(text);
}

void CommandDraw::feedPointToItem(const ZelXTabletPoint &point)
{
    if (auto stroke = dynamic_cast<ZelXTraceline *>(m_item))
        stroke->drawStraightPt(point.pos());
    else if (auto line = dynamic_cast<ZelXPressureLine *>(m_item))
        line->drawStraightTPt(point);
}

QVector<ZelXTabletPoint> CommandDraw::getItemPoints(const ZelXTabletPoint &point, int modifiers)
{
    if (!m_item || m_shapeType == ShapePicture)
        return {};
    return m_item->getDrawPoints(point, Qt::KeyboardModifiers(modifiers));
}

bool CommandDraw::isUploadFinished() const
{
    return true;
}

void CommandDraw::updateItem(bool apply, bool realTime)
{
    if (m_applied)
        return;
    m_applied = true;

    // Nothing of a known item is drawn twice.
    if (m_adopted)
        m_pendingPoints.clear();
    if (!m_item && !m_pendingPoints.isEmpty()) {
        m_item = createItem(realTime);
        // The start record of a drawing made here carries the first point, and is written after this.
        const bool isUnsent = m_firstExecution && m_phase == PhaseStart && !apply;
        if (m_item && !isUnsent)
            m_pendingPoints.removeFirst();
    }
    if (m_item && m_phase == PhaseRunning)
        applyDrawing();

    m_pointsToSend = m_pendingPoints;
    m_pendingPoints.clear();
    if (m_item)
        m_item->updateGeometry();
}

void CommandDraw::applyDrawing()
{
    switch (m_item->getType()) {
    case ShapeStroke:
    case ShapeHighlighter:
        if (m_pendingPoints.isEmpty())
            break;
        if (auto stroke = dynamic_cast<ZelXStrokeBase *>(m_item)) {
            if (stroke->getPoints().isEmpty())
                stroke->drawPt(m_pendingPoints.first().pos(), true, true);
            stroke->drawingPts(m_pendingPoints);
        }
        break;
    case ShapeRectangle:
    case ShapeCircle:
    case ShapeEllipse:
    case ShapeLine:
    case ShapeGradeSticker:
        if (!m_pendingPoints.isEmpty())
            m_item->drawingPt(m_pendingPoints.last().pos());
        break;
    case ShapePressureStroke:
        if (auto line = dynamic_cast<ZelXPressureLine *>(m_item)) {
            for (const ZelXTabletPoint &point : qAsConst(m_pendingPoints))
                line->drawingTPt(point);
        }
        break;
    case ShapeTriangle:
    case ShapePolygon:
        for (const ZelXTabletPoint &point : qAsConst(m_pendingPoints))
            m_item->drawingPt(point.pos());
        break;
    default:
        break;
    }
    updatePromptSymbol();
}

void CommandDraw::updatePromptSymbol()
{
    const int type = m_item->getType();
    if (!m_firstExecution || (type != ShapeRectangle && type != ShapeCircle && type != ShapeEllipse))
        return;
    const double width = m_item->getWidth();
    if (std::abs(width - m_item->getHeight()) < 1e-6 && width >= smallestMarkedSquare)
        m_item->addPromptSymbol();
    else
        m_item->removePromptSymbol();
}

bool CommandDraw::isValid() const
{
    return m_item && !m_item->isLockAll();
}

void CommandDraw::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    if (!m_everDone && !m_firstExecution)
        adoptItemOnBoard();
    m_everDone = true;
    updateItem(true, m_isRealTime);
    if (!m_item)
        return;

    ZelXShapeGroup *group = m_item->getGroup();
    if (m_isUndo) {
        m_scene->userRemoveShape(m_item, true);
        if (group)
            m_scene->removeShapeGroupItem(group);
        ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr;
        if (control)
            control->removeDatas({group ? group : m_item});
    } else {
        m_scene->userAddShape(m_item, true);
        if (group)
            m_scene->addShapeGroupItem(group);
    }
    m_item->updateGeometry();
}

void CommandDraw::adoptItemOnBoard()
{
    // After a reconnect the stored records are played onto the full board, and own records may return after that.
    ZelXShape *known = m_scene->findShape(m_itemId);
    if (!known || known == m_item)
        return;
    if (!known->isDrawFinished() && known->getType() != ShapeText) {
        // It lost its end: the records to come draw it anew.
        m_scene->userRemoveShape(known, false);
        return;
    }
    if (m_item)
        m_scene->keepRemovedShape(m_item);
    m_item = known;
    m_item->setDrawCommand(this);
    m_adopted = true;
}

void CommandDraw::finish()
{
    m_applied = false;
    m_phase = PhaseFinished;
    if (!m_item)
        return;
    m_item->removePromptSymbol();
    if (!m_item->isDrawFinished()) {
        const auto stroke = dynamic_cast<ZelXTraceline *>(m_item);
        const int points = stroke ? stroke->getPoints().size() : 0;
        if (!stroke || points > 0)
            m_item->drawEnd();
        // The report walks over the whole board: a replay of thousands of strokes would mostly do that.
        if (points > 0 && m_isRealTime && m_scene->getPerformanceStatistics())
            m_scene->getPerformanceStatistics()->trackItemCount(points);
    }
    m_item->hideDrawingUser(m_uid);
}

void CommandDraw::merge(CommandHeader *next, bool isRealTime)
{
    const auto draw = dynamic_cast<CommandDraw *>(next);
    if (m_firstExecution || !draw)
        return;
    m_applied = false;
    m_phase = draw->m_phase;
    // What waits for a package is not applied yet: nothing of it may get lost.
    m_pendingPoints += draw->m_pendingPoints;
    if (m_phase == PhaseRunning)
        m_text = draw->m_text;
    if (draw->m_hasArcEnd) {
        m_arc.endAngle = draw->m_arc.endAngle;
        m_arc.flags[0] = draw->m_arc.flags[0];
        m_hasArcEnd = true;
    }
    if (m_shapeType == ShapePicture && !isEndPhase(m_phase)) {
        std::copy(std::begin(draw->m_picture.flags), std::end(draw->m_picture.flags), std::begin(m_picture.flags));
        m_picture.data = draw->m_picture.data;
    }

    updateItem(false, isRealTime);
    if (m_item && !m_pretest && isRealTime && !isOwnCommand())
        m_item->showDrawingUser(m_uid);
    if (isEndPhase(m_phase))
        finish();
}

QByteArray CommandDraw::serializeStart(ZelXShape *item, quint8 pretest)
{
    m_item = item;
    m_pretest = pretest != 0;
    m_phase = PhaseStart;
    if (!m_item)
        return QByteArray();
    m_item->setDrawCommand(this);
    QByteArray record = CommandHeader::serialize();
    QDataStream stream(&record, QIODevice::Append);
    stream << quint8(m_item->getType());
    m_item->encodeDrawStart(stream);
    return record;
}

QByteArray CommandDraw::serializeDrawing()
{
    m_phase = PhaseRunning;
    if (!m_item)
        return QByteArray();
    QByteArray record = CommandHeader::serialize();
    QDataStream stream(&record, QIODevice::Append);
    stream << quint8(m_item->getType());
    m_item->encodeDrawing(stream);
    return record;
}

QByteArray CommandDraw::serializeFinish()
{
    m_phase = PhaseFinished;
    if (!m_item)
        return QByteArray();
    QByteArray record = CommandHeader::serialize();
    QDataStream stream(&record, QIODevice::Append);
    m_item->encodeDrawEnd(stream);
    return record;
}

} // namespace Board
