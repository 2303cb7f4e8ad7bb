/*
 * Drives the ruler, the set squares and the protractor through simulated mouse, stylus, touch,
 * wheel and key events and checks who reacts: the tool or the board beneath it. Each test builds
 * its own MeasuringDesk, opens tools on it, sends events at window positions and then compares.
 * Two lists on the board carry most results: input names what reached the board itself, and calls
 * holds the lines, undo and redo a tool asked of it. Both lists keep growing during a test, so a
 * comparison covers everything since the desk was made or the list was last cleared. The fixed
 * points hold only while the ruler lies where it was opened, so tests that move it shift them by
 * the same amount.
 */
#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulertoolitem.h"
#include "ZelPainterBase/boardtools.h"
#include "measuringdesk.h"

#include <QAction>
#include <QGraphicsView>
#include <QMimeData>
#include <QtTest>

#include <qpa/qplatformdrag.h>
#include <qpa/qwindowsysteminterface.h>

#include <cmath>

namespace {

// A ruler that has just been opened lies at 310,246, is 660 long and 120 high.
constexpr QPoint OnBoard(100, 100);
constexpr QPoint OnBody(500, 330);
// Six above the top edge at 246, so outside the visible ruler but within the strip where a pen is
// guided along it.
constexpr QPoint AtEdge(500, 240);
constexpr QPoint OnClose(362, 332);
// The middle of the ruler's length, 310 + 660 / 2 = 640. The button stays in the middle when the
// length changes, which is why the length grows by twice the way of the pointer.
constexpr QPoint OnResize(640, 332);
// Seen from the left end of the top edge at 310,246 this is 608 to the right and 86 down. The
// turning in rulerIsOperated is worked out from that offset.
constexpr QPoint OnRotate(918, 332);

} // namespace

/** Ruler and set squares over a board, from the pointer in the window to what the board is asked to draw. */
class TestMeasuringTools : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs the private slots as tests in the order of their declaration. A slot ending in
    // _data is not a test but fills the table for its namesake, which then runs once for each row.
    void pressesDecideForThemselves_data();
    void pressesDecideForThemselves();
    void severalFingers();
    void eachFingerMovesATool();
    void wheelAndDropsGoThrough();
    void keysStayWithTheBoard();

    void linesRunAlongTheEdges_data();
    void linesRunAlongTheEdges();
    void linesEnd_data();
    void linesEnd();
    void onlyTheBoardBelowIsDrawnOn();
    void edgesGuideOnlyPens_data();
    void edgesGuideOnlyPens();
    void stylusUpsideDownWipes();

    void rulerIsOperated();
    void anglesAreToldToTheNearestDegree();
    void interruptedPressLeavesNothing();
    void heldButtonsLightUp();
    void setSquareGrowsSteadily_data();
    void setSquareGrowsSteadily();
    void pressMovesItsOwnTool();
    void movedToolLeavesNothing();
    void ticksAreSharp_data();
    void ticksAreSharp();
};

// Three devices, with and without an earlier hover, at three places give 18 rows. The hover
// matters because a press has to be judged by its own position, not by where the mouse was last
// seen.
void TestMeasuringTools::pressesDecideForThemselves_data()
{
    QTest::addColumn<QString>("device");
    QTest::addColumn<QPoint>("place");
    QTest::addColumn<bool>("rested"); // the mouse, on the tool
    for (const char *device : {"mouse", "stylus", "finger"}) {
        for (const bool rested : {false, true}) {
            const QByteArray name =
                QByteArray(device) + (rested ? ", after the mouse rested on the tool, " : ", first, ");
            QTest::newRow(name + "on the board") << device << OnBoard << rested;
            QTest::newRow(name + "on the body") << device << OnBody << rested;
            QTest::newRow(name + "at the edge") << device << AtEdge << rested;
        }
    }
}

