/*
 * Rubs out ink on small test boards and compares what is left, on the board that rubs and on
 * others joined to it by a channel. A Rubber makes one eraser command and adds it to its scene
 * again after each step, so that other boards can follow the rub. Records wait in the channel
 * until deliverAll, which lets a test choose how far the other board has got when it looks.
 */
#include "boardtest.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commanderaser2.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QtTest>

/** What erasers leave of ink on every board. */
class CommandEraserTest : public QObject
{
    Q_OBJECT

    /** An eraser on its way, as the input pipeline moves it. */
    struct Rubber
    {
        // The size has to be set before the start, so that the first contact has the full area. A
        // Rubber that is merely constructed already rubs at its start point, without a move.
        Rubber(TestBoard &board, QPointF start)
            : board(board)
            , command(static_cast<Board::CommandEraser *>(
                  Board::createCommand(Board::TypeEraser2, board.scene(), board.view(), true)))
        {
            command->setEraserSize(QSize(20, 30));
            command->startErase(start);
            board.scene()->addCommand(command.get());
        }
        void move(QPointF point)
        {
            command->eraseTo(point);
            board.scene()->addCommand(command.get());
        }
        // Calls finishErase before finish. The tests that break a rub off call finish alone, which
        // leaves the erase uncompleted.
        void release()
        {
            command->finishErase();
            command->finish();
            board.scene()->addCommand(command.get());
        }

        TestBoard &board;
        std::unique_ptr<Board::CommandEraser> command;
    };

    static QVector<QPointF> line(double y)
    {
        QVector<QPointF> points;
        for (int x = 100; x <= 500; x += 20)
            points.append(QPointF(x, y));
        return points;
    }

    // Serialises an eraser just after its start without adding it to a scene, so that a test can
    // damage the bytes first. The board's 9 is the number later passed to finishOperate.
    static QByteArray startRecord(int eraserType)
    {
        TestBoard board(3, 9);
        const std::unique_ptr<Board::CommandEraser> eraser(
            static_cast<Board::CommandEraser *>(Board::createCommand(eraserType, board.scene(), board.view(), true)));
        eraser->startErase(QPointF(300, 100));
        return eraser->serialize();
    }

