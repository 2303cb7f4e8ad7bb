#pragma once

#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QRectF>

class RubberBandRectItem;
class ZelGraphicsView;
class ZelSceneControl;
class ZelXShape;
class ZelXShapeObj;

/**
 * What the selection control, the view and the input pipeline remember between press and release: the item under the
 * press, the shape that was just recognised, the rubber band. A child of the selection control.
 */
class SelectedManager : public QObject
{
    Q_OBJECT

public:
    SelectedManager(ZelSceneControl *control, ZelGraphicsView *view);

    /** A recognised shape is selected for the moment, and the next press elsewhere goes back to the pen. */
    bool isSelectionPending() const { return m_selectionPending; }
    void setSelectionPending(bool on) { m_selectionPending = on; }
    bool isAreaSelectPending() const { return m_areaSelectPending; }
    void setAreaSelectPending(bool on) { m_areaSelectPending = on; }

    /** Null once the item is gone. */
    ZelXShape *pressedShape() const;
    void setPressedShape(ZelXShape *shape);

    /** Null once the item is gone. */
    ZelXShape *getRecognizedShape() const;
    void clearRecognizedShape();
    void onRecognitionFinish(ZelXShape *shape);

    // Points are those of the view, so that the band follows when the page turns under it.
    void startRubberBand(QPointF viewPoint);
    void updateRubberBand(QPointF viewPoint);
    void refreshRubberBand();
    void removeRubberBand();
    /** In the scene, on whole units. Null when there is no band. */
    QRectF rubberBandRect() const;

private:
    QPointF toScene(QPointF viewPoint) const;

    ZelSceneControl *m_control;
    ZelGraphicsView *m_view;
    bool m_selectionPending = false;
    bool m_areaSelectPending = false;
    QPointer<ZelXShapeObj> m_pressedShape;
    QPointer<ZelXShapeObj> m_recognizedShape;
    /** Belongs to the control, its parent item. */
    RubberBandRectItem *m_rubberBand = nullptr;
    QPointF m_bandStart;
    QPointF m_bandViewPoint;
};
