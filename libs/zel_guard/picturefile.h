#pragma once

#include <QByteArray>
#include <QImage>
#include <QPixmap>
#include <QSize>

#include <memory>

class QIODevice;
class QImageReader;

/** Pictures from outside: a few bytes can unpack to gigabytes, or show files of this machine. */
namespace PictureFile {

/** Decodes a picture by its content, whatever its file was called. Null when the bytes are no picture to be trusted. */
QPixmap pixmapFromData(const QByteArray &bytes, bool applyOrientation = true);
/** The same, shrunk to fit into max. */
QPixmap pixmapFromData(const QByteArray &bytes, QSize max, bool applyOrientation = true);
/** The same on any thread: a large picture takes a second or more. */
QImage imageFromData(const QByteArray &bytes, QSize max = QSize(), bool applyOrientation = true);
/** What the file announces, without reading on. Empty when nobody should read on. Any thread. */
QSize sizeFromData(const QByteArray &bytes);

/** What is unpacked to read the picture. Most JPGs are shrunk meanwhile: there it is the size to reach. */
qint64 pixelsToRead(const QImageReader &reader);
/** Whether those are more than a whole class may have on its board. */
bool hasTooManyPixels(const QImageReader &reader);

/**
 * The file without the texts that a PNG can hold, which a reader unpacks even when it is only asked for the size.
 * Whoever makes a reader of his own for a file from outside gives it what comes from here.
 */
QByteArray withoutTexts(const QByteArray &picture);
/** Not open when the file can't be read. */
std::unique_ptr<QIODevice> open(const QString &path);

} // namespace PictureFile
