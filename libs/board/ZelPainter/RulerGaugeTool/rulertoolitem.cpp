/*
 * Supplies the ruler's geometry and painting; the handling of presses is inherited. The item's
 * rectangle consists of an unpainted strip on top and the body below it, and the drawing edge is
 * the line between them. Nearly everything here derives from rect() through body(), so a new width
 * moves the buttons, the edge and the scale together. place() and setPlace() speak of the body
 * alone, without the strip.
 */
#include "RulerGaugeTool/rulertoolitem.h"

#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelUtils/aisignals.h"

#include <QGraphicsSceneMouseEvent>
#include <QPainter>

static constexpr int ButtonSize = 44;

RulerToolItem::RulerToolItem(RulerGaugeToolScene *scene)
    : StraightEdgeToolItem(scene)
{
    m_type = RulerTool;
    m_minWidth = 420;
    m_maxWidth = 1260;
    setRect(0, 0, 660, m_buttonStripHeight + 120);
    updateButtons();
    // The base constructor can't do this, as its virtual calls wouldn't reach this class yet. The
    // rectangle has to be set before, since the button places derive from it.
    layoutButtons();
    connect(AISignals::instance(), &AISignals::controlRuler, this, &RulerToolItem::onControlRuler);
}

void RulerToolItem::onControlRuler(bool open, bool &, QString &)
{
    if (!open)
        requestClose();
}

// Geometry

QRectF RulerToolItem::body() const
{
    return rect().adjusted(0, m_buttonStripHeight, 0, 0);
}

// With a pen the strip above the edge belongs to the ruler, so that a press just beside the edge
// reaches it and draws. Otherwise that press is left to whatever lies below.
QPainterPath RulerToolItem::shape() const
{
    QPainterPath path;
    path.addRect(m_scene->hasPen() ? rect() : body());
    return path;
}

QRectF RulerToolItem::buttonRect(double left) const
{
    return {left, body().bottom() - ButtonSize - 12, ButtonSize, ButtonSize};
}

QRectF RulerToolItem::closeButtonRect() const
{
    return buttonRect(m_scaleMargin);
}

QRectF RulerToolItem::resizeButtonRect() const
{
    // At a width of 660 the button starts at (660 - 44) / 2 = 308 and its middle is at 330.
    return buttonRect((body().width() - ButtonSize) / 2);
}

QRectF RulerToolItem::rotateButtonRect() const
{
    return buttonRect(body().right() - m_scaleMargin - ButtonSize);
}

QRectF RulerToolItem::place() const
{
    return {pos() + body().topLeft(), body().size()};
}

// The reverse of place(). The rectangle comes first, because body() and fixedPoint() are taken
// from it. The ruler turns about the body's upper left corner, so that corner lies at the given
// place whatever the rotation, which comes from m_rotation and not from the argument.
void RulerToolItem::setPlace(const QRectF &place)
{
    setRect(0, 0, place.width(), place.height() + m_buttonStripHeight);
    setTransformOriginPoint(fixedPoint());
    setRotation(m_rotation);
    setPos(place.topLeft() - body().topLeft());
}

bool RulerToolItem::isBody(QPointF pos) const
{
    return body().contains(pos);
}

QPointF RulerToolItem::dragAnchor() const
{
    return body().center();
}

QPointF RulerToolItem::fixedPoint() const
{
    return body().topLeft();
}

void RulerToolItem::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // Each move reckons from this width and not from the last one, so rounding and the limits
    // don't add up over a drag.
    m_widthAtPress = rect().width();
    StraightEdgeToolItem::mousePressEvent(event);
}

/** The button stands in the middle and stays under the pointer: the ruler grows by twice the way. */
void RulerToolItem::resizeWith(const QGraphicsSceneMouseEvent *event)
{
    // From 660, a pointer 50 to the right gives 760; the button's middle goes from 330 to 380,
    // just as far as the pointer. Positions are the item's own, so this also holds for a turned
    // ruler.
    const double width = m_widthAtPress + 2.0 * (event->pos().x() - m_pressPos.x());
    setRect(0, 0, qBound(m_minWidth, double(int(width)), m_maxWidth), rect().height());
}

// Lines along the edge

bool RulerToolItem::isAtEdge(QPointF pos) const
{
    // Reaches as far below the edge as above it, and one millimetre of the scale past both ends.
    // With a pen, a press on this upper part of the body therefore draws instead of moving the
    // ruler.
    return QRectF(-m_pixelsPerMm, 0, rect().width() + 2 * m_pixelsPerMm, 2 * m_buttonStripHeight).contains(pos);
}

QPointF RulerToolItem::startAlongEdge(QPointF pos)
{
    return pointAlongEdge(pos);
}

QPointF RulerToolItem::pointAlongEdge(QPointF pos) const
{
    // Only x follows the pointer; the fixed y keeps the line straight and beside the edge by the
    // pen's offset. x isn't limited to the ruler's length.
    return {pos.x(), body().top() - penOffset()};
}

double RulerToolItem::lengthAlongEdge(QPointF pos) const
{
    return qAbs(pos.x() - m_pressPos.x());
}

// Painting

void RulerToolItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QRectF body = this->body();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(bodyColor());
    painter->drawRoundedRect(body, m_cornerRadius, m_cornerRadius);

    const QRectF band(body.topLeft(), QSizeF(body.width(), m_gradientHeight));
    QLinearGradient shade(band.topLeft(), band.bottomLeft());
    shade.setColorAt(0, shadeTopColor());
    shade.setColorAt(1, shadeBottomColor());
    painter->fillRect(band, shade);

    // The scale keeps its margin at both ends, 600 of 660 units being left for it. A last step
    // that doesn't fit whole is dropped.
    const int ticks = int((body.width() - 2 * m_scaleMargin) / m_pixelsPerMm);
    const auto placeTick = [this, body](int tick, int length) {
        const double x = body.left() + m_scaleMargin + m_pixelsPerMm * tick;
        return QLineF(x, body.top(), x, body.top() + length);
    };
    paintScale(painter, ticks, placeTick, [painter, body](const QString &number, QLineF tick, QSizeF size) {
        const QPointF corner(tick.x2() - size.width() / 2, tick.y2() + 5.0);
        // A number is centred under its tick and left out if its right half would stick out of the
        // body.
        if (body.right() > tick.x2() + size.width() / 2)
            painter->drawText(QRectF(corner, size), Qt::AlignVCenter, number);
    });
    paintLabel(painter, {94, closeButtonRect().center().y() - 15, 100, 30});
}
