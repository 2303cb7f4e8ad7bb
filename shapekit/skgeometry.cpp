/*
 * Does the plane arithmetic for the shapes: transforms, distances, angles, mirror images and
 * intersections. The free functions hold no state, while a matrix gathers one step per call and
 * map applies them together. Positions change between page fractions and pixels through toPixels
 * and toNormalized; lengths and angles come out true in pixels, but in fractions only if the page
 * is square. Lines are triples (a, b, c) with ax + by + c = 0, so the same cross product joins two
 * points into a line and meets two lines in a point.
 */
#include "shapekit/skgeometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

void SKMatrix3::translate(double dx, double dy)
{
    SKMatrix3 t;
    t.m = {1, 0, 0, 0, 1, 0, dx, dy, 1};
    multiply(t);
}

void SKMatrix3::scale(double sx, double sy)
{
    SKMatrix3 s;
    s.m = {sx, 0, 0, 0, sy, 0, 0, 0, 1};
    multiply(s);
}

// Laid out for row vectors, this turns (1, 0) by a quarter into (0, -1), the opposite way to
// rotateAround, which gives (0, 1) for the same angle.
void SKMatrix3::rotate(double radians)
{
    const double c = std::cos(radians);
    const double s = std::sin(radians);
    SKMatrix3 r;
    r.m = {c, -s, 0, s, c, 0, 0, 0, 1};
    multiply(r);
}

// The new step goes on the right and so acts after the earlier ones: translate(1, 0) then scale(2,
// 2) takes (0, 0) to (2, 0), the other order to (1, 0).
void SKMatrix3::multiply(const SKMatrix3 &other)
{
    // Collected apart from m, because each row of m is read again for all three columns.
    std::array<double, 9> product{};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            for (int k = 0; k < 3; ++k)
                product[row * 3 + column] += m[row * 3 + k] * other.m[k * 3 + column];
        }
    }
    m = product;
}

SKVector3 SKMatrix3::map(const SKVector3 &v) const
{
    SKVector3 mapped{};
    for (int column = 0; column < 3; ++column)
        mapped[column] = v[0] * m[column] + v[1] * m[3 + column] + v[2] * m[6 + column];
    return mapped;
}

// The third component needs no division: translate, scale and rotate keep the last column at (0,
// 0, 1), so it stays 1.
SKPoint SKMatrix3::map(const SKPoint &p) const
{
    const SKVector3 mapped = map(SKVector3{p.x, p.y, 1});
    return SKPoint(mapped[0], mapped[1]);
}

void SKMatrix3::map(SKPoints &points) const
{
    for (SKPoint &p : points) {
        const SKPoint mapped = map(p);
        // Only the coordinates are written, so the point's other fields, such as valid, are kept.
        p.x = mapped.x;
        p.y = mapped.y;
    }
}

