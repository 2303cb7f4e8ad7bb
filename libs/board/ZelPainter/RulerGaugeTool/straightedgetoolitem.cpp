/*
 * Handles a press on a tool with a straight edge, from choosing what it does to telling the
 * others. mousePressEvent() sets one flag for drawing, closing, resizing, turning or moving; the
 * moves act on that flag and send the new state, and the release ends it. The derived class
 * supplies the geometry. The members m_x to m_rotation hold the state as last written or received,
 * and the item itself may be ahead of them.
 */
#include "RulerGaugeTool/straightedgetoolitem.h"

#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "ZelPainterBase/painterinterface.h"

#include <QGraphicsSceneMouseEvent>

#include <algorithm>

StraightEdgeToolItem::StraightEdgeToolItem(RulerGaugeToolScene *scene)
    : RulerGaugeToolBaseItem(scene)
    , m_closeButton(createButton(CloseButton))
    , m_rotateButton(createButton(RotateButton))
    , m_resizeButton(createButton(ResizeButton))
{
    m_closeButton->setUpright();
}

// The record

QByteArray StraightEdgeToolItem::serializeState()
{
    // Brings the members up to date before the base class writes the record. Afterwards
    // isStateChanged() finds no difference until the tool is changed again.
    const QRectF now = place();
    m_x = now.x();
    m_y = now.y();
    m_width = now.width();
    m_height = now.height();
    m_z = int(zValue());
    m_rotation = rotation();
    return RulerGaugeToolBaseItem::serializeState();
}

void StraightEdgeToolItem::applyState(QByteArray &record)
{
    RulerGaugeToolBaseItem::applyState(record);
    setZValue(m_z);
    const bool changed = noteRemoteChange();
    // A record without a change mustn't interrupt a stroke, so only its stacking order is used. A
    // real change ends the stroke before the tool is put elsewhere.
    if (m_drawing) {
        if (!changed)
            return;
        finishDrawing(); // the edge is not where it was
    } else {
        updateShownLabel();
    }
    setPlace({m_x, m_y, m_width, m_height});
    layoutButtons();
}

bool StraightEdgeToolItem::isStateChanged()
{
    const QRectF now = place();
    const double differences[] = {m_x - now.x(), m_y - now.y(), m_width - now.width(), m_height - now.height(),
                                  m_rotation - rotation()};
    // Less than one unit or one degree counts as unchanged: 0.6 to the side doesn't matter, 1.0
    // does. The stacking order isn't compared.
    return std::any_of(std::begin(differences), std::end(differences), [](double d) { return qAbs(d) >= 1.0; });
}

// The pointer

bool StraightEdgeToolItem::drawsAt(QPointF itemPoint) const
{
    return m_scene->hasPen() && isAtEdge(itemPoint);
}

void StraightEdgeToolItem::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    if (!startPress(event))
        return;
    const QPointF pos = event->pos();
    // The edge goes before the buttons and the body, which its zone may overlap.
    if (drawsAt(pos)) {
        // With no board to draw on, the press does nothing; it doesn't go on to move the tool
        // instead.
        if (!findBoard(pos))
            return;
        m_drawing = true;
        m_pressPos = pos;
        activateBoard();
        m_board->startDrawLine(toScreen(startAlongEdge(pos)));
        return;
    }
    if (closeButtonRect().contains(pos)) {
        // Only noted here. The tool closes on release, and only if the pointer is still on the
        // button, so sliding off it calls the closing off.
        m_closePressed = true;
        return;
    }
    m_resizing = resizeButtonRect().contains(pos);
    m_rotating = !m_resizing && rotateButtonRect().contains(pos);
    m_moving = !m_resizing && !m_rotating && isBody(pos);
    if (!m_resizing && !m_rotating && !m_moving)
        return;
    m_pressPos = pos;
    // How far the pointer is from the anchor, in scene coordinates: pressed at (300, 200) with the
    // anchor at (250, 180), it is (50, 20). Without it the tool would jump to the pointer at the
    // first move.
    m_dragOffset = event->scenePos() - mapToScene(dragAnchor());
    clearLabel();
    sendState();
}

void StraightEdgeToolItem::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    // At most one flag is set. A move without any, such as after a press on the close button,
    // changes nothing and sends nothing.
    if (m_moving) {
        dragInside(event, m_dragOffset);
        clearLabel();
    } else if (m_drawing && m_board) {
        m_board->processDrawLine(toScreen(pointAlongEdge(event->pos())));
        showLabel(lengthText(lengthAlongEdge(event->pos())));
    } else if (m_resizing) {
        m_resizeButton->setActiveState(true);
        resizeWith(event);
        // The places depend on the width. Turning needs no new layout, as the buttons are turned
        // with the tool.
        layoutButtons();
    } else if (m_rotating) {
        m_rotateButton->setActiveState(true);
        turnAround(fixedPoint(), event);
    } else {
        return;
    }
    sendState();
}

void StraightEdgeToolItem::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // Worked out before endPress() puts the press behind it, while closing itself has to wait
    // until the end.
    const bool closes = m_closePressed && closeButtonRect().contains(event->pos());
    endPress();
    if (closes)
        requestClose(); // nothing of the tool may be touched afterwards
}

void StraightEdgeToolItem::endPress()
{
    RulerGaugeToolBaseItem::endPress();
    // Also stops a hold that is still running, so no button becomes active after the release.
    m_resizeButton->setActiveState(false);
    m_rotateButton->setActiveState(false);
}

/** Only its own stroke: the board may be drawing along another tool. */
void StraightEdgeToolItem::finishDrawing()
{
    if (!m_drawing)
        return;
    m_drawing = false;
    RulerGaugeToolBaseItem::finishDrawing();
}

// The buttons

void StraightEdgeToolItem::setAuthority(bool authority)
{
    RulerGaugeToolBaseItem::setAuthority(authority);
    // Reads m_authority, so the base class has to go first.
    updateButtons();
}

void StraightEdgeToolItem::updateButtons()
{
    for (RulerGaugeToolSvgItem *button : {m_closeButton, m_resizeButton, m_rotateButton})
        button->setButtonEnabled(m_authority);
}

// Has to follow each change of size; the places are in the tool's own coordinates, so moving it
// needs no call.
void StraightEdgeToolItem::layoutButtons()
{
    m_closeButton->setPos(closeButtonRect().topLeft());
    m_resizeButton->setPos(resizeButtonRect().topLeft());
    m_rotateButton->setPos(rotateButtonRect().topLeft());
}
