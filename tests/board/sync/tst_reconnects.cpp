/*
 * Lets two boards of one process work on a channel that hands over records only when a test asks,
 * and checks that both show the same after one of them got the history again, missed a clear or
 * undid something. A test builds a Class, makes records through its participants, and chooses with
 * deliver(), leave(), join() and replay() what has arrived at that moment. It ends in
 * difference(), where an empty string means that the boards are alike. The order of the calls is
 * what is tested, so moving a delivery changes the case. Some tests go past the channel with
 * play(), to cut or rearrange the records themselves.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "lesson.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxtext.h"

/** Boards of which one gets everything anew while others work. */
class TestReconnects : public QObject
{
    Q_OBJECT

    /** Two people in class, on a channel that delivers late. */
    struct Class
    {
        // The members are built before this body runs, so both views exist and user 7 is signed in
        // before the classroom hears of that user. Both boards work for the same user and differ
        // by their device codes, 1 and 2.
        Class()
        {
            classroom.setUser(7, {});
            channel.join(a);
            channel.join(b);
        }
        /** When nothing is on its way any more. */
        QString difference()
        {
            channel.deliverAll();
            return one.difference(other);
        }
        // Members are destroyed in reverse order, so the boards go before the channel and the
        // classroom they use. Keep these two first.
        Model classroom;
        TestChannel channel;
        Participant one{newView(1)}, other{newView(2)};
        // References into one and other, which therefore have to be declared before them. Drawing
        // on a and editing through one concern the same scene.
        TestBoard &a = one.board, &b = other.board;
    };

    static std::unique_ptr<ZelGraphicsView> newView(quint8 deviceCode)
    {
        // The ID is kept in one engine instance for the whole process, so it is set before the
        // view is made.
        ZelEngine::CoreEngine::instance()->setUserId(7);
        return std::make_unique<ZelGraphicsView>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    }

    // Gives the records to one scene in list order, past the channel. Thus a test can give a board
    // a selection, or an order, that the channel would not deliver.
    static void play(const TestBoard &board, const QList<QByteArray> &records)
    {
        for (const QByteArray &record : records)
            board.scene()->addCommand(QString(), record, true);
    }

private slots:
    void strokeOfAnotherGoesOn()
    {
        Class lesson;
        Board::CommandDraw *stroke = lesson.a.press({100, 100}, ShapeTriangle);
        lesson.a.move(stroke, {{150, 300}});
        lesson.channel.deliverAll();
        // The stroke is still open here: b gets the history between two moves, and the points that
        // follow must continue the stroke it already shows.
        lesson.channel.replay(lesson.b);
        lesson.a.move(stroke, {{600, 350}});
        lesson.a.release(stroke);
        QCOMPARE(lesson.difference(), QString());
    }

    /** Nobody ends the stroke of someone who has gone, and who moves it at once moves all of it. */
    void strokeOfSomebodyWhoLeftIsWhole()
    {
        Class lesson;
        // A third board, for user 8. It never releases its stroke, so no record tells the others
        // of an end.
        auto gone = std::make_unique<TestBoard>(3, 8);
        lesson.channel.join(*gone);
        lesson.classroom.setUser(8, {});
        gone->move(gone->press({100, 100}), {{150, 300}, {300, 200}});
        lesson.channel.deliverAll();
        ZelXShape *stroke = lesson.b.scene()->getAllShapes().first();
        QVERIFY(!stroke->isDrawFinished());
        User user;
        user.online = false;
        lesson.classroom.setUser(8, user);
        // Moving the open stroke is what has to carry along the points that were there before.
        lesson.other.edits.moveShapes({stroke}, 100, 50);
        lesson.other.edits.finishAll();
        lesson.b.scene()->copyFinished();
        QVERIFY(stroke->isDrawFinished());
        // The stroke began at x = 100 and was moved by 100, so its left edge is near 200, less the
        // width of the line. A first point left behind would keep the edge near 100.
        QVERIFY(stroke->getSceneRect().left() > 190);
        lesson.a.scene()->copyFinished();
        QCOMPARE(lesson.difference(), QString());
        lesson.channel.leave(*gone);
    }

