#include "ZelUtils/zelutils.h"

#include "ZelUtils/picturefile.h"
#include "ZelUtils/zeltrack.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDateTime>
#include <QImageReader>
#include <QLocale>
#include <QScreen>
#include <QSysInfo>
#include <QWidget>
#include <QtEndian>

#include <qrencode.h>

#include <memory>

namespace {

/** Leaves room for a number and a suffix within the 255 bytes that file systems allow. */
const int longestEscapedName = 180;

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
    if (PictureFile::isIcon(head) && head.size() == 22) {
        const QByteArray png = bytesAt(*reader.device(), qFromLittleEndian<quint32>(head.constData() + 18), 24);
        const auto number = [&png](int at) { return qFromBigEndian<qint32>(png.constData() + at); };
        return png.size() == 24 && png.startsWith("\x89PNG") ? QSize(number(16), number(20)) : size;
    }
    return size;
}

bool isWebAddress(const QString &text)
{
    return text.startsWith(QLatin1String("http://"), Qt::CaseInsensitive) ||
           text.startsWith(QLatin1String("https://"), Qt::CaseInsensitive);
}

} // namespace

namespace ZelUtils {

QString getMessageBoxTitle(QMessageBox::Icon icon)
{
    switch (icon) {
    case QMessageBox::Question:
        return QCoreApplication::translate("ZelUtils", "Question");
    case QMessageBox::Warning:
        return QCoreApplication::translate("ZelUtils", "Warning");
    case QMessageBox::Critical:
        return QCoreApplication::translate("ZelUtils", "Error");
    default:
        return QCoreApplication::translate("ZelUtils", "Information");
    }
}

QScreen *screen(const QWidget *widget)
{
    return widget ? widget->screen() : nullptr;
}

QString urlSplicing(const QStringList &parts)
{
    QString address;
    for (const QString &part : parts) {
        if (part.isEmpty())
            continue;
        if (address.isEmpty() || isWebAddress(part)) {
            address = part;
            continue;
        }
        while (address.endsWith(QLatin1Char('/')))
            address.chop(1);
        int start = 0;
        while (start < part.size() && part[start] == QLatin1Char('/'))
            ++start;
        address += QLatin1Char('/') + part.mid(start);
    }
    return address;
}

QString toPathEscaped(const QString &name)
{
    static const QString forbidden = QStringLiteral("/\\:*?\"<>|");
    QString escaped;
    int bytes = 0;
    for (uint point : name.toUcs4()) {
        const bool bad = point < 32 || point == 127 || (point < 128 && forbidden.contains(QChar(point)));
        const QString letter = bad ? QStringLiteral("_") : QString::fromUcs4(&point, 1);
        bytes += letter.toUtf8().size();
        if (bytes > longestEscapedName)
            break;
        escaped += letter;
    }
    escaped.replace(QLatin1String(".."), QLatin1String("__"));
    return escaped == QLatin1String(".") ? QStringLiteral("_") : escaped;
}

QString toString(const QDateTime &time, const QString &format)
{
    return QLocale::c().toString(time, format);
}

bool isWin64()
{
    return QSysInfo::currentCpuArchitecture().endsWith(QLatin1String("64"));
}

bool hasTooManyPixels(const QImageReader &reader)
{
    const QSize size = sizeToRead(reader);
    const bool isDeep = reader.imageFormat() == QImage::Format_RGBA64 || reader.imageFormat() == QImage::Format_RGBX64;
    return qint64(size.width()) * size.height() * (isDeep ? 2 : 1) > mostPixels;
}

QSize sizeFromData(const QByteArray &bytes)
{
    QBuffer buffer;
    buffer.setData(PictureFile::withoutTexts(bytes));
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    return reader.format().startsWith("svg") || hasTooManyPixels(reader) ? QSize() : reader.size();
}

QPixmap loadFromData(const QByteArray &bytes, bool applyOrientation)
{
    return loadFromData(bytes, QSize(), applyOrientation);
}

QPixmap loadFromData(const QByteArray &bytes, QSize max, bool applyOrientation)
{
    return QPixmap::fromImage(imageFromData(bytes, max, applyOrientation));
}

QImage imageFromData(const QByteArray &bytes, QSize max, bool applyOrientation)
{
    QBuffer buffer;
    buffer.setData(PictureFile::withoutTexts(bytes));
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

QByteArray genQrCode(const QString &text, int, const QColor &foreground, const QString &background)
{
    constexpr int Edge = 4; // modules; readers want as many around a code
    if (text.isEmpty())
        return QByteArray();
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeString(text.toUtf8(), 0, QR_ECLEVEL_M, QR_MODE_8, 1), &QRcode_free);
    if (!code)
        return QByteArray();
    QImage picture(code->width + 2 * Edge, code->width + 2 * Edge, QImage::Format_RGB32);
    picture.fill(QColor(background));
    for (int i = 0; i < code->width * code->width; ++i) {
        if (code->data[i] & 1)
            picture.setPixelColor(Edge + i % code->width, Edge + i / code->width, foreground);
    }
    QBuffer file;
    picture.save(&file, "PNG");
    return file.data();
}

void sendTrackBlackBoradItemEvent(int reason, int strokes, int pixels, int validPages, int visibleItems)
{
    ZelTrack::instance()->track(QStringLiteral("BlackBoardItems"), {{QStringLiteral("reason"), reason},
                                                                    {QStringLiteral("stroke_count"), strokes},
                                                                    {QStringLiteral("pixmap_pixels"), pixels},
                                                                    {QStringLiteral("valid_pages"), validPages},
                                                                    {QStringLiteral("visible_items"), visibleItems}});
}

} // namespace ZelUtils
