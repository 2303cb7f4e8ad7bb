/*
 * Records take two ways through this code. Online, cacheData gathers them in m_pending, a timer or
 * a full batch sends them, and takeRecords files what arrives in the ZelDataReceiverMngr store or,
 * for other groups, in m_otherGroups before it tells the online boards. Offline, onReceiveData and
 * onReceiveClear keep a separate list in m_madeAlone and tell the offline boards only. Sends that
 * fail come back through the event queue into the same slots as arriving data. The receiver lives
 * in a thread of its own; the maps belong to this object's thread.
 */
#include "ZelBaseSupport/zelmolemngr.h"

#include "ZELServerProxy/footpath.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "commands/newcommands/commandheader.h"
#include "sync/boardsender.h"
#include "sync/presentclass.h"

#include <QCoreApplication>
#include <QTimerEvent>

#include <atomic>
#include <utility>

// Atomic because other threads read it while the constructor and destructor write it.
static std::atomic_bool isKeeping{false};

bool ZelMoleMngr::isKeepingRecords()
{
    return isKeeping;
}

ZelMoleMngr *ZelMoleMngr::instance()
{
    // The application owns the manager and deletes it; the QPointer then turns null by itself.
    static QPointer<ZelMoleMngr> manager;
    if (!manager)
        manager = new ZelMoleMngr(QCoreApplication::instance());
    return manager;
}

ZelMoleMngr::ZelMoleMngr(QObject *parent)
    : QObject(parent)
    , m_groupId(PresentClass::group())
    , m_timerId(startTimer(BoardSender::intervalMsec(), Qt::CoarseTimer))
{
    connect(&m_receiver, &ZelDataReceive::receiveClear, this, &ZelMoleMngr::takeClear);
    connect(&m_receiver, &ZelDataReceive::receiveData, this, &ZelMoleMngr::takeRecords);
    connect(&m_receiver, &ZelDataReceive::historyStarted, this, &ZelMoleMngr::startHistory);
    connect(&m_receiver, &ZelDataReceive::copyFinished, this, &ZelMoleMngr::onFinshCopyData);
    m_receiver.moveToThread(&m_receiveThread);
    // The receiver belongs to the thread that emits this, so stop runs there, as its last work,
    // before wait returns in the destructor.
    connect(&m_receiveThread, &QThread::finished, &m_receiver, &ZelDataReceive::stop);
    m_receiveThread.start();
    isKeeping = true;
}

ZelMoleMngr::~ZelMoleMngr()
{
    isKeeping = false;
    m_receiveThread.quit();
    m_receiveThread.wait();
}

// Boards and paths

void ZelMoleMngr::regMoleCallback(const QString &path, View *board)
{
    // Must come before the store is read below, which holds the content of one group at a time.
    followGroup();
    // A board that registers again for the same path skips this block and just gets the content
    // once more.
    if (!m_painters.value(path).contains(board)) {
        // keys() is a copy, which the loop needs because unRegMoleCallback may erase entries of
        // m_painters.
        for (const QString &earlier : m_painters.keys())
            unRegMoleCallback(earlier, board);
        connectPath(path);
        m_painters[path].append(board);
    }
    const QByteArrayList fromClass = ZelDataReceiverMngr::instance()->getData(path);
    // An offline board continues from its own list if the path has one, even an empty one;
    // otherwise it starts from what the class has.
    const QByteArrayList kept = board->isOnline() ? fromClass : m_madeAlone.value(path, fromClass);
    board->setRemoteData(kept, false);
    board->onFinshCopyCommandData();
}

void ZelMoleMngr::unRegMoleCallback(const QString &path, View *board)
{
    const auto boards = m_painters.find(path);
    // Also the usual exit when regMoleCallback tries every path, most of which don't have the
    // board.
    if (boards == m_painters.end() || boards->removeAll(board) == 0)
        return;
    // Boards that were destroyed leave null pointers, which would keep the list from ever counting
    // as empty.
    boards->removeAll(nullptr);
    // What it has drawn last must leave, also when the program ends.
    sendPending(path, m_pending.take(path));
    if (!boards->isEmpty())
        return;
    m_painters.erase(boards);
    if (m_keptPaths.contains(path))
        return;
    m_paths.remove(path);
    ZELServerProxy::UnRegCmdCB_Mole(path.toStdString());
}

