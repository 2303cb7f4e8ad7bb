#pragma once

#include "multioperate/selectionhandles.h"

class ZelXShapeGroup;

/**
 * The handles of one shape group: a handle for each corner of its catalogue shape, each dragged on its own. The view
 * makes the shape anew while a corner moves or the group turns.
 *
 * Not written yet: groups have no corners.
 */
class SuperGraphicsAchorItemManager : public SelectionHandles
{
    Q_OBJECT

public:
    SuperGraphicsAchorItemManager(ZelXShapeGroup *group, ZelGraphicsView *view, ZelSceneControl *control);

    void updatePosition(const QRectF &range) override;

    void startDragCorner(QPointF scenePoint);
    void dragCorner(QPointF scenePoint);
    void endDragCorner(QPointF scenePoint);
    void startRotate(double angle);
    void rotating(double angle);
    void endRotate(double angle);
};
