#pragma once

#include <QEvent>
#include <QPointF>
#include <QPointer>
#include <QWidget>

/** Plays the mouse for a widget with one finger. */
class FingerMouse
{
public:
    explicit FingerMouse(QWidget *widget)
        : m_widget(widget)
    {}

    QWidget *widget() const { return m_widget; }
    bool isDown() const { return m_isDown; }
    QPointF position() const { return m_position; }

    /** The second of two quick taps is a double click. */
    void press(QPointF global, ulong time);
    /** The widget has got its press from elsewhere. */
    void takeOver(QPointF global);
    /** These do nothing while the finger isn't down. */
    void move(QPointF global, ulong time);
    void release(QPointF global, ulong time);
    /** Who lets go there has not clicked. */
    QPointF beside() const { return m_widget ? m_widget->mapToGlobal({-1, -1}) : m_position; }
    void cancel(ulong time) { release(beside(), time); }

private:
    void send(QEvent::Type type, QPointF global, ulong time);

    QPointer<QWidget> m_widget;
    bool m_isDown = false;
    QPointF m_position;
    ulong m_lastClickTime = 0;
    QPointF m_lastClickPoint;
};
