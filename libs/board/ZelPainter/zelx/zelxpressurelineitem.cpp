/*
 * Holds the filled polygons of a pressure stroke and paints them by one of three ways. While the
 * stroke is drawn, its pieces, tail and straight segment are handed in from outside, and each
 * change repaints just its own area of the scene. For a finished stroke, an empty list of pieces
 * makes the next paint fetch the outline from the owner and judge once how crowded it is. Crowded
 * places go to a special fill on raster devices, opaque lines are painted directly, and
 * see-through ones through a layer.
 */
#include "zelx/zelxpressurelineitem.h"

#include "view/windowpainting.h"
#include "zelx/antialiasingpathitem.h"
#include "zelx/crowdedfill.h"
#include "zelx/zelxpressureline.h"

#include <QGraphicsScene>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

#include <algorithm>

namespace {

// Antialiasing colours pixels just outside a polygon, so areas grow by 2 on each side: 20 by 5
// becomes 24 by 9.
QRectF withSoftEdge(const QRectF &rect)
{
    const double softEdge = 2;
    return rect.adjusted(-softEdge, -softEdge, softEdge, softEdge);
}

} // namespace

ZelxPressureLineItem::ZelxPressureLineItem(ZelXPressureLine *owner)
    : QGraphicsItem(owner)
    , m_owner(owner)
{
    // Without this the painter is told to paint everything.
    setFlag(ItemUsesExtendedStyleOption);
}

void ZelxPressureLineItem::addPiece(const QPolygonF &piece)
{
    m_pieces.append({piece, piece.boundingRect()});
    repaint(m_pieces.last().rect);
}

void ZelxPressureLineItem::setTail(const QPolygonF &tail)
{
    // Must come before the assignment: the union also covers the old tail, which would otherwise
    // stay on the screen where the new one doesn't reach.
    repaint(m_tail.boundingRect() | tail.boundingRect());
    m_tail = tail;
}

void ZelxPressureLineItem::setStraight(const QPolygonF &straight)
{
    repaint(m_straight.boundingRect() | straight.boundingRect());
    m_straight = straight;
}

void ZelxPressureLineItem::repaint(const QRectF &rect)
{
    if (scene() && !rect.isNull())
        scene()->update(mapRectToScene(withSoftEdge(rect)));
}

void ZelxPressureLineItem::forgetPieces()
{
    m_pieces = {};
    m_isCrowded = false;
    m_tail = m_straight = QPolygonF();
    update();
}

/** What only painting needs goes with the place on the board: removed strokes stay in the undo history for long. */
QVariant ZelxPressureLineItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    // The scene has already changed here, so a null scene means removal. An unfinished stroke
    // keeps its pieces, because paint() rebuilds them only for a finished one.
    if (change == ItemSceneHasChanged && !scene() && m_owner->isDrawFinished())
        forgetPieces();
    return QGraphicsItem::itemChange(change, value);
}

QRectF ZelxPressureLineItem::boundingRect() const
{
    return m_owner->boundingRect();
}

void ZelxPressureLineItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    if (WindowPainting::isOver())
        return;
    if (m_pieces.isEmpty() && m_owner->isDrawFinished())
        makePieces();
    painter->setRenderHint(QPainter::Antialiasing);
    clipErased(painter, *m_owner, *this, option->exposedRect);
    if (isCrowdedNear(withSoftEdge(option->exposedRect)) && painter->paintEngine()->type() == QPaintEngine::Raster)
        paintCrowded(*painter, option->exposedRect);
    else if (m_owner->getLineColor().alpha() == 255)
        paintPieces(*painter, option->exposedRect);
    else
        paintLayer(*painter, option->exposedRect);
}

bool ZelxPressureLineItem::isCrowdedNear(const QRectF &place) const
{
    const int many = 300;
    // A finished stroke has one answer for its whole length, from makePieces(). During drawing
    // only the pieces near the place count: of 1000 pieces, 300 touching it are not crowded, 301
    // are.
    if (m_owner->isDrawFinished() || m_pieces.size() <= many)
        return m_isCrowded;
    return std::count_if(m_pieces.begin(), m_pieces.end(),
                         [&place](const Piece &piece) { return piece.rect.intersects(place); }) > many;
}

void ZelxPressureLineItem::makePieces()
{
    const double invisible = 0.05;
    QVector<QPolygonF> outline;
    for (const QPolygonF &piece : m_owner->outline())
        outline.append(withoutFlatCorners(piece, invisible));
    // Judged on the simplified polygons, the same ones that are painted later.
    m_isCrowded = isCrowded(outline);
    m_pieces.reserve(outline.size());
    for (const QPolygonF &piece : qAsConst(outline))
        m_pieces.append({piece, piece.boundingRect()});
}

void ZelxPressureLineItem::paintCrowded(QPainter &painter, const QRectF &exposed) const
{
    const QRectF place = withSoftEdge(exposed);
    QVector<QPolygonF> areas;
    areas.reserve(m_pieces.size());
    for (const Piece &piece : m_pieces) {
        if (piece.rect.intersects(place))
            areas.append(piece.polygon);
    }
    areas << m_tail << m_straight;
    painter.setBrush(m_owner->getLineColor());
    fillCrowded(painter, areas, place);
}

void ZelxPressureLineItem::paintPieces(QPainter &painter, const QRectF &exposed) const
{
    // The alpha is dropped here because paintLayer() applies it once to the whole picture.
    QColor colour = m_owner->getLineColor();
    colour.setAlpha(255);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    // An outline that crosses itself at a bend has no hole there.
    for (const Piece &piece : m_pieces) {
        if (piece.rect.intersects(exposed))
            painter.drawPolygon(piece.polygon, Qt::WindingFill);
    }
    painter.drawPolygon(m_tail, Qt::WindingFill);
    painter.drawPolygon(m_straight, Qt::WindingFill);
}

/** As large as what is repainted: a stroke may reach far beyond the board. */
void ZelxPressureLineItem::paintLayer(QPainter &painter, const QRectF &exposed) const
{
    const QTransform toDevice = painter.worldTransform();
    const QPaintDevice *device = painter.device();
    // In the device's logical pixels, rounded outwards so that partly covered pixels are included.
    // It is empty when the exposed part lies off the device.
    const QRect place =
        toDevice.mapRect(exposed).toAlignedRect().intersected(QRect(0, 0, device->width(), device->height()));
    if (place.isEmpty())
        return;
    const double density = device->devicePixelRatioF();
    // The image has physical pixels: a place of 100 by 50 at density 2 needs 200 by 100.
    QImage layer((QSizeF(place.size()) * density).toSize(), QImage::Format_ARGB32_Premultiplied);
    layer.setDevicePixelRatio(density);
    layer.fill(Qt::transparent);
    QPainter layerPainter(&layer);
    layerPainter.setRenderHint(QPainter::Antialiasing);
    // The shift applies after the device transform: with the place at (40, 30), device point (45,
    // 32) lands at (5, 2) on the layer.
    layerPainter.setWorldTransform(toDevice * QTransform::fromTranslate(-place.x(), -place.y()));
    paintPieces(layerPainter, exposed);
    layerPainter.end();

    painter.save();
    painter.setWorldTransform(QTransform());
    // Fading the finished layer keeps overlaps even. At half opacity, two pieces painted one over
    // the other would cover 75% where they overlap.
    painter.setOpacity(painter.opacity() * m_owner->getLineColor().alphaF());
    painter.drawImage(place.topLeft(), layer);
    painter.restore();
}
