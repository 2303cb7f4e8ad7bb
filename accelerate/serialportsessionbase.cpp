/*
 * Connects the serial port to a session worker. On the port's thread, onDataReceived() pours bytes
 * into the ring, cuts them into frames with the subclass's readFrame() and queues the good ones;
 * run() takes them out on the worker and calls handlePackage(). The queue is guarded by m_mutex,
 * and the status is atomic. stop() ends both threads before it resets what they used.
 */
#include "accelerate/serialportsessionbase.h"

#include "zelpainterlog.h"

#include <algorithm>
#include <optional>

SerialportSessionBase::SerialportSessionBase()
    : m_dataCallback(std::make_shared<Serialport::DataCallback>(
          [this](const uint8_t *data, uint32_t length) { onDataReceived(data, length); }))
    , m_errorCallback(std::make_shared<Serialport::ErrorCallback>([this](int32_t code) { onError(code); }))
    , m_logCallback(std::make_shared<Serialport::LogCallback>([this](const std::string &line) { onLog(line); }))
{
    // The port keeps weak pointers only; the members here keep the callbacks alive.
    m_port.setCallbacks(m_dataCallback, m_errorCallback, m_logCallback);
}

SerialportSessionBase::~SerialportSessionBase() = default;

void SerialportSessionBase::start(const std::string &portName)
{
    if (m_port.open(portName.c_str(), 38400))
        startThread();
}

void SerialportSessionBase::stop()
{
    // The port goes first: the worker's loop ends only once it is closed, and after its thread has
    // been joined nothing more enters the ring. Closed is set last, when neither thread can
    // overwrite it. Neither of the two threads may call this, as it would join itself.
    m_port.close();
    stopThread();
    m_ring.reset();
    setStatus(Closed);
}

void SerialportSessionBase::onError(int32_t)
{
    // Runs on the port's thread, so it can't stop the session here and only reports.
    setStatus(Error);
}

void SerialportSessionBase::onLog(const std::string &message)
{
    qCDebug(logCurveAcce).noquote() << QString::fromLocal8Bit(message.c_str());
}

void SerialportSessionBase::startThread()
{
    if (m_worker.joinable())
        return;
    setStatus(Waiting);
    m_worker = std::thread(&SerialportSessionBase::run, this);
}

void SerialportSessionBase::stopThread()
{
    if (!m_worker.joinable())
        return;
    {
        // The port closes without this lock. Taking it here keeps the wake-up from falling between
        // the worker's check and its wait, where it would be lost.
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_condition.notify_all();
    }
    m_worker.join();
}

void SerialportSessionBase::setStatus(int32_t status)
{
    m_sessionStatus = status;
    emit statusChanged(status);
}

bool SerialportSessionBase::beginAccelerating()
{
    int32_t waiting = Waiting;
    // Swaps only from Waiting, so a Failed or Error set by another thread in the meantime is kept.
    if (!m_sessionStatus.compare_exchange_strong(waiting, Accelerating))
        return false;
    emit statusChanged(Accelerating);
    return true;
}

void SerialportSessionBase::send(PackageBase &package)
{
    uint8_t *data = nullptr;
    uint32_t length = 0;
    package.serialize(data, length);
    m_port.write(data, length);
}

void SerialportSessionBase::onDataReceived(const uint8_t *data, uint32_t length)
{
    m_ring.write(data, int32_t(length));
    uint32_t available = 0;
    const uint8_t *bytes = m_ring.peek(&available);
    // A damaged header may announce a frame that never ends: the good one behind it counts all the same.
    std::optional<uint32_t> firstOpen;
    // With 3 bytes of noise, a frame of 26 and 11 bytes of the next one, the scan skips to 3,
    // takes the frame, finds an open one at 29 and keeps those 11 bytes for the next call.
    for (uint32_t position = 0; position < available;) {
        const Frame frame = readFrame(bytes + position, available - position);
        if (!frame.package) {
            if (frame.isOpen && !firstOpen)
                firstOpen = position;
            ++position;
            continue;
        }
        // Whatever seemed open before a good frame was no real beginning and is dropped with it.
        firstOpen.reset();
        position += frame.length;
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_received.push_back(frame.package);
        m_condition.notify_all();
    }
    discard(firstOpen.value_or(available));
}

void SerialportSessionBase::discard(uint32_t count)
{
    uint8_t bytes[256];
    // Ends because the count never exceeds what is unread; 600 bytes go in steps of 256, 256 and
    // 88.
    while (count > 0)
        count -= uint32_t(m_ring.read(bytes, int32_t(std::min<uint32_t>(count, sizeof bytes))));
}

void SerialportSessionBase::run()
{
    qCDebug(logCurveAcce, "[curveracce] serial session thread running.");
    std::unique_lock<std::mutex> lock(m_mutex);
    while (true) {
        m_condition.wait(lock, [this] { return !m_port.isOpen() || !m_received.empty(); });
        if (!m_port.isOpen())
            break;
        const std::shared_ptr<PackageBase> package = m_received.front();
        m_received.pop_front();
        // Lets the port's thread queue further packets while this one is handled.
        lock.unlock();
        handlePackage(package);
        lock.lock();
    }
    // Packets left over at closing are dropped, so that a later start doesn't take them for new
    // answers.
    m_received.clear();
    qCDebug(logCurveAcce, "[curveracce] serial session thread exiting.");
}
