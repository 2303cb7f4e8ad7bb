#pragma once

#include "ZelTouchSupport/gesturepointer.h"

#include <QBasicTimer>
#include <QObject>
#include <QPointer>
#include <QTouchEvent>
#include <QVector>

class GestureFilter;

/**
 * Finds out what the fingers on a widget mean. The first finger is held back until it is clear that it draws alone, so
 * that two fingers set down together leave no dot and no click. The widget gets that finger as a mouse, too, each event
 * after the gesture.
 */
class FingerTracker : public QObject
{
    Q_OBJECT

public:
    explicit FingerTracker(GestureTarget &target);
    ~FingerTracker() override;

    void handle(const QTouchEvent &event);
    /** Ends what is under way. The fingers mean nothing more until all are lifted. */
    void abandon();
    /** The same, if the fingers are at this gesture. */
    void abandon(int gestureType);

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    using Touch = QTouchEvent::TouchPoint;
    enum Stage { Idle, Held, Drawing, Refused, Wiping, Pinching, BoxSelecting, Writing, Ignored };
    struct Finger
    {
        int id = 0;
        PointerPosition position;
        bool isPalm = false; // never writes
        bool writes = false;
    };

    void press(const Touch &touch);
    void move(const Touch &touch);
    void release(const Touch &touch);

    void stopHolding();
    bool startWiping(const Touch &touch, const QVector<PointerPosition> &path);
    void startTwoFingers();
    void updateTwoFingers();
    void selectBox(Qt::GestureState state);

    void startWriting(Finger &finger, const QVector<PointerPosition> &path);
    void write(const Finger &finger, PointStatus status, const PointerPosition &position);
    void deliverWriting();

    void sendMouse(QEvent::Type type, const PointerPosition &position);
    void releaseMouse();
    void noticeSwipe(QPointF end) const;
    int indexOf(int id) const;

    GestureTarget &m_target;
    Stage m_stage = Idle;
    QVector<Finger> m_fingers; // all that are down, in the order in which they came
    int m_leader = -1;         // the finger that the stage is about: the first one or the palm
    ulong m_time = 0;

    QBasicTimer m_holdTimer;
    QVector<PointerPosition> m_held;
    GesturePointer m_pointer;
    QPointF m_pressPoint;
    ulong m_pressTime = 0;

    QPointer<GestureFilter> m_wiped;
    double m_pinchStart = 1.0;
    double m_pinchLast = 1.0;
    QVector<ZelXGesturePoint> m_written; // since the last delivery
    bool m_writingStarted = false;

    bool m_mouseDown = false;
    PointerPosition m_mousePosition;
    ulong m_lastClickTime = 0;
    QPointF m_lastClickPoint;
};
