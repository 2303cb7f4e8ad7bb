/*
 * Checks how a history of mouse positions becomes the list of points since a known reference, and
 * how a view's zoom becomes a scene scale. The first part works on plain values from a table and
 * calls a static function, so it needs no view. The second reads the scale from a real view after
 * init().
 */
#include "boardtest.h"
#include "input/mousemovepointshelper.h"

#include <QGraphicsView>

class TestMouseMovePointsHelper : public QObject
{
    Q_OBJECT

private slots:
    void historyIsWalkedBackToTheReference_data()
    {
        QTest::addColumn<QPoint>("reference");
        QTest::addColumn<QPoint>("current");
        QTest::addColumn<QVector<QPoint>>("newestFirst");
        QTest::addColumn<QList<QPoint>>("points");

        const QVector<QPoint> recorded{{5, 5}, {4, 4}, {3, 3}, {2, 2}};
        QTest::newRow("since the reference, oldest first")
            << QPoint(2, 2) << QPoint(5, 5) << recorded << QList<QPoint>{{3, 3}, {4, 4}, {5, 5}};
        QTest::newRow("not moved") << QPoint(5, 5) << QPoint(5, 5) << recorded << QList<QPoint>{{5, 5}};
        // (1, 1) isn't among the recorded points, so only the current position comes back, not a
        // path with an unknown start.
        QTest::newRow("reference too old") << QPoint(1, 1) << QPoint(5, 5) << recorded << QList<QPoint>{{5, 5}};
        QTest::newRow("nothing recorded") << QPoint(1, 1) << QPoint(5, 5) << QVector<QPoint>() << QList<QPoint>{{5, 5}};
        // Negative x values are recorded as unsigned 16-bit numbers: 65531 - 65536 is -5, and the
        // reference -7 is found at 65529.
        QTest::newRow("screen left of the main one")
            << QPoint(-7, 3) << QPoint(-5, 3) << QVector<QPoint>{{65531, 3}, {65530, 3}, {65529, 3}}
            << QList<QPoint>{{-6, 3}, {-5, 3}};
    }

    void historyIsWalkedBackToTheReference()
    {
        QFETCH(QPoint, reference);
        QFETCH(QPoint, current);
        QFETCH(QVector<QPoint>, newestFirst);
        QFETCH(QList<QPoint>, points);
        QCOMPARE(MouseMovePointsHelper::pointsSince(reference, current, newestFirst), points);
    }

    void sceneScaleFollowsTheZoom()
    {
        QGraphicsScene scene(0, 0, 500, 500);
        QGraphicsView view(&scene);
        MouseMovePointsHelper helper;
        helper.init(&view);
        QCOMPARE(helper.sceneScale(), QPointF(1, 1));
        view.scale(2, 4);
        helper.init(&view);
        // Each axis has its own reciprocal: 1/2 and 1/4.
        QCOMPARE(helper.sceneScale(), QPointF(0.5, 0.25));
    }
};

QTEST_MAIN(TestMouseMovePointsHelper)
#include "tst_mousemovepointshelper.moc"
