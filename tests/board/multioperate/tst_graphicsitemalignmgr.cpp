/*
 * Checks the guides to which a dragged rectangle snaps, against a box drawn on a test board.
 * checkAlign() gets a rectangle and answers with the edges or centres that match and the offsets
 * to add, while updateAlignIndicators() shows the matches as line items in the scene. Nothing
 * matches until the visible scene rectangle is set, so the tests set it first. The lines are read
 * back from the scene and not from the manager.
 */
#include "boardtest.h"
#include "multioperate/graphicsitemalignmgr.h"
#include "multioperate/qalignindicatoritem.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

/** Guides around one rectangle from (100, 100) to (300, 200), seen through the manager that a selection drives. */
class TestGraphicsItemAlignMgr : public QObject
{
    Q_OBJECT

    static ZelXShape *drawBox(TestBoard &board)
    {
        // Without a pen the edges are where they were drawn.
        ZelXShape *box = board.draw({{100, 100}, {300, 200}}, ShapeRectangle);
        box->setPenWidth(0);
        return box;
    }
    static QList<QAlignIndicatorItem *> indicators(const TestBoard &board)
    {
        // QGraphicsScene::items() lists hidden items too, so lines that are not on show are found
        // as well.
        QList<QAlignIndicatorItem *> found;
        for (QGraphicsItem *item : board.scene()->items()) {
            if (auto *indicator = dynamic_cast<QAlignIndicatorItem *>(item))
                found += indicator;
        }
        return found;
    }
    static QList<QLineF> lines(const TestBoard &board)
    {
        QList<QLineF> lines;
        for (const QAlignIndicatorItem *indicator : indicators(board)) {
            if (indicator->isVisible())
                lines += indicator->line();
        }
        return lines;
    }

private slots:
    void rectanglesSnapToTheNearestGuide_data()
    {
        QTest::addColumn<QRectF>("moving");
        QTest::addColumn<int>("excluded");
        QTest::addColumn<int>("vertical");
        QTest::addColumn<double>("yOffset");
        QTest::addColumn<int>("horizontal");
        QTest::addColumn<double>("xOffset");
        // The box offers y = 100, 150 and 200 and x = 100, 200 and 300. An offset is guide minus
        // place: a top at 102 gives 100 - 102 = -2, while 103 is too far away.
        const auto at = [](double x, double y, double width, double height) { return QRectF(x, y, width, height); };
        QTest::newRow("below the top") << at(500, 102, 30, 30) << 0 << 1 << -2.0 << 0 << 0.0;
        QTest::newRow("three units away") << at(500, 103, 30, 30) << 0 << 0 << 0.0 << 0 << 0.0;
        QTest::newRow("top at the other's bottom") << at(500, 199, 30, 30) << 0 << 1 << 1.0 << 0 << 0.0;
        // The centre, 101 + 51.5 = 152.5, goes to 150, although the top is just 1 away.
        QTest::newRow("centre before a nearer edge") << at(500, 101, 30, 103) << 0 << 2 << -2.5 << 0 << 0.0;
        // The centre at 149 is near its guide too, but the top is a mere 0.2 off and wins.
        QTest::newRow("on an edge already") << at(500, 100.2, 30, 97.6) << 0 << 1 << -0.2 << 0 << 0.0;
        QTest::newRow("between two edges") << at(500, 198.5, 30, 100) << 0 << 1 << 1.5 << 0 << 0.0;
        QTest::newRow("right edge") << at(268, 400, 30, 30) << 0 << 0 << 0.0 << 32 << 2.0;
        // 36 is 32 + 4, and 32 is what the row above reports for the right edge.
        QTest::newRow("right edge left out") << at(268, 400, 30, 30) << 36 << 0 << 0.0 << 0 << 0.0;
        QTest::newRow("both ways") << at(101, 198, 20, 20) << 0 << 1 << 2.0 << 8 << -1.0;
    }
    void rectanglesSnapToTheNearestGuide()
    {
        QFETCH(QRectF, moving);
        TestBoard board;
        drawBox(board);
        // Ink attracts nothing.
        board.draw({{400, 400}, {450, 430}, {500, 403}});
        GraphicsItemAlignMgr guides(board.scene());
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        GraphicsItemAlignMgr::AlignResult result;
        QFETCH(int, excluded);
        guides.checkAlign(moving, &result, quint32(excluded));
        // QTEST needs the type of the column, hence the casts to int. Doubles are compared with a
        // tolerance, which 100 - 100.2 needs to pass as -0.2.
        QTEST(int(result.verticalAlignment), "vertical");
        QTEST(result.yOffset, "yOffset");
        QTEST(int(result.horizontalAlignment), "horizontal");
        QTEST(result.xOffset, "xOffset");
    }

    void linesShowAlongWhatTheRectangleLies()
    {
        TestBoard board;
        drawBox(board);
        GraphicsItemAlignMgr guides(board.scene(), board.view()->getSceneCtl());
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        QVERIFY(lines(board).isEmpty());
        guides.updateAlignIndicators(QRectF(500, 100, 30, 30));
        // One line at the common height, from the left of the box to the right of the rectangle,
        // 500 + 30 = 530.
        QCOMPARE(lines(board), QList<QLineF>{QLineF(100, 100, 530, 100)});
        guides.updateAlignIndicators(QRectF(190, 400, 20, 30));
        // Centre on centre, 190 + 10 = 200. The list has one entry, so the line before is gone.
        QCOMPARE(lines(board), QList<QLineF>{QLineF(200, 100, 200, 430)});
        guides.hideAlignIndicators();
        QVERIFY(lines(board).isEmpty());
    }

    void whatIsDraggedAndWhatIsOutOfSightDoNotAttract()
    {
        TestBoard board;
        ZelXShape *item = drawBox(board);
        GraphicsItemAlignMgr guides(board.scene());
        const auto isAligned = [&guides] {
            GraphicsItemAlignMgr::AlignResult result;
            guides.checkAlign(QRectF(500, 100, 30, 30), &result, 0);
            return result.verticalAlignment != 0;
        };
        QVERIFY(!isAligned());
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        QVERIFY(isAligned());
        guides.setVisibleSceneRect(QRectF(400, 0, 880, 720));
        QVERIFY(!isAligned());
        // Back in sight, so that the next answer depends on the ignored items alone. A null among
        // them must do no harm.
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        guides.setIgnoredItems({nullptr, item});
        QVERIFY(!isAligned());
    }

    void lostLinesAreMadeAnew()
    {
        TestBoard board;
        drawBox(board);
        GraphicsItemAlignMgr guides(board.scene());
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        const QList<QAlignIndicatorItem *> lost = indicators(board);
        QCOMPARE(lost.size(), 12); // with those of the selection control
        // Lines get lost in two ways, deleted or taken out of the scene, and the manager has to
        // cope with both.
        delete lost[0];
        for (int i = 1; i < lost.size(); ++i)
            board.scene()->removeItem(lost[i]);
        QVERIFY(indicators(board).isEmpty());
        guides.updateAlignIndicators(QRectF(500, 100, 30, 30));
        // The manager's own six are back. The selection control was not asked to show anything.
        QCOMPARE(indicators(board).size(), 6);
        QCOMPARE(lines(board).size(), 1);
    }
};

QTEST_MAIN(TestGraphicsItemAlignMgr)
#include "tst_graphicsitemalignmgr.moc"
