/*
 * Offers static entry points that act on X boards, classic boards and the record channel without
 * needing a board object. Undo and redo go to both kinds of boards, while the electronic mode and
 * the cursor scale are kept by the classic classes alone. Calls that take a path go to the
 * channel, so they work for boards that are not open. Only clearFootpath may bypass the channel:
 * in a class that is not local it sends a request instead.
 */
#include "zelxpainterbase.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "sync/presentclass.h"
#include "xboard/xboardchannel.h"
#include "zelpainterlog.h"
#include "zelxpainter.h"

#include <QDebug>

ZelXPainter *ZelXPainterBase::factoryNew(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                         BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode)
{
    // The model's client id takes the place of the caller's device code, which counts only when
    // there is no model. With a null parent the caller has to delete the board.
    const QPointer<Model> model = Model::getInstance();
    return new ZelXPainter(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars,
                           model ? model->getClientID() : deviceCode);
}

void ZelXPainterBase::undoInLastFocusPainter()
{
    // Each kind is asked independently, so one call can take back a step on an X board and another
    // on a classic board.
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
    ZelPainter::setPainterCursorScale(x, y);
}

bool ZelXPainterBase::usingNewBlackBoard()
{
    return MoleDataManagerLi::getUsingBlackBoardNew();
}

bool ZelXPainterBase::hasMoleData(const QString &path)
{
    return !XBoardChannel::instance()->records(path).isEmpty();
}

void ZelXPainterBase::clearRemoteData(const QString &path)
{
    XBoardChannel::instance()->sendClear(path, Model::getLocalUserId());
}

void ZelXPainterBase::regMolePath(const QString &path)
{
    XBoardChannel::instance()->keep(path);
}

void ZelXPainterBase::clearLocalFootpath()
{
    XBoardChannel::instance()->forgetMadeAlone();
}

void ZelXPainterBase::clearFootpath(const QStringList &paths)
{
    // With no paths, no empty request is sent to the class.
    if (paths.isEmpty())
        return;
    const QPointer<Model> model = Model::getInstance();
    // Without a class to tell, or in a local one, each path is emptied in this program's channel
    // and no request is made.
    if (!model || model->isLocalClassroom()) {
        for (const QString &path : paths)
            XBoardChannel::instance()->clearHere(path);
        return;
    }
    // One request carries all paths: three paths make three records, each with a kind and a path
    // but no items. ZelXPainter::onMoleFootpath hands a unit of this kind to its board as empty
    // data.
    std::vector<IRequest::Footpath_s> records;
    for (const QString &path : paths) {
        IRequest::Footpath_s footpath;
        footpath.kind = FootpathDeleteAll;
        footpath.path = path.toStdString();
        records.push_back(std::move(footpath));
    }
    MoleFootpathRequest::Send(model->getClassroomId(), std::move(records), 1, model->getCourseId(),
                              model->getSchoolId(), PresentClass::group());
}
