#include "zelx/crowdedfill.h"

#include "view/windowpainting.h"

#include <QBrush>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

namespace {

constexpr double mostCrossings = 60;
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
    void layOver(int row);
    static void cover(uchar *begin, const uchar *end, int covered);

    QRect m_place;
    std::vector<int> m_steps;
    std::vector<uchar> m_levels;
    std::vector<Row> m_rows;
};

/** The area lies over those before it. */
void Coverage::add(const QPolygonF &area)
{
    QPointF last = area.last();
    for (const QPointF &corner : area) {
        addEdge(last, corner);
        last = corner;
    }
    for (int row = 0; row < m_place.height(); ++row)
        layOver(row);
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
void Coverage::layOver(int row)
{
    auto [first, second] = std::exchange(m_rows[size_t(row)], Row());
    if (first.begin > second.begin)
        std::swap(first, second);
    int *steps = &m_steps[size_t(row) * size_t(m_place.width())];
    uchar *levels = &m_levels[size_t(row) * size_t(m_place.width())];
    int covered = 0;
    int x = 0;
    for (const Span &span : {first, second}) {
        const int begin = std::clamp(span.begin, x, m_place.width());
        cover(levels + x, levels + begin, covered);
        for (x = begin; x < span.end; ++x) {
            covered += std::exchange(steps[x], 0);
            if (levels[x] < 255)
                cover(levels + x, levels + x + 1, covered);
        }
    }
    cover(levels + x, levels + m_place.width(), covered);
}

void Coverage::cover(uchar *begin, const uchar *end, int covered)
{
    if (covered == 0)
        return;
    const int share = (std::min(std::abs(covered), whole) * 255 + whole / 2) / whole;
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

} // namespace

bool isCrowded(const QVector<QPolygonF> &areas)
{
    double way = 0;
    double top = std::numeric_limits<double>::infinity();
    double bottom = -top;
    for (const QPolygonF &area : areas) {
        double last = area.isEmpty() ? 0 : area.last().y();
        for (const QPointF &corner : area) {
            way += std::abs(corner.y() - last);
            last = corner.y();
            top = std::min(top, last);
            bottom = std::max(bottom, last);
        }
    }
    return way > 0 && way > mostCrossings * (bottom - top);
}

void fillCrowded(QPainter &painter, const QVector<QPolygonF> &areas, const QRectF &exposed)
{
    const QTransform toDevice = painter.deviceTransform();
    const QPaintDevice *device = painter.paintEngine()->paintDevice();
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
    const QRect place = toDevice.mapRect(exposed).toAlignedRect() & everywhere.toAlignedRect() &
                        QRect(0, 0, device->width(), device->height());

    // Pixel for pixel, also on a scaled screen.
    painter.save();
    painter.setWorldTransform(QTransform());
    painter.setWorldTransform(painter.deviceTransform().inverted());
    for (int top = place.top(); top <= place.bottom(); top += bandHeight) {
        if (top > place.top() && WindowPainting::isOverAt(top))
            break;
        const QRect band = QRect(place.left(), top, place.width(), bandHeight) & place;
        Coverage coverage(band);
        for (int i = 0; i < mapped.size(); ++i) {
            if (bounds.at(i).top() <= band.bottom() + 1 && bounds.at(i).bottom() >= top)
                coverage.add(mapped.at(i));
        }
        painter.drawImage(band.topLeft(), coverage.painted(painter.brush().color()));
    }
    painter.restore();
}
