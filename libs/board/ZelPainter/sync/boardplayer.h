#pragma once

#include "sync/classbackground.h"
#include "zelpainterglobal.h"

#include <QByteArrayList>
#include <QObject>
#include <QTimer>
#include <QVector>

#include <deque>
#include <functional>

class QDeadlineTimer;
class ZelGraphicsView;

/**
 * Plays received records on a board: each goes to the scene's history, and page records turn the view's page.
 * After this board has cleared all boards, it plays nothing until that clear has come back: what arrives until then was
 * sent before it, and is gone on the other boards.
 * Lives on the GUI thread as a child of the view, and needs nothing but the view.
 */
class ZELPAINTER_EXPORT BoardPlayer : public QObject
{
    Q_OBJECT

public:
    /** The parent is the board's view. */
    explicit BoardPlayer(QObject *parent);

    /** This board is cleared, and tells the others. */
    void awaitOwnClear();
    /** The clear will not come back any more, as after going offline. */
    void forgetOwnClear();
    /** The board shows another one now. What it has sent counts like anybody's when it comes back. */
    void forgetOwnRecords();
    /** The stored records follow, if there are any. */
    void awaitHistory();
    /** None has come. Nobody knows what the class has, so all that the board shows stays. */
    void endWithoutHistory();
    /** This board has turned its page, and tells the others. */
    void noteOwnTurn();
    ClassBackground &background() { return m_background; }

    /** Calls the function when all that waits has been played. */
    void afterHistory(std::function<void()> then);
    bool isPlayingHistory() const { return !m_waiting.empty(); }
    /** Plays what waits until the time is up. True when something is left. */
    bool playWaiting(const QDeadlineTimer &end);
    /** The board leaves its class or returns. What others sent last and takes long counts as not here yet. */
    void endWaiting();
    /** Forgets what waits, or what does on the path, and gives it. */
    QByteArrayList dropWaiting(const QString &path = QString());

public slots:
    /**
     * Takes a stored record. They are played a few at a time, so that long histories hold up nothing, and what arrives
     * meanwhile waits behind them: between two of them it would count as the end of a replay.
     */
    void onHistory(QString path, qulonglong sourceUid, QByteArray ba);
    /** Without a path it means the board whatever its name. */
    void onClear(qulonglong sourceUid, QByteArrayList dropped, QString path = QString());
    void onCopyFinished();
    void onPlay(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    /** The same, at once while the window has the time: a few bytes can undo thousands of items. */
    void playSoon(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void onLoadingContent(QByteArray ba);

private:
    /** Waits for the records before it. Without a record it is only a place among them. */
    struct WaitingRecord
    {
        QString path;
        quint64 sourceUid;
        QByteArray record;
        bool isRealTimeData;
        std::function<void()> then;
    };

    void play(const QString &path, quint64 sourceUid, const QByteArray &record, bool isRealTimeData);
    bool isFromHere(quint64 sourceUid) const;
    void finishReplay();
    void playHeld();
    void playPageTurn(quint64 sourceUid, const QByteArray &record, bool isRealTimeData);
    void turnPage(double page, quint64 sourceUid, bool isRealTimeData);

    ZelGraphicsView *const m_view;
    /** When this board last cleared all or turned its page. The class may know the board by this name. */
    quint64 m_signedIn = 0;
    int m_ownClears = 0;
    /** A background came in the meantime, which the class has lost with the clear. */
    bool m_hasClearedBackground = false;
    /** Arrived while this board waits for its own clear. */
    QVector<WaitingRecord> m_held;
    std::deque<WaitingRecord> m_waiting;
    QTimer m_clearTimeout;
    /** Somebody else, a clear or a replay has turned the page since this board last did. */
    bool m_isTurnOvertaken = false;
    /** Stored records arrive. All turns since the last clear are among them. */
    bool m_isReplaying = false;
    /** One of them has turned the page, or somebody who is turning pages right now. */
    bool m_hasTurned = false;
    ClassBackground m_background;
};
