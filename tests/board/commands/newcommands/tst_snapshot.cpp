/*
 * Boards joined to one channel draw, undo, redo, lock, delete and clear, and the tests compare
 * what they hold. The usual path is that a board acts, its records wait in the channel, deliver()
 * or deliverAll() hands them out, and content() of the boards is compared. A check before a
 * delivery tests the immediate answer of the acting board, a check after it the result that all
 * must share. Other tests pass records, whole or damaged, straight to addCommand(). The order of
 * acting and delivering is what each test is about, so a moved delivery makes it a different test.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandlockorunlock.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "multioperate/multioperate.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QRandomGenerator>

/** Steps of several boards over one channel that delivers late. */
class SnapshotTest : public QObject
{
    Q_OBJECT

    static void recolour(TestBoard &board, const QList<ZelXShape *> &shapes, const QColor &colour)
    {
        // The cast is unchecked, so the type constant and the class have to be changed together.
        auto command = static_cast<Board::CommandChangeColor2 *>(
            Board::createCommand(Board::TypeChangeColor2, board.scene(), board.view(), true));
        command->setItems(shapes, colour, false);
        board.scene()->addCommand(command);
    }

    // Takes an id and not a shape, because the same shape is a different object on each board. The
    // shape has to be on this board already, so a lock on the receiving board needs a delivery
    // first.
    static void lock(TestBoard &board, const ZelXUuid &id, bool on)
    {
        auto command = static_cast<Board::CommandLockOrUnlock *>(
            Board::createCommand(Board::TypeLockOrUnlock, board.scene(), board.view(), true));
        command->setLockAll({board.scene()->findShape(id)}, on);
        board.scene()->addCommand(command);
    }

private slots:
    // The stroke is watched while it is still being drawn: the other board has to show each part
    // as it is delivered, not only the finished stroke.
    void strokeGrowsOnTheOtherBoard()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);

        Board::CommandDraw *stroke = a.press({100, 100});
        a.move(stroke, {{150, 120}, {200, 160}});
        channel.deliverAll();
        QCOMPARE(b.scene()->getShapeCountZelx(), 1);
        const double width = b.scene()->getAllShapes().first()->getSceneRect().width();
        // The points run from x = 100 to x = 200, so the stroke is about 100 wide. The limit of 90
        // leaves room for how the outline is computed.
        QVERIFY(width > 90);
        a.move(stroke, {{300, 200}});
        channel.deliverAll();
        // Still the one stroke, now reaching to x = 300. A board that started a second shape for
        // the new points would keep the old width here.
        QVERIFY(b.scene()->getAllShapes().first()->getSceneRect().width() > width);
        a.release(stroke);
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
    }

    // Both boards draw before they hear of each other, so each has to put its own shape and the
    // foreign one into the same order afterwards. The third board never joins the channel and
    // knows the order from the document alone.
    void strokesDrawnAtOnceLieAlikeOnBoardsAndInDocuments()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestBoard opened(3);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        // Each board takes the layer for free.
        b.draw({{100, 100}, {200, 200}}, ShapeRectangle);
        a.draw({{100, 100}, {200, 200}}, ShapeEllipse);
        channel.deliverAll();
        QByteArray document;
        b.scene()->getDataMgr()->getPainterContent(document);
        opened.scene()->setPainterContent(document, false, false);
        for (const TestBoard *board : {&a, &b, &opened}) {
            QVector<int> types;
            // items() lists the topmost item first. The point lies on the right edge of both
            // shapes, halfway up, and the bounding rectangle is tested so that it need not hit an
            // outline.
            for (QGraphicsItem *item : board->scene()->items(QPointF(200, 150), Qt::IntersectsItemBoundingRect)) {
                if (const auto *shape = dynamic_cast<ZelXShape *>(item))
                    types += shape->getType();
            }
            // The rectangle has to lie above the ellipse on all three boards, although it was
            // drawn first.
            QCOMPARE(types, QVector<int>({ShapeRectangle, ShapeEllipse}));
        }
    }

    // Board 1 ends a stroke that board 2 is still drawing. The pen is lifted only later, and that
    // late end must not make the boards differ.
    void openedHomeworkEndsTheStrokeUnderThePen()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        b.view()->setBoardToolNew(&pen);
        // Goes through the view as real input does, instead of through press() and move() of the
        // test board. The point is needed in viewport and in global coordinates.
        const auto touch = [&b](QPoint point, int status) {
            b.view()->drawGeometry(ZelXGesturePoint(1, point, b.view()->viewport()->mapToGlobal(point), 1.0,
                                                    GestureType(1), PointStatus(status), EnumPriority(0)));
        };
        touch({100, 100}, 0);
        touch({200, 150}, 1);
        channel.deliverAll();
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
        a.scene()->addCommand(Board::createCommand(Board::TypeCleanStack, a.scene(), a.view(), true));
        channel.deliverAll();
        // The stroke counts as finished here, before the last touch has been made.
        QVERIFY(a.scene()->getAllShapes().first()->isDrawFinished());
        touch({300, 200}, 2);
        channel.deliverAll();
        // The point at (300, 200) came after the stroke was ended from outside. Whatever board 2
        // does with it, both boards have to agree.
        QCOMPARE(b.content(), a.content());
    }

    // Undo and redo have to act at once on the own board, without waiting for the channel, and the
    // records that come back later must not apply them a second time.
    void quickUndosAndRedosReachAllBoards()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        // Four strokes, at x = 100, 200, 300 and 400. Below, mid(0, 2) is therefore what two undos
        // leave, and mid(0, 3) what one leaves.
        for (int x = 100; x < 500; x += 100)
            a.draw({{double(x), 100}, {double(x), 300}});
        const QStringList all = a.content();

        // Nothing is back yet, not even the strokes.
        QSignalSpy redoPossible(a.view(), &ZelGraphicsView::redoStatusChanged);
        a.scene()->undo();
        a.scene()->undo();
        QCOMPARE(a.content(), all.mid(0, 2));
        channel.deliverAll();
        // The own strokes and undos have come back now. Had they been applied again, there would
        // be more or fewer than two strokes.
        QCOMPARE(a.content(), all.mid(0, 2));
        QCOMPARE(b.content(), all.mid(0, 2));
        // Two undos in a row change the redo status once, so one signal is expected. It may come
        // only with the event loop, hence the waiting comparison.
        QTRY_COMPARE(redoPossible, QList<QVariantList>({{true}}));

        a.scene()->redo();
        a.scene()->redo();
        a.scene()->undo();
        // Two strokes, plus two redone, minus one undone makes three, and this is visible before
        // anything is delivered.
        QCOMPARE(a.content(), all.mid(0, 3));
        // Delivered one at a time, to catch a board that falls back to an older state for a moment
        // and is right again at the end.
        while (channel.deliver(1) > 0)
            QCOMPARE(a.content(), all.mid(0, 3));
        QCOMPARE(b.content(), all.mid(0, 3));
        // Board 2 redoes what board 1 has undone: the steps belong to all boards together, not to
        // the one that made them.
        b.scene()->redo();
        channel.deliverAll();
        QCOMPARE(a.content(), all);
        // True after the first undos, false once both are redone, true after the single undo,
        // false after the redo of the other board.
        QTRY_COMPARE(redoPossible, QList<QVariantList>({{true}, {false}, {true}, {false}}));
    }

    // Board 2 clears while board 1 goes on drawing. The clear may take only what was there when it
    // was sent, not the strokes made before it arrived.
    void strokesOnTheirWayOutliveTheClearOfAnotherBoard()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();
        b.scene()->deleteAllPermanently(true);
        const ZelXUuid id = a.draw({{300, 100}, {400, 200}, {350, 300}})->getItemId();
        // Holds the first two strokes. The third is drawn after this, so mid(1) is the second
        // stroke alone.
        const QStringList drawn = a.content();
        a.draw({{500, 100}, {600, 200}});
        // The clear was sent before the two new strokes, so this one delivery brings it to board 1
        // while their records are still waiting.
        channel.deliver(1);
        QCOMPARE(a.scene()->getShapeCountZelx(), 2);
        // The clear must not throw the stroke back to a half-drawn state, although its own records
        // have not come back yet.
        QVERIFY(a.scene()->findShape(id)->isDrawFinished());
        // Takes away the third stroke. The undo has to find it on the stack even though the clear
        // has just passed.
        a.scene()->undo();
        QCOMPARE(a.content(), drawn.mid(1));
        channel.deliverAll();
        QCOMPARE(a.content(), drawn.mid(1));
        QCOMPARE(b.content(), drawn.mid(1));
    }

    // A new step makes undone steps impossible to redo. Here that new step comes from board 2, and
    // board 1 asks for its redo before it hears of it.
    void newStepOfAnotherBoardEndsARedoOnItsWay()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw({{100, 100}, {200, 200}});
        a.scene()->undo();
        channel.deliverAll();
        b.draw({{300, 100}, {400, 200}});
        a.scene()->redo();
        // Board 1 knows nothing of the new stroke yet and shows its redone one at once.
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
        channel.deliverAll();
        QCOMPARE(a.content(), b.content());
        // One shape again, but no longer the same: the redone stroke has to go and that of board 2
        // stays. If both had counted, there would be two.
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
    }

    // A stroke still under the pen is no finished step. The undo has to take the complete stroke
    // of board 1 and leave the growing one alone, which then goes on to its end.
    void undoCrossesTheStrokeUnderAPen()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        Board::CommandDraw *other = b.press({600, 100});
        b.move(other, {{700, 200}});
        a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();
        a.scene()->undo();
        b.move(other, {{800, 300}});
        channel.deliverAll();
        b.release(other);
        channel.deliverAll();
        QCOMPARE(a.content(), b.content());
        // What is left is the stroke of board 2, with the points it got after the undo.
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
    }

    // No channel is joined here. Where the other tests deliver, this one lets the event loop run.
    // The two undos come without events in between, so the second must not depend on the first
    // being confirmed.
    void boardWithoutAClassroomUndoes()
    {
        TestBoard board;
        board.draw({{100, 100}, {200, 200}});
        board.draw({{300, 100}, {400, 200}});
        QCoreApplication::processEvents();
        board.scene()->undo();
        board.scene()->undo();
        QCOMPARE(board.scene()->getShapeCountZelx(), 0);
        QCoreApplication::processEvents();
        board.scene()->redo();
        QCoreApplication::processEvents();
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
    }

    // The stack holds a hundred steps. Of 101 strokes the first can no longer be undone, and it
    // stays on the board.
    void oldestStepCannotBeUndoneOnceThereAreMoreThanAHundred()
    {
        TestBoard board;
        for (int i = 0; i < 101; ++i)
            board.draw({{double(i), 100}, {double(i), 200}});
        QCoreApplication::processEvents();
        // More undos than there are steps: 100 have an effect, the other ten meet an empty stack
        // and must change nothing.
        for (int i = 0; i < 110; ++i) {
            board.scene()->undo();
            QCoreApplication::processEvents();
        }
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
    }

    // The boards disagree for a while about whether the oldest step is still on the stack. The
    // order in the channel decides, and the board that undid too much has to bring the stroke
    // back.
    void undoThatComesTooLateIsTakenBack()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        for (int i = 0; i < 100; ++i)
            a.draw({{double(i), 100}, {double(i), 200}});
        // The oldest stroke, the one that is expected to return.
        QStringList left = a.content().mid(0, 1);
        channel.deliverAll();
        // This stroke drops the oldest one from the stack, before the boards hear that it was undone.
        b.draw({{300, 300}, {400, 400}});
        left += b.content().last();
        // One undo for each own stroke. The new stroke of board 2 is not known here yet, so none
        // of these is meant for it.
        for (int i = 0; i < 100; ++i)
            a.scene()->undo();
        // All hundred undos work locally, the one that will be refused included.
        QVERIFY(a.scene()->isSceneEmpty());
        channel.deliverAll();
        // The stroke of board 2 was sent first and made 101 steps, so the oldest fell off the
        // stack. Only 99 of the hundred undos hold: the oldest stroke is back and the new one
        // remains.
        QCOMPARE(a.content(), left);
        QCOMPARE(b.content(), left);
    }

    // A slot of the host clears the scene from inside the redo. The code that is applying the step
    // then has shapes in hand that are no longer on the board, and must neither use them nor put
    // them back.
    void hostMayClearTheBoardWhileAStepIsApplied()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw({{100, 100}, {200, 200}});
        a.scene()->undo();
        for (TestBoard *board : {&a, &b}) {
            board->scene()->setDataModifiedNotice(true);
            connect(board->scene(), &ZelGraphicsScene::dataModified, board->view(), [board] {
                // Turned off before the clear, so that the clear is not answered by another one.
                board->scene()->setDataModifiedNotice(false);
                board->scene()->clearAllZelx(true);
            });
        }
        a.scene()->redo();
        QVERIFY(a.scene()->isSceneEmpty());
        channel.deliverAll();
        QVERIFY(b.scene()->isSceneEmpty());
        // processEvents() does not carry out deleteLater() here. Deleting now makes any pointer
        // that was kept to a cleared shape show up in the steps below.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);

        b.draw({{300, 100}, {400, 200}});
        channel.deliverAll();
        QCOMPARE(a.content(), b.content());
        // The stack has to be usable after the interruption, also for a step of the other board.
        a.scene()->undo();
        channel.deliverAll();
        QVERIFY(b.scene()->isSceneEmpty());
    }

    // One step brings back three shapes, and the host clears as soon as it hears of a change.
    // Shapes that were not back yet at that moment must not appear after the clear.
    void hostMayClearTheBoardBetweenTheItemsOfAStep()
    {
        TestBoard board;
        QList<ZelXShape *> shapes;
        for (int i = 0; i < 3; ++i)
            shapes += board.draw({{100, 100.0 * i}, {200, 100.0 * i}});
        // All three go in one command, so a single undo returns them together.
        Board::deleteItemsByCommand(shapes, {}, board.scene(), false);
        QCoreApplication::processEvents();
        board.scene()->setDataModifiedNotice(true);
        connect(board.scene(), &ZelGraphicsScene::dataModified, board.view(), [&board] {
            board.scene()->setDataModifiedNotice(false);
            board.scene()->clearAllZelx(true);
        });
        board.scene()->undo();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(board.content().isEmpty());
    }

    /** The end of a drag is made again, with what came after it: the host hears of each change. */
    void hostMayClearTheBoardWhileStepsAreMadeAgain()
    {
        TestBoard a(1);
        TestChannel channel;
        channel.join(a);
        ZelXShape *mark = a.draw({{100, 100}, {200, 200}}, ShapeGradeSticker);
        ZelXShape *stroke = a.draw({{300, 100}, {400, 200}});
        channel.deliverAll();
        MultiOperate edits(a.scene(), a.view());
        // The move and the deletion are made before any of their records is delivered. When the
        // records of the move come back, the deletion already lies on top of it.
        edits.moveShapes({stroke}, 10, 10);
        edits.finishAll();
        edits.deleteShapes({mark});
        // Switched on only now, so the slot hears nothing of the local edits and is first called
        // during the delivery.
        a.scene()->setDataModifiedNotice(true);
        // The slot has to end its own connection, but the handle exists only after connect() has
        // returned. The shared pointer is captured first and filled afterwards, and it lives as
        // long as the slot.
        const auto counting = std::make_shared<QMetaObject::Connection>();
        *counting = connect(a.scene(), &ZelGraphicsScene::dataModified, a.view(), [&a, counting] {
            disconnect(*counting);
            a.scene()->clearAllZelx(true);
        });
        channel.deliverAll();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(a.scene()->isSceneEmpty());

        a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();
        a.scene()->undo();
        QVERIFY(a.scene()->isSceneEmpty());
    }

    // An undo on locked shapes does nothing and uses up nothing: the same step can be undone once
    // the lock is gone.
    void lockedStepsWaitForTheirUndo()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        const auto lockAll = [&](bool on) {
            for (const ZelXShape *shape : a.scene()->getAllShapes())
                lock(a, shape->getItemId(), on);
            channel.deliverAll();
        };
        a.draw({{100, 100}, {200, 200}});
        a.draw({{300, 100}, {400, 200}});
        lockAll(true);
        const QStringList both = a.content();
        a.scene()->undo();
        // Nothing may be sent either, or the other boards would undo what this board refused to.
        QCOMPARE(channel.deliver(1), 0);
        QCOMPARE(a.content(), both);

        lockAll(false);
        // A single undo removes the second stroke, although locking and unlocking came after it.
        // Locks are therefore no steps of their own on the stack.
        a.scene()->undo();
        channel.deliverAll();
        QCOMPARE(a.content(), both.mid(0, 1));
        QCOMPARE(b.content(), both.mid(0, 1));
        b.scene()->redo();
        channel.deliverAll();
        QCOMPARE(a.content(), both);
        QCOMPARE(b.content(), both);
    }

    // Both boards set the lock of one shape before they hear of each other. The record that is
    // later in the channel wins on both.
    void locksThatCrossEndAlike()
    {
        for (bool last : {false, true}) {
            TestBoard a(1);
            TestBoard b(2);
            TestChannel channel;
            channel.join(a);
            channel.join(b);
            const ZelXUuid id = a.draw({{100, 100}, {200, 200}})->getItemId();
            lock(a, id, true);
            channel.deliverAll();
            // With last = false, board 2 locks and board 1 unlocks after it, so both end unlocked.
            // With last = true it is the other way round, and both end locked.
            lock(b, id, !last);
            lock(a, id, last);
            channel.deliverAll();
            QCOMPARE(a.scene()->findShape(id)->isLockAll(), last);
            QCOMPARE(b.scene()->findShape(id)->isLockAll(), last);
        }
    }

    // A package carries other commands, which the scene also keeps by their keys. When a package
    // drops off the full stack, its members have to go with it, or a long lesson would pile them
    // up.
    void commandsOfAPackageGoWithIt()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        const int steps = 110;
        ZelXShape *shape = a.draw({{100, 100}, {200, 200}});
        QStringList members;
        for (int i = 0; i < steps; ++i) {
            ZelXShape *next = shape->clone();
            Board::deleteItemsByCommand({shape}, {next}, a.scene(), false);
            shape = next;
            // The package is the last record sent and has to be read before deliverAll() empties
            // the channel. The parsed command is a separate one that belongs to this test, not to
            // the scene.
            const std::unique_ptr<Board::CommandHeader> package(
                Board::parseCommand(channel.waiting().last(), true, a.scene(), a.view()));
            members += package->getMemberKeys();
            channel.deliverAll();
        }
        // Each package has two members, one for the shape that goes and one for the shape that
        // comes.
        QCOMPARE(members.size(), 2 * steps);
        for (const TestBoard *board : {&a, &b}) {
            const auto isKept = [board](const QString &key) { return board->scene()->getPretestCmd(key) != nullptr; };
            // Of 110 packages the last 100 are still on the stack. So 200 of the 220 members are
            // found by key and the 20 oldest are gone.
            QCOMPARE(int(std::count_if(members.begin(), members.end(), isKept)), 2 * 100);
            QCOMPARE(board->scene()->getShapeCountZelx(), 1);
        }
    }

    // As long as false is passed, the stroke is tentative: it is visible on its own board, but
    // nobody else learns of it. If it also ends so, no trace may remain.
    void tapThatIsNoStrokeStaysUnknown()
    {
        TestBoard a(1);
        TestChannel channel;
        channel.join(a);
        const int items = a.scene()->items().size();
        Board::CommandDraw *tap = a.press({100, 100}, ShapeStroke, false);
        a.move(tap, {{102, 101}}, false);
        // The item has to be there while the finger moves, otherwise the comparison after the
        // release would prove nothing.
        QVERIFY(a.scene()->items().size() > items);
        a.release(tap, false);
        QCOMPARE(a.scene()->items().size(), items);
        QVERIFY(channel.waiting().isEmpty());
    }

    // Two tentative strokes exist at the same time and become real one after the other. Points or
    // the end of one must not go to the other.
    void tentativeStrokesOfTwoFingersStayApart()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        Board::CommandDraw *first = a.press({100, 100}, ShapeStroke, false);
        Board::CommandDraw *second = a.press({500, 100}, ShapeStroke, false);
        a.move(first, {{150, 150}}, false);
        a.move(second, {{550, 150}}, false);
        // The first call without false: from here on the stroke is real, and the other board also
        // has to get the points made before.
        a.move(first, {{200, 200}});
        a.release(first);
        a.move(second, {{600, 200}});
        a.release(second);
        channel.deliverAll();
        QCOMPARE(a.scene()->getShapeCountZelx(), 2);
        QCOMPARE(b.content(), a.content());
    }

    // A board that connects again gets the whole history although it has everything already.
    // Shapes, picture and stack have to come out as they were.
    void replayOntoAFilledBoardChangesNothingVisible()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw({{100, 100}, {200, 200}, {150, 300}});
        b.draw({{300, 100}, {400, 200}}, ShapeRectangle);
        a.draw({{500, 100}, {600, 200}}, ShapeLine);
        a.scene()->undo();
        channel.deliverAll();

        const QStringList before = b.content();
        const QImage picture = b.grab();
        // The second time there is nothing live in between.
        for (int i = 0; i < 2; ++i) {
            channel.replay(b);
            QCOMPARE(b.content(), before);
            QCOMPARE(b.grab(), picture);
        }
        // The redo still has to be possible after two replays, which shows that they left the
        // undone step in place.
        a.scene()->redo();
        channel.deliverAll();
        // Three shapes stand for three steps. A step doubled by a replay would make the contents
        // differ on the way, or leave something at the end.
        for (int i = 0; i < 3; ++i) {
            QCOMPARE(b.content(), a.content());
            b.scene()->undo();
            channel.deliverAll();
        }
        QVERIFY(b.scene()->isSceneEmpty());
    }

    // Board 2 knows the first stroke and has deleted it. The history it gets later no longer
    // contains that stroke. The records are passed by hand because board 2 does not join the
    // channel.
    void whatWasClearedWhileABoardWasAwayStaysAway()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        a.draw({{100, 100}, {200, 200}});
        const QList<QByteArray> cleared = channel.waiting();
        a.draw({{300, 100}, {400, 200}});
        for (const QByteArray &record : cleared)
            b.scene()->addCommand(QString(), record, true);
        Board::deleteItemsByCommand(b.scene()->getAllShapes(), {}, b.scene(), false);
        // Skips the records of the first stroke, as if they had been cleared from the history.
        // copyFinished() then tells the scene that the replay is complete.
        for (const QByteArray &record : channel.waiting().mid(cleared.size()))
            b.scene()->addCommand(QString(), record, false);
        b.scene()->copyFinished();
        QCOMPARE(b.content(), a.content().mid(1));
        // The deletion of what was cleared is no step any more. Before it comes the other stroke.
        b.scene()->undo();
        QVERIFY(b.scene()->isSceneEmpty());
    }

    // Two boards meet a stroke in the middle: one gets a replay while it is unfinished, the other
    // joins at that point. The rest then arrives live and has to continue the same stroke on both.
    void strokeThatLostItsEndIsDrawnAnewByTheReplay()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestBoard late(3);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        Board::CommandDraw *stroke = a.press({700, 100});
        a.move(stroke, {{750, 300}});
        channel.deliverAll();
        channel.replay(b);
        channel.join(late);
        a.move(stroke, {{800, 100}, {850, 400}});
        a.release(stroke);
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
        QCOMPARE(late.content(), a.content());
    }

    void shapeOfAPackageWaitsForItAndKeepsItsGeometry_data()
    {
        QTest::addColumn<int>("type");
        QTest::newRow("stroke") << int(ShapeStroke);
        QTest::newRow("rectangle") << int(ShapeRectangle);
        QTest::newRow("circle") << int(ShapeCircle);
        QTest::newRow("ellipse") << int(ShapeEllipse);
        QTest::newRow("line") << int(ShapeLine);
        QTest::newRow("highlighter") << int(ShapeHighlighter);
    }
    // Replacing a shape by its clone sends the new shape ahead and the package after it. Until the
    // package arrives, the other board has to go on showing the old shape.
    void shapeOfAPackageWaitsForItAndKeepsItsGeometry()
    {
        QFETCH(int, type);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        ZelXShape *shape = a.draw({{100, 100}, {180, 150}, {300, 220}}, type);
        Board::deleteItemsByCommand({shape}, {shape->clone()}, a.scene(), false);
        // The package comes last, and nothing of it shows before. One board closes without it.
        const QStringList before = a.content();
        {
            TestBoard leaving(3);
            // Everything except the package. The board is then destroyed at the end of the block,
            // with the new shape still waiting, and has to release it.
            for (const QByteArray &record : channel.waiting().mid(0, channel.waiting().size() - 1))
                leaving.scene()->addCommand(QString(), record, true);
        }
        channel.deliver(channel.waiting().size() - 1);
        // Only the package is missing, and the shape on display is still the original.
        QCOMPARE(b.scene()->getAllShapes().first()->getItemId(), shape->getItemId());
        channel.deliverAll();
        QCOMPARE(a.content(), before);
        QCOMPARE(b.content(), before);

        b.scene()->undo();
        channel.deliverAll();
        // Compares pointers: board 1 has to bring back the very object it took away, not a new one
        // with the same content.
        QCOMPARE(a.scene()->getAllShapes(), QList<ZelXShape *>({shape}));
        QCOMPARE(b.content(), a.content());
    }

    // A new step from outside makes a redo impossible. A record that is cut short is no step, so
    // the redo has to survive it.
    void damagedStrokeEndsNoRedo()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        a.draw({{100, 100}, {200, 200}});
        b.draw({{300, 100}, {400, 200}});
        QCoreApplication::processEvents();
        b.scene()->undo();
        QCoreApplication::processEvents();
        // Every length from 0 to 85 bytes, beginning with an empty record.
        for (int length = 0; length < 86; ++length)
            b.scene()->addCommand(QString(), channel.waiting().first().left(length), true);
        b.scene()->redo();
        QCOMPARE(b.scene()->getShapeCountZelx(), 1);
    }

    // Shapes sent ahead wait for a package that never comes here. Each record is damaged in one
    // byte at a time, and none of the variants may become visible.
    void damagedItemsThatWaitForAPackageAreFreed()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        ZelXShape *shape = a.draw({{100, 100}, {200, 200}});
        const int before = channel.waiting().size();
        shape->sendShape(true);
        const QList<QByteArray> records = channel.waiting().mid(before);
        for (int at = 20; at < records.first().size(); ++at) {
            // Byte 20 gets all 256 values, later bytes only the six values 0, 51, 102, 153, 204
            // and 255, which keeps the number of variants bearable.
            for (int value = 0; value < 256; value += at == 20 ? 1 : 51) {
                // A copy, so each variant has a single damaged byte and not those of earlier
                // rounds as well.
                for (QByteArray record : records) {
                    // A command of its own each time.
                    record[16] = char(at);
                    record[17] = char(value);
                    // The loop runs over the size of the first record, and others may be shorter.
                    // Without this test the write would go past their end.
                    if (record.size() > at)
                        record[at] = char(value);
                    b.scene()->addCommand(QString(), record, true);
                }
            }
        }
        QVERIFY(b.scene()->isSceneEmpty());
    }

    /** No board writes such, but whoever likes can send it. */
    void packageThatNamesItselfHarmsNobody()
    {
        TestBoard writer(2), board(1);
        // These packages are not given to a scene, so the unique pointers own them until the end
        // of the test.
        const auto makePackage = [&writer] {
            return std::unique_ptr<Board::CommandPackage2>(static_cast<Board::CommandPackage2 *>(
                Board::createCommand(Board::TypePackage2, writer.scene(), writer.view(), true)));
        };
        const auto inner = makePackage();
        const auto outer = makePackage();
        // A package that is its own member. Following the members without remembering where one
        // has been would never end.
        inner->addCommand(inner.get());
        outer->addCommand(inner.get());
        QByteArray ahead = inner->serialize();
        ahead[Board::CommandHeader::headerSize - 1] = 1; // it is sent ahead
        // The inner package has to be known before the outer one that refers to it.
        for (const QByteArray &record : {ahead, outer->serialize()})
            board.scene()->addCommand(board.scene()->getName(), record, true);
        board.draw({{100, 100}, {200, 200}});
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
    }

    // Records of many shape types and of several commands are damaged in two ways. What the board
    // makes of them is left open, but it must be able to paint, clear and draw afterwards.
    void damagedRecordsLeaveTheBoardUsable()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        for (int type : {ShapeStroke, ShapeRectangle, ShapeCircle, ShapeText, ShapePicture, ShapeEllipse, ShapeLine,
                         ShapeTriangle, ShapePressureStroke, ShapePolygon, ShapeHighlighter, ShapeArc, ShapeAudio})
            a.draw({{100, 100}, {200, 200}}, type);
        const QList<ZelXShape *> shapes = a.scene()->getAllShapes();
        recolour(a, shapes, Qt::red);
        // Makes a package of two shapes that go and one that comes. With the recolouring before
        // and the undo after it, the records cover more than drawing.
        Board::deleteItemsByCommand(shapes.mid(0, 2), {shapes.first()->clone()}, a.scene(), false);
        a.scene()->undo();
        const QList<QByteArray> records = channel.waiting();
        for (const QByteArray &record : records) {
            // Every possible cut, from an empty record to one that lacks its last byte.
            for (int length = 0; length < record.size(); ++length)
                b.scene()->addCommand(QString(), record.left(length), true);
            QByteArray large = record;
            for (int i = 20; i < large.size(); ++i) {
                // The damage adds up: first only byte 20 is 0xFF, then 20 and 21, until everything
                // from byte 20 on is. Each stage is sent.
                large[i] = char(0xFF);
                b.scene()->addCommand(QString(), large, true);
            }
        }
        // Paints whatever the damaged records have left, so that odd sizes and coordinates are
        // really used.
        b.grab();
        b.scene()->clearAllZelx(true);
        // Counted instead of expected to be 0, since a damaged record may have made something that
        // the clear leaves behind.
        const int left = b.scene()->getShapeCountZelx();
        b.draw({{100, 100}, {200, 200}});
        QCOMPARE(b.scene()->getShapeCountZelx(), left + 1);
    }

    void mixOfStepsFromBothSidesEndsAlike_data()
    {
        QTest::addColumn<int>("seed");
        // The seed is also the name of the row, so a failing sequence can be run again by itself.
        for (int seed = 1; seed <= 30; ++seed)
            QTest::addRow("%d", seed) << seed;
    }
    // Random steps on both boards with deliveries that lag behind. It finds crossings that nobody
    // thought of, and the fixed seed makes them repeatable.
    void mixOfStepsFromBothSidesEndsAlike()
    {
        QFETCH(int, seed);
        QRandomGenerator random(seed);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        for (int i = 0; i < 150; ++i) {
            TestBoard &board = random.bounded(2) ? a : b;
            const QPointF start(random.bounded(1000), random.bounded(500));
            const QList<ZelXShape *> shapes = board.scene()->getAllShapes();
            // Of seven numbers two draw and two undo, and one each redoes, deletes and recolours.
            // Deleting and recolouring need a shape, so on an empty board they are skipped.
            switch (random.bounded(7)) {
            case 0:
            case 1:
                board.draw({start, start + QPointF(100, 50), start + QPointF(50, 150)});
                break;
            case 2:
                board.scene()->redo();
                break;
            case 3:
                if (!shapes.isEmpty())
                    Board::deleteItemsByCommand({shapes.at(random.bounded(shapes.size()))}, {}, board.scene(), false);
                break;
            case 4:
                if (!shapes.isEmpty())
                    recolour(board, {shapes.at(random.bounded(shapes.size()))}, QColor(random.bounded(256), 0, 0));
                break;
            default:
                board.scene()->undo();
                break;
            }
            // Hands over none to five records, so the boards are behind each other by varying
            // amounts when the next step is made.
            channel.deliver(random.bounded(6));
        }
        channel.deliverAll();
        QCOMPARE(a.content(), b.content());

        // Boards with the same stacks also go back alike, and a late one has them too.
        TestBoard late(3);
        channel.join(late);
        QCOMPARE(late.content(), a.content());
        // Even steps are undone by the late board and odd ones by board 1, so the stack built from
        // the history is tested against the one built live.
        for (int steps = 0; steps < 12; ++steps) {
            (steps % 2 ? a : late).scene()->undo();
            channel.deliverAll();
            QCOMPARE(a.content(), b.content());
            QCOMPARE(late.content(), a.content());
        }
        for (int steps = 0; steps < 12; ++steps) {
            // The redos all come from the board that made none of the undos.
            b.scene()->redo();
            channel.deliverAll();
            QCOMPARE(a.content(), b.content());
            QCOMPARE(late.content(), a.content());
        }
    }
};

// The class with Q_OBJECT stands in a source file and not in a header, so its moc output has to be
// included below.
QTEST_MAIN(SnapshotTest)
#include "tst_snapshot.moc"
