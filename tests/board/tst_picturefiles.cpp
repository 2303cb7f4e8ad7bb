/*
 * Feeds pictures to boards from lists of local files and from addresses, then checks what reaches
 * the scene, which message boxes open and how often a server is asked. The files are written into
 * a temporary folder, and the addresses belong to servers inside the test process. Insertion goes
 * on after the call has returned, so results are polled while the event loop runs. Several cases
 * hold the server's replies, change something on the board and then let the replies go, which
 * fixes the order of events. Checks that concern two kinds of boards run through onBothKinds.
 */
#include "ZelBaseSupport/imagedownloader.h"
#include "ZelBaseSupport/zelfiledownloader.h"
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "imagehandler.h"
#include "pngbytes.h"
#include "securewebserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtext.h"
#include "zelxpainter.h"

#include <QApplication>
#include <QBuffer>
#include <QMessageBox>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTimer>

/** Pictures from lists of files and from addresses. */
class PictureFilesTest : public QObject
{
    Q_OBJECT

    QString file(const QString &name, const QByteArray &content)
    {
        // WriteOnly truncates, so a second call with the same name replaces the content. The
        // destructor of out flushes and closes the file, which is why callers can read it as soon
        // as they have the name.
        QFile out(m_folder.filePath(name));
        out.open(QIODevice::WriteOnly);
        out.write(content);
        return out.fileName();
    }

    // Keeps the order of getAllShapes and skips shapes that are no pictures. A picture whose
    // pixmap is null still counts, with the size 0 by 0.
    static QList<QSize> sizes(const ZelGraphicsScene *scene)
    {
        QList<QSize> found;
        for (ZelXShape *shape : scene->getAllShapes()) {
            if (auto *picture = dynamic_cast<ZelXPixmap *>(shape))
                found.append(picture->pixmap().size());
        }
        return found;
    }

    // Lives as long as the test object, so files of one case are still there in the next; cases
    // that need different content must use different names.
    QTemporaryDir m_folder;

private slots:
    // Both lists are opened before the event loop runs again. The result must be 60x40, 50x30,
    // 40x20, so the second list may not overtake the first, even though the first is stopped by a
    // message about broken.png.
    void listsComeOneByOne()
    {
        const QStringList first{file("a.png", pngBytes({60, 40})), file("broken.png", "no picture"),
                                file("b.png", pngBytes({50, 30}))};
        const QStringList second{file("c.png", pngBytes({40, 20}))};
        const ShownBoard board;
        QSignalSpy finished(board.get(), &ZelPainter::cutPictureFinished);
        QStringList messages;
        QTimer closer;
        // Timers still fire while a modal box is open. Looking every 5 ms finds the box, notes its
        // text and closes it, so that the list can go on.
        connect(&closer, &QTimer::timeout, this, [&messages] {
            if (auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                messages.append(box->text());
                box->close();
            }
        });
        closer.start(5);
        board->onOpenImageFiles(first);
        board->onOpenImageFiles(second);
        // Both calls have returned and nothing is inserted yet: the work is left to the event
        // loop.
        QCOMPARE(board->getScene()->getAllShapes().size(), 0);
        // One signal for each list, not for each file: four files give two signals.
        QTRY_COMPARE(finished.size(), 2);
        QCOMPARE(messages, QStringList("broken.png"));
        QCOMPARE(sizes(board->getScene()), QList<QSize>({{60, 40}, {50, 30}, {40, 20}}));
        // The second picture of the first list is shifted to 40, while the first picture of the
        // next list is back at 0. The shift begins anew with a list.
        QCOMPARE(board->getScene()->getAllShapes().at(1)->getX(), 40.0);
        QCOMPARE(board->getScene()->getAllShapes().at(2)->getX(), 0.0);
        QCOMPARE(board->getRecentPath(), m_folder.path() + '/');
        // The last list held a single picture, so one undo goes from three pictures to two.
        board->slotUndo();
        QCOMPARE(sizes(board->getScene()).size(), 2);
    }

