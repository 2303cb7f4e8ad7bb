/*
 * Turns the points of a stroke into a picture for the shape recogniser and lends it out on
 * request. StrokePicture smooths the points, closes a small gap and draws the line into an image
 * with a margin around it. showStroke installs the callbacks: one makes a fresh picture and keeps
 * it alive under the address of its pixels, the other frees it by that address.
 */
#include "recognition/strokepicture.h"

#include "FormSense/formsense.h"
#include "zelx/ubgeometryutils.h"

#include <QLineF>
#include <QPainter>
#include <QPainterPath>
#include <QPainterPathStroker>
#include <QPolygonF>

#include <algorithm>
#include <map>

namespace {

const int margin = 50;
const double mostPixels = 16e6;
/** Of the way between the ends, as a share of the whole way. */
const double closedGap = 0.06;
/** A path that is longer, in ways around its bounds, is a scribble. */
const double longestWay = 3;

// Around bounds of 100 by 50 one way is 300, so a line longer than 900 is a scribble.
bool isScribble(const QVector<QPointF> &points, const QSizeF &size)
{
    double way = 0;
    for (int i = 1; i < points.size(); ++i)
        way += QLineF(points[i - 1], points[i]).length();
    return way > longestWay * 2 * (size.width() + size.height());
}

// Needs two points at least. Each curve ends halfway between two points and bends towards the
// first of them, so the pieces join without a corner. With two points the loop doesn't run and the
// result is a straight line.
QPainterPath smoothPath(const QVector<QPointF> &points)
{
    const int last = points.size() - 1;
    QPainterPath path(points[0]);
    for (int i = 1; i < last; ++i)
        path.quadTo(points[i - 1], (points[i - 1] + points[i]) / 2);
    path.quadTo(points[last - 1], points[last]);
    return path;
}

} // namespace

// Input that is turned down leaves the image null, and callers test for that.
StrokePicture::StrokePicture(const QVector<QPointF> &points, int strokeWidth)
{
    if (points.size() < 2 || !std::all_of(points.begin(), points.end(), UBGeometryUtils::isBoardPoint))
        return;
    const QRectF bounds = QPolygonF(points).boundingRect();
    const QSize size(int(bounds.width()) + 2 * margin, int(bounds.height()) + 2 * margin);
    // Multiplied as double, because the product of two large ints could overflow.
    if (double(size.width()) * size.height() > mostPixels || isScribble(points, bounds.size()))
        return;

    QPainterPath path = smoothPath(points);
    const int length = int(path.length());
    // Ends that are 50 apart on a way of 1000 count as closed, 70 apart do not. The test of the
    // length keeps the division away from 0.
    isClosed = length > 1 && QLineF(points.first(), points.last()).length() / length <= closedGap;
    if (isClosed)
        path.quadTo(points.last(), points.first());

    QPainterPathStroker stroker;
    stroker.setWidth(strokeWidth);
    stroker.setCapStyle(Qt::RoundCap);
    stroker.setJoinStyle(Qt::RoundJoin);
    QPainterPath outline = stroker.createStroke(path);
    // The outline overlaps itself where the stroke crosses or turns sharply. With the odd-even
    // rule those places would become black holes.
    outline.setFillRule(Qt::WindingFill);

    image = QImage(size, QImage::Format_RGB888);
    if (image.isNull())
        return;
    // A new QImage holds arbitrary pixels until it is filled.
    image.fill(Qt::black);
    QPainter painter(&image);
    // A stroke whose left edge is at 120 is drawn from pixel 50 on, and the offset becomes 70.
    // Offset plus pixel gives the scene position again, to within the fraction that int cuts off.
    painter.translate(margin - bounds.left(), margin - bounds.top());
    painter.fillPath(outline, Qt::white);
    offset = QPoint(int(bounds.left()) - margin, int(bounds.top()) - margin);
}

void showStroke(FormSensing::FormSense &recogniser, const std::function<QVector<QPointF>()> &points)
{
    // Those that the recogniser has not released. A copy of a page would take as long as its drawing.
    const auto pictures = std::make_shared<std::map<uint8_t *, QImage>>();
    const auto provide = [points, pictures](uint32_t strokeWidth, uint32_t &height, uint32_t &width, uint8_t *&bits,
                                            uint32_t &bytesPerLine, int32_t &left, int32_t &top, bool &closed) {
        // The points are fetched anew at each request, so the picture shows the stroke as it is
        // then.
        StrokePicture picture(points(), int(strokeWidth));
        if (picture.image.isNull())
            return false;
        height = uint32_t(picture.image.height());
        width = uint32_t(picture.image.width());
        bytesPerLine = uint32_t(picture.image.bytesPerLine());
        left = picture.offset.x();
        top = picture.offset.y();
        closed = picture.isClosed;
        // Moving a QImage doesn't move its pixels, so this address stays valid in the map until
        // release erases the entry.
        bits = picture.image.bits();
        pictures->emplace(bits, std::move(picture.image));
        return true;
    };
    const auto release = [pictures](uint8_t *&bits) {
        pictures->erase(bits);
        bits = nullptr;
    };
    // The recogniser's log messages are dropped.
    recogniser.setProvider(std::make_shared<FormSensing::ImageProvider::element_type>(provide),
                           std::make_shared<FormSensing::ImageRelease::element_type>(release),
                           std::make_shared<FormSensing::Log::element_type>([](const std::string &) {}));
}
