/*
 * Shows a button's state by loading one of up to four SVG files and painting whatever is loaded.
 * Setters, hover events and the hold timer change the state and then call showPicture(), which
 * picks the file: disabled goes before active, active before hovered. The label and the fixed size
 * don't affect that choice; paint() and boundingRect() read them directly.
 */
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QSvgRenderer>

static constexpr int HoldMsec = 500;

RulerGaugeToolSvgItem::RulerGaugeToolSvgItem(const QString &file, QGraphicsItem *parent)
    : RulerGaugeToolSvgItem(file, file, file, QString(), parent)
{
    // The other constructor has just turned hovering on. With one file for every state it would
    // only load the same picture again.
    setAcceptHoverEvents(false);
}

RulerGaugeToolSvgItem::RulerGaugeToolSvgItem(const QString &normal, const QString &hover, const QString &disabled,
                                             const QString &active, QGraphicsItem *parent)
    : QGraphicsSvgItem(normal, parent)
    , m_labelFont("Arial")
    , m_normalFile(normal)
    , m_hoverFile(hover)
    , m_disabledFile(disabled)
    , m_activeFile(active)
{
    m_labelFont.setPixelSize(14);
    setCachingEnabled(false); // a new picture shows at once
    setAcceptHoverEvents(true);
    m_holdTimer.setSingleShot(true);
    m_holdTimer.setInterval(HoldMsec);
    connect(&m_holdTimer, &QTimer::timeout, this, &RulerGaugeToolSvgItem::onTimer);
}

void RulerGaugeToolSvgItem::setIconFiles(const QString &normal, const QString &hover, const QString &disabled,
                                         const QString &active)
{
    m_normalFile = normal;
    m_hoverFile = hover;
    m_disabledFile = disabled;
    m_activeFile = active;
    showPicture();
}

void RulerGaugeToolSvgItem::setLabel(const QFont &font, const QString &text)
{
    m_labelFont = font;
    m_labelText = text;
    update();
}

void RulerGaugeToolSvgItem::setButtonEnabled(bool enabled)
{
    setEnabled(enabled);
    showPicture();
}

void RulerGaugeToolSvgItem::setFixedSize(QSize size)
{
    // Has to come before the size changes, or the scene goes on working with the old bounds.
    prepareGeometryChange();
    m_fixedSize = size;
}

void RulerGaugeToolSvgItem::setActiveState(bool active)
{
    // Stops the timer even if the button isn't active yet. Let go after 200 ms, m_active is still
    // false; returning first would let the timer make the button active at 500 ms with nobody
    // holding it.
    if (!active)
        m_holdTimer.stop();
    if (m_active == active)
        return;
    m_active = active;
    showPicture();
}

void RulerGaugeToolSvgItem::onTimer()
{
    setActiveState(true);
}

QRectF RulerGaugeToolSvgItem::boundingRect() const
{
    // A size that was never set counts as empty, as does one with a zero side; the picture's own
    // size holds then.
    return m_fixedSize.isEmpty() ? QGraphicsSvgItem::boundingRect() : QRectF(QPointF(), m_fixedSize);
}

void RulerGaugeToolSvgItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (!renderer()->isValid())
        return;
    const QRectF box = boundingRect();
    if (m_isUpright) {
        // Turns the picture about its own middle against the tool: at a rotation of 30 degrees it
        // is painted at -30. The label below uses the same painter and stays upright with it. The
        // item must have a parent.
        painter->translate(box.center());
        painter->rotate(-parentItem()->rotation());
        painter->translate(-box.center());
    }
    if (elementId().isEmpty())
        renderer()->render(painter, box);
    else
        renderer()->render(painter, elementId(), box);
    if (m_labelText.isEmpty())
        return;
    const QFontMetricsF metrics(m_labelFont);
    QRectF place(0, 0, metrics.horizontalAdvance(m_labelText), metrics.height());
    place.moveCenter(box.center());
    painter->setFont(m_labelFont);
    painter->setPen(QPen(QColor("#6d6d6d"), 0));
    painter->drawText(place, Qt::AlignTop, m_labelText);
}

void RulerGaugeToolSvgItem::hoverEnterEvent(QGraphicsSceneHoverEvent *event)
{
    QGraphicsSvgItem::hoverEnterEvent(event);
    m_hovered = true;
    showPicture();
}

void RulerGaugeToolSvgItem::hoverLeaveEvent(QGraphicsSceneHoverEvent *event)
{
    QGraphicsSvgItem::hoverLeaveEvent(event);
    m_hovered = false;
    showPicture();
}

void RulerGaugeToolSvgItem::showPicture()
{
    if (!isEnabled())
        renderer()->load(m_disabledFile);
    else if (m_active && !m_activeFile.isEmpty())
        renderer()->load(m_activeFile);
    else
        renderer()->load(m_hovered ? m_hoverFile : m_normalFile);
    update();
}
