/*
 * Checks how settings travel between memory and their file, and how addresses, file names and QR
 * codes are built from text. The settings are one shared object, and the first test gives the
 * program its organization name, so the later settings tests depend on it having run. They change
 * a value, call flush() and read the file through storedSettings(), past the object under test.
 * Damaged files, stale locks and a full disk are staged beside it.
 */
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "fulldisk.h"

#include <QBuffer>
#include <QFile>
#include <QSettings>
#include <QtTest>

/** Settings and the small functions with which names and addresses from outside are made safe. */
class ZelUtilsTest : public QObject
{
    Q_OBJECT

    static QString settingsFile()
    {
        // The folder matches the organization name that the first test sets, and exists for this
        // test program alone.
        return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/ZelUtilsTest/" +
               QCoreApplication::applicationName() + ".json";
    }
    // Reads the file anew on each call. A missing or damaged file gives an empty map.
    static QVariantMap storedSettings()
    {
        QFile file(settingsFile());
        file.open(QIODevice::ReadOnly);
        return QJsonDocument::fromJson(file.readAll()).toVariant().toMap();
    }
    /** As a program does that is killed while it writes the settings. */
    static bool leaveLock(const QByteArray &owner)
    {
        QFile lock(settingsFile() + ".lock");
        // An empty owner succeeds too, since no bytes written equals a size of 0, and leaves an
        // empty lock file.
        return lock.open(QIODevice::WriteOnly) && lock.write(owner) == owner.size();
    }

private slots:
    void settingsReachTheFileOnceTheProgramHasNames()
    {
        ZelSettings *settings = ZelSettings::instance();
        // There is no organization name yet, so this value can only wait in memory. It has to
        // appear in the file further down.
        settings->setSetting("Blackboard/Early", 7);
        QCOMPARE(settings->getSetting("Blackboard/Early").toInt(), 7);
        QCOMPARE(settings->getSetting("absent", "default").toString(), QString("default"));

        // Where earlier versions kept them.
        QCoreApplication::setOrganizationName("ZelUtilsTest");
        QSettings().clear();
        QSettings().setValue("Blackboard/Stored", "from the last run");
        QFile damaged(settingsFile());
        // The JSON breaks off in the middle of a string, as after an interrupted write. It has to
        // be in place before the next access to the settings.
        QVERIFY(damaged.open(QIODevice::WriteOnly) && damaged.write("{\"Blackboard/DocumentKey\": \"ab") > 0);
        damaged.close();
        QCOMPARE(settings->getSetting("Blackboard/Stored").toString(), QString("from the last run"));
        settings->setSetting("Blackboard/Late", true);
        settings->flush();
        // The whole map is compared, so the half-written key from the damaged file may not slip
        // in.
        QCOMPARE(storedSettings(),
                 (QVariantMap{
                     {"Blackboard/Early", 7}, {"Blackboard/Stored", "from the last run"}, {"Blackboard/Late", true}}));
        // The damaged file must be kept under another name with its bytes unchanged, so that its
        // content can still be rescued.
        QFile kept(settings->unreadableFile());
        QVERIFY(kept.open(QIODevice::ReadOnly));
        QCOMPARE(kept.readAll(), QByteArray("{\"Blackboard/DocumentKey\": \"ab"));
        QVERIFY(kept.remove());
    }

    void onlyTheOwnerReadsThem()
    {
        const QFile::Permissions others = QFile::ReadGroup | QFile::ReadOther;
        const QString folder = QFileInfo(settingsFile()).path();
        // Reading is first opened to group and others, on the file and on its folder, so that the
        // next write has something to take away.
        QFile::setPermissions(settingsFile(), QFile::permissions(settingsFile()) | others);
        QFile::setPermissions(folder, QFile::permissions(folder) | others);
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", "key");
        ZelSettings::instance()->flush();
        for (const QString &path : {settingsFile(), folder})
            QVERIFY2(!(QFile::permissions(path) & others), qPrintable(path));
    }

