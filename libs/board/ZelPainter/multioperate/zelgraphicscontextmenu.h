#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QGraphicsWidget>
#include <QPointer>

#include <array>
#include <vector>

class FontBoxForRoom;
class ItemModifyLayerInterface;
class QGraphicsLinearLayout;
class ZelGraphicsView;
class ZelXMenuItem;
class ZelXMenuItemSpacer;
class ZelXShape;

/**
 * The bar of buttons that floats at the selection, an item of the board's scene with the same size at every zoom. It
 * only reports what the user wants: the selection control, which owns it, chooses the buttons, places the bar and edits
 * the items. The popups of some buttons are children of the view.
 *
 * It is dark in the classroom and light on homework boards; what it is first, it stays.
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
        ItemSpacer = 10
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

    /** Hangs the bar at a scene point and keeps it inside the visible part of the board. */
    void setPosition(const QPointF &anchor, const QRectF &visibleSceneRect);
    void hideMenu();
    void hideAllPopups();
    void hideOtherPopups(const QWidget *keep);
    /** In the scene and visible. */
    bool isOpen() const;
    /** Whether a scene point lies on the open bar or on one of its popups. */
    bool containsPt(const QPointF &scenePos) const;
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
    // zelgraphicscontextmenu_build.cpp
    void makePopups();
    void makeItems();
    FontBoxForRoom *makeFontBox(bool chalk, bool fillMode, bool lineStyleRow);
    ZelXMenuItem *makeItem(ItemId id);
    /** The endings are those of the icon's files for a chosen button. */
    ZelXMenuItem *makeItem(ItemId id, const char *icon, const char *selected = "",
                           const char *selectedUnusable = "unusable");
    void showColor(ItemId id, const QColor &color);
    QString colorIconPath(const QColor &color, bool border, bool on, bool hover) const;

    ZelXMenuItem *button(ItemId id) const;
    QList<QWidget *> popups() const;

    ZelGraphicsView *m_view;
    bool m_isLight = false;
    QGraphicsLinearLayout *m_layout = nullptr;
    std::array<QGraphicsWidget *, ItemSpacer + 1> m_items{};
    std::array<bool, ItemSpacer + 1> m_isWanted{};
    QPointer<FontBoxForRoom> m_borderPopup;
    QPointer<FontBoxForRoom> m_fillPopup;
    QPointer<FontBoxForRoom> m_fontPopup;
    QPointer<ItemModifyLayerInterface> m_layerPopup;
};
