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
    virtual QPointer<ZelFontBox> createFmModfiyColor(::ZelGraphicsView *view);
    virtual QPointer<ZelFontBox> createFmModfiyFillColor(::ZelGraphicsView *view);
    virtual QPointer<ZelFontBox> createFmModfiyText(::ZelGraphicsView *view);
    virtual QPointer<ItemModifyLayerInterface> createFmModfiyLayer(::ZelGraphicsView *view);
    virtual QPointer<ZelColorPickerWidget> creatColorPick(::ZelGraphicsView *view);

    // Buttons
    virtual QPointer<ZelMenuItem> createMenuItemOpen();
    virtual QPointer<ZelMenuItem> createMenuItemClose();
    /** For any colour of the outline. Without it there is no such button. */
    virtual QPointer<ZelMenuItem> createMenuItemChangeDrawColor();
    /** The same for the filling. */
    virtual QPointer<ZelMenuItem> creatMenuItemChangeMoreFillColor();
    virtual QPointer<ZelMenuItem> createMenuItemChangeMoreOnlyOneColor();
    virtual QPointer<ZelMenuItem> createMenuItemFontColor();
    /** Stands beside the button for the text's colour, and shows its size. */
    virtual QPointer<ZelMenuItem> createMenuItemFontSize();
    virtual QPointer<ZelMenuItem> createMenuItemBorderColor();
    virtual QPointer<ZelMenuItem> createMenuItemFillColor();
    virtual QPointer<ZelMenuItem> createMenuItemText();
    virtual QPointer<ZelMenuItem> createMenuItemLockAll();
    virtual QPointer<ZelMenuItem> createMenuItemLockSize();
    virtual QPointer<ZelMenuItem> createMenuItemLayer();
    virtual QPointer<ZelMenuItem> createMenuItemCopy();
    virtual QPointer<ZelMenuItem> createMenuItemDelete();
    virtual QPointer<ZelMenuItem> createMenuItemMatting();
    virtual QPointer<ZelMenuItem> createMenuItemSpacer();

    virtual QPixmap getBackgroundImage();
};

} // namespace ZelPainterBase
