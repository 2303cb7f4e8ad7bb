#pragma once

#include "multioperate/selectionhandles.h"
#include "zelx/zelxshapegroup.h"

#include <QPointer>
#include <QVector>

/**
 * The handles of one shape group: a handle for each corner of its catalogue shape, each dragged on its own. The view
 * makes the shape anew while a corner moves or the group turns. Both end with the handles at the latest.
 */
class SuperGraphicsAchorItemManager : public SelectionHandles
{
    Q_OBJECT

public:
    SuperGraphicsAchorItemManager(ZelXShapeGroup *group, ZelGraphicsView *view, ZelSceneControl *control);
    ~SuperGraphicsAchorItemManager() override;

    void updatePosition(const QRectF &range) override;

    void startDragCorner(QPointF scenePoint);
    void dragCorner(QPointF scenePoint);
    void endDragCorner(QPointF scenePoint);
    void startRotate(double angle);
    void rotating(double angle);
    void endRotate(double angle);
    /** Ends what is under way where it is. */
    void stop();

private:
    enum Change { ChangeNone, ChangeCorner, ChangeAngle };

    void moveCorner(QPointF scenePoint, int phase);
    void turn(double angle, int phase);

    QPointer<ZelXShapeGroup> m_group;
    Change m_change = ChangeNone;
    QPointF m_lastPoint;
    double m_lastAngle = 0;
    // As they were when the drag began: every step starts from there.
    QPointF m_dragOrigin;
    QVector<shapeGroupCorner> m_dragCorners;
};
