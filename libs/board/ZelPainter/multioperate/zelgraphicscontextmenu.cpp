/*
 * Lays out, places and hit-tests a bar of buttons in a graphics scene, and works out which clicks
 * can have been meant for it. Buttons and popups are made once, by initMenu; later changes only
 * write wanted flags, which relayout turns into visibility and a new width. Placing needs that
 * width, works in pixels of the view and maps the result back to the scene. Questions about clicks
 * are answered from the place, part and deadline that notePointer keeps.
 */
#include "multioperate/zelgraphicscontextmenu.h"

#include "ZelBasicWidgets/zelcolorpickerwidget.h"
#include "ZelPainterBaseInterface/zelmenuitem.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "multioperate/itemmodifylayer.h"
#include "multioperate/itemzvaluehelper.h"
#include "multioperate/zelgraphicsitencorner.h"
#include "zelfontbox.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"

#include <QEvent>
#include <QGraphicsLinearLayout>
#include <QGraphicsScene>
#include <QGuiApplication>
#include <QLineF>
#include <QPainter>
#include <QStyleHints>

#include <algorithm>

namespace {

constexpr int Height = 40;
/** In ms. Whoever clicks again within this time has not looked what has come up there. */
constexpr int TimeToSee = 1000;

constexpr ZelGraphicsContextMenu::ItemId FromLeft[] = {
    ZelGraphicsContextMenu::ItemClose,   ZelGraphicsContextMenu::ItemBorder,   ZelGraphicsContextMenu::ItemFill,
    ZelGraphicsContextMenu::ItemFont,    ZelGraphicsContextMenu::ItemMatting,  ZelGraphicsContextMenu::ItemSpacer,
    ZelGraphicsContextMenu::ItemLockAll, ZelGraphicsContextMenu::ItemLockSize, ZelGraphicsContextMenu::ItemLayer,
    ZelGraphicsContextMenu::ItemCopy,    ZelGraphicsContextMenu::ItemDelete};

} // namespace

ZelGraphicsContextMenu::ZelGraphicsContextMenu(ZelGraphicsView *view)
    : m_view(view)
{
    setZValue(double(ItemZValueHelper::contextMenuZValue()) + 0.5); // covers the round button that opens it
    setCursor(ZelPainterHelper::getArrowCursor());
    setFocusPolicy(Qt::ClickFocus);
    setVisible(false);
}

/** Popups that have been shown are not the board's children any more. */
ZelGraphicsContextMenu::~ZelGraphicsContextMenu()
{
    qDeleteAll(popups());
}

void ZelGraphicsContextMenu::initMenu()
{
    // The layout is also the mark that everything exists. The look is read first because the make
    // methods use it, and popups come before the items that they are tied to.
    if (!m_layout) {
        m_isLight = m_view->usesLightLook();
        makePopups();
        makeItems();
        m_layout = new QGraphicsLinearLayout(Qt::Horizontal, this);
        m_layout->setContentsMargins(10, 6, 10, 6);
        m_layout->setSpacing(10);
        for (ItemId id : FromLeft) {
            m_layout->addItem(m_items[id]);
            if (m_companions[id])
                m_layout->addItem(m_companions[id]);
        }
    }
    // What is chosen for a text that is being typed counts for the next ones, too.
    m_fontPopup->setValueToLocal(m_view->getInsertText() && m_view->showsMenuWithTexts());
}

void ZelGraphicsContextMenu::hideAllItems()
{
    initMenu();
    m_isWanted.fill(false);
    m_isWanted[ItemClose] = true;
}

void ZelGraphicsContextMenu::setItemVisible(int id, bool visible)
{
    // Takes 0 to 8 and ignores other numbers. Close (9) is wanted in every set, and the spacer
    // (10) follows from the others in relayout.
    if (id >= ItemBorder && id <= ItemMatting)
        m_isWanted[id] = visible;
}

void ZelGraphicsContextMenu::relayout()
{
    initMenu();
    // The line needs a neighbour on its left besides the close button: fill and copy get one, copy
    // and delete alone don't.
    m_isWanted[ItemSpacer] =
        m_isWanted[ItemBorder] || m_isWanted[ItemFill] || m_isWanted[ItemFont] || m_isWanted[ItemMatting];
    for (ItemId id : FromLeft) {
        m_items[id]->setVisible(m_isWanted[id]);
        if (m_companions[id])
            m_companions[id]->setVisible(m_isWanted[id]);
    }
    m_layout->invalidate();
    adjustSize();
}

