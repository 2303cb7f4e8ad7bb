/*
 * Gathers stateless helpers for texts, addresses, file names, dates and pictures, and one report
 * that is handed on to ZelTrack. The text helpers build a new string from their input and leave
 * the input alone. Input that gives no result comes back as an empty value or null, so callers
 * test for that instead of catching errors.
 */
#include "ZelUtils/zelutils.h"

#include "ZelUtils/zeltrack.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDateTime>
#include <QImage>
#include <QLocale>
#include <QScreen>
#include <QSysInfo>
#include <QWidget>

#include <qrencode.h>

#include <memory>

namespace {

/** Leaves room for a number and a suffix within the 255 bytes that file systems allow. */
const int longestEscapedName = 180;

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
    // Information and NoIcon both end here.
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
    // Going by whole code points keeps a surrogate pair together when the name is cut.
    for (uint point : name.toUcs4()) {
        // The test for ASCII comes before the lookup because QChar holds only 16 bits, and a
        // larger point could pass for a forbidden sign.
        const bool bad = point < 32 || point == 127 || (point < 128 && forbidden.contains(QChar(point)));
        const QString letter = bad ? QStringLiteral("_") : QString::fromUcs4(&point, 1);
        bytes += letter.toUtf8().size();
        // The sum is checked before the letter is added, so the result has at most 180 bytes of
        // UTF-8: sixty letters of three bytes fit, the next one is dropped.
        if (bytes > longestEscapedName)
            break;
        escaped += letter;
    }
    // Each dot becomes one underscore, so the length still holds after the cut. "..." turns into
    // "__."; a name that is only "." is caught below, and an empty one stays empty.
    escaped.replace(QLatin1String(".."), QLatin1String("__"));
    return escaped == QLatin1String(".") ? QStringLiteral("_") : escaped;
}

QString toString(const QDateTime &time, const QString &format)
{
    // The C locale keeps names of months and days in English whatever language the user has set.
    return QLocale::c().toString(time, format);
}

bool isWin64()
{
    return QSysInfo::currentCpuArchitecture().endsWith(QLatin1String("64"));
}

QByteArray genQrCode(const QString &text, int, const QColor &foreground, const QString &background)
{
    constexpr int Edge = 4; // modules; readers want as many around a code
    if (text.isEmpty())
        return QByteArray();
    // Version 0 lets the library take the smallest code that fits. The result is null when the
    // text is too long, and the pointer frees it on every way out.
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeString(text.toUtf8(), 0, QR_ECLEVEL_M, QR_MODE_8, 1), &QRcode_free);
    if (!code)
        return QByteArray();
    // The margin counts on both sides: a code of 21 modules gives a picture 29 pixels wide.
    QImage picture(code->width + 2 * Edge, code->width + 2 * Edge, QImage::Format_RGB32);
    picture.fill(QColor(background));
    // The modules lie row by row, and the lowest bit tells a dark one. With a width of 21, index
    // 22 is column 1 of row 1 and lands on pixel (5, 5).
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
