/*
 * Tries out the selection control the way a user does: pointer and key events go in at the view,
 * and the tests read back the selection, its frame and the places of the items. SelectBoard turns
 * a list of scene points into press, moves and release. What a board does waits in the channel
 * until it is delivered, so a test can let the second board step in at a chosen moment of a drag.
 * Menu and buttons follow their selection later, so tests that depend on them call processEvents()
 * first.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "heldkeys.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "paintcounter.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QKeyEvent>
#include <QScreen>

#include <functional>

// Needed for the data column that holds the interruptions.
Q_DECLARE_METATYPE(std::function<void()>)

namespace {

// Clear of the three items that init() draws, so a press here hits nothing.
const QPoint emptyPlace(1000, 600);

/** A board with the select tool in hand and a pointer above it. */
class SelectBoard : public TestBoard
{
public:
    explicit SelectBoard(quint8 deviceCode)
        : TestBoard(deviceCode)
    {
        scene()->setHasAuthority(true);
        take(ZelPainterBase::ModeSelect);
    }

    void take(Board::PaintMode mode)
    {
        const BoardToolBase tool(mode);
        view()->setBoardToolNew(&tool);
    }

    void point(PointStatus status, QPointF scenePoint)
    {
        // Mapped anew for each event, so a scene point stays the same place after the page has
        // turned. The result is in whole pixels, and small fractions may get lost.
        const QPoint at = view()->mapFromScene(scenePoint);
        view()->drawGeometry({1, at, view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
    }
    void drag(const QVector<QPointF> &way)
    {
        // A way of one point makes press and release without a move between, which is a click. The
        // way must not be empty, as first() needs an entry.
        point(PointPress, way.first());
        for (int i = 1; i < way.size(); ++i)
            point(PointMove, way[i]);
        point(PointRelease, way.last());
    }
    void click(QPointF at) { drag({at}); }
    void ctrlClick(QPointF at)
    {
        // Ctrl is down as long as this object lives, thus for press and release.
        const HeldKeys ctrl(Qt::ControlModifier);
        click(at);
    }
    void key(QEvent::Type type, int key, bool isRepeat = false)
    {
        QKeyEvent event(type, key, Qt::NoModifier, QString(), isRepeat);
        QCoreApplication::sendEvent(view(), &event);
    }
    void tap(int key)
    {
        // The parameter hides the method of the same name, hence this->.
        this->key(QEvent::KeyPress, key);
        this->key(QEvent::KeyRelease, key);
    }

    ZelSceneControl *control() const { return view()->getSceneCtl(); }
    // Keeps the order in which items were added. Compare through asSet() where the order does not
    // matter.
    QList<ZelXShape *> selection() const { return control()->getSelectedData(); }
    QRectF range() const { return control()->getSelectedRange(); }
};

} // namespace

/**
 * Two boards of one class with a rectangle, an ellipse and a stroke. The first one selects; records wait in the channel
 * until the test delivers them.
 */
class TestSceneControl : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        // Both boards join before anything is drawn, and the delivery at the end gives the second
        // one its twins. A test begins with an empty channel.
        m_channel = std::make_unique<TestChannel>();
        m_board = std::make_unique<SelectBoard>(1);
        m_other = std::make_unique<SelectBoard>(2);
        m_channel->join(*m_board);
        m_channel->join(*m_other);
        m_rectangle = m_board->draw({{100, 100}, {300, 200}}, ShapeRectangle);
        m_ellipse = m_board->draw({{400, 130}, {520, 190}}, ShapeEllipse);
        m_stroke = m_board->draw({{100, 400}, {150, 410}, {200, 450}});
        m_channel->deliverAll();
    }
    void cleanup()
    {
        m_channel.reset();
        m_board.reset();
        m_other.reset();
    }

    /** One press takes hold of the item and drags it. */
    void dragsAreOneStepOnAllBoards()
    {
        const QStringList before = m_board->content();
        const QRectF place = m_rectangle->getSceneRect();
        // The rectangle has no fill, so the press goes to its upper edge. The way is (260, 300) -
        // (200, 100) = (60, 200).
        m_board->drag({{200, 100}, {230, 250}, {260, 300}});
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_rectangle});
        compareRects(m_rectangle->getSceneRect(), place.translated(60, 200));
        compareRects(m_board->range(), m_rectangle->getSceneRect());
        const QStringList moved = m_board->content();
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), moved);

        // The undo comes from the other board, and the frame on the first one has to go back along
        // with the item.
        m_other->scene()->undo();
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), before);
        QCOMPARE(m_board->content(), before);
        compareRects(m_board->range(), place);
    }

    void handlesResize_data()
    {
        // Both are shares of the frame: (0, 0) is its upper left corner, (1, 1) its lower right.
        QTest::addColumn<QPointF>("corner");
        QTest::addColumn<QPointF>("fixed");
        QTest::newRow("top left") << QPointF(0, 0) << QPointF(1, 1);
        QTest::newRow("top right") << QPointF(1, 0) << QPointF(0, 1);
        QTest::newRow("bottom right") << QPointF(1, 1) << QPointF(0, 0);
        QTest::newRow("bottom left") << QPointF(0, 1) << QPointF(1, 0);
    }
    void handlesResize()
    {
        QFETCH(QPointF, corner);
        QFETCH(QPointF, fixed);
        // Reads the frame as it is at the time of the call, so at(fixed) after the drag tells
        // where the corner is that should have stayed.
        const auto at = [this](QPointF share) {
            const QRectF range = m_board->range();
            return range.topLeft() + QPointF(share.x() * range.width(), share.y() * range.height());
        };
        m_board->click({200, 100});
        const QRectF before = m_board->range();
        const QPointF from = at(corner);
        const QPointF anchor = at(fixed);
        // Away from the fixed corner along the diagonal, by 0.3 of it. Sides of 200 by 100 grow by
        // 60 and 30, which makes the width 1.3 times what it was.
        m_board->drag({from, from + (from - anchor) * 0.1, from + (from - anchor) * 0.3});
        QVERIFY2(qAbs(m_board->range().width() / before.width() - 1.3) < 0.02,
                 qPrintable(QString::number(m_board->range().width())));
        QVERIFY((at(fixed) - anchor).manhattanLength() < 1);
    }

    void turningSticksAtRightAngles_data()
    {
        QTest::addColumn<double>("start");
        QTest::addColumn<double>("pointer");
        QTest::addColumn<double>("turned");
        // The pointer goes around the centre by the second number, and the item ends at the third.
        // Up to 4 degrees from a right angle it sticks, at 6.5 it turns freely. The angle of the
        // item counts, not that of the pointer: 30 + 63 = 93 becomes 90.
        QTest::newRow("free") << 0.0 << 40.0 << 40.0;
        QTest::newRow("just before") << 0.0 << 86.0 << 90.0;
        QTest::newRow("just after") << 0.0 << 94.0 << 90.0;
        QTest::newRow("too far") << 0.0 << 96.5 << 96.5;
        QTest::newRow("back to the start") << 0.0 << -3.0 << 0.0;
        QTest::newRow("from a slant") << 30.0 << 63.0 << 90.0;
        QTest::newRow("stored wild") << 1e30 << 0.0 << 0.0;
    }
    void turningSticksAtRightAngles()
    {
        QFETCH(double, start);
        QFETCH(double, pointer);
        QFETCH(double, turned);
        m_rectangle->setPosAndRotation(m_rectangle->getX(), m_rectangle->getY(), start);
        m_board->click(m_rectangle->getSceneRect().center() + QPointF(0, 0));
        // The middle of an unfilled item is bare board to the click above, so the selection is set
        // here.
        m_board->control()->setSelectedData({m_rectangle}, true);
        const QPointF centre = m_board->range().center();
        // The turn button sits above the middle of the frame, 16 units from its upper edge.
        const QPointF button(centre.x(), m_board->range().top() - 16);
        // Turns the place of the button about the centre. Positive angles go clockwise, as y
        // points down.
        const auto around = [&](double degrees) { return centre + QTransform().rotate(degrees).map(button - centre); };
        m_board->drag({button, around(pointer / 2), around(pointer)});
        // For a stored angle of 1e30 it is enough that the drag comes to an end. There is no
        // sensible angle to compare.
        if (start > 360)
            return;
        // Brings negative angles up. An item left at -3 would read as 357 and fail, so the row
        // that goes back to the start needs it to stick.
        const double angle = std::fmod(m_rectangle->getRotation() + 360, 360);
        QVERIFY2(qAbs(angle - turned) < 1, qPrintable(QString::number(angle)));
    }

    void movingSnapsToEdgesAndCentres_data()
    {
        QTest::addColumn<int>("keys");
        QTest::addColumn<QPointF>("way");
        QTest::addColumn<QPointF>("moved");
        // The ellipse spans 400 to 520 and 130 to 190, the rectangle 100 to 300 and 100 to 200.
        QTest::newRow("free") << 0 << QPointF(7, 250) << QPointF(7, 250);
        // The left edge gets to 100 + 298 = 398 and is pulled on to 400. Left against left, the
        // margin of the pen cancels out.
        QTest::newRow("left edge at left edge") << 0 << QPointF(298, 250) << QPointF(300, 250);
        // Outer edges meet here, pen included. That takes 4 off the 100 units between the drawn
        // edges, hence 96.
        QTest::newRow("right edge at left edge") << 0 << QPointF(98, 250) << QPointF(96, 250);
        // The middles are at heights 150 and 160. After 8 units the last 2 are close enough to
        // snap.
        QTest::newRow("middle at middle") << 0 << QPointF(20, 8) << QPointF(20, 10);
        // Shift keeps the longer part of the way, 298 against 50, and drops the other. Nothing
        // snaps then, or 298 would become 300.
        QTest::newRow("Shift keeps it level") << int(Qt::ShiftModifier) << QPointF(298, 50) << QPointF(298, 0);
        QTest::newRow("Shift keeps it upright") << int(Qt::ShiftModifier) << QPointF(20, 101) << QPointF(0, 101);
    }
    void movingSnapsToEdgesAndCentres()
    {
        QFETCH(int, keys);
        QFETCH(QPointF, way);
        QFETCH(QPointF, moved);
        const QRectF place = m_rectangle->getSceneRect();
        const QPointF start(200, 100);
        m_board->point(PointPress, start);
        // Held from after the press, so the press itself is a plain one and the moves meet the
        // key.
        const HeldKeys held{Qt::KeyboardModifiers(keys)};
        m_board->point(PointMove, start + way / 2);
        m_board->point(PointMove, start + way);
        m_board->point(PointRelease, start + way);
        compareRects(m_rectangle->getSceneRect(), place.translated(moved));
    }

    void movingSnapsToThePageOnShow()
    {
        m_board->draw({{600, 1200}, {700, 1250}}, ShapeRectangle);
        const QRectF place = m_rectangle->getSceneRect();
        const QPointF start(200, 100);
        m_board->point(PointPress, start);
        m_board->point(PointMove, start + QPointF(10, 10));
        // The page turns in the middle of the drag, which brings the item drawn at 1200 in sight.
        // The left edge then comes to 598 and goes on to 600, so 498 becomes 500.
        m_board->view()->turnToPage(1, false, false);
        m_board->point(PointMove, start + QPointF(498, 800));
        m_board->point(PointRelease, start + QPointF(498, 800));
        compareRects(m_rectangle->getSceneRect(), place.translated(500, 800));
    }

    void cornersSnapToEdges_data()
    {
        QTest::addColumn<bool>("isRight");
        QTest::addColumn<bool>("isBottom");
        QTest::addColumn<bool>("isWide");
        QTest::addColumn<int>("missing");
        for (int corner = 0; corner < 8; ++corner) {
            // The three bits run through the eight cases: 1 for right, 2 for bottom, 4 for wide.
            // Case 5 is the top right corner of a wide item.
            const bool isRight = corner & 1, isBottom = corner & 2, isWide = corner & 4;
            for (const int missing : {2, -2}) {
                QTest::addRow("%s %s of a %s item, %s", isBottom ? "bottom" : "top", isRight ? "right" : "left",
                              isWide ? "wide" : "tall", missing > 0 ? "before" : "past")
                    << isRight << isBottom << isWide << missing;
            }
        }
    }
    /** The long side is dragged to 2 units from the edge of another item, and goes there. */
    void cornersSnapToEdges()
    {
        QFETCH(bool, isRight);
        QFETCH(bool, isBottom);
        QFETCH(bool, isWide);
        QFETCH(int, missing);
        const QSizeF size = isWide ? QSizeF(200, 100) : QSizeF(100, 200);
        ZelXShape *item = m_board->draw({{650, 300}, {650 + size.width(), 300 + size.height()}}, ShapeRectangle);
        // Points outwards from the dragged corner, with one sign for each axis.
        const QPointF out(isRight ? 1 : -1, isBottom ? 1 : -1);
        // Picks an edge across the long axis. The outer one is on the dragged side, the other one
        // opposite: right and left when a wide item is dragged to the right.
        const auto edgeOf = [&](const QRectF &rect, bool isOuter) {
            if (isWide)
                return isRight == isOuter ? rect.right() : rect.left();
            return isBottom == isOuter ? rect.bottom() : rect.top();
        };
        // The other item begins 40 units beyond the dragged edge and is 50 long. On the short axis
        // it lies off to the side, so the two do not meet.
        const double near = edgeOf(item->getSceneRect(), true) + (isWide ? out.x() : out.y()) * 40;
        const double far = near + (isWide ? out.x() : out.y()) * 50;
        ZelXShape *other = isWide ? m_board->draw({{near, 620}, {far, 660}}, ShapeRectangle)
                                  : m_board->draw({{1100, near}, {1150, far}}, ShapeRectangle);
        const double edge = edgeOf(other->getSceneRect(), false);

        m_board->control()->setSelectedData({item}, true);
        const QRectF range = m_board->range();
        const QPointF corner(isRight ? range.right() : range.left(), isBottom ? range.bottom() : range.top());
        // Stops 2 units short of the edge, or 2 past it for -2. Both axes then go by the same
        // share, which keeps the pointer on the diagonal. Leaving out the pen, a width of 200 goes
        // 40 - 2 = 38, a share of 0.19, and a height of 100 goes 19.
        const double way = qAbs(edge - edgeOf(range, true)) - missing;
        const double share = way / (isWide ? range.width() : range.height());
        const QPointF end = corner + share * QPointF(out.x() * range.width(), out.y() * range.height());
        m_board->drag({corner, (corner + end) / 2, end});
        const double off = edgeOf(m_board->range(), true) - edge;
        QVERIFY2(qAbs(off) < 0.5, qPrintable(QString::number(off)));
    }

    void dragsCrossTheOpenMenu()
    {
        ZelXShape *line = m_board->draw({{600, 300}, {800, 300}}, ShapeLine);
        const QRectF place = line->getSceneRect();
        m_board->control()->openContextMenu(false);
        m_board->click({700, 300});
        QCoreApplication::processEvents(); // the menu follows later
        // Makes sure that the way below leads through the menu, or the drag would prove nothing.
        QVERIFY(m_board->control()->menuContainsPt({700, 320}));
        m_board->drag({{700, 300}, {700, 310}, {700, 320}, {700, 330}});
        compareRects(line->getSceneRect(), place.translated(0, 30));
    }

    /** The other axis follows in proportion, which takes a flat item far. */
    void flatItemsStayAtThePointer()
    {
        ZelXShape *flat = m_board->draw({{100, 540}, {600, 560}}, ShapeRectangle);
        // A guide just under the flat item. At 500 by 20 a unit of height stands for 25 of width,
        // so a pull of 2 units on the lower edge would take the right one 50 units along.
        m_board->draw({{900, 567}, {1000, 650}}, ShapeRectangle);
        m_board->control()->setSelectedData({flat}, true);
        const QPointF corner = m_board->range().bottomRight();
        const QPointF end = corner + QPointF(25, 0.5);
        m_board->drag({corner, (corner + end) / 2, end});
        QVERIFY2(qAbs(m_board->range().right() - end.x()) <= 17,
                 qPrintable(QString::number(m_board->range().right() - end.x())));
    }

    void smallItemsAtTheEdgesMove_data()
    {
        QTest::addColumn<QPointF>("corner");
        QTest::addColumn<QPointF>("next");
        // The items are 40 units wide and high, so a step of 50 leaves a gap of 10 in a row, and
        // one of 75 a gap of 35 in a column. An item at 678 ends at 718, 2 units from the lower
        // edge of the page.
        QTest::newRow("upper edge, in a row") << QPointF(600, 2) << QPointF(50, 0);
        QTest::newRow("lower edge, in a row") << QPointF(600, 678) << QPointF(50, 0);
        QTest::newRow("lower edge, in a column") << QPointF(600, 678) << QPointF(0, -75);
        QTest::newRow("lower right corner, in a column") << QPointF(1235, 678) << QPointF(0, -75);
    }
    /** One of their buttons has no room on its side. It lies neither on them nor on the next one. */
    void smallItemsAtTheEdgesMove()
    {
        QFETCH(QPointF, corner);
        QFETCH(QPointF, next);
        const QPointF size(40, 40);
        ZelXShape *selected = m_board->draw({corner, corner + size}, ShapeRectangle);
        ZelXShape *neighbour = m_board->draw({corner + next, corner + next + size}, ShapeRectangle);
        neighbour->setFillColor(QColor(Qt::red)); // or its middle is the bare board
        // Dragging the neighbour changes the selection, so each round sets it again and lets the
        // buttons find their places before the press.
        for (ZelXShape *item : {neighbour, selected}) {
            m_board->control()->setSelectedData({selected}, true);
            QCoreApplication::processEvents(); // the buttons follow later
            const QRectF place = item->getSceneRect();
            // Towards the middle of the page: down from the upper edge, up from the lower one.
            const QPointF way(-140, corner.y() < 300 ? 313 : -313);
            m_board->drag({place.center(), place.center() + way / 2, place.center() + way});
            compareRects(item->getSceneRect(), place.translated(way));
        }
    }

    void tallItemsTurnOnTheirLastPage()
    {
        ZelXShape *tall = m_board->draw({{300, 10}, {900, 1430}}, ShapeRectangle);
        m_board->view()->turnToPage(1, false, false);
        m_board->control()->setSelectedData({tall}, true);
        QCoreApplication::processEvents();
        // The item runs from 10 to 1430, so its upper edge is out of sight on the second page,
        // which begins at 720. The turn button has to be on this page nevertheless, where a press
        // 10 units below the page's edge hits it.
        m_board->drag({{600, 730}, {650, 740}, {700, 750}});
        QVERIFY(tall->getRotation() != 0);
    }

    /** Each step paints once, and as if it had painted everything: nothing of band, frame and menu stays behind. */
    void rubberBandsPaintWhatChanges()
    {
        ZelGraphicsView *view = m_board->view();
        view->show();
        QVERIFY(QTest::qWaitForWindowExposed(view));
        // Handling one event can post another, so a single round might leave some behind.
        const auto settle = [] {
            for (int turn = 0; turn < 3; ++turn)
                QCoreApplication::processEvents();
        };
        const auto shown = [view] { return view->screen()->grabWindow(view->winId()).toImage(); };
        // Goes back to the press point, then grows, shrinks and turns over to the other sides of
        // it, so the band also has to clear places that it covered before.
        const QVector<QPointF> way{{320, 260}, {500, 480}, {510, 485}, {90, 480}, {80, 90}, {85, 95}, {420, 110}};
        m_board->point(PointPress, way.first());
        m_board->point(PointMove, way.first() + QPointF(2, 2));
        settle();
        // Comes after a first short move, so what the start of the band paints is not counted.
        PaintCounter counter;
        view->viewport()->installEventFilter(&counter);
        for (const QPointF &place : way) {
            counter.paints = 0;
            m_board->point(PointMove, place);
            settle();
            QVERIFY(counter.paints <= 1);
            const QImage after = shown();
            // Now the whole viewport is painted, and the picture must not differ from what the
            // step had left. This paint is counted too, which is why the count goes back to zero
            // at the start of a round.
            view->viewport()->update();
            settle();
            QCOMPARE(after, shown());
        }
        m_board->point(PointRelease, way.last());
        settle();
        const QImage after = shown();
        view->viewport()->update();
        settle();
        QCOMPARE(after, shown());
    }

    void rubberBandsTakeWhatTheyTouch_data()
    {
        QTest::addColumn<QRectF>("band");
        QTest::addColumn<bool>("rectangle");
        QTest::addColumn<bool>("stroke");
        QTest::newRow("over both") << QRectF(60, 60, 300, 500) << true << true;
        QTest::newRow("across an edge") << QRectF(280, 130, 60, 20) << true << false;
        // An unfilled item counts by its outline, which this band, 150 to 210 by 130 to 160, does
        // not reach.
        QTest::newRow("within the rectangle") << QRectF(150, 130, 60, 30) << false << false;
        // The stroke crosses this band at heights of 404 to 406, but none of its points lies
        // within.
        QTest::newRow("between two points of the stroke") << QRectF(120, 390, 10, 40) << false << true;
        // Inside the bounding rectangle of the stroke, but the line itself runs at 402 to 408
        // there.
        QTest::newRow("under the bend of the stroke") << QRectF(110, 430, 30, 25) << false << false;
    }
    void rubberBandsTakeWhatTheyTouch()
    {
        QFETCH(QRectF, band);
        QFETCH(bool, rectangle);
        QFETCH(bool, stroke);
        // A half turn of the rectangle and a full turn of the stroke give the same outlines again.
        // The bands of the table still apply, while the search for hits has angles to deal with.
        m_rectangle->setPosAndRotation(m_rectangle->getX(), m_rectangle->getY(), 180);
        m_stroke->setPosAndRotation(m_stroke->getX(), m_stroke->getY(), 360);
        m_board->drag({band.topLeft(), band.center(), band.bottomRight()});
        QCOMPARE(m_board->selection().contains(m_rectangle), rectangle);
        QCOMPARE(m_board->selection().contains(m_stroke), stroke);
    }

    void rubberBandGoesOnWhenItsItemsGo()
    {
        m_board->point(PointPress, {60, 60});
        m_board->point(PointMove, {350, 220});
        m_board->point(PointMove, {560, 220});
        QCOMPARE(asSet(m_board->selection()), asSet({m_rectangle, m_ellipse}));
        MultiOperate(m_other->scene(), m_other->view()).deleteShapes({twin(m_ellipse)});
        m_channel->deliverAll();
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_rectangle});
        // This is still the band that was pressed at (60, 60). It now reaches down past the stroke
        // and must no longer know the deleted ellipse.
        m_board->point(PointMove, {560, 500});
        m_board->point(PointRelease, {560, 500});
        QCOMPARE(asSet(m_board->selection()), asSet({m_rectangle, m_stroke}));
    }

    void clicksChooseTheItem()
    {
        m_board->drag({{60, 60}, {300, 300}, {560, 300}});
        QCOMPARE(asSet(m_board->selection()), asSet({m_rectangle, m_ellipse}));
        // Between the two nothing is hit, and both stay selected.
        m_board->click({350, 160});
        QCOMPARE(m_board->selection().size(), 2);
        // A click on one of several selected items leaves that one alone in the selection.
        m_board->click({200, 100});
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_rectangle});
        m_board->click(emptyPlace);
        QVERIFY(m_board->selection().isEmpty());
        m_board->click({200, 100});
        m_board->tap(Qt::Key_Escape);
        QVERIFY(m_board->selection().isEmpty());
        QCOMPARE(m_board->control()->getStatus(), ZelSceneControl::StatusSelected);
    }

    void ctrlAddsAndTakesAway()
    {
        m_board->click({200, 100});
        m_board->ctrlClick({460, 130});
        QCOMPARE(m_board->selection(), (QList<ZelXShape *>{m_rectangle, m_ellipse}));
        m_board->ctrlClick({200, 100});
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_ellipse});
        const HeldKeys ctrl(Qt::ControlModifier);
        // The band touches all three. The ellipse is selected already and drops out, the other two
        // come in.
        m_board->drag({{60, 60}, {300, 300}, {560, 460}});
        QCOMPARE(asSet(m_board->selection()), asSet({m_rectangle, m_stroke}));
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 3);
    }

    void ctrlDragsCopies_data()
    {
        QTest::addColumn<QVector<QPointF>>("way");
        QTest::addColumn<bool>("copies");
        // The pointer gets 3 units away and comes back, which still is a click.
        QTest::newRow("trembling click") << QVector<QPointF>{{200, 100}, {203, 101}, {201, 100}} << false;
        QTest::newRow("drag") << QVector<QPointF>{{200, 100}, {202, 103}, {230, 300}, {250, 400}} << true;
        // No small move leads up to it: the first one is far from the press already.
        QTest::newRow("one quick step") << QVector<QPointF>{{200, 100}, {250, 400}} << true;
    }
    void ctrlDragsCopies()
    {
        QFETCH(QVector<QPointF>, way);
        QFETCH(bool, copies);
        m_board->click({200, 100});
        const QRectF place = m_rectangle->getSceneRect();
        {
            // The braces let go of Ctrl before the checks.
            const HeldKeys ctrl(Qt::ControlModifier);
            m_board->drag(way);
        }
        compareRects(m_rectangle->getSceneRect(), place);
        QCOMPARE(m_board->scene()->getShapeCountZelx(), copies ? 4 : 3);
        if (!copies)
            return;
        // The selection has passed to the copy, which lies the whole way of the pointer from the
        // original.
        compareRects(m_board->range(), place.translated(50, 300));
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
        // The way back goes by the move, then by the copies.
        m_board->scene()->undo();
        m_board->scene()->undo();
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 3);
    }

    void arrowKeysMoveTheSelection()
    {
        const QRectF place = m_rectangle->getSceneRect();
        m_board->click({200, 100});
        m_board->tap(Qt::Key_Right);
        m_board->tap(Qt::Key_Down);
        compareRects(m_rectangle->getSceneRect(), place.translated(1, 1));
        m_board->key(QEvent::KeyPress, Qt::Key_Left);
        for (int i = 0; i < 4; ++i)
            m_board->key(QEvent::KeyPress, Qt::Key_Left, true);
        m_board->key(QEvent::KeyRelease, Qt::Key_Left);
        compareRects(m_rectangle->getSceneRect(), place.translated(-3, 1));
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
        // A key in the middle of a drag waits.
        m_board->point(PointPress, {190, 101});
        m_board->point(PointMove, {190, 301});
        m_board->tap(Qt::Key_Right);
        m_board->point(PointMove, {190, 351});
        m_board->point(PointRelease, {190, 351});
        // The drag adds 250 to the height of 1, and x stays at -3. The key pressed on the way
        // counts neither during the drag nor after it.
        compareRects(m_rectangle->getSceneRect(), place.translated(-3, 251));
    }

    void arrowKeysRollTheBoardWithoutSelection()
    {
        m_board->tap(Qt::Key_Down);
        m_board->tap(Qt::Key_Down);
        // A tap rolls by a tenth of a page.
        QVERIFY(qAbs(m_board->view()->getCurrentTargetPageIndex() - 0.2) < 0.001);
        m_board->tap(Qt::Key_Up);
        QVERIFY(qAbs(m_board->view()->getCurrentTargetPageIndex() - 0.1) < 0.001);
    }

    /** Own records that return late tell where the item was, not where it is. */
    void quickStepsAreNotLost()
    {
        const QRectF place = m_rectangle->getSceneRect();
        m_board->click({200, 100});
        for (int i = 0; i < 5; ++i)
            m_board->tap(Qt::Key_Right);
        for (int i = 0; i < 3; ++i) {
            // Taken anew for each drag, since the item has moved on. It lies on the upper edge,
            // where an unfilled item can be gripped.
            const QPointF grip(m_rectangle->getSceneRect().center().x(), m_rectangle->getSceneRect().top() + 1);
            m_board->drag({grip, grip + QPointF(4, 40), grip + QPointF(7, 70)});
        }
        // The place is checked after each portion of the delivery. It has to stay at 5 + 3 * 7 =
        // 26 and 3 * 70 = 210 throughout, with no jump back to an earlier step.
        while (m_channel->deliver(1) > 0)
            compareRects(m_rectangle->getSceneRect(), place.translated(26, 210));
        QCOMPARE(m_other->content(), m_board->content());
    }

    void editsAreKept()
    {
        m_board->drag({{200, 100}, {230, 250}, {260, 300}});
        const QPointF corner = m_board->range().bottomRight();
        // After the move come a resize by the corner, a turn by the button and a change of layers,
        // so that records and document have several kinds of edit to carry.
        m_board->drag({corner, corner + QPointF(20, 10), corner + QPointF(40, 20)});
        const QPointF button(m_board->range().center().x(), m_board->range().top() - 16);
        m_board->drag({button, button + QPointF(40, 10), button + QPointF(80, 30)});
        m_board->click({460, 130});
        m_board->control()->clickLayerBottom();
        m_channel->deliverAll();
        // Joins when everything has happened and still has to arrive at the same state.
        TestBoard late(3);
        m_channel->join(late);
        QCOMPARE(late.content(), m_board->content());
        m_channel->leave(late);

        QByteArray document;
        m_board->scene()->getDataMgr()->writeToBytes(document, 0);
        TestBoard opened(4);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QList<ZelXShape *> shapes = opened.scene()->getShapesIn(opened.scene()->sceneRect());
        // clickLayerBottom() has put the ellipse lowest, so it comes first.
        QList<ZelXShape *> originals{m_ellipse, m_rectangle, m_stroke};
        // A failed QCOMPARE leaves the method, so the loop cannot run past the end of a shorter
        // list.
        QCOMPARE(shapes.size(), originals.size());
        for (int i = 0; i < shapes.size(); ++i) {
            QCOMPARE(shapes[i]->getType(), originals[i]->getType());
            QVERIFY(qAbs(shapes[i]->getRotation() - originals[i]->getRotation()) < 0.01);
            compareRects(shapes[i]->getSceneRect(), originals[i]->getSceneRect());
        }
    }

    /** Whatever ends a drag, the other board has its end, and the next one moves its own item only. */
    void interruptedDragsEnd_data()
    {
        QTest::addColumn<std::function<void()>>("interruption");
        // The steps reach boards and items through this when they run. The table is built before
        // init() makes the boards for a row, so nothing may be looked up while it is built.
        const auto row = [](const char *name, const std::function<void()> &step) { QTest::newRow(name) << step; };
        row("nothing", [] {});
        row("lost focus", [this] {
            QFocusEvent event(QEvent::FocusOut);
            QCoreApplication::sendEvent(m_board->view(), &event);
        });
        row("delete", [this] {
            MultiOperate(m_other->scene(), m_other->view()).deleteShapes({twin(m_ellipse)});
            m_channel->deliverAll();
        });
        row("lock", [this] {
            MultiOperate(m_other->scene(), m_other->view()).setShapesLockAll({twin(m_rectangle)}, true);
            m_channel->deliverAll();
            QCoreApplication::processEvents();
        });
        row("reconnect", [this] { m_channel->replay(*m_board); });
        // The move is delivered first, so that the other board has something to undo.
        row("undo of all", [this] {
            m_channel->deliverAll();
            m_other->scene()->undo();
            m_channel->deliverAll();
        });
    }
    void interruptedDragsEnd()
    {
        QFETCH(std::function<void()>, interruption);
        // A reconnect replaces the shapes, so their ids are noted while the pointers still hold.
        const ZelXUuid ids[] = {m_rectangle->getItemId(), m_stroke->getItemId()};
        m_board->control()->setSelectedData({m_rectangle, m_ellipse}, true);
        // Between the two items but within their common frame, so both are dragged.
        m_board->point(PointPress, {350, 160});
        m_board->point(PointMove, {350, 260});
        interruption();
        // The pointer goes on after the interruption and is released as usual. Neither event may
        // bring the ended drag back to life.
        m_board->point(PointMove, {350, 290});
        m_board->point(PointRelease, {350, 290});
        QVERIFY(!m_board->control()->getOperate()->isMoving());
        QVERIFY(!m_board->scene()->isOperating());
        m_channel->deliverAll();
        // A reconnect draws them anew.
        m_rectangle = m_board->scene()->findShape(ids[0]);
        m_stroke = m_board->scene()->findShape(ids[1]);
        const QRectF rectangle = m_rectangle->getSceneRect();
        const QRectF stroke = m_stroke->getSceneRect();
        // Grips the stroke at its bend and takes it (500, 100) along. Anything left of the drag
        // before would carry the rectangle with it.
        m_board->drag({{150, 410}, {600, 500}, {650, 510}});
        compareRects(m_stroke->getSceneRect(), stroke.translated(500, 100));
        compareRects(m_rectangle->getSceneRect(), rectangle);
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
    }

    /** Pasted items are selected only while no pointer is at work. */
    void anotherToolEndsThePress()
    {
        m_board->point(PointPress, {200, 100});
        m_board->take(ZelPainterBase::ModeEraser);
        // The eraser gets the release of a press that was made with the select tool, and the
        // pointer has to count as up all the same.
        m_board->point(PointRelease, {200, 100});
        QVERIFY(!m_board->view()->isPointerDown());
    }

    void closingTheBoardEndsItsDrag()
    {
        m_board->point(PointPress, {200, 100});
        m_board->point(PointMove, {230, 300});
        // The drag is still open here, as no release has come.
        const QStringList moved = m_board->content();
        // The board leaves the channel before it is destroyed, so that the later delivery does not
        // reach for it. The reset in cleanup() then finds an empty pointer, which is fine.
        m_channel->leave(*m_board);
        m_board.reset();
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), moved);
        m_other->scene()->undo();
        QVERIFY(m_other->content() != moved);
    }

    void lockedItemsStayPut()
    {
        m_board->control()->getOperate()->setShapesLockAll({m_rectangle}, true);
        const QRectF place = m_rectangle->getSceneRect();
        m_board->drag({{200, 100}, {200, 300}});
        compareRects(m_rectangle->getSceneRect(), place);
        m_board->click({200, 100});
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_rectangle});
        QVERIFY(m_board->control()->isLockAll());

        // Touches both items, but the locked one is left out.
        m_board->drag({{60, 60}, {300, 300}, {560, 300}});
        QCOMPARE(m_board->selection(), QList<ZelXShape *>{m_ellipse});
        // Starts in the middle of the ellipse, which can be gripped there because it is selected.
        m_board->drag({{460, 160}, {460, 400}});
        m_board->tap(Qt::Key_Right);
        m_board->control()->clickLayerTop();
        compareRects(m_rectangle->getSceneRect(), place);
        m_board->scene()->removeSelected();
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 2);
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
    }

    /** The release of a Ctrl press toggles what the press remembers. */
    void clearDuringACtrlPressLeavesNothing()
    {
        m_board->control()->setSelectedData({m_rectangle, m_ellipse}, true);
        const HeldKeys ctrl(Qt::ControlModifier);
        m_board->point(PointPress, {200, 100});
        m_other->scene()->deleteAllPermanently(true);
        m_channel->deliverAll();
        // Items given to deleteLater() go now and not at some later turn of the event loop. A
        // pointer kept since the press would be stale when the release comes.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        m_board->point(PointRelease, {200, 100});
        QVERIFY(m_board->selection().isEmpty());
        m_board->grab();
    }

    void cursorsTellWhatAPressDoes()
    {
        const ShownBoard board;
        const BoardToolPen pen(ShapeRectangle, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        board.drag({{300, 300}, {400, 350}, {500, 400}});
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        const auto cursorAt = [&board](QPoint place) {
            board.move(place);
            return board->viewport()->cursor();
        };
        const QCursor arrow = ZelPainterHelper::getArrowCursor();
        const QCursor move = ZelPainterHelper::getMoveCursor();
        // The inside of an unfilled item is bare board until the item is selected, while its edge
        // can be gripped at once.
        QCOMPARE(cursorAt({400, 350}), arrow);
        QCOMPARE(cursorAt({300, 350}), move);
        board.drag({{300, 350}});
        QCoreApplication::processEvents();
        // Now that it is selected, the item can be dragged by its inside as well.
        QCOMPARE(cursorAt({400, 350}), move);
        QCOMPARE(cursorAt({300, 300}).shape(), Qt::SizeFDiagCursor);
        QCOMPARE(cursorAt({500, 300}).shape(), Qt::SizeBDiagCursor);
        // The turn button: 300 less 2 for half the pen, less 16, is 282.
        QCOMPARE(cursorAt({400, 282}), arrow);
        QCOMPARE(cursorAt({900, 500}), arrow);
    }

    void selectAllInterruptsTheToolInHand()
    {
        m_board->take(ZelPainterBase::ModeText);
        ZelXDataMgr *documents = m_board->scene()->getDataMgr();
        documents->slotSelectAll();
        QCOMPARE(m_board->selection().size(), 3);
        // Selecting all lends out the select tool. The text tool comes back with Escape and,
        // further down, with the deletion.
        QCOMPARE(m_board->view()->inputMode(), ZelPainterBase::ModeSelect);
        m_board->tap(Qt::Key_Escape);
        QCOMPARE(m_board->view()->inputMode(), ZelPainterBase::ModeText);
        documents->slotSelectAll();
        documents->slotDelete();
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 0);
        QCOMPARE(m_board->view()->inputMode(), ZelPainterBase::ModeText);
    }

    void selectAllEndsTheStrokeUnderThePen()
    {
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        m_board->view()->setBoardToolNew(&pen);
        m_board->point(PointPress, {700, 100});
        m_board->point(PointMove, {800, 150});
        m_board->scene()->getDataMgr()->slotSelectAll();
        // The three items from init() and the stroke that was still being drawn.
        QCOMPARE(m_board->selection().size(), 4);
        m_board->point(PointMove, {900, 200});
        m_board->point(PointRelease, {900, 200});
        m_channel->deliverAll();
        QCOMPARE(m_other->content(), m_board->content());
        // The pen has to be back in hand for this drag, as it draws the fifth item.
        m_board->drag({{700, 500}, {800, 550}, {900, 600}});
        QCOMPARE(m_board->scene()->getShapeCountZelx(), 5);
    }

    void withoutSelectionTheCornerIsFree()
    {
        // The point lies just inside the upper left corner. A frame without items must not stay
        // there and claim the press, neither at the start nor after a selection was cleared.
        QVERIFY(!m_board->view()->hasOperate(m_board->view()->viewport()->mapToGlobal({2, 2})));
        m_board->click({200, 100});
        m_board->click(emptyPlace);
        QVERIFY(!m_board->view()->hasOperate(m_board->view()->viewport()->mapToGlobal({2, 2})));
        QVERIFY(m_board->control()->shape().isEmpty());
    }