std::vector<int> ZelGraphicsContextMenu::getVisibleMenuItems() const
{
    std::vector<int> ids;
    for (ItemId id : FromLeft) {
        // Asked relative to the bar, so the list is right while the bar itself is hidden. Before
        // initMenu the pointers are null and the list stays empty.
        if (m_items[id] && m_items[id]->isVisibleTo(this))
            ids.push_back(id);
    }
    return ids;
}

void ZelGraphicsContextMenu::setPosition(const QPointF &anchor, const QRectF &visibleSceneRect)
{
    constexpr int Edge = 10;
    initMenu();
    // Kept even if the bar has to wait, since closing a popup places it again with this anchor.
    m_anchor = anchor;
    closePopupsOfOtherButtons();
    // Whoever tries several sizes finds the slider where it was, however the item grows.
    const QList<QWidget *> all = popups();
    if (std::any_of(all.begin(), all.end(), [](const QWidget *popup) { return popup->isVisible(); }))
        return;

    const double xScale = m_view->getXScale();
    const QRect visible = m_view->mapFromScene(visibleSceneRect).boundingRect() & m_view->viewport()->rect();
    const int width = int(boundingRect().width());
    // The anchor gets the middle of the bar's top edge, if there is room. With an anchor at x =
    // 780, a bar of 300 and a view of 800, the middle asks for 630, the right edge allows 800 - 10
    // - 300 = 490, and 490 is taken, as it is beyond the left limit of 10.
    const QPoint top = m_view->mapFromScene(anchor);
    // On a board narrower than the bar the left end is the one to see.
    const int x = std::max(std::min(top.x() - width / 2, visible.right() + 1 - Edge - width), visible.left() + Edge);
    setPos(m_view->mapToScene(x, top.y()));
    // Undoes the zoom, so that the width above holds in pixels: at a scale of 2 the bar is drawn
    // at half size.
    setScale(1 / xScale);
    setTransform(QTransform::fromScale(1, xScale / m_view->getYScale())); // otherwise other proportions squash it
}

/** Beside the bar the pointer may have dragged a slider beyond its end. A press there closes the popup anyway. */
void ZelGraphicsContextMenu::closePopupsOfOtherButtons()
{
    if (!sceneBoundingRect().contains(m_view->mapToScene(m_view->viewport()->mapFromGlobal(QCursor::pos()))))
        return;
    // The size beside the font button opens the same popup, so the pointer on it has to keep that
    // one open.
    const MenuItem *fontSize = m_companions[ItemFont];
    const bool isFontWanted = m_fontPopup->isVisible() && fontSize && fontSize->isHover();
    for (ItemId id : {ItemBorder, ItemFill, ItemFont, ItemLayer}) {
        const bool isWanted = button(id)->isMouseOverItemOrPopup() || (id == ItemFont && isFontWanted);
        button(id)->updatePopupPosition(isWanted);
    }
}

void ZelGraphicsContextMenu::hideMenu()
{
    hide();
    hideAllPopups();
    if (m_colorPicker)
        m_colorPicker->reject(); // the item that it was for is gone
}

void ZelGraphicsContextMenu::hideAllPopups()
{
    hideOtherPopups(nullptr);
}

void ZelGraphicsContextMenu::hideOtherPopups(const QWidget *keep)
{
    for (QWidget *popup : popups()) {
        if (popup != keep)
            popup->hide();
    }
}

bool ZelGraphicsContextMenu::isOpen() const
{
    return scene() && isVisible();
}

bool ZelGraphicsContextMenu::containsPt(const QPointF &scenePos) const
{
    if (!isOpen())
        return false;
    if (sceneBoundingRect().contains(scenePos))
        return true;
    const QPoint global = m_view->viewport()->mapToGlobal(m_view->mapFromScene(scenePos));
    const QList<QWidget *> all = popups();
    return std::any_of(all.begin(), all.end(), [global](const QWidget *popup) {
        return popup->isVisible() && popup->rect().contains(popup->mapFromGlobal(global));
    });
}

