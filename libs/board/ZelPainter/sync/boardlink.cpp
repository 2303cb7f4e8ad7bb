#include "sync/boardlink.h"

#include "MoleDataManager/moledatamanager.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "sync/boardchannelstate.h"
#include "sync/boardplayer.h"
#include "sync/boardreceiver.h"
#include "sync/boardsender.h"
#include "sync/presentclass.h"
#include "zel_guard/pathhistory.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QThread>

#include <utility>

/** A path that has told nothing by then has nothing to tell. Whatever comes later still counts. */
static const int silenceMsec = 2000;

static void endThread(std::unique_ptr<QThread> &thread)
{
    if (!thread)
        return;
    thread->quit();
    thread->wait();
    thread.reset();
}

static int giveBack(const QStringList &paths)
{
    int answer = 0;
    for (const QString &path : paths)
        answer = ZELServerProxy::UnRegCmdCB_Mole(path.toStdString());
    return answer;
}

BoardLink::BoardLink(ZelGraphicsScene &scene, MoleDataManager *slides)
    : m_scene(scene)
    , m_slides(slides)
    , m_path(scene.getName())
    , m_isHeard(scene.isChannelOpen())
    , m_state(std::make_shared<BoardChannelState>())
{
    m_state->setOnline(scene.isChannelOpen());
    m_silence.setSingleShot(true);
    m_silence.setInterval(silenceMsec);
    connect(&m_silence, &QTimer::timeout, this, [this] {
        if (BoardPlayer *player = m_scene.getBoardPlayer())
            player->endWithoutHistory();
    });
}

BoardLink::~BoardLink()
{
    end();
}

void BoardLink::start(const QString &path)
{
    const bool isRunning = m_sender != nullptr;
    if (isRunning)
        unregisterPath();
    m_path = path;
    const ZelGraphicsView *view = m_scene.getFirstView();
    if (view)
        m_state->setUserId(view->getUid());

    if (!isRunning) {
        createSender();
        createReceiver();
    }
    m_sender->init(path);
    m_sender->setIsSendBack(true);
    m_receiver->setWithoutPauses(view && view->isHistoryWithoutPauses());
    m_receiver->init(path);
    if (isRunning)
        return;
    // Not earlier: the receiver must listen when the path is registered, and would begin in its thread at some time.
    m_sender->moveToThread(m_sendThread.get());
    m_receiver->moveToThread(m_receiveThread.get());
    qCInfo(logChannel) << "start send thread" << path;
    m_sendThread->start(QThread::InheritPriority);
    qCInfo(logChannel) << "start recv thread" << path;
    m_receiveThread->start(QThread::InheritPriority);
}

void BoardLink::createSender()
{
    m_sender = std::make_unique<BoardSender>();
    m_sender->setChannelState(m_state);
    m_sender->setZelScene(&m_scene);
    m_sendThread = std::make_unique<QThread>();
    connect(m_sendThread.get(), &QThread::started, m_sender.get(), &BoardSender::onStart);
}

/** All is connected before the thread starts, or the first records would be lost. */
void BoardLink::createReceiver()
{
    m_receiver = std::make_unique<BoardReceiver>();
    BoardReceiver *const receiver = m_receiver.get();
    receiver->setChannelState(m_state);
    connect(receiver, &BoardReceiver::enterClassroomComplete, &m_scene, &ZelGraphicsScene::onEnterClassroomComplete);
    // The board may go on sending. When it leaves its class, the scene sees to it, and by now it may be back.
    connect(receiver, &BoardReceiver::receivingEnded, this, [this] {
        // What has come before may still wait to be played.
        const auto confirm = [link = QPointer<BoardLink>(this)] {
            if (link && link->m_state->isOnline() && !link->m_isReceiving)
                link->m_scene.confirmSent();
        };
        if (BoardPlayer *player = m_scene.getBoardPlayer())
            player->afterHistory(confirm);
        else
            confirm();
    });
    connect(receiver, &BoardReceiver::historyAnswered, this, &BoardLink::takeAnswer);
    connect(&m_scene, &ZelGraphicsScene::loadingContent, receiver, &BoardReceiver::loadingContent);
    if (const ZelGraphicsView *view = m_scene.getFirstView()) {
        connect(view, &ZelGraphicsView::statusChanged, this, [this](bool online) { m_isReceiving = online; });
        connect(view, &ZelGraphicsView::statusChanged, receiver, &BoardReceiver::onStatusChanged);
    }
    if (BoardPlayer *player = m_scene.getBoardPlayer())
        playOn(player);
    connect(receiver, &BoardReceiver::pathCleared, this, [this](const QString &path) {
        if (m_isHeard && m_slides)
            m_slides->forgetPage(path);
    });
    connect(receiver, &BoardReceiver::historyStarted, this, [this](const QString &path) {
        if (m_isHeard && path == m_path)
            m_silence.stop();
        if (m_isHeard && m_slides)
            m_slides->forgetReceived(path);
    });
    m_receiveThread = std::make_unique<QThread>();
    connect(m_receiveThread.get(), &QThread::started, receiver, &BoardReceiver::onStart);
}

