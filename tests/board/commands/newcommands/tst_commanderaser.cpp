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

    /** Whether ink lies at the point. */
    static bool isInk(const TestBoard &board, QPointF point)
    {
        return !itemsAtScenePoint(board.scene(), point).isEmpty();
    }

private slots:
    void piecesAreTheSameOnBothBoards()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.draw(line(100));
        a.draw(line(200), ShapeHighlighter);
        channel.deliverAll();
        const QStringList whole = a.content();

        Rubber rubber(a, QPointF(300, 50));
        rubber.move(QPointF(300, 250));
        channel.deliverAll();
        QVERIFY2(!b.scene()->getErasedPath().isEmpty(), "the erased area shows before the release");
        rubber.release();
        channel.deliverAll();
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

    void lockedInkStays()
    {
        TestBoard board;
        board.draw(line(100))->setFlags(ZelXShape::FlagLockAll);
        Rubber rubber(board, QPointF(300, 100));
        rubber.release();
        QCOMPARE(board.scene()->getShapeCountZelx(), 1);
        QVERIFY(isInk(board, QPointF(300, 100)));
    }

    void unusableRecordsDoNothing()
    {
        TestBoard a(1);
        TestBoard b(2);
        a.draw(line(100));
        QByteArray start;
        a.scene()->setRecordSink([&start](const QByteArray &record) { start = record; });
        Rubber rubber(a, QPointF(300, 100));
        const QByteArray nan = QByteArray::fromHex("7fc00000");
        for (int field = 20; field < 36; field += 4) {
            QByteArray broken = start;
            b.scene()->addCommand(QString(), broken.replace(field, 4, nan), true);
            QVERIFY(b.scene()->getErasedPath().isEmpty());
        }
        for (int length = 0; length < start.size(); ++length)
            b.scene()->addCommand(QString(), start.left(length), true);
        QVERIFY(b.scene()->getErasedPath().isEmpty());
    }
};

QTEST_MAIN(CommandEraserTest)
#include "tst_commanderaser.moc"