    void slowFilesHoldNobodyUp()
    {
        // 7.5 million pixels of one value: much to decode, little to store.
        QImage large(3000, 2500, QImage::Format_Mono);
        large.fill(0);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        large.save(&buffer, "PNG");
        const QString path = file("large.png", bytes);
        onBothKinds([&path](ZelGraphicsView *board) {
            // The result says that the file is accepted, not that the picture is there. The counts
            // show the difference: 0 right after the call, 1 once the event loop has run.
            QCOMPARE(board->insertPictureFile(path, false), int(ImageHandler::Inserted));
            QCOMPARE(sizes(board->getScene()).size(), 0);
            QTRY_COMPARE(sizes(board->getScene()).size(), 1);
        });
    }

    // The board goes away while the message about broken.png is open and a.png is still waiting in
    // the list. There is nothing to compare at the end; the case passes if whatever resumes behind
    // the box gets along without the board.
    void boardMayCloseUnderAMessage()
    {
        auto board = std::make_unique<ShownBoard>();
        (*board)->onOpenImageFiles({file("broken.png", "no picture"), file("a.png", pngBytes({60, 40}))});
        QTimer closer;
        connect(&closer, &QTimer::timeout, this, [&board] {
            if (QWidget *box = QApplication::activeModalWidget()) {
                board.reset();
                box->close();
            }
        });
        closer.start(5);
        QTRY_VERIFY(!board);
        // Leaves time for queued events that still refer to the board to run inside this case.
        QTest::qWait(20);
    }

