#include "ZelPainterBase/paintparam.h"
#include "fontboxforroom.h"
#include "multioperate/boardpalette.h"
#include "multioperate/itemmodifylayer.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelxmenuitem.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

// The buttons and popups of the floating menu, and what they show of the selected item.

void ZelGraphicsContextMenu::makePopups()
{
    using Menu = ZelGraphicsContextMenu;
    m_borderPopup = makeFontBox(true, false, true);
    m_borderPopup->setValueToLocal(false);
    connect(m_borderPopup, &ZelFontBox::colorChanged, this, &Menu::clickBorderColor);
    connect(m_borderPopup, &ZelFontBox::sizeChanged, this, &Menu::clickBorderWidth);
    connect(m_borderPopup, &ZelFontBox::lineStyleChange, this, &Menu::clickLineStyle);

    m_fillPopup = makeFontBox(true, true, false);
    m_fillPopup->setValueToLocal(false);
    connect(m_fillPopup, &ZelFontBox::colorChanged, this, &Menu::clickFillColor);

    m_fontPopup = makeFontBox(false, false, false);
    m_fontPopup->setObjectName("FontBoxTextWidget");
    connect(m_fontPopup, &ZelFontBox::colorChanged, this, &Menu::clickFontColor);
    connect(m_fontPopup, &ZelFontBox::sizeChanged, this, &Menu::clickFontSize);

    if (m_isLight)
        m_layerPopup = new ItemModifyLayerHw(m_view);
    else
        m_layerPopup = new ItemModifyLayer(m_view);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerUp, this, &Menu::clickLayerUp);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerDown, this, &Menu::clickLayerDown);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerTop, this, &Menu::clickLayerTop);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerBottom, this, &Menu::clickLayerBottom);

    for (QWidget *popup : popups()) {
        popup->installEventFilter(this);
        popup->hide();
    }
}

FontBoxForRoom *ZelGraphicsContextMenu::makeFontBox(bool chalk, bool fillMode, bool lineStyleRow)
{
    auto *popup = new FontBoxForRoom(chalk, false, m_view, false, fillMode, lineStyleRow, !m_isLight);
    popup->setLeaveHide(false);
    return popup;
}

void ZelGraphicsContextMenu::makeItems()
{
    using Item = ZelXMenuItem;
    using Menu = ZelGraphicsContextMenu;
    connect(makeItem(ItemClose, "menuitemclose"), &Item::signalClick, this, &Menu::clickClose);
    connect(makeItem(ItemLockAll, "menuitemlockall", "selected", "selectedunusable"), &Item::signalClick, this,
            &Menu::clickLockAll);
    connect(makeItem(ItemLockSize, "menuitemlocksize", "selected", "selectedunusable"), &Item::signalClick, this,
            &Menu::clickLockSize);
    connect(makeItem(ItemCopy, "menuitemcopy"), &Item::signalClick, this, &Menu::clickCopy);
    connect(makeItem(ItemDelete, "menuitemdelete"), &Item::signalClick, this, &Menu::clickDelete);
    makeItem(ItemLayer, "menuitemlayer", "selected")->setViewAndPopup(m_view, m_layerPopup);

    // Their icons are the colours of the selected item.
    makeItem(ItemBorder)->setViewAndPopup(m_view, m_borderPopup);
    makeItem(ItemFill)->setViewAndPopup(m_view, m_fillPopup);
    makeItem(ItemFont)->setViewAndPopup(m_view, m_fontPopup);

    Item *matting = makeItem(ItemMatting);
    const QString picture = QStringLiteral(":/images/zelgraphicscontextmenu/%1%2.svg")
                                .arg(m_isLight ? "homeworkMattingItem" : "mattingItem");
    matting->setIcons(picture.arg("Checked"), picture.arg(""), picture.arg("Hover"), picture.arg("Hover"));
    const QString disabled = picture.arg(m_isLight ? "Disabled" : "Disable");
    matting->setDisabledIcons(disabled, disabled);
    connect(matting, &Item::signalClick, this, &Menu::clickMatting);

    auto *spacer = new ZelXMenuItemSpacer(this);
    spacer->setColor(m_isLight ? QColor(58, 58, 58, 76) : QColor(255, 255, 255, 21));
    spacer->setMinimumSize(1, 28);
    spacer->setMaximumSize(1, 28);
    m_items[ItemSpacer] = spacer;
}

