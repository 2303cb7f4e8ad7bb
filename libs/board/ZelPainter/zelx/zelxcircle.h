#pragma once

#include "zelx/zelxellipse.h"

/** An ellipse that is drawn in a square: from its corner, or from the centre by the radius. */
class ZELPAINTER_EXPORT ZelXCircle : public ZelXEllipse
{
public:
    explicit ZelXCircle(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXCircle() override;

    void updateAnchorRect(QPointF point) override;
    ZelXTabletPoint straightened(const ZelXTabletPoint &point) const override;
    void deserialize(QDataStream &stream) override;
};
