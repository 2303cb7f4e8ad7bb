#include "zelx/crowdedfill.h"

#include <QBrush>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>
#include <QPolygonF>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr double mostCrossings = 60;
/** A pixel that is covered once. Whole numbers add up to the same whatever part of the outline is repainted. */
constexpr int whole = 1 << 11;

/**
 * How often each pixel is covered. Every edge notes by how much more it covers each pixel than the one left of it, so
 * the sums along a row are what all edges cover.
 */
class Coverage
{
public:
    explicit Coverage(const QRect &place)
        : m_place(place)
        , m_steps(size_t(place.width()) * size_t(place.height()))
    {}

    void addEdge(QPointF from, QPointF to);
    QImage painted(const QColor &colour) const;

private:
    void addInRow(int *row, double from, double to, int height) const;

    QRect m_place;
    std::vector<int> m_steps;
};

void Coverage::addEdge(QPointF from, QPointF to)
{
    const int direction = from.y() < to.y() ? 1 : -1;
    if (direction < 0)
        std::swap(from, to);
    const double top = std::max(from.y(), double(m_place.top()));
    const double bottom = std::min(to.y(), double(m_place.bottom() + 1));
    if (top >= bottom)
        return;
    const double slope = (to.x() - from.x()) / (to.y() - from.y());
    const auto placeAt = [&](double y) { return from.x() + (y - from.y()) * slope; };
    const auto rounded = [](double share) { return int(std::lrint(share * whole)); };
    for (int y = int(std::floor(top)); y < bottom; ++y) {
        const double start = std::max(top, double(y));
        const double end = std::min(bottom, y + 1.0);
        addInRow(&m_steps[size_t(y - m_place.top()) * size_t(m_place.width())], placeAt(start), placeAt(end),
                 direction * (rounded(end - y) - rounded(start - y)));
    }
}

/** The part of an edge in one row covers what is right of it. */
void Coverage::addInRow(int *row, double from, double to, int height) const
{
    const auto [left, right] = std::minmax(from, to);
    const double middle = (left + right) / 2;
    const double width = right - left;
    /** Of the row up to this place. */
    const auto coveredTo = [&, left = left, right = right](double x) {
        if (x >= right)
            return x - middle;
        return x > left ? (x - left) * (x - left) / (2 * width) : 0.0;
    };
    const int end = m_place.right() + 1;
    if (left >= end)
        return;
    int x = std::max(int(std::floor(std::max(left, double(m_place.left())))), m_place.left());
    int covered = 0;
    for (double before = coveredTo(x); x < end && covered != height; ++x) {
        const double after = coveredTo(x + 1);
        const int here = x >= right ? height : int(std::lrint(height * (after - before)));
        row[x - m_place.left()] += here - covered;
        covered = here;
        before = after;
        if (x >= right)
            break;
    }
}

QImage Coverage::painted(const QColor &colour) const
{
    std::array<QRgb, 256> shades;
    for (int level = 0; level < 256; ++level)
        shades[size_t(level)] =
            qPremultiply(qRgba(colour.red(), colour.green(), colour.blue(), qRound(colour.alpha() * level / 255.0)));
    QImage image(m_place.size(), QImage::Format_ARGB32_Premultiplied);
    const int *step = m_steps.data();
    for (int y = 0; y < image.height(); ++y) {
        auto *pixel = reinterpret_cast<QRgb *>(image.scanLine(y));
        int covered = 0;
        for (int x = 0; x < image.width(); ++x) {
            covered += *step++;
            *pixel++ = shades[size_t((std::min(std::abs(covered), whole) * 255 + whole / 2) / whole)];
        }
    }
    return image;
}

} // namespace

bool isCrowded(const QVector<QPointF> &outline)
{
    if (outline.isEmpty())
        return false;
    double way = 0;
    double top = outline.last().y();
    double bottom = top;
    double last = top;
    for (const QPointF &corner : outline) {
        way += std::abs(corner.y() - last);
        last = corner.y();
        top = std::min(top, last);
        bottom = std::max(bottom, last);
    }
    return way > mostCrossings * (bottom - top);
}

void fillCrowded(QPainter &painter, const QVector<QPointF> &outline, const QRectF &exposed)
{
    const QPolygonF edges = painter.deviceTransform().map(QPolygonF(outline));
    const QPaintDevice *device = painter.paintEngine()->paintDevice();
    const QRect place = painter.deviceTransform().mapRect(exposed).toAlignedRect() &
                        edges.boundingRect().toAlignedRect() & QRect(0, 0, device->width(), device->height());
    if (place.isEmpty())
        return;
    Coverage coverage(place);
    for (int i = 0; i < edges.size(); ++i)
        coverage.addEdge(edges.at(i), edges.at(i + 1 < edges.size() ? i + 1 : 0));

    // Pixel for pixel, also on a scaled screen.
    painter.save();
    painter.setWorldTransform(QTransform());
    painter.setWorldTransform(painter.deviceTransform().inverted());
    painter.drawImage(place.topLeft(), coverage.painted(painter.brush().color()));
    painter.restore();
}
