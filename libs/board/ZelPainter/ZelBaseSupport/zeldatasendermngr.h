#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QObject>
#include <QPointer>
#include <QString>

class DataSender;
class QThread;

/**
 * Sends the records of all X boards to the class, one request for each path every 200 ms, however many boards there
 * are. What the class does not take, because there is none, comes back to the boards by MoleDataManagerLi.
 * One for the process, with one thread, which ends with the application. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelDataSenderMngr : public QObject
{
    Q_OBJECT

public:
    static ZelDataSenderMngr *instance();

    void sendData(const QString &path, const QByteArray &record);
    /** Clears the path for the whole class, after what was sent before. Without a uid the local user does it. */
    void sendClear(const QString &path, quint64 uid = 0);
    /** Returns when all that was sent so far has left. */
    void sendNow();

private:
    ZelDataSenderMngr();
    void end();

    /** Both null once the application ends. */
    QPointer<DataSender> m_sender;
    QPointer<QThread> m_thread;
};
