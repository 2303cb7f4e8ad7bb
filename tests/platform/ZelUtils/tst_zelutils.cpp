#include "ZelUtils/picturefile.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "fulldisk.h"

#include <QBuffer>
#include <QFile>
#include <QImageWriter>
#include <QSettings>
#include <QtTest>

/** Settings and the small functions with which names, addresses and pictures from outside are made safe. */
class ZelUtilsTest : public QObject
{
    Q_OBJECT

    static QString settingsFile()
    {
        return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/ZelUtilsTest/" +
               QCoreApplication::applicationName() + ".json";
    }
    static QVariantMap storedSettings()
    {
        QFile file(settingsFile());
        file.open(QIODevice::ReadOnly);
        return QJsonDocument::fromJson(file.readAll()).toVariant().toMap();
    }

private slots:
    void settingsReachTheFileOnceTheProgramHasNames()
    {
        ZelSettings *settings = ZelSettings::instance();
        settings->setSetting("Blackboard/Early", 7);
        QCOMPARE(settings->getSetting("Blackboard/Early").toInt(), 7);
        QCOMPARE(settings->getSetting("absent", "default").toString(), QString("default"));

        // Where earlier versions kept them.
        QCoreApplication::setOrganizationName("ZelUtilsTest");
        QSettings().clear();
        QSettings().setValue("Blackboard/Stored", "from the last run");
        QFile damaged(settingsFile());
        QVERIFY(damaged.open(QIODevice::WriteOnly) && damaged.write("{\"Blackboard/DocumentKey\": \"ab") > 0);
        damaged.close();
        QCOMPARE(settings->getSetting("Blackboard/Stored").toString(), QString("from the last run"));
        settings->setSetting("Blackboard/Late", true);
        settings->flush();
        QCOMPARE(storedSettings(),
                 (QVariantMap{
                     {"Blackboard/Early", 7}, {"Blackboard/Stored", "from the last run"}, {"Blackboard/Late", true}}));
        QFile kept(settings->unreadableFile());
        QVERIFY(kept.open(QIODevice::ReadOnly));
        QCOMPARE(kept.readAll(), QByteArray("{\"Blackboard/DocumentKey\": \"ab"));
        QVERIFY(kept.remove());
    }

    void onlyTheOwnerReadsThem()
    {
        const QFile::Permissions others = QFile::ReadGroup | QFile::ReadOther;
        const QString folder = QFileInfo(settingsFile()).path();
        QFile::setPermissions(settingsFile(), QFile::permissions(settingsFile()) | others);
        QFile::setPermissions(folder, QFile::permissions(folder) | others);
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", "key");
        ZelSettings::instance()->flush();
        for (const QString &path : {settingsFile(), folder})
            QVERIFY2(!(QFile::permissions(path) & others), qPrintable(path));
    }

