/*
 * Makes the buttons and popups of the floating bar, passes their signals on as those of the bar
 * and shows the selected item's colours, sizes and locks in them. Buttons and popups are first
 * asked of the board's factory and made here only if that gives none. Popups come first, then the
 * buttons that open them, then the companions beside the buttons. The methods that show a state
 * call initMenu themselves, so they may come before the bar has ever been seen.
 */
#include "ZelBasicWidgets/zelcolorpickerwidget.h"
#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBaseInterface/zelmenumngr.h"
#include "fontboxforroom.h"
#include "multioperate/boardpalette.h"
#include "multioperate/itemmodifylayer.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelxmenuitem.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

// The buttons and popups of the floating menu, and what they show of the selected item.

using Menu = ZelGraphicsContextMenu;

namespace {

/** Shows a colour of the selected item by pictures. */
class ColorItem : public ZelXMenuItem
{
public:
    ColorItem(bool isLight, bool isBorder)
        : m_path(QStringLiteral(":/images/%1/fontbox/color_%2_%3_%4.svg")
                     .arg(isLight ? "homework" : "blackboard", isBorder ? "border" : "fill"))
    {}

    void setItemColor(QColor color) override
    {
        ZelXMenuItem::setItemColor(color);
        // What the popups offer has icons of its own, in the very colours.
        int index = PaintParam::palette().indexOf(color);
        // A colour outside that palette gives -1 and gets the icon of the nearest colour in
        // boardPalette() instead, numbered by its place there.
        if (index < 0)
            index = boardPalette().indexOf(nearestPaletteColor(color, boardPalette()));
        // arg fills the lowest marker that is left, here %3 and then %4. A fill with the state
        // off_hover and index 5 ends in color_fill_off_hover_5.svg.
        const auto picture = [&](const char *state) { return m_path.arg(state).arg(index); };
        setIcons(picture("on"), picture("off"), picture("on_hover"), picture("off_hover"));
    }

private:
    const QString m_path;
};

/** None when the popup doesn't offer it. */
void markColor(ZelFontBox *popup, const QColor &color)
{
    // Or the mark of the item before could stay when the new colour has no place in the popup.
    popup->clearSelectedColor();
    popup->setSelectedColor(color);
}

/** The nearest one when the popup doesn't offer it. */
void markWidth(ZelFontBox *popup, int width)
{
    // With sizes 2, 4 and 8 a width of 5 marks 4. A width of 3 marks 2, since min_element keeps
    // the first of equals. The popup must offer at least one size, as the result is dereferenced.
    const QVector<int> widths = popup->getSizes();
    popup->setSelectedSize(*std::min_element(
        widths.begin(), widths.end(), [width](int a, int b) { return std::abs(a - width) < std::abs(b - width); }));
}

} // namespace

/** What X boards may replace. Null: make your own. */
template <typename Product, typename... Arguments>
Product *ZelGraphicsContextMenu::fromFactory(QPointer<Product> (Factory::*create)(Arguments...),
                                             Arguments... arguments) const
{
    // Arguments is deduced from the method and from the call, so what is passed must have exactly
    // the type of the parameter. A board without a factory gives the same null as a factory
    // without the part, and callers need one check.
    Factory *factory = m_view->getMenuMngr();
    return factory ? (factory->*create)(arguments...).data() : nullptr;
}

