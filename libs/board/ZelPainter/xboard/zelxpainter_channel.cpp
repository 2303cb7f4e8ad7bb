// The board's place in the class, and what the class sends for it.

#include "LinkEngine/model.h"
#include "ZELServerProxy/footpath.h"
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "sync/boardplayer.h"
#include "sync/boardreceiver.h"
#include "xboard/xboardchannel.h"
#include "zelgraphicsscene.h"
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
    m_channel->finishReplay(*this);
    playReceived();
    ZelGraphicsScene *scene = getScene();
    const QByteArrayList underWay = scene ? scene->confirmSent() : QByteArrayList();
    services->setIsOnline(online);
    if (scene)
        scene->returnToClassOwner();
    if (!online)
        m_channel->leaveClass(*this, underWay);
    const bool isHistoryToCome = online && m_channel->joinClass(*this, underWay);
    if (scene) {
        ClassBackground &background = scene->getBoardPlayer()->background();
        if (isHistoryToCome)
            background.dropSetAlone();
        if (online)
            background.returnToClass(isHistoryToCome);
        else
            background.leaveClass(true);
        if (isHistoryToCome)
            scene->awaitHistory();
    }
    if (isHistoryToCome)
        blackBoardRegist(getMoleName(), true);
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
    // It is in what the board gets, and need not come back.
    if (replay)
        getScene()->getBoardPlayer()->forgetOwnClear();
    m_channel->open(*this, replay);
}

void ZelXPainter::blackBoardUnRegist(const QString &path)
{
    if (path.isEmpty())
        return;
    qCInfo(logChannel) << "blackboard unresgist" << this << path;
    m_channel->close(*this);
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
