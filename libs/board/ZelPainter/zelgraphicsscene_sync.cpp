// How the scene's changes reach the other boards, and how theirs arrive.

#include "zelgraphicsscene.h"

#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/snapshot.h"
#include "multioperate/zelscenecontrol.h"
#include "sync/boardchannelstate.h"
#include "sync/boardplayer.h"
#include "sync/boardreceiver.h"
#include "sync/boardsender.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QDebug>
#include <QGraphicsItem>
#include <QThread>

void ZelGraphicsScene::addCommand(Board::CommandHeader *command)
{
    if (m_snapshot)
        m_snapshot->addCommand(command);
}

// An unconfirmed start opens a tentative stroke under the command's key, and further unconfirmed
// commands with that key join it in holdBack(). The first confirmed one takes the stroke out of
// the map, so the commands after it go straight to the snapshot. With start, move and a confirmed
// move, the first two are kept as bytes and the third brings them along as stroke.records.
void ZelGraphicsScene::addCommandDraw(Board::CommandDraw *command, bool confirmed)
{
    if (!command || !m_snapshot)
        return;
    const QString key = command->toKeyString();
    // A stroke once confirmed stays so, whatever the pointer does later.
    const bool isTentative =
        !confirmed && (command->getPhase() == Board::PhaseStart || m_tentativeStrokes.contains(key));
    if (isTentative) {
        holdBack(command);
        return;
    }

    // take() answers an empty stroke when the key was never held back, so an ordinary command
    // passes through unchanged. It also removes the entry before the loop below, which would
    // otherwise hide the very stroke that is being confirmed.
    const TentativeStroke stroke = m_tentativeStrokes.take(key);
    // The other tentative strokes lose only their place in the scene. Their entries and records
    // stay, so each of them can still be confirmed or dropped later.
    for (const TentativeStroke &other : qAsConst(m_tentativeStrokes))
        hideTentative(other);
    // The held records are handed over before the command itself, so the history gets the stroke
    // from its start. An empty list means that nothing was held back.
    if (!stroke.records.isEmpty())
        m_snapshot->addCommandDraw(command, stroke.records);
    m_snapshot->addCommand(command);
}

// Nothing goes to the snapshot from here. A start or a middle phase is stored as a record, while
// the finish of a stroke that was never confirmed throws everything away, the command included.
void ZelGraphicsScene::holdBack(Board::CommandDraw *command)
{
    const QString key = command->toKeyString();
    if (command->getPhase() == Board::PhaseFinished) {
        // It was a tap. Nobody else has heard of it.
        const TentativeStroke stroke = m_tentativeStrokes.take(key);
        // The item leaves the scene at once, while its deletion waits for the event loop. Without
        // this step the tap would stay visible until then.
        hideTentative(stroke);
        if (stroke.item)
            stroke.item->deleteLater();
        command->deleteLater();
        return;
    }
    // operator[] creates the entry on the start phase and finds it again afterwards. Its presence
    // is what tells addCommandDraw() that later commands with this key are tentative.
    TentativeStroke &stroke = m_tentativeStrokes[key];
    if (command->getPhase() == Board::PhaseStart) {
        // The item is held by its QObject side, and hideTentative() casts it back to a graphics
        // item. The cast gives null for a missing item or one that is no QObject, and then there
        // is nothing to hide later.
        stroke.item = dynamic_cast<QObject *>(command->getItem());
        if (command->getItem())
            m_itemRuns.place(command->getItem());
    }
    stroke.records.append(command->serialize());
}

// May be called repeatedly for one stroke: after removeItem() the item belongs to no scene, so the
// check skips it. Removing does not delete, so the item has to be deleted elsewhere, as holdBack()
// does for a tap.
void ZelGraphicsScene::hideTentative(const TentativeStroke &stroke)
{
    auto item = dynamic_cast<QGraphicsItem *>(stroke.item.data());
    if (item && item->scene() == this)
        removeItem(item);
}

void ZelGraphicsScene::addShapeLibCommand(Board::CommandHeader *command, const QByteArray &record)
{
    if (m_snapshot)
        m_snapshot->addShapeLibCommand(command, record);
}

Board::CommandHeader *ZelGraphicsScene::sendZelXShape(ZelXShape *shape, bool pretest)
{
    return m_snapshot ? m_snapshot->sendShape(shape, pretest) : nullptr;
}

void ZelGraphicsScene::exchangeItem(ZelXShape *item, ZelXShape *successor)
{
    if (m_snapshot)
        m_snapshot->exchangeItem(item, successor);
}

void ZelGraphicsScene::deletePretestCmd(const QString &key)
{
    if (m_snapshot)
        m_snapshot->deletePretestCmd(key);
}