void ZelGraphicsContextMenu::makePopups()
{
    m_borderPopup = fromFactory(&Factory::createFmModfiyColor, m_view);
    if (!m_borderPopup)
        m_borderPopup = makeFontBox(true, false, true);
    m_borderPopup->setValueToLocal(false);
    connect(m_borderPopup, &ZelFontBox::colorChanged, this, &Menu::clickBorderColor);
    connect(m_borderPopup, &ZelFontBox::sizeChanged, this, &Menu::clickBorderWidth);
    connect(m_borderPopup, &ZelFontBox::lineStyleChange, this, &Menu::clickLineStyle);

    m_fillPopup = fromFactory(&Factory::createFmModfiyFillColor, m_view);
    if (!m_fillPopup)
        m_fillPopup = makeFontBox(true, true, false);
    m_fillPopup->setValueToLocal(false);
    connect(m_fillPopup, &ZelFontBox::colorChanged, this, &Menu::clickFillColor);

    m_fontPopup = fromFactory(&Factory::createFmModfiyText, m_view);
    if (!m_fontPopup)
        m_fontPopup = makeFontBox(false, false, false);
    m_fontPopup->setObjectName("FontBoxTextWidget");
    connect(m_fontPopup, &ZelFontBox::colorChanged, this, &Menu::clickFontColor);
    connect(m_fontPopup, &ZelFontBox::sizeChanged, this, &Menu::clickFontSize);

    m_layerPopup = fromFactory(&Factory::createFmModfiyLayer, m_view);
    if (!m_layerPopup && m_isLight)
        m_layerPopup = new ItemModifyLayerHw(m_view);
    else if (!m_layerPopup)
        m_layerPopup = new ItemModifyLayer(m_view);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerUp, this, &Menu::clickLayerUp);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerDown, this, &Menu::clickLayerDown);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerTop, this, &Menu::clickLayerTop);
    connect(m_layerPopup, &ItemModifyLayerInterface::clickLayerBottom, this, &Menu::clickLayerBottom);

    for (QWidget *popup : popups()) {
        popup->installEventFilter(this);
        // A child widget that was never hidden explicitly would appear together with the view when
        // that is next shown.
        popup->hide();
    }
}

ZelFontBox *ZelGraphicsContextMenu::makeFontBox(bool chalk, bool fillMode, bool lineStyleRow)
{
    auto *popup = new FontBoxForRoom(chalk, false, m_view, false, fillMode, lineStyleRow, !m_isLight);
    popup->setLeaveHide(false);
    return popup;
}

void ZelGraphicsContextMenu::makeItems()
{
    if (Factory *factory = m_view->getMenuMngr())
        m_background = factory->getBackgroundImage();
    if (m_background.isNull())
        m_background.load(m_isLight ? ":/images/homework/menubarbackgroundx4.png"
                                    : ":/images/blackboard/menubarbackground.png");

    makeItem(ItemClose, &Factory::createMenuItemClose, "menuitemclose");
    makeItem(ItemLockAll, &Factory::createMenuItemLockAll, "menuitemlockall", "selected", "selectedunusable");
    makeItem(ItemLockSize, &Factory::createMenuItemLockSize, "menuitemlocksize", "selected", "selectedunusable");
    makeItem(ItemLayer, &Factory::createMenuItemLayer, "menuitemlayer", "selected");
    makeItem(ItemCopy, &Factory::createMenuItemCopy, "menuitemcopy");
    makeItem(ItemDelete, &Factory::createMenuItemDelete, "menuitemdelete");
    takeItem(ItemBorder, &Factory::createMenuItemBorderColor, [this] { return new ColorItem(m_isLight, true); });
    takeItem(ItemFill, &Factory::createMenuItemFillColor, [this] { return new ColorItem(m_isLight, false); });
    takeItem(ItemFont, &Factory::createMenuItemFontColor, [this] { return new ColorItem(m_isLight, false); });
    takeItem(ItemMatting, &Factory::createMenuItemMatting, [this] {
        auto *item = new ZelXMenuItem;
        item->setMattingIcons(m_isLight);
        return item;
    });
    takeItem(ItemSpacer, &Factory::createMenuItemSpacer, [this] {
        auto *line = new ZelXMenuItemSpacer;
        line->setColor(m_isLight ? QColor(58, 58, 58, 76) : QColor(255, 255, 255, 21));
        return line;
    });

    // Only after all items are made, since the steps from here on use them without a check for
    // null.
    nameItems();
    connect(button(ItemClose), &MenuItem::signalClick, this, &Menu::clickClose);
    connect(button(ItemLockAll), &MenuItem::signalClick, this, &Menu::clickLockAll);
    connect(button(ItemLockSize), &MenuItem::signalClick, this, &Menu::clickLockSize);
    connect(button(ItemCopy), &MenuItem::signalClick, this, &Menu::clickCopy);
    connect(button(ItemDelete), &MenuItem::signalClick, this, &Menu::clickDelete);
    connect(button(ItemMatting), &MenuItem::signalClick, this, &Menu::clickMatting);
    setPopup(ItemBorder, m_borderPopup);
    setPopup(ItemFill, m_fillPopup);
    setPopup(ItemFont, m_fontPopup);
    setPopup(ItemLayer, m_layerPopup);
    makeCompanions();
}

