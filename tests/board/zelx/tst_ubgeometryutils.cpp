/*
 * Checks the geometry helpers for strokes with numbers that can be worked out by hand. Outlines
 * are probed with points just inside and just outside the expected edge, since the path itself may
 * be built in many ways. Angles and curve points are compared directly.
 */
#include "zelx/ubgeometryutils.h"

#include <QtTest>

using WidthPoint = UBGeometryUtils::WidthPoint;

class TestGeometryUtils : public QObject
{
    Q_OBJECT

private slots:
    void outlineOfAStroke()
    {
        QVERIFY(UBGeometryUtils::curveToOutlinePath({}).isEmpty());

        const QRectF dot = UBGeometryUtils::curveToOutlinePath({WidthPoint(QPointF(5, 5), 4)}).boundingRect();
        QVERIFY(qAbs(dot.width() - 4) < 0.05 && qAbs(dot.height() - 4) < 0.05);
        QVERIFY(QLineF(dot.center(), QPointF(5, 5)).length() < 0.05);

        // Widths are diameters and the ends are round: radius 1 at x = 0 and 3 at x = 10, so the
        // outline spans x from -1 to 13. The probes lie close to either side of that edge.
        const QPainterPath tapered =
            UBGeometryUtils::curveToOutlinePath({WidthPoint(QPointF(0, 0), 2), WidthPoint(QPointF(10, 0), 6)});
        for (const QPointF &inside : {QPointF(-0.9, 0), QPointF(0, 0.9), QPointF(10, -2.9), QPointF(12.9, 0)})
            QVERIFY2(tapered.contains(inside), qPrintable(QString::number(inside.x())));
        for (const QPointF &outside : {QPointF(-1.1, 0), QPointF(0, 1.2), QPointF(10, -3.1), QPointF(13.1, 0)})
            QVERIFY2(!tapered.contains(outside), qPrintable(QString::number(outside.x())));
    }

    void angles()
    {
        const QPointF origin(0, 0);
        // A little more than the true angle: the thresholds of its callers count on it.
        QVERIFY(qAbs(UBGeometryUtils::angleAtVertex(QPointF(1, 0), origin, QPointF(0, 1)) - 90.000076) < 1e-6);
        // A straight line gives a little over 180, whereas a vertex that coincides with a
        // neighbour gives plain 180.
        QVERIFY(UBGeometryUtils::angleAtVertex(QPointF(-1, 0), origin, QPointF(3, 0)) > 180);
        QCOMPARE(UBGeometryUtils::angleAtVertex(origin, origin, QPointF(0, 1)), 180.0);
    }

    void curvePoints()
    {
        const QPointF start(0, 0), control(50, 80), end(100, 0);
        QVERIFY(UBGeometryUtils::quadraticCurvePoints(start, control, end, 1).isEmpty());
        const QVector<QPointF> points = UBGeometryUtils::quadraticCurvePoints(start, control, end, 2);
        QCOMPARE(points.size(), 3);
        QCOMPARE(points.first(), start);
        QCOMPARE(points.last(), end);
        // Halfway the weights are 1/4, 1/2 and 1/4: x = 25 + 25 = 50 and y = 80 / 2 = 40.
        QVERIFY(QLineF(points[1], QPointF(50, 40)).length() < 0.1);
    }
};

QTEST_GUILESS_MAIN(TestGeometryUtils)

#include "tst_ubgeometryutils.moc"
