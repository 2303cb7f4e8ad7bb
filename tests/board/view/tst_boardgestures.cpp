/*
 * Sends made-up touch, mouse and gesture input to a board in a shown window and checks what comes
 * of it: shapes, selection, text, page position or painted pixels. Touches are built by contact
 * and delivered by report; touch, drawWithFinger, box and wipe put whole gestures together from
 * these. Delivery is synchronous, so a test can check its result right after the last event. The
 * touch device must be registered before the first touch, and one clock, m_time, runs on through
 * all tests, so that event times only grow.
 */
#include "LinkEngine/model.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/organization.h"
#include "boardtest.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxtext.h"

#include <QScroller>
#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

#include <cmath>

/** Fingers, palms, kinetic scrolling and the knob, as they reach a board in a window. */
class TestBoardGestures : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this once before the first test, so all tests share the one device. Area is
    // among its capabilities because the size of a contact matters here: 10 stands for a fingertip
    // and 80 for a palm.
    void initTestCase()
    {
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position | QTouchDevice::Area);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }

    // The box must not leave a stroke behind from either finger, not even from the moment before
    // they part.
    void twoFingersSelectAndLeaveNoInk()
    {
        const ShownBoard board;
        takePen(board);
        board->setEnableTwoFingerSelect(true);
        box(board, {200, 200}, {600, 500});
        QCOMPARE(inkCount(board), 0);
        // The pen stays in hand.
        drawWithFinger(board, {700, 100});
        QCOMPARE(inkCount(board), 1);
    }

    /** The pen stays in hand: what lies in the box is edited, and the next press beside it draws. */
    void twoFingersSelectForTheMoment()
    {
        const ShownBoard board;
        takePen(board);
        board->setEnableTwoFingerSelect(true);
        // The stroke runs from (300, 300) to (500, 300), so the box from (250, 250) to (600, 400)
        // takes it in whole.
        drawWithFinger(board, {300, 300});
        ZelXShape *stroke = board->getScene()->getAllShapes().value(0);
        const QRectF place = stroke->getSceneRect();
        box(board, {250, 250}, {600, 400});
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{stroke});

        // The finger comes down on the selected stroke, so its way of 100 down moves the stroke.
        // The count stays at 1, which shows that the pen drew nothing meanwhile.
        touch(board, {{400, 300}}, Qt::TouchPointPressed);
        touch(board, {{400, 350}}, Qt::TouchPointMoved);
        touch(board, {{400, 400}}, Qt::TouchPointMoved);
        touch(board, {{400, 400}}, Qt::TouchPointReleased);
        QCOMPARE(inkCount(board), 1);
        QCOMPARE(stroke->getSceneRect().top(), place.top() + 100);

        // This press lies outside the selection. It has to drop the selection and begin a stroke
        // at once, without a tap in between.
        drawWithFinger(board, {700, 100});
        QCOMPARE(inkCount(board), 2);
        QVERIFY(board->getSceneCtl()->getSelectedData().isEmpty());
        QCOMPARE(board->getPaintMode(), ZelPainterBase::ModePen);
    }

    void twoFingersScaleTheSelection()
    {
        const ShownBoard board;
        const BoardToolPen pen(ShapeRectangle, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        drawWithFinger(board, {300, 300}, {100, 80});
        ZelXShape *rectangle = board->getScene()->getAllShapes().value(0);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        // The rectangle reaches from (300, 300) to (400, 380), and the click lands in the middle
        // of its top edge.
        board->getSceneCtl()->clickSelect({350, 300});
        const double width = rectangle->getWidth();
        const QPointF centre = rectangle->getSceneRect().center();
        // The fingers part from 40 to 60, a factor of 1.5. The second pinch starts from the width
        // the first one left, so it ends at 2.25 times the original width.
        for (int pinch = 1; pinch <= 2; ++pinch) {
            touch(board, {{330, 340}, {370, 340}}, Qt::TouchPointPressed);
            touch(board, {{320, 340}, {370, 340}}, Qt::TouchPointMoved);
            touch(board, {{310, 340}, {370, 340}}, Qt::TouchPointMoved);
            touch(board, {{310, 340}, {370, 340}}, Qt::TouchPointReleased);
            const double expected = width * std::pow(1.5, pinch);
            QVERIFY2(qAbs(rectangle->getWidth() - expected) < 1, qPrintable(QString::number(rectangle->getWidth())));
            // The middle between the fingers wanders from x 350 to 340, yet the rectangle grows
            // about its own centre.
            QVERIFY((rectangle->getSceneRect().center() - centre).manhattanLength() < 1);
        }
        // Each pinch is one step.
        board->slotUndo();
        // One undo returns from 2.25 to 1.5 times the width. If each move were a step of its own,
        // the width would differ; if both pinches were one step, it would be back at the start.
        QVERIFY(qAbs(rectangle->getWidth() - width * 1.5) < 1);
        QCOMPARE(inkCount(board), 1);
    }

    void fingersMoveAndScaleANewPicture()
    {
        const ShownBoard board;
        takePen(board);
        QPixmap photo(200, 100);
        photo.fill(Qt::red);
        QPointF corner(300, 300);
        // The picture covers (300, 300) to (500, 400), so the fingers below come down inside it.
        // It has to be selected on arrival although a pen is in hand.
        QVERIFY(board->imageRequested(photo, corner));
        ZelXShape *picture = board->getScene()->getAllShapes().value(0);
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{picture});

        touch(board, {{380, 350}, {420, 350}}, Qt::TouchPointPressed);
        touch(board, {{370, 350}, {420, 350}}, Qt::TouchPointMoved);
        touch(board, {{360, 350}, {420, 350}}, Qt::TouchPointMoved);
        touch(board, {{360, 350}, {420, 350}}, Qt::TouchPointReleased);
        // The distance grows from 40 to 60 again, which makes 300 by 150 of 200 by 100 and keeps
        // the proportions.
        QVERIFY2(qAbs(picture->getWidth() - 300) < 1, qPrintable(QString::number(picture->getWidth())));
        QVERIFY(qAbs(picture->getHeight() - 150) < 1);

        // Taken after the pinch, because scaling has already shifted the corner. Only the 100 of
        // the one-finger drag may show in the difference.
        const QPointF place = picture->getSceneRect().topLeft();
        touch(board, {{400, 350}}, Qt::TouchPointPressed);
        touch(board, {{400, 380}}, Qt::TouchPointMoved);
        touch(board, {{400, 450}}, Qt::TouchPointMoved);
        touch(board, {{400, 450}}, Qt::TouchPointReleased);
        QCOMPARE((picture->getSceneRect().topLeft() - place).toPoint(), QPoint(0, 100));

        drawWithFinger(board, {700, 100}); // the pen stayed in hand
        // The two shapes are the picture and the new stroke.
        QCOMPARE(board->getScene()->getShapeCountZelx(), 2);
        QVERIFY(board->getSceneCtl()->getSelectedData().isEmpty());
    }

    void aFingerOpensTexts()
    {
        const ShownBoard board;
        board->activateWindow();
        // A widget has keyboard focus only in an active window, so the test waits for that before
        // it opens a text.
        QVERIFY(QTest::qWaitForWindowActive(board.get()));
        const BoardToolText tool(24, Qt::red);
        board->setBoardToolNew(&tool);
        const auto tap = [&board, this](QPoint place) {
            touch(board, {place}, Qt::TouchPointPressed);
            touch(board, {place}, Qt::TouchPointReleased);
        };
        tap({400, 300});
        QTest::keyClicks(board.get(), "ab");
        QTest::keyClick(board.get(), Qt::Key_Escape);
        m_time += 10000; // no double click
        // The first tap on the finished text leaves it closed. The next press follows 20 ms later
        // and opens it again.
        tap({400, 300});
        QVERIFY(!board->isEditingText());
        tap({400, 300});
        QVERIFY(board->isEditingText());
        QTest::keyClicks(board.get(), "c");
        // One shape and the text "abc" together show that the old text was reopened, with the
        // caret at its end, and no second one begun beside it.
        QCOMPARE(board->getScene()->getShapeCountZelx(), 1);
        QCOMPARE(board->getCurrentEditingText()->toPlainText(), QString("abc"));
    }

    void severalFingersWriteAtOnce()
    {
        const ShownBoard board;
        takePen(board);
        // Multi-writing is grabbed for the viewport, the widget that takes the touches. Both
        // fingers then arrive in the same events and must still end up as two separate strokes.
        ZelGesture::grab(board->viewport(), ZelGesture::MultiWriting, nullptr);
        touch(board, {{100, 100}, {100, 300}}, Qt::TouchPointPressed);
        touch(board, {{200, 120}, {200, 320}}, Qt::TouchPointMoved);
        touch(board, {{200, 120}, {200, 320}}, Qt::TouchPointReleased);
        QCOMPARE(inkCount(board), 2);
    }

    void thinTipWritesWithTheEraserInHand()
    {
        const ShownBoard board;
        takePen(board);
        const BoardToolEraser eraser(EraserLarge);
        board->setBoardToolNew(&eraser);
        const QVector<QPoint> way{{100, 100}, {200, 150}, {300, 100}};
        for (int i = 0; i < way.size(); ++i) {
            // With three points, index 0 is the press, 1 the move and 2 the release.
            const PointStatus status = i == 0 ? PointPress : i + 1 == way.size() ? PointRelease : PointMove;
            ZelXGesturePoint point(1, way[i], board->mapToGlobal(way[i]), 1.0, GesturePen, status, PriorityNone);
            // Thinness is a mark on the gesture point, so this test hands its points straight to
            // drawGeometry instead of sending touches.
            point.setIsThin(true);
            board->drawGeometry(point);
        }
        QCOMPARE(inkCount(board), 1);
        // The thin tip writes without changing the tool: the eraser is still the board's mode
        // afterwards.
        QCOMPARE(board->getPaintMode(), ZelPainterBase::ModeEraser);
    }

    void palmErasesThroughAnotherWidget_data()
    {
        QTest::addColumn<bool>("proxyDies");
        QTest::newRow("given back") << false;
        QTest::newRow("closed with its page") << true;
    }

    void palmErasesThroughAnotherWidget()
    {
        QFETCH(bool, proxyDies);
        const ShownBoard board;
        takePen(board);
        // The page is a child of the board but owned here. It is declared after the board so that
        // it dies first; the other way round, the board would delete it and the pointer would do
        // so again.
        auto page = std::make_unique<QWidget>(board.get());
        page->resize(1280, 590);
        page->show();
        page->lower();
        board->setEraserGestureProxy(page.get());
        drawWithFinger(board, {100, 100});
        // The stroke runs from (100, 100) to (300, 100), and the probe sits on its middle. It
        // shows that there was ink to wipe.
        QVERIFY(isRed(board, {200, 100}));
        // A palm of 80 centred on (200, 110) covers y from 70 to 150, and so the stroke at 100.
        wipe(board, {200, 110});
        QVERIFY(!isRed(board, {200, 100}));

        // In the second row the page is gone while the board still has it as its proxy, and taking
        // the proxy back must work all the same.
        if (proxyDies)
            page.reset();
        board->removeEraserGestureProxy();
        // A fresh stroke elsewhere shows that pen and palm both reach the board again without the
        // proxy.
        drawWithFinger(board, {500, 100});
        QVERIFY(isRed(board, {600, 100}));
        wipe(board, {600, 110});
        QVERIFY(!isRed(board, {600, 100}));
    }

    void quickSecondWipeErases_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::addColumn<QPoint>("firstEnd");
        // A mouse that has moved away makes no double click.
        QTest::newRow("mouse") << false << QPoint(201, 100);
        QTest::newRow("finger") << true << QPoint(400, 100);
    }

    /** Its press is a double click. */
    void quickSecondWipeErases()
    {
        QFETCH(bool, byFinger);
        QFETCH(QPoint, firstEnd);
        const ShownBoard board;
        takePen(board);
        // A vertical line at x 300, from y 50 to 400. The probe at (300, 200) lies on it.
        board.drag({{300, 50}, {300, 250}, {300, 400}});
        const BoardToolEraser eraser(EraserSmall);
        board->setBoardToolNew(&eraser);
        const auto point = [&](QPoint at, Qt::TouchPointState state) {
            if (byFinger)
                touch(board, {at}, state);
            else
                mouse(board, at, state);
        };
        const auto wipeTo = [&point](QPoint end) {
            const QPoint start(200, 100);
            point(start, Qt::TouchPointPressed);
            for (int i = 1; i <= 10; ++i)
                point(start + (end - start) * i / 10, Qt::TouchPointMoved);
            point(end, Qt::TouchPointReleased);
        };
        // The first wipe must spare the probe. The mouse moves by a single pixel, and the finger
        // crosses the line at y 100, well above it.
        wipeTo(firstEnd);
        QVERIFY(isRed(board, {300, 200}));
        // From (200, 100) to (400, 300) the fifth of ten steps is exactly (300, 200). The press
        // comes 10 ms after the last release, so the wipe has to work although it starts with a
        // double click.
        wipeTo({400, 300});
        QVERIFY(!isRed(board, {300, 200}));
    }

    void dotAfterThePalmStays()
    {
        const ShownBoard board;
        takePen(board);
        // The palm ends the selection of a recognised shape.
        board->getSceneCtl()->getSelectedManager()->setSelectionPending(true);
        board->setInputMode(ZelPainterBase::ModeSelect);
        wipe(board, {600, 400});
        // Down and up on one spot, without a move. The dot must be kept even though the palm has
        // just ended a selection.
        touch(board, {{100, 100}}, Qt::TouchPointPressed);
        touch(board, {{100, 100}}, Qt::TouchPointReleased);
        QCOMPARE(inkCount(board), 1);
    }

    /** Somebody else's hand, far enough away. */
    void handWipesBesideADrag()
    {
        const ShownBoard board;
        takePen(board);
        drawWithFinger(board, {700, 100}); // is wiped
        const BoardToolPen pen(ShapeRectangle, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        drawWithFinger(board, {100, 300}, {100, 80});
        // The stroke was drawn first, so the last shape is the rectangle, from (100, 300) to (200,
        // 380). The grip below is its centre.
        ZelXShape *rectangle = board->getScene()->getAllShapes().last();
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        board->getSceneCtl()->clickSelect({150, 300});
        const QPointF start = rectangle->getSceneRect().topLeft();

        const QPoint grip(150, 340);
        report(board, {contact(board, 1, grip, Qt::TouchPointPressed)});
        const int wipeStart = 8;
        const int wipeEnd = 25;
        // The finger drags by 5 in each of 40 steps, 200 in all. The hand comes down at step 8 and
        // lifts at step 25, so the drag has to outlast the whole wipe.
        for (int i = 1; i <= 40; ++i) {
            QList<QWindowSystemInterface::TouchPoint> touches{
                contact(board, 1, grip + QPoint(5 * i, 0), Qt::TouchPointMoved)};
            if (i >= wipeStart && i <= wipeEnd) {
                // Step 8 presses, steps 9 to 24 move and step 25 releases. The hand sinks from y
                // 40 to 210 and reaches the stroke's y of 100 at step 14.
                const Qt::TouchPointState state = i == wipeStart ? Qt::TouchPointPressed
                                                  : i == wipeEnd ? Qt::TouchPointReleased
                                                                 : Qt::TouchPointMoved;
                touches.append(contact(board, 2, {800, 40 + 10 * (i - wipeStart)}, state, 80));
            }
            // Finger and hand travel in the same event, told apart by their ids 1 and 2.
            report(board, touches);
        }
        report(board, {contact(board, 1, grip + QPoint(200, 0), Qt::TouchPointReleased)});
        QCOMPARE((rectangle->getSceneRect().topLeft() - start).toPoint(), QPoint(200, 0));
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{rectangle});
        QVERIFY(!isRed(board, {800, 100}));
    }

    void handWipesBesideATyper()
    {
        const ShownBoard board;
        takePen(board);
        drawWithFinger(board, {700, 100});
        const BoardToolText tool(24, Qt::red);
        board->setBoardToolNew(&tool);
        board->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(board.get()));
        touch(board, {{200, 300}}, Qt::TouchPointPressed);
        touch(board, {{200, 300}}, Qt::TouchPointReleased);
        QTest::keyClicks(board.get(), "ab");
        // The wipe falls in the middle of the stroke while the text is still open. Typing "c"
        // afterwards shows that the same text kept its focus.
        wipe(board, {800, 100});
        QVERIFY(!isRed(board, {800, 100}));
        QTest::keyClicks(board.get(), "c");
        QVERIFY(board->isEditingText());
        QCOMPARE(board->getCurrentEditingText()->toPlainText(), QString("abc"));
    }

    void kineticScrollingMovesTheBoard()
    {
        const ShownBoard board;
        board->turnToPage(3, false, false);
        QScroller *scroller = QScroller::scroller(board->viewport());
        // A page is 590 high, and 118 is a fifth of that, so the target is page index 3.2. The
        // scroll is animated over 50 ms, hence the wait for the scroller to come to rest.
        scroller->scrollTo(QPointF(0, 3 * 590 + 118), 50);
        QTRY_COMPARE(scroller->state(), QScroller::Inactive);
        QVERIFY2(qAbs(board->getCurrentPageIndex() - 3.2) < 0.01,
                 qPrintable(QString::number(board->getCurrentPageIndex())));
        board->setPainterEnable(false);
        // With the painter disabled the scroller still runs its course, but the board must stay
        // near 3.2 instead of following it to the top.
        scroller->scrollTo(QPointF(0, 0), 50);
        QTRY_COMPARE(scroller->state(), QScroller::Inactive);
        QVERIFY(board->getCurrentPageIndex() > 3.1);
    }

    void knobTurnsATenthOfAPage()
    {
        const ShownBoard board;
        // Left turns forward and right turns back. The target index is compared, so the test need
        // not wait for the board to get there.
        board->slotKnobLeft();
        board->slotKnobLeft();
        QCOMPARE(board->getCurrentTargetPageIndex(), 0.2);
        board->slotKnobRight();
        QCOMPARE(board->getCurrentTargetPageIndex(), 0.1);
        for (int i = 0; i < 9; ++i)
            board->slotKnobLeft();
        // Exact on purpose, where QCOMPARE would allow a small error. Adding 0.1 ten times in
        // floating point gives slightly less than 1, so the steps must not pile up rounding
        // errors.
        QVERIFY(board->getCurrentTargetPageIndex() == 1);
    }

    void schoolsMayKeepStudentsOnTheirPage_data()
    {
        QTest::addColumn<int>("roles");
        QTest::addColumn<bool>("mayTurn");
        QTest::newRow("student") << int(User::Student) << false;
        // Roles are flags and can be combined: a student who also leads a group may turn pages.
        QTest::newRow("group leader") << int(User::Student | User::GroupLeader) << true;
        QTest::newRow("teacher") << int(User::Teacher) << true;
    }

    void schoolsMayKeepStudentsOnTheirPage()
    {
        QFETCH(int, roles);
        QFETCH(bool, mayTurn);
        // The board is not handed the model, so user and school are set before the board is made.
        // Being declared first, the model also outlives it.
        Model model;
        User user;
        user.roles = User::Roles(roles);
        model.setUser(Model::getLocalUserId(), user);
        Organization school;
        school.setLimitsStudentScroll(true);
        model.setOrganization(school);
        const ShownBoard board;
        board->setIsOnline(true);
        QCOMPARE(board->canTurnPage(), mayTurn);
        board->slotKnobLeft();
        // One turn of the knob would lead to 0.1, so a target above 0 means that the turn was
        // allowed.
        QCOMPARE(board->getCurrentTargetPageIndex() > 0, mayTurn);
    }

