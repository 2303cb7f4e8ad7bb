/*
 * Makes the data folder, narrows permissions to the owner, and takes locks with a short wait.
 */
#include "zel_guard/privatefiles.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QStandardPaths>

QString PrivateFiles::dataFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    QDir().mkpath(folder);
    protect(folder);
    return folder;
}

bool PrivateFiles::protect(const QString &path)
{
    QFile::Permissions owner = QFile::ReadOwner | QFile::WriteOwner;
    // A folder can be entered only with the execute right; without it even the owner couldn't
    // reach the files inside.
    if (QFileInfo(path).isDir())
        owner |= QFile::ExeOwner;
    return QFile::setPermissions(path, owner);
}

void PrivateFiles::lock(QLockFile &file)
{
    // Only the locks of programs that live can't be removed.
    if (!file.tryLock(1000) && file.error() == QLockFile::LockFailedError && file.removeStaleLockFile())
        file.tryLock();
}
