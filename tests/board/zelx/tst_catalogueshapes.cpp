// The shapes of the catalogue, from the host's choice to the other boards, documents and late boards.

#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/painttypes.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "commands/newcommands/commandheader.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshapegroup.h"

#include <QtTest>

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

// Inserts catalogue shapes by type number, reshapes, recolours, copies and undoes them, and checks
// that joined boards end up with the same shapes. Tests with several boards join them to one
// TestChannel, act on a board, call deliverAll() and then compare shapesOn(), a text picture with
// one line for each shape. Drag plays the hand on a corner, while MultiOperate and ZelSceneControl
// make the other changes. The boards may differ until deliverAll() has run, so it has to come
// before they are compared. Documents and damaged records go straight to a board's data manager or
// scene.
const QVector<int> allShapes{1003, 2201, 2300, 2301, 2302, 2303, 2304, 2306, 2307,
                             2308, 2309, 2310, 2311, 2312, 2313, 2315, 2316, 2317};

// Gives the first group in the scene's order, or null when there is none. With several groups on a
// board a caller gets just that first one, so documentsKeepShapes() walks through the shapes
// itself.
ZelXShapeGroup *groupOn(const TestBoard &board)
{
    for (ZelXShape *shape : board.scene()->getAllShapes()) {
        if (auto *group = dynamic_cast<ZelXShapeGroup *>(shape))
            return group;
    }
    return nullptr;
}

QString rounded(double value)
{
    // One decimal hides tiny float differences between boards. Adding 0.0 turns a negative zero
    // into a plain one: -0.04 becomes -0.4, rounds to -0 and would otherwise be written as "-0",
    // unlike the "0" of another board.
    return QString::number(std::round(value * 10) / 10 + 0.0);
}

QString told(const QRectF &rect)
{
    return QStringList{rounded(rect.x()), rounded(rect.y()), rounded(rect.width()), rounded(rect.height())}.join(' ');
}

/** Everything about the board's shapes that another board must have as well. */
QStringList shapesOn(const TestBoard &board)
{
    QStringList lines;
    // The lines keep the scene's order and begin with the item id, so two boards are equal only if
    // ids and order agree as well as the looks.
    for (ZelXShape *shape : board.scene()->getAllShapes()) {
        const auto *group = dynamic_cast<ZelXShapeGroup *>(shape);
        QString line =
            QString("%1 %2 at %3, pen %4 %5 fill %6 lock %7 turned %8")
                .arg(shape->getItemId().toString())
                .arg(shape->getType())
                .arg(told(shape->getSceneRect()))
                .arg(shape->getPenWidth())
                .arg(shape->getLineColor().name(QColor::HexArgb), shape->getFillColor().name(QColor::HexArgb))
                .arg(shape->getFlags())
                .arg(rounded(shape->getRotation()));
        // Corners are stored relative to the group's position. Adding the position compares where
        // they lie in the scene.
        if (group) {
            for (const shapeGroupCorner &corner : group->getCorners())
                line += QString(" (%1 %2)").arg(rounded(group->getX() + corner.x), rounded(group->getY() + corner.y));
        }
        lines += line;
    }
    return lines;
}

void insert(const TestBoard &board, int type, QPoint place = {400, 300})
{
    // Nothing is returned; the tests find the new shape through groupOn() or the scene's list.
    board.view()->createShape(type, place.x(), place.y());
}

/** Drags a corner in three steps, as its handle does. */
struct Drag
{
    // Takes position and corners as they are now. Each later step is reckoned from this beginning,
    // so a Drag has to be made just before the drag it stands for, after any other change to the
    // group.
    Drag(const TestBoard &board, ZelXShapeGroup *draggedGroup, int draggedCorner)
        : view(board.view())
        , group(draggedGroup)
        , corner(draggedCorner)
        , origin(group->getX(), group->getY())
        , corners(group->getCorners())
    {}

