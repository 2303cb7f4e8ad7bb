#pragma once

#include <QString>

/** Settings, kept boards and the key to them are nobody's business but their owner's. Any thread. */
namespace PrivateFiles {

/** The program's folder for the user's data. It is there, and other users can't look into it. */
QString dataFolder();
/** Takes a file or folder away from all other users. */
bool protect(const QString &path);

} // namespace PrivateFiles
