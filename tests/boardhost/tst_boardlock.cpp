/*
 * Checks when BoardLock gives a board to this program, by putting a lock file in its way that
 * seems to come from another one. The file's text names the owner's computer, its modification
 * time tells when the owner was last active, and flock() on an open handle stands for a program
 * that still runs. renew() takes or keeps the lock, and computer() names who has it.
 */
#include "boardlock.h"

#include <QTemporaryDir>
#include <QtTest>

#include <memory>
#include <sys/file.h>

/** Locks that other programs have left behind, still hold or take over. */
class TestBoardLock : public QObject
{
    Q_OBJECT

private slots:
    void boardsOfDeadProgramsAreFree_data()
    {
        const QString here = QSysInfo::machineHostName();
        const QString elsewhere = "elsewhere";
        QTest::addColumn<QString>("computer");
        QTest::addColumn<int>("secondsAgo");
        QTest::addColumn<bool>("isHeld");
        QTest::addColumn<bool>("isFree");
        QTest::newRow("killed while it made the lock") << QString() << 0 << false << true;
        QTest::newRow("killed") << here << 0 << false << true;
        // On this computer a held flock() keeps the board even after 3600 seconds. For another
        // computer age decides: 20 seconds is too fresh to take over, 3600 is old enough, held or
        // not.
        QTest::newRow("stopped for an hour") << here << 3600 << true << false;
        QTest::newRow("open elsewhere") << elsewhere << 20 << true << false;
        QTest::newRow("open elsewhere, on a disk without locks") << elsewhere << 20 << false << false;
        QTest::newRow("elsewhere, switched off") << elsewhere << 3600 << false << true;
        QTest::newRow("elsewhere, switched off, and the server still waits") << elsewhere << 3600 << true << true;
    }
    void boardsOfDeadProgramsAreFree()
    {
        QFETCH(QString, computer);
        QFETCH(int, secondsAgo);
        QFETCH(bool, isHeld);
        QFETCH(bool, isFree);
        QFile other(path());
        QVERIFY(other.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
        other.write(ownerOn(computer));
        // Set after the write, which would otherwise make the file new again.
        QVERIFY(
            other.setFileTime(QDateTime::currentDateTime().addSecs(-secondsAgo), QFileDevice::FileModificationTime));
        QCOMPARE(flock(other.handle(), isHeld ? LOCK_EX : LOCK_UN), 0);
        BoardLock lock(path());
        QCOMPARE(lock.renew(), isFree);
        QCOMPARE(lock.computer(), isFree ? QString() : computer);
    }

    void whoeverSleptLeavesTheBoardToOthers()
    {
        auto sleeper = std::make_unique<BoardLock>(path());
        QVERIFY(sleeper->renew());
        QCOMPARE(BoardLock(path()).computer(), QSysInfo::machineHostName());
        QFile other(path());
        QVERIFY(other.open(QIODevice::ReadWrite | QIODevice::Truncate | QIODevice::Unbuffered));
        other.write(ownerOn("elsewhere"));
        QVERIFY(!sleeper->renew());
        sleeper.reset();
        // Destroying a lock that was lost must leave the new owner's text alone.
        QVERIFY(other.seek(0));
        QCOMPARE(other.readAll(), ownerOn("elsewhere"));
    }

    void withoutAPlaceForTheLockThereIsNone()
    {
        BoardLock lock(m_folder.filePath("missing/board.lock"));
        QVERIFY(!lock.renew());
        QCOMPARE(lock.computer(), QString());
    }

private:
    QString path() const { return m_folder.filePath("board.lock"); }
    static QByteArray ownerOn(const QString &computer)
    {
        // An empty name gives an empty file, as when a program dies between creating the lock and
        // filling it.
        return computer.isEmpty() ? QByteArray() : "1\nboardhost\n" + computer.toUtf8() + '\n';
    }

    const QTemporaryDir m_folder;
};

QTEST_GUILESS_MAIN(TestBoardLock)
#include "tst_boardlock.moc"
