#pragma once

#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

#include <QPixmap>

/**
 * The protractor: a half-disc with two arms that show the angle between them. Arcs run along its curved edge, lines
 * along the straight one. It is turned and resized about the middle of the straight edge, its centre.
 */
class RulerGaugeToolProtractor : public RulerGaugeToolBaseItem
{
    Q_OBJECT

public:
    explicit RulerGaugeToolProtractor(RulerGaugeToolScene *scene);

    QByteArray serializeState() override;
    void applyState(QByteArray &record) override;
    void setAuthority(bool authority) override;
    void finishDrawing() override;
    bool isStateChanged() override;
    bool drawsAt(QPointF itemPoint) const override;

    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    /** Opening is the scene's business. */
    void onControlProactor(bool open, bool &suc, QString &errorMsg);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    void endPress() override;

private:
    /** What a press has taken hold of. */
    enum class Grip { None, ResizeButton, RotateButton, CloseButton, Arc, Line, FirstMarker, SecondMarker, Body };

    QPointF centerPoint() const;
    double outerRadius() const;
    double innerRadius() const;
    QRectF resizeButtonRect() const;
    QRectF closeButtonRect() const;
    QRectF rotateButtonRect() const;
    QRectF firstMarkerRect() const { return markerRect(m_firstAngle); }
    QRectF secondMarkerRect() const { return markerRect(m_secondAngle); }
    QRectF markerRect(double angle) const;
    /** The square around a circle about the centre. */
    QRectF circleRect(double radius) const;
    QPainterPath halfDisc(double radius) const;
    bool isInArcZone(QPointF pos) const;
    QRectF lineZone() const;
    /** Halfway between the top of the curved edge and the centre. */
    QPointF dragAnchor() const;
    /** Keeps the centre where it is in the scene. */
    void setRadius(double radius);
    void positionButtons();
    void updateMarkers();
    void updateButtonsEnabled();

    Grip gripAt(QPointF pos) const;
    /** In degrees, counter-clockwise from the right end of the straight edge. */
    double angleAt(QPointF pos) const;
    double armAngleAt(QPointF pos) const;
    double arcRadius() const;
    QPoint linePoint(QPointF pos) const;
    void startArc(QPointF pos);
    void continueArc(QPointF pos);
    void continueLine(QPointF pos);
    void resizeWith(const QGraphicsSceneMouseEvent *event);

    void paintDisc(QPainter *painter) const;
    void paintDegrees(QPainter *painter) const;
    void paintNumbers(QPainter *painter, int degree) const;
    void paintArms(QPainter *painter) const;
    void paintCenterLabel(QPainter *painter) const;

    RulerGaugeToolSvgItem *m_closeButton;
    RulerGaugeToolSvgItem *m_rotateButton;
    RulerGaugeToolSvgItem *m_resizeButton;
    RulerGaugeToolSvgItem *m_firstMarker;
    RulerGaugeToolSvgItem *m_secondMarker;
    Grip m_grip = Grip::None;
    double m_firstAngle = 0;
    double m_secondAngle = 0;

    double m_arcStartAngle = 0;
    double m_arcSweep = 0;
    double m_arcMinAngle = 0;
    double m_arcMaxAngle = 0;
    bool m_fullCircle = false;
    /** Where the pointer was when the arc last grew. */
    QPointF m_arcPos;

    /** Everything that neither an arm nor a label changes, in pixels of the screen. */
    QPixmap m_picture;
    QTransform m_pictureTransform;
    QSizeF m_pictureSize;
};