    // The way is the whole distance from the start of the drag, not from the last step. The group
    // pointer is passed on without being read here, as another board may have had the shape
    // deleted meanwhile.
    void step(QPointF way, int phase) const
    {
        QVector<shapeGroupCorner> moved = corners;
        moved[corner].x += float(way.x());
        moved[corner].y += float(way.y());
        view->processShape(origin.x(), origin.y(), group, corner, moved, phase);
    }
    // For a way of (-40, 30) the corner is told to be (0, 0), (-20, 15) and (-40, 30) from its
    // start. The finishing step carries the full way again, so the end does not depend on the
    // running one.
    void whole(QPointF way) const
    {
        step(QPointF(), Board::PhaseStart);
        step(way / 2, Board::PhaseRunning);
        step(way, Board::PhaseFinished);
    }

    ZelGraphicsView *view;
    ZelXShapeGroup *group;
    int corner;
    QPointF origin;
    QVector<shapeGroupCorner> corners;
};

} // namespace

/** What somebody else does. */
struct Act
{
    // Gets the board on which the act happens and the edits belonging to that board, so the same
    // act can run at different moments of a drag.
    std::function<void(const TestBoard &, MultiOperate &)> run;
};
// QtTest passes test data through Qt's meta types, hence the declaration. It specialises a
// template of Qt and so has to stand outside the unnamed namespace.
Q_DECLARE_METATYPE(Act)

class TestCatalogueShapes : public QObject
{
    Q_OBJECT

private slots:
    void eachShapeIsAlikeOnAllBoards_data();
    void eachShapeIsAlikeOnAllBoards();
    // Borrows the rows of the other test, so both run once for each type in allShapes.
    void shapesStayWhereTheyAre_data() { eachShapeIsAlikeOnAllBoards_data(); }
    void shapesStayWhereTheyAre();
    void theWidthThatAnArrowHasIsNoStep();
    void anArrowChangesAsAWholeBesideWhatIsLocked();
    void groupsLookLikeTheirMembers();
    void handlesEndWhatIsCutShort();
    void othersMeddleWithADrag_data();
    void othersMeddleWithADrag();
    void aShapeMayBeToldTwice();
    void documentsKeepShapes();
    void damagedShapesStayInTheirDocument();
    void copiesAreShapes();
    void damagedRecordsDoNoHarm();
    void toolsDrawLinesAndArcs();
    void turnedPagesEndLinesAlongTools();
};

void TestCatalogueShapes::eachShapeIsAlikeOnAllBoards_data()
{
    QTest::addColumn<int>("type");
    for (int type : allShapes)
        QTest::addRow("%d", type) << type;
}

void TestCatalogueShapes::eachShapeIsAlikeOnAllBoards()
{
    QFETCH(int, type);
    // Device 1 of user 7 and device 2 of user 8: two different people at two boards.
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    // states[0] is the board before the insertion and states[i] the board after the i-th change.
    // The undo and redo loops below use it as their list of expected results.
    QVector<QStringList> states{shapesOn(mine)};
    // Notes the shapes before delivery. Delivery must leave the acting board as it was, even if
    // its own records come back to it, and must bring the other board to the same state.
    const auto check = [&](const char *step) {
        const QStringList waiting = shapesOn(mine);
        channel.deliverAll();
        QVERIFY2(shapesOn(mine) == waiting, step);
        QVERIFY2(shapesOn(other) == waiting,
                 qPrintable(step + ('\n' + waiting.join('\n')) + "\nbut\n" + shapesOn(other).join('\n')));
    };
    // Two equal states in a row would mean that the change did nothing, and the undo loop could
    // then no longer tell one step from the next.
    const auto change = [&](const char *step) {
        states += shapesOn(mine);
        QVERIFY2(states[states.size() - 1] != states[states.size() - 2], step);
        check(step);
    };

    insert(mine, type);
    change("insertion");
    Drag(mine, groupOn(mine), type == 2315 ? 2 : 0).whole({-40, 30});
    change("drag");
    // Asked once and kept. Shapes that cannot be turned have three states instead of four, which
    // is why the loops go by states.size().
    const bool turns = groupOn(mine)->canRotate();
    if (turns) {
        // Three phases with the angles 10, 20 and 30 form one turn. The loops below expect a
        // single undo to take back all of it.
        for (int phase : {0, 1, 2})
            mine.view()->rotateShape(groupOn(mine), 10 * (phase + 1), phase);
        change("turn");
    }

    // The boards take turns. With four states i runs 2, 1, 0, so the other board, mine and the
    // other undo in that order. All changes were made on mine, so undo(false) also has to reach
    // what somebody else did.
    for (int i = states.size() - 2; i >= 0; --i) {
        (i % 2 ? mine : other).scene()->undo(false);
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), states[i]);
        QCOMPARE(shapesOn(other), states[i]);
    }
    // Starts at 1, since states[0] is what the last undo left. Here mine begins, so a board also
    // redoes what the other one had undone.
    for (int i = 1; i < states.size(); ++i) {
        (i % 2 ? mine : other).scene()->redo(false);
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), states[i]);
        QCOMPARE(shapesOn(other), states[i]);
    }
}

