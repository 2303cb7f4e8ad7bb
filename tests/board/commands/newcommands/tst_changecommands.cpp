#include "boardtest.h"
#include "commands/changepagecommand.h"
#include "commands/newcommands/commandchangepage.h"
#include "commands/newcommands/commandchangezvalue.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandchangesize2.h"
#include "commands/newcommands/version2/commandchangewidth2.h"
#include "commands/newcommands/version2/commandmove2.h"
#include "commands/newcommands/version2/commandrotate2.h"
#include "multioperate/multioperate.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxsymbols.h"

#include <QRandomGenerator>

using namespace Board;

/** Two boards on one channel, each with the same two rectangles and ellipse. */
class BoardPair
{
public:
    BoardPair()
    {
        channel.join(a);
        channel.join(b);
        a.draw({{100, 100}, {300, 200}}, ShapeRectangle);
        a.draw({{400, 100}, {600, 150}}, ShapeEllipse);
        a.draw({{100, 400}, {200, 500}}, ShapeRectangle);
        channel.deliverAll();
    }

    static QList<ZelXShape *> items(const TestBoard &board) { return board.scene()->getAllShapes(); }
    template <typename Command>
    static Command *make(const TestBoard &board, CommandType type)
    {
        return static_cast<Command *>(createCommand(type, board.scene(), board.view(), true));
    }
    static QVector<QColor> colours(const TestBoard &board)
    {
        QVector<QColor> colours;
        for (const ZelXShape *item : items(board))
            colours += item->getLineColor();
        return colours;
    }

    TestBoard a{1};
    TestBoard b{2};
    TestChannel channel;
};

/**
 * A participant whose records leave, and who hears of the others, whenever the test lets him. He recolours and resizes
 * what others are working on as well.
 */
class BusyUser
{
public:
    BusyUser(quint8 deviceCode, QList<QByteArray> &channel)
        : board(deviceCode)
        , m_channel(channel)
    {
        board.scene()->setRecordSink([this](const QByteArray &record) { m_sent += record; });
    }

    void doSomething(QRandomGenerator &random)
    {
        ZelGraphicsScene *scene = board.scene();
        QList<ZelXShape *> items;
        for (ZelXShape *item : scene->getAllShapes()) {
            if (item->isDrawFinished())
                items += item;
        }
        ZelXShape *item = items.isEmpty() ? nullptr : items[random.bounded(items.size())];
        const double x = random.bounded(200);
        switch (random.bounded(12)) {
        case 0:
        case 1:
        case 2:
            return send();
        case 3:
        case 4:
        case 5:
            return listen(random.bounded(5));
        case 6:
            if (!m_resize)
                board.draw({{100 + x, 100}, {200 + x, 200}}, ShapeRectangle);
            return;
        case 7:
            return scene->undo();
        case 8:
            return scene->redo();
        case 9:
            if (item) {
                auto *colour = BoardPair::make<CommandChangeColor2>(board, TypeChangeColor2);
                colour->setItems({item}, QColor::fromHsv(int(x), 255, 255), false);
                scene->addCommand(colour);
            }
            return;
        default:
            if (m_resize && x < 50)
                return finishResize();
            if (m_resize) {
                m_resize->resizeTo(QPointF(300 + x, 300 + x), false);
            } else if (item) {
                m_resize = BoardPair::make<CommandChangeSize2>(board, TypeChangeSize2);
                m_resize->startResize({item}, item->getSceneRect(), HandleBottomRight, false);
            }
            scene->addCommand(m_resize);
        }
    }
    void finishResize()
    {
        if (!m_resize)
            return;
        m_resize->finish();
        board.scene()->addCommand(m_resize);
        m_resize = nullptr;
    }
    void send()
    {
        m_channel += m_sent;
        m_sent.clear();
    }
    void listen(int count)
    {
        for (; count > 0 && m_heard < m_channel.size(); --count)
            board.scene()->addCommand(QString(), m_channel[m_heard++], true);
    }

    TestBoard board;

private:
    QList<QByteArray> &m_channel;
    QList<QByteArray> m_sent;
    int m_heard = 0;
    CommandChangeSize2 *m_resize = nullptr;
};

