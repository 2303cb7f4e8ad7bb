#include "FormSense/formsense.h"

#include "FormSense/outlines.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace FormSensing {

namespace {

/** Wide enough to have no holes, thin enough to tell where the pen went. */
const uint32_t strokeWidth = 3;

/** Taps, dots and small writing stay as they are. */
const double SmallestShape = 60;
/** Up to this share of its length a stroke may be wide and still a line. */
const double LineFlatness = 0.08;
/** A flat stroke that turns back more often is a wavy line. A shaking hand stays below. */
const int MostTurns = 8;
const double SlimmestOutline = 0.15;
/** Ellipses nearer to a circle are circles. */
const double roundest = 1.3;

double degrees(QPointF direction, double period)
{
    const double angle = std::fmod(std::atan2(direction.y(), direction.x()) * 180 / M_PI + 360, period);
    return angle < period ? angle : 0;
}

double length(QPointF way)
{
    return std::hypot(way.x(), way.y());
}

/** The middle of the ink at the end of a line in this direction. */
QPointF lineEnd(const Ink &ink, QPointF direction)
{
    double end = std::numeric_limits<double>::lowest();
    for (const QPointF &point : ink.hull)
        end = qMax(end, dot(point, direction));
    QPointF sum;
    int count = 0;
    for (const QPointF &pixel : ink.pixels + ink.hull) {
        if (dot(pixel, direction) >= end - strokeWidth) {
            sum += pixel;
            ++count;
        }
    }
    return sum / count;
}

/**
 * How often the stroke turns back on its way along the box, each time by at least half of its height, and by more than
 * the ink is thick.
 */
int countTurns(const Ink &ink, const TurnedBox &box)
{
    struct Slice
    {
        double sum = 0;
        int count = 0;
    };
    QVector<Slice> slices(int(box.length) + 2);
    for (const QPointF &pixel : ink.pixels) {
        const QPointF place = pixel - box.middle;
        Slice &slice = slices[qBound(0, int(dot(place, box.direction) + box.length / 2), slices.size() - 1)];
        slice.sum += dot(place, across(box.direction));
        ++slice.count;
    }
    const double back = qMax<double>(strokeWidth, (box.width + 1 - strokeWidth) / 2);
    int turns = 0;
    bool isRising = true;
    double peak = std::numeric_limits<double>::lowest(); // the farthest since the last turn
    for (const Slice &slice : qAsConst(slices)) {
        if (slice.count == 0)
            continue;
        const double middle = (isRising ? 1 : -1) * slice.sum / slice.count;
        if (peak - middle >= back) {
            ++turns;
            isRising = !isRising;
            peak = -middle;
        } else {
            peak = qMax(peak, middle);
        }
    }
    return turns;
}

struct Recognised
{
    ShapeType type;
    ShapeRecoResult result;
};

std::optional<Recognised> recognise(const Ink &ink, QPoint offset)
{
    if (ink.hull.size() < 3)
        return std::nullopt;
    const TurnedBox box = ink.smallestBox();
    // From the middles of the pixels to the way of the pen.
    const double longSide = box.length + 1 - strokeWidth;
    const double shortSide = qMax(0.0, box.width + 1 - strokeWidth);
    if (longSide < SmallestShape)
        return std::nullopt;

    Recognised found{};
    const auto place = [offset](QPointF point, int32_t &x, int32_t &y) {
        x = int32_t(std::lround(point.x())) + offset.x();
        y = int32_t(std::lround(point.y())) + offset.y();
    };
    if (shortSide <= LineFlatness * longSide) {
        if (countTurns(ink, box) > MostTurns)
            return std::nullopt;
        found.type = Line;
        place(lineEnd(ink, -box.direction), found.result.line.x1, found.result.line.y1);
        place(lineEnd(ink, box.direction), found.result.line.x2, found.result.line.y2);
        return found;
    }
    if (shortSide < SlimmestOutline * longSide)
        return std::nullopt;

    const double unit = std::sqrt(longSide * shortSide);
    const RectangleFit rectangle(ink, box, unit);
    const EllipseFit ellipse(ink, unit);
    const TriangleFit triangle(ink, unit);
    const double none = std::numeric_limits<double>::max();
    const double best =
        std::min({rectangle.misfit.value_or(none), ellipse.misfit.value_or(none), triangle.misfit.value_or(none)});
    if (best == none)
        return std::nullopt;

    if (rectangle.misfit == best) {
        found.type = Rectangle;
        QPointF side = rectangle.corners[1] - rectangle.corners[0];
        QPointF next = rectangle.corners[2] - rectangle.corners[1];
        // Of the two directions of the sides, the one between 0 and 90 degrees.
        if (degrees(side, 180) >= 90)
            std::swap(side, next);
        place((rectangle.corners[0] + rectangle.corners[2]) / 2, found.result.rectangle.x, found.result.rectangle.y);
        found.result.rectangle.width = length(side);
        found.result.rectangle.height = length(next);
        found.result.rectangle.angle = degrees(side, 90);
    } else if (ellipse.misfit == best) {
        found.type = Ellipse;
        place(ellipse.middle, found.result.ellipse.x, found.result.ellipse.y);
        const bool isRound = ellipse.longRadius < roundest * ellipse.shortRadius;
        const double mean = ellipse.longRadius + ellipse.shortRadius;
        found.result.ellipse.width = isRound ? mean : 2 * ellipse.longRadius;
        found.result.ellipse.height = isRound ? mean : 2 * ellipse.shortRadius;
        found.result.ellipse.angle = degrees(ellipse.direction, 180);
    } else {
        found.type = Triangle;
        place(triangle.corners[0], found.result.triangle.x1, found.result.triangle.y1);
        place(triangle.corners[1], found.result.triangle.x2, found.result.triangle.y2);
        place(triangle.corners[2], found.result.triangle.x3, found.result.triangle.y3);
    }
    return found;
}

} // namespace

void FormSense::setProvider(ImageProvider provider, ImageRelease release, Log log)
{
    m_provider = std::move(provider);
    m_release = std::move(release);
    m_log = std::move(log);
}

bool FormSense::recognizeShape(ShapeType &type, ShapeRecoResult &result)
{
    if (!m_provider || !*m_provider)
        return false;
    uint32_t height = 0, width = 0, bytesPerLine = 0;
    uint8_t *bits = nullptr;
    int32_t left = 0, top = 0;
    bool closed = false;
    const bool isThere = (*m_provider)(strokeWidth, height, width, bits, bytesPerLine, left, top, closed);
    const std::optional<Recognised> found =
        isThere && bits ? recognise(Ink::read(bits, width, height, bytesPerLine), QPoint(left, top)) : std::nullopt;
    if (bits && m_release && *m_release)
        (*m_release)(bits);
    if (!found)
        return false;
    if (m_log && *m_log)
        (*m_log)("recognised " + std::to_string(found->type));
    type = found->type;
    result = found->result;
    return true;
}

} // namespace FormSensing
