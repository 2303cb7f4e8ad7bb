/*
 * Works a shown board with mouse, fingers and keys and checks what becomes of the grade marks on
 * it. Most tests make their own board, give it a homework tool with hold(), press, and count what
 * shapes() finds. Where a board must be full first, stamp() puts trophies straight into the scene.
 * Whatever closes a message box is set up before the action that opens it. Boards joined by a
 * channel get each other's changes when it delivers. The touch screen is registered once for the
 * whole run.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "heldkeys.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtaskgood.h"

#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

/** What a teacher stamps onto homework: who may touch it, how many there may be, and what other boards see. */
class TestHomeworkMarks : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen.setType(QTouchDevice::TouchScreen);
        m_screen.setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(&m_screen);
    }
    // Qt keeps a pointer to the member, so the device has to leave Qt's list before the test
    // object is destroyed.
    void cleanupTestCase() { QWindowSystemInterface::unregisterTouchDevice(&m_screen); }

    // On the screen a new trophy goes on changing for about a second, while render() gives the
    // same picture from the start. Both kinds of picture are therefore taken before and after the
    // wait.
    void aTrophyPopsUpAndRests()
    {
        const ShownBoard board;
        hold(board, GradeGood);
        board.press({300, 300});
        board.release({300, 300});
        board.drag({{500, 200}, {600, 250}, {700, 300}});
        const QList<ZelXShape *> trophies = shapes(board);
        QCOMPARE(trophies.size(), 2);

        // A click places the trophy alone, a drag also a frame from its middle on.
        const QPoint besideTheTrophy(650, 250);
        const QImage shown = board->viewport()->grab().toImage();
        // (340, 340) is close to the click and still looks like the bare board at (100, 100). The
        // drag has its middle at (600, 250), so (650, 250) lies inside its frame.
        QCOMPARE(shown.pixelColor(340, 340), shown.pixelColor(100, 100));
        QVERIFY(shown.pixelColor(besideTheTrophy) != shown.pixelColor(100, 100));

        const auto grabTrophies = [&board] { return board->viewport()->grab({250, 150, 300, 200}).toImage(); };
        const auto paintPicture = [&board] {
            QImage picture(board->viewport()->size(), QImage::Format_RGB32);
            // A new QImage has undefined pixels. Without the fill, two equal renderings could
            // differ where nothing is painted.
            picture.fill(Qt::black);
            QPainter painter(&picture);
            board->render(&painter);
            return picture;
        };
        const QImage small = grabTrophies();
        const QImage picture = paintPicture();
        QTRY_VERIFY(grabTrophies() != small);
        QTest::qWait(1300);
        QCoreApplication::processEvents(); // on a loaded machine the last picture is still due
        const QImage resting = grabTrophies();
        QTest::qWait(150);
        QCOMPARE(grabTrophies(), resting);
        QCOMPARE(picture, paintPicture());

        int good = 0, bad = 0, right = 0, wrong = 0;
        board->getHomeworkGrade(good, bad, right, wrong);
        QCOMPARE(good, 2);
        board->slotUndo();
        QCOMPARE(shapes(board).size(), 1);
        board->slotRedo();
        QCOMPARE(shapes(board).size(), 2);
    }

    // One board plays both parts. With the flag it selects and deletes everything; without it the
    // rectangle can still be chosen and deleted, but none of the five marks.
    void onlyTheTeacherTouchesMarks()
    {
        const ShownBoard board;
        board->setCanDeleteHomeworkGradeIcon(true);
        for (HomeworkGrade grade : {GradeGood, GradeBad, GradeRight, GradeWrong, GradeHalfRight}) {
            hold(board, grade);
            const QPoint place(200 + 150 * shapes(board).size(), 300);
            board.press(place);
            board.release(place);
        }
        QCOMPARE(shapes(board).size(), 5);

        const BoardToolPen pen(ShapeRectangle, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        board.drag({{200, 450}, {250, 500}, {300, 550}});
        QCOMPARE(shapes(board).size(), 6);

        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        const auto selected = [&board] { return board->getSceneCtl()->getSelectedData().size(); };
        const auto band = [&board] { board.drag({{100, 200}, {500, 350}, {1200, 580}}); };
        const auto press = [&board](int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
            QTest::keyClick(board.get(), Qt::Key(key), modifiers);
        };
        band();
        QCOMPARE(selected(), 6);
        // Losing the right also empties the selection made before, or Delete could still reach the
        // marks in it.
        board->setCanDeleteHomeworkGradeIcon(false);
        QCOMPARE(selected(), 0);
        band();
        QCOMPARE(selected(), 1);
        press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(selected(), 1);
        press(Qt::Key_Delete);
        QCOMPARE(shapes(board).size(), 5);
        board->getScene()->deleteAllPermanentlyZelx(true, false);
        QCOMPARE(shapes(board).size(), 5);

        board->setCanDeleteHomeworkGradeIcon(true);
        press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(selected(), 5);
        press(Qt::Key_Delete);
        QVERIFY(board->isEmpty());
    }

    // The fingers start 40 apart, at x 480 and 520, and end 60 apart, at 460 and 520. The trophy
    // must grow by 60 / 40 = 1.5.
    void twoFingersScaleATrophy()
    {
        const ShownBoard board;
        board->setCanDeleteHomeworkGradeIcon(true);
        hold(board, GradeGood);
        board.drag({{400, 200}, {500, 250}, {600, 300}});
        ZelXShape *trophy = shapes(board).value(0);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        board->getSceneCtl()->clickSelect({500, 250});
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{trophy});
        const double width = trophy->getWidth();
        QWindow *window = board->windowHandle();
        QTest::touchEvent(window, &m_screen).press(0, {480, 250}, window).press(1, {520, 250}, window);
        for (int x : {470, 460})
            QTest::touchEvent(window, &m_screen).move(0, {x, 250}, window).stationary(1);
        QTest::touchEvent(window, &m_screen).release(0, {460, 250}, window).release(1, {520, 250}, window);
        QVERIFY2(qAbs(trophy->getWidth() - 1.5 * width) < 2, qPrintable(QString::number(trophy->getWidth() / width)));
        // The moves in between leave no steps of their own: one undo brings back the old width.
        board->slotUndo();
        QVERIFY(qAbs(trophy->getWidth() - width) < 1);
    }

    void copiesStayWithinTheLimits_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("limit");
        QTest::addColumn<bool>("byDrag");
        for (bool byDrag : {false, true}) {
            const char *way = byDrag ? "Ctrl drag" : "menu";
            QTest::addRow("trophy, %s", way) << int(ShapeGradeSticker) << 20 << byDrag;
            QTest::addRow("sound, %s", way) << int(ShapeAudio) << 10 << byDrag;
            QTest::addRow("film, %s", way) << int(ShapeVideo) << 5 << byDrag;
        }
    }
    // The board is filled to one below the limit. The first copy then fits without a word, and the
    // second is refused with a single message.
    void copiesStayWithinTheLimits()
    {
        QFETCH(int, type);
        QFETCH(int, limit);
        QFETCH(bool, byDrag);
        const ShownBoard board;
        board->setCanDeleteHomeworkGradeIcon(true);
        // Starts at 1, so with a limit of 5 there are 4 films and room for one copy.
        for (int i = 1; i < limit; ++i) {
            if (type == ShapeGradeSticker)
                stamp(board->getScene(), {50.0 + 55 * i, 100});
            else
                board->insertAudioAndVideo({{"file", "File", "", "", 1000, type == ShapeVideo}});
        }
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        int messages = 0;
        // A modal box can hold up the test until it is closed. The timer also fires in the event
        // loop of the box, closes it and counts it. The counter is declared before the timer and
        // so outlives it.
        QTimer closesMessages;
        connect(&closesMessages, &QTimer::timeout, this, [&messages] {
            if (QWidget *box = QApplication::activeModalWidget()) {
                ++messages;
                box->close();
            }
        });
        closesMessages.start(5);
        ZelXShape *original = shapes(board).first();
        const auto copy = [&board, original, byDrag] {
            board->getSceneCtl()->setSelectedData({original}, true);
            if (!byDrag) {
                board->getSceneCtl()->clickCopy();
                return;
            }
            // Lives until the lambda returns and so spans the press, both moves and the release.
            const HeldKeys ctrl(Qt::ControlModifier);
            const QPoint from = board->mapFromScene(original->getSceneRect().center());
            for (int status : {PointPress, PointMove, PointMove, PointRelease}) {
                const QPoint at = status == PointPress ? from : from + QPoint(20, 200);
                board->drawGeometry(
                    {1, at, board->viewport()->mapToGlobal(at), 1.0, GesturePen, PointStatus(status), PriorityNone});
            }
        };
        copy();
        QCOMPARE(shapes(board).size(), limit);
        QCOMPARE(messages, 0);
        copy();
        QCOMPARE(shapes(board).size(), limit);
        QTRY_COMPARE(messages, 1);
        QTest::qWait(20); // a second one would open now
        QCOMPARE(messages, 1);
    }

    // Checks the limit of 20 twice: when a tool places a mark, and when checkExceedTaskCount() is
    // asked. That returns true, with a message, if the given shapes no longer fit.
    void noMoreThanTheBoardTakes()
    {
        const ShownBoard board;
        board->setCanDeleteHomeworkGradeIcon(true);
        for (int i = 0; i < 20; ++i)
            stamp(board->getScene(), {100.0 + 50 * i, 100});
        int messages = 0;
        const auto countMessage = [&messages](ZelMessageBox *box) {
            ++messages;
            box->close();
        };
        hold(board, GradeGood);
        // Set before the press, since the box may open while the press is handled, and set anew
        // for the next box.
        whenBoxOpens(countMessage);
        board.press({300, 300});
        board.release({300, 300});
        QTRY_COMPARE(messages, 1);
        whenBoxOpens(countMessage);
        QVERIFY(board->checkExceedTaskCount({shapes(board).first()}));
        QTRY_COMPARE(messages, 2);
        QCOMPARE(shapes(board).size(), 20);

        board->getScene()->userRemoveShape(shapes(board).last(), true);
        QVERIFY(!board->checkExceedTaskCount({shapes(board).first()}));
    }

    void hostsMayCloseTheBoardUnderTheMessage_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }
    // The board goes away while its own press may still be running, so what follows the message
    // must not count on it.
    void hostsMayCloseTheBoardUnderTheMessage()
    {
        QFETCH(bool, byFinger);
        ShownBoard board;
        for (int i = 0; i < 20; ++i)
            stamp(board->getScene(), {100.0 + 50 * i, 100});
        hold(board, GradeGood);
        whenBoxOpens([&board](ZelMessageBox *box) {
            // Closing the board may take the box along. The pointer is then null, and the box must
            // not be touched.
            const QPointer<ZelMessageBox> message(box);
            board.close();
            if (message)
                message->close();
        });
        // No release follows, because there may be no window left to take it.
        if (byFinger)
            QTest::touchEvent(board->windowHandle(), &m_screen).press(0, {300, 300}, board->windowHandle());
        else
            board.press({300, 300});
        QTRY_VERIFY(!board.get());
    }

    // Commands wait in the channel until deliverAll(), so the first delivery can come in the
    // middle of a drawing.
    void allBoardsShowTheSame()
    {
        TestBoard a(1), b(2), late(3);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        Board::CommandDraw *drawing = a.press({100, 100}, ShapeGradeSticker);
        a.move(drawing, {{200, 150}});
        channel.deliverAll();
        QCOMPARE(b.content().size(), 1);
        a.move(drawing, {{300, 200}});
        a.release(drawing);
        a.draw({{400, 100}, {500, 200}}, ShapeGradeSticker);
        a.draw({{100, 300}, {500, 400}});
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());

        // The marks stay on every board.
        a.scene()->deleteAllPermanentlyZelx(true, false);
        channel.deliverAll();
        channel.join(late);
        QCOMPARE(a.content().size(), 2);
        QCOMPARE(b.content(), a.content());
        QCOMPARE(late.content(), a.content());
        // The clearing is no step to undo: the first undo takes one of the two trophies, the
        // second the other.
        for (int left : {1, 0}) {
            a.scene()->undo(true);
            channel.deliverAll();
            QCOMPARE(a.content().size(), left);
            QCOMPARE(b.content(), a.content());
        }
    }

    // Reads the record cut at each length, then filled up again to its full length with 0x7f. The
    // first leaves fields missing, the second gives wild values that a check of the length cannot
    // notice.
    void cutAndWildRecords()
    {
        TestBoard board;
        ZelXShape *trophy = board.draw({{100, 100}, {200, 150}}, ShapeGradeSticker);
        const QByteArray look = trophy->getLook();
        for (int length = 0; length <= look.size(); ++length) {
            const std::unique_ptr<ZelXShape> read(ZelXShape::createShape(ShapeGradeSticker, board.scene()));
            read->setLook(look.left(length));
            QVERIFY(read->getSceneRect().width() < 1000);
            read->setLook(look.left(length) + QByteArray(look.size() - length, '\x7f'));
            // Four such bytes read as an int are 2139062143, so a width taken from them as it
            // stands would break this bound.
            QVERIFY(read->getSceneRect().width() < 1e9);
        }
    }

private:
    // Gives the board a tool for this grade. The tool ends with this call, so the pointer is good
    // only while setBoardToolNew() runs.
    static void hold(const ShownBoard &board, HomeworkGrade grade)
    {
        const BoardToolHomework tool(grade);
        board->setBoardToolNew(&tool);
    }

    static QList<ZelXShape *> shapes(const ShownBoard &board) { return board->getScene()->getAllShapes(); }

    // Fills a board without a tool or mouse events. The trophy gets its place and is finished
    // before the scene takes it, so it arrives there as a complete shape.
    static void stamp(ZelGraphicsScene *scene, QPointF place)
    {
        ZelXShape *trophy = ZelXShape::createShape(ShapeGradeSticker, scene);
        trophy->drawPt(place, false, true);
        trophy->drawEnd();
        scene->userAddShape(trophy, true);
    }

    QTouchDevice m_screen;
};

QTEST_MAIN(TestHomeworkMarks)
#include "tst_homeworkmarks.moc"
