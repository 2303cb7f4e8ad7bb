/*
 * Checks command records byte by byte: what a command writes, and what a board makes of bytes from
 * elsewhere. Records are either put together by hand and given to parseCommand, or made by drawing
 * on a board and then read from the channel, where they wait in the order of sending. The first 20
 * bytes are the header, and the command's own fields follow it. The action counter belongs to no
 * board, so records read in one test can change the ids made in later ones.
 */
#include "ZelPainterBase/paintparam.h"
#include "boardtest.h"
#include "commands/newcommands/actioncounter.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "commands/newcommands/commandseek.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <memory>

using Board::CommandDraw;

/** The bytes that boards of other versions read, and what a pen's input becomes in them. */
class CommandRecordsTest : public QObject
{
    Q_OBJECT

private slots:
    void headerNamesItsCommand()
    {
        TestBoard board;
        // Byte 1 is the version, 0x28 = 40, and bytes 2 to 9 are the uid. Bytes 10 to 17 form the
        // action id: group 5, device 9 and a 48-bit counter of 0xffff, which is why the next new
        // id below is 0x10000. Byte 18 is the phase. The body is the redo flag and two 8-byte
        // numbers, 7 and 9, which make the key "79".
        const QByteArray record = QByteArray::fromHex("51280000000000000001050900000000ffff0200"
                                                      "01"
                                                      "00000000000000070000000000000009");
        const std::unique_ptr<Board::CommandHeader> command(
            Board::parseCommand(record, true, board.scene(), board.view()));
        const auto seek = dynamic_cast<Board::CommandSeek *>(command.get());
        QVERIFY(seek);
        QCOMPARE(int(seek->getGroupId()), 5);
        QCOMPARE(int(seek->getDeviceCode()), 9);
        QCOMPARE(int(seek->getPhase()), 2);
        QVERIFY(seek->isRedo());
        QCOMPARE(seek->targetKey(), QString("79"));
        QCOMPARE(seek->serialize(), record);
        // What is made now comes after everything seen.
        QCOMPARE(Board::newActionId(0, 0), quint64(0x10000));

        // With version 41 the header is still read, so the uid stays 1, but the body is left alone
        // and the target keeps its empty key "00".
        QByteArray newer = record;
        newer[1] = 41;
        const std::unique_ptr<Board::CommandHeader> unread(
            Board::parseCommand(newer, true, board.scene(), board.view()));
        QCOMPARE(unread->getUid(), quint64(1));
        QCOMPARE(dynamic_cast<Board::CommandSeek *>(unread.get())->targetKey(), QString("00"));
        QVERIFY(!Board::parseCommand(QByteArray(28, char(200)), true, board.scene(), board.view()));
    }

    // Press, move and release each give one record, and so does the move without points, so four
    // records wait at the end.
    void strokeIsSentStepByStep()
    {
        TestBoard board;
        TestChannel channel;
        channel.join(board);
        CommandDraw *stroke = board.press({640, 180});
        board.move(stroke, {{650, 180}, {660, 180}, {670, 180}});
        // The pointer has left the page.
        board.move(stroke, {});
        board.release(stroke);

        const QList<QByteArray> records = channel.waiting();
        QCOMPARE(records.size(), 4);
        QCOMPARE(records[0].size(), 95);
        // Half a page to the right, and a quarter down on the first of three pages.
        QCOMPARE(records[0].mid(42, 8).toHex(), QByteArray("3fe0000000000000"));
        // A quarter of one page out of three is 1/12, about 0.083. So y is a share of the height
        // of all pages together, while x is a share of a single page's width, here 0.5.
        QCOMPARE(records[0].mid(50, 8).toHex(), QByteArray("3fb5555555555555"));
        // One byte and a 4-byte count stand between the header and the points, and a point is two
        // doubles: 20 + 1 + 4 + 48 = 73 bytes. The empty move below keeps the byte and the count,
        // both zero.
        QCOMPARE(records[1].size(), 20 + 1 + 4 + 3 * 16);
        QCOMPARE(records[2].mid(20).toHex(), QByteArray("0000000000"));
        QCOMPARE(records[3].size(), 20);
    }