void TestMeasuringTools::pressesDecideForThemselves()
{
    QFETCH(QString, device);
    QFETCH(QPoint, place);
    QFETCH(bool, rested);
    MeasuringDesk desk;
    const RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    const QPointF before = ruler->pos();
    if (rested)
        desk.hover(OnBody);
    // The way goes down as well as sideways, so that a guided line can be told from a free one: at
    // the edge the pointer goes from y 240 to 260 while both recorded points stay at 245.
    const QPoint end = place + QPoint(60, 20);
    if (device == "mouse") {
        desk.drag({place, end});
    } else if (device == "stylus") {
        desk.stylus(QEvent::TabletPress, place);
        desk.stylus(QEvent::TabletMove, end);
        desk.stylus(QEvent::TabletRelease, end);
    } else {
        desk.fingers({{1, MeasuringDesk::Down, place}});
        desk.fingers({{1, MeasuringDesk::On, end}});
        desk.fingers({{1, MeasuringDesk::Up, end}});
    }
    // The three comparisons exclude each other: a press on the board is only input, one on the
    // body only moves the ruler, and one at the edge only draws. A press handled twice would fail
    // in one of them.
    QCOMPARE(desk.board->input, place == OnBoard ? QStringList{device} : QStringList());
    QCOMPARE(ruler->pos() - before, place == OnBody ? QPointF(60, 20) : QPointF());
    QCOMPARE(desk.board->calls,
             place == AtEdge ? QStringList({"start 500,245", "to 560,245", "finish"}) : QStringList());
}

// Each call of fingers lists all fingers that are down at that moment, with On also for those that
// rest. Finger numbers are used again after an Up, and the ruler's place carries over from one
// part to the next.
void TestMeasuringTools::severalFingers()
{
    MeasuringDesk desk;
    const RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    const QPointF start = ruler->pos();
    // One writes, another one moves the ruler.
    desk.fingers({{1, MeasuringDesk::Down, OnBoard}});
    desk.fingers({{1, MeasuringDesk::On, OnBoard}, {2, MeasuringDesk::Down, OnBody}});
    desk.fingers({{1, MeasuringDesk::On, OnBoard}, {2, MeasuringDesk::On, OnBody + QPoint(10, 10)}});
    QCOMPARE(ruler->pos(), start + QPointF(10, 10));
    desk.fingers({{1, MeasuringDesk::On, OnBoard}, {2, MeasuringDesk::Up, OnBody + QPoint(10, 10)}});
    desk.fingers({{1, MeasuringDesk::Up, OnBoard}});
    QCOMPARE(desk.board->input, QStringList{"finger"});

    // One holds the ruler, another one writes, a third one draws along the edge, which stays where it is.
    desk.fingers({{1, MeasuringDesk::Down, OnBody}});
    desk.fingers({{1, MeasuringDesk::On, OnBody}, {2, MeasuringDesk::Down, OnBoard}});
    QCOMPARE(desk.board->input, QStringList({"finger", "finger"}));
    desk.fingers({{1, MeasuringDesk::On, OnBody}, {2, MeasuringDesk::On, OnBoard}, {3, MeasuringDesk::Down, AtEdge}});
    // Finger 1 goes 5 to the right while finger 3 draws. The ruler must not follow, or the line
    // would lose its edge, so the place compared below is still the one from the first part. The
    // edge is 10 lower since then, hence 255 instead of 245.
    desk.fingers({{1, MeasuringDesk::On, OnBody + QPoint(5, 0)},
                  {2, MeasuringDesk::On, OnBoard},
                  {3, MeasuringDesk::On, AtEdge + QPoint(50, 0)}});
    desk.fingers({{1, MeasuringDesk::Up, OnBody + QPoint(5, 0)},
                  {2, MeasuringDesk::Up, OnBoard},
                  {3, MeasuringDesk::Up, AtEdge + QPoint(50, 0)}});
    QCOMPARE(ruler->pos(), start + QPointF(10, 10));
    QCOMPARE(desk.board->calls, QStringList({"start 500,255", "to 550,255", "finish"}));

    // Afterwards the first one moves the ruler again. What helps to hold it leaves no line.
    desk.fingers({{1, MeasuringDesk::Down, OnBody}});
    desk.fingers({{1, MeasuringDesk::On, OnBody}, {2, MeasuringDesk::Down, AtEdge + QPoint(0, 10)}});
    desk.fingers({{1, MeasuringDesk::On, OnBody}, {2, MeasuringDesk::Up, AtEdge + QPoint(0, 10)}});
    // Drops the calls of the line drawn before, so that the last comparison speaks only for finger
    // 3.
    desk.board->calls.clear();
    desk.fingers({{1, MeasuringDesk::On, OnBody}, {3, MeasuringDesk::Down, OnBody + QPoint(60, 0)}});
    // Finger 1 goes 5 and finger 3 goes 10, both on the body. The ruler ends 5 further, from 10 to
    // 15, so it follows the finger that took hold first and does not add up both ways.
    desk.fingers({{1, MeasuringDesk::On, OnBody + QPoint(5, 0)}, {3, MeasuringDesk::On, OnBody + QPoint(70, 0)}});
    desk.fingers({{1, MeasuringDesk::Up, OnBody + QPoint(5, 0)}, {3, MeasuringDesk::Up, OnBody + QPoint(70, 0)}});
    QCOMPARE(ruler->pos(), start + QPointF(15, 10));
    QCOMPARE(desk.board->calls, QStringList());
}

