/*
 * Keeps a list of shown widgets, each with the time of its last showing, and one timer for all of
 * them. show renews the time, and timerEvent hides what is too old and stops the timer when the
 * list is empty. Guarded pointers let widgets deleted elsewhere simply drop out.
 */
#include "labels/idlehider.h"

#include <algorithm>

IdleHider::IdleHider(int interval, int idleTime, QObject *parent)
    : QObject(parent)
    , m_interval(interval)
    , m_idleTime(idleTime)
{}

void IdleHider::show(QWidget *widget)
{
    widget->show();
    auto shown =
        std::find_if(m_shown.begin(), m_shown.end(), [widget](const Shown &entry) { return entry.widget == widget; });
    if (shown == m_shown.end())
        shown = m_shown.insert(shown, {widget, {}});
    shown->since.start();
    // A running timer is not restarted, or steady news of one widget would put off the check of
    // all others. With 1000 ms for both values, a widget shown 300 ms after the start is 700 ms
    // old at the first check and goes at the second.
    if (!m_timer.isActive())
        m_timer.start(m_interval, Qt::CoarseTimer, this);
}

void IdleHider::hide(QWidget *widget)
{
    widget->hide();
    m_shown.erase(std::remove_if(m_shown.begin(), m_shown.end(),
                                 [widget](const Shown &entry) { return !entry.widget || entry.widget == widget; }),
                  m_shown.end());
}

void IdleHider::stop()
{
    // The entries stay, and are checked again once the next show starts the timer.
    m_timer.stop();
}

void IdleHider::timerEvent(QTimerEvent *)
{
    const auto isOver = [this](const Shown &entry) {
        if (entry.widget && !entry.since.hasExpired(m_idleTime))
            return false;
        if (entry.widget)
            entry.widget->hide();
        return true;
    };
    m_shown.erase(std::remove_if(m_shown.begin(), m_shown.end(), isOver), m_shown.end());
    if (m_shown.isEmpty())
        m_timer.stop();
    emit checked();
}
