/*
 * Feeds made-up mouse, stylus and touch events into a real window through Qt's platform interface
 * and checks which gestures, points and mouse events come out. Each test gets a fresh sheet, a
 * scroll area that logs what reaches its viewport and collects the gesture points. The helpers at
 * the end of the test class turn viewport coordinates into global ones and send the events. Mouse
 * and touch events carry the time of a clock kept by the tests, so gaps between reports are exact,
 * while decisions that hang on a timer are waited for in real time. Some tests put the sheet on a
 * larger frame to see what happens at its edge.
 */
#include "ZelTouchSupport/vividipen.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelgestureprepareevent.h"
#include "ZelTouchSupport/zelmultiwrittinggesture.h"
#include "ZelTouchSupport/zelpaintererasergesture.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zeltwofingerboxselectgesture.h"

#include <QDialog>
#include <QGestureEvent>
#include <QGraphicsView>
#include <QMenu>
#include <QPushButton>
#include <QToolButton>
#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

namespace {

// The names must start with different letters, because several tests keep just the first one and
// compare whole strokes as strings such as "pmmr".
const QMap<int, const char *> StatusNames{{PointPress, "press"}, {PointMove, "move"}, {PointRelease, "release"}};
const QMap<int, const char *> StateNames{{Qt::GestureStarted, "started"},
                                         {Qt::GestureUpdated, "updated"},
                                         {Qt::GestureFinished, "finished"},
                                         {Qt::GestureCanceled, "canceled"}};
// Serves as a filter too: the sheet logs those mouse events whose type is a key here.
const QMap<int, const char *> MouseNames{{QEvent::MouseButtonPress, "mouse press"},
                                         {QEvent::MouseButtonDblClick, "mouse double click"},
                                         {QEvent::MouseMove, "mouse move"},
                                         {QEvent::MouseButtonRelease, "mouse release"}};

/** A scroll area like the board's that writes down what reaches its viewport. */
class Sheet : public QGraphicsView
{
public:
    Sheet()
    {
        // Many coordinates below depend on this size. The buttons of the later tests lie at y 350
        // to 400, which is the lower left corner, and some hands move along x = 580.
        resize(600, 400);
        // Drawing is taken for every test. Tests that need other gestures grab them on top, and
        // what is not grabbed is not asked about in the expected logs.
        ZelGesture::grab(viewport(), ZelGesture::Drawing, nullptr);
    }

    // Empties the log while returning it, so the next comparison sees new entries alone. The
    // collected points stay and have to be cleared separately.
    QStringList takeLog() { return std::exchange(log, {}); }

    QStringList log;
    // Points of all gesture kinds in order of arrival, in one list. Tests index into it, so one
    // surplus point shifts everything behind it.
    QVector<ZelXGesturePoint> points;
    // Gesture types to which the sheet says no when it is asked. It is read at the moment of the
    // question, so a change in the middle of a stroke shows whether the answer is kept.
    QSet<int> refused;
    bool simpleForTablet = false;
    // Runs inside the delivery of a mouse release, before the scroll area itself handles the
    // event. It may open a nested event loop there.
    std::function<void()> onClick;

protected:
    bool viewportEvent(QEvent *event) override
    {
        // The question is logged with the number of the gesture type. In the expected logs, "ask
        // 4" is therefore the question for Drawing and "ask 65536" the one for Pinch.
        if (event->type() == ZelGesturePrepare) {
            auto *question = static_cast<ZelGesturePrepareEvent *>(event);
            log += QString("ask %1").arg(question->gestureType());
            question->setAccepted(!refused.contains(question->gestureType()));
            question->setSimpleForTablet(simpleForTablet);
            // The question is answered completely here and doesn't go on to the scroll area,
            // unlike gestures and mouse events, which do.
            return true;
        }
        if (event->type() == QEvent::Gesture) {
            readGestures(static_cast<QGestureEvent *>(event));
        } else if (MouseNames.contains(event->type())) {
            log += MouseNames[event->type()];
            if (event->type() == QEvent::MouseButtonRelease && onClick)
                onClick();
        }
        return QGraphicsView::viewportEvent(event);
    }

private:
    void readGestures(QGestureEvent *event)
    {
        // One event may carry several gestures, and gesture() returns null for those it doesn't
        // carry, so each kind is looked up by itself. The casts rely on the type that was asked
        // for.
        if (QGesture *gesture = event->gesture(ZelGesture::type(ZelGesture::Drawing)))
            read(static_cast<ZelPainterMouseGesture *>(gesture)->genData(false), "");
        if (QGesture *gesture = event->gesture(ZelGesture::type(ZelGesture::PalmEraser)))
            read(static_cast<ZelPainterEraserGesture *>(gesture)->genData(viewport()), "palm ");
        if (QGesture *gesture = event->gesture(ZelGesture::type(ZelGesture::MultiWriting)))
            read(static_cast<ZelMultiWrittingGesture *>(gesture)->getData(), "write ");
        // The log of this gesture consists of its state, as no points are read from it.
        // "selecting" tells whether the fingers have already opened a box.
        if (QGesture *gesture = event->gesture(ZelGesture::type(ZelGesture::TwoFingerSelect))) {
            const auto *box = static_cast<ZelTwoFingerBoxSelectGesture *>(gesture);
            log += QString("box %1%2").arg(StateNames[box->state()], box->isSelectStatus() ? " selecting" : "");
        }
    }

    void read(const QVector<ZelXGesturePoint> &gesturePoints, const char *kind)
    {
        // The kind is a prefix in the log, empty for drawing. That lets tests pick out one gesture
        // with filter("palm") or filter("write").
        for (const ZelXGesturePoint &point : gesturePoints) {
            log += QLatin1String(kind) + StatusNames[point.status()];
            points += point;
        }
    }
};

/** A finger as the screen reports it. */
QWindowSystemInterface::TouchPoint touch(int id, Qt::TouchPointState state, QPointF global, double size = 10)
{
    QWindowSystemInterface::TouchPoint point;
    point.id = id;
    point.state = state;
    // The size has to be set before the centre is moved. The other way round, the contact would
    // lie beside the place that was asked for.
    point.area = QRectF(0, 0, size, size);
    point.area.moveCenter(global);
    return point;
}

/** A contact on its way over the panel. The sizes are those of its first reports; the last one stays. */
struct Contact
{
    // Comes back in the lower 16 bits of the id of a gesture point, by which handsAndFingers()
    // finds the points of a contact.
    int id;
    // Start and end have to be multiples of the 10 ms step of play(), which compares them for
    // equality to send the press and the release.
    int start; // ms
    int end;
    QPoint from;
    QPoint to;
    // One entry for each report, that is for each 10 ms. {20, 20, 50, 110} is 20 wide at 0 and 10
    // ms, 50 at 20 ms and 110 from 30 ms on. It must not be empty, since play() falls back to the
    // last entry.
    QVector<double> sizes{12};
    // Has to be shorter than the whole contact, as the remaining time is the divisor for the way
    // in play().
    int rest = 0; // ms before it sets off
};

constexpr Qt::TouchPointState Down = Qt::TouchPointPressed;
constexpr Qt::TouchPointState Moved = Qt::TouchPointMoved;
constexpr Qt::TouchPointState Still = Qt::TouchPointStationary;
constexpr Qt::TouchPointState Up = Qt::TouchPointReleased;

} // namespace

// Lets the contacts be stored in the columns of test data. The macro has to stand outside of any
// namespace, hence its place down here.
Q_DECLARE_METATYPE(Contact)

