#pragma once

#include <QElapsedTimer>
#include <QTimer>

#include <algorithm>

/** Notes how long the event loop does not come round. */
class Silence : public QTimer
{
public:
    Silence()
    {
        connect(this, &QTimer::timeout, [this] { longest = std::max(longest, m_clock.restart()); });
        m_clock.start();
        start(0);
    }
    qint64 longest = 0;

private:
    QElapsedTimer m_clock;
};
