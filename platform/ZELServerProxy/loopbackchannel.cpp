/*
 * Imitates a classroom server inside the process: public calls put jobs into one queue, and a
 * single thread runs them in order. Units are numbered, delivered to the live registrations of
 * their stream and then kept there as history. One lock guards the queue and the streams; jobs run
 * with it held and release it only around callbacks, so state read before a delivery may have
 * changed after it. Unregistering, joining, draining and resetting wait on m_delivered for running
 * work.
 */
#include "ZELServerProxy/loopbackchannel.h"

#include <QCoreApplication>
#include <QMutexLocker>

#include <algorithm>
#include <iterator>

static const size_t keptRequests = 1000;
// What an unkind channel does.
static const size_t recordsInAPart = 7;
static const int sendMsec = 40;

LoopbackChannel *LoopbackChannel::instance()
{
    static LoopbackChannel channel;
    return &channel;
}

/** Everything enters here, so all boards see one order and nothing comes back inside the call that sent it. */
void LoopbackChannel::enqueue(std::function<void()> work)
{
    // A channel that outlived the application would raise signals on objects that are gone.
    if (!QCoreApplication::instance())
        return;
    // The caller holds m_lock, so the new thread cannot look at the queue before the job below is
    // in it.
    if (!isRunning()) {
        m_ending = false;
        qAddPostRoutine([] { instance()->end(); });
        setObjectName("classroom channel");
        start();
    }
    // The deadline is fixed here, and later jobs never overtake earlier ones: after a job with 200
    // ms, one queued with no delay still waits for it.
    m_jobs.push_back({QDeadlineTimer(m_delay, Qt::PreciseTimer), std::move(work)});
    m_jobsChanged.wakeOne();
}

void LoopbackChannel::end()
{
    {
        const QMutexLocker locker(&m_lock);
        m_ending = true;
        m_jobs.clear();
        m_jobsChanged.wakeOne();
    }
    // Waits outside the block above, since the thread needs the lock to see m_ending and leave
    // run().
    wait();
}

void LoopbackChannel::run()
{
    const QMutexLocker locker(&m_lock);
    while (!m_ending) {
        if (m_jobs.empty()) {
            m_jobsChanged.wait(&m_lock);
        } else if (!m_jobs.front().due.hasExpired()) {
            m_jobsChanged.wait(&m_lock, m_jobs.front().due);
        } else {
            // Taken out of the queue first, because a callback may call reset(), which clears the
            // queue while this function is still running.
            const std::function<void()> work = std::move(m_jobs.front().work);
            m_jobs.pop_front();
            // Stays set while a callback runs without the lock, so that waiting threads do not
            // take the popped job for finished.
            m_working = true;
            work();
            m_working = false;
            m_delivered.wakeAll();
        }
    }
}

void LoopbackChannel::send(ZelLoopback::SentRequest request)
{
    if (m_isUnkind && QThread::currentThread() != QCoreApplication::instance()->thread())
        QThread::msleep(sendMsec);
    const QMutexLocker locker(&m_lock);
    if (m_logging) {
        m_log.push_back(request);
        if (m_log.size() > keptRequests)
            m_log.pop_front();
    }
    // std::function copies what it holds, so the request travels behind a pointer.
    auto shared = std::make_shared<ZelLoopback::SentRequest>(std::move(request));
    // The local id is captured now but m_uids is read at delivery: a request sent as user 5 keeps
    // 5 after setLocalUid(6), unless its path has an id of its own by then.
    enqueue([this, shared, localUid = m_localUid] {
        for (IRequest::Footpath_s &record : shared->records) {
            MessageProcessor::FootpathUnit_s unit;
            unit.classroomId = shared->classroomId;
            unit.groupId = shared->groupId;
            const auto uid = m_uids.find(record.path);
            unit.sourceUid = uid != m_uids.end() ? uid->second : localUid;
            unit.footpath.kind = record.kind;
            unit.footpath.path = std::move(record.path);
            unit.footpath.items.reserve(record.items.size());
            for (IRequest::FootpathItem_s &item : record.items)
                unit.footpath.items.push_back({item.type, item.flag, std::move(item.data), 0});
            take(std::move(unit), shared->sendBack != 0);
        }
    });
}

