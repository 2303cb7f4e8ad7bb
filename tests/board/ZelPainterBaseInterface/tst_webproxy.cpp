#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBaseInterface/zeldownloadhelper.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "ZelUtils/zelhttpmanager.h"
#include "ZelUtils/zelsettings.h"
#include "pngbytes.h"
#include "webserver.h"

#include <QtTest>

/** The way of X boards to the classroom's cloud. */
class WebProxyTest : public QObject
{
    Q_OBJECT

    /** With every log category on. */
    static QStringList s_printed;
    static void print(QtMsgType, const QMessageLogContext &, const QString &text) { s_printed.append(text); }

    static QPixmap picture(const QColor &colour)
    {
        QPixmap pixmap(64, 48);
        pixmap.fill(colour);
        return pixmap;
    }

private slots:
    void init()
    {
        QLoggingCategory::setFilterRules("*=true");
        qInstallMessageHandler(print);
        s_printed.clear();
        ZelSettings::instance()->setSetting("Cloud/FallbackSid", 987654);
        ZelEngine::CoreEngine::instance()->setUserId(0);
    }
    void cleanup()
    {
        qInstallMessageHandler(nullptr);
        QLoggingCategory::setFilterRules(QString());
        ZelEngine::CoreEngine::instance()->setWebApiBase(QString());
        ZelEngine::CoreEngine::instance()->setStorageHost(QString());
        ZelHttpManager::setDynamicCdn(QString());
        const QString all = s_printed.join('\n');
        for (const char *secret : {"987654", "signature", "secret"})
            QVERIFY2(!all.contains(secret), qPrintable(all));
    }

    void uploadsEndOnce_data()
    {
        QTest::addColumn<QColor>("colour");
        QTest::addColumn<QString>("refused"); // the request that fails
        QTest::addColumn<QByteArray>("file"); // how it begins in the cloud
        QTest::newRow("opaque") << QColor(Qt::red) << "" << QByteArray("\xFF\xD8\xFF");
        QTest::newRow("see-through") << QColor(Qt::transparent) << "" << QByteArray("\x89PNG");
        QTest::newRow("no picture") << QColor() << "" << QByteArray();
        QTest::newRow("no credentials") << QColor(Qt::red) << "POST" << QByteArray();
        QTest::newRow("no room") << QColor(Qt::red) << "PUT" << QByteArray();
    }
    void uploadsEndOnce()
    {
        QFETCH(QColor, colour);
        QFETCH(QString, refused);
        QFETCH(QByteArray, file);
        WebServer server;
        server.onRequest = [&](const WebServer::Request &request, WebServer::Reply &reply) {
            if (request.method == refused.toLatin1())
                reply = {403, "signature=1", ""};
        };
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        ZelXWebProxyHalvion proxy;
        QSignalSpy ends(&proxy, &ZelXWebProxyHalvion::signalFinishUploadPix2Cos);
        const QStringList ids{"first", "second"};
        for (const QString &id : ids)
            proxy.startUploadPix2Cos(id, colour.isValid() ? picture(colour) : QPixmap());
        QCOMPARE(ends.size(), 0);
        QTRY_COMPARE(ends.size(), 2);
        QTest::qWait(50);
        QCOMPARE(ends.size(), 2);
        if (refused != "PUT") // the server has read that before it refuses
            QCOMPARE(server.files.size(), file.isEmpty() ? 0 : 2);
        QCOMPARE(server.requests().isEmpty(), !colour.isValid());
        for (const QList<QVariant> &end : ends) {
            QVERIFY(ids.contains(end[0].toString()));
            QCOMPARE(end[1].toBool(), !file.isEmpty());
            QVERIFY(server.files.value(QUrl(end[2].toString()).path()).startsWith(file));
        }
    }

    void slowUploadFailsAndThenEnds()
    {
        WebServer server;
        server.setHeld(true);
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        ZelXWebProxyHalvion proxy(std::chrono::milliseconds(1));
        QSignalSpy ends(&proxy, &ZelXWebProxyHalvion::signalFinishUploadPix2Cos);
        proxy.startUploadPix2Cos("a", picture(Qt::red));
        proxy.startUploadPix2Cos("b", picture(Qt::blue));
        QTRY_COMPARE(ends.size(), 2);
        QCOMPARE(ends, (QList<QList<QVariant>>{{"a", false, ""}, {"b", false, ""}}));
        server.setHeld(false);
        QTRY_COMPARE(ends.size(), 4);
        QVERIFY(ends[2][1].toBool() && ends[3][1].toBool());
    }

