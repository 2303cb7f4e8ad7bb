#include "ZelBaseSupport/zelxinterfacemngr.h"

#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zelpainterboardaudioplayer.h"
#include "ZelBaseSupport/zelxmenumngr.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "accelerate/zelxstrokeaccelerate.h"
#include "statistics/zelpainterburiedpoint.h"
#include "zelxpainter.h"

ZelXInterfaceMngr::ZelXInterfaceMngr(QPointer<ZelPainterBase::ZelGraphicsViewBase> view)
    : m_view(view)
    , m_isIncrementOn(MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
{}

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
    m_path = path;
    updateLocalTimer();
}

void ZelXInterfaceMngr::setIsOnline(bool online)
{
    m_isOnline = online;
    updateLocalTimer();
}

void ZelXInterfaceMngr::updateLocalTimer() {}

void ZelXInterfaceMngr::timerEvent(QTimerEvent *event)
{
    ZelPainterBase::ZelInterfaceMngr::timerEvent(event);
}

void ZelXInterfaceMngr::onSendData(const QString &, const QByteArray &) {}

void ZelXInterfaceMngr::onSendClearAll(const QString &) {}

void ZelXInterfaceMngr::deliverLocally(const QList<QByteArray> &) {}
