#pragma once

#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"

#include <QDeadlineTimer>
#include <QMutex>
#include <QThread>
#include <QWaitCondition>

#include <atomic>
#include <deque>
#include <functional>
#include <map>
#include <memory>

/**
 * The channel behind MoleFootpathRequest, ZELServerProxy and ZelLoopback. Requests, registrations and injected units
 * wait in one queue, which this thread works off. It runs from the first job until the application ends.
 */
class LoopbackChannel : public QThread
{
public:
    static LoopbackChannel *instance();

    void send(ZelLoopback::SentRequest request);
    void inject(MessageProcessor::FootpathUnit_s unit);
    void registerPath(const std::string &path, ZELServerProxy::FootpathCallback callback);
    bool unregisterPath(const std::string &path);
    void giveHistory(const std::string &path, quint8 groupId, ZELServerProxy::FootpathCallback callback);
    void giveHistory(const std::string &path, ZELServerProxy::FootpathCallback callback);

    void join(const std::string &path, const std::string &other, quint64 otherUid);
    void setLocalUid(quint64 uid);
    void setDelay(int msec);
    void setUnkind(bool on) { m_isUnkind = on; }
    bool isUnkind() const { return m_isUnkind; }
    void callLater(std::function<void()> function);
    bool drain(int timeoutMsec);
    void setLogging(bool on);
    std::vector<ZelLoopback::SentRequest> sent();
    void reset();

protected:
    void run() override;

private:
    /** What was sent on a path or on one that is joined with it. */
    struct Stream
    {
        std::vector<std::string> paths;
        std::vector<MessageProcessor::FootpathItem_s> kept;
        /** The group of each. */
        std::vector<quint8> groups;
        /** What other groups had made when one cleared the path. */
        std::map<quint8, std::vector<MessageProcessor::FootpathItem_s>> aside;
        MessageProcessor::FootpathUnit_s lastUnit;
        quint32 nextSequence = 0;
    };
    struct Registration
    {
        ZELServerProxy::FootpathCallback callback;
        int count = 0;
        /** Set when its turn in the queue came and it got the history. */
        bool live = false;
    };
    struct Job
    {
        QDeadlineTimer due;
        std::function<void()> work;
    };

    LoopbackChannel() = default;
    void enqueue(std::function<void()> work);
    void end();
    void waitUntilIdle();

    // On the channel's thread, with the lock held.
    void take(MessageProcessor::FootpathUnit_s unit, bool backToSender);
    void replay(const std::string &path);
    void deliver(const std::string &path, const ZELServerProxy::FootpathCallback &callback,
                 MessageProcessor::FootpathUnit_s &unit);
    /** In one unit, or in several when the channel is unkind. */
    void deliverHistory(const std::string &path, ZELServerProxy::FootpathCallback callback,
                        MessageProcessor::FootpathUnit_s &unit);
    static void clear(Stream &stream, quint8 groupId);
    std::shared_ptr<Stream> streamOf(const std::string &path);

    QMutex m_lock;
    QWaitCondition m_jobsChanged;
    QWaitCondition m_delivered;
    std::deque<Job> m_jobs;
    bool m_working = false;
    bool m_ending = false;
    std::string m_delivering;
    quint64 m_deliveries = 0;

    std::map<std::string, std::shared_ptr<Stream>> m_streams;
    std::map<std::string, Registration> m_registrations;
    std::map<std::string, quint64> m_uids;
    quint64 m_localUid = 0;
    int m_delay = 0;
    std::atomic_bool m_isUnkind{false};
    bool m_logging = false;
    std::deque<ZelLoopback::SentRequest> m_log;
};
