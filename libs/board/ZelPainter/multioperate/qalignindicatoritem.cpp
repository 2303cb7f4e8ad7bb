/*
 * Reports a change of scene once Qt has carried it out, so scene() already gives the new scene, or
 * null after removal.
 */
#include "multioperate/qalignindicatoritem.h"

QAlignIndicatorItem::QAlignIndicatorItem(QGraphicsItem *parent)
    : QGraphicsLineItem(parent)
{}

QVariant QAlignIndicatorItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemSceneHasChanged && scene() != m_ownerScene)
        emit sceneChanged(this);
    return QGraphicsLineItem::itemChange(change, value);
}
