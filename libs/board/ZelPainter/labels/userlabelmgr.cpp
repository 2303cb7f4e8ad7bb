/*
 * Keeps one name tag for each key and moves it to wherever a remote user has just changed
 * something. A report finds or makes the tag, fills it from the role manager, places it on the
 * view and hands it to the idle hider, which takes it away later. The map of tags is shared by all
 * of this: hiding leaves a tag in it for the next report, while clearing or a changed name deletes
 * the widget and drops the entry.
 */
#include "labels/userlabelmgr.h"

#include "ZelBaseSupport/zelrolemngr.h"
#include "labels/idlehider.h"
#include "labels/userlabel.h"
#include "zelgraphicsview.h"

#include <algorithm>

namespace {
constexpr int CheckInterval = 500;
constexpr int IdleTime = 800;
} // namespace

UserLabelMgr::UserLabelMgr(ZelGraphicsView *view, QObject *parent)
    : QObject(parent)
    , m_view(view)
    , m_idle(new IdleHider(CheckInterval, IdleTime, this))
{
    connect(m_idle, &IdleHider::checked, this, &UserLabelMgr::updateView);
    if (const QPointer<ZelRoleMngr> roles = view->getRoleMngr()) {
        connect(roles, &ZelRoleMngr::onlineStateChanged, this, &UserLabelMgr::onUserOnlineStateChanged);
        connect(roles, &ZelRoleMngr::userInfoChanged, this, &UserLabelMgr::userInfoChanged);
    }
}

void UserLabelMgr::showUserLabel(quint64 userId, ZelXUuid key, double sceneX, double sceneY)
{
    if (UserLabel *label = labelFor(userId, key)) {
        placeLabel(label, sceneX, sceneY);
        m_idle->show(label);
    }
}

/** Null when nobody can say who that is. */
UserLabel *UserLabelMgr::labelFor(quint64 userId, const ZelXUuid &key)
{
    UserLabel *label = m_labels.value(key);
    // The name is asked for only when the key is new or has passed to another user. That is why
    // userInfoChanged has to drop a tag whose name is out of date.
    if (label && label->getUserId() == userId)
        return label;
    const QPointer<ZelRoleMngr> roles = m_view->getRoleMngr();
    const QString name = roles ? roles->getUserName(userId) : QString();
    // The key may still show the user who had it before, so that tag goes rather than stand for
    // the wrong person.
    if (name.isEmpty()) {
        hideItemLabel(key);
        return nullptr;
    }
    label = widgetFor(key, m_labels, [this] {
        auto *added = new UserLabel(m_view);
        // Above the board and below all that lies on it: popups, tips, the loading bar.
        added->lower();
        m_view->viewport()->lower();
        return added;
    });
    if (!label)
        return nullptr;
    label->setUserName(name);
    label->setUserId(userId);
    // The role manager needs no second test: without one the name was empty and the method has
    // returned.
    label->setTeacher(roles->isTeacher(userId));
    return label;
}

QPoint UserLabelMgr::viewPoint(const QGraphicsView &view, double sceneX, double sceneY)
{
    // The bound is set before the mapping, because a huge scene value would not fit the int of a
    // QPoint.
    const double farAway = 1e6;
    return view.mapFromScene(qBound(-farAway, sceneX, farAway), qBound(-farAway, sceneY, farAway));
}

/** Its lower left corner is on the point, but all of it stays on the view. */
void UserLabelMgr::placeLabel(UserLabel *label, double sceneX, double sceneY)
{
    const QPoint point = viewPoint(*m_view, sceneX, sceneY);
    const int x = qMin(point.x(), m_view->width() - label->width());
    // On a view 600 high with a tag of 30, a point at 569 puts the top at 539, while one at 580
    // gives 570.
    const int y = point.y() >= m_view->height() - label->height() ? m_view->height() - label->height()
                                                                  : point.y() - label->height();
    // The lower bound comes last, so a tag too large for the view shows its upper left part.
    label->move(qMax(x, 0), qMax(y, 0));
}

void UserLabelMgr::hideItemLabel(ZelXUuid key)
{
    if (UserLabel *label = m_labels.value(key))
        m_idle->hide(label);
}

void UserLabelMgr::hideVisibleLabels()
{
    for (UserLabel *label : qAsConst(m_labels))
        m_idle->hide(label);
}

void UserLabelMgr::clearUserLabels()
{
    stopTimer();
    hideVisibleLabels();
    for (UserLabel *label : qAsConst(m_labels))
        label->deleteLater();
    // The widgets live until the event loop runs again, but no lookup may find them from here on.
    m_labels.clear();
}

void UserLabelMgr::stopTimer()
{
    m_idle->stop();
}

void UserLabelMgr::stopReceiving()
{
    m_isReceiving = false;
}

void UserLabelMgr::onUserOnlineStateChanged(quint64 userId)
{
    const QPointer<ZelRoleMngr> roles = m_view->getRoleMngr();
    if (!m_isReceiving || !roles || roles->isOnline(userId))
        return;
    for (UserLabel *label : qAsConst(m_labels)) {
        // The tag stays in the map, so it can be shown again when the user returns.
        if (label->getUserId() == userId)
            m_idle->hide(label);
    }
}

/** The next news makes the tag anew, with the new name. */
void UserLabelMgr::userInfoChanged(qulonglong userId)
{
    const auto label = std::find_if(m_labels.begin(), m_labels.end(),
                                    [userId](const UserLabel *label) { return label->getUserId() == userId; });
    if (label == m_labels.end())
        return;
    m_idle->hide(*label);
    (*label)->deleteLater();
    // Erased last, since the iterator is still needed to hide and delete the widget.
    m_labels.erase(label);
}
