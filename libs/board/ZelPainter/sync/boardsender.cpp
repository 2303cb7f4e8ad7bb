/*
 * Collects a board's records on the sender's own thread and hands them in batches to
 * MoleFootpathRequest. The signals cache, send and clearRemoteMoleData pass work to that thread,
 * where the timer, a full buffer, a change of group or path, a clear and stop lead to
 * sendCacheData. Records that find the board offline or the class local go back to the scene
 * instead. onStart must run before the timer can flush anything, and stop before the thread quits.
 */
#include "sync/boardsender.h"

#include "LinkEngine/molecourier.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "sync/boardchannelstate.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QThread>
#include <QTimerEvent>

#include <utility>

static const int defaultIntervalMsec = 200;

BoardSender::BoardSender(QObject *parent)
    : QObject(parent)
    , m_localUid(ZelEngine::CoreEngine::instance()->userId())
{
    // Has no receiver object, so it runs directly in the emitting thread, and before the record is
    // handed on, as slots are called in the order of their connection.
    connect(this, &BoardSender::cache, &PresentClass::get);
    // Emitted on the GUI thread, they are queued to this object's thread and keep their order.
    connect(this, &BoardSender::cache, this, &BoardSender::onCache);
    // The user may be in another group when that thread comes to it.
    connect(this, &BoardSender::send, [this](bool isDeleteAll) {
        // The capture reads the group while the signal is being emitted; only the call of onSend
        // waits for this object's thread.
        QMetaObject::invokeMethod(
            this, [this, isDeleteAll, groupId = PresentClass::group()] { onSend(isDeleteAll, groupId); });
    });
    connect(this, &BoardSender::clearRemoteMoleData, [this](const QString &path) {
        QMetaObject::invokeMethod(this,
                                  [this, path, groupId = PresentClass::group()] { onClearRemoteData(path, groupId); });
    });
}

BoardSender::~BoardSender()
{
    // Qt lets a timer be killed only from the thread of its object, so with a destructor on
    // another thread stop must have run before.
    if (QThread::currentThread() == thread())
        stopTimer();
}

void BoardSender::init(const QString &name)
{
    // Goes through the event queue when called from another thread, so records emitted there
    // earlier still leave under the old path.
    QMetaObject::invokeMethod(this, [this, name] { setPath(name); });
}

void BoardSender::setPath(const QString &path)
{
    sendCacheData();
    m_path = path;
}

int BoardSender::getSendCount() const
{
    return m_sendCount;
}

void BoardSender::setIsSendBack(bool sendBack)
{
    m_isSendBack = sendBack;
}

void BoardSender::setZelScene(ZelGraphicsScene *scene)
{
    m_scene = scene;
}

void BoardSender::setChannelState(std::shared_ptr<const BoardChannelState> state)
{
    m_state = std::move(state);
}

void BoardSender::onStart()
{
    createTimer();
}

void BoardSender::createTimer()
{
    if (m_timerId != 0)
        return;
    m_timerId = startTimer(intervalMsec(), Qt::CoarseTimer);
}

int BoardSender::intervalMsec()
{
    // Text that is no number is read as 0: "abc", 0 and -5 all give 200, while 50 stays 50.
    const int interval = ZelSettings::instance()->getSetting("BB_TIME_INTERVAL", defaultIntervalMsec).toInt();
    // A timer of 0 would never let the thread rest.
    return interval >= 1 ? interval : defaultIntervalMsec;
}

void BoardSender::stopTimer()
{
    if (m_timerId != 0)
        killTimer(m_timerId);
    m_timerId = 0;
}

void BoardSender::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_timerId)
        sendCacheData();
}

void BoardSender::stop()
{
    sendCacheData();
    stopTimer();
}

