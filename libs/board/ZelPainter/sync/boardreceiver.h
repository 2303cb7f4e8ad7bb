#pragma once

#include "zelpainterglobal.h"

#include "ZELServerProxy/footpath.h"
#include "sync/historyparts.h"

#include <QMutex>
#include <QObject>

#include <atomic>
#include <functional>
#include <memory>

class BoardChannelState;
class QTimer;
class RecordSpreader;

/**
 * Receives the records of one board. Records stored earlier are played at once; records sent just now are spread over
 * about 200 ms, so that a burst is drawn smoothly.
 * The board's BoardLink owns it and moves it to a thread of its own. Units arrive on the channel's thread.
 */
class ZELPAINTER_EXPORT BoardReceiver : public QObject
{
    Q_OBJECT

public:
    explicit BoardReceiver(QObject *parent = nullptr);
    ~BoardReceiver() override;

    /** Names the path to accept, and starts to take its records. */
    void init(const QString &path);
    /** The scene shares it before the first init. Without one the receiver makes its own. */
    void setChannelState(std::shared_ptr<BoardChannelState> state);
    /** True: long histories are played without pauses. */
    void setWithoutPauses(bool withoutPauses);
    /** Record lists accepted since the last clearQuene. */
    int getRecvCount() const;
    /** Forgets the records that wait to be played. Only the receiver's own thread may stop the timer. */
    void clearQuene(bool stopTimer);

    /** No path is registered: what is left of histories that were under way does not come. */
    void forgetHistories();

    /** The boards' records in what the channel delivered. */
    static QByteArrayList boardRecords(const MessageProcessor::Footpath_s &footpath);

signals:
    /** The dropped records came before it, and were not played yet. */
    void clear(qulonglong sourceUid, QByteArrayList dropped, QString path);
    /** What came for the path before counts no more: it was cleared, or all that is stored for it comes now. */
    void pathCleared(QString path);
    void historyStarted(QString path);
    /** What has been asked for follows. What came before it is part of it. */
    void historyAnswered(int request);
    void play(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void signalClearBoardData(QString path, qulonglong sourceUid);
    void signalRecvBoardData(qulonglong uid, QString path, QByteArrayList list, bool isRealTimeData);
    void loadingContent(QByteArray ba);
    void enterClassroomComplete();
    void copyFinished();
    /** The board went offline. Everything that had arrived has been played. */
    void receivingEnded();

public slots:
    void onStart();
    void onStatusChanged(bool online);
    void onRecvClearBoardData(QString path, qulonglong sourceUid);
    void onRecvBoardData(qulonglong sourceUid, QString path, QByteArrayList list, bool isRealTimeData);
    void onTimerCopyFinish();
    void onRemoveMoleByIndex(qulonglong minIndex, qulonglong maxIndex);
    void onMoleFootpath(MessageProcessor::FootpathUnit_s *unit);
    /** For a path that is taken anew: forgets what waits, and answers. Call it on this object's thread. */
    void startAnew(int request);
    /**
     * Listens again, and asks for all that the path keeps, and other paths of the board. The channel must offer that.
     * Registering the path anew tells less: nothing of one that was cleared meanwhile, nor of one that another board of
     * the program has.
     */
    void askForHistory(int request, const QStringList &otherPaths);
    /** Ends both timers. Call it on this object's thread before the thread quits. */
    void stop();

private:
    /** Lets units in while the receiver lives; the channel's thread may hold one when the receiver ends. */
    struct Gate
    {
        QMutex lock;
        BoardReceiver *receiver;
    };

    std::function<void(MessageProcessor::FootpathUnit_s *)> entrance() const;
    bool acceptsPath(const QString &path) const;
    void startHistory(const QString &path);
    void playHistory(quint64 sourceUid, const QString &path, const QList<QByteArray> &list);
    void markPlayed();
    bool waitForPlayer(bool atLeastOnce);
    void startCopyFinishTimer();
    void takeAnswer(int request, const MessageProcessor::FootpathUnit_s &unit);

    std::shared_ptr<BoardChannelState> m_state;
    HistoryParts m_histories;
    const std::shared_ptr<Gate> m_gate;
    QMetaObject::Connection m_unitConnection;
    QTimer *const m_copyFinishTimer;
    /** Holds what was sent just now. */
    RecordSpreader *const m_live;
    std::atomic_bool m_withoutPauses{false};

    // Only this object's thread touches these.
    /** False before the start and while the board is offline. What arrives then is dropped. */
    bool m_isListening = false;
    bool m_isStopped = false;
    int m_copyTicks = 0;
    int m_answered = 0;
    quint64 m_posted = 0;

    std::atomic_int m_recvCount{0};

    /** History records that the player has taken, as told by calls posted behind them to its thread. */
    std::atomic<quint64> m_played{0};
    const std::unique_ptr<QObject> m_playerSide;
};
