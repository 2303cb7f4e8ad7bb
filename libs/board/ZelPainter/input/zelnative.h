#pragma once

#include "zelpainterglobal.h"

#include <QPoint>
#include <QString>
#include <QVector>

class QWidget;

/** What a board asks the operating system for. GUI thread only. */
class ZELPAINTER_EXPORT ZelNative
{
public:
    /**
     * The pointer positions recorded up to this one, newest first, and their number. -1 when the system keeps none, as
     * here: every position arrives as an event of its own.
     */
    static int pointerHistory(QPoint from, QVector<QPoint> &newestFirst);
    /** Logical dots per inch of the widget's screen divided by 96; 1.0 without a screen. */
    static double dpiScale(const QWidget *widget);

    /**
     * The serial device of a touch panel that draws strokes itself. Only the host knows it: no device is ever searched
     * for. Set it before the first board is made.
     */
    static void setPanelDevice(const QString &path);
    static QString panelDevice();
};
