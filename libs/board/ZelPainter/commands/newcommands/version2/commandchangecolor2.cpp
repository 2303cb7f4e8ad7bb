/*
 * Writes and reads a colour change as the common header, a count, the new colour once, and then an
 * id with its old colour for each item. Reading looks the ids up in the scene and hands the items
 * it finds to addItem().
 */
#include "commands/newcommands/version2/commandchangecolor2.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"

namespace Board {

template <typename Colour>
ColorCommand2<Colour>::ColorCommand2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : ColorCommand<Colour>(scene, view)
{
    this->m_type = Colour::type2;
}

template <typename Colour>
void ColorCommand2<Colour>::setItems(const QList<ZelXShape *> &items, const QColor &colour, bool packageMember)
{
    this->m_pretest = packageMember;
    ColorCommand<Colour>::setItems(items.mid(0, this->maxItems), colour);
}

template <typename Colour>
QByteArray ColorCommand2<Colour>::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    // Append starts behind the header from the base; without it the stream would write over that
    // header from byte 0.
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint16(this->m_items.size()) << this->m_newColour;
    for (int i = 0; i < this->m_items.size(); ++i)
        stream << this->m_items[i]->getItemId() << this->m_oldColours[i];
    return record;
}

template <typename Colour>
void ColorCommand2<Colour>::deserialize(QDataStream &stream, bool isRealTime)
{
    this->m_done = false;
    this->clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!this->canReadBody())
        return;
    quint16 count = 0;
    stream >> count >> this->m_newColour;
    const auto readEntry = [](QDataStream &in) {
        QPair<ZelXUuid, ZelXColor> entry;
        in >> entry.first >> entry.second;
        return entry;
    };
    // Whole entries are read before the lookup, so an id unknown to this scene drops its own
    // colour and the later entries stay aligned.
    for (const auto &[id, oldColour] : readEntries(stream, count, readEntry)) {
        if (ZelXShape *item = this->m_scene->userFindShape(id))
            this->addItem(item, oldColour);
    }
}

// The template bodies stand in this source file, so a further colour type needs its own line here
// to link.
template class ColorCommand2<LineColour>;
template class ColorCommand2<FillColour>;

} // namespace Board
