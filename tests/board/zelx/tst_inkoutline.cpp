#include "zelx/curvegenerator.h"
#include "zelx/inkoutline.h"

#include <QImage>
#include <QPainter>
#include <QtTest>

#include <cmath>
#include <functional>

using Points = QVector<QPointF>;

namespace {

QVector<InkPiece> inkOf(const Points &points, int width)
{
    BezierCurveMPGenerator curve;
    QRectF dirty;
    curve.addPoints(points, dirty);
    return curve.line(width) + curve.tail(width);
}

QPolygonF outlineOf(const QVector<InkPiece> &ink, double scale)
{
    QPolygonF outline;
    for (const QVector2D &corner : inkOutline(ink, 0.1 / scale))
        outline.append(corner.toPointF());
    return outline;
}

QImage emptyImage(QSize size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

/** Follows the pieces in small steps with a round pen that is wider by so much. */
void drawWay(QPainter &painter, const QVector<InkPiece> &ink, double wider)
{
    for (const InkPiece &piece : ink) {
        QPainterPath way(piece.way.start);
        way.quadTo(piece.way.control, piece.way.end);
        const int steps = 8;
        for (int i = 0; i < steps; ++i) {
            const double done = (i + 0.5) / steps;
            const double width = (1 - done) * piece.startWidth + done * piece.endWidth + wider;
            if (width <= 0)
                continue;
            painter.setPen(QPen(Qt::black, width, Qt::SolidLine, Qt::RoundCap));
            painter.drawLine(way.pointAtPercent(double(i) / steps), way.pointAtPercent((i + 1.0) / steps));
        }
    }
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
};

void TestInkOutline::coversTheWayOfThePen_data()
{
    QTest::addColumn<Points>("points");
    Points loops, zigzag, hook, tremor, spiral;
    for (int i = 0; i < 40; ++i) {
        loops.append(QPointF(100 + 4 * i + 14 * std::cos(i * 0.8), 100 + 14 * std::sin(i * 0.8)));
        zigzag.append(QPointF(100 + 5 * i, 100 + i % 2 * 30));
        tremor.append(QPointF(100 + i * 0.8 + i * 7 % 5, 100 + i * 11 % 7 * 0.6));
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
}

void TestInkOutline::coversTheWayOfThePen()
{
    QFETCH(Points, points);
    for (int width : {1, 4, 12, 36, 72}) {
        const QVector<InkPiece> ink = inkOf(points, width);
        const QRectF place = inkRect(ink).adjusted(-4, -4, 4, 4);
        for (double scale : {0.4, 1.0, 2.3}) {
            const QPolygonF outline = outlineOf(ink, scale);
            const double soft = 0.2 / scale;
            QVERIFY(inkRect(ink).adjusted(-soft, -soft, soft, soft).contains(outline.boundingRect()));
            const auto painted = [&](const std::function<void(QPainter &)> &paint) {
                QImage image = emptyImage((place.size() * scale).toSize() + QSize(1, 1));
                QPainter painter(&image);
                painter.setRenderHint(QPainter::Antialiasing);
                painter.scale(scale, scale);
                painter.translate(-place.topLeft());
                paint(painter);
                return image;
            };
            const QImage filled = painted([&](QPainter &painter) {
                painter.setPen(Qt::NoPen);
                painter.setBrush(Qt::black);
                painter.drawPolygon(outline, Qt::WindingFill);
            });
            const QImage inside = painted([&](QPainter &painter) { drawWay(painter, ink, -2 / scale); });
            const QImage around = painted([&](QPainter &painter) { drawWay(painter, ink, 2 / scale); });
            for (int y = 0; y < filled.height(); ++y) {
                const auto row = [y](const QImage &image) {
                    return reinterpret_cast<const QRgb *>(image.constScanLine(y));
                };
                for (int x = 0; x < filled.width(); ++x) {
                    const int alpha = qAlpha(row(filled)[x]);
                    const bool isHole = qAlpha(row(inside)[x]) == 255 && alpha < 230;
                    const bool isBeside = qAlpha(row(around)[x]) == 0 && alpha > 25;
                    QVERIFY2(!isHole && !isBeside, qPrintable(QString("width %1, scale %2: %3 at %4, %5")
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
    for (int i = 0; i < 65535; ++i)
        points.append(QPointF(i * 7919 % 4001 - 2000, i * 3571 % 4001 - 2000) * 1e4);
    const int corners = inkOutline(inkOf(points, 200000), 0.01).size();
    QVERIFY2(corners < 3000000, qPrintable(QString::number(corners)));
}

QTEST_MAIN(TestInkOutline)
#include "tst_inkoutline.moc"