    void fullDiskLeavesTheOldSettings()
    {
        ZelSettings *settings = ZelSettings::instance();
        settings->setSetting("Blackboard/DocumentKey", QString(500, 'k'));
        settings->flush();
        const QVariantMap before = storedSettings();
        {
            const FullDisk disk(400);
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression("settings cannot be written"));
            settings->setSetting("Blackboard/Colour", 3);
            settings->flush();
        }
        QCOMPARE(storedSettings(), before);
        // What found no room is not forgotten.
        settings->setSetting("Blackboard/Width", 4);
        settings->flush();
        QCOMPARE(storedSettings().value("Blackboard/Colour").toInt(), 3);
    }

    void localValueHidesTheNetworks()
    {
        ZelSettings *settings = ZelSettings::instance();
        QCOMPARE(settings->getLocalThenNet("Net/Key", 1).toInt(), 1);
        settings->setNetSetting("Net/Key", 2);
        QCOMPARE(settings->getLocalThenNet("Net/Key", 1).toInt(), 2);
        settings->setSetting("Net/Key", 3);
        QCOMPARE(settings->getLocalThenNet("Net/Key", 1).toInt(), 3);
    }

    void urlSplicing_data()
    {
        QTest::addColumn<QStringList>("parts");
        QTest::addColumn<QString>("address");
        QTest::newRow("no slash") << QStringList{"https://host", "a/b.png"} << "https://host/a/b.png";
        QTest::newRow("slash on both sides") << QStringList{"https://host/", "/a"} << "https://host/a";
        QTest::newRow("empty parts") << QStringList{"", "https://host", "", "a"} << "https://host/a";
        QTest::newRow("full address") << QStringList{"https://host", "http://other/a"} << "http://other/a";
    }
    void urlSplicing()
    {
        QFETCH(QStringList, parts);
        QTEST(ZelUtils::urlSplicing(parts), "address");
    }

    void escapedNamesStayInTheirFolder()
    {
        const QString names[] = {"../../etc/passwd", "..", ".", "a\nb", "c:\\d", QString(400, QChar(0x8BFE))};
        for (const QString &name : names) {
            const QString escaped = ZelUtils::toPathEscaped(name);
            QVERIFY2(!escaped.contains('/') && !escaped.contains("..") && escaped != ".", qPrintable(escaped));
            QFile file(escaped + "_18446744073709551615_temp.crypt");
            QVERIFY2(file.open(QIODevice::WriteOnly), qPrintable(file.errorString()));
            QVERIFY(file.remove());
        }
        QCOMPARE(ZelUtils::toPathEscaped(QStringLiteral("Maths 1.b")), QStringLiteral("Maths 1.b"));
    }

    void picturesNeverExceedTheirBox()
    {
        QImage image(200, 100, QImage::Format_RGB32);
        image.fill(Qt::red);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, "JPG");
        QCOMPARE(ZelUtils::loadFromData(bytes, QSize(50, 50)).size(), QSize(50, 25));
        QCOMPARE(ZelUtils::loadFromData(bytes).size(), QSize(200, 100));
        QVERIFY(ZelUtils::loadFromData("no picture").isNull());
    }

    void harmfulPicturesAreNone()
    {
        // A few bytes of white that would take a quarter of a gigabyte.
        QImage huge(9000, 7000, QImage::Format_Mono);
        huge.fill(1);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        huge.save(&buffer, "PNG");
        QVERIFY(bytes.size() < 50000);
        QVERIFY(ZelUtils::loadFromData(bytes, QSize(50, 50)).isNull());
        // It could show files of this machine.
        const QByteArray svg(
            "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><path d='M0 0h9v9z'/></svg>");
        QVERIFY(ZelUtils::loadFromData(svg).isNull());
    }

    /** Each is a few bytes that unpack to more than a gigabyte. */
    void picturesThatAnnounceLessAreNone_data()
    {
        QTest::addColumn<QByteArray>("file");
        const QByteArray screen("GIF89a\xFF\x3F\xFF\x3F\x80\0\0\xC8\0\0\0\0\xC8", 19);
        const QByteArray dot(",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 16);
        QTest::newRow("GIF with a dot on a huge screen") << screen + dot;

        QImage image(64, 64, QImage::Format_RGB32);
        image.fill(Qt::red);
        QBuffer jpg;
        QImageWriter writer(&jpg, "JPG");
        writer.setProgressiveScanWrite(true);
        writer.write(image);
        QByteArray scans = jpg.data();
        scans.replace(scans.indexOf("\xFF\xC2") + 5, 4, "\x75\x30\x75\x30");
        QTest::newRow("JPG that is put together before it is shrunk") << scans;

        QByteArray png;
        QBuffer buffer(&png);
        QImage flat(20000, 20000, QImage::Format_Mono);
        flat.fill(0);
        flat.save(&buffer, "PNG");
        const QByteArray entry("\0\0\1\0\1\0\0\0\0\0\1\0\x20\0\0\0\1\0\x16\0\0\0", 22);
        QTest::newRow("icon with a huge PNG") << entry + png;
    }
    void picturesThatAnnounceLessAreNone()
    {
        QFETCH(QByteArray, file);
        QVERIFY(ZelUtils::loadFromData(file, QSize(50, 50)).isNull());
        QVERIFY(ZelUtils::sizeFromData(file).isEmpty());
    }

    /** Readers unpack them, megabytes out of some bytes. */
    void textsInPicturesAreNotRead_data()
    {
        QTest::addColumn<QByteArray>("file");
        QImage image(20, 10, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.setText("Comment", QString(100000, 'a'));
        QBuffer png;
        image.save(&png, "PNG");
        const int text = png.data().indexOf("zTXt") - 4;
        const int pixels = png.data().indexOf("IDAT") - 4;
        const int end = png.data().indexOf("IEND") - 4;
        const auto part = [&png](int from, int to) { return png.data().mid(from, to - from); };
        const QByteArray entry("\0\0\1\0\1\0\x14\x0A\0\0\1\0\x20\0\0\xFF\0\0\x16\0\0\0", 22);
        QTest::newRow("before the pixels") << png.data();
        QTest::newRow("behind the pixels")
            << part(0, text) + part(pixels, end) + part(text, pixels) + png.data().mid(end);
        QTest::newRow("icon") << entry + png.data();
    }
    void textsInPicturesAreNotRead()
    {
        QFETCH(QByteArray, file);
        QVERIFY(!QImage::fromData(file).text("Comment").isEmpty());
        const QImage picture = ZelUtils::imageFromData(file);
        QCOMPARE(picture.text("Comment"), QString());
        QCOMPARE(picture.size(), QSize(20, 10));
        QCOMPARE(picture.pixelColor(19, 9), QColor(Qt::red));
        QTemporaryFile onDisk;
        QVERIFY(onDisk.open());
        onDisk.write(file);
        onDisk.flush();
        QCOMPARE(QImageReader(PictureFile::open(onDisk.fileName()).get()).text("Comment"), QString());
    }

    void codesLieTheRightWayUp()
    {
        const auto code = [](const QString &text) {
            return QImage::fromData(ZelUtils::genQrCode(text, 1, Qt::blue, "#FFFF00"));
        };
        const QImage picture = code("http://127.0.0.1/a");
        const int end = picture.width() - 5; // behind an edge of four
        const auto colour = [&picture](int x, int y) { return picture.pixelColor(x, y); };
        for (const QPoint corner : {QPoint(4, 4), QPoint(end, 4), QPoint(4, end)})
            QCOMPARE(colour(corner.x(), corner.y()), QColor(Qt::blue));
        QCOMPARE(colour(3, 3), QColor(Qt::yellow));
        // Only three corners have the square within a ring.
        QCOMPARE(colour(end - 1, 5), QColor(Qt::yellow));
        QVERIFY(picture.copy(4, 4, 7, 7) == picture.copy(end - 6, 4, 7, 7));
        QVERIFY(picture.copy(4, 4, 7, 7) != picture.copy(end - 6, end - 6, 7, 7));

        QVERIFY(code("").isNull());
        QVERIFY(code(QString(3000, 'a')).isNull());
    }
};

QTEST_MAIN(ZelUtilsTest)
#include "tst_zelutils.moc"
