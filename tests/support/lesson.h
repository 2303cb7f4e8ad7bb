#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "multioperate/multioperate.h"
#include "zelx/zelxshapegroup.h"

#include <QPointer>
#include <QPolygonF>
#include <QRandomGenerator>
#include <QVector>

#include <functional>

class BoardToolBase;

/** Somebody who does on his board whatever a person can do. How his records travel is the test's business. */
class Participant
{
public:
    explicit Participant(std::unique_ptr<ZelGraphicsView> view);
    virtual ~Participant();

    /** As a single user would be signed in there. */
    void signIn() const;
    void clear();

    void touch(PointStatus status, QPoint at);
    void wipe(const BoardToolBase &tool, const QVector<QPoint> &way);
    void release();

    /** Up to two finished items, catalogue shapes as a whole. */
    QList<ZelXShape *> someShapes(QRandomGenerator &random) const;
    /** The same, but with the members of catalogue shapes, to which most edits go. */
    QList<ZelXShape *> someItems(QRandomGenerator &random) const;
    void insertShape(QPoint at, QRandomGenerator &random);
    /** One of the strokes becomes a rectangle, as if it had been recognised. */
    void straighten(QRandomGenerator &random);
    void setBackground(QRandomGenerator &random);
    /** The next step of a corner's drag, or the first one. */
    void dragCorner(QRandomGenerator &random);
    void endDrag();
    void startEdit(QRandomGenerator &random);
    void edit(QRandomGenerator &random);
    void endEdit();
    /** A letter more or less, in the text that is open, or in a new one or anybody's. */
    void write(QPoint at, QRandomGenerator &random);

    /** What is not alike on two boards, empty when all is. */
    QString difference(const Participant &other) const;

    TestBoard board;
    /** Who is signed in there. At first it is the user for whom the board draws. */
    quint64 user;
    MultiOperate edits{board.scene(), board.view()};
    bool isTouching = false;

private:
    /** Whether the board still knows all that is being edited. It may have been cleared. */
    bool isEditing() const;
    void stepCorner(int way, int phase);
    /** All that must be alike on every board, but for places, which records round. */
    QStringList state() const;
    /** Where each item lies, and the points that make its shape. */
    QVector<QPolygonF> places() const;

    QList<ZelXShape *> m_edited;
    QList<QPointer<QObject>> m_editedObjects;
    int m_edit = 0;
    QPointer<ZelXShapeGroup> m_dragged;
    QPointF m_dragOrigin;
    QVector<shapeGroupCorner> m_dragCorners;
};

/** One thing that happens in a lesson, and how often in comparison with others. */
struct LessonKind
{
    const char *name;
    int weight;
    std::function<void(Participant &, QRandomGenerator &)> act;
};

/** Everything that a person can do. A new kind of change is one row. */
const QVector<LessonKind> &personKinds();

/** Each step draws its own chance, so that it stays the same when others are left out. */
struct LessonStep
{
    int who;
    int kind;
    quint32 seed;
};

/**
 * Runs random lessons, and gives how many of them end with a difference. Each of those is told, without the steps that
 * the difference does not need. LESSONS is the number of lessons and FIRST_LESSON the first one's seed.
 */
int countDifferentLessons(const QVector<LessonKind> &kinds, int boards, int length, int lessons,
                          const std::function<QString(const QVector<LessonStep> &)> &difference);
