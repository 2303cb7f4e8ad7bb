#include "zel_guard/picturefile.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QtEndian>

namespace {

/** As many as a whole class may have on its board. */
const qint64 mostPixels = 60000000;
/** Of a JPG that is to appear bit by bit. Each takes as long as the whole picture, and a few bytes of the file. */
const int mostScans = 100;

bool hasTooManyScans(const QByteArray &picture)
{
    return picture.startsWith("\xFF\xD8") && picture.count("\xFF\xDA") > mostScans;
}

QByteArray bytesAt(QIODevice &file, qint64 from, int count)
{
    const qint64 position = file.pos();
    const QByteArray bytes = file.seek(from) ? file.read(count) : QByteArray();
    file.seek(position);
    return bytes;
}

/** Any other JPG is put together whole before it can be shrunk. */
bool isInOneScan(QIODevice &jpg)
{
    int components = 0;
    for (qint64 at = 2;;) {
        const QByteArray segment = bytesAt(jpg, at, 10);
        if (segment.size() < 10 || segment.at(0) != '\xFF')
            return false;
        const auto marker = quint8(segment.at(1));
        const bool isTable = marker == 0xC4 || marker == 0xC8 || marker == 0xCC;
        if (marker == 0xC0 || marker == 0xC1)
            components = segment.at(9);
        else if (marker > 0xC1 && marker <= 0xCF && !isTable)
            return false;
        else if (marker == 0xDA)
            return segment.at(4) == components;
        at += 2 + qFromBigEndian<quint16>(segment.constData() + 2);
    }
}

/** An icon may be a PNG, too. */
bool isIcon(const QByteArray &picture)
{
    return picture.startsWith(QByteArray("\0\0\1\0", 4)) || picture.startsWith(QByteArray("\0\0\2\0", 4));
}

/** What is unpacked to read the picture. A file can announce less. */
QSize sizeToRead(const QImageReader &reader)
{
    const QSize size = reader.size();
    if (!reader.device() || !reader.device()->isOpen())
        return size;
    const QByteArray head = bytesAt(*reader.device(), 0, 22);
    if (head.startsWith("\xFF\xD8"))
        return reader.scaledSize().isValid() && isInOneScan(*reader.device()) ? reader.scaledSize() : size;
    if (head.startsWith("GIF8") && head.size() >= 10) {
        // The picture lies on a screen with a size of its own.
        const auto number = [&head](int at) { return qFromLittleEndian<quint16>(head.constData() + at); };
        return size.expandedTo(QSize(number(6), number(8)));
    }
    if (isIcon(head) && head.size() == 22) {
        const QByteArray png = bytesAt(*reader.device(), qFromLittleEndian<quint32>(head.constData() + 18), 24);
        const auto number = [&png](int at) { return qFromBigEndian<qint32>(png.constData() + at); };
        return png.size() == 24 && png.startsWith("\x89PNG") ? QSize(number(16), number(20)) : size;
    }
    return size;
}

} // namespace

QByteArray PictureFile::withoutTexts(const QByteArray &picture)
{
    const QByteArray start("\x89PNG\r\n\x1A\n");
    const int entry = 18;
    const qint64 begin =
        isIcon(picture) && picture.size() >= entry + 4 ? qFromLittleEndian<quint32>(picture.constData() + entry) : 0;
    if (begin > picture.size() || picture.mid(int(begin), start.size()) != start)
        return picture;
    QByteArray kept;
    qint64 keptUntil = 0;
    const int frame = 12; // length, type and checksum
    for (qint64 at = begin + start.size(); at + frame <= picture.size();) {
        const auto type = QByteArray::fromRawData(picture.constData() + at + 4, 4);
        const qint64 end = at + frame + qFromBigEndian<quint32>(picture.constData() + at);
        if (type == "tEXt" || type == "zTXt" || type == "iTXt") {
            kept.append(picture.constData() + keptUntil, int(at - keptUntil));
            keptUntil = qMin<qint64>(end, picture.size());
        }
        at = end;
    }
    return keptUntil == 0 ? picture : kept + picture.mid(int(keptUntil));
}

std::unique_ptr<QIODevice> PictureFile::open(const QString &path)
{
    auto file = std::make_unique<QFile>(path);
    if (!file->open(QIODevice::ReadOnly))
        return file;
    const QByteArray head = file->peek(4);
    if (head != "\x89PNG" && !isIcon(head))
        return file;
    auto bytes = std::make_unique<QBuffer>();
    bytes->setData(withoutTexts(file->readAll()));
    bytes->open(QIODevice::ReadOnly);
    return bytes;
}

qint64 PictureFile::pixelsToRead(const QImageReader &reader)
{
    const QSize size = sizeToRead(reader);
    const bool isDeep = reader.imageFormat() == QImage::Format_RGBA64 || reader.imageFormat() == QImage::Format_RGBX64;
    return qint64(size.width()) * size.height() * (isDeep ? 2 : 1);
}

bool PictureFile::hasTooManyPixels(const QImageReader &reader)
{
    return pixelsToRead(reader) > mostPixels;
}

QSize PictureFile::sizeFromData(const QByteArray &bytes)
{
    QBuffer buffer;
    buffer.setData(withoutTexts(bytes));
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    return reader.format().startsWith("svg") || hasTooManyPixels(reader) ? QSize() : sizeToRead(reader);
}

QPixmap PictureFile::pixmapFromData(const QByteArray &bytes, bool applyOrientation)
{
    return pixmapFromData(bytes, QSize(), applyOrientation);
}

QPixmap PictureFile::pixmapFromData(const QByteArray &bytes, QSize max, bool applyOrientation)
{
    return QPixmap::fromImage(imageFromData(bytes, max, applyOrientation));
}

QImage PictureFile::imageFromData(const QByteArray &bytes, QSize max, bool applyOrientation)
{
    QBuffer buffer;
    buffer.setData(withoutTexts(bytes));
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(applyOrientation);
    if (max.isValid() && !max.isEmpty()) {
        // The reader scales before it turns the picture, so a picture on its side gets a box on its side.
        const bool onItsSide = applyOrientation && reader.transformation() & QImageIOHandler::TransformationRotate90;
        const QSize box = onItsSide ? max.transposed() : max;
        const QSize size = reader.size();
        if (size.width() > box.width() || size.height() > box.height())
            reader.setScaledSize(size.scaled(box, Qt::KeepAspectRatio).expandedTo(QSize(1, 1)));
    }
    // SVG paints pictures from the disk of whoever opens it.
    if (reader.format().startsWith("svg") || hasTooManyPixels(reader) || hasTooManyScans(bytes))
        return QImage();
    QImage picture = reader.read();
    // Some formats tell their size only after reading.
    if (max.isValid() && !max.isEmpty() && (picture.width() > max.width() || picture.height() > max.height()))
        picture = picture.scaled(max, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    return picture;
}
