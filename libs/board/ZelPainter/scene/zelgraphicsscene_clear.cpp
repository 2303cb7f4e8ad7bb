#include "zelgraphicsscene.h"

#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/snapshot.h"
#include "imagematting/mattingmanager.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "statistics/performancestatistics.h"
#include "sync/boardplayer.h"
#include "sync/presentclass.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxshapegroup.h"

#include <QGraphicsSceneMouseEvent>

#include <algorithm>
#include <cmath>

namespace {

/** Items that are always worth a question before they are cleared; ink and marks are counted instead. */
bool isValuable(int type)
{
    switch (type) {
    case ShapeRectangle:
    case ShapeCircle:
    case ShapeText:
    case ShapePicture:
    case ShapeEllipse:
    case ShapeLine:
    case ShapeTriangle:
    case 14: // an item of older boards
    case ShapeGroup:
        return true;
    default:
        return false;
    }
}

/** A picture that is being uploaded has sent a small one first. The clear takes its upload, so the rest goes now. */
QList<QByteArray> restOfUploads(const ZelGraphicsScene &scene)
{
    QList<QByteArray> records;
    for (ZelXShape *shape : scene.getAllShapes()) {
        Board::CommandDraw *command = shape->isUploadFinished() ? nullptr : shape->getDrawCommand();
        if (command && scene.isAwaitingEcho(command->toKeyString()))
            records << command->serializeDrawing() << command->serializeFinish();
    }
    return records;
}

} // namespace

// Homework

void ZelGraphicsScene::getHomeworkGrade(int &good, int &bad, int &right, int &wrong) const
{
    good = getCountTaskGood();
    bad = getCountTaskBad();
    right = getCountTaskRight();
    wrong = getCountTaskWrong();
}

/** The figures that the usage reports carry. */
void ZelGraphicsScene::countLoad(ZelXShape *shape, bool added)
{
    if (!m_performanceStatistics)
        return;
    m_performanceStatistics->countStroke(shape, added);
    if (shape->getType() != ShapePicture)
        return;
    m_performanceStatistics->countPixmapPixels(shape, added);
    if (added)
        m_performanceStatistics->trackItemCount(0);
}

bool ZelGraphicsScene::hasTeacherAuthority() const
{
    ZelGraphicsView *view = getFirstView();
    if (view && !view->isInClassroom())
        return m_isHomeworkTeacher;
    const QPointer<Model> model = Model::getInstance();
    return model && (!isOnline() || model->isTeacherLike());
}

bool ZelGraphicsScene::isTeacher() const
{
    const QPointer<Model> model = Model::getInstance();
    return !model || !isOnline() || model->isTeacherLike();
}

// Clearing

bool ZelGraphicsScene::isShowClearPromt() const
{
    if (!m_groups.isEmpty())
        return true;
    int inkCount = 0;
    double bottom = 0.0;
    for (ZelXShape *shape : m_shapes) {
        if (isValuable(shape->getType()))
            return true;
        ++inkCount;
        bottom = std::max(bottom, shape->getSceneRect().bottom());
    }
    ZelGraphicsView *view = getFirstView();
    ZelXSettings *settings = view ? view->getSettings().data() : nullptr;
    if (settings && inkCount > settings->getSetting(QStringLiteral("Blackboard/ClearCount"), 10).toInt())
        return true;
    return view && bottom > view->getPageHeight() * 1.2;
}

void ZelGraphicsScene::clearAllZelx(bool clearHomework)
{
    if (m_player)
        m_player->dropWaiting();
    // A stroke under the pen has parts of its own in the scene, which only it can take away.
    if (ZelGraphicsView *view = getFirstView())
        view->clearOperation();
    m_modifiedIds.clear();
    m_eraserPaths.clear();
    m_erasedPathIsValid = false;
    if (m_buriedPointManager)
        m_buriedPointManager->restartTimer();
    ZelSceneControl *control = getSceneControl();
    if (control) {
        control->getMattingManager()->setPixmap(nullptr);
        control->hideContextMenu();
    }
    if (!m_shapes.isEmpty()) {
        ++m_changeCount;
        m_isDataModified = true;
        tellModifiedLater();
    }
    if (control)
        control->setSelectedData({}, true);
    if (m_dataMgr)
        m_dataMgr->clearShapes();
    m_shapes.clear();
    m_homeworkMarks.forgetPictures();
    if (ZelGraphicsView *view = getFirstView())
        view->clearAllAVItems();

    takeItemsOff(clearHomework);
    if (m_snapshot)
        m_snapshot->clearAll();
    if (m_buriedPointManager) {
        m_buriedPointManager->setEraseType(2);
        m_buriedPointManager->setEraseSize(3);
        m_buriedPointManager->trackUseEraser();
    }
    for (ZelXShapeGroup *group : qAsConst(m_groups)) {
        group->markReleased();
        group->deleteLater();
    }
    m_groups.clear();
    if (!clearHomework)
        return;

    m_homeworkMarks.forgetAll();
    m_homeworkMarks.announceAll();
}

/** Takes board items only. The background stays, and so do the homework marks unless they are to go too. */
void ZelGraphicsScene::takeItemsOff(bool clearHomework)
{
    QList<QGraphicsItem *> own;
    for (QGraphicsItem *item : items(Qt::DescendingOrder)) {
        // Parts of an item go with it.
        const bool isWhole = !item->parentItem() || ItemRuns::isRun(item->parentItem());
        if (isWhole && dynamic_cast<ZelXShape *>(item) && item != m_skin)
            own.append(item);
    }
    for (QGraphicsItem *item : qAsConst(own)) {
        auto *shape = dynamic_cast<ZelXShape *>(item);
        const ZelXUuid id = shape->getItemId();
        if (!clearHomework && m_homeworkMarks.isMark(shape)) {
            m_shapes.insert(id, shape);
            continue;
        }
        countLoad(shape, false);
        shape->removeDecorations();
        removeItem(item);
        keepDisplaced(m_removedShapes.value(id), item);
        m_removedShapes.insert(id, item);
    }
}