/** Where the host has texts for them. */
void ZelGraphicsContextMenu::nameItems()
{
    const std::pair<ItemId, const char *> names[] = {
        {ItemClose, "ID_ZelMenu_Close"},       {ItemLockAll, "ID_ZelMenu_Lock"},
        {ItemLockSize, "ID_ZelMenu_LockSize"}, {ItemLayer, "ID_ZelMenu_Layer"},
        {ItemCopy, "ID_ZelMenu_Copy"},         {ItemDelete, "ID_ZelMenu_Delete"},
        {ItemBorder, "ID_ZelMenu_Line"},       {ItemFill, "ID_ZelMenu_Fill"},
        {ItemFont, "ID_ZelMenu_Text"},         {ItemMatting, "ID_ZelMenu_RemoveBackground"}};
    for (const auto &[id, textId] : names) {
        // qtTrId gives back the id itself when it has no translation. Such a button gets no
        // tooltip, rather than one that reads ID_ZelMenu_Copy.
        const QString text = qtTrId(textId);
        if (text != QLatin1String(textId))
            m_items[id]->setToolTip(text);
    }
}

template <typename MakeOwn>
void ZelGraphicsContextMenu::takeItem(ItemId id, Create create, MakeOwn makeOwn)
{
    m_items[id] = fromFactory(create);
    if (!m_items[id])
        m_items[id] = makeOwn();
    // From here on the bar owns the item, also one from a factory, and deletes it with itself.
    m_items[id]->setParentItem(this);
}

void ZelGraphicsContextMenu::makeItem(ItemId id, Create create, const char *icon, const char *selected,
                                      const char *selectedUnusable)
{
    takeItem(id, create, [=] {
        auto *item = new ZelXMenuItem;
        item->setIconFiles(m_isLight ? "homework" : "blackboard", icon, selected, selectedUnusable);
        return item;
    });
}

void ZelGraphicsContextMenu::setPopup(ItemId id, QWidget *popup)
{
    button(id)->setViewAndPopup(m_view, popup);
    // One popup at a time. Closing makes up for the placement that setPosition skipped while the
    // popup was open, with the latest anchor and whatever part of the board is visible when the
    // queued call runs.
    connect(button(id), &MenuItem::popupShown, this, [this, popup](bool isOpen) {
        if (isOpen)
            hideOtherPopups(popup);
        else // the bar has waited, and doesn't come under the press that closes the popup
            QMetaObject::invokeMethod(
                this, [this] { setPosition(m_anchor, m_view->getVisibleSceneRect()); }, Qt::QueuedConnection);
    });
}

/** Only factories make these. */
void ZelGraphicsContextMenu::makeCompanions()
{
    const auto make = [this](ItemId id, Create create) {
        MenuItem *item = fromFactory(create);
        if (item)
            item->setParentItem(this);
        // Null is stored as well; the layout and the other methods take it as no companion.
        m_companions[id] = item;
        return item;
    };
    if (const MenuItem *more = make(ItemBorder, &Factory::createMenuItemChangeDrawColor))
        connect(more, &MenuItem::signalClick, this, [this] { chooseAnyColor(ItemBorder, &Menu::clickBorderColor); });
    if (const MenuItem *more = make(ItemFill, &Factory::creatMenuItemChangeMoreFillColor))
        connect(more, &MenuItem::signalClick, this, [this] { chooseAnyColor(ItemFill, &Menu::clickFillColor); });
    if (const MenuItem *size = make(ItemFont, &Factory::createMenuItemFontSize)) {
        // Size and font button share one popup: a click on the size counts as one on the button,
        // and the size looks chosen for as long as the button's popup is open.
        connect(size, &MenuItem::signalClick, button(ItemFont), &MenuItem::click);
        connect(button(ItemFont), &MenuItem::popupShown, size, &MenuItem::setChecked);
    }
}

