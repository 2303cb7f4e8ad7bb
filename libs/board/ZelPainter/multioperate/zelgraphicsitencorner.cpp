#include "multioperate/zelgraphicsitencorner.h"

#include "ZelTouchSupport/zeltouch.h"
#include "multioperate/itemzvaluehelper.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"
#include "zelx/sizecalculators.h"

#include <QPainter>

namespace {

// Pixels of the view.
constexpr double HalfSize = 16;
constexpr double EdgeMargin = 10;
constexpr double MenuDistance = 24;
constexpr double RotateDistance = 16;

const QRectF iconRect(-HalfSize, -HalfSize, 2 * HalfSize, 2 * HalfSize);

/** Handles that have no place wait there, out of sight. */
const QPointF parkingPlace(-5000, -5000);

double zValueOf(ZelGraphicsItenCorner::Kind kind)
{
    switch (kind) {
    case ZelGraphicsItenCorner::MenuButton:
        return double(ItemZValueHelper::contextMenuZValue());
    case ZelGraphicsItenCorner::RotateButton:
        return double(ItemZValueHelper::itemCornerLowZValue());
    default:
        return double(ItemZValueHelper::itemCornerZValue());
    }
}

QCursor cursorOf(ZelGraphicsItenCorner::Kind kind, int corner)
{
    if (kind != ZelGraphicsItenCorner::ResizeCorner)
        return ZelPainterHelper::getArrowCursor();
    return corner == HandleTopLeft || corner == HandleBottomRight ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

QPointF cornerOf(const QRectF &range, int corner)
{
    switch (corner) {
    case HandleTopLeft:
        return range.topLeft();
    case HandleTopRight:
        return range.topRight();
    case HandleBottomRight:
        return range.bottomRight();
    default:
        return range.bottomLeft();
    }
}

} // namespace

ZelGraphicsItenCorner::ZelGraphicsItenCorner(Kind kind, int cornerIndex, ZelSceneControl *control)
    : QGraphicsItem(control)
    , m_kind(kind)
    , m_cornerIndex(cornerIndex)
    , m_control(control)
    , m_view(control->getGraphicsView())
{
    setFlag(ItemIsFocusable);
    setAcceptHoverEvents(true);
    setCursor(cursorOf(kind, cornerIndex));
    setZValue(zValueOf(kind));
    setPos(parkingPlace);
}

bool ZelGraphicsItenCorner::isRotating() const
{
    return m_kind == RotateButton && m_control->getStatus() == ZelSceneControl::StatusRotating;
}

QRectF ZelGraphicsItenCorner::labelRect() const
{
    return {iconRect.right(), -2 * HalfSize, m_angle < 100 ? 28.0 : 39.0, 18};
}

QRectF ZelGraphicsItenCorner::boundingRect() const
{
    return isRotating() ? iconRect.united(labelRect()) : iconRect;
}

QString ZelGraphicsItenCorner::picture() const
{
    const QString look = m_view->usesLightLook() ? QStringLiteral("homework") : QStringLiteral("blackboard");
    switch (m_kind) {
    case MenuButton:
        return QStringLiteral(":/images/%1/menubutton.svg").arg(look);
    case RotateButton:
        return (isRotating() ? QStringLiteral(":/images/%1/rotatingbutton.svg")
                             : QStringLiteral(":/images/%1/rotatebutton.svg"))
            .arg(look);
    case GroupCorner:
        return QStringLiteral(":/images/blackboard/shapegroupcorner.svg");
    default:
        return QStringLiteral(":/images/blackboard/controlcorner.svg");
    }
}

/** While items are dragged or scaled, their handles would only be in the way. */
void ZelGraphicsItenCorner::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    switch (m_control->getStatus()) {
    case ZelSceneControl::StatusNone:
    case ZelSceneControl::StatusGestureScale:
    case ZelSceneControl::StatusGroupCornerDragging:
    case ZelSceneControl::StatusScaling:
    case ZelSceneControl::StatusMoving:
        return;
    case ZelSceneControl::StatusRotating:
        if (m_kind != RotateButton)
            return;
        break;
    default:
        break;
    }
    // The open menu lies over its button and lets it show through.
    if (m_kind == MenuButton && m_control->getContextMenu()->isOpen())
        return;
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    ZelPainterHelper::paintSvg(painter, picture(), iconRect);
    if (!isRotating())
        return;
    painter->setPen(Qt::NoPen);
    const bool isLight = !m_view->usesLightLook() && !m_control->getSuperGraphicsAchorItemManager();
    painter->setBrush(QColor(isLight ? "#6D6D6D" : "#3A3A3A"));
    painter->drawRoundedRect(labelRect(), 2, 2);
    painter->setPen(QColor("#FFFFFF"));
    painter->drawText(labelRect(), Qt::AlignCenter, QString::number(m_angle, 'f', 0) + QChar(0x00B0));
}

