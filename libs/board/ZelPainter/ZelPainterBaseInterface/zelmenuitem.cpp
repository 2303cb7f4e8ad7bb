/*
 * Gives a menu button its behaviour: hovering, clicking, and opening a popup next to itself. A
 * press and a release inside lead to click(), which emits a signal or, with view and popup set,
 * toggles the popup through updatePopupPosition(). As an event filter on both widgets, the button
 * hides the popup when the view hides or moves, and reports when it opens or closes. Once the
 * popup loses focus, a timer closes it as soon as the cursor is elsewhere.
 */
#include "ZelPainterBaseInterface/zelmenuitem.h"

#include "ZelTouchSupport/zeltouch.h"
#include "zelgraphicsview.h"

#include <QGraphicsSceneMouseEvent>
#include <QTimerEvent>

#include <utility>

namespace ZelPainterBase {

ZelMenuItem::ZelMenuItem(QGraphicsItem *parent)
    : QGraphicsWidget(parent)
{
    setAcceptHoverEvents(true);
    setFocusPolicy(Qt::ClickFocus);
    setFlag(ItemIsFocusable, false); // the keyboard belongs to the board
    setFlag(ItemSendsGeometryChanges);
    // Without this flag itemChange() would not hear that the button has moved in the scene, and an
    // open popup would stay behind.
    setFlag(ItemSendsScenePositionChanges);
}

ZelMenuItem::~ZelMenuItem() = default;

void ZelMenuItem::setViewAndPopup(ZelGraphicsView *view, QWidget *popup)
{
    // The former view and popup are no longer watched. Both pointers are weak, so one that has
    // been deleted is simply skipped.
    if (m_view)
        m_view->removeEventFilter(this);
    if (m_popup)
        m_popup->removeEventFilter(this);
    m_view = view;
    m_popup = popup;
    if (view)
        view->installEventFilter(this);
    if (popup)
        popup->installEventFilter(this);
}

void ZelMenuItem::setEnable(bool on)
{
    m_enable = on;
    update();
}

void ZelMenuItem::setChecked(bool on)
{
    m_checked = on;
    update();
}

void ZelMenuItem::setFixedSize(double width, double height)
{
    // With all three sizes equal, a layout can neither stretch nor shrink the button.
    setMinimumSize(width, height);
    setPreferredSize(width, height);
    setMaximumSize(width, height);
}

void ZelMenuItem::setItemColor(QColor color)
{
    m_itemColor = color;
    updateUI();
}

void ZelMenuItem::setFontSize(int size)
{
    m_fontSize = size;
    updateUI();
}

void ZelMenuItem::updateUI()
{
    update();
}

void ZelMenuItem::updatePopupPosition(bool show)
{
    if (!m_popup || !m_view)
        return;
    constexpr int Gap = 4 + 9;
    const QRect button = rectInView();
    const QRect visible =
        m_view->mapFromScene(m_view->getVisibleSceneRect()).boundingRect() & m_view->viewport()->rect();
    QRect place = m_popup->geometry();
    place.moveLeft(button.x() + button.width() / 2 - place.width() / 2);
    place.moveTop(button.bottom() + 1 + Gap);
    // It opens above only if it doesn't fit below and there is more room above. With the view
    // visible from 0 to 599, a button from 500 to 539 and a popup 200 high, the popup would start
    // at 553 and end at 752. There are 487 above and 46 below, so it moves up to end at 487.
    const int roomAbove = button.top() - Gap - visible.top();
    const int roomBelow = visible.bottom() - place.top();
    if (place.bottom() > visible.bottom() && roomAbove > roomBelow)
        place.moveBottom(button.top() - Gap);
    // On a small board it may cover the bar, but all of it is in reach.
    place.moveLeft(qMax(visible.left(), qMin(place.left(), visible.right() + 1 - place.width())));
    // The outer qMax() decides when the popup is higher than the visible part: its top edge stays
    // in view and the lower end runs over. Left and right work the same way.
    place.moveTop(qMax(visible.top(), qMin(place.top(), visible.bottom() + 1 - place.height())));
    // Beside the board, so that it covers what else lies over the board.
    QWidget *room = m_view->isWindow() ? m_view : m_view->parentWidget();
    // setParent() hides a widget, so it is called only when needed, and before setVisible().
    if (m_popup->parentWidget() != room)
        m_popup->setParent(room);
    m_popup->setGeometry(place.translated(m_view->mapTo(room, QPoint())));
    // Showing and hiding come back through eventFilter(), which emits popupShown().
    m_popup->setVisible(show);
    if (show)
        m_popup->raise();
}

bool ZelMenuItem::isMouseOverItemOrPopup() const
{
    if (!m_popup || !m_popup->isVisible() || !isVisible())
        return false;
    // The cursor doesn't follow a finger.
    return ZelTouch::deviceType() == ZelTouch::TouchScreen || isCursorOver();
}

bool ZelMenuItem::isCursorOver() const
{
    // Needs a popup. Both callers have checked for one.
    return m_popup->rect().contains(m_popup->mapFromGlobal(QCursor::pos())) || isCursorOverItem();
}

bool ZelMenuItem::isCursorOverItem() const
{
    return m_view && rectInView().contains(m_view->viewport()->mapFromGlobal(QCursor::pos()));
}

QRect ZelMenuItem::rectInView() const
{
    // In coordinates of the viewport. Needs a view, which the callers check first.
    return m_view->mapFromScene(sceneBoundingRect()).boundingRect();
}

bool ZelMenuItem::looksChecked() const
{
    return m_popup ? m_popup->isVisible() : m_checked;
}

bool ZelMenuItem::eventFilter(QObject *watched, QEvent *event)
{
    // The popup may be a sibling of the view, and would then neither move nor hide along with it.
    if (watched == m_view && m_popup && (event->type() == QEvent::Hide || event->type() == QEvent::Move))
        m_popup->hide();
    if (watched == m_popup && m_enable) {
        switch (event->type()) {
        case QEvent::FocusOut:
            // One timer is enough. An id of 0 means that none is running.
            if (m_leaveTimerId == 0)
                m_leaveTimerId = startTimer(100, Qt::CoarseTimer);
            break;
        case QEvent::Enter:
            m_popup->activateWindow();
            break;
        case QEvent::Show:
            emit popupShown(true);
            update();
            break;
        case QEvent::Hide:
            emit popupShown(false);
            setHover(m_hover && isCursorOverItem()); // it may have been left under the popup
            break;
        default:
            break;
        }
    }
    return QGraphicsWidget::eventFilter(watched, event);
}

void ZelMenuItem::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != m_leaveTimerId)
        return QGraphicsWidget::timerEvent(event);
    // The timer runs on while the cursor is over the popup or the button, and asks again after
    // another 100 ms.
    if (m_popup && isCursorOver())
        return;
    if (m_popup)
        m_popup->hide();
    // The id goes back to 0, so that the next loss of focus can start a timer again.
    killTimer(std::exchange(m_leaveTimerId, 0));
}

