#include "zelx/crowdedfill.h"

#include "view/windowpainting.h"

#include <QBrush>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>
#include <QVarLengthArray>

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>
#include <vector>

namespace {

/** On average, of the rows that the areas pass. */
constexpr double mostCrossings = 60;
/** Of pixels on the edges. The painter compares each one with those before it in the same row. */
constexpr double mostComparisons = 2e7;
/** Rows that are painted at a time. What one needs for them fits into the processor's cache. */
constexpr int bandHeight = 32;
/** A pixel that is covered once. Whole numbers add up to the same whatever part of the areas is repainted. */
constexpr int whole = 1 << 11;

/** Of a number that is not below 0. */
int rounded(double number)
{
    return int(number + 0.5);
}

/**
 * How much the areas cover of each pixel in some rows, one painted over the other. Every edge notes by how much more it
 * covers each pixel than the one left of it, so the sums along a row are what all edges of an area cover.
 */
class Coverage
{
public:
    explicit Coverage(const QRect &place)
        : m_place(place)
        , m_steps(size_t(place.width()) * size_t(place.height()))
        , m_levels(m_steps.size())
        , m_rows(size_t(place.height()))
    {}

    void add(const QPolygonF &area);
    /** Of an area that is laid over the others when all of its outline is there. */
    template <typename Corners>
    void addOutline(const Corners &corners);
    void layOver(Qt::FillRule rule);
    QImage painted(const QColor &colour) const;

private:
    /** Where the edges in a row have steps. */
    struct Span
    {
        int begin = INT_MAX;
        int end = 0;
    };
    /** Of the edges that go up and of those that go down: the sides of a line, with one level between them. */
    using Row = std::array<Span, 2>;

    void addEdge(QPointF from, QPointF to);
    void addInRow(int row, bool isDown, double from, double to, int height);
    void layOver(int row, Qt::FillRule rule);
    static void cover(uchar *begin, const uchar *end, int share);

