/*
 * Puts the records of each accepted delivery into ZelDataReceiverMngr, from where a board can load
 * them later. A delivery is dropped if another mode handles records or its path is not registered;
 * a delete-all empties the path.
 */
#include "ZelBaseSupport/onlyoninstancepersonwhite.h"

#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "sync/boardreceiver.h"

OnlyOnInstancePersonWhite *OnlyOnInstancePersonWhite::instance()
{
    static OnlyOnInstancePersonWhite collector;
    return &collector;
}

OnlyOnInstancePersonWhite::OnlyOnInstancePersonWhite()
{
    // The direct connection runs the slot on the emitting thread, before the emission returns, so
    // the unit is read during the call. The store has its own lock for this.
    connect(ServerProxySignals::instance(), &ServerProxySignals::responseMoleFootpath, this,
            &OnlyOnInstancePersonWhite::onMoleFootpath, Qt::DirectConnection);
}

void OnlyOnInstancePersonWhite::onMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    if (MoleDataManagerLi::getUsingBlackBoardNew() || ZelMoleMngr::isKeepingRecords())
        return;
    ZelDataReceiverMngr *store = ZelDataReceiverMngr::instance();
    const QString path = QString::fromStdString(unit->footpath.path);
    if (!store->isRegistered(path))
        return;
    if (unit->footpath.kind == FootpathDeleteAll) {
        store->clearData(path);
        return;
    }
    store->appendData(path, BoardReceiver::boardRecords(unit->footpath));
}