/** Neither a drag that goes nowhere nor another pen moves a shape or its corners. */
void TestCatalogueShapes::shapesStayWhereTheyAre()
{
    QFETCH(int, type);
    const TestBoard board;
    insert(board, type);
    ZelXShapeGroup *group = groupOn(board);
    MultiOperate edits(board.scene(), board.view());
    const QPointF origin(group->getX(), group->getY());
    const QPointF centre = group->getSceneRect().center();
    // The largest shift so far, in x or y, of either the group's position or the middle of its
    // rectangle. Watching both catches a shape that stays in place while its corners wander.
    const auto way = [&] {
        const QPointF moved = group->getSceneRect().center() - centre;
        return std::max({std::abs(group->getX() - origin.x()), std::abs(group->getY() - origin.y()),
                         std::abs(moved.x()), std::abs(moved.y())});
    };
    // Small errors add up over five drags: 0.03 for each makes 0.15 and breaks the limit of 0.1,
    // where a single drag would pass.
    for (int i = 0; i < 5; ++i)
        Drag(board, group, group->getCorners().size() - 1).whole({0, 0});
    QVERIFY2(way() < 0.1, qPrintable(QString::number(way())));
    edits.changeLineWidth(group->getShapes(), 8);
    // The way counts from the start of the move. (0, 0) after (1, 1) must therefore bring the
    // group back; left where it was, it would be off by 1 and miss the limit of 0.6.
    edits.moveShapes({group}, 1, 1);
    edits.moveShapes({group}, 0, 0);
    edits.finishAll();
    QVERIFY2(way() < 0.6, qPrintable(QString::number(way())));
}

/** Otherwise redo would be gone. */
void TestCatalogueShapes::theWidthThatAnArrowHasIsNoStep()
{
    const TestBoard board;
    insert(board, 1003);
    ZelSceneControl *control = board.view()->getSceneCtl();
    control->setSelectedData({groupOn(board)}, false);
    int records = 0;
    // Set after insertion and selection, so that just the records caused by the click are counted.
    board.scene()->setRecordSink([&records](const QByteArray &) { ++records; });
    control->clickBorderWidth(groupOn(board)->getPenWidth());
    QCOMPARE(records, 0);
}

void TestCatalogueShapes::anArrowChangesAsAWholeBesideWhatIsLocked()
{
    TestBoard board;
    insert(board, 1003);
    ZelXShape *locked = board.draw({{100, 500}, {200, 550}}, ShapeRectangle);
    // The locked rectangle shares the selection with the arrow below. It must not keep the arrow's
    // line and head from changing together.
    MultiOperate(board.scene(), board.view()).setShapesLockAll({locked}, true);
    ZelSceneControl *control = board.view()->getSceneCtl();
    control->setSelectedAll();
    control->clickBorderColor(Qt::red);
    // The head is the last member of the arrow's group. It is looked up afresh for each use
    // instead of being kept across the changes.
    const auto head = [&board] { return groupOn(board)->getShapes().last(); };
    QCOMPARE(head()->getFillColor(), QColor(Qt::red));
    const double length = head()->getWidth();
    // The head has to grow along with the line, so 12 must be wider than the pen with which the
    // arrow was inserted.
    control->clickBorderWidth(12);
    QVERIFY(head()->getWidth() > length);
}

