#pragma once

#include "ZelTouchSupport/fingertracker.h"
#include "ZelTouchSupport/gesturepointer.h"
#include "ZelTouchSupport/gesturetarget.h"

#include <QObject>

class QMouseEvent;
class QTabletEvent;

/**
 * Watches the raw pointer events of one widget and turns them into the gestures that it has grabbed. A child of the
 * widget, made with its first grab.
 */
class GestureFilter : public QObject
{
    Q_OBJECT

public:
    explicit GestureFilter(QWidget *widget);
    ~GestureFilter() override;

    static GestureFilter *of(const QWidget *widget);
    /** Who takes a palm that lies on the widget: the widget itself or another one under the palm that grabbed it. */
    static GestureFilter *palmTaker(const QWidget *widget, QPointF global);

    void grab(int type);
    void ungrab(int type);
    GesturePointer &palm() { return m_palm; }

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void handleMouse(const QMouseEvent &event);
    void handleStylus(const QTabletEvent &event);
    template <typename PointerEvent>
    void follow(GesturePointer &pointer, const PointerEvent &event, const PointerPosition &position);
    void abandonAll();

    GestureTarget m_target;
    GesturePointer m_mouse;
    GesturePointer m_stylus;
    GesturePointer m_palm;
    FingerTracker m_fingers;
};