void TestMeasuringTools::eachFingerMovesATool()
{
    MeasuringDesk desk;
    desk.open(RulerTool);
    const RulerGaugeToolBaseItem *ruler = desk.toolItems().constFirst();
    desk.fingers({{1, MeasuringDesk::Down, OnBody}});
    // A new ruler opens at the same place as the first one did, so the first is taken 200 down
    // beforehand. With a height of 120 the two do not overlap, and each finger has a ruler of its
    // own.
    desk.fingers({{1, MeasuringDesk::On, OnBody + QPoint(0, 200)}});
    desk.fingers({{1, MeasuringDesk::Up, OnBody + QPoint(0, 200)}});
    const RulerGaugeToolBaseItem *second = desk.open(RulerTool);
    const QPointF places[] = {ruler->pos(), second->pos()};
    desk.fingers({{1, MeasuringDesk::Down, OnBody}, {2, MeasuringDesk::Down, OnBody + QPoint(0, 200)}});
    // The fingers go in different directions, so a mix-up of the two tools would show in both
    // differences: 9,0 belongs to the second ruler and 0,5 to the first.
    desk.fingers({{1, MeasuringDesk::On, OnBody + QPoint(9, 0)}, {2, MeasuringDesk::On, OnBody + QPoint(0, 205)}});
    desk.fingers({{1, MeasuringDesk::Up, OnBody + QPoint(9, 0)}, {2, MeasuringDesk::Up, OnBody + QPoint(0, 205)}});
    QCOMPARE(second->pos() - places[1], QPointF(9, 0));
    QCOMPARE(ruler->pos() - places[0], QPointF(0, 5));
}

void TestMeasuringTools::wheelAndDropsGoThrough()
{
    MeasuringDesk desk;
    desk.open(RulerTool);
    desk.hover(OnBody);
    QWindowSystemInterface::handleWheelEvent(desk.windowHandle(), OnBody, desk.mapToGlobal(OnBody), {}, {0, 120});
    // The wheel event is only queued by the call above. It is delivered here, before the drag
    // begins, which gives the order compared at the end.
    QCoreApplication::processEvents();
    desk.hover(OnBody);
    const QMimeData files;
    QWindowSystemInterface::handleDrag(desk.windowHandle(), &files, OnBody, Qt::CopyAction, Qt::LeftButton, {});
    QCOMPARE(desk.board->input, QStringList({"wheel", "drag"}));
}

void TestMeasuringTools::keysStayWithTheBoard()
{
    MeasuringDesk desk;
    QStringList done;
    const auto addKey = [&done](QWidget *owner, const QKeySequence &key) {
        auto *action = new QAction(owner);
        action->setShortcut(key);
        // Such a shortcut works only while its owner or a child of it has the focus. If opening or
        // dragging a tool took the focus from the board, the board's keys would fall silent.
        action->setShortcutContext(Qt::WidgetWithChildrenShortcut);
        connect(action, &QAction::triggered, owner, [&done, key] { done << key.toString(); });
        owner->addAction(action);
        return action;
    };
    const QAction *boardUndo = addKey(desk.board, Qt::CTRL + Qt::Key_Z);
    addKey(desk.board, Qt::Key_PageDown);
    addKey(&desk, Qt::CTRL + Qt::Key_S);
    desk.activateWindow();
    // Shortcuts reach only the active window, and activation is up to the window system, so the
    // keys have to wait for it.
    QVERIFY(QTest::qWaitForWindowActive(&desk));
    desk.open(RulerTool);
    desk.drag({OnBody, OnBody + QPoint(5, 5)});
    desk.hover(OnBody);
    const auto pressKeys = [&desk] {
        QTest::keyClick(desk.windowHandle(), Qt::Key_Z, Qt::ControlModifier);
        QTest::keyClick(desk.windowHandle(), Qt::Key_PageDown);
        QTest::keyClick(desk.windowHandle(), Qt::Key_S, Qt::ControlModifier);
    };
    pressKeys();
    QCOMPARE(done, QStringList({"Ctrl+Z", "PgDown", "Ctrl+S"}));

    // A board without such a key is reached over the tool that drew on it, and only from there.
    delete boardUndo;
    // Drawing a line ties the ruler to this board, which is what undo and redo over the tool refer
    // to. The calls of the line itself are cleared afterwards.
    desk.drag({AtEdge, AtEdge + QPoint(50, 0)});
    desk.board->calls.clear();
    desk.hover(OnBoard);
    // With the pointer over the board, Ctrl+Z now has no action and must not end up as an undo
    // through the tool. The same keys are pressed again over the ruler, where they do.
    pressKeys();
    QCOMPARE(desk.board->calls, QStringList());
    desk.hover(OnBody);
    pressKeys();
    QTest::keyClick(desk.windowHandle(), Qt::Key_Y, Qt::ControlModifier);
    QCOMPARE(desk.board->calls, QStringList({"undo", "redo"}));
}

