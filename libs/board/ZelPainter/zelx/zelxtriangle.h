#pragma once

#include "zelx/sizecalculators.h"
#include "zelx/zelxpolygonshape.h"

/** A triangle, as the recogniser makes it of a stroke. Corner handles, pinches and the pen that drew it resize it. */
class ZELPAINTER_EXPORT ZelXTriangle : public ZelXPolygonShape
{
    Q_OBJECT

public:
    explicit ZelXTriangle(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXTriangle() override;

    // Here freeScale means that the pen which drew the triangle goes on and sets its size, at once.
    QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale) override;
    QByteArray calcuSize(QPointF point, bool compact, bool freeScale) override;
    QByteArray startScale(bool compact) override;
    QByteArray scaleBy(double factor, bool compact) override;
    QByteArray getGeometryData(bool compact) override;
    void setBoxGeometry(bool on) override;
    void setGeometryData(const QByteArray &data, bool compact) override;

    /** A locked one stays as it is when it is resized. */
    bool canResize() override { return true; }
    void deserialize(QDataStream &stream) override;

    QRectF boundingRect() const override;

protected:
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    bool isClosed() const override { return true; }
    QPolygonF unfinishedPolygon() const override;

private:
    /** The state of a resize by the pen, from its first step on. */
    struct FreeScale
    {
        QVector<QPointF> startVertices;
        QPointF centroid;
        double startDistance = 0;
        QVector<QPointF> lastVertices;
    };

    QByteArray keepGeometryData(const QVector<QPointF> &vertices, bool compact);
    void scaleFreely(QPointF point);

    TriangleSizeCalculator m_sizeCalculator;
    /** A locked triangle goes back to it after each step. */
    QByteArray m_geometryData;
    FreeScale m_freeScale;
};
