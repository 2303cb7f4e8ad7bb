/*
 * Draws one icon for each person in a map that subclasses fill and empty. Every change only asks
 * for a repaint, and since places are shares of a size, they stay right when the board is resized.
 */
#include "marker/markeroverlay.h"

#include "zelpainterlog.h"

#include <QPainter>

namespace {
constexpr int Offset = 14;
}

MarkerOverlay::MarkerOverlay(const QString &name, const QString &picture, QWidget *parent)
    : QWidget(parent)
    , m_picture(picture)
{
    if (m_picture.isNull())
        qCInfo(logBoard).noquote() << name << "load image failed";
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // The dot limits the rule to widgets of exactly this class, so the name has to match it.
    setStyleSheet(QStringLiteral(".%1{background: transparent; border: none; }").arg(name));
}

void MarkerOverlay::setMarker(quint64 person, QPointF place)
{
    m_markers.insert(person, place);
    update();
}

void MarkerOverlay::removeMarker(quint64 person)
{
    m_markers.remove(person);
    update();
}

void MarkerOverlay::paintEvent(QPaintEvent *event)
{
    QWidget::paintEvent(event);
    const QSize size = parentWidget() ? parentWidget()->size() : this->size();
    QPainter painter(this);
    for (const QPointF &place : qAsConst(m_markers)) {
        QRect area = m_picture.rect();
        // On a parent of 800 by 600, the place (0.5, 0.25) centres the icon on (414, 164).
        area.moveCenter({int(place.x() * size.width() + Offset), int(place.y() * size.height() + Offset)});
        painter.drawImage(area, m_picture);
    }
}

void MarkerOverlay::resizeEvent(QResizeEvent *event)
{
    update();
    QWidget::resizeEvent(event);
}