void ZelMenuItem::hideEvent(QHideEvent *event)
{
    setHover(false);
    QGraphicsWidget::hideEvent(event);
}

void ZelMenuItem::focusOutEvent(QFocusEvent *event)
{
    setHover(false);
    QGraphicsWidget::focusOutEvent(event);
}

void ZelMenuItem::hoverEnterEvent(QGraphicsSceneHoverEvent *event)
{
    // A touch does not count as hovering, or the button would keep that look after the finger is
    // lifted.
    setHover(ZelTouch::deviceType() != ZelTouch::TouchScreen);
    QGraphicsWidget::hoverEnterEvent(event);
}

void ZelMenuItem::hoverLeaveEvent(QGraphicsSceneHoverEvent *event)
{
    setHover(false);
    QGraphicsWidget::hoverLeaveEvent(event);
}

void ZelMenuItem::setHover(bool on)
{
    m_hover = on;
    update();
}

void ZelMenuItem::mousePressEvent(QGraphicsSceneMouseEvent *)
{
    m_pressed = true; // the base would refuse the press, and with it the release
}

/** Two clicks. */
void ZelMenuItem::mouseDoubleClickEvent(QGraphicsSceneMouseEvent *)
{
    // Qt delivers the second press of a quick pair as a double click. Noting it here lets its
    // release click too.
    m_pressed = true;
}

void ZelMenuItem::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    // The press is used up whatever follows. Letting go outside the button, or while it is
    // disabled, clicks nothing.
    if (std::exchange(m_pressed, false) && m_enable && boundingRect().contains(event->pos()))
        click();
    QGraphicsWidget::mouseReleaseEvent(event);
}

void ZelMenuItem::click()
{
    if (!m_popup || !m_view) {
        emit signalClick(!m_checked);
        return;
    }
    m_checked = true;
    updatePopupPosition(!m_popup->isVisible());
}

QVariant ZelMenuItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    // The popup follows the button, and stays open or closed as it was.
    if (change == ItemScenePositionHasChanged && m_popup)
        updatePopupPosition(m_popup->isVisible());
    return QGraphicsWidget::itemChange(change, value);
}

} // namespace ZelPainterBase