    // The column failures says how many requests get a 503 before the file is delivered. Nine is
    // more than the four tries and so amounts to always. In the last two rows the server answers
    // properly, but with content that must be refused.
    void addressesAreTriedFourTimes_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<int>("failures");
        QTest::addColumn<bool>("isInserted");
        QTest::addColumn<bool>("isReported");
        QTest::newRow("good") << "/a.png" << 0 << true << false;
        QTest::newRow("fails once") << "/a.png" << 1 << true << false;
        QTest::newRow("fails always") << "/a.png" << 9 << false << true;
        QTest::newRow("no picture") << "/page" << 0 << false << true;
        QTest::newRow("SVG with a local file") << "/trap.svg" << 0 << false << true;
    }
    void addressesAreTriedFourTimes()
    {
        QFETCH(QString, path);
        QFETCH(int, failures);
        QFETCH(bool, isInserted);
        QFETCH(bool, isReported);
        // One request more than there are failures, up to four: 0 gives 1, 1 gives 2, and 9 gives
        // min(9, 3) + 1 = 4. It is computed here because onRequest counts failures down later. The
        // page and the SVG expect 1, so refused content is not asked for again.
        const int tries = std::min(failures, 3) + 1;
        WebServer server;
        const QString local = file("secret.png", pngBytes({30, 30}));
        server.files = {
            {"/a.png", pngBytes({60, 40})},
            {"/page", "<html></html>"},
            {"/trap.svg", QString("<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
                                  "width='30' height='30'><image xlink:href='%1' width='30' height='30'/></svg>")
                              .arg(local)
                              .toUtf8()}};
        server.onRequest = [&failures](const WebServer::Request &, WebServer::Reply &reply) {
            if (failures-- > 0)
                reply.status = 503;
        };
        const ShownBoard board;
        QSignalSpy finished(board.get(), &ZelPainter::cutPictureFinished);
        int boxes = 0;
        if (isReported) {
            whenBoxOpens([&boxes](ZelMessageBox *box) {
                ++boxes;
                box->close();
            });
        }
        // The download has just begun, so there is no picture to return. The signal comes once in
        // each row, also in those that end with a message.
        QVERIFY(!board->imageRequested(server.address() + path));
        QTRY_COMPARE(finished.size(), 1);
        QCOMPARE(sizes(board->getScene()).size(), int(isInserted));
        QCOMPARE(boxes, int(isReported));
        QCOMPARE(server.requests().size(), tries);
    }

    /** What the other cases need, on one of the two kinds of boards. */
    static void onBothKinds(const std::function<void(ZelGraphicsView *)> &check)
    {
        // The temporary board lives until the end of this statement, so it is gone before the
        // second one is made. A failed QCOMPARE returns from the callback alone, hence the
        // question below before the second board is tried.
        check(ShownBoard().get());
        if (!QTest::currentTestFailed())
            check(ShownXBoard().get());
    }

    void hopelessAddressesEndWithAMessage_data()
    {
        QTest::addColumn<bool>("drips");
        QTest::newRow("fails late") << false;
        QTest::newRow("drips for ever") << true;
    }
    void hopelessAddressesEndWithAMessage()
    {
        QFETCH(bool, drips);
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        int requests = 0;
        QTimer drip;
        connect(&server, &QTcpServer::newConnection, this, [&] {
            QTcpSocket *socket = server.nextPendingConnection();
            ++requests;
            // The 504 comes after 300 ms, later than the 200 ms that longestFailure is set to
            // below. A failure that slow must not be followed by another try.
            if (!drips) {
                // The network itself would try a broken connection again.
                QTimer::singleShot(300, socket, [socket] {
                    socket->write("HTTP/1.1 504 Late\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
                    socket->disconnectFromHost();
                });
                return;
            }
            // At one byte every 10 ms, 100000 bytes would take about 1000 seconds. Data keeps
            // coming, so the limit for the whole download has to end it, not one for silence.
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: 100000\r\n\r\n");
            connect(&drip, &QTimer::timeout, socket, [socket] { socket->write("x"); });
        });
        drip.start(10);
        // The limits are static and hold for every downloader in the process, so the old values
        // are kept for the end. With 60000 ms for the download, the first row can end in time only
        // through the failure; with 400 ms, the second ends through the limit.
        const auto failure = std::exchange(ImageDownloader::longestFailure, std::chrono::milliseconds(200));
        const auto wait =
            std::exchange(ImageDownloader::longestDownload, std::chrono::milliseconds(drips ? 400 : 60000));
        onBothKinds([&](ZelGraphicsView *board) {
            requests = 0;
            int boxes = 0;
            whenBoxOpens([&boxes](ZelMessageBox *box) {
                ++boxes;
                box->close();
            });
            board->imageRequested(QString("http://127.0.0.1:%1/a.png").arg(server.serverPort()));
            QTRY_COMPARE(boxes, 1);
            QCOMPARE(requests, 1);
        });
        // Reached after a failed check as well, since the macros in the callback leave only the
        // callback.
        ImageDownloader::longestFailure = failure;
        ImageDownloader::longestDownload = wait;
    }

    void allAddressesArrive()
    {
        WebServer server;
        QList<QSize> expected;
        // The widths 50 to 57 tell the pictures apart, whatever order they arrive in.
        for (int i = 0; i < 8; ++i) {
            expected.append({50 + i, 30});
            server.files.insert(QString("/%1.png").arg(i), pngBytes(expected.last()));
        }
        onBothKinds([&](ZelGraphicsView *board) {
            // With the replies held, all ten requests are under way together before the first one
            // is answered.
            server.setHeld(true);
            for (int i = 0; i < expected.size(); ++i)
                board->imageRequested(QString("%1/%2.png").arg(server.address()).arg(i));
            // Two of them have no picture. One box tells it.
            int boxes = 0;
            whenBoxOpens([&](ZelMessageBox *box) {
                ++boxes;
                // Each of them is asked for four times.
                const int requests = expected.size() + 8;
                // Eight good addresses are asked once and two missing ones four times: 8 + 2 * 4 =
                // 16. The remainder accepts 32 too, when the requests of the first board are still
                // in the server's list.
                const auto hasAll = [&] {
                    return sizes(board->getScene()).size() == expected.size() &&
                           server.requests().size() % requests == 0;
                };
                (void)QTest::qWaitFor(hasAll, 20000);
                // Keeps the box open a little longer, so that a second one for the other missing
                // address would have time to be counted.
                QTest::qWait(300);
                box->close();
            });
            board->imageRequested(server.address() + "/none.png");
            board->imageRequested(server.address() + "/none.png");
            QTest::qWait(50);
            server.setHeld(false);
            QTRY_COMPARE(boxes, 1);
            QList<QSize> found = sizes(board->getScene());
            std::sort(found.begin(), found.end(), [](QSize a, QSize b) { return a.width() < b.width(); });
            QCOMPARE(found, expected);
            QTRY_VERIFY(board->getFileDownloader()->children().isEmpty());
        });
    }

    // The picture arrives between two pieces of typing. The text opened by the click must stay the
    // one being edited, so that both pieces end up in it.
    void picturesInterruptNobodyWhoWrites()
    {
        WebServer server;
        server.files = {{"/a.png", pngBytes({60, 40})}};
        onBothKinds([&](ZelGraphicsView *board) {
            server.setHeld(true);
            board->imageRequested(server.address() + "/a.png");
            const BoardToolText tool(24, Qt::white);
            board->setBoardToolNew(&tool);
            // The click goes to the native window and takes Qt's usual way from there to the
            // viewport, so the point has to be mapped to the window.
            QTest::mouseClick(board->window()->windowHandle(), Qt::LeftButton, Qt::NoModifier,
                              board->viewport()->mapTo(board->window(), QPoint(300, 400)));
            QTest::keyClicks(board->viewport(), "some ");
            server.setHeld(false);
            QTRY_COMPARE(sizes(board->getScene()).size(), 1);
            QTest::keyClicks(board->viewport(), "words");
            const ZelXText *text = board->getCurrentEditingText();
            QVERIFY(text);
            QCOMPARE(text->toPlainText(), QString("some words"));
        });
    }

    // The board has the right when it asks for the picture and has lost it when the picture comes.
    // The later moment decides.
    void pictureOfSomebodyWithoutRightsStaysAway()
    {
        WebServer server;
        server.files = {{"/a.png", pngBytes({60, 40})}};
        onBothKinds([&](ZelGraphicsView *board) {
            server.setHeld(true);
            board->getScene()->setHasAuthority(true);
            board->imageRequested(server.address() + "/a.png");
            QTest::qWait(50);
            board->getScene()->setHasAuthority(false);
            server.setHeld(false);
            // Without waiting for the download to end, a count of 0 would prove nothing. The 200
            // ms after it cover the way from the download to the scene.
            QTRY_VERIFY(board->getFileDownloader()->children().isEmpty());
            QTest::qWait(200);
            QCOMPARE(sizes(board->getScene()).size(), 0);
        });
    }

    void addressesShareTheVisibleBoard()
    {
        SecureWebServer server;
        TestBoard a(1, 7), b(2, 8);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        // The addresses are handed over without their scheme, although the server is one for
        // https.
        const QString host = QString(server.address()).remove("https://");
        std::vector<std::pair<QString, QSize>> images;
        for (int i = 0; i < 7; ++i) {
            // Widths run from 100 to 106 and the third picture gets the height 0. Its file still
            // needs a pixel to be encoded, so 102x0 is written as 102x1.
            const QSize size(100 + i, i == 2 ? 0 : 50);
            const QString path = QStringLiteral("/%1.png").arg(i);
            server.files.insert(path, pngBytes(size.expandedTo({1, 1})));
            images.emplace_back(host + path, size);
        }
        QList<ZelXShape *> inserted;
        a.scene()->getImageHandler()->insertImages(images, inserted);
        QCOMPARE(inserted.size(), 5); // the third has no area, the seventh no cell
        const QRectF visible = a.view()->getVisibleSceneRect();
        // Three columns and two rows: the first centre lies at 1/6 and 1/4, the last at 5/6 and
        // 3/4. The third address keeps its cell although it stays empty; otherwise the seventh
        // would have moved up into the sixth cell.
        QCOMPARE(inserted.first()->getSceneRect().center().toPoint(),
                 QPointF(visible.width() / 6, visible.height() / 4).toPoint());
        QCOMPARE(inserted.last()->getSceneRect().center().toPoint(),
                 QPointF(visible.width() * 5 / 6, visible.height() * 3 / 4).toPoint());
        // Delivers before it looks, as b hears of the pictures through the channel. 100 and 105
        // are the widths of the first and the sixth file.
        const auto isWhole = [&channel](const TestBoard &board) {
            channel.deliverAll();
            const QList<QSize> found = sizes(board.scene());
            return found.size() == 5 && found.first().width() == 100 && found.last().width() == 105;
        };
        QTRY_VERIFY(isWhole(a));
        QTRY_VERIFY(isWhole(b));
    }
};

QTEST_MAIN(PictureFilesTest)
#include "tst_picturefiles.moc"
