#include "xboard/incrementchannel.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "sync/localfootpath.h"
#include "sync/presentclass.h"
#include "zelxpainter.h"

/** Boards whose offline drawings start from nothing each time. */
static const int businessWithFreshStart = 1;

void IncrementChannel::open(ZelXPainter &board, bool replay)
{
    Listener &listener = m_boards[&board];
    if (!listener.records) {
        listener.records = std::make_shared<FootPathCallbackInfo>();
        listener.records->callback = [&board](MessageProcessor::FootpathUnit_s *unit) { board.onMoleFootpath(unit); };
        listener.records->isOffline = !board.isOnline();
        listener.historyEnd = std::make_shared<LocalDataFinishCallback>();
        listener.historyEnd->callback = [&board](const QString &path) { board.onLocalDataFinish(path); };
    }
    listener.records->userId = board.getUid();
    MoleDataManagerLi *library = MoleDataManagerLi::instance();
    const Listener opened = listener;
    library->registerMoleFootpathCallback(board.getMoleName(), opened.records, replay);
    library->registerLocalDataFinishCallback(board.getMoleName(), opened.historyEnd);
}

void IncrementChannel::close(ZelXPainter &board)
{
    const Listener listener = m_boards.take(&board);
    MoleDataManagerLi *library = MoleDataManagerLi::instance();
    library->unRegisterMoleFootpathCallback(board.getMoleName(), listener.records);
    library->unRegisterLocalDataFinishCallback(board.getMoleName(), listener.historyEnd);
}

void IncrementChannel::finishReplay(ZelXPainter &board)
{
    MoleDataManagerLi::instance()->finishReplay(board.getMoleName(), m_boards.value(&board).records);
}

void IncrementChannel::leaveClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    MoleDataManagerLi::instance()->leaveClass(board.getMoleName(), m_boards.value(&board).records, underWay);
}

bool IncrementChannel::joinClass(ZelXPainter &board, const QByteArrayList &underWay)
{
    return MoleDataManagerLi::instance()->joinClass(board.getMoleName(), m_boards.value(&board).records, underWay);
}

void IncrementChannel::followUser(ZelXPainter &board, quint64 oldUser, quint64 oldClassroom, quint8 oldGroup)
{
    const auto listener = m_boards.constFind(&board);
    if (listener != m_boards.constEnd())
        listener->records->userId = board.getUid();
    const QPointer<Model> model = Model::getInstance();
    const quint64 classroom = model ? model->getClassroomId() : 0;
    forgetMadeAlone(board.getMoleName(), board.getGroupId(), classroom, board.getUid());
    MoleDataManagerLi::instance()->copyFootpath(board.getMoleName(), oldGroup, oldClassroom, oldUser,
                                                board.getGroupId(), classroom, board.getUid());
}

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
    quint32 &sequence = m_sequences[path];
    if (sequence == 0 || records.isEmpty())
        sequence = 1;
    MessageProcessor::FootpathUnit_s unit = localFootpath(path, records, board.getUid(), board.getGroupId(), sequence);
    sequence += quint32(records.size());
    MoleDataManagerLi::instance()->onFootpathMole(&unit);
}

void IncrementChannel::startAlone(const View &board, const QString &path)
{
    const QPointer<Model> model = Model::getInstance();
    if (board.getBusinessType() == businessWithFreshStart)
        forgetMadeAlone(path, board.getGroupId(), model ? model->getClassroomId() : 0, board.getUid());
}

void IncrementChannel::forgetMadeAlone(const QString &path, quint8 group, quint64 classroom, quint64 user)
{
    MoleDataManagerLi::instance()->clearFootPath(path, group, classroom, user, false);
}

void IncrementChannel::forgetMadeAlone()
{
    MoleDataManagerLi::instance()->clearFootPath(0, 0, 0, false);
}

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
    MessageProcessor::FootpathUnit_s clear = localFootpath(path, {}, Model::getLocalUserId(), PresentClass::group());
    MoleDataManagerLi::instance()->onFootpathRefused(&clear);
    MoleDataManagerLi::instance()->onFootpathMole(&clear);
}
