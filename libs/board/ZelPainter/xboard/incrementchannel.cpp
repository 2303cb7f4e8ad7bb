/*
 * Links open boards to the library that keeps the records of their paths. For an online board the
 * library's callbacks put units into an inbox, and deliver hands them to the board on this
 * object's thread. An offline board has an empty entry in m_boards and hears only of local
 * records, through tellOffline; these are kept in m_madeOffline while a class exists, and in the
 * library otherwise. Changing a board's entry makes its former inbox stale, so whatever is still
 * queued there is dropped. A board has to be opened before it can leave or join a class.
 */
#include "xboard/incrementchannel.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "sync/localfootpath.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"

#include <tuple>
#include <utility>

/** Boards whose offline drawings start from nothing each time. */
static const int businessWithFreshStart = 1;

bool IncrementChannel::Identity::operator<(const Identity &other) const
{
    // All three parts count, so the same user has separate records in each group and classroom:
    // (1, 5, 9) comes before (2, 0, 0).
    return std::tie(group, classroom, user) < std::tie(other.group, other.classroom, other.user);
}

IncrementChannel::Identity IncrementChannel::identityOf(const View &board)
{
    const QPointer<Model> model = Model::getInstance();
    // Group and user are those of the board, the classroom is the model's. The board must have its
    // new group and user before this is called for them.
    return {board.getGroupId(), model ? model->getClassroomId() : 0, board.getUid()};
}

// Boards

void IncrementChannel::open(ZelXPainter &board, bool replay)
{
    const QString path = board.getMoleName();
    // What was told before belongs to another group, or is in the history, too.
    const Registration earlier = std::exchange(m_boards[&board], {});
    if (board.isOnline()) {
        // The history has all that this program has sent.
        if (replay)
            ZelDataSenderMngr::instance()->sendNow();
        Registration registration = makeRegistration(&board);
        // Without replay no history is awaited, so it counts as complete from the start.
        registration.isHistoryHere = !replay;
        // The entry has to stand before the library is told: a callback on this thread runs
        // deliver at once, and that passes over an inbox that m_boards does not know.
        m_boards[&board] = registration;
        MoleDataManagerLi::instance()->registerMoleFootpathCallback(path, registration.records, replay);
        MoleDataManagerLi::instance()->registerLocalDataFinishCallback(path, registration.historyEnd);
    } else if (replay) {
        // No callback serves an offline board, so its records and their end are given to it
        // directly.
        const QByteArrayList kept =
            PresentClass::exists() ? m_madeOffline.value(path).value(identityOf(board)) : records(path);
        board.setRemoteData(kept, false);
        board.onFinshCopyCommandData();
    }
    // The former callbacks go last, so an online board that opens its path again has a listener
    // there throughout.
    unregister(path, earlier);
}

IncrementChannel::Registration IncrementChannel::makeRegistration(ZelXPainter *board)
{
    Registration registration;
    registration.inbox = std::make_shared<Inbox>();
    // The board is only a key here. It is not used until deliver has found it in m_boards with
    // this very inbox, so a new board at the same address gets nothing meant for the old one.
    const auto put = [this, board, inbox = registration.inbox](std::shared_ptr<Unit> unit) {
        {
            const QMutexLocker locker(&inbox->lock);
            inbox->units.push_back(std::move(unit));
        }
        // The lock must be free by now. On this object's own thread the call runs deliver at once,
        // which takes the same non-recursive mutex.
        QMetaObject::invokeMethod(this, [=] { deliver(board, inbox); });
    };
    registration.records = std::make_shared<FootPathCallbackInfo>();
    // The unit is copied because it may be delivered after the callback has returned.
    registration.records->callback = [put](Unit *unit) { put(std::make_shared<Unit>(*unit)); };
    registration.historyEnd = std::make_shared<LocalDataFinishCallback>();
    // The end takes its place in the same queue, behind the records that came before it.
    registration.historyEnd->callback = [put](const QString &) { put(nullptr); };
    return registration;
}

