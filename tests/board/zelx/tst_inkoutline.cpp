/*
 * Compares the polygon that inkOutline() lays around a stroke with the way of a round pen, and the
 * result of fillCrowded() with what QPainter fills. inkOf() turns points into curve pieces,
 * outlineOf() turns these into a polygon, and drawWay() paints the same pieces step by step as an
 * independent measure. Both comparisons paint into transparent images under one transform and then
 * go through the alpha of the pixels. One more test only limits how many corners an extreme stroke
 * may get.
 */
#include "zelx/crowdedfill.h"
#include "zelx/curvegenerator.h"
#include "zelx/inkoutline.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxpressurelinestroke.h"

#include <QImage>
#include <QPainter>
#include <QtTest>

#include <cmath>
#include <functional>

using Points = QVector<QPointF>;

namespace {

// The pieces of line() come first and those of tail() after them, so the list follows the pen from
// start to end. The dirty rectangle is required by addPoints() but not used here.
QVector<InkPiece> inkOf(const Points &points, int width)
{
    BezierCurveMPGenerator curve;
    QRectF dirty;
    curve.addPoints(points, dirty);
    return curve.line(width) + curve.tail(width);
}

// The second argument of inkOutline() shrinks as the scale grows, so it stays a tenth of a pixel
// on the image: 0.1 at scale 1 and 0.05 at scale 2.
QPolygonF outlineOf(const QVector<InkPiece> &ink, double scale)
{
    QPolygonF outline;
    for (const QVector2D &corner : inkOutline(ink, 0.1 / scale))
        outline.append(corner.toPointF());
    return outline;
}

// Qt leaves the pixels of a new image uninitialised, so it has to be filled before alpha values
// can be compared.
QImage emptyImage(QSize size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

/** Follows the pieces in small steps with a round pen that is wider by so much. */
void drawWay(QPainter &painter, const QVector<InkPiece> &ink, double wider)
{
    const int steps = 10;
    for (const InkPiece &piece : ink) {
        const auto &[start, control, end] = piece.way;
        const QVector<QPointF> way = UBGeometryUtils::quadraticCurvePoints(start, control, end, steps);
        for (int i = 0; i < steps; ++i) {
            // The width is taken at the middle of a step. For a piece from 4 to 6 that is drawn 2
            // narrower, the first step has done = 0.05 and a width of 4.1 - 2 = 2.1.
            const double done = (i + 0.5) / steps;
            const double width = (1 - done) * piece.startWidth + done * piece.endWidth + wider;
            // Qt draws a pen of width 0 as a line one pixel wide, which would claim ink where the
            // narrowed way has none.
            if (width <= 0)
                continue;
            // Round caps close the gaps between steps, where direction and width change.
            painter.setPen(QPen(Qt::black, width, Qt::SolidLine, Qt::RoundCap));
            painter.drawLine(way.at(i), way.at(i + 1));
        }
    }
}

// Gives the same points on each run, within x 20 to 380 and y 30 to 270. A shorter scribble is the
// beginning of a longer one.
Points scribble(int count)
{
    Points points;
    for (int i = 0; i < count; ++i)
        points.append(
            QPointF(200 + 150 * std::cos(i * 0.5) + 30 * std::sin(i * 0.013), 150 + 120 * std::sin(i * 0.47)));
    return points;
}

/** They lie over each other. */
QVector<QPolygonF> pressurePieces(const Points &points)
{
    // Starts with 4, and the later values swing between 1 and 7. The list needs at least one
    // point.
    ZelXPressureLineStroke stroke({points.first(), 4});
    for (int i = 1; i < points.size(); ++i)
        stroke.addPoint({points.at(i), 4 + 3 * std::sin(i * 0.1)});
    return stroke.finishStroke().toVector();
}

} // namespace

/** The area of finished strokes and how it is filled. */
class TestInkOutline : public QObject
{
    Q_OBJECT

private slots:
    void coversTheWayOfThePen_data();
    void coversTheWayOfThePen();
    void aLineFromFarAwayStaysSmall();
    void crowdedAreasLookTheSame_data();
    void crowdedAreasLookTheSame();
};

void TestInkOutline::coversTheWayOfThePen_data()
{
    QTest::addColumn<Points>("points");
    Points loops, zigzag, hook, tremor, spiral;
    for (int i = 0; i < 40; ++i) {
        loops.append(QPointF(100 + 4 * i + 14 * std::cos(i * 0.8), 100 + 14 * std::sin(i * 0.8)));
        // The remainder is taken before the product, so y changes between 100 and 130.
        zigzag.append(QPointF(100 + 5 * i, 100 + i % 2 * 30));
        // Goes forward by 0.8 a point with jumps on top: x is 102.8, 105.6 and then 103.4 for i =
        // 1, 2 and 3, so the pen often turns back.
        tremor.append(QPointF(100 + i * 0.8 + i * 7 % 5, 100 + i * 11 % 7 * 0.6));
        // A turn takes about 10.5 points and the radius grows by 1 with each, so the rings are
        // about 10.5 apart: a pen of 4 leaves gaps between them, one of 12 closes them.
        spiral.append(QPointF(150 + i * std::cos(i * 0.6), 150 + i * std::sin(i * 0.6)));
    }
    for (int i = 0; i < 12; ++i)
        hook.append(QPointF(100 + 60 * std::sin(i * 0.5), 100 + i));
    QTest::newRow("loops") << loops;
    QTest::newRow("zigzag") << zigzag;
    QTest::newRow("there and back") << Points{{100, 100}, {200, 100}, {101, 100}, {200, 101}, {150, 100}, {150, 100.5}};
    QTest::newRow("hook") << hook;
    QTest::newRow("tremor") << tremor;
    QTest::newRow("spiral") << spiral;
    // Narrower than the pen is wide.
    QTest::newRow("short tail") << Points{{100, 100}, {101, 100}, {102, 100}, {103, 100}, {104, 100},
                                          {105, 101}, {106, 102}, {107, 103}, {110, 104}};
    QTest::newRow("dot") << Points{{100, 100}};
    QTest::newRow("two points") << Points{{100, 100}, {120, 110}};
    // The dot of an i, as a mouse or a trembling finger makes it.
    QTest::newRow("a step and exactly back") << Points{{100, 100}, {101, 100}, {100, 100}};
    QTest::newRow("steps to and fro") << Points{{100, 100}, {100, 101}, {100, 100}, {100, 101}, {100, 100}};
    QTest::newRow("a ring onto its start") << Points{{100, 100}, {101, 100}, {101, 101}, {100, 101}, {100, 100}};
}

void TestInkOutline::coversTheWayOfThePen()
{
    QFETCH(Points, points);
    for (int width : {1, 4, 12, 72}) {
        const QVector<InkPiece> ink = inkOf(points, width);
        // The margin leaves room in the image for ink outside the stroke, which could not be found
        // otherwise.
        const QRectF place = inkRect(ink).adjusted(-4, -4, 4, 4);
        for (double scale : {0.4, 1.0, 2.3}) {
            const QPolygonF outline = outlineOf(ink, scale);
            // The outline may leave the rectangle of the ink by a fifth of a pixel at most.
            const double soft = 0.2 / scale;
            QVERIFY(inkRect(ink).adjusted(-soft, -soft, soft, soft).contains(outline.boundingRect()));
            // All three images go through the same transform, so one pixel position means the same
            // place in each. The extra pixel makes up for rounding the size.
            const auto painted = [&](const std::function<void(QPainter &)> &paint) {
                QImage image = emptyImage((place.size() * scale).toSize() + QSize(1, 1));
                QPainter painter(&image);
                painter.setRenderHint(QPainter::Antialiasing);
                painter.scale(scale, scale);
                painter.translate(-place.topLeft());
                paint(painter);
                return image;
            };
            // Winding fill keeps areas filled where the stroke crosses itself. The odd-even rule
            // would leave holes there.
            const QImage filled = painted([&](QPainter &painter) {
                painter.setPen(Qt::NoPen);
                painter.setBrush(Qt::black);
                painter.drawPolygon(outline, Qt::WindingFill);
            });
            // Two pixels narrower means one on each side. At scale 0.4 this is 5 units, so a piece
            // 4 wide has no inside to check.
            const QImage inside = painted([&](QPainter &painter) { drawWay(painter, ink, -2 / scale); });
            const QImage around = painted([&](QPainter &painter) { drawWay(painter, ink, 2 / scale); });
            for (int y = 0; y < filled.height(); ++y) {
                const auto row = [y](const QImage &image) {
                    return reinterpret_cast<const QRgb *>(image.constScanLine(y));
                };
                const QRgb *drawn = row(filled), *covered = row(inside), *near = row(around);
                for (int x = 0; x < filled.width(); ++x) {
                    // Only clear cases count: a pixel that the narrow way covers fully must have
                    // at least 230 of 255, and one that the wide way does not touch at most 25.
                    // Pixels between the two ways are not judged.
                    const bool isHole = qAlpha(covered[x]) == 255 && qAlpha(drawn[x]) < 230;
                    const bool isBeside = qAlpha(near[x]) == 0 && qAlpha(drawn[x]) > 25;
                    if (!isHole && !isBeside)
                        continue;
                    QFAIL(qPrintable(QString("width %1, scale %2: %3 at %4, %5")
                                         .arg(width)
                                         .arg(scale)
                                         .arg(isHole ? "hole" : "ink beside")
                                         .arg(x)
                                         .arg(y)));
                }
            }
        }
    }
}

/** Records may hold any points that a board could have, and thousands of them. */
void TestInkOutline::aLineFromFarAwayStaysSmall()
{
    Points points;
    // The coordinates reach 20 million to each side and jump wildly: the point for i = 1 is at
    // 19180000, 15710000. The products stay below 2^31, so the int arithmetic does not overflow.
    for (int i = 0; i < 65535; ++i)
        points.append(QPointF(i * 7919 % 4001 - 2000, i * 3571 % 4001 - 2000) * 1e4);
    // The pen is huge and the permitted error tiny, which asks for very many corners on each
    // curve. The limit allows about 45 for each point.
    const int corners = inkOutline(inkOf(points, 200000), 0.01).size();
    QVERIFY2(corners < 3000000, qPrintable(QString::number(corners)));
}

void TestInkOutline::crowdedAreasLookTheSame_data()
{
    QTest::addColumn<QColor>("colour");
    QTest::addColumn<double>("density");
    QTest::addColumn<bool>("inPieces");
    QTest::newRow("black") << QColor(Qt::black) << 1.0 << false;
    // Shows pixels that are painted twice, which opaque black would hide: alpha 90 laid over
    // itself gives about 148.
    QTest::newRow("see-through") << QColor(200, 30, 0, 90) << 1.0 << false;
    QTest::newRow("scaled screen") << QColor(Qt::black) << 1.5 << false;
    QTest::newRow("twice as dense") << QColor(Qt::black) << 2.0 << false;
    QTest::newRow("by pressure") << QColor(Qt::black) << 1.0 << true;
    QTest::newRow("by pressure, scaled screen") << QColor(Qt::black) << 1.5 << true;
}

void TestInkOutline::crowdedAreasLookTheSame()
{
    QFETCH(QColor, colour);
    QFETCH(double, density);
    QFETCH(bool, inPieces);
    // The short scribble must not count as crowded and the long one must. Both sides are checked,
    // so the comparison below is sure to use areas that isCrowded() accepts.
    QVERIFY(!isCrowded({outlineOf(inkOf(scribble(100), 4), 1)}));
    const QVector<QPolygonF> areas =
        inPieces ? pressurePieces(scribble(1000)) : QVector<QPolygonF>{outlineOf(inkOf(scribble(1000), 4), density)};
    QVERIFY(isCrowded(areas));

    const QRect whole(0, 0, 400, 300);
    const auto painted = [&](const std::function<void(QPainter &)> &paint) {
        QImage image = emptyImage(whole.size() * density);
        // With this ratio the painter keeps working in units of 400 by 300, while the image has
        // density times as many pixels each way.
        image.setDevicePixelRatio(density);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(20, 10);
        // A slight turn keeps edges off the pixel grid and makes fillCrowded() follow a transform
        // that is more than a shift.
        painter.rotate(3);
        painter.setPen(Qt::NoPen);
        painter.setBrush(colour);
        paint(painter);
        return image;
    };
    const QRectF everything(-100, -100, 600, 600);
    const QImage expected = painted([&](QPainter &painter) {
        for (const QPolygonF &area : areas)
            painter.drawPolygon(area, Qt::WindingFill);
    });
    const QImage filled = painted([&](QPainter &painter) { fillCrowded(painter, areas, everything); });
    int different = 0;
    for (int y = 0; y < filled.height(); ++y) {
        for (int x = 0; x < filled.width(); ++x) {
            const int difference = qAbs(qAlpha(expected.pixel(x, y)) - qAlpha(filled.pixel(x, y)));
            // No pixel may differ by more than 13, and at most 8 pixels by more than 8. A
            // difference of 10 passes here but is counted.
            QVERIFY2(difference <= 13, qPrintable(QString("%1 at %2, %3").arg(difference).arg(x).arg(y)));
            different += difference > 8;
        }
    }
    QVERIFY(different <= 8);

    // A repaint of some places changes nothing.
    const QImage inParts = painted([&](QPainter &painter) {
        for (int x = 0; x < whole.width(); x += 37) {
            for (int y = 0; y < whole.height(); y += 50) {
                // A clip is set in the current coordinates, so the transform is put aside first.
                // Otherwise the tiles would be turned too, and would overlap or leave gaps on the
                // image.
                const QTransform world = painter.worldTransform();
                painter.setWorldTransform(QTransform());
                painter.setClipRect(x, y, 37, 50);
                painter.setWorldTransform(world);
                // The tile is mapped back into the coordinates of the areas. mapRect() gives the
                // bounding rectangle of the turned tile, so it covers the whole tile.
                fillCrowded(painter, areas, world.inverted().mapRect(QRectF(x, y, 37, 50)));
            }
        }
    });
    // No tolerance here: the tiles must give the very same pixels as one fill, or seams would show
    // after partial repaints.
    QCOMPARE(inParts, filled);
}

QTEST_MAIN(TestInkOutline)
#include "tst_inkoutline.moc"
