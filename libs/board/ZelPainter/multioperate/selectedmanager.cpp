#include "multioperate/selectedmanager.h"

#include "multioperate/zelscenecontrol.h"

SelectedManager::SelectedManager(ZelSceneControl *control, ZelGraphicsView *)
    : QObject(control)
{}

ZelXShape *SelectedManager::pressedShape() const
{
    return nullptr;
}

void SelectedManager::setPressedShape(ZelXShape *) {}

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
