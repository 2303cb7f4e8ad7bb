/*
 * Keeps the shape, the record and the picture of a pair of compasses. In item coordinates all
 * points follow from m_halfAngle: the needle stands at the lower left, the pencil level with it to
 * the right, and the hinge above the middle between them. setCompassGeometry sets angle,
 * rectangle, origin, position and rotation together, and both the constructor and applyState go
 * through it. The areas built on these points place the buttons and decide what a press hits,
 * while paint lays three pictures over the same geometry. The record holds the needle's place in
 * the scene, because pos() shifts as the legs open.
 */
#include "RulerGaugeTool/rulergaugetoolcompasses.h"

#include "RulerGaugeTool/rulergaugetoolrecord.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelUtils/aisignals.h"

#include <QPainter>
#include <QtMath>

#include <cmath>

using namespace RulerGaugeToolRecord;

namespace {

// In item units. Of the head's height of 135, 89 lie above the hinge and 46 below it.
constexpr double LeftLegWidth = 27;
constexpr double RightLegWidth = 89;
constexpr double HeadWidth = 48;
constexpr double HeadHeight = 135;
constexpr double HeadAboveHinge = 89;
constexpr double ButtonSize = 44;

// An empty name stays empty instead of becoming the path of the folder.
QString imagePath(const QString &name)
{
    return name.isEmpty() ? name : ":/images/rulerGaugeTool/" + name;
}

} // namespace

RulerGaugeToolCompasses::RulerGaugeToolCompasses(RulerGaugeToolScene *scene)
    : RulerGaugeToolBaseItem(scene)
{
    const auto makeButton = [this](const QString &name, const QString &disabled) {
        return new RulerGaugeToolSvgItem(imagePath(name + ".svg"), imagePath(name + "_hover.svg"),
                                         imagePath(name + disabled), QString(), this);
    };
    m_type = CompassesTool;
    m_leftLeg.original.load(imagePath("compassleft.png"));
    m_rightLeg.original.load(imagePath("compassright.png"));
    m_head.original.load(imagePath("compasshead.png"));
    m_closeButton = makeButton("compass_close", "_disable.svg");
    m_legButton = makeButton("compass_rotate", "_disable.svg");
    m_lockButton = makeButton("lock", "_disabled.svg");
    m_unlockButton = makeButton("unlock", "_disabled.svg");
    // The leg button is left out, since positionButtons turns it along with its leg.
    for (RulerGaugeToolSvgItem *button : {m_closeButton, m_lockButton, m_unlockButton})
        button->setUpright();
    // This call and the next one use the buttons, so both have to follow their creation.
    setLocked(false);
    setCompassGeometry(QPointF(), 0, 0);
    connect(AISignals::instance(), &AISignals::controlCompass, this, &RulerGaugeToolCompasses::onControlCompass);
}

void RulerGaugeToolCompasses::onControlCompass(bool open, bool &, QString &)
{
    if (!open)
        requestClose();
}

// Geometry

QPointF RulerGaugeToolCompasses::alongPencil() const
{
    // As y points down, closed legs give (0, -1), straight up. At a half angle of 30 it is about
    // (-0.5, -0.87), up and to the left.
    const double angle = qDegreesToRadians(m_halfAngle);
    return {-std::sin(angle), -std::cos(angle)};
}

QPointF RulerGaugeToolCompasses::acrossPencil() const
{
    const QPointF along = alongPencil();
    return {-along.y(), along.x()};
}

QPointF RulerGaugeToolCompasses::needlePoint() const
{
    // Leaves room on the left for the width of the leaning needle leg. The height comes from
    // rect(), so the point is right only once the rectangle fits the current angle.
    return {LeftLegWidth * acrossPencil().x(), rect().height()};
}

QPointF RulerGaugeToolCompasses::hingePoint() const
{
    return pencilPoint() + alongPencil() * LegLength;
}

QPointF RulerGaugeToolCompasses::pencilPoint() const
{
    return needlePoint() + QPointF(opening(), 0);
}

double RulerGaugeToolCompasses::opening() const
{
    // Each leg is the long side of a right-angled triangle: at a half angle of 30 the tips stand
    // 309 apart.
    return 2 * LegLength * std::sin(qDegreesToRadians(m_halfAngle));
}

QPointF RulerGaugeToolCompasses::dragAnchor() const
{
    const QPointF along = alongPencil();
    return {20 * (1 - along.x()), needlePoint().y() + 41 * along.y()};
}

