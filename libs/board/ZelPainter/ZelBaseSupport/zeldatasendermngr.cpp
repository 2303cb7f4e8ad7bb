/*
 * Hands records and clears to a DataSender on a thread of its own by emitting that object's
 * signals. sendNow() blocks until sendAll() has run there. When the application ends, a post
 * routine sends the rest and ends the thread.
 */
#include "ZelBaseSupport/zeldatasendermngr.h"

#include "LinkEngine/model.h"
#include "ZelBaseSupport/datasender.h"
#include "sync/presentclass.h"

#include <QCoreApplication>
#include <QThread>

ZelDataSenderMngr *ZelDataSenderMngr::instance()
{
    static ZelDataSenderMngr manager;
    return &manager;
}

ZelDataSenderMngr::ZelDataSenderMngr()
    : m_sender(new DataSender)
    , m_thread(new QThread)
{
    m_thread->setObjectName("X board sender");
    m_sender->moveToThread(m_thread);
    // The sender is deleted on its own thread as that finishes, which sets m_sender to null.
    connect(m_thread, &QThread::finished, m_sender, &QObject::deleteLater);
    m_thread->start(QThread::InheritPriority);
    qAddPostRoutine([] { instance()->end(); });
}

/** What was drawn last must still leave. */
void ZelDataSenderMngr::end()
{
    // This must come before quit(): a blocking call to a thread without an event loop would never
    // return.
    sendNow();
    m_thread->quit();
    m_thread->wait();
    delete m_thread;
}

void ZelDataSenderMngr::sendNow()
{
    if (m_sender)
        QMetaObject::invokeMethod(m_sender, &DataSender::sendAll, Qt::BlockingQueuedConnection);
}

void ZelDataSenderMngr::sendData(const QString &path, const QByteArray &record)
{
    if (m_sender)
        emit m_sender->sendData(path, record);
}

void ZelDataSenderMngr::sendClear(const QString &path, quint64 uid)
{
    if (m_sender)
        emit m_sender->sendClear(path, uid != 0 ? uid : Model::getLocalUserId(), PresentClass::group());
}
