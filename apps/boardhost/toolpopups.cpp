#include "toolpopups.h"

#include "ZelTouchSupport/zeltouch.h"

#include <QEvent>
#include <QMainWindow>
#include <QWindow>

ToolPopups::ToolPopups(QWidget *window)
    : QObject(window)
    , m_window(window)
{
    connect(ZelTouch::instance(), &ZelTouch::mousePressed, this, &ToolPopups::closeBeside);
}

bool ToolPopups::eventFilter(QObject *, QEvent *event)
{
    // Whoever goes from the button straight to the board wants to draw there, also where the popup is.
    if (event->type() == QEvent::Enter && m_popup)
        m_popup->hide();
    return false;
}

void ToolPopups::toggle(QWidget *popup, QWidget *button)
{
    if (popup->isVisible()) {
        popup->hide();
        return;
    }
    constexpr int Gap = 4;
    m_popup = popup;
    m_button = button;
    const QPoint corner = button->mapTo(m_window, QPoint(button->width() + Gap, 0));
    popup->move(qBound(0, corner.x(), m_window->width() - popup->width()),
                qBound(0, corner.y(), m_window->height() - popup->height()));
    popup->raise();
    popup->show();
    if (auto *window = qobject_cast<QMainWindow *>(m_window))
        window->centralWidget()->installEventFilter(this);
}

void ToolPopups::closeBeside(const QWindow *window, QPoint global)
{
    if (!m_popup || !m_popup->isVisible())
        return;
    const auto isOn = [&](const QWidget *widget) {
        return window == m_window->windowHandle() && widget->rect().contains(widget->mapFromGlobal(global));
    };
    // A press on the button is followed by a click, which closes the popup.
    if (!isOn(m_popup) && !(m_button && isOn(m_button)))
        m_popup->hide();
}
