#pragma once

#include "sync/molesendbuffer.h"

#include <QMap>
#include <QObject>

/**
 * Collects the records of all X boards by path, and sends them to the class. ZelDataSenderMngr owns it and moves it to
 * a thread of its own.
 */
class ZELPAINTER_EXPORT DataSender : public QObject
{
    Q_OBJECT

public:
    DataSender();

    /** Sends what waits. Call it on this object's thread. */
    void sendAll();

signals:
    void sendData(QString name, QByteArray ba);
    /** Who clears, and in which group. */
    void sendClear(QString name, qulonglong uid, uchar groupId);

protected:
    void timerEvent(QTimerEvent *event) override;

private slots:
    void onSendData(QString name, QByteArray ba);
    void onSendClear(QString name, qulonglong uid, uchar groupId);

private:
    static void sendFootpath(const QString &path, const QList<QByteArray> &records, quint64 uid, quint8 groupId);
    static void sendBatch(const QString &path, const MoleSendBuffer &batch);

    QMap<QString, MoleSendBuffer> m_pending;
    const int m_timerId;
};
