#pragma once

#include "zelx/zelxshape.h"

#include <QObject>
#include <QPen>

struct ZelXPenRecord;

/**
 * What all items share that are drawn with a pen: the board's dash pattern, the pen, and the point where the drawing
 * began. A subclass adds one graphics item behind it.
 */
class ZELPAINTER_EXPORT ZelXLinearShape : public QObject, public ZelXShape
{
    Q_OBJECT

public:
    explicit ZelXLinearShape(ZelGraphicsScene *scene);
    ~ZelXLinearShape() override;

    /** Spans the box from the anchor to a scene point. */
    virtual void updateAnchorRect(QPointF point);

    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;

    /** The pen, as most items have it in the first draw record. */
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;

    void setDrawPen(int width, const ZelXColor &colour, const QVector<double> &dashes) override;
    /** The width that all boards draw for the one that was chosen. */
    static int drawnWidth(int chosen);

    QPen getPen() const;
    /** Equal within 1e-6. */
    static bool isSamePoint(QPointF a, QPointF b);
    /** Equal in x or in y within 1e-6: the two span no area. */
    static bool hasSameCoordinate(QPointF a, QPointF b);
    static void nudgePoint(QPointF &point);
    /** The corner of a square from the anchor that reaches as far as the point. */
    QPointF squarePoint(QPointF point) const;

protected:
    /** Width and colour, with which the fields of the class begin in the first draw record. */
    void readDrawPen(QDataStream &stream);

    /**
     * The last steps of each constructor: pen width and colour of the board, the pen, the item flags, and the cursor.
     * Needs the type code and the graphics side of the class, which is the item given here.
     */
    void initPenDrawnItem(QGraphicsItem *item);
    /** Puts the item at its centre and turn, and repaints both places. */
    void placeItem(QGraphicsItem *item);

    /** While the pen sets the size: too small, or larger than the visible board. */
    bool isRefusedSize(const QRectF &bounds) const;
    /** Moves the corners of a pinched box back until some of it is on the visible board. */
    void keepInSight(QPointF &p1, QPointF &p2) const;

    /** Reads an old record and takes its pen, which is always solid. */
    ZelXPenRecord takePenRecord(QDataStream &stream);

    /** False, with a warning, for a drawing point that lies nowhere near a board. */
    static bool isUsablePoint(QPointF point);
    /** The same for the two points of a record. */
    bool isUsableGeometry(QPointF p1, QPointF p2) const;

    /** By this much the area that a press hits is wider than the pen. */
    static constexpr double hitMargin = 12;

    /** Where the drawing began, in scene coordinates. */
    QPointF m_anchorPoint;
};
