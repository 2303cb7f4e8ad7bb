#include "zelgraphicsscene.h"

#include "MoleDataManager/moledatamanager.h"
#include "ZelBaseSupport/boardstatusmanager.h"
#include "ZelUtils/zelsettings.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "statistics/performancestatistics.h"
#include "sync/boardlink.h"
#include "zelfontbox.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxshapegroup.h"

#include <QDebug>
#include <QEvent>
#include <QGraphicsItem>
#include <QPixmapCache>

#include <algorithm>
#include <limits>

namespace {

const int pixmapCacheKiloBytes = 102400;

QGraphicsItem *graphicsItem(ZelXShape *shape)
{
    return dynamic_cast<QGraphicsItem *>(shape);
}

/** Takes the new service; one that the scene made itself goes. */
template <typename Service>
void replaceService(QPointer<Service> &current, Service *next, const QObject *scene)
{
    if (current && current != next && current->parent() == scene)
        delete current;
    current = next;
}

} // namespace

ZelGraphicsScene::ZelGraphicsScene(ZelGraphicsView *view, const QRectF &sceneRect, QObject *parent)
    : QGraphicsScene(sceneRect, parent)
    , m_itemIds(view->itemIds())
    , m_imageHandler(new ImageHandler(this))
    , m_buriedPointManager(new BuriedPointManager(view))
    , m_boardStatusManager(new BoardStatusManager(this))
    , m_performanceStatistics(new PerformanceStatistics(view, this))
    , m_moleDataManager(new MoleDataManager(view))
{
    m_buriedPointManager->setParent(this);
    QPixmapCache::setCacheLimit(pixmapCacheKiloBytes);
    updateSceneSize();
    connect(this, &QGraphicsScene::selectionChanged, this, &ZelGraphicsScene::onSelectionChanged);
    connect(this, &QGraphicsScene::sceneRectChanged, this, &ZelGraphicsScene::onSceneRectChanged);
    m_keepsSlideBoardData =
        ZelSettings::instance()->getBackgroundConfig(QStringLiteral("EnableSettingPPTBoardReserved"), true).toBool();
    m_paintParam.setTextColor(ZelFontBox::getStoredTextColor());
    m_paintParam.setTextFontSize(ZelFontBox::getStoredTextSize());
}

ZelGraphicsScene::~ZelGraphicsScene()
{
    clear();
}

void ZelGraphicsScene::userAddShape(ZelXShape *shape, bool markModified)
{
    // A host may clear the board from a signal that is sent while a command restores one item after the other.
    if (!shape || shape->isReleased())
        return;
    if (shape->getType() == ShapeGroup) {
        addShapeGroupItem(shape);
        return;
    }
    QGraphicsItem *item = graphicsItem(shape);
    const ZelXUuid id = shape->getItemId();
    if (!item || m_shapes.contains(id))
        return;

    if (m_shapes.isEmpty())
        emit drawingBegins();
    updateZValueRange(shape->getZValue());
    m_itemRuns.place(shape);
    m_shapes.insert(m_shapes.cend(), id, shape); // a hint: most items are newer than all others
    m_displacedItems.remove(item);
    keepDisplaced(m_removedShapes.take(id), item);
    if (markModified)
        setIsDataModified(true);

    if (ZelGraphicsView *view = getFirstView())
        view->addAVShape(shape);
    countLoad(shape, true);
    m_homeworkMarks.add(shape);
}

void ZelGraphicsScene::userRemoveShape(ZelXShape *shape, bool markModified)
{
    if (!shape)
        return;
    if (shape->getType() == ShapeGroup) {
        removeShapeGroupItem(shape);
        return;
    }
    // A new text without a letter leaves the board with this.
    shape->abandonEdit();
    QGraphicsItem *item = graphicsItem(shape);
    const ZelXUuid id = shape->getItemId();
    if (!item || !m_shapes.contains(id) || item->scene() != this)
        return;

    ZelGraphicsView *view = getFirstView();
    countLoad(shape, false);
    if (view)
        view->removeAVShape(shape);
    shape->removeDecorations();
    removeItem(item);
    if (m_dataMgr)
        m_dataMgr->removeShape(shape);
    m_shapes.remove(id);
    keepDisplaced(m_removedShapes.value(id), item);
    m_removedShapes.insert(id, item);
    if (markModified)
        setIsDataModified(true);
    m_homeworkMarks.remove(shape);
}

