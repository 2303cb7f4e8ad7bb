/*
 * Feeds pen, mouse, touch and tablet input into a drawing board and checks the shapes and the
 * records that come out of it. A test usually builds a board with a pen set, sends a press, some
 * moves and a release with one contact number, and then reads the scene. Where sending matters, a
 * channel is joined before the first press and collects the records; delivering them lets a second
 * board be compared with the first. Several tests break the normal order on purpose, by ending a
 * stroke from inside a signal, by changing the tool or by deleting the running command.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "heldkeys.h"
#include "input/inputmngr.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxmarkpen.h"
#include "zelx/zelxtraceline.h"

#include <QWindow>

#include <qpa/qwindowsysteminterface.h>

namespace {

// Index of the byte in a sent record that phasesOf reads and the tests compare with the Board
// phases. A record therefore needs at least 19 bytes, since at() does not accept an index past the
// end.
constexpr int PhaseOffset = 18;

/** A board with a pen in hand and a pointer above it. What it sends waits in the channel. */
class PenBoard : public TestBoard
{
public:
    // The tool is set here, so a test can press at once. Tests that join two boards to one channel
    // give them different device codes, 1 and 2.
    explicit PenBoard(ShapeType shape = ShapeStroke, quint8 deviceCode = 1)
        : TestBoard(deviceCode)
    {
        const BoardToolPen pen(shape, 4, Qt::white, LineSolid);
        view()->setBoardToolNew(&pen);
    }

    // Hands a point straight to the view without any window event, so the contact number, the
    // confirmation and the device are exactly what the test says. The contact number ties a press
    // to its moves and its release; points with another number belong to another stroke.
    void point(PointStatus status, QPoint at, quint64 contact = 1, bool confirmed = true,
               int device = ZelXGesturePoint::Mouse)
    {
        ZelXGesturePoint point(contact, at, view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone);
        point.setIsConfirmed(confirmed);
        point.setDeviceType(device);
        view()->drawGeometry(point);
    }
    void press(QPoint at, quint64 contact = 1) { point(PointPress, at, contact); }
    void move(QPoint at, quint64 contact = 1) { point(PointMove, at, contact); }
    void release(QPoint at, quint64 contact = 1) { point(PointRelease, at, contact); }

    // Gives null when there is no shape at the index, because value() falls back to a null
    // pointer, and also when the shape is of another class, because the cast fails. A test that is
    // not sure of the shape checks the pointer first.
    template <typename Item>
    Item *item(int index = 0) const
    {
        return dynamic_cast<Item *>(scene()->getAllShapes().value(index));
    }
};

// Keeps the order of the records, so a test can compare the whole sequence or just count one
// phase.
QList<int> phasesOf(const QList<QByteArray> &records)
{
    QList<int> phases;
    for (const QByteArray &record : records)
        phases.append(record.at(PhaseOffset));
    return phases;
}

} // namespace

// Each test builds its own boards, so no shapes carry over from one test to the next. The settings
// object and the touch device do outlive a test.
class TestInputMngr : public QObject
{
    Q_OBJECT

private slots:
    void aTapDrawsNoShape_data()
    {
        QTest::addColumn<ShapeType>("shape");
        for (const ShapeType shape : {ShapeLine, ShapeRectangle, ShapeEllipse, ShapeCircle})
            QTest::addRow("%d", shape) << shape;
    }

    /** A shape without a size would be an item that nobody sees. */
    void aTapDrawsNoShape()
    {
        QFETCH(ShapeType, shape);
        PenBoard board(shape);
        TestChannel channel;
        channel.join(board);
        board.press({100, 100});
        board.move({102, 101});
        board.release({102, 101});
        // A drag of 2 by 1 pixels counts as a tap. It must leave nothing in the scene and must not
        // have sent a start record either, or another board would hold a shape that this one
        // lacks.
        QVERIFY(channel.waiting().isEmpty());
        QVERIFY(board.scene()->getAllShapes().isEmpty());

        board.press({100, 100});
        // The same small move as in the tap, now followed by a long one. Being too small at first
        // must not end the drag: at 60 by 50 pixels the shape has to appear.
        board.move({102, 101});
        board.move({160, 150});
        board.release({160, 150});
        QCOMPARE(board.scene()->getAllShapes().size(), 1);
    }

