/*
 * Paints a coloured border and a text over another widget, with one frame that moves from widget
 * to widget. As a child of the covered widget it dies with it; the guarded pointer then turns null
 * and getInstance() makes a new frame. The frame filters the application's events only while it is
 * shown.
 */
#include "ZelWidgets/dragframe.h"

#include <QApplication>
#include <QPainter>
#include <QPointer>

namespace {

const QColor acceptedColour(0x12, 0xA3, 0x6D);
const QColor refusedColour(0xF3, 0x3B, 0x1F);
const QColor textBackground(0x2F, 0x2F, 0x2F);
const int borderWidth = 3;
const int inset = 8;
const int textMargin = 12;

QPointer<DragFrame> theFrame;

} // namespace

DragFrame::DragFrame()
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

DragFrame *DragFrame::getInstance()
{
    if (!theFrame) {
        theFrame = new DragFrame;
        // Runs when the application object goes. Each new frame adds a routine, but the first one
        // to run leaves the pointer null, and deleting null does nothing.
        qAddPostRoutine([] { delete theFrame; });
    }
    return theFrame;
}

void DragFrame::showDragFrame(bool isAccepted, const QString &tips, QWidget *covered)
{
    m_isAccepted = isAccepted;
    m_tips = tips;
    // A new parent hides a visible frame, and hideEvent() then takes the filter off. So the filter
    // is installed last, after show(). Installing it twice doesn't double it.
    setParent(covered);
    resize(covered->size());
    raise();
    show();
    update();
    qApp->installEventFilter(this);
}

void DragFrame::hideEvent(QHideEvent *event)
{
    qApp->removeEventFilter(this);
    QWidget::hideEvent(event);
}

/** During a drag no widget gets events of the mouse. */
bool DragFrame::eventFilter(QObject *watched, QEvent *event)
{
    const bool isPointer = event->type() == QEvent::MouseMove || event->type() == QEvent::MouseButtonPress;
    if (isPointer && watched->isWidgetType())
        hide();
    return false;
}

void DragFrame::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QPen pen(m_isAccepted ? acceptedColour : refusedColour, borderWidth);
    pen.setJoinStyle(Qt::MiterJoin);
    painter.setPen(pen);
    // The pen is centred on its line: at 9.5 pixels, a border 3 wide begins 8 pixels from the
    // edge.
    const double edge = inset + borderWidth / 2.0;
    painter.drawRect(QRectF(rect()).adjusted(edge, edge, -edge, -edge));

    QRect text = fontMetrics().boundingRect(rect(), Qt::AlignCenter | Qt::TextWordWrap, m_tips);
    painter.setPen(Qt::NoPen);
    painter.setBrush(textBackground);
    painter.drawRoundedRect(text.adjusted(-textMargin, -textMargin, textMargin, textMargin), 6, 6);
    painter.setPen(Qt::white);
    painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, m_tips);
}
