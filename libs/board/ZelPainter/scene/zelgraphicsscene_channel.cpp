// The scene's name on the channel, and the link that serves it.

#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "commands/newcommands/snapshot.h"
#include "sync/boardlink.h"
#include "sync/boardplayer.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>

bool ZelGraphicsScene::isOnline() const
{
    ZelGraphicsView *view = getFirstView();
    return view ? view->isOnline() : m_isChannelOpen;
}

/**
 * An absence is like a long delay: when the board returns, first comes what the class has, and then what was made here
 * alone.
 */
void ZelGraphicsScene::setIsOnline(bool online)
{
    if (online == m_isChannelOpen) {
        returnToClassOwner();
        return;
    }
    const QPointer<ZelGraphicsScene> self(this); // the host may have had enough of the board
    if (m_link) {
        stopOperate();
        if (m_player && !views().isEmpty())
            m_player->endWaiting();
        if (!self)
            return;
        m_link->sendAll();
        // What was made alone.
        if (online)
            confirmSent();
    }
    m_isChannelOpen = online;
    const bool keepsSlides = m_link && m_snapshot && m_moleDataManager && m_keepsSlideBoardData;
    if (keepsSlides && online && PresentClass::exists()) {
        // A slide that was shown again in the meantime came back as history, of which nothing is new to the class.
        const QByteArrayList alone = m_moleDataManager->madeAlone(m_name);
        if (!alone.isEmpty())
            m_snapshot->setUnheard({alone, {}, false});
    }
    const bool isHistoryToCome = m_link && m_link->setOnline(online);
    if (m_snapshot)
        m_snapshot->setAlone(!online);
    // What has left, before anything that comes back by itself.
    if (m_link && !online)
        confirmSent();
    // Perhaps the class has not got it.
    if (keepsSlides && !online)
        m_moleDataManager->savePptMoleData(m_link->userId(), m_name, m_snapshot->getUnheard().madeAlone);
    if (m_player && online)
        m_player->background().returnToClass(isHistoryToCome);
    else if (m_player)
        m_player->background().leaveClass(true);
    if (isHistoryToCome)
        awaitHistory();
    returnToClassOwner();
}

void ZelGraphicsScene::initName(const QString &name, int boardType)
{
    if (getBoardSender())
        setSceneName(name);
    m_name = name;
    m_boardType = boardType;
    ZelGraphicsView *view = getFirstView();
    if (view && !getBoardReceiver())
        initBoardPlayer(view);
    link().start(name);

    const QPointer<Model> classroom = Model::getInstance();
    if (isBlackBoardInClassroom() && classroom && m_dataMgr)
        m_dataMgr->setAutoSave(classroom->isLocalClassroom() &&
                               ZelXDataMgr::lessonType() != ZelXDataMgr::SavedByUserOnly);
    regMoleCallback();
}

/** X boards never ask for it. */
BoardLink &ZelGraphicsScene::link()
{
    if (!m_link)
        m_link = std::make_unique<BoardLink>(*this, m_keepsSlideBoardData ? m_moleDataManager.data() : nullptr);
    return *m_link;
}

BoardSender *ZelGraphicsScene::getBoardSender() const
{
    return m_link ? m_link->sender() : nullptr;
}

BoardReceiver *ZelGraphicsScene::getBoardReceiver() const
{
    return m_link ? m_link->receiver() : nullptr;
}

BoardPlayer *ZelGraphicsScene::getBoardPlayer() const
{
    return m_player;
}

void ZelGraphicsScene::initBoardPlayer(ZelGraphicsView *view)
{
    m_player = new BoardPlayer(view);
    if (!m_isChannelOpen)
        m_player->background().leaveClass(false);
    if (m_link)
        m_link->playOn(m_player);
}

void ZelGraphicsScene::setSceneName(const QString &name)
{
    // What is on its way comes back to the board's old name.
    if (m_player && m_name != name) {
        m_player->forgetOwnRecords();
        m_player->dropWaiting(m_name);
        m_player->background().forget();
    }
    if (m_name != name && !m_name.isEmpty()) {
        m_isOwnSkin = false;
        m_isSkinOvertaken = true;
    }
    m_name = name;
    if (m_link)
        m_link->moveTo(name);
    if (m_moleDataManager)
        m_moleDataManager->initPath(name);
}

int ZelGraphicsScene::regMoleCallback()
{
    return link().registerPath();
}

int ZelGraphicsScene::regMoleCallback(const QString &path)
{
    qCInfo(logChannel) << "MoleRegistered: " << path;
    if (!m_isChannelOpen || !hasOtherPaths())
        return 0;
    return link().registerPath(path);
}

int ZelGraphicsScene::unRegMoleCallback()
{
    return m_link ? m_link->unregisterPath() : 0;
}

int ZelGraphicsScene::unRegMoleCallback(const QString &path)
{
    if (!m_isChannelOpen || !hasOtherPaths())
        return 0;
    return link().unregisterPath(path);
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
    if (m_snapshot)
        m_snapshot->sendUnheardAtOnce();
    if (m_link)
        m_link->end();

    delete m_snapshot;
    m_tentativeStrokes.clear();
    clearRemovedShapeCache();
    m_homeworkMarks.forgetAll();
}
