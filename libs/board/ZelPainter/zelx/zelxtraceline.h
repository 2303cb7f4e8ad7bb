#pragma once

#include "zelx/zelxstrokebase.h"

/** A stroke of the pen. A fast end is drawn as a tapered tail. */
class ZELPAINTER_EXPORT ZelXTraceline : public ZelXStrokeBase
{
    Q_OBJECT

public:
    explicit ZelXTraceline(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);

    void drawEnd() override;
    /** Shows a straight piece from the stroke to the pointer, while Shift is held. The point is not added. */
    void drawStraightPt(QPointF point);
    /** Whether no straight piece was drawn into the stroke: only then its shape is worth recognising. */
    bool isFreehand() const { return !m_straightUsed; }

protected:
    int drawnWidth() const override { return m_penWidth; }
    QColor drawnColor() const override { return getLineColor(); }
    bool canHaveTail() const override { return m_lineStyle == 0; }

private:
    bool m_straightUsed = false;
};
