#include "multioperate/multioperate.h"

MultiOperate::MultiOperate(ZelGraphicsScene *, ZelGraphicsView *) {}

void MultiOperate::startMoveShapes(const QList<ZelXShape *> &) {}

void MultiOperate::moveShapes(const QList<ZelXShape *> &, double, double) {}

bool MultiOperate::isMoving() const
{
    return false;
}

void MultiOperate::scaleShapes(const QList<ZelXShape *> &, QRectF, int, QPointF, bool) {}

void MultiOperate::gestureScaleShapes(const QList<ZelXShape *> &, double) {}

void MultiOperate::rotateShapes(const QList<ZelXShape *> &, double) {}

void MultiOperate::finishAll() {}

void MultiOperate::setShapesLockAll(const QList<ZelXShape *> &, bool) {}

void MultiOperate::setShapesLockSize(const QList<ZelXShape *> &, bool) {}

void MultiOperate::layerTopShapes(const QList<ZelXShape *> &) {}

void MultiOperate::layerBottomShapes(const QList<ZelXShape *> &) {}

void MultiOperate::deleteShapes(const QList<ZelXShape *> &) {}

void MultiOperate::changeLineColor(const QList<ZelXShape *> &, const QColor &) {}

void MultiOperate::changeFillColor(const QList<ZelXShape *> &, const QColor &) {}

void MultiOperate::changeFontColor(const QList<ZelXShape *> &, const QColor &) {}

void MultiOperate::changeLineAndFillColor(const QList<ZelXShape *> &, const QColor &) {}

void MultiOperate::changeLineWidth(const QList<ZelXShape *> &, int) {}

void MultiOperate::changeFontSize(const QList<ZelXShape *> &, int) {}

void MultiOperate::changeLineStyle(const QList<ZelXShape *> &, LineStyle) {}

QList<ZelXShape *> MultiOperate::copyShapes(const QList<ZelXShape *> &)
{
    return {};
}
