/*
 * Relays the engine's breakdown and reconnection signals as signals of its own, through one slot
 * for each. instance() makes the object on first use and leaves its deletion to a routine that
 * runs when the application object ends.
 */
#include "ZelBaseSupport/networkstatemanager.h"

#include "ZelCoreEngine/coreengine.h"

#include <QCoreApplication>
#include <QPointer>

NetworkStateManager *NetworkStateManager::instance()
{
    // The QPointer turns null when the object is deleted, so the routine below does nothing if it
    // has already gone.
    static QPointer<NetworkStateManager> manager;
    if (!manager) {
        manager = new NetworkStateManager;
        // It is connected to other libraries' objects, so it must go while these are still there.
        qAddPostRoutine([] { delete manager.data(); });
    }
    return manager;
}

NetworkStateManager::NetworkStateManager(QObject *parent)
    : QObject(parent)
{
    using ZelEngine::CoreEngine;
    connect(CoreEngine::instance(), &CoreEngine::signalBasicBreakdown, this, &NetworkStateManager::onNetworkBreakdown);
    connect(CoreEngine::instance(), &CoreEngine::signalBasicReconnected, this,
            &NetworkStateManager::onNetworkReconnected);
}

void NetworkStateManager::onNetworkBreakdown()
{
    emit networkBreakdown();
}

void NetworkStateManager::onNetworkReconnected()
{
    emit networkReconnected();
}