class TestChangeCommands : public QObject
{
    Q_OBJECT

private slots:
    void undoGivesBackTheColoursThatTheSenderSaw()
    {
        BoardPair boards;
        BoardPair::items(boards.a)[0]->setLineColor(QColor(Qt::red));
        BoardPair::items(boards.b)[0]->setLineColor(QColor(Qt::blue));
        const QVector<QColor> before = BoardPair::colours(boards.a);

        auto *command = BoardPair::make<CommandChangeColor2>(boards.a, TypeChangeColor2);
        command->setItems(BoardPair::items(boards.a), QColor(255, 0, 0, 128), false);
        boards.a.scene()->addCommand(command);
        const QByteArray record = boards.channel.waiting().first();
        QCOMPARE(record.size(), 20 + 66);
        QCOMPARE(record.mid(20, 6).toHex(), QByteArray("0003800000ff"));
        boards.channel.deliverAll();
        QCOMPARE(BoardPair::colours(boards.b), QVector<QColor>(3, QColor(255, 0, 0, 128)));

        boards.b.scene()->undo();
        boards.channel.deliverAll();
        QCOMPARE(BoardPair::colours(boards.a), before);
        QCOMPARE(BoardPair::colours(boards.b), before);
        boards.a.scene()->redo();
        boards.channel.deliverAll();
        QCOMPARE(BoardPair::colours(boards.b), QVector<QColor>(3, QColor(255, 0, 0, 128)));
    }

    void firstVersionRestoresTheColoursOfTheReceivingBoard()
    {
        BoardPair boards;
        ZelXShape *there = BoardPair::items(boards.b)[0];
        there->setFillColor(QColor(Qt::blue));
        auto *command = BoardPair::make<CommandChangeFillColor>(boards.a, TypeChangeFillColor);
        command->setItems(BoardPair::items(boards.a), Qt::green);
        boards.a.scene()->addCommand(command);
        QCOMPARE(boards.channel.waiting().first().size(), 20 + 56);
        boards.channel.deliverAll();
        QCOMPARE(there->getFillColor(), QColor(Qt::green));
        boards.a.scene()->undo();
        boards.channel.deliverAll();
        QCOMPARE(there->getFillColor(), QColor(Qt::blue));
    }

    void widthsAndDashesComeBack()
    {
        BoardPair boards;
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        const QList<ZelXShape *> there = BoardPair::items(boards.b);
        const auto look = [](const QList<ZelXShape *> &shapes) {
            QStringList look;
            for (const ZelXShape *shape : shapes)
                look += QStringLiteral("%1/%2").arg(shape->getPenWidth()).arg(shape->getDashPattern().value(0));
            return look.join(' ');
        };
        MultiOperate edit(boards.a.scene(), boards.a.view());
        edit.changeLineWidth({items[0]}, 2);
        edit.changeLineWidth({items[1]}, 3); // has no dashes
        edit.changeLineStyle(items, LineDashed);
        QCOMPARE(look(items), "2/6 3/0 4/9");
        boards.channel.deliverAll();
        QCOMPARE(look(there), look(items));

        there[0]->setPenWidth(5); // undo brings back what the sender saw
        boards.b.scene()->undo();
        boards.channel.deliverAll();
        QCOMPARE(look(there), "2/0 3/0 4/0");
        QCOMPARE(look(items), look(there));
        boards.a.scene()->redo();
        edit.changeLineWidth(items, 8);
        boards.channel.deliverAll();
        QCOMPARE(look(there), "8/13 8/0 8/13");
    }

    void widthRecordCutShort_data()
    {
        QTest::addColumn<int>("type");
        QTest::newRow("first version") << int(TypeChangeWidth);
        QTest::newRow("second version") << int(TypeChangeWidth2);
    }
    /** What is there whole counts, and an unknown item doesn't shift the next. */
    void widthRecordCutShort()
    {
        QFETCH(int, type);
        BoardPair boards;
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        auto *command = BoardPair::make<CommandChangeWidth>(boards.a, CommandType(type));
        items[0]->changePenWidth(2);
        command->setItemsLineStyle(items, LineDashed);
        QByteArray record = command->serialize();
        const int lead = type == TypeChangeWidth ? 28 : 22;
        const int entry = (record.size() - lead) / items.size();
        record[lead] = 99;                              // somebody else's item
        record[type == TypeChangeWidth ? 20 : 21] = 99; // the count
        for (int size = CommandHeader::headerSize; size <= record.size(); ++size) {
            const std::unique_ptr<CommandHeader> parsed(
                parseCommand(record.left(size), true, boards.b.scene(), boards.b.view()));
            const int whole = qMax(0, size - lead) / entry;
            QCOMPARE(static_cast<CommandRedoUndo *>(parsed.get())->getItems().size(), qMax(0, whole - 1));
            parsed->doCommand();
        }
        QCOMPARE(BoardPair::items(boards.b)[0]->getDashPattern(), items[1]->getDashPattern());
        delete command;
    }

