#include "multioperate/zelscenecontrol.h"

#include "multioperate/achoritemmanager.h"
#include "multioperate/itemzvaluehelper.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "zelgraphicsscene.h"

#include <QPainterPath>

ZelSceneControl::ZelSceneControl(ZelGraphicsScene *scene, ZelGraphicsView *view, QGraphicsItem *parent)
    : QGraphicsItem(parent)
    , m_scene(scene)
    , m_view(view)
    , m_selectedManager(new SelectedManager(this, view))
    , m_operate(std::make_unique<MultiOperate>(scene, view))
{
    // Above everything: without hover and buttons it takes nothing away from the items.
    setAcceptHoverEvents(false);
    setAcceptedMouseButtons(Qt::NoButton);
    QGraphicsItem::setZValue(ItemZValueHelper::sceneControlZValue());
    if (scene)
        scene->addItem(this);
    initContextMenu();
}

ZelSceneControl::~ZelSceneControl() = default;

QRectF ZelSceneControl::boundingRect() const
{
    return {};
}

QPainterPath ZelSceneControl::shape() const
{
    return {};
}

void ZelSceneControl::paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) {}

SelectedManager *ZelSceneControl::getSelectedManager() const
{
    return m_selectedManager;
}

MultiOperate *ZelSceneControl::getOperate() const
{
    return m_operate.get();
}

MattingManager *ZelSceneControl::getMattingManager() const
{
    return nullptr;
}

AchorItemManager *ZelSceneControl::getAchorItemManager() const
{
    return m_shapeHandles;
}

SuperGraphicsAchorItemManager *ZelSceneControl::getSuperGraphicsAchorItemManager() const
{
    return m_groupHandles;
}

void ZelSceneControl::setSelectedData(QList<ZelXShape *>, bool) {}

void ZelSceneControl::setSelectedAll() {}

void ZelSceneControl::clearSelectedItems() {}

QList<ZelXShape *> ZelSceneControl::getSelectedData() const
{
    return {};
}

QList<ZelXShape *> ZelSceneControl::getOperateData() const
{
    return {};
}

QList<ZelXShape *> ZelSceneControl::getSelectedAllData() const
{
    return {};
}

QRectF ZelSceneControl::getSelectedRange() const
{
    return {};
}

bool ZelSceneControl::isLockAll() const
{
    return false;
}

QList<ZelXShape *> ZelSceneControl::deleteUIItem(QList<QGraphicsItem *>) const
{
    return {};
}

void ZelSceneControl::removeDatas(QList<ZelXShape *>) {}

void ZelSceneControl::deleteSelected() {}

void ZelSceneControl::updateSelectedData(bool) {}

void ZelSceneControl::updateUI(ZelXShape *) {}

void ZelSceneControl::updateLockStatus() {}

void ZelSceneControl::updateLockedSelectedSymbol(ZelXShape *) {}

bool ZelSceneControl::hasOperate(QPointF) const
{
    return false;
}

void ZelSceneControl::updateRange() {}

void ZelSceneControl::updateCursorStyle() {}

QList<ZelXShape *> ZelSceneControl::getOperatingData() const
{
    return {};
}

QList<ZelXShape *> ZelSceneControl::handleSelectedData(const QList<ZelXShape *> &) const
{
    return {};
}

void ZelSceneControl::setTmpSelectedData(const QList<ZelXShape *> &) {}

ZelXShape *ZelSceneControl::getTopShape(const QList<ZelXShape *> &, bool) const
{
    return nullptr;
}

ZelXShape *ZelSceneControl::getTopItem(const QList<ZelXShape *> &)
{
    return nullptr;
}