namespace SKGeometry {

namespace {

struct Extremes
{
    double minX = 0;
    double minY = 0;
    double maxX = 1;
    double maxY = 1;
};

// An empty list gives the box from 0 to 1, so boundsSize is then 1 by 1 and halfExtents (0.5,
// 0.5).
Extremes extremes(const SKPoints &points)
{
    if (points.empty())
        return {};
    Extremes e{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const SKPoint &p : points) {
        e.minX = std::min(e.minX, p.x);
        e.minY = std::min(e.minY, p.y);
        e.maxX = std::max(e.maxX, p.x);
        e.maxY = std::max(e.maxY, p.y);
    }
    return e;
}

} // namespace

SKPoint offset(const SKPoint &p, double dx, double dy)
{
    return SKPoint(p.x + dx, p.y + dy);
}

SKPoint toPixels(const SKPoint &p, const SKSize &size)
{
    return SKPoint(p.x * size.width, p.y * size.height);
}

SKPoint toNormalized(const SKPoint &p, const SKSize &size)
{
    return SKPoint(p.x / size.width, p.y / size.height);
}

SKPoint minCorner(const SKPoints &points)
{
    // The start value is what an empty list returns, and no result exceeds it.
    SKPoint corner(10000.0, 10000.0);
    for (const SKPoint &p : points) {
        corner.x = std::min(corner.x, p.x);
        corner.y = std::min(corner.y, p.y);
    }
    return corner;
}

SKPoint midPoint(const SKPoint &p, const SKPoint &q)
{
    return SKPoint((p.x + q.x) / 2, (p.y + q.y) / 2);
}

SKPoint rotateAround(const SKPoint &p, const SKPoint &centre, double radians)
{
    // In single precision, like the angles in the records.
    const double c = std::cos(float(radians));
    const double s = std::sin(float(radians));
    const double dx = p.x - centre.x;
    const double dy = p.y - centre.y;
    return SKPoint(dx * c - dy * s + centre.x, dy * c + dx * s + centre.y);
}

SKPoint footOfPerpendicular(const SKPoint &p, const SKPoint &a, const SKPoint &b)
{
    const SKPoint ab(b.x - a.x, b.y - a.y);
    // Share of the way from a to b, not limited to 0..1, so the foot may lie beyond either end.
    // For a = (0, 0), b = (10, 0), p = (4, 3) it is 40 / 100 = 0.4, which gives (4, 0).
    const double t = (ab.x * (p.x - a.x) + ab.y * (p.y - a.y)) / (ab.x * ab.x + ab.y * ab.y);
    return SKPoint(a.x + t * ab.x, a.y + t * ab.y);
}

SKPoint projectOntoLine(const SKPoint &p, const SKPoint &a, const SKPoint &b)
{
    // Without this exit, p on a would divide by zero below, although the answer is simply a.
    const double toP = distance(a, p);
    if (toP == 0)
        return a;
    const double length = distance(a, b);
    const SKPoint u((b.x - a.x) / length, (b.y - a.y) / length);
    const SKPoint w((p.x - a.x) / toP, (p.y - a.y) / toP);
    const double along = toP * (u.x * w.x + u.y * w.y);
    return SKPoint(a.x + along * u.x, a.y + along * u.y);
}

SKPoint &reflectThrough(SKPoint &out, const SKPoint &p, const SKPoint &centre)
{
    // Both results are ready before out is written, so out may be the same object as p or centre.
    const double x = 2 * centre.x - p.x;
    const double y = 2 * centre.y - p.y;
    out.x = x;
    out.y = y;
    return out;
}

SKPoint pointMirror(const SKPoint &centre, const SKPoint &p)
{
    SKPoint mirrored;
    return reflectThrough(mirrored, p, centre);
}

SKPoint mirrorAcrossLine(const SKPoint &p, const SKPoint &a, const SKPoint &b)
{
    // Half a turn about the foot of the perpendicular lands at the same distance on the other side
    // of the line.
    return rotateAround(p, footOfPerpendicular(p, a, b), pi);
}

SKPoint halfExtents(const SKPoints &points)
{
    const SKSize size = boundsSize(points);
    return SKPoint(size.width / 2, size.height / 2);
}

SKSize boundsSize(const SKPoints &points)
{
    const Extremes e = extremes(points);
    return {e.maxX - e.minX, e.maxY - e.minY};
}

void translatePoints(SKPoints &points, double dx, double dy)
{
    for (SKPoint &p : points)
        p.translate(dx, dy);
}

double distance(const SKPoint &p, const SKPoint &q)
{
    return std::hypot(q.x - p.x, q.y - p.y);
}

bool isSamePlace(const SKPoint &p, const SKPoint &q)
{
    return distance(p, q) < 0.01;
}

double cosineAtVertex(const SKPoint &vertex, const SKPoint &a, const SKPoint &b)
{
    const double dot = (a.x - vertex.x) * (b.x - vertex.x) + (a.y - vertex.y) * (b.y - vertex.y);
    return dot / (distance(vertex, a) * distance(vertex, b));
}

double angleAtVertex(const SKPoint &a, const SKPoint &vertex, const SKPoint &b)
{
    const double cosine = cosineAtVertex(vertex, a, b);
    // Rounding can push the cosine just past 1, where acos gives NaN, hence the clamp. A side of
    // length 0 has no cosine and counts as a straight angle.
    return std::isfinite(cosine) ? std::acos(std::clamp(cosine, -1.0, 1.0)) : pi;
}

double directionAngle(const SKPoint &p0, const SKPoint &p1)
{
    const double d = distance(p0, p1);
    if (d < 1.0)
        return 0.0;
    // Measured against a point to the right of p1, and acos reaches only 0 to pi, so p0 above p1
    // needs the other half of the turn: p0 = (0, -10) and p1 = (0, 0) give pi / 2, then 3 pi / 2.
    const double angle = angleAtVertex(p0, p1, offset(p1, d, 0));
    return p1.y > p0.y ? 2 * pi - angle : angle;
}

double degToRad(double degrees)
{
    return degrees * 0.017453292519943295;
}

SKVector3 cross3(const SKVector3 &u, const SKVector3 &v)
{
    return {u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0]};
}

