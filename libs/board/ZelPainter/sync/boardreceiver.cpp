#include "sync/boardreceiver.h"

#include "LinkEngine/model.h"
#include "LinkEngine/molecourier.h"
#include "ZelBaseSupport/onlyoninstancepersonwhite.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "sync/boardchannelstate.h"
#include "sync/recordspreader.h"
#include "zel_guard/pathhistory.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QMetaMethod>
#include <QThread>
#include <QTimer>

#include <numeric>
#include <utility>

// Only longer histories are played with pauses, so that the window goes on answering.
static const int longHistory = 10000;
static const int recordsPerPause = 500;
static const int pauseMsec = 10;

/** Long texts and scribbles take a board as long as hundreds of small records. */
static int weightOf(const QByteArray &record)
{
    const int bytesOfASmallOne = 128;
    return 1 + record.size() / bytesOfASmallOne;
}

static const int copyFinishIntervalMsec = 100;
static const int copyFinishTicks = 3;

BoardReceiver::BoardReceiver(QObject *parent)
    : QObject(parent)
    , m_state(std::make_shared<BoardChannelState>())
    , m_gate(std::make_shared<Gate>())
    , m_copyFinishTimer(new QTimer(this))
    , m_live(new RecordSpreader(this))
    , m_playerSide(std::make_unique<QObject>())
{
    m_gate->receiver = this;
    // The channel's thread emits the signal at any time. With this object as context it could still meet the data of a
    // thread that has just been deleted, so the connection belongs to the sender and is ended by hand.
    ServerProxySignals *const units = ServerProxySignals::instance();
    m_unitConnection =
        connect(units, &ServerProxySignals::responseMoleFootpath, units, entrance(), Qt::DirectConnection);
    OnlyOnInstancePersonWhite::instance();
    // By way of this object's thread the notice reaches the scene after everything played before.
    if (const QPointer<Model> model = Model::getInstance())
        connect(model, &Model::enterClassroomComplete, this, &BoardReceiver::enterClassroomComplete,
                Qt::QueuedConnection);
    m_copyFinishTimer->setInterval(copyFinishIntervalMsec);
    connect(m_copyFinishTimer, &QTimer::timeout, this, &BoardReceiver::onTimerCopyFinish);
    connect(m_live, &RecordSpreader::play, this, &BoardReceiver::play);
    connect(this, &BoardReceiver::signalClearBoardData, this, &BoardReceiver::onRecvClearBoardData);
    connect(this, &BoardReceiver::signalRecvBoardData, this, &BoardReceiver::onRecvBoardData);
}

BoardReceiver::~BoardReceiver()
{
    disconnect(m_unitConnection);
    {
        const QMutexLocker locker(&m_gate->lock);
        m_gate->receiver = nullptr;
    }
    clearQuene(QThread::currentThread() == thread());
}

std::function<void(MessageProcessor::FootpathUnit_s *)> BoardReceiver::entrance() const
{
    return [gate = m_gate](MessageProcessor::FootpathUnit_s *unit) {
        const QMutexLocker locker(&gate->lock);
        if (gate->receiver)
            gate->receiver->onMoleFootpath(unit);
    };
}

void BoardReceiver::init(const QString &path)
{
    m_state->setReceiverPath(path);
    QMetaObject::invokeMethod(this, [this] { m_isListening = true; });
}

void BoardReceiver::setChannelState(std::shared_ptr<BoardChannelState> state)
{
    // Units of other boards are compared with it all the time.
    const QMutexLocker locker(&m_gate->lock);
    m_state = std::move(state);
}

void BoardReceiver::setWithoutPauses(bool withoutPauses)
{
    m_withoutPauses = withoutPauses;
}

void BoardReceiver::onStart() {}

void BoardReceiver::onStatusChanged(bool online)
{
    m_isListening = online;
    if (online)
        return;
    // The scene takes what it made from now on at once. Nothing that left before may come back after it.
    m_live->playAll();
    emit receivingEnded();
}

void BoardReceiver::stop()
{
    // Units may already be queued behind this call. They must not start a timer again.
    m_isStopped = true;
    m_isListening = false;
    m_live->stop();
    m_copyFinishTimer->stop();
}

void BoardReceiver::onMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    const MessageProcessor::Footpath_s &footpath = unit->footpath;
    if (!m_state->isHeard(footpath.path))
        return;
    const QString path = QString::fromStdString(footpath.path);
    const bool isClear = footpath.kind == FootpathDeleteAll;
    if (isClear) {
        qCInfo(logChannel) << "clear all ; uid" << unit->sourceUid << "cid" << unit->classroomId << "groudid"
                           << unit->groupId;
        emit signalClearBoardData(path, unit->sourceUid);
    } else {
        // By way of this object's thread it comes after everything played before.
        if (m_histories.isBeginning(*unit))
            QMetaObject::invokeMethod(this, [this, path] { startHistory(path); });
        emit signalRecvBoardData(unit->sourceUid, path, boardRecords(footpath), unit->history == 0);
    }
    if (MoleCourier::registerFootPath(footpath.path, !isClear) && unit->copyFinished != 0 &&
        m_state->isReceiverPath(footpath.path))
        QMetaObject::invokeMethod(this, [this] { startCopyFinishTimer(); });
}