    void strokeFollowsThePointer()
    {
        PenBoard board;
        board.press({100, 100});
        board.move({200, 120});
        board.move({300, 100});
        board.release({300, 100});
        auto *stroke = board.item<ZelXTraceline>();
        QVERIFY(stroke);
        QVERIFY(stroke->isDrawFinished());
        QCOMPARE(stroke->getPoints().first(), QPointF(100, 100));
        QCOMPARE(stroke->getPoints().last(), QPointF(300, 100));
        // The middle point is checked as well, since a straight line from the first point to the
        // last would pass the two checks above.
        QVERIFY(stroke->getPoints().contains(QPointF(200, 120)));
    }

    void mouseFingerAndStylusDraw_data()
    {
        QTest::addColumn<int>("device");
        QTest::newRow("mouse") << int(ZelXGesturePoint::Mouse);
        QTest::newRow("finger") << int(ZelXGesturePoint::Finger);
        QTest::newRow("stylus") << int(ZelXGesturePoint::Stylus);
    }

    /** Events of the window system, so that the whole way to the board is in it. */
    void mouseFingerAndStylusDraw()
    {
        QFETCH(int, device);
        PenBoard board;
        ZelGraphicsView *view = board.view();
        view->getScene()->setHasAuthority(true);
        view->show();
        // The native window that receives the events exists once the view is shown; before that
        // windowHandle() may be null.
        QVERIFY(QTest::qWaitForWindowExposed(view));
        QWindow *window = view->windowHandle();
        // Static, so that the data rows share one registered device instead of adding another for
        // each row.
        static QTouchDevice *screen = QTest::createTouchDevice();
        const auto send = [&](PointStatus status, QPoint at) {
            if (device == ZelXGesturePoint::Finger) {
                // The last argument turns off the automatic commit in the destructor. The event is
                // sent by the explicit commit below, and sent once.
                QTest::QTouchEventSequence touch = QTest::touchEvent(window, screen, false);
                if (status == PointPress)
                    touch.press(0, at, window);
                else if (status == PointMove)
                    touch.move(0, at, window);
                else
                    touch.release(0, at, window);
                touch.commit();
            } else if (device == ZelXGesturePoint::Stylus) {
                // Tablet events carry no press or release of their own. Qt derives them from a
                // change in the buttons, so the release is the event in which no button is down
                // any more.
                const Qt::MouseButtons buttons = status == PointRelease ? Qt::NoButton : Qt::LeftButton;
                QWindowSystemInterface::handleTabletEvent(window, at, window->mapToGlobal(at), QTabletEvent::Stylus,
                                                          QTabletEvent::Pen, buttons, 0.5, 0, 0, 0, 0, 0, 1);
                // The tablet event is queued by default. It has to be delivered before the next
                // one is made, as the mouse helpers do for theirs.
                QCoreApplication::processEvents();
            } else if (status == PointPress) {
                QTest::mousePress(window, Qt::LeftButton, Qt::NoModifier, at);
            } else if (status == PointMove) {
                QTest::mouseMove(window, at);
            } else {
                QTest::mouseRelease(window, Qt::LeftButton, Qt::NoModifier, at);
            }
        };
        send(PointPress, {100, 100});
        // Ten moves, from x 120 to x 300. The release then comes at the place of the last move, so
        // the stroke must end at exactly (300, 100).
        for (int x = 120; x <= 300; x += 20)
            send(PointMove, {x, 100});
        send(PointRelease, {300, 100});

        // Qt can make mouse events out of touch and tablet events that nobody accepts. If those
        // drew too, there would be a second shape.
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
        auto *stroke = board.item<ZelXTraceline>();
        QVERIFY(stroke && stroke->isDrawFinished());
        QCOMPARE(stroke->getPoints().first(), QPointF(100, 100));
        QCOMPARE(stroke->getPoints().last(), QPointF(300, 100));
    }

