/*
 * Runs a serial line on a worker thread, which opens the device, polls it and closes it again.
 * write() puts arrays into a locked queue and wakes the worker through an event descriptor; the
 * worker sends them as fast as the device takes them. Incoming bytes are gathered into a burst and
 * handed to the data callback after a short silence or when the burst is full. An open port needs
 * a close() before it can be opened afresh, even if the device has failed meanwhile.
 */
#include "accelerate/serialport.h"

#include "zelpainterlog.h"

#include <cerrno>
#include <cstring>
#include <sstream>

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace {

constexpr size_t MostBytesAtOnce = 1024;
constexpr int SilenceAfterBurst = 20; // ms

std::string hexDump(const uint8_t *data, uint32_t length)
{
    constexpr char Digits[] = "0123456789ABCDEF";
    std::string text;
    for (uint32_t i = 0; i < length; ++i)
        text += {Digits[data[i] >> 4], Digits[data[i] & 15], ' '};
    return text;
}

std::string reason(int error)
{
    // flock() gives EWOULDBLOCK when another process holds the lock, and opening a line in
    // exclusive mode gives EBUSY.
    switch (error) {
    case EWOULDBLOCK:
    case EBUSY:
        return "it is in use by another program";
    case ENOTTY:
        return "it is no serial line";
    default:
        return std::strerror(error);
    }
}

bool mustWait()
{
    // The device is opened non-blocking, so these two mean "try again later" and not that the line
    // has failed.
    return errno == EAGAIN || errno == EINTR;
}

/** Raw bytes at the given speed, for this program alone. False leaves the reason in errno. */
bool prepareLine(int device, uint32_t baudRate)
{
    termios line{};
    if (tcgetattr(device, &line) != 0)
        return false; // no serial line
    // Two locks: root gets past the second, and other programs may not ask for the first.
    if (flock(device, LOCK_EX | LOCK_NB) != 0 || ioctl(device, TIOCEXCL) != 0)
        return false;
    cfmakeraw(&line);
    // cfmakeraw() sets 8 bits without parity but leaves these two flow control flags as they were.
    line.c_iflag &= ~tcflag_t(IXOFF | IXANY);
    line.c_cflag &= ~tcflag_t(CSTOPB | CRTSCTS);
    // CLOCAL ignores the modem control lines, which a panel need not drive.
    line.c_cflag |= CREAD | CLOCAL;
    // With a minimum of 0, a read without data could return 0, which readDevice() takes for a line
    // that has hung up.
    line.c_cc[VMIN] = 1;
    line.c_cc[VTIME] = 0;
    // The flush drops input from before the port was set up, so that no old bytes reach the
    // session.
    return cfsetspeed(&line, baudRate) == 0 && tcsetattr(device, TCSANOW, &line) == 0 && tcflush(device, TCIFLUSH) == 0;
}

} // namespace

template <typename... Parts>
void Serialport::log(const Parts &...parts) const
{
    // Holding the shared pointer keeps the callback alive during the call, even if its owner lets
    // go of it meanwhile.
    const std::shared_ptr<LogCallback> callback = m_logCallback.lock();
    if (!callback || !logCurveAcce().isDebugEnabled())
        return;
    std::stringstream line;
    line << "[curveracce] ";
    (line << ... << parts);
    (*callback)(line.str());
}

Serialport::~Serialport()
{
    close();
}

void Serialport::setCallbacks(const std::shared_ptr<DataCallback> &data, const std::shared_ptr<ErrorCallback> &error,
                              const std::shared_ptr<LogCallback> &log)
{
    m_dataCallback = data;
    m_errorCallback = error;
    m_logCallback = log;
}

bool Serialport::open(const char *portName, uint32_t baudRate)
{
    if (!portName) {
        log("null com port.");
        return false;
    }
    // The event descriptor marks the port as open until close(), also after the worker has ended
    // by itself.
    if (m_wakeEvent >= 0) {
        log("already started.");
        return true;
    }
    m_wakeEvent = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (m_wakeEvent < 0) {
        log("create event failed with error:", errno);
        return false;
    }
    m_portName = portName;
    m_baudRate = baudRate;
    m_current = {};
    m_written = 0;
    m_burst.clear();
    m_deviceGone = false;
    // Must be set before the thread starts, or serve() could leave its loop at once.
    m_running = true;
    m_worker = std::thread(&Serialport::threadProc, this);
    return true;
}

// Must not be called from a callback, because those run on the worker, which would then join
// itself. Calling it twice does no harm.
void Serialport::close()
{
    // Comes before the wake-up, so that the woken worker sees it and leaves its loop.
    m_running = false;
    if (m_wakeEvent >= 0) {
        wake();
        m_worker.join();
        ::close(m_wakeEvent);
        // Given up only after the join, since the worker polls this descriptor to the end.
        m_wakeEvent = -1;
    }
    m_queue.clear();
}