    QRect m_place;
    std::vector<int> m_steps;
    std::vector<uchar> m_levels;
    std::vector<Row> m_rows;
};

/** The area lies over those before it. */
void Coverage::add(const QPolygonF &area)
{
    addOutline(area);
    layOver(Qt::WindingFill);
}

template <typename Corners>
void Coverage::addOutline(const Corners &corners)
{
    QPointF last = *(std::end(corners) - 1);
    for (const QPointF &corner : corners) {
        addEdge(last, corner);
        last = corner;
    }
}

void Coverage::layOver(Qt::FillRule rule)
{
    for (int row = 0; row < m_place.height(); ++row)
        layOver(row, rule);
}

void Coverage::addEdge(QPointF from, QPointF to)
{
    const bool isDown = from.y() < to.y();
    if (!isDown)
        std::swap(from, to);
    double y = std::max(from.y(), double(m_place.top()));
    const double bottom = std::min(to.y(), double(m_place.bottom() + 1));
    if (y >= bottom)
        return;
    const double slope = (to.x() - from.x()) / (to.y() - from.y());
    const auto placeAt = [&](double height) { return from.x() + (height - from.y()) * slope; };
    double x = placeAt(y);
    for (int row = int(y) - m_place.top(); y < bottom; ++row) {
        const double top = row + m_place.top();
        const double end = std::min(bottom, top + 1);
        const double next = placeAt(end);
        addInRow(row, isDown, x, next, rounded((end - top) * whole) - rounded((y - top) * whole));
        x = next;
        y = end;
    }
}

/** The part of an edge in one row covers what is right of it. */
void Coverage::addInRow(int row, bool isDown, double from, double to, int height)
{
    const double left = std::min(from, to) - m_place.left();
    const double right = std::max(from, to) - m_place.left();
    if (left >= m_place.width())
        return;
    const double middle = (left + right) / 2;
    const double steepness = 0.5 / (right - left);
    /** Of the row up to this place. */
    const auto coveredTo = [&](double x) {
        if (x >= right)
            return x - middle;
        return x > left ? (x - left) * (x - left) * steepness : 0.0;
    };
    int *steps = &m_steps[size_t(row) * size_t(m_place.width())];
    int x = int(std::max(left, 0.0));
    Span &span = m_rows[size_t(row)][isDown];
    span.begin = std::min(span.begin, x);
    int covered = 0;
    for (double before = coveredTo(x); x < m_place.width() && covered != height; ++x) {
        const double after = coveredTo(x + 1);
        const int here = x >= right ? height : rounded(height * (after - before));
        steps[x] += isDown ? here - covered : covered - here;
        covered = here;
        before = after;
    }
    span.end = std::max(span.end, x);
}

/** Paints what the edges in the row cover over what is there, and forgets them. */
void Coverage::layOver(int row, Qt::FillRule rule)
{
    /** Of 255. */
    const auto share = [rule](int covered) {
        int once = std::abs(covered);
        if (rule == Qt::OddEvenFill)
            once = std::abs((once + whole) % (2 * whole) - whole);
        return (std::min(once, whole) * 255 + whole / 2) / whole;
    };
    auto [first, second] = std::exchange(m_rows[size_t(row)], Row());
    if (first.begin > second.begin)
        std::swap(first, second);
    int *steps = &m_steps[size_t(row) * size_t(m_place.width())];
    uchar *levels = &m_levels[size_t(row) * size_t(m_place.width())];
    int covered = 0;
    int x = 0;
    for (const Span &span : {first, second}) {
        const int begin = std::clamp(span.begin, x, m_place.width());
        cover(levels + x, levels + begin, share(covered));
        for (x = begin; x < span.end; ++x) {
            covered += std::exchange(steps[x], 0);
            if (levels[x] < 255)
                cover(levels + x, levels + x + 1, share(covered));
        }
    }
    cover(levels + x, levels + m_place.width(), share(covered));
}

void Coverage::cover(uchar *begin, const uchar *end, int share)
{
    if (share == 0)
        return;
    if (share == 255)
        std::fill(begin, begin + (end - begin), uchar(255));
    else
        std::transform(begin, begin + (end - begin), begin,
                       [share](uchar level) { return uchar(level + ((255 - level) * share + 127) / 255); });
}

QImage Coverage::painted(const QColor &colour) const
{
    std::array<QRgb, 256> shades;
    for (int level = 0; level < 256; ++level)
        shades[size_t(level)] =
            qPremultiply(qRgba(colour.red(), colour.green(), colour.blue(), qRound(colour.alpha() * level / 255.0)));
    QImage image(m_place.size(), QImage::Format_ARGB32_Premultiplied);
    const uchar *level = m_levels.data();
    for (int y = 0; y < image.height(); ++y) {
        auto *pixel = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            *pixel++ = shades[*level++];
    }
    return image;
}

/** Leaves that part of a way that lies between two sides of a place, or nothing. */
void clip(double start, double along, double low, double high, double &from, double &to)
{
    if (along == 0) {
        if (start < low || start > high)
            to = from;
        return;
    }
    const double a = (low - start) / along;
    const double b = (high - start) / along;
    from = std::max(from, std::min(a, b));
    to = std::min(to, std::max(a, b));
}

/**
 * A line of straight pieces, as a pen with round joints draws it. What it covers is made anew for every band, from
 * pieces that lie over each other and are one area together: a line may have millions of dashes.
 */
class PenLine
{
public:
    PenLine(const QPolygonF &way, const QPen &pen, const QTransform &toDevice);

    void addTo(Coverage &coverage, const QRect &band) const;

private:
    struct Step
    {
        QPointF start;
        QPointF along;
        /** On the way from the beginning of the line. */
        double begin;
        double end;

        QPointF at(double place) const { return start + (place - begin) * along; }
        QPointF side() const { return {-along.y(), along.x()}; }
    };

    void addDashes(Coverage &coverage, int index, double from, double to) const;
    void addJoint(Coverage &coverage, const Step &before, const Step &after) const;
    void addSector(Coverage &coverage, QPointF middle, QPointF side, double angle) const;

