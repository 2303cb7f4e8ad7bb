/*
 * Keeps what a press leaves behind for later steps: the pressed item, the last recognised shape
 * and the rubber band. Shapes are held through guarded pointers to their objects, so asking for
 * one is harmless after its object has gone. The band is started, updated and removed in that
 * order; its start is fixed in the scene, while its moving end is kept as a view point and mapped
 * afresh on each update.
 */
#include "multioperate/selectedmanager.h"

#include "multioperate/rubberbandrectitem.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

static const int repaintMargin = 30;
static const int edgeMargin = 3;

namespace {

ZelXShape *shapeOf(const QPointer<ZelXShapeObj> &object)
{
    return object ? object->shape() : nullptr;
}

} // namespace

SelectedManager::SelectedManager(ZelSceneControl *control, ZelGraphicsView *view)
    : QObject(control)
    , m_control(control)
    , m_view(view)
{}

ZelXShape *SelectedManager::pressedShape() const
{
    return shapeOf(m_pressedShape);
}

void SelectedManager::setPressedShape(ZelXShape *shape)
{
    m_pressedShape = shape ? shape->getShapeObj() : nullptr;
}

ZelXShape *SelectedManager::getRecognizedShape() const
{
    return shapeOf(m_recognizedShape);
}

void SelectedManager::clearRecognizedShape()
{
    m_recognizedShape.clear();
}

void SelectedManager::onRecognitionFinish(ZelXShape *shape)
{
    // Null is stored too, so a recognition without a result forgets the earlier shape. Only the
    // tracking below needs a shape.
    m_recognizedShape = shape ? shape->getShapeObj() : nullptr;
    BuriedPointManager *tracker = m_view->getScene()->getBuriedPointManager();
    if (!shape || !tracker)
        return;
    tracker->setRecognisedShape(true);
    tracker->setRecognisedItemType(quint32(shape->getType()));
    tracker->trackBlackboardDrawing({});
}

QPointF SelectedManager::toScene(QPointF viewPoint) const
{
    return m_view->mapToScene(viewPoint.toPoint());
}

void SelectedManager::startRubberBand(QPointF viewPoint)
{
    m_bandViewPoint = viewPoint;
    m_bandStart = toScene(viewPoint);
    // A second start without a removal keeps the item and moves only the origin; the old rectangle
    // stays until the next update.
    if (m_rubberBand)
        return;
    // A child of the control: a clear takes what lies on the board itself.
    m_rubberBand = new RubberBandRectItem;
    m_rubberBand->setParentItem(m_control);
}

void SelectedManager::updateRubberBand(QPointF viewPoint)
{
    m_bandViewPoint = viewPoint;
    if (!m_rubberBand)
        return;
    const QPointF end = toScene(viewPoint);
    QRect band;
    // The smaller coordinate becomes left or top, so dragging up or leftwards works too. From (50,
    // 40) to (10.7, 90) the sides are 10, 40, 50 and 90, as int() drops the fraction.
    band.setCoords(int(qMin(m_bandStart.x(), end.x())), int(qMin(m_bandStart.y(), end.y())),
                   int(qMax(m_bandStart.x(), end.x())), int(qMax(m_bandStart.y(), end.y())));
    const QRect previous = m_rubberBand->boundingRect().toRect();
    m_rubberBand->setRect(band);

    // On a full page a repaint of the whole band would cost most of the step. What was inside and still is looks as
    // before, and so do sides that have not moved.
    const auto shift = [](int side, int before) { return side == before ? edgeMargin : -edgeMargin; };
    const QRect common = band & previous;
    // If the right side goes from 100 to 150, the common part ends at 100 and is cut to 97, so the
    // old outline is painted over. A side that stays is widened by 3 instead, which cancels the
    // margin added below.
    const QRect unchanged =
        common.isEmpty()
            ? common
            : common.adjusted(-shift(band.left(), previous.left()), -shift(band.top(), previous.top()),
                              shift(band.right(), previous.right()), shift(band.bottom(), previous.bottom()));
    const QRegion changed((band | previous).adjusted(-edgeMargin, -edgeMargin, edgeMargin, edgeMargin));
    for (const QRect &part : changed - unchanged)
        m_view->getScene()->update(part);
}

void SelectedManager::refreshRubberBand()
{
    updateRubberBand(m_bandViewPoint);
}

void SelectedManager::removeRubberBand()
{
    if (!m_rubberBand)
        return;
    // Read before the delete, because the area must still be repainted when the item is gone.
    const QRectF band = rubberBandRect();
    delete m_rubberBand;
    m_rubberBand = nullptr;
    m_view->getScene()->update(band.adjusted(-repaintMargin, -repaintMargin, repaintMargin, repaintMargin));
}

QRectF SelectedManager::rubberBandRect() const
{
    return m_rubberBand ? m_rubberBand->boundingRect() : QRectF();
}
