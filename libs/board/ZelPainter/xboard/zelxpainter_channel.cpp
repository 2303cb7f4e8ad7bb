// The board's place in the class, and what the class sends for it.

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/footpath.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "sync/boardreceiver.h"
#include "zelpainterlog.h"
#include "zelxpainter.h"

#include <QDebug>

#include <algorithm>

namespace {
/** With fewer people nobody needs to ask who draws. */
const int fewestForNames = 3;
} // namespace

/**
 * What was on its way does not come back after the change, nor does anything arrive late. Offline the board keeps what
 * it shows, and goes on by itself; when it comes back, it gets what the class has drawn.
 */
void ZelXPainter::setIsOnline(bool online)
{
    m_offline = !online;
    ZelXInterfaceMngr *services = ownServices();
    if (!services || services->isOnline() == online)
        return;
    endOperations();
    MoleDataManagerLi *channel = MoleDataManagerLi::instance();
    channel->finishReplay(getMoleName(), m_footpathCallback);
    playReceived();
    ZelGraphicsScene *scene = getScene();
    const QList<QByteArray> underWay = scene ? scene->confirmSent() : QList<QByteArray>();
    services->setIsOnline(online);
    if (scene)
        scene->returnToClassOwner();
    bool isHistoryToCome = false;
    if (online && m_isIncrementOn)
        isHistoryToCome = channel->joinClass(getMoleName(), m_footpathCallback, underWay);
    else if (online)
        isHistoryToCome = ZelMoleMngr::instance()->joinClass(getMoleName(), underWay);
    else if (m_isIncrementOn)
        channel->leaveClass(getMoleName(), m_footpathCallback, underWay);
    else
        ZelMoleMngr::instance()->leaveClass(getMoleName(), underWay);
    if (isHistoryToCome && scene)
        scene->awaitHistory();
    if (isHistoryToCome && !m_isIncrementOn)
        blackBoardRegist(getMoleName(), true);
    m_footpathCallback->isOffline = !online; // for a board that has no name yet
    emit statusChanged(online);
}

bool ZelXPainter::isOnline()
{
    const ZelXInterfaceMngr *services = ownServices();
    return !services || services->isOnline();
}

void ZelXPainter::setInClassroom(bool on)
{
    setInClassRoom(on);
}

void ZelXPainter::setPainterEnable(bool value)
{
    setAuthority(value);
    if (!value)
        setCurrentPaintMode(ZelPainterBase::ModeView);
}

bool ZelXPainter::getIsLeader()
{
    const QPointer<Model> model = Model::getInstance();
    return !model || model->isTeacherLike() || model->isGroupLeader();
}

void ZelXPainter::onlineStateChanged(qulonglong)
{
    const QPointer<Model> model = Model::getInstance();
    const QList<quint64> people = model ? model->getOnlinePersons() : QList<quint64>();
    const auto takesPart = [&model](quint64 person) { return !model->isAuditor(person); };
    m_showDrawingCursor = std::count_if(people.begin(), people.end(), takesPart) >= fewestForNames;
}

// The board's path

/** With replay the board gets all that is kept there. */
void ZelXPainter::blackBoardRegist(const QString &path, bool replay)
{
    if (path.isEmpty())
        return;
    qCInfo(logChannel) << "blackboard resgist" << this << path;
    if (!m_isIncrementOn) {
        ZelMoleMngr::instance()->regMoleCallback(path, this);
        return;
    }
    MoleDataManagerLi *channel = MoleDataManagerLi::instance();
    channel->registerMoleFootpathCallback(path, m_footpathCallback, replay);
    channel->registerLocalDataFinishCallback(path, m_localDataFinishCallback);
}

void ZelXPainter::blackBoardUnRegist(const QString &path)
{
    if (path.isEmpty())
        return;
    qCInfo(logChannel) << "blackboard unresgist" << this << path;
    if (!m_isIncrementOn) {
        ZelMoleMngr::instance()->unRegMoleCallback(path, this);
        return;
    }
    MoleDataManagerLi *channel = MoleDataManagerLi::instance();
    channel->unRegisterMoleFootpathCallback(path, m_footpathCallback);
    channel->unRegisterLocalDataFinishCallback(path, m_localDataFinishCallback);
}

void ZelXPainter::forgetOfflineRecords()
{
    if (!m_isIncrementOn)
        ZelMoleMngr::instance()->forgetMadeAlone(getMoleName());
    else if (!getMoleName().isEmpty())
        MoleDataManagerLi::instance()->clearFootPath(getMoleName(), getGroupId(), m_classroomId, getUid(), false);
}

void ZelXPainter::onMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    if (!unit)
        return;
    const QString path = QString::fromStdString(unit->footpath.path);
    const bool isRealTimeData = unit->history == 0;
    if (unit->footpath.kind == FootpathDeleteAll) {
        receiveData(path, QByteArray(), isRealTimeData, unit->sourceUid);
        return;
    }
    for (const QByteArray &record : BoardReceiver::boardRecords(unit->footpath))
        receiveData(path, record, isRealTimeData, unit->sourceUid);
}

void ZelXPainter::onLocalDataFinish(QString path)
{
    if (path == getMoleName())
        onFinshCopyCommandData();
}
