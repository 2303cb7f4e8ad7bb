/*
 * Lays out and paints the set squares. The geometry derives from rect(): triangleRect() takes a
 * margin off each side, and corners, hypotenuse, button places and scales are worked out from that
 * on each call. The subclass constructors fill in measures and limits, then call setSize() and lay
 * out the buttons. place() and setPlace() convert between the item's position and that of the
 * right angle, which is what others see.
 */
#include "RulerGaugeTool/triangletoolitem.h"

#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelUtils/aisignals.h"

#include <QPainter>
#include <QtMath>

#include <cmath>

static constexpr int ButtonSize = 44;

TriangleToolItem::TriangleToolItem(RulerGaugeToolScene *scene)
    : StraightEdgeToolItem(scene)
{}

RightTriangleToolItem::RightTriangleToolItem(RulerGaugeToolScene *scene)
    : TriangleToolItem(scene)
{
    const double margins = 2 * m_buttonStripHeight;
    // hypotenuseAngle() already gives 30 here, because in this constructor's body the object is a
    // RightTriangleToolItem; the base constructors could not ask for it. The limits apply to the
    // whole rect, but the slope only to the triangle: 513 * tan 30 is 296, and the margins are
    // added afterwards.
    const double slope = std::tan(qDegreesToRadians(hypotenuseAngle()));
    m_type = SetSquare30Tool;
    m_leftScaleStart = 30;
    m_leftScaleEnd = 86;
    m_hypotenuseScaleStart = 82;
    m_hypotenuseScaleEnd = 150;
    m_bottomScaleStart = 30;
    m_bottomScaleEnd = 171;
    m_buttonInset = 100;
    m_buttonSpacing = 200;
    m_minWidth = 513 + margins;
    m_minHeight = 513 * slope + margins;
    m_maxWidth = 1032 + margins;
    m_maxHeight = 1032 * slope + margins;
    setSize({661, 400});
    updateButtons();
    layoutButtons();
    connect(AISignals::instance(), &AISignals::controlTriRuler, this, &RightTriangleToolItem::onControlTriRuler);
}

IsoscelesRightTriangleToolItem::IsoscelesRightTriangleToolItem(RulerGaugeToolScene *scene)
    : TriangleToolItem(scene)
{
    m_type = SetSquare45Tool;
    m_leftScaleStart = 30;
    m_leftScaleEnd = 100;
    m_hypotenuseScaleStart = 92;
    m_hypotenuseScaleEnd = 92;
    m_bottomScaleStart = 30;
    m_bottomScaleEnd = 100;
    m_buttonInset = 60;
    m_buttonSpacing = 200;
    // At 45 degrees the margins cancel out in resizeWith(), so the rect stays as high as it is
    // wide and one limit serves both.
    m_minWidth = m_minHeight = 420;
    m_maxWidth = m_maxHeight = 666;
    setSize({444, 444});
    updateButtons();
    layoutButtons();
    connect(AISignals::instance(), &AISignals::controlIsoTriRuler, this,
            &IsoscelesRightTriangleToolItem::onControlIsoTriRuler);
}

void RightTriangleToolItem::onControlTriRuler(bool open, bool &, QString &)
{
    if (!open)
        requestClose();
}

void IsoscelesRightTriangleToolItem::onControlIsoTriRuler(bool open, bool &, QString &)
{
    if (!open)
        requestClose();
}

// Geometry

QRectF TriangleToolItem::triangleRect() const
{
    // The strip left free around the triangle; with a pen, shape() takes it in as well.
    const double margin = m_buttonStripHeight;
    return rect().adjusted(margin, margin, -margin, -margin);
}

QLineF TriangleToolItem::hypotenuse() const
{
    return {triangleRect().topLeft(), triangleRect().bottomRight()};
}

QPolygonF TriangleToolItem::outline() const
{
    const QRectF box = triangleRect();
    return QVector<QPointF>{box.bottomLeft(), box.topLeft(), box.bottomRight(), box.bottomLeft()};
}

// The radius of a right triangle's incircle is half of what the legs together exceed the
// hypotenuse by. Legs of 300 and 400 with a hypotenuse of 500 give 100, so the centre lies 100 to
// the right of the right angle and 100 above it.
QPointF TriangleToolItem::incircleCentre() const
{
    const QRectF box = triangleRect();
    const double radius = (box.width() + box.height() - hypotenuse().length()) / 2;
    return {box.left() + radius, box.bottom() - radius};
}

double TriangleToolItem::hypotenuseAngle() const
{
    return qRadiansToDegrees(std::atan(triangleRect().height() / triangleRect().width()));
}

