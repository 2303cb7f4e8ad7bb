#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>
#include <QRect>

#include <deque>

class ExcludeArea;
class QColor;
class QPointF;
class QScreen;
class ZelGraphicsScene;
class ZelGraphicsView;

/**
 * Lets a touch panel draw strokes itself while they grow, ahead of the board: through the panel's own library, if one
 * is installed and the processor has time for it, and through the serial line that all boards share. One per view,
 * which deletes it.
 */
class ZELPAINTER_EXPORT StrokeAccelerate : public QObject
{
    Q_OBJECT

public:
    StrokeAccelerate(ZelGraphicsView *view, ZelGraphicsScene *scene);
    ~StrokeAccelerate() override;

    // The serial line.
    void accelerateCurve(signed char on);
    void accelerateCurveMiscStatus(bool erasing, bool cleared);

    // The panel's library.
    void applyHiteVisionSDKAccelerate(const QPointF &point, int width, const QColor &colour);
    void revertHiteVisionSDKAccelerate();
    void revertOnDrawEnd();

    /** Where the board can be seen on the desktop, in logical coordinates; null while nobody can see it. */
    static QRect boardArea(ZelGraphicsView *view);
    /** The part of a desktop area that lies on the screen, in pixels from the screen's corner; null without any. */
    static QRect partOnScreen(const QRect &area, const QScreen &screen);

private slots:
    void onCpuUsageChanged(float process, float system);
    void onCurveAcceSettingChanged();

private:
    void openSdk();
    QScreen *screen() const;

    QPointer<ZelGraphicsView> m_view;
    QPointer<ZelGraphicsScene> m_scene;
    bool m_sbIsSupportStrokeAccelerate = false;
    std::deque<double> m_cpuSamples;
    double m_cpuThreshold = 0.0;
    bool m_isCpuAllowed = false;
};
