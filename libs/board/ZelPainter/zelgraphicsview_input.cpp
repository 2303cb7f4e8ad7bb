/*
 * Gives the view its input handlers. The key, mouse, wheel, focus, enter, leave, resize and close
 * handlers pass their event on unchanged and add no step of their own, while tablet events go
 * straight to QWidget. The gesture and eraser proxy hooks have empty bodies or answer with a
 * constant. The only member written is the edit flag.
 */
#include "zelgraphicsview.h"

#include <QWheelEvent>

void ZelGraphicsView::drawGeometry(const ZelXGesturePoint &) {}

bool ZelGraphicsView::hasOperate(QPoint)
{
    return false;
}

// The result is (0, 0) for every gesture point, so it cannot be told apart from a real hit on the
// scene's origin.
QPointF ZelGraphicsView::transPtFromGesture2Scene(const ZelXGesturePoint &) const
{
    return {};
}

bool ZelGraphicsView::isOutDrawingArea(const QPointF &scenePoint) const
{
    // A scene must be set, since scene() is dereferenced. Points on the edge count as inside: with
    // a rectangle of 100 x 50 at the origin, (100, 50) is not out, but (100.5, 10) is. A rectangle
    // without width or height puts every point outside.
    return !scene()->sceneRect().contains(scenePoint);
}

bool ZelGraphicsView::canTurnPage()
{
    return true;
}

void ZelGraphicsView::selectPressed(const QPoint &) {}
void ZelGraphicsView::setModeAndType(Board::PaintMode, ShapeType) {}
void ZelGraphicsView::setModeEraserType(Board::PaintMode, EraserType) {}
void ZelGraphicsView::setCursorStyle() {}
void ZelGraphicsView::setEnableTwoFingerSelect(bool) {}

void ZelGraphicsView::setEnableEdit(bool on)
{
    m_isEditEnabled = on;
}

void ZelGraphicsView::sendDrawTrack() {}
void ZelGraphicsView::setEraserGestureProxy(QWidget *) {}
void ZelGraphicsView::removeEraserGestureProxy() {}
void ZelGraphicsView::slotKnobLeft() {}
void ZelGraphicsView::slotKnobRight() {}

bool ZelGraphicsView::event(QEvent *event)
{
    return ZelPainter::event(event);
}

bool ZelGraphicsView::eventFilter(QObject *watched, QEvent *event)
{
    return ZelPainter::eventFilter(watched, event);
}

void ZelGraphicsView::mousePressEvent(QMouseEvent *event)
{
    ZelPainter::mousePressEvent(event);
}

void ZelGraphicsView::mouseReleaseEvent(QMouseEvent *event)
{
    ZelPainter::mouseReleaseEvent(event);
}

void ZelGraphicsView::mouseDoubleClickEvent(QMouseEvent *event)
{
    ZelPainter::mouseDoubleClickEvent(event);
}

void ZelGraphicsView::mouseMoveEvent(QMouseEvent *event)
{
    ZelPainter::mouseMoveEvent(event);
}

void ZelGraphicsView::wheelEvent(QWheelEvent *event)
{
    ZelPainter::wheelEvent(event);
}

void ZelGraphicsView::keyPressEvent(QKeyEvent *event)
{
    ZelPainter::keyPressEvent(event);
}

void ZelGraphicsView::keyReleaseEvent(QKeyEvent *event)
{
    ZelPainter::keyReleaseEvent(event);
}

void ZelGraphicsView::focusInEvent(QFocusEvent *event)
{
    ZelPainter::focusInEvent(event);
}

void ZelGraphicsView::focusOutEvent(QFocusEvent *event)
{
    ZelPainter::focusOutEvent(event);
}

void ZelGraphicsView::enterEvent(QEvent *event)
{
    ZelPainter::enterEvent(event);
}

void ZelGraphicsView::leaveEvent(QEvent *event)
{
    ZelPainter::leaveEvent(event);
}

void ZelGraphicsView::resizeEvent(QResizeEvent *event)
{
    ZelPainter::resizeEvent(event);
}

void ZelGraphicsView::closeEvent(QCloseEvent *event)
{
    ZelPainter::closeEvent(event);
}

void ZelGraphicsView::tabletEvent(QTabletEvent *event)
{
    // QWidget's handler ignores the event, and Qt can then send a mouse event for the same pen
    // movement.
    QWidget::tabletEvent(event);
}

bool ZelGraphicsView::viewportEvent(QEvent *event)
{
    return ZelPainter::viewportEvent(event);
}
