// The shapes of the catalogue, from the host's choice to the other boards, documents and late boards.

#include "boardtest.h"
#include "commands/newcommands/commandheader.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshapegroup.h"

#include <QtTest>

#include <cmath>

namespace {

const QVector<int> allShapes{1003, 2201, 2300, 2301, 2302, 2303, 2304, 2306, 2307,
                             2308, 2309, 2310, 2311, 2312, 2313, 2315, 2316, 2317};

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
    board.view()->createShape(type, place.x(), place.y());
}

/** Drags a corner in three steps, as its handle does. */
struct Drag
{
    Drag(const TestBoard &board, ZelXShapeGroup *draggedGroup, int draggedCorner)
        : view(board.view())
        , group(draggedGroup)
        , corner(draggedCorner)
        , origin(group->getX(), group->getY())
        , corners(group->getCorners())
    {}

    void step(QPointF way, int phase) const
    {
        QVector<shapeGroupCorner> moved = corners;
        moved[corner].x += float(way.x());
        moved[corner].y += float(way.y());
        view->processShape(origin.x(), origin.y(), group, corner, moved, phase);
    }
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

class TestCatalogueShapes : public QObject
{
    Q_OBJECT

private slots:
    void eachShapeIsAlikeOnAllBoards_data();
    void eachShapeIsAlikeOnAllBoards();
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
    TestBoard mine(1, 7), other(2, 8);
    TestChannel channel;
    channel.join(mine);
    channel.join(other);
    QVector<QStringList> states{shapesOn(mine)};
    const auto check = [&](const char *step) {
        const QStringList waiting = shapesOn(mine);
        channel.deliverAll();
        QVERIFY2(shapesOn(mine) == waiting, step);
        QVERIFY2(shapesOn(other) == waiting,
                 qPrintable(step + ('\n' + waiting.join('\n')) + "\nbut\n" + shapesOn(other).join('\n')));
    };
    const auto change = [&](const char *step) {
        states += shapesOn(mine);
        QVERIFY2(states[states.size() - 1] != states[states.size() - 2], step);
        check(step);
    };

    insert(mine, type);
    change("insertion");
    Drag(mine, groupOn(mine), type == 2315 ? 2 : 0).whole({-40, 30});
    change("drag");
    const bool turns = groupOn(mine)->canRotate();
    if (turns) {
        for (int phase : {0, 1, 2})
            mine.view()->rotateShape(groupOn(mine), 10 * (phase + 1), phase);
        change("turn");
    }

    for (int i = states.size() - 2; i >= 0; --i) {
        (i % 2 ? mine : other).scene()->undo(false);
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), states[i]);
        QCOMPARE(shapesOn(other), states[i]);
    }
    for (int i = 1; i < states.size(); ++i) {
        (i % 2 ? mine : other).scene()->redo(false);
        channel.deliverAll();
        QCOMPARE(shapesOn(mine), states[i]);
        QCOMPARE(shapesOn(other), states[i]);
    }
}

QTEST_MAIN(TestCatalogueShapes)
#include "tst_catalogueshapes.moc"
