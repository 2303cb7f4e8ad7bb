#pragma once

#include "ZelTouchSupport/zelmultiwrittinggesture.h"
#include "ZelTouchSupport/zelpaintererasergesture.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"
#include "ZelTouchSupport/zeltwofingerboxselectgesture.h"

#include <QList>

/** A widget with the gesture types that it has grabbed, and the way on which gestures reach it. */
class GestureTarget
{
public:
    explicit GestureTarget(QWidget *widget);

    QWidget *widget() const { return m_widget; }
    void grab(int type);
    void ungrab(int type);
    bool hasGrabbed(int type) const { return m_types.contains(type); }
    bool hasGrabbedNothing() const { return m_types.isEmpty(); }

    /** Asks the widget whether a gesture may start. One that it hasn't grabbed may not. */
    bool mayStart(int type, QPointF global, bool *simpleForTablet = nullptr);

    /** One point of a drawing pointer or of a palm; its type says which. */
    void draw(Qt::GestureState state, const ZelXGesturePoint &point);
    void write(Qt::GestureState state, const QVector<ZelXGesturePoint> &points);
    void boxSelect(Qt::GestureState state, QPointF first, QPointF second, bool selecting);

private:
    using Envelope = QList<QGesture *>; // kept, because one for each pointer move would cost an allocation

    void send(const Envelope &envelope, Qt::GestureState state);

    QWidget *m_widget;
    QVector<int> m_types;
    ZelPainterMouseGesture m_drawing;
    ZelPainterEraserGesture m_eraser;
    ZelMultiWrittingGesture m_writing;
    ZelTwoFingerBoxSelectGesture m_boxSelect;
    const Envelope m_drawingEnvelope{&m_drawing};
    const Envelope m_eraserEnvelope{&m_eraser};
    const Envelope m_writingEnvelope{&m_writing};
    const Envelope m_boxSelectEnvelope{&m_boxSelect};
};