// A click on the board that opens the bar leaves its place, its part (null) and a deadline. If a
// second press 300 ms later finds a button at that place, the part has changed within the time and
// the click is ignored. Ignored events renew nothing, so the time runs from the first click, and a
// press after it counts.
void ZelGraphicsContextMenu::notePointer(const ZelXGesturePoint &point)
{
    const QPointF scenePos = m_view->transPtFromGesture2Scene(point);
    const bool isPress = point.status() == PointPress;
    if (isPress)
        m_isClickIgnored = !m_timeToSee.hasExpired() && hasComeUpAt(scenePos);
    else if (!isAtPointerPlace(scenePos))
        m_isClickIgnored = false; // it has become a drag
    if (m_isClickIgnored)
        return; // or the time would never end for whoever goes on clicking
    // Not set at the release, so that what comes up between press and release counts as new.
    if (isPress)
        m_pressedPart = partAt(scenePos);
    m_pointerPlace = m_view->mapFromScene(scenePos);
    m_timeToSee.setRemainingTime(TimeToSee);
}

bool ZelGraphicsContextMenu::isNewAt(const QPointF &scenePos) const
{
    // The flag keeps the answer the same up to the release of an ignored click, even if the time
    // runs out in between.
    return (m_isClickIgnored || !m_timeToSee.hasExpired()) && hasComeUpAt(scenePos);
}

/** Since the pointer was there. */
bool ZelGraphicsContextMenu::hasComeUpAt(const QPointF &scenePos) const
{
    if (!isAtPointerPlace(scenePos))
        return false;
    const QGraphicsItem *part = partAt(scenePos);
    // After a press on the round button the stored part is the bar itself: its ground there is not
    // new, but a button of it is.
    return part && part != m_pressedPart;
}

bool ZelGraphicsContextMenu::isAtPointerPlace(const QPointF &scenePos) const
{
    const int reach = QGuiApplication::styleHints()->touchDoubleTapDistance();
    return QLineF(m_pointerPlace, m_view->mapFromScene(scenePos)).length() <= reach;
}

bool ZelGraphicsContextMenu::isBoardMeant(const QPointF &scenePos) const
{
    return !m_pressedPart && isNewAt(scenePos);
}

bool ZelGraphicsContextMenu::isButtonPressed() const
{
    return m_pressedPart && m_pressedPart != this;
}

/** A button of the open bar. The bar itself stands for its ground and for the round button. Null beside them. */
const QGraphicsItem *ZelGraphicsContextMenu::partAt(const QPointF &scenePos) const
{
    const QGraphicsItem *item = m_view->itemAt(m_view->mapFromScene(scenePos));
    if (containsPt(scenePos))
        return item;
    const auto *handle = dynamic_cast<const ZelGraphicsItenCorner *>(item);
    return handle && handle->kind() == ZelGraphicsItenCorner::MenuButton ? this : nullptr;
}

void ZelGraphicsContextMenu::setTextFocus(QGraphicsItem *text)
{
    initMenu();
    // A click seeks its focus from the item that was hit, so each button needs the proxy as well
    // as the bar. Null takes the proxies away.
    setFocusProxy(text);
    for (ItemId id : FromLeft) {
        m_items[id]->setFocusProxy(text);
        if (m_companions[id])
            m_companions[id]->setFocusProxy(text);
    }
}

QRectF ZelGraphicsContextMenu::boundingRect() const
{
    QRectF rect = QGraphicsWidget::boundingRect();
    rect.setHeight(Height);
    return rect;
}

void ZelGraphicsContextMenu::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QPixmap &picture = m_background;
    const QRectF bar = boundingRect();
    // The round ends keep their proportions.
    const double end = bar.height();
    // The ends of the picture are squares of its height. Of 400 by 160, the outer 160 on either
    // side become the ends of the bar, and the 80 between are stretched over the rest.
    const double source = picture.height();
    painter->save();
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->drawPixmap(QRectF(bar.left(), bar.top(), end, end), picture, QRectF(0, 0, source, source));
    painter->drawPixmap(QRectF(bar.right() - end, bar.top(), end, end), picture,
                        QRectF(picture.width() - source, 0, source, source));
    painter->drawPixmap(QRectF(bar.left() + end, bar.top(), bar.width() - 2 * end, end), picture,
                        QRectF(source, 0, picture.width() - 2 * source, source));
    painter->restore();
}

bool ZelGraphicsContextMenu::eventFilter(QObject *watched, QEvent *event)
{
    // The filter sits on the popups, not on the widgets in them, which therefore get their clicks
    // first; what reaches the popup itself ends here.
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
        return true; // the board lies below the popups
    default:
        return QGraphicsWidget::eventFilter(watched, event);
    }
}

QList<QWidget *> ZelGraphicsContextMenu::popups() const
{
    QList<QWidget *> all{m_borderPopup, m_fillPopup, m_fontPopup, m_layerPopup};
    all.removeAll(nullptr);
    return all;
}