void TestMeasuringTools::linesRunAlongTheEdges_data()
{
    QTest::addColumn<RulerGaugeTool>("type");
    QTest::addColumn<int>("turn");
    QTest::addColumn<QPointF>("from"); // in the tool
    QTest::addColumn<QPointF>("to");
    QTest::addColumn<QPointF>("lineFrom");
    QTest::addColumn<QPointF>("lineTo");
    // The pen is 8 wide, so the line runs 4 beside the edge.
    for (const int turn : {0, 30, 90}) {
        const QByteArray turned = ", turned by " + QByteArray::number(turn);
        QTest::newRow("ruler" + turned) << RulerTool << turn << QPointF(100, 30) << QPointF(400, -50)
                                        << QPointF(100, 18) << QPointF(400, 18);
        QTest::newRow("bottom" + turned) << SetSquare45Tool << turn << QPointF(100, 430) << QPointF(300, 300)
                                         << QPointF(100, 426) << QPointF(300, 426);
        QTest::newRow("left" + turned) << SetSquare45Tool << turn << QPointF(5, 300) << QPointF(90, 100)
                                       << QPointF(18, 300) << QPointF(18, 100);
        // A step of length 4 at right angles to the hypotenuse, which runs along y = x. The
        // pointer at 132,112 belongs to the nearest point of that edge, 122,122, and 300,340 to
        // 320,320.
        const QPointF outwards(4 / M_SQRT2, -4 / M_SQRT2);
        QTest::newRow("hypotenuse" + turned) << SetSquare45Tool << turn << QPointF(132, 112) << QPointF(300, 340)
                                             << QPointF(122, 122) + outwards << QPointF(320, 320) + outwards;
        // The pointer starts at x 17, before the edge begins at x 22. The line starts at the end
        // of the edge, at 22, and not beside the tool.
        QTest::newRow("beyond the right angle" + turned) << SetSquare45Tool << turn << QPointF(17, 430)
                                                         << QPointF(300, 430) << QPointF(22, 426) << QPointF(300, 426);
    }
}

void TestMeasuringTools::linesRunAlongTheEdges()
{
    QFETCH(RulerGaugeTool, type);
    QFETCH(int, turn);
    QFETCH(QPointF, from);
    QFETCH(QPointF, to);
    QFETCH(QPointF, lineFrom);
    QFETCH(QPointF, lineTo);
    MeasuringDesk desk(1, 1.5);
    desk.board->lineWidth = 8;
    RulerGaugeToolBaseItem *tool = desk.open(type);
    tool->setRotation(turn);
    // Turning can push parts of the tool out of view, where no pointer could reach them. Its
    // middle is therefore brought to the middle of the scene, and only after setRotation, since
    // the mapping depends on the angle.
    tool->setPos(tool->pos() + desk.overlay->sceneRect().center() - tool->mapToScene(tool->rect().center()));
    const auto onDesk = [&](QPointF point) { return desk.overlay->mapFromScene(tool->mapToScene(point)); };
    // Splits a call such as "start 500,245" at the blank and the comma and compares the place with
    // a point of the tool, converted to the desk in the same way as the pointer.
    const auto isAt = [&](const QString &call, QPointF point) {
        const QStringList place = call.section(' ', 1).split(',');
        const QPoint distance = QPoint(place.value(0).toInt(), place.value(1).toInt()) - onDesk(point);
        return distance.manhattanLength() <= 2; // the pointer stands on whole pixels
    };
    desk.drag({onDesk(from), onDesk(to)});
    const QStringList calls = desk.board->calls;
    QCOMPARE(calls.size(), 3);
    QVERIFY2(calls[0].startsWith("start") && isAt(calls[0], lineFrom), qPrintable(calls[0]));
    QVERIFY2(calls[1].startsWith("to") && isAt(calls[1], lineTo), qPrintable(calls[1]));
    QCOMPARE(calls[2], QString("finish"));
}

