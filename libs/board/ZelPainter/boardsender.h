#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>

#include <memory>

class BoardChannelState;
class ZelGraphicsScene;

/**
 * Sends the records of one board. It collects them and hands them to the classroom channel in one request every 200 ms,
 * or at once when many bytes are waiting. On a board that cannot send, each record goes back to the scene, as if the
 * channel had returned it.
 * The scene owns it and moves it to a thread of its own.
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

    /** Sends one batch of records, or with kind 1 clears the path. Any thread may call it. */
    static void sendBoardData(const QString &path, const QList<QByteArray> &list, quint16 itemType, quint8 kind,
                              bool sendBack);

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
    void onSend(bool isDeleteAll);
    void onClearRemoteData(QString path);
    /** Sends what is waiting and ends the timer. Call it on this object's thread before the thread quits. */
    void stop();

protected:
    void timerEvent(QTimerEvent *event) override;
};