ZelXMenuItem *ZelGraphicsContextMenu::makeItem(ItemId id)
{
    auto *item = new ZelXMenuItem(this);
    item->setMinimumSize(28, 28);
    item->setMaximumSize(28, 28);
    m_items[id] = item;
    return item;
}

ZelXMenuItem *ZelGraphicsContextMenu::makeItem(ItemId id, const char *icon, const char *selected,
                                               const char *selectedUnusable)
{
    const QString picture = QStringLiteral(":/images/%1/%2%3.svg").arg(m_isLight ? "homework" : "blackboard", icon);
    const auto selectedHover = QByteArray(selected) + "hover";
    ZelXMenuItem *item = makeItem(id);
    item->setIcons(picture.arg(selected), picture.arg(""), picture.arg(selectedHover.data()), picture.arg("hover"));
    item->setDisabledIcons(picture.arg(selectedUnusable), picture.arg("unusable"));
    return item;
}

void ZelGraphicsContextMenu::showColor(ItemId id, const QColor &color)
{
    const bool border = id == ItemBorder;
    button(id)->setIcons(colorIconPath(color, border, true, false), colorIconPath(color, border, false, false),
                         colorIconPath(color, border, true, true), colorIconPath(color, border, false, true));
}

QString ZelGraphicsContextMenu::colorIconPath(const QColor &color, bool border, bool on, bool hover) const
{
    // What the popups offer has icons of its own, in the very colours.
    int index = PaintParam::palette().indexOf(color);
    if (index < 0)
        index = boardPalette().indexOf(nearestPaletteColor(color));
    return QStringLiteral(":/images/%1/fontbox/color_%2_%3%4_%5.svg")
        .arg(m_isLight ? "homework" : "blackboard", border ? "border" : "fill", on ? "on" : "off",
             hover ? "_hover" : "")
        .arg(index);
}

void ZelGraphicsContextMenu::updateItemStates(bool lockAll, bool lockSize, ZelXShape *shape)
{
    if (!shape)
        return;
    initMenu();
    const QColor line = shape->getLineColor();
    const QColor fill = shape->getFillXColor().toQColor();
    button(ItemLockAll)->setChecked(lockAll);
    button(ItemLockAll)->setEnable(true);
    button(ItemLockSize)->setChecked(lockSize);
    showColor(ItemBorder, line);
    showColor(ItemFill, fill);
    showColor(ItemFont, line);
    for (ItemId id : {ItemLayer, ItemCopy, ItemDelete})
        button(id)->setEnable(!lockAll);

    setIsSupportLineSwitch(shape->isSupportLineSwitch());
    m_borderPopup->setSelectedLineStyle(LineStyle(shape->getLineStyle()));
    m_borderPopup->setSelectedSize(shape->getPenWidth());
    m_borderPopup->setSelectedColor(line);
    m_fillPopup->setSelectedColor(fill);
    m_fontPopup->setSelectedColor(line);
    m_fontPopup->setSelectedSize(shape->getPenWidth());
}

void ZelGraphicsContextMenu::refreshTextItems(ZelXShape *text)
{
    initMenu();
    button(ItemLockAll)->setChecked(false);
    updateFontColorItem(text);
    for (ItemId id : {ItemLockAll, ItemLayer, ItemCopy})
        button(id)->setEnable(false);
    button(ItemDelete)->setEnable(true);
}

void ZelGraphicsContextMenu::updateFontColorItem(ZelXShape *shape)
{
    initMenu();
    showColor(ItemFont, shape->getLineColor());
}

void ZelGraphicsContextMenu::setIsSupportLineSwitch(bool on)
{
    initMenu();
    m_borderPopup->setIsSupportLineSwitch(on);
}

void ZelGraphicsContextMenu::setMattingBtnEnabled(bool on)
{
    initMenu();
    button(ItemMatting)->setEnable(on);
}