void TestMeasuringTools::linesEnd_data()
{
    QTest::addColumn<QString>("reason");
    for (const char *reason : {"moved board", "moved tool", "lost authority", "closed tool", "cleared tools", "board"})
        QTest::newRow(reason) << reason;
}

// Two desks share the tool: what is opened, moved or closed on one appears on the other. Some
// reasons come from the desk that draws and others from the second desk, so the result is awaited
// and not compared at once.
void TestMeasuringTools::linesEnd()
{
    QFETCH(QString, reason);
    MeasuringDesk other(2);
    MeasuringDesk desk;
    desk.open(RulerTool);
    QTRY_COMPARE(other.toolItems().size(), 1);
    desk.press(AtEdge);
    desk.move(AtEdge + QPoint(30, 0));
    QCOMPARE(desk.board->calls.size(), 2);
    if (reason == "moved board") {
        desk.board->move(1, 1);
    } else if (reason == "moved tool") {
        other.drag({OnBody, OnBody + QPoint(0, 50)});
    } else if (reason == "lost authority") {
        desk.overlay->setAuthority(false);
    } else if (reason == "closed tool") {
        // Closing begins only when both desks hold the same content.
        QTRY_COMPARE(other.content(), desk.content()); // until the last step has come
        other.endUse();
        other.drag({OnClose, OnClose});
    } else if (reason == "cleared tools") {
        desk.overlay->clearTools();
    } else {
        // Here the board ends the line itself, which records the one "finish". The tool must
        // notice and not ask for a second.
        desk.board->finishDrawLine(QPoint());
    }
    QTRY_COMPARE(desk.board->calls.size(), 3);
    // The pointer is still down after the line has ended. Neither this move nor the release may
    // continue the line or finish it again, so from the third call on there is exactly one
    // "finish".
    desk.move(AtEdge + QPoint(60, 0));
    desk.release(AtEdge + QPoint(60, 0));
    QCOMPARE(desk.board->calls.mid(2), QStringList{"finish"});
}

void TestMeasuringTools::onlyTheBoardBelowIsDrawnOn()
{
    MeasuringDesk desk;
    desk.open(RulerTool);
    // The tool draws only on a board with the expected name. Further down the name is right, but a
    // widget between overlay and board covers it, and again nothing may be drawn.
    desk.board->name = "other";
    desk.drag({AtEdge, AtEdge + QPoint(50, 0)});
    QCOMPARE(desk.board->calls, QStringList());
    desk.board->name = "bb";
    QWidget cover(&desk);
    cover.setGeometry(desk.rect());
    cover.stackUnder(desk.overlay);
    cover.show();
    desk.drag({AtEdge, AtEdge + QPoint(50, 0)});
    QCOMPARE(desk.board->calls, QStringList());
}

void TestMeasuringTools::edgesGuideOnlyPens_data()
{
    QTest::addColumn<RulerGaugeTool>("type");
    QTest::newRow("ruler") << RulerTool;
    QTest::newRow("set square 30-60") << SetSquare30Tool;
    QTest::newRow("set square 45-45") << SetSquare45Tool;
    QTest::newRow("protractor") << ProtractorTool;
}

/** Beside its edge the board gets the eraser, and on its body the tool is moved. */
void TestMeasuringTools::edgesGuideOnlyPens()
{
    QFETCH(RulerGaugeTool, type);
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *tool = desk.open(type);
    const QPointF place = tool->pos();
    QVector<QPoint> atEdge;
    // Searches the desk in a grid of 40 by 7 for places where the tool would guide a pen. The
    // shape need not be known, so the same loop serves all four tools. Buttons are left out, as
    // they take the press themselves.
    for (int x = 5; x < desk.width(); x += 40) {
        for (int y = 5; y < desk.height() - 10; y += 7) {
            const bool isOnButton = desk.overlay->itemAt(x, y) != tool;
            if (!isOnButton && tool->drawsAt(tool->mapFromScene(x, y)))
                atEdge.append({x, y});
        }
    }
    BoardToolEraser eraser(EraserSmall);
    desk.board->tool = &eraser;
    int moves = 0;
    for (const QPoint &start : qAsConst(atEdge)) {
        desk.drag({start, start + QPoint(5, 0)});
        // Counts a drag as one when the tool has left its place. The tool is then put back, since
        // the places were found for that position and would no longer fit.
        moves += tool->pos() != place;
        tool->setPos(place);
    }
    QCOMPARE(desk.board->calls, QStringList());
    QVERIFY(moves > 5);
    QVERIFY(desk.board->input.size() > 5);
    // With an eraser each place must lead either to a moved tool or to input on the board. A press
    // that does neither is lost, and only a tenth may be.
    QVERIFY(desk.board->input.size() + moves > 0.9 * atEdge.size()); // a few belong to buttons

    // Without the eraser the first of the same places draws, which shows that the eraser was the
    // reason for the empty calls and not the choice of places.
    desk.board->tool = nullptr;
    desk.drag({atEdge.constFirst(), atEdge.constFirst() + QPoint(5, 0)});
    QVERIFY(!desk.board->calls.isEmpty());
}

