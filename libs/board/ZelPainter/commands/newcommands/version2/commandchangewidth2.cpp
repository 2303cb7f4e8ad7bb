/*
 * Carries a line style change as a count and, for each item, its id, the new style and the old
 * style. A style is one byte of width followed by the dash pattern, and write() and read() must
 * change together.
 */
#include "commands/newcommands/version2/commandchangewidth2.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxshape.h"

namespace Board {

namespace {

// The width is cut to one byte, so whole values from 0 to 255 come back unchanged.
void write(QDataStream &stream, const LineStyleData &value)
{
    stream << quint8(value.width);
    writeDashPattern(stream, value.dashPattern);
}

LineStyleData read(QDataStream &stream)
{
    quint8 width = 0;
    stream >> width;
    return {width, readDashPattern(stream)};
}

} // namespace

CommandChangeWidth2::CommandChangeWidth2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandChangeWidth(scene, view)
{
    m_type = TypeChangeWidth2;
}

QByteArray CommandChangeWidth2::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint16(m_items.size());
    for (int i = 0; i < m_items.size(); ++i) {
        stream << m_items[i]->getItemId();
        write(stream, m_newValues[i]);
        write(stream, m_oldValues[i]);
    }
    return record;
}

void CommandChangeWidth2::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    struct Entry
    {
        ZelXUuid id;
        LineStyleData newValue;
        LineStyleData oldValue;
    };
    quint16 count = 0;
    stream >> count;
    const auto readEntry = [](QDataStream &in) {
        Entry entry;
        in >> entry.id;
        // Separate statements fix the order of reading: the new style comes first in the record.
        entry.newValue = read(in);
        entry.oldValue = read(in);
        return entry;
    };
    // An id the scene does not find loses just its own entry, which is already read in full.
    // addItem() takes the old style first, the reverse of the record.
    for (const Entry &entry : readEntries(stream, count, readEntry)) {
        if (ZelXShape *item = m_scene->userFindShape(entry.id))
            addItem(item, entry.oldValue, entry.newValue);
    }
}

} // namespace Board
