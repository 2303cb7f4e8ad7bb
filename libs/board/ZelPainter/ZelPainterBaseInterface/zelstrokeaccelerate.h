#pragma once

#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include <QVector>

namespace ZelPainterBase {

/**
 * What a panel that draws strokes itself asks of an X board. Areas are in pixels of the screen that shows the board.
 * This one has neutral answers only.
 */
class ZELPAINTER_EXPORT ZelStrokeAccelerate : public QWidget
{
    Q_OBJECT

public:
    explicit ZelStrokeAccelerate(QPointer<ZelGraphicsViewBase> view);
    ~ZelStrokeAccelerate() override;

    virtual int getFps();
    virtual double getCpuUsageThreshold();
    virtual bool isWin64();
    virtual int getPenWidth();
    virtual QColor getPenColor();
    virtual int getPenStyle();
    virtual QVector<QRect> getExcludeExtremPageRects();
    /** What the panel leaves free. */
    virtual QRect getExcludeRect();
    virtual QRect getScreenRect();
    /** The visible part of the board. */
    virtual QRect getDesktopRect();
    virtual bool isAccelerateOnlyIn847();
    virtual bool isSupportDistancePressLine();

signals:
    void sysCpuUsePercentageChangeSignal(float process, float system);
    void zazivozovoCurveAcceChangeSignal();

protected:
    const QPointer<ZelGraphicsViewBase> m_view;
};

} // namespace ZelPainterBase
