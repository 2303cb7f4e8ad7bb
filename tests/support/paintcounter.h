#pragma once

#include <QEvent>
#include <QObject>

/** An event filter that counts how often its widget is painted. */
class PaintCounter : public QObject
{
public:
    int paints = 0;

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        paints += event->type() == QEvent::Paint;
        return false;
    }
};
