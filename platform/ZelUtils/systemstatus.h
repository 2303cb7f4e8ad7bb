#pragma once

#include <QObject>

/** How busy the computer is. The host measures it and emits the signal. */
class SystemStatus : public QObject
{
    Q_OBJECT

public:
    static SystemStatus *instance();

signals:
    /** In percent. Boards go by the second value. */
    void sysCpuUsePercentageChangeSignal(float process, float system);

private:
    SystemStatus() = default;
};