void ZelGraphicsScene::keepDisplaced(QGraphicsItem *cached, QGraphicsItem *successor)
{
    // Another object with the same id takes the place. Commands may still bring this one back.
    if (cached && cached != successor)
        m_displacedItems.insert(cached);
}

ZelXShape *ZelGraphicsScene::userFindShape(const ZelXUuid &id) const
{
    if (ZelXShape *shape = m_shapes.value(id))
        return shape;
    ZelXShape *removed = m_groups.value(id, m_removedGroups.value(id));
    if (!removed)
        removed = dynamic_cast<ZelXShape *>(m_removedShapes.value(id));
    return removed && !removed->isReleased() ? removed : nullptr;
}

ZelXShape *ZelGraphicsScene::findShape(const ZelXUuid &id) const
{
    return m_shapes.value(id);
}

bool ZelGraphicsScene::containShape(const ZelXShape *shape) const
{
    return shape && m_shapes.contains(shape->getItemId());
}

bool ZelGraphicsScene::isOnBoard(const ZelXShape *shape) const
{
    return shape && (m_shapes.value(shape->getItemId()) == shape || m_groups.value(shape->getItemId()) == shape);
}

bool ZelGraphicsScene::existInScene(const ZelXShape *shape) const
{
    return containShape(shape) || (shape && m_groups.contains(shape->getItemId()));
}

void ZelGraphicsScene::removeShapePackageItem(ZelXShape *shape)
{
    if (!shape)
        return;
    QGraphicsItem *item = graphicsItem(shape);
    shape->removeDecorations();
    if (item && item->scene() == this)
        removeItem(item);
    if (m_dataMgr)
        m_dataMgr->removeShape(shape);
    m_shapes.remove(shape->getItemId());
    keepDisplaced(m_removedShapes.take(shape->getItemId()), item);
    keepRemovedShape(shape);
}

void ZelGraphicsScene::keepRemovedShape(ZelXShape *shape)
{
    if (QGraphicsItem *item = graphicsItem(shape))
        m_displacedItems.insert(item);
}

void ZelGraphicsScene::clearRemovedShapeCache()
{
    for (QGraphicsItem *item : m_removedShapes)
        m_displacedItems.insert(item);
    m_removedShapes.clear();
    for (QGraphicsItem *item : qAsConst(m_displacedItems)) {
        auto shape = dynamic_cast<ZelXShape *>(item);
        // One that has changed its id may be on the board again.
        if (isOnBoard(shape))
            continue;
        if (shape)
            shape->markReleased();
        if (auto object = dynamic_cast<QObject *>(item))
            object->deleteLater();
    }
    m_displacedItems.clear();
    for (ZelXShapeGroup *group : qAsConst(m_removedGroups)) {
        group->markReleased();
        group->deleteLater();
    }
    m_removedGroups.clear();
}

QList<ZelXShape *> ZelGraphicsScene::getAllShapes() const
{
    QList<ZelXShape *> shapes = m_shapes.values();
    for (ZelXShapeGroup *group : m_groups)
        shapes.append(group);
    return shapes;
}

QList<ZelXShape *> ZelGraphicsScene::getShapesIn(const QRectF &area) const
{
    QList<ZelXShape *> found;
    // Each move of an eraser asks: there is no time for all pages.
    for (ZelXShape *shape : m_itemRuns.shapesNear(area)) {
        if (containShape(shape) && shape->getSceneRect().intersects(area))
            found.append(shape);
    }
    std::sort(found.begin(), found.end(), ZelXShape::isBelow);
    return found;
}

QList<QGraphicsItem *> ZelGraphicsScene::getAllItems() const
{
    QList<QGraphicsItem *> items;
    items.reserve(m_shapes.size());
    for (ZelXShape *shape : m_shapes) {
        if (QGraphicsItem *item = graphicsItem(shape))
            items.append(item);
    }
    return items;
}

