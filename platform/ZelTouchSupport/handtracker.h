#pragma once

#include "ZelTouchSupport/contactway.h"
#include "ZelTouchSupport/gesturepointer.h"

#include <QElapsedTimer>
#include <QTouchEvent>
#include <QVector>

#include <memory>
#include <vector>

/**
 * The hands on a widget, told apart from fingers by their size. A hand wipes, unless it lies beside what somebody
 * writes: then it is the writer's own and rests until it is lifted. Owned by the widget's FingerTracker. */
class HandTracker
{
public:
    explicit HandTracker(GestureTarget &target)
        : m_target(target)
    {}

    bool isHand(const QTouchEvent::TouchPoint &touch) const;
    /** Whether this smaller contact is the tip of a hand that wipes: it came with the hand or moves with it. */
    bool isPartOfHand(const ContactWay &finger) const;
    /** Whether both places are within the reach of one hand. */
    bool isBeside(QPointF global, QPointF otherGlobal) const;

    /** Takes the contact over, with all its points so far. */
    void add(int id, const ContactWay &way, const QVector<PointerPosition> &points);
    /** The same for one that does nothing. */
    void addResting(int id, const ContactWay &way) { m_hands.append({id, way, {}}); }
    /** These do nothing for contacts that are no hands. */
    void move(int id, const PointerPosition &position);
    void release(int id, const PointerPosition &position);

    /** Somebody writes here. A hand beside it that has only lain there so far gives back what it covers. */
    void noticeWriting(QPointF global);
    void noticeStylus(QPointF global);

    /** Ends what is under way. The hands mean nothing more until they are lifted. */
    void abandon();
    void clear() { m_hands.clear(); }

private:
    struct Hand
    {
        int id = 0;
        ContactWay way;
        std::weak_ptr<GesturePointer> palm; // empty while it rests
    };

    double pixels(double millimetres) const;
    bool hasWiped(const Hand &hand) const;
    Hand *find(int id);
    /** The hands chosen rest from now on. Their palms are for the caller to end. */
    template <typename Choice>
    std::vector<std::shared_ptr<GesturePointer>> putToRest(Choice isChosen);

    GestureTarget &m_target;
    QVector<Hand> m_hands;
    QPointF m_stylus;
    QElapsedTimer m_stylusSeen;
};
