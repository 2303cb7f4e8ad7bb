#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QtTest>

/** Steps of several boards over one channel that delivers late. */
class SnapshotTest : public QObject
{
    Q_OBJECT

private slots:
    void strokeGrowsOnTheOtherBoard()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);

        Board::CommandDraw *stroke = a.press({100, 100});
        a.move(stroke, {{150, 120}, {200, 160}});
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
        channel.deliverAll();
        QCOMPARE(b.scene()->getShapeCountZelx(), 1);
        const double width = b.scene()->getAllShapes().first()->getSceneRect().width();
        QVERIFY(width > 90);
        a.move(stroke, {{300, 200}});
        channel.deliverAll();
        QVERIFY(b.scene()->getAllShapes().first()->getSceneRect().width() > width);
        a.release(stroke);
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
    }
};

QTEST_MAIN(SnapshotTest)
#include "tst_snapshot.moc"
