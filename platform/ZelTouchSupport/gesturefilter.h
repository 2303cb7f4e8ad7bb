#pragma once

#include "ZelTouchSupport/fingertracker.h"
#include "ZelTouchSupport/gesturepointer.h"
#include "ZelTouchSupport/gesturetarget.h"

#include <QObject>

#include <memory>
#include <optional>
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
    /** Whether it has taken over the palms of a board that lies on it, and nothing else. */
    static bool isAroundBoard(const QWidget *widget);
    /** Where a pointer that has touched down there enters the board, if it has just done so. */
    static std::optional<QPointF> entry(const QWidget *around, QPointF before, QPointF now);

    void grab(int type);
    void ungrab(int type);
    /**
     * Wipes the way of a pointer that has touched down on the widget. Empty when nothing may be wiped where it is now.
     * Gone when what is wiped goes away.
     */
    static std::weak_ptr<GesturePointer> startPalm(const QWidget *widget, quint64 contact, const QVector<QPointF> &way);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    /** Who takes a palm that lies on the widget: the widget itself or another one under the palm that grabbed it. */
    static GestureFilter *palmTaker(const QWidget *widget, QPointF global);

    bool isAroundBoard() const;
    void handleMouse(const QMouseEvent &event);
    void handleStylus(const QTabletEvent &event);
    template <typename PointerEvent>
    void follow(GesturePointer &pointer, const PointerEvent &event, const PointerPosition &position);
    template <typename PointerEvent>
    std::optional<QPointF> entryOf(const PointerEvent &event, QPointF global);
    void abandonPalms();
    void abandonAll();

    GestureTarget m_target;
    GesturePointer m_mouse;
    std::optional<QPointF> m_around; // where mouse or stylus are while they are pressed around a board
    GesturePointer m_stylus;
    std::weak_ptr<GesturePointer> m_stylusEnd; // the one that wipes
    std::vector<std::shared_ptr<GesturePointer>> m_palms;
    FingerTracker m_fingers;
};
