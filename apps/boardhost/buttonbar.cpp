/*
 * Puts each action into the tool bar by a sort key that is kept on the action itself, so the order
 * of the add() calls doesn't matter. Both add() overloads go through insert(), which adds a line
 * or space when a group gets its first button, and then insertInOrder(), which finds the position.
 */
#include "buttonbar.h"

#include <QMenu>
#include <QToolButton>
#include <QWidgetAction>

#include <algorithm>

namespace {

constexpr int GroupSize = 10;
constexpr const char *OrderKey = "order"; // even numbers for the lines between the groups

int order(const QAction *action)
{
    return action->property(OrderKey).toInt();
}

// The QWidgetAction takes ownership of the widget, so makeSpace() can create one without a parent.
QAction *makeWidgetAction(QWidget *widget, QObject *parent)
{
    auto *action = new QWidgetAction(parent);
    action->setDefaultWidget(widget);
    return action;
}

QAction *makeLine(QObject *parent)
{
    auto *line = new QAction(parent);
    line->setSeparator(true);
    return line;
}

QAction *makeSpace(QObject *parent)
{
    auto *space = new QWidget;
    space->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    return makeWidgetAction(space, parent);
}

/** Qt still takes the button for hovered when the menu has closed under the pointer. */
void endHoverWith(QMenu *menu, QWidget *button)
{
    QObject::connect(menu, &QMenu::aboutToHide, button, [button] {
        button->setAttribute(Qt::WA_UnderMouse, false);
        button->update();
    });
}

} // namespace

ButtonBar::ButtonBar(const QString &title, QWidget *parent)
    : QToolBar(title, parent)
{
    setMovable(false);
}

void ButtonBar::setMenu(QWidget *button, QMenu *menu)
{
    auto *opener = static_cast<QToolButton *>(button);
    opener->setMenu(menu);
    opener->setPopupMode(QToolButton::InstantPopup);
    endHoverWith(menu, opener);
}

void ButtonBar::addMenu(QAction *action, QMenu *menu)
{
    action->setMenu(menu);
    // The action has to be in this bar already, or there is no button to be found for it.
    auto *button = static_cast<QToolButton *>(widgetForAction(action));
    button->setPopupMode(QToolButton::MenuButtonPopup);
    endHoverWith(menu, button);
}

QIcon ButtonBar::picture(const char *icon)
{
    return QIcon(QStringLiteral(":/host/icons/%1.svg").arg(icon));
}

QAction *ButtonBar::add(int place, const char *icon, const QString &text, const QKeySequence &key)
{
    auto *action = new QAction(picture(icon), text, this);
    if (!key.isEmpty())
        action->setToolTip(QStringLiteral("%1 (%2)").arg(text, key.toString(QKeySequence::NativeText)));
    insert(place, action);
    // Only after insert() is there a button that can take the name.
    widgetForAction(action)->setObjectName(icon);
    return action;
}

void ButtonBar::add(int place, QWidget *widget)
{
    insert(place, makeWidgetAction(widget, this));
}

void ButtonBar::insert(int place, QAction *action)
{
    // Place 12 gives group 10. Its button gets the key 25 and the group's line the key 20, which
    // is lower than that of any button from place 10 on.
    const int group = place - place % GroupSize;
    const QList<QAction *> all = actions();
    // The key 25 leads back to the group: 25 / 2 = 12, and 12 / 10 = 1.
    const bool isNewGroup = std::none_of(
        all.begin(), all.end(), [group](const QAction *a) { return order(a) / 2 / GroupSize == group / GroupSize; });
    if (group > 0 && isNewGroup)
        insertInOrder(2 * group, group == PlaceLineUp ? makeSpace(this) : makeLine(this));
    insertInOrder(2 * place + 1, action);
}

void ButtonBar::insertInOrder(int order, QAction *action)
{
    action->setProperty(OrderKey, order);
    const QList<QAction *> all = actions();
    const auto next = std::find_if(all.begin(), all.end(), [order](const QAction *a) { return ::order(a) > order; });
    // Without a higher key the action goes to the end, as insertAction() appends before null.
    insertAction(next == all.end() ? nullptr : *next, action);
}
