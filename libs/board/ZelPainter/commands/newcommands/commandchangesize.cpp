#include "commands/newcommands/commandchangesize.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <algorithm>

namespace Board {

CommandChangeSize::CommandChangeSize(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeChangeSize;
}

void CommandChangeSize::clearItems()
{
    m_done = false;
    m_phase = PhaseStart;
    m_items.clear();
    m_startData.clear();
    m_targetData.clear();
}

void CommandChangeSize::addItem(ZelXShape *item)
{
    m_items.append(item);
    m_startData.append(item->getGeometryData(m_compact));
    m_targetData.append(m_startData.last());
}

void CommandChangeSize::startResize(const QList<ZelXShape *> &items, const QRectF &rect, int handle, bool passThrough)
{
    clearItems();
    for (ZelXShape *item : items.mid(0, maxItems)) {
        if (!item)
            continue;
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
    if (m_isUndo || hasSizeLockedItem())
        stopPointerOperation();
    noteEarlierState();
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
    if (m_isUndo || hasSizeLockedItem())
        stopPointerOperation();
    m_done = false;
    m_phase = PhaseRunning;
    m_targetData.clear();
    for (ZelXShape *item : qAsConst(m_items))
        m_targetData.append(item->scaleBy(factor, m_compact));
}

bool CommandChangeSize::isValid() const
{
    return std::any_of(m_items.begin(), m_items.end(), [](const ZelXShape *item) { return !item->isLockSize(); });
}

bool CommandChangeSize::mayResize(const ZelXShape *item) const
{
    return !item->isLockAll();
}

void CommandChangeSize::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    const QList<QByteArray> &data = m_isUndo ? m_startData : m_targetData;
    bool isModified = false;
    for (int i = 0; i < m_items.size() && i < data.size(); ++i) {
        if (!mayResize(m_items[i]))
            continue;
        m_items[i]->setGeometryData(data[i], m_compact);
        isModified = true;
    }
    if (isModified)
        m_scene->setIsDataModified(true);
}

/** The end record of this version has no items: what the last step said is applied once more. */
void CommandChangeSize::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandChangeSize *>(next);
    if (!step || step->getType() != m_type)
        return;
    m_phase = step->m_phase;
    m_done = false;
    if (m_phase != PhaseFinished) {
        if (step->m_targetData.size() != m_targetData.size())
            return;
        m_targetData = step->m_targetData;
    }
    applyStep();
}

void CommandChangeSize::finish()
{
    m_phase = PhaseFinished;
    hideAuthorLabel();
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
    item->setGeometryData(state.toByteArray(), false);
}

void CommandChangeSize::writeItems(QDataStream &stream) const
{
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
        ZelXShape *item = m_scene->userFindShape(id);
        if (!item)
            continue;
        m_items.append(item);
        m_targetData.append(data);
        if (m_phase == PhaseStart)
            m_startData.append(data);
    }
}

QByteArray CommandChangeSize::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    if (m_phase == PhaseFinished)
        return record;
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint32(m_targetData.size());
    writeItems(stream);
    return record;
}

void CommandChangeSize::deserialize(QDataStream &stream, bool isRealTime)
{
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (m_phase == PhaseFinished || !canReadBody())
        return;
    qint32 count = 0;
    stream >> count;
    readItems(stream, quint32(qMax(0, count)));
}

} // namespace Board
