/*
 * Draws strokes with a simulated mouse, stylus or finger, lets the contact rest, and checks that
 * the board turns the stroke into a rectangle, triangle or line. A test keeps the contact down,
 * polls until the type of the item changes, then moves on to resize the shape and releases. Where
 * several boards take part, their records wait in a TestChannel until the test delivers them, so
 * an undo or a deletion can be placed between a sketch and its shape. The recognition timeout is a
 * setting shared by the whole program, so it is put back before each test.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "formsensehandler.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <QElapsedTimer>
#include <QTouchDevice>

#include <qpa/qwindowsysteminterface.h>

namespace {

using Way = QVector<QPoint>;

const char timeoutSetting[] = "ShapeRecognize/TimeoutToRecognize";

/** A point every 10 pixels. */
Way along(const Way &corners)
{
    // A side adds its start and a point for every further 10 pixels short of its end; the end
    // comes from the next side, or from the return line for the last corner. The first side of the
    // rectangle is about 200.01 long, so it gives 21 points, for 0 to 200. The last of them rounds
    // to (500, 202), which the next side adds again. There must be at least one corner.
    Way way;
    for (int i = 1; i < corners.size(); ++i) {
        const QLineF side(corners[i - 1], corners[i]);
        for (double done = 0; done < side.length(); done += 10)
            way.append(side.pointAt(done / side.length()).toPoint());
    }
    return way << corners.last();
}

// The corners are slightly off, and the closed outlines stop at (301, 204), near their start at
// (300, 200) but not on it. The last point is also where the pen rests, so a release at last()
// adds no movement.
const Way rectangle = along({{300, 200}, {500, 202}, {501, 320}, {299, 318}, {301, 204}});
const Way triangle = along({{300, 200}, {500, 210}, {340, 330}, {301, 204}});
const Way line = along({{100, 500}, {350, 540}});

/** A board with a pen in hand and many fingers. */
class SketchBoard : public TestBoard
{
public:
    explicit SketchBoard(quint8 deviceCode = 1)
        : TestBoard(deviceCode)
    {
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        view()->setBoardToolNew(&pen);
    }

    void point(PointStatus status, QPoint at, quint64 contact)
    {
        // The view position and the screen position describe the same spot. The contact number is
        // what keeps two fingers on one board apart.
        ZelXGesturePoint point(contact, at, view()->viewport()->mapToGlobal(at), 0.5, GesturePen, status, PriorityNone);
        point.setDeviceType(m_device);
        view()->drawGeometry(point);
    }
    // Has to come before sketch(), since a point takes the device at the moment it is sent.
    void takeStylus() { m_device = ZelXGesturePoint::Stylus; }
    void move(QPoint at, quint64 contact = 1) { point(PointMove, at, contact); }
    void release(QPoint at, quint64 contact = 1) { point(PointRelease, at, contact); }
    /** The pen stays down at the end. */
    void sketch(const Way &way, quint64 contact = 1)
    {
        // The first point is sent twice, as the press and as the first move. No release follows,
        // because the shape has to appear while the contact is still down.
        point(PointPress, way.first(), contact);
        for (const QPoint &at : way)
            move(at, contact);
    }

    /** The type of the only item. */
    int type() const { return typeOf(scene()->getAllShapes().value(0)); }
    // An empty board gives a null shape and so -1, which lets a comparison fail with a readable
    // value instead of crashing the test.
    static int typeOf(const ZelXShape *shape) { return shape ? shape->getType() : -1; }
    QList<ZelXShape *> selected() const { return view()->getSceneCtl()->getSelectedData(); }
    int count(int type) const
    {
        int found = 0;
        for (const ZelXShape *shape : scene()->getAllShapes())
            found += shape->getType() == type;
        return found;
    }

private:
    int m_device = ZelXGesturePoint::Mouse;
};

} // namespace