Board::CommandHeader *ZelGraphicsScene::getPretestCmd(const QString &key) const
{
    return m_snapshot ? m_snapshot->getPretestCmd(key) : nullptr;
}

ZelXShape *ZelGraphicsScene::findPretestData(const ZelXUuid &id) const
{
    return m_snapshot ? m_snapshot->findPretestData(id) : nullptr;
}

bool ZelGraphicsScene::isAwaitingEcho(const QString &key) const
{
    return m_snapshot && m_snapshot->isAwaitingEcho(key);
}

// Settles what was sent and still waits for its echo, and returns those records. startReceiver()
// also connects the receiver's receivingEnded here, and in that case the returned list is dropped.
QList<QByteArray> ZelGraphicsScene::confirmSent()
{
    if (m_player)
        m_player->forgetOwnClear();
    if (!m_snapshot)
        return {};
    // Read before confirmAll(), so the answer holds what still counted as sent when the call came
    // in.
    const QList<QByteArray> sent = m_snapshot->getSentRecords();
    m_snapshot->confirmAll();
    return sent;
}

// Opens the replay that copyFinished() closes with endReplay(), so the two calls belong together.
void ZelGraphicsScene::awaitHistory()
{
    if (m_player)
        m_player->awaitHistory();
    if (m_snapshot)
        m_snapshot->startReplay();
}

void ZelGraphicsScene::clearHistory()
{
    if (m_snapshot)
        m_snapshot->clearAll();
}

void ZelGraphicsScene::undo(bool)
{
    if (!m_snapshot)
        return;
    m_snapshot->undo();
    updateAfterStep();
}

void ZelGraphicsScene::redo(bool)
{
    if (m_snapshot)
        m_snapshot->redo();
    updateAfterStep();
}

void ZelGraphicsScene::updateAfterStep()
{
    ZelGraphicsView *view = getFirstView();
    if (!view)
        return;
    // A step can change or remove selected items, so the selection is brought up to date before
    // the view repaints.
    if (view->getSceneCtl())
        view->getSceneCtl()->updateSelectedData(false);
    view->update();
}

void ZelGraphicsScene::stopOperate()
{
    ZelGraphicsView *view = getFirstView();
    if (!view)
        return;
    view->clearOperation();
    if (ZelSceneControl *control = view->getSceneCtl())
        control->stopOperation();
}

bool ZelGraphicsScene::isOperating() const
{
    ZelGraphicsView *view = getFirstView();
    return view && view->isOperating();
}

// A record leaves by exactly one way: the sink if one is set, else the sender, else a queued call
// back to this board. In the last case takeReturned() runs only after the present call has
// returned, and it reads m_name at that moment, so the path check in addCommand() still passes
// after a renaming.
void ZelGraphicsScene::userSendFootpath(const QByteArray &record)
{
    if (record.isEmpty())
        return;
    // In class they are kept when they come back, in the order that holds for all boards.
    if (m_keepsSlideBoardData && m_moleDataManager && hearsOnlyItself())
        m_moleDataManager->savePptMoleData(m_channelState->userId(), m_name, {record});
    // The sink has precedence over the sender, so a board with a sink sends nothing over its
    // channel from here.
    if (m_recordSink) {
        m_recordSink(record);
    } else if (m_sender) {
        emit m_sender->cache(record);
    } else {
        // Without a channel the board hears itself, or undo would wait for ever.
        QMetaObject::invokeMethod(
            this, [this, record] { takeReturned(m_name, record); }, Qt::QueuedConnection);
    }
}

void ZelGraphicsScene::takeReturned(const QString &path, const QByteArray &record)
{
    // The player goes with the view.
    const ZelGraphicsView *view = getFirstView();
    // Going straight to the snapshot while history is still being played could put this record
    // ahead of older ones that the player has yet to deliver.
    if (view && m_player && m_player->isPlayingHistory())
        m_player->onPlay(path, view->getUid(), record, true);
    else
        addCommand(path, record, true);
}

void ZelGraphicsScene::cacheFootpath(const QByteArray &record)
{
    userSendFootpath(record);
}

void ZelGraphicsScene::sendFootpath()
{
    if (m_sender)
        emit m_sender->send(false);
}

// Asks for the whole board to be cleared. To the sender this is send(true), where sendFootpath()
// uses send(false).
void ZelGraphicsScene::sendDeleteAll()
{
    // Set before the clear goes out, because its echo could otherwise arrive before the player
    // expects it. A board that hears only itself has no echo to wait for.
    if (m_player && !hearsOnlyItself())
        m_player->awaitOwnClear();
    // For the sink an empty record means clearing. It cannot be mistaken for a drawn one, since
    // userSendFootpath() drops empty records.
    if (m_recordSink)
        m_recordSink(QByteArray());
    else if (m_sender)
        emit m_sender->send(true);
}

