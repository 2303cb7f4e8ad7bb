#pragma once

#include "zelx/sizecalculators.h"
#include "zelx/zelxlinearshape.h"

class QAbstractGraphicsShapeItem;

/**
 * What rectangles and ellipses have in common: a box drawn from corner to corner, its records, and how handles, pinches
 * and the pen on a recognised shape resize it. The item sits at the middle of the box and turns about it. A subclass
 * adds the graphics item.
 */
class ZELPAINTER_EXPORT ZelXBoxShape : public ZelXLinearShape
{
    Q_OBJECT

public:
    ~ZelXBoxShape() override;

    ZelXShape *clone() override;

    // Here freeScale means that the pen which drew the shape goes on and sets its size, at once.
    QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale) override;
    QByteArray calcuSize(QPointF point, bool compact, bool freeScale) override;
    QByteArray startScale(bool compact) override;
    QByteArray scaleBy(double factor, bool compact) override;
    QByteArray getGeometryData(bool compact) override;
    void setBoxGeometry(bool on) override;
    void setGeometryData(const QByteArray &data, bool compact) override;

    void updateGeometry() override;
    void updatePen() override;
    void updatePromptSymbol() override;
    void drawPt(QPointF point, bool flag, bool realTime) override;
    void drawingPt(QPointF point) override;
    void drawEnd() override;
    ZelXTabletPoint straightened(const ZelXTabletPoint &point) const override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;

protected:
    /** What a size is measured by: the four corners of the box, or the outline of the shape and the middles of its
     * sides. */
    enum ResizeBy { Corners, Outline };

    ZelXBoxShape(ZelGraphicsScene *scene, ResizeBy resizeBy);
    /** The last step of each constructor. The item is the graphics side. */
    void initBoxItem(QAbstractGraphicsShapeItem *item);

    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

    /** Gives the graphics side its rectangle. */
    virtual void setItemRect(const QRectF &rect) = 0;
    /** The shape in this rectangle. */
    virtual QPainterPath outlineIn(const QRectF &rect) const = 0;

    QRectF localBox() const { return QRectF(-m_width / 2, -m_height / 2, m_width, m_height); }
    /** As it is painted. */
    QRectF scaledBox() const;
    QRectF sceneBox() const { return QRectF(m_originX, m_originY, m_width, m_height); }
    /** What a resize has come to. A locked item stays at it. */
    QByteArray keepGeometryData(QPointF p1, QPointF p2, bool compact);
    QByteArray keptGeometryData() const { return m_geometryData; }
    /** Along the outline, and inside when the shape is filled. */
    QPainterPath hitArea() const;
    bool isHit(const QPointF &point) const;

private:
    /** The state of a resize by the pen, from its first step on. */
    struct FreeScale
    {
        bool started = false;
        QRectF startRect;
        double startDistance = 0;
        QRectF lastRect;
    };

    void placeBox();
    /** The scales only shift the middle. */
    void setBox(QPointF corner1, QPointF corner2, double scaleX = 1, double scaleY = 1);
    void writeCorners(QDataStream &stream);
    void readCorners(QDataStream &stream, TransMatrix m);
    void scaleFreely(QPointF point);

    const ResizeBy m_resizeBy;
    QAbstractGraphicsShapeItem *m_item = nullptr;

    BoxSizeCalculator m_sizeCalculator;
    QByteArray m_geometryData;
    FreeScale m_freeScale;

    /** What the kept hit area was made from. */
    struct HitAreaSource
    {
        QSizeF size;
        int penWidth = -1;
        bool filled = false;
    };
    mutable HitAreaSource m_hitAreaSource;
    mutable QPainterPath m_hitArea;
};
