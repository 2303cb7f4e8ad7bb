/*
 * Measures the outlines built for a stroke's tail and for a run of points with widths, on shapes
 * simple enough to work out by hand. Data rows build the tails, and the test cuts narrow columns
 * out of them to read their thickness. Sampling and the update rectangle are compared with exact
 * values.
 */
#include "zelx/stroketip.h"

#include <QtTest>

using Points = QVector<QPointF>;
Q_DECLARE_METATYPE(QPainterPath)

static double heightAt(const QPainterPath &path, double x)
{
    // The column is half a unit wide and spans y from -100 to 100; a path reaching beyond that
    // would be measured too short.
    QPainterPath column;
    column.addRect(x, -100, 0.5, 200);
    return path.intersected(column).boundingRect().height();
}

class StrokeTipTest : public QObject
{
    Q_OBJECT

private slots:
    void theTailGetsThinner_data()
    {
        QTest::addColumn<QPainterPath>("tip");
        const Points several = {{20, 0}, {40, 0}, {60, 0}, {80, 0}};
        QTest::newRow("curve, one point") << makeBezierTipPath({0, 0}, {{50, 0}}, {100, 0}, 20, 0.5);
        QTest::newRow("curve, several") << makeBezierTipPath({0, 0}, several, {100, 0}, 20, 0.5);
        QTest::newRow("line, one point") << makeLineTipPath({0, 0}, {{50, 0}}, {100, 0}, 20, 0.5);
        QTest::newRow("line, several") << makeLineTipPath({0, 0}, several, {100, 0}, 20, 0.5);
    }
    void theTailGetsThinner()
    {
        QFETCH(QPainterPath, tip);
        // Width falls evenly from 20 to 20 * 0.5 = 10, which makes 15 halfway.
        QVERIFY(qAbs(heightAt(tip, 1) - 20) < 0.5);
        QVERIFY(qAbs(heightAt(tip, 50) - 15) < 1.5);
        QVERIFY(qAbs(heightAt(tip, 99) - 10) < 0.5);
        // The end is round, so half the last width, 5, reaches past x = 100.
        QVERIFY(qAbs(tip.boundingRect().right() - 105) < 0.5);
    }

    void withoutLengthThereIsNoTail()
    {
        QVERIFY(makeBezierTipPath({5, 5}, {}, {9, 9}, 20, 0.5).isEmpty());
        QVERIFY(makeBezierTipPath({5, 5}, {{5, 5}}, {5, 5}, 20, 0.5).isEmpty());
        // A whole length of 0.06 counts as none.
        QVERIFY(makeLineTipPath({5, 5}, {{5.02, 5}, {5.04, 5}}, {5.06, 5}, 20, 0.5).isEmpty());
        // What would need thousands of samples is left out.
        QVERIFY(makeBezierTipPath({0, 0}, {{5000, 0}}, {1e7, 0}, 20, 0.5).isEmpty());
        // Just the long first leg is dropped; the last 20 units still get an outline, far from the
        // origin.
        QVERIFY(makeLineTipPath({0, 0}, {{1e7, 0}, {1e7, 10}}, {1e7, 20}, 20, 0.5).boundingRect().left() > 1e6);
    }

    void sharpTurnsLeaveNoHole()
    {
        QVector<QPair<QPointF, qreal>> run;
        for (int x = 0; x <= 40; x += 5)
            run.append({QPointF(x, 0), 10});
        for (int x = 38; x >= 0; x -= 5)
            run.append({QPointF(x, 4), 10});
        // The way back lies 4 from the way out at width 10, so both bands overlap; an overlap that
        // cancelled itself out would fail contains.
        const QPainterPath outline = makeWidthRunPath(run);
        for (const auto &point : run) {
            for (double beside : {-4.0, 0.0, 4.0})
                QVERIFY(outline.contains(point.first + QPointF(0, beside)));
        }
    }

    void samples()
    {
        QCOMPARE(sampleSegment({0, 0}, {9, 0}, 3), QVector<QPointF>({{0, 0}, {3, 0}, {6, 0}, {9, 0}}));
        QVERIFY(sampleSegment({0, 0}, {9, 0}, 1).isEmpty());
        // Steps are measured along both legs together: 12 units in 3 steps of 4.
        QCOMPARE(samplePolyline({0, 0}, {4, 0}, {4, 8}, 3), QVector<QPointF>({{0, 0}, {4, 0}, {4, 4}, {4, 8}}));
        QCOMPARE(samplePolyline({4, 0}, {4, 0}, {4, 0}, 2), QVector<QPointF>({{4, 0}, {4, 0}, {4, 0}}));
    }

    void updateRect()
    {
        QVERIFY(pointsUpdateRect({}).isNull());
        QCOMPARE(pointsUpdateRect({{3, 4}}), QRectF(3, 4, 1, 1));
        // The span grows by one unit: x from -2 to 3 gives 5 + 1 = 6.
        QCOMPARE(pointsUpdateRect({{3, 4}, {-2, 9}}), QRectF(-2, 4, 6, 6));
    }
};

QTEST_APPLESS_MAIN(StrokeTipTest)
#include "tst_stroketip.moc"