private:
    // For bands, where the order of the selection does not matter.
    static QSet<ZelXShape *> asSet(const QList<ZelXShape *> &shapes) { return {shapes.begin(), shapes.end()}; }
    // The same item on the other board, found by the id they share. Its records have to be
    // delivered first.
    ZelXShape *twin(const ZelXShape *shape) const { return m_other->scene()->findShape(shape->getItemId()); }
    static void compareRects(const QRectF &actual, const QRectF &expected)
    {
        const QPointF a = actual.topLeft() - expected.topLeft();
        const QPointF b = actual.bottomRight() - expected.bottomRight();
        // A failed check returns from this helper and not from the test, which counts as failed
        // but runs on.
        QVERIFY2(a.manhattanLength() < 0.2 && b.manhattanLength() < 0.2,
                 qPrintable(QStringLiteral("%1 %2, %3 %4 off").arg(a.x()).arg(a.y()).arg(b.x()).arg(b.y())));
    }

    std::unique_ptr<TestChannel> m_channel;
    std::unique_ptr<SelectBoard> m_board;
    std::unique_ptr<SelectBoard> m_other;
    // These point to shapes of m_board and are set anew by init(). After a replay or the end of
    // the board they are stale, so find the shapes again by id.
    ZelXShape *m_rectangle = nullptr;
    ZelXShape *m_ellipse = nullptr;
    ZelXShape *m_stroke = nullptr;
};

QTEST_MAIN(TestSceneControl)
#include "tst_scenecontrol.moc"