private:
    // The colour matters, since isRed looks for exactly this red.
    static void takePen(const ShownBoard &board)
    {
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
    }

    // Counts every shape on the scene, so rectangles, pictures and texts count as well as strokes.
    static int inkCount(const ShownBoard &board) { return board->getScene()->getShapeCountZelx(); }

    // Paints the board afresh and compares one pixel exactly. A blended pixel at the edge of a
    // line does not match, so probes belong on the middle of a stroke.
    static bool isRed(const ShownBoard &board, QPoint place)
    {
        return board->grab().toImage().pixelColor(place) == QColor(Qt::red);
    }

    /** All fingers at once. A hand's width makes them a palm. */
    void touch(const ShownBoard &board, const QVector<QPoint> &places, Qt::TouchPointState state, int size = 10)
    {
        QList<QWindowSystemInterface::TouchPoint> touches;
        // Ids follow the order of the places, starting at 1. A gesture must therefore name its
        // fingers in the same order in each event.
        for (const QPoint &place : places)
            touches.append(contact(board, touches.size() + 1, place, state, size));
        report(board, touches);
    }

    static QWindowSystemInterface::TouchPoint contact(const ShownBoard &board, int id, QPoint place,
                                                      Qt::TouchPointState state, int size = 10)
    {
        QWindowSystemInterface::TouchPoint contact;
        contact.id = id;
        contact.state = state;
        contact.area = QRectF(0, 0, size, size);
        // Places are given in the board's coordinates, while a touch area is on the screen. The
        // size is set first because moveCenter keeps it.
        contact.area.moveCenter(board->mapToGlobal(place));
        return contact;
    }

    void report(const ShownBoard &board, const QList<QWindowSystemInterface::TouchPoint> &touches)
    {
        // Time moves on by 10 ms for each event, and the event is handled before the call returns.
        m_time += 10;
        QWindowSystemInterface::handleTouchEvent<QWindowSystemInterface::SynchronousDelivery>(
            board->window()->windowHandle(), m_time, m_screen, touches);
    }

    /** In quick succession, unlike QTest's clicks. */
    void mouse(const ShownBoard &board, QPoint place, Qt::TouchPointState state)
    {
        const bool moves = state == Qt::TouchPointMoved;
        // A touch state picks the matching mouse event. The buttons passed on are those held after
        // it, so none on release, and a move names no button as its cause.
        const QEvent::Type type = moves                             ? QEvent::MouseMove
                                  : state == Qt::TouchPointReleased ? QEvent::MouseButtonRelease
                                                                    : QEvent::MouseButtonPress;
        m_time += 10;
        QWindowSystemInterface::handleMouseEvent<QWindowSystemInterface::SynchronousDelivery>(
            board->window()->windowHandle(), m_time, place, board->mapToGlobal(place),
            state == Qt::TouchPointReleased ? Qt::NoButton : Qt::LeftButton, moves ? Qt::NoButton : Qt::LeftButton,
            type);
    }

    // Twelve events: a press, ten moves of a tenth of the way each, and a release where the last
    // move ended. The default way makes steps of 20 to the right.
    void drawWithFinger(const ShownBoard &board, QPoint start, QPoint way = {200, 0})
    {
        touch(board, {start}, Qt::TouchPointPressed);
        for (int i = 1; i <= 10; ++i)
            touch(board, {start + way * i / 10}, Qt::TouchPointMoved);
        touch(board, {start + way}, Qt::TouchPointReleased);
    }

    /** Two fingers that start side by side. */
    void box(const ShownBoard &board, QPoint first, QPoint second)
    {
        // For corners (200, 200) and (600, 500) the fingers land at (400, 350) and (410, 350),
        // then jump to the corners in one move.
        const QPoint middle = (first + second) / 2;
        touch(board, {middle, middle + QPoint(10, 0)}, Qt::TouchPointPressed);
        touch(board, {first, second}, Qt::TouchPointMoved);
        touch(board, {first, second}, Qt::TouchPointReleased);
    }

    // Contacts of size 80 make it a palm. It lands on the place and slides 40 to the right before
    // it lifts.
    void wipe(const ShownBoard &board, QPoint place)
    {
        touch(board, {place}, Qt::TouchPointPressed, 80);
        touch(board, {place + QPoint(40, 0)}, Qt::TouchPointMoved, 80);
        touch(board, {place + QPoint(40, 0)}, Qt::TouchPointReleased, 80);
    }

    QTouchDevice *m_screen = nullptr;
    ulong m_time = 1000;
};

QTEST_MAIN(TestBoardGestures)
#include "tst_boardgestures.moc"
