#pragma once

#include "zelx/zelxpolygonshape.h"

/** Straight lines from point to point: open without a fill, else a closed polygon. The catalogue's shapes are made of
 * it. */
class ZELPAINTER_EXPORT ZelXPolyline : public ZelXPolygonShape
{
    Q_OBJECT

public:
    explicit ZelXPolyline(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXPolyline() override;

    /** An invisible polygon still takes the pointer. */
    void setVisibleFlag(bool on);

    ZelXShape *clone() override;
    bool canResize() override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    bool isClosed() const override;

private:
    bool m_visibleFlag = true;
};