    void strokeGrowsOnTheOtherBoard()
    {
        PenBoard board(ShapeStroke, 1);
        PenBoard other(ShapeStroke, 2);
        TestChannel channel;
        channel.join(board);
        channel.join(other);
        board.press({100, 100});
        int points = 0;
        // Twenty moves from x 110 to x 300, with y rising from 111 to 130. The records are
        // delivered after each move, while the pen is still down.
        for (int x = 110; x <= 300; x += 10) {
            board.move({x, 100 + x / 10});
            channel.deliverAll();
            auto *copy = other.item<ZelXTraceline>();
            QVERIFY(copy);
            // The copy must be longer after every single move. A board that saved its points for
            // the release would fail here, although the finished strokes would be equal.
            QVERIFY(copy->getPoints().size() > points);
            points = copy->getPoints().size();
        }
        board.release({310, 100});
        channel.deliverAll();
        // The release adds a place that no move has reported, (310, 100). Comparing all the points
        // shows that the end arrives as well, not just the moves.
        QCOMPARE(other.item<ZelXTraceline>()->getPoints(), board.item<ZelXTraceline>()->getPoints());
        QCOMPARE(other.content(), board.content());
        QVERIFY(other.item<ZelXTraceline>()->isDrawFinished());
    }

    void twoContactsDrawAtOnce()
    {
        PenBoard board;
        TestChannel channel;
        channel.join(board);
        board.press({100, 100}, 1);
        board.press({100, 300}, 2);
        board.move({200, 100}, 1);
        board.move({200, 300}, 2);
        board.release({200, 100}, 1);
        // Lifting the first contact finishes its own stroke alone; the second has sent no finish
        // yet and goes on to x 300.
        QCOMPARE(phasesOf(channel.waiting()).count(Board::PhaseFinished), 1);
        board.move({300, 300}, 2);
        board.release({300, 300}, 2);
        QCOMPARE(phasesOf(channel.waiting()).count(Board::PhaseFinished), 2);

        QCOMPARE(board.scene()->getShapeCountZelx(), 2);
        // The ends are looked up without regard to which stroke comes first in the scene.
        const QList<QPointF> ends{board.item<ZelXTraceline>(0)->getPoints().last(),
                                  board.item<ZelXTraceline>(1)->getPoints().last()};
        QVERIFY(ends.contains(QPointF(200, 100)));
        QVERIFY(ends.contains(QPointF(300, 300)));
    }

    void pressOfAContactThatStillDrawsOnlyEndsItsStroke()
    {
        PenBoard board;
        board.press({100, 100});
        board.move({200, 100});
        // The contact has not been released, so this press closes the running stroke and starts
        // none. The move and the release that follow find no stroke, which leaves one shape whose
        // end is still (200, 100) and not (400, 400).
        board.press({400, 400});
        QVERIFY(board.item<ZelXTraceline>()->isDrawFinished());
        board.move({500, 400});
        board.release({500, 400});
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
        QCOMPARE(board.item<ZelXTraceline>()->getPoints().last(), QPointF(200, 100));
    }

    void unconfirmedTapLeavesNothing()
    {
        PenBoard board;
        TestChannel channel;
        channel.join(board);
        const int items = board.view()->getItemCount();
        board.point(PointPress, {100, 100}, 1, false);
        // An unconfirmed press already shows an item, so the user sees ink without delay. After a
        // release that was never confirmed the item must be gone again, and no record may have
        // been sent for it.
        QVERIFY(board.view()->getItemCount() > items);
        board.point(PointMove, {101, 100}, 1, false);
        board.point(PointRelease, {101, 100}, 1, false);
        QCOMPARE(board.view()->getItemCount(), items);
        QVERIFY(channel.waiting().isEmpty());
    }

