#include "multioperate/multioperate.h"

MultiOperate::MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : m_scene(scene)
    , m_view(view)
{}

void MultiOperate::scaleShapes(QList<ZelXShape *>, QRectF, int, QPointF, bool) {}

void MultiOperate::finishScaleShapes() {}