void BoardReceiver::startCopyFinishTimer()
{
    m_copyTicks = 0;
    if (!m_isStopped)
        m_copyFinishTimer->start();
}

void BoardReceiver::forgetHistories()
{
    m_histories.forgetAll();
}

void BoardReceiver::startAnew(int request)
{
    m_live->clear();
    m_copyFinishTimer->stop();
    emit historyAnswered(request);
}

void BoardReceiver::askForHistory(int request, const QStringList &otherPaths)
{
    QMetaObject::invokeMethod(this, [this] { m_isListening = true; });
    PathHistory::request(
        [gate = m_gate, request](MessageProcessor::FootpathUnit_s *unit) {
            const QMutexLocker locker(&gate->lock);
            if (gate->receiver)
                gate->receiver->takeAnswer(request, *unit);
        },
        m_state->receiverPath());
    for (const QString &path : otherPaths)
        PathHistory::request(entrance(), path.toStdString());
}

void BoardReceiver::takeAnswer(int request, const MessageProcessor::FootpathUnit_s &unit)
{
    const auto play = [this, request, uid = unit.sourceUid, path = QString::fromStdString(unit.footpath.path),
                       records = boardRecords(unit.footpath), isLast = unit.copyFinished != 0] {
        if (std::exchange(m_answered, request) != request) {
            m_live->clear();
            emit historyAnswered(request);
            startHistory(path);
        }
        onRecvBoardData(uid, path, records, false);
        // Nothing else is on its way to the player.
        if (isLast)
            emit copyFinished();
    };
    QMetaObject::invokeMethod(this, play, Qt::QueuedConnection);
}

QByteArrayList BoardReceiver::boardRecords(const MessageProcessor::Footpath_s &footpath)
{
    QByteArrayList records;
    for (const MessageProcessor::FootpathItem_s &item : footpath.items) {
        if (item.type == FootpathBoardRecord)
            records.append(item.data.toByteArray());
    }
    return records;
}

bool BoardReceiver::acceptsPath(const QString &path) const
{
    return m_state->isHeard(path.toStdString());
}

void BoardReceiver::onRecvClearBoardData(QString path, qulonglong sourceUid)
{
    if (!m_isListening || !acceptsPath(path))
        return;
    const QByteArrayList dropped = m_live->clear(path);
    m_recvCount = 0;
    emit pathCleared(path);
    emit clear(sourceUid, dropped, path);
}

void BoardReceiver::onRecvBoardData(qulonglong sourceUid, QString path, QByteArrayList list, bool isRealTimeData)
{
    if (!m_isListening || !acceptsPath(path))
        return;
    ++m_recvCount;
    if (!isRealTimeData) {
        playHistory(sourceUid, path, list);
        return;
    }
    for (const QByteArray &record : qAsConst(list))
        m_live->add(path, sourceUid, record);
}

void BoardReceiver::startHistory(const QString &path)
{
    // The history has it, too.
    m_live->clear(path);
    if (m_isListening && acceptsPath(path))
        emit historyStarted(path);
}

void BoardReceiver::playHistory(quint64 sourceUid, const QString &path, const QList<QByteArray> &list)
{
    if (!waitForPlayer(false))
        return;
    const int length = std::accumulate(list.begin(), list.end(), 0,
                                       [](int sum, const QByteArray &record) { return sum + weightOf(record); });
    const bool withPauses = length > longHistory && !m_withoutPauses;
    int sincePause = 0;
    for (const QByteArray &record : list) {
        sincePause += weightOf(record);
        if (withPauses && sincePause >= recordsPerPause) {
            sincePause = 0;
            markPlayed();
            if (!waitForPlayer(true))
                return;
        }
        emit play(path, sourceUid, record, false);
        m_posted += quint64(weightOf(record));
    }
    markPlayed();
}

void BoardReceiver::markPlayed()
{
    QMetaObject::invokeMethod(m_playerSide.get(), [this, posted = m_posted] { m_played = posted; });
}

/** Sleeps until the player has taken nearly everything. False when this thread is to end. */
bool BoardReceiver::waitForPlayer(bool atLeastOnce)
{
    const bool hasPlayer = isSignalConnected(QMetaMethod::fromSignal(&BoardReceiver::play));
    while (!QThread::currentThread()->isInterruptionRequested()) {
        if (!atLeastOnce && (!hasPlayer || m_withoutPauses || m_posted - m_played <= recordsPerPause))
            return true;
        QThread::msleep(pauseMsec);
        atLeastOnce = false;
    }
    return false;
}

int BoardReceiver::getRecvCount() const
{
    return m_recvCount;
}

void BoardReceiver::clearQuene(bool stopTimer)
{
    if (stopTimer)
        m_live->stop();
    m_recvCount = 0;
    m_live->clear();
}

/** The marker of the history's end may overtake records that are still being spread, so it waits a little. */
void BoardReceiver::onTimerCopyFinish()
{
    if (++m_copyTicks < copyFinishTicks)
        return;
    m_copyFinishTimer->stop();
    m_copyTicks = 0;
    m_live->playAll();
    emit copyFinished();
}

void BoardReceiver::onRemoveMoleByIndex(qulonglong, qulonglong) {}
