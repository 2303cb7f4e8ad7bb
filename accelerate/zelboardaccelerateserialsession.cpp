/*
 * Runs a serial session with a panel: it sends settings as commands and cuts received bytes into
 * packages again. start() opens the port and sends a heartbeat, which waits in m_pending for its
 * answer. readFrame() recognises the frames, and a matching answer in handlePackage() empties the
 * list and begins the accelerating. Meanwhile onTimer() repeats what is pending, and stops the
 * session when the retries are used up.
 */
#include "accelerate/zelboardaccelerateserialsession.h"

#include "ZelUtils/classroominterface.h"
#include "zelpainterlog.h"

#include <algorithm>

namespace {
constexpr int MostRetries = 4;
} // namespace

ZelBoardAccelerateSerialSession::ZelBoardAccelerateSerialSession()
    : ZelBoardAccelerateSerialSession(Times())
{}

ZelBoardAccelerateSerialSession::ZelBoardAccelerateSerialSession(const Times &times)
    : m_times(times)
{
    m_timer.setInterval(times.tick);
    connect(&m_timer, &QTimer::timeout, this, &ZelBoardAccelerateSerialSession::onTimer);
}

ZelBoardAccelerateSerialSession::~ZelBoardAccelerateSerialSession()
{
    // In a destructor the virtual call runs this class's stop(), so the timer and the pending list
    // are dealt with as well.
    stop();
}

void ZelBoardAccelerateSerialSession::start(const std::string &portName)
{
    // When the port does not open, neither timer nor thread is started.
    if (!m_port.open(portName.c_str(), 9600))
        return;
    m_lastFps = NoFps; // this panel has heard nothing yet
    m_timer.start();
    // Has to run before sendHeartbeat(), which computes its deadline from it.
    m_clock.start();
    startThread();
    sendHeartbeat();
}

void ZelBoardAccelerateSerialSession::stop()
{
    // Comes first, so that no tick repeats a package for a session that is ending.
    m_timer.stop();
    SerialportSessionBase::stop();
    m_pending.clear();
}

// Makes no entry in m_pending: a command sent this way goes out once, and only the heartbeat is
// repeated.
void ZelBoardAccelerateSerialSession::sendCommand(ZelBoardCommand &command)
{
    qCDebug(logCurveAcce, "[curveracce] send cmd:%d", command.command());
    send(command);
}

void ZelBoardAccelerateSerialSession::sendHeartbeat()
{
    const auto heartbeat = std::make_shared<ZelBoardHeartbeat>();
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        // Listed before it is sent, so that a quick answer finds it; otherwise the answer would
        // clear an empty list and the heartbeat would be repeated for nothing. A heartbeat sent
        // while another is pending adds no second entry.
        if (m_pending.empty())
            m_pending.push_back({heartbeat, m_clock.elapsed() + m_times.answer});
    }
    sendCommand(*heartbeat);
}

void ZelBoardAccelerateSerialSession::sendAccelerate(bool on)
{
    ZelBoardAccelerate command;
    command.setAccelerate(on);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendOpsRange(uint16_t width, uint16_t height)
{
    ZelBoardOpsRange command;
    command.setRange(width, height);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendBBRange(QPoint topLeft, QPoint bottomRight)
{
    ZelBoardBBRange command;
    command.setRange(topLeft, bottomRight);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendExcludeRange(QPoint topLeft, QPoint bottomRight)
{
    ZelBoardExcludeRange command;
    command.setRange(topLeft, bottomRight);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendPenWidth(uint8_t width)
{
    ZelBoardPenWidth command;
    command.setWidth(width);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendPenColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue)
{
    ZelBoardPenColor command;
    command.setColor(alpha, red, green, blue);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendPenStyle(uint8_t style)
{
    ZelBoardPenStyle command;
    command.setStyle(style);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendFps(uint16_t fps)
{
    if (fps == m_lastFps)
        return;
    m_lastFps = fps;
    ZelBoardFPS command;
    command.setFps(fps);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::sendMiscStatus(uint8_t status)
{
    ZelBoardMiscStatus command;
    command.setStatus(status);
    sendCommand(command);
}

void ZelBoardAccelerateSerialSession::setClassroomInterface(ClassroomInterface *source)
{
    m_classroom = source;
}

SerialportSessionBase::Frame ZelBoardAccelerateSerialSession::readFrame(const uint8_t *data, uint32_t available) const
{
    ZelBoardAcceleratePackageBase header;
    const int32_t result = header.parse(data, uint16_t(available));
    // Too few bytes for a header ask for more, while a wrong header gives an empty frame.
    if (result != ZelBoardAcceleratePackageBase::Good)
        return {nullptr, 0, result == ZelBoardAcceleratePackageBase::TooShort};
    const std::shared_ptr<PackageBase> package = createZelBoardPackage(header.command());
    // One flipped bit in the length would make the session wait for bytes that nobody sends.
    if (!package || static_cast<ZelBoardCommand &>(*package).payloadSize() != header.length())
        return {};
    // A heartbeat takes 1 + 9 = 10 bytes. With fewer at hand, the frame is reported as incomplete,
    // not as wrong.
    const uint32_t length = header.length() + ZelBoardAcceleratePackageBase::FramingSize;
    if (length > available)
        return {nullptr, 0, true};
    if (package->parse(data, uint16_t(length)) != ZelBoardAcceleratePackageBase::Good)
        return {};
    return {package, length, false};
}

void ZelBoardAccelerateSerialSession::handlePackage(const std::shared_ptr<PackageBase> &package)
{
    qCDebug(logCurveAcce, "[curveracce] received response cmd:%d", static_cast<ZelBoardCommand &>(*package).command());
    // Lines with an echo also bring back what the host has sent.
    if (!ZelBoardHeartbeat().isMatch(package))
        return;
    {
        // Released before beginAccelerating(), because the mutex is not recursive: a heartbeat
        // sent from there would lock it again.
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_pending.clear();
    }
    beginAccelerating();
}

void ZelBoardAccelerateSerialSession::onTimer()
{
    // A classroom deleted in the meantime reads as null. Asking on each tick costs no traffic, as
    // sendFps() drops a rate that has not changed.
    if (m_classroom && isAccelerating())
        sendFps(uint16_t(m_classroom->frameRate()));

    std::unique_lock<std::mutex> lock(m_mutex);
    for (PendingPackage &pending : m_pending) {
        // Tested before the deadline, so the session ends on the tick after the fourth repeat.
        // With the default times and no answer, repeats go out after about 10, 20, 30 and 40
        // seconds, and the stop follows about a second later.
        if (pending.retries >= MostRetries) {
            lock.unlock();
            qCDebug(logCurveAcce, "[curveracce] cmd:%d reached max retry times,stop session",
                    ZelBoardHeartbeat().command());
            // Clears the very list that this loop walks, so the loop must be left at once.
            stop();
            return;
        }
        if (pending.nextSendTime > m_clock.elapsed())
            continue;
        send(*pending.package);
        ++pending.retries;
        pending.nextSendTime = m_clock.elapsed() + (status() == Waiting ? m_times.answer : m_times.answerOnceHeard);
    }
}
