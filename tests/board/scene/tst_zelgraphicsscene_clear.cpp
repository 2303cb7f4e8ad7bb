/*
 * Tests what remains of a board's content when it is cleared, replaced or read back, and who
 * counts as its owner. The tests act on a board and then look at the scene's counts, signals and
 * records; a TestChannel joins two boards where they must agree, and a record sink catches what a
 * board sends out. Several results come through the event queue, so the place of processEvents
 * between an act and its check matters.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zeltrack.h"
#include "boardtest.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandheader.h"
#include "statistics/performancestatistics.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxrectangle.h"

#include <QDataStream>
#include <QtTest>

/** Clearing a board, and who owns what was opened on it. */
class SceneClearTest : public QObject
{
    Q_OBJECT

    struct Sticker : ZelXRectangle
    {
        explicit Sticker(const TestBoard &board)
            : ZelXRectangle(board.scene())
        {
            // Marks are counted by type, so a rectangle with another type is enough to raise the
            // count of good marks.
            m_type = ShapeGradeSticker;
            setItemId(board.view()->createNewItemId());
        }
    };

private slots:
    void nothingReturnsAfterAClear()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        ZelXShape *old = a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();

        // All of this is still on its way when the board is cleared.
        a.draw({{300, 100}, {400, 200}});
        Board::deleteItemsByCommand({old}, {old->clone()}, a.scene(), false);
        Board::CommandDraw *underThePen = a.press({500, 100});
        a.move(underThePen, {{600, 300}});
        a.scene()->deleteAllPermanently(true);
        QVERIFY(a.scene()->isSceneEmpty());
        // Brings the late messages in after the clear; if one of them were applied, a shape would
        // be back on a or b.
        channel.deliverAll();
        QVERIFY(a.scene()->isSceneEmpty());
        QVERIFY(b.scene()->isSceneEmpty());

