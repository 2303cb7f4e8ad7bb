#pragma once

#include <QRect>
#include <QWidget>

/** A part of the screen on which panels must not draw. */
class ExcludeArea
{
public:
    virtual ~ExcludeArea() = default;
    /** In logical coordinates of the whole desktop. */
    virtual QRect excludeAreaRect() = 0;
};

/** The classroom as boards find it among the widgets around them. */
class ClassroomInterface : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;
    /** Null when panels may draw everywhere. */
    virtual ExcludeArea *excludeAreaObject() { return nullptr; }
    /** Frames per second. */
    virtual int frameRate() { return 60; }
};
