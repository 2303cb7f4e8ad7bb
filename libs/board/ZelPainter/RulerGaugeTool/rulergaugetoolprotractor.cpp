/*
 * Lays out, stores and paints a half-disc whose whole geometry follows from the size of the item's
 * rect. setRadius sets that rect; the centre, both radii, the button places and the edge zones are
 * worked out from it on demand, so none of them can go stale. The two arm angles are the other
 * state, and updateMarkers must run after they change. serializeState and applyState translate
 * between this geometry and a record that holds the centre in the scene, the diameter and the
 * mirrored angles. paint keeps the costly scale in a pixmap and draws arms and label fresh on top.
 */
#include "RulerGaugeTool/rulergaugetoolprotractor.h"

#include "RulerGaugeTool/rulergaugetoolrecord.h"
#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelUtils/aisignals.h"

#include <QPainter>
#include <QtMath>

#include <cmath>

using namespace RulerGaugeToolRecord;

namespace {

// All sizes are in item units. At the default radius of 250 the rect is 2 * (250 + 92) = 684 wide
// and 342 + 18 = 360 high, with the centre at (342, 342).
constexpr int ButtonSize = 44;
constexpr int MarkerSize = 36;
// Half a marker, so that a marker at 0 or 180 degrees, whose middle lies level with the straight
// edge, still fits into the rect.
constexpr int BelowEdge = MarkerSize / 2; // the item reaches this far below the straight edge
constexpr int MarkerGap = 56;             // between the curved edge and the markers
constexpr int Surroundings = MarkerSize + MarkerGap;
constexpr int DefaultRadius = 250;
constexpr int BandWidth = 90;
constexpr int CenterRadius = 28;
// How far from an edge a press still counts as drawing along it.
constexpr int EdgeZone = 24;

/** Degrees run counter-clockwise on the screen. */
QPointF direction(double degrees)
{
    // The sine is negated because y grows downwards: 90 degrees gives (0, -1), straight up.
    return {std::cos(qDegreesToRadians(degrees)), -std::sin(qDegreesToRadians(degrees))};
}

QFont arial(int size, bool isBold = false)
{
    // Sized in pixels, not points, so that the text keeps its proportion to the ticks whatever the
    // screen's resolution in dots per inch.
    QFont font("Arial");
    font.setPixelSize(size);
    font.setBold(isBold);
    return font;
}

// Draws the text with its middle on the given point, turned clockwise by the given degrees. The
// origin is moved to that point first, so the text turns about its own middle; save and restore
// keep font and transform from leaking into the caller's painter.
void drawTurned(QPainter *painter, QPointF center, double turn, const QFont &font, const QString &text)
{
    const QFontMetricsF metrics(font);
    const QSizeF size(metrics.horizontalAdvance(text), metrics.height());
    painter->save();
    painter->setFont(font);
    painter->translate(center);
    painter->rotate(turn);
    painter->drawText(QRectF(QPointF(-size.width() / 2, -size.height() / 2), size), Qt::AlignTop, text);
    painter->restore();
}

QString degreesText(int degrees)
{
    return QString::number(degrees) + QStringLiteral("°");
}

} // namespace

RulerGaugeToolProtractor::RulerGaugeToolProtractor(RulerGaugeToolScene *scene)
    : RulerGaugeToolBaseItem(scene)
{
    // Builds a button from the images for its normal, hover, disabled and active state. An empty
    // active name stays an empty path instead of becoming the path of a file without a name.
    const auto makeButton = [this](const char *name, const char *active) {
        const auto path = [](const QString &file) {
            return file.isEmpty() ? file : QStringLiteral(":/images/rulerGaugeTool/%1.svg").arg(file);
        };
        const QString file = name;
        return new RulerGaugeToolSvgItem(path(file), path(file + "_hover"), path(file + "_disabled"), path(active),
                                         this);
    };
    const auto makeMarker = [this] {
        auto *marker = new RulerGaugeToolSvgItem(":/images/rulerGaugeTool/angleMarker.svg", this);
        marker->setFixedSize({MarkerSize, MarkerSize});
        return marker;
    };
    m_type = ProtractorTool;
    m_closeButton = makeButton("protractor_close", "");
    m_closeButton->setUpright();
    m_rotateButton = makeButton("protractor_rotate", "rotate_active");
    m_resizeButton = makeButton("resize2", "proactorscale_active");
    m_firstMarker = makeMarker();
    m_secondMarker = makeMarker();
    m_labelText = degreesText(0);
    // Has to come after the buttons and markers exist, since setRadius ends by placing them.
    setRadius(DefaultRadius);
    connect(AISignals::instance(), &AISignals::controlProactor, this, &RulerGaugeToolProtractor::onControlProactor);
}

