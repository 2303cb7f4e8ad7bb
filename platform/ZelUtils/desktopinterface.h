#pragma once

#include "ZelUtils/classroominterface.h"

/** A board's surroundings when it lies on the desktop, outside of a classroom. */
class DesktopInterface : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;
    /** Null when panels may draw everywhere. */
    virtual ExcludeArea *excludeAreaObject() { return nullptr; }
};
