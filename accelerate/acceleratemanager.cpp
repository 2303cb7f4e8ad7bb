/*
 * Keeps a single session with the panel and feeds it stroke data. tryStart() opens the session if
 * the device name, the session's state and the settings allow it. The session reports back through
 * a queued status signal, on which onSessionStatusChanged() cleans up, plans a retry or tells
 * listeners. accelerate() compares each stroke with m_sent, the last one passed on, and sends what
 * differs before the on/off command.
 */
#include "accelerate/acceleratemanager.h"

#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zelsettings.h"
#include "input/zelnative.h"

#include <QCoreApplication>
#include <QFile>

#include <utility>

namespace {
constexpr int MostRetries = 3;
constexpr int RetryDelay = 3000; // ms
AccelerateManager *theManager = nullptr;
} // namespace

AccelerateManager::AccelerateManager()
{
    m_retryTimer.setSingleShot(true);
    m_retryTimer.setInterval(RetryDelay);
    connect(&m_retryTimer, &QTimer::timeout, this, &AccelerateManager::tryStart);
    // Queued, because the session also emits from its port and worker threads, while the timer and
    // the counters here belong to the GUI thread.
    connect(&m_session, &SerialportSessionBase::statusChanged, this, &AccelerateManager::onSessionStatusChanged,
            Qt::QueuedConnection);
}

AccelerateManager::~AccelerateManager() = default;

AccelerateManager *AccelerateManager::instance()
{
    if (!theManager) {
        theManager = new AccelerateManager;
        // Runs when the application object is destroyed. The pointer is cleared before the manager
        // is deleted, so it never points to a half-destroyed one.
        qAddPostRoutine([] { delete std::exchange(theManager, nullptr); });
    }
    return theManager;
}

void AccelerateManager::tryStart()
{
    // Closes a failed session first; otherwise the status check below would turn a retry away.
    endDeadSession();
    const QString device = ZelNative::panelDevice();
    if (device.isEmpty() || m_session.status() != SerialportSessionBase::Closed)
        return;
    const bool onlyKnownPanels =
        ZelSettings::instance()->getSetting(QStringLiteral("Blackboard/AccelerateOnlyIn847"), true).toBool();
    if (onlyKnownPanels && !ZelTouch::hasPainterAccelerate())
        return;
    // A newly started panel knows no stroke yet, so the next one has to be sent in full.
    m_sent.reset();
    m_session.start(QFile::encodeName(device).toStdString());
}

void AccelerateManager::accelerate(bool on, const Stroke &stroke)
{
    if (!isAccelerating())
        return;
    const bool isFirst = !m_sent;
    const Stroke sent = m_sent.value_or(Stroke());
    if (isFirst || stroke.screen != sent.screen)
        m_session.sendOpsRange(uint16_t(stroke.screen.width()), uint16_t(stroke.screen.height()));
    if (isFirst || stroke.bbTL != sent.bbTL || stroke.bbBR != sent.bbBR)
        m_session.sendBBRange(stroke.bbTL, stroke.bbBR);
    if (isFirst || stroke.excludeTL != sent.excludeTL || stroke.excludeBR != sent.excludeBR)
        m_session.sendExcludeRange(stroke.excludeTL, stroke.excludeBR);
    if (isFirst || stroke.penWidth != sent.penWidth)
        m_session.sendPenWidth(stroke.penWidth);
    if (isFirst || stroke.penColor != sent.penColor) {
        m_session.sendPenColor(uint8_t(qAlpha(stroke.penColor)), uint8_t(qRed(stroke.penColor)),
                               uint8_t(qGreen(stroke.penColor)), uint8_t(qBlue(stroke.penColor)));
    }
    if (isFirst || stroke.penStyle != sent.penStyle)
        m_session.sendPenStyle(stroke.penStyle);
    m_sent = stroke;
    // Goes last, so that the panel has heard the new values before it is told to draw.
    m_session.sendAccelerate(on);
}

void AccelerateManager::setMiscStatus(uint8_t status)
{
    if (isAccelerating())
        m_session.sendMiscStatus(status);
}

void AccelerateManager::setClassroomInterface(ClassroomInterface *source)
{
    m_session.setClassroomInterface(source);
}

void AccelerateManager::endDeadSession()
{
    // Not by what was last heard: the session may have been started anew since.
    const int32_t status = m_session.status();
    if (status == SerialportSessionBase::Failed || status == SerialportSessionBase::Error)
        m_session.stop();
}

void AccelerateManager::onSessionStatusChanged(int32_t sessionStatus)
{
    endDeadSession();
    // The count is not set back after a success: the fourth Failed status in the manager's life
    // starts no timer. Error is not retried here.
    if (sessionStatus == SerialportSessionBase::Failed && m_retries < MostRetries) {
        ++m_retries;
        m_retryTimer.start();
    }
    const bool hasAccelerate = sessionStatus == SerialportSessionBase::Accelerating;
    if (hasAccelerate)
        m_retryTimer.stop();
    // Closed, Waiting, Failed and Error all count as "not accelerating", so moves among them are
    // not announced.
    if (hasAccelerate == m_hasAccelerate)
        return;
    m_hasAccelerate = hasAccelerate;
    emit accelerateStatusChanged(hasAccelerate);
}
