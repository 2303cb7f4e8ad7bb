#pragma once

#include "zelpainterglobal.h"

#include <QPointF>
#include <QRectF>
#include <QVector>

/** The handles of a selection frame, clockwise from the top-left corner. */
enum ResizeHandle : int {
    HandleTopLeft = 1,
    HandleTop = 2,
    HandleTopRight = 3,
    HandleRight = 4,
    HandleBottomRight = 5,
    HandleBottom = 6,
    HandleBottomLeft = 7,
    HandleLeft = 8
};

/**
 * New sizes of rectangles and ellipses under a dragged handle or a pinch. Every step starts from the geometry given at
 * the start, in scene coordinates. start gets the corners turned with the item; all results are opposite corners of the
 * unturned box, as the item keeps its rotation.
 */
class ZELPAINTER_EXPORT BoxSizeCalculator
{
public:
    /**
     * The corners are top left, bottom right, bottom left and top right. The drag is measured against their box, or
     * against shapeRect without its outline, and rect, the selection frame, receives that rectangle.
     */
    void start(QRectF &rect, double penWidth, int handle, QPointF p1, QPointF p2, double rotation, QPointF p3,
               QPointF p4, bool rectFromCorners, QRectF shapeRect);

    // A corner that would make the box too small gives the last accepted result again.
    void dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const;

    void startScale(QPointF p1, QPointF p2, double rotation);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
    /** The geometry given at the start. */
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

private:
    void dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const;

    QPointF m_p1;
    QPointF m_p2;
    QPointF m_p3;
    QPointF m_p4;
    /** Whether the corners were given turned, by start. */
    bool m_turned = false;
    double m_rotation = 0;
    QPointF m_handlePoint;
    QRectF m_rect;
    /** From the selection frame in to the drag rectangle. */
    double m_penOffset = 0;
    QPointF m_lastP1;
    QPointF m_lastP2;
};

/** The same for the two ends of a line, which are given turned about the middle and keep their order. */
class ZELPAINTER_EXPORT LineSizeCalculator
{
public:
    /** rect, the selection frame, receives the rectangle without the pen. */
    void start(QRectF &rect, double penWidth, int handle, QPointF p1, QPointF p2, double rotation);

    void dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const;

    void startScale(QPointF p1, QPointF p2, double rotation);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

private:
    void dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const;

    QPointF m_p1;
    QPointF m_p2;
    bool m_turned = false;
    double m_rotation = 0;
    QRectF m_rect;
    double m_penOffset = 0;
    QPointF m_lastP1;
    QPointF m_lastP2;
};

/** The same for the vertices of a triangle, which are never turned. It has corner handles only and keeps proportions.
 */
class ZELPAINTER_EXPORT TriangleSizeCalculator
{
public:
    void start(QRectF &rect, double penWidth, int handle, const QVector<QPointF> &vertices, double rotation);

    // The new vertices are appended, in their order.
    void dragTopLeft(QPointF pointer, QVector<QPointF> &out);
    void dragTopRight(QPointF pointer, QVector<QPointF> &out);
    void dragBottomRight(QPointF pointer, QVector<QPointF> &out);
    void dragBottomLeft(QPointF pointer, QVector<QPointF> &out);

    void startScale(const QVector<QPointF> &vertices, double rotation);
    /** Replaces the list. */
    void scale(double factor, QVector<QPointF> &out) const;
    void rotatedPoints(QVector<QPointF> &out) const;

private:
    void dragCorner(int handle, QPointF pointer, QVector<QPointF> &out);

    QVector<QPointF> m_vertices;
    QRectF m_rect;
    double m_penOffset = 0;
    QVector<QPointF> m_lastPoints;
};

/** The same for grade stickers: their corners are never turned, and a handle stops at the smallest size. */
class ZELPAINTER_EXPORT TaskGoodSizeCalculator
{
public:
    void start(QRectF rect, int handle, QPointF p1, QPointF p2, double rotation, QPointF p3, QPointF p4);

    // keepAspect is there to match the other calculators; stickers are free in both directions.
    void dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect) const;
    void dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect) const;
    void dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect) const;
    void dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect) const;
    void dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const;

    void startScale(QPointF p1, QPointF p2, double rotation);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

private:
    void dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const;
    void dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const;

    QPointF m_p1;
    QPointF m_p2;
    QPointF m_p3;
    QPointF m_p4;
    QPointF m_handlePoint;
    QRectF m_rect;
};

/** Calls the drag of a handle; anything but the eight numbers is the left edge. */
template <typename Calculator>
void dragHandle(Calculator &calculator, int handle, QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    switch (handle) {
    case HandleTopLeft:
        return calculator.dragTopLeft(pointer, out1, out2, keepAspect);
    case HandleTop:
        return calculator.dragTop(pointer, out1, out2);
    case HandleTopRight:
        return calculator.dragTopRight(pointer, out1, out2, keepAspect);
    case HandleRight:
        return calculator.dragRight(pointer, out1, out2);
    case HandleBottomRight:
        return calculator.dragBottomRight(pointer, out1, out2, keepAspect);
    case HandleBottom:
        return calculator.dragBottom(pointer, out1, out2);
    case HandleBottomLeft:
        return calculator.dragBottomLeft(pointer, out1, out2, keepAspect);
    default:
        return calculator.dragLeft(pointer, out1, out2);
    }
}
