#pragma once

#include <QPainterPath>
#include <QVector>

/**
 * Bounds of the pieces of a path, in blocks. They find the few pieces that a small repaint needs, however long the path
 * is. The path may grow at its end; anything else needs new blocks.
 */
class PathBlocks
{
public:
    /** Takes in what the path has gained since the last call. */
    void extend(const QPainterPath &path);
    /** The pieces whose control points touch the rectangle, as one path. */
    QPainterPath piecesNear(const QPainterPath &path, const QRectF &rect) const;
    /** The rectangle around all control points. */
    QRectF rect() const;

private:
    /** Unlike a QRectF it may be flat: most strokes have a straight piece somewhere. */
    struct Bounds
    {
        double left = 0;
        double top = 0;
        double right = -1;
        double bottom = -1;

        bool isEmpty() const { return right < left; }
        void add(double x, double y);
        void add(const Bounds &other);
        bool touches(const QRectF &rect) const;
    };
    struct Block
    {
        int first;
        int end;
        Bounds bounds;
    };

    static Bounds pieceBounds(const QPainterPath &path, int first, int end);

    QVector<Block> m_blocks;
    Bounds m_bounds;
    int m_elementCount = 0;
};