class tst_ZelTouchSupport : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // A QSignalSpy keeps the arguments of signals as variants, which needs types like these to
        // be registered before the spy is created.
        qRegisterMetaType<Qt::Orientation>();
        qRegisterMetaType<QWindow *>();
        // Qt drops touch events from a device that isn't registered, so this has to happen before
        // the first finger. The one device serves all tests.
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position | QTouchDevice::Area);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }

    void init()
    {
        m_sheet = std::make_unique<Sheet>();
        m_sheet->show();
        // The helpers need the native window, which doesn't exist before the sheet has been shown.
        QVERIFY(QTest::qWaitForWindowExposed(m_sheet.get()));
        m_time += 10000; // taps of two tests are no double click
        // Puts the pointer at a known place. This hover already yields a point and log entries,
        // which is why both are emptied after it and not before.
        mouse(QEvent::MouseMove, {100, 100}, Qt::NoButton);
        m_sheet->points.clear();
        m_sheet->takeLog();
    }

    void cleanup()
    {
        // The sheet has to go first. After putOnFrame() it is a child of the frame, which would
        // delete it in its own destructor, and the pointer here would then delete it again.
        m_sheet.reset();
        m_frame.reset();
    }

    void mouseDraws()
    {
        mouse(QEvent::MouseButtonPress, {100, 100});
        mouse(QEvent::MouseMove, {130, 110});
        mouse(QEvent::MouseButtonRelease, {130, 110});
        // The gesture gets each point before the scroll area sees the mouse event that belongs to
        // it, and the question comes before both.
        QCOMPARE(m_sheet->takeLog(),
                 QStringList({"ask 4", "press", "mouse press", "move", "mouse move", "release", "mouse release"}));
        const ZelXGesturePoint moved = m_sheet->points[1];
        QCOMPARE(moved.pos(), QPointF(130, 110));
        QCOMPARE(moved.globalPos(), QPointF(m_sheet->viewport()->mapToGlobal({130, 110})));
        QCOMPARE(moved.deviceType(), 1);
        QVERIFY(moved.isConfirmed());
        // The id of a mouse stroke lies above 32 bits and stays the same from the press to the end
        // of the stroke.
        QVERIFY(moved.id() > 0xffffffffu && moved.id() == m_sheet->points[0].id());
        QCOMPARE(moved.pressure(), 1.0);

        // Other buttons belong to the items.
        mouse(QEvent::MouseButtonPress, {130, 110}, Qt::RightButton);
        mouse(QEvent::MouseButtonRelease, {130, 110}, Qt::RightButton);
        // Neither a question nor a point may appear for the right button, just the plain mouse
        // events.
        QCOMPARE(m_sheet->takeLog(), QStringList({"mouse press", "mouse release"}));
    }

    void quickDotsAreTwoStrokes()
    {
        // The events follow each other by 10 ms at one place, so Qt reports a double click. That
        // must begin a stroke of its own: two presses and two releases make the four points.
        for (int i = 0; i < 2; ++i) {
            mouse(QEvent::MouseButtonPress, {100, 100});
            mouse(QEvent::MouseButtonRelease, {100, 100});
        }
        QCOMPARE(m_sheet->log.filter("double").size(), 1);
        QCOMPARE(m_sheet->points.size(), 4);
    }

    void refusedStrokeLeavesNothing()
    {
        m_sheet->refused = {ZelGesture::Drawing};
        mouse(QEvent::MouseButtonPress, {100, 100});
        m_sheet->refused.clear(); // the answer holds until the release
        mouse(QEvent::MouseMove, {130, 110});
        mouse(QEvent::MouseButtonRelease, {130, 110});
        // One question for the whole stroke, and the mouse events still come through, so that
        // items can use them when drawing is refused.
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 4", "mouse press", "mouse move", "mouse release"}));
    }

    void hoverMovesTheEraserOutline()
    {
        mouse(QEvent::MouseMove, {50, 60}, Qt::NoButton);
        // Without a button there is a point but no question, since no stroke begins.
        QCOMPARE(m_sheet->takeLog(), QStringList({"move", "mouse move"}));
    }

    // Each row takes the stroke away from the viewport in another way, without a mouse release
    // that the viewport would get.
    void pressIsAlwaysReleased_data()
    {
        QTest::addColumn<int>("loss");
        QTest::newRow("ungrabbed") << 0;
        QTest::newRow("hidden") << 1;
        QTest::newRow("disabled") << 2;
        QTest::newRow("dialog opens") << 3;
        QTest::newRow("released elsewhere") << 4;
    }

    void pressIsAlwaysReleased()
    {
        QFETCH(int, loss);
        mouse(QEvent::MouseButtonPress, {100, 100});
        mouse(QEvent::MouseMove, {120, 100});
        // Created in all rows but shown in just one. It lives until the end of the test, so that
        // it can be hidden before the late release is sent.
        QDialog dialog(m_sheet.get());
        if (loss == 0) {
            ZelGesture::ungrab(m_sheet->viewport(), ZelGesture::Drawing);
        } else if (loss == 1) {
            m_sheet->hide();
        } else if (loss == 2) {
            m_sheet->setEnabled(false);
        } else if (loss == 3) {
            dialog.setModal(true);
            dialog.show();
        } else {
            // A move without buttons is the first sign here that the button has been let go
            // somewhere else.
            mouse(QEvent::MouseMove, {300, 300}, Qt::NoButton);
        }
        // value() gives a default point if the release is missing, so that the comparison fails
        // instead of an index assertion stopping the whole run.
        QCOMPARE(m_sheet->points.value(2).status(), PointRelease);
        // The release belongs at the last place of the stroke, also when the pointer has already
        // turned up at (300, 300).
        QCOMPARE(m_sheet->points.value(2).pos(), QPointF(120, 100));
        // Press, move and release, and in the last row the hover that gave the loss away as a
        // fourth point.
        QCOMPARE(m_sheet->points.size(), loss == 4 ? 4 : 3);
        // A modal dialog would block the sheet, so it is hidden before the button is lifted. The
        // release keeps the pressed button out of the next test.
        dialog.hide();
        mouse(QEvent::MouseButtonRelease, {120, 100});
    }

    void stylusBringsItsPressure()
    {
        // If the sheet asks for simple points, the stylus has to look like a mouse: device type 1
        // and full pressure. Otherwise the points carry the real pressure and device type 3.
        for (const bool simple : {false, true}) {
            m_sheet->simpleForTablet = simple;
            m_sheet->points.clear();
            stylus({100, 100}, Qt::LeftButton, 0.25);
            stylus({120, 100}, Qt::LeftButton, 0.5);
            stylus({120, 100}, Qt::NoButton, 0);
            // Press, move and release. A further point would mean that one movement has been
            // reported in two ways.
            QCOMPARE(m_sheet->points.size(), 3);
            QCOMPARE(m_sheet->points[1].pressure(), simple ? 1.0 : 0.5);
            QCOMPARE(m_sheet->points[1].deviceType(), simple ? 1 : 3);
            QCOMPARE(m_sheet->points[1].isPressureLine(), !simple);
        }
        // This count differs from that of the points: the stylus is 4 here but 3 in a point.
        QCOMPARE(ZelTouch::deviceType(), 4);
    }

    void otherEndOfTheStylusWipes()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::PalmEraser, nullptr);
        // The eraser end hovers first, which must not leave a point. The three points expected
        // below belong to the contact itself.
        stylus({90, 100}, Qt::NoButton, 0, QTabletEvent::Eraser);
        stylus({100, 100}, Qt::LeftButton, 0.5, QTabletEvent::Eraser);
        stylus({120, 100}, Qt::LeftButton, 0.5, QTabletEvent::Eraser);
        stylus({120, 100}, Qt::NoButton, 0, QTabletEvent::Eraser);
        QCOMPARE(m_sheet->log.filter("palm"), QStringList({"palm press", "palm move", "palm release"}));
        QCOMPARE(m_sheet->points.size(), 3);
    }

    void barrelButtonIsNoStroke()
    {
        QSignalSpy pressed(VividiPen::instance(), &VividiPen::buttonMotionPressed);
        QSignalSpy released(VividiPen::instance(), &VividiPen::buttonMotionRelease);
        // The pressure is 0, so the pen is in the air while its button is held. The second report
        // is a movement with the same button and must not count as another press.
        stylus({100, 100}, Qt::RightButton, 0);
        stylus({110, 100}, Qt::RightButton, 0);
        QCOMPARE(pressed.size(), 1);
        QCOMPARE(released.size(), 0);
        stylus({110, 100}, Qt::NoButton, 0);
        QCOMPARE(pressed.size(), 1);
        QCOMPARE(released.size(), 1);
        QVERIFY(m_sheet->points.isEmpty());
    }

    void oneFingerDraws()
    {
        fingers({touch(1, Down, at(100, 100))});
        // Five pixels aren't enough to decide anything, so the contact is held back without even a
        // question.
        fingers({touch(1, Moved, at(105, 100))});
        QCOMPARE(m_sheet->takeLog(), QStringList()); // a second finger could still come
        fingers({touch(1, Moved, at(115, 100))});
        fingers({touch(1, Up, at(115, 100))});
        // With 15 pixels it is a stroke, and what was held back is delivered late but completely:
        // the press at (100, 100), then one move each for 105 and 115.
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 4", "press", "mouse press", "move", "mouse move", "move",
                                                  "mouse move", "release", "mouse release"}));
        QCOMPARE(m_sheet->points[0].pos(), QPointF(100, 100));
        QCOMPARE(m_sheet->points[0].deviceType(), 2);

        // A dot, and one that rests.
        fingers({touch(1, Down, at(200, 100))});
        // Lifting the finger decides as well. The press that was held back and the release then
        // come together.
        fingers({touch(1, Up, at(200, 100))});
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 4", "press", "mouse press", "release", "mouse release"}));
        fingers({touch(1, Down, at(300, 100))});
        // No event follows here, so a timer has to decide, and the test waits for it in real time.
        // The log is read directly because takeLog() would empty it with each attempt.
        QTRY_COMPARE(m_sheet->log, QStringList({"ask 4", "press", "mouse press"}));
        cancelTouch();
        // A cancelled touch brings no lifted finger, yet the stroke has to be closed.
        QCOMPARE(m_sheet->points.last().status(), PointRelease);
    }

    // Neither Pinch nor MultiWriting is grabbed in this test, so the second finger has no gesture
    // of its own and must be ignored.
    void firstOfTwoFingersDraws_data()
    {
        QTest::addColumn<bool>("sameEvent");
        QTest::newRow("in one event") << true;
        QTest::newRow("one after the other") << false;
    }

    void firstOfTwoFingersDraws()
    {
        QFETCH(bool, sameEvent);
        if (sameEvent) {
            fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(200, 100))});
        } else {
            fingers({touch(1, Down, at(100, 100))});
            // The first finger has moved by just 4 pixels, so it is still undecided when the
            // second one lands.
            fingers({touch(1, Moved, at(104, 100)), touch(2, Down, at(200, 100))});
        }
        fingers({touch(1, Moved, at(140, 100)), touch(2, Still, at(200, 100))});
        fingers({touch(1, Up, at(140, 100)), touch(2, Still, at(200, 100))});
        // The finger that is left over goes on alone. It must not take over the stroke, which is
        // why the last point has to stay at (140, 100).
        fingers({touch(2, Moved, at(280, 200))});
        // The count is the highest number of the touch, not the current one. One finger is down
        // here.
        QCOMPARE(ZelTouch::getLastMaxTouchCount(), 2);
        fingers({touch(2, Up, at(280, 200))});
        QCOMPARE(m_sheet->points.first().pos(), QPointF(100, 100));
        QCOMPARE(m_sheet->points.last().pos(), QPointF(140, 100));
        QCOMPARE(m_sheet->points.last().status(), PointRelease);
        QCOMPARE(ZelTouch::getLastMaxTouchCount(), 2); // asked by the mouse release that follows
        QCOMPARE(ZelTouch::deviceType(), 2);
    }

    void secondFingerDoesNotDisturbAStroke()
    {
        fingers({touch(1, Down, at(100, 100))});
        fingers({touch(1, Moved, at(120, 100))});
        fingers({touch(1, Still, at(120, 100)), touch(2, Down, at(300, 300))});
        fingers({touch(1, Moved, at(140, 100)), touch(2, Moved, at(340, 300))});
        fingers({touch(1, Up, at(140, 100)), touch(2, Up, at(340, 300))});
        // Press at 100, moves to 120 and 140, release. The event in which the first finger rests
        // adds nothing.
        QCOMPARE(m_sheet->points.size(), 4);
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points))
            QCOMPARE(point.pos().y(), 100.0);
    }

    void pinchScales()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        QSignalSpy started(ZelGesture::instance(), &ZelGesture::scaleAboutToStart);
        QSignalSpy scaled(ZelGesture::instance(), &ZelGesture::painterScaleUpdated);
        QSignalSpy ended(ZelGesture::instance(), &ZelGesture::scaleEnded);
        fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(200, 100))});
        // The distance grows from 100 to 200 here and shrinks to 150 in the next event.
        fingers({touch(1, Still, at(100, 100)), touch(2, Moved, at(300, 100))});
        fingers({touch(1, Still, at(100, 100)), touch(2, Moved, at(250, 100))});
        fingers({touch(1, Still, at(100, 100)), touch(2, Up, at(250, 100))});
        // Scaling ended with the first lifted finger. The one that remains must neither draw nor
        // scale, so the log holds nothing but the question.
        fingers({touch(1, Moved, at(150, 100))});
        fingers({touch(1, Up, at(150, 100))});
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 65536"}));
        QCOMPARE(started.size(), 1);
        QCOMPARE(scaled.size(), 2);
        // The first factor refers to the beginning, 150 / 100 = 1.5, the second one to the update
        // before, 150 / 200 = 0.75.
        QCOMPARE(scaled[1][1].toDouble(), 1.5);
        QCOMPARE(scaled[1][2].toDouble(), 0.75);
        QCOMPARE(ended.size(), 1);
    }

    void secondFingerMayComeLaterToASelection()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        QSignalSpy started(ZelGesture::instance(), &ZelGesture::scaleAboutToStart);
        fingers({touch(1, Down, at(100, 100))});
        // The log has the question for Pinch but no press: as long as scaling is possible, a
        // resting finger isn't made a stroke.
        QTRY_COMPARE(m_sheet->log, QStringList({"ask 65536"})); // by now it would draw
        fingers({touch(1, Still, at(100, 100)), touch(2, Down, at(200, 100))});
        QCOMPARE(started.size(), 1);
        fingers({touch(1, Up, at(100, 100)), touch(2, Up, at(200, 100))});
        QVERIFY(m_sheet->points.isEmpty());
    }

    void clickMayOpenADialogUnderTwoFingers()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        // With drawing refused, the first finger acts as a plain mouse whose click can open
        // something.
        m_sheet->refused = {ZelGesture::Drawing};
        m_sheet->onClick = [this] {
            QDialog dialog(m_sheet.get());
            // The timer fires inside the event loop of the dialog, while the touch event that
            // brought the second finger is still being handled. The touch is thus cancelled in the
            // middle of its own processing. Without accept(), exec() would not return.
            QTimer::singleShot(0, &dialog, [&] {
                cancelTouch();
                dialog.accept();
            });
            dialog.exec();
        };
        fingers({touch(1, Down, at(100, 100))});
        fingers({touch(1, Moved, at(120, 100))});
        fingers({touch(1, Still, at(120, 100)), touch(2, Down, at(200, 100))}); // ends the click of the first one
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 4", "mouse press", "mouse move", "ask 65536", "mouse release"}));
    }

    /** It drags the page. */
    void secondFingerLeavesTheMouseToTheFirst()
    {
        // Again the finger is a plain mouse. Pinch isn't grabbed, so the second finger raises no
        // question and the first one keeps the button until it is lifted.
        m_sheet->refused = {ZelGesture::Drawing};
        fingers({touch(1, Down, at(100, 100))});
        fingers({touch(1, Moved, at(120, 100))});
        fingers({touch(1, Still, at(120, 100)), touch(2, Down, at(300, 100))});
        fingers({touch(1, Moved, at(140, 100)), touch(2, Still, at(300, 100))});
        fingers({touch(1, Moved, at(160, 100)), touch(2, Up, at(300, 100))});
        fingers({touch(1, Up, at(160, 100))});
        // The three moves are those to 120, 140 and 160. Neither the landing nor the lifting of
        // the second finger may add a move or release the button early.
        QCOMPARE(m_sheet->takeLog(),
                 QStringList({"ask 4", "mouse press", "mouse move", "mouse move", "mouse move", "mouse release"}));
    }

    void refusedPinchSelectsABox()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::TwoFingerSelect, nullptr);
        // The refusal passes the two fingers on to the next gesture that is grabbed for them, so
        // the log has two questions.
        m_sheet->refused = {ZelGesture::Pinch};
        // Ten pixels apart, the fingers start the gesture without selecting yet. Selecting begins
        // when they have spread to 100 by 80.
        fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(110, 100))});
        fingers({touch(1, Still, at(100, 100)), touch(2, Moved, at(200, 180))});
        fingers({touch(1, Still, at(100, 100)), touch(2, Up, at(200, 180))});
        // The first lifted finger has finished the box, so this one must not be reported again.
        fingers({touch(1, Up, at(100, 100))});
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 65536", "ask 1048576", "box started", "box updated selecting",
                                                  "box finished selecting"}));

        fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(200, 200))});
        // A third finger ends the selection at once. The cancelled touch that follows has nothing
        // left to end, hence the empty log.
        fingers({touch(1, Still, at(100, 100)), touch(2, Still, at(200, 200)), touch(3, Down, at(300, 200))});
        QCOMPARE(m_sheet->takeLog().last(), QString("box canceled"));
        cancelTouch();
        QCOMPARE(m_sheet->takeLog(), QStringList());
    }

    void severalFingersWrite()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::MultiWriting, nullptr);
        fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(200, 100))});
        fingers({touch(1, Moved, at(110, 100)), touch(2, Moved, at(210, 100))});
        // Each finger ends its own stroke. The other one rests meanwhile and must not get a point
        // from this event.
        fingers({touch(1, Up, at(110, 100)), touch(2, Still, at(210, 100))});
        fingers({touch(2, Up, at(210, 100))});
        QCOMPARE(m_sheet->log.filter("write"), QStringList({"write press", "write press", "write move", "write move",
                                                            "write release", "write release"}));
        QVERIFY(m_sheet->points[0].id() != m_sheet->points[1].id());

        // One that joins a stroke under way doesn't interrupt it.
        m_sheet->points.clear();
        fingers({touch(1, Down, at(100, 100))});
        fingers({touch(1, Moved, at(120, 100))});
        fingers({touch(1, Still, at(120, 100)), touch(2, Down, at(300, 300))});
        fingers({touch(1, Moved, at(140, 100)), touch(2, Moved, at(340, 300))});
        fingers({touch(1, Up, at(140, 100)), touch(2, Up, at(340, 300))});
        // The map sorts by id, so finger 1 comes before finger 2 however their points are mixed.
        QMap<quint64, QString> strokes;
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points))
            strokes[point.id()] += StatusNames[point.status()][0];
        // The first finger has moves at 120 and 140 and the second one at 340. A break in the
        // first stroke would show as a second "p".
        QCOMPARE(strokes.values(), QList<QString>({"pmmr", "pmr"}));
    }

    void handBesideAWritingFingerLeavesNoInk()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::MultiWriting, nullptr);
        fingers({touch(1, Down, at(100, 100))});
        fingers({touch(1, Moved, at(120, 100))});
        // A contact 70 wide is a hand from its first report on. The third one lands with 20 and
        // could pass for a finger until it has grown.
        fingers({touch(1, Still, at(120, 100)), touch(2, Down, at(300, 300), 70)});
        fingers({touch(1, Moved, at(130, 100)), touch(2, Moved, at(340, 300), 70), touch(3, Down, at(400, 400), 20)});
        // This one has touched down with its edge.
        fingers({touch(1, Moved, at(140, 100)), touch(2, Still, at(340, 300)), touch(3, Moved, at(401, 400), 70)});
        // The third contact shrinks to 40 and moves far. Once taken for a hand, it must not begin
        // to write.
        fingers({touch(1, Moved, at(150, 100)), touch(2, Still, at(340, 300)), touch(3, Moved, at(450, 400), 40)});
        fingers({touch(1, Up, at(150, 100)), touch(2, Up, at(340, 300)), touch(3, Up, at(450, 400))});
        QMap<quint64, QString> strokes;
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points))
            strokes[point.id()] += StatusNames[point.status()][0];
        // A single entry means that the two parts of the hand left no point at all, not even one
        // that was withdrawn later.
        QCOMPARE(strokes.values(), QList<QString>({"pmmmmr"}));
    }

    void handsAndFingers_data()
    {
        // The second column lists what remains on the board, ordered by contact. Contacts that
        // aren't named there must leave nothing.
        QTest::addColumn<QVector<Contact>>("contacts");
        QTest::addColumn<QStringList>("left");
        const Contact writer{1, 0, 600, {20, 50}, {150, 80}};
        // A palm that lands with its edge: it looks like a finger for 20 ms and is 110 wide after
        // 30 ms.
        const QVector<double> growing{20, 20, 50, 110};
        QTest::newRow("a finger beside a hand that rests")
            << QVector<Contact>{{1, 0, 600, {300, 200}, {305, 200}, {110}}, {2, 200, 500, {100, 100}, {250, 100}}}
            << QStringList{"2 writes"};
        QTest::newRow("a hand that comes down at the first letter")
            << QVector<Contact>{writer, {2, 90, 600, {150, 180}, {155, 180}, growing}} << QStringList{"1 writes"};
        QTest::newRow("a hand that comes down later")
            << QVector<Contact>{writer, {2, 400, 500, {150, 180}, {150, 180}, growing}} << QStringList{"1 writes"};
        // The hand is more than 400 pixels away from the writer and covers 300 pixels, so it isn't
        // the writer's own and wipes.
        QTest::newRow("somebody else's hand") << QVector<Contact>{writer, {2, 300, 500, {580, 50}, {580, 350}, growing}}
                                              << QStringList{"1 writes", "2 wipes"};
        QTest::newRow("a finger far from a hand that wipes")
            << QVector<Contact>{{1, 0, 600, {580, 50}, {580, 350}, {90}}, {2, 100, 500, {50, 50}, {150, 50}}}
            << QStringList{"1 wipes", "2 writes"};
        // When the finger lands at 250 ms, the hand is at (225, 300). The finger then goes down
        // while the hand goes right, so they don't move as one.
        QTest::newRow("a finger beside a hand that wipes")
            << QVector<Contact>{{1, 0, 600, {100, 300}, {400, 300}, {90}}, {2, 250, 550, {300, 180}, {310, 250}}}
            << QStringList{"1 wipes", "2 writes"};
        // The palm covers 270 pixels here, but it follows the writing finger at nearly the same
        // speed, so its way alone must not make it wipe.
        QTest::newRow("a long line with the palm behind it")
            << QVector<Contact>{{1, 0, 500, {50, 100}, {450, 110}}, {2, 150, 500, {150, 220}, {420, 225}, growing}}
            << QStringList{"1 writes"};
        QTest::newRow("a long line that starts with the palm")
            << QVector<Contact>{{1, 0, 500, {50, 100}, {450, 110}}, {2, 50, 500, {90, 220}, {450, 229}, growing}}
            << QStringList{"1 writes"};
        // The finger is gone after 180 ms while the palm slides on for 200 pixels. It still counts
        // as the hand that wrote.
        QTest::newRow("a letter, after which the palm slides on")
            << QVector<Contact>{{1, 0, 180, {200, 100}, {215, 120}}, {2, 60, 900, {250, 220}, {450, 220}, {110}}}
            << QStringList{"1 writes"};
        // All three contacts slide by 20 to 25 pixels, which must be neither a stroke nor a wipe.
        QTest::newRow("a hand that leans on the board and slides a little")
            << QVector<Contact>{{1, 0, 500, {200, 200}, {225, 200}, growing},
                                {2, 20, 480, {200, 90}, {220, 90}},
                                {3, 40, 490, {250, 90}, {272, 90}}}
            << QStringList{};
        // The contact moves 45 pixels just because the hand shrinks from 110 to 40 as it is
        // lifted.
        QTest::newRow("a hand that rolls off")
            << QVector<Contact>{{1, 0, 90, {200, 200}, {245, 200}, {110, 110, 100, 90, 80, 70, 60, 50, 40}}}
            << QStringList{};
        QTest::newRow("both hands") << QVector<Contact>{{1, 0, 500, {200, 50}, {200, 350}, growing},
                                                        {2, 60, 500, {400, 50}, {400, 350}, growing}}
                                    << QStringList{"1 wipes", "2 wipes"};
        // At 300 ms the hand is at (300, 250), right below the new fingertip, and both go on with
        // 200 pixels in 300 ms. The fingertip therefore belongs to the hand and must not write.
        QTest::newRow("a fingertip that follows later")
            << QVector<Contact>{{1, 0, 600, {100, 250}, {500, 250}, {80}}, {2, 300, 600, {300, 140}, {500, 140}}}
            << QStringList{"1 wipes"};
        // It gets wide with the tenth report, at 90 ms, after 108 pixels. The wipe still has to
        // start where the contact landed.
        QTest::newRow("a hand that shows itself late")
            << QVector<Contact>{{1, 0, 300, {300, 20}, {300, 380}, {20, 20, 20, 20, 20, 20, 20, 20, 20, 80}}}
            << QStringList{"1 wipes"};
        QTest::newRow("a hand with its fingertips") << QVector<Contact>{{1, 0, 300, {200, 200}, {400, 200}, {80}},
                                                                        {2, 0, 300, {200, 100}, {400, 100}},
                                                                        {3, 20, 290, {240, 100}, {430, 100}}}
                                                    << QStringList{"1 wipes"};
        // The start and the rest of each contact add up to 200 ms, so the four set off together.
        // The three fingertips are down first and must not write before the palm shows what they
        // are.
        QTest::newRow("a flat hand whose palm comes later")
            << QVector<Contact>{{1, 0, 600, {100, 50}, {400, 50}, {13}, 200},
                                {2, 10, 600, {150, 40}, {450, 40}, {13}, 190},
                                {3, 20, 600, {200, 50}, {500, 50}, {13}, 180},
                                {4, 150, 600, {150, 240}, {450, 240}, growing, 50}}
            << QStringList{"4 wipes"};
        // Thirty reports at 12 last until 290 ms. The contact has written 150 pixels when it gets
        // wide, which is too late to turn it into a hand.
        QTest::newRow("a finger that is pressed flat")
            << QVector<Contact>{{1, 0, 400, {100, 100}, {300, 100}, QVector<double>(30, 12) << 70}}
            << QStringList{"1 writes"};
    }

    void handsAndFingers()
    {
        QFETCH(QVector<Contact>, contacts);
        QFETCH(QStringList, left);
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::MultiWriting, nullptr);
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::PalmEraser, nullptr);
        play(contacts);
        QStringList found;
        for (const Contact &contact : qAsConst(contacts)) {
            // Places at which the current stroke of this contact was pressed. It is cleared at
            // each release, so that every stroke is judged by itself.
            QVector<QPointF> presses;
            for (const ZelXGesturePoint &point : qAsConst(m_sheet->points)) {
                if (int(point.id() & 0xffff) != contact.id) // the rest tells the device
                    continue;
                if (point.status() == PointPress)
                    presses += point.pos();
                if (point.status() != PointRelease)
                    continue;
                // A board forgets unconfirmed strokes and palms that are pressed twice.
                const bool isPen = point.type() == GesturePen;
                if (isPen ? point.isConfirmed() : presses.size() == 1) {
                    found += QString(isPen ? "%1 writes" : "%1 wipes").arg(contact.id);
                    // However late the decision was made, the stroke has to start where the
                    // contact touched down.
                    QCOMPARE(presses, QVector<QPointF>{contact.from});
                }
                presses.clear();
            }
        }
        QCOMPARE(found, left);
    }

    /** Tools that aren't made for several fingers take the edge of a hand for the second one at first. */
    void handThatComesWithADrag()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        QSignalSpy scalingEnded(ZelGesture::instance(), &ZelGesture::scaleEnded);
        // The second contact lands after 10 ms and grows to 110 within the next 30, so scaling
        // begins and has to be given up.
        play({{1, 0, 400, {100, 100}, {300, 110}}, {2, 10, 400, {150, 220}, {160, 220}, {20, 20, 50, 110}}});
        QCOMPARE(scalingEnded.size(), 1);
        // The finger is reported each 10 ms from 0 to 400, which makes 41 points. None may be lost
        // to the scaling that was started by mistake.
        QCOMPARE(m_sheet->points.size(), 41);
        QCOMPARE(m_sheet->points.first().pos(), QPointF(100, 100));
        QCOMPARE(m_sheet->points.last().pos(), QPointF(300, 110));
    }

    /** Panels see two contacts first, which then become one. */
    void palmThatLandsInTwoPartsIsNoPinch()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::Pinch, nullptr);
        QSignalSpy scalingEnded(ZelGesture::instance(), &ZelGesture::scaleEnded);
        // The second part is gone after 30 ms, and the first one gets wide at 40 ms. In between it
        // looks like one finger left over from a pinch, which must not draw.
        play({{1, 0, 400, {100, 100}, {102, 100}, {20, 20, 20, 20, 110}}, {2, 10, 30, {150, 120}, {150, 120}}});
        QCOMPARE(scalingEnded.size(), 1);
        QCOMPARE(m_sheet->points.size(), 0);
    }

    void fingertipAtRestLeavesTheDragToAnother_data()
    {
        QTest::addColumn<QVector<double>>("handSizes");
        QTest::newRow("beside a hand") << QVector<double>{110};
        QTest::newRow("beside a hand that was a finger at first") << QVector<double>{20, 20, 20, 20, 110};
    }

    void fingertipAtRestLeavesTheDragToAnother()
    {
        QFETCH(QVector<double>, handSizes);
        // The first two contacts move by 3 pixels and stay down throughout. The third one must
        // still be free to draw, though it is neither the first finger nor the only one.
        play({{1, 0, 900, {200, 300}, {203, 300}, handSizes},
              {2, 20, 890, {300, 260}, {303, 260}},
              {3, 300, 800, {100, 100}, {300, 110}}});
        // The reports of the third contact from 300 to 800 ms, one each 10 ms. The other two
        // contribute nothing.
        QCOMPARE(m_sheet->points.size(), 51);
        QCOMPARE(m_sheet->points.first().pos(), QPointF(100, 100));
        QCOMPARE(m_sheet->points.last().pos(), QPointF(300, 110));
    }

    void handUnderTheStylusRests()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::PalmEraser, nullptr);
        // The hand lies down before the pen writes. When it slides on after the stroke, it is
        // still the writer's hand and must not wipe.
        fingers({touch(1, Down, at(200, 200), 90)});
        stylus({150, 100}, Qt::LeftButton, 0.5);
        stylus({150, 100}, Qt::NoButton, 0);
        fingers({touch(1, Moved, at(300, 200), 90)});
        fingers({touch(1, Up, at(300, 200), 90)});
        QCOMPARE(m_sheet->log.filter("palm"), QStringList());

        // Another one may lie there for long before it wipes.
        m_sheet->points.clear();
        fingers({touch(1, Down, at(200, 200), 90)});
        m_time += 3000;
        fingers({touch(1, Moved, at(300, 200), 90)});
        fingers({touch(1, Up, at(300, 200), 90)});
        QCOMPARE(m_sheet->log.filter("palm"), QStringList({"palm press", "palm move", "palm release"}));
        // The wipe starts where the hand was put down, although it was not recognised as one until
        // it moved much later.
        QCOMPARE(m_sheet->points.first().pos(), QPointF(200, 200));
    }

    void everyFingerPressesButtons_data()
    {
        QTest::addColumn<bool>("buttonFirst");
        QTest::newRow("while somebody writes") << false;
        QTest::newRow("and somebody begins to write") << true;
    }

    void everyFingerPressesButtons()
    {
        QFETCH(bool, buttonFirst);
        QPushButton button("more", m_sheet.get()); // beside the viewport
        // The button is a child of the sheet and not of the viewport, so touches on it must reach
        // it without going through the drawing gesture.
        button.setGeometry(0, 350, 100, 50);
        button.show();
        QSignalSpy clicked(&button, &QPushButton::clicked);
        const QPointF onButton = button.mapToGlobal({50, 25});
        const QPointF onSheet = at(100, 100);
        const QPointF first = buttonFirst ? onButton : onSheet;
        const QPointF second = buttonFirst ? onSheet : onButton;
        fingers({touch(1, Down, first)});
        fingers({touch(1, Still, first), touch(2, Down, second)});
        m_time += 40; // by now a hand would have shown itself
        // Fifteen pixels are enough to begin a stroke on the sheet and still leave the other
        // finger on the button, which is 100 wide.
        fingers({touch(1, Moved, first + QPointF(15, 0)), touch(2, Moved, second + QPointF(15, 0))});
        QVERIFY(button.isDown());
        fingers({touch(1, Up, first + QPointF(15, 0)), touch(2, Still, second + QPointF(15, 0))});
        fingers({touch(2, Up, second + QPointF(15, 0))});
        QCOMPARE(clicked.size(), 1);
        QVERIFY(!button.isDown());
        // Press, move and release of the finger on the sheet. The same number is expected in both
        // orders, so neither contact may disturb the other.
        QCOMPARE(m_sheet->points.size(), 3);
        QCOMPARE(m_sheet->points.last().status(), PointRelease);
    }

    void handsPressNoButtons_data()
    {
        QTest::addColumn<QVector<Contact>>("contacts");
        QTest::addColumn<int>("clicks");
        const QPoint button(50, 375);
        const QVector<double> growing{20, 20, 50, 110};
        QTest::newRow("finger") << QVector<Contact>{{1, 0, 80, button, button}} << 1;
        // Wider than the usual 12 but still a finger, so the size limit for hands has to lie above
        // 45.
        QTest::newRow("broad finger") << QVector<Contact>{{1, 0, 80, button, button, {45}}} << 1;
        // The finger lands on the button above and slides down. A button must be pressed where the
        // finger lands.
        QTest::newRow("finger from the next button") << QVector<Contact>{{1, 0, 80, {50, 325}, button}} << 0;
        QTest::newRow("palm") << QVector<Contact>{{1, 0, 500, button, button, {110}}} << 0;
        QTest::newRow("palm that comes down after its edge")
            << QVector<Contact>{{1, 0, 500, button, button + QPoint(4, 0), growing}} << 0;
        // The small contact on the button looks like a finger during its 50 ms. It is the palm
        // beside it, growing at the same time, that tells them to be one hand.
        QTest::newRow("edge of a palm") << QVector<Contact>{{1, 0, 500, {120, 375}, {120, 375}, growing},
                                                            {2, 10, 60, button, button, {20}}}
                                        << 0;
        QTest::newRow("palm of somebody who writes")
            << QVector<Contact>{{1, 0, 400, {60, 250}, {200, 270}}, {2, 30, 500, button, button, growing}} << 0;
        // The palm lies still 200 pixels away and has long been recognised when the finger comes,
        // so it must not block the button.
        QTest::newRow("finger beside a palm")
            << QVector<Contact>{{1, 0, 500, {250, 375}, {250, 375}, {110}}, {2, 300, 380, button, button}} << 1;
    }

    void handsPressNoButtons()
    {
        QFETCH(QVector<Contact>, contacts);
        QFETCH(int, clicks);
        QPushButton button("more", m_sheet.get()); // beside the viewport
        button.setGeometry(0, 350, 100, 50);
        button.show();
        QPushButton next("less", m_sheet.get());
        next.setGeometry(0, 300, 100, 50);
        next.show();
        QSignalSpy pressed(&button, &QPushButton::pressed); // menus open with the press
        QSignalSpy clicked(&button, &QPushButton::clicked);
        play(contacts);
        QCOMPARE(clicked.size(), clicks);
        // Comparing the presses too means that a hand must not push the button down even for a
        // moment and then take it back.
        QCOMPARE(pressed.size(), clicks);
        // The pointer must not be left on the button, or it would stay highlighted after the
        // touch.
        QVERIFY(!button.underMouse());
    }

    void handThatShowsItselfLateClosesItsMenu()
    {
        QToolButton button(m_sheet.get());
        button.setGeometry(0, 350, 100, 50);
        button.setPopupMode(QToolButton::InstantPopup);
        QMenu menu;
        menu.addAction("more");
        button.setMenu(&menu);
        button.show();
        const QPointF place = button.mapToGlobal({50, 25});
        // Proves that the menu did open. Without it, the test would also pass if the button had
        // ignored the finger from the start.
        bool wasOpen = false;
        connect(&menu, &QMenu::aboutToShow, this, [&] {
            // aboutToShow comes before the menu is visible. The timer fires after that, when the
            // menu is open, and then the finger turns into a hand.
            QTimer::singleShot(0, this, [&] {
                wasOpen = menu.isVisible();
                fingers({touch(1, Moved, place, 110)});
            });
        });
        fingers({touch(1, Down, place, 20)});
        QTRY_VERIFY(wasOpen);
        QVERIFY(!menu.isVisible());
        fingers({touch(1, Up, place, 110)});
        QVERIFY(!menu.isVisible() && !button.isDown());
    }

    void fingerPressesAButtonWhileTheMouseDraws_data()
    {
        QTest::addColumn<QString>("order"); // b: the finger presses the button, m: the mouse draws; capitals lift them
        QTest::newRow("finger first, mouse last") << "bmBM";
        QTest::newRow("finger first and last") << "bmMB";
        QTest::newRow("mouse first and last") << "mbBM";
        QTest::newRow("mouse first, finger last") << "mbMB";
    }

    void fingerPressesAButtonWhileTheMouseDraws()
    {
        QFETCH(QString, order);
        QPushButton button("more", m_sheet.get()); // beside the viewport
        button.setGeometry(0, 350, 100, 50);
        button.show();
        QSignalSpy clicked(&button, &QPushButton::clicked);
        const QPointF onButton = button.mapToGlobal({50, 25});
        for (const QChar step : order) {
            if (step == 'b')
                fingers({touch(1, Down, onButton)});
            else if (step == 'B')
                fingers({touch(1, Up, onButton)});
            else
                mouse(step == 'm' ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, {100, 100});
        }
        QCOMPARE(clicked.size(), 1);
        QVERIFY(!button.isDown());
        QString stroke;
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points))
            stroke += StatusNames[point.status()][0];
        // Moves aren't counted, since the finger on the button may move the pointer as well. What
        // matters is one press and one release, whatever the order.
        QCOMPARE(stroke.remove('m'), QString("pr"));
    }

    void somebodyTouchesTheFrame_data()
    {
        QTest::addColumn<bool>("frameFirst");
        QTest::addColumn<bool>("takesPalms");
        QTest::newRow("while another writes") << false << false;
        QTest::newRow("before another writes") << true << false;
        QTest::newRow("that takes palms, while another writes") << false << true;
        QTest::newRow("that takes palms, before another writes") << true << true;
    }

    void somebodyTouchesTheFrame()
    {
        QFETCH(bool, frameFirst);
        QFETCH(bool, takesPalms);
        putOnFrame();
        if (takesPalms)
            ZelGesture::grab(m_frame.get(), ZelGesture::PalmEraser, nullptr);
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::MultiWriting, nullptr);
        // The sheet is at x = 100 on the frame, so this place is 50 pixels to the left of it, on
        // the bare frame.
        const QPointF beside = at(-50, 100);
        const QPointF first = frameFirst ? beside : at(100, 100);
        const QPointF second = frameFirst ? at(100, 100) : beside;
        fingers({touch(1, Down, first)});
        // Twenty pixels settle what the first contact does before the second one lands.
        fingers({touch(1, Moved, first + QPointF(20, 0))});
        fingers({touch(1, Still, first + QPointF(20, 0)), touch(2, Down, second)});
        for (int way = 20; way <= 120; way += 20)
            fingers({touch(1, Moved, first + QPointF(0, way)), touch(2, Moved, second + QPointF(0, way))});
        fingers({touch(1, Up, first), touch(2, Still, second)});
        fingers({touch(2, Up, second)});

        QMap<quint64, QString> strokes;
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points))
            strokes[point.id()] += StatusNames[point.status()][0];
        QVERIFY(!strokes.isEmpty());
        // No stroke may lack its press or its end, and the last movement has to arrive before the
        // release. An interrupted stroke would end otherwise or appear without a "p".
        for (const QString &stroke : qAsConst(strokes))
            QVERIFY2(stroke.startsWith('p') && stroke.endsWith("mr"), qPrintable(stroke));
    }

    void lineFromTheFrameStartsWhereItEnters_data()
    {
        QTest::addColumn<int>("device");
        QTest::newRow("mouse") << int(ZelXGesturePoint::Mouse);
        QTest::newRow("finger") << int(ZelXGesturePoint::Finger);
        QTest::newRow("stylus") << int(ZelXGesturePoint::Stylus);
    }

    void lineFromTheFrameStartsWhereItEnters()
    {
        QFETCH(int, device);
        putOnFrame();
        ZelGesture::grab(m_frame.get(), ZelGesture::PalmEraser, nullptr);
        // Two places lie on the frame and three on the sheet. From (-20, 100) to (20, 140) the
        // edge at x = 0 is crossed halfway, at (0, 120).
        const QVector<QPoint> way{{-60, 100}, {-20, 100}, {20, 140}, {80, 140}, {140, 140}};
        m_sheet->points.clear();
        for (const QPoint &place : way) {
            const bool begins = place == way.first();
            if (device == ZelXGesturePoint::Mouse)
                mouse(begins ? QEvent::MouseButtonPress : QEvent::MouseMove, place);
            else if (device == ZelXGesturePoint::Finger)
                fingers({touch(1, begins ? Down : Moved, at(place.x(), place.y()))});
            else
                stylus(place, Qt::LeftButton, 0.5);
        }
        if (device == ZelXGesturePoint::Mouse)
            mouse(QEvent::MouseButtonRelease, way.last());
        else if (device == ZelXGesturePoint::Finger)
            fingers({touch(1, Up, at(140, 140))});
        else
            stylus(way.last(), Qt::NoButton, 0);
        QString stroke;
        for (const ZelXGesturePoint &point : qAsConst(m_sheet->points)) {
            stroke += StatusNames[point.status()][0];
            QCOMPARE(point.deviceType(), device);
        }
        QCOMPARE(stroke, QString("pmmr"));
        const QPointF start = m_sheet->points.first().pos();
        // The line has to start at the edge and not at the first report on the sheet, which is 28
        // pixels further on. Two pixels are allowed for rounding.
        QVERIFY2(QLineF(start, {0, 120}).length() < 2, qPrintable(QString("%1 %2").arg(start.x()).arg(start.y())));
        QCOMPARE(m_sheet->points.last().pos(), QPointF(140, 140));
    }

    void nobodyWritesWithoutTheRightToDraw()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::MultiWriting, nullptr);
        // Writing with several fingers is grabbed but depends on the right to draw, so refusing
        // Drawing must stop it too.
        m_sheet->refused = {ZelGesture::Drawing};
        fingers({touch(1, Down, at(100, 100)), touch(2, Down, at(200, 100))});
        fingers({touch(1, Up, at(100, 100)), touch(2, Up, at(200, 100))});
        QVERIFY(m_sheet->points.isEmpty());
    }

    void palmWipes()
    {
        ZelGesture::grab(m_sheet->viewport(), ZelGesture::PalmEraser, nullptr);
        fingers({touch(1, Down, at(100, 100), 20)});
        fingers({touch(1, Moved, at(104, 100), 70)}); // the palm comes down after its edge
        // The contact shrinks to 40 but stays a palm. The second palm that lands with it gets no
        // wipe of its own, so there is one press in the log.
        fingers({touch(1, Moved, at(150, 100), 40), touch(2, Down, at(300, 300), 90)});
        fingers({touch(1, Up, at(150, 100)), touch(2, Up, at(300, 300))});
        QCOMPARE(m_sheet->takeLog(), QStringList({"ask 2", "palm press", "palm move", "palm move", "palm release"}));
        QCOMPARE(m_sheet->points[2].type(), GesturePalm);
        QCOMPARE(m_sheet->points[2].pos(), QPointF(150, 100));
    }

    void anotherWidgetTakesThePalm()
    {
        // The board lies on a page of courseware that has taken the palm over.
        putOnFrame();
        ZelGesture::grab(m_frame.get(), ZelGesture::PalmEraser, nullptr);
        // Counts the palm points that reach the frame. It relies on the palm gesture being in each
        // gesture event it sees, as this is the one gesture grabbed for the frame.
        struct Listener : QObject
        {
            int points = 0;
            bool eventFilter(QObject *, QEvent *event) override
            {
                if (event->type() == QEvent::Gesture)
                    points += static_cast<ZelPainterEraserGesture *>(static_cast<QGestureEvent *>(event)->gesture(
                                                                         ZelGesture::type(ZelGesture::PalmEraser)))
                                  ->genData(nullptr)
                                  .size();
                return false;
            }
        } listener;
        m_frame->installEventFilter(&listener);
        // Once over the sheet and once on the bare frame. Both must give the frame a press and a
        // release, two points in all.
        for (const QPoint place : {QPoint(100, 100), QPoint(-50, 100)}) {
            stylus(place, Qt::LeftButton, 0.5, QTabletEvent::Eraser);
            stylus(place, Qt::NoButton, 0, QTabletEvent::Eraser);
            QCOMPARE(std::exchange(listener.points, 0), 2);
        }
        m_sheet->takeLog();
        fingers({touch(1, Down, at(100, 100), 80)});
        fingers({touch(1, Moved, at(150, 100), 80)});
        QCOMPARE(listener.points, 2);
        // Ungrabbing ends the wipe at once with a release, the third point. The hand that is
        // lifted afterwards must not add a fourth.
        ZelGesture::ungrab(m_frame.get(), ZelGesture::PalmEraser);
        QCOMPARE(listener.points, 3);
        fingers({touch(1, Up, at(150, 100), 80)});
        QCOMPARE(listener.points, 3);
        // The sheet is under the hand all the time but gets no question and no mouse event, since
        // the palm belongs to the frame.
        QCOMPARE(m_sheet->takeLog(), QStringList());
    }

    void swipeTurnsPages_data()
    {
        QTest::addColumn<QPoint>("way");
        QTest::addColumn<int>("duration");
        QTest::addColumn<bool>("mayDraw");
        QTest::addColumn<int>("direction"); // 0 = no swipe
        // The rows lie on both sides of the limits: 90 pixels and 290 ms still count, while 70
        // pixels or 400 ms don't, nor does a way of 100 by 60.
        QTest::newRow("right") << QPoint(120, 20) << 200 << false << 1;
        QTest::newRow("left") << QPoint(-90, 0) << 290 << false << -1;
        QTest::newRow("slow") << QPoint(120, 0) << 400 << false << 0;
        QTest::newRow("short") << QPoint(70, 0) << 100 << false << 0;
        QTest::newRow("steep") << QPoint(100, 60) << 100 << false << 0;
        QTest::newRow("drawn") << QPoint(120, 0) << 100 << true << 0;
    }

    void swipeTurnsPages()
    {
        QFETCH(QPoint, way);
        QFETCH(int, duration);
        QFETCH(bool, mayDraw);
        QFETCH(int, direction);
        if (!mayDraw)
            m_sheet->refused = {ZelGesture::Drawing};
        QSignalSpy swiped(ZelGesture::instance(), &ZelGesture::swipeStart);
        fingers({touch(1, Down, at(200, 200))});
        // Each of the next two calls adds 10 ms. For 200 ms the clock jumps by 180, the move comes
        // at 190 and the release at 200.
        m_time += duration - 20;
        fingers({touch(1, Moved, at(200, 200) + way)});
        fingers({touch(1, Up, at(200, 200) + way)});
        QCOMPARE(swiped.size(), direction ? 1 : 0);
        if (direction)
            QCOMPARE(swiped[0][2].toInt(), direction);
    }

    void everyPressIsReportedOnce()
    {
        QSignalSpy pressed(ZelTouch::instance(), &ZelTouch::mousePressed);
        // A press on the child is offered to the viewport as well, so it could easily be counted
        // twice.
        QWidget *child = new QWidget(m_sheet->viewport()); // passes its events on to the viewport
        child->resize(200, 200);
        child->show();
        mouse(QEvent::MouseButtonPress, {100, 100});
        QCOMPARE(ZelTouch::deviceType(), 1);
        mouse(QEvent::MouseButtonRelease, {100, 100});
        fingers({touch(1, Down, at(300, 300)), touch(2, Down, at(310, 300))});
        fingers({touch(1, Up, at(300, 300)), touch(2, Up, at(310, 300))});
        // One for the mouse and one for the two fingers that land together.
        QCOMPARE(pressed.size(), 2);
        QCOMPARE(pressed[0][1].toPoint(), at(100, 100).toPoint());
    }

