/*
 * Lets the user draw freehand lines on a plain graphics scene. Pointer input reaches viewportEvent
 * as a drawing gesture and is split into points there, and drawGeometry joins each point to the
 * one before it with a short line. The last point of a contact is kept under its id, so several
 * contacts can draw at the same time. Input is refused until setPainterEnable allows it.
 */
#include "sketchsheet.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelgestureprepareevent.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"

#include <QGestureEvent>
#include <QGraphicsLineItem>

SketchSheet::SketchSheet(QWidget *parent, QSize pageSize)
    : ZelPainterBase::ZelPainter(parent, pageSize.width(), pageSize.height(), 1, ResizeFit, false, 1)
    , m_page(QRectF(QPointF(), pageSize))
    , m_pen(ShapeStroke, 4, Qt::white, LineSolid)
{
    setScene(&m_page);
    setBackgroundBrush(QColor(0x2E, 0x30, 0x37));
    setRenderHint(QPainter::Antialiasing);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    ZelGesture::grab(viewport(), ZelGesture::Drawing, nullptr);
}

void SketchSheet::setBoardToolNew(const BoardToolBase *tool, bool, bool *)
{
    // Tools that are no pens leave the last pen in use.
    if (const BoardToolPen *pen = tool->toBoardToolPen())
        m_pen = *pen;
}

void SketchSheet::clearRequested()
{
    m_page.clear();
}

void SketchSheet::savePngFile(QPixmap &pixmap)
{
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    m_page.render(&painter);
}

void SketchSheet::drawGeometry(const ZelXGesturePoint &point)
{
    // The point comes in screen coordinates, while the lines live in those of the page, which is
    // scaled to the window.
    const QPointF to = mapToScene(viewport()->mapFromGlobal(point.globalPos().toPoint()));
    if (point.status() == PointPress) {
        m_strokes[point.id()] = to;
    } else if (!m_strokes.contains(point.id())) {
        return; // nothing is pressed, the pointer only passes over the page
    }
    const QPen pen = PaintParam::createPen(m_pen.getToolSize(), m_pen.getToolColor());
    // A line without any length would leave no dot.
    m_page.addLine(QLineF(m_strokes.value(point.id()), to + QPointF(0.01, 0)), pen);
    // The next line of this contact starts where this one ends.
    m_strokes[point.id()] = to;
    if (point.status() == PointRelease)
        m_strokes.remove(point.id());
}

bool SketchSheet::viewportEvent(QEvent *event)
{
    // The answer to this event decides whether a gesture may begin, which is how a disabled sheet
    // stays as it is.
    if (event->type() == ZelGesturePrepare) {
        event->setAccepted(m_enabled);
        return true;
    }
    if (event->type() == QEvent::Gesture) {
        auto *gestures = static_cast<QGestureEvent *>(event);
        if (QGesture *drawing = gestures->gesture(ZelGesture::type(ZelGesture::Drawing))) {
            const auto points = static_cast<ZelPainterMouseGesture *>(drawing)->genData(false);
            for (const ZelXGesturePoint &point : points)
                drawGeometry(point);
        }
    }
    return ZelPainterBase::ZelPainter::viewportEvent(event);
}

void SketchSheet::resizeEvent(QResizeEvent *event)
{
    ZelPainterBase::ZelPainter::resizeEvent(event);
    // The scale depends on the size of the view, so it is set anew after each change. The page
    // fills the view even if that distorts it.
    fitInView(m_page.sceneRect(), Qt::IgnoreAspectRatio);
}
