#include "MoleDataManager/moledatamanager.h"

#include "zelgraphicsview.h"

MoleDataManager::MoleDataManager(ZelGraphicsView *view)
    : QObject(view)
{}

void MoleDataManager::onCachePptMoleData(qulonglong, QString, QByteArrayList, bool) {}

void MoleDataManager::initPath(const QString &) {}