void RulerGaugeToolCompasses::setCompassGeometry(QPointF needleInScene, double radius, double rotation)
{
    m_radius = radius;
    // The radius has to lie between 0 and 618, twice the leg length, or asin has no result. A
    // radius of 309 gives 30 degrees.
    m_halfAngle = qRadiansToDegrees(std::asin(radius / 2 / LegLength));
    const double upright = acrossPencil().x();
    // The angle comes first, then the rectangle, then origin and position, because needlePoint
    // reads both angle and rectangle. Closed legs give 116 by 398. The head's lower part sets the
    // least height, which counts only when the legs lie almost flat.
    setRect(0, 0, opening() + (LeftLegWidth + RightLegWidth) * upright,
            qMax(LegLength * upright, HeadHeight - HeadAboveHinge) + HeadAboveHinge);
    // With the needle as origin, a rotation leaves it in place, so pos() + needlePoint() is its
    // position in the scene at every angle. serializeState, isStateChanged and openTo rely on
    // this.
    setTransformOriginPoint(needlePoint());
    setPos(needleInScene - needlePoint());
    setRotation(std::fmod(rotation, 360));
    positionButtons();
}

QPolygonF RulerGaugeToolCompasses::lockButtonArea() const
{
    return QRectF(hingePoint() - QPointF(ButtonSize, ButtonSize) / 2, QSizeF(ButtonSize, ButtonSize));
}

QPolygonF RulerGaugeToolCompasses::closeButtonArea() const
{
    const QPointF corner = hingePoint() + QPointF(HeadWidth / 2 + 15, -HeadAboveHinge);
    return QRectF(corner, QSizeF(ButtonSize, ButtonSize));
}

QPolygonF RulerGaugeToolCompasses::legButtonArea() const
{
    // A square that leans with the leg: it reaches from 145 down to 101 above the tip, and from 9
    // to 53 outwards.
    const QPointF corner = pencilPoint() + alongPencil() * 145 + acrossPencil() * 9;
    const QPointF down = alongPencil() * -ButtonSize;
    const QPointF out = acrossPencil() * ButtonSize;
    return QVector<QPointF>{corner, corner + out, corner + out + down, corner + down};
}

QPolygonF RulerGaugeToolCompasses::headArea() const
{
    return QRectF(hingePoint() - QPointF(HeadWidth / 2, HeadAboveHinge), QSizeF(HeadWidth, HeadHeight));
}

QPolygonF RulerGaugeToolCompasses::leftLegArea() const
{
    // The outward direction of the pencil leg mirrored left to right, since both legs lean by the
    // same angle.
    const QPointF out(-acrossPencil().x() * LeftLegWidth, acrossPencil().y() * LeftLegWidth);
    return QVector<QPointF>{needlePoint() + out, needlePoint(), hingePoint(), hingePoint() + out};
}

QPolygonF RulerGaugeToolCompasses::rightLegArea() const
{
    const QPointF out = acrossPencil() * RightLegWidth;
    return QVector<QPointF>{hingePoint(), hingePoint() + out, pencilPoint() + out, pencilPoint()};
}

QPolygonF RulerGaugeToolCompasses::pencilArea() const
{
    const auto at = [this](double along, double across) {
        return pencilPoint() + alongPencil() * along + acrossPencil() * across;
    };
    // Given in the leg's own directions, so the outline follows it at every opening. It overlaps
    // the leg button, which gripAt therefore has to ask for first.
    return QVector<QPointF>{at(256, 57), at(248, 89), at(10, 23), at(16, 0), at(48, 0)};
}

/** One by one: in a single path they would cancel each other out where they overlap. */
QPainterPath RulerGaugeToolCompasses::shape() const
{
    QPainterPath shape;
    shape.addEllipse(closeButtonArea().boundingRect());
    // The open space between the legs stays outside, so a press there goes to whatever lies below.
    for (const QPolygonF &area : {leftLegArea(), rightLegArea(), headArea()}) {
        QPainterPath part;
        part.addPolygon(area);
        part.closeSubpath();
        shape = shape.united(part);
    }
    return shape;
}

// Buttons

void RulerGaugeToolCompasses::positionButtons()
{
    const auto place = [](RulerGaugeToolSvgItem *button, const QPolygonF &area) {
        button->setPos(area.boundingRect().center() - QPointF(ButtonSize, ButtonSize) / 2);
    };
    place(m_closeButton, closeButtonArea());
    place(m_lockButton, lockButtonArea());
    place(m_unlockButton, lockButtonArea());
    place(m_legButton, legButtonArea());
    // The button turns about its own middle, which was placed on the middle of the leaning square,
    // and so comes to cover legButtonArea.
    m_legButton->setTransformOriginPoint(ButtonSize / 2, ButtonSize / 2);
    m_legButton->setRotation(-m_halfAngle);
}

