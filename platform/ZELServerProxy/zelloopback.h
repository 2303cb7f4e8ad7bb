#pragma once

#include "ZELServerProxy/footpath.h"

#include <functional>

/**
 * The classroom server of this process, as the host and tests see it. Whatever is sent, registered or injected enters
 * one queue, and one thread delivers it, so that all boards see the same order.
 */
namespace ZelLoopback {

/** One call of MoleFootpathRequest::Send. */
struct SentRequest
{
    quint64 classroomId = 0;
    std::vector<IRequest::Footpath_s> records;
    quint8 sendBack = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    quint8 groupId = 0;
};

/**
 * Makes two paths one stream with a participant at each end: two boards of one process see each other as if they sat
 * in two programs. Units sent on "other" carry otherUid, or the local user's id when it is 0.
 */
void join(const std::string &path, const std::string &other, quint64 otherUid = 0);

/** Delivers a unit as if another participant had sent it. */
void inject(const MessageProcessor::FootpathUnit_s &unit);

/** Time between sending and delivery. */
void setDelay(int msec);

/**
 * A classroom's own libraries may be less kind than these, and tests make them so: histories come in several units,
 * sending takes its time on every thread but the GUI's, and MoleDataManagerLi calls from the channel's thread.
 */
void setUnkind(bool on);
bool isUnkind();
/** Calls the function on the channel's thread, after all that was queued. */
void callLater(std::function<void()> function);

/** Waits until all that was queued has been delivered; false when the time ran out. The GUI's event loop is not run. */
bool drain(int timeoutMsec);

void setLogging(bool on);
/** The last 1000 requests made while logging was on. */
std::vector<SentRequest> sent();

/** Between tests: forgets kept records, joined paths, the delay and the log, and is kind. Registrations stay. */
void reset();

/** The core engine hands the signed-in user down; units carry this id. */
void setLocalUid(quint64 uid);

} // namespace ZelLoopback
