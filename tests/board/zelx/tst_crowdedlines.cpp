/*
 * Paints the same polylines with QPainter and with drawCrowded, and checks which lines count as
 * crowded. The picture test takes corners, pen, brush and screen density from a data table, paints
 * both ways under one transform and compares pixel by pixel with a small tolerance. Crowding is
 * tested for bare polygons, then together with a painter's pen and brush. The last test checks
 * that the hit tests of a star, unfilled and filled, agree with its shape.
 */
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelx/crowdedfill.h"
#include "zelx/zelxpolyline.h"

#include <QImage>
#include <QPainter>

#include <cmath>
#include <functional>

/** Long lines with corners, which the painter would take seconds for. */
class TestCrowdedLines : public QObject
{
    Q_OBJECT

private slots:
    void lookTheSame_data();
    void lookTheSame();
    void onlyWhatTakesLongIsCrowded();
    void pressHitsWhatTheShapeCovers();

private:
    // The factors are 359 modulo 360 and 191 modulo 260, so x mostly goes back by one while y
    // jumps: (20, 20), (379, 211), (378, 142). Corners stay within 20 to 379 and 20 to 279, and
    // none repeats among the first 4680.
    static QPolygonF zigzag(int corners)
    {
        QPolygonF way;
        for (int i = 0; i < corners; ++i)
            way.append(QPointF(20 + i * 7919 % 360, 20 + i * 3571 % 260));
        return way;
    }
};