void IncrementChannel::unregister(const QString &path, const Registration &registration)
{
    MoleDataManagerLi::instance()->unRegisterMoleFootpathCallback(path, registration.records);
    MoleDataManagerLi::instance()->unRegisterLocalDataFinishCallback(path, registration.historyEnd);
}

/** A board that has gone since, or has left its class or its path, hears nothing of what was told before. */
void IncrementChannel::deliver(ZelXPainter *board, const std::shared_ptr<Inbox> &inbox)
{
    for (;;) {
        // Looked up anew in each round, since the board may be closed or opened again while it
        // handles a unit. The first call may empty the inbox; later ones then find nothing and
        // return.
        const auto registration = m_boards.find(board);
        if (registration == m_boards.end() || registration->inbox != inbox)
            return;
        std::shared_ptr<Unit> unit;
        {
            const QMutexLocker locker(&inbox->lock);
            if (inbox->units.empty())
                return;
            unit = std::move(inbox->units.front());
            inbox->units.pop_front();
        }
        if (unit) {
            board->onMoleFootpath(unit.get());
        } else {
            // Set before the board is told, because the iterator may no longer be valid after that
            // call.
            registration->isHistoryHere = true;
            board->onLocalDataFinish(board->getMoleName());
        }
    }
}

void IncrementChannel::close(ZelXPainter &board)
{
    // With the entry gone, deliveries that are still queued find no board and end.
    unregister(board.getMoleName(), m_boards.take(&board));
}

void IncrementChannel::finishReplay(ZelXPainter &board)
{
    const std::shared_ptr<Inbox> inbox = m_boards.value(&board).inbox;
    // A board that is offline or not open has no inbox, and no history to wait for.
    if (!inbox)
        return;
    deliver(&board, inbox);
    // The delivery may have closed the board or brought the end of its history, so the entry is
    // read again.
    const auto registration = m_boards.constFind(&board);
    if (registration == m_boards.constEnd() || registration->isHistoryHere)
        return;
    const QByteArrayList all = records(board.getMoleName());
    if (all.isEmpty())
        return;
    // The library may be in the middle of it, and the board may have been cleared since.
    board.getScene()->awaitHistory();
    board.setRemoteData(all, false);
    board.onFinshCopyCommandData();
}

void IncrementChannel::leaveClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    const auto registration = m_boards.constFind(&board);
    if (registration == m_boards.constEnd())
        return;
    // Without a class the library keeps what is made, and the sender brings it what was under way.
    if (PresentClass::exists()) {
        QByteArrayList &alone = m_madeOffline[board.getMoleName()][identityOf(board)];
        if (registration->isHistoryHere)
            alone = records(board.getMoleName());
        alone += underWay;
    }
    // The empty entry keeps the board open but offline: tellOffline reaches it, and joinClass
    // still knows it.
    unregister(board.getMoleName(), std::exchange(m_boards[&board], {}));
}

bool IncrementChannel::joinClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    if (!m_boards.contains(&board))
        return false;
    if (PresentClass::exists())
        return true;
    // An empty list would count as a clear. The records go in before the board registers, so its
    // own callback does not bring them back to it.
    if (!underWay.isEmpty())
        keepInLibrary(board, board.getMoleName(), underWay);
    open(board, false);
    return false;
}

void IncrementChannel::followUser(ZelXPainter &board, quint64 oldUser, quint64 oldClassroom, quint8 oldGroup)
{
    const QString path = board.getMoleName();
    const Identity identity = identityOf(board);
    QMap<Identity, QByteArrayList> &offline = m_madeOffline[path];
    // The old list is copied and stays where it was. If there is none, the new identity begins
    // with an empty list.
    offline[identity] = offline.value({oldGroup, oldClassroom, oldUser});
    MoleDataManagerLi *library = MoleDataManagerLi::instance();
    // The target is emptied first, so the copy does not join what was there. Old and new identity
    // must differ, or this would erase the source; updateClassroomInfo returns early when they are
    // the same.
    library->clearFootPath(path, identity.group, identity.classroom, identity.user, false);
    library->copyFootpath(path, oldGroup, oldClassroom, oldUser, identity.group, identity.classroom, identity.user);
}

