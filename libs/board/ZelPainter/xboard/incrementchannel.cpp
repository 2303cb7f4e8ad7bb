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
    return std::tie(group, classroom, user) < std::tie(other.group, other.classroom, other.user);
}

IncrementChannel::Identity IncrementChannel::identityOf(const View &board)
{
    const QPointer<Model> model = Model::getInstance();
    return {board.getGroupId(), model ? model->getClassroomId() : 0, board.getUid()};
}

// Boards

void IncrementChannel::open(ZelXPainter &board, bool replay)
{
    Registration &registration = m_boards[&board];
    const QString path = board.getMoleName();
    if (board.isOnline()) {
        if (!registration.records)
            connectLibrary(board, registration);
        registration.isHistoryHere = !replay;
        const Registration opened = registration;
        MoleDataManagerLi::instance()->registerMoleFootpathCallback(path, opened.records, replay);
        MoleDataManagerLi::instance()->registerLocalDataFinishCallback(path, opened.historyEnd);
    } else if (replay) {
        const QByteArrayList kept =
            PresentClass::exists() ? m_madeOffline.value(path).value(identityOf(board)) : records(path);
        board.setRemoteData(kept, false);
        board.onFinshCopyCommandData();
    }
}

void IncrementChannel::connectLibrary(ZelXPainter &board, Registration &registration)
{
    registration.records = std::make_shared<FootPathCallbackInfo>();
    registration.records->callback = [&board](MessageProcessor::FootpathUnit_s *unit) { board.onMoleFootpath(unit); };
    registration.historyEnd = std::make_shared<LocalDataFinishCallback>();
    registration.historyEnd->callback = [this, &board](const QString &path) {
        m_boards[&board].isHistoryHere = true;
        board.onLocalDataFinish(path);
    };
}

void IncrementChannel::disconnectLibrary(ZelXPainter &board)
{
    const Registration registration = std::exchange(m_boards[&board], {});
    MoleDataManagerLi *library = MoleDataManagerLi::instance();
    library->unRegisterMoleFootpathCallback(board.getMoleName(), registration.records);
    library->unRegisterLocalDataFinishCallback(board.getMoleName(), registration.historyEnd);
}

void IncrementChannel::close(ZelXPainter &board)
{
    disconnectLibrary(board);
    m_boards.remove(&board);
}

void IncrementChannel::finishReplay(ZelXPainter &board)
{
    const auto registration = m_boards.constFind(&board);
    if (registration == m_boards.constEnd() || !registration->records || registration->isHistoryHere)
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
    disconnectLibrary(board);
}

bool IncrementChannel::joinClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    if (!m_boards.contains(&board))
        return false;
    if (PresentClass::exists())
        return true;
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
    offline[identity] = offline.value({oldGroup, oldClassroom, oldUser});
    MoleDataManagerLi *library = MoleDataManagerLi::instance();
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
    tellOffline(path, records, board.getUid(), board.getGroupId());
}

/** Boards that are online hear of it. */
void IncrementChannel::keepInLibrary(const View &board, const QString &path, const QByteArrayList &records)
{
    quint32 &sequence = m_sequences[path];
    if (sequence == 0 || records.isEmpty())
        sequence = 1;
    MessageProcessor::FootpathUnit_s unit = localFootpath(path, records, board.getUid(), board.getGroupId(), sequence);
    sequence += quint32(records.size());
    MoleDataManagerLi::instance()->onFootpathMole(&unit);
}

/** Boards may go while others are told. */
void IncrementChannel::tellOffline(const QString &path, const QByteArrayList &records, quint64 user, quint8 group)
{
    MessageProcessor::FootpathUnit_s unit = localFootpath(path, records, user, group);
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
    MessageProcessor::FootpathUnit_s clear = localFootpath(path, {}, user, group);
    MoleDataManagerLi::instance()->onFootpathMole(&clear);
    tellOffline(path, {}, user, group);
}
