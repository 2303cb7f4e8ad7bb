/*
 * Builds the menu entries of homework boards and gives null for the others. The entries come from
 * makeItem, which asks the view for its look at the moment of the call; makeIconItem and
 * makeColorItem add the set-up that several entries share. The colour picker, the modify layer and
 * the background picture make the same test themselves. Callers have to expect null from every
 * factory method.
 */
#include "ZelBaseSupport/zelxmenumngr.h"

#include "ZelBaseSupport/zelhomeworkmenu.h"
#include "ZelBasicWidgets/zelcolorpickerwidget.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "multioperate/itemmodifylayer.h"

using namespace ZelHomeworkMenu;
using MenuItem = ZelXMenuMngr::MenuItem;

ZelXMenuMngr::ZelXMenuMngr(QPointer<ZelPainterBase::ZelGraphicsViewBase> view)
    : m_view(view)
{}

ZelXMenuMngr::~ZelXMenuMngr() = default;

bool ZelXMenuMngr::isHomework() const
{
    // The answer is not kept. When the look of the board changes, entries made before stay as they
    // are, and only those asked for afterwards follow.
    return m_view && m_view->usesLightLook();
}

// The body can stand here, outside the header, because the template is private and called from
// this file only.
template <typename Item>
Item *ZelXMenuMngr::makeItem() const
{
    // Each call makes a new object without a parent. The QPointer it ends up in only watches it,
    // so whoever takes the entry has to see to its deletion.
    return isHomework() ? new Item : nullptr;
}

MenuItem ZelXMenuMngr::makeIconItem(const char *icon, const char *selected, const char *selectedUnusable) const
{
    auto *item = makeItem<ZelMenuItemDefault>();
    // Null outside homework, so there is nothing to set up. The other methods that adjust an entry
    // test for the same reason.
    if (item)
        item->setIconFiles(QStringLiteral("homework"), icon, selected, selectedUnusable);
    return item;
}

MenuItem ZelXMenuMngr::makeColorItem(bool isBorder) const
{
    auto *item = makeItem<ZelMenuItemDefault>();
    if (item)
        item->setIsBorder(isBorder);
    return item;
}

QPointer<ItemModifyLayerInterface> ZelXMenuMngr::createFmModfiyLayer(ZelGraphicsView *view)
{
    return isHomework() ? new ItemModifyLayerHw(view) : nullptr;
}

QPointer<ZelColorPickerWidget> ZelXMenuMngr::creatColorPick(ZelGraphicsView *view)
{
    return isHomework() ? new ZelColorPickerWidget(1.0, view, true) : nullptr;
}

MenuItem ZelXMenuMngr::createMenuItemOpen()
{
    const QString picture = QStringLiteral(":/images/homework/menubutton.svg");
    auto *item = makeItem<ZelMenuItemDefault>();
    // All four icons are the same picture, so this button looks alike whichever of them is shown.
    if (item)
        item->setIcons(picture, picture, picture, picture);
    return item;
}

MenuItem ZelXMenuMngr::createMenuItemClose()
{
    return makeIconItem("menuitemclose");
}

MenuItem ZelXMenuMngr::createMenuItemChangeDrawColor()
{
    return makeIconItem("fontbox/changeColor_more");
}

MenuItem ZelXMenuMngr::creatMenuItemChangeMoreFillColor()
{
    // A second object with the same icon, not the same entry twice, so both can be in use at once.
    return createMenuItemChangeDrawColor();
}

MenuItem ZelXMenuMngr::createMenuItemChangeMoreOnlyOneColor()
{
    // Set up exactly as createMenuItemBorderColor does it; a change to one does not reach the
    // other.
    return makeColorItem(true);
}

MenuItem ZelXMenuMngr::createMenuItemFontColor()
{
    return makeItem<ZelFontColorItem>();
}

MenuItem ZelXMenuMngr::createMenuItemFontSize()
{
    return makeItem<ZelFontSizeItem>();
}

MenuItem ZelXMenuMngr::createMenuItemBorderColor()
{
    return makeColorItem(true);
}

MenuItem ZelXMenuMngr::createMenuItemFillColor()
{
    return makeColorItem(false);
}

MenuItem ZelXMenuMngr::createMenuItemText()
{
    return makeItem<ZelMenuItemDefault>();
}

MenuItem ZelXMenuMngr::createMenuItemLockAll()
{
    return makeIconItem("menuitemlockall", "selected", "selectedunusable");
}

MenuItem ZelXMenuMngr::createMenuItemLockSize()
{
    return makeIconItem("menuitemlocksize", "selected", "selectedunusable");
}

MenuItem ZelXMenuMngr::createMenuItemLayer()
{
    return makeIconItem("menuitemlayer", "selected");
}

MenuItem ZelXMenuMngr::createMenuItemCopy()
{
    return makeIconItem("menuitemcopy");
}

MenuItem ZelXMenuMngr::createMenuItemDelete()
{
    return makeIconItem("menuitemdelete");
}

MenuItem ZelXMenuMngr::createMenuItemMatting()
{
    auto *item = makeItem<ZelMenuItemDefault>();
    if (item)
        item->setMattingIcons(true);
    return item;
}

MenuItem ZelXMenuMngr::createMenuItemSpacer()
{
    auto *item = makeItem<ZelMenuItemSpacer>();
    // An alpha of 76 out of 255 makes the line about 30 % opaque, so the background shows through.
    if (item)
        item->setColor(QColor(58, 58, 58, 76));
    return item;
}

QPixmap ZelXMenuMngr::getBackgroundImage()
{
    // Outside homework the pixmap is null, which the caller can tell by isNull.
    return isHomework() ? QPixmap(QStringLiteral(":/images/homework/menubarbackgroundx5.png")) : QPixmap();
}
