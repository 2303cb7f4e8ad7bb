#include "zelgraphicsscene.h"

#include <QGraphicsItem>

ZelGraphicsScene::ZelGraphicsScene(ZelGraphicsView *, const QRectF &sceneRect, QObject *parent)
    : QGraphicsScene(sceneRect, parent)
    , m_autosaveMutex(new QMutex)
{
    updateSceneSize();
    connect(this, &QGraphicsScene::selectionChanged, this, &ZelGraphicsScene::onSelectionChanged);
    connect(this, &QGraphicsScene::sceneRectChanged, this, &ZelGraphicsScene::onSceneRectChanged);
}

ZelGraphicsScene::~ZelGraphicsScene()
{
    clear();
}

void ZelGraphicsScene::userAddShape(ZelXShape *, bool) {}

void ZelGraphicsScene::userRemoveShape(ZelXShape *, bool) {}

ZelXShape *ZelGraphicsScene::userFindShape(const ZelXUuid &) const
{
    return nullptr;
}

ZelXShape *ZelGraphicsScene::findShape(const ZelXUuid &id) const
{
    return m_shapes.value(id);
}

bool ZelGraphicsScene::containShape(const ZelXShape *) const
{
    return false;
}

bool ZelGraphicsScene::existInScene(const ZelXShape *) const
{
    return false;
}

void ZelGraphicsScene::removeShapePackageItem(ZelXShape *) {}

void ZelGraphicsScene::clearRemovedShapeCache() {}

QList<ZelXShape *> ZelGraphicsScene::getAllShapes() const
{
    return m_shapes.values();
}

QList<QGraphicsItem *> ZelGraphicsScene::getAllItems() const
{
    return QList<QGraphicsItem *>();
}

bool ZelGraphicsScene::hasPixmapItem() const
{
    return false;
}

QRectF ZelGraphicsScene::itemsBoundingRect() const
{
    return QRectF();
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

void ZelGraphicsScene::addShapeGroupItem(ZelXShape *) {}

void ZelGraphicsScene::removeShapeGroupItem(ZelXShape *) {}

ZelXShapeGroup *ZelGraphicsScene::getShapeGroupData(const ZelXUuid &id) const
{
    return m_groups.value(id);
}

void ZelGraphicsScene::updateZValueRange(int z)
{
    m_maxZValue = qMax(m_maxZValue, z);
    m_minZValue = qMin(m_minZValue, z);
}

void ZelGraphicsScene::changeNormalizeFactor(double factorX, double factorY)
{
    m_normalizeFactorX = factorX;
    m_normalizeFactorY = factorY;
}

void ZelGraphicsScene::addModifiedItem(ZelXShape *) {}

void ZelGraphicsScene::addModifiedItems(const QList<ZelXShape *> &shapes)
{
    for (ZelXShape *shape : shapes)
        addModifiedItem(shape);
}

void ZelGraphicsScene::setIsDataModified(bool modified)
{
    m_isDataModified = modified;
    if (m_dataModifiedNotice)
        emit dataModified(items().size());
}

QList<ZelXShape *> ZelGraphicsScene::getSelectedCopyItems() const
{
    return QList<ZelXShape *>();
}

void ZelGraphicsScene::clearSelectionZelx() {}

void ZelGraphicsScene::selectAllShapesZelx() {}

void ZelGraphicsScene::removeSelectedZelx() {}

void ZelGraphicsScene::removeSelected() {}

ZelGraphicsView *ZelGraphicsScene::getFirstView() const
{
    return nullptr;
}

QWidget *ZelGraphicsScene::getParentWidget() const
{
    return nullptr;
}

QRectF ZelGraphicsScene::getBackgroundPixmapBoundingRect() const
{
    return m_backgroundItem ? m_backgroundItem->boundingRect() : QRectF();
}

BoardStatusManager *ZelGraphicsScene::getBoardStatusManager() const
{
    return nullptr;
}

void ZelGraphicsScene::setBoardStatusManager(BoardStatusManager *) {}

void ZelGraphicsScene::setPerformanceStatistics(const QPointer<PerformanceStatistics> &statistics)
{
    m_performanceStatistics = statistics;
}

BuriedPointManager *ZelGraphicsScene::getBuriedPointManager() const
{
    return nullptr;
}

void ZelGraphicsScene::setBuriedPointManager(BuriedPointManager *) {}

MoleDataManager *ZelGraphicsScene::getMoleDataManager() const
{
    return nullptr;
}

void ZelGraphicsScene::setMoleDataManager(MoleDataManager *) {}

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
    return QGraphicsScene::event(event);
}
