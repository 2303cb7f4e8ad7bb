#pragma once

#include "zelx/zelxstrokebase.h"

/** A stroke of the highlighter: twice as wide as the pen of the same size, see-through, without a tail. */
class ZELPAINTER_EXPORT ZelXMarkPen : public ZelXStrokeBase
{
    Q_OBJECT

public:
    explicit ZelXMarkPen(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);

protected:
    int drawnWidth() const override;
    QColor drawnColor() const override;
    bool canHaveTail() const override { return false; }
};