    /** Some of what was drawn for the end of the drag is back, the end itself is not. */
    void draggedShapeKeepsItsSize()
    {
        // Each round starts from a new class with the same seed, so the rounds differ just in how
        // many records of the drag's end have arrived: none at first, five at last.
        for (int records = 0; records < 6; ++records) {
            Class lesson;
            QRandomGenerator random(3);
            lesson.one.insertShape({300, 300}, random);
            lesson.one.dragCorner(random);
            // Empties the channel, so that deliver() below counts from the first record that
            // endDrag() sends.
            lesson.channel.deliverAll();
            lesson.one.endDrag();
            lesson.channel.deliver(records);
            lesson.channel.replay(lesson.a);
            // The second history meets a board that has already caught up once while the rest is
            // still waiting. It must not change the result.
            lesson.channel.replay(lesson.a);
            QCOMPARE(lesson.difference(), QString());
        }
    }

    /** The history tells the first of two equal moments of a drag. What was sent before the second is not lost. */
    void equalMomentsOfADragAreTwo()
    {
        Class lesson;
        ZelXShape *turned = lesson.a.draw({{100, 100}, {200, 200}});
        lesson.one.edits.rotateShapes({turned}, 30);
        lesson.one.edits.rotateShapes({turned}, 0);
        // The turns by 30 and by 0 are now in the history. The second turn by 0 below stays on its
        // way, together with the stroke before it and the colour after it.
        lesson.channel.deliverAll();
        ZelXShape *stroke = lesson.a.draw({{300, 100}, {400, 200}});
        lesson.one.edits.rotateShapes({turned}, 0);
        lesson.one.edits.changeLineColor({stroke}, Qt::green);
        // If the 0 in the history were taken for the later one, the stroke sent between the two
        // would count as arrived and would be missing.
        lesson.channel.replay(lesson.a);
        QCOMPARE(lesson.difference(), QString());
    }

    /** What it had sent before went with the clear that it missed. */
    void boardThatMissedAClearLosesWhatWasOnItsWay()
    {
        Class lesson;
        lesson.a.draw({{100, 100}, {200, 200}});
        lesson.channel.deliverAll();
        lesson.b.draw({{300, 100}, {400, 200}});
        lesson.other.edits.moveShapes(lesson.b.scene()->getAllShapes(), 10, 10);
        lesson.other.edits.finishAll();
        // The records of b's stroke and its move still reach a, but b no longer hears them come
        // back, nor the clear that follows.
        lesson.channel.leave(lesson.b);
        lesson.channel.deliverAll();
        lesson.a.scene()->deleteAllPermanently(true);
        lesson.a.draw({{500, 100}, {600, 200}});
        lesson.channel.deliverAll();
        lesson.channel.join(lesson.b);
        // Drawn after the return, so it is not touched by the clear, unlike b's stroke at x = 300.
        lesson.b.draw({{700, 100}, {800, 200}});
        QCOMPARE(lesson.difference(), QString());
        // Left are the stroke that a drew after the clear and the one that b drew after its
        // return.
        QCOMPARE(lesson.b.scene()->getShapeCountZelx(), 2);
        // The first undo takes b's own last stroke, the second the one that a drew, and both
        // boards have to follow.
        for (int left : {1, 0}) {
            lesson.b.scene()->undo();
            QCOMPARE(lesson.difference(), QString());
            QCOMPARE(lesson.a.scene()->getShapeCountZelx(), left);
        }
    }

    void boardThatMissedAClearShowsTheSameHalves_data()
    {
        QTest::addColumn<bool>("isRecognised");
        QTest::newRow("of a shape") << false;
        QTest::newRow("of a stroke that becomes one") << true;
    }
    /** The clear took some of the records. */
    void boardThatMissedAClearShowsTheSameHalves()
    {
        QFETCH(bool, isRecognised);
        // Just lets the loop begin. The first round sets the true number: with 5 records the clear
        // falls after 0, 1, 2, 3 and 4 of them.
        int records = 1;
        for (int cleared = 0; cleared < records; ++cleared) {
            Class lesson;
            QRandomGenerator random(3);
            if (isRecognised) {
                lesson.b.draw({{100, 100}, {200, 200}});
                lesson.channel.deliverAll();
            }
            QList<QByteArray> sent;
            // From here on b's records are collected in the list, so that they can be cut at a
            // chosen place.
            lesson.b.scene()->setRecordSink([&sent](const QByteArray &record) { sent.append(record); });
            if (isRecognised)
                lesson.other.straighten(random);
            else
                lesson.other.insertShape({300, 300}, random);
            records = sent.size();
            // Board a gets the first part and then clears, which leaves it with the later records
            // alone. Board b made the whole change itself.
            play(lesson.a, sent.mid(0, cleared));
            lesson.a.scene()->clearForOthers({});
            // An empty history follows, as nothing is played before copyFinished(). It has to take
            // from b what the clear took from a.
            lesson.b.scene()->awaitHistory();
            lesson.b.scene()->copyFinished();
            sent = sent.mid(cleared);
            play(lesson.a, sent);
            play(lesson.b, sent);
            // The records went past the channel, so the participants are compared directly and
            // nothing is delivered first.
            QCOMPARE(lesson.one.difference(lesson.other), QString());
        }
        // Guards the loop: with fewer records there would hardly be a place to cut between.
        QVERIFY(records > 3);
    }

