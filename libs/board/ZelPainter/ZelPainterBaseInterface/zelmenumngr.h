#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPixmap>
#include <QPointer>

class ItemModifyLayerInterface;
class ZelColorPickerWidget;
class ZelFontBox;
class ZelGraphicsView;

namespace ZelPainterBase {

class ZelMenuItem;

/**
 * Makes what the menu of a selected item shows on an X board. The menu owns buttons, the view popups. For everything
 * that is null the menu makes its own.
 */
class ZELPAINTER_EXPORT ZelMenuMngr : public QObject
{
    Q_OBJECT

public:
    ZelMenuMngr();
    ~ZelMenuMngr() override;

    // Popups
    virtual QPointer<ZelFontBox> createFmModfiyColor(::ZelGraphicsView *) { return {}; }
    virtual QPointer<ZelFontBox> createFmModfiyFillColor(::ZelGraphicsView *) { return {}; }
    virtual QPointer<ZelFontBox> createFmModfiyText(::ZelGraphicsView *) { return {}; }
    virtual QPointer<ItemModifyLayerInterface> createFmModfiyLayer(::ZelGraphicsView *) { return {}; }
    virtual QPointer<ZelColorPickerWidget> creatColorPick(::ZelGraphicsView *) { return {}; }

    // Buttons
    virtual QPointer<ZelMenuItem> createMenuItemOpen() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemClose() { return {}; }
    /** For any colour of the outline. Without it there is no such button. */
    virtual QPointer<ZelMenuItem> createMenuItemChangeDrawColor() { return {}; }
    /** The same for the filling. */
    virtual QPointer<ZelMenuItem> creatMenuItemChangeMoreFillColor() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemChangeMoreOnlyOneColor() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemFontColor() { return {}; }
    /** Stands beside the button for the text's colour, and shows its size. */
    virtual QPointer<ZelMenuItem> createMenuItemFontSize() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemBorderColor() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemFillColor() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemText() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemLockAll() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemLockSize() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemLayer() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemCopy() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemDelete() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemMatting() { return {}; }
    virtual QPointer<ZelMenuItem> createMenuItemSpacer() { return {}; }

    virtual QPixmap getBackgroundImage() { return {}; }
};

} // namespace ZelPainterBase
