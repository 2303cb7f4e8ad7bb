/*
 * Answers from what Qt knows and what the host has set: no pointer history, a scale taken from the
 * widget's screen, and a panel path kept in one string for the whole process.
 */
#include "input/zelnative.h"

#include <QScreen>
#include <QWidget>
#include <QWindow>

namespace {

QString thePanelDevice;

QScreen *screenOf(const QWidget *widget)
{
    if (!widget)
        return nullptr;
    const QWindow *window = widget->window()->windowHandle();
    // A top-level widget has no window handle until its native window is made; until then the
    // widget names its screen.
    return window ? window->screen() : widget->screen();
}

} // namespace

int ZelNative::pointerHistory(QPoint, QVector<QPoint> &newestFirst)
{
    newestFirst.clear();
    return -1;
}

double ZelNative::dpiScale(const QWidget *widget)
{
    const QScreen *screen = screenOf(widget);
    // 120 dots per inch give 1.25.
    return screen ? screen->logicalDotsPerInchX() / 96.0 : 1.0;
}

void ZelNative::setPanelDevice(const QString &path)
{
    thePanelDevice = path;
}

QString ZelNative::panelDevice()
{
    return thePanelDevice;
}
