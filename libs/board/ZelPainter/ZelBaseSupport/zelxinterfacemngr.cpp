/*
 * Makes the services of an X board and routes the records that its view sends. Online a record
 * goes to the XBoardChannel at once; offline it waits in m_cache until the timer hands the whole
 * batch back to the same view. setPath and setIsOnline both end in updateLocalTimer, which has the
 * timer run only while the board is offline.
 */
#include "ZelBaseSupport/zelxinterfacemngr.h"

#include "ZelBaseSupport/zelpainterboardaudioplayer.h"
#include "ZelBaseSupport/zelxmenumngr.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "accelerate/zelxstrokeaccelerate.h"
#include "statistics/zelpainterburiedpoint.h"
#include "xboard/xboardchannel.h"
#include "zelxpainter.h"

#include <QTimerEvent>

#include <utility>

using ZelPainterBase::ZelGraphicsViewBase;

static const int localDeliveryMsec = 200;

ZelXInterfaceMngr::ZelXInterfaceMngr(QPointer<ZelGraphicsViewBase> view)
    : m_view(view)
    , m_channel(XBoardChannel::instance())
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
    // The cast gives null for a view that is no ZelXPainter.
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
    // What waits is dropped even when the state stays the same; setPath delivers it instead.
    m_cache.clear();
    m_isOnline = online;
    updateLocalTimer();
}

void ZelXInterfaceMngr::updateLocalTimer()
{
    // 0 stands for no timer. The old one has to go first, or each change of the path would add
    // another.
    if (m_timerId != 0)
        killTimer(std::exchange(m_timerId, 0));
    if (m_isOnline)
        return;
    if (m_view)
        m_channel->startAlone(*m_view, m_path);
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
    // This test comes first because an empty record means clearing, offline and online alike; in
    // the cache it would pass for a stroke.
    if (record.isEmpty())
        onSendClearAll(path);
    else if (!m_isOnline)
        m_cache.append(record);
    else
        m_channel->send(path, record);
}

void ZelXInterfaceMngr::onSendClearAll(const QString &path)
{
    if (!m_view)
        return;
    if (!m_isOnline) {
        // The waiting records are older than the clearing. Delivered after it, they would bring
        // their strokes back.
        m_cache.clear();
        m_channel->deliverLocally(*m_view, m_path, {});
    } else {
        m_channel->sendClear(path, m_view->getUid());
    }
}

void ZelXInterfaceMngr::deliverCache()
{
    // The cache is emptied before the delivery, so a record sent meanwhile waits for the next tick
    // and does not change the list in use.
    const QList<QByteArray> records = std::exchange(m_cache, {});
    // onSendClearAll asks for a clearing with an empty list, so a tick with nothing to deliver
    // must not pass one on.
    if (m_view && !records.isEmpty())
        m_channel->deliverLocally(*m_view, m_path, records);
}