void LoopbackChannel::inject(MessageProcessor::FootpathUnit_s unit)
{
    const QMutexLocker locker(&m_lock);
    auto shared = std::make_shared<MessageProcessor::FootpathUnit_s>(std::move(unit));
    // The unit carries the receiver's own path, which take() would skip as the sender's without
    // the true.
    enqueue([this, shared] { take(std::move(*shared), true); });
}

void LoopbackChannel::registerPath(const std::string &path, ZELServerProxy::FootpathCallback callback)
{
    const QMutexLocker locker(&m_lock);
    Registration &registration = m_registrations[path];
    if (registration.count++ > 0)
        return;
    // Only the first callback is kept; later registrations just raise the count. Until replay()
    // has its turn the registration is not live, so units queued earlier are not delivered to it
    // but go into the history it gets.
    registration.callback = std::move(callback);
    enqueue([this, path] { replay(path); });
}

bool LoopbackChannel::unregisterPath(const std::string &path)
{
    const QMutexLocker locker(&m_lock);
    const auto registration = m_registrations.find(path);
    if (registration == m_registrations.end())
        return false;
    if (--registration->second.count == 0)
        m_registrations.erase(registration);
    // Another registration may keep the path busy for as long as units come, so only the running delivery counts.
    const quint64 running = m_deliveries;
    // The channel's thread is excepted because a callback that unregisters its own path would
    // otherwise wait for itself.
    while (m_delivering == path && m_deliveries == running && QThread::currentThread() != this)
        m_delivered.wait(&m_lock);
    return true;
}

std::shared_ptr<LoopbackChannel::Stream> LoopbackChannel::streamOf(const std::string &path)
{
    // Joined paths map to the same Stream. The returned pointer keeps it alive for a job even when
    // a callback calls reset().
    std::shared_ptr<Stream> &stream = m_streams[path];
    if (!stream) {
        stream = std::make_shared<Stream>();
        stream->paths.push_back(path);
    }
    return stream;
}

void LoopbackChannel::take(MessageProcessor::FootpathUnit_s unit, bool backToSender)
{
    MessageProcessor::Footpath_s &footpath = unit.footpath;
    // Copied because deliver() overwrites the unit's path for every receiver.
    const std::string sender = footpath.path;
    const std::shared_ptr<Stream> stream = streamOf(sender);
    footpath.count = quint32(footpath.items.size());
    // With nextSequence at 12, three items get 12 to 14 and the next unit starts at 15, whichever
    // joined path it comes from.
    footpath.firstSequence = stream->nextSequence;
    for (MessageProcessor::FootpathItem_s &item : footpath.items)
        item.sequence = stream->nextSequence++;

    // A callback may join more paths to the stream, so the loop runs over a copy.
    const std::vector<std::string> paths = stream->paths;
    for (const std::string &path : paths) {
        const auto registration = m_registrations.find(path);
        if ((path != sender || backToSender) && registration != m_registrations.end() && registration->second.live)
            deliver(path, registration->second.callback, unit);
    }

    if (footpath.kind == FootpathDeleteAll) {
        clear(*stream, unit.groupId);
        return;
    }
    // Keeps groups parallel to kept: with 4 records kept and 2 new ones from group 3, entries 4
    // and 5 become 3.
    stream->groups.resize(stream->kept.size() + footpath.items.size(), unit.groupId);
    std::move(footpath.items.begin(), footpath.items.end(), std::back_inserter(stream->kept));
    footpath.items.clear();
    stream->lastUnit = std::move(unit);
}