QPainterPath TriangleToolItem::shape() const
{
    QPainterPath path;
    // Without a pen, only the triangle itself takes presses. With one, the strip outside the edges
    // counts too, so a press just beside an edge still reaches the tool.
    if (!m_scene->hasPen()) {
        path.addPolygon(outline());
        return path;
    }
    const double angle = hypotenuseAngle();
    const double margin = m_buttonStripHeight;
    // Together with the margin, this sets how far above the lower right corner the outer slanting
    // side ends: for a margin of 20, int(20 + 11.5) = 31 at 30 degrees, and 20 at 45.
    const double more = qAbs(angle - 45) < 0.1 ? 0 : margin * std::tan(qDegreesToRadians(angle));
    const QRectF box = rect();
    path.addPolygon(QVector<QPointF>{box.bottomLeft(), box.topLeft(), box.topLeft() + QPointF(margin, 0),
                                     box.bottomRight() - QPointF(0, int(margin + more)), box.bottomRight(),
                                     box.bottomLeft()});
    return path;
}

/** The tool turns about its right angle, wherever that is after a change of size. */
void TriangleToolItem::setSize(QSizeF size)
{
    setRect(QRectF(QPointF(), size));
    setTransformOriginPoint(rightAngleCorner());
}

QRectF TriangleToolItem::place() const
{
    // The top left of this rect is the right angle, which is the lower left corner of the
    // triangle, so the rect is not the area that the tool covers.
    return {pos() + rightAngleCorner(), triangleRect().size()}; // turning leaves this corner where it is
}

void TriangleToolItem::setPlace(const QRectF &place)
{
    const double margins = 2 * m_buttonStripHeight;
    // The right angle's place within the item depends on the size, so the size has to be set
    // before setPos().
    setSize(place.size() + QSizeF(margins, margins));
    setRotation(m_rotation);
    setPos(place.topLeft() - rightAngleCorner());
}

// Buttons

QRectF TriangleToolItem::buttonRect(double distance) const
{
    const QLineF edge = hypotenuse();
    // dy / length is the sine of the hypotenuse's angle. The centre moves by this inset to the
    // left and equally far down: at 45 degrees with m_buttonInset 60, (60 + 22) * 0.707 = 58 each
    // way, which is 82 straight inwards from the edge.
    const double inset = (m_buttonInset + ButtonSize / 2) * edge.dy() / edge.length();
    QRectF button(0, 0, ButtonSize, ButtonSize);
    button.moveCenter(edge.pointAt(distance / edge.length()) + QPointF(-inset, inset));
    return button;
}

QRectF TriangleToolItem::closeButtonRect() const
{
    return buttonRect(m_buttonSpacing);
}

QRectF TriangleToolItem::resizeButtonRect() const
{
    return buttonRect(hypotenuse().length() / 2);
}

QRectF TriangleToolItem::rotateButtonRect() const
{
    return buttonRect(hypotenuse().length() - m_buttonSpacing);
}

QRectF RightTriangleToolItem::closeButtonRect() const
{
    // All three buttons sit nearer to B than in the base class, and the resize button stays
    // halfway between the others: a hypotenuse of 700 puts them at 170, 300 and 430.
    return buttonRect(m_buttonSpacing - 30);
}

QRectF RightTriangleToolItem::resizeButtonRect() const
{
    return buttonRect(hypotenuse().length() / 2 - 50);
}

QRectF RightTriangleToolItem::rotateButtonRect() const
{
    return buttonRect(hypotenuse().length() - m_buttonSpacing - 70);
}

/** The arrows of the resize button stand square to the hypotenuse. */
void TriangleToolItem::layoutButtons()
{
    StraightEdgeToolItem::layoutButtons();
    m_resizeButton->setTransformOriginPoint(ButtonSize / 2, ButtonSize / 2);
    m_resizeButton->setRotation(hypotenuseAngle() - 90);
}

// Painting

void TriangleToolItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(bodyColor());
    painter->drawPolygon(outline());
    paintBevels(painter);
    paintBottomScale(painter);
    paintLeftScale(painter);
    paintHypotenuseScale(painter);
    const QPointF corner = rightAngleCorner();
    paintLabel(painter, {corner.x() + 50, corner.y() - 80, 100, 30});
}

