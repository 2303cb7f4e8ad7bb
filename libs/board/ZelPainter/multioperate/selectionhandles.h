#pragma once

#include <QObject>
#include <QPointF>
#include <QRectF>

#include <memory>
#include <vector>

class ZelGraphicsItenCorner;
class ZelGraphicsView;
class ZelSceneControl;

/**
 * The handles around a selection: corners that resize it, a button that turns it, and one that opens its menu. The
 * selection control makes them anew with every selection and deletes them before itself, as they live in the scene as
 * its child items. All start hidden.
 */
class SelectionHandles : public QObject
{
    Q_OBJECT

public:
    ~SelectionHandles() override;

    /** Places everything around the selection, as far as the view shows it. */
    virtual void updatePosition(const QRectF &range) = 0;

    void showCorners();
    void hideCorners();
    void showRotateButton();
    void hideRotateButton();
    void showMenuButton();
    void hideMenuButton();

    /** Whether a visible corner is hit; getHitCorner then tells which. */
    bool cornerContains(QPointF scenePoint);
    /** A ResizeHandle, or the corner of a group. -1 before the first hit. */
    int getHitCorner() const { return m_hitCorner; }
    bool rotateButtonContains(QPointF scenePoint) const;
    bool menuButtonContains(QPointF scenePoint) const;
    /** Where the menu hangs. */
    QPointF menuAnchor() const;
    void setRotateAngle(double degrees);
    void setRotateButtonPos(QPointF scenePoint);
    /** Call it before the status of the control changes, on which all looks depend. */
    void prepareStatusChange();

protected:
    SelectionHandles(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control);

    void placeButtons(const QRectF &range);

    ZelGraphicsView *const m_view;
    ZelSceneControl *const m_control;
    std::vector<std::unique_ptr<ZelGraphicsItenCorner>> m_corners;
    std::unique_ptr<ZelGraphicsItenCorner> m_rotateButton;
    std::unique_ptr<ZelGraphicsItenCorner> m_menuButton;

private:
    int m_hitCorner = -1;
};
