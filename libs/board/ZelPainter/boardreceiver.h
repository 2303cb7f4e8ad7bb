#pragma once

#include "zelpainterglobal.h"

#include "ZELServerProxy/footpath.h"

#include <QObject>

#include <memory>

class BoardChannelState;

/**
 * Receives the records of one board. Records stored earlier are played at once; records sent just now are spread over
 * about 200 ms, so that a burst is drawn smoothly.
 * The scene owns it and moves it to a thread of its own. Units arrive on the channel's thread.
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
    void setHistoryThrottle(bool withoutPauses);
    /** Record lists accepted since the last clearQuene. */
    int getRecvCount() const;
    /** Forgets the records that wait to be played. Only the receiver's own thread may stop the timer. */
    void clearQuene(bool stopTimer);

signals:
    void clear();
    void play(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void signalClearBoardData(QString path);
    void signalRecvBoardData(qulonglong uid, QString path, QByteArrayList list, bool isRealTimeData);
    void loadingContent(QByteArray ba);
    void enterClassroomComplete();
    void copyFinished();

public slots:
    void onStart();
    void onStatusChanged(bool online);
    void onRecvClearBoardData(QString path);
    void onRecvBoardData(qulonglong sourceUid, QString path, QByteArrayList list, bool isRealTimeData);
    void onTimerCopyFinish();
    void onRemoveMoleByIndex(qulonglong minIndex, qulonglong maxIndex);
    void onMoleFootpath(MessageProcessor::FootpathUnit_s *unit);
    /** Ends both timers. Call it on this object's thread before the thread quits. */
    void stop();

protected:
    void timerEvent(QTimerEvent *event) override;
};
