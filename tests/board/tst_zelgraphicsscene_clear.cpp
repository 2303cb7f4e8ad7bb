/*
 * Checks that clearing a board is final for its own scene and for a second board on the same
 * channel, when a clear needs a question first, how a cut-off recording is read, and who counts as
 * owner of an opened document. TestChannel holds messages back until deliverAll, which lets a test
 * clear a board while older changes are still under way. The recording is made by a board's record
 * sink and read back by another board.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "boardtest.h"
#include "commands/newcommands/commandfactory.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <QDataStream>
#include <QtTest>

/** Clearing a board, and who owns what was opened on it. */
class SceneClearTest : public QObject
{
    Q_OBJECT

private slots:
    void nothingReturnsAfterAClear()
    {
        TestBoard a(1);
        TestBoard b(2);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        // This shape reaches the second board before the clear, so that board has something to
        // lose.
        ZelXShape *old = a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();

        // All of this is still on its way when the board is cleared.
        a.draw({{300, 100}, {400, 200}});
        Board::deleteItemsByCommand({old}, {old->clone()}, a.scene(), false);
        // This stroke is not released: the clear comes while the pen is down and must take the
        // unfinished item along.
        Board::CommandDraw *underThePen = a.press({500, 100});
        a.move(underThePen, {{600, 300}});
        a.scene()->deleteAllPermanently(true);
        QVERIFY(a.scene()->isSceneEmpty());
        // Now the earlier draw, delete and stroke arrive together with the clear. None of them may
        // bring an item back on either board.
        channel.deliverAll();
        QVERIFY(a.scene()->isSceneEmpty());
        QVERIFY(b.scene()->isSceneEmpty());

        // The clear must not block what comes after it: a new shape has to arrive on both boards.
        a.draw({{100, 100}, {200, 200}});
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
    }

    void aBoardByItselfClearsForGood()
    {
        TestBoard board;
        board.draw({{100, 100}, {200, 200}});
        board.scene()->deleteAllPermanently(true);
        // Anything still queued gets its chance to put the shape back before the check.
        QCoreApplication::processEvents();
        QVERIFY(board.scene()->isSceneEmpty());
    }

    void muchOrPreciousContentIsAskedFor()
    {
        TestBoard board;
        // Ten items, the last from y 90 to 95, need no question. One more at y 860 does, and
        // taking it out again withdraws the question although the item stays in the removed cache.
        for (int i = 0; i < 10; ++i)
            board.draw({{100.0, 10.0 * i}, {200.0, 10.0 * i + 5}});
        QVERIFY(!board.scene()->isShowClearPromt());
        ZelXShape *low = board.draw({{100, 860}, {200, 880}});
        QVERIFY(board.scene()->isShowClearPromt());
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
        // These fields take 8 + 8 + 8 + 1 + 4 + 1 = 30 bytes. With the three bytes of the name and
        // the four of the record count, the first record starts at byte 37.
        stream << quint64(1) << quint64(7) << quint64(3) << quint8(0) << quint32(1) << quint8(0);
        // The length of 3 includes the terminating zero of the string.
        stream.writeRawData("bb", 3);
        stream << quint32(records.size());
        for (const QByteArray &record : qAsConst(records))
            stream << quint16(30) << record;

        ZelPainter board(nullptr, 1280, 720, 3, ResizeFit, false, 2);
        board.setIsOnline(false);
        board.initName("lesson", BoardEditor, false);
        int previous = 0;
        // Each round reads a longer beginning of the lesson, so cuts fall inside the header and
        // inside records. The number of shapes may grow or stay but not drop. The scene is emptied
        // each time, or the rounds would add up.
        for (int length = 0; length <= lesson.size(); length += 7) {
            board.getScene()->deleteAllPermanently(false);
            board.getScene()->readWbsFileData(lesson.left(length));
            const int count = board.getScene()->getShapeCountZelx();
            QVERIFY(count >= previous);
            previous = count;
        }
        board.getScene()->deleteAllPermanently(false);
        // Steps of 7 need not hit the full length, so the whole lesson is read once more.
        board.getScene()->readWbsFileData(lesson);
        QCOMPARE(board.getScene()->getShapeCountZelx(), 2);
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
        // Adding 7 again does not undo the conflict with 43. Only the message below settles it.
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
        // Each of these three names 43 and would take the ownership away if it were accepted: one
        // has another version, one another state, and one is cut to 15 of its 4 + 4 + 8 = 16
        // bytes.
        scene->recvWbfOwner(message(19, 1, 43));
        scene->recvWbfOwner(message(30, 5, 43));
        scene->recvWbfOwner(message(30, 1, 43).left(15));
        QVERIFY(scene->isWbfOwner());
    }
};

QTEST_MAIN(SceneClearTest)
#include "tst_zelgraphicsscene_clear.moc"