/** Corners leave the middle of a small selection to the moves, also when four of them would cover it. */
QRectF ZelGraphicsItenCorner::hitRect(double reach) const
{
    if (m_kind != ResizeCorner)
        return iconRect;
    const double inX = qMin(reach, m_rangeSize.width() / 4);
    const double inY = qMin(reach, m_rangeSize.height() / 4);
    const bool isLeft = m_cornerIndex == HandleTopLeft || m_cornerIndex == HandleBottomLeft;
    const bool isTop = m_cornerIndex == HandleTopLeft || m_cornerIndex == HandleTopRight;
    return {QPointF(isLeft ? -reach : -inX, isTop ? -reach : -inY), QSizeF(reach + inX, reach + inY)};
}

QPainterPath ZelGraphicsItenCorner::shape() const
{
    QPainterPath path;
    path.addRect(hitRect(HalfSize));
    return path;
}

bool ZelGraphicsItenCorner::isHit(QPointF scenePoint) const
{
    const bool isTouch = ZelTouch::deviceType() == ZelTouch::TouchScreen;
    const double hotSpot = isTouch ? m_control->getGraphicsScene()->getTouchHotSpot() * m_view->getXScale() : 0;
    return hitRect(HalfSize + hotSpot).contains(mapFromScene(scenePoint));
}

void ZelGraphicsItenCorner::place(const QRectF &range, const QRectF &visible)
{
    if (range.isNull()) {
        setPos(parkingPlace);
        return;
    }
    if (m_kind == ResizeCorner) {
        m_rangeSize = {range.width() * m_view->getXScale(), range.height() * m_view->getYScale()};
        setScenePos(cornerOf(range, m_cornerIndex));
        return;
    }

    // With the selection on another page they would belong to nothing in sight.
    if (range.right() < visible.left() || range.left() > visible.right() || range.bottom() < visible.top() ||
        range.top() > visible.bottom()) {
        setPos(parkingPlace);
        return;
    }

    // The buttons stay within what is seen of the board, however large the selection is.
    const QPoint topLeft = m_view->mapFromScene(visible.topLeft());
    const QPoint bottomRight = m_view->mapFromScene(visible.bottomRight());
    const double inner = EdgeMargin + HalfSize;
    const bool isMenu = m_kind == MenuButton;
    const QPointF edge(range.center().x(), isMenu ? range.bottom() : range.top());
    const QPoint from = m_view->mapFromScene(edge);
    const double nearest = isMenu ? inner : EdgeMargin;
    double x = from.x();
    double y = from.y() + (isMenu ? MenuDistance : -RotateDistance);
    // Without room on its side a button would lie on the middle of a small selection, which then can't be moved. It
    // goes beyond the other button. Beside the selection it would do so to the next one of a row.
    const int top = qMax(m_view->mapFromScene(range.topLeft()).y(), topLeft.y());
    const int bottom = qMin(m_view->mapFromScene(range.bottomLeft()).y(), bottomRight.y());
    const double middle = (top + bottom) / 2.0;
    if (isMenu && y > bottomRight.y() - inner && middle > bottomRight.y() - 2 * inner) {
        // Not on the middle of what lies above.
        x += x + 2 * HalfSize > bottomRight.x() - nearest ? -2 * HalfSize : 2 * HalfSize;
        y = top - RotateDistance - 2.5 * HalfSize;
    }
    if (!isMenu && y < topLeft.y() + EdgeMargin && middle < topLeft.y() + inner + EdgeMargin)
        y = bottom + MenuDistance + 2.5 * HalfSize;
    if (x < topLeft.x() + nearest)
        x = topLeft.x() + inner;
    if (x > bottomRight.x() - nearest)
        x = bottomRight.x() - nearest;
    if (y < topLeft.y() + EdgeMargin)
        y = topLeft.y() + EdgeMargin;
    if (y > bottomRight.y() - nearest)
        y = bottomRight.y() - inner;
    setScenePos(m_view->mapToScene(QPoint(int(x), int(y))));
}

void ZelGraphicsItenCorner::setScenePos(QPointF scenePoint)
{
    setTransform(QTransform::fromScale(1 / m_view->getXScale(), 1 / m_view->getYScale()));
    setPos(scenePoint);
}

void ZelGraphicsItenCorner::setAngle(double degrees)
{
    prepareGeometryChange();
    m_angle = degrees;
}

QPointF ZelGraphicsItenCorner::menuAnchor() const
{
    return m_view->mapToScene(m_view->mapFromScene(scenePos()) - QPoint(0, int(HalfSize)));
}

/** Takes the press, so that nothing below the handle gets it. The control hears of it on its own way. */
void ZelGraphicsItenCorner::mousePressEvent(QGraphicsSceneMouseEvent *) {}
