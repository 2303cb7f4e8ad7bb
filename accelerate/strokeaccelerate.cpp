#include "accelerate/strokeaccelerate.h"

StrokeAccelerate::StrokeAccelerate(ZelGraphicsView *, ZelGraphicsScene *) {}

void StrokeAccelerate::accelerateCurve(signed char) {}
void StrokeAccelerate::accelerateCurveMiscStatus(bool, bool) {}
void StrokeAccelerate::applyHiteVisionSDKAccelerate(const QPointF &, int, const QColor &) {}
void StrokeAccelerate::revertHiteVisionSDKAccelerate() {}
void StrokeAccelerate::revertOnDrawEnd() {}
