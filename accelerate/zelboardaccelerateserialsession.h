#pragma once

#include "accelerate/serialportsessionbase.h"
#include "accelerate/zelboardpackages.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QTimer>

class ClassroomInterface;

/**
 * The session with a panel that draws strokes when it knows the board's place and the pen. It begins with a heartbeat;
 * a panel that leaves this unanswered is given up. Used on the GUI thread.
 */
class ZELPAINTER_EXPORT ZelBoardAccelerateSerialSession : public SerialportSessionBase
{
    Q_OBJECT

public:
    /** In milliseconds. */
    struct Times
    {
        int tick = 1000;
        int answer = 10000;
        int answerOnceHeard = 60000;
    };

    ZelBoardAccelerateSerialSession();
    explicit ZelBoardAccelerateSerialSession(const Times &times);
    ~ZelBoardAccelerateSerialSession() override;

    void start(const std::string &portName) override;
    void stop() override;

    void sendHeartbeat();
    void sendAccelerate(bool on);
    void sendOpsRange(uint16_t width, uint16_t height);
    void sendBBRange(QPoint topLeft, QPoint bottomRight);
    void sendExcludeRange(QPoint topLeft, QPoint bottomRight);
    void sendPenWidth(uint8_t width);
    void sendPenColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue);
    void sendPenStyle(uint8_t style);
    /** Only when it is another one than before. */
    void sendFps(uint16_t fps);
    void sendMiscStatus(uint8_t status);

    /** Whose frame rate the panel is told. */
    void setClassroomInterface(ClassroomInterface *source);

protected:
    Frame readFrame(const uint8_t *data, uint32_t available) const override;
    void handlePackage(const std::shared_ptr<PackageBase> &package) override;

protected slots:
    void onTimer();

private:
    struct PendingPackage
    {
        std::shared_ptr<ZelBoardCommand> package;
        qint64 nextSendTime = 0;
        int retries = 0;
    };

    static constexpr uint16_t NoFps = 0xFFFF;

    void sendCommand(ZelBoardCommand &command);

    const Times m_times;
    std::vector<PendingPackage> m_pending;
    QTimer m_timer;
    QElapsedTimer m_clock;
    QPointer<ClassroomInterface> m_classroom;
    uint16_t m_lastFps = NoFps;
};
