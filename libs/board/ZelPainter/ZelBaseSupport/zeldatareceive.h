#pragma once

#include "sync/historyparts.h"

#include <QByteArrayList>
#include <QObject>
#include <QTimer>

namespace MessageProcessor {
struct FootpathUnit_s;
} // namespace MessageProcessor

/**
 * Takes what the class delivers for the small boards, and hands each delivery on as one list. ZelMoleMngr owns it and
 * moves it to a thread of its own; deliveries come on the channel's.
 */
class ZelDataReceive : public QObject
{
    Q_OBJECT

public:
    ZelDataReceive();
    /** Ends the timer, which only the thread of this object may do. */
    void stop();

signals:
    void receiveClear(qulonglong uid, QString path, uchar groupId);
    void receiveData(qulonglong uid, QString path, QByteArrayList records, bool isRealTimeData, uchar groupId);
    /** All that the path has follows. */
    void historyStarted(QString path);
    /** No history has ended for a moment. */
    void copyFinished();

private slots:
    void onMoleFootpath(MessageProcessor::FootpathUnit_s *unit);
    void onTimerCopyFinish();

private:
    HistoryParts m_histories;
    QTimer m_copyFinishTimer{this};
    int m_ticks = 0;
};