    /** Whoever cleared the boards had not heard of it, and boards that come late hear only of what came after. */
    void backgroundIsSentAgainAfterAMissedClear()
    {
        Class lesson;
        lesson.b.scene()->initBoardPlayer(lesson.b.view());
        BoardPlayer *player = lesson.b.scene()->getBoardPlayer();
        QRandomGenerator random(1);
        lesson.other.setBackground(random);
        lesson.channel.deliverAll();
        for (bool isCleared : {false, true}) {
            lesson.b.scene()->awaitHistory();
            // The first round has the background in its history, so nothing needs to be sent. The
            // second has an empty history, and b must send its background once more.
            if (!isCleared)
                player->onPlay(QString(), 7, lesson.channel.delivered().first(), false);
            player->onCopyFinished();
            QCOMPARE(lesson.channel.waiting().size(), isCleared ? 1 : 0);
        }
        // This board is not on the channel. It gets just the record that was sent again, which
        // must be enough to show the same background.
        const Participant late(newView(3));
        play(late.board, lesson.channel.waiting());
        QCOMPARE(late.difference(lesson.other), QString());
    }

    /** They are scaled before the history is here, which tells that one of them is gone. */
    void scaledItemsKeepTheirSize()
    {
        Class lesson;
        lesson.a.draw({{100, 100}, {200, 200}}, ShapeRectangle);
        lesson.channel.deliverAll();
        lesson.channel.leave(lesson.a);
        lesson.b.scene()->deleteAllPermanently(true);
        lesson.channel.deliverAll();
        // Board a has missed the clear and still shows its first rectangle, so the list below
        // holds two shapes though the class has none of them.
        lesson.a.scene()->awaitHistory();
        lesson.a.draw({{300, 100}, {400, 200}}, ShapeRectangle);
        const QList<ZelXShape *> both = lesson.a.scene()->getAllShapes();
        // The box reaches from x = 100 to 400. Pulled to 700 it is 600 wide instead of 300, a
        // factor of 2.
        for (const QPointF &corner : {QPointF(600, 300), QPointF(700, 400)})
            lesson.one.edits.scaleShapes(both, QRectF(100, 100, 300, 100), HandleBottomRight, corner, false);
        lesson.one.edits.finishAll();
        lesson.channel.join(lesson.a);
        QCOMPARE(lesson.difference(), QString());
        QCOMPARE(lesson.a.scene()->getShapeCountZelx(), 1);
        // The remaining rectangle was 100 wide and is about 200 after the factor of 2. Without the
        // scaling it would fail here.
        QVERIFY(lesson.a.scene()->getAllShapes().first()->getSceneRect().width() > 150);
    }

    /** Wherever the history is cut that the board gets meanwhile. */
    void recognisedStrokeBecomesItsShape()
    {
        int records = 1;
        for (int told = 0; told < records; ++told) {
            Class lesson;
            QRandomGenerator random(3);
            lesson.a.draw({{100, 100}, {200, 200}});
            lesson.channel.deliverAll();
            // The stroke is straightened while the board waits for its history, so its own records
            // and the history can overlap.
            lesson.a.scene()->awaitHistory();
            lesson.one.straighten(random);
            // Counted before the delivery, while the channel holds nothing but the records of
            // straighten(). The next rounds cut at each place between them.
            records = lesson.channel.waiting().size();
            lesson.channel.deliver(told);
            lesson.channel.replay(lesson.a);
            lesson.channel.replay(lesson.a);
            QCOMPARE(lesson.difference(), QString());
            QCOMPARE(lesson.a.scene()->getAllShapes().first()->getType(), int(ShapeRectangle));
        }
        QVERIFY(records > 3);
    }

