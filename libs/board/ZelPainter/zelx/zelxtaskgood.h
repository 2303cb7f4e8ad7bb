#pragma once

#include "zelx/zelxboxshape.h"

#include <QGraphicsRectItem>
#include <QTimeLine>

/**
 * The good grade on a page of homework: a trophy, and a frame around the work when the pointer was dragged. The trophy
 * pops up once and then rests. Only who may delete grades can touch it.
 */
class ZELPAINTER_EXPORT ZelXTaskGood : public ZelXBoxShape, public QGraphicsRectItem
{
    Q_OBJECT

public:
    explicit ZelXTaskGood(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXTaskGood() override;

    ZelXShape *clone() override;

    QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale) override;
    QByteArray calcuSize(QPointF point, bool compact, bool freeScale) override;
    QByteArray startScale(bool compact) override;
    QByteArray scaleBy(double factor, bool compact) override;
    QByteArray getGeometryData(bool compact) override;

    /** It has a style of its own. */
    void setDrawPen(int, const ZelXColor &, const QVector<double> &) override {}
    void drawEnd() override;
    bool canSelect() override;
    bool canRotate() override { return false; }

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onFrameChanged(int frameNumber);
    void onFinished();
    void onViewModeAndTypeChanged() override;

protected:
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    void announceGeometryChange() override { prepareGeometryChange(); }
    /** The trophy lies on the top left corner, whatever the size of the box. */
    void setItemRect(const QRectF &rect) override;
    QPainterPath outlineIn(const QRectF &rect) const override;

private:
    void popUp();

    TaskGoodSizeCalculator m_gradeCalculator;
    /** Shows one frame after the other, all of which are shared by all stickers. */
    QTimeLine m_movie;
    bool m_movieFinished = false;
};
