/*
 * Drives MultiOperate on one board and checks on a second one what arrives there. A channel
 * carries the records, which wait until deliverAll() is called, so the boards are compared after a
 * delivery. A drag is a row of calls that ends with finishAll(), and it has to count as a single
 * step of undo, whichever board takes it back. Further tests cover locked shapes, values out of
 * range, copies and colours.
 */
#include "boardtest.h"
#include "multioperate/multioperate.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxshape.h"

#include <functional>

using Step = std::function<void(MultiOperate &, const QList<ZelXShape *> &, double)>;
// A data column keeps its values by meta type, so the type has to be declared.
Q_DECLARE_METATYPE(Step)

/** A rectangle, an ellipse and a stroke on two boards. The first one edits. */
class TestMultiOperate : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_channel = std::make_unique<TestChannel>();
        m_board = std::make_unique<TestBoard>(1);
        m_other = std::make_unique<TestBoard>(2);
        m_channel->join(*m_board);
        m_channel->join(*m_other);
        m_items = {m_board->draw({{100, 100}, {300, 200}}, ShapeRectangle),
                   m_board->draw({{400, 100}, {600, 200}}, ShapeEllipse), m_board->draw({{100, 400}, {200, 450}})};
        // The second board starts with the same items, and nothing is left waiting.
        m_channel->deliverAll();
        m_operate = std::make_unique<MultiOperate>(m_board->scene(), m_board->view());
    }
    void cleanup()
    {
        // It works on the scene and view of m_board, so it goes before them.
        m_operate.reset();
        m_channel.reset();
        m_board.reset();
        m_other.reset();
    }

    void eachDragIsOneStep_data()
    {
        QTest::addColumn<Step>("step");
        using Shapes = const QList<ZelXShape *> &;
        const auto row = [](const char *name, const Step &step) { QTest::newRow(name) << step; };
        row("move", [](MultiOperate &operate, Shapes shapes, double way) { operate.moveShapes(shapes, way, -way); });
        row("turn", [](MultiOperate &operate, Shapes shapes, double way) { operate.rotateShapes(shapes, way); });
        row("pinch", [](MultiOperate &operate, Shapes shapes, double way) {
            operate.gestureScaleShapes(shapes, 1 + way / 100);
        });
        // The frame spans 100 to 600 by 100 to 200, around the rectangle and the ellipse. The
        // pointer starts from its corner at (600, 200) and goes outwards on both axes.
        row("handle", [](MultiOperate &operate, Shapes shapes, double way) {
            operate.scaleShapes(shapes, QRectF(100, 100, 500, 100), HandleBottomRight, QPointF(600 + way, 200 + way),
                                false);
        });
    }
    void eachDragIsOneStep()
    {
        QFETCH(Step, step);
        const QStringList before = m_board->content();
        for (int drag = 1; drag <= 2; ++drag) {
            // A step names the whole way since the drag began: 10, then 30, and in the second drag
            // 20, then 60. The moved items therefore end 30 + 60 = 90 to the right.
            for (const double way : {10.0, 30.0})
                step(*m_operate, m_items, drag * way);
            m_operate->finishAll();
        }
        const QStringList after = m_board->content();
        QVERIFY(after != before);
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), after);
        // The board that did not edit takes back the second drag. If each call were a step of its
        // own, two undos would end short of the start.
        m_other->scene()->undo();
        m_channel->deliverAll();
        QVERIFY(m_board->content() != before);
        QVERIFY(m_board->content() != after);
        m_other->scene()->undo();
        m_channel->deliverAll();
        QCOMPARE(m_board->content(), before);
        QCOMPARE(m_other->content(), before);
    }

    void lockedItemsStay()
    {
        m_operate->setShapesLockAll({m_items[0]}, true);
        // Taken after the lock, so that only what follows it counts.
        const QString locked = m_board->content()[0];
        m_operate->moveShapes(m_items, 50, 50);
        m_operate->finishAll();
        m_operate->rotateShapes(m_items, 50);
        m_operate->finishAll();
        m_operate->layerTopShapes(m_items);
        QCOMPARE(m_items[0]->getRotation(), 0.0);
        QCOMPARE(m_board->content()[0], locked);
        m_operate->deleteShapes(m_items);
        QCOMPARE(m_board->content(), QStringList{locked});
        // The calls below hold nothing that may change, and so no record may go out either.
        const int sent = m_channel->waiting().size();
        m_operate->moveShapes({m_items[0], nullptr}, 50, 50);
        m_operate->layerBottomShapes({m_items[0]});
        m_operate->deleteShapes({m_items[0]});
        QVERIFY(m_operate->copyShapes({m_items[0]}).isEmpty());
        QCOMPARE(m_channel->waiting().size(), sent);
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
    }

    /** A new command would carry the items the whole way once more. */
    void aDragWhoseCommandIsGoneIsOver()
    {
        m_operate->moveShapes(m_items, 50, 0);
        QVERIFY(m_operate->isMoving());
        m_board->scene()->deleteAllPermanently(false);
        QVERIFY(!m_operate->isMoving());
        const int sent = m_channel->waiting().size();
        // Further steps of the lost drag send nothing. Once finishAll() has closed it, a new shape
        // moves as usual.
        m_operate->moveShapes(m_items, 60, 0);
        QCOMPARE(m_channel->waiting().size(), sent);
        m_operate->finishAll();
        ZelXShape *item = m_board->draw({{100, 100}, {300, 200}}, ShapeRectangle);
        m_operate->moveShapes({item}, 5, 0);
        QVERIFY(m_operate->isMoving());
    }

    void wildStepsAreNone()
    {
        const QStringList before = m_board->content();
        m_operate->moveShapes(m_items, qInf(), 0);
        m_operate->rotateShapes(m_items, qQNaN());
        m_operate->gestureScaleShapes(m_items, qQNaN());
        // This one is finite, so a check for NaN and infinity alone would let it through.
        m_operate->moveShapes(m_items, 1e30, 0);
        m_operate->finishAll();
        QCOMPARE(m_board->content(), before);
    }

    void copiesLieAboveEverythingInTheOrderOfTheirOriginals()
    {
        // Now the stroke lies lowest. The copies have to follow this order and not that of the
        // list handed over.
        m_operate->layerBottomShapes({m_items[2]});
        const int highest = m_board->scene()->getMaxZValue();
        const QList<ZelXShape *> copies = m_operate->copyShapes(m_items);
        QCOMPARE(copies.size(), 3);
        const QList<ZelXShape *> originals{m_items[2], m_items[0], m_items[1]};
        for (int i = 0; i < copies.size(); ++i) {
            QCOMPARE(copies[i]->getType(), originals[i]->getType());
            QCOMPARE(copies[i]->getZValue(), highest + 1 + i);
            const QPointF offset = copies[i]->getSceneRect().topLeft() - originals[i]->getSceneRect().topLeft();
            QVERIFY((offset - QPointF(20, 20)).manhattanLength() < 0.1);
        }
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
        // One undo takes all three copies away, 6 - 3 = 3.
        m_other->scene()->undo();
        m_channel->deliverAll();
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 3);
    }

    void lineAndFillColourAreOneStep()
    {
        m_operate->changeLineAndFillColor({m_items[0]}, Qt::red);
        m_channel->deliverAll();
        const ZelXShape *there = m_other->scene()->findShape(m_items[0]->getItemId());
        QCOMPARE(there->getLineColor(), QColor(Qt::red));
        QCOMPARE(there->getFillColor(), QColor(Qt::red));
        // One undo has to bring back both colours. It works on this board at once, without a
        // delivery.
        m_other->scene()->undo();
        QVERIFY(there->getLineColor() != QColor(Qt::red));
        QVERIFY(there->getFillColor() != QColor(Qt::red));
    }

private:
    // Members are destroyed from the last to the first, which fits cleanup(): the operation, the
    // channel, then the boards.
    std::unique_ptr<TestBoard> m_board;
    std::unique_ptr<TestBoard> m_other;
    std::unique_ptr<TestChannel> m_channel;
    std::unique_ptr<MultiOperate> m_operate;
    QList<ZelXShape *> m_items;
};

QTEST_MAIN(TestMultiOperate)
#include "tst_multioperate.moc"
