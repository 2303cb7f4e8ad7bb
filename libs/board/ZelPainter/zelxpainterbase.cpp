#include "zelxpainterbase.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "sync/localfootpath.h"
#include "sync/presentclass.h"
#include "zelpainterlog.h"
#include "zelxpainter.h"

#include <QDebug>

ZelXPainter *ZelXPainterBase::factoryNew(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                         BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode)
{
    const QPointer<Model> model = Model::getInstance();
    return new ZelXPainter(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars,
                           model ? model->getClientID() : deviceCode);
}

void ZelXPainterBase::undoInLastFocusPainter()
{
    ZelXPainter::undoInLastFocusPainter();
    ZelGraphicsView::undoInLastFocusPainter();
}

void ZelXPainterBase::redoInLastFocusPainter()
{
    ZelXPainter::redoInLastFocusPainter();
    ZelGraphicsView::redoInLastFocusPainter();
}

// Both kinds of boards share these values.

void ZelXPainterBase::setElectronicMode(bool on)
{
    ZelGraphicsView::setElectronicMode(on);
}

bool ZelXPainterBase::isElectronicMode()
{
    return ZelGraphicsView::isElectronicMode();
}

void ZelXPainterBase::setPainterCursorScale(double x, double y)
{
    qCInfo(logBoard) << "setPainterCursorScale" << x << y;
    m_painterCursorScale.setScale(x, y);
}

bool ZelXPainterBase::usingNewBlackBoard()
{
    return MoleDataManagerLi::getUsingBlackBoardNew();
}

bool ZelXPainterBase::hasMoleData(const QString &path)
{
    if (MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
        return MoleDataManagerLi::instance()->hasReceivedData(path);
    return ZelDataReceiverMngr::instance()->hasData(path);
}

void ZelXPainterBase::clearRemoteData(const QString &path)
{
    if (MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
        ZelDataSenderMngr::instance()->sendClear(path);
    else
        ZelMoleMngr::instance()->sendClear(path, Model::getLocalUserId());
}

void ZelXPainterBase::regMolePath(const QString &path)
{
    // Nobody listens, but the records are kept.
    static const auto nobody = std::make_shared<FootPathCallbackInfo>();
    if (MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
        MoleDataManagerLi::instance()->registerMoleFootpathCallback(path, nobody, false);
    else
        ZelMoleMngr::instance()->regPath(path);
}

void ZelXPainterBase::clearLocalFootpath()
{
    if (MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
        MoleDataManagerLi::instance()->clearFootPath(0, 0, 0, false);
}

/** Without a class only the boards here hear of it. */
static void clearBoards(const QString &path, quint8 group)
{
    const quint64 user = Model::getLocalUserId();
    if (!MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet()) {
        ZelMoleMngr::instance()->sendClear(path, user);
        ZelMoleMngr::instance()->onReceiveClear(user, path);
        return;
    }
    MessageProcessor::FootpathUnit_s clear = localFootpath(path, {}, user, group);
    MoleDataManagerLi::instance()->onFootpathRefused(&clear);
    MoleDataManagerLi::instance()->onFootpathMole(&clear);
}

void ZelXPainterBase::clearFootpath(const QStringList &paths)
{
    if (paths.isEmpty())
        return;
    const QPointer<Model> model = Model::getInstance();
    const quint8 group = PresentClass::group();
    if (!model || model->isLocalClassroom()) {
        for (const QString &path : paths)
            clearBoards(path, group);
        return;
    }
    std::vector<IRequest::Footpath_s> records;
    for (const QString &path : paths) {
        IRequest::Footpath_s footpath;
        footpath.kind = FootpathDeleteAll;
        footpath.path = path.toStdString();
        records.push_back(std::move(footpath));
    }
    MoleFootpathRequest::Send(model->getClassroomId(), std::move(records), 1, model->getCourseId(),
                              model->getSchoolId(), group);
}