SKVector3 lineThrough(const SKPoint &p, const SKPoint &q)
{
    return cross3({p.x, p.y, 1}, {q.x, q.y, 1});
}

SKVector3 lineWithDirection(const SKPoint &direction, const SKPoint &p)
{
    return {direction.y, -direction.x, direction.x * p.y - direction.y * p.x};
}

SKVector3 lineWithSlope(double slope, const SKPoint &p)
{
    // Stands for slope * x - y + c = 0, with c chosen so that p lies on it; a vertical line has no
    // finite slope and needs lineWithDirection.
    return {slope, -1, p.y - slope * p.x};
}

SKPoint intersect(const SKVector3 &l, const SKVector3 &m)
{
    // The lines x = 2 as (-1, 0, 2) and y = 3 as (0, 1, -3) give (-2, -3, -1), hence (2, 3).
    // Parallel lines make the third component 0.
    const SKVector3 h = cross3(l, m);
    return SKPoint(h[0] / h[2], h[1] / h[2]);
}

SKPoint intersectLines(const SKPoint &p0, const SKPoint &p1, const SKPoint &p2, const SKPoint &p3)
{
    return intersect(lineThrough(p0, p1), lineThrough(p2, p3));
}

SKPoint intersectDirections(const SKPoint &d0, const SKPoint &p0, const SKPoint &d2, const SKPoint &p2)
{
    return intersect(lineWithDirection(d0, p0), lineWithDirection(d2, p2));
}

SKPoint intersectSlopes(double k0, const SKPoint &p0, double k2, const SKPoint &p2)
{
    return intersect(lineWithSlope(k0, p0), lineWithSlope(k2, p2));
}

int lineSide(const SKPoint &p, const SKVector3 &line)
{
    // Equals the distance from the line times the length of (line[0], line[1]), so the size of the
    // triple matters to the cut below.
    const double side = line[0] * p.x + line[1] * p.y + line[2];
    if (!std::isfinite(side))
        return 0;
    // Converting a double outside the range of int is undefined, so the value is limited first.
    const double limit = std::numeric_limits<int>::max();
    return int(std::clamp(side, -limit, limit));
}

SKVector3 footOnLine(const SKVector3 &line, const SKPoint &p)
{
    // The line's first two numbers are its normal; used as a direction through p they give the
    // perpendicular, which is then met with the line.
    return cross3(line, lineWithDirection(SKPoint(line[0], line[1]), p));
}

SKVector3 vector3(const SKPoint &p, const SKPoint &q)
{
    // The third component 0 marks a direction, which the translation in SKMatrix3::map leaves
    // unchanged.
    return {q.x - p.x, q.y - p.y, 0};
}

bool isFinite(double value)
{
    // Far inside single precision, so that sums and turned points stay there as well.
    return std::abs(value) < 1e30;
}

bool isFinite(const SKPoints &points)
{
    return std::all_of(points.begin(), points.end(), [](const SKPoint &p) { return isFinite(p.x) && isFinite(p.y); });
}

} // namespace SKGeometry
