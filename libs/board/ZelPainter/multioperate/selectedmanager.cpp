#include "multioperate/selectedmanager.h"

#include "multioperate/zelscenecontrol.h"
#include "zelx/zelxshape.h"

SelectedManager::SelectedManager(ZelSceneControl *control, ZelGraphicsView *)
    : QObject(control)
{}

ZelXShape *SelectedManager::pressedShape() const
{
    return m_pressedShape ? m_pressedShape->shape() : nullptr;
}

void SelectedManager::setPressedShape(ZelXShape *shape)
{
    m_pressedShape = shape ? shape->getShapeObj() : nullptr;
}

ZelXShape *SelectedManager::getRecognizedShape() const
{
    return nullptr;
}

void SelectedManager::clearRecognizedShape() {}

void SelectedManager::onRecognitionFinish(ZelXShape *) {}

void SelectedManager::startRubberBand(QPointF) {}

void SelectedManager::updateRubberBand(QPointF) {}

void SelectedManager::refreshRubberBand() {}

void SelectedManager::removeRubberBand() {}

QRectF SelectedManager::rubberBandRect() const
{
    return {};
}
