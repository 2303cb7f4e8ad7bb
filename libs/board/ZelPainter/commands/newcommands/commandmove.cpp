/*
 * Moves items between a start and an end position kept for each item id. startMove notes where the
 * items stand, moveBy sets the ends, and doCommand places the items at one or the other, depending
 * on the direction. Records carry only the ends, in normalized coordinates; readItems turns them
 * back into scene units, and takeStep folds the ends of a later record into this command. m_items
 * and m_guards share an index, while m_positions is looked up by id.
 */
#include "commands/newcommands/commandmove.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxshape.h"

namespace Board {

CommandMove::CommandMove(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandMove(scene, view, TypeMove, false)
{}

CommandMove::CommandMove(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion)
    : CommandDrag(scene, view, type, isSecondVersion)
{}

CommandMove::~CommandMove() = default;

void CommandMove::clearItems()
{
    CommandDrag::clearItems();
    m_guards.clear();
    m_positions.clear();
}

void CommandMove::addItem(ZelXShape *item, QPointF position)
{
    m_items.append(item);
    m_guards.append(item->getShapeObj());
    // Start and end are equal at first, so applying the command before any step leaves the item
    // where it was noted.
    m_positions.insert(item->getItemId(), {position, position});
}

void CommandMove::startMove(const QList<ZelXShape *> &items)
{
    clearItems();
    for (ZelXShape *item : items) {
        // The lock is tested first, so locked items do not use up places under maxItems.
        if (item && !item->isLockAll() && m_items.size() < maxItems)
            addItem(item, QPointF(item->getX(), item->getY()));
    }
}

// From a start at (100, 50), moveBy(10, 0) and then moveBy(25, 0) end at (125, 50), not at (135,
// 50).
void CommandMove::moveBy(double dx, double dy)
{
    stopIfLocked();
    m_done = false;
    m_phase = PhaseRunning;
    for (const ZelXShape *item : qAsConst(m_items)) {
        const auto position = m_positions.find(item->getItemId());
        if (item->isLockAll() || position == m_positions.end())
            continue;
        // Other boards take no place outside.
        const QPointF end = position->start + QPointF(dx, dy);
        // An end outside is dropped as a whole, also when only one coordinate is out, and the last
        // accepted end stays.
        if (UBGeometryUtils::isBoardPoint(end))
            position->end = end;
    }
}

bool CommandMove::isLocked(const ZelXShape *item) const
{
    return item->isLockAll();
}

void CommandMove::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    bool isMoved = false;
    bool isGroupMoved = false;
    for (int i = 0; i < m_items.size(); ++i) {
        ZelXShape *item = m_items[i];
        // The guard comes first: it turns null when the shape object is destroyed, and item must
        // not be touched after that.
        if (!m_guards[i] || !mayChange(item))
            continue;
        const auto position = m_positions.constFind(item->getItemId());
        if (position == m_positions.constEnd())
            continue;
        const QPointF point = m_isUndo ? position->start : position->end;
        item->setPos(point.x(), point.y());
        isMoved = true;
        isGroupMoved |= item->isInGroup();
    }
    if (isMoved)
        announceChange(isGroupMoved);
}

bool CommandMove::takeStep(const CommandDrag &step)
{
    const QMap<ZelXUuid, MovePosition> &positions = static_cast<const CommandMove &>(step).m_positions;
    for (auto next = positions.cbegin(); next != positions.cend(); ++next) {
        const auto position = m_positions.find(next.key());
        // Only the end is taken over. After steps to (5, 0) and (9, 0) the end is (9, 0), while
        // undo still goes back to the first start. Ids unknown to this command are passed over.
        if (position != m_positions.end())
            position->end = next->end;
    }
    return true;
}

QVariant CommandMove::getItemState(ZelXShape *item) const
{
    return QPointF(item->getX(), item->getY());
}

void CommandMove::setItemState(ZelXShape *item, const QVariant &state)
{
    item->setPos(state.toPointF().x(), state.toPointF().y());
}

void CommandMove::writeItems(QDataStream &stream) const
{
    for (auto position = m_positions.cbegin(); position != m_positions.cend(); ++position) {
        stream << position.key() << m_scene->normalizeX(position->end.x()) << m_scene->normalizeY(position->end.y());
    }
}

void CommandMove::readItems(QDataStream &stream, quint32 count)
{
    const auto readEntry = [this](QDataStream &in) {
        ZelXUuid id;
        double x = 0;
        double y = 0;
        in >> id >> x >> y;
        return qMakePair(id, QPointF(m_scene->recoveryX(x), m_scene->recoveryY(y)));
    };
    for (const auto &[id, position] : readEntries(stream, count, readEntry)) {
        if (!UBGeometryUtils::isBoardPoint(position))
            continue;
        // Records after the start are only folded in by id, so they need positions but no items;
        // the first one must find its items to move them.
        if (m_phase != PhaseStart)
            m_positions.insert(id, {position, position});
        else if (ZelXShape *item = m_scene->userFindShape(id))
            addItem(item, position);
    }
}

} // namespace Board
