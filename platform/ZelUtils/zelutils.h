#pragma once

#include <QByteArray>
#include <QImage>
#include <QMessageBox>
#include <QPixmap>
#include <QSize>
#include <QString>
#include <QStringList>

class QDateTime;
class QImageReader;
class QScreen;
class QWidget;

/** Small functions that the classroom's programs share. */
namespace ZelUtils {

QString getMessageBoxTitle(QMessageBox::Icon icon);
/** The screen that shows the widget, or null. */
QScreen *screen(const QWidget *widget);

/**
 * Joins parts of an address with exactly one "/" between them. Empty parts add nothing; a part that is a full http(s)
 * address starts afresh.
 */
QString urlSplicing(const QStringList &parts);
/** Makes a name usable as one file name, or as a piece of one. */
QString toPathEscaped(const QString &name);
QString toString(const QDateTime &time, const QString &format);
bool isWin64();

/** Decodes a picture by its content, whatever its file was called. Null when the bytes are no picture to be trusted. */
QPixmap loadFromData(const QByteArray &bytes, bool applyOrientation = true);
/** The same, shrunk to fit into max. */
QPixmap loadFromData(const QByteArray &bytes, QSize max, bool applyOrientation = true);
/** The same on any thread: a large picture takes a second or more. */
QImage imageFromData(const QByteArray &bytes, QSize max = QSize(), bool applyOrientation = true);
/** What the file announces, without reading on. Empty when nobody should read on. */
QSize sizeFromData(const QByteArray &bytes);

/**
 * Whether a picture would unpack to more pixels than a whole class may have on its board; a few bytes can announce
 * gigabytes. Most JPGs are shrunk while they are read, so there the size to reach counts.
 */
bool hasTooManyPixels(const QImageReader &reader);

/**
 * The text as a PNG picture that phones read, one pixel for each module of the code. Empty for a text that is empty or
 * too long for a code.
 */
QByteArray genQrCode(const QString &text, int, const QColor &foreground, const QString &background);

/** Reports what a board holds when it is cleared, left or sent. */
void sendTrackBlackBoradItemEvent(int reason, int strokes, int pixels, int validPages, int visibleItems);

} // namespace ZelUtils
