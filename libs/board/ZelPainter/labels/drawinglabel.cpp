/*
 * Paints a pen or an eraser over the board. setEraser chooses the shape and a fixed size, and
 * paintEvent stretches the picture over the whole label, so the size alone sets the scale.
 */
#include "labels/drawinglabel.h"

#include "ZelUtils/zelsettings.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"

#include <QPainter>

namespace {

constexpr QSize PenSize(50, 66);

} // namespace

DrawingLabel::DrawingLabel(ZelGraphicsView *view)
    : QLabel(view)
    , m_view(view)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setContentsMargins(0, 0, 0, 0);
    setFixedSize(PenSize);
}

void DrawingLabel::setEraser(bool isEraser, const QSize &size)
{
    // Asked for explicitly, because pen and eraser may happen to have the same size, and then no
    // resize would bring a repaint.
    if (m_isEraser != isEraser)
        update();
    m_isEraser = isEraser;
    if (!isEraser) {
        setFixedSize(PenSize);
        return;
    }
    const PainterCursorScale &scale = ZelGraphicsView::m_painterCursorScale;
    // The setting counts as on when it is missing. The scale then comes from the cursor scale
    // shared by all views, otherwise from this view.
    const bool scalesWithCursor = ZelSettings::instance()->getBackgroundConfig("OpenNewEraser", true).toBool();
    const double x = scalesWithCursor ? scale.getXScale() : m_view->getXScale();
    const double y = scalesWithCursor ? scale.getYScale() : m_view->getYScale();
    // An eraser of 40 x 60 at scale 1.5 becomes 60 x 90; fractions are cut off.
    setFixedSize(int(size.width() * x), int(size.height() * y));
}

void DrawingLabel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (m_isEraser)
        ZelPainterHelper::paintSvg(&painter, QStringLiteral(":/images/eraser.svg"), rect());
    else
        painter.drawPixmap(rect(), QPixmap(QStringLiteral(":/images/pencursor/pencil.png")));
}