        // A board that dropped every later message would pass the checks above, so a new stroke
        // must still get through, and be the single shape.
        a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
    }

    void aBoardByItselfClearsForGood_data()
    {
        QTest::addColumn<bool>("send");
        QTest::newRow("for the class") << true;
        QTest::newRow("here only") << false;
    }
    void aBoardByItselfClearsForGood()
    {
        QFETCH(bool, send);
        TestBoard board;
        board.draw({{100, 100}, {200, 200}});
        board.scene()->deleteAllPermanently(send);
        QCoreApplication::processEvents();
        QVERIFY(board.scene()->isSceneEmpty());
    }

    void marksAreCountedAndStayWhenWanted()
    {
        // Stands before the board so that it outlives the connections which write into it.
        QStringList told;
        TestBoard board;
        // Makes a slot that notes the signal's name and count, such as "good 2"; name is copied
        // into the inner function because tell has returned by the time a signal comes.
        const auto tell = [&told](const char *name) {
            return [&told, name](int count) { told += QString("%1 %2").arg(name).arg(count); };
        };
        connect(board.view(), &ZelGraphicsView::homeworkGradeChange, this, [&told] { told += "change"; });
        connect(board.view(), &ZelGraphicsView::homeworkGradeChangeGood, this, tell("good"));
        connect(board.view(), &ZelGraphicsView::homeworkGradeChangeBad, this, tell("bad"));
        connect(board.view(), &ZelGraphicsView::homeworkGradeChangeRight, this, tell("right"));
        connect(board.view(), &ZelGraphicsView::homeworkGradeChangeWrong, this, tell("wrong"));

        ZelXShape *first = new Sticker(board);
        board.scene()->userAddShape(first, true);
        board.scene()->userAddShape(new Sticker(board), true);
        board.draw({{100, 100}, {200, 200}});
        QCoreApplication::processEvents();
        // Both reports say 2 although the marks came one by one: they are sent from the event
        // queue and count at that moment. The plain stroke adds no report.
        QCOMPARE(told, QStringList({"change", "good 2", "change", "good 2"}));

        told.clear();
        // With false the marks survive and just the stroke goes, from three shapes to two, so
        // there is no change to tell. The pointer first stays valid for the removal below.
        board.scene()->clearAllZelx(false);
        QCOMPARE(board.scene()->getShapeCountZelx(), 2);
        QCOMPARE(board.scene()->getCountTaskGood(), 2);
        QCoreApplication::processEvents();
        QVERIFY(told.isEmpty());
        board.scene()->userRemoveShape(first, true);
        QCoreApplication::processEvents();
        QCOMPARE(told, QStringList({"change", "good 1"}));

        // The second round clears a board that is empty already and still expects the full set of
        // zeros.
        for (int i = 0; i < 2; ++i) {
            told.clear();
            board.scene()->clearAllZelx(true);
            QVERIFY(board.scene()->isSceneEmpty());
            QCoreApplication::processEvents();
            QCOMPARE(told, QStringList({"change", "good 0", "bad 0", "right 0", "wrong 0"}));
        }
    }

    void clearLeavesWhatLiesOverTheItems()
    {
        TestBoard board;
        // Put on the scene directly and not as a shape of the board, so a clear must leave it; the
        // count in shown includes it.
        const QGraphicsItem *guide = board.scene()->addRect(0, 0, 100, 100);
        const int shown = board.view()->getItemCount();
        board.draw({{100, 100}, {200, 200}}, ShapeRectangle)->addPromptSymbol();
        QVERIFY(board.view()->getItemCount() > shown + 1);

        // No count can be -1, so a signal that never came isn't mistaken for an empty board.
        int told = -1;
        board.scene()->setDataModifiedNotice(true);
        connect(board.scene(), &ZelGraphicsScene::dataModified, board.view(), [&told](int count) { told = count; });
        board.draw({{300, 100}, {400, 200}});
        QCOMPARE(told, 2);
        QCoreApplication::processEvents();
        board.scene()->clearAllZelx(true);
        QCOMPARE(board.view()->getItemCount(), shown);
        QCOMPARE(guide->scene(), board.scene());
        QCoreApplication::processEvents();
        QCOMPARE(told, 0);
    }

    void clearedInkLeavesTheUsageReports()
    {
        TestBoard board;
        board.draw({{100, 100}, {200, 200}});
        board.draw({{100, 100}, {200, 200}});
        board.scene()->clearAllZelx(true);
        board.draw({{100, 100}, {200, 200}});
        const int reportedAtOnce = 6001;
        board.scene()->getPerformanceStatistics()->trackItemCount(reportedAtOnce);
        // Three strokes were drawn but two of them cleared, so the report must say 1, whatever
        // number was passed in.
        QCOMPARE(ZelTrack::instance()->events().last().params.value("stroke_count").toInt(), 1);
    }

    void fullBoardIsReportedOnce()
    {
        TestBoard board;
        for (int i = 0; i < 500; ++i)
            board.scene()->userAddShape(ZelXShape::createShape(ShapeRectangle, board.scene()), true);
        ZelTrack::instance()->clear();
        // Strokes that a paste announces end before they are on the board.
        for (int i = 0; i < 3; ++i)
            board.scene()->getPerformanceStatistics()->trackItemCount(20);
        QCOMPARE(ZelTrack::instance()->events().size(), 1);
    }

    void backgroundRecords_data()
    {
        QTest::addColumn<quint64>("user");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<bool>("stays");
        // Four bytes with the high ones first: length(42) gives 0, 0, 0, 42.
        const auto length = [](char last) { return QByteArray(3, '\0') + last; };
        QTest::newRow("no body") << quint64(9) << "small" << QByteArray() << false;
        QTest::newRow("no picture") << quint64(9) << "small" << length(41) + QByteArray(41, '\0') << false;
        QTest::newRow("picture") << quint64(9) << "small" << length(42) + QByteArray(42, '\0') << true;
        // 41 bytes follow where 42 are announced, and the background stays; with 41 announced and
        // 41 present it goes. The announced length decides.
        QTest::newRow("cut picture") << quint64(9) << "small" << length(42) + QByteArray(41, '\0') << true;
        // Differs from the first row in the user alone, as the next row does in the name alone;
        // either is enough to keep the background.
        QTest::newRow("made here") << quint64(7) << "small" << QByteArray() << true;
        QTest::newRow("classroom blackboard") << quint64(9) << "bb" << QByteArray() << true;
    }
    void backgroundRecords()
    {
        QFETCH(quint64, user);
        QFETCH(QString, name);
        QFETCH(QByteArray, body);
        TestBoard other(1, user);
        const std::unique_ptr<Board::CommandHeader> command(
            Board::createCommand(Board::TypeSkinImage, other.scene(), other.view(), true));
        TestBoard board;
        auto *skin = new ZelXPixmap(board.scene());
        board.scene()->setSkinImage(skin, true);
        board.scene()->setSceneName(name);
        board.scene()->addCommand(name, command->serialize() + body, true);
        // Compares addresses and never looks into the old picture, which the scene may have
        // replaced by now.
        QTEST(board.scene()->getSkin() == skin, "stays");
    }

    void muchOrPreciousContentIsAskedFor()
    {
        TestBoard board;
        for (int i = 0; i < 10; ++i)
            board.draw({{100.0, 10.0 * i}, {200.0, 10.0 * i + 5}});
        QVERIFY(!board.scene()->isShowClearPromt());
        ZelXShape *low = board.draw({{100, 860}, {200, 880}});
        QVERIFY(board.scene()->isShowClearPromt());
        // The answer must follow the present content, so it falls back once the low stroke is
        // gone.
        board.scene()->userRemoveShape(low, true);
        QVERIFY(!board.scene()->isShowClearPromt());
        board.draw({{100, 100}, {200, 200}}, ShapeRectangle);
        QVERIFY(board.scene()->isShowClearPromt());
    }

    void aRecordedLessonPlaysAsFarAsItGoes()
    {
        QList<QByteArray> records;
        TestBoard teacher(1);
        teacher.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        teacher.draw({{100, 100}, {200, 200}});
        teacher.draw({{300, 100}, {400, 200}});

        QByteArray lesson;
        QDataStream stream(&lesson, QIODevice::WriteOnly);
        // The head starts with 30 bytes of numbers (8 + 8 + 8 + 1 + 4 + 1), high byte first as
        // QDataStream writes them.
        stream << quint64(1) << quint64(7) << quint64(3) << quint8(0) << quint32(1) << quint8(0);
        // Three bytes take the closing zero along, and writeRawData puts no length in front.
        stream.writeRawData("bb", 3);
        stream << quint32(records.size());
        // Unlike the raw bytes above, a QByteArray sent through the stream operator gets its
        // 32-bit length in front, here behind the 16-bit 30.
        for (const QByteArray &record : qAsConst(records))
            stream << quint16(30) << record;

        ZelPainter board(nullptr, 1280, 720, 3, ResizeFit, false, 2);
        board.setIsOnline(false);
        board.initName("lesson", BoardEditor, false);
        int previous = 0;
        // Reads each beginning of the lesson, from nothing to the whole, as if the file had been
        // cut there. A longer piece may not show fewer shapes, and the whole must show both
        // strokes.
        for (int length = 0; length <= lesson.size(); ++length) {
            // Otherwise shapes from the shorter pieces would still be counted.
            board.getScene()->deleteAllPermanently(false);
            board.getScene()->readWbsFileData(lesson.left(length));
            const int count = board.getScene()->getShapeCountZelx();
            QVERIFY(count >= previous);
            previous = count;
        }
        QCOMPARE(previous, 2);
    }

    void classIsToldWhichFileTheBoardShows()
    {
        QList<QByteArray> sent;
        TestBoard board;
        board.scene()->setRecordSink([&sent](const QByteArray &record) { sent += record; });
        board.scene()->addWbfOwner(3, 7, "lesson");
        QCOMPARE(sent.size(), 1);
        QCOMPARE(quint8(sent[0][0]), quint8(Board::TypeFileInfo));
        // Behind the first 20 bytes come a 1, the numbers 3 and 7 with eight bytes each, the
        // name's length 6 and the name. fromHex skips the blanks.
        QCOMPARE(sent[0].mid(20), QByteArray::fromHex("01 0000000000000003 0000000000000007 00000006") + "lesson");
        ZelPainterBase::MoleFileInfo info;
        board.view()->getFileInfo(info);
        QCOMPARE(info.name, QByteArray("lesson"));
    }

    void severalOwnersAreNone()
    {
        Model model;
        TestBoard board;
        ZelGraphicsScene *scene = board.scene();
        scene->setBoardType(BoardClassroom);
        scene->setIsOnline(true);
        scene->addWbfOwner(0, 7, "lesson");
        QVERIFY(scene->isWbfOwner());
        scene->addWbfOwner(0, 43, "lesson");
        QVERIFY(!scene->isWbfOwner());
        // Naming the first owner again doesn't settle the matter; that takes a message such as the
        // one below.
        scene->addWbfOwner(0, 7, "lesson");
        QVERIFY(!scene->isWbfOwner());

        const auto message = [](qint32 version, qint32 state, quint64 uid) {
            QByteArray bytes;
            QDataStream stream(&bytes, QIODevice::WriteOnly);
            stream << version << state << uid;
            return bytes;
        };
        scene->recvWbfOwner(message(30, 1, 7));
        QVERIFY(scene->isWbfOwner());
        // None of these may change the owner: the first has a lower version, the second another
        // state, and the third ends one byte short, with 15 of 16 (4 + 4 + 8).
        scene->recvWbfOwner(message(19, 1, 43));
        scene->recvWbfOwner(message(30, 5, 43));
        scene->recvWbfOwner(message(30, 1, 43).left(15));
        QVERIFY(scene->isWbfOwner());
    }
};

QTEST_MAIN(SceneClearTest)
#include "tst_zelgraphicsscene_clear.moc"