void TestCrowdedLines::lookTheSame_data()
{
    QTest::addColumn<QPolygonF>("way");
    QTest::addColumn<QPen>("pen");
    QTest::addColumn<QBrush>("brush");
    QTest::addColumn<double>("density");
    const QColor glass(200, 30, 0, 90);
    const QPen pen(Qt::black, 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    QPen dashes(glass, 4, Qt::SolidLine, Qt::SquareCap, Qt::RoundJoin);
    // Qt counts dashes in pen widths, so these are 9 long with gaps of 12, and the square caps add
    // 2 at either end.
    dashes.setDashPattern({2.25, 3});
    const QPen glassPen(glass, 12, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    const QBrush fill(QColor(0, 90, 200, 90));
    // The second edge runs back half a unit below the first, and the repeated corner makes an edge
    // without length.
    const QPolygonF thereAndBack(QVector<QPointF>{{50, 50}, {300, 50}, {60, 50.5}, {60, 50.5}, {200, 200}});
    const QPolygonF farAway(QVector<QPointF>{{50, 50}, {1.5e7, 300}, {100, 250}, {300, -1.5e7}, {310, 200}});
    QPolygonF circle;
    // Two degrees a corner, so 200 corners go once round and 38 degrees further. An edge is about
    // 4.2 long, and a dash of 9 has to carry on over several.
    for (int i = 0; i < 200; ++i)
        circle.append(QPointF(200 + 120 * std::cos(i * M_PI / 90), 150 + 120 * std::sin(i * M_PI / 90)));

    QTest::newRow("few corners") << zigzag(6) << pen << QBrush() << 1.0;
    QTest::newRow("wide and see-through") << zigzag(6) << glassPen << QBrush() << 1.0;
    QTest::newRow("closed") << zigzag(6) << glassPen << fill << 1.0;
    QTest::newRow("dashes go on over corners") << zigzag(30) << dashes << QBrush() << 1.0;
    QTest::newRow("dashes along a bend") << circle << dashes << QBrush() << 1.0;
    QTest::newRow("there and back") << thereAndBack << pen << QBrush() << 1.0;
    QTest::newRow("dashes there and back") << thereAndBack << dashes << QBrush() << 1.0;
    QTest::newRow("from far away") << farAway << pen << QBrush() << 1.0;
    QTest::newRow("many corners") << zigzag(300) << glassPen << QBrush() << 1.0;
    QTest::newRow("many corners, closed") << zigzag(300) << pen << fill << 1.0;
    QTest::newRow("scaled screen") << zigzag(30) << dashes << fill << 1.5;
}

void TestCrowdedLines::lookTheSame()
{
    QFETCH(QPolygonF, way);
    QFETCH(QPen, pen);
    QFETCH(QBrush, brush);
    QFETCH(double, density);
    const QSize size(400, 300);
    const auto painted = [&](const std::function<void(QPainter &)> &paint) {
        QImage image(size * density, QImage::Format_ARGB32_Premultiplied);
        image.setDevicePixelRatio(density);
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(20, 10);
        // Turned by 3 degrees, even the level edges of the data cross pixel rows.
        painter.rotate(3);
        painter.setPen(pen);
        painter.setBrush(brush);
        paint(painter);
        return image;
    };
    const bool isClosed = brush.style() != Qt::NoBrush;
    const QImage expected = painted([&](QPainter &painter) {
        if (isClosed)
            painter.drawPolygon(way);
        else
            painter.drawPolyline(way);
    });
    // drawPolygon closes the shape by itself, while drawCrowded gets the first corner again at the
    // end. This has to come after the expected picture, whose painting reads the same polygon.
    if (isClosed)
        way.append(way.first());
    const QImage drawn = painted([&](QPainter &painter) { drawCrowded(painter, way, {-100, -100, 600, 600}); });
    int different = 0;
    for (int y = 0; y < drawn.height(); ++y) {
        for (int x = 0; x < drawn.width(); ++x) {
            const QColor a = expected.pixelColor(x, y), b = drawn.pixelColor(x, y);
            const int difference =
                std::max({qAbs(a.red() - b.red()), qAbs(a.green() - b.green()), qAbs(a.blue() - b.blue())});
            // Soft edges may differ a little: no channel by more than 50, and at most 30 pixels by
            // more than 10.
            QVERIFY2(difference <= 50, qPrintable(QString("%1 at %2, %3").arg(difference).arg(x).arg(y)));
            different += difference > 10;
        }
    }
    QVERIFY2(different <= 30, qPrintable(QString::number(different)));
}

void TestCrowdedLines::onlyWhatTakesLongIsCrowded()
{
    QVERIFY(!isCrowded({zigzag(40)}));
    QVERIFY(isCrowded({zigzag(1000)}));
    // Filled from side to side, as children colour something in.
    QPolygonF colouredIn;
    // The heights swing between 100 and 500 in about three waves, and neighbouring corners differ
    // by at most 4, so the long strokes lie close together.
    for (int i = 0; i < 1000; ++i)
        colouredIn.append(QPointF(i % 2 * 1000, 300 + 200 * std::sin(i * 0.02)));
    QVERIFY(isCrowded({colouredIn}));
    // Also along one row, which no edge crosses.
    for (QPointF &corner : colouredIn)
        corner.setY(300);
    QVERIFY(isCrowded({colouredIn}));
    // The lines of a table have a row each.
    QPolygonF table;
    for (int i = 0; i < 20; ++i)
        table << QPointF(0, 20 * i) << QPointF(1000, 20 * i) << QPointF(0, 20 * i);
    QVERIFY(!isCrowded({table}));
    // One corner that nobody sees makes nothing quicker.
    QVERIFY(isCrowded({zigzag(1000) << QPointF(0, 1.5e7)}));

    // Thin lines are quick, but not what they surround.
    QImage image(400, 300, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setPen(QPen(Qt::black, 1));
    // A new painter has no brush, so here the pen alone decides.
    QVERIFY(!isCrowdedFor(painter, zigzag(1000)));
    painter.setBrush(Qt::red);
    QVERIFY(isCrowdedFor(painter, zigzag(1000)));
}

void TestCrowdedLines::pressHitsWhatTheShapeCovers()
{
    const TestBoard board;
    for (bool isFilled : {false, true}) {
        ZelXPolyline star(board.scene());
        star.setFillColor(isFilled ? ZelXColor(Qt::red) : ZelXColor(Qt::transparent));
        star.drawPt({300, 100}, false, true);
        // Steps of 144 degrees give a star with crossing edges around (300, 200); its first corner
        // is the one from drawPt.
        for (int i = 1; i < 5; ++i)
            star.drawingPt(QPointF(300 + 100 * std::sin(i * 0.8 * M_PI), 200 - 100 * std::cos(i * 0.8 * M_PI)));
        star.drawEnd();
        const QPainterPath shape = star.shape();
        const auto band = [](QPointF place) {
            QPainterPath path;
            path.addRect(QRectF(place, QSizeF(3, 3)));
            return path;
        };
        int hits = 0;
        for (int x = -120; x < 120; x += 7) {
            for (int y = -120; y < 120; y += 7) {
                const QPointF place(x + 0.3, y + 0.4);
                QCOMPARE(star.contains(place), shape.contains(place));
                QCOMPARE(star.collidesWithPath(band(place), Qt::IntersectsItemShape), shape.intersects(band(place)));
                hits += star.contains(place);
            }
        }
        // Without this, a star that lies off the grid would pass, as both sides would answer false
        // everywhere.
        QVERIFY(hits > 50);
    }
}

QTEST_MAIN(TestCrowdedLines)
#include "tst_crowdedlines.moc"
