#pragma once

#include <QEvent>
#include <QPointF>
#include <QPointer>
#include <QVector>

class QGraphicsView;
class QTouchEvent;
class RulerGaugeToolBaseItem;

/**
 * Operates the measuring tools by touch. The first finger on a tool does what a mouse would do. Another one may draw
 * along the edge; the first then holds the tool still. Owned by the overlay.
 */
class ToolFingers
{
public:
    explicit ToolFingers(QGraphicsView *view)
        : m_view(view)
    {}

    void handle(const QTouchEvent &event);

private:
    struct Finger
    {
        int id = 0;
        QPointer<RulerGaugeToolBaseItem> tool;
        bool draws = false;
        bool isHolding = false; // while another one draws
        QPointF start;
        QPointF last;
    };

    void press(int id, QPointF scenePos);
    void move(int id, QPointF scenePos);
    void release(int id, QPointF scenePos);
    void send(QEvent::Type type, Finger finger, QPointF scenePos);
    int indexOf(int id) const;

    QGraphicsView *m_view;
    QVector<Finger> m_fingers; // in the order in which they came
};