void BoardSender::onCache(QByteArray record)
{
    if (m_scene && m_state && !m_state->isOnline()) {
        returnToScene(record);
        ZelDataReceiverMngr *store = ZelDataReceiverMngr::instance();
        if (store->isRegistered(m_path))
            store->appendData(m_path, {record});
        emit cachePptMoleData(m_state->userId(), m_path, {record}, false);
        return;
    }
    // The batch leaves before the record is added, so that it neither passes the limit nor mixes
    // groups. With 10 bytes left, a record of 10 still joins and one of 11 starts a new batch; one
    // larger than the limit travels alone.
    if (record.size() + m_cache.byteCount() > MoleSendBuffer::fullBytes || m_cache.isOfOtherGroup(record))
        sendCacheData();
    if (!record.isEmpty())
        m_cache.append(record);
}

void BoardSender::returnToScene(const QByteArray &record)
{
    ZelGraphicsScene *scene = m_scene;
    if (!scene)
        return;
    // Compared again on the scene's thread: if the counter has moved by then, the record is
    // dropped. The lambda shares ownership of the state, so the call may outlive this sender.
    const int change = m_state ? m_state->changes() : 0;
    QMetaObject::invokeMethod(
        scene,
        [scene, state = m_state, change, path = m_path, record] {
            // What was under way when the board left or returned is settled.
            if (!state || state->changes() == change)
                scene->takeReturned(path, record);
        },
        Qt::QueuedConnection);
}

void BoardSender::sendCacheData()
{
    // The swap leaves m_cache empty whether or not the sending succeeds, so no record is sent
    // twice.
    const MoleSendBuffer batch = std::exchange(m_cache, {});
    const QList<QByteArray> &records = batch.records();
    if (records.isEmpty())
        return;
    if (sendBoardData(m_path, records, FootpathBoardRecord, FootpathRecords, m_isSendBack, batch.groupId())) {
        ++m_sendCount;
        qCInfo(logChannel) << "send count:" << m_sendCount << "item count:" << records.size() << "path:" << m_path
                           << "uid:" << m_localUid;
    } else {
        // Undo waits for every record to come back, also where there is nobody to send it to.
        for (const QByteArray &record : records)
            returnToScene(record);
    }
}

void BoardSender::onSend(bool isDeleteAll, quint8 groupId)
{
    if (isDeleteAll)
        sendDeleteAll(m_path, true, groupId);
    else
        sendCacheData();
}

void BoardSender::onClearRemoteData(QString path, quint8 groupId)
{
    sendDeleteAll(path, false, groupId);
    qCInfo(logChannel) << "delete all, path:" << path;
}

/** Records made before the clearing leave first. The board's own clear comes back and tells what came before it. */
void BoardSender::sendDeleteAll(const QString &path, bool sendBack, quint8 groupId)
{
    sendCacheData();
    if (sendBoardData(path, {}, FootpathBoardRecord, FootpathDeleteAll, sendBack, groupId))
        ++m_sendCount;
}

bool BoardSender::sendBoardData(const QString &path, const QList<QByteArray> &list, quint16 itemType, quint8 kind,
                                bool sendBack, quint8 groupId)
{
    const PresentClass address = PresentClass::get();
    // Leaves before anything is registered. sendCacheData then returns each record to the scene,
    // while a clear is just not counted.
    if (address.isLocal)
        return false;
    IRequest::Footpath_s footpath;
    footpath.kind = kind;
    footpath.path = path.toStdString();
    MoleCourier::registerFootPath(footpath.path, false);
    if (kind != FootpathDeleteAll) {
        footpath.items.reserve(size_t(list.size()));
        for (const QByteArray &record : list)
            footpath.items.push_back({itemType, 0, FootpathBytes(record)});
    }
    // Taken before the move below: three records give 3, a clear gives 0, as it carries no items
    // whatever list holds.
    footpath.count = quint32(footpath.items.size());
    std::vector<IRequest::Footpath_s> records;
    records.push_back(std::move(footpath));
    MoleFootpathRequest::Send(address.classroomId, std::move(records), sendBack, address.courseId, address.schoolId,
                              groupId);
    return true;
}
