/*
 * Replaces the factory methods of ZelMenuMngr, so that a homework board gets entries of its own
 * and any other board gets null. The view behind m_view decides at each call, through isHomework,
 * and the private helpers share that test and the set-up. The class keeps none of the objects it
 * makes.
 */
#pragma once

#include "ZelPainterBaseInterface/zelmenumngr.h"

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/** Makes the white menu of homework boards. In the classroom the menu has its own dark buttons. */
class ZELPAINTER_EXPORT ZelXMenuMngr : public ZelPainterBase::ZelMenuMngr
{
    Q_OBJECT

public:
    explicit ZelXMenuMngr(QPointer<ZelPainterBase::ZelGraphicsViewBase> view);
    ~ZelXMenuMngr() override;

    using MenuItem = QPointer<ZelPainterBase::ZelMenuItem>;

    QPointer<ItemModifyLayerInterface> createFmModfiyLayer(ZelGraphicsView *view) override;
    QPointer<ZelColorPickerWidget> creatColorPick(ZelGraphicsView *view) override;

    MenuItem createMenuItemOpen() override;
    MenuItem createMenuItemClose() override;
    MenuItem createMenuItemChangeDrawColor() override;
    MenuItem creatMenuItemChangeMoreFillColor() override;
    MenuItem createMenuItemChangeMoreOnlyOneColor() override;
    MenuItem createMenuItemFontColor() override;
    MenuItem createMenuItemFontSize() override;
    MenuItem createMenuItemBorderColor() override;
    MenuItem createMenuItemFillColor() override;
    MenuItem createMenuItemText() override;
    MenuItem createMenuItemLockAll() override;
    MenuItem createMenuItemLockSize() override;
    MenuItem createMenuItemLayer() override;
    MenuItem createMenuItemCopy() override;
    MenuItem createMenuItemDelete() override;
    MenuItem createMenuItemMatting() override;
    MenuItem createMenuItemSpacer() override;

    QPixmap getBackgroundImage() override;

private:
    bool isHomework() const;
    /** Null in the classroom. */
    template <typename Item>
    Item *makeItem() const;
    // The defaults fit entries without a selected icon: the close entry passes one name and gets
    // an empty one and "unusable" for the rest. The layer entry replaces the first default, the
    // lock entries both.
    MenuItem makeIconItem(const char *icon, const char *selected = "", const char *selectedUnusable = "unusable") const;
    // True sets the entry up for the border, false for the fill.
    MenuItem makeColorItem(bool isBorder) const;

    // Turns null when the view is deleted. From then on isHomework is false and nothing more is
    // made.
    const QPointer<ZelPainterBase::ZelGraphicsViewBase> m_view;
};