bool ZelGraphicsScene::hasPixmapItem() const
{
    return std::any_of(m_shapes.begin(), m_shapes.end(),
                       [](const ZelXShape *shape) { return shape->getType() == ShapePicture; });
}

QRectF ZelGraphicsScene::itemsBoundingRect() const
{
    QRectF bounds;
    for (QGraphicsItem *item : getAllItems()) {
        const QRectF rect = item->sceneBoundingRect();
        if (bounds.width() == 0 && bounds.height() == 0) {
            bounds = rect;
            continue;
        }
        const QPointF topLeft(qMin(bounds.left(), rect.left()), qMin(bounds.top(), rect.top()));
        const QPointF bottomRight(qMax(bounds.right(), rect.right()), qMax(bounds.bottom(), rect.bottom()));
        bounds = QRectF(topLeft, bottomRight);
    }
    const QRectF board = sceneRect();
    bounds.moveTopLeft(QPointF(qMax(bounds.left(), board.left()), qMax(bounds.top(), board.top())));
    bounds.setSize(QSizeF(qMin(bounds.width(), board.width()), qMin(bounds.height(), board.height())));
    return bounds;
}

void ZelGraphicsScene::addItemList(const QList<QGraphicsItem *> &items)
{
    for (QGraphicsItem *item : items)
        addItem(item);
}

void ZelGraphicsScene::removeItemList(const QList<QGraphicsItem *> &items)
{
    for (QGraphicsItem *item : items)
        removeItem(item);
}

void ZelGraphicsScene::addShapeGroupItem(ZelXShape *shape)
{
    auto group = dynamic_cast<ZelXShapeGroup *>(shape);
    if (!group || group->isReleased() || m_groups.contains(shape->getItemId()))
        return;
    const QList<ZelXShape *> members = group->getShapes();
    const auto isReleased = [](const ZelXShape *member) { return member->isReleased(); };
    if (!members.isEmpty() && std::all_of(members.begin(), members.end(), isReleased))
        return;
    updateZValueRange(shape->getZValue());
    m_groups.insert(shape->getItemId(), group);
    m_removedGroups.remove(shape->getItemId());
}

void ZelGraphicsScene::removeShapeGroupItem(ZelXShape *shape)
{
    if (!shape || shape->getType() != ShapeGroup)
        return;
    if (m_dataMgr)
        m_dataMgr->removeShape(shape);
    if (ZelXShapeGroup *group = m_groups.take(shape->getItemId()))
        m_removedGroups.insert(shape->getItemId(), group);
}

ZelXShapeGroup *ZelGraphicsScene::getShapeGroupData(const ZelXUuid &id) const
{
    return m_groups.value(id);
}

void ZelGraphicsScene::updateZValueRange(int z)
{
    // New items take the layer above the highest or below the lowest: both must stay an int.
    m_maxZValue = qMax(m_maxZValue, qMin(z, std::numeric_limits<int>::max() - 1));
    m_minZValue = qMin(m_minZValue, qMax(z, std::numeric_limits<int>::min() + 1));
}

void ZelGraphicsScene::changeNormalizeFactor(double factorX, double factorY)
{
    m_normalizeFactorX = factorX;
    m_normalizeFactorY = factorY;
}

void ZelGraphicsScene::addModifiedItem(ZelXShape *shape)
{
    if (!shape)
        return;
    if (m_openingIds.contains(shape->getItemId()))
        m_modifiedIds.insert(shape->getItemId());
}

void ZelGraphicsScene::addModifiedItems(const QList<ZelXShape *> &shapes)
{
    for (ZelXShape *shape : shapes)
        addModifiedItem(shape);
}

void ZelGraphicsScene::setIsDataModified(bool modified)
{
    if (modified)
        ++m_changeCount;
    if (modified && m_hearsDocument)
        return;
    m_isDataModified = modified;
    if (m_dataModifiedNotice)
        emit dataModified(m_shapes.size());
}

void ZelGraphicsScene::countChange()
{
    ++m_changeCount;
    if (!m_hearsDocument && !std::exchange(m_isDataModified, true))
        tellModifiedLater();
}

