/*
 * Checks that records of small boards become PNG files, recordings and uploads without a visible
 * board. A test draws on a board of its own, which collects the records it would send, and hands
 * these to the shared ZelPainterMngr. The files appear later, so the tests wait for them and
 * compare them with what the drawing board itself saves. The jobs outlast the calls that ask for
 * them, so each must keep its own records, page height, background and target folder, whatever is
 * asked for or changed meanwhile.
 */
#include "ZelBaseSupport/asyncoperatepainter.h"
#include "ZelBaseSupport/zelpaintermngr.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "boardtest.h"
#include "pngbytes.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QTemporaryDir>

/** Files of small boards that nobody sees. */
class TestZelPainterMngr : public QObject
{
    Q_OBJECT

    /** A small board that somebody else has drawn, and what it has sent. */
    struct SmallBoard : TestBoard
    {
        explicit SmallBoard(int pageHeight = 590)
        {
            scene()->setBoardType(BoardClassroom);
            // Keeps the records in the order in which they are made, for the painter to draw them
            // again from nothing else.
            scene()->setRecordSink([this](const QByteArray &record) { records.append(record); });
            view()->changeTotalPageCount(1280, pageHeight, 50);
        }
        QByteArrayList records;
    };

    // Goes through a PNG file as well, so both pictures in a comparison have been written and read
    // in the same way.
    static QImage fileOf(TestBoard &board, const QString &path)
    {
        board.view()->savePngFile(path, QColor(0x21, 0x21, 0x21), {});
        return QImage(path);
    }

private slots:
    void eachFileShowsItsOwnBoard()
    {
        Model classroom;
        const QTemporaryDir folder;
        const auto path = [&folder](const char *name) { return folder.filePath(name); };
        ZelPainterMngr *painter = ZelPainterMngr::getInstance();

        SmallBoard strokes, picture, high(900);
        strokes.draw({{100, 100}, {300, 200}});
        // Runs from y = 700 to 1800, which is from the second page to the fourth at 590 each, so
        // the file has to show more than the first page.
        strokes.draw({{100, 700}, {300, 1800}});
        QPixmap background(640, 295);
        background.fill(Qt::black); // other colours come back from the JPEG a little changed
        picture.scene()->skinInfoRequested({{"angle", 0}}, background, true, true);
        picture.draw({{500, 100}, {600, 300}});
        high.draw({{100, 100}, {1200, 850}});

        painter->savePngFromSmallBlackboard(path("a.png"), picture.records);
        painter->savePngFromSmallBlackboard(path("b.PNG"), strokes.records);
        // The height changes for c.png and back while earlier jobs may still wait. Each file must
        // get the height that was set when it was asked for: 900 for this one, 590 for the others.
        painter->changeTotalPageCount(1280, 900, 50);
        painter->savePngFromSmallBlackboard(path("c.png"), high.records);
        painter->changeTotalPageCount(1280, 590, 50);
        // Without a single readable record no file is made, neither picture nor recording. In
        // e.wbs, a bad record after good ones does no harm.
        painter->savePngFromSmallBlackboard(path("d.png"), {"no record", QByteArray()});
        painter->saveWbsFromSmallBlackboard(path("d.wbs"), {"no record"});
        painter->saveWbsFromSmallBlackboard(path("e.wbs"), strokes.records + QByteArrayList{"no record"});
        // Whoever waits for pictures may change groups meanwhile.
        QTRY_VERIFY(QFile::exists(path("a.png")));
        classroom.setUser(0, {"teacher", User::Teacher, true, 2});
        // The switch comes after a.png exists and while others may be unfinished. It must not stop
        // them or mix up their content.
        emit classroom.getCommandGroup()->groupSwitched();

        // This file was asked for last, so the others are expected to be there once it is. The
        // list below also shows that neither d.png nor d.wbs was made.
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(path("e.wbs")), 20000);
        const QTemporaryDir own;
        QCOMPARE(QImage(path("a.png")), fileOf(picture, own.filePath("a.png")));
        QCOMPARE(QImage(path("b.PNG")), fileOf(strokes, own.filePath("b.png")));
        QCOMPARE(QImage(path("c.png")), fileOf(high, own.filePath("c.png")));
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList({"a.png", "b.PNG", "c.png", "e.wbs"}));

        QFile recording(path("e.wbs"));
        QVERIFY(recording.open(QIODevice::ReadOnly));
        TestBoard viewer(5);
        // The recording is checked by playing it on a fresh board, which must end up with the same
        // content as the one that was drawn on.
        viewer.scene()->initBoardPlayer(viewer.view());
        viewer.view()->changeTotalPageCount(1280, 590, 50);
        viewer.scene()->readWbsFileData(recording.readAll());
        QCOMPARE(viewer.content(), strokes.content());
    }

    void pictureWaitsForTheBackground()
    {
        WebServer cloud;
        cloud.files = {{"/page.png", pngBytes({640, 295})}};
        // The server gets the requests but holds back its answers until it is released below.
        cloud.setHeld(true);
        SmallBoard board;
        board.scene()->skinInfoRequested({{"url", cloud.address() + "/page.png"}}, true, true);
        board.draw({{100, 100}, {300, 200}});
        const QTemporaryDir folder;
        const QString path = folder.filePath("a.png");
        ZelPainterMngr::getInstance()->savePngFromSmallBlackboard(path, board.records);
        QTRY_COMPARE(cloud.requests().size(), 2); // this board's own is one of them
        // Gives a file that is saved too early the time to show up.
        QTest::qWait(700);
        QVERIFY(!QFile::exists(path));
        cloud.setHeld(false);
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(path), 20000);
        // Without this, two pictures that both lack the background would be equal and pass.
        QVERIFY(!board.scene()->getSkinImage().isNull());
        const QTemporaryDir own;
        QCOMPARE(QImage(path), fileOf(board, own.filePath("a.png")));
    }

    void silentAddressTakesNoBackgroundFromOthers()
    {
        // Sets short waits for this test and keeps the old ones. These are static, so they are put
        // back at the end.
        const auto longest = std::exchange(AsyncOperatePainter::longestWaitMsec, 5000);
        const auto least = std::exchange(AsyncOperatePainter::leastWaitMsec, 5000);
        // Takes connections but never answers, so a wait for it ends by the time limit alone.
        QTcpServer silent;
        QVERIFY(silent.listen(QHostAddress::LocalHost));
        int questions = 0;
        connect(&silent, &QTcpServer::newConnection, this, [&questions] { ++questions; });
        WebServer cloud;
        cloud.files = {{"/page.png", pngBytes({640, 295})}};
        cloud.setHeld(true);
        SmallBoard lost, slow;
        const QString nowhere = QString("http://127.0.0.1:%1/page.png").arg(silent.serverPort());
        lost.scene()->skinInfoRequested({{"url", nowhere}}, true, true);
        slow.scene()->skinInfoRequested({{"url", cloud.address() + "/page.png"}}, true, true);
        for (SmallBoard *board : {&lost, &slow})
            board->draw({{100, 100}, {300, 200}});
        const QTemporaryDir folder;
        const auto path = [&folder](const char *name) { return folder.filePath(name); };
        ZelPainterMngr *painter = ZelPainterMngr::getInstance();
        painter->savePngFromSmallBlackboard(path("a.png"), lost.records);
        painter->savePngFromSmallBlackboard(path("b.png"), lost.records);
        // Asked for after two jobs with the silent address. The time lost on them must not use up
        // this job's own wait.
        painter->savePngFromSmallBlackboard(path("c.png"), slow.records);
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(path("a.png")), 20000);
        QElapsedTimer second;
        second.start();
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(path("b.png")), 20000);
        QVERIFY(second.elapsed() < 4500); // nobody waits for that address again
        QCOMPARE(questions, 2);           // one is of the board above
        // Three seconds are less than the wait of five, so the third job must still be waiting for
        // its background.
        QTest::qWait(3000);
        QVERIFY(!QFile::exists(path("c.png")));
        cloud.setHeld(false);
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(path("c.png")), 20000);
        QTRY_VERIFY(!slow.scene()->getSkinImage().isNull());
        const QTemporaryDir own;
        QCOMPARE(QImage(path("c.png")), fileOf(slow, own.filePath("c.png")));
        AsyncOperatePainter::longestWaitMsec = longest;
        AsyncOperatePainter::leastWaitMsec = least;
    }

    void filesGoToTheFolderThatWasAskedFor()
    {
        WebServer cloud;
        // Both addresses lead to the local server, so the uploads can be watched there.
        ZelEngine::CoreEngine::instance()->setWebApiBase(cloud.address());
        ZelEngine::CoreEngine::instance()->setWebServerBase(cloud.address());
        QStringList told;
        cloud.onRequest = [&told](const WebServer::Request &request, WebServer::Reply &reply) {
            if (!request.path.startsWith("/cloudspace"))
                return;
            // The name contains an "&", which has to be encoded in the query. Sent as it is, it
            // would end the value after "first ".
            const QUrlQuery query(QUrl(request.path));
            told.append(query.queryItemValue("folderId") + ' ' + query.queryItemValue("fileName", QUrl::FullyDecoded));
            reply = {200, "{}", ""};
        };
        SmallBoard board;
        board.draw({{100, 100}, {300, 200}});
        const QTemporaryDir folder;
        ZelPainterMngr *painter = ZelPainterMngr::getInstance();
        // The second upload is asked for at once, while the first may still be running, and each
        // has to arrive with its own folder number and name.
        painter->uploadSmallBlackboardToCloud(17, folder.filePath("first & best.png"), board.records);
        painter->uploadSmallBlackboardToCloud(18, folder.filePath("second.png"), board.records);
        QTRY_COMPARE_WITH_TIMEOUT(told, QStringList({"17 first & best.png", "18 second.png"}), 20000);
    }
};

QTEST_MAIN(TestZelPainterMngr)
#include "tst_zelpaintermngr.moc"
