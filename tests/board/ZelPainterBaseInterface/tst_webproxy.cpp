#include "ZelPainterBaseInterface/zeldownloadhelper.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "pngbytes.h"
#include "webserver.h"

#include <QtTest>

/** The way of X boards to the classroom's cloud. */
class WebProxyTest : public QObject
{
    Q_OBJECT

private slots:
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
        if (failures > 2)
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression("fail to download"));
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

QTEST_MAIN(WebProxyTest)
#include "tst_webproxy.moc"
