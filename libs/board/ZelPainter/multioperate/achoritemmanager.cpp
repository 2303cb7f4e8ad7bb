/*
 * Chooses the handles for a selection once, when it is made, and afterwards only moves them along
 * with the selected range. Every handle starts hidden.
 */
#include "multioperate/achoritemmanager.h"

#include "ZelPainterBase/painttypes.h"
#include "multioperate/zelgraphicsitencorner.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxshape.h"

namespace {

/** Ink, texts and cards have a menu only. */
bool hasSizeHandles(int type)
{
    switch (type) {
    case ShapeStroke:
    case ShapeText:
    case ShapePressureStroke:
    case ShapeAudio:
    case ShapeVideo:
        return false;
    default:
        return true;
    }
}

} // namespace

AchorItemManager::AchorItemManager(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control,
                                   const QList<ZelXShape *> &items)
    : SelectionHandles(parent, view, control)
{
    const auto make = [control](ZelGraphicsItenCorner::Kind kind, int corner) {
        auto handle = std::make_unique<ZelGraphicsItenCorner>(kind, corner, control);
        handle->hide();
        return handle;
    };
    // Made before the early return, because every selection gets the menu.
    m_menuButton = make(ZelGraphicsItenCorner::MenuButton, 0);
    // The count is tested first, so an empty list never reaches first().
    if (items.size() != 1 || !hasSizeHandles(items.first()->getType()))
        return;
    for (const ResizeHandle corner : {HandleTopLeft, HandleTopRight, HandleBottomRight, HandleBottomLeft})
        m_corners.push_back(make(ZelGraphicsItenCorner::ResizeCorner, corner));
    m_rotateButton = make(ZelGraphicsItenCorner::RotateButton, 0);
}

void AchorItemManager::updatePosition(const QRectF &range)
{
    // This loop does nothing for a selection without size handles, as the list of corners stayed
    // empty.
    for (const auto &corner : m_corners)
        corner->place(range, QRectF());
    // Called for every selection, though the rotate button exists only beside the corners.
    placeButtons(range);
}
