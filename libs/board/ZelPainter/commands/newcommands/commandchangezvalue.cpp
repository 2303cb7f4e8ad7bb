/*
 * Computes a new layer for each item once, in setItems, and doCommand then sets it or goes back to
 * the layer the item had just before. The record carries ids and new layers; deserialize looks the
 * items up and leaves out those it doesn't find. Layers are worked out in 64 bits and kept within
 * the range of int.
 */
#include "commands/newcommands/commandchangezvalue.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <algorithm>
#include <limits>

namespace Board {

namespace {

const qint64 lowestLayer = std::numeric_limits<int>::min();
const qint64 highestLayer = std::numeric_limits<int>::max();

/** The new layer of the item at the index, in ascending order of the old ones. Records may have layers at the ends. */
qint64 newLayer(int mode, int index, int count, int oldLayer, const ZelGraphicsScene *scene)
{
    switch (mode) {
    case CommandChangeZValue::BringToTop:
        // With a highest layer of 7 and three items, they get 8, 9 and 10. If the scene already
        // reaches the highest int, the start is moved down by so much that the last item lands
        // exactly on it.
        return qMin(scene->getMaxZValue() + qint64(1), highestLayer - count + 1) + index;
    case CommandChangeZValue::SendToBottom:
        // With a lowest layer of 0 and three items, they get -3, -2 and -1. At the lower end of
        // the range they start on the lowest int and count up from there.
        return qMax(scene->getMinZValue() - qint64(count), lowestLayer) + index;
    case CommandChangeZValue::OneUp:
        return qMin(oldLayer + qint64(1), highestLayer);
    // OneDown, and also any mode that isn't listed above.
    default:
        return qMax(oldLayer - qint64(1), lowestLayer);
    }
}

} // namespace

CommandChangeZValue::CommandChangeZValue(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeChangeZValue;
}

void CommandChangeZValue::addItem(ZelXShape *item, int layer)
{
    m_items.append(item);
    m_oldLayers.append(item->getZValue());
    m_newLayers.append(layer);
}

void CommandChangeZValue::setItems(const QList<ZelXShape *> &items, int mode)
{
    m_done = false;
    QList<ZelXShape *> sorted = items;
    // The index decides the new layer for top and bottom, so the items have to be in ascending
    // order first to keep their order. Sorting reads the items, so none may be null.
    std::sort(sorted.begin(), sorted.end(), ZelXShape::isBelow);
    for (int i = 0; i < sorted.size(); ++i)
        addItem(sorted[i], int(newLayer(mode, i, sorted.size(), sorted[i]->getZValue(), m_scene)));
}

void CommandChangeZValue::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    for (int i = 0; i < m_items.size(); ++i) {
        // Others may have changed it since this command was made.
        if (!m_isUndo)
            m_oldLayers[i] = m_items[i]->getZValue();
        // The old layer is noted before this check: an item that is locked now and free at the
        // time of the undo then goes to the layer it had here.
        if (m_items[i]->isLockAll())
            continue;
        const int layer = m_isUndo ? m_oldLayers[i] : m_newLayers[i];
        m_items[i]->setZValue(layer);
        // The scene's range has to include the new layer, as the next move to the top or bottom
        // starts from it.
        m_scene->updateZValueRange(layer);
    }
    m_scene->setIsDataModified(true);
}

QByteArray CommandChangeZValue::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint32(m_items.size());
    for (int i = 0; i < m_items.size(); ++i)
        stream << m_items[i]->getItemId() << qint32(m_newLayers[i]);
    return record;
}

void CommandChangeZValue::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    m_items.clear();
    m_oldLayers.clear();
    m_newLayers.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    quint32 count = 0;
    stream >> count;
    const auto readEntry = [](QDataStream &in) {
        QPair<ZelXUuid, qint32> entry;
        in >> entry.first >> entry.second;
        return entry;
    };
    for (const auto &[id, layer] : readEntries(stream, count, readEntry)) {
        if (ZelXShape *item = m_scene->userFindShape(id))
            addItem(item, layer);
    }
}

} // namespace Board
