/*
 * Ties the scene to its view and creates the Snapshot that holds its command history; the menu,
 * recent-path and server-configuration calls are inert.
 */
#include "zelgraphicsscene.h"

#include "commands/newcommands/snapshot.h"
#include "zelgraphicsview.h"

void ZelGraphicsScene::initView(ZelGraphicsView *view)
{
    m_view = view;
    m_snapshot = new Snapshot(this, view);
}

bool ZelGraphicsScene::isShowMenu() const
{
    return false;
}

void ZelGraphicsScene::setShowMenu(bool) {}

void ZelGraphicsScene::setRecentPath(const QString &) {}

QString ZelGraphicsScene::getRecentPath() const
{
    return QString();
}

void ZelGraphicsScene::updateConfigFromServer() {}
