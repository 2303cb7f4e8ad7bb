#pragma once

#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

/**
 * Numbers the items and steps that are made on a board, and marks them with their maker: user, group and device.
 * Shared by the board's view and its scene, either of which may go first. Used on the GUI thread.
 */
class ZELPAINTER_EXPORT ItemIds
{
public:
    explicit ItemIds(quint8 deviceCode);

    ZelXUuid newItemId();
    /** For an item that was read: the same number gives the same id as long as the base stays. */
    ZelXUuid newItemId(quint64 number);
    void setBase(quint64 base) { m_base = base; }
    ZelCmdActionId newActionId() const;
    /** Items made from now on get higher numbers. */
    void passOver(quint64 sequence);
    quint64 lastSequence() const;

    quint64 userId() const { return m_userId; }
    void setUserId(quint64 userId) { m_userId = userId; }
    quint8 groupId() const { return m_groupId; }
    void setGroupId(quint8 groupId) { m_groupId = groupId; }
    quint8 deviceCode() const { return m_deviceCode; }

private:
    const quint8 m_deviceCode;
    const bool m_countsWithOthers;
    quint64 m_userId = 0;
    quint8 m_groupId = 0;
    quint64 m_sequence = 0;
    quint64 m_base = 0;
};