void TestMeasuringTools::stylusUpsideDownWipes()
{
    MeasuringDesk desk;
    desk.open(RulerTool);
    // The order counts. The upside-down pass leaves "stylus" in input and no calls; the second
    // pass draws and adds nothing to input, so one expected list fits both.
    for (const bool isUpsideDown : {true, false}) {
        desk.stylus(QEvent::TabletPress, AtEdge, isUpsideDown);
        desk.stylus(QEvent::TabletMove, AtEdge + QPoint(60, 0), isUpsideDown);
        desk.stylus(QEvent::TabletRelease, AtEdge + QPoint(60, 0), isUpsideDown);
        QCOMPARE(desk.board->input, QStringList{"stylus"});
        QCOMPARE(desk.board->calls.isEmpty(), isUpsideDown);
    }
}

void TestMeasuringTools::rulerIsOperated()
{
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    const QPointF place = ruler->pos();
    // The double arrow stays under the pointer, and the ruler within its limits.
    desk.press(OnResize);
    for (int x = 1; x <= 50; ++x)
        desk.move(OnResize + QPoint(x, 0));
    // 50 to the right makes 660 + 2 * 50 = 760. The single steps of 1 show that rounding does not
    // add up.
    QCOMPARE(ruler->rect().width(), 760.0);
    desk.move(OnResize + QPoint(600, 0));
    // 660 + 2 * 600 would be 1860, but the length ends at 1260. The other way 660 - 2 * 300 would
    // be 60, and it ends at 420. Back at the start it is 660 again, so the length follows from the
    // whole way since the press and not from the last, limited value.
    QCOMPARE(ruler->rect().width(), 1260.0);
    desk.move(OnResize - QPoint(300, 0));
    QCOMPARE(ruler->rect().width(), 420.0);
    desk.move(OnResize);
    desk.release(OnResize);
    QCOMPARE(ruler->rect().width(), 660.0);
    QCOMPARE(ruler->pos(), place);

    // Its left end stays when it is turned.
    const QPointF end = ruler->mapToScene(0, 22);
    // A quarter turn around the left end at 310,246 takes the offset 608,86 to -86,608, and so the
    // pointer to 224,854. The point between leads the ruler round in the intended direction.
    desk.drag({OnRotate, {918, 600}, {224, 854}});
    QVERIFY(qAbs(ruler->rotation() - 90) < 1);
    QVERIFY((ruler->mapToScene(0, 22) - end).manhattanLength() < 0.01);
    const QPoint onBody = desk.overlay->mapFromScene(ruler->mapToScene(200, 100));
    desk.drag({onBody, onBody - QPoint(5000, 5000)});
    // The point 330,82 is the middle of the visible ruler: half of 660, and 22 + 120 / 2. Pulled
    // far beyond the upper left corner, it stops at the origin of the scene.
    QVERIFY((ruler->mapToScene(330, 82) - QPointF()).manhattanLength() < 2); // its middle stays on the page

    // The cross wants the whole click.
    ruler->setRotation(0);
    ruler->setPos(place);
    desk.drag({OnClose, OnBody});
    QCOMPARE(desk.toolItems().size(), 1);
    // Press and release at the same place are a click. The drag before it let go on the body, and
    // the ruler had to survive that.
    desk.drag({OnClose, OnClose});
    QCOMPARE(desk.toolItems().size(), 0);
}

// The text counts against the rotation, in whole degrees above -180 and up to 180: 270 gives -270
// and thus 90, and 400 gives -40. Rounding comes before the choice of range, so 179.9 becomes 180
// and not -180, and 0.4 becomes 0 without a sign.
void TestMeasuringTools::anglesAreToldToTheNearestDegree()
{
    // Makes angleText callable from the test. The inherited constructors allow a ruler on the
    // scene without opening it through the desk.
    class Ruler : public RulerToolItem
    {
    public:
        using RulerGaugeToolBaseItem::angleText;
        using RulerToolItem::RulerToolItem;
    };
    const MeasuringDesk desk;
    Ruler ruler(static_cast<RulerGaugeToolScene *>(desk.overlay->scene()));
    const std::pair<double, const char *> angles[] = {{0, "0°"},      {0.4, "0°"},    {0.6, "-1°"},    {29.7, "-30°"},
                                                      {-29.7, "30°"}, {179, "-179°"}, {179.9, "180°"}, {-179.9, "180°"},
                                                      {270, "90°"},   {400, "-40°"},  {-400, "40°"},   {359.8, "0°"}};
    for (const auto &[rotation, text] : angles) {
        ruler.setRotation(rotation);
        QCOMPARE(ruler.angleText(), QString::fromUtf8(text));
    }
}

