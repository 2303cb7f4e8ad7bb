#include "multioperate/zelscenecontrol.h"

#include "multioperate/itemzvaluehelper.h"
#include "multioperate/selectedmanager.h"
#include "zelgraphicsscene.h"

#include <QPainterPath>

ZelSceneControl::ZelSceneControl(ZelGraphicsScene *scene, ZelGraphicsView *view, QGraphicsItem *parent)
    : QGraphicsItem(parent)
    , m_selectedManager(new SelectedManager(this, view))
    , m_scene(scene)
    , m_view(view)
{
    // Above everything: without hover and buttons it takes nothing away from the items.
    setAcceptHoverEvents(false);
    setAcceptedMouseButtons(Qt::NoButton);
    QGraphicsItem::setZValue(ItemZValueHelper::sceneControlZValue());
    if (scene)
        scene->addItem(this);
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
    return nullptr;
}

ZelGraphicsContextMenu *ZelSceneControl::getContextMenu() const
{
    return nullptr;
}

MattingManager *ZelSceneControl::getMattingManager() const
{
    return nullptr;
}

AchorItemManager *ZelSceneControl::getAchorItemManager() const
{
    return nullptr;
}

SuperGraphicsAchorItemManager *ZelSceneControl::getSuperGraphicsAchorItemManager() const
{
    return nullptr;
}

void ZelSceneControl::setSelectedData(QList<ZelXShape *>, bool) {}

void ZelSceneControl::setSelectedAll() {}

void ZelSceneControl::clearSelectedItems() {}

QList<ZelXShape *> ZelSceneControl::getSelectedData() const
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

void ZelSceneControl::mousePressSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::mousePressSelectText(const ZelXGesturePoint &, ZelXShape *) {}

void ZelSceneControl::mouseMoveSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::mouseReleaseSelect(const ZelXGesturePoint &) {}

void ZelSceneControl::setCopyStatus(bool, QPointF) {}

bool ZelSceneControl::overrideKeyPressEvent(QKeyEvent *)
{
    return true;
}

bool ZelSceneControl::overrideKeyReleaseEvent(QKeyEvent *)
{
    return true;
}

void ZelSceneControl::stopOperation() {}

bool ZelSceneControl::isShowMenu()
{
    return false;
}

bool ZelSceneControl::menuContainsPt(QPointF) const
{
    return false;
}

bool ZelSceneControl::menuButtonContainsPt(QPointF) const
{
    return false;
}

void ZelSceneControl::clickMenuButton() {}

void ZelSceneControl::hideContextMenu() {}

std::vector<int> ZelSceneControl::getVisibleMenuItems() const
{
    return {};
}

void ZelSceneControl::setMattingBtnEnabled(bool) {}

void ZelSceneControl::setIsHomework(bool) {}

void ZelSceneControl::initText() {}

void ZelSceneControl::insertText(ZelXShape *) {}

void ZelSceneControl::updateText(ZelXShape *) {}

void ZelSceneControl::clearText() {}

void ZelSceneControl::finishAll() {}

void ZelSceneControl::clickLayerUp() {}

void ZelSceneControl::clickLayerDown() {}

void ZelSceneControl::clickLayerTop() {}

void ZelSceneControl::clickLayerBottom() {}

void ZelSceneControl::gestureScaleStart() {}

void ZelSceneControl::gestureScaling(double) {}

void ZelSceneControl::gestureScaleFinish() {}
