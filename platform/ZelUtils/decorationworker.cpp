/*
 * Filters the events of a widget and draws a background at each paint event, before the widget's
 * own painting. A loaded picture wins over the drawn rectangle, and both setters ask for a
 * repaint.
 */
#include "ZelUtils/decorationworker.h"

#include <QEvent>
#include <QPainter>
#include <QWidget>
#include <qdrawutil.h>

DecorationWorker::DecorationWorker(QWidget *widget, Image image, int left, int top, int right, int bottom)
    : QObject(widget)
    , m_widget(widget)
    , m_margins(left, top, right, bottom)
    , m_image(image)
{
    widget->installEventFilter(this);
}

DecorationWorker::~DecorationWorker() = default;

void DecorationWorker::setBackgorundImage(Image image)
{
    m_image = image;
    // Without this an earlier picture would still hide the chosen image.
    m_picture = {};
    m_widget->update();
}

void DecorationWorker::setBackgorundImage(const QString &path)
{
    // A failed load leaves a null pixmap, so the rectangle is drawn instead.
    m_picture.load(path);
    m_widget->update();
}

bool DecorationWorker::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::Paint)
        return false;
    // The painter ends with this function, which frees the widget for its own painter.
    QPainter painter(m_widget);
    if (!m_picture.isNull()) {
        qDrawBorderPixmap(&painter, m_widget->rect(), m_margins, m_picture);
        return false;
    }
    constexpr double Radius = 6;
    const bool light = m_image == LightRoundRectImage;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(light ? QColor(0xC3, 0xC3, 0xC3) : QColor(255, 255, 255, 20));
    painter.setBrush(light ? QColor(Qt::white) : QColor(47, 47, 47, 242));
    // Half a pixel inwards keeps the whole outline inside: a width of 100 is drawn from 0.5 to
    // 99.5.
    painter.drawRoundedRect(QRectF(m_widget->rect()).adjusted(0.5, 0.5, -0.5, -0.5), Radius, Radius);
    return false;
}
