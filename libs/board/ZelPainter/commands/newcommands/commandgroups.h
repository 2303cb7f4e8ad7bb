#pragma once

#include "commands/newcommands/commandheader.h"

namespace Board {

/** How the history treats a command. */
enum CommandGroup {
    /** Grows with further records of the same key, until one ends it. */
    GroupMultiPhase,
    GroupSingle,
    /** Applies commands that were sent ahead, as one step. */
    GroupPackage,
    GroupShapePackage,
    GroupEraser,
    /** Applied and forgotten. */
    GroupPassing,
    GroupCleanStack,
    GroupSeek,
    GroupNone
};

inline CommandGroup groupOf(quint8 type)
{
    switch (type) {
    case TypeDraw:
    case TypeMove:
    case TypeChangeSize:
    case TypeRotate:
    case TypeChangeText:
    case TypeMove2:
    case TypeChangeSize2:
    case TypeRotate2:
    case TypeChangeText2:
        return GroupMultiPhase;
    case TypeDelete:
    case TypeChangeZValue:
    case TypeChangeColor:
    case TypeChangeFillColor:
    case TypeChangeWidth:
    case TypeData:
    case TypeReplaceItem:
    case TypeShapeInfo:
    case TypeDelete2:
    case TypeChangeColor2:
    case TypeChangeFillColor2:
    case TypeChangeWidth2:
        return GroupSingle;
    case TypePackage:
    case TypePackage2:
        return GroupPackage;
    case TypeShapePackage:
        return GroupShapePackage;
    case TypeEraser:
    case TypeEraser2:
        return GroupEraser;
    case TypeLockOrUnlock:
    case TypeSkinImage:
        return GroupPassing;
    case TypeCleanStack:
        return GroupCleanStack;
    case TypeSeek:
        return GroupSeek;
    default:
        return GroupNone;
    }
}

inline bool hasPhases(CommandGroup group)
{
    return group == GroupMultiPhase || group == GroupShapePackage;
}

inline bool isStartPhase(quint8 phase)
{
    return phase == PhaseStart || phase == PhaseInserted;
}

// The shape library also uses 3 for an end.
inline bool isEndPhase(quint8 phase)
{
    return phase == PhaseFinished || phase == 3;
}

} // namespace Board
