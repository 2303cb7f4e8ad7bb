// The floating menu: when it shows, with which buttons, and where.

#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "multioperate/selectionhandles.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshapegroup.h"

#include <QHash>

#include <algorithm>
#include <typeinfo>

namespace {

using Menu = ZelGraphicsContextMenu;

/** What the menu offers for a single item, beside what it offers for every item here. */
struct ItemButtons
{
    // All off by default, so the empty entries for audio and video offer no more than layer, copy,
    // delete and, for a teacher, the lock. The short forms in buttonsOf() depend on the order of
    // these fields.
    bool border = false;
    bool fill = false;
    bool font = false;
    bool lockSize = false;
};

// Null for a type that is not in the table, and showMenuItems() then shows no button at all for
// the item. A new type therefore needs an entry here to get a menu.
const ItemButtons *buttonsOf(const ZelXShape *shape)
{
    constexpr ItemButtons Closed{true, true, false, true};
    constexpr ItemButtons Ink{true, false, false, false};
    constexpr ItemButtons Picture{false, false, false, true};
    // Built at the first call and not changed afterwards, so the returned pointers into it stay
    // valid.
    static const QHash<int, ItemButtons> buttons{
        {ShapeRectangle, Closed},
        {ShapeCircle, Closed},
        {ShapeEllipse, Closed},
        {ShapeTriangle, Closed},
        {ShapePolygon, Closed},
        {ShapeGroup, Closed},
        {ShapeLine, {true, false, false, true}},
        {ShapeStroke, Ink},
        {ShapeHighlighter, Ink},
        {ShapePressureStroke, Ink},
        {ShapeText, {false, false, true, false}},
        {ShapePicture, Picture},
        {ShapeGradeSticker, Picture},
        {ShapeAudio, {}},
        {ShapeVideo, {}},
    };
    const auto found = buttons.constFind(shape->getType());
    return found == buttons.constEnd() ? nullptr : &*found;
}

/** Several items can be locked, unless all are of one kind that is not offered together. */
bool canLockTogether(const QList<ZelXShape *> &items)
{
    // The list must not be empty. Two audio items can't be locked together, but an audio item and
    // a picture can, since their types differ; pictures can in either case.
    const int type = items.first()->getType();
    const bool isOffered = type != ShapePolygon && type != ShapeArc && type != ShapeGradeSticker &&
                           type != ShapeAudio && type != ShapeVideo;
    return isOffered ||
           std::any_of(items.begin(), items.end(), [type](const ZelXShape *shape) { return shape->getType() != type; });
}

/** Lines of the shape catalogue have nothing to fill. */
bool isCatalogueLine(const ZelXShape *shape)
{
    // Needed because the table allows a fill for groups in general. Items that are no group give
    // null and are not meant here.
    const auto *group = dynamic_cast<const ZelXShapeGroup *>(shape);
    return group && (group->getShapeLibType() == 1003 || group->getShapeLibType() == 2201);
}

/** Emoji and homework marks have no background that could be removed. */
bool hasBackground(const ZelXShape *shape)
{
    // Whatever is not a pixmap has no background in this sense either, so only pictures get as far
    // as the test of their kind.
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    if (!picture)
        return false;
    const quint32 kind = picture->getPixmapKind();
    return kind != ZelXPixmap::KindEmoji && kind != GradeRight && kind != GradeWrong && kind != GradeHalfRight;
}

} // namespace

ZelGraphicsContextMenu *ZelSceneControl::getContextMenu() const
{
    return m_contextMenu.get();
}

void ZelSceneControl::initContextMenu()
{
    m_contextMenu = std::make_unique<ZelGraphicsContextMenu>(m_view);
    const Menu *menu = m_contextMenu.get();
    connect(menu, &Menu::clickClose, this, &ZelSceneControl::clickClose);
    connect(menu, &Menu::clickBorderColor, this, &ZelSceneControl::clickBorderColor);
    connect(menu, &Menu::clickBorderWidth, this, &ZelSceneControl::clickBorderWidth);
    connect(menu, &Menu::clickLineStyle, this, &ZelSceneControl::clickLineStyle);
    connect(menu, &Menu::clickFillColor, this, &ZelSceneControl::clickFillColor);
    connect(menu, &Menu::clickFontColor, this, &ZelSceneControl::clickFontColor);
    connect(menu, &Menu::clickFontSize, this, &ZelSceneControl::clickFontSize);
    connect(menu, &Menu::clickLockAll, this, &ZelSceneControl::clickLockAll);
    connect(menu, &Menu::clickLockSize, this, &ZelSceneControl::clickLockSize);
    connect(menu, &Menu::clickCopy, this, &ZelSceneControl::clickCopy);
    connect(menu, &Menu::clickDelete, this, &ZelSceneControl::clickDelete);
    connect(menu, &Menu::clickMatting, this, &ZelSceneControl::onClickMatting);
    connect(menu, &Menu::clickLayerUp, this, &ZelSceneControl::clickLayerUp);
    connect(menu, &Menu::clickLayerDown, this, &ZelSceneControl::clickLayerDown);
    connect(menu, &Menu::clickLayerTop, this, &ZelSceneControl::clickLayerTop);
    connect(menu, &Menu::clickLayerBottom, this, &ZelSceneControl::clickLayerBottom);
    // The scene remembers whether the menu was open, so a control created later starts with it
    // open again.
    if (m_scene && m_scene->isShowMenu())
        openContextMenu(true);
}

