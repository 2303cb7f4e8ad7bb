/*
 * Answers questions about screens and touch devices by means of Qt alone. The composition point is
 * kept as a dynamic property of the window itself, and pointerHistory reports -1 with an empty
 * list.
 */
#include "ZelUtils/zelnative.h"

#include <QScreen>
#include <QTouchDevice>
#include <QVariant>
#include <QWidget>
#include <QWindow>

#include <algorithm>

namespace {

constexpr char CompositionPoint[] = "zelCompositionPoint";

QScreen *screenOf(const QWidget *widget)
{
    if (!widget)
        return nullptr;
    // The handle is null until the widget has a native window.
    const QWindow *window = widget->window()->windowHandle();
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
    // 144 dots per inch give 1.5; without a screen the scale is 1.
    return screen ? screen->logicalDotsPerInchX() / 96.0 : 1.0;
}

void ZelNative::setCompositionPoint(QWidget *window, QPoint point)
{
    if (window)
        window->setProperty(CompositionPoint, point);
}

QPoint ZelNative::compositionPoint(const QWidget *window)
{
    return window ? window->property(CompositionPoint).toPoint() : QPoint();
}

int ZelNative::digitizerFlags()
{
    const QList<const QTouchDevice *> devices = QTouchDevice::devices();
    // Becomes 1 or 0; touch pads do not count.
    return std::any_of(devices.begin(), devices.end(),
                       [](const QTouchDevice *device) { return device->type() == QTouchDevice::TouchScreen; });
}