    // Alt turns the pen into a circle but leaves the line tool alone. A stylus turns the pen into
    // a pressure stroke, unless Shift is held. The enums travel as int, so they need no
    // registration as column types.
    void keysAndDeviceChooseTheShape_data()
    {
        QTest::addColumn<int>("tool");
        QTest::addColumn<int>("keys");
        QTest::addColumn<int>("device");
        QTest::addColumn<int>("shape");
        const int mouse = ZelXGesturePoint::Mouse;
        const int stylus = ZelXGesturePoint::Stylus;
        QTest::newRow("pen") << int(ShapeStroke) << 0 << mouse << int(ShapeStroke);
        QTest::newRow("pen, Alt") << int(ShapeStroke) << int(Qt::AltModifier) << mouse << int(ShapeCircle);
        QTest::newRow("line, Alt") << int(ShapeLine) << int(Qt::AltModifier) << mouse << int(ShapeLine);
        QTest::newRow("ellipse") << int(ShapeEllipse) << 0 << mouse << int(ShapeEllipse);
        QTest::newRow("stylus") << int(ShapeStroke) << 0 << stylus << int(ShapePressureStroke);
        QTest::newRow("stylus, Shift") << int(ShapeStroke) << int(Qt::ShiftModifier) << stylus << int(ShapeStroke);
    }

    void keysAndDeviceChooseTheShape()
    {
        QFETCH(int, tool);
        QFETCH(int, keys);
        QFETCH(int, device);
        QFETCH(int, shape);
        PenBoard board{ShapeType(tool)};
        // The settings are shared by the whole process and the end of this test switches the flag
        // off, so each row has to switch it on again.
        ZelSettings::instance()->setPressureLineFlag(true);
        {
            // The scope closes right after the press. The moves and the release come without the
            // keys, so the shape has to be settled when the pen touches down.
            const HeldKeys held{Qt::KeyboardModifiers(keys)};
            board.point(PointPress, {100, 100}, 1, true, device);
        }
        board.point(PointMove, {300, 200}, 1, true, device);
        board.point(PointRelease, {300, 200}, 1, true, device);
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
        QCOMPARE(board.item<ZelXShape>()->getType(), shape);

        // With the flag off, a stylus without any key must no longer give a pressure stroke. The
        // new shape is the second in the scene, hence index 1.
        ZelSettings::instance()->setPressureLineFlag(false);
        board.point(PointPress, {100, 300}, 1, true, ZelXGesturePoint::Stylus);
        board.point(PointRelease, {300, 300}, 1, true, ZelXGesturePoint::Stylus);
        QVERIFY(board.item<ZelXShape>(1)->getType() != ShapePressureStroke);
    }

    void straightPieceKeepsItsEndWhenThePenLiftsFirst_data()
    {
        QTest::addColumn<int>("tool");
        QTest::newRow("pen") << int(ShapeStroke);
        QTest::newRow("highlighter") << int(ShapeHighlighter);
    }

    void straightPieceKeepsItsEndWhenThePenLiftsFirst()
    {
        QFETCH(int, tool);
        PenBoard board{ShapeType(tool)};
        board.press({100, 100});
        // Shift goes down after the press and stays held past the release, so the straight piece
        // is still open when the pen lifts.
        const HeldKeys held(Qt::ShiftModifier);
        for (int x = 110; x <= 400; x += 10)
            board.move({x, 100 + x % 20});
        board.release({400, 100});
        auto *stroke = board.item<ZelXStrokeBase>();
        QVERIFY(stroke);
        QCOMPARE(stroke->getPoints().last(), QPointF(400, 100));
        for (const QPointF &point : stroke->getPoints())
            QCOMPARE(point.y(), 100.0);
    }

    void pointsOutsideTheBoardAreNotDrawn()
    {
        PenBoard board;
        // A press outside the board starts nothing, so the move and the release inside it have no
        // stroke to extend.
        board.press({-10, 100});
        board.move({100, 100});
        board.release({200, 100});
        QCOMPARE(board.scene()->getShapeCountZelx(), 0);

        // A release ends the stroke wherever it is.
        board.press({100, 100});
        board.move({200, 100});
        // Neither this move nor the release at the same place may add a point, which is why the
        // end stays at (200, 100).
        board.move({1400, 100});
        board.release({1400, 100});
        auto *stroke = board.item<ZelXTraceline>();
        QVERIFY(stroke && stroke->isDrawFinished());
        QCOMPARE(stroke->getPoints().last(), QPointF(200, 100));
    }