void TestMeasuringTools::interruptedPressLeavesNothing()
{
    MeasuringDesk desk;
    const RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    desk.press(OnBody);
    desk.move(OnBody + QPoint(10, 0));
    // Authority is lost in the middle of a press. The ruler keeps the 10 it has moved so far and
    // ignores the rest of the way and the whole next drag.
    desk.overlay->setAuthority(false);
    desk.move(OnBody + QPoint(20, 0));
    desk.release(OnBody + QPoint(20, 0));
    const QPointF place = ruler->pos();
    desk.drag({OnBody, OnBody + QPoint(50, 0)});
    QCOMPARE(ruler->pos(), place);
    desk.overlay->setAuthority(true);
    // The button has moved along with the ruler by those 10. Pulling it by 20 gives 660 + 2 * 20 =
    // 700 at an unchanged place, so nothing of the interrupted move is left to mix with the
    // resizing.
    const QPoint onResize = OnResize + QPoint(10, 0);
    desk.drag({onResize, onResize + QPoint(20, 0)});
    QCOMPARE(ruler->pos(), place);
    QCOMPARE(ruler->rect().width(), 700.0);
    desk.drag({OnBody, OnBody + QPoint(7, 7)});
    QCOMPARE(ruler->pos(), place + QPointF(7, 7));
}

void TestMeasuringTools::heldButtonsLightUp()
{
    MeasuringDesk desk;
    desk.open(RulerTool);
    desk.hover(OnRotate);
    const QImage hovered = desk.picture();
    desk.press(OnRotate);
    // The light comes only after the button has been held for a while, so right after the press
    // the picture is still the hovered one. It is compared before events get time to run.
    QCOMPARE(desk.picture(), hovered);
    QTRY_VERIFY(desk.picture() != hovered);
    desk.release(OnRotate);
    QCOMPARE(desk.picture(), hovered);

    desk.drag({OnRotate, OnRotate}); // too short
    // Gives a light that outlived the short press time to appear after all.
    QTest::qWait(600);
    QCOMPARE(desk.picture(), hovered);
}

void TestMeasuringTools::setSquareGrowsSteadily_data()
{
    QTest::addColumn<RulerGaugeTool>("type");
    QTest::addColumn<int>("turn");
    for (const int turn : {0, 60, 200}) {
        QTest::addRow("30-60, turned by %d", turn) << SetSquare30Tool << turn;
        QTest::addRow("45-45, turned by %d", turn) << SetSquare45Tool << turn;
    }
}

void TestMeasuringTools::setSquareGrowsSteadily()
{
    QFETCH(RulerGaugeTool, type);
    QFETCH(int, turn);
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *tool = desk.open(type);
    tool->setRotation(turn);
    // The corner with the right angle, 22 inside the item at the lower left. It has to stay in
    // place while the set square grows, at any rotation.
    const auto corner = [tool] { return tool->mapToScene(22, tool->rect().height() - 22); };
    const QPointF fixed = corner();
    const double slope = type == SetSquare30Tool ? 1 / std::sqrt(3.0) : 1;
    // The middle of the resize button, as the buttons lie on a new tool
    const QPointF onArrow = type == SetSquare30Tool ? QPointF(226.5, 236) : QPointF(164, 280);
    const auto onDesk = [&](QPointF point) { return desk.overlay->mapFromScene(tool->mapToScene(point)); };
    const QPoint start = onDesk(onArrow);
    const QPointF up = tool->mapToScene(0, -1) - tool->mapToScene(0, 0);
    const QPointF right = tool->mapToScene(1, 0) - tool->mapToScene(0, 0);
    desk.press(start);
    double width = tool->rect().width();
    for (int i = 1; i <= 20; ++i) {
        // Goes 4 further up the tool at each step and swings 1 to the right at every other one: 4
        // up and 1 right, 8 up and 0 right, and so on. The swing and the rounding to whole pixels
        // must not make the width jump back.
        desk.move(start + (up * 4 * i + right * (i % 2)).toPoint());
        QVERIFY(tool->rect().width() >= width);
        width = tool->rect().width();
        QVERIFY((corner() - fixed).manhattanLength() < 0.01);
        // The border of 22 on each side is taken off before the sides are compared. For the 45-45
        // square 444 - 44 leaves 400 in both directions, a ratio of 1.
        QVERIFY(qAbs((tool->rect().height() - 44) / (width - 44) - slope) < 0.001);
    }
    QVERIFY(width > (type == SetSquare30Tool ? 661 : 444) + 60);
}

