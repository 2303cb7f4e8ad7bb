#include "multioperate/multioperate.h"

MultiOperate::MultiOperate(ZelGraphicsScene *, ZelGraphicsView *) {}

void MultiOperate::scaleShapes(QList<ZelXShape *>, QRectF, int, QPointF, bool) {}

void MultiOperate::finishScaleShapes() {}