void ZelSceneControl::openContextMenu(bool persist)
{
    // Being in a scene is what tells an open menu from a closed one. Taking the control as parent
    // puts the menu into the control's scene, and closeContextMenu() undoes this.
    if (!m_contextMenu->scene()) {
        m_contextMenu->setParentItem(this);
        m_showMenu = true;
        if (persist)
            m_scene->setShowMenu(true);
    }
    // Also done for a menu that is already open, as it may have been hidden for the time of a drag
    // or a pinch.
    showContextMenu();
}

void ZelSceneControl::closeContextMenu(bool persist)
{
    hideContextMenu();
    if (!m_contextMenu->scene())
        return;
    // Without a parent the menu is still a top-level item of the scene, so it has to be removed as
    // well. Qt leaves a removed item to the caller, and m_contextMenu goes on owning it for the
    // next opening.
    m_contextMenu->setParentItem(nullptr);
    m_scene->removeItem(m_contextMenu.get());
    m_showMenu = false;
    if (persist)
        m_scene->setShowMenu(false);
}

void ZelSceneControl::showMenu(bool show, bool)
{
    if (show)
        openContextMenu(true);
    else
        closeContextMenu(true);
}

// Lifts the hiding, which is not the same as showing: the menu still stays away without a
// selection or without useful buttons. hideContextMenu() keeps it away until this is called again,
// even when its buttons are updated in between.
void ZelSceneControl::showContextMenu()
{
    m_isMenuHidden = false;
    updateMenuVisibility();
}

void ZelSceneControl::hideContextMenu()
{
    m_isMenuHidden = true;
    updateMenuVisibility();
}

void ZelSceneControl::updateMenuVisibility()
{
    // With nothing but the cross in it, the bar is of no use.
    const bool hasButtons = m_contextMenu->getVisibleMenuItems().size() > 1;
    if (m_isMenuHidden || m_selected.isEmpty() || !hasButtons)
        m_contextMenu->hideMenu();
    else
        m_contextMenu->show();
}

// Its buttons

void ZelSceneControl::updateContextMenu()
{
    // All buttons are hidden first, so showMenuItems() only has to switch on what is offered and
    // may return early. The layout comes before the place, because the size of the bar depends on
    // its buttons, and the visibility comes last, because it counts them.
    if (!m_selected.isEmpty()) {
        m_contextMenu->hideAllItems();
        showMenuItems(getOperatingData());
        m_contextMenu->relayout();
        updateContextMenuPos();
    }
    updateMenuVisibility();
}

