#pragma once

#include <QObject>

/** Knows whether a mouse button, a stylus or a finger is pressed anywhere in the application. Make it between presses.
 */
class PointerWatch : public QObject
{
public:
    PointerWatch();

    bool isDown() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool m_isStylusDown = false;
    bool m_areFingersDown = false;
};
