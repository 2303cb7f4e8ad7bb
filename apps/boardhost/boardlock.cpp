#include "boardlock.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QSysInfo>
#include <QTemporaryFile>

#include <algorithm>
#include <cerrno>
#include <sys/file.h>
#include <sys/stat.h>

static constexpr qint64 SecondsToLive = 60;

BoardLock::BoardLock(const QString &path)
    : m_file(path)
{
    const bool isFree = open();
    if (!m_file.isOpen())
        return;
    const QString thisComputer = QSysInfo::machineHostName();
    const QString computer = QString::fromUtf8(m_file.readAll().split('\n').value(2));
    const bool isHere = computer.isEmpty() || computer == thisComputer;
    bool isTaken = isHere ? !isFree : isRecent();
    if (!isTaken && !isFree) { // the server still waits for a computer that was switched off
        m_file.remove();
        isTaken = !open();
    }
    if (isTaken) {
        m_computer = isHere ? thisComputer : computer;
        m_file.close();
        return;
    }
    // As Qt's lock files have it, which programs from before an update still hold.
    const QByteArray owner = QStringLiteral("%1\n%2\n%3\n")
                                 .arg(QCoreApplication::applicationPid())
                                 .arg(QCoreApplication::applicationName(), thisComputer)
                                 .toUtf8();
    m_file.seek(0);
    m_file.resize(std::max(m_file.write(owner), qint64(0)));
    m_file.seek(0);
    m_owner = m_file.readAll(); // a full disk may have taken nothing
}

BoardLock::~BoardLock()
{
    if (renew())
        m_file.resize(0);
}

/** False if another program has the file. It is closed where there are no locks. */
bool BoardLock::open()
{
    if (!m_file.open(QIODevice::ReadWrite | QIODevice::Unbuffered))
        return false;
    const bool isFree = flock(m_file.handle(), LOCK_EX | LOCK_NB) == 0;
    if (!isFree && errno != EWOULDBLOCK)
        m_file.close();
    return isFree;
}

/** By the clock of the disk, which all computers share. */
bool BoardLock::isRecent() const
{
    QTemporaryFile present(m_file.fileName());
    const QDateTime now =
        present.open() ? present.fileTime(QFileDevice::FileModificationTime) : QDateTime::currentDateTime();
    return qAbs(m_file.fileTime(QFileDevice::FileModificationTime).secsTo(now)) < SecondsToLive;
}

bool BoardLock::renew()
{
    if (!m_file.isOpen())
        return false;
    QFile present(m_file.fileName());
    if (present.open(QIODevice::ReadOnly) && present.readAll() != m_owner)
        return false;
    futimens(m_file.handle(), nullptr);
    return true;
}
