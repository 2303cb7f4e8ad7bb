#pragma once

#include "zelpainterglobal.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/**
 * A serial line with a worker thread of its own: no call of its owner ever waits for the device. What arrives, errors
 * and log lines are told on the worker, as long as the owner keeps the callbacks.
 */
class ZELPAINTER_EXPORT Serialport
{
public:
    using DataCallback = std::function<void(const uint8_t *data, uint32_t length)>;
    using ErrorCallback = std::function<void(int32_t code)>;
    using LogCallback = std::function<void(const std::string &line)>;

    enum Error : int32_t { LineFailed = 1, WriteFailed = 2, ReadFailed = 3 };

    Serialport() = default;
    ~Serialport();
    Serialport(const Serialport &) = delete;
    Serialport &operator=(const Serialport &) = delete;

    /** With 8 data bits, one stop bit and no parity. The device itself is opened later, by the worker. */
    bool open(const char *portName, uint32_t baudRate);
    /** What the device takes at once still gets out; the rest of the queue is dropped. */
    void close();
    /** From open to close, whatever became of the device. */
    bool isOpen() const { return m_running; }
    /** Takes over the array. */
    void write(uint8_t *data, uint32_t length);
    /** Before the port is opened. */
    void setCallbacks(const std::shared_ptr<DataCallback> &data, const std::shared_ptr<ErrorCallback> &error,
                      const std::shared_ptr<LogCallback> &log);

private:
    struct SerialportBuffer
    {
        std::unique_ptr<uint8_t[]> data;
        uint32_t length = 0;
    };

    void threadProc();
    /** The device, or -1 after a warning. */
    int openPort();
    void serve(int device);
    /** Writes what the device takes now. False when the line has failed. */
    bool writeQueue(int device);
    bool readDevice(int device);
    void deliver();
    void fail(Error error);
    void wake();
    template <typename... Parts>
    void log(const Parts &...parts) const;

    std::string m_portName;
    uint32_t m_baudRate = 38400;
    std::thread m_worker;
    std::atomic_bool m_running{false};
    /** The worker has let go of the device. */
    std::atomic_bool m_deviceGone{false};
    int m_wakeEvent = -1;

    std::mutex m_queueMutex;
    std::deque<SerialportBuffer> m_queue;

    // Of the worker.
    SerialportBuffer m_current;
    uint32_t m_written = 0;
    std::vector<uint8_t> m_burst;

    std::weak_ptr<DataCallback> m_dataCallback;
    std::weak_ptr<ErrorCallback> m_errorCallback;
    std::weak_ptr<LogCallback> m_logCallback;
};
