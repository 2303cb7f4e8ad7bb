// The scene's name on the channel, and the threads that serve it.

#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "commands/newcommands/snapshot.h"
#include "sync/boardchannelstate.h"
#include "sync/boardplayer.h"
#include "sync/boardreceiver.h"
#include "sync/boardsender.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>
#include <QThread>

void ZelGraphicsScene::setIsOnline(bool online)
{
    m_isOnline = online;
    m_channelState->setOnline(online);
    returnToClassOwner();
}

void ZelGraphicsScene::initName(const QString &name, int boardType)
{
    m_name = name;
    m_boardType = boardType;
    if (const ZelGraphicsView *view = getFirstView())
        m_channelState->setUserId(view->getUid());
    startSender();
    startReceiver();

    const QPointer<Model> classroom = Model::getInstance();
    if (isBlackBoardInClassroom() && classroom && m_dataMgr)
        m_dataMgr->setAutoSave(classroom->isLocalClassroom() &&
                               ZelXDataMgr::lessonType() != ZelXDataMgr::SavedByUserOnly);
    regMoleCallback();
}

void ZelGraphicsScene::startSender()
{
    if (!m_sender) {
        m_sender = new BoardSender;
        m_sender->setChannelState(m_channelState);
        m_sender->setZelScene(this);
    }
    m_sender->init(m_name);
    m_sender->setIsSendBack(true);
    if (m_sendThread)
        return;
    m_sendThread = new QThread;
    connect(m_sendThread, &QThread::started, m_sender, &BoardSender::onStart);
    m_sender->moveToThread(m_sendThread);
    qCInfo(logChannel) << "start send thread" << m_name;
    m_sendThread->start(QThread::InheritPriority);
}

void ZelGraphicsScene::startReceiver()
{
    ZelGraphicsView *view = getFirstView();
    if (!m_receiver) {
        m_receiver = new BoardReceiver;
        m_receiver->setChannelState(m_channelState);
        connect(m_receiver, &BoardReceiver::enterClassroomComplete, this, &ZelGraphicsScene::onEnterClassroomComplete);
        connect(m_receiver, &BoardReceiver::receivingEnded, this, &ZelGraphicsScene::confirmSent);
    }
    m_receiver->setHistoryThrottle(view && view->isHistoryThrottled());
    m_receiver->init(m_name);
    if (m_receiveThread)
        return;
    m_receiveThread = new QThread;
    connect(m_receiveThread, &QThread::started, m_receiver, &BoardReceiver::onStart);
    m_receiver->moveToThread(m_receiveThread);
    qCInfo(logChannel) << "start recv thread" << m_name;
    m_receiveThread->start(QThread::InheritPriority);
    if (!view)
        return;

    initBoardPlayer(view);
    connect(view, &ZelGraphicsView::statusChanged, m_receiver, &BoardReceiver::onStatusChanged);
    connect(this, &ZelGraphicsScene::loadingContent, m_receiver, &BoardReceiver::loadingContent);
    if (m_keepsSlideBoardData && m_moleDataManager) {
        connect(m_receiver, &BoardReceiver::pathCleared, m_moleDataManager, &MoleDataManager::forgetPage);
        connect(m_receiver, &BoardReceiver::historyStarted, m_moleDataManager, &MoleDataManager::forgetReceived);
        connect(m_moleDataManager, &MoleDataManager::loadPptMoleData, m_player, &BoardPlayer::onHistory);
    }
}

BoardPlayer *ZelGraphicsScene::getBoardPlayer() const
{
    return m_player;
}

void ZelGraphicsScene::initBoardPlayer(ZelGraphicsView *view)
{
    m_player = new BoardPlayer(view);
    if (!m_receiver)
        return;
    connect(m_receiver, &BoardReceiver::clear, m_player, &BoardPlayer::onClear);
    // Kept and played in one go: a record that comes while the slide changes is on the board once.
    connect(m_receiver, &BoardReceiver::play, m_player,
            [this](const QString &path, qulonglong sourceUid, const QByteArray &record, bool isRealTimeData) {
                if (m_keepsSlideBoardData && m_moleDataManager)
                    m_moleDataManager->onCachePptMoleData(sourceUid, path, {record}, isRealTimeData);
                m_player->onPlay(path, sourceUid, record, isRealTimeData);
            });
    connect(m_receiver, &BoardReceiver::copyFinished, m_player, &BoardPlayer::onCopyFinished);
    connect(m_receiver, &BoardReceiver::loadingContent, m_player, &BoardPlayer::onLoadingContent);
}

