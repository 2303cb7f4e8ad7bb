/*
 * Checks which boards count as owner of a lesson's document after it is opened, added to, cleared
 * or replaced. The first test replays short text steps on two boards, lets a third join late, and
 * lists who answers isWbfOwner(). The second goes through a real file and the question box
 * instead. The loopback channel is reset before the boards of a run are opened, and events are
 * processed after a step so that the other board can hear of it.
 */
#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelxpainter.h"

#include <QTemporaryDir>
#include <QtTest>

/** Who may save the document of a shared lesson. */
class TestDocumentOwners : public QObject
{
    Q_OBJECT

    static std::unique_ptr<ZelGraphicsView> open(quint64 userId, bool isXBoard)
    {
        // The engine is one for the whole process and keeps the id of the board opened last, so
        // the id is set right before its board is built.
        ZelEngine::CoreEngine::instance()->setUserId(userId);
        // Fits for 7, 8 and 9; ids from 256 on would wrap, 263 to 7 for example.
        const auto deviceCode = quint8(userId);
        std::unique_ptr<ZelGraphicsView> board;
        if (isXBoard)
            board = std::make_unique<ZelXPainter>(nullptr, 1280, 590, 50, ResizeFit, false, deviceCode);
        else
            board = std::make_unique<ZelPainter>(nullptr, 1280, 590, 50, ResizeFit, false, deviceCode);
        board->setIsOnline(true);
        board->initName(QStringLiteral("bb-%1").arg(userId), BoardClassroom, isXBoard);
        return board;
    }

private slots:
    void onlyWhoseDocumentItIsMaySave_data()
    {
        // A step is a one-digit user id and a verb. The owners are the ids expected to answer yes,
        // in ascending order.
        QTest::addColumn<QStringList>("steps");
        QTest::addColumn<QString>("owners");
        const auto rows = [](const char *name, const QStringList &steps, const QString &owners) {
            QTest::newRow(name) << steps << owners;
        };
        rows("nothing opened", {}, "7 8 9");
        rows("opened", {"7 opens"}, "7");
        rows("opened twice by one", {"7 opens", "7 opens"}, "7");
        // A document put together by two users belongs to neither, so nobody is listed.
        rows("added to", {"7 opens", "8 opens"}, "");
        rows("replaced", {"7 opens", "8 clears", "8 opens"}, "8");
        rows("added to, then cleared", {"7 opens", "8 opens", "7 clears"}, "7 8 9");
        rows("opened while one was away", {"7 leaves", "8 opens", "7 returns"}, "8");
        rows("cleared while its owner was away", {"7 opens", "7 leaves", "8 clears", "8 opens", "7 returns"}, "8");
        // What 8 did while away does not count after its return: the document of 7 stands, on both
        // boards.
        rows("another one opened alone", {"7 opens", "8 leaves", "8 clears", "8 opens", "8 returns"}, "7");
    }
    void onlyWhoseDocumentItIsMaySave()
    {
        QFETCH(QStringList, steps);
        for (const bool isXBoard : {false, true}) {
            ZelLoopback::reset();
            Model classroom;
            std::map<quint64, std::unique_ptr<ZelGraphicsView>> boards;
            for (quint64 user : {7, 8})
                boards[user] = open(user, isXBoard);
            for (const QString &step : qAsConst(steps)) {
                // Reads a single character, so user ids in the steps have to stay below 10.
                const quint64 user = step.left(1).toULongLong();
                ZelGraphicsView *board = boards[user].get();
                // "opens" just records the owner, no file is read. A verb other than opens, leaves
                // and returns clears the board.
                if (step.endsWith("opens"))
                    board->getScene()->addWbfOwner(0, user, "lesson.wbf");
                else if (step.endsWith("leaves") || step.endsWith("returns"))
                    board->setIsOnline(step.endsWith("returns"));
                else
                    board->deleteAllPermanently(true);
                // Delivers this step before the next one, so that the order in the table is the
                // order the boards see.
                QCoreApplication::processEvents();
            }
            // Who joins late learns it, too.
            boards[9] = open(9, isXBoard);
            QCoreApplication::processEvents();
            QStringList owners;
            // std::map runs in ascending order of its keys, which makes the joined text match "7 8
            // 9".
            for (const auto &[user, board] : boards) {
                if (board->isWbfOwner())
                    owners.append(QString::number(user));
            }
            QTEST(owners.join(' '), "owners");
        }
    }

    void whoReplacesADocumentOwnsTheNextOne_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::addColumn<int>("pages");
        QTest::addColumn<bool>("isReplaced");
        QTest::newRow("replaced") << false << 50 << true;
        QTest::newRow("added to") << false << 50 << false;
        QTest::newRow("replaced, X board") << true << 50 << true;
        QTest::newRow("added to, X board") << true << 50 << false;
        // Then all that is there is sent anew.
        QTest::newRow("added to a longer board") << false << 80 << false;
        QTest::newRow("added to a longer X board") << true << 80 << false;
    }
    void whoReplacesADocumentOwnsTheNextOne()
    {
        QFETCH(bool, isXBoard);
        QFETCH(int, pages);
        QFETCH(bool, isReplaced);
        ZelLoopback::reset();
        Model classroom;
        for (quint64 user : {7, 8})
            classroom.setUser(user, {"", User::Teacher, true, 0});
        TestBoard first(open(7, isXBoard)), second(open(8, isXBoard));
        first.draw({{100, 100}, {300, 200}});
        const QTemporaryDir folder;
        const QString file = folder.filePath("lesson.wbf");
        // Both boards open this same file later, so what differs between them is the answer given
        // in the box.
        QVERIFY(first.view()->save(file, 0u));
        const auto openFile = [&file](TestBoard &board, ZelMessageBox::StandardButton answer) {
            board.view()->setPainterEnable(true);
            // The answer is arranged beforehand, since the question comes up while openFile() is
            // still running.
            answerNextBox(answer);
            board.view()->openFile(file, true);
        };
        openFile(first, ZelMessageBox::Yes);
        QTRY_VERIFY(!second.view()->isWbfOwner());
        QVERIFY(first.view()->isWbfOwner());

        second.view()->changeTotalPageCount(1280, 590, pages);
        second.draw({{100, 300}, {300, 400}});
        // Yes replaces, and second becomes the owner. No adds to what is there, and then neither
        // board is, as in the "added to" row of the first table.
        openFile(second, isReplaced ? ZelMessageBox::Yes : ZelMessageBox::No);
        QTRY_VERIFY(!first.view()->isWbfOwner());
        QCOMPARE(second.view()->isWbfOwner(), isReplaced);
    }
};

QTEST_MAIN(TestDocumentOwners)
#include "tst_documentowners.moc"
