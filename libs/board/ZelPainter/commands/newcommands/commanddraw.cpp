/*
 * Runs one drawing from the press to its end, both where it is made and on boards that receive its
 * records. The input methods only store points or text and clear m_applied. updateItem then makes
 * the item if needed, feeds it what waits and leaves the rest in m_pointsToSend, from which
 * serialize writes the next record, so it has to run before that. On a receiving board merge moves
 * the input of each later command into the first one and runs the same update. doCommand puts the
 * item on the scene or takes it off, and finish closes the drawing.
 */
#include "commands/newcommands/commanddraw.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/paintparam.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/taggedbinary.h"
#include "multioperate/zelscenecontrol.h"
#include "scene/itemids.h"
#include "statistics/performancestatistics.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"
#include "zelx/zelxtraceline.h"

#include <QDataStream>
#include <QDebug>
#include <QGuiApplication>

namespace Board {

CommandDraw::CommandDraw(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeDraw;
}

CommandDraw::~CommandDraw()
{
    if (m_isItemUnused)
        delete m_item;
}

void CommandDraw::drawPt(ShapeType type, const ZelXTabletPoint &point, bool)
{
    m_applied = false;
    m_done = false;
    m_isRealTime = true;
    m_phase = PhaseStart;
    m_shapeType = quint8(type);
    m_itemId = m_scene->itemIds().newItemId();
    // The layer is taken before the item exists. With a highest layer of 7 the item gets 8, and
    // the scene hears of 8 at once instead of when the item arrives.
    m_zValue = m_scene->getMaxZValue() + 1;
    m_scene->updateZValueRange(m_zValue);

    const PaintParam *param = m_scene->getPaintParam();
    m_penWidth = param->getLineWidth();
    m_lineColor = param->getLineColor();
    m_dashPattern = dashPattern(param->getLineStyle(), m_penWidth);
    m_pressModifiers = QGuiApplication::keyboardModifiers();
    qCInfo(logBoard) << "create item : " << type
                     << ";ctrl is pressed : " << m_pressModifiers.testFlag(Qt::ControlModifier);

    m_pendingPoints = {point};
}

// Call this after drawPt, which sets the same three fields from the paint parameters, and before
// the first updateItem, where the new item gets them. A null tool leaves the values of drawPt.
void CommandDraw::setPenTool(const BoardToolPen *tool)
{
    if (!tool)
        return;
    m_lineColor = tool->getToolColor();
    m_penWidth = tool->getToolSize();
    m_dashPattern = dashPattern(tool->getLineStyle(), m_penWidth);
}

void CommandDraw::appendPoint(const ZelXTabletPoint &point)
{
    m_applied = false;
    m_phase = PhaseRunning;
    // The item may move the point to keep the line straight. Before there is an item the point
    // waits as it came.
    m_pendingPoints.append(m_item ? m_item->straightened(point) : point);
}

// Replaces the points that still wait, where appendPoint adds to them.
void CommandDraw::setDrawingPoints(const QVector<ZelXTabletPoint> &points)
{
    m_applied = false;
    m_phase = PhaseRunning;
    m_pendingPoints = points;
}

void CommandDraw::setText(const QString &text)
{
    // With both flags cleared, doCommand runs again for each new text and updateItem does not
    // return early.
    m_done = false;
    m_applied = false;
    m_phase = PhaseRunning;
    m_drawing.clear();
    QDataStream stream(&m_drawing, QIODevice::WriteOnly);
    stream << _tagBinary(text.toUtf8());
}

// An item of another type, or none, fails both casts, and nothing is shown.
void CommandDraw::feedPointToItem(const ZelXTabletPoint &point)
{
    if (auto stroke = dynamic_cast<ZelXTraceline *>(m_item))
        stroke->drawStraightPt(point.pos());
    else if (auto line = dynamic_cast<ZelXPressureLine *>(m_item))
        line->drawStraightTPt(point);
}

QVector<ZelXTabletPoint> CommandDraw::getItemPoints(const ZelXTabletPoint &point, int modifiers)
{
    return m_item ? m_item->getDrawPoints(point, Qt::KeyboardModifiers(modifiers)) : QVector<ZelXTabletPoint>();
}

QList<ZelXShape *> CommandDraw::getItems() const
{
    // A replay draws an item anew that the board has already.
    QList<ZelXShape *> items{m_item, m_scene->userFindShape(m_itemId)};
    // With both entries null they are equal too: one goes here, the other below, and the list is
    // empty.
    if (items.first() == items.last())
        items.removeLast();
    items.removeAll(nullptr);
    return items;
}

/** Whoever writes a new text changes it with each letter. */
QVariant CommandDraw::getItemState(ZelXShape *item) const
{
    // A text gives a list of two values, any other item a plain bool. setItemState tells the two
    // forms apart by the type of the item, so both methods must change together.
    const QVariant isOnBoard = m_scene->isOnBoard(item);
    const auto text = dynamic_cast<const ZelXText *>(item);
    return text ? QVariantList{isOnBoard, text->getText()} : isOnBoard;
}

void CommandDraw::setItemState(ZelXShape *item, const QVariant &state)
{
    const auto text = dynamic_cast<ZelXText *>(item);
    setOnBoard(item, (text ? state.toList().value(0) : state).toBool());
    if (text)
        text->setText(state.toList().value(1).toString());
}

bool CommandDraw::isText() const
{
    return m_item && m_item->getType() == ShapeText;
}

bool CommandDraw::isUploadFinished() const
{
    return !m_item || m_item->isUploadFinished();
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
        // From here until doCommand runs, the destructor deletes the item.
        m_isItemUnused = m_pretest && m_item;
        // The start record of a drawing made here carries the first point, and is written after this.
        const bool isUnsent = m_firstExecution && m_phase == PhaseStart && !apply;
        // startDrawing has used the first point already, so it must not be fed again. Of the
        // waiting points p0, p1 and p2, p0 begins the item and the other two go to applyDrawing.
        // Only an unsent start keeps p0, because writeStart takes it from m_pointsToSend.
        if (m_item && !isUnsent)
            m_pendingPoints.removeFirst();
    }
    if (m_item && m_phase == PhaseRunning)
        applyDrawing();