    // Two people at once.

    void undoLeavesTheLineOfAnotherAlone_data()
    {
        QTest::addColumn<int>("heard");
        QTest::addColumn<bool>("isFinished");
        // 100 is more than is waiting, so everything is heard; 0 holds all of it back.
        QTest::newRow("while it grows") << 100 << false;
        QTest::newRow("before it is heard of") << 0 << false;
        QTest::newRow("finished on its way") << 0 << true;
    }
    /** It stays under its writer's pen, who goes on with it. Only the next undo takes it. */
    void undoLeavesTheLineOfAnotherAlone()
    {
        QFETCH(int, heard);
        QFETCH(bool, isFinished);
        Class lesson;
        lesson.b.draw({{100, 100}, {200, 200}});
        lesson.channel.deliverAll();
        lesson.one.wipe(BoardToolPen(ShapeStroke, 4, Qt::red, LineSolid), {{300, 100}, {400, 200}});
        if (isFinished)
            lesson.one.release();
        lesson.channel.deliver(heard);
        lesson.b.scene()->undo();
        // The undo takes b's own stroke in both cases. What is left is the other's line, if b has
        // heard of it.
        QCOMPARE(lesson.b.scene()->getShapeCountZelx(), heard ? 1 : 0);
        lesson.channel.deliverAll();
        if (!isFinished) {
            lesson.one.touch(PointMove, {500, 100});
            lesson.one.release();
        }
        QCOMPARE(lesson.difference(), QString());
        QCOMPARE(lesson.a.scene()->getShapeCountZelx(), 1);
        // Checked just where the pen went on after the undo, since the finished line never gets
        // the point at 500.
        QVERIFY(isFinished || lesson.a.scene()->getAllShapes().first()->getSceneRect().right() > 590);
        lesson.b.scene()->redo();
        QCOMPARE(lesson.difference(), QString());
        QCOMPARE(lesson.a.scene()->getShapeCountZelx(), 2);
        for (int left : {1, 0}) {
            lesson.b.scene()->undo();
            QCOMPARE(lesson.difference(), QString());
            QCOMPARE(lesson.b.scene()->getShapeCountZelx(), left);
        }
    }

    /** Neither the drag nor the item goes, but what was done before. */
    void undoLeavesTheDragOfAnotherAlone()
    {
        Class lesson;
        lesson.b.draw({{100, 300}, {200, 400}});
        ZelXShape *stroke = lesson.a.draw({{100, 100}, {200, 200}});
        lesson.one.edits.moveShapes({stroke}, 100, 0);
        lesson.channel.deliverAll();
        // The first undo takes b's stroke. The second finds nothing but the stroke under the drag,
        // and must leave it.
        for (int i = 0; i < 2; ++i) {
            lesson.b.scene()->undo();
            lesson.channel.deliverAll();
            QCOMPARE(lesson.a.scene()->getAllShapes(), QList<ZelXShape *>{stroke});
            QCOMPARE(stroke->getSceneRect().left(), 198.0);
        }
        // The distance counts from the start of the drag and not from its last moment: the left
        // edge goes from 98 to 198 and then to 298, not to 398.
        lesson.one.edits.moveShapes({stroke}, 200, 0);
        lesson.one.edits.finishAll();
        QCOMPARE(lesson.difference(), QString());
        QCOMPARE(stroke->getSceneRect().left(), 298.0);
        // Once the drag has ended it is one step, so a single undo leads back to 98.
        lesson.b.scene()->undo();
        QCOMPARE(lesson.difference(), QString());
        QCOMPARE(stroke->getSceneRect().left(), 98.0);
    }

    /** Somebody else presses the button beside the writer. */
    void nothingIsUndoneWhileAPenIsAtWork()
    {
        Class lesson;
        lesson.a.draw({{100, 100}, {200, 200}});
        lesson.a.draw({{100, 300}, {200, 400}});
        // Leaves a step that could be done again, so that the redo below would have something to
        // do if the pen did not hold it off.
        lesson.a.scene()->undo();
        lesson.channel.deliverAll();
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        const BoardToolEraser eraser(EraserSmall);
        for (const BoardToolBase *tool :
             {static_cast<const BoardToolBase *>(&pen), static_cast<const BoardToolBase *>(&eraser)}) {
            lesson.one.wipe(*tool, {{300, 100}, {400, 200}});
            const QStringList shown = lesson.a.content();
            lesson.a.scene()->undo();
            lesson.a.scene()->redo();
            QCOMPARE(lesson.a.content(), shown);
            lesson.one.touch(PointMove, {500, 100});
            lesson.one.release();
        }
        // The eraser went last and over the same points as the pen, so this step is the wiping.
        lesson.a.scene()->undo();
        QCOMPARE(lesson.difference(), QString());
        // What was wiped is back.
        QCOMPARE(lesson.a.scene()->getShapeCountZelx(), 2);
    }

