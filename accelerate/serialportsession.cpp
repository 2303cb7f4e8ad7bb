/*
 * Switches a panel on with one command and waits a limited time for its response. start() sends
 * the command and starts the answer timer; the response comes in through readFrame() on the port's
 * thread and handlePackage() on the worker, which marks the session as accelerating. If the timer
 * runs out first, the session fails.
 */
#include "accelerate/serialportsession.h"

#include "accelerate/ktcpackages.h"

SerialportSession::SerialportSession(int answerTime)
{
    m_answerTimer.setSingleShot(true);
    m_answerTimer.setInterval(answerTime);
    connect(&m_answerTimer, &QTimer::timeout, this, &SerialportSession::onTimedoutTimer);
}

SerialportSession::~SerialportSession()
{
    // The worker calls handlePackage(), so it has to end while this class still exists.
    stop();
}

void SerialportSession::start(const std::string &portName)
{
    // Sets the status to Waiting before the command goes out, so even a very quick response finds
    // the session waiting.
    SerialportSessionBase::start(portName);
    if (!m_port.isOpen())
        return;
    AccelerateCmdOnOff command;
    command.setOnOff(1);
    send(command);
    m_answerTimer.start();
}

void SerialportSession::stop()
{
    // A timeout after the stop would turn the closed session into a failed one.
    m_answerTimer.stop();
    SerialportSessionBase::stop();
}

SerialportSessionBase::Frame SerialportSession::readFrame(const uint8_t *data, uint32_t available) const
{
    KtcAcceleratePackageBase header;
    const int32_t result = header.parse(data, uint16_t(available));
    if (result != KtcAcceleratePackageBase::Good)
        return {nullptr, 0, result == KtcAcceleratePackageBase::TooShort};
    // A header that promises 34 bytes when 20 are there leaves the frame open until more arrive.
    if (header.length() > available)
        return {nullptr, 0, true};
    const std::shared_ptr<PackageBase> package = createKtcPackage(header.type());
    if (!package || package->parse(data, header.length()) != KtcAcceleratePackageBase::Good)
        return {};
    return {package, header.length(), false};
}

void SerialportSession::handlePackage(const std::shared_ptr<PackageBase> &package)
{
    // Lines with an echo also bring back the command itself.
    if (static_cast<KtcAcceleratePackageBase &>(*package).command() != KtcAcceleratePackageBase::OnOffResponse)
        return;
    // False for a repeated response and for one that comes after the timeout.
    if (!beginAccelerating())
        return;
    // The timer belongs to the session's own thread, where the session may have been started anew meanwhile.
    const auto stopTimer = [this] {
        if (isAccelerating())
            m_answerTimer.stop();
    };
    QMetaObject::invokeMethod(this, stopTimer, Qt::QueuedConnection);
}

void SerialportSession::onTimedoutTimer()
{
    // The response may have come while the timer's stop was still queued. A device that could not
    // be opened also ends here, since the port reports that through no callback.
    if (!isAccelerating())
        setStatus(Failed);
}
