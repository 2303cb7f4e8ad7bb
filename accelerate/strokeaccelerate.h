#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class QColor;
class QPointF;
class ZelGraphicsScene;
class ZelGraphicsView;

/** To let a touch panel draw strokes itself while they grow. Not written yet. One per view, which deletes it. */
class ZELPAINTER_EXPORT StrokeAccelerate : public QObject
{
    Q_OBJECT

public:
    StrokeAccelerate(ZelGraphicsView *view, ZelGraphicsScene *scene);

    void accelerateCurve(signed char on);
    void accelerateCurveMiscStatus(bool first, bool second);
    void applyHiteVisionSDKAccelerate(const QPointF &point, int width, const QColor &colour);
    void revertHiteVisionSDKAccelerate();
    void revertOnDrawEnd();
};