    const QTransform m_toDevice;
    const double m_reach;
    const bool m_hasRoundEnds;
    /** Solid, and without ends. */
    const bool m_isRing;
    double m_finestAngle;
    QVector<Step> m_steps;
    double m_length = 0;
    /** Every second one is a gap. A solid line is one dash. */
    QVector<double> m_dashes;
    double m_period;
};

PenLine::PenLine(const QPolygonF &way, const QPen &pen, const QTransform &toDevice)
    : m_toDevice(toDevice)
    , m_reach(pen.widthF() / 2)
    , m_hasRoundEnds(pen.capStyle() == Qt::RoundCap)
    , m_isRing(way.isClosed() && pen.style() == Qt::SolidLine)
    , m_dashes(pen.dashPattern())
{
    const double invisible = 0.05;
    const double scale = std::sqrt(std::abs(toDevice.determinant()));
    m_finestAngle = std::min(2 * std::sqrt(2 * invisible / (m_reach * scale)), M_PI_4);
    m_steps.reserve(way.size());
    for (int i = 1; i < way.size(); ++i) {
        const QPointF step = way.at(i) - way.at(i - 1);
        const double length = std::hypot(step.x(), step.y());
        if (length == 0)
            continue;
        m_steps.append({way.at(i - 1), step / length, m_length, m_length + length});
        m_length += length;
    }
    for (double &dash : m_dashes)
        dash *= pen.widthF();
    if (m_dashes.isEmpty())
        m_dashes = {m_length, 1};
    m_period = std::accumulate(m_dashes.begin(), m_dashes.end(), 0.0);
}

void PenLine::addTo(Coverage &coverage, const QRect &band) const
{
    const double margin = 2 * m_reach;
    const QRectF near = m_toDevice.inverted().mapRect(QRectF(band)).adjusted(-margin, -margin, margin, margin);
    for (int i = 0; i < m_steps.size(); ++i) {
        const auto &[start, along, begin, end] = m_steps.at(i);
        double from = 0;
        double to = end - begin;
        clip(start.y(), along.y(), near.top(), near.bottom(), from, to);
        clip(start.x(), along.x(), near.left(), near.right(), from, to);
        if (from < to)
            addDashes(coverage, i, begin + from, begin + to);
    }
}

/** Those that touch this part of a step. */
void PenLine::addDashes(Coverage &coverage, int index, double from, double to) const
{
    const Step &step = m_steps.at(index);
    double begin = std::floor(from / m_period) * m_period;
    for (int i = 0; begin < to; i = (i + 2) % m_dashes.size()) {
        const double end = std::min(begin + m_dashes.at(i), m_length);
        if (end > from) {
            const bool begins = begin >= step.begin;
            const bool ends = end <= step.end;
            const QPointF side = m_reach * step.side();
            const QPointF cap = m_hasRoundEnds ? QPointF() : m_reach * step.along;
            const QPointF first = step.at(std::max(begin, step.begin)) - begins * cap;
            const QPointF last = step.at(std::min(end, step.end)) + ends * cap;
            coverage.addOutline(std::array<QPointF, 4>{m_toDevice.map(first + side), m_toDevice.map(last + side),
                                                       m_toDevice.map(last - side), m_toDevice.map(first - side)});
            if (!begins)
                addJoint(coverage, m_steps.at(index - 1), step);
            else if (m_isRing)
                addJoint(coverage, m_steps.last(), step);
            else if (m_hasRoundEnds)
                addSector(coverage, first, -step.side(), M_PI);
            if (ends && m_hasRoundEnds && !m_isRing)
                addSector(coverage, last, step.side(), M_PI);
        }
        begin += m_dashes.at(i) + m_dashes.at(i + 1);
    }
}

/** Between the outer sides. */
void PenLine::addJoint(Coverage &coverage, const Step &before, const Step &after) const
{
    const double cross = before.along.x() * after.along.y() - before.along.y() * after.along.x();
    const double bend = std::atan2(cross, QPointF::dotProduct(before.along, after.along));
    if (bend < 0)
        addSector(coverage, after.start, before.side(), -bend);
    else if (bend > 0)
        addSector(coverage, after.start, -after.side(), bend);
}

/** Runs the same way round as the pieces of the line, or it would take away from them. */
void PenLine::addSector(Coverage &coverage, QPointF middle, QPointF side, double angle) const
{
    const int count = int(std::ceil(angle / m_finestAngle));
    const double sine = std::sin(angle / count);
    const double cosine = std::cos(angle / count);
    QVarLengthArray<QPointF, 64> corners;
    corners.append(m_toDevice.map(middle));
    for (int i = 0; i <= count; ++i) {
        corners.append(m_toDevice.map(middle + m_reach * side));
        side = QPointF(cosine * side.x() + sine * side.y(), cosine * side.y() - sine * side.x());
    }
    coverage.addOutline(corners);
}

/** One band after the other, from the top, until the time of a window is over. */
template <typename Paint>
void paintBands(QPainter &painter, const QRectF &exposed, const QRectF &covered, Paint paint)
{
    const QPaintEngine *engine = painter.paintEngine();
    QRect place = painter.deviceTransform().mapRect(exposed).toAlignedRect() & covered.toAlignedRect() &
                  QRect(0, 0, engine->paintDevice()->width(), engine->paintDevice()->height());
    if (!engine->systemClip().isEmpty())
        place &= engine->systemClip().boundingRect();

    // Pixel for pixel, also on a scaled screen.
    painter.save();
    painter.setWorldTransform(QTransform());
    painter.setWorldTransform(painter.deviceTransform().inverted());
    for (int top = place.top(); top <= place.bottom(); top += bandHeight) {
        if (top > place.top() && WindowPainting::isOverAt(top))
            break;
        paint(QRect(place.left(), top, place.width(), bandHeight) & place);
    }
    painter.restore();
}

} // namespace

