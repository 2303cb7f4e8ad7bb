/*
 * Stores a width and a dash pattern for each item, old and new, in lists parallel to m_items, and
 * doCommand sets one of the two. The setters take the old value from the item and work out the new
 * one; deserialize takes the new one from the record.
 */
#include "commands/newcommands/commandchangewidth.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxshape.h"

#include <QMap>

namespace Board {

namespace {

LineStyleData valueOf(const ZelXShape *item)
{
    return {item->getStoredPenWidth(), item->getDashPattern()};
}

} // namespace

CommandChangeWidth::CommandChangeWidth(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeChangeWidth;
}

void CommandChangeWidth::setItemsLineWidth(const QList<ZelXShape *> &items, int width)
{
    m_done = false;
    for (ZelXShape *item : items) {
        // The line style stays, but its dash pattern is computed again for the new width.
        if (item)
            addItem(item, valueOf(item), {width, dashPattern(LineStyle(item->getLineStyle()), width)});
    }
}

void CommandChangeWidth::setItemsLineStyle(const QList<ZelXShape *> &items, LineStyle style)
{
    m_done = false;
    for (ZelXShape *item : items) {
        if (!item)
            continue;
        // The width stays as it is and goes into the new value too, because doCommand sets both
        // together.
        const int width = item->getStoredPenWidth();
        addItem(item, valueOf(item), {width, dashPattern(style, width)});
    }
}

void CommandChangeWidth::clearItems()
{
    m_items.clear();
    m_oldValues.clear();
    m_newValues.clear();
}

void CommandChangeWidth::addItem(ZelXShape *item, const LineStyleData &oldValue, const LineStyleData &newValue)
{
    m_items.append(item);
    m_oldValues.append(oldValue);
    m_newValues.append(newValue);
}

void CommandChangeWidth::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    // The direction picks the list once. addItem appends to the three lists together, so one index
    // fits them all.
    const QList<LineStyleData> &values = m_isUndo ? m_oldValues : m_newValues;
    for (int i = 0; i < m_items.size(); ++i)
        m_items[i]->setPenWidthAndDash(values[i].width, values[i].dashPattern);
    m_scene->setIsDataModified(true);
}

QByteArray CommandChangeWidth::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    // The map orders the entries by id, so the single width comes from the item with the lowest
    // id, not from the first in the selection. If the lowest id has width 5 and another item has
    // 3, the record says 5.
    QMap<ZelXUuid, LineStyleData> entries;
    for (int i = 0; i < m_items.size(); ++i)
        entries.insert(m_items[i]->getItemId(), m_newValues[i]);
    stream << quint32(m_items.size());
    // Without items the record ends after the count. Reading such a record leaves the width at 0,
    // which does no harm because no entry uses it.
    if (!entries.isEmpty())
        stream << quint32(entries.first().width);
    for (auto entry = entries.cbegin(); entry != entries.cend(); ++entry) {
        stream << entry.key();
        writeDashPattern(stream, entry->dashPattern);
    }
    return record;
}

void CommandChangeWidth::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    qint32 count = 0;
    quint32 width = 0;
    stream >> count >> width;
    const auto readEntry = [](QDataStream &in) {
        QPair<ZelXUuid, QVector<double>> entry;
        in >> entry.first;
        entry.second = readDashPattern(in);
        return entry;
    };
    // The count is read as a signed number and a negative one means no entries: four bytes of 0xFF
    // give -1, which becomes 0.
    for (const auto &[id, dashPattern] : readEntries(stream, quint32(qMax(0, count)), readEntry)) {
        // Ids that this board doesn't know are skipped, so the command may hold fewer items than
        // the record.
        if (ZelXShape *item = m_scene->userFindShape(id))
            addItem(item, valueOf(item), {int(width), dashPattern});
    }
}

} // namespace Board
