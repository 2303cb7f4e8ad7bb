#include "multioperate/selectionhandles.h"

#include "multioperate/zelgraphicsitencorner.h"

SelectionHandles::SelectionHandles(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control)
    : QObject(parent)
    , m_view(view)
    , m_control(control)
{}

SelectionHandles::~SelectionHandles() = default;

void SelectionHandles::showCorners() {}

void SelectionHandles::hideCorners() {}

void SelectionHandles::showRotateButton() {}

void SelectionHandles::hideRotateButton() {}

void SelectionHandles::showMenuButton() {}

void SelectionHandles::hideMenuButton() {}

bool SelectionHandles::cornerContains(QPointF)
{
    return false;
}

bool SelectionHandles::rotateButtonContains(QPointF) const
{
    return false;
}

bool SelectionHandles::menuButtonContains(QPointF) const
{
    return false;
}

QPointF SelectionHandles::menuAnchor() const
{
    return {};
}

void SelectionHandles::setRotateAngle(double) {}

void SelectionHandles::setRotateButtonPos(QPointF) {}
