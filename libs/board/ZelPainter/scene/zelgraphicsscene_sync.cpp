// How the scene's changes reach the other boards, and how theirs arrive.

#include "zelgraphicsscene.h"

#include "MoleDataManager/moledatamanager.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/snapshot.h"
#include "multioperate/zelscenecontrol.h"
#include "sync/boardlink.h"
#include "sync/boardplayer.h"
#include "sync/boardsender.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QGraphicsItem>

#include <utility>

void ZelGraphicsScene::addCommand(Board::CommandHeader *command)
{
    if (m_snapshot)
        m_snapshot->addCommand(command);
}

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

    const TentativeStroke stroke = m_tentativeStrokes.take(key);
    if (!stroke.records.isEmpty())
        m_snapshot->addCommandDraw(command, stroke.records);
    m_snapshot->addCommand(command);
}

void ZelGraphicsScene::holdBack(Board::CommandDraw *command)
{
    const QString key = command->toKeyString();
    if (command->getPhase() == Board::PhaseFinished) {
        // It was a tap. Nobody else has heard of it.
        const TentativeStroke stroke = m_tentativeStrokes.take(key);
        hideTentative(stroke);
        if (stroke.item)
            stroke.item->deleteLater();
        command->deleteLater();
        return;
    }
    TentativeStroke &stroke = m_tentativeStrokes[key];
    if (command->getPhase() == Board::PhaseStart) {
        stroke.item = dynamic_cast<QObject *>(command->getItem());
        if (command->getItem())
            m_itemRuns.place(command->getItem());
    }
    stroke.records.append(command->serialize());
}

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

bool ZelGraphicsScene::isAwaitingAnyEcho() const
{
    return m_snapshot && !m_snapshot->getSentRecords().isEmpty();
}

QList<QByteArray> ZelGraphicsScene::confirmSent()
{
    // The player goes with the view.
    if (m_player && !views().isEmpty())
        m_player->forgetOwnClear();
    if (!m_snapshot)
        return {};
    const QList<QByteArray> sent = m_snapshot->getSentRecords();
    m_snapshot->confirmAll();
    return sent;
}

void ZelGraphicsScene::awaitHistory()
{
    if (m_player)
        m_player->awaitHistory();
    if (m_snapshot)
        m_snapshot->startReplay();
}

void ZelGraphicsScene::keepItems()
{
    if (m_snapshot)
        m_snapshot->keepItems();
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

void ZelGraphicsScene::announceSteps()
{
    if (m_snapshot)
        m_snapshot->announceSteps();
}

void ZelGraphicsScene::updateAfterStep()
{
    ZelGraphicsView *view = getFirstView();
    if (view && view->getSceneCtl())
        view->getSceneCtl()->updateSelectedData(false);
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

void ZelGraphicsScene::userSendFootpath(const QByteArray &record)
{
    if (record.isEmpty() || (m_snapshot && m_snapshot->holdBack(record)))
        return;
    // In class they are kept when they come back, in the order that holds for all boards.
    if (m_keepsSlideBoardData && m_moleDataManager && hearsOnlyItself())
        m_moleDataManager->savePptMoleData(m_link ? m_link->userId() : 0, m_name, {record});
    if (m_recordSink) {
        m_recordSink(record);
    } else if (BoardSender *sender = getBoardSender()) {
        emit sender->cache(record);
    } else if (m_snapshot) {
        // Without a channel the board hears itself, or undo would wait for ever.
        m_snapshot->hearLater(record);
    }
}

void ZelGraphicsScene::takeReturned(const QString &path, const QByteArray &record)
{
    // The player goes with the view.
    const ZelGraphicsView *view = getFirstView();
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
    if (BoardSender *sender = getBoardSender())
        emit sender->send(false);
}

void ZelGraphicsScene::sendDeleteAll()
{
    if (m_player && !hearsOnlyItself())
        m_player->awaitOwnClear();
    if (m_recordSink)
        m_recordSink(QByteArray());
    else if (BoardSender *sender = getBoardSender())
        emit sender->send(true);
}

void ZelGraphicsScene::clearRemoteMoleData(const QString &path)
{
    if (BoardSender *sender = getBoardSender())
        emit sender->clearRemoteMoleData(path);
}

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

void ZelGraphicsScene::copyFinished()
{
    if (m_snapshot)
        m_snapshot->endReplay();
    onEnterClassroomComplete();
}

void ZelGraphicsScene::setRemoteData(const QList<QByteArray> &records, bool loading)
{
    const auto announce = [this, loading] {
        m_isLoadingRemoteData = loading;
        tellRemoteDataLoaded();
    };
    if (!m_player) {
        announce();
        return;
    }
    for (const QByteArray &record : records)
        m_player->onHistory(m_name, 0, record);
    m_player->afterHistory(announce);
}

/** Once for each history, when its pictures are here, too. */
void ZelGraphicsScene::tellRemoteDataLoaded()
{
    ZelGraphicsView *view = getFirstView();
    if (view && !isDownloadingPixmap() && std::exchange(m_isLoadingRemoteData, false))
        emit view->finishLoadRemoteData(m_name);
}

void ZelGraphicsScene::startDownloadPixmap()
{
    const QMutexLocker lock(&m_downloadMutex);
    ++m_pendingDownloads;
}

void ZelGraphicsScene::endDownloadPixmap()
{
    {
        const QMutexLocker lock(&m_downloadMutex);
        if (--m_pendingDownloads > 0)
            return;
    }
    // A host that has waited for the pictures may close the board at once.
    const QPointer<ZelGraphicsView> view = getFirstView();
    tellRemoteDataLoaded();
    if (view)
        emit view->finishDownloadPixmap();
}

void ZelGraphicsScene::setPainterContent(const QByteArray &content, bool showProgress, bool viaReceiver)
{
    if (viaReceiver) {
        emit loadingContent(content);
    } else if (m_dataMgr) {
        QByteArray document = content;
        m_dataMgr->setPainterContent(document, showProgress);
    }
}