// Acts on closing alone and leaves both result parameters as they came.
void RulerGaugeToolProtractor::onControlProactor(bool open, bool &, QString &)
{
    if (!open)
        requestClose();
}

// Geometry

QPointF RulerGaugeToolProtractor::centerPoint() const
{
    // The middle of the straight edge, in item coordinates. It moves whenever the rect changes
    // size.
    return {rect().width() / 2, rect().height() - BelowEdge};
}

double RulerGaugeToolProtractor::outerRadius() const
{
    return rect().width() / 2 - Surroundings;
}

double RulerGaugeToolProtractor::innerRadius() const
{
    return outerRadius() - BandWidth;
}

// Example: going from 250 to 300 moves the centre within the item from (342, 342) to (392, 392),
// so the position goes back by 50 both ways and the centre stays put in the scene.
void RulerGaugeToolProtractor::setRadius(double radius)
{
    // Must be read before setRect changes centerPoint. Adding the two holds for a turned item as
    // well, because the centre is the transform origin and turning leaves it in place.
    const QPointF center = pos() + centerPoint();
    const double side = radius + Surroundings;
    setRect(0, 0, 2 * side, side + BelowEdge);
    setTransformOriginPoint(centerPoint());
    setPos(center - centerPoint());
    positionButtons();
}

QRectF RulerGaugeToolProtractor::resizeButtonRect() const
{
    // Hangs at a fixed 114 below the top of the curved edge, so it travels with the edge while the
    // tool is resized.
    return {centerPoint().x() - ButtonSize / 2, Surroundings + 114, ButtonSize, ButtonSize};
}

QRectF RulerGaugeToolProtractor::closeButtonRect() const
{
    return {Surroundings + 120, centerPoint().y() - 10 - ButtonSize, ButtonSize, ButtonSize};
}

QRectF RulerGaugeToolProtractor::rotateButtonRect() const
{
    QRectF button = closeButtonRect();
    // Mirrors the close button about the vertical middle: at radius 250 that one runs from 212 to
    // 256, this one from 428 to 472 in a width of 684.
    button.moveRight(rect().right() - button.left());
    return button;
}

QRectF RulerGaugeToolProtractor::markerRect(double angle) const
{
    QRectF marker(0, 0, MarkerSize, MarkerSize);
    // The middle lies 56 + 18 = 74 beyond the curved edge, so the far rim ends exactly at the 92
    // that the rect leaves around the disc.
    marker.moveCenter(centerPoint() + direction(angle) * (outerRadius() + MarkerGap + MarkerSize / 2));
    return marker;
}

QRectF RulerGaugeToolProtractor::circleRect(double radius) const
{
    return {centerPoint() - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)};
}

QPainterPath RulerGaugeToolProtractor::halfDisc(double radius) const
{
    // The path starts at the centre, so arcTo first adds the line to the right end, then sweeps
    // 180 degrees counter-clockwise; closing it returns along the straight edge.
    QPainterPath path(centerPoint());
    path.arcTo(circleRect(radius), 0, 180);
    path.closeSubpath();
    return path;
}

bool RulerGaugeToolProtractor::isInArcZone(QPointF pos) const
{
    // Above the straight edge and within 24 of the curve on either side: at radius 250, from 226
    // to 274 away from the centre.
    return pos.y() <= centerPoint().y() && qAbs(QLineF(centerPoint(), pos).length() - outerRadius()) <= EdgeZone;
}

