#pragma once

#include "ZelTouchSupport/fingertracker.h"
#include "ZelTouchSupport/gesturepointer.h"
#include "ZelTouchSupport/gesturetarget.h"

#include <QObject>

#include <memory>
#include <vector>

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

    void grab(int type);
    void ungrab(int type);
    /**
     * Starts to wipe under a pointer that is on the widget. Empty when nothing there may be wiped. Gone when what is
     * wiped goes away.
     */
    static std::weak_ptr<GesturePointer> startPalm(const QWidget *widget, quint64 contact,
                                                   const PointerPosition &position);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    /** Who takes a palm that lies on the widget: the widget itself or another one under the palm that grabbed it. */
    static GestureFilter *palmTaker(const QWidget *widget, QPointF global);

    void handleMouse(const QMouseEvent &event);
    void handleStylus(const QTabletEvent &event);
    template <typename PointerEvent>
    void follow(GesturePointer &pointer, const PointerEvent &event, const PointerPosition &position);
    void abandonPalms();
    void abandonAll();

    GestureTarget m_target;
    GesturePointer m_mouse;
    GesturePointer m_stylus;
    std::weak_ptr<GesturePointer> m_stylusEnd; // the one that wipes
    std::vector<std::shared_ptr<GesturePointer>> m_palms;
    FingerTracker m_fingers;
};
