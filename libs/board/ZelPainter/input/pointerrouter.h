#pragma once

#include <QPointF>
#include <QPointer>

class InputMngr;
class QGestureEvent;
class QPoint;
class SelectedManager;
class StrokeAccelerate;
class ZelGesturePrepareEvent;
class ZelGraphicsView;
class ZelMultiWrittingGesture;
class ZelPainterEraserGesture;
class ZelPainterMouseGesture;
class ZelSceneControl;
class ZelTwoFingerBoxSelectGesture;
class ZelXGesturePoint;

/**
 * Decides which tool gets a pointer's point. The touch layer asks `prepare` whether a gesture may start and hands its
 * points to `processGestureEvent`. `drawGeometry` gives each point to one step of InputMngr: by the kind of pointer,
 * by the tool in hand, and by what is selected. Owned by the view, which passes its events on; GUI thread only.
 */
class PointerRouter
{
public:
    PointerRouter(ZelGraphicsView &view, InputMngr *input, ZelSceneControl *control, StrokeAccelerate *panel);

    // Gestures (pointerrouter_gestures.cpp)
    /** Says whether a gesture may start, by authority, tool and what lies under its first point. */
    void prepare(ZelGesturePrepareEvent *event);
    /** Its points take the same way as those of the host: through the view's `drawGeometry`, which comes back here. */
    void processGestureEvent(QGestureEvent *event);
    void startEraseByGesture(ZelPainterEraserGesture *gesture);

    void drawGeometry(const ZelXGesturePoint &point);

private:
    SelectedManager *selectedManager() const;
    void prepareTwoFingerSelect(const QPoint &start);

    void startDrawByGesture(ZelPainterMouseGesture *gesture);
    void startMultiWritting(ZelMultiWrittingGesture *gesture);
    void selectByTwoFingers(ZelTwoFingerBoxSelectGesture *gesture);
    void selectItemsInBox(const QPoint &global1, const QPoint &global2);

    bool isSomethingHeld() const;
    void beginPress(const ZelXGesturePoint &point);
    void endTemporarySelection();
    void routeToTool(const ZelXGesturePoint &point);
    void routePenPoint(const ZelXGesturePoint &point);
    void routeThinPoint(const ZelXGesturePoint &point);
    void routePalmPoint(const ZelXGesturePoint &point);
    ZelXGesturePoint tentative(const ZelXGesturePoint &point) const;
    ZelXGesturePoint confirmMove(const ZelXGesturePoint &point);

    ZelGraphicsView &m_view;
    QPointer<InputMngr> m_input;
    QPointer<ZelSceneControl> m_control;
    QPointer<StrokeAccelerate> m_panel;
    /** Set by a press that ended or may end a selection: its points are tentative until the pointer moves away. */
    bool m_isPressFromSelection = false;
    QPointF m_pressScenePos;
    bool m_isBoxSelectionShown = false;
};