void ZelGraphicsScene::clearRemoteMoleData(const QString &path)
{
    if (m_sender)
        emit m_sender->clearRemoteMoleData(path);
}

// Records for another path are dropped silently. When a board has been renamed from "a" to "b", a
// late record for "a" does not land on "b".
void ZelGraphicsScene::addCommand(const QString &path, QByteArray data, bool isRealTimeData)
{
    if (path == m_name && m_snapshot)
        m_snapshot->addRemoteCommand(data, isRealTimeData);
}

void ZelGraphicsScene::finishOperate(qulonglong userId)
{
    if (m_snapshot)
        m_snapshot->finishOperate(userId);
}

// The new state itself is ignored: whether the user gains or loses authority, what that user had
// under way ends. Only when it is the local user is the view's own operation cleared as well.
void ZelGraphicsScene::onAuthorizeStateChanged(qulonglong userId, bool)
{
    finishOperate(userId);
    ZelGraphicsView *view = getFirstView();
    if (view && view->getUid() == userId)
        view->clearOperation();
}

void ZelGraphicsScene::onEnterClassroomComplete()
{
    if (m_snapshot)
        m_snapshot->enterClassroomComplete();
}

// Counterpart of awaitHistory(). The replay is closed first, and then the snapshot hears that the
// class has been entered, just as it does from the receiver's enterClassroomComplete.
void ZelGraphicsScene::copyFinished()
{
    if (m_snapshot)
        m_snapshot->endReplay();
    onEnterClassroomComplete();
}

// Hands the records to the player and leaves the announcement with it as a callback for when the
// history is through. Without a player there is nothing to wait for, so the announcement is made
// at once and the records are not used.
void ZelGraphicsScene::setRemoteData(const QList<QByteArray> &records, bool loading)
{
    const auto announce = [this, loading] {
        // Remembered for endDownloadPixmap(). If pictures are still on their way, the signal below
        // is held back, and the end of the last download sends it instead.
        m_isLoadingRemoteData = loading;
        ZelGraphicsView *view = getFirstView();
        if (loading && !isDownloadingPixmap() && view)
            emit view->finishLoadRemoteData(m_name);
    };
    if (!m_player) {
        announce();
        return;
    }
    for (const QByteArray &record : records)
        m_player->onHistory(m_name, 0, record);
    m_player->afterHistory(announce);
}

// Each call must be matched by one endDownloadPixmap(), or the count never returns to zero and the
// view is not told that the downloads are finished. The mutex lets both be called from different
// threads.
void ZelGraphicsScene::startDownloadPixmap()
{
    const QMutexLocker lock(&m_downloadMutex);
    ++m_pendingDownloads;
}

void ZelGraphicsScene::endDownloadPixmap()
{
    {
        // The inner block releases the lock before any signal goes out, so a slot may start
        // another download without waiting for a mutex that its own caller holds.
        const QMutexLocker lock(&m_downloadMutex);
        // With two downloads pending, the first end leaves 1 and returns, and the second reaches 0
        // and goes on to the signals.
        if (--m_pendingDownloads > 0)
            return;
    }
    ZelGraphicsView *view = getFirstView();
    if (!view)
        return;
    if (m_isLoadingRemoteData)
        emit view->finishLoadRemoteData(m_name);
    emit view->finishDownloadPixmap();
}

void ZelGraphicsScene::setPainterContent(const QByteArray &content, bool showProgress, bool viaReceiver)
{
    // This way leads through the receiver's thread and back to BoardPlayer::onLoadingContent(),
    // which keeps the document in order with the records that the receiver plays. It needs the
    // connections that startReceiver() makes when there is a view, and showProgress plays no part
    // in it.
    if (viaReceiver) {
        emit loadingContent(content);
    } else if (m_dataMgr) {
        QByteArray document = content;
        m_dataMgr->setPainterContent(document, showProgress);
    }
}

void ZelGraphicsScene::setIsOnline(bool online)
{
    m_isOnline = online;
    m_channelState->setOnline(online);
}

