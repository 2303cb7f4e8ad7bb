/*
 * Sends downloads, uploads and posts to a web server inside the test and checks what comes back. A
 * test first sets up the server's files and its onRequest hook, then attaches its spies, starts
 * the request and waits in the event loop for the answer. The hook can change a reply before it is
 * sent, which is how redirects, refusals and broken connections are made.
 */
#include "PortalEngine/tencentcosuploader.h"
#include "ZelUtils/filedownloader.h"
#include "ZelUtils/zelnetworkutil.h"
#include "webserver.h"

#include <QFutureWatcher>
#include <QNetworkReply>
#include <QtTest>

class TestNetwork : public QObject
{
    Q_OBJECT

private slots:
    void everyDownloadEndsOnce_data()
    {
        // SERVER stands for an address that is known only once the server of the test runs, and is
        // replaced there.
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("error"); // -1 for any
        QTest::newRow("file") << "SERVER/file" << 0;
        QTest::newRow("empty file") << "SERVER/empty" << 0;
        QTest::newRow("redirect") << "SERVER/moved" << 0;
        QTest::newRow("missing") << "SERVER/missing?signature=secret" << int(QNetworkReply::ContentNotFoundError);
        QTest::newRow("broken off") << "SERVER/broken" << int(QNetworkReply::RemoteHostClosedError);
        QTest::newRow("larger than any picture") << "SERVER/large" << int(QNetworkReply::OperationCanceledError);
        QTest::newRow("no scheme") << "127.0.0.1/file" << int(QNetworkReply::ProtocolUnknownError);
        QTest::newRow("local file") << "file:///etc/hostname" << int(QNetworkReply::ProtocolUnknownError);
        // The first address is harmless here, so the scheme must be checked again for the target
        // of a redirect.
        QTest::newRow("redirect to a local file") << "SERVER/trap" << int(QNetworkReply::ProtocolUnknownError);
    }

    void everyDownloadEndsOnce()
    {
        QFETCH(QString, address);
        QFETCH(int, error);
        WebServer server;
        // /missing is not among the files, which gives the error for content not found. /large has
        // 26 million bytes, and the downloader is expected to cancel it by itself.
        server.files = {
            {"/file", "content"}, {"/empty", ""}, {"/broken", "content"}, {"/large", QByteArray(26000000, 'x')}};
        // For /broken the seven bytes of the content stop after three, so the client sees the
        // connection close too early.
        server.onRequest = [](const WebServer::Request &request, WebServer::Reply &reply) {
            if (request.path == "/moved")
                reply = {302, "", "Location: /file\r\n"};
            else if (request.path == "/trap")
                reply = {302, "", "Location: file:///etc/hostname\r\n"};
            else if (request.path == "/broken")
                reply.breaksAfter = 3;
        };

        FileDownloader downloader(nullptr);
        QSignalSpy finished(&downloader, &FileDownloader::finished);
        QSignalSpy failed(&downloader, &FileDownloader::error);
        downloader.setTargetUrl(address.replace("SERVER", server.address()));
        downloader.download();
        // Even an address that is refused at once, such as one without a scheme, may not be
        // reported from within download().
        QCOMPARE(finished.size() + failed.size(), 0);
        QTRY_COMPARE(finished.size() + failed.size(), 1);
        // The short wait gives a second signal the time to arrive, which the check before it would
        // miss.
        QTest::qWait(20);
        QCOMPARE(finished.size() + failed.size(), 1);
        // A download without a failure counts as error 0, the value in the rows that should
        // succeed.
        QCOMPARE(failed.isEmpty() ? 0 : failed.first().first().toInt(), error);
        QVERIFY(failed.isEmpty() || !failed.first().at(1).toString().contains("secret")); // it goes into the log
        // After an error no part of the content may be left, not even the three bytes of /broken.
        // The empty file is the one success without data.
        QCOMPARE(downloader.downloadedData().isEmpty(), error != 0 || address.endsWith("empty"));
    }

