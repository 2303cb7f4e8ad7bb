#pragma once

#include <QObject>

/** The button on the barrel of the stylus. */
class VividiPen : public QObject
{
    Q_OBJECT

public:
    static VividiPen *instance();

signals:
    void buttonMotionPressed();
    void buttonMotionRelease();

private:
    VividiPen();
};
