#pragma once

#include <QList>
#include <QPointF>
#include <QRectF>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/** To turn an edit of several items into commands. Not written yet: the selection control has none. */
class MultiOperate
{
public:
    MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** One step of a resize toward a scene point; the first one starts it. */
    void scaleShapes(QList<ZelXShape *> shapes, QRectF range, int handle, QPointF position, bool flag);
    void finishScaleShapes();
};
