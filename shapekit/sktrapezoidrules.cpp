/*
 * Restores a trapezoid after one corner was dragged, with a rule for each of the three kinds.
 * Positions are compared along u through Axes::du, and corners are placed where a line along u,
 * which sets the height, crosses a line along v, which sets the sideways place. When a drag would
 * make two corners swap sides, they are joined and the shape becomes a triangle. The steps depend
 * on their order, since later lines read corners that earlier ones have moved.
 */
#include "shapekit/sktrapezoidrules.h"

#include "shapekit/skgeometry.h"

using namespace SKGeometry;

namespace {

/** Lines along the shape's axes, and what the rules ask of them. Corners keep their valid flag when they move. */
class Axes
{
public:
    explicit Axes(const SKFrame &frame)
        : m_frame(frame)
    {}

    SKVector3 uline(const SKPoint &x) const { return lineWithDirection(m_frame.u, x); }
    SKVector3 vline(const SKPoint &x) const { return lineWithDirection(m_frame.v, x); }
    /** Offset of q from x along u in whole pixels. */
    int du(const SKPoint &q, const SKPoint &x) const { return lineSide(q, vline(x)); }

private:
    SKFrame m_frame;
};

SKPoint foot(const SKPoint &q, const SKVector3 &line)
{
    // The foot comes in homogeneous coordinates, so the third component has to be divided out.
    const SKVector3 h = footOnLine(line, q);
    return SKPoint(h[0] / h[2], h[1] / h[2]);
}

/** The bottom of an isosceles trapezoid has closed up: both its corners meet at the still one. */
void closeBottom(const Axes &axes, SKPoint &dragged, SKPoint &still, SKPoint &draggedTop, const SKPoint &stillTop)
{
    // The meeting point has the sideways place of the still corner and the height of the dragged
    // one. With still at (60, 100), dragged at (70, 110) and stillTop at (80, 0), both bottom
    // corners go to (60, 110) and draggedTop to (40, 0).
    dragged.moveTo(foot(dragged, axes.vline(still)));
    still.moveTo(dragged);
    draggedTop.moveTo(pointMirror(intersect(axes.uline(stillTop), axes.vline(still)), stillTop));
}

/** The top has closed up at the still corner's place: the bottom spreads evenly about it. */
void closeTop(const Axes &axes, SKPoint &dragged, SKPoint &still, SKPoint &draggedTop, const SKPoint &stillTop)
{
    draggedTop.moveTo(stillTop);
    const SKVector3 axis = axes.vline(stillTop);
    const SKPoint level = foot(dragged, axis);
    const SKPoint stillLevel = foot(still, axis);
    // The still corner first takes the height of the dragged one; only then does its mirror image
    // give the dragged corner. With stillTop at (50, 0), still at (80, 100) and dragged at (40,
    // 120), the bottom runs from (20, 120) to (80, 120).
    still.translate(level.x - stillLevel.x, level.y - stillLevel.y);
    dragged.moveTo(pointMirror(intersect(axes.uline(dragged), axis), still));
}

/** The top corner above the dragged bottom corner follows it, so the leg keeps its slant. */
void keepSlant(const Axes &axes, const SKPoint &dragged, const SKPoint &still, SKPoint &draggedTop,
               const SKPoint &stillTop)
{
    const SKVector3 bottom = axes.uline(still);
    const SKPoint middle = intersect(axes.vline(midPoint(draggedTop, stillTop)), bottom);
    // The dragged corner's old place is no longer known, but symmetry about the middle of the top
    // gives it. With the top from 20 to 80 and still at 100 it was 0; a drag to 10 shifts the top
    // corner from 20 to 30, and top and bottom are both centred on 55.
    const SKPoint before = pointMirror(middle, still);
    const SKPoint now = foot(dragged, bottom);
    draggedTop.translate(now.x - before.x, now.y - before.y);
}

} // namespace

void applyTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame)
{
    const Axes a(frame);
    switch (dragged) {
    case 0:
        // The bottom must reach at least as far out as the top, so a top corner dragged outwards
        // past the bottom corner takes that one along. Dragged inwards as far as the other top
        // corner, it stops there and the top closes.
        if (a.du(p[0], p[1]) < 0) {
            if (a.du(p[0], p[3]) < 1)
                p[3].moveTo(intersect(a.vline(p[0]), a.uline(p[2])));
            p[1].moveTo(intersect(a.uline(p[0]), a.vline(p[1])));
        } else {
            p[0].moveTo(foot(p[0], a.vline(p[1])));
            p[1].moveTo(p[0]);
        }
        break;
    case 1:
        if (a.du(p[1], p[0]) > 0) {
            if (a.du(p[1], p[2]) >= 0)
                p[2].moveTo(intersect(a.vline(p[1]), a.uline(p[3])));
            p[0].moveTo(intersect(a.uline(p[1]), a.vline(p[0])));
        } else {
            p[1].moveTo(foot(p[1], a.vline(p[0])));
            p[0].moveTo(p[1]);
        }
        break;
    case 2:
        // A bottom corner dragged inwards pushes the top corner ahead of it. With the top from 20
        // to 80, a drag of p2 to 60 moves p1 to 60; a drag to 10 stops p2 at 20, where p1 meets
        // p0.
        if (a.du(p[2], p[1]) < 1) {
            p[1].moveTo(intersect(a.vline(p[2]), a.uline(p[0])));
            if (a.du(p[1], p[0]) < 1) {
                p[2].moveTo(foot(p[2], a.vline(p[0])));
                p[1].moveTo(p[0]);
            }
        }
        // Comes last because p2 may have been stopped above; the bottom takes the height it ended
        // up with.
        p[3].moveTo(intersect(a.uline(p[2]), a.vline(p[3])));
        break;
    case 3:
        if (a.du(p[3], p[0]) >= 0) {
            p[0].moveTo(intersect(a.vline(p[3]), a.uline(p[1])));
            if (a.du(p[0], p[1]) >= 0) {
                p[3].moveTo(foot(p[3], a.vline(p[1])));
                p[0].moveTo(p[1]);
            }
        }
        p[2].moveTo(intersect(a.uline(p[3]), a.vline(p[2])));
        break;
    default:
        break;
    }
}

void applyRightTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame)
{
    const Axes a(frame);
    switch (dragged) {
    case 0: {
        const SKVector3 bottom = a.uline(p[2]);
        // The upright side moves as a whole: p3 follows p0 along the bottom line before anything
        // is compared, so both ends can be tested against p1 and p2.
        p[3].moveTo(intersect(bottom, a.vline(p[0])));
        const int top = a.du(p[0], p[1]);
        const int below = a.du(p[3], p[2]);
        if (top >= 0 && below < 0) {
            p[0].moveTo(foot(p[0], a.vline(p[1])));
            p[1].moveTo(p[0]);
            p[3].moveTo(intersect(bottom, a.vline(p[0])));
        } else if (below >= 0 && top < 0) {
            p[3].moveTo(foot(p[3], a.vline(p[2])));
            const SKVector3 level = a.uline(p[0]);
            p[0].moveTo(intersect(level, a.vline(p[2])));
            p[1].moveTo(intersect(level, a.vline(p[1])));
        } else if (below >= 0 && top >= 0) {
            // Both ends went too far, so the neighbour met first decides. With p1 at 60 and p2 at
            // 100, a drag to 120 stops the side at 60: the top closes and the bottom runs from 60
            // to 100.
            if (a.du(p[2], p[1]) >= 0) {
                p[0].moveTo(foot(p[0], a.vline(p[1])));
                p[1].moveTo(p[0]);
                p[3].moveTo(foot(p[3], a.vline(p[1])));
            } else {
                p[0].moveTo(foot(p[0], a.vline(p[2])));
                p[3].moveTo(p[2]);
                p[1].moveTo(intersect(a.uline(p[0]), a.vline(p[1])));
            }
        } else {
            p[1].moveTo(intersect(a.vline(p[1]), a.uline(p[0])));
        }
        break;
    }
    case 3: {
        // The same four outcomes as for corner 0, but here the top line stays and the bottom takes
        // the dragged height.
        const SKVector3 top = a.uline(p[1]);
        p[0].moveTo(intersect(top, a.vline(p[3])));
        const int above = a.du(p[0], p[1]);
        const int bottom = a.du(p[3], p[2]);
        if (above >= 0 && bottom < 0) {
            p[3].moveTo(foot(p[3], a.vline(p[1])));
            p[0].moveTo(p[1]);
            p[2].moveTo(intersect(a.uline(p[3]), a.vline(p[2])));
        } else if (bottom >= 0 && above < 0) {
            p[3].moveTo(foot(p[3], a.vline(p[2])));
            p[0].moveTo(intersect(top, a.vline(p[2])));
            p[2].moveTo(p[3]);
        } else if (bottom >= 0 && above >= 0) {
            if (a.du(p[2], p[1]) >= 0) {
                p[0].moveTo(p[1]);
                p[3].moveTo(foot(p[3], a.vline(p[1])));
                p[2].moveTo(intersect(a.uline(p[3]), a.vline(p[2])));
            } else {
                p[3].moveTo(foot(p[3], a.vline(p[2])));
                p[2].moveTo(p[3]);
                p[0].moveTo(intersect(top, a.vline(p[3])));
            }
        } else {
            p[2].moveTo(intersect(a.vline(p[2]), a.uline(p[3])));
        }
        break;
    }
    case 2:
        // The upright side stays where it is. The dragged corner can come up to it but not past
        // it, and p1 is not touched.
        if (a.du(p[2], p[0]) > 0) {
            p[3].moveTo(intersect(a.vline(p[0]), a.uline(p[2])));
        } else {
            p[2].moveTo(foot(p[2], a.vline(p[0])));
            p[3].moveTo(p[2]);
        }
        break;
    // Takes corner 1 and any handle other than 0, 2 and 3.
    default:
        if (a.du(p[1], p[0]) > 0) {
            p[0].moveTo(intersect(a.vline(p[3]), a.uline(p[1])));
        } else {
            p[1].moveTo(foot(p[1], a.vline(p[0])));
            p[0].moveTo(p[1]);
        }
        break;
    }
}

void applyIsoscelesTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame)
{
    const Axes a(frame);
    switch (dragged) {
    case 0:
    case 1: {
        SKPoint &moved = p[std::size_t(dragged)];
        SKPoint &partner = p[std::size_t(1 - dragged)];
        // The bottom stays and fixes the axis. With a bottom from 0 to 100, p0 dragged to 30 puts
        // p1 at 70; dragged to 55 it stops at 50, where both top corners meet.
        const SKPoint middle = midPoint(p[3], p[2]);
        const SKVector3 axis = a.vline(middle);
        const int side = a.du(moved, middle);
        if (dragged == 0 ? side >= 0 : side <= 0)
            moved.moveTo(foot(moved, axis));
        partner.moveTo(pointMirror(intersect(axis, a.uline(moved)), moved));
        break;
    }
    case 3: {
        // Has to run before the comparisons, because they use the shifted top corner.
        keepSlant(a, p[3], p[2], p[0], p[1]);
        const int top = a.du(p[0], p[1]);
        const int bottom = a.du(p[3], p[2]);
        // With both offsets exactly 0 nothing has been passed, so that case falls through to the
        // last branch, which only levels the bottom.
        const bool bothClosed = top >= 0 && bottom >= 0 && (top != 0 || bottom != 0);
        // The narrower of the two parallel sides closes first. With the top from 20 to 80 and the
        // bottom from 0 to 100, a drag of p3 to 110 shifts p0 to 130; p2 lies outside p1, so the
        // top closes.
        const bool topFirst = a.du(p[2], p[1]) >= 0;
        if ((bottom >= 0 && top < 0) || (bothClosed && !topFirst))
            closeBottom(a, p[3], p[2], p[0], p[1]);
        else if ((top >= 0 && bottom < 0) || bothClosed)
            closeTop(a, p[3], p[2], p[0], p[1]);
        else
            p[2].moveTo(intersect(a.vline(p[2]), a.uline(p[3])));
        break;
    }
    // Mirror image of corner 3, with the signs turned round; it also takes any handle above 3 or
    // below 0.
    default: {
        keepSlant(a, p[2], p[3], p[1], p[0]);
        const int top = a.du(p[1], p[0]);
        const int bottom = a.du(p[2], p[3]);
        const bool bothClosed = top <= 0 && bottom <= 0 && (top != 0 || bottom != 0);
        const bool topFirst = a.du(p[3], p[0]) < 1;
        if ((bottom < 1 && top >= 1) || (bothClosed && !topFirst))
            closeBottom(a, p[2], p[3], p[1], p[0]);
        else if ((top < 1 && bottom >= 1) || bothClosed)
            closeTop(a, p[2], p[3], p[1], p[0]);
        else
            p[3].moveTo(intersect(a.vline(p[3]), a.uline(p[2])));
        break;
    }
    }
}
