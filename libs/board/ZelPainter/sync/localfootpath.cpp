/*
 * Packs records into a footpath unit by hand, with the classroom from PresentClass and the user
 * and group of the caller.
 */
#include "sync/localfootpath.h"

#include "sync/presentclass.h"

MessageProcessor::FootpathUnit_s localFootpath(const QString &path, const QList<QByteArray> &records, quint64 uid,
                                               quint8 groupId, quint32 firstSequence)
{
    MessageProcessor::FootpathUnit_s unit;
    unit.classroomId = PresentClass::get().classroomId;
    unit.sourceUid = uid;
    unit.groupId = groupId;
    MessageProcessor::Footpath_s &footpath = unit.footpath;
    footpath.kind = records.isEmpty() ? FootpathDeleteAll : FootpathRecords;
    footpath.path = path.toStdString();
    footpath.firstSequence = firstSequence;
    footpath.count = quint32(records.size());
    footpath.items.reserve(size_t(records.size()));
    // The parameter itself counts on, after the header has taken its first value: from 5, three
    // records get 5, 6 and 7.
    for (const QByteArray &record : records)
        footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), firstSequence++});
    return unit;
}
