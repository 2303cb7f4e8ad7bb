#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QGraphicsItem>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QVariant>

#include <array>
#include <memory>
#include <optional>
#include <vector>

class AchorItemManager;
class GraphicsItemAlignMgr;
class MattingManager;
class MultiOperate;
class QKeyEvent;
class SelectedManager;
class SelectionHandles;
class SuperGraphicsAchorItemManager;
class ZelGraphicsContextMenu;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXGesturePoint;
class ZelXShape;
class ZelXShapeGroup;
class ZelXShapeObj;

namespace Board {
class CommandMove2;
} // namespace Board

/**
 * The selection of one board: what is selected, the frame and the handles around it, and the pointer operation that
 * moves, scales or turns it. An item of the board's scene above everything else; made by the view. All that the board
 * shows over its items (handles, guides, rubber band, menu) is a child of it.
 *
 * Unlocked and fully locked items are kept apart: a selection acts on its unlocked items, and on the locked ones only
 * when there are no others.
 *
 * One class over several sources: zelscenecontrol.cpp (the selection and its frame) and the files named
 * zelscenecontrol_*.cpp after their themes.
 */
class ZELPAINTER_EXPORT ZelSceneControl : public QObject, public QGraphicsItem
{
    Q_OBJECT
    Q_INTERFACES(QGraphicsItem)

public:
    /** A pressed state is followed by its running state. */
    enum ControlStatus : int {
        StatusNone = 0,
        StatusSelected = 1,
        StatusGestureScale = 2,
        StatusCtrlPressed = 3,
        StatusGroupCornerPressed = 4,
        StatusGroupCornerDragging = 5,
        StatusRubberBandPressed = 9,
        StatusRubberBand = 10,
        StatusScalePressed = 11,
        StatusScaling = 12,
        StatusMovePressed = 13,
        StatusMoving = 14,
        StatusRotatePressed = 15,
        StatusRotating = 16
    };

    ZelSceneControl(ZelGraphicsScene *scene, ZelGraphicsView *view, QGraphicsItem *parent = nullptr);
    ~ZelSceneControl() override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    ZelGraphicsScene *getGraphicsScene() const { return m_scene; }
    ZelGraphicsView *getGraphicsView() const { return m_view; }
    ControlStatus getStatus() const { return m_status; }
    ControlStatus getCurrentStatus() const { return m_status; }
    void setCurrentStatus(ControlStatus status);
    MultiOperate *getOperate() const;
    ZelGraphicsContextMenu *getContextMenu() const;
    MattingManager *getMattingManager() const;
    SelectedManager *getSelectedManager() const;
    /** Null unless something other than a single shape group is selected. */
    AchorItemManager *getAchorItemManager() const;
    /** Null unless exactly one shape group is selected. */
    SuperGraphicsAchorItemManager *getSuperGraphicsAchorItemManager() const;

    // Selection (zelscenecontrol.cpp)
    void setSelectedData(QList<ZelXShape *> items, bool track);
    void setSelectedAll();
    /** After a selection with another tool in hand: the next press beside it goes back to the tool. */
    void interruptTool();
    void clearSelectedItems();
    /** Selects what lies on top at the point. */
    void clickSelect(QPointF scenePoint);
    /** The items that an action works on. */
    QList<ZelXShape *> getSelectedData() const { return getOperatingData(); }
    /** The same, with the members of each group in its place. */
    QList<ZelXShape *> getOperateData() const;
    /** The members of selected groups, then the selected items. */
    QList<ZelXShape *> getSelectedAllData() const;
    /** Also as a member of a selected group. */
    bool isSelected(const ZelXShape *shape) const;
    QRectF getSelectedRange() const;
    /** Also true without a selection. */
    bool isLockAll() const { return m_unlocked.isEmpty(); }
    /** What a band over this part of the scene touches, lowest first. */
    QList<ZelXShape *> getShapesTouching(const QRectF &band) const;
    /** The board items behind graphics items, each once. */
    QList<ZelXShape *> deleteUIItem(QList<QGraphicsItem *> items) const;
    void removeDatas(QList<ZelXShape *> items);
    void deleteSelected();
    void updateSelectedData(bool force);
    void updateUI(ZelXShape *shape);
    void updateLockStatus();
    void updateLockedSelectedSymbol(ZelXShape *shape);