/** A change may name the group itself, before its members or after them. */
void TestCatalogueShapes::groupsLookLikeTheirMembers()
{
    const TestBoard board;
    insert(board, 2301);
    ZelXShapeGroup *group = groupOn(board);
    MultiOperate edits(board.scene(), board.view());
    // Remembered from a member, as a group reports the line colour of its members.
    const QColor line = group->getShapes().last()->getLineColor();
    // Naming the group alone leaves its members as they are, so the colour it reports stays too.
    // Naming the members, as further down, changes it.
    edits.changeLineColor({group}, Qt::red);
    QCOMPARE(group->getLineColor(), line);
    edits.changeLineColor(group->getShapes(), Qt::red);
    QCOMPARE(group->getLineColor(), QColor(Qt::red));
}

/** A drag of a handle ends with the operation or the selection, and the pointer then moves nothing more. */
void TestCatalogueShapes::handlesEndWhatIsCutShort()
{
    // The two ways to cut a drag short: the operation is stopped, or the selection is cleared.
    for (const bool isDeselected : {false, true}) {
        TestBoard mine(1, 7), other(2, 8);
        TestChannel channel;
        channel.join(mine);
        channel.join(other);
        // With the select tool the pen takes hold of the handle instead of drawing.
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        mine.view()->setBoardToolNew(&select);
        insert(mine, 2301);
        const QStringList before = shapesOn(mine);
        ZelXShapeGroup *group = groupOn(mine);
        const shapeGroupCorner corner = group->getCorners().at(2);
        // Corners are relative to the group, the pointer works in the view. So the group's
        // position is added first and the sum is then mapped from the scene.
        const QPoint handle = mine.view()->mapFromScene(group->getX() + corner.x, group->getY() + corner.y);
        // The way is measured from the handle, and each point carries its place both in the view
        // and on the screen.
        const auto touch = [&](PointStatus status, QPoint way) {
            const QPoint at = handle + way;
            mine.view()->drawGeometry(
                {1, at, mine.view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
        };
        touch(PointPress, {0, 0});
        touch(PointMove, {10, 0});
        touch(PointMove, {40, 5});
        // Taken while the drag is still under way. This is what has to remain after the cut,
        // whatever the pointer does next.
        const QStringList dragged = shapesOn(mine);
        QVERIFY(dragged != before);
        if (isDeselected)
            mine.view()->clearSelectedItems();
        else
            mine.view()->getSceneCtl()->stopOperation();
        // The pointer is still down when the drag has ended. Neither this move nor the release may
        // reach the shape.
        touch(PointMove, {90, 90});
        touch(PointRelease, {90, 90});
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), dragged);
        QCOMPARE(shapesOn(other), dragged);
        // One undo leads back to the shape as inserted, so the interrupted drag counts as one
        // whole step.
        mine.scene()->undo(false);
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), before);
        QCOMPARE(shapesOn(other), before);
    }
}

void TestCatalogueShapes::othersMeddleWithADrag_data()
{
    // The acts capture this by value, since they run long after this function has returned. The
    // members are looked up when an act runs, on the board it is given.
    const auto members = [](const TestBoard &board) { return groupOn(board)->getShapes(); };
    QTest::addColumn<Act>("act");
    QTest::newRow("deletion") << Act{
        [=](const TestBoard &board, MultiOperate &edits) { edits.deleteShapes(members(board)); }};
    QTest::newRow("lock") << Act{
        [=](const TestBoard &board, MultiOperate &edits) { edits.setShapesLockAll(members(board), true); }};
    QTest::newRow("colour") << Act{
        [=](const TestBoard &board, MultiOperate &edits) { edits.changeLineColor(members(board), Qt::red); }};
    QTest::newRow("clear") << Act{
        [](const TestBoard &board, MultiOperate &) { board.scene()->deleteAllPermanentlyZelx(true, false); }};
    // The last step may be one of the dragging board, which undo(false) takes back too.
    QTest::newRow("undo") << Act{[](const TestBoard &board, MultiOperate &) { board.scene()->undo(false); }};
}

