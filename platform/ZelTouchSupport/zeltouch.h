#pragma once

#include "ZelTouchSupport/fingermice.h"

#include <QObject>
#include <QPoint>

#include <memory>

class HandTracker;
class QTabletEvent;
class QTouchEvent;
class QWindow;

/**
 * What the process knows about its input devices. Watches every window of the application and is up to date before a
 * widget sees the event.
 */
class ZelTouch : public QObject
{
    Q_OBJECT

public:
    enum DeviceType : int { Mouse = 1, TouchScreen = 2, TouchPad = 3, Tablet = 4 };

    static ZelTouch *instance();

    /** The last real device; mouse events that were made from touches don't count. */
    static int deviceType();
    static bool isThinTouch();
    /** The most fingers down at once in the running touch or, between touches, in the last one. */
    static int getLastMaxTouchCount();
    /** The panel itself draws strokes. */
    static bool hasPainterAccelerate();
    static Qt::KeyboardModifiers keyboardModifiers();
    const HandTracker &hands() const { return *m_hands; }

    static void setDeviceType(int type);
    static void setHasPainterAccelerate(bool on);

signals:
    /** Once for each press of mouse, stylus or first finger anywhere in the application. */
    void mousePressed(QWindow *window, QPoint global, bool primaryButton);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    ZelTouch();
    ~ZelTouch() override;

    void noticeStylus(QWindow *window, const QTabletEvent &event);
    void noticeTouch(QWindow *window, const QTouchEvent &event);

    Qt::MouseButtons m_barrelButtons;
    const std::unique_ptr<HandTracker> m_hands;
    FingerMice m_mice;
    bool m_isStylusLast = false; // Qt makes mouse events right after those of a stylus or a finger
};
