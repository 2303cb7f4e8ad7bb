#pragma once

#include <QList>
#include <QPointF>
#include <QRectF>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/** Turns an edit of several items into commands. Owned by the selection control. */
class MultiOperate
{
public:
    MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** One step of a resize toward a scene point; the first one starts it. */
    void scaleShapes(QList<ZelXShape *> shapes, QRectF range, int handle, QPointF position, bool flag);
    void finishScaleShapes();

private:
    ZelGraphicsScene *m_scene;
    ZelGraphicsView *m_view;
};
