/*
 * Takes stored and live records in through one queue, m_waiting, and hands them on to the scene in
 * order of arrival. HistoryTurns is told when there is work, and playWaiting empties the queue
 * until a deadline passes. play then decides for each record whether it is for the scene on show,
 * begins a replay, is held back behind this board's own clear, or goes to the scene and perhaps
 * turns the page. The end of a history travels through the same queue as a function, so
 * finishReplay runs after the records before it. All this state is unlocked and belongs to one
 * thread.
 */
#include "sync/boardplayer.h"

#include "ZelCoreEngine/coreengine.h"
#include "commands/changepagecommand.h"
#include "commands/newcommands/commandchangepage.h"
#include "labels/userlabelmgr.h"
#include "sync/historyturns.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDeadlineTimer>
#include <QDebug>
#include <QtMath>

#include <algorithm>
#include <memory>
#include <utility>

/** How far above the board's centre the name of whoever turned the page appears. */
static const int labelOffset = 90;
/** A clear that is not back by then got lost. */
static const int clearTimeoutMsec = 5000;

static bool isBackground(const QByteArray &record)
{
    // The first byte tells the type, so an empty record must be ruled out before it is read.
    return !record.isEmpty() && quint8(record.at(0)) == Board::TypeSkinImage;
}

BoardPlayer::BoardPlayer(QObject *parent)
    : QObject(parent)
    , m_view(dynamic_cast<ZelGraphicsView *>(parent))
{
    m_clearTimeout.setSingleShot(true);
    m_clearTimeout.setInterval(clearTimeoutMsec);
    connect(&m_clearTimeout, &QTimer::timeout, this, &BoardPlayer::playHeld);
}

// With the overtaken mark gone, playPageTurn ignores this turn when it comes back. The other mark
// keeps finishReplay from going to page 0.
void BoardPlayer::noteOwnTurn()
{
    m_isTurnOvertaken = false;
    m_hasTurned = true;
    m_signedIn = ZelEngine::CoreEngine::instance()->userId();
}

void BoardPlayer::awaitOwnClear()
{
    m_signedIn = ZelEngine::CoreEngine::instance()->userId();
    // Counted, because each clear comes back by itself. The timeout starts afresh with the latest
    // one.
    ++m_ownClears;
    m_clearTimeout.start();
}

void BoardPlayer::forgetOwnClear()
{
    m_ownClears = 0;
    m_hasClearedBackground = false;
    m_held.clear();
    m_clearTimeout.stop();
}

void BoardPlayer::forgetOwnRecords()
{
    forgetOwnClear();
    m_isTurnOvertaken = true;
}

void BoardPlayer::awaitHistory()
{
    // The stored records come after all that was cleared.
    forgetOwnClear();
    m_isReplaying = true;
    m_hasTurned = false;
    m_background.startHistory();
}

void BoardPlayer::endWithoutHistory()
{
    if (!m_view || !m_view->getScene())
        return;
    // Must be reset before onCopyFinished, or finishReplay would take the missing turn for a
    // cleared board and go to page 0.
    m_isReplaying = false;
    m_background.keep();
    m_view->getScene()->keepItems();
    onCopyFinished();
}

void BoardPlayer::playHeld()
{
    qCWarning(logChannel) << "the clear did not come back, records held:" << m_held.size();
    // The copy is needed because forgetOwnClear empties m_held. The counter has to be zero before
    // the loop, or play would hold the same records again.
    const QVector<WaitingRecord> held = m_held;
    forgetOwnClear();
    for (const WaitingRecord &record : held)
        onPlay(record.path, record.sourceUid, record.record, true);
}

void BoardPlayer::onHistory(QString path, qulonglong sourceUid, QByteArray ba)
{
    if (m_waiting.empty())
        HistoryTurns::instance()->add(this);
    m_waiting.push_back({std::move(path), sourceUid, std::move(ba), false, {}});
}

void BoardPlayer::afterHistory(std::function<void()> then)
{
    // With nothing waiting the function runs within this call, so callers must be ready for that.
    if (m_waiting.empty()) {
        then();
        return;
    }
    m_waiting.push_back({{}, 0, {}, false, std::move(then)});
    HistoryTurns::instance()->startAtOnce(this);
}

