#pragma once

#include "accelerate/cyclebuffer.h"
#include "accelerate/packagebase.h"
#include "accelerate/serialport.h"

#include <QObject>

#include <condition_variable>

/**
 * A conversation with a panel over a serial line. Bytes come in on the port's thread, where they become packets; a
 * worker of the session handles these. So the status changes on three threads: connect to it queued.
 *
 * Each class that can be made stops the session in its own destructor, while its packets can still be handled.
 */
class ZELPAINTER_EXPORT SerialportSessionBase : public QObject
{
    Q_OBJECT

public:
    enum Status : int32_t { Closed = 0, Waiting = 1, Failed = 2, Accelerating = 3, Error = 4 };

    SerialportSessionBase();
    ~SerialportSessionBase() override;

    virtual void start(const std::string &portName);
    virtual void stop();
    virtual void onDataReceived(const uint8_t *data, uint32_t length);
    virtual void onError(int32_t code);
    virtual void onLog(const std::string &message);

    int32_t status() const { return m_sessionStatus; }
    /** The panel has answered and draws when it is told to. */
    bool isAccelerating() const { return m_sessionStatus == Accelerating; }

signals:
    void statusChanged(int32_t m_sessionStatus);

protected:
    /** What the unread bytes begin with. */
    struct Frame
    {
        /** Null when this is no good frame. */
        std::shared_ptr<PackageBase> package;
        uint32_t length = 0;
        /** It may become one with more bytes. */
        bool isOpen = false;
    };

    virtual Frame readFrame(const uint8_t *data, uint32_t available) const = 0;
    /** Called by the worker. */
    virtual void handlePackage(const std::shared_ptr<PackageBase> &package) = 0;

    void startThread();
    void stopThread();
    void setStatus(int32_t status);
    /** False when the session was not waiting for an answer. */
    bool beginAccelerating();
    void send(PackageBase &package);

    Serialport m_port;
    /** Guards what the threads share. */
    std::mutex m_mutex;

private:
    void run();
    void discard(uint32_t count);

    std::shared_ptr<Serialport::DataCallback> m_dataCallback;
    std::shared_ptr<Serialport::ErrorCallback> m_errorCallback;
    std::shared_ptr<Serialport::LogCallback> m_logCallback;
    std::atomic_int32_t m_sessionStatus{Closed};
    CCycleBuffer m_ring{0};
    std::deque<std::shared_ptr<PackageBase>> m_received;
    std::condition_variable m_condition;
    std::thread m_worker;
};