private:
    /** With room on each side. */
    void putOnFrame()
    {
        m_frame = std::make_unique<QWidget>();
        m_frame->resize(800, 600);
        // A new parent hides the sheet and makes it part of the frame's window, so it has to be
        // shown again. The sheet is still owned by its own pointer, see cleanup().
        m_sheet->setParent(m_frame.get());
        m_sheet->move(100, 100);
        m_sheet->show();
        m_frame->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_frame.get()));
    }

    // Events are sent to the top-level window, which is the frame's once the sheet lies on it.
    QWindow *window() const { return m_sheet->window()->windowHandle(); }
    // Coordinates outside the viewport work as well, which is how tests reach the frame and the
    // buttons.
    QPointF at(int x, int y) const { return m_sheet->viewport()->mapToGlobal({x, y}); }

    void mouse(QEvent::Type type, QPoint pos, Qt::MouseButton button = Qt::LeftButton)
    {
        const QPointF global = at(pos.x(), pos.y());
        const bool lifts = type == QEvent::MouseButtonRelease;
        // Qt wants the buttons that are held after the event: none after a release, and during a
        // move the one that is being dragged. A hover is a move with NoButton.
        const Qt::MouseButtons buttons = lifts ? Qt::NoButton : button;
        m_time += 10;
        // Synchronous delivery means that the event has been handled when the call returns, so
        // tests can look at the log right away.
        QWindowSystemInterface::handleMouseEvent<QWindowSystemInterface::SynchronousDelivery>(
            window(), m_time, window()->mapFromGlobal(global.toPoint()), global, buttons,
            type == QEvent::MouseMove ? Qt::NoButton : button, type);
    }

    // There is no type to pass. Qt compares the buttons with those of the report before, so the
    // first call with LeftButton is a press, the next one a move and one with NoButton a release.
    void stylus(QPoint pos, Qt::MouseButtons buttons, double pressure,
                QTabletEvent::PointerType end = QTabletEvent::Pen)
    {
        const QPointF global = at(pos.x(), pos.y());
        QWindowSystemInterface::handleTabletEvent(window(), window()->mapFromGlobal(global.toPoint()), global,
                                                  QTabletEvent::Stylus, end, buttons, pressure, 0, 0, 0, 0, 0, 1);
        // Tablet events are queued and don't take part in the clock of the tests, so they have to
        // be delivered here before anything is compared.
        QCoreApplication::processEvents();
    }

    void fingers(const QList<QWindowSystemInterface::TouchPoint> &touches)
    {
        // One call is one report of the panel, 10 ms after the last event. Longer pauses are made
        // by adding to the clock before the call.
        m_time += 10;
        QWindowSystemInterface::handleTouchEvent<QWindowSystemInterface::SynchronousDelivery>(window(), m_time,
                                                                                              m_screen, touches);
    }

    void play(const QVector<Contact> &contacts)
    {
        // The same step as in fingers(), so the clock of the events keeps pace with this loop.
        // Contacts that end after 1000 ms would not be lifted.
        constexpr int Interval = 10;
        for (int now = 0; now <= 1000; now += Interval) {
            QList<QWindowSystemInterface::TouchPoint> touches;
            for (const Contact &contact : contacts) {
                if (now < contact.start || now > contact.end)
                    continue;
                const int report = (now - contact.start) / Interval;
                const QPointF way = contact.to - contact.from;
                // The way is spread over the time after the rest. A contact from 0 to 600 ms
                // without rest has covered half of it at 300 ms: from (20, 50) to (150, 80) that
                // is (85, 65).
                const int moving = std::max(0, now - contact.start - contact.rest);
                const QPointF place = contact.from + way * moving / (contact.end - contact.start - contact.rest);
                // The place is added to the global corner of the viewport instead of going through
                // at(), which takes whole pixels and would lose the fractions.
                touches += touch(contact.id,
                                 now == contact.start ? Down
                                 : now == contact.end ? Up
                                                      : Moved,
                                 m_sheet->viewport()->mapToGlobal(QPoint()) + place,
                                 contact.sizes.value(report, contact.sizes.last()));
            }
            // Without contacts there is no report and the clock stands still, so a gap between two
            // contacts would be shorter for the gestures than in the data.
            if (!touches.isEmpty())
                fingers(touches);
        }
    }

    void cancelTouch()
    {
        // Ends all contacts at once without saying where they were. The clock doesn't advance.
        QWindowSystemInterface::handleTouchCancelEvent<QWindowSystemInterface::SynchronousDelivery>(window(), m_time,
                                                                                                    m_screen);
    }

    QTouchDevice *m_screen = nullptr;
    // Declared before the sheet, so that the sheet is destroyed first here too, for the same
    // reason as in cleanup().
    std::unique_ptr<QWidget> m_frame;
    std::unique_ptr<Sheet> m_sheet;
    // Time in ms of the last mouse or touch event. It runs on through all tests and isn't set
    // back.
    ulong m_time = 1000;
};

// The moc output is included below because the class with Q_OBJECT is declared in this source file
// and not in a header.
QTEST_MAIN(tst_ZelTouchSupport)
#include "tst_zeltouchsupport.moc"
