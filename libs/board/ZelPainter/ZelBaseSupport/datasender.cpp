#include "ZelBaseSupport/datasender.h"

#include "LinkEngine/moledatamanagerli.h"
#include "sync/boardsender.h"
#include "sync/localfootpath.h"
#include "sync/presentclass.h"
#include "zelpainterlog.h"

#include <QTimerEvent>

#include <utility>

DataSender::DataSender()
    : m_timerId(startTimer(BoardSender::intervalMsec(), Qt::CoarseTimer))
{
    connect(this, &DataSender::sendData, &PresentClass::get);
    connect(this, &DataSender::sendClear, &PresentClass::get);
    // Emitted on the GUI thread, they are queued to this object's thread and keep their order.
    connect(this, &DataSender::sendData, this, &DataSender::onSendData);
    connect(this, &DataSender::sendClear, this, &DataSender::onSendClear);
}

void DataSender::onSendData(QString name, QByteArray ba)
{
    MoleSendBuffer &batch = m_pending[name];
    if (batch.byteCount() > MoleSendBuffer::fullBytes || batch.isOfOtherGroup(ba))
        sendBatch(name, std::exchange(batch, {}));
    batch.append(ba);
}

void DataSender::onSendClear(QString name, qulonglong uid, uchar groupId)
{
    qCInfo(logChannel) << "send clear" << name;
    sendBatch(name, m_pending.take(name));
    sendFootpath(name, {}, uid, groupId);
}

void DataSender::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_timerId)
        sendAll();
}

void DataSender::sendAll()
{
    const QMap<QString, MoleSendBuffer> pending = std::exchange(m_pending, {});
    for (auto batch = pending.cbegin(); batch != pending.cend(); ++batch)
        sendBatch(batch.key(), *batch);
}

void DataSender::sendBatch(const QString &path, const MoleSendBuffer &batch)
{
    if (!batch.records().isEmpty())
        sendFootpath(path, batch.records(), batch.uid(), batch.groupId());
}

/** Without records it clears the path. */
void DataSender::sendFootpath(const QString &path, const QList<QByteArray> &records, quint64 uid, quint8 groupId)
{
    const quint8 kind = records.isEmpty() ? FootpathDeleteAll : FootpathRecords;
    if (BoardSender::sendBoardData(path, records, FootpathBoardRecord, kind, true, groupId))
        return;
    // Undo waits for every record to come back, also where there is nobody to send it to.
    MoleDataManagerLi *boards = MoleDataManagerLi::instance();
    const auto bringBack = [boards, unit = localFootpath(path, records, uid, groupId)]() mutable {
        boards->onFootpathMole(&unit);
    };
    QMetaObject::invokeMethod(boards, bringBack);
}