    void fullDiskLeavesTheOldSettings_data()
    {
        QTest::addColumn<int>("room");
        QTest::newRow("for a lock") << 400;
        QTest::newRow("for nothing") << 40;
    }
    void fullDiskLeavesTheOldSettings()
    {
        QFETCH(int, room);
        ZelSettings *settings = ZelSettings::instance();
        // The long value makes the settings too large for either amount of room, so the write has
        // to fail in both rows.
        settings->setSetting("Blackboard/DocumentKey", QString(500, 'k'));
        settings->flush();
        const QVariantMap before = storedSettings();
        QVERIFY(leaveLock({})); // Qt waits for ever where it has no room to note that it removes one
        {
            const FullDisk disk(room);
            // The expected warning is announced before the call that causes it. The test also
            // fails if the warning does not come.
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression("settings cannot be written"));
            settings->setSetting("Blackboard/Colour", 3);
            settings->flush();
        }
        // The failed write may not have shortened or emptied the file that was there before.
        QCOMPARE(storedSettings(), before);
        // What found no room is not forgotten.
        settings->setSetting("Blackboard/Width", 4);
        // Only the width was set since the failure, but this flush has to bring the colour along
        // as well.
        settings->flush();
        QCOMPARE(storedSettings().value("Blackboard/Colour").toInt(), 3);
    }

    void lockOfADeadProgramHoldsUpNobody_data()
    {
        QTest::addColumn<QByteArray>("owner");
        QTest::newRow("killed while it made the lock") << QByteArray();
        // The lock names a process on another host, and whether that one still runs cannot be
        // found out from here.
        QTest::newRow("on another computer") << QByteArray("4711\nboardhost\nelsewhere\n");
    }
    void lockOfADeadProgramHoldsUpNobody()
    {
        QFETCH(QByteArray, owner);
        QVERIFY(leaveLock(owner));
        QElapsedTimer time;
        time.start();
        // The value differs between the rows, so what the row before has written cannot pass for
        // this one.
        ZelSettings::instance()->setSetting("Blackboard/Colour", owner);
        ZelSettings::instance()->flush();
        QVERIFY(time.elapsed() < 15000); // half of what Qt waits
        QCOMPARE(storedSettings().value("Blackboard/Colour").toByteArray(), owner);
    }

    // The same key gives 1 from the caller's default, then 2 from the network, then 3 from the
    // local value, each hiding the one before.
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
        // A part that is a full address itself drops all that stands before it.
        QTest::newRow("full address") << QStringList{"https://host", "http://other/a"} << "http://other/a";
    }
    void urlSplicing()
    {
        QFETCH(QStringList, parts);
        QTEST(ZelUtils::urlSplicing(parts), "address");
    }

    void escapedNamesStayInTheirFolder()
    {
        // The last name has 400 characters of three bytes each in UTF-8, 1200 bytes in all, while
        // common file systems allow 255 for a name. Escaping therefore has to shorten as well as
        // replace.
        const QString names[] = {"../../etc/passwd", "..", ".", "a\nb", "c:\\d", QString(400, QChar(0x8BFE))};
        for (const QString &name : names) {
            const QString escaped = ZelUtils::toPathEscaped(name);
            QVERIFY2(!escaped.contains('/') && !escaped.contains("..") && escaped != ".", qPrintable(escaped));
            // The file is really created, with a long ending, to show that the escaped name leaves
            // room for one.
            QFile file(escaped + "_18446744073709551615_temp.crypt");
            QVERIFY2(file.open(QIODevice::WriteOnly), qPrintable(file.errorString()));
            QVERIFY(file.remove());
        }
        // A name that does no harm stays as it is, including its space and its single dot.
        QCOMPARE(ZelUtils::toPathEscaped(QStringLiteral("Maths 1.b")), QStringLiteral("Maths 1.b"));
    }

    void codesLieTheRightWayUp()
    {
        const auto code = [](const QString &text) {
            return QImage::fromData(ZelUtils::genQrCode(text, 1, Qt::blue, "#FFFF00"));
        };
        const QImage picture = code("http://127.0.0.1/a");
        // With one pixel to a module, a code of 21 modules is 29 pixels wide, and its last module
        // lies at 24, which is 29 - 5.
        const int end = picture.width() - 5; // behind an edge of four
        const auto colour = [&picture](int x, int y) { return picture.pixelColor(x, y); };
        for (const QPoint corner : {QPoint(4, 4), QPoint(end, 4), QPoint(4, end)})
            QCOMPARE(colour(corner.x(), corner.y()), QColor(Qt::blue));
        QCOMPARE(colour(3, 3), QColor(Qt::yellow));
        // Only three corners have the square within a ring.
        QCOMPARE(colour(end - 1, 5), QColor(Qt::yellow));
        // The square within its ring measures seven modules, so the right one begins at end - 6. A
        // turned or mirrored code would have it in the bottom right corner and fail in the next
        // line.
        QVERIFY(picture.copy(4, 4, 7, 7) == picture.copy(end - 6, 4, 7, 7));
        QVERIFY(picture.copy(4, 4, 7, 7) != picture.copy(end - 6, end - 6, 7, 7));

        QVERIFY(code("").isNull());
        // 3000 letters are more than the largest QR code can hold, and the answer is no picture
        // instead of a cut one.
        QVERIFY(code(QString(3000, 'a')).isNull());
    }
};

QTEST_MAIN(ZelUtilsTest)
#include "tst_zelutils.moc"