    // Frame and handles
    bool hasOperate(QPointF scenePoint);
    /** The selection has changed its place or look. Frame, handles and menu follow once, before the next paint. */
    void updateRange();
    void updateCursorStyle();
    void updateButtons(bool withVisibility);
    void updateButtonsPos();

    // Pointer (zelscenecontrol_pointer.cpp)
    void mousePressSelect(const ZelXGesturePoint &point);
    void mousePressSelectText(const ZelXGesturePoint &point, ZelXShape *text);
    void mouseMoveSelect(const ZelXGesturePoint &point);
    void mouseReleaseSelect(const ZelXGesturePoint &point);
    void setCopyStatus(bool copy, QPointF scenePoint);
    Q_INVOKABLE void stopOperation();

    // Keys and two fingers, and moves by the host (zelscenecontrol_edit.cpp)
    bool overrideKeyPressEvent(QKeyEvent *event);
    bool overrideKeyReleaseEvent(QKeyEvent *event);
    void startMove();
    /** The ways add up. */
    void move(double dx, double dy);
    void stopMove();

    // Menu (zelscenecontrol_menu.cpp)
    void initContextMenu();
    /** With persist the board remembers the choice. */
    void openContextMenu(bool persist);
    void closeContextMenu(bool persist);
    void showMenu(bool show, bool unused = false);
    void showContextMenu();
    void hideContextMenu();
    void updateContextMenu();
    void updateContextMenuPos();
    void updateButtonsAndMenu();
    /** A press beside the menu closes what it has open. */
    void closePopupsBeside(QPointF scenePoint);
    /** Whether the menu is visible. */
    bool isShowMenu();
    /** Whether the user wants the menu. */
    bool isShowMenu() const { return m_showMenu; }
    void setShowMenu(bool on) { m_showMenu = on; }
    bool isDrawingMenu() const;
    bool menuContainsPt(QPointF scenePoint) const;
    bool menuButtonContainsPt(QPointF scenePoint) const;
    void clickMenuButton();
    std::vector<int> getVisibleMenuItems() const;
    void setMattingBtnEnabled(bool on);

    // Text (zelscenecontrol_text.cpp)
    void initText();
    void insertText(ZelXShape *text);
    void initTextContextMenu();
    void updateText(ZelXShape *text);
    void clearText();
    /** Writing a text may have hidden the menu; the next press shows it again. */
    void restoreMenuAfterText();

signals:
    void selectChanged(QRectF rang);

public slots:
    void finishAll();
    void updateSize();
    void currentPageChanged(double page);
    void gestureScaleStart();
    void gestureScaling(double factor);
    void gestureScaleFinish();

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
    void onClickMatting();
    void clickLayerUp();
    void clickLayerDown();
    void clickLayerTop();
    void clickLayerBottom();

    void slotUp(bool isRepeat);
    void slotDown(bool isRepeat);
    void slotLeft(bool isRepeat);
    void slotRight(bool isRepeat);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;

private:
    /** Items that may leave the board while somebody remembers them. */
    using ShapeRefs = QList<QPointer<ZelXShapeObj>>;

    // Lists
    const QList<ZelXShape *> &getOperatingData() const { return m_unlocked.isEmpty() ? m_locked : m_unlocked; }
    bool isOnBoard(const ZelXShape *shape) const;
    bool fillLists(const QList<ZelXShape *> &items);
    void setTmpSelectedData(const QList<ZelXShape *> &items);
    ZelXShape *getTopShapeAt(QPointF scenePoint, bool includeLocked) const;
    static ZelXShape *getTopItem(const QList<ZelXShape *> &items);

    // Frame and handles (zelscenecontrol_handles.cpp)
    void followSelection();
    void placeFrame();
    SelectionHandles *handles() const;
    void deleteHandles();
    void createHandles();
    void updateButtonsUI();
    void hideButtons();
    void showMenuButton();
    void noteMenuBeforeText();
    void trackWrittenText(const QList<ZelXShape *> &deselected) const;
    void updateSingleSelectedButtons(const QList<ZelXShape *> &items);
    void updateTeacherButtons(ZelXShape *shape);
    void updateStudentButtons(ZelXShape *shape);
    void updateMultipleSelectedButtons();

