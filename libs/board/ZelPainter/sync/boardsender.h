#pragma once

#include "sync/molesendbuffer.h"

#include <QObject>

#include <atomic>
#include <memory>

class BoardChannelState;
class ZelGraphicsScene;

/**
 * Sends the records of one board. It collects them and hands them to the classroom channel in one request every 200 ms,
 * or at once when many bytes are waiting. On a board that cannot send, each record goes back to the scene, as if the
 * channel had returned it.
 * The board's BoardLink owns it and moves it to a thread of its own.
 */
class ZELPAINTER_EXPORT BoardSender : public QObject
{
    Q_OBJECT

public:
    explicit BoardSender(QObject *parent = nullptr);
    ~BoardSender() override;

    /** Names the path to send to. What was collected before leaves under the old one. */
    void init(const QString &name);
    /** Requests handed to the channel so far. */
    int getSendCount() const;
    void setIsSendBack(bool sendBack);
    void setZelScene(ZelGraphicsScene *scene);
    /** The scene shares it before the thread starts. Without one the board counts as online. */
    void setChannelState(std::shared_ptr<const BoardChannelState> state);

    /**
     * Sends one batch of records that were made in one group, or with kind 1 clears the path. False when there is no
     * classroom to send to, or only a local one. Any thread may call it, and sends to the class that the GUI thread saw
     * last.
     */
    static bool sendBoardData(const QString &path, const QList<QByteArray> &list, quint16 itemType, quint8 kind,
                              bool sendBack, quint8 groupId);
    /** Time between two batches. */
    static int intervalMsec();

signals:
    void cache(QByteArray ba);
    void send(bool isDeleteAll);
    void clearRemoteMoleData(QString path);
    void cachePptMoleData(qulonglong uid, QString path, QByteArrayList list, bool isRealTimeData);
    void sendData(qulonglong uid, QString path, QByteArrayList list, bool isRealTimeData);
    void clearRemoteData();

public slots:
    void onStart();
    void onCache(QByteArray ba);
    /** Only a clear needs the group in which it was made. */
    void onSend(bool isDeleteAll, quint8 groupId = 0);
    void onClearRemoteData(QString path, quint8 groupId);
    /** Sends what is waiting and ends the timer. Call it on this object's thread before the thread quits. */
    void stop();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    void setPath(const QString &path);
    void createTimer();
    void stopTimer();
    void sendCacheData();
    void sendDeleteAll(const QString &path, bool sendBack, quint8 groupId);
    /** As if the channel had returned the record, but never inside the call that made it. */
    void returnToScene(const QByteArray &record);

    std::atomic<ZelGraphicsScene *> m_scene{nullptr};
    std::atomic_bool m_isSendBack{false};
    std::atomic_int m_sendCount{0};
    std::shared_ptr<const BoardChannelState> m_state;
    const quint64 m_localUid;

    // Only this object's thread touches these.
    QString m_path;
    MoleSendBuffer m_cache;
    int m_timerId = 0;
};