    void nobodyWaitsForTheUploadsOfAClosedBoard()
    {
        WebServer server;
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        QMutex busy;
        QMutexLocker keep(&busy);
        QThreadPool *pool = QThreadPool::globalInstance();
        const int threads = pool->maxThreadCount();
        for (int i = 0; i < threads; ++i)
            pool->start([&busy] { QMutexLocker wait(&busy); });
        auto proxy = std::make_unique<ZelXWebProxyHalvion>();
        proxy->startUploadPix2Cos("a", picture(Qt::red));
        proxy.reset(); // would never return if it waited
        keep.unlock();
        QVERIFY(pool->waitForDone(5000));
        QTest::qWait(50);
        QCOMPARE(server.requests(), QStringList());
    }

    void boardMayCloseAtEachStage_data()
    {
        QTest::addColumn<int>("requests");
        QTest::newRow("encoding") << 0;
        QTest::newRow("credentials") << 1;
        QTest::newRow("upload") << 2;
    }
    void boardMayCloseAtEachStage()
    {
        QFETCH(int, requests);
        WebServer server;
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        auto proxy = std::make_unique<ZelXWebProxyHalvion>();
        server.onRequest = [&](const WebServer::Request &, WebServer::Reply &) {
            if (server.requests().size() == requests)
                proxy.reset();
        };
        proxy->startUploadPix2Cos("a", picture(Qt::red));
        if (requests == 0)
            proxy.reset();
        QTRY_VERIFY(!proxy);
        QTest::qWait(50);
        QCOMPARE(server.requests().size(), requests);
    }