// Call setIsOnline() first, because regMoleCallback() at the end does nothing while the board is
// offline. The user id goes into the channel state before sender and receiver start, so both find
// it there. Calling again with another name is possible, as each thread is started only once.
void ZelGraphicsScene::initName(const QString &name, int boardType)
{
    m_name = name;
    m_boardType = boardType;
    if (const ZelGraphicsView *view = getFirstView())
        m_channelState->setUserId(view->getUid());
    startSender();
    startReceiver();

    const QPointer<Model> classroom = Model::getInstance();
    // Autosave is on only in a local classroom, and even there not for a lesson of the type named
    // below. Boards that fail this condition keep the setting they have.
    if (isBlackBoardInClassroom() && classroom && m_dataMgr) {
        const int lessonWithoutAutosave = 1;
        m_dataMgr->setAutoSave(classroom->isLocalClassroom() &&
                               classroom->getCommandClassroomState()->getType() != lessonWithoutAutosave);
    }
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
    // On a later call the sender has just been given its new name and goes on in the thread it
    // already has.
    if (m_sendThread)
        return;
    m_sendThread = new QThread;
    connect(m_sendThread, &QThread::started, m_sender, &BoardSender::onStart);
    // The move comes before start(), so that onStart() runs in the send thread. The sender is
    // created without a parent because Qt does not move an object that has one.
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
    // Everything below happens once. Connecting again on a renaming would deliver each signal
    // twice, and records would be played twice.
    if (m_receiveThread)
        return;
    m_receiveThread = new QThread;
    connect(m_receiveThread, &QThread::started, m_receiver, &BoardReceiver::onStart);
    m_receiver->moveToThread(m_receiveThread);
    qCInfo(logChannel) << "start recv thread" << m_name;
    m_receiveThread->start(QThread::InheritPriority);
    if (!view)
        return;

    // Comes before the connections below because the last of them needs m_player.
    initBoardPlayer(view);
    connect(view, &ZelGraphicsView::statusChanged, m_receiver, &BoardReceiver::onStatusChanged);
    connect(this, &ZelGraphicsScene::loadingContent, m_receiver, &BoardReceiver::loadingContent);
    if (m_keepsSlideBoardData && m_moleDataManager) {
        connect(m_receiver, &BoardReceiver::pathCleared, m_moleDataManager, &MoleDataManager::forgetPage);
        connect(m_receiver, &BoardReceiver::historyStarted, m_moleDataManager, &MoleDataManager::forgetReceived);
        connect(m_moleDataManager, &MoleDataManager::loadPptMoleData, m_player, &BoardPlayer::onHistory);
    }
}

void ZelGraphicsScene::initBoardPlayer(ZelGraphicsView *view)
{
    m_player = new BoardPlayer(view);
    // Without a receiver the player still serves the history from setRemoteData() and the board's
    // own records from takeReturned().
    if (!m_receiver)
        return;
    connect(m_receiver, &BoardReceiver::clear, m_player, &BoardPlayer::onClear);
    // Kept and played in one go: a record that comes while the slide changes is on the board once.
    connect(m_receiver, &BoardReceiver::play, m_player,
            [this](const QString &path, qulonglong sourceUid, const QByteArray &record, bool isRealTimeData) {
                // The lambda has m_player as its context, so it runs in the player's thread
                // although the receiver emits from its own. Mind the arguments: the two calls take
                // path and source in opposite order.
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
    // Changed only after the comparison above, which needs the old name. From here on addCommand()
    // drops records that still carry the old path.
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
    // The answer 0 also covers the cases in which nothing was done, namely a board that is
    // registered already or offline.
    if (m_isFootpathRegistered || !m_isOnline)
        return 0;
    m_isFootpathRegistered = true;
    return ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, m_name.toStdString());
}

// Registers a further path, which only small and editor boards have. No flag records it, so the
// caller must pair it with unRegMoleCallback() for the same path.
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
    // An offline board keeps its flag here, and destoryObj() goes by that flag later.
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

// Called from the view's destructor, before the scene itself is deleted. The document data goes
// first, then the registration that brings in records, then sender and receiver with their
// threads, and the history last, when neither thread can reach it any more.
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
    // Deleted only after its thread has ended, since none of its slots can be running then. The
    // receiver below follows the same rule.
    delete m_sender;
    m_sender = nullptr;

    // The check for a running thread is essential: a blocking call to a thread without an event
    // loop would never return.
    if (m_receiveThread && m_receiveThread->isRunning()) {
        // Must precede the blocking call. stop() gets its turn only when the receiver's present
        // work returns, and the request lets that work break off early.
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

// Takes the pointer by reference and sets it to null, so a second call does nothing. quit() lets
// the slot that is running finish, and wait() is needed because destroying a QThread that still
// runs aborts the program.
void ZelGraphicsScene::endThread(QThread *&thread)
{
    if (!thread)
        return;
    thread->quit();
    thread->wait();
    delete thread;
    thread = nullptr;
}