void TriangleToolItem::paintBevels(QPainter *painter) const
{
    const QRectF box = triangleRect();
    const QPointF a = box.bottomLeft();
    const QPointF b = box.topLeft();
    const QPointF c = box.bottomRight();
    const double width = m_gradientHeight;
    const double angle = std::atan(box.height() / box.width());
    const double sine = std::sin(angle);
    const double cosine = std::cos(angle);
    const double tangent = std::tan(angle);
    const QPointF innerA = a + QPointF(width, -width);
    // The inner border of the bevel runs parallel to the hypotenuse at the distance width. It
    // meets the left edge width / cosine below B and the bottom edge width / sine before C: for a
    // width of 10 at 30 degrees, 11.5 and 20.
    const QPointF belowB = b + QPointF(0, width / cosine);
    const QPointF beforeC = c - QPointF(width / sine, 0);
    const auto paintBand = [painter](QPointF edge, QPointF inside, const QVector<QPointF> &band) {
        QLinearGradient shade(edge, inside);
        shade.setColorAt(0, shadeTopColor());
        shade.setColorAt(1, shadeBottomColor());
        painter->setBrush(shade);
        painter->drawPolygon(band);
    };
    // The bands end on shared slanting borders, so they fill the rim without covering one another.
    paintBand(a, a - QPointF(0, width), {a, innerA, beforeC - QPointF(width / tangent, width), beforeC});
    paintBand(b, b + QPointF(width, 0), {a, innerA, belowB + QPointF(width, width * tangent), belowB});
    paintBand(belowB + QPointF(width * sine, -width * cosine), belowB, {belowB, b, c, beforeC});
}

void TriangleToolItem::paintBottomScale(QPainter *painter) const
{
    const QPointF corner = rightAngleCorner();
    // Counts the whole millimetres between the free ends and cuts off the rest. At 5 pixels per
    // millimetre, a width of 601 leaves 400 pixels, which is 80 ticks.
    const int ticks = int((triangleRect().width() - m_bottomScaleStart - m_bottomScaleEnd) / m_pixelsPerMm);
    const auto placeTick = [this, corner](int tick, int length) {
        const double x = corner.x() + m_bottomScaleStart + m_pixelsPerMm * tick;
        return QLineF(x, corner.y(), x, corner.y() - length);
    };
    paintScale(painter, ticks, placeTick, [this, painter](const QString &number, QLineF tick, QSizeF size) {
        const QPointF topLeft(tick.x2() - size.width() / 2, tick.y2() - 15);
        if (number != "0" && rect().right() > tick.x2() + size.width() / 2)
            painter->drawText(QRectF(topLeft, size), Qt::AlignVCenter, number);
    });
}

void TriangleToolItem::paintLeftScale(QPainter *painter) const
{
    const QPointF corner = rightAngleCorner();
    const int ticks = int((triangleRect().height() - m_leftScaleStart - m_leftScaleEnd) / m_pixelsPerMm);
    const auto placeTick = [this, corner](int tick, int length) {
        const double y = corner.y() - m_leftScaleStart - m_pixelsPerMm * tick;
        return QLineF(corner.x(), y, corner.x() + length, y);
    };
    paintScale(painter, ticks, placeTick, [this, painter](const QString &number, QLineF tick, QSizeF size) {
        if (number == "0" || tick.y2() - size.width() / 2 < rect().top())
            return;
        const QRectF place(tick.p2(), size + QSizeF(5, 0));
        // After the turn, the text's width runs upwards and its height to the right. Saving and
        // restoring the painter keeps the turn from adding up over the numbers.
        painter->save();
        painter->translate(place.center());
        painter->rotate(-90);
        painter->drawText(QRectF(QPointF(), place.size()), Qt::AlignCenter, number);
        painter->restore();
    });
}

void TriangleToolItem::paintHypotenuseScale(QPainter *painter) const
{
    const QLineF edge = hypotenuse();
    const QPointF along = edge.unitVector().p2() - edge.p1();
    // As y grows downwards, this quarter turn makes a vector that goes right and down point left
    // and down, into the triangle.
    const QPointF inwards(-along.y(), along.x());
    const int ticks = int((edge.length() - m_hypotenuseScaleStart - m_hypotenuseScaleEnd) / m_pixelsPerMm);
    const auto placeTick = [=](int tick, int length) {
        const QPointF foot = edge.p1() + along * (m_hypotenuseScaleStart + m_pixelsPerMm * tick);
        return QLineF(foot, foot + inwards * length);
    };
    paintScale(painter, ticks, placeTick, [=](const QString &number, QLineF tick, QSizeF size) {
        if (rect().right() <= tick.x1() + along.y() * size.width())
            return;
        size.rwidth() += 5;
        painter->save();
        painter->translate(tick.x2() - size.width() / 2, tick.y2());
        painter->rotate(hypotenuseAngle());
        painter->drawText(QRectF(QPointF(), size), Qt::AlignCenter, number);
        painter->restore();
    });
}
