/*
 * Sorts the consecutive pieces of a path into blocks, each with its own bounds. A repaint can then
 * pass over whole blocks and test single pieces just where a block touches the rectangle. Blocks
 * hold element indexes and no geometry, so piecesNear has to be given the same path that extend
 * has read.
 */
#include "zelx/pathblocks.h"

static constexpr int elementsPerBlock = 96;

/** The element behind the piece that begins at the index. */
static int pieceEnd(const QPainterPath &path, int index)
{
    // A cubic takes three elements, the curve and two that hold its other points; a move or a line
    // takes one.
    return index + (path.elementAt(index).isCurveTo() ? 3 : 1);
}

void PathBlocks::Bounds::add(double x, double y)
{
    // The first point replaces the empty state, or its 0 and -1 would count as corners.
    if (isEmpty()) {
        left = right = x;
        top = bottom = y;
        return;
    }
    left = qMin(left, x);
    right = qMax(right, x);
    top = qMin(top, y);
    bottom = qMax(bottom, y);
}

void PathBlocks::Bounds::add(const Bounds &other)
{
    add(other.left, other.top);
    add(other.right, other.bottom);
}

bool PathBlocks::Bounds::touches(const QRectF &rect) const
{
    // Touching edges count, so flat bounds are found too; QRectF::intersects would say no to them.
    return left <= rect.right() && right >= rect.left() && top <= rect.bottom() && bottom >= rect.top();
}

PathBlocks::Bounds PathBlocks::pieceBounds(const QPainterPath &path, int first, int end)
{
    Bounds bounds;
    // A piece starts where the element before it ends, so that point belongs to its bounds.
    for (int i = qMax(first - 1, 0); i < end; ++i) {
        const QPainterPath::Element &element = path.elementAt(i);
        bounds.add(element.x, element.y);
    }
    return bounds;
}

void PathBlocks::extend(const QPainterPath &path)
{
    while (m_elementCount < path.elementCount()) {
        const int end = pieceEnd(path, m_elementCount);
        if (!path.elementAt(m_elementCount).isMoveTo()) {
            const Bounds bounds = pieceBounds(path, m_elementCount, end);
            // The length counts elements, moves included. With cubics from element 1 on, the 32nd
            // ends at 97 and still fits (97 - 1 = 96); the next would end at 100 and opens a new
            // block.
            if (m_blocks.isEmpty() || end - m_blocks.last().first > elementsPerBlock)
                m_blocks.append({m_elementCount, end, bounds});
            m_blocks.last().end = end;
            m_blocks.last().bounds.add(bounds);
            m_bounds.add(bounds);
        }
        m_elementCount = end;
    }
}

QPainterPath PathBlocks::piecesNear(const QPainterPath &path, const QRectF &rect) const
{
    QPainterPath pieces;
    int drawnEnd = -1;
    for (const Block &block : m_blocks) {
        if (!block.bounds.touches(rect))
            continue;
        for (int i = block.first, end; i < block.end; i = end) {
            end = pieceEnd(path, i);
            const QPainterPath::Element &element = path.elementAt(i);
            if (element.isMoveTo() || !pieceBounds(path, i, end).touches(rect))
                continue;
            // Pieces that follow each other stay joined. A new subpath starts after a gap or a
            // move, and for the first piece, as drawnEnd is -1 then.
            if (drawnEnd != i)
                pieces.moveTo(path.elementAt(i - 1));
            if (element.isCurveTo())
                pieces.cubicTo(element, path.elementAt(i + 1), path.elementAt(i + 2));
            else
                pieces.lineTo(element);
            drawnEnd = end;
        }
    }
    return pieces;
}

QRectF PathBlocks::rect() const
{
    if (m_bounds.isEmpty())
        return {};
    return QRectF(QPointF(m_bounds.left, m_bounds.top), QPointF(m_bounds.right, m_bounds.bottom));
}