/** Before, during and after the drag, whatever of it is still on its way. */
void TestCatalogueShapes::othersMeddleWithADrag()
{
    QFETCH(Act, act);
    for (int stepsBefore = 0; stepsBefore < 4; ++stepsBefore) {
        // How much of the waiting traffic reaches the other board before it acts. With 0 it acts
        // without knowing of the drag, with more it may know a part of it.
        for (int delivered : {0, 3, 7}) {
            TestBoard mine(1, 7), other(2, 8);
            TestChannel channel;
            channel.join(mine);
            channel.join(other);
            insert(mine, 2307);
            // The shape has to be there before the other board acts: the acts ask groupOn() for
            // its members, and that would be null.
            channel.deliverAll();
            MultiOperate edits(other.scene(), other.view());
            const Drag drag(mine, groupOn(mine), 2);
            for (int phase = 0; phase < 3; ++phase) {
                if (phase == stepsBefore) {
                    channel.deliver(delivered);
                    act.run(other, edits);
                }
                // The steps are (0, 10), (20, 10) and (40, 10) from the start. Unlike in
                // Drag::whole(), the first one already moves the corner.
                drag.step({20.0 * phase, 10}, phase);
            }
            channel.deliverAll();
            QCOMPARE(shapesOn(other), shapesOn(mine));
            // Undo comes from both sides, and there may be fewer steps than calls. The boards have
            // to agree after each of them.
            for (const TestBoard *who : {&mine, &other, &mine}) {
                who->scene()->undo(false);
                channel.deliverAll();
                QCOMPARE(shapesOn(other), shapesOn(mine));
            }
            if (delivered > 0)
                continue;
            // It joins when all is over and is compared without another delivery, so joining alone
            // must bring it up to date.
            TestBoard late(3, 9);
            channel.join(late);
            QCOMPARE(shapesOn(late), shapesOn(mine));
            // The late board is destroyed at the end of this block while the channel lives on, so
            // it has to leave first.
            channel.leave(late);
        }
    }
}

/** As when a board has confirmed it already, and then its records come back. */
void TestCatalogueShapes::aShapeMayBeToldTwice()
{
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    insert(other, 2201);
    other.draw({{10, 10}, {50, 60}});
    channel.deliverAll();
    // What is under way here refers to the shape, and must be taken back for the other's undo.
    MultiOperate(mine.scene(), mine.view()).changeLineColor(groupOn(mine)->getShapes(), Qt::green);
    // The green colour was set after the last delivery and is not among these records. It is still
    // waiting while the older ones, the insertion included, arrive a second time.
    for (const QByteArray &record : channel.delivered())
        mine.scene()->addCommand(QString(), record, true);
    other.scene()->undo();
    channel.deliverAll();
    QCOMPARE(shapesOn(mine), shapesOn(other));
}

void TestCatalogueShapes::documentsKeepShapes()
{
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    mine.draw({{10, 10}, {50, 60}});
    // The type decides the place: 1003 % 20 is 3 and gives x = 330, while 2317 gives 470. Shapes
    // that share a place, such as 2201 and 2301, still differ in type.
    for (int type : allShapes)
        insert(mine, type, {300 + type % 20 * 10, 300});
    channel.deliverAll();
    // The lines of shapesOn() without their first word, the id, and sorted. So a document can be
    // compared after its shapes got other ids and another order.
    const auto looks = [](const TestBoard &board) {
        QStringList lines;
        for (const QString &line : shapesOn(board))
            lines += line.section(' ', 1);
        lines.sort();
        return lines;
    };
    const QStringList before = looks(mine);
    QByteArray document;
    mine.scene()->getDataMgr()->getPainterContent(document);

    // On a board in use the shapes get other ids. There and on the others they can be reshaped as before.
    QVERIFY(mine.scene()->getDataMgr()->read(document, false));
    channel.deliverAll();
    const QStringList twice = looks(mine);
    QCOMPARE(twice.size(), 2 * before.size());
    // Sorting puts equal looks side by side. If before is A, B, then twice is A, A, B, B, and the
    // odd places 1 and 3 must hold A and B again.
    for (int i = 0; i < before.size(); ++i)
        QCOMPARE(twice[2 * i + 1], before[i]);
    QCOMPARE(looks(other), twice);
    for (ZelXShape *shape : mine.scene()->getAllShapes()) {
        if (auto *group = dynamic_cast<ZelXShapeGroup *>(shape))
            Drag(mine, group, 0).whole({-20, 10});
    }
    channel.deliverAll();
    QVERIFY(looks(mine) != twice);
    // Compared with ids this time: the shapes read from the document must have the same ones on
    // both boards.
    QCOMPARE(shapesOn(other), shapesOn(mine));
}