QRectF RulerGaugeToolProtractor::lineZone() const
{
    const QPointF center = centerPoint();
    // From 24 above the straight edge down to the bottom of the rect, 18 below it.
    return {center.x() - outerRadius(), center.y() - EdgeZone, 2 * outerRadius(), EdgeZone + BelowEdge};
}

QPointF RulerGaugeToolProtractor::dragAnchor() const
{
    return centerPoint() - QPointF(0, outerRadius() / 2);
}

QPainterPath RulerGaugeToolProtractor::shape() const
{
    // Qt finds the item under the pointer by this shape. With a pen in hand it grows by the edge
    // zones, so that a press just outside the disc still arrives and can start a stroke; without
    // one, such a press goes to whatever lies beneath.
    QPainterPath markers;
    markers.addEllipse(firstMarkerRect());
    QPainterPath second;
    second.addEllipse(secondMarkerRect());
    if (!m_scene->hasPen())
        return halfDisc(outerRadius()).united(markers).united(second);
    QPainterPath edge;
    edge.addRect(lineZone());
    // Shapes that only lie in one path cancel each other out where they overlap.
    return halfDisc(outerRadius() + EdgeZone).united(edge).united(markers).united(second);
}

void RulerGaugeToolProtractor::positionButtons()
{
    m_closeButton->setPos(closeButtonRect().topLeft());
    m_resizeButton->setPos(resizeButtonRect().topLeft());
    m_rotateButton->setPos(rotateButtonRect().topLeft());
    updateMarkers();
}

void RulerGaugeToolProtractor::updateMarkers()
{
    m_firstMarker->setPos(firstMarkerRect().topLeft());
    m_secondMarker->setPos(secondMarkerRect().topLeft());
    // Rounded to whole degrees: arms at 30.2 and 75.9 are 45.7 apart and show 46. Both markers
    // carry the same text, and the order of the arms does not matter.
    const QString angle = degreesText(int(qAbs(m_firstAngle - m_secondAngle) + 0.5));
    m_firstMarker->setLabel(arial(14), angle);
    m_secondMarker->setLabel(arial(14), angle);
    update();
}

void RulerGaugeToolProtractor::updateButtonsEnabled()
{
    for (RulerGaugeToolSvgItem *button : {m_closeButton, m_rotateButton, m_resizeButton})
        button->setButtonEnabled(m_authority);
}

void RulerGaugeToolProtractor::setAuthority(bool authority)
{
    // The base class goes first, because the buttons are switched by m_authority.
    RulerGaugeToolBaseItem::setAuthority(authority);
    updateButtonsEnabled();
}

// The record

QByteArray RulerGaugeToolProtractor::serializeState()
{
    const QPointF center = pos() + centerPoint();
    m_x = center.x();
    m_y = center.y();
    // The record measures the bare half-disc, without the room for the markers: 500 by 250 at the
    // default radius.
    m_width = 2 * outerRadius();
    m_height = outerRadius();
    m_z = int(zValue());
    // A negative turn gets 360 added: -30 goes out as 330.
    m_rotation = int(rotation()) % 360 < 0 ? rotation() + 360 : rotation();
    QByteArray record = RulerGaugeToolBaseItem::serializeState();
    // Angles in the record run the other way round, so 45 is sent as 315. The second arm comes
    // before the first, and applyState must take them in the same order.
    append(record, 360 - m_secondAngle);
    append(record, 360 - m_firstAngle);
    return record;
}

void RulerGaugeToolProtractor::applyState(QByteArray &record)
{
    RulerGaugeToolBaseItem::applyState(record);
    // A record that ends too early yields 0, which turns into 360 and is bound to 180.
    const double secondAngle = qBound(0.0, 360 - take<double>(record), 180.0);
    const double firstAngle = qBound(0.0, 360 - take<double>(record), 180.0);
    const bool changed = noteRemoteChange();
    // isStateChanged looks at place, width and turn but not at the arms, so a change of the arms
    // is noticed here.
    if (firstAngle != m_firstAngle || secondAngle != m_secondAngle)
        m_inUseTimer->start();
    // During a stroke the label shows the stroke's own measure, from continueArc or continueLine,
    // and is left alone.
    if (m_grip != Grip::Arc && m_grip != Grip::Line)
        updateShownLabel();
    else if (changed)
        finishDrawing(); // the edge is not where it was
    // The order matters from here on: setRadius places the markers by the new angles, and setPos
    // needs the centerPoint that results from the new radius.
    m_firstAngle = firstAngle;
    m_secondAngle = secondAngle;
    setZValue(m_z);
    setRadius(m_width / 2);
    setPos(QPointF(m_x, m_y) - centerPoint());
    setRotation(m_rotation);
}