// Records

void IncrementChannel::send(const QString &path, const QByteArray &record)
{
    ZelDataSenderMngr::instance()->sendData(path, record);
}

void IncrementChannel::sendClear(const QString &path, quint64 user)
{
    ZelDataSenderMngr::instance()->sendClear(path, user);
}

void IncrementChannel::deliverLocally(const View &board, const QString &path, const QByteArrayList &records)
{
    if (PresentClass::exists()) {
        QByteArrayList &alone = m_madeOffline[path][identityOf(board)];
        if (records.isEmpty())
            alone.clear();
        alone += records;
    } else {
        keepInLibrary(board, path, records);
    }
    // Offline boards at this path are told in both cases, the one that made the records included.
    tellOffline(path, records, board.getUid(), board.getGroupId());
}

/** Boards that are online hear of it. */
void IncrementChannel::keepInLibrary(const View &board, const QString &path, const QByteArrayList &records)
{
    quint32 &sequence = m_sequences[path];
    // A path not seen before starts at 1, and so does one that is cleared. Three first records are
    // numbered from 1 and the next call starts at 4; a clear adds nothing and leaves 1.
    if (sequence == 0 || records.isEmpty())
        sequence = 1;
    Unit unit = localFootpath(path, records, board.getUid(), board.getGroupId(), sequence);
    sequence += quint32(records.size());
    MoleDataManagerLi::instance()->onFootpathMole(&unit);
}

/** Boards may go while others are told. */
void IncrementChannel::tellOffline(const QString &path, const QByteArrayList &records, quint64 user, quint8 group)
{
    Unit unit = localFootpath(path, records, user, group);
    // The keys are a copy, so a board may close while the loop runs; the lookup below skips those
    // that have gone.
    for (ZelXPainter *board : m_boards.keys()) {
        const auto registration = m_boards.constFind(board);
        if (registration != m_boards.constEnd() && !registration->records && board->getMoleName() == path)
            board->onMoleFootpath(&unit);
    }
}

void IncrementChannel::startAlone(const View &board, const QString &path)
{
    const Identity identity = identityOf(board);
    if (board.getBusinessType() == businessWithFreshStart)
        forgetMadeAlone(path, identity.group, identity.classroom, identity.user);
}

void IncrementChannel::forgetMadeAlone(const QString &path, quint8 group, quint64 classroom, quint64 user)
{
    // Both stores are emptied, as records made alone may be in either, depending on whether there
    // was a class.
    m_madeOffline[path].remove({group, classroom, user});
    MoleDataManagerLi::instance()->clearFootPath(path, group, classroom, user, false);
}

void IncrementChannel::forgetMadeAlone()
{
    m_madeOffline.clear();
    MoleDataManagerLi::instance()->clearFootPath(0, 0, 0, false);
}

// Paths

void IncrementChannel::keep(const QString &path)
{
    // Nobody listens, but the records are kept.
    static const auto nobody = std::make_shared<FootPathCallbackInfo>();
    MoleDataManagerLi::instance()->registerMoleFootpathCallback(path, nobody, false);
}

QByteArrayList IncrementChannel::records(const QString &path)
{
    return MoleDataManagerLi::instance()->getFootPathList(path);
}

void IncrementChannel::clearHere(const QString &path)
{
    const quint64 user = Model::getLocalUserId();
    const quint8 group = PresentClass::group();
    // An empty record list stands for a clear. The library passes it to online boards, tellOffline
    // to the others.
    Unit clear = localFootpath(path, {}, user, group);
    MoleDataManagerLi::instance()->onFootpathMole(&clear);
    tellOffline(path, {}, user, group);
}