void Serialport::write(uint8_t *data, uint32_t length)
{
    // Takes ownership first, so the array is freed on the early return as well.
    SerialportBuffer buffer{std::unique_ptr<uint8_t[]>(data), length};
    if (!m_running || m_deviceGone || length == 0)
        return;
    const std::lock_guard<std::mutex> lock(m_queueMutex);
    m_queue.push_back(std::move(buffer));
    // A longer queue needs no further wake-up: either one is still pending, or the worker is
    // emptying the queue or waiting for the device to take more.
    if (m_queue.size() == 1)
        wake();
}

void Serialport::wake()
{
    eventfd_write(m_wakeEvent, 1);
}

void Serialport::threadProc()
{
    log("serial port thread running.");
    const int device = openPort();
    if (device >= 0) {
        serve(device);
        // Others may open a line that somebody else keeps open.
        ioctl(device, TIOCNXCL);
        if (::close(device) != 0)
            log("CloseHandle failed with error:", errno);
    }
    // Also set when the device could not be opened. From here on write() frees its arrays instead
    // of queueing them.
    m_deviceGone = true;
    log("serial port thread exiting.");
}

int Serialport::openPort()
{
    const int device = ::open(m_portName.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (device >= 0 && prepareLine(device, m_baudRate))
        return device;
    // Read before the device is closed, because that may change errno.
    const std::string why = reason(errno);
    qCWarning(logCurveAcce, "The panel at %s can't be used: %s", m_portName.c_str(), why.c_str());
    if (device >= 0)
        ::close(device);
    return -1;
}

void Serialport::serve(int device)
{
    while (m_running) {
        const bool hasOutput = m_current.data != nullptr;
        // POLLOUT is asked for only while a frame is partly sent; an idle line is nearly always
        // writable and would keep the loop spinning.
        pollfd events[] = {{m_wakeEvent, POLLIN, 0}, {device, short(hasOutput ? POLLIN | POLLOUT : POLLIN), 0}};
        // Waits without limit while nothing is gathered. Once a burst has begun, 20 ms without an
        // event end it.
        const int count = poll(events, 2, m_burst.empty() ? -1 : SilenceAfterBurst);
        if (count < 0 && errno != EINTR)
            return fail(LineFailed);
        if (count == 0)
            deliver();
        if (count <= 0)
            continue;
        if (events[0].revents) {
            eventfd_t wakeUps = 0;
            eventfd_read(m_wakeEvent, &wakeUps);
        }
        // A line that has hung up stays ready for ever, and only reading tells.
        if ((events[1].revents & ~POLLOUT) && !readDevice(device)) {
            // Hands over what arrived before the line failed.
            deliver();
            return fail(ReadFailed);
        }
        if (m_running && !writeQueue(device))
            return fail(WriteFailed);
    }
    // The panel draws on until it hears the last "off".
    writeQueue(device);
}

// Works until the queue is empty or the device takes no more. An unfinished frame stays in
// m_current, and serve() comes back to it when the line is writable.
bool Serialport::writeQueue(int device)
{
    while (true) {
        if (!m_current.data) {
            // Held just for taking the frame out, so write() never waits for the device.
            const std::lock_guard<std::mutex> lock(m_queueMutex);
            if (m_queue.empty())
                return true;
            m_current = std::move(m_queue.front());
            m_queue.pop_front();
            m_written = 0;
        }
        const ssize_t count = ::write(device, m_current.data.get() + m_written, m_current.length - m_written);
        if (count < 0)
            return mustWait();
        // If the device takes 20 of 34 bytes, the next round offers the remaining 14 from position
        // 20.
        m_written += uint32_t(count);
        if (m_written < m_current.length)
            continue;
        if (logCurveAcce().isDebugEnabled())
            log("write complete(", m_current.length, "):", hexDump(m_current.data.get(), m_current.length));
        m_current = {};
    }
}

bool Serialport::readDevice(int device)
{
    uint8_t bytes[MostBytesAtOnce];
    // Reads no more than fits: with 1000 bytes gathered, at most 24. The room is never 0, because
    // a full burst is delivered at once, so a result of 0 does mean the end of the line.
    const ssize_t count = ::read(device, bytes, sizeof bytes - m_burst.size());
    if (count <= 0)
        return count < 0 && mustWait();
    m_burst.insert(m_burst.end(), bytes, bytes + count);
    if (m_burst.size() == MostBytesAtOnce)
        deliver();
    return true;
}

void Serialport::deliver()
{
    if (m_burst.empty())
        return;
    if (logCurveAcce().isDebugEnabled())
        log("read bytes:", hexDump(m_burst.data(), uint32_t(m_burst.size())));
    // The bytes are valid during the call only, as the burst is cleared right after it.
    if (const std::shared_ptr<DataCallback> callback = m_dataCallback.lock())
        (*callback)(m_burst.data(), uint32_t(m_burst.size()));
    m_burst.clear();
}

void Serialport::fail(Error error)
{
    log("serial port failed with error:", error, ". last error:", errno);
    // Set before the owner is told, so that writes are already dropped by then. The port still
    // counts as open until the owner closes it.
    m_deviceGone = true;
    if (const std::shared_ptr<ErrorCallback> callback = m_errorCallback.lock())
        (*callback)(error);
}