    void hostThatChangesTheToolEndsTheStrokeOnce()
    {
        // Declared before the board, so it outlives the view whose signal handler holds a
        // reference to it.
        bool changed = false;
        PenBoard board;
        TestChannel channel;
        channel.join(board);
        ZelGraphicsView *view = board.view();
        view->setDataModifiedNotice(true);
        connect(view, &ZelGraphicsView::dataModified, view, [view, &changed] {
            if (changed)
                return;
            // Set before the tool is changed, because the change may itself modify data and come
            // back into this handler.
            changed = true;
            const BoardToolBase select(ZelPainterBase::ModeSelect);
            view->setBoardToolNew(&select);
        });
        board.press({100, 100});
        QVERIFY(changed);
        board.move({200, 100});
        board.release({200, 100});
        // The stroke is ended from inside its own press. The later move and release must add no
        // record, so exactly one start and one finish remain, in that order.
        QCOMPARE(phasesOf(channel.waiting()), QList<int>({Board::PhaseStart, Board::PhaseFinished}));
    }

    void strokeMayEndWhileTheHostLooksAtItsFirstPoint()
    {
        PenBoard board;
        PenBoard other(ShapeStroke, 2);
        TestChannel channel;
        channel.join(board);
        channel.join(other);
        board.view()->setDataModifiedNotice(true);
        bool isAsked = false;
        connect(board.view(), &ZelGraphicsView::dataModified, board.view(), [&board, &isAsked] {
            // exchange() sets the flag and returns its old value, so the calls below, which may
            // raise the same signal, do not run this part again.
            if (std::exchange(isAsked, true))
                return;
            // A dialog keeps the event loop running.
            board.move({200, 100});
            board.release({300, 100});
        });
        board.press({100, 100});
        QVERIFY(isAsked);
        // The move and the release ran inside the press. Even so the start has to be the first
        // record, or the other board would get points for a stroke it does not know.
        QCOMPARE(phasesOf(channel.waiting()).first(), int(Board::PhaseStart));
        QCOMPARE(phasesOf(channel.waiting()).count(Board::PhaseFinished), 1);
        channel.deliverAll();
        QCOMPARE(other.content(), board.content());
        QCOMPARE(other.item<ZelXTraceline>()->getPoints().last(), QPointF(300, 100));
        // The same contact must be able to draw again; nothing of the nested stroke may be left to
        // swallow this press.
        board.press({100, 300});
        board.release({300, 300});
        QCOMPARE(board.scene()->getShapeCountZelx(), 2);
    }

    void hostMayChangeThePaintModeUnderThePen()
    {
        PenBoard board;
        board.press({100, 100});
        board.move({200, 100});
        board.view()->setPaintMode(ZelPainterBase::ModeSelect);
        // Leaving the pen mode finishes the running stroke. Finishing it must not put the old mode
        // back, which the next check covers.
        QVERIFY(board.item<ZelXTraceline>()->isDrawFinished());
        QCOMPARE(board.view()->getPaintMode(), ZelPainterBase::ModeSelect);
    }

    void strokeWhoseCommandIsGoneIsForgotten()
    {
        PenBoard board;
        board.press({100, 100});
        // Takes the command away in the middle of the stroke. The move and the release for the
        // same contact must not reach the deleted object.
        delete board.item<ZelXTraceline>()->getDrawCommand();
        board.move({200, 100});
        board.release({200, 100});
        board.press({300, 300});
        board.release({300, 300});
        // The abandoned stroke is still in the scene, and the next press has started a second one.
        QCOMPARE(board.scene()->getShapeCountZelx(), 2);
    }
};

// Widgets need a QApplication, which this macro creates before it runs the tests.
QTEST_MAIN(TestInputMngr)
#include "tst_inputmngr.moc"
