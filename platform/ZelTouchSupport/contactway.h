#pragma once

#include <QLineF>
#include <QPointF>

#include <algorithm>

// Until a contact means something, in ms.
constexpr int HoldTime = 150;   // that lies still: another one may come
constexpr ulong StartTime = 45; // that moves, where panels tell sizes: most hands have shown themselves

/** Where a contact has been since it touched down, in screen pixels. */
class ContactWay
{
public:
    static constexpr double Trembling = 10; // pixels

    ContactWay() = default;
    ContactWay(QPointF start, ulong time)
        : m_start(start)
        , m_last(start)
        , m_time(time)
    {}

    void goTo(QPointF point)
    {
        m_last = point;
        m_length = std::max(m_length, QLineF(m_start, point).length());
    }

    QPointF start() const { return m_start; }
    QPointF last() const { return m_last; }
    ulong time() const { return m_time; }
    /** To the farthest place from the start. */
    double length() const { return m_length; }
    bool isStill() const { return m_length < Trembling; }

private:
    QPointF m_start;
    QPointF m_last;
    ulong m_time = 0;
    double m_length = 0;
};
