#include "multioperate/zelxmenuitem.h"

#include "ZelTouchSupport/zeltouch.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"

#include <QGraphicsSceneMouseEvent>
#include <QGuiApplication>
#include <QPainter>
#include <QStyleHints>
#include <QTimerEvent>

#include <utility>

ZelXMenuItem::ZelXMenuItem(ZelGraphicsContextMenu *menu)
    : QGraphicsWidget(menu)
    , m_menu(menu)
{
    setAcceptHoverEvents(true);
    setFocusPolicy(Qt::ClickFocus);
    setFlag(ItemIsFocusable, false); // the keyboard belongs to the board
    setFlag(ItemSendsGeometryChanges);
    setFlag(ItemSendsScenePositionChanges);
}

ZelXMenuItem::~ZelXMenuItem() = default;

void ZelXMenuItem::setViewAndPopup(ZelGraphicsView *view, QWidget *popup)
{
    if (m_popup)
        m_popup->removeEventFilter(this);
    m_view = view;
    m_popup = popup;
    if (popup)
        popup->installEventFilter(this);
}

void ZelXMenuItem::setEnable(bool on)
{
    m_enable = on;
    update();
}

void ZelXMenuItem::setChecked(bool on)
{
    m_checked = on;
    update();
}

void ZelXMenuItem::setIcons(const QString &checked, const QString &normal, const QString &checkedHover,
                            const QString &hover)
{
    m_iconChecked = checked;
    m_iconNormal = normal;
    m_iconCheckedHover = checkedHover;
    m_iconHover = hover;
    update();
}

void ZelXMenuItem::setDisabledIcons(const QString &checked, const QString &normal)
{
    m_iconCheckedDisabled = checked;
    m_iconDisabled = normal;
    update();
}

void ZelXMenuItem::updatePopupPosition(bool show)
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
    const int roomAbove = button.top() - Gap - visible.top();
    const int roomBelow = visible.bottom() - place.top();
    if (place.bottom() > visible.bottom() && roomAbove > roomBelow)
        place.moveBottom(button.top() - Gap);
    // On a small board it may cover the bar, but all of it is in reach.
    place.moveLeft(qMax(visible.left(), qMin(place.left(), visible.right() + 1 - place.width())));
    place.moveTop(qMax(visible.top(), qMin(place.top(), visible.bottom() + 1 - place.height())));
    m_popup->setGeometry(place);
    m_popup->setVisible(show);
}

bool ZelXMenuItem::isMouseOverItemOrPopup() const
{
    if (!m_popup || !m_popup->isVisible() || !isVisible())
        return false;
    // The cursor doesn't follow a finger.
    return ZelTouch::deviceType() == ZelTouch::TouchScreen || isCursorOver();
}

bool ZelXMenuItem::isCursorOver() const
{
    return m_popup->rect().contains(m_popup->mapFromGlobal(QCursor::pos())) || isCursorOverItem();
}

bool ZelXMenuItem::isCursorOverItem() const
{
    return m_view && rectInView().contains(m_view->viewport()->mapFromGlobal(QCursor::pos()));
}

QRect ZelXMenuItem::rectInView() const
{
    return m_view->mapFromScene(sceneBoundingRect()).boundingRect();
}

void ZelXMenuItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QString file = icon();
    if (!file.isEmpty())
        ZelPainterHelper::paintSvg(painter, file, boundingRect());
}

QString ZelXMenuItem::icon() const
{
    if (!m_enable)
        return m_checked ? m_iconCheckedDisabled : m_iconDisabled;
    if (m_popup ? m_popup->isVisible() : m_checked)
        return m_hover ? m_iconCheckedHover : m_iconChecked;
    return m_hover ? m_iconHover : m_iconNormal;
}

bool ZelXMenuItem::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_popup && m_enable) {
        switch (event->type()) {
        case QEvent::FocusOut:
            if (m_leaveTimerId == 0)
                m_leaveTimerId = startTimer(100, Qt::CoarseTimer);
            break;
        case QEvent::Enter:
            m_popup->activateWindow();
            break;
        case QEvent::Show:
            m_menu->hideOtherPopups(m_popup);
            update();
            break;
        case QEvent::Hide:
            setHover(m_hover && isCursorOverItem()); // it may have been left under the popup
            break;
        default:
            break;
        }
    }
    return QGraphicsWidget::eventFilter(watched, event);
}

void ZelXMenuItem::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != m_leaveTimerId)
        return QGraphicsWidget::timerEvent(event);
    if (m_popup && isCursorOver())
        return;
    if (m_popup)
        m_popup->hide();
    killTimer(std::exchange(m_leaveTimerId, 0));
}

void ZelXMenuItem::hideEvent(QHideEvent *event)
{
    setHover(false);
    QGraphicsWidget::hideEvent(event);
}

void ZelXMenuItem::focusOutEvent(QFocusEvent *event)
{
    setHover(false);
    QGraphicsWidget::focusOutEvent(event);
}

void ZelXMenuItem::hoverEnterEvent(QGraphicsSceneHoverEvent *event)
{
    setHover(ZelTouch::deviceType() != ZelTouch::TouchScreen);
    QGraphicsWidget::hoverEnterEvent(event);
}

void ZelXMenuItem::hoverLeaveEvent(QGraphicsSceneHoverEvent *event)
{
    setHover(false);
    QGraphicsWidget::hoverLeaveEvent(event);
}

void ZelXMenuItem::setHover(bool on)
{
    m_hover = on;
    update();
}

void ZelXMenuItem::mousePressEvent(QGraphicsSceneMouseEvent *)
{
    m_pressed = true; // the base would refuse the press, and with it the release
    m_sincePress.start();
}

void ZelXMenuItem::mouseDoubleClickEvent(QGraphicsSceneMouseEvent *)
{
    // The first half may have been what brought the menu here.
    m_pressed =
        m_sincePress.isValid() && !m_sincePress.hasExpired(QGuiApplication::styleHints()->mouseDoubleClickInterval());
}

void ZelXMenuItem::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (std::exchange(m_pressed, false) && m_enable && boundingRect().contains(event->pos()))
        click();
    QGraphicsWidget::mouseReleaseEvent(event);
}

void ZelXMenuItem::click()
{
    if (!m_popup || !m_view) {
        emit signalClick(!m_checked);
        return;
    }
    m_checked = true;
    updatePopupPosition(!m_popup->isVisible());
}

QVariant ZelXMenuItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemScenePositionHasChanged && m_popup)
        updatePopupPosition(m_popup->isVisible());
    return QGraphicsWidget::itemChange(change, value);
}

ZelXMenuItemSpacer::ZelXMenuItemSpacer(QGraphicsItem *parent)
    : QGraphicsWidget(parent)
{}

ZelXMenuItemSpacer::~ZelXMenuItemSpacer() = default;

void ZelXMenuItemSpacer::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    QPen pen(m_color, 1);
    pen.setCosmetic(true);
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    painter->setPen(pen);
    painter->drawLine(QPointF(0, 5), QPointF(0, 21));
    painter->restore();
}
