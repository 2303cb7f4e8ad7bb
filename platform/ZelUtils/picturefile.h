#pragma once

#include <QByteArray>

#include <memory>

class QIODevice;

/**
 * Picture files without the texts that a PNG can hold. A reader unpacks them even when it is only asked for the size,
 * and a few bytes hold gigabytes. Whoever makes a reader of his own for a file from outside gives it what comes from
 * here. Any thread.
 */
namespace PictureFile {

QByteArray withoutTexts(const QByteArray &picture);
/** Not open when the file can't be read. */
std::unique_ptr<QIODevice> open(const QString &path);
/** An icon may be a PNG, too. */
bool isIcon(const QByteArray &picture);

} // namespace PictureFile
