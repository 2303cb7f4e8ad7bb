/*
 * Turns type codes and received records into command objects, and sends deletions as commands.
 * createCommand matches a type code with a class. parseCommand takes the code from the first byte
 * of a record, gets an object for it from createCommand and lets that object read the record
 * itself. deleteItemsByCommand makes its packages, unlock and deletions through createCommand,
 * each with an action id of its own, and hands them to the scene in such an order that a package
 * follows the deletions it names.
 */
#include "commands/newcommands/commandfactory.h"

#include "commands/newcommands/commandchangecolor.h"
#include "commands/newcommands/commandchangesize.h"
#include "commands/newcommands/commandchangetext.h"
#include "commands/newcommands/commandchangewidth.h"
#include "commands/newcommands/commandchangezvalue.h"
#include "commands/newcommands/commandcleanstack.h"
#include "commands/newcommands/commanddata.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfileinfo.h"
#include "commands/newcommands/commandlockorunlock.h"
#include "commands/newcommands/commandmove.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "commands/newcommands/commandrotate.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/commandshapepackage.h"
#include "commands/newcommands/commandskinimage.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandchangesize2.h"
#include "commands/newcommands/version2/commandchangetext2.h"
#include "commands/newcommands/version2/commandchangewidth2.h"
#include "commands/newcommands/version2/commanddelete2.h"
#include "commands/newcommands/version2/commanderaser2.h"
#include "commands/newcommands/version2/commandmove2.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "commands/newcommands/version2/commandrotate2.h"
#include "scene/itemids.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandHeader *createCommand(int type, ZelGraphicsScene *scene, ZelGraphicsView *view, bool newActionId)
{
    // Must come before the constructors below, because CommandHeader reads the current counter
    // value when it is built; raised later, the new command would share the key of the one before.
    // The returned value is not needed. The counter also moves on when the call then ends with
    // null.
    if (newActionId)
        CommandHeader::newActionId(0, 0);
    if (!scene || !view)
        return nullptr;

    const ItemIds &ids = scene->itemIds();
    // One row for each class; codes without a row are not known.
    switch (type) {
    case TypeDraw:
        return new CommandDraw(scene, view);
    case TypeMove:
        return new CommandMove(scene, view);
    case TypeMove2:
        return new CommandMove2(scene, view);
    case TypeRotate:
        return new CommandRotate(scene, view);
    case TypeRotate2:
        return new CommandRotate2(scene, view);
    case TypeChangeText:
        return new CommandChangeText(scene, view);
    case TypeChangeText2:
        return new CommandChangeText2(scene, view);
    case TypeChangeZValue:
        return new CommandChangeZValue(scene, view);
    case TypeDelete:
        return new CommandDelete(scene, view);
    case TypeDelete2:
        return new CommandDelete2(scene, view);
    case TypeLockOrUnlock:
        return new CommandLockOrUnlock(scene, view);
    case TypePackage:
        return new CommandPackage(scene, view);
    case TypePackage2:
        return new CommandPackage2(scene, view);
    case TypeData:
        return new CommandData(scene, view);
    case TypeEraser:
        return new CommandEraser(scene, view);
    case TypeEraser2:
        return new CommandEraser2(scene, view);
    case TypeSkinImage:
        return new CommandSkinImage(scene, view);
    case TypeCleanStack:
        return new CommandCleanStack(scene, view);
    case TypeReplaceItem:
        return new CommandReplaceItem(scene, view);
    case TypeChangeSize:
        return new CommandChangeSize(scene, view);
    case TypeChangeColor:
        return new CommandChangeColor(scene, view);
    case TypeChangeFillColor:
        return new CommandChangeFillColor(scene, view);
    case TypeChangeWidth:
        return new CommandChangeWidth(scene, view);
    // The one class built from ids instead of scene and view, so the ids of the scene have to be
    // passed in here.
    case TypeSeek:
        return new CommandSeek(ids.userId(), ids.groupId(), ids.deviceCode());
    case TypeShapeInfo:
        return new CommandShapeInfo(scene, view);
    case TypeShapePackage:
        return new CommandShapePackage(scene, view);
    case TypeChangeSize2:
        return new CommandChangeSize2(scene, view);
    case TypeChangeColor2:
        return new CommandChangeColor2(scene, view);
    case TypeChangeFillColor2:
        return new CommandChangeFillColor2(scene, view);
    case TypeChangeWidth2:
        return new CommandChangeWidth2(scene, view);
    case TypeFileInfo:
        return new CommandFileInfo(scene, view);
    // TypeChangePage ends here too: it has a code but no class in this switch.
    default:
        return nullptr;
    }
}