    void undoCrossesTheEndOfADrag_data()
    {
        QTest::addColumn<bool>("isUndoneFirst");
        QTest::newRow("undone before it ends") << true;
        QTest::newRow("undone after it ends") << false;
    }
    /** The end of a drag counts also when somebody has locked the item meanwhile. An undo before it does not. */
    void undoCrossesTheEndOfADrag()
    {
        QFETCH(bool, isUndoneFirst);
        Class lesson;
        ZelXShape *stroke = lesson.a.draw({{100, 100}, {200, 200}});
        lesson.one.edits.moveShapes({stroke}, 100, 0);
        lesson.channel.deliverAll();
        lesson.other.edits.setShapesLockAll(lesson.b.scene()->getAllShapes(), true);
        lesson.channel.deliverAll();
        // No record is delivered between the lock and the comparison, so b's undo and the end of
        // a's drag cross on the way in both cases.
        if (isUndoneFirst)
            lesson.b.scene()->undo();
        lesson.one.edits.moveShapes({stroke}, 200, 0);
        lesson.one.edits.finishAll();
        if (!isUndoneFirst)
            lesson.b.scene()->undo();
        QCOMPARE(lesson.difference(), QString());
    }

    /** Its deletion is under way, and the package that applies it leaves last. */
    void recognisedStrokeIsDeletedWithIt()
    {
        Class lesson;
        ZelXShape *stroke = lesson.a.draw({{100, 100}, {200, 200}, {100, 200}});
        lesson.channel.deliverAll();
        Board::deleteItemsByCommand(lesson.b.scene()->getAllShapes(), {}, lesson.b.scene(), false);
        QList<QByteArray> records = lesson.channel.delivered() + lesson.channel.waiting();
        // The last record is held back, so the third board first learns of the deletion without
        // the package that applies it.
        const QByteArray package = records.takeLast();
        ZelXShape *box = ZelXShape::createShape(ShapeRectangle, lesson.a.scene());
        box->drawPt({100, 100}, false, true);
        box->drawingPt({200, 200});
        box->drawEnd();
        Board::replaceOnAllBoards(stroke, box, lesson.a.view());
        // Skips what was waiting before the replacement. With 3 delivered and 2 waiting, 4 records
        // are left without the package, and 4 + 1 - 3 = 2 are passed over.
        records += lesson.channel.waiting().mid(records.size() + 1 - lesson.channel.delivered().size());
        TestBoard third(3);
        play(third, records);
        QCOMPARE(third.scene()->getShapeCountZelx(), 1);
        // The box has taken the stroke's place by now, so the deletion that was meant for the
        // stroke must reach the box.
        play(third, {package});
        QCOMPARE(third.scene()->getShapeCountZelx(), 0);
    }

    void undoneTextComesBackWithEachLetter()
    {
        Class lesson;
        QRandomGenerator random(1);
        lesson.one.write({300, 300}, random);
        QList<QByteArray> records = lesson.channel.waiting();
        lesson.channel.deliver(1);
        lesson.b.scene()->undo();
        lesson.b.scene()->redo();
        // One record was delivered, so records.size() - 1 of the old ones still wait. What follows
        // them is b's undo and redo.
        const QList<QByteArray> steps = lesson.channel.waiting().mid(records.size() - 1);
        QCOMPARE(steps.size(), 2);
        // The undo is put right after the first record and the redo at the end, so the letter
        // arrives while the text is undone.
        records.insert(1, steps.first());
        records.append(steps.last());
        TestBoard third(3);
        play(third, records);
        // value(0) gives null for an empty list, so a missing text fails in the check below
        // instead of crashing.
        const auto text = dynamic_cast<ZelXText *>(third.scene()->getAllShapes().value(0));
        QVERIFY(text);
        QCOMPARE(text->toPlainText().size(), 1);
    }
};

QTEST_MAIN(TestReconnects)
#include "tst_reconnects.moc"