void TestCatalogueShapes::damagedShapesStayInTheirDocument()
{
    const auto notANumber = std::numeric_limits<float>::quiet_NaN();
    // Damages either the rotation or the last corner. Both are set directly on the shape and so
    // get into the document.
    for (const bool isTurned : {false, true}) {
        const TestBoard source;
        insert(source, 2301);
        QVector<shapeGroupCorner> corners = groupOn(source)->getCorners();
        corners.last().x = notANumber;
        if (isTurned)
            groupOn(source)->setRotation(double(notANumber));
        else
            groupOn(source)->setCorners(corners);
        QByteArray document;
        source.scene()->getDataMgr()->getPainterContent(document);
        const TestBoard board(2);
        // One damaged shape must not make the whole document unreadable. Loading succeeds, the
        // shape is missing, and the data manager tells that something was left out.
        QVERIFY(board.scene()->getDataMgr()->load(document));
        QVERIFY(!groupOn(board));
        QVERIFY(board.scene()->getDataMgr()->hasLeftOutItems());
    }
}

void TestCatalogueShapes::copiesAreShapes()
{
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    insert(mine, 2316);
    const QStringList before = shapesOn(mine);
    MultiOperate edits(mine.scene(), mine.view());
    // One copy is returned for the group, not one for each member. The scene's list, which holds
    // members as well, doubles.
    const QList<ZelXShape *> copies = edits.copyShapes({groupOn(mine)});
    QCOMPARE(copies.size(), 1);
    QVERIFY(copies.first()->isShapeGroup());
    QCOMPARE(shapesOn(mine).size(), 2 * before.size());
    QCOMPARE(copies.first()->getX(), groupOn(mine)->getX() + 20);
    channel.deliverAll();
    QCOMPARE(shapesOn(other), shapesOn(mine));
    mine.scene()->undo(false);
    channel.deliverAll();
    QCOMPARE(shapesOn(mine), before);
    QCOMPARE(shapesOn(other), before);
}

void TestCatalogueShapes::damagedRecordsDoNoHarm()
{
    TestBoard mine(1, 7);
    TestChannel channel;
    channel.join(mine);
    insert(mine, 2316);
    insert(mine, 1003);
    channel.deliverAll();
    const QList<QByteArray> records = channel.delivered();
    // Damages one record at a time at places 19 bytes apart. Odd sizes cut the record off, as at
    // 19 or 57; even ones, as at 38, overwrite a byte if it lies behind the header. Even sizes
    // within the header leave the record whole.
    for (int damaged = 0; damaged < records.size(); ++damaged) {
        for (int size = 0; size < records[damaged].size(); size += 19) {
            TestBoard board(2, 8);
            for (int i = 0; i < records.size(); ++i) {
                QByteArray record = records[i];
                if (i == damaged && size % 2)
                    record.truncate(size);
                else if (i == damaged && size >= Board::CommandHeader::headerSize)
                    record[size] = '\xFF';
                // The other records arrive undamaged and in their order, so later ones may refer
                // to a shape that did not come as expected.
                board.scene()->addCommand(board.scene()->getName(), record, true);
            }
            // Nothing is compared here. Asking for the rectangles and undoing a step makes the
            // board work with whatever it accepted.
            for (ZelXShape *shape : board.scene()->getAllShapes())
                shape->getSceneRect();
            board.scene()->undo(false);
        }
    }
}