void RulerGaugeToolCompasses::setLocked(bool locked)
{
    m_locked = locked;
    m_lockButton->setVisible(locked);
    m_unlockButton->setVisible(!locked);
    // The picture changes with the padlock because a press on the leg button then turns the tool
    // instead of opening it.
    const QString name = locked ? "compass_rotate" : "resize3";
    m_legButton->setIconFiles(imagePath(name + ".svg"), imagePath(name + "_hover.svg"),
                              imagePath(name + (locked ? "_disable.svg" : "_disabled.svg")),
                              imagePath(locked ? "rotate_active.svg" : "compassscale_active.svg"));
}

void RulerGaugeToolCompasses::setAuthority(bool authority)
{
    RulerGaugeToolBaseItem::setAuthority(authority);
    // The buttons follow m_authority and not the argument, so the base has to run first.
    for (RulerGaugeToolSvgItem *button : {m_closeButton, m_legButton, m_lockButton, m_unlockButton})
        button->setButtonEnabled(m_authority);
}

// The record

QByteArray RulerGaugeToolCompasses::serializeState()
{
    const QPointF needle = pos() + needlePoint();
    m_x = needle.x();
    m_y = needle.y();
    m_z = int(zValue());
    // -30 goes out as 330. The cast cuts off the fraction, so -0.5 stays as it is, which does no
    // harm to isStateChanged, where whole turns cancel out.
    m_rotation = int(rotation()) % 360 < 0 ? rotation() + 360 : rotation();
    QByteArray record = RulerGaugeToolBaseItem::serializeState();
    // applyState takes these fields in the same order, radius before padlock.
    append(record, m_radius);
    append(record, quint8(m_locked));
    return record;
}

void RulerGaugeToolCompasses::applyState(QByteArray &record)
{
    RulerGaugeToolBaseItem::applyState(record);
    m_radius = take<double>(record);
    const bool locked = take<quint8>(record) != 0;
    // Belongs between reading the fields and setCompassGeometry: afterwards the tool lies as the
    // record says, and isStateChanged finds no difference.
    if (noteRemoteChange())
        finishDrawing(); // the pencil is not where it was
    // Locked legs can't open, so a pull under way ends here. Other grips go on.
    if (locked && m_grip == Grip::Opening)
        m_grip = Grip::None;
    if (locked != m_locked)
        setLocked(locked);
    setZValue(m_z);
    setCompassGeometry({m_x, m_y}, m_radius, m_rotation);
}

/** Whole turns make no difference. */
bool RulerGaugeToolCompasses::isStateChanged()
{
    // m_radius already comes from the record, while opening() still follows the old angle.
    // Rotations of 359.8 and 0.1 are only 0.3 apart and count as equal. The padlock is not
    // compared.
    const QPointF way = QPointF(m_x, m_y) - pos() - needlePoint();
    return qAbs(way.x()) >= 1 || qAbs(way.y()) >= 1 || qAbs(m_radius - opening()) >= 1 ||
           qAbs(std::remainder(m_rotation - rotation(), 360)) >= 1;
}

// Painting

void RulerGaugeToolCompasses::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QPointF hinge = hingePoint() - needlePoint();
    const double between = qDegreesToRadians(2 * m_halfAngle);
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->save();
    painter->translate(needlePoint());
    painter->rotate(m_halfAngle);
    paintPart(painter, m_leftLeg, {-LeftLegWidth, -LegLength, LeftLegWidth, LegLength});
    painter->rotate(-2 * m_halfAngle);
    // The painter now leans with the pencil leg but still has its origin at the needle, so the
    // corner is the hinge seen from there: at a half angle of 30 about (267.6, -154.5).
    paintPart(painter, m_rightLeg,
              {LegLength * std::sin(between), -LegLength * std::cos(between), RightLegWidth, LegLength});
    painter->rotate(m_halfAngle);
    // Upright again, and last, so that the head covers the joint.
    paintPart(painter, m_head, {hinge.x() - HeadWidth / 2, hinge.y() - HeadAboveHinge, HeadWidth, HeadHeight});
    painter->restore();
}

/** The pictures are much larger than they are shown, and painting alone does not make them small without jagged edges.
 */
void RulerGaugeToolCompasses::paintPart(QPainter *painter, Part &part, const QRectF &place)
{
    const double scale = std::sqrt(qAbs(painter->deviceTransform().determinant()));
    const QSize size = (place.size() * scale).toSize();
    // Scaled afresh only when the size in device pixels changes, and from the original each time,
    // so that losses don't add up. At scale 1.5 the head becomes 72 by 203.
    if (part.shown.size() != size)
        part.shown = part.original.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    painter->drawPixmap(place, part.shown, part.shown.rect());
}
