#pragma once

#include "ZelPainterBaseInterface/zelstrokeaccelerate.h"

class QScreen;

/** Answers for an X board in a classroom. Each answer is that of the moment; without the board it is a neutral one. */
class ZELPAINTER_EXPORT ZelXStrokeAccelerate : public ZelPainterBase::ZelStrokeAccelerate
{
    Q_OBJECT

public:
    explicit ZelXStrokeAccelerate(QPointer<ZelPainterBase::ZelGraphicsViewBase> view);
    ~ZelXStrokeAccelerate() override;

    /** Of the classroom around the board. */
    int getFps() override;
    double getCpuUsageThreshold() override;
    bool isWin64() override;
    int getPenWidth() override;
    QColor getPenColor() override;
    int getPenStyle() override;
    QRect getExcludeRect() override;
    QRect getScreenRect() override;
    QRect getDesktopRect() override;
    bool isAccelerateOnlyIn847() override;
    bool isSupportDistancePressLine() override;

private:
    /** Null without one, or without the board. */
    QScreen *boardScreen() const;
};