void TestCatalogueShapes::toolsDrawLinesAndArcs()
{
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    ZelGraphicsView *view = mine.view();
    // The tools give positions on the screen, so the view's points are turned into such.
    const auto at = [view](int x, int y) { return view->viewport()->mapToGlobal(QPoint(x, y)); };
    QSignalSpy ends(view, &ZelPainterBase::ZelPainter::finishToolDrawing);
    // An unfinished shape appears as -1, so a drawing that was left open fails the comparison even
    // if its type is right.
    const auto types = [](const TestBoard &board) {
        QVector<int> found;
        for (const ZelXShape *shape : board.scene()->getAllShapes())
            found += shape->isDrawFinished() ? shape->getType() : -1;
        return found;
    };

    view->startDrawLine(at(100, 100));
    view->processDrawLine(at(200, 150));
    view->finishDrawLine(at(300, 200));
    // It begins with equal angles, as when the pencil has not moved yet.
    view->startDrawArc(at(400, 300), 100, 30, 30);
    view->processDrawArc(120);
    view->finishDrawArc(200, false, QPoint(), 0);
    view->startDrawArc(at(400, 300), 50, 0, 10);
    view->processDrawArc(360);
    view->finishDrawArc(-1, true, at(400, 300), 50);
    // Cut short by the end of the operation.
    view->startDrawLine(at(10, 10));
    view->processDrawLine(at(60, 60));
    view->clearOperation();
    view->startDrawArc(at(400, 300), 50, 0, 0);
    view->finishDrawArc(-1, false, QPoint(), 0);
    // A click, not quite at rest
    view->startDrawLine(at(50, 50));
    view->processDrawLine(at(51, 51));
    view->finishDrawLine(QPoint());
    view->startDrawArc(at(400, 300), 100, 30, 30.1);
    view->finishDrawArc(31, false, QPoint(), 0);

    // Seven drawings leave four shapes. The last is the line cut short, which stays and is
    // finished; the arc without any extent and the two clicks leave nothing.
    const QVector<int> drawn{ShapeLine, ShapeStroke, ShapeCircle, ShapeLine};
    channel.deliverAll();
    QCOMPARE(types(mine), drawn);
    QCOMPARE(types(other), drawn);
    QCOMPARE(shapesOn(other), shapesOn(mine));
    // One signal for each of the three lines and four arcs begun above, including those that were
    // cut short or left no shape.
    QCOMPARE(ends.count(), 7);
    // The circle was finished with radius 50, hence the width of 100.
    QCOMPARE(mine.scene()->getAllShapes()[2]->getWidth(), 100.0);
    // These two undos take back the cut line and the circle. Had the clicks left empty steps, the
    // circle would still be there.
    mine.scene()->undo(false);
    mine.scene()->undo(false);
    channel.deliverAll();
    QCOMPARE(types(mine), QVector<int>({ShapeLine, ShapeStroke}));
    QCOMPARE(types(other), QVector<int>({ShapeLine, ShapeStroke}));

    const BoardToolPen highlighter(ShapeHighlighter, 8, Qt::yellow, LineSolid);
    view->setBoardToolNew(&highlighter);
    view->startDrawLine(at(100, 100));
    view->processDrawLine(at(200, 100));
    view->finishDrawLine(at(300, 100));
    // Another finger takes the pen meanwhile. A circle would hide what is marked.
    view->startDrawArc(at(400, 300), 50, 0, 10);
    // The tool changes between start and finish of the arc. It must remain what it began as, a
    // highlighter stroke, even though it closes to a full turn.
    const BoardToolPen pen(ShapeStroke, 8, Qt::yellow, LineSolid);
    view->setBoardToolNew(&pen);
    view->finishDrawArc(370, true, at(400, 300), 50);
    channel.deliverAll();
    QCOMPARE(types(other), QVector<int>({ShapeLine, ShapeStroke, ShapeHighlighter, ShapeHighlighter}));
    QCOMPARE(shapesOn(other), shapesOn(mine));
}

void TestCatalogueShapes::turnedPagesEndLinesAlongTools()
{
    TestBoard board;
    ZelGraphicsView *view = board.view();
    const auto at = [view](int x, int y) { return view->viewport()->mapToGlobal(QPoint(x, y)); };
    view->startDrawLine(at(100, 100));
    view->processDrawLine(at(200, 100));
    const ZelXShape *line = board.scene()->getAllShapes().value(0);
    QVERIFY(line && !line->isDrawFinished());
    // The width at the first point is the one to keep: points that come after the view has changed
    // must end the line, not lengthen it.
    const double width = line->getWidth();
    view->scale(0.5, 0.5); // another part of the scene lies below the tool
    view->processDrawLine(at(300, 100));
    view->finishDrawLine(at(400, 100));
    QVERIFY(line->isDrawFinished());
    QCOMPARE(line->getWidth(), width);
}

QTEST_MAIN(TestCatalogueShapes)
#include "tst_catalogueshapes.moc"
