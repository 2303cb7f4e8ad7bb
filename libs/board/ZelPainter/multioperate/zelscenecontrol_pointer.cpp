#include "multioperate/zelscenecontrol.h"

void ZelSceneControl::clickSelect(QPointF) {}

void ZelSceneControl::mousePressSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::mousePressSelectText(const ZelXGesturePoint &, ZelXShape *) {}

void ZelSceneControl::mouseMoveSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::mouseReleaseSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::setCopyStatus(bool, QPointF) {}

void ZelSceneControl::stopOperation() {}

bool ZelSceneControl::containsInMove(QPointF) const
{
    return false;
}

bool ZelSceneControl::checkStart(QPointF) const
{
    return false;
}

void ZelSceneControl::setAlignInfo() {}

void ZelSceneControl::moveMSelectedItems(double, double) {}

void ZelSceneControl::checkScaleAlignPause(QPointF) {}

double ZelSceneControl::calculateAngle(QPointF, QPointF, const QRectF &)
{
    return 0;
}

double ZelSceneControl::getAvailableRotateAngle(double)
{
    return 0;
}

bool ZelSceneControl::anglePause(double, double *)
{
    return false;
}

double ZelSceneControl::getRotateAngle(const QList<ZelXShape *> &)
{
    return 0;
}
