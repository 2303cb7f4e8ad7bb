#pragma once

#include <QByteArray>
#include <QMessageBox>
#include <QString>
#include <QStringList>

class QDateTime;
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

/**
 * The text as a PNG picture that phones read, one pixel for each module of the code. Empty for a text that is empty or
 * too long for a code.
 */
QByteArray genQrCode(const QString &text, int, const QColor &foreground, const QString &background);

/** Reports what a board holds when it is cleared, left or sent. */
void sendTrackBlackBoradItemEvent(int reason, int strokes, int pixels, int validPages, int visibleItems);

} // namespace ZelUtils
