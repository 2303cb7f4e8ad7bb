#pragma once

#include "zelx/zelxlinearshape.h"

#include <QGraphicsItemGroup>

/**
 * Takes the place of an item whose type code this board doesn't know, so that readers go on with the next record. It
 * shows nothing, reads nothing and writes nothing.
 */
class ZELPAINTER_EXPORT ZelxUnKnowTypeShpe : public ZelXLinearShape, public QGraphicsItemGroup
{
    Q_OBJECT

public:
    ZelxUnKnowTypeShpe(int type, ZelGraphicsScene *scene);
    ~ZelxUnKnowTypeShpe() override;

    ZelXShape *clone() override;
    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;
    void encode(QDataStream &stream, int mode, int layer) override;
    void encodeZip(QDataStream &stream, int mode, int layer, bool flag) override;
    void decode(QDataStream &stream, ZelXShape::TransMatrix m) override;
    void decodeZip(QDataStream &stream, ZelXShape::TransMatrix m, bool flag) override;
    QList<ZelXShape *> eraseByPath(const QPainterPath &path, bool *erasedAll) override;
    bool canResize() override;
    void setErasing(bool on) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;
};
