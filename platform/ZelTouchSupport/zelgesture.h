#pragma once

#include <QObject>
#include <QPointF>

class QWidget;

/**
 * Hands pointer input to widgets as Qt gestures. A widget grabs the types it wants and is asked with a
 * ZelGesturePrepareEvent before each gesture; the gestures then arrive as QEvent::Gesture, each before the widget's own
 * handler of the same raw event.
 */
class ZelGesture : public QObject
{
    Q_OBJECT

public:
    enum TypeNumber : int {
        PalmEraser = 2,           // ZelPainterEraserGesture
        Drawing = 4,              // ZelPainterMouseGesture
        Pinch = 65536,            // the scale signals below
        MultiWriting = 131072,    // ZelMultiWrittingGesture
        TwoFingerSelect = 1048576 // ZelTwoFingerBoxSelectGesture
    };

    static ZelGesture *instance();
    static void grab(QWidget *widget, int type, QWidget *target);
    static void ungrab(QWidget *widget, int type);
    static Qt::GestureType type(int number);

signals:
    /** One finger flicked over a widget that refused to be drawn on. The first number is 1 to the right, else -1. */
    void swipeStart(QObject *widget, Qt::Orientation orientation, int direction, int reserved);
    void scaleAboutToStart(QObject *widget);
    /** Finger distance in relation to the start of the pinch and to the last signal. */
    void painterScaleUpdated(QObject *widget, double scale, double lastScale);
    void scaleEnded(QObject *widget);
    void scalePanned(QObject *widget, QPointF delta);

private:
    ZelGesture();
};
