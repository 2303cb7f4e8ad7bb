/*
 * Shows, hides, hit-tests and places the handles that a derived class puts into the corner list
 * and the two button pointers. A button may be absent: calls for it then do nothing, or answer
 * false or a null point. A hit on a corner is remembered, so a drag that follows knows which
 * corner it moves.
 */
#include "multioperate/selectionhandles.h"

#include "multioperate/zelgraphicsitencorner.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsview.h"

namespace {

void setVisible(const std::unique_ptr<ZelGraphicsItenCorner> &button, bool on)
{
    if (button)
        button->setVisible(on);
}

bool isHit(const std::unique_ptr<ZelGraphicsItenCorner> &handle, QPointF scenePoint)
{
    // A hidden handle still has a position, so without the test for visibility a press could grab
    // one that is not shown.
    return handle && handle->isVisible() && handle->isHit(scenePoint);
}

} // namespace

SelectionHandles::SelectionHandles(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control)
    : QObject(parent)
    , m_view(view)
    , m_control(control)
{}

// Defined here because deleting through unique_ptr needs the complete handle class, which the
// header only declares.
SelectionHandles::~SelectionHandles() = default;

void SelectionHandles::showCorners()
{
    for (const auto &corner : m_corners)
        corner->show();
}

void SelectionHandles::hideCorners()
{
    for (const auto &corner : m_corners)
        corner->hide();
}

void SelectionHandles::showRotateButton()
{
    setVisible(m_rotateButton, true);
}

void SelectionHandles::hideRotateButton()
{
    setVisible(m_rotateButton, false);
}

void SelectionHandles::showMenuButton()
{
    setVisible(m_menuButton, true);
}

void SelectionHandles::hideMenuButton()
{
    setVisible(m_menuButton, false);
}

bool SelectionHandles::cornerContains(QPointF scenePoint)
{
    for (const auto &corner : m_corners) {
        if (isHit(corner, scenePoint)) {
            // Written on a hit only, so a miss leaves the earlier corner in place. Where corners
            // overlap, the first in the list wins.
            m_hitCorner = corner->cornerIndex();
            return true;
        }
    }
    return false;
}

bool SelectionHandles::rotateButtonContains(QPointF scenePoint) const
{
    return isHit(m_rotateButton, scenePoint);
}

bool SelectionHandles::menuButtonContains(QPointF scenePoint) const
{
    return isHit(m_menuButton, scenePoint);
}

QPointF SelectionHandles::menuAnchor() const
{
    return m_menuButton ? m_menuButton->menuAnchor() : QPointF();
}

void SelectionHandles::setRotateAngle(double degrees)
{
    if (m_rotateButton)
        m_rotateButton->setAngle(degrees);
}

void SelectionHandles::setRotateButtonPos(QPointF scenePoint)
{
    if (m_rotateButton)
        m_rotateButton->setScenePos(scenePoint);
}

void SelectionHandles::prepareStatusChange()
{
    for (const auto &corner : m_corners)
        corner->prepareStatusChange();
    if (m_rotateButton)
        m_rotateButton->prepareStatusChange();
    if (m_menuButton)
        m_menuButton->prepareStatusChange();
}

/** While the selection turns, its button follows the pointer. */
void SelectionHandles::placeButtons(const QRectF &range)
{
    const QRectF visible = m_view->getVisibleSceneRect();
    if (m_menuButton)
        m_menuButton->place(range, visible);
    // In that status the button is moved only through setRotateButtonPos; placing it by the range
    // would pull it away. The menu button is placed regardless.
    if (m_rotateButton && m_control->getStatus() != ZelSceneControl::StatusRotating)
        m_rotateButton->place(range, visible);
}
