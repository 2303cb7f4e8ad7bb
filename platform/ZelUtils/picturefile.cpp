/*
 * Copies a PNG without its text chunks, also when it lies inside an icon. open() looks at the
 * first bytes and sends only PNGs and icons through withoutTexts(); others are read straight from
 * the file.
 */
#include "ZelUtils/picturefile.h"

#include <QBuffer>
#include <QFile>
#include <QtEndian>

bool PictureFile::isIcon(const QByteArray &picture)
{
    return picture.startsWith(QByteArray("\0\0\1\0", 4)) || picture.startsWith(QByteArray("\0\0\2\0", 4));
}

QByteArray PictureFile::withoutTexts(const QByteArray &picture)
{
    const QByteArray start("\x89PNG\r\n\x1A\n");
    const int entry = 18;
    // In an icon the picture's position comes from the file itself, so the next check rejects one
    // beyond the end.
    const qint64 begin =
        isIcon(picture) && picture.size() >= entry + 4 ? qFromLittleEndian<quint32>(picture.constData() + entry) : 0;
    if (begin > picture.size() || picture.mid(int(begin), start.size()) != start)
        return picture;
    QByteArray kept;
    qint64 keptUntil = 0;
    const int frame = 12; // length, type and checksum
    for (qint64 at = begin + start.size(); at + frame <= picture.size();) {
        const auto type = QByteArray::fromRawData(picture.constData() + at + 4, 4);
        // The stored length covers only the data: a chunk at 33 with 5 bytes of data ends at 33 +
        // 12 + 5 = 50. 64 bits keep a huge length from overflowing.
        const qint64 end = at + frame + qFromBigEndian<quint32>(picture.constData() + at);
        if (type == "tEXt" || type == "zTXt" || type == "iTXt") {
            kept.append(picture.constData() + keptUntil, int(at - keptUntil));
            // A text chunk that claims more than there is drops the rest of the file.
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
    // Peeking leaves the position at 0, so the reader gets the file from its first byte.
    const QByteArray head = file->peek(4);
    if (head != "\x89PNG" && !isIcon(head))
        return file;
    auto bytes = std::make_unique<QBuffer>();
    bytes->setData(withoutTexts(file->readAll()));
    bytes->open(QIODevice::ReadOnly);
    return bytes;
}