CommandHeader *parseCommand(const QByteArray &record, bool isRealTime, ZelGraphicsScene *scene, ZelGraphicsView *view)
{
    // A record of 19 bytes is refused, one of 20 is enough. This also makes the access to byte 0
    // valid.
    if (record.size() < CommandHeader::headerSize)
        return nullptr;
    // The cast matters where char is signed: a type byte of 200 would otherwise arrive as -56. No
    // new action id is taken, since deserialize replaces the id from the constructor with the one
    // in the record.
    CommandHeader *command = createCommand(quint8(record.at(0)), scene, view, false);
    if (command) {
        // The stream starts at byte 0 again, as deserialize expects the type byte that was already
        // looked at above.
        QDataStream stream(record);
        command->deserialize(stream, isRealTime);
    }
    return command;
}

void deleteItemsByCommand(const QList<ZelXShape *> &items, const QList<ZelXShape *> &replacements,
                          ZelGraphicsScene *scene, bool unlockFirst)
{
    ZelGraphicsView *view = scene->getFirstView();
    // Two empty lists send nothing, not even an empty package. From here on createCommand cannot
    // return null, because scene and view exist and the types used below have a case; the casts
    // rely on that and on each case making the matching class.
    if (!view || (items.isEmpty() && replacements.isEmpty()))
        return;
    // Records count in 16 bits: what does not fit goes into a further package.
    auto package = static_cast<CommandPackage2 *>(createCommand(TypePackage2, scene, view, true));
    // Sends a full package only when a further member arrives, so exactly maxItems members still
    // make one package and maxItems + 1 make two. The capture by reference is needed: the last
    // line of the function must send the package that is current by then.
    const auto add = [&](CommandHeader *member) {
        if (package->getMemberKeys().size() == CommandRedoUndo::maxItems) {
            scene->addCommand(package);
            package = static_cast<CommandPackage2 *>(createCommand(TypePackage2, scene, view, true));
        }
        package->addCommand(member);
    };

    for (ZelXShape *shape : replacements)
        add(shape->sendShape(true));
    // Applies to a single locked item only; with several items no unlock is sent. The unlock goes
    // to the scene by itself and ahead of the deletion, and is not made a member of the package.
    if (unlockFirst && items.size() == 1 && items.first()->isLockAll()) {
        auto unlock = static_cast<CommandLockOrUnlock *>(createCommand(TypeLockOrUnlock, scene, view, true));
        unlock->setLockAll(items, false);
        scene->addCommand(unlock);
    }
    // For maxItems + 1 items this runs twice, with a full list and then a list of one, as mid
    // stops at the end of the list.
    for (int first = 0; first < items.size(); first += CommandRedoUndo::maxItems) {
        auto deletion = static_cast<CommandDelete2 *>(createCommand(TypeDelete2, scene, view, true));
        deletion->setItems(items.mid(first, CommandRedoUndo::maxItems), true);
        // Adding may send the previous package. That one is complete by then, since each deletion
        // in it went to the scene right after it was added.
        add(deletion);
        scene->addCommand(deletion);
    }
    // Sent last, because a package names its members by key and applies them.
    scene->addCommand(package);
}

} // namespace Board
