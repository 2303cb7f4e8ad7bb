/*
 * Checks the stacking order of a scene's items by comparing pictures and hit results of boards
 * that should agree: two boards joined by a channel, a latecomer, a reopened document, and random
 * boards grown from one seed. TestBoard and TestChannel stage the shared drawing by hand, while
 * RandomBoard makes steps that can be repeated. What is on show is also compared with a full
 * repaint, so leftovers of earlier painting come to light.
 */
#include "randomboard.h"

#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <algorithm>
#include <climits>

/** The items' order, and that the way in which the scene keeps it changes nothing on show, nor what lies where. */
class ItemRunsTest : public QObject
{
    Q_OBJECT

private slots:
    /** Two people draw at the same moment, in the same place and layer. */
    void boardsAgreeOnWhatLiesOnTop()
    {
        TestBoard a(1, 7);
        TestBoard b(2, 8);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        for (TestBoard *board : {&a, &b}) {
            board->scene()->getPaintParam()->setLineWidth(30);
            board->scene()->getPaintParam()->setLineColor(board == &a ? Qt::red : Qt::blue);
        }
        // Both strokes of a round start before either board hears of the other's, and they cross:
        // for i = 0 red runs from (100, 100) to (400, 120) and blue from (400, 100) to (100, 120),
        // meeting at (250, 110). With wide pens in two colours, a different order on one board
        // shows in the picture.
        for (int i = 0; i < 6; ++i) {
            Board::CommandDraw *first = a.press(QPointF(100, 100 + 80 * i));
            Board::CommandDraw *second = b.press(QPointF(400, 100 + 80 * i));
            channel.deliver(i);
            a.move(first, {QPointF(400, 120 + 80 * i)});
            b.move(second, {QPointF(100, 120 + 80 * i)});
            a.release(first);
            b.release(second);
        }
        channel.deliverAll();
        QCOMPARE(a.grab(), b.grab());

        TestBoard late(3, 9);
        channel.join(late);
        QCOMPARE(late.grab(), a.grab());

        QByteArray document;
        a.scene()->getDataMgr()->getPainterContent(document);
        TestBoard opened(4, 9);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QVERIFY(isAlike(opened.grab(), a.grab()));
    }

    /** Where they were painted first while another stroke grew. */
    void movedStrokesLeaveNothing()
    {
        for (quint32 seed : {66, 75, 150}) {
            RandomBoard board(seed, 64);
            for (int i = 1; i <= 16; ++i) {
                board.step();
                if (i % 8 != 0)
                    continue;
                const QImage picture = board.shown();
                QVERIFY(isAlike(picture, board.paintedAnew()));
            }
        }
    }

    void runsChangeNothing_data() { addSeeds(); }
    void runsChangeNothing()
    {
        QFETCH(int, seed);
        // The seed is the same, so both boards must take the same steps, which the comparison in
        // the loop makes sure of; they differ in the second argument alone.
        RandomBoard runs(quint32(seed), 3);
        RandomBoard whole(quint32(seed), INT_MAX);
        QStringList steps;
        for (int i = 0; i < 40; ++i) {
            steps.append(runs.step());
            QCOMPARE(whole.step(), steps.last());
            // Several steps may come between two paints.
            if (i % 2 == 0)
                continue;
            const QImage picture = runs.shown();
            const QByteArray story = steps.join("; ").toUtf8();
            QVERIFY2(isAlike(picture, runs.paintedAnew()), story);
            QVERIFY2(isAlike(picture, whole.shown()), story);
            QCOMPARE(runs.hits(), whole.hits());
            const QRectF place(i * 25, i * 40, 200, 150);
            QList<ZelXShape *> near;
            for (ZelXShape *shape : runs.board().scene()->getAllShapes()) {
                if (shape->getSceneRect().intersects(place))
                    near.append(shape);
            }
            // getShapesIn must answer from bottom to top, so the expected list is sorted that way;
            // the order is compared along with the shapes.
            std::sort(near.begin(), near.end(), ZelXShape::isBelow);
            QCOMPARE(runs.board().scene()->getShapesIn(place), near);
        }
        const ZelGraphicsScene *scene = runs.board().scene();
        // Makes sure that the comparison had something to compare: with 60 shapes there must be
        // more than 10 runs.
        QVERIFY(scene->itemRuns().count() > scene->getShapeCountZelx() / 6);
    }
};

QTEST_MAIN(ItemRunsTest)
#include "tst_itemruns.moc"