bool BoardPlayer::playWaiting(const QDeadlineTimer &end)
{
    const QPointer<BoardPlayer> self(this); // the host may have had enough of the board
    while (!m_waiting.empty()) {
        // Taken out of the queue before it is played, as playing may add to the queue or drop from
        // it.
        const WaitingRecord next = std::move(m_waiting.front());
        m_waiting.pop_front();
        if (next.then)
            next.then();
        else
            play(next.path, next.sourceUid, next.record, next.isRealTimeData);
        if (!self)
            return false;
        // Tested after the entry, so even an expired deadline lets one through and the queue gets
        // shorter with each call.
        if (end.hasExpired())
            break;
    }
    return !m_waiting.empty();
}

void BoardPlayer::endWaiting()
{
    const int longestMsec = 150;
    const QPointer<BoardPlayer> self(this);
    if (!playWaiting(QDeadlineTimer(longestMsec)) || !self)
        return;
    // Places without a record are not marked as real time, so their functions survive this and
    // still run.
    const auto isNewFromOthers = [this](const WaitingRecord &waiting) {
        return waiting.isRealTimeData && Board::CommandHeader::uidOf(waiting.record) != m_view->getUid();
    };
    m_waiting.erase(std::remove_if(m_waiting.begin(), m_waiting.end(), isNewFromOthers), m_waiting.end());
    playWaiting(QDeadlineTimer(QDeadlineTimer::Forever));
}

// A null path means all paths. Functions keep their place: from A1, function, B1, A2 the path A
// gives back A1 and A2, and leaves the function and B1.
QByteArrayList BoardPlayer::dropWaiting(const QString &path)
{
    QByteArrayList dropped;
    std::deque<WaitingRecord> others;
    for (WaitingRecord &waiting : m_waiting) {
        if (waiting.then || (!path.isNull() && waiting.path != path))
            others.push_back(std::move(waiting));
        else
            dropped.append(waiting.record);
    }
    m_waiting = std::move(others);
    return dropped;
}

void BoardPlayer::onPlay(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData)
{
    // Played directly only if nothing waits, or it would overtake older records.
    if (m_waiting.empty())
        play(path, sourceUid, ba, isRealTimeData);
    else
        m_waiting.push_back({std::move(path), sourceUid, std::move(ba), isRealTimeData, {}});
}

void BoardPlayer::playSoon(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData)
{
    // Only an entry that finds the queue empty asks for a turn. Later ones are reached by the same
    // loop in playWaiting.
    const bool isFirst = m_waiting.empty();
    m_waiting.push_back({std::move(path), sourceUid, std::move(ba), isRealTimeData, {}});
    if (isFirst)
        HistoryTurns::instance()->startAtOnce(this);
}

void BoardPlayer::play(const QString &path, quint64 sourceUid, const QByteArray &ba, bool isRealTimeData)
{
    ZelGraphicsScene *scene = m_view ? m_view->getScene() : nullptr;
    if (!scene || scene->getName() != path)
        return;
    // A stored record also settles a clear that is still awaited: awaitHistory sets the counter to
    // zero, so the test below holds back live records only.
    if (!isRealTimeData && (!m_isReplaying || m_ownClears > 0))
        awaitHistory();
    // Backgrounds are no items, and stay when the board is cleared.
    if (m_ownClears > 0 && !isBackground(ba)) {
        m_held.append({path, sourceUid, ba, true, {}});
        return;
    }
    if (isBackground(ba))
        m_background.startRecord(ba);
    m_hasClearedBackground |= m_ownClears > 0 && isBackground(ba);
    scene->addCommand(path, ba, isRealTimeData);
    playPageTurn(sourceUid, ba, isRealTimeData);
}

bool BoardPlayer::isFromHere(quint64 sourceUid) const
{
    // m_signedIn is 0 until the first own turn or clear, so an unknown sender with 0 must not
    // match it.
    return sourceUid == m_view->getUid() || (sourceUid != 0 && sourceUid == m_signedIn);
}

/**
 * The board's own turn comes back, too. It has been made already, so only the replay of a history repeats it, and a
 * turn that somebody else's has overtaken on its way.
 */