    // When createItem fails the points are dropped here as well, and merge then ignores the later
    // records of this drawing.
    m_pointsToSend = m_pendingPoints;
    m_pendingPoints.clear();
    if (m_item)
        m_item->updateGeometry();
}

void CommandDraw::applyDrawing()
{
    if (!m_drawing.isEmpty()) {
        QDataStream stream(m_drawing);
        m_item->decodeDrawing(stream);
        m_drawing.clear();
    }
    if (!m_pendingPoints.isEmpty()) {
        // Its first point was none: the stroke begins here.
        const auto stroke = dynamic_cast<ZelXStrokeBase *>(m_item);
        if (stroke && stroke->getPoints().isEmpty())
            stroke->startDrawing(m_pendingPoints.first(), true);
        m_item->drawingPts(m_pendingPoints);
    }
    if (m_firstExecution)
        m_item->updatePromptSymbol();
}

bool CommandDraw::isValid() const
{
    return m_item && !m_item->isLockAll();
}

void CommandDraw::doCommand()
{
    // Calling this twice changes nothing until new text or a new record clears m_done.
    if (m_done)
        return;
    m_done = true;
    // Only a received command looks for a known item, and only the first time. This must come
    // before updateItem, which would otherwise make a second item with the same id.
    if (!m_everDone && !m_firstExecution)
        adoptItemOnBoard();
    m_everDone = true;
    updateItem(true, m_isRealTime);
    m_isItemUnused = false;
    if (!m_item)
        return;

    // An item in a group moves together with it: the group is added or removed along with the
    // item.
    ZelXShapeGroup *group = m_item->getGroup();
    if (m_isUndo) {
        m_scene->userRemoveShape(m_item, true);
        if (group)
            m_scene->removeShapeGroupItem(group);
        ZelSceneControl *control = m_scene->getSceneControl();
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
    ZelXShape *known = m_scene->findShape(m_itemId);
    if (!known || known == m_item)
        return;
    // After a reconnect the stored records tell how the item was drawn, and then all that happened to it. An item that
    // lost its end is drawn anew as well.
    if (!m_isRealTime || (!known->isDrawFinished() && known->getType() != ShapeText)) {
        // m_item is left as it is, so updateItem makes the item anew from the record if there is
        // none yet.
        m_scene->userRemoveShape(known, false);
        return;
    }
    // An item made while the command waited gives way to the known one. The scene has to take it,
    // because doCommand clears m_isItemUnused next and the destructor will not delete it.
    if (m_item)
        m_scene->keepRemovedShape(m_item);
    m_item = known;
    m_startFields.clear();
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
        // The points are counted before drawEnd. A ZelXTraceline without points is not ended,
        // while an item of another type is ended in any case.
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
    if (!draw)
        return;
    if (m_firstExecution) {
        // What is drawn here shows already. A letter is written again, on top of what others have written.
        if (isText() && !draw->m_drawing.isEmpty()) {
            QDataStream stream(draw->m_drawing);
            m_item->decodeDrawing(stream);
        }
        return;
    }
    // Its start named no place on a board.
    if (!m_item && m_pendingPoints.isEmpty())
        return;
    // Without this updateItem would return at once, since the previous record has set the flag.
    m_applied = false;
    m_phase = draw->m_phase;
    // What waits for a package is not applied yet: nothing of it may get lost.
    m_pendingPoints += draw->m_pendingPoints;
    // Points add up, but a text or picture record holds the whole state, so the newer one replaces
    // what waits.
    if (!draw->m_drawing.isEmpty())
        m_drawing = draw->m_drawing;

    updateItem(false, isRealTime);
    // An item sent ahead is not on the board yet, so no user is shown at it.
    if (m_item && !m_pretest && isRealTime && !isOwnCommand())
        m_item->showDrawingUser(m_uid);
    if (isEndPhase(m_phase))
        finish();
}

// Call the three methods in the order start, drawing, finish. This one keeps the item for the
// other two, and without an item each returns an empty record.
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
    // The type comes from the item, because m_shapeType is not set for an item that existed
    // before.
    stream << quint8(m_item->getType());
    m_item->encodeDrawing(stream);
    record.squeeze(); // the history keeps it until it is back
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
