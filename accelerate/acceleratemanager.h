#pragma once

#include "accelerate/zelboardaccelerateserialsession.h"

#include <QColor>
#include <QSize>

#include <optional>

/**
 * The one session with the panel, shared by all boards of the process. Tells the panel what has changed since the last
 * stroke. Lives as long as the application; used on the GUI thread.
 */
class ZELPAINTER_EXPORT AccelerateManager : public QObject
{
    Q_OBJECT

public:
    /** What the panel has to know for a stroke, in pixels of its screen. */
    struct Stroke
    {
        QSize screen;
        QPoint bbTL;
        QPoint bbBR;
        QPoint excludeTL;
        QPoint excludeBR;
        uint8_t penWidth = 0;
        QRgb penColor = 0;
        uint8_t penStyle = 0;
    };

    static AccelerateManager *instance();
    ~AccelerateManager() override;

    /** Starts the session when the host has named a panel and none is in use. Success shows later. */
    void tryStart();
    /** Ask this first: most computers have no panel. */
    bool isAccelerating() const { return m_session.isAccelerating(); }
    void accelerate(bool on, const Stroke &stroke);
    void setMiscStatus(uint8_t status);
    void setClassroomInterface(ClassroomInterface *source);

signals:
    void accelerateStatusChanged(bool hasAccelerate);

private:
    AccelerateManager();

    /** After a failure the line is free for the next panel. */
    void endDeadSession();
    void onSessionStatusChanged(int32_t sessionStatus);

    ZelBoardAccelerateSerialSession m_session;
    bool m_hasAccelerate = false;
    int m_retries = 0;
    QTimer m_retryTimer;
    /** Nothing as long as this panel has heard of no stroke. */
    std::optional<Stroke> m_sent;
};
