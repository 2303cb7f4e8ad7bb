#pragma once

#include "ZELServerProxy/footpath.h"

/** Sends records to everybody who registered their path. Any thread may call it. */
struct MoleFootpathRequest
{
    /** With sendBack the sender gets its own records too, in the order that all boards see. */
    static void Send(quint64 classroomId, std::vector<IRequest::Footpath_s> records, quint8 sendBack, quint64 courseId,
                     quint64 schoolId, quint8 groupId);
};
