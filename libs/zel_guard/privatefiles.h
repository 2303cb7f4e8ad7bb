#pragma once

#include <QString>

class QLockFile;

/** Settings, kept boards and the key to them are nobody's business but their owner's. Any thread. */
namespace PrivateFiles {

/** The program's folder for the user's data. It is there, and other users can't look into it. */
QString dataFolder();
/** Takes a file or folder away from all other users. */
bool protect(const QString &path);
/**
 * For work that takes no second. Qt itself waits half a minute, and on a full disk for ever, for a program that was
 * killed while it made the lock, and for a computer that is gone.
 */
void lock(QLockFile &file);

} // namespace PrivateFiles
