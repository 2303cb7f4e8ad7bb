#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QList>

/** Records of one path that wait to be sent together. All were made in one group. */
class ZELPAINTER_EXPORT MoleSendBuffer
{
public:
    /** As many bytes go into one request, or a little more. */
    static constexpr int fullBytes = 0x40000;

    /** Such a record has to wait until these have left. */
    bool isOfOtherGroup(const QByteArray &record) const;
    void append(const QByteArray &record);

    const QList<QByteArray> &records() const { return m_records; }
    int byteCount() const { return m_byteCount; }
    /** That of the local user, where no record names one. */
    quint8 groupId() const;
    /** Likewise. */
    quint64 uid() const;

private:
    QList<QByteArray> m_records;
    int m_byteCount = 0;
    /** -1: none of them says. Page turns of the old kind do not. */
    int m_groupId = -1;
    quint64 m_uid = 0;
};
