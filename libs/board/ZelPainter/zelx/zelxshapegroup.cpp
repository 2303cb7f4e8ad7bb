#include "zelx/zelxshapegroup.h"

#include "ZelPainterBase/painttypes.h"

// Nothing gives a group its members yet; the empty bodies come with them.

ZelXShapeGroup::ZelXShapeGroup(ZelGraphicsScene *scene)
    : ZelXShape(scene)
{
    m_type = ShapeGroup;
}

ZelXShapeGroup::~ZelXShapeGroup() = default;

QList<ZelXShape *> ZelXShapeGroup::getShapes() const
{
    return {};
}

quint16 ZelXShapeGroup::getShapeLibType() const
{
    return 0;
}

void ZelXShapeGroup::setRectDirty() {}

void ZelXShapeGroup::updateStyle(bool) {}
