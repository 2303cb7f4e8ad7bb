#pragma once

#include "ZelTouchSupport/contactway.h"
#include "ZelTouchSupport/fingermouse.h"
#include "ZelTouchSupport/gesturepointer.h"

#include <QBasicTimer>
#include <QMap>
#include <QObject>
#include <QTouchEvent>
#include <QVector>

#include <memory>

/**
 * Finds out what the fingers on a widget mean. The first finger is held back until it is clear that it draws alone, so
 * that two fingers set down together leave no dot and no click. The widget gets that finger as a mouse, too, each event
 * after the gesture.
 *
 * Where the panel tells sizes, a contact may still turn out to be a hand or a part of one, as HandTracker tells. Until
 * then its stroke can be taken back.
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
    enum Stage { Idle, Held, Drawing, Refused, Pinching, BoxSelecting, Writing, Ignored };
    struct Finger
    {
        int id = 0;
        PointerPosition position;
        ContactWay way;
        QVector<PointerPosition> points; // since its press, until it surely draws
        bool isSure = false;             // that it is no hand
        bool waits = false;              // to write
        bool writes = false;
    };
    /** A hand, or a contact that belongs to one. */
    struct Palm
    {
        bool hasWiped = false;
        std::weak_ptr<GesturePointer> eraser;
    };

    void press(const Touch &touch);
    void move(const Touch &touch);
    void release(const Touch &touch);
    void startHolding();
    void stopHolding(int id);
    void stopHolding();
    void noticeSwipe(const ContactWay &finger) const;
    int indexOf(int id) const;
    void abandonFingers();

    bool hasSettled(const Finger &finger) const;
    void makeSure(Finger &finger);
    void leaveToHands();
    void takeBack(int index);
    void wipe(const Touch &touch);
    void startWiping(int id);

    void startTwoFingers();
    void updateTwoFingers();
    void selectBox(Qt::GestureState state);

    void startWriting(Finger &finger);
    void startWaiting();
    void write(const Finger &finger, PointStatus status, const PointerPosition &position);
    void deliverWriting();

    GestureTarget &m_target;
    Stage m_stage = Idle;
    QVector<Finger> m_fingers; // all that are down, in the order in which they came
    int m_leader = -1;         // the first one
    QMap<int, Palm> m_palms;   // by id
    ulong m_time = 0;
    bool m_tellsSizes = false;

    QBasicTimer m_holdTimer;
    bool m_isHeldLonger = false;
    GesturePointer m_pointer;

    double m_pinchStart = 1.0;
    double m_pinchLast = 1.0;
    QVector<ZelXGesturePoint> m_written; // since the last delivery
    bool m_writingStarted = false;

    FingerMouse m_mouse; // the leader's
    QPointF m_lifted;    // where the leader was at last
};
