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

/** Turns two points about the middle between them. */
ZELPAINTER_EXPORT void turnPair(QPointF &a, QPointF &b, double degrees);

/** Two points that are given turned about the middle between them and leave unturned. */
class ZELPAINTER_EXPORT TurnedPairCalculator
{
public:
    void startScale(QPointF p1, QPointF p2);
    /** The geometry given at the start. */
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

protected:
    void start(int handle, QPointF p1, QPointF p2, double rotation);
    /** A corner that would make the rectangle too small gives the last accepted result again. */
    void dragCorner(QPointF pointer, double minimum, bool keepAspect, QPointF &out1, QPointF &out2);

    QPointF m_p1;
    QPointF m_p2;
    double m_rotation = 0;
    int m_handle = 0;
    QRectF m_rect;
    /** From the frame in to the rectangle that is dragged. */
    double m_penOffset = 0;

private:
    QPointF m_lastP1;
    QPointF m_lastP2;
};

/**
 * New sizes of rectangles and ellipses under a dragged handle or a pinch. Every step starts from the geometry given at
 * the start, in scene coordinates. start gets the corners turned with the item; all results are opposite corners of the
 * unturned box, as the item keeps its rotation.
 */
class ZELPAINTER_EXPORT BoxSizeCalculator : public TurnedPairCalculator
{
public:
    /**
     * The frame is that of the selection. The corners are top left, bottom right, bottom left and top right. The drag
     * is measured against the outline, or against the corners when it is empty. An unknown handle is the left edge.
     */
    void start(const QRectF &frame, int handle, QPointF p1, QPointF p2, double rotation, QPointF p3, QPointF p4,
               const QRectF &outline);
    void drag(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void scale(double factor, QPointF &out1, QPointF &out2) const;

private:
    QPointF m_p3;
    QPointF m_p4;
    QPointF m_handlePoint;
};

/** The same for the two ends of a line, which keep their order. */
class ZELPAINTER_EXPORT LineSizeCalculator : public TurnedPairCalculator
{
public:
    void start(const QRectF &frame, double penWidth, int handle, QPointF p1, QPointF p2, double rotation);
    void drag(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
};

/** The same for the vertices of a triangle, which are never turned. Only corners resize it, in proportion. */
class ZELPAINTER_EXPORT TriangleSizeCalculator
{
public:
    void start(const QRectF &frame, double penWidth, int handle, const QVector<QPointF> &vertices);
    QVector<QPointF> drag(QPointF pointer);

    void startScale(const QVector<QPointF> &vertices);
    QVector<QPointF> scale(double factor) const;
    QVector<QPointF> rotatedPoints() const { return m_vertices; }

private:
    QVector<QPointF> m_vertices;
    int m_handle = 0;
    QRectF m_rect;
    double m_penOffset = 0;
    QVector<QPointF> m_lastPoints;
};

/** The same for pictures, which keep their proportions. The corners are those of the unturned box. */
class ZELPAINTER_EXPORT PixmapSizeCalculator
{
public:
    /** The smallest size is that of the frame. */
    void start(const QRectF &frame, int handle, QPointF p1, QPointF p2, QSizeF smallest);
    void drag(QPointF pointer, QPointF &out1, QPointF &out2);

    /** The widths are those of the area that the turned picture takes up. */
    void startScale(double width, QPointF p1, QPointF p2, double smallestWidth);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

private:
    QPointF m_p1;
    QPointF m_p2;
    int m_handle = 0;
    QRectF m_rect;
    QSizeF m_smallest;
    double m_width = 0;
    QPointF m_lastP1;
    QPointF m_lastP2;
};

/** The same for grade stickers. Their corners are never turned, and a dragged one stops at the smallest size. */
class ZELPAINTER_EXPORT TaskGoodSizeCalculator
{
public:
    void start(const QRectF &frame, int handle, QPointF p1, QPointF p2, QPointF p3, QPointF p4);
    void drag(QPointF pointer, QPointF &out1, QPointF &out2) const;

    void startScale(QPointF p1, QPointF p2);
    void scale(double factor, QPointF &out1, QPointF &out2) const;
    void rotatedPoints(QPointF &out1, QPointF &out2) const;

private:
    QPointF m_p1;
    QPointF m_p2;
    QPointF m_p3;
    QPointF m_p4;
    int m_handle = 0;
    QPointF m_handlePoint;
    QRectF m_rect;
};
