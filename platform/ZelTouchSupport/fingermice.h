#pragma once

#include "ZelTouchSupport/contactway.h"
#include "ZelTouchSupport/fingermouse.h"

#include <QObject>
#include <QPointer>
#include <QTouchEvent>
#include <QWindow>

#include <map>
#include <memory>

class GesturePointer;

/**
 * Lets every finger press buttons, and no hand. Qt makes mouse events only of the first contact, whatever it is, and
 * loses that one when another joins. A press waits until it is clear that no hand has touched down, as on the board; a
 * hand wipes from wherever it comes. Owned by ZelTouch.
 */
class FingerMice : public QObject
{
public:
    /** Whether the widgets get this event in place of one that has been here. */
    bool isSubstitute(const QEvent *event) const { return event == m_substitute; }
    /** Hands the touches on, and serves widgets that take none. False for devices that nobody touches a screen with. */
    bool handle(QWindow *window, QTouchEvent &event);
    /** The same for the mouse that Qt makes of a finger, while the real one or a stylus is down. */
    bool handleMouse(const QMouseEvent &event, bool isFinger);

private:
    using Touch = QTouchEvent::TouchPoint;
    enum Role { Touching, Waiting, QtMouse, OwnMouse, Hand };
    struct Finger
    {
        QPointer<QWindow> window;
        Role role = Touching;
        bool isForQt = false;     // is the one of which Qt would make a mouse, or belongs to a menu
        bool mayOpenMenu = false; // with its press
        bool isLifted = false;    // and its release is still to come
        ContactWay way;
        FingerMouse mouse{nullptr};
        std::weak_ptr<GesturePointer> eraser;
    };

    void forget(const QWindow *window, ulong time);
    void enterBoard(Touch &touch, ulong time);
    void handOn(QWindow *window, const QTouchEvent &event, const QList<Touch> &touches);
    void follow(const QTouchEvent &event, const Touch &touch);

    void hold(int id, const QTouchDevice *device);
    void move(int id, ulong time);
    void lift(int id, ulong time);
    void press(Finger &finger);
    void release(int id, ulong time);
    void letGo(Finger &finger, ulong time);
    void sendForQt(const Finger &finger, QEvent::Type type, QPointF global, ulong time);

    void leaveToHands(ulong time);
    void wipe(Finger &finger, const Touch &touch);

    const QEvent *m_substitute = nullptr;
    std::map<int, Finger> m_fingers; // all that are down
    FingerMouse m_qtMouse{nullptr};
    bool m_isQtMouseOurs = false;
    bool m_isMouseDown = false;
};