/** Strokes that become shapes while the pen rests, and what all boards see of it. */
class TestRecognisedStrokes : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The touch events of touch() name this device, so it is registered once before the first
        // test runs.
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position | QTouchDevice::Area);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }
    // Runs before each data row too, and so undoes the 0 that the first test writes into the same
    // setting.
    void init() { ZelSettings::instance()->setSetting(timeoutSetting, 20); }

    void restMakesAShapeThatThePenResizes_data()
    {
        QTest::addColumn<bool>("isFinger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }

    void restMakesAShapeThatThePenResizes()
    {
        QFETCH(bool, isFinger);
        ZelSettings::instance()->setSetting(timeoutSetting, 0); // no time at all counts as none given
        const ShownBoard board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineDashed);
        board->setBoardToolNew(&pen);
        // Both rows share the steps below. The finger goes through the window system and the mouse
        // through the helpers of the board, so the checks have to hold for either path.
        const auto send = [&](QPoint at, Qt::TouchPointState state) {
            if (isFinger)
                touch(board, at, state);
            else if (state == Qt::TouchPointMoved)
                board.move(at);
            else if (state == Qt::TouchPointPressed)
                board.press(at);
            else
                board.release(at);
        };
        const auto shape = [&] { return board->getScene()->getAllShapes().value(0); };

        send(rectangle.first(), Qt::TouchPointPressed);
        QElapsedTimer rest;
        for (const QPoint &at : rectangle) {
            // Started again before each move, so in the end it measures from just before the last
            // one, when the rest begins.
            rest.start();
            send(at, Qt::TouchPointMoved);
        }
        // Still the raw stroke right after the last move: the shape must come from resting, not
        // from the drawing itself.
        QCOMPARE(shape()->getType(), int(ShapeStroke));
        QTRY_COMPARE(shape()->getType(), int(ShapeRectangle));
        // With the setting at 0 the board has to fall back to a wait of its own, about half a
        // second. Had it taken the 0 literally, the shape would have come far sooner.
        QVERIFY(rest.elapsed() >= 490);
        // The shape counts as finished although the pen is still down, and it keeps the style,
        // colour and width of the pen that drew the stroke.
        QVERIFY(shape()->isDrawFinished() && shape()->getLineStyle() == 1);
        QCOMPARE(shape()->getLineColor(), QColor(Qt::red));
        QCOMPARE(shape()->getPenWidth(), 4);
        QVERIFY(qAbs(shape()->getWidth() - 200) < 5 && qAbs(shape()->getHeight() - 116) < 5);

        // From the resting point (301, 204) this is three pixels left and two up, too little to
        // change the width noticeably.
        send({298, 202}, Qt::TouchPointMoved);
        QVERIFY(qAbs(shape()->getWidth() - 200) < 5);
        for (int step = 10; step <= 100; step += 10)
            send({300 - step, 204 - step / 2}, Qt::TouchPointMoved);
        // The pen ends 100 pixels further left. If just the near side followed it, the width would
        // be about 300, so more than 350 means that the opposite side moves out as well.
        QVERIFY(shape()->getWidth() > 350);
        // The selection waits for the release. The release is at the last point of the loop, (200,
        // 154), so it does not resize the shape again.
        QVERIFY(board->getSceneCtl()->getSelectedData().isEmpty());
        send({200, 154}, Qt::TouchPointReleased);
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{shape()});

        // The next press beside it draws.
        for (int x = 700; x <= 900; x += 20)
            send({x, 500}, x == 700 ? Qt::TouchPointPressed : Qt::TouchPointMoved);
        send({900, 500}, Qt::TouchPointReleased);
        // With the first shape still selected, a press away from it has to start a new stroke and
        // drop the selection.
        QCOMPARE(board->getScene()->getShapeCountZelx(), 2);
        QVERIFY(board->getSceneCtl()->getSelectedData().isEmpty());
    }

    void aLineFollowsWithItsEndAndIsNotSelected()
    {
        SketchBoard board;
        board.sketch(line);
        QTRY_COMPARE(board.type(), int(ShapeLine));
        // The line runs right and down, so the top left of its rectangle is the start and the
        // bottom right is the end under the pen. The start has to stay within 6 units while the
        // end goes to (400, 600).
        for (const QPoint &at : along({{350, 540}, {400, 600}}))
            board.move(at);
        board.release({400, 600});
        const QRectF place = board.scene()->getAllShapes().first()->getSceneRect();
        QVERIFY(QLineF(place.bottomRight(), QPointF(400, 600)).length() < 6);
        QVERIFY(QLineF(place.topLeft(), QPointF(100, 500)).length() < 6);
        QVERIFY(board.selected().isEmpty());
    }

    void strokesOfAStylusBecomeShapesToo()
    {
        ZelSettings::instance()->setPressureLineFlag(true);
        SketchBoard board;
        board.takeStylus();
        board.sketch(rectangle);
        // Switched off before the first check, because a failing QCOMPARE leaves the function and
        // the flag would stay on for the tests that follow.
        ZelSettings::instance()->setPressureLineFlag(false);
        QCOMPARE(board.type(), int(ShapePressureStroke));
        QTRY_COMPARE(board.type(), int(ShapeRectangle));
        board.release(rectangle.last());
        // One undo removes shape and sketch together, as the pen was released where it rested and
        // there is no resize step.
        board.scene()->undo();
        QVERIFY(board.content().isEmpty());
    }

    void boardsStayAlikeOnASlowChannel()
    {
        TestChannel channel;
        SketchBoard first(1), second(2);
        channel.join(first);
        channel.join(second);
        // Delivers what is waiting before it compares, so it must not be used where a test relies
        // on records still being under way.
        const auto areAlike = [&] {
            channel.deliverAll();
            return first.content() == second.content();
        };
        first.sketch(triangle);
        channel.deliverAll();
        QCOMPARE(second.type(), int(ShapeStroke));
        QTRY_COMPARE(first.type(), int(ShapeTriangle));
        // The first board has its triangle already, but the record is not delivered yet, so the
        // second one goes on showing the stroke.
        QCOMPARE(second.type(), int(ShapeStroke));
        QVERIFY(areAlike());
        QCOMPARE(second.type(), int(ShapeTriangle));
        const double width = second.scene()->getAllShapes().first()->getWidth();
        for (int i = 1; i < 8; ++i)
            first.move({300 - 5 * i, 200 - 5 * i});
        QVERIFY(areAlike());
        QVERIFY(second.scene()->getAllShapes().first()->getWidth() > width + 10);
        first.release({265, 165});
        QVERIFY(areAlike());

        // The resize is a step, the sketch with its shape is another one.
        for (SketchBoard *board : {&first, &second}) {
            board->scene()->undo();
            QVERIFY(areAlike());
            QVERIFY(qAbs(first.scene()->getAllShapes().value(0)->getWidth() - width) < 0.1);
            board->scene()->undo();
            QVERIFY(areAlike());
            QVERIFY(first.content().isEmpty());
            board->scene()->redo();
            board->scene()->redo();
            QVERIFY(areAlike());
            QCOMPARE(first.type(), int(ShapeTriangle));
        }

        SketchBoard late(3);
        channel.join(late);
        // Compared straight after the join, with no delivery in between. Later checks compare this
        // board separately, since areAlike() covers just the first two.
        QCOMPARE(late.content(), first.content());
        // After a reconnect the boards hear everything once more.
        channel.replay(first);
        channel.replay(second);
        QVERIFY(areAlike());
        QCOMPARE(first.type(), int(ShapeTriangle));
        // Two undos still have to empty the boards, which shows that the replayed records added no
        // steps of their own.
        for (int step = 0; step < 2; ++step) {
            second.scene()->undo();
            QVERIFY(areAlike());
            QCOMPARE(late.content(), first.content());
        }
        QVERIFY(first.content().isEmpty());
        second.scene()->redo();
        QVERIFY(areAlike());
        QCOMPARE(late.content(), first.content());
        // A single redo brings back the triangle and not the raw stroke, because both belong to
        // one step.
        QCOMPARE(second.type(), int(ShapeTriangle));
    }

    /** The sketch is whole on the other board, and its shape is still on the way there. */
    void deletionThatCrossesTheShape()
    {
        TestChannel channel;
        SketchBoard first(1), second(2);
        channel.join(first);
        channel.join(second);
        first.sketch(triangle);
        channel.deliverAll();
        QTRY_COMPARE(first.type(), int(ShapeTriangle));
        first.release(triangle.last());
        // Lets through just part of the queue: the check below wants the sketch finished on the
        // second board but not yet a triangle.
        channel.deliver(1);
        ZelXShape *sketch = second.scene()->getAllShapes().value(0);
        QVERIFY(sketch && sketch->getType() == ShapeStroke && sketch->isDrawFinished());
        second.view()->getSceneCtl()->setSelectedData({sketch}, false);
        second.view()->getSceneCtl()->deleteSelected();
        QVERIFY(second.content().isEmpty());
        channel.deliverAll();
        QVERIFY(first.content().isEmpty() && second.content().isEmpty());
        for (SketchBoard *board : {&second, &first}) {
            board->scene()->undo();
            channel.deliverAll();
            QCOMPARE(first.content(), second.content());
            // The second board deleted a stroke, yet the undo has to bring back the triangle on
            // both, so a shape that arrives for a deleted sketch must not get lost.
            QCOMPARE(first.type(), int(ShapeTriangle));
            board->scene()->redo();
            channel.deliverAll();
            QVERIFY(first.content().isEmpty() && second.content().isEmpty());
        }
    }

    /** The sketch has gone by the time its shape comes. */
    void undoThatCrossesTheShape()
    {
        TestChannel channel;
        SketchBoard first(1), second(2);
        channel.join(first);
        channel.join(second);
        first.sketch(triangle);
        channel.deliverAll();
        // The first board does not hear of this undo until the next delivery, so it goes on to
        // recognise a sketch that the second board no longer has.
        second.scene()->undo();
        QVERIFY(second.content().isEmpty());
        QTRY_COMPARE(first.type(), int(ShapeTriangle));
        channel.deliverAll();
        first.release(triangle.last());
        channel.deliverAll();
        QVERIFY(first.content().isEmpty() && second.content().isEmpty());
        for (SketchBoard *board : {&second, &first}) {
            board->scene()->redo();
            channel.deliverAll();
            QCOMPARE(first.content(), second.content());
            // Unlike after a deletion, the redo gives the plain stroke: a shape that came after
            // the undo is not part of the step.
            QCOMPARE(first.type(), int(ShapeStroke));
            board->scene()->undo();
            channel.deliverAll();
            QVERIFY(first.content().isEmpty() && second.content().isEmpty());
        }
    }

    void twoPeopleAtOnePanel()
    {
        TestChannel channel;
        SketchBoard board(1), other(2);
        channel.join(board);
        channel.join(other);
        board.sketch(rectangle, 1);
        // The other one goes on writing while the first finger rests.
        board.point(PointPress, {700, 100}, 2);
        int x = 700;
        // The lambda is there to get a timer that is already running into the head of the loop.
        // The loop ends with the rectangle or after five seconds, so a failure cannot hang the
        // test.
        for (QElapsedTimer timer =
                 [] {
                     QElapsedTimer t;
                     t.start();
                     return t;
                 }();
             board.count(ShapeRectangle) == 0 && !timer.hasExpired(5000);) {
            // Moves right in steps of 3 while y runs through a sawtooth from 100 to 139, for
            // example (703, 123), so the second contact does not come to rest. At x = 1201 it
            // stops advancing.
            x = x < 1200 ? x + 3 : x;
            board.move({x, 100 + x % 40}, 2);
            QTest::qWait(2);
        }
        QCOMPARE(board.count(ShapeRectangle), 1);
        const auto width = [&board] {
            for (const ZelXShape *shape : board.scene()->getAllShapes()) {
                if (shape->getType() == ShapeRectangle)
                    return shape->getWidth();
            }
            return 0.0;
        };
        const double before = width();
        board.move({700, 400}, 2);
        // A move of the second contact must not resize the rectangle, which belongs to the first.
        QCOMPARE(width(), before);
        board.release(rectangle.last(), 1);
        // A release normally selects the shape, but not while another contact is still writing.
        QVERIFY(board.selected().isEmpty());
        board.move({800, 420}, 2);
        board.move({900, 400}, 2);
        board.release({900, 400}, 2);
        QCOMPARE(board.count(ShapeStroke), 1);
        // The rectangle ends near y = 320, so a bottom beyond 400 can come only from the other
        // stroke, which went on to y = 420. Uniting both rectangles avoids relying on the order of
        // the shapes.
        QVERIFY(board.scene()
                    ->getAllShapes()
                    .last()
                    ->getSceneRect()
                    .united(board.scene()->getAllShapes().first()->getSceneRect())
                    .bottom() > 400);
        channel.deliverAll();
        QCOMPARE(other.content(), board.content());
        QVERIFY(board.selected().isEmpty());
    }

    /** One pixel of a view at half size is two units of the scene. */
    void handsTremble()
    {
        SketchBoard board;
        board.view()->scale(0.5, 0.5);
        ZelXShape *stroke = board.draw({{100, 100}, {300, 100}});
        FormSenseHandler handler(board.view());
        int recognised = 0;
        connect(&handler, &FormSenseHandler::recognitionFinish, this, [&recognised] { ++recognised; });
        handler.startRecognize(dynamic_cast<QObject *>(stroke), QString());
        handler.updatePoint({300, 100});
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; recognised == 0 && !timer.hasExpired(3000); ++i) {
            // Swings between 298 and 302 around the resting point 300. That is 2 units, or one
            // pixel at this scale, to either side, and must still count as resting, although the
            // updates come far more often than the timeout of 20.
            handler.updatePoint({i % 2 ? 302.0 : 298.0, 100});
            QTest::qWait(1);
        }
        QCOMPARE(recognised, 1);
    }

private:
    void touch(const ShownBoard &board, QPoint place, Qt::TouchPointState state)
    {
        QWindowSystemInterface::TouchPoint finger;
        finger.id = 1;
        finger.state = state;
        finger.area = QRectF(0, 0, 10, 10);
        finger.area.moveCenter(board->mapToGlobal(place));
        m_time += 10;
        // Synchronous delivery handles the event before the call returns, so a test can check the
        // board on its next line. The time rises by 10 per event and is not reset between tests.
        QWindowSystemInterface::handleTouchEvent<QWindowSystemInterface::SynchronousDelivery>(
            board->window()->windowHandle(), m_time, m_screen, {finger});
    }

    QTouchDevice *m_screen = nullptr;
    ulong m_time = 1000;
};

QTEST_MAIN(TestRecognisedStrokes)

#include "tst_recognisedstrokes.moc"