void ZelGraphicsContextMenu::chooseAnyColor(ItemId id, void (Menu::*choice)(QColor))
{
    // One picker at a time. WA_DeleteOnClose below deletes it when it closes, the QPointer turns
    // null, and the next one may open.
    if (m_colorPicker)
        return;
    hideAllPopups();
    m_colorPicker = fromFactory(&Factory::creatColorPick, m_view);
    if (!m_colorPicker)
        m_colorPicker = new ZelColorPickerWidget(1.0, m_view, true);
    m_colorPicker->setAttribute(Qt::WA_DeleteOnClose);
    // A fill of (255, 0, 0, 0) starts the picker with solid red, as the QColor made from rgb() has
    // full alpha. A half transparent colour keeps its alpha.
    QColor color = button(id)->getItemColor();
    if (color.alpha() == 0)
        color = QColor(color.rgb()); // or the new one could not be seen, either
    m_colorPicker->setCurrentColor(color);
    connect(m_colorPicker, &ZelColorPickerWidget::colorSelected, this, choice);
    m_colorPicker->open();
}

void ZelGraphicsContextMenu::updateItemStates(bool lockAll, bool lockSize, ZelXShape *shape)
{
    if (!shape)
        return;
    initMenu();
    // The line colour is also the text colour, so it goes to border and font alike; which of them
    // is seen is decided by setItemVisible.
    const QColor line = shape->getLineColor();
    const QColor fill = shape->getFillXColor().toQColor();
    button(ItemLockAll)->setChecked(lockAll);
    // Stays usable on a locked item, or it could not be unlocked here. It also takes back what
    // refreshTextItems has switched off.
    button(ItemLockAll)->setEnable(true);
    button(ItemLockSize)->setChecked(lockSize);
    button(ItemBorder)->setItemColor(line);
    button(ItemFill)->setItemColor(fill);
    button(ItemFont)->setItemColor(line);
    for (ItemId id : {ItemLayer, ItemCopy, ItemDelete})
        button(id)->setEnable(!lockAll);

    setIsSupportLineSwitch(shape->isSupportLineSwitch());
    m_borderPopup->setSelectedLineStyle(LineStyle(shape->getLineStyle()));
    markWidth(m_borderPopup, shape->getPenWidth());
    markColor(m_borderPopup, line);
    markColor(m_fillPopup, fill);
    markColor(m_fontPopup, line);
    showFontSize(shape);
}

void ZelGraphicsContextMenu::showFontSize(const ZelXShape *text)
{
    const int size = text->getPenWidth();
    // Comes first, because the number below may ask the popup what it made of this: 24 is shown as
    // it is, but 36 as the size that the popup has marked, which may be 48.
    m_fontPopup->setSelectedSize(size);
    // Texts of 48 report 36, and the popup knows. It may not offer other sizes.
    if (MenuItem *number = m_companions[ItemFont])
        number->setFontSize(size == 36 ? m_fontPopup->getSelectedSize() : size);
}

// Switches off lock, layer and copy and leaves delete usable, whatever the last item's lock had
// set; updateItemStates sets these four again. The text must not be null, as its colour is read.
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
    // Changes only the button; the colour marked in the font popup stays.
    button(ItemFont)->setItemColor(shape->getLineColor());
}

void ZelGraphicsContextMenu::setIsSupportLineSwitch(bool on)
{
    // The popup exists only from here on, so even this small call may make the whole menu.
    initMenu();
    m_borderPopup->setIsSupportLineSwitch(on);
}

void ZelGraphicsContextMenu::setMattingBtnEnabled(bool on)
{
    initMenu();
    // Says only whether the button can be used; showing it is up to setItemVisible and relayout.
    button(ItemMatting)->setEnable(on);
}
