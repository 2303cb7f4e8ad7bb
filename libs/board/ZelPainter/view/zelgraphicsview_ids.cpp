/*
 * Hands out item and action ids for the view and passes on the user, group, base and sequence
 * numbers. All of this state lives in m_itemIds. The view adds neither logic nor checks of its
 * own, so m_itemIds must exist before the first of these calls.
 */
#include "scene/itemids.h"
#include "zelgraphicsview.h"

ZelXUuid ZelGraphicsView::createNewItemId()
{
    return m_itemIds->newItemId();
}

ZelXUuid ZelGraphicsView::createNewItemId(quint64 offset)
{
    return m_itemIds->newItemId(offset);
}

void ZelGraphicsView::setCurrentItemBaseId(quint64 base)
{
    m_itemIds->setBase(base);
}

void ZelGraphicsView::setCurrentItemId(quint64 sequence)
{
    m_itemIds->passOver(sequence);
}

quint64 ZelGraphicsView::getCurrentItemSequence() const
{
    return m_itemIds->lastSequence();
}

ZelCmdActionId ZelGraphicsView::createNewActionId()
{
    return m_itemIds->newActionId();
}

quint64 ZelGraphicsView::getUid() const
{
    return m_itemIds->userId();
}

void ZelGraphicsView::setUid(quint64 uid)
{
    m_itemIds->setUserId(uid);
}

quint8 ZelGraphicsView::getGroupId() const
{
    return m_itemIds->groupId();
}

void ZelGraphicsView::setGroupId(quint8 groupId)
{
    m_itemIds->setGroupId(groupId);
}

quint8 ZelGraphicsView::getDeviceCode() const
{
    return m_itemIds->deviceCode();
}