/** Empties the path for everybody who registers it, but only one group has lost what it had. */
void LoopbackChannel::clear(Stream &stream, quint8 groupId)
{
    // If group 1 clears records of groups 1, 2, 1, both of its own go, and the one of group 2
    // moves to aside, where a history request for that group still finds it.
    stream.aside.erase(groupId);
    for (size_t i = 0; i < stream.kept.size(); ++i) {
        if (stream.groups[i] != groupId)
            stream.aside[stream.groups[i]].push_back(std::move(stream.kept[i]));
    }
    stream.kept.clear();
    stream.groups.clear();
}

void LoopbackChannel::giveHistory(const std::string &path, quint8 groupId, ZELServerProxy::FootpathCallback callback)
{
    const QMutexLocker locker(&m_lock);
    enqueue([this, path, groupId, callback = std::move(callback)] {
        const std::shared_ptr<Stream> stream = streamOf(path);
        MessageProcessor::FootpathUnit_s unit;
        unit.classroomId = stream->lastUnit.classroomId;
        unit.groupId = groupId;
        std::vector<MessageProcessor::FootpathItem_s> &items = unit.footpath.items;
        const auto aside = stream->aside.find(groupId);
        if (aside != stream->aside.end())
            items = aside->second;
        for (size_t i = 0; i < stream->kept.size(); ++i) {
            if (stream->groups[i] == groupId)
                items.push_back(stream->kept[i]);
        }
        deliverHistory(path, callback, unit);
    });
}

/** The unit has all of the history before and after it. */
void LoopbackChannel::deliverHistory(const std::string &path, ZELServerProxy::FootpathCallback callback,
                                     MessageProcessor::FootpathUnit_s &unit)
{
    unit.history = 1;
    unit.copyFinished = 1;
    unit.footpath.count = quint32(unit.footpath.items.size());
    if (!m_isUnkind) {
        deliver(path, callback, unit);
        return;
    }
    std::vector<MessageProcessor::FootpathItem_s> all;
    all.swap(unit.footpath.items);
    size_t begin = 0;
    // Sixteen records come as 7, 7 and 2, and only the last part has copyFinished set. The test
    // comes after the body so that an empty history still gives one finished unit.
    do {
        const size_t end = std::min(begin + recordsInAPart, all.size());
        unit.footpath.items.assign(all.begin() + long(begin), all.begin() + long(end));
        unit.footpath.count = quint32(end - begin);
        unit.copyFinished = end == all.size();
        deliver(path, callback, unit);
        begin = end;
    } while (begin < all.size());
    unit.footpath.items.swap(all);
}

void LoopbackChannel::callLater(std::function<void()> function)
{
    const QMutexLocker locker(&m_lock);
    enqueue([this, function = std::move(function)] {
        // Released so the function may call the channel, and taken again because run() expects to
        // hold it.
        m_lock.unlock();
        function();
        m_lock.lock();
    });
}

void LoopbackChannel::giveHistory(const std::string &path, ZELServerProxy::FootpathCallback callback)
{
    const QMutexLocker locker(&m_lock);
    enqueue([this, path, callback = std::move(callback)] {
        const std::shared_ptr<Stream> stream = streamOf(path);
        MessageProcessor::FootpathUnit_s unit = stream->lastUnit;
        unit.footpath.kind = FootpathRecords;
        unit.footpath.items = stream->kept;
        deliverHistory(path, callback, unit);
    });
}

/** A path's first registration gets everything kept for it as one unit: receivers pace long histories only as one. */
void LoopbackChannel::replay(const std::string &path)
{
    const auto registration = m_registrations.find(path);
    // The registration may have ended before its turn. Registering, unregistering and registering
    // again queues two replays, and the second finds the path live already.
    if (registration == m_registrations.end() || registration->second.live)
        return;
    registration->second.live = true;
    const std::shared_ptr<Stream> stream = streamOf(path);
    // An end marker without records would finish strokes that are still being drawn.
    if (stream->kept.empty())
        return;
    MessageProcessor::FootpathUnit_s unit = stream->lastUnit;
    unit.footpath.kind = FootpathRecords;
    // Swapped to spare a copy of a long history and swapped back below; join() and reset() on
    // other threads wait until that is done.
    unit.footpath.items.swap(stream->kept);
    unit.footpath.firstSequence = unit.footpath.items.front().sequence;
    deliverHistory(path, registration->second.callback, unit);
    unit.footpath.items.swap(stream->kept);
}

