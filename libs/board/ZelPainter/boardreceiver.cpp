/*
 * Accepts the calls of a receiver and does nothing with them. The slots, the setters and the timer
 * event have empty bodies, so no record is kept or played and no signal is emitted from here. The
 * count of received lists is 0 at all times.
 */
#include "boardreceiver.h"

BoardReceiver::BoardReceiver(QObject *parent)
    : QObject(parent)
{}

BoardReceiver::~BoardReceiver() = default;

void BoardReceiver::init(const QString &) {}
void BoardReceiver::setChannelState(std::shared_ptr<BoardChannelState>) {}
void BoardReceiver::setHistoryThrottle(bool) {}
int BoardReceiver::getRecvCount() const
{
    return 0;
}
void BoardReceiver::clearQuene(bool) {}
void BoardReceiver::onStart() {}
void BoardReceiver::onStatusChanged(bool) {}
void BoardReceiver::onRecvClearBoardData(QString) {}
void BoardReceiver::onRecvBoardData(qulonglong, QString, QByteArrayList, bool) {}
void BoardReceiver::onTimerCopyFinish() {}
void BoardReceiver::onRemoveMoleByIndex(qulonglong, qulonglong) {}
void BoardReceiver::onMoleFootpath(MessageProcessor::FootpathUnit_s *) {}
void BoardReceiver::stop() {}
void BoardReceiver::timerEvent(QTimerEvent *) {}
