/*
 * Runs ZelAssistFileDownloader against a local WebServer and counts its finished and error
 * signals. The data rows drive one test twice, first into memory and then over an existing file,
 * and compare the error code, the bytes and what lies at the target. Two further tests cover a
 * target whose folder is missing and a start that replaces a running one. Spies are connected
 * before download() is called, so that an early signal is counted too.
 */
#include "webserver.h"
#include "zelassistfiledownloader.h"

#include <QCryptographicHash>
#include <QNetworkReply>
#include <QTemporaryDir>
#include <QtTest>

/** Downloads into memory and into files: one end each, and a whole file in its place or the old one. */
class AssistFileDownloaderTest : public QObject
{
    Q_OBJECT

    static QByteArray read(const QString &path)
    {
        // "none" keeps a file that cannot be opened apart from an empty one: the "empty" row
        // expects "", which a missing target would otherwise match.
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "none";
    }

private slots:
    void everyStartEndsOnce_data()
    {
        QTest::addColumn<QString>("path");
        // A failing row needs a code of zero or more, because the test takes error >= 0 to mean
        // failure.
        QTest::addColumn<int>("error"); // -1: finished
        QTest::newRow("file") << "/file" << -1;
        QTest::newRow("empty") << "/empty" << -1;
        QTest::newRow("relative redirect") << "/moved" << -1;
        QTest::newRow("missing") << "/missing" << int(QNetworkReply::ContentNotFoundError);
        QTest::newRow("broken off") << "/broken" << int(QNetworkReply::RemoteHostClosedError);
        QTest::newRow("endless redirects") << "/loop" << int(QNetworkReply::TooManyRedirectsError);
        QTest::newRow("redirect to a local file") << "/trap" << int(QNetworkReply::ProtocolUnknownError);
        QTest::newRow("wrong checksum") << "/changed" << int(ZelAssistFileDownloader::ChecksumError);
    }
    void everyStartEndsOnce()
    {
        QFETCH(QString, path);
        QFETCH(int, error);
        WebServer server;
        server.files = {{"/file", "content"}, {"/empty", ""}, {"/broken", "content"}, {"/changed", "changed"}};
        server.onRequest = [](const WebServer::Request &request, WebServer::Reply &reply) {
            // The relative "file" resolves against /moved to /file, so that row ends with the same
            // seven bytes; /loop leads back to itself and /trap leaves HTTP.
            const QHash<QString, QByteArray> targets{
                {"/moved", "file"}, {"/loop", "/loop"}, {"/trap", "file:///etc/hostname"}};
            if (targets.contains(request.path))
                reply = {302, "moved", "Location: " + targets.value(request.path) + "\r\n"};
            if (request.path == "/broken")
                reply.breaksAfter = 3;
        };
        const QByteArray expected = error >= 0 ? "" : path == "/empty" ? "" : "content";
        const QTemporaryDir folder;
        const QString target = folder.filePath("file");
        for (const bool isFile : {false, true}) {
            ZelAssistFileDownloader downloader(QUrl(server.address() + path), nullptr);
            if (isFile) {
                // Goes out of scope before download() starts, which closes the file and writes out
                // the buffered "old".
                QFile old(target);
                QVERIFY(old.open(QIODevice::WriteOnly) && old.write("old") == 3);
                downloader.setFilePath(target);
            }
            // The body "changed" is as long as "content", seven bytes, so the length cannot give
            // it away and the hash has to.
            if (path == "/file" || path == "/changed")
                downloader.setExpectedMd5(QCryptographicHash::hash("content", QCryptographicHash::Md5).toHex());
            QSignalSpy finished(&downloader, &ZelAssistFileDownloader::finished);
            QSignalSpy failed(&downloader, &ZelAssistFileDownloader::error);
            emit downloader.download();
            QTRY_COMPARE(finished.size() + failed.size(), 1);
            // QTRY_COMPARE stops at the first signal; the extra 60 ms give a wrong second one time
            // to arrive.
            QTest::qWait(60);
            QCOMPARE(finished.size() + failed.size(), 1);
            QCOMPARE(failed.isEmpty() ? -1 : failed.first().at(1).toInt(), error);
            if (isFile) {
                QCOMPARE(read(target), error >= 0 ? "old" : expected);
                QCOMPARE(QFile::exists(target + ".partial"), error >= 0);
            } else if (error < 0) {
                QCOMPARE(downloader.downloadedData(), expected);
            }
        }
    }

    void fileWithoutFolderIsAnError()
    {
        WebServer server;
        ZelAssistFileDownloader downloader(QUrl(server.address() + "/file"), "/nowhere/file", nullptr);
        QSignalSpy failed(&downloader, &ZelAssistFileDownloader::error);
        emit downloader.download();
        QTRY_COMPARE(failed.size(), 1);
        QCOMPARE(failed.first().at(2).toString(), QString("open file /nowhere/file error!"));
    }

    void newStartEndsTheOldOne()
    {
        WebServer server;
        server.files = {{"/file", "content"}, {"/other", "other"}};
        server.setHeld(true);
        ZelAssistFileDownloader downloader(QUrl(server.address() + "/file"), nullptr);
        QSignalSpy finished(&downloader, &ZelAssistFileDownloader::finished);
        QSignalSpy failed(&downloader, &ZelAssistFileDownloader::error);
        emit downloader.download();
        // The first request must have reached the server before the address changes, or there
        // would be no running download to replace.
        QTRY_COMPARE(server.requests().size(), 1);
        downloader.setIdAndUrl("2", QUrl(server.address() + "/other"));
        emit downloader.download();
        QVERIFY(downloader.isDownloading());
        server.setHeld(false);
        QTRY_COMPARE(finished.size(), 1);
        QCOMPARE(downloader.downloadedData(), QByteArray("other"));
        server.setHeld(true);
        emit downloader.download();
        emit downloader.abort();
        // One failure in total: had the replaced start reported an error as well, abort() would
        // make it the second.
        QTRY_COMPARE(failed.size(), 1);
        QCOMPARE(failed.first().at(1).toInt(), int(QNetworkReply::OperationCanceledError));
        QCOMPARE(finished.size(), 1);
    }
};

QTEST_GUILESS_MAIN(AssistFileDownloaderTest)
#include "tst_assistfiledownloader.moc"
