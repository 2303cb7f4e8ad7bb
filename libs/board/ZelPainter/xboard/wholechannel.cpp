/*
 * Passes the calls for boards and paths on to ZelMoleMngr, and the reading and dropping of kept
 * records to ZelDataReceiverMngr. It holds no state of its own, so what a call finds depends on
 * what these two hold for the path. A board is registered under its present path and has to be
 * closed under the same one.
 */
#include "xboard/wholechannel.h"

#include "LinkEngine/model.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "zelxpainter.h"

/** The board always gets what is kept. */
void WholeChannel::open(ZelXPainter &board, bool)
{
    ZelMoleMngr::instance()->regMoleCallback(board.getMoleName(), &board);
}

void WholeChannel::close(ZelXPainter &board)
{
    ZelMoleMngr::instance()->unRegMoleCallback(board.getMoleName(), &board);
}

void WholeChannel::leaveClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    ZelMoleMngr::instance()->leaveClass(board.getMoleName(), underWay);
}

bool WholeChannel::joinClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    return ZelMoleMngr::instance()->joinClass(board.getMoleName(), underWay);
}

void WholeChannel::send(const QString &path, const QByteArray &record)
{
    ZelMoleMngr::instance()->cacheData(path, record);
}

void WholeChannel::sendClear(const QString &path, quint64 user)
{
    ZelMoleMngr::instance()->sendClear(path, user);
}

void WholeChannel::deliverLocally(const View &board, const QString &path, const QByteArrayList &records)
{
    ZelMoleMngr *boards = ZelMoleMngr::instance();
    const quint64 user = board.getUid();
    // An empty list is a clear; otherwise the records are received one by one, in their order, in
    // the name of the board's user.
    if (records.isEmpty())
        boards->onReceiveClear(user, path);
    for (const QByteArray &record : records)
        boards->onReceiveData(user, path, record, true);
}

void WholeChannel::forgetMadeAlone(const QString &path, quint8, quint64, quint64)
{
    // Only the path counts here; group, classroom and user are ignored.
    ZelMoleMngr::instance()->forgetMadeAlone(path);
}

void WholeChannel::keep(const QString &path)
{
    ZelMoleMngr::instance()->regPath(path);
}

QByteArrayList WholeChannel::records(const QString &path)
{
    return ZelDataReceiverMngr::instance()->getData(path);
}

void WholeChannel::dropRecords(const QString &path)
{
    ZelDataReceiverMngr::instance()->clearData(path);
}

void WholeChannel::clearHere(const QString &path)
{
    const quint64 user = Model::getLocalUserId();
    ZelMoleMngr::instance()->sendClear(path, user);
    // The clear is applied here as well as sent, under the same local user.
    ZelMoleMngr::instance()->onReceiveClear(user, path);
}
