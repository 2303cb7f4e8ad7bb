#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QList>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {

class CommandHeader;

/**
 * Makes the command of a type code; the caller owns it. Everything that a user does on this board takes a new action id
 * and with it a key of its own. Null for an unknown code, or without scene or view.
 */
ZELPAINTER_EXPORT CommandHeader *createCommand(int type, ZelGraphicsScene *scene, ZelGraphicsView *view,
                                               bool newActionId);

/** Reads a record back into a command; the caller owns it. Null when its type is not known. */
ZELPAINTER_EXPORT CommandHeader *parseCommand(const QByteArray &record, bool isRealTime, ZelGraphicsScene *scene,
                                              ZelGraphicsView *view);

/** Deletes items and announces what takes their place, as one undo step on every board. */
ZELPAINTER_EXPORT void deleteItemsByCommand(const QList<ZelXShape *> &items, const QList<ZelXShape *> &replacements,
                                            ZelGraphicsScene *scene, bool unlockFirst);

} // namespace Board