bool isCrowded(const QVector<QPolygonF> &areas)
{
    const auto visitEdges = [&areas](const auto &visit) {
        for (const QPolygonF &area : areas) {
            QPointF last = area.isEmpty() ? QPointF() : area.last();
            for (const QPointF &corner : area)
                visit(std::exchange(last, corner), corner);
        }
    };
    double pixels = 0;
    double height = 0;
    double top = std::numeric_limits<double>::infinity();
    double bottom = -top;
    int corners = 0;
    visitEdges([&](const QPointF &from, const QPointF &to) {
        pixels += (to - from).manhattanLength();
        height += std::abs(to.y() - from.y());
        top = std::min(top, to.y());
        bottom = std::max(bottom, to.y());
        ++corners;
    });
    if (height > 0 && height > mostCrossings * (bottom - top))
        return true; // also a small scribble: a page may be full of them
    if (pixels * pixels < mostComparisons)
        return false;

    // How many share a row, there where the corners are: one of them may lie far away.
    const int probes = 8;
    std::vector<double> rows;
    int index = 0;
    visitEdges([&](const QPointF &, const QPointF &corner) {
        if (index++ % (corners / probes + 1) == 0)
            rows.push_back(corner.y());
    });
    double sharing = 0;
    visitEdges([&](const QPointF &from, const QPointF &to) {
        for (double row : rows) {
            if ((from.y() < row) != (to.y() < row))
                sharing += 1 + std::abs(to.x() - from.x()) / std::max(std::abs(to.y() - from.y()), 1.0);
            else if (from.y() == row && to.y() == row)
                sharing += 1; // a level edge has only its ends there
        }
    });
    return pixels * sharing / double(rows.size()) > mostComparisons;
}

bool isCrowdedFor(const QPainter &painter, const QPolygonF &way)
{
    if (painter.paintEngine()->type() != QPaintEngine::Raster || !isCrowded({way}))
        return false;
    const double scale = std::sqrt(std::abs(painter.deviceTransform().determinant()));
    if (painter.brush().style() != Qt::NoBrush || painter.pen().widthF() * scale > 1)
        return true;
    // The painter compares nothing for thin lines, and has dashes of its own for them. No pen draws such long ones.
    const double longestThin = 3e6;
    double length = 0;
    for (int i = 1; i < way.size(); ++i)
        length += (way.at(i) - way.at(i - 1)).manhattanLength();
    return length > longestThin;
}

void fillCrowded(QPainter &painter, const QVector<QPolygonF> &areas, const QRectF &exposed)
{
    const QTransform toDevice = painter.deviceTransform();
    QVector<QPolygonF> mapped;
    QVector<QRectF> bounds;
    QRectF everywhere;
    for (const QPolygonF &area : areas) {
        if (area.isEmpty())
            continue;
        mapped.append(toDevice.map(area));
        bounds.append(mapped.last().boundingRect());
        everywhere |= bounds.last();
    }
    paintBands(painter, exposed, everywhere, [&](const QRect &band) {
        Coverage coverage(band);
        for (int i = 0; i < mapped.size(); ++i) {
            if (bounds.at(i).top() <= band.bottom() + 1 && bounds.at(i).bottom() >= band.top())
                coverage.add(mapped.at(i));
        }
        painter.drawImage(band.topLeft(), coverage.painted(painter.brush().color()));
    });
}

void drawCrowded(QPainter &painter, const QPolygonF &way, const QRectF &exposed)
{
    const QPolygonF area = painter.deviceTransform().map(way);
    const PenLine line(way, painter.pen(), painter.deviceTransform());
    const bool isFilled = painter.brush().style() != Qt::NoBrush;
    const double reach = painter.pen().widthF();
    const QRectF covered = way.boundingRect().adjusted(-reach, -reach, reach, reach);
    paintBands(painter, exposed, painter.deviceTransform().mapRect(covered), [&](const QRect &band) {
        if (isFilled) {
            Coverage inside(band);
            inside.addOutline(area);
            inside.layOver(Qt::OddEvenFill);
            painter.drawImage(band.topLeft(), inside.painted(painter.brush().color()));
        }
        Coverage ink(band);
        line.addTo(ink, band);
        ink.layOver(Qt::WindingFill);
        painter.drawImage(band.topLeft(), ink.painted(painter.pen().color()));
    });
}
