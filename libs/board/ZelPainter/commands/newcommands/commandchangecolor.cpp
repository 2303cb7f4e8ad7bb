/*
 * Sets the line or fill colour of items and takes it back on undo. The items and their earlier
 * colours stand in two parallel lists, filled from a selection or from a received record. The
 * record holds the new colour and the item ids.
 */
#include "commands/newcommands/commandchangecolor.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"

namespace Board {

template <typename Colour>
ColorCommand<Colour>::ColorCommand(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = Colour::type;
}

template <typename Colour>
void ColorCommand<Colour>::setItems(const QList<ZelXShape *> &items, const QColor &colour)
{
    m_done = false;
    m_newColour = colour;
    for (ZelXShape *item : items) {
        if (item)
            addItem(item, Colour::get(item));
    }
}

template <typename Colour>
void ColorCommand<Colour>::clearItems()
{
    m_items.clear();
    m_oldColours.clear();
}

template <typename Colour>
void ColorCommand<Colour>::addItem(ZelXShape *item, const ZelXColor &oldColour)
{
    m_items.append(item);
    m_oldColours.append(oldColour);
}

template <typename Colour>
void ColorCommand<Colour>::doCommand()
{
    // A second call changes nothing until setItems or deserialize has reset the flag.
    if (m_done)
        return;
    m_done = true;
    for (int i = 0; i < m_items.size(); ++i)
        Colour::set(m_items[i], m_isUndo ? m_oldColours[i] : m_newColour);
    m_scene->setIsDataModified(true);
}

template <typename Colour>
QByteArray ColorCommand<Colour>::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint32(m_items.size()) << m_newColour;
    for (const ZelXShape *item : qAsConst(m_items))
        stream << item->getItemId();
    return record;
}

template <typename Colour>
void ColorCommand<Colour>::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    qint32 count = 0;
    stream >> count >> m_newColour;
    // A damaged count can be negative: -1 becomes 0 and no ids are read, where a plain cast would
    // ask for 4294967295.
    for (const ZelXUuid &id : readValues<ZelXUuid>(stream, quint32(qMax(0, count)))) {
        // Ids that this board doesn't know are skipped. Item and colour are added together, so the
        // lists stay in step even when fewer items are found than the record names.
        if (ZelXShape *item = m_scene->userFindShape(id))
            addItem(item, Colour::get(item));
    }
}

// The member bodies are in this source file alone, so other files can link only to the colours
// named here. A further colour needs its own line.
template class ColorCommand<LineColour>;
template class ColorCommand<FillColour>;

} // namespace Board
