/*
 * Accepts the calls of a sender and does nothing with them. Records given to it are neither
 * collected nor passed on, no signal is emitted from here, and the count of requests is 0 at all
 * times.
 */
#include "boardsender.h"

BoardSender::BoardSender(QObject *parent)
    : QObject(parent)
{}

BoardSender::~BoardSender() = default;

void BoardSender::init(const QString &) {}
int BoardSender::getSendCount() const
{
    return 0;
}
void BoardSender::setIsSendBack(bool) {}
void BoardSender::setZelScene(ZelGraphicsScene *) {}
void BoardSender::setChannelState(std::shared_ptr<const BoardChannelState>) {}
void BoardSender::sendBoardData(const QString &, const QList<QByteArray> &, quint16, quint8, bool) {}
void BoardSender::onStart() {}
void BoardSender::onCache(QByteArray) {}
void BoardSender::onSend(bool) {}
void BoardSender::onClearRemoteData(QString) {}
void BoardSender::stop() {}
void BoardSender::timerEvent(QTimerEvent *) {}