void ZelGraphicsScene::setSceneName(const QString &name)
{
    const ZelGraphicsView *view = getFirstView();
    if (view && view->isCoursewareCached())
        m_channelState->goOnHearing();
    // It comes back to the board's old name.
    if (m_player && m_name != name)
        m_player->forgetOwnClear();
    m_name = name;
    if (m_sender)
        m_sender->init(name);
    if (m_receiver)
        m_receiver->init(name);
    if (m_moleDataManager)
        m_moleDataManager->initPath(name);
}

int ZelGraphicsScene::regMoleCallback()
{
    qCInfo(logChannel) << "SceneName: " << m_name << "MoleRegistered: " << m_isFootpathRegistered;
    if (m_isFootpathRegistered || !m_isOnline)
        return 0;
    m_isFootpathRegistered = true;
    return ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, m_name.toStdString());
}

int ZelGraphicsScene::regMoleCallback(const QString &path)
{
    qCInfo(logChannel) << "MoleRegistered: " << path;
    if (!m_isOnline || !hasOtherPaths())
        return 0;
    return ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
}

int ZelGraphicsScene::unRegMoleCallback()
{
    qCInfo(logChannel) << "SceneName: " << m_name << "MoleUnRegistered: " << m_isFootpathRegistered;
    if (!m_isFootpathRegistered || !m_isOnline)
        return 0;
    m_isFootpathRegistered = false;
    return ZELServerProxy::UnRegCmdCB_Mole(m_name.toStdString());
}

int ZelGraphicsScene::unRegMoleCallback(const QString &path)
{
    if (!m_isOnline || !hasOtherPaths())
        return 0;
    return ZELServerProxy::UnRegCmdCB_Mole(path.toStdString());
}

bool ZelGraphicsScene::hasOtherPaths() const
{
    return m_boardType == BoardSmall || m_boardType == BoardEditor;
}

void ZelGraphicsScene::destoryObj()
{
    if (m_dataMgr)
        m_dataMgr->clearShapes();
    m_shapes.clear();
    delete m_dataMgr;
    m_dataMgr = nullptr;
    qCInfo(logChannel) << "destruct board, name is: " << m_name;
    // unRegMoleCallback passes over offline boards. Left registered, the next board of this name would get no history.
    if (m_isFootpathRegistered)
        ZELServerProxy::UnRegCmdCB_Mole(m_name.toStdString());
    m_isFootpathRegistered = false;

    // What was drawn last must still leave, so both end their work before their threads do.
    if (m_sendThread && m_sendThread->isRunning())
        QMetaObject::invokeMethod(m_sender, &BoardSender::stop, Qt::BlockingQueuedConnection);
    endThread(m_sendThread);
    delete m_sender;
    m_sender = nullptr;

    if (m_receiveThread && m_receiveThread->isRunning()) {
        m_receiveThread->requestInterruption();
        QMetaObject::invokeMethod(m_receiver, &BoardReceiver::stop, Qt::BlockingQueuedConnection);
    }
    endThread(m_receiveThread);
    delete m_receiver;
    m_receiver = nullptr;

    delete m_snapshot;
    m_tentativeStrokes.clear();
    clearRemovedShapeCache();
    m_goodMarks.clear();
    m_badMarks.clear();
    m_rightMarks.clear();
    m_wrongMarks.clear();
    m_pixmapTasks.clear();
}

void ZelGraphicsScene::endThread(QThread *&thread)
{
    if (!thread)
        return;
    thread->quit();
    thread->wait();
    delete thread;
    thread = nullptr;
}