void BoardLink::playOn(BoardPlayer *player)
{
    if (!m_receiver)
        return;
    // The player goes with the view.
    const QPointer<BoardPlayer> listener(player);
    connect(m_receiver.get(), &BoardReceiver::clear, this,
            [this, listener](qulonglong sourceUid, const QByteArrayList &dropped, const QString &path) {
                if (m_isHeard && listener)
                    listener->onClear(sourceUid, dropped, path);
            });
    // Kept and played in one go: a record that comes while the slide changes is on the board once.
    connect(m_receiver.get(), &BoardReceiver::play, this,
            [this, listener](const QString &path, qulonglong sourceUid, const QByteArray &record, bool isRealTimeData) {
                if (!m_isHeard || !listener)
                    return;
                if (!m_strokeSenders.accept(sourceUid, record, isRealTimeData)) {
                    qCWarning(logChannel) << "record dropped: goes on with somebody else's stroke, by" << sourceUid;
                    return;
                }
                if (m_slides)
                    m_slides->onCachePptMoleData(sourceUid, path, {record}, isRealTimeData);
                listener->playSoon(path, sourceUid, record, isRealTimeData);
            });
    connect(m_receiver.get(), &BoardReceiver::copyFinished, this, [this, listener] {
        if (m_isHeard && listener)
            listener->onCopyFinished();
    });
    connect(m_receiver.get(), &BoardReceiver::loadingContent, player, &BoardPlayer::onLoadingContent);
    if (m_slides)
        connect(m_slides, &MoleDataManager::loadPptMoleData, player, &BoardPlayer::onHistory);
}

/** Slides are kept up to date while another one is on show. */
bool BoardLink::keepsLeftPaths() const
{
    const ZelGraphicsView *view = m_scene.getFirstView();
    return view && view->isCoursewareCached();
}

void BoardLink::moveTo(const QString &path)
{
    if (keepsLeftPaths())
        m_state->goOnHearing(m_path);
    m_path = path;
    if (m_sender)
        m_sender->init(path);
    if (m_receiver)
        m_receiver->init(path);
}

bool BoardLink::setOnline(bool online)
{
    m_state->setOnline(online);
    m_silence.stop();
    const bool isHistoryToCome = online && m_receiver && PresentClass::exists();
    if (isHistoryToCome)
        sendLeftSlides();
    if (isHistoryToCome && !PathHistory::request) {
        takePathsAnew();
        return true;
    }
    if (online && std::exchange(m_isGivenBackAlone, false))
        giveBackPaths();
    if (online && m_receiver)
        registerPath();
    ++m_request;
    m_isHeard = online && !isHistoryToCome;
    if (isHistoryToCome) {
        QStringList others = m_registeredPaths + m_hostPaths;
        others.removeDuplicates();
        others.removeAll(m_path);
        m_receiver->askForHistory(m_request, others);
    }
    return isHistoryToCome;
}