void ZelSceneControl::showMenuItems(const QList<ZelXShape *> &items)
{
    const bool isTeacher = m_scene->hasTeacherAuthority();
    // Leaves all buttons hidden, and updateMenuVisibility() then hides the whole bar.
    if (isLockAll() && !isTeacher)
        return; // what is locked belongs to the teacher
    const ZelXShape *single = items.size() == 1 ? items.first() : nullptr;
    const ItemButtons *buttons = single ? buttonsOf(single) : nullptr;
    // A single item without an entry in the table gets nothing, not even copy or delete. A student
    // gets nothing for a grade sticker.
    if (single && (!buttons || (single->getType() == ShapeGradeSticker && !isTeacher)))
        return;

    const auto areAll = [&items](auto isSo) { return std::all_of(items.begin(), items.end(), isSo); };
    const auto show = [this](int id, bool on) { m_contextMenu->setItemVisible(id, on); };
    for (int id : {Menu::ItemLayer, Menu::ItemCopy, Menu::ItemDelete})
        show(id, true);
    // For several items border, fill, font and matting stay hidden, as updateContextMenu() left
    // them.
    if (buttons) {
        show(Menu::ItemBorder, buttons->border);
        show(Menu::ItemFill, buttons->fill && !isCatalogueLine(single));
        show(Menu::ItemFont, buttons->font);
        const QPointer<Model> model = Model::getInstance();
        // A host's own way to the cloud needs no address.
        const ZelPainterBase::ZelWebProxy *proxy = m_view->getWebProxy();
        // typeid compares the exact class of the object, so a proxy of another class counts as the
        // host's own, even one derived from ZelXWebProxyHalvion. With that class itself, or
        // without a proxy, an address must be set.
        const bool hasCloud = (proxy && typeid(*proxy) != typeid(ZelXWebProxyHalvion)) ||
                              !ZelEngine::CoreEngine::instance()->webApiBase().isEmpty();
        // Among students only the leader of a group may remove a background. Without a model
        // nobody but a teacher may.
        const bool mayRemove = hasCloud && (isTeacher || (model && model->isGroupLeader()));
        show(Menu::ItemMatting, mayRemove && hasBackground(single));
    }
    const bool isHomework = !m_view->isInClassroom() && m_view->getBoardUseType() == UseHomework;
    // Locks are offered to teachers only, and not on a homework board outside the classroom.
    if (isTeacher && !isHomework) {
        show(Menu::ItemLockAll, single || canLockTogether(items));
        // For a single item the table decides. Several items must all be pictures: three pictures
        // get the button, two pictures and a line don't.
        show(Menu::ItemLockSize, buttons ? buttons->lockSize : areAll([](const ZelXShape *shape) {
                 return shape->getType() == ShapePicture;
             }));
    }

    // An item counts as locked in the menu only if all are. For a mixed selection the lock is
    // therefore shown as open.
    m_contextMenu->updateItemStates(areAll([](const ZelXShape *shape) { return shape->isLockAll(); }),
                                    areAll([](const ZelXShape *shape) { return shape->isLockSize(); }),
                                    getTopItem(items));
    // A text being inserted may differ from what the menu showed last, so its text items are read
    // again from it.
    if (single && single == m_view->getInsertText())
        m_contextMenu->refreshTextItems(items.first());
}

void ZelSceneControl::updateButtonsAndMenu()
{
    // Buttons first: the menu takes its place from the anchor of the handles.
    updateButtons(true);
    updateContextMenu();
}

void ZelSceneControl::setMattingBtnEnabled(bool on)
{
    m_contextMenu->setMattingBtnEnabled(on);
}

std::vector<int> ZelSceneControl::getVisibleMenuItems() const
{
    // A closed menu keeps its list of buttons, so the list is only passed on while the menu is
    // open.
    return m_contextMenu->isOpen() ? m_contextMenu->getVisibleMenuItems() : std::vector<int>();
}

// Its place

void ZelSceneControl::updateContextMenuPos()
{
    // Without handles the menu stays where it was. The visible part of the scene is passed along
    // with the anchor, so the place depends on both and has to be worked out again after
    // scrolling.
    if (const SelectionHandles *shown = handles())
        m_contextMenu->setPosition(shown->menuAnchor(), m_view->getVisibleSceneRect());
}

void ZelSceneControl::currentPageChanged(double)
{
    // Popups are closed first, since the visible part of the scene has changed and the bar is
    // about to move.
    m_contextMenu->hideAllPopups();
    updateContextMenuPos();
}

bool ZelSceneControl::isShowMenu()
{
    return m_contextMenu->isOpen();
}

bool ZelSceneControl::isDrawingMenu() const
{
    // Turning, scaling and pinching are not among these, so the answer is false while the items
    // change. The handles clear m_showMenu for items that have no menu.
    const bool isAtRest =
        m_status == StatusSelected || m_status == StatusRubberBandPressed || m_status == StatusRubberBand;
    return m_showMenu && isAtRest && !m_selected.isEmpty();
}

bool ZelSceneControl::menuContainsPt(QPointF scenePoint) const
{
    // A point can lie within the menu and still be meant for the board. The menu decides that, and
    // the point is then not counted as its own.
    return !m_selected.isEmpty() && m_contextMenu->containsPt(scenePoint) && !m_contextMenu->isBoardMeant(scenePoint);
}

bool ZelSceneControl::menuButtonContainsPt(QPointF scenePoint) const
{
    const SelectionHandles *shown = handles();
    return shown && shown->menuButtonContains(scenePoint) && !m_contextMenu->isBoardMeant(scenePoint);
}

void ZelSceneControl::closePopupsBeside(QPointF scenePoint)
{
    // A press inside the menu must leave the popups open, or they would be gone before their own
    // buttons could react.
    if (!m_contextMenu->containsPt(scenePoint))
        m_contextMenu->hideAllPopups();
}

void ZelSceneControl::clickMenuButton()
{
    // The status comes first, so that menu and handles are updated for a selection at rest.
    // openContextMenu() may show the bar with the buttons it had before, and updateContextMenu()
    // then chooses them for the current items.
    setCurrentStatus(StatusSelected);
    openContextMenu(true);
    updateContextMenu();
    secondaryEditorBuriedPoint(BuriedPointManager::EditUnfold);
}
