#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QDeadlineTimer>
#include <QGraphicsWidget>
#include <QPixmap>
#include <QPointer>

#include <array>
#include <vector>

class ItemModifyLayerInterface;
class QGraphicsLinearLayout;
class ZelColorPickerWidget;
class ZelFontBox;
class ZelGraphicsView;
class ZelXGesturePoint;
class ZelXShape;

namespace ZelPainterBase {
class ZelMenuItem;
class ZelMenuMngr;
} // namespace ZelPainterBase

/**
 * The bar of buttons that floats at the selection, an item of the board's scene with the same size at every zoom. It
 * only reports what the user wants: the selection control, which owns it, chooses the buttons, places the bar and edits
 * the items. The popups of some buttons are children of the view.
 *
 * It is dark in the classroom and light on homework boards; what it is first, it stays. On X boards a factory may make
 * what it shows.
 */
class ZelGraphicsContextMenu : public QGraphicsWidget
{
    Q_OBJECT

public:
    /** Hosts get these numbers from getVisibleMenuItems. */
    enum ItemId : int {
        ItemBorder = 0,
        ItemFill = 1,
        ItemFont = 2,
        ItemLockAll = 3,
        ItemLockSize = 4,
        ItemLayer = 5,
        ItemCopy = 6,
        ItemDelete = 7,
        ItemMatting = 8,
        ItemClose = 9,
        ItemSpacer = 10,
        ItemCount // stays the last one
    };

    explicit ZelGraphicsContextMenu(ZelGraphicsView *view);
    ~ZelGraphicsContextMenu() override;

    /** Makes buttons and popups, if there are none yet. */
    void initMenu();

    // A change of buttons begins with hideAllItems and ends with relayout. One that stays is never hidden in between,
    // so that a click on it goes on.
    void hideAllItems();
    void setItemVisible(int id, bool visible);
    void relayout();
    /** From left to right. */
    std::vector<int> getVisibleMenuItems() const;

    /** Hangs the bar at a scene point and keeps it inside the visible part of the board. It waits for open popups. */
    void setPosition(const QPointF &anchor, const QRectF &visibleSceneRect);
    void hideMenu();
    void hideAllPopups();
    void hideOtherPopups(const QWidget *keep);
    /** In the scene and visible. */
    bool isOpen() const;
    /** Whether a scene point lies on the open bar or on one of its popups. */
    bool containsPt(const QPointF &scenePos) const;
    /** Every press and release on the board, before a tool hears of it. */
    void notePointer(const ZelXGesturePoint &point);
    /** Whether some part of the menu has come up under the pointer just now. A click there is not meant for it. */
    bool isNewAt(const QPointF &scenePos) const;
    /** The same, and the pointer was on the board before. */
    bool isBoardMeant(const QPointF &scenePos) const;
    /** Whether the latest press was on a button of the bar. */
    bool isButtonPressed() const;
    /** Clicks on the bar leave the keyboard with this text. */
    void setTextFocus(QGraphicsItem *text);

    // What buttons and popups show
    void updateItemStates(bool lockAll, bool lockSize, ZelXShape *shape);
    void refreshTextItems(ZelXShape *text);
    void updateFontColorItem(ZelXShape *shape);
    void setIsSupportLineSwitch(bool on);
    void setMattingBtnEnabled(bool on);

    QRectF boundingRect() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

signals:
    void clickClose();
    void clickBorderColor(QColor color);
    void clickBorderWidth(int width);
    void clickLineStyle(LineStyle style);
    void clickFillColor(QColor color);
    void clickFontColor(QColor color);
    void clickFontSize(int size);
    void clickLockAll(bool lock);
    void clickLockSize(bool lock);
    void clickCopy();
    void clickDelete();
    void clickMatting();
    void clickLayerUp();
    void clickLayerDown();
    void clickLayerTop();
    void clickLayerBottom();

private:
    using MenuItem = ZelPainterBase::ZelMenuItem;
    using Factory = ZelPainterBase::ZelMenuMngr;
    using Create = QPointer<MenuItem> (Factory::*)();

    // zelgraphicscontextmenu_build.cpp
    template <typename Product, typename... Arguments>
    Product *fromFactory(QPointer<Product> (Factory::*create)(Arguments...), Arguments... arguments) const;
    void makePopups();
    ZelFontBox *makeFontBox(bool chalk, bool fillMode, bool lineStyleRow);
    void makeItems();
    void nameItems();
    template <typename MakeOwn>
    void takeItem(ItemId id, Create create, MakeOwn makeOwn);
    /** The endings are those of the icon's files for a chosen button. */
    void makeItem(ItemId id, Create create, const char *icon, const char *selected = "",
                  const char *selectedUnusable = "unusable");
    void setPopup(ItemId id, QWidget *popup);
    void makeCompanions();
    void chooseAnyColor(ItemId id, void (ZelGraphicsContextMenu::*choice)(QColor));
    void showFontSize(const ZelXShape *text);

    void closePopupsOfOtherButtons();
    bool hasComeUpAt(const QPointF &scenePos) const;
    bool isAtPointerPlace(const QPointF &scenePos) const;
    const QGraphicsItem *partAt(const QPointF &scenePos) const;
    MenuItem *button(ItemId id) const { return m_items[id]; }
    QList<QWidget *> popups() const;

    ZelGraphicsView *m_view;
    bool m_isLight = false;
    QGraphicsLinearLayout *m_layout = nullptr;
    QPixmap m_background;
    QPointF m_anchor;
    /** Only to be compared. */
    const QGraphicsItem *m_pressedPart = nullptr;
    /** Pixels of the view. */
    QPoint m_pointerPlace;
    QDeadlineTimer m_timeToSee;
    bool m_isClickIgnored = false;
    std::array<MenuItem *, ItemCount> m_items{};
    /** What stands at the right of a button and shows with it. Hosts don't hear of them. */
    std::array<MenuItem *, ItemCount> m_companions{};
    std::array<bool, ItemCount> m_isWanted{};
    QPointer<ZelFontBox> m_borderPopup;
    QPointer<ZelFontBox> m_fillPopup;
    QPointer<ZelFontBox> m_fontPopup;
    QPointer<ItemModifyLayerInterface> m_layerPopup;
    QPointer<ZelColorPickerWidget> m_colorPicker;
};