    void dragOfAHandleMovesBothBoards_data()
    {
        QTest::addColumn<int>("type");
        QTest::newRow("first version") << int(TypeChangeSize);
        QTest::newRow("second version") << int(TypeChangeSize2);
    }
    void dragOfAHandleMovesBothBoards()
    {
        QFETCH(int, type);
        BoardPair boards;
        const QStringList before = boards.a.content();
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        const QRectF box = items[0]->getSceneRect() | items[1]->getSceneRect();

        auto *command = BoardPair::make<CommandChangeSize>(boards.a, CommandType(type));
        command->startResize({items[0], nullptr, items[1]}, box, HandleBottomRight, false);
        boards.a.scene()->addCommand(command);
        for (const QPointF step : {QPointF(20, 20), QPointF(200, 150)}) {
            command->resizeTo(box.bottomRight() + step, false);
            boards.a.scene()->addCommand(command);
            boards.channel.deliverAll();
            QCOMPARE(boards.b.content(), boards.a.content());
        }
        command->finish();
        boards.a.scene()->addCommand(command);
        QCOMPARE(boards.channel.waiting().last().size() == 20, type == TypeChangeSize);
        boards.channel.deliverAll();
        const QStringList after = boards.a.content();
        QVERIFY(after != before);
        QCOMPARE(boards.b.content(), after);

        boards.b.scene()->undo();
        boards.channel.deliverAll();
        QCOMPARE(boards.a.content(), before);
        QCOMPARE(boards.b.content(), before);
        boards.a.scene()->redo();
        boards.channel.deliverAll();
        QCOMPARE(boards.b.content(), after);
    }

    void pinchIsAppliedOnceByTheHistory()
    {
        BoardPair boards;
        auto *command = BoardPair::make<CommandChangeSize2>(boards.a, TypeChangeSize2);
        command->startGestureScale({BoardPair::items(boards.a)[0]});
        boards.a.scene()->addCommand(command);
        const double width = BoardPair::items(boards.a)[0]->getSceneRect().width();
        command->scaleBy(2);
        QCOMPARE(BoardPair::items(boards.a)[0]->getSceneRect().width(), width);
        boards.a.scene()->addCommand(command);
        QVERIFY(qAbs(BoardPair::items(boards.a)[0]->getSceneRect().width() - 2 * width) < width / 10);
        boards.channel.deliverAll();
        QCOMPARE(boards.b.content(), boards.a.content());
    }

    void itemLockedDuringADragHasOneSizeInTheEnd()
    {
        BoardPair boards;
        ZelXShape *item = BoardPair::items(boards.a)[0];
        const QRectF box = item->getSceneRect();
        auto *command = BoardPair::make<CommandChangeSize2>(boards.a, TypeChangeSize2);
        command->startResize({item}, box, HandleBottomRight, false);
        boards.a.scene()->addCommand(command);
        command->resizeTo(box.bottomRight() + QPointF(50, 50), false);
        boards.a.scene()->addCommand(command);
        // The lock overtakes this step on its way.
        BoardPair::items(boards.b)[0]->setLockSize(true);
        boards.channel.deliverAll();
        item->setLockSize(true);
        command->resizeTo(box.bottomRight() + QPointF(90, 80), false);
        boards.a.scene()->addCommand(command);
        command->finish();
        boards.a.scene()->addCommand(command);
        boards.channel.deliverAll();
        QCOMPARE(boards.b.content(), boards.a.content());
    }

    void quickDragsAddUp()
    {
        BoardPair boards;
        ZelXShape *item = BoardPair::items(boards.a)[0];
        const double width = item->getWidth();
        for (int i = 0; i < 3; ++i) {
            auto *command = BoardPair::make<CommandChangeSize2>(boards.a, TypeChangeSize2);
            command->startGestureScale({item});
            boards.a.scene()->addCommand(command);
            command->scaleBy(1.5);
            boards.a.scene()->addCommand(command);
            command->finish();
            boards.a.scene()->addCommand(command);
            // The first one is back before the third begins.
            if (i == 1)
                boards.channel.deliver(3);
        }
        boards.channel.deliverAll();
        QVERIFY(qAbs(item->getWidth() - width * 1.5 * 1.5 * 1.5) < 0.1);
        QCOMPARE(boards.b.content(), boards.a.content());
    }

