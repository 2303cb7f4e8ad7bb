#include "multioperate/achoritemmanager.h"

AchorItemManager::AchorItemManager(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control,
                                   const QList<ZelXShape *> &)
    : SelectionHandles(parent, view, control)
{}

void AchorItemManager::updatePosition(const QRectF &) {}