/** What was drawn on them alone. The slide on show sends its own when the history is here. */
void BoardLink::sendLeftSlides()
{
    QMap<QString, QByteArrayList> slides = m_slides ? m_slides->takeMadeAlone() : QMap<QString, QByteArrayList>();
    slides.remove(m_path);
    for (auto slide = slides.cbegin(); slide != slides.cend(); ++slide) {
        m_sender->init(slide.key());
        for (const QByteArray &record : *slide)
            emit m_sender->cache(record);
        // First shown alone, it is not registered yet, and others may clear it.
        if (!m_registeredPaths.contains(slide.key())) {
            m_registeredPaths.append(slide.key());
            ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, slide.key().toStdString());
        }
    }
    m_sender->init(m_path);
    sendAll();
}

/** The channel tells all that it keeps for a path only to those who take it. */
void BoardLink::takePathsAnew()
{
    QStringList paths;
    if (!std::exchange(m_isGivenBackAlone, false) && keepsLeftPaths())
        paths = m_registeredPaths;
    if (!paths.contains(m_path))
        paths.append(m_path);
    giveBackPaths();
    giveBack(m_hostPaths);
    m_receiver->init(m_path); // it listens again
    startAnew();
    m_registeredPaths = paths;
    for (const QString &path : paths + m_hostPaths)
        ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
    m_silence.start();
}

/** The board awaits it since its return, and has heard nothing since. So whoever draws by now goes on. */
void BoardLink::takeAnswer(int request)
{
    if (request == m_request)
        m_isHeard = true;
}

void BoardLink::sendAll()
{
    if (m_sendThread && m_sendThread->isRunning())
        QMetaObject::invokeMethod(
            m_sender.get(), [this] { m_sender->onSend(false); }, Qt::BlockingQueuedConnection);
}

quint64 BoardLink::userId() const
{
    return m_state->userId();
}

int BoardLink::registerPath()
{
    qCInfo(logChannel) << "SceneName: " << m_path << "MoleRegistered: " << m_registeredPaths;
    if (m_registeredPaths.contains(m_path) || !m_state->isOnline())
        return 0;
    if (!keepsLeftPaths()) {
        giveBackPaths();
        startAnew();
    }
    m_registeredPaths.append(m_path);
    return ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, m_path.toStdString());
}

int BoardLink::unregisterPath()
{
    qCInfo(logChannel) << "SceneName: " << m_path << "MoleUnRegistered: " << m_registeredPaths;
    if (!m_state->isOnline()) {
        m_isGivenBackAlone = true;
        return 0;
    }
    return giveBackPaths();
}

int BoardLink::registerPath(const QString &path)
{
    if (keepsLeftPaths())
        m_state->goOnHearing(path);
    m_hostPaths.append(path);
    return ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
}

int BoardLink::unregisterPath(const QString &path)
{
    m_hostPaths.removeOne(path);
    return ZELServerProxy::UnRegCmdCB_Mole(path.toStdString());
}

/** What the board has heard so far may still wait in the receiver, and is in what the class gives it now. */
void BoardLink::startAnew()
{
    if (!m_receiver)
        return;
    m_isHeard = false;
    m_receiver->forgetHistories();
    if (BoardPlayer *player = m_scene.getBoardPlayer())
        player->forgetOwnClear();
    QMetaObject::invokeMethod(
        m_receiver.get(), [receiver = m_receiver.get(), request = ++m_request] { receiver->startAnew(request); },
        Qt::QueuedConnection);
}

int BoardLink::giveBackPaths()
{
    return giveBack(std::exchange(m_registeredPaths, {}));
}

void BoardLink::end()
{
    // unregisterPath passes over offline boards. Left registered, the next board of this name would get no history.
    giveBackPaths();
    giveBack(std::exchange(m_hostPaths, {}));

    // What was drawn last must still leave, so both end their work before their threads do.
    if (m_sendThread && m_sendThread->isRunning())
        QMetaObject::invokeMethod(m_sender.get(), &BoardSender::stop, Qt::BlockingQueuedConnection);
    endThread(m_sendThread);
    m_sender.reset();

    if (m_receiveThread && m_receiveThread->isRunning()) {
        m_receiveThread->requestInterruption();
        QMetaObject::invokeMethod(m_receiver.get(), &BoardReceiver::stop, Qt::BlockingQueuedConnection);
    }
    endThread(m_receiveThread);
    m_receiver.reset();
}
