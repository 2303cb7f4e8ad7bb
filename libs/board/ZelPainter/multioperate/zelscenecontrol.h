#pragma once

#include "zelpainterglobal.h"

#include <QGraphicsItem>
#include <QObject>

#include <vector>

class AchorItemManager;
class MattingManager;
class MultiOperate;
class QKeyEvent;
class SelectedManager;
class SuperGraphicsAchorItemManager;
class ZelGraphicsContextMenu;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXGesturePoint;
class ZelXShape;

/**
 * The selection of one board: what is selected, the frame around it, and the pointer operation that moves, scales or
 * turns it. An item of the board's scene above everything else; made by the view.
 *
 * Not written yet: nothing can be selected, and the menu never shows.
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
    void setCurrentStatus(ControlStatus status) { m_status = status; }
    MultiOperate *getOperate() const;
    ZelGraphicsContextMenu *getContextMenu() const;
    MattingManager *getMattingManager() const;
    SelectedManager *getSelectedManager() const;
    AchorItemManager *getAchorItemManager() const;
    SuperGraphicsAchorItemManager *getSuperGraphicsAchorItemManager() const;

    // Selection
    void setSelectedData(QList<ZelXShape *> items, bool track);
    void setSelectedAll();
    void clearSelectedItems();
    QList<ZelXShape *> getSelectedData() const;
    /** The members of selected groups, then the selected items. */
    QList<ZelXShape *> getSelectedAllData() const;
    QRectF getSelectedRange() const;
    /** The board items behind graphics items, each once. */
    QList<ZelXShape *> deleteUIItem(QList<QGraphicsItem *> items) const;
    void removeDatas(QList<ZelXShape *> items);
    void deleteSelected();
    void updateSelectedData(bool force);
    void updateUI(ZelXShape *shape);
    void updateLockStatus();
    void updateLockedSelectedSymbol(ZelXShape *shape);

    // Pointer and keys
    bool hasOperate(QPointF scenePoint) const;
    void mousePressSelect(const ZelXGesturePoint &point);
    void mousePressSelectText(const ZelXGesturePoint &point, ZelXShape *text);
    void mouseMoveSelect(const ZelXGesturePoint &point);
    void mouseReleaseSelect(const ZelXGesturePoint &point);
    void setCopyStatus(bool copy, QPointF scenePoint);
    bool overrideKeyPressEvent(QKeyEvent *event);
    bool overrideKeyReleaseEvent(QKeyEvent *event);
    Q_INVOKABLE void stopOperation();

    // Menu
    /** Whether the menu is visible. */
    bool isShowMenu();
    /** Whether the user wants the menu. */
    bool isShowMenu() const { return m_showMenu; }
    void setShowMenu(bool on) { m_showMenu = on; }
    bool menuContainsPt(QPointF scenePoint) const;
    bool menuButtonContainsPt(QPointF scenePoint) const;
    void clickMenuButton();
    void hideContextMenu();
    std::vector<int> getVisibleMenuItems() const;
    void setMattingBtnEnabled(bool on);
    void setIsHomework(bool on);

    // Text
    void initText();
    void insertText(ZelXShape *text);
    void updateText(ZelXShape *text);
    void clearText();

signals:
    void selectChanged(QRectF rang);

public slots:
    void finishAll();
    void clickLayerUp();
    void clickLayerDown();
    void clickLayerTop();
    void clickLayerBottom();
    void gestureScaleStart();
    void gestureScaling(double factor);
    void gestureScaleFinish();

private:
    SelectedManager *m_selectedManager;
    bool m_showMenu = true;
    ZelGraphicsScene *m_scene;
    ZelGraphicsView *m_view;
    ControlStatus m_status = StatusNone;
};
