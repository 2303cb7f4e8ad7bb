/*
 * Provides the neutral versions of cipher and gzip, and the picture loading as static functions.
 * loadFromPath asks the reader for the size first and lets it scale while decoding; if the reader
 * cannot read the file, it falls back on loadPixmap and scales afterwards. Both open files through
 * PictureFile and give a null pixmap for a picture with too many pixels.
 */
#include "interface/zelmix.h"

#include "zelpainterlog.h"

#include "zel_guard/picturefile.h"

#include <QDebug>
#include <QFile>
#include <QImageReader>

#include <ctime>

ZelMix::ZelMix() = default;
ZelMix::~ZelMix() = default;

QByteArray ZelMix::crypt(QByteArray bytes)
{
    return bytes;
}

// Uses the virtual crypt, so a subclass that overrides only that one changes files too. An
// unreadable file and an empty one both give an empty array here.
QByteArray ZelMix::cryptFile(const QString path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        qCInfo(logDocuments) << "cryptFile: read file error " << file.errorString();
        return QByteArray();
    }
    return crypt(file.readAll());
}

QByteArray ZelMix::GZipCompress(QByteArray &bytes)
{
    return bytes;
}

QByteArray ZelMix::GZipUnCompress(QByteArray &bytes)
{
    return bytes;
}

qint64 ZelMix::currentTime()
{
    return std::time(nullptr);
}

bool ZelMix::hasDocumentKey()
{
    return true;
}

QPixmap ZelMix::loadFromPath(const QString &path, QSize max)
{
    const int width = max.width();
    const std::unique_ptr<QIODevice> file = PictureFile::open(path);
    // The reader only borrows the device, which is declared first and so outlives it.
    QImageReader reader(file.get());
    reader.setAutoTransform(true);
    if (reader.canRead()) {
        // The reader scales before it turns the picture, so the size to reach is turned back for it.
        const bool onItsSide = reader.transformation() & QImageIOHandler::TransformationRotate90;
        const QSize shown = onItsSide ? reader.size().transposed() : reader.size();
        if (width >= 1 && shown.height() >= 1 && shown.width() > width) {
            // With width 1000, a picture shown as 3000 x 4000 becomes 1000 x 1333; stored on its
            // side, the reader is given 1333 x 1000. At least one pixel of height is kept for very
            // flat pictures.
            const QSize scaled(width, qMax(1, int(width * (double(shown.height()) / shown.width()))));
            reader.setScaledSize(onItsSide ? scaled.transposed() : scaled);
        }
        return PictureFile::hasTooManyPixels(reader) ? QPixmap() : QPixmap::fromImageReader(&reader);
    }

    const QPixmap pixmap = loadPixmap(path);
    if (pixmap.isNull())
        return pixmap;
    // The height of max is replaced to fit the width: 2000 x 1000 with width 500 becomes 500 x
    // 250.
    if (width >= 1 && pixmap.width() > width)
        max.setHeight(qMax(1, int(width * (double(pixmap.height()) / pixmap.width()))));
    return pixmap.scaled(max, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

QPixmap ZelMix::loadPixmap(const QString &path)
{
    // Each attempt opens the file anew, so the second one reads from the beginning.
    const auto load = [&path](bool byContent) {
        const std::unique_ptr<QIODevice> file = PictureFile::open(path);
        QImageReader reader(file.get());
        reader.setDecideFormatFromContent(byContent);
        reader.setAutoTransform(true);
        return PictureFile::hasTooManyPixels(reader) ? QPixmap() : QPixmap::fromImageReader(&reader);
    };
    const QPixmap pixmap = load(false);
    return pixmap.isNull() ? load(true) : pixmap;
}
