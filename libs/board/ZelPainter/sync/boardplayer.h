#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QTimer>
#include <QVector>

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
    /** This board has turned its page, and tells the others. */
    void noteOwnTurn()
    {
        m_isTurnOvertaken = false;
        m_hasTurned = true;
    }

public slots:
    void onClear(qulonglong sourceUid, QByteArrayList dropped);
    void onCopyFinished();
    void onPlay(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void onLoadingContent(QByteArray ba);

private:
    /** Arrived while this board waits for its own clear. */
    struct HeldRecord
    {
        QString path;
        quint64 sourceUid;
        QByteArray record;
    };

    void playHeld();
    void playPageTurn(quint64 sourceUid, const QByteArray &record, bool isRealTimeData);
    void turnPage(double page, quint64 sourceUid, bool isRealTimeData);

    ZelGraphicsView *const m_view;
    int m_ownClears = 0;
    QVector<HeldRecord> m_held;
    QTimer m_clearTimeout;
    /** Somebody else, a clear or a replay has turned the page since this board last did. */
    bool m_isTurnOvertaken = false;
    /** Stored records arrive. All turns since the last clear are among them. */
    bool m_isReplaying = false;
    /** One of them has turned the page, or somebody who is turning pages right now. */
    bool m_hasTurned = false;
};
