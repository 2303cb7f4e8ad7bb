/*
 * Collects records for one request and takes group and author from the first that names a group;
 * append() does not check, so isOfOtherGroup() is asked before it.
 */
#include "sync/molesendbuffer.h"

#include "LinkEngine/model.h"
#include "commands/newcommands/commandheader.h"
#include "sync/presentclass.h"

bool MoleSendBuffer::isOfOtherGroup(const QByteArray &record) const
{
    const int groupId = Board::CommandHeader::groupOf(record);
    // A negative group is unknown and clashes with nothing, so such a record fits any batch.
    return groupId >= 0 && m_groupId >= 0 && groupId != m_groupId;
}

void MoleSendBuffer::append(const QByteArray &record)
{
    m_records.append(record);
    m_byteCount += record.size();
    if (m_groupId >= 0)
        return;
    m_groupId = Board::CommandHeader::groupOf(record);
    m_uid = Board::CommandHeader::uidOf(record);
}

quint8 MoleSendBuffer::groupId() const
{
    return m_groupId >= 0 ? quint8(m_groupId) : PresentClass::group();
}

quint64 MoleSendBuffer::uid() const
{
    return m_groupId >= 0 ? m_uid : Model::getLocalUserId();
}
