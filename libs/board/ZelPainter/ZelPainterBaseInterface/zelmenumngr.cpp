#include "ZelPainterBaseInterface/zelmenumngr.h"

#include "ZelBasicWidgets/zelcolorpickerwidget.h"
#include "ZelPainterBaseInterface/zelmenuitem.h"
#include "multioperate/itemmodifylayer.h"
#include "zelfontbox.h"

namespace ZelPainterBase {

ZelMenuMngr::ZelMenuMngr() = default;
ZelMenuMngr::~ZelMenuMngr() = default;

QPointer<ZelFontBox> ZelMenuMngr::createFmModfiyColor(::ZelGraphicsView *)
{
    return {};
}

QPointer<ZelFontBox> ZelMenuMngr::createFmModfiyFillColor(::ZelGraphicsView *)
{
    return {};
}

QPointer<ZelFontBox> ZelMenuMngr::createFmModfiyText(::ZelGraphicsView *)
{
    return {};
}

QPointer<ItemModifyLayerInterface> ZelMenuMngr::createFmModfiyLayer(::ZelGraphicsView *)
{
    return {};
}

QPointer<ZelColorPickerWidget> ZelMenuMngr::creatColorPick(::ZelGraphicsView *)
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemOpen()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemClose()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemChangeDrawColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::creatMenuItemChangeMoreFillColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemChangeMoreOnlyOneColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemFontColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemFontSize()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemBorderColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemFillColor()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemText()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemLockAll()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemLockSize()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemLayer()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemCopy()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemDelete()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemMatting()
{
    return {};
}

QPointer<ZelMenuItem> ZelMenuMngr::createMenuItemSpacer()
{
    return {};
}

QPixmap ZelMenuMngr::getBackgroundImage()
{
    return {};
}

} // namespace ZelPainterBase