    void newDownloadTakesThePlaceOfTheOldOne()
    {
        WebServer server;
        server.files = {{"/old", "old"}, {"/new", "new"}};
        // While the server holds its answers back, the first download is certain to be under way
        // when the second begins.
        server.setHeld(true);
        FileDownloader downloader(nullptr);
        QSignalSpy finished(&downloader, &FileDownloader::finished);
        QSignalSpy failed(&downloader, &FileDownloader::error);
        downloader.setTargetUrl(server.address() + "/old");
        downloader.download();
        QTRY_COMPARE(server.requests().size(), 1);
        downloader.setTargetUrl(server.address() + "/new");
        downloader.download();
        server.setHeld(false);
        // Both answers are free to come now, yet only the new one may be reported, and the old one
        // not even as a failure.
        QTRY_COMPARE(finished.size(), 1);
        QCOMPARE(downloader.downloadedData(), QByteArray("new"));
        QCOMPARE(failed.size(), 0);
    }

    void uploadsGoWhereTheCredentialsSay()
    {
        WebServer server;
        const QDateTime time(QDate(2026, 2, 3), QTime(4, 5));
        // Returns the host from the credentials, or an empty string on a timeout or a cancelled
        // future. The spy is attached before the future is set so that a quick end is not missed,
        // and the result is read only after the check for cancellation.
        const auto credentials = [&server](const QString &base) {
            QFutureWatcher<CosTempTokenKey> watcher;
            QSignalSpy finished(&watcher, &QFutureWatcherBase::finished);
            watcher.setFuture(CosTempToken::getCosTempToken(TokenPicture, 1, 7, base));
            return finished.wait() && !watcher.isCanceled() ? watcher.result().getHost() : QString();
        };
        QCOMPARE(credentials(""), QString());
        QCOMPARE(credentials(server.address() + "/nobody"), QString());
        const CosTempTokenKey key(credentials(server.address()));
        QCOMPARE(key.getHost(), server.address());

        TencentCosUploader uploader(nullptr);
        QSignalSpy finished(&uploader, &TencentCosUploader::finished);
        QSignalSpy failed(&uploader, &TencentCosUploader::failed);
        uploader.uploadFile(key, TencentCosUploader::FilePng, "picture", time, {}, {});
        QVERIFY(finished.wait());
        const QString path = finished.first().first().toString();
        // The folder comes from the time passed in: 3 February 2026 becomes 20260203.
        QVERIFY2(path.startsWith("20260203/") && path.endsWith(".png"), qPrintable(path));
        // The server keeps its files under the path of the request, which begins with a slash that
        // the reported path lacks.
        QCOMPARE(server.files.value('/' + path), QByteArray("picture"));

        // From here on the server refuses each upload, so the count of finished ones must stay at
        // the one from before.
        server.onRequest = [](const WebServer::Request &, WebServer::Reply &reply) { reply.status = 403; };
        uploader.uploadFile(key, TencentCosUploader::FileOther, "picture", time, {}, {});
        QVERIFY(failed.wait());
        QCOMPARE(finished.size(), 1);
    }

    void tasksRunOnWithoutTheirCallers()
    {
        WebServer server;
        server.courseFiles = {{"12", "a/b.png"}};
        int refusals = 2;
        // The counter goes from 2 to 1 to 0 while two requests get status 500, and the third
        // passes. That is just what the two repeats allowed below can reach.
        server.onRequest = [&refusals](const WebServer::Request &, WebServer::Reply &reply) {
            if (refusals-- > 0)
                reply.status = 500;
        };
        std::shared_ptr<ZelNetworkResult> result;
        {
            const auto task = ZelNetworkUtil::instance()->getPostByUrlEncodeTask(
                server.address() + "/lms/app/file/getFilesInfo", {{"fileIds", "[\"12\"]"}, {"SID", 7}});
            task->setRerequestCount(2);
            task->run().then([&result](const std::shared_ptr<ZelNetworkResult> &answer) { result = answer; });
            // The answer has not come yet when the task goes out of scope here, so the request has
            // to live on without the caller's hold on it.
            QVERIFY(!result);
        }
        QTRY_VERIFY(result);
        QVERIFY(result->networkSuccess());
        QCOMPARE(result->getErrorNo(), 1);
        QCOMPARE(result->getDataJsonArray().first().toObject().value("file_save_path").toString(), QString("a/b.png"));
    }
};

QTEST_GUILESS_MAIN(TestNetwork)
#include "tst_network.moc"
