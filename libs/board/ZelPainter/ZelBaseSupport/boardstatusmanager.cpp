#include "ZelBaseSupport/boardstatusmanager.h"

BoardStatusManager::BoardStatusManager(QObject *parent)
    : QObject(parent)
{}