    void itemsWriteTheirOwnFields_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QByteArray>("fields");
        // The width 4 comes first as a 32-bit number, then the colour as alpha, blue, green, red,
        // so QColor(0x11, 0x22, 0x33) becomes ff332211. The stylus writes its pressure, the double
        // 1.0, ahead of the pen; the other types add their extra fields behind it.
        const QByteArray pen = "00000004ff33221102090c";
        const QByteArray noFill = "00000000";
        const QByteArray pressure = "3ff0000000000000";
        QTest::newRow("pen") << int(ShapeStroke) << pen;
        QTest::newRow("highlighter") << int(ShapeHighlighter) << pen;
        QTest::newRow("line") << int(ShapeLine) << pen;
        QTest::newRow("rectangle") << int(ShapeRectangle) << pen + noFill;
        QTest::newRow("circle") << int(ShapeCircle) << pen + noFill + "00";
        QTest::newRow("ellipse") << int(ShapeEllipse) << pen + noFill + "00";
        QTest::newRow("stylus") << int(ShapePressureStroke) << pressure + pen;
    }
    /** While an item is drawn and when it is announced later, behind the fields that all have in common. */
    void itemsWriteTheirOwnFields()
    {
        QFETCH(int, type);
        QFETCH(QByteArray, fields);
        TestBoard board;
        TestChannel channel;
        channel.join(board);
        board.scene()->getPaintParam()->setLineWidth(4);
        board.scene()->getPaintParam()->setLineColor(QColor(0x11, 0x22, 0x33));
        board.scene()->getPaintParam()->setLineStyle(LineDashed);
        ZelXShape *item = board.draw({{100, 100}, {200, 150}}, type);
        const QByteArray drawn = channel.waiting().first();
        QCOMPARE(drawn.mid(86).toHex(), fields);

        // Drawing has already left records in the channel, so the first one that sendShape adds is
        // found at the old size.
        const int before = channel.waiting().size();
        item->sendShape(true);
        const QByteArray announced = channel.waiting().at(before);
        QCOMPARE(announced.mid(86).toHex(), fields);
        // A line is announced from its other end.
        if (type != ShapeLine)
            QCOMPARE(announced.mid(42, 16).toHex(), drawn.mid(42, 16).toHex());
    }

    void listsEndAtTheFirstEntryThatIsCut_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QByteArray>("count");
        QTest::addColumn<QByteArray>("most");
        // Behind the item's id.
        QTest::addColumn<QByteArray>("rest");
        const QByteArray three16 = QByteArray::fromHex("0003");
        const QByteArray three32 = QByteArray::fromHex("00000003");
        const QByteArray most16 = QByteArray::fromHex("ffff");
        const QByteArray most32 = QByteArray::fromHex("7fffffff");
        const QByteArray flags = QByteArray::fromHex("00000003");
        const QByteArray id(16, '\1');
        QTest::newRow("delete, first version") << int(Board::TypeDelete) << three32 << most32 << QByteArray();
        QTest::newRow("delete") << int(Board::TypeDelete2) << three16 << most16 << QByteArray();
        QTest::newRow("lock") << int(Board::TypeLockOrUnlock) << three32 << most32 << flags;
        QTest::newRow("package, first version") << int(Board::TypePackage) << three32 << most32 << QByteArray();
        QTest::newRow("package") << int(Board::TypePackage2) << QByteArray(2, '\0') + three16
                                 << QByteArray(2, '\0') + most16 << QByteArray();
        QTest::newRow("replace") << int(Board::TypeReplaceItem) << three16 << most16 << id;
    }
    // Cuts a list at each possible length, then lets its count promise far more than is there. In
    // both cases the entries that arrived whole are kept and reading stops where the bytes run
    // out.
    void listsEndAtTheFirstEntryThatIsCut()
    {
        QFETCH(int, type);
        QFETCH(QByteArray, count);
        QFETCH(QByteArray, most);
        QFETCH(QByteArray, rest);
        TestBoard board;
        const std::unique_ptr<Board::CommandHeader> maker(
            Board::createCommand(type, board.scene(), board.view(), true));
        const QByteArray header = maker->serialize().left(20);
        QByteArray entries;
        for (int i = 0; i < 3; ++i) {
            QDataStream stream(&entries, QIODevice::Append);
            stream << board.draw({{100, 100.0 * i}, {200, 100.0 * i}})->getItemId();
            entries += rest;
        }
        // Counts the entries a parsed command has kept. The replace command is measured by its own
        // output: 20 bytes of header, 2 of count and 32 for each pair of ids. The -1 matches no
        // expected number, so a record that gives no fitting command fails the test.
        const auto entriesRead = [&](const QByteArray &record) {
            const std::unique_ptr<Board::CommandHeader> command(
                Board::parseCommand(record, true, board.scene(), board.view()));
            if (dynamic_cast<Board::CommandReplaceItem *>(command.get()))
                return (command->serialize().size() - 22) / 32;
            const auto edit = dynamic_cast<Board::CommandRedoUndo *>(command.get());
            return edit ? edit->getItems().size() + command->getMemberKeys().size() : -1;
        };

        const QByteArray record = header + count + entries;
        const int entrySize = 16 + rest.size();
        // An entry counts once its last byte is there. For lock, with a 4-byte count and entries
        // of 16 + 4 bytes, 63 bytes give (63 - 24) / 20 = 1. The qMax covers cuts inside the
        // count.
        for (int length = header.size(); length <= record.size(); ++length)
            QCOMPARE(entriesRead(record.left(length)), qMax(0, length - 20 - count.size()) / entrySize);
        QCOMPARE(entriesRead(header + most + entries), 3);
        QByteArray newer = record;
        newer[1] = 41;
        QCOMPARE(entriesRead(newer), type == Board::TypeReplaceItem ? 3 : 0);

        const std::unique_ptr<Board::CommandHeader> whole(
            Board::parseCommand(record, true, board.scene(), board.view()));
        // A package writes the commands that it has found.
        if (whole->getMemberKeys().isEmpty())
            QCOMPARE(whole->serialize(), record);
    }

    void dragIsStraightened_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QPointF>("to");
        QTest::addColumn<QPointF>("recorded");
        // The drag starts at (100, 100). A circle takes the longer side, here 30 of 30 and 12, and
        // keeps the direction of each axis. Rectangles and ellipses snap to the shorter side when
        // nearly square: 52 by 50 becomes 50 by 50, but 54 by 50 stays.
        QTest::newRow("circle to the right") << int(ShapeCircle) << QPointF(130, 112) << QPointF(130, 130);
        QTest::newRow("circle to the left") << int(ShapeCircle) << QPointF(90, 120) << QPointF(80, 120);
        QTest::newRow("nearly a square") << int(ShapeRectangle) << QPointF(152, 150) << QPointF(150, 150);
        QTest::newRow("no square") << int(ShapeRectangle) << QPointF(154, 150) << QPointF(154, 150);
        QTest::newRow("square to the upper left") << int(ShapeEllipse) << QPointF(48, 50) << QPointF(50, 50);
        QTest::newRow("line without length") << int(ShapeLine) << QPointF(100, 100) << QPointF(100.1, 100);
    }
    void dragIsStraightened()
    {
        QFETCH(int, type);
        QFETCH(QPointF, to);
        QFETCH(QPointF, recorded);
        TestBoard board;
        TestChannel channel;
        channel.join(board);
        CommandDraw *shape = board.press({100, 100}, type);
        shape->appendPoint(to);
        shape->updateItem(false, true);
        board.scene()->addCommandDraw(shape, true);

        // Skips the header, the single byte and the count, 20 + 1 + 4 = 25, to reach the first
        // point. Its coordinates are shares of the page, so they are turned back into scene
        // positions before comparing.
        QDataStream body(channel.waiting().last().mid(25));
        double x = 0;
        double y = 0;
        body >> x >> y;
        QCOMPARE(board.scene()->recoveryX(x), recorded.x());
        QCOMPARE(board.scene()->recoveryY(y), recorded.y());
    }

    void boardsAgreeOnThePen_data()
    {
        QTest::addColumn<int>("sent");
        QTest::addColumn<int>("drawn");
        QTest::newRow("none") << 0 << 1;
        QTest::newRow("widest") << 50 << 50;
        QTest::newRow("too wide") << 51 << 50;
    }
    // A width set on the board is brought into the range 1 to 50 before it is sent, so 51 goes out
    // as 50. A width of 51 that arrives in a record is treated differently: it becomes 1.
    void boardsAgreeOnThePen()
    {
        QFETCH(int, sent);
        QFETCH(int, drawn);
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        a.scene()->getPaintParam()->setLineWidth(sent);
        a.press({100, 100});
        QCOMPARE(a.scene()->getAllShapes().first()->getPenWidth(), drawn);
        QByteArray record = channel.waiting().first();
        b.scene()->addCommand(QString(), record, true);
        QCOMPARE(b.scene()->getAllShapes().first()->getPenWidth(), drawn);

        // Other programs may send what they like.
        const int place = 86;
        QCOMPARE(qFromBigEndian<qint32>(record.constData() + place), drawn);
        qToBigEndian<qint32>(51, record.data() + place);
        // A new board is needed here, because b already holds the item with this id from the
        // unchanged record.
        TestBoard c(3);
        c.scene()->addCommand(QString(), record, true);
        QCOMPARE(c.scene()->getAllShapes().first()->getPenWidth(), 1);
    }
};

QTEST_MAIN(CommandRecordsTest)
#include "tst_commandrecords.moc"
