#pragma once

#include <QBasicTimer>
#include <QElapsedTimer>
#include <QObject>
#include <QPointer>
#include <QVector>
#include <QWidget>

/**
 * Hides widgets that nobody has shown again for a while. Names and pens of others say where somebody works now, so each
 * piece of news shows them anew. Counts by a steady clock.
 */
class IdleHider : public QObject
{
    Q_OBJECT

public:
    /** Looks every so many milliseconds for widgets that are older than the idle time. */
    IdleHider(int interval, int idleTime, QObject *parent);

    void show(QWidget *widget);
    void hide(QWidget *widget);
    void stop();
    bool isRunning() const { return m_timer.isActive(); }

signals:
    void checked();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    struct Shown
    {
        QPointer<QWidget> widget;
        QElapsedTimer since;
    };

    int m_interval;
    int m_idleTime;
    QBasicTimer m_timer;
    QVector<Shown> m_shown;
};
