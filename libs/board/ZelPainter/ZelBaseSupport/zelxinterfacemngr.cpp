#include "ZelBaseSupport/zelxinterfacemngr.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "ZelBaseSupport/zelpainterboardaudioplayer.h"
#include "ZelBaseSupport/zelxmenumngr.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "accelerate/zelxstrokeaccelerate.h"
#include "statistics/zelpainterburiedpoint.h"
#include "sync/localfootpath.h"
#include "zelxpainter.h"

#include <QTimerEvent>

#include <utility>

using ZelPainterBase::ZelGraphicsViewBase;

static const int localDeliveryMsec = 200;
/** Boards whose offline drawings start from nothing each time. */
static const int businessWithFreshStart = 1;

ZelXInterfaceMngr::ZelXInterfaceMngr(QPointer<ZelGraphicsViewBase> view)
    : m_view(view)
    , m_isIncrementOn(MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
{
    connect(m_view, &ZelGraphicsViewBase::sendData, this, &ZelXInterfaceMngr::onSendData);
}

ZelXInterfaceMngr::~ZelXInterfaceMngr() = default;

ZelPainterBase::ZelMenuMngr *ZelXInterfaceMngr::createMenuMngr()
{
    return new ZelXMenuMngr(m_view);
}

ZelPainterBase::ZelWebProxy *ZelXInterfaceMngr::createWebProxy()
{
    return new ZelXWebProxyHalvion;
}

ZelPainterBase::ZelMix *ZelXInterfaceMngr::createMixMngr()
{
    auto *statistics = new ZelPainterBuriedPoint;
    statistics->setPainter(qobject_cast<ZelXPainter *>(m_view));
    return statistics;
}

ZelPainterBase::ZelStrokeAccelerate *ZelXInterfaceMngr::createStrokeAccelerate()
{
    return new ZelXStrokeAccelerate(m_view);
}

ZelPainterBase::ZelBoardAudioPlayer *ZelXInterfaceMngr::createBoardAudioPlayer()
{
    return new ZelPainterBoardAudioPlayer;
}

void ZelXInterfaceMngr::setPath(const QString &path)
{
    // What was made under the old name belongs there.
    deliverCache();
    m_path = path;
    updateLocalTimer();
}

void ZelXInterfaceMngr::setIsOnline(bool online)
{
    m_cache.clear();
    m_isOnline = online;
    updateLocalTimer();
}

void ZelXInterfaceMngr::updateLocalTimer()
{
    if (m_timerId != 0)
        killTimer(std::exchange(m_timerId, 0));
    if (m_isOnline)
        return;
    if (m_isIncrementOn && m_view && m_view->getBusinessType() == businessWithFreshStart) {
        const QPointer<Model> model = Model::getInstance();
        MoleDataManagerLi::instance()->clearFootPath(m_path, m_view->getGroupId(), model ? model->getClassroomId() : 0,
                                                     m_view->getUid(), false);
    }
    m_timerId = startTimer(localDeliveryMsec, Qt::CoarseTimer);
}

void ZelXInterfaceMngr::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_timerId)
        deliverCache();
    else
        ZelPainterBase::ZelInterfaceMngr::timerEvent(event);
}

void ZelXInterfaceMngr::onSendData(const QString &path, const QByteArray &record)
{
    if (path != m_path)
        return;
    if (record.isEmpty())
        onSendClearAll(path);
    else if (!m_isOnline)
        m_cache.append(record);
    else if (m_isIncrementOn)
        ZelDataSenderMngr::instance()->sendData(path, record);
    else
        ZelMoleMngr::instance()->cacheData(path, record);
}

void ZelXInterfaceMngr::onSendClearAll(const QString &path)
{
    if (!m_view)
        return;
    if (!m_isOnline) {
        m_cache.clear();
        deliverLocally({});
    } else if (m_isIncrementOn) {
        ZelDataSenderMngr::instance()->sendClear(path, m_view->getUid());
    } else {
        ZelMoleMngr::instance()->sendClear(path, m_view->getUid());
    }
}

void ZelXInterfaceMngr::deliverCache()
{
    if (!m_cache.isEmpty())
        deliverLocally(std::exchange(m_cache, {}));
}

/** Without records the path is cleared. */
void ZelXInterfaceMngr::deliverLocally(const QList<QByteArray> &records)
{
    if (!m_view)
        return;
    if (!m_isIncrementOn) {
        ZelMoleMngr *boards = ZelMoleMngr::instance();
        if (records.isEmpty())
            boards->onReceiveClear(m_view->getUid(), m_path);
        for (const QByteArray &record : records)
            boards->onReceiveData(m_view->getUid(), m_path, record, true);
        return;
    }
    if (records.isEmpty())
        m_sequence = 1;
    MessageProcessor::FootpathUnit_s unit =
        localFootpath(m_path, records, m_view->getUid(), m_view->getGroupId(), m_sequence);
    m_sequence += quint32(records.size());
    MoleDataManagerLi::instance()->onFootpathMole(&unit);
}
