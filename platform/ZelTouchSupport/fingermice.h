#pragma once

#include "ZelTouchSupport/fingermouse.h"

#include <QPointer>
#include <QTouchEvent>
#include <QWindow>

#include <map>

/**
 * Lets every finger press buttons. Qt makes mouse events only of the first finger, and loses that one when another
 * joins. Owned by ZelTouch.
 */
class FingerMice
{
public:
    /** Whether the widgets get this event in place of one that has been here. */
    bool isSubstitute(const QEvent *event) const { return event == m_substitute; }
    /** Serves widgets that take no touches. False when Qt can do it all. */
    bool handle(QWindow *window, QTouchEvent &event);
    /** The same for the mouse that Qt makes of a finger, while the real one or a stylus is down. */
    bool handleMouse(const QMouseEvent &event, bool isFinger);

private:
    using Touch = QTouchEvent::TouchPoint;
    enum Role { First, Touching, QtMouse, OwnMouse };
    struct Finger
    {
        QPointer<QWindow> window;
        Role role = Touching;
        FingerMouse mouse{nullptr};
    };

    void forget(const QWindow *window, ulong time);
    void handOn(QWindow *window, const QTouchEvent &event);
    void follow(QWindow *window, const QTouchEvent &event, const Touch &touch);

    const QEvent *m_substitute = nullptr;
    std::map<int, Finger> m_fingers; // all that are down
    FingerMouse m_qtMouse{nullptr};
    bool m_isQtMouseOurs = false;
    bool m_isMouseDown = false;
};