/** Whole turns make no difference. */
bool RulerGaugeToolProtractor::isStateChanged()
{
    // Differences below one unit or one degree do not count. The remainder folds the turn into
    // -180 to 180, so 359.5 against 0 is half a degree and no change.
    const QPointF way = QPointF(m_x, m_y) - pos() - centerPoint();
    return qAbs(way.x()) >= 1 || qAbs(way.y()) >= 1 || qAbs(m_width - 2 * outerRadius()) >= 1 ||
           qAbs(std::remainder(m_rotation - rotation(), 360)) >= 1;
}

// Painting

void RulerGaugeToolProtractor::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QTransform toView = painter->worldTransform();
    // The transform without its translation. Moving the tool leaves it equal, so the picture is
    // reused; turning, scaling, resizing or another pixel ratio draws it anew.
    const QTransform turn(toView.m11(), toView.m12(), toView.m21(), toView.m22(), 0, 0);
    const double pixelRatio = painter->device()->devicePixelRatioF();
    const QRect area = turn.mapRect(rect()).toAlignedRect();
    if (m_picture.isNull() || turn != m_pictureTransform || rect().size() != m_pictureSize ||
        pixelRatio != m_picture.devicePixelRatioF()) {
        // Counted in real pixels: at a ratio of 1.5 an area of 684 by 360 needs 1026 by 540.
        m_picture = QPixmap(area.size() * pixelRatio);
        m_picture.setDevicePixelRatio(pixelRatio);
        m_picture.fill(Qt::transparent);
        m_pictureTransform = turn;
        m_pictureSize = rect().size();
        QPainter picture(&m_picture);
        picture.setRenderHint(QPainter::Antialiasing);
        // A turned rect reaches into negative coordinates: at 90 degrees x runs from about -360 to
        // 0. Shifting by the area's corner brings everything into the pixmap, and drawPixmap below
        // adds the corner again.
        picture.setWorldTransform(turn * QTransform::fromTranslate(-area.x(), -area.y()));
        paintDisc(&picture);
        paintDegrees(&picture);
    }
    painter->save();
    // The picture is already turned and scaled, so the transform must not be applied a second
    // time.
    painter->resetTransform();
    // Rounds to a real pixel, or the pixmap would be smeared between two: at a ratio of 1.25, 10.3
    // is pixel 12.875, becomes 13 and gives 10.4.
    const auto onPixel = [pixelRatio](double place) { return std::round(place * pixelRatio) / pixelRatio; };
    painter->drawPixmap(QPointF(onPixel(toView.dx()), onPixel(toView.dy())) + area.topLeft(), m_picture);
    painter->restore();
    painter->setRenderHint(QPainter::Antialiasing);
    paintArms(painter);
    paintCenterLabel(painter);
}

void RulerGaugeToolProtractor::paintDisc(QPainter *painter) const
{
    const QPointF center = centerPoint();
    const double radius = outerRadius();
    painter->fillPath(halfDisc(radius), bodyColor());

    QPainterPath rim = halfDisc(radius);
    QPainterPath inside;
    // One unit further in than the shading begins, so that the shaded ring overlaps the plain body
    // without a seam.
    inside.addEllipse(circleRect(radius - m_mmTickLength - 1));
    QRadialGradient shade(center, radius);
    shade.setColorAt(0, shadeBottomColor());
    // Stops are fractions of the radius. With a tick of 10 at radius 250 the colour stays even up
    // to 0.96 and changes only across the rim.
    shade.setColorAt((radius - m_mmTickLength) / radius, shadeBottomColor());
    shade.setColorAt(1, shadeTopColor());
    painter->fillPath(rim.subtracted(inside), shade);

    painter->setPen(tickColor());
    painter->setPen(tickPen(painter));
    painter->setBrush(Qt::NoBrush);
    // drawArc counts in sixteenths of a degree.
    painter->drawArc(circleRect(innerRadius()), 0, 180 * 16);
    painter->drawArc(circleRect(CenterRadius), 0, 180 * 16);
    drawTick(painter, center - QPointF(innerRadius(), 0), center + QPointF(innerRadius(), 0));
}

