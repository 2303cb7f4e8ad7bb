/*
 * Swaps one board item for another under the id of the first, and can swap them back. doCommand
 * looks up both ends of each entry in m_replacements, and replace passes the id and the draw
 * command on to the new item. For the way back, the state of a replaced item is just whether it is
 * on the board, and setItemState returns the borrowed id before the old item is shown again.
 * replaceOnAllBoards packs the drawing of the new item together with its replacement.
 */
#include "commands/newcommands/commandreplaceitem.h"

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/recordentries.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandReplaceItem::CommandReplaceItem(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeReplaceItem;
    m_pretest = true;
}

void CommandReplaceItem::addReplacement(const ZelXUuid &replaced, const ZelXUuid &replacing)
{
    if (!m_replacements.contains(replaced))
        m_replacements.insert(replaced, replacing);
}

void CommandReplaceItem::doCommand()
{
    for (auto entry = m_replacements.cbegin(); entry != m_replacements.cend(); ++entry) {
        ZelXShape *replaced = m_scene->findShape(entry.key());
        ZelXShape *replacing = m_scene->userFindShape(entry.value());
        if (replaced && replacing && replaced != replacing)
            replace(replaced, replacing);
        else if (!replaced && replacing) // somebody has deleted what it stands for
            m_scene->userRemoveShape(replacing, true);
    }
}

void CommandReplaceItem::replace(ZelXShape *replaced, ZelXShape *replacing)
{
    // The new item is taken off under its own id and put on again at the end under the one it
    // takes over, so its id does not change while it is on the board.
    m_scene->userRemoveShape(replacing, true);
    if (m_view) {
        m_view->removeEraserShape(replaced);
        if (ZelSceneControl *control = m_view->getSceneCtl())
            control->removeDatas({replaced});
    }
    replacing->setItemId(replaced->getItemId());
    m_scene->userRemoveShape(replaced, true);
    if (replaced->getType() == ShapePressureStroke)
        replaced->updatePen();
    // Later records of the stroke, and its undo, act on what took its place.
    if (CommandDraw *command = replaced->getDrawCommand())
        command->setItem(replacing);
    m_scene->exchangeItem(replaced, replacing);
    m_scene->userAddShape(replacing, true);
}

/** Those that are replaced. What takes their place is drawn by another member of the package. */
QList<ZelXShape *> CommandReplaceItem::getItems() const
{
    QList<ZelXShape *> items;
    for (auto entry = m_replacements.cbegin(); entry != m_replacements.cend(); ++entry) {
        if (ZelXShape *replaced = m_scene->userFindShape(entry.key()))
            items.append(replaced);
    }
    return items;
}

QVariant CommandReplaceItem::getItemState(ZelXShape *item) const
{
    return m_scene->isOnBoard(item);
}

void CommandReplaceItem::setItemState(ZelXShape *item, const QVariant &state)
{
    // The old item has kept its id, so the item found under it may be the one that took its place.
    // With an entry from A to B, the new item carries A after replace and gets B back here.
    // Without this step two items would share the id A.
    ZelXShape *replacing = m_scene->findShape(item->getItemId());
    if (state.toBool() && replacing && replacing != item) {
        m_scene->userRemoveShape(replacing, false);
        replacing->setItemId(m_replacements.value(item->getItemId()));
        if (CommandDraw *command = item->getDrawCommand())
            command->setItem(item);
        m_scene->exchangeItem(replacing, item);
    }
    setOnBoard(item, state.toBool());
}

QByteArray CommandReplaceItem::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    // The count has 16 bits and must agree with the pairs that follow, the replaced id first in
    // each.
    stream << quint16(m_replacements.size());
    for (auto entry = m_replacements.cbegin(); entry != m_replacements.cend(); ++entry)
        stream << entry.key() << entry.value();
    return record;
}

void CommandReplaceItem::deserialize(QDataStream &stream, bool isRealTime)
{
    // addReplacement does not overwrite, so entries left from before would win over those of the
    // record.
    m_replacements.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    quint16 count = 0;
    stream >> count;
    for (const auto &ids : readValues<QPair<ZelXUuid, ZelXUuid>>(stream, count))
        addReplacement(ids.first, ids.second);
}

void replaceOnAllBoards(const ZelXShape *replaced, ZelXShape *replacing, ZelGraphicsView *view)
{
    ZelGraphicsScene *scene = view->getScene();
    auto *package = static_cast<CommandPackage2 *>(createCommand(TypePackage2, scene, view, true));
    auto *replacement = static_cast<CommandReplaceItem *>(createCommand(TypeReplaceItem, scene, view, true));
    package->setPackFlag(true);
    package->addCommand(replacing->sendShape(true));
    // The ids go in before the scene gets the command. The drawing joins the package ahead of the
    // replacement, which has no effect on a board where the new item is not found.
    replacement->addReplacement(replaced->getItemId(), replacing->getItemId());
    scene->addCommand(replacement);
    package->addCommand(replacement);
    scene->addCommand(package);
}

} // namespace Board
