/*
 * Keeps the geometry of the dragged items from before the drag and from its latest step, in two
 * lists parallel to m_items, and doCommand puts back the one or the other. On the board where the
 * user drags, startResize or startGestureScale fills the lists; then resizeTo changes the items at
 * once, while scaleBy only stores the result for doCommand. On a board that receives records, the
 * first one fills the lists through readItems. Later records are parsed into m_stepData by id, and
 * merge of the base class hands them to takeStep of the first command.
 */
#include "commands/newcommands/commandchangesize.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <algorithm>

namespace Board {

CommandChangeSize::CommandChangeSize(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandChangeSize(scene, view, TypeChangeSize, false)
{}

CommandChangeSize::CommandChangeSize(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type,
                                     bool isSecondVersion)
    : CommandDrag(scene, view, type, isSecondVersion)
{}

void CommandChangeSize::clearItems()
{
    CommandDrag::clearItems();
    m_startData.clear();
    m_targetData.clear();
    m_stepData.clear();
}

void CommandChangeSize::addItem(ZelXShape *item)
{
    m_items.append(item);
    // The same geometry goes into both lists, so a command without a step leads back to where it
    // started.
    m_startData.append(item->getGeometryData(m_compact));
    m_targetData.append(m_startData.last());
}

void CommandChangeSize::startResize(const QList<ZelXShape *> &items, const QRectF &rect, int handle, bool passThrough)
{
    clearItems();
    for (ZelXShape *item : items.mid(0, maxItems)) {
        if (!item)
            continue;
        // The geometry is stored before the item prepares for the drag, so undo has the state from
        // before it.
        addItem(item);
        item->calcuSizeStart(rect, handle, m_compact, passThrough);
    }
}

void CommandChangeSize::startGestureScale(const QList<ZelXShape *> &items)
{
    clearItems();
    for (ZelXShape *item : items.mid(0, maxItems)) {
        if (!item)
            continue;
        addItem(item);
        item->startScale(m_compact);
    }
}

void CommandChangeSize::resizeTo(const QPointF &point, bool passThrough)
{
    stopIfLocked();
    noteEarlierState();
    // The loop below gives the items their new geometry itself. A doCommand that follows finds
    // nothing left to do.
    m_done = true;
    m_phase = PhaseRunning;
    m_targetData.clear();
    for (ZelXShape *item : qAsConst(m_items)) {
        m_targetData.append(item->calcuSize(point, m_compact, passThrough));
        item->setGeometryData(m_targetData.last(), m_compact);
        item->updatePromptSymbol();
    }
}

void CommandChangeSize::scaleBy(double factor)
{
    stopIfLocked();
    // Here the items have only answered with a geometry. With the flag cleared, the next doCommand
    // applies it.
    m_done = false;
    m_phase = PhaseRunning;
    m_targetData.clear();
    for (ZelXShape *item : qAsConst(m_items))
        m_targetData.append(item->scaleBy(factor, m_compact));
}

bool CommandChangeSize::isValid() const
{
    // One item that is neither size-locked nor released is enough: of three items with two locked,
    // the command is still valid, and doCommand sorts out the locked ones through mayChange.
    return m_force || std::any_of(m_items.begin(), m_items.end(),
                                  [](const ZelXShape *item) { return !item->isLockSize() && !item->isReleased(); });
}

/** Older boards resize what has only its size locked. */
bool CommandChangeSize::isLocked(const ZelXShape *item) const
{
    return m_compact ? item->isLockSize() : item->isLockAll();
}

void CommandChangeSize::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    const QList<QByteArray> &data = m_isUndo ? m_startData : m_targetData;
    bool isModified = false;
    for (int i = 0; i < m_items.size() && i < data.size(); ++i) {
        if (!mayChange(m_items[i]))
            continue;
        m_items[i]->setGeometryData(data[i], m_compact);
        isModified = true;
    }
    // When locks held back the whole selection, the document doesn't count as modified.
    if (isModified)
        m_scene->setIsDataModified(true);
}

bool CommandChangeSize::takeStep(const CommandDrag &step)
{
    const QHash<ZelXUuid, QByteArray> &sizes = static_cast<const CommandChangeSize &>(step).m_stepData;
    for (int i = 0; i < m_items.size(); ++i) {
        const auto next = sizes.constFind(m_items[i]->getItemId());
        // An item that the step doesn't mention keeps its last target. m_startData stays
        // untouched, so one undo takes back the whole drag.
        if (next != sizes.constEnd())
            m_targetData[i] = *next;
    }
    return true;
}

void CommandChangeSize::finish()
{
    CommandDrag::finish();
    for (ZelXShape *item : qAsConst(m_items)) {
        item->removePromptSymbol();
        item->setBoxGeometry(m_firstExecution);
    }
}

QVariant CommandChangeSize::getItemState(ZelXShape *item) const
{
    return item->getShownGeometry();
}

void CommandChangeSize::setItemState(ZelXShape *item, const QVariant &state)
{
    // Always the form of the first version, even when m_compact is set.
    item->setGeometryData(state.toByteArray(), false);
}

void CommandChangeSize::writeItems(QDataStream &stream) const
{
    // The loop runs over m_targetData because itemCount, which goes into the record before the
    // entries, is its size. readItems skips the type byte but has to read past it.
    for (int i = 0; i < m_targetData.size(); ++i)
        stream << quint8(m_items[i]->getType()) << m_items[i]->getItemId() << m_targetData[i];
}

void CommandChangeSize::readItems(QDataStream &stream, quint32 count)
{
    const auto readEntry = [](QDataStream &in) {
        quint8 type = 0;
        QPair<ZelXUuid, QByteArray> entry;
        in >> type >> entry.first >> entry.second;
        return entry;
    };
    for (const auto &[id, data] : readEntries(stream, count, readEntry)) {
        // A start record holding A makes both lists A; a step record holding B then changes the
        // target alone, so undo gives A and redo gives B. A start entry whose item isn't on this
        // board is dropped, but a step keeps its entry, as it is matched only in takeStep.
        if (m_phase != PhaseStart) {
            m_stepData.insert(id, data);
        } else if (ZelXShape *item = m_scene->userFindShape(id)) {
            m_items.append(item);
            m_startData.append(data);
            m_targetData.append(data);
        }
    }
}

} // namespace Board
