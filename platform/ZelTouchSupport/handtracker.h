#pragma once

#include "ZelTouchSupport/contactway.h"

#include <QPointF>
#include <QTouchEvent>
#include <QVector>

#include <optional>
#include <vector>

class QWindow;

/**
 * Tells the hands on the panel, and what belongs to them, from fingers that write. A hand lies there until somebody
 * writes beside it: then it is the writer's own and rests until it is lifted. Otherwise it wipes as soon as it has gone
 * some way. There is one tracker for the program, because a finger and its palm may be on different widgets. Owned by
 * ZelTouch, which reports each event before any widget gets it.
 */
class HandTracker
{
public:
    enum Role {
        Finger,      // may still turn out to be anything
        LiesBeside,  // the same, but it lies beside a hand and has done nothing yet
        Writer,      // for good
        PartOfHand,  // until it grows to a hand
        LyingHand,   // the hands stay hands
        RestingHand, // until it is lifted
        WipingHand   // until it is lifted
    };

    void handle(const QWindow &window, const QTouchEvent &event);
    /** Where the stylus writes, if it does. */
    void noticeStylus(const QWindow &window, std::optional<QPointF> global);

    /** Of a contact that is down or was lifted with the last event. */
    Role role(int id) const;
    bool isHand(int id) const { return role(id) >= LyingHand; }
    /** The places of its last second. */
    QVector<QPointF> lastWay(int id) const;

private:
    enum Likeness { Unclear, Alike, Different };
    struct Place
    {
        ulong time;
        QPointF point;
    };
    struct Contact
    {
        QPointF at(ulong time) const;

        int id = 0;
        const QWindow *window = nullptr;
        ContactWay way;
        std::vector<Place> places; // of the last second
        double size = 0;
        double fullSize = 0;
        ulong grown = 0;             // when it last became much larger
        std::optional<ulong> lifted; // when
        Role role = Finger;
        int writer = -1; // beside whom the hand rests
    };

    void setScreen(const QWindow &window);
    double pixels(double millimetres) const { return millimetres * m_density; }
    void forgetOld(const QWindow &window, bool isNewTouch);
    void follow(Contact &contact, const QTouchEvent::TouchPoint &touch);
    void judge();

    int indexOf(int id) const;

    Role fingerRole(const Contact &finger) const;
    bool belongsTo(const Contact &finger, const Contact &hand) const;
    bool isOfFlatHand(const Contact &finger) const;
    bool hasOtherFingertip(const Contact &hand, const Contact &finger) const;
    Likeness compare(const Contact &finger, const Contact &hand) const;
    static bool cameWith(const Contact &finger, const Contact &hand);
    bool isBeside(const Contact &finger, const Contact &hand) const;
    bool isEdge(const Contact &finger, const Contact &hand) const;

    void judgeHand(Contact &hand);
    bool writesBeside(const Contact &finger, const Contact &hand) const;
    bool hasSetOff(const Contact &hand) const;

    std::vector<Contact> m_contacts; // those lifted last as well
    std::optional<QPointF> m_stylus;
    ulong m_now = 0;
    double m_density = 1; // pixels for each millimetre
};