    void backgroundRemovalEndsOnce_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("result");
        QTest::newRow("done") << QByteArray("{'status': 'SUCCESS', 'dst': 'https://a.example/b.png?signature=1'}")
                              << "https://a.example/b.png?signature=1";
        QTest::newRow("refused") << QByteArray("{'status': 'FAILED', 'msg': 'too dark', 'dst': 'https://a?secret'}")
                                 << "";
        QTest::newRow("a file") << QByteArray("{'status': 'SUCCESS', 'dst': 'file:///etc/hostname'}") << "";
        QTest::newRow("nothing") << QByteArray("{'status': 'SUCCESS'}") << "";
        QTest::newRow("no object") << QByteArray("['secret']") << "";
        QTest::newRow("server down") << QByteArray() << "";
    }
    void backgroundRemovalEndsOnce()
    {
        QFETCH(QByteArray, answer);
        QFETCH(QString, result);
        WebServer server;
        server.onRequest = [&](const WebServer::Request &, WebServer::Reply &reply) {
            reply = {answer.isEmpty() ? 500 : 200, QByteArray(answer).replace('\'', '"'), ""};
        };
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        ZelXWebProxyHalvion proxy;
        QSignalSpy ends(&proxy, &ZelXWebProxyHalvion::signalFinishMattingFinished);
        proxy.mattingPixmap("7", "https://user:secret@a.example/a.png?signature=1");
        QTRY_COMPARE(ends.size(), 1);
        QCOMPARE(ends.first(), (QList<QVariant>{"7", !result.isEmpty(), result}));
        proxy.mattingPixmap("8", "file:///etc/hostname");
        QTRY_COMPARE(ends.size(), 2);
        QCOMPARE(ends.last(), (QList<QVariant>{"8", false, ""}));
        QCOMPARE(server.requests(), QStringList{"POST /ai/rmbg"});
    }

    void filesComeFromTheStorageOnly()
    {
        WebServer server;
        server.files = {{"/a/file?signature=1", "content"}};
        server.courseFiles = {{"known", "a/file"}, {"nowhere", ""}};
        ZelEngine::CoreEngine::instance()->setStorageHost(server.address());
        ZelHttpManager::setDynamicCdn(server.address());
        ZelXWebProxyHalvion proxy;
        QSignalSpy ends(&proxy, &ZelXWebProxyHalvion::signalFinishDownloadPixFromCos);
        const QList<std::tuple<QString, bool, QByteArray>> files{
            {"a/file?signature=1", false, "content"},
            {server.address() + "/a/file?signature=1", true, "content"},
            {"a/missing", false, ""},
            {"file:///etc/hostname", true, ""}};
        for (const auto &[url, isFullUrl, content] : files) {
            ends.clear();
            proxy.downloadPixFromCos("7", url, isFullUrl);
            QTRY_COMPARE(ends.size(), 1);
            QCOMPARE(ends.first(), (QList<QVariant>{"7", !content.isEmpty(), content}));
        }

        QSignalSpy paths(&proxy, &ZelXWebProxyHalvion::responseFileUrlByFileId);
        for (const char *id : {"unknown", "nowhere", "known"})
            proxy.requestGetClouddiskFilesInfoByHomeworkFileId(id);
        QTRY_COMPARE(server.requests().filter("getFilesInfo").size(), 3);
        QTRY_COMPARE(paths.size(), 1);
        QCOMPARE(paths.first(), (QList<QVariant>{"known", "a/file"}));
        QCOMPARE(proxy.getFullUrl("/a/file"), server.address() + "/a/file");
    }

    void downloadIsTriedAgainAndEndsOnce_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<int>("failures"); // before the server answers
        QTest::addColumn<int>("requests");
        QTest::addColumn<QByteArray>("data");
        QTest::newRow("at once") << "/file" << 0 << 1 << QByteArray("content");
        QTest::newRow("at last") << "/file" << 2 << 3 << QByteArray("content");
        QTest::newRow("too late") << "/file" << 3 << 3 << QByteArray();
        QTest::newRow("empty") << "/empty" << 0 << 1 << QByteArray();
        QTest::newRow("no address") << "" << 0 << 0 << QByteArray();
    }
    void downloadIsTriedAgainAndEndsOnce()
    {
        QFETCH(QString, path);
        QFETCH(int, failures);
        QFETCH(QByteArray, data);
        WebServer server;
        server.files = {{"/file", "content"}, {"/empty", ""}};
        server.onRequest = [&](const WebServer::Request &, WebServer::Reply &reply) {
            if (server.requests().size() <= failures)
                reply.status = 503;
        };
        ZelDownloadHelper helper("7", path.isEmpty() ? QString() : server.address() + path);
        QSignalSpy finished(&helper, &ZelDownloadHelper::finishDownload);
        QSignalSpy failed(&helper, &ZelDownloadHelper::errorDownload);
        helper.downloadImageFile(1);
        QCOMPARE(finished.size() + failed.size(), 0);
        QTRY_COMPARE(finished.size() + failed.size(), 1);
        QTest::qWait(20);
        QCOMPARE((finished + failed), (QList<QList<QVariant>>{{"7"}}));
        QCOMPARE(failed.isEmpty(), !data.isEmpty());
        QCOMPARE(helper.downloadedData(), data);
        QTEST(server.requests().size(), "requests");
    }

    void picturesAreOnlyMadeSmaller()
    {
        using ZelPainterBase::ZelMix;
        const QList<std::pair<QSize, QSize>> boxes{
            {{100, 100}, {40, 20}}, {{20, 100}, {20, 10}}, {{100, 10}, {20, 10}}, {{0, 0}, {40, 20}}};
        QTemporaryFile file;
        QVERIFY(file.open() && file.write(pngBytes({40, 20})) > 0 && file.flush());
        const QPixmap picture = ZelMix::loadFromPath(file.fileName(), {});
        for (const auto &[box, size] : boxes) {
            QCOMPARE(ZelMix::scalePix(picture, box).size(), size);
            QCOMPARE(ZelMix::loadFromPath(file.fileName(), box).size(), size);
            QCOMPARE(ZelMix::loadFromData(pngBytes({40, 20}), box).size(), size);
        }
        QVERIFY(ZelMix::scalePix(QPixmap(), {10, 10}).isNull());
        QVERIFY(ZelMix::loadFromData("no picture", {10, 10}).isNull());
    }
};

QStringList WebProxyTest::s_printed;

QTEST_MAIN(WebProxyTest)
#include "tst_webproxy.moc"