void RulerGaugeToolProtractor::paintDegrees(QPainter *painter) const
{
    const QPointF center = centerPoint();
    const double outer = outerRadius() - 0.5;
    const double inner = innerRadius();
    // Each degree gets two ticks, one inwards from the curved edge and one outwards from the inner
    // arc. Every tenth also gets a ray from the small centre circle and its numbers.
    for (int degree = 0; degree <= 180; ++degree) {
        const QPointF out = direction(degree);
        const int length = degree % 10 == 0 ? m_cmTickLength : degree % 5 == 0 ? m_halfCmTickLength : m_mmTickLength;
        // Set again for each degree, because paintNumbers leaves the accent colour in the painter
        // at 90.
        painter->setPen(tickColor());
        drawTick(painter, center + out * outer, center + out * (outer - length));
        drawTick(painter, center + out * inner, center + out * (inner + length));
        if (degree % 10 != 0)
            continue;
        drawTick(painter, center + out * CenterRadius, center + out * inner);
        paintNumbers(painter, degree);
    }
}

/** The outer numbers count from the left, the inner ones from the right. */
void RulerGaugeToolProtractor::paintNumbers(QPainter *painter, int degree) const
{
    const QPointF center = centerPoint();
    const QPointF out = direction(degree);
    const double outer = outerRadius() - 0.5;
    const double inner = innerRadius();
    // Both scales read 90 here, so one larger number in the middle of the band stands for both.
    if (degree == 90) {
        painter->setPen(QPen(accentColor(), 0));
        drawTurned(painter, center + out * (outer + inner) / 2, 0, arial(22), "90");
        return;
    }
    const double gap = 1.2 * m_cmTickLength;
    const auto write = [&](int number, double radius, bool isBold) {
        const QString text = QString::number(number);
        QPointF place = center + out * radius;
        // At either end the text is turned by a quarter, so its width runs upwards. A number 18
        // wide has its middle put 9 + 2 = 11 above the centre line and so ends 2 above it.
        if (degree % 180 == 0) // upright on the straight edge
            place.setY(center.y() - QFontMetricsF(arial(10)).horizontalAdvance(text) / 2 - 2);
        drawTurned(painter, place, 90 - degree, arial(10, isBold), text);
    };
    // At 30 degrees the outer number is 150, in bold, and the inner one 30. The turn of 90 - 30 =
    // 60 points the tops of the digits outwards.
    write(180 - degree, outer - gap, degree % 30 == 0);
    write(degree, inner + gap, false);
}

void RulerGaugeToolProtractor::paintArms(QPainter *painter) const
{
    const QPointF center = centerPoint();
    painter->setPen(QPen(accentColor(), 2));
    painter->drawLine(center, firstMarkerRect().center());
    painter->drawLine(center, secondMarkerRect().center());
    painter->setBrush(accentColor());
    painter->drawEllipse(center, 2, 2);
}

/** On a ground of its own, or an arm would run through it. */
void RulerGaugeToolProtractor::paintCenterLabel(QPainter *painter) const
{
    if (m_shownLabel.isEmpty())
        return;
    const QFontMetricsF metrics(arial(14));
    const QSizeF size(metrics.horizontalAdvance(m_shownLabel), metrics.height());
    // Centred over the middle of the straight edge, with its lower side 3 above it.
    const QRectF place(centerPoint() - QPointF(size.width() / 2, size.height() + 3), size);
    painter->fillRect(place.adjusted(-3, 0, 3, 0), bodyColor());
    painter->setFont(arial(14));
    painter->setPen(QPen(labelColor(), 0));
    painter->drawText(place, Qt::AlignTop, m_shownLabel);
}