    void undoneSizeStaysUndoneWhenALaterDragEnds()
    {
        BoardPair boards;
        const QStringList before = boards.a.content();
        ZelXShape *item = BoardPair::items(boards.a)[0];
        const auto drag = [&] {
            auto *command = BoardPair::make<CommandChangeSize2>(boards.a, TypeChangeSize2);
            command->startResize({item}, item->getSceneRect(), HandleBottomRight, false);
            boards.a.scene()->addCommand(command);
            command->resizeTo(item->getSceneRect().bottomRight() + QPointF(50, 50), false);
            boards.a.scene()->addCommand(command);
            return command;
        };
        const auto release = [&boards](CommandChangeSize2 *command) {
            command->finish();
            boards.a.scene()->addCommand(command);
        };
        release(drag());
        CommandChangeSize2 *secondDrag = drag();
        boards.channel.deliverAll();
        boards.b.scene()->undo();
        boards.b.scene()->undo();
        boards.channel.deliverAll();
        release(secondDrag);
        boards.channel.deliverAll();
        QCOMPARE(boards.a.content(), before);
        QCOMPARE(boards.b.content(), before);
    }

    void dragsAndTurnsCountFromTheirStart_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("startSize");
        QTest::addColumn<int>("endSize");
        QTest::newRow("move, first version") << int(TypeMove) << 20 + 4 + 2 * 32 << 20;
        QTest::newRow("move") << int(TypeMove2) << 20 + 3 + 2 * 24 << 20 + 3 + 2 * 24;
        QTest::newRow("turn, first version") << int(TypeRotate) << 20 + 4 + 2 * 40 << 20;
        QTest::newRow("turn") << int(TypeRotate2) << 20 + 3 + 2 * 28 << 20 + 3 + 2 * 28;
    }
    void dragsAndTurnsCountFromTheirStart()
    {
        QFETCH(int, type);
        QFETCH(int, startSize);
        QFETCH(int, endSize);
        BoardPair boards;
        const QStringList before = boards.a.content();
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        const QPointF start(items[0]->getX(), items[0]->getY());
        items[0]->setPosAndRotation(start.x(), start.y(), 350);
        BoardPair::items(boards.b)[0]->setPosAndRotation(start.x(), start.y(), 350);

        auto *command =
            static_cast<CommandRedoUndo *>(createCommand(CommandType(type), boards.a.scene(), boards.a.view(), true));
        auto *move = dynamic_cast<CommandMove *>(command);
        auto *turn = dynamic_cast<CommandRotate *>(command);
        if (move)
            move->startMove({items[0], nullptr, items[1]});
        else
            turn->startRotate({items[0], nullptr, items[1]});
        boards.a.scene()->addCommand(command);
        QCOMPARE(boards.channel.waiting().last().size(), startSize);
        for (const double step : {5.0, 30.0}) {
            if (move)
                move->moveBy(step, -step);
            else
                turn->rotateBy(step);
            boards.a.scene()->addCommand(command);
            boards.channel.deliverAll();
            QCOMPARE(boards.b.content(), boards.a.content());
        }
        command->finish();
        boards.a.scene()->addCommand(command);
        QCOMPARE(boards.channel.waiting().last().size(), endSize);
        boards.channel.deliverAll();

        const auto isAtEnd = [&](const TestBoard &board, bool atEnd) {
            const ZelXShape *item = BoardPair::items(board)[0];
            const QPointF offset = QPointF(item->getX(), item->getY()) - start;
            const QPointF expected = atEnd && move ? QPointF(30, -30) : QPointF();
            return (offset - expected).manhattanLength() < 0.01 &&
                   qAbs(item->getRotation() - (atEnd && turn ? 380 : 350)) < 0.01;
        };
        QVERIFY(isAtEnd(boards.a, true) && isAtEnd(boards.b, true));
        QCOMPARE(boards.b.content(), boards.a.content());
        boards.b.scene()->undo();
        boards.channel.deliverAll();
        QVERIFY(isAtEnd(boards.a, false) && isAtEnd(boards.b, false));
        boards.a.scene()->redo();
        boards.channel.deliverAll();
        QVERIFY(isAtEnd(boards.a, true) && isAtEnd(boards.b, true));
    }

    /** The lock overtakes a step on its way to the other board. */
    void itemLockedWhileItMovesOrTurnsHasOnePlaceInTheEnd()
    {
        BoardPair boards;
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        auto *move = BoardPair::make<CommandMove2>(boards.a, TypeMove2);
        move->startMove({items[0]});
        boards.a.scene()->addCommand(move);
        auto *turn = BoardPair::make<CommandRotate2>(boards.a, TypeRotate2);
        turn->startRotate({items[2]});
        boards.a.scene()->addCommand(turn);
        const auto step = [&](double way) {
            move->moveBy(way, way);
            boards.a.scene()->addCommand(move);
            turn->rotateBy(way);
            boards.a.scene()->addCommand(turn);
        };
        step(40);
        for (ZelXShape *item : BoardPair::items(boards.b))
            item->setLockAll(true);
        boards.channel.deliverAll();
        for (ZelXShape *item : items)
            item->setLockAll(true);
        step(70);
        move->finish();
        boards.a.scene()->addCommand(move);
        turn->finish();
        boards.a.scene()->addCommand(turn);
        boards.channel.deliverAll();
        QCOMPARE(boards.b.content(), boards.a.content());
        QCOMPARE(items[2]->getRotation(), 40.0);
    }

    void layersKeepTheirOrder_data()
    {
        const int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
        QTest::addColumn<QVector<int>>("layers");
        QTest::addColumn<int>("mode");
        QTest::addColumn<QVector<int>>("expected");
        QTest::newRow("to the top") << QVector<int>{7, 3, 10} << 0 << QVector<int>{12, 11, 10};
        QTest::newRow("to the bottom") << QVector<int>{7, -2, 10} << 1 << QVector<int>{-3, -4, 10};
        QTest::newRow("equal ones") << QVector<int>{5, 5, 10} << 0 << QVector<int>{11, 12, 10};
        QTest::newRow("up") << QVector<int>{4, 5, 5} << 2 << QVector<int>{5, 6, 5};
        QTest::newRow("down") << QVector<int>{4, 5, 5} << 3 << QVector<int>{3, 4, 5};
        QTest::newRow("at the top end") << QVector<int>{1, 2, highest} << 0
                                        << QVector<int>{highest - 1, highest, highest};
        QTest::newRow("at the bottom end")
            << QVector<int>{1, 2, lowest} << 1 << QVector<int>{lowest, lowest + 1, lowest};
    }
    /** The first two of three items change their layers. */
    void layersKeepTheirOrder()
    {
        QFETCH(QVector<int>, layers);
        QFETCH(int, mode);
        QFETCH(QVector<int>, expected);
        TestBoard board;
        QList<ZelXShape *> items;
        for (int i = 0; i < 3; ++i)
            items += board.draw({{100.0 * i, 100}, {100.0 * i + 50, 200}}, ShapeRectangle);
        const auto current = [&items] {
            QVector<int> current;
            for (const ZelXShape *item : qAsConst(items))
                current += item->getZValue();
            return current;
        };
        for (int i = 0; i < 3; ++i) {
            items[i]->setZValue(layers[i]);
            board.scene()->updateZValueRange(layers[i]);
        }
        auto *command = BoardPair::make<CommandChangeZValue>(board, TypeChangeZValue);
        command->setItems({items[0], items[1]}, mode);
        board.scene()->addCommand(command);
        QCOMPARE(current(), expected);
        board.scene()->undo();
        QCOMPARE(current(), layers);
    }

    void squaresAreMarkedWhileTheyAreLargeEnough()
    {
        TestBoard board;
        board.view()->reviseTotalPageCount(50, 1280, 590);
        const QPointF corner(100, 29 * 590 + 100); // records are least exact on late pages
        ZelXShape *item = board.draw({corner, corner + QPointF(100, 100)}, ShapeRectangle);
        const auto isMarked = [&board] {
            const QList<QGraphicsItem *> items = board.scene()->items();
            return std::any_of(items.begin(), items.end(),
                               [](QGraphicsItem *item) { return dynamic_cast<ZelXPromptSymbol *>(item); });
        };
        const QRectF box = item->getSceneRect();
        auto *command = BoardPair::make<CommandChangeSize2>(board, TypeChangeSize2);
        command->startResize({item}, box, HandleBottomRight, false);
        board.scene()->addCommand(command);
        QVERIFY(!isMarked());
        command->resizeTo(box.topLeft() + QPointF(150, 150), false);
        QVERIFY(isMarked());
        command->resizeTo(box.topLeft() + QPointF(22, 22), false);
        QVERIFY(!isMarked());
        command->resizeTo(box.topLeft() + QPointF(60, 60), false);
        QVERIFY(isMarked());
        command->finish();
        QVERIFY(!isMarked());
        board.scene()->addCommand(command);
    }

    void pageRecords()
    {
        ChangePageCommand old;
        old.setPage(2.5);
        old.setDeviceCode(9);
        QByteArray record;
        old.serialize(record);
        QCOMPARE(record.toHex(), QByteArray("051e400400000000000009"));
        const std::unique_ptr<AbstractCommand> parsed(parseAbstractCommand(record));
        QCOMPARE(dynamic_cast<ChangePageCommand *>(parsed.get())->getPage(), 2.5);
        record[0] = 6;
        QVERIFY(!parseAbstractCommand(record));
        QVERIFY(!parseAbstractCommand(QByteArray()));

        TestBoard board;
        CommandChangePage turn(board.scene(), board.view());
        turn.setPage(1.25);
        record = turn.serialize();
        QCOMPARE(record.size(), int(CommandChangePage::recordSize));
        QVERIFY(!parseAbstractCommand(record));
        const std::unique_ptr<CommandChangePage> again(parsePageCommand(record, board.scene(), board.view()));
        QCOMPARE(again->getPage(), 1.25);
        QVERIFY(!parsePageCommand(record.mid(1), board.scene(), board.view()));
    }

    void anyMixOfChangesEndsAlike()
    {
        for (quint32 seed = 0; seed < 100; ++seed) {
            QRandomGenerator random(seed);
            QList<QByteArray> channel;
            BusyUser a(1, channel), b(2, channel);
            for (int i = 0; i < 50; ++i)
                (random.bounded(2) ? a : b).doSomething(random);
            a.finishResize();
            b.finishResize();
            a.send();
            b.send();
            a.listen(channel.size());
            b.listen(channel.size());
            QVERIFY2(a.board.content() == b.board.content(), qPrintable(QString("seed %1").arg(seed)));
        }
    }

    void damagedRecordsReturnAtOnce()
    {
        BoardPair boards;
        const QList<ZelXShape *> items = BoardPair::items(boards.a);
        QList<QByteArray> records;
        const auto keep = [&records](CommandHeader *command) {
            records += command->serialize();
            delete command;
        };
        for (CommandType type : {TypeChangeSize, TypeChangeSize2}) {
            auto *command = BoardPair::make<CommandChangeSize>(boards.a, type);
            command->startResize(items, QRectF(100, 100, 500, 400), HandleBottomRight, false);
            keep(command);
        }
        auto *colour = BoardPair::make<CommandChangeColor>(boards.a, TypeChangeColor);
        colour->setItems(items, Qt::red);
        keep(colour);
        auto *colour2 = BoardPair::make<CommandChangeColor2>(boards.a, TypeChangeColor2);
        colour2->setItems(items, Qt::red, false);
        keep(colour2);
        for (CommandType type : {TypeMove, TypeMove2}) {
            auto *move = BoardPair::make<CommandMove>(boards.a, type);
            move->startMove(items);
            keep(move);
        }
        for (CommandType type : {TypeRotate, TypeRotate2}) {
            auto *turn = BoardPair::make<CommandRotate>(boards.a, type);
            turn->startRotate(items);
            keep(turn);
        }
        auto *layers = BoardPair::make<CommandChangeZValue>(boards.a, TypeChangeZValue);
        layers->setItems(items, CommandChangeZValue::BringToTop);
        keep(layers);
        keep(createCommand(TypeFileInfo, boards.a.scene(), boards.a.view(), true));

        // Another user's, or the board would take them for its own.
        for (QByteArray &record : records) {
            record[9] = record[9] + 1;
            for (int size = 0; size <= record.size(); ++size)
                boards.b.scene()->addCommand(boards.b.scene()->getName(), record.left(size), true);
            for (int at = 20; at < qMin(90, record.size()); ++at) {
                QByteArray many = record;
                many.replace(at, 4, QByteArray::fromHex("7fffffff"));
                boards.b.scene()->addCommand(boards.b.scene()->getName(), many, true);
            }
        }
        QCOMPARE(boards.b.scene()->getShapeCountZelx(), 3);
        for (const ZelXShape *item : BoardPair::items(boards.b))
            QVERIFY(UBGeometryUtils::isBoardPoint({item->getX(), item->getRotation()}) && qIsFinite(item->getWidth()));
    }
};

QTEST_MAIN(TestChangeCommands)
#include "tst_changecommands.moc"