void TestMeasuringTools::pressMovesItsOwnTool()
{
    MeasuringDesk desk;
    const RulerGaugeToolBaseItem *lower = desk.open(RulerTool);
    const RulerGaugeToolBaseItem *upper = desk.open(SetSquare45Tool);
    const QPointF lowerPlace = lower->pos();
    const QPointF upperPlace = upper->pos();
    const QPoint onUpper = desk.overlay->mapFromScene(upper->mapToScene(60, 330));
    const QPoint onLower = desk.overlay->mapFromScene(lower->mapToScene(50, 70));
    desk.drag({onUpper, onUpper + QPoint(3, 3)});
    // In a graphics view Ctrl adds to the selection, and selected movable items are moved
    // together. The set square was dragged just before, yet it must stay when the ruler is pressed
    // this way.
    desk.press(onLower, Qt::ControlModifier);
    desk.move(onLower + QPoint(40, 40));
    desk.release(onLower + QPoint(40, 40));
    QCOMPARE(upper->pos(), upperPlace + QPointF(3, 3));
    QCOMPARE(lower->pos(), lowerPlace + QPointF(40, 40));
    QVERIFY(lower->zValue() > upper->zValue());
}

/** Also when the board is painted in the middle of the move. */
void TestMeasuringTools::movedToolLeavesNothing()
{
    MeasuringDesk desk;
    const auto pixel = [&desk](QPoint place) {
        // Pending paint events are handled first, or the screen would still show the state before
        // the last change.
        QCoreApplication::processEvents();
        return desk.screen()->grabWindow(desk.winId()).toImage().pixel(place);
    };
    const QRgb empty = pixel(OnBody);
    RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    QVERIFY(pixel(OnBody) != empty);
    ruler->moveBy(0, 200);
    // Paints only the strip from y 400 to 590, where the ruler now lies at 446 to 566. Its old
    // place around y 330 is outside, so it must be cleaned by the update that follows the move and
    // not by this one.
    desk.board->viewport()->repaint(0, 400, 1280, 190);
    ruler->sendState();
    QCOMPARE(pixel(OnBody), empty);
}

void TestMeasuringTools::ticksAreSharp_data()
{
    QTest::addColumn<double>("scale");
    QTest::addColumn<int>("width");
    QTest::newRow("0.5") << 0.5 << 1;
    QTest::newRow("0.8") << 0.8 << 1;
    QTest::newRow("1") << 1.0 << 1;
    QTest::newRow("1.25") << 1.25 << 1;
    QTest::newRow("2") << 2.0 << 2;
}

/** Along a line through all ticks there are two colours, and each tick is equally wide. */
void TestMeasuringTools::ticksAreSharp()
{
    QFETCH(double, scale);
    QFETCH(int, width);
    MeasuringDesk desk(1, scale);
    desk.open(RulerTool);
    const QImage picture = desk.picture();
    // Ten below the top edge at 246, where all ticks are crossed.
    const int y = qRound(256 * scale);
    const int right = int(948 * scale);
    QSet<QRgb> colours;
    QSet<int> widths;
    int ticks = 0;
    int run = 0;
    for (int x = int(330 * scale); x < right; ++x) {
        colours.insert(picture.pixel(x, y));
        if (picture.pixel(x, y) == qRgb(0, 0, 0)) {
            // Counts neighbouring black pixels. A tick is complete only when another colour
            // follows, so one cut off by the right limit would not be counted.
            ++run;
        } else if (run > 0) {
            widths.insert(run);
            ++ticks;
            run = 0;
        }
    }
    // Blurred ticks would bring in a third, mixed colour, and uneven rounding a second width. The
    // 101 ticks enclose 100 equal steps.
    QCOMPARE(colours.size(), 2);
    QCOMPARE(widths, QSet<int>{width});
    QCOMPARE(ticks, 101);
}

// Creates the application and runs the tests. The moc file has to be included below because the
// class with Q_OBJECT is declared in a source file and not in a header.
QTEST_MAIN(TestMeasuringTools)
#include "tst_measuringtools.moc"
