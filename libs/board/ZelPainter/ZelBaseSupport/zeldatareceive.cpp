/*
 * Turns deliveries for registered paths into signals: a clear, or a list of records, with
 * historyStarted() ahead of it where a history begins. A delivery that ends a copied history also
 * starts a timer, whose third tick emits copyFinished().
 */
#include "ZelBaseSupport/zeldatareceive.h"

#include "LinkEngine/molecourier.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "sync/boardreceiver.h"
#include "zelpainterlog.h"

#include <QDebug>

static const int tickMsec = 100;
static const int lastTick = 3;

ZelDataReceive::ZelDataReceive()
{
    // The slot runs on the thread that emits, while the unit is still at hand, and not on the
    // thread of this object.
    connect(ServerProxySignals::instance(), &ServerProxySignals::responseMoleFootpath, this,
            &ZelDataReceive::onMoleFootpath, Qt::DirectConnection);
    m_copyFinishTimer.setInterval(tickMsec);
    connect(&m_copyFinishTimer, &QTimer::timeout, this, &ZelDataReceive::onTimerCopyFinish);
}

void ZelDataReceive::stop()
{
    m_copyFinishTimer.stop();
}

void ZelDataReceive::onMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    const MessageProcessor::Footpath_s &footpath = unit->footpath;
    const QString path = QString::fromStdString(footpath.path);
    // Classic boards have deliveries of their own, and large ones.
    if (!ZelDataReceiverMngr::instance()->isRegistered(path))
        return;
    const bool isClear = footpath.kind == FootpathDeleteAll;
    if (isClear) {
        qCInfo(logChannel) << "clear all ; uid" << unit->sourceUid << "cid" << unit->classroomId << "groudid"
                           << unit->groupId;
        emit receiveClear(unit->sourceUid, path, unit->groupId);
    } else {
        if (m_histories.isBeginning(*unit))
            emit historyStarted(path);
        // A unit whose history field is 0 is handed on as real-time data.
        emit receiveData(unit->sourceUid, path, BoardReceiver::boardRecords(footpath), unit->history == 0,
                         unit->groupId);
    }
    // registerFootPath() stands first so that it runs for clears and records alike; behind the
    // other test, && would skip it whenever copyFinished is 0. The timer is started through
    // invokeMethod() because a QTimer may be started only on its own thread.
    if (MoleCourier::registerFootPath(footpath.path, !isClear) && unit->copyFinished != 0)
        QMetaObject::invokeMethod(&m_copyFinishTimer, QOverload<>::of(&QTimer::start));
}

/** Several histories come together. Their end is told once, after the last one. */
void ZelDataReceive::onTimerCopyFinish()
{
    // The first two ticks return here. The third, about 300 ms after a single start, stops the
    // timer and sets the count back for the next one.
    if (++m_ticks < lastTick)
        return;
    m_copyFinishTimer.stop();
    m_ticks = 0;
    emit copyFinished();
}