void ZelMoleMngr::regPath(const QString &path)
{
    // Marked before connecting, so that unRegMoleCallback leaves the registration alone when the
    // last board goes.
    m_keptPaths.insert(path);
    connectPath(path);
}

void ZelMoleMngr::connectPath(const QString &path)
{
    if (m_paths.contains(path))
        return;
    m_paths.insert(path);
    ZelDataReceiverMngr::instance()->setRegistered(path);
    // With a class the history arrives again, so old records have to go first or they would be
    // there twice. Queued calls are delivered before the clearing; later they would add their
    // records after it. Without a class nothing is told anew, and the store keeps what it has.
    if (PresentClass::exists()) {
        // What an earlier registration has brought may still wait here.
        QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
        // It tells all of it anew.
        ZelDataReceiverMngr::instance()->clearData(path);
        m_otherGroups.remove(path);
    }
    ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
}

/** The user is in another group: its content takes the place of that of the last one. */
void ZelMoleMngr::followGroup()
{
    const quint8 groupId = PresentClass::group();
    if (groupId == m_groupId)
        return;
    ZelDataReceiverMngr *store = ZelDataReceiverMngr::instance();
    // Swaps the store's content path by path. Going from group 1 to 2, the store's records are put
    // away under 1 and those collected under 2 move in; take leaves nothing behind under 2, so no
    // record is held twice.
    for (const QString &path : qAsConst(m_paths)) {
        m_otherGroups[path].insert(m_groupId, store->getData(path));
        store->clearData(path);
        store->appendData(path, m_otherGroups[path].take(groupId));
    }
    m_groupId = groupId;
}

// Answers a copy, so callers may loop over it while a board's handler registers or removes boards.
// A board can also be destroyed during that loop, which is why callers test each pointer again.
QList<QPointer<ZelMoleMngr::View>> ZelMoleMngr::boardsOf(const QString &path, bool isOnline) const
{
    QList<QPointer<View>> boards;
    for (const QPointer<View> &board : m_painters.value(path)) {
        if (board && board->isOnline() == isOnline)
            boards.append(board);
    }
    return boards;
}

// To the class

void ZelMoleMngr::cacheData(const QString &path, const QByteArray &record)
{
    MoleSendBuffer &batch = m_pending[path];
    // A batch belongs to one group and stays within fullBytes. The full one is swapped for an
    // empty one and sent first, which keeps the order of records. A single record above the limit
    // still goes, in a batch of its own.
    if (batch.byteCount() + record.size() > MoleSendBuffer::fullBytes || batch.isOfOtherGroup(record))
        sendPending(path, std::exchange(batch, {}));
    batch.append(record);
}

void ZelMoleMngr::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != m_timerId)
        return;
    // Takes all batches out at once, so that a record cached during the sending starts a new
    // batch.
    const QMap<QString, MoleSendBuffer> pending = std::exchange(m_pending, {});
    for (auto batch = pending.cbegin(); batch != pending.cend(); ++batch)
        sendPending(batch.key(), *batch);
}

void ZelMoleMngr::sendPending(const QString &path, const MoleSendBuffer &batch)
{
    if (!batch.records().isEmpty() &&
        !BoardSender::sendBoardData(path, batch.records(), FootpathBoardRecord, FootpathRecords, true, batch.groupId()))
        bringBack(path, batch);
}

/** Undo waits for every record, also for those that go to nobody. */
void ZelMoleMngr::bringBack(const QString &path, const MoleSendBuffer &batch)
{
    // Queued, so the board's call that led here returns before its records come back. The batch is
    // copied into the lambda because the caller's may be gone by then.
    QMetaObject::invokeMethod(
        this, [=] { takeRecords(batch.uid(), path, batch.records(), true, batch.groupId()); }, Qt::QueuedConnection);
}

void ZelMoleMngr::sendClear(const QString &path, quint64 uid)
{
    const quint8 groupId = PresentClass::group();
    // Queued ahead of the clear below, so without a class the records are added first and then
    // wiped with the rest.
    bringBack(path, m_pending.take(path));
    if (!BoardSender::sendBoardData(path, {}, FootpathBoardRecord, FootpathDeleteAll, true, groupId))
        QMetaObject::invokeMethod(
            this, [=] { takeClear(uid, path, groupId); }, Qt::QueuedConnection);
}

