/*
 * Turns the picture of a stroke into its convex hull and an even sample of its pixels. Reading
 * gathers runs of ink row by row, takes the hull from the ends of the rows and the sample from the
 * runs. The smallest box is then found from the hull alone.
 */
#include "FormSense/ink.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace FormSensing {

namespace {

const int mostPixels = 1500;
const int bytesPerPixel = 3;

/** Of points in the order of their rows. */
QVector<QPointF> convexHull(const QVector<QPointF> &points)
{
    QVector<QPointF> hull;
    // Drops the last point while it makes no strict turn, so points on a straight side vanish. The
    // start keeps the walk back from eating what the walk there has left.
    const auto walk = [&hull](auto from, auto to) {
        const int start = hull.size();
        for (auto point = from; point != to; ++point) {
            while (hull.size() >= start + 2 &&
                   cross(hull.last() - hull[hull.size() - 2], *point - hull[hull.size() - 2]) <= 0)
                hull.removeLast();
            hull.append(*point);
        }
        // The next walk begins with this point, or the first one did, so it would be in the hull
        // twice.
        hull.removeLast();
    };
    if (points.size() < 3)
        return points;
    walk(points.cbegin(), points.cend());
    walk(points.crbegin(), points.crend());
    return hull;
}

} // namespace

Ink Ink::read(const uint8_t *bits, uint32_t width, uint32_t height, uint32_t bytesPerLine)
{
    // Runs of white pixels, row by row.
    struct Run
    {
        int x, y, length;
    };
    QVector<Run> runs;
    QVector<QPointF> rowEnds;
    qint64 count = 0;
    for (uint32_t y = 0; y < height; ++y) {
        const uint8_t *row = bits + size_t(y) * bytesPerLine;
        const int firstRun = runs.size();
        for (uint32_t x = 0; x < width; ++x) {
            // The first byte of a pixel decides alone: anything but zero is ink.
            if (!row[x * bytesPerPixel])
                continue;
            const uint32_t start = x;
            while (x < width && row[x * bytesPerPixel])
                ++x;
            runs.append({int(start), int(y), int(x - start)});
            count += x - start;
        }
        if (runs.size() == firstRun)
            continue;
        // Pixels between the ends of a row can't be corners of the hull. A row with a single pixel
        // gives one point.
        rowEnds.append(QPointF(runs[firstRun].x, y));
        const QPointF rowEnd(runs.last().x + runs.last().length - 1, y);
        if (rowEnd != rowEnds.last())
            rowEnds.append(rowEnd);
    }

    Ink ink;
    ink.hull = convexHull(rowEnds);
    const int kept = int(qMin<qint64>(count, mostPixels));
    ink.pixels.reserve(kept);
    int run = 0;
    qint64 before = 0;
    for (int i = 0; i < kept; ++i) {
        // Equal steps could always meet the same side of an upright rectangle.
        const double shift = count > kept ? std::fmod(i * 0.618034, 1.0) : 0;
        // Each kept pixel comes from its own stretch of the ink. With 3000 pixels a stretch holds
        // two: for i = 1 the shift is 0.618, which gives 3.236 and so index 3. The index never
        // falls, so the search through the runs only moves forward.
        const qint64 index = qMin(count - 1, qint64((i + shift) * count / kept));
        while (index >= before + runs[run].length)
            before += runs[run++].length;
        ink.pixels.append(QPointF(runs[run].x + int(index - before), runs[run].y));
    }
    return ink;
}

TurnedBox Ink::smallestBox() const
{
    TurnedBox smallest;
    double smallestArea = std::numeric_limits<double>::max();
    // The smallest rectangle around a convex outline has a side along one of its edges, so trying
    // every edge is enough.
    for (int i = 0; i < hull.size(); ++i) {
        const QPointF side = hull[(i + 1) % hull.size()] - hull[i];
        const double sideLength = std::hypot(side.x(), side.y());
        // A hull of one point is its own neighbour, and its side can't be divided by zero.
        if (sideLength <= 0)
            continue;
        const QPointF along = side / sideLength;
        const QPointF aside = across(along);
        double from = dot(hull[i], along), to = from, low = dot(hull[i], aside), high = low;
        for (const QPointF &point : hull) {
            from = qMin(from, dot(point, along));
            to = qMax(to, dot(point, along));
            low = qMin(low, dot(point, aside));
            high = qMax(high, dot(point, aside));
        }
        const double area = (to - from) * (high - low);
        if (area >= smallestArea)
            continue;
        smallestArea = area;
        // The distances were measured from the origin, so this is a place in the picture.
        smallest.middle = along * (from + to) / 2 + aside * (low + high) / 2;
        const bool isLong = to - from >= high - low;
        smallest.direction = isLong ? along : aside;
        smallest.length = isLong ? to - from : high - low;
        smallest.width = isLong ? high - low : to - from;
    }
    return smallest;
}

} // namespace FormSensing
