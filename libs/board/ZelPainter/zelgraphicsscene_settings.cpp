#include "zelgraphicsscene.h"

void ZelGraphicsScene::initView(ZelGraphicsView *) {}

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
