#include "zelx/zelxshapegroup.h"

ZelXShapeGroup::ZelXShapeGroup(ZelGraphicsScene *scene)
    : ZelXShape(scene)
{
    m_type = 20;
}

ZelXShapeGroup::~ZelXShapeGroup() = default;

void ZelXShapeGroup::setRectDirty() {}

void ZelXShapeGroup::updateStyle(bool) {}
