#include "multioperate/supergraphicsachoritemmanager.h"

#include "multioperate/zelscenecontrol.h"

SuperGraphicsAchorItemManager::SuperGraphicsAchorItemManager(ZelXShapeGroup *, ZelGraphicsView *view,
                                                             ZelSceneControl *control)
    : SelectionHandles(control, view, control)
{}

void SuperGraphicsAchorItemManager::updatePosition(const QRectF &) {}

void SuperGraphicsAchorItemManager::startDragCorner(QPointF) {}

void SuperGraphicsAchorItemManager::dragCorner(QPointF) {}

void SuperGraphicsAchorItemManager::endDragCorner(QPointF) {}

void SuperGraphicsAchorItemManager::startRotate(double) {}

void SuperGraphicsAchorItemManager::rotating(double) {}

void SuperGraphicsAchorItemManager::endRotate(double) {}
