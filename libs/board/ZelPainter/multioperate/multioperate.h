#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QList>
#include <QPointF>
#include <QRectF>

class QColor;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/**
 * Turns an edit of several items into commands. Moves, resizes and turns go on over many pointer steps: their first
 * step opens a command, each step changes it, and a finish records it as one step of the history. At most one is open.
 *
 * Not written yet: no edit has an effect.
 */
class MultiOperate
{
public:
    MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view);

    // Offsets, factors and angles count from the start of the edit.
    void startMoveShapes(const QList<ZelXShape *> &shapes);
    void moveShapes(const QList<ZelXShape *> &shapes, double dx, double dy);
    bool isMoving() const;
    /** One step of a resize toward a scene point. */
    void scaleShapes(const QList<ZelXShape *> &shapes, QRectF range, int handle, QPointF position, bool flag);
    void gestureScaleShapes(const QList<ZelXShape *> &shapes, double factor);
    void rotateShapes(const QList<ZelXShape *> &shapes, double angle);

    /** Records whatever is open. The others are its names for the callers that know what they end. */
    void finishAll();
    void finishMoveShapes() { finishAll(); }
    void finishScaleShapes() { finishAll(); }
    void finishGestureScaleShapes() { finishAll(); }
    void finishRotateShapes() { finishAll(); }

    void setShapesLockAll(const QList<ZelXShape *> &shapes, bool lock);
    void setShapesLockSize(const QList<ZelXShape *> &shapes, bool lock);
    void layerTopShapes(const QList<ZelXShape *> &shapes);
    void layerBottomShapes(const QList<ZelXShape *> &shapes);
    void deleteShapes(const QList<ZelXShape *> &shapes);
    void changeLineColor(const QList<ZelXShape *> &shapes, const QColor &color);
    void changeFillColor(const QList<ZelXShape *> &shapes, const QColor &color);
    void changeFontColor(const QList<ZelXShape *> &shapes, const QColor &color);
    void changeLineAndFillColor(const QList<ZelXShape *> &shapes, const QColor &color);
    void changeLineWidth(const QList<ZelXShape *> &shapes, int width);
    void changeFontSize(const QList<ZelXShape *> &shapes, int size);
    void changeLineStyle(const QList<ZelXShape *> &shapes, LineStyle style);
    /** The copies, on the board already. */
    QList<ZelXShape *> copyShapes(const QList<ZelXShape *> &shapes);
};