/** Whether nobody else gets the records made here: then every clear is one that this board has made. */
bool ZelGraphicsScene::hearsOnlyItself() const
{
    if (!m_isChannelOpen)
        return true;
    if (m_recordSink)
        return false;
    return !getBoardSender() || !PresentClass::exists();
}

void ZelGraphicsScene::deleteAllPermanentlyZelx(bool send, bool clearHomework)
{
    // What was drawn here and is still on its way must not come back after the clear. In a class the player sees to it.
    const bool isAlone = hearsOnlyItself() || (!send && !(isOnline() && PresentClass::exists()));
    if (m_snapshot && (isAlone || (send && !m_player)))
        m_snapshot->dropAwaited();
    clearAllZelx(clearHomework);
    forceDisableEdit();
    if (send) {
        // Whoever takes a board's records keeps them, too, and what a class has done stays when the board is alone.
        ZelDataReceiverMngr *store = ZelDataReceiverMngr::instance();
        if (!m_recordSink && store->isRegistered(m_name))
            store->clearData(m_name);
        if (m_moleDataManager)
            m_moleDataManager->forgetPage(m_name);
    }
    if (!m_isChannelOpen) {
        clearLocalWbfOwner();
    } else if (send) {
        sendDeleteAll();
        // It stays, and boards that come late hear only of what is sent from now on.
        sendToldSkin();
        clearLocalWbfOwner();
        clearRomoteWbfOwner();
    }
    m_maxZValue = 0;
    m_minZValue = 0;
    QList<ZelXShape *> marks = m_shapes.values();
    std::sort(marks.begin(), marks.end(), ZelXShape::isBelow);
    for (ZelXShape *mark : qAsConst(marks)) {
        updateZValueRange(mark->getZValue());
        // The other boards have lost theirs.
        if (send)
            mark->sendShape(false);
    }

    ZelGraphicsView *view = getFirstView();
    if (!view)
        return;
    if (UserLabelMgr *labels = view->getUserLabelMgr())
        labels->clearUserLabels();
    if (DrawingCursorMgr *cursors = view->getDrawingCursorMgr())
        cursors->hideAllCursors();
    if (view->getCurrentPageIndex() != 0.0 || view->getCurrentTargetPageIndex() != 0.0)
        view->turnToPage(0.0, false, false);
}

void ZelGraphicsScene::clearForOthers(const QList<QByteArray> &dropped)
{
    // The end of a stroke under the pen belongs to it.
    stopOperate();
    QList<QByteArray> waiting = m_snapshot ? m_snapshot->getSentRecords() : QList<QByteArray>();
    // What the clear kept from leaving is here before what is still under way.
    for (const QByteArray &record : dropped)
        waiting.removeOne(record);
    const QList<QByteArray> rest = restOfUploads(*this);
    const Snapshot::Unheard unheard = m_snapshot ? m_snapshot->getUnheard() : Snapshot::Unheard();
    const bool wasModified = m_isDataModified;
    if (m_snapshot)
        m_snapshot->setUnheard({});
    deleteAllPermanently(false);
    // What others have cleared, as for a document of theirs, can't be saved here any more.
    m_isDataModified = wasModified;
    if (m_snapshot) {
        m_snapshot->makeAnew(waiting + rest);
        m_snapshot->setUnheard(unheard);
    }
    for (const QByteArray &record : rest)
        userSendFootpath(record);
    // Whoever has cleared the boards may not have heard of it, and boards that come late hear only of what is sent now.
    sendOwnSkin();
}

void ZelGraphicsScene::deleteAllPermanently(bool send)
{
    deleteAllPermanentlyZelx(send, true);
}

void ZelGraphicsScene::forceDisableEdit()
{
    if (ZelGraphicsView *view = getFirstView())
        view->setEnableEdit(false);
}

// Erasers on their way

void ZelGraphicsScene::addEraserPath(const QString &key, const QPainterPath &path)
{
    m_eraserPaths[key] = path;
    m_erasedPathIsValid = false;
}

void ZelGraphicsScene::removeEraserPath(const QString &key)
{
    m_eraserPaths.remove(key);
    m_erasedPathIsValid = false;
}

QPainterPath ZelGraphicsScene::getErasedPath() const
{
    // Every touched stroke asks at every paint.
    if (!m_erasedPathIsValid) {
        m_erasedPath = QPainterPath();
        for (const QPainterPath &path : m_eraserPaths)
            m_erasedPath = m_erasedPath.isEmpty() ? path : m_erasedPath.united(path);
        m_erasedPathIsValid = true;
    }
    return m_erasedPath;
}

// Mouse

void ZelGraphicsScene::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    m_lastPressPosition = event->scenePos();
    QGraphicsScene::mousePressEvent(event);
}

void ZelGraphicsScene::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    const ZelGraphicsView *view = getFirstView();
    if (view && view->inputMode() == ZelPainterBase::ModeSelect && event->modifiers() & Qt::ShiftModifier) {
        QPointF position = event->scenePos();
        const QPointF moved = position - m_lastPressPosition;
        if (std::abs(moved.x()) >= std::abs(moved.y()))
            position.setY(m_lastPressPosition.y());
        else
            position.setX(m_lastPressPosition.x());
        event->setScenePos(position);
    }
    QGraphicsScene::mouseMoveEvent(event);
}

void ZelGraphicsScene::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    QGraphicsScene::mouseReleaseEvent(event);
}