void BoardPlayer::playPageTurn(quint64 sourceUid, const QByteArray &record, bool isRealTimeData)
{
    const bool isOwnUser = isFromHere(sourceUid);
    double page = 0;
    int completeSize = 0;
    bool isOwnTurn = false;

    const std::unique_ptr<Board::AbstractCommand> oldCommand(Board::parseAbstractCommand(record));
    if (const auto *turn = dynamic_cast<Board::ChangePageCommand *>(oldCommand.get())) {
        page = turn->getPage();
        completeSize = Board::ChangePageCommand::recordSize;
        isOwnTurn = isOwnUser && turn->getDeviceCode() == m_view->getDeviceCode();
    } else {
        const std::unique_ptr<Board::CommandChangePage> command(
            Board::parsePageCommand(record, m_view->getScene(), m_view));
        if (!command)
            return;
        page = command->getPage();
        completeSize = Board::CommandChangePage::recordSize;
        isOwnTurn =
            isOwnUser && command->getDeviceCode() == m_view->getDeviceCode() && command->getUid() == m_view->getUid();
    }
    if (isOwnTurn && isRealTimeData && !m_isTurnOvertaken) {
        m_hasTurned = true;
        return;
    }
    // A record can be recognised as a page turn and still be cut short, or carry a page that is
    // infinite or not a number. Neither may reach the view.
    if (record.size() < completeSize || !qIsFinite(page)) {
        qCWarning(logChannel) << "page record dropped, size:" << record.size() << "page:" << page;
        return;
    }
    // Stays set until the next own turn. Say this board turns to 3 and somebody's turn to 5
    // arrives first: the 5 is played and sets the mark, so the returning 3 is played too, and the
    // board ends on 3.
    m_isTurnOvertaken |= !isOwnTurn || !isRealTimeData;
    m_hasTurned = true;
    turnPage(page, sourceUid, isRealTimeData);
}

void BoardPlayer::turnPage(double page, quint64 sourceUid, bool isRealTimeData)
{
    // Each turn arrives in two records. The second one would end the movement that the first one started, and tell of
    // the first or last page once more.
    if (!isRealTimeData || m_view->getCurrentTargetPageIndex() != page)
        m_view->turnToPage(page, false, isRealTimeData);
    UserLabelMgr *labels = m_view->getUserLabelMgr();
    if (!isRealTimeData || !labels || !m_view->isOperatorVisible())
        return;
    // In a view of 800 by 600 the centre is (399, 299), so the label goes to (399, 209), converted
    // to scene coordinates.
    const QPointF position = m_view->mapToScene(m_view->rect().center() - QPoint(0, labelOffset));
    labels->showUserLabel(sourceUid, ZelXUuid(), position.x(), position.y());
}

void BoardPlayer::onClear(qulonglong sourceUid, QByteArrayList dropped, QString path)
{
    if (!path.isNull() && m_view && m_view->getScene() && m_view->getScene()->getName() != path)
        return;
    const QByteArrayList waiting = dropWaiting();
    // Backgrounds outlive a clear, so those not played yet are played now. While an own clear is
    // awaited, this also sets m_hasClearedBackground, which is read below.
    for (const QByteArray &record : waiting + dropped) {
        if (m_view && m_view->getScene() && isBackground(record))
            play(m_view->getScene()->getName(), 0, record, true);
    }
    if (m_ownClears > 0) {
        m_held.clear();
        // Anybody's clear empties the held records, but only an own one counts down. After two own
        // clears the first return leaves 1 and holding goes on; the second gives 0 and ends it.
        // The scene is not cleared again here.
        if (isFromHere(sourceUid) && --m_ownClears == 0) {
            m_clearTimeout.stop();
            if (std::exchange(m_hasClearedBackground, false))
                m_background.bringBack(*m_view->getScene());
        }
        return;
    }
    m_isTurnOvertaken = true;
    if (m_view && m_view->getScene())
        m_view->getScene()->clearForOthers(waiting + dropped);
}

void BoardPlayer::onCopyFinished()
{
    // Queued behind the waiting records, or the replay would end before its last page turn was
    // seen.
    afterHistory([this] { finishReplay(); });
}

void BoardPlayer::finishReplay()
{
    if (std::exchange(m_isReplaying, false) && !m_hasTurned && m_view) {
        // The board was cleared while this one was away on another page.
        m_isTurnOvertaken = true;
        // No stored record has turned the page, so the class is on the first one.
        if (m_view->getCurrentTargetPageIndex() != 0)
            m_view->turnToPage(0, false, false);
    }
    if (!m_view || !m_view->getScene())
        return;
    m_background.endHistory(*m_view->getScene());
    m_view->getScene()->copyFinished();
}

// Does not pass through the queue, so it can take effect before records that arrived earlier.
void BoardPlayer::onLoadingContent(QByteArray ba)
{
    if (m_view && m_view->getScene() && m_view->getScene()->getDataMgr())
        m_view->getScene()->getDataMgr()->setPainterContent(ba, false);
}