// From the class

void ZelMoleMngr::startHistory(QString path)
{
    ZelDataReceiverMngr::instance()->clearData(path);
    m_otherGroups.remove(path);
}

void ZelMoleMngr::takeRecords(qulonglong uid, QString path, QByteArrayList records, bool isRealTimeData, uchar groupId)
{
    QByteArrayList own;
    for (const QByteArray &record : qAsConst(records)) {
        // A record that names a group overrides the group it arrived with; a negative answer means
        // it names none.
        const int named = Board::CommandHeader::groupOf(record);
        const quint8 group = named < 0 ? groupId : quint8(named);
        if (group == m_groupId)
            own.append(record);
        else
            m_otherGroups[path][group].append(record);
    }
    if (own.isEmpty())
        return;
    ZelDataReceiverMngr::instance()->appendData(path, own);
    for (const QPointer<View> &board : boardsOf(path, true)) {
        // History goes to a board in one piece, live records one by one with their sender. The
        // pointer is tested before each record, since handling one may destroy the board.
        if (!isRealTimeData && board)
            board->setRemoteData(own, false);
        for (int i = 0; isRealTimeData && board && i < own.size(); ++i)
            board->receiveData(path, own.at(i), true, uid);
    }
}

void ZelMoleMngr::takeClear(qulonglong uid, QString path, uchar groupId)
{
    // A clear from another group touches only what is put away for it; the boards here don't show
    // that.
    if (groupId != m_groupId) {
        m_otherGroups[path].remove(groupId);
        return;
    }
    ZelDataReceiverMngr::instance()->clearData(path);
    for (const QPointer<View> &board : boardsOf(path, true)) {
        if (board)
            board->receiveData(path, QByteArray(), true, uid);
    }
}

void ZelMoleMngr::onFinshCopyData()
{
    for (const QString &path : m_painters.keys()) {
        for (const QPointer<View> &board : boardsOf(path, true)) {
            if (board)
                board->onFinshCopyCommandData();
        }
    }
}

// Offline

void ZelMoleMngr::leaveClass(const QString &path, const QByteArrayList &underWay)
{
    // Replaces an earlier offline list. With 5 records in the store and 1 under way, the board
    // goes on from 6.
    m_madeAlone.insert(path, ZelDataReceiverMngr::instance()->getData(path) + underWay);
}

bool ZelMoleMngr::joinClass(const QString &path, const QByteArrayList &underWay)
{
    const bool isClassThere = PresentClass::exists();
    // Without a class the offline list becomes the path's content. If those 6 grew to 9 and 1 more
    // is under way, the store ends with 10. With a class the list is dropped.
    if (!isClassThere && m_madeAlone.contains(path)) {
        m_madeAlone[path] += underWay;
        ZelDataReceiverMngr::instance()->clearData(path);
        ZelDataReceiverMngr::instance()->appendData(path, m_madeAlone.value(path));
    }
    forgetMadeAlone(path);
    return isClassThere;
}

void ZelMoleMngr::forgetMadeAlone(const QString &path)
{
    m_madeAlone.remove(path);
}

void ZelMoleMngr::onReceiveData(qulonglong uid, QString path, QByteArray ba, bool isRealTimeData)
{
    // Without a preceding leaveClass the list starts from the store, so the first offline record
    // doesn't hide earlier content.
    if (!m_madeAlone.contains(path))
        m_madeAlone.insert(path, ZelDataReceiverMngr::instance()->getData(path));
    m_madeAlone[path].append(ba);
    for (const QPointer<View> &board : boardsOf(path, false)) {
        if (board)
            board->receiveData(path, ba, isRealTimeData, uid);
    }
}

void ZelMoleMngr::onReceiveClear(qulonglong uid, QString path)
{
    // An empty list, not a removed one: a missing entry would make the next record or registration
    // fall back to the class content.
    m_madeAlone.insert(path, {});
    for (const QPointer<View> &board : boardsOf(path, false)) {
        if (board)
            board->receiveData(path, QByteArray(), true, uid);
    }
}
