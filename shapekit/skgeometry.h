#pragma once

#include "shapekit/sktypes.h"

/** A line or a point in homogeneous coordinates. */
using SKVector3 = std::array<double, 3>;

/** A plane transform for row vectors: a point maps as [x, y, 1] times the matrix. */
class SKMatrix3
{
public:
    void translate(double dx, double dy);
    void scale(double sx, double sy);
    void rotate(double radians);
    void multiply(const SKMatrix3 &other);

    SKVector3 map(const SKVector3 &v) const;
    SKPoint map(const SKPoint &p) const;
    void map(SKPoints &points) const;

private:
    std::array<double, 9> m = {1, 0, 0, 0, 1, 0, 0, 0, 1};
};

/** Plane geometry. What has no answer (parallel lines, a direction of length 0) comes back as not finite. */
namespace SKGeometry {

constexpr double pi = 3.14159265358979323846;
/** Height of a new box by its width. */
constexpr double goldenRatio = 0.6180339887498949;

SKPoint offset(const SKPoint &p, double dx, double dy);
SKPoint toPixels(const SKPoint &p, const SKSize &size);
SKPoint toNormalized(const SKPoint &p, const SKSize &size);
SKPoint minCorner(const SKPoints &points);
SKPoint midPoint(const SKPoint &p, const SKPoint &q);
SKPoint rotateAround(const SKPoint &p, const SKPoint &centre, double radians);
SKPoint footOfPerpendicular(const SKPoint &p, const SKPoint &a, const SKPoint &b);
SKPoint projectOntoLine(const SKPoint &p, const SKPoint &a, const SKPoint &b);
SKPoint &reflectThrough(SKPoint &out, const SKPoint &p, const SKPoint &centre);
SKPoint pointMirror(const SKPoint &centre, const SKPoint &p);
SKPoint mirrorAcrossLine(const SKPoint &p, const SKPoint &a, const SKPoint &b);
SKPoint halfExtents(const SKPoints &points);
SKSize boundsSize(const SKPoints &points);
void translatePoints(SKPoints &points, double dx, double dy);
double distance(const SKPoint &p, const SKPoint &q);
/** Whether two pixel positions are one: a direction between them would come from the rounding in the records. */
bool isSamePlace(const SKPoint &p, const SKPoint &q);
double cosineAtVertex(const SKPoint &vertex, const SKPoint &a, const SKPoint &b);
double angleAtVertex(const SKPoint &a, const SKPoint &vertex, const SKPoint &b);
/** Where p0 lies seen from p1: clockwise on the screen from the right, 0 to 2 pi. */
double directionAngle(const SKPoint &p0, const SKPoint &p1);
double degToRad(double degrees);

SKVector3 cross3(const SKVector3 &u, const SKVector3 &v);
SKVector3 lineThrough(const SKPoint &p, const SKPoint &q);
SKVector3 lineWithDirection(const SKPoint &direction, const SKPoint &p);
SKVector3 lineWithSlope(double slope, const SKPoint &p);
SKPoint intersect(const SKVector3 &l, const SKVector3 &m);
SKPoint intersectLines(const SKPoint &p0, const SKPoint &p1, const SKPoint &p2, const SKPoint &p3);
SKPoint intersectDirections(const SKPoint &d0, const SKPoint &p0, const SKPoint &d2, const SKPoint &p2);
SKPoint intersectSlopes(double k0, const SKPoint &p0, double k2, const SKPoint &p2);
/** The sign tells the side. Cut to whole pixels, so less than one pixel beside the line counts as on it. */
int lineSide(const SKPoint &p, const SKVector3 &line);
/** Homogeneous: divide by the third component before using it as a point. */
SKVector3 footOnLine(const SKVector3 &line, const SKPoint &p);
SKVector3 vector3(const SKPoint &p, const SKPoint &q);

/** Whether a value can be computed with and still stand in every record, single precision included. */
bool isFinite(double value);
bool isFinite(const SKPoints &points);

} // namespace SKGeometry
