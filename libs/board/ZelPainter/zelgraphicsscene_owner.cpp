/*
 * Answers every question of ownership for this scene locally: isWbfOwner() is fixed to true, the
 * calls that would exchange owners with others do nothing, and only the local record can be reset.
 */
#include "zelgraphicsscene.h"

bool ZelGraphicsScene::isWbfOwner() const
{
    return true;
}

void ZelGraphicsScene::addWbfOwner(quint64, quint64, const QString &) {}

void ZelGraphicsScene::clearLocalWbfOwner()
{
    m_wbfOwner = WbfOwner();
}

void ZelGraphicsScene::clearRomoteWbfOwner() {}

void ZelGraphicsScene::sendWbfOwner(const WbfOwner &) {}

void ZelGraphicsScene::recvWbfOwner(const QByteArray &) {}

void ZelGraphicsScene::sendWbfInfo(WbfFileSourse, const QString &, const QString &, const QString &) {}

void ZelGraphicsScene::readWbsFileData(const QByteArray &) {}
