/*
 * Sets the opacity of overlays to 0 and gives each its old value back at the end, so these items
 * must outlive it.
 */
#include "view/hiddenoverlays.h"

#include <QGraphicsItem>
#include <QGraphicsScene>

#include <limits>

HiddenOverlays::HiddenOverlays(const QGraphicsScene *board)
{
    const int highestLayer = std::numeric_limits<int>::max();
    for (QGraphicsItem *item : board ? board->items() : QList<QGraphicsItem *>()) {
        // Z values are doubles and can exceed the greatest int. Children fade with their parent.
        if (item->isWidget() || (!item->parentItem() && item->zValue() > highestLayer))
            m_opacities.append({item, item->opacity()});
    }
    // Hidden in another way, they would lose the focus and the pointer.
    for (const auto &[item, opacity] : qAsConst(m_opacities))
        item->setOpacity(0);
}

HiddenOverlays::~HiddenOverlays()
{
    for (const auto &[item, opacity] : qAsConst(m_opacities))
        item->setOpacity(opacity);
}