void LoopbackChannel::deliver(const std::string &path, const ZELServerProxy::FootpathCallback &callback,
                              MessageProcessor::FootpathUnit_s &unit)
{
    // The registration may end meanwhile.
    const ZELServerProxy::FootpathCallback call = callback;
    unit.footpath.path = path;
    m_delivering = path;
    ++m_deliveries;
    // Callbacks run unlocked, since the mutex is not recursive and they may send or register.
    // m_delivering and m_deliveries let unregisterPath() recognise this very call.
    m_lock.unlock();
    call(&unit);
    m_lock.lock();
    m_delivering.clear();
    m_delivered.wakeAll();
}

/** The streams stay as they are while a job delivers from them. */
void LoopbackChannel::waitUntilIdle()
{
    // m_working covers the whole job, also the gaps between two deliveries. On the channel's own
    // thread this would wait for itself.
    while (m_working && QThread::currentThread() != this)
        m_delivered.wait(&m_lock);
}

void LoopbackChannel::join(const std::string &path, const std::string &other, quint64 otherUid)
{
    const QMutexLocker locker(&m_lock);
    waitUntilIdle();
    if (otherUid != 0)
        m_uids[other] = otherUid;
    // A host signs other users in for a moment, when it makes their boards.
    if (m_localUid != 0)
        m_uids.emplace(path, m_localUid);
    const std::shared_ptr<Stream> stream = streamOf(path);
    const std::shared_ptr<Stream> joined = streamOf(other);
    if (stream == joined)
        return;
    // Moves every path of the other stream, so after join(a, b) and join(b, c) all three share
    // one. The local pointer keeps the old stream alive meanwhile.
    for (const std::string &member : joined->paths) {
        stream->paths.push_back(member);
        m_streams[member] = stream;
    }
    if (stream->kept.empty())
        stream->lastUnit = joined->lastUnit;
    std::move(joined->kept.begin(), joined->kept.end(), std::back_inserter(stream->kept));
    stream->groups.insert(stream->groups.end(), joined->groups.begin(), joined->groups.end());
    stream->aside.insert(joined->aside.begin(), joined->aside.end());
    // Old records keep their numbers; new ones start at the larger counter, 9 when the two stood
    // at 5 and 9.
    stream->nextSequence = std::max(stream->nextSequence, joined->nextSequence);
}

void LoopbackChannel::setLocalUid(quint64 uid)
{
    const QMutexLocker locker(&m_lock);
    m_localUid = uid;
}

void LoopbackChannel::setDelay(int msec)
{
    const QMutexLocker locker(&m_lock);
    m_delay = msec;
}

bool LoopbackChannel::drain(int timeoutMsec)
{
    const QDeadlineTimer deadline(timeoutMsec);
    const QMutexLocker locker(&m_lock);
    // Tests both, because a running job is no longer in the queue.
    while (m_working || !m_jobs.empty()) {
        if (!m_delivered.wait(&m_lock, deadline))
            return false;
    }
    return true;
}

void LoopbackChannel::setLogging(bool on)
{
    const QMutexLocker locker(&m_lock);
    m_logging = on;
}

std::vector<ZelLoopback::SentRequest> LoopbackChannel::sent()
{
    const QMutexLocker locker(&m_lock);
    return {m_log.begin(), m_log.end()};
}

void LoopbackChannel::reset()
{
    const QMutexLocker locker(&m_lock);
    // Emptied first, so the wait covers only the running job and not the whole queue.
    m_jobs.clear();
    waitUntilIdle();
    m_streams.clear();
    // Nothing is kept any more, so registrations that were waiting for their turn have missed nothing.
    for (auto &registration : m_registrations)
        registration.second.live = true;
    m_uids.clear();
    m_log.clear();
    m_logging = false;
    m_delay = 0;
    m_isUnkind = false;
}
