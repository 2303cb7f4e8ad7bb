/*
 * Adapts the base deletion to a record with a 16-bit item count and to grouped items. For a member
 * of a group, the group stands in as the selectable; the scene is told when a group goes, and
 * again when a member of it is restored.
 */
#include "commands/newcommands/version2/commanddelete2.h"

#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxshapegroup.h"

#include <QDataStream>

namespace Board {

CommandDelete2::CommandDelete2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandDelete(scene, view)
{
    m_type = TypeDelete2;
}

void CommandDelete2::setItems(QList<ZelXShape *> items, bool pretest)
{
    // selectable() and restored() call getGroup() on an item unchecked, so nulls have to go first.
    items.removeAll(nullptr);
    m_items = items;
    m_pretest = pretest;
    m_done = false;
}

void CommandDelete2::writeCount(QDataStream &stream, int count) const
{
    // Wraps beyond 65535: a count of 65536 would be written as 0.
    stream << quint16(count);
}

quint32 CommandDelete2::readCount(QDataStream &stream) const
{
    quint16 count = 0;
    stream >> count;
    return count;
}

ZelXShape *CommandDelete2::selectable(ZelXShape *item) const
{
    ZelXShapeGroup *group = item->getGroup();
    return group ? group : item;
}

void CommandDelete2::removed(ZelXShape *selectable)
{
    if (selectable->isShapeGroup())
        m_scene->removeShapeGroupItem(selectable);
}

void CommandDelete2::restored(ZelXShape *item)
{
    if (ZelXShapeGroup *group = item->getGroup())
        m_scene->addShapeGroupItem(group);
}

} // namespace Board
