#pragma once

#include "accelerate/serialportsessionbase.h"

#include <QTimer>

/** The session with panels that are switched on by one command, which they answer within ten seconds. */
class ZELPAINTER_EXPORT SerialportSession : public SerialportSessionBase
{
    Q_OBJECT

public:
    explicit SerialportSession(int answerTime = 10000);
    ~SerialportSession() override;

    void start(const std::string &portName) override;
    void stop() override;

protected:
    Frame readFrame(const uint8_t *data, uint32_t available) const override;
    void handlePackage(const std::shared_ptr<PackageBase> &package) override;

private slots:
    void onTimedoutTimer();

private:
    QTimer m_answerTimer;
};