    /** Whether ink lies at the point. */
    static bool isInk(const TestBoard &board, QPointF point)
    {
        return !itemsAtScenePoint(board.scene(), point).isEmpty();
    }

private slots:
    void piecesAreTheSameOnBothBoards_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("style");
        QTest::newRow("pen") << int(ShapeStroke) << int(LineSolid);
        QTest::newRow("dashed pen") << int(ShapeStroke) << int(LineDashed);
        QTest::newRow("highlighter") << int(ShapeHighlighter) << int(LineSolid);
        QTest::newRow("stylus") << int(ShapePressureStroke) << int(LineSolid);
    }
    // Cuts two lines on one board and expects the same pieces on the other. The undo then comes
    // from the second board and the redo from the first, so either one must be able to take the
    // erase back.
    void piecesAreTheSameOnBothBoards()
    {
        QFETCH(int, type);
        QFETCH(int, style);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.scene()->getPaintParam()->setLineStyle(LineStyle(style));
        a.draw(line(100), type);
        a.draw(line(200), type);
        channel.deliverAll();
        const QStringList whole = a.content();

        Rubber rubber(a, QPointF(300, 50));
        rubber.move(QPointF(300, 250));
        channel.deliverAll();
        QVERIFY2(!b.scene()->getErasedPath().isEmpty(), "the erased area shows before the release");
        rubber.release();
        channel.deliverAll();
        // The rub at x 300 goes from y 50 to 250 and crosses the lines at 100 and 200. Each is
        // left in two pieces, which makes 2 x 2 = 4.
        QCOMPARE(a.scene()->getShapeCountZelx(), 4);
        QCOMPARE(b.content(), a.content());
        QVERIFY(!isInk(b, QPointF(300, 100)) && isInk(b, QPointF(150, 100)) && isInk(b, QPointF(450, 200)));
        QVERIFY(b.scene()->getErasedPath().isEmpty());

        b.scene()->undo();
        channel.deliverAll();
        QCOMPARE(a.content(), whole);
        QCOMPARE(b.content(), whole);
        a.scene()->redo();
        channel.deliverAll();
        QCOMPARE(a.scene()->getShapeCountZelx(), 4);
        QCOMPARE(b.content(), a.content());
    }

    void crossingErasersBringNothingBack_data()
    {
        QTest::addColumn<bool>("onTwoBoards");
        QTest::newRow("one board") << false;
        QTest::newRow("two boards") << true;
    }
    // Both rubbers touch the same line before either is released. The second release has to cut
    // the pieces that the first one left; starting again from the whole line would bring back the
    // ink at x 200.
    void crossingErasersBringNothingBack()
    {
        QFETCH(bool, onTwoBoards);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw(line(100));
        channel.deliverAll();

        Rubber first(a, QPointF(200, 100));
        Rubber second(onTwoBoards ? b : a, QPointF(400, 100));
        const ZelXShape *later = a.draw(line(110)); // drawn while both rub; not under either
        channel.deliverAll();
        first.release();
        channel.deliverAll();
        second.release();
        channel.deliverAll();
        for (const TestBoard *board : {&a, &b}) {
            QVERIFY(!isInk(*board, QPointF(200, 92)) && !isInk(*board, QPointF(400, 92)));
            QVERIFY(isInk(*board, QPointF(300, 100)));
            QVERIFY(board->scene()->findShape(later->getItemId()));
        }
        QCOMPARE(b.content(), a.content());
    }

    // Releases one rubber while another still holds the same line. The pieces are new items, so
    // the one under the second rubber has to be marked as erasing too, or ink already rubbed away
    // would show again.
    void piecesStayHiddenUnderAnotherEraser()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw(line(100));
        Rubber first(a, QPointF(200, 100));
        Rubber second(a, QPointF(400, 100));
        second.move(QPointF(400, 200));
        first.release();
        second.move(QPointF(400, 210));
        channel.deliverAll();
        for (const TestBoard *board : {&a, &b}) {
            const QList<ZelXShape *> pieces = board->scene()->getAllShapes();
            // Two pieces and not three, because the second rubber has not been released and has
            // cut nothing yet. The left piece must be unmarked; the right one, whose rectangle
            // holds (400, 100), must be marked.
            QCOMPARE(pieces.size(), 2);
            for (ZelXShape *piece : pieces)
                QCOMPARE(piece->isErasing(), piece->getSceneRect().contains(QPointF(400, 100)));
        }
        second.release();
        channel.deliverAll();
    }

    void unfinishedEraseHidesNothingForEver_data()
    {
        QTest::addColumn<QString>("event");
        for (const char *event : {"reconnect", "clear", "document opened"})
            QTest::newRow(event) << QString(event);
    }
    // Interrupts a rub after its start has reached b, in one of three ways, and ends it with
    // finish alone. Neither an erased area nor a shape marked as erasing may stay behind on b.
    void unfinishedEraseHidesNothingForEver()
    {
        QFETCH(QString, event);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw(line(100));
        Rubber rubber(a, QPointF(300, 100));
        channel.deliverAll();
        QVERIFY(!b.scene()->getErasedPath().isEmpty());
        if (event == "reconnect")
            channel.replay(b);
        else if (event == "clear")
            b.scene()->clearAllZelx(true);
        else
            a.scene()->addCommand(Board::createCommand(Board::TypeCleanStack, a.scene(), a.view(), true));
        channel.deliverAll();
        rubber.command->finish();
        a.scene()->addCommand(rubber.command.get());
        channel.deliverAll();
        QVERIFY(b.scene()->getErasedPath().isEmpty());
        for (const ZelXShape *shape : b.scene()->getAllShapes())
            QVERIFY(!shape->isErasing());
    }

    // Goes through the 50 widths from 20 to 69, so that a size changed on its way through the
    // record shows up. Integer division gives the height: width 21 makes 31.
    void otherBoardsErasersHaveTheSameSize()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        for (int width = 20; width < 70; ++width) {
            const std::unique_ptr<Board::CommandEraser> eraser(static_cast<Board::CommandEraser *>(
                Board::createCommand(Board::TypeEraser2, a.scene(), a.view(), true)));
            eraser->setEraserSize(QSize(width, width * 3 / 2));
            eraser->startErase(QPointF(640, 360));
            a.scene()->addCommand(eraser.get());
            channel.deliverAll();
            QCOMPARE(b.scene()->getErasedPath().boundingRect(), a.scene()->getErasedPath().boundingRect());
            eraser->finish();
            a.scene()->addCommand(eraser.get());
            channel.deliverAll();
        }
    }

    void lockedInkStays()
    {
        TestBoard board;
        board.draw(line(100))->setFlags(ZelXShape::FlagLockAll);
        Rubber rubber(board, QPointF(300, 100));
        rubber.release();
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
        QVERIFY(isInk(board, QPointF(300, 100)));
    }

    // The length of the nan value also tells the test how wide a field is: 8 bytes for the doubles
    // of the first version, 4 for the floats of the second.
    void unusableRecordsDoNothing_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QByteArray>("nan");
        QTest::newRow("first version") << int(Board::TypeEraser) << QByteArray::fromHex("7ff8000000000000");
        QTest::newRow("second version") << int(Board::TypeEraser2) << QByteArray::fromHex("7fc00000");
    }
    // Feeds one scene a series of damaged start records and expects no erased area from them. Four
    // numbers follow a 20-byte header, so a record has 20 + 4 x 8 = 52 bytes or 20 + 4 x 4 = 36.
    void unusableRecordsDoNothing()
    {
        QFETCH(int, type);
        QFETCH(QByteArray, nan);
        TestBoard board;
        board.draw(line(100));
        const QByteArray start = startRecord(type);
        QCOMPARE(start.size(), 20 + 4 * nan.size());
        // Spoils one number at a time, at bytes 20, 28, 36 and 44 or at 20, 24, 28 and 32. Since
        // replace works in place, each round needs a fresh copy.
        for (int field = 20; field < start.size(); field += nan.size()) {
            QByteArray broken = start;
            board.scene()->addCommand(QString(), broken.replace(field, nan.size(), nan), true);
            QVERIFY(board.scene()->getErasedPath().isEmpty());
            board.scene()->finishOperate(9);
        }
        // The union of areas this far away overflows.
        const QByteArray far = QByteArray::fromHex(nan.size() == 8 ? "7f0d2a1be4048f90" : "7e967699");
        board.scene()->addCommand(QString(), QByteArray(start).replace(20 + 2 * nan.size(), nan.size(), far), true);
        QVERIFY(board.scene()->getErasedPath().isEmpty());
        board.scene()->finishOperate(9);
        for (int length = 0; length < start.size(); ++length) {
            board.scene()->addCommand(QString(), start.left(length), true);
            QVERIFY(board.scene()->getErasedPath().isEmpty());
            board.scene()->finishOperate(9);
        }
        // The undamaged record does show an area on the same scene. So the empty paths above come
        // from the damage, and the refused records do not block a good one that follows.
        board.scene()->addCommand(QString(), start, true);
        QVERIFY(!board.scene()->getErasedPath().isEmpty());
    }
};

QTEST_MAIN(CommandEraserTest)
#include "tst_commanderaser.moc"