    // Steps of a pointer
    void pressWithCtrl(const ZelXGesturePoint &point);
    void pressPlain(const ZelXGesturePoint &point);
    bool pressHandle();
    void pressBesideItems(const ZelXGesturePoint &point);
    void arm(ControlStatus pressed);
    bool startDrag(QPointF scenePoint);
    bool checkStart(QPointF scenePoint) const;
    bool isPaintedFasterAsOne() const;
    void dragRubberBand(const ZelXGesturePoint &point);
    void scaleTo(QPointF scenePoint);
    void rotateTo(QPointF scenePoint);
    bool releaseClick(QPointF scenePoint);
    void playClickedCard();
    void releaseRubberBand(QPointF scenePoint);
    void releaseMoving(QPointF scenePoint);
    bool containsInMove(QPointF scenePoint) const;
    static double calculateAngle(QPointF from, QPointF to, const QRectF &rect);
    static double getAvailableRotateAngle(double angle);
    static bool anglePause(double angle, double *snapped);
    static double getRotateAngle(const QList<ZelXShape *> &items);
    static ShapeRefs remember(const QList<ZelXShape *> &items);
    QList<ZelXShape *> stillOnBoard(const ShapeRefs &refs) const;

    // Snapping (zelscenecontrol_guides.cpp)
    void setAlignInfo();
    void moveMSelectedItems(double dx, double dy);
    void checkScaleAlignPause(QPointF scenePoint);

    // Edits
    void moveSelectedItems(double dx, double dy, bool isRepeat);
    void rollPage(double pages);
    void changeArrowWidth(ZelXShapeGroup *group, int width);
    void secondaryEditorBuriedPoint(int operation, QMap<QString, QVariant> extra = {});

    // Menu
    void updateMenuVisibility();
    void showMenuItems(const QList<ZelXShape *> &items);
    template <typename Edit>
    void editSelection(int operation, Edit edit);
    template <typename Lock>
    void changeLocks(int operation, Lock change);

    ZelGraphicsScene *m_scene;
    ZelGraphicsView *m_view;
    QPointer<SelectedManager> m_selectedManager;
    QPointer<MattingManager> m_mattingManager;
    std::unique_ptr<MultiOperate> m_operate;
    std::unique_ptr<GraphicsItemAlignMgr> m_guides;
    ControlStatus m_status = StatusNone;

    QList<ZelXShape *> m_unlocked;
    QList<ZelXShape *> m_locked;
    /** Both lists, for a quick answer to who is selected. */
    QSet<const ZelXShape *> m_selected;
    /** Made by a rubber band that is still open. */
    bool m_isTmpSelection = false;

    mutable QRectF m_range;
    mutable bool m_isRangeStale = false;
    bool m_isFrameStale = false;
    bool m_areHandlesStale = false;
    /** Thin lines, so that a step repaints nothing of what lies between them. */
    std::array<QGraphicsLineItem *, 4> m_frame;
    QPointer<AchorItemManager> m_shapeHandles;
    QPointer<SuperGraphicsAchorItemManager> m_groupHandles;
    std::unique_ptr<ZelGraphicsContextMenu> m_contextMenu;
    /** What the user wants, wherever the menu is at the moment. */
    bool m_showMenu = true;
    /** While something is dragged, and the like. */
    bool m_isMenuHidden = true;
    /** The same from before a text was written. Without a value nobody writes. */
    std::optional<bool> m_menuBeforeText;

    // The pointer operation under way
    bool m_isPressed = false;
    QPointF m_pressPoint;
    QPointF m_lastPoint;
    QRectF m_pressRange;
    bool m_isCopyDrag = false;
    /** The whole range at each step, in place of each item's. */
    bool m_isPaintedAsOne = false;
    bool m_isCtrlPress = false;
    /** The selection that Ctrl presses build. */
    ShapeRefs m_ctrlItems;
    QPointer<ZelXShapeObj> m_ctrlPressedShape;
    // Degrees
    double m_startRotation = 0;
    double m_rotationDelta = 0;
    double m_shownRotation = 0;
    bool m_isPinching = false;

    /** An arrow key that is held down. */
    bool m_isArrowRestarted = true;
    QPointF m_arrowOffset;
    /** The move that the host has started. */
    QPointer<Board::CommandMove2> m_hostMove;
    QPointF m_hostOffset;
};