/** The change is being made, and a host may clear the board when it hears of it. */
void ZelGraphicsScene::tellModifiedLater()
{
    if (!m_dataModifiedNotice)
        return;
    const auto tell = [this] {
        if (m_isDataModified && m_dataModifiedNotice)
            emit dataModified(m_shapes.size());
    };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

QList<ZelXShape *> ZelGraphicsScene::getSelectedCopyItems() const
{
    QList<ZelXShape *> copyable;
    if (ZelSceneControl *control = getSceneControl()) {
        for (ZelXShape *shape : control->getSelectedAllData()) {
            if (!shape->isLockAll() && shape->canCopy())
                copyable.append(shape);
        }
    }
    return copyable;
}

void ZelGraphicsScene::clearSelectionZelx()
{
    if (ZelSceneControl *control = getSceneControl())
        control->setSelectedData(QList<ZelXShape *>(), true);
}

void ZelGraphicsScene::selectAllShapesZelx()
{
    if (ZelSceneControl *control = getSceneControl())
        control->setSelectedAll();
}

void ZelGraphicsScene::removeSelectedZelx()
{
    if (ZelSceneControl *control = getSceneControl())
        control->deleteSelected();
}

void ZelGraphicsScene::removeSelected()
{
    ZelSceneControl *control = getSceneControl();
    if (control && !control->getSelectedData().isEmpty())
        control->deleteSelected();
}

ZelGraphicsView *ZelGraphicsScene::getFirstView() const
{
    const QList<QGraphicsView *> attached = views();
    if (attached.size() != 1 || !attached.first()) {
        qCWarning(logBoard) << "current view is null";
        return nullptr;
    }
    return qobject_cast<ZelGraphicsView *>(attached.first());
}

ZelSceneControl *ZelGraphicsScene::getSceneControl() const
{
    ZelGraphicsView *view = getFirstView();
    return view ? view->getSceneCtl() : nullptr;
}

QWidget *ZelGraphicsScene::getParentWidget() const
{
    ZelGraphicsView *view = getFirstView();
    return view ? view->parentWidget() : nullptr;
}

BoardStatusManager *ZelGraphicsScene::getBoardStatusManager() const
{
    return m_boardStatusManager;
}

void ZelGraphicsScene::setBoardStatusManager(BoardStatusManager *manager)
{
    replaceService(m_boardStatusManager, manager, this);
}

void ZelGraphicsScene::setPerformanceStatistics(const QPointer<PerformanceStatistics> &statistics)
{
    replaceService(m_performanceStatistics, statistics.data(), this);
}

BuriedPointManager *ZelGraphicsScene::getBuriedPointManager() const
{
    return m_buriedPointManager;
}

void ZelGraphicsScene::setBuriedPointManager(BuriedPointManager *manager)
{
    replaceService(m_buriedPointManager, manager, this);
}

MoleDataManager *ZelGraphicsScene::getMoleDataManager() const
{
    return m_moleDataManager;
}

void ZelGraphicsScene::setMoleDataManager(MoleDataManager *manager)
{
    replaceService(m_moleDataManager, manager, this);
}

void ZelGraphicsScene::onSelectionChanged()
{
    m_selectedItemCount = selectedItems().size();
    if (m_selectedItemCount < 3)
        emit singleSelectedStateChanged(m_selectedItemCount == 1);
}

void ZelGraphicsScene::onSceneRectChanged(QRectF)
{
    updateSceneSize();
}

void ZelGraphicsScene::updateSceneSize()
{
    // The view starts with an empty rectangle, by which nothing can be divided.
    const QRectF rect = sceneRect();
    if (rect.width() <= 0 || rect.height() <= 0)
        return;
    m_sceneWidth = rect.width();
    m_sceneHeight = rect.height();
}

bool ZelGraphicsScene::event(QEvent *event)
{
    if (event->type() == QEvent::WindowDeactivate && !isActive()) {
        qCInfo(logBoard) << "ZelGraphicsScene is not active";
        event->accept();
        return true;
    }
    return QGraphicsScene::event(event);
}
