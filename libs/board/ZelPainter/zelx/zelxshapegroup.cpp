#include "zelx/zelxshapegroup.h"

#include "ZelPainterBase/painttypes.h"

// Nothing gives a group its members yet; the empty bodies come with them.

ZelXShapeGroup::ZelXShapeGroup(ZelGraphicsScene *scene)
    : ZelXShape(scene)
{
    m_type = ShapeGroup;
}

ZelXShapeGroup::~ZelXShapeGroup() = default;

void ZelXShapeGroup::setRectDirty() {}

void ZelXShapeGroup::updateStyle(bool) {}
