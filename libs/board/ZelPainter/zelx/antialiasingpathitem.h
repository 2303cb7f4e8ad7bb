#pragma once

#include "zelx/pathblocks.h"

#include <QGraphicsPathItem>

class ICurveGenerator;
class ZelXShape;
class ZelXStrokeBase;

/** While erasers work on a finished stroke, its child items leave out what they have touched. */
void clipErased(QPainter *painter, const ZelXShape &stroke, const QGraphicsItem &item, const QRectF &exposed);

/**
 * Shows the curve of a stroke, or the filled outline of its tail. While the stroke is drawn the path changes without a
 * notice to the scene, which would cost more than the drawing; the stroke asks for the repaints itself. So the scene
 * must work without an item index.
 */
class AntialiasingPathItem : public QGraphicsPathItem
{
public:
    enum Role { Curve, Tail };

    AntialiasingPathItem(const ZelXStrokeBase *owner, Role role);

    void setLivePath(const QPainterPath &path);
    /** Shows the growing curve itself. The generator must outlive this, or the next path. */
    void setLiveCurve(const ICurveGenerator *generator);
    void setFinalPath(const QPainterPath &path);

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    void setShownPath(const QPainterPath &path);
    QPainterPath shownPath() const;
    bool isFilled() const;
    const QPolygonF &filledArea(const QTransform &world);
    QPainterPath visiblePath(const QRectF &exposed);

    const ZelXStrokeBase *m_owner;
    Role m_role;
    bool m_live = true;
    const ICurveGenerator *m_generator = nullptr;
    QPainterPath m_path;
    PathBlocks m_blocks;
    QPainterPath m_outline;
    double m_outlineWidth = 0;
    QPolygonF m_area;
    QSizeF m_areaScale;
    mutable QRectF m_cachedRect;
};
