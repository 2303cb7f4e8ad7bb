#pragma once

#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

#include <QPixmap>

/**
 * The compasses: a needle leg and a pencil leg, joined at a hinge with a padlock. They turn about the needle. The
 * pencil draws an arc, which becomes a circle after more than a full turn.
 */
class RulerGaugeToolCompasses : public RulerGaugeToolBaseItem
{
    Q_OBJECT

public:
    explicit RulerGaugeToolCompasses(RulerGaugeToolScene *scene);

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
    void onControlCompass(bool open, bool &suc, QString &errorMsg);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    void endPress() override;

private:
    static constexpr double LegLength = 309;

    /** What a press has taken hold of. The pencil turns and draws, the leg button opens or, when locked, turns. */
    enum class Grip { None, Opening, Turning, Pencil, CloseButton, Padlock, Body };

    QPointF needlePoint() const;
    QPointF hingePoint() const;
    QPointF pencilPoint() const;
    /** From the pencil's tip to the hinge, and from there outwards: each one long. */
    QPointF alongPencil() const;
    QPointF acrossPencil() const;
    QPolygonF lockButtonArea() const;
    QPolygonF closeButtonArea() const;
    QPolygonF legButtonArea() const;
    QPolygonF headArea() const;
    QPolygonF leftLegArea() const;
    QPolygonF rightLegArea() const;
    QPolygonF pencilArea() const;
    QPointF dragAnchor() const;
    /** How far the tips stand apart. */
    double opening() const;
    void setCompassGeometry(QPointF needleInScene, double radius, double rotation);
    void positionButtons();
    void setLocked(bool locked);
    void updateButtonsEnabled();

    Grip gripAt(QPointF pos) const;
    void startOpening(QPointF pos);
    void openTo(QPointF pointerInScene);
    void startArc();
    void turnTo(QPointF pos);

    RulerGaugeToolSvgItem *m_closeButton;
    RulerGaugeToolSvgItem *m_legButton;
    RulerGaugeToolSvgItem *m_lockButton;
    RulerGaugeToolSvgItem *m_unlockButton;
    Grip m_grip = Grip::None;
    /** Of each leg from the upright, in degrees. */
    double m_halfAngle = 0;
    double m_radius = 0;
    bool m_locked = false;

    /** The point on the pencil leg that the user pulls: its way along the leg and outwards, from the tip. */
    QPointF m_grabbedPoint;

    double m_arcStartAngle = 0;
    double m_arcSweep = 0;
    double m_turnMin = 0;
    double m_turnMax = 0;

    struct Part
    {
        QPixmap original;
        QPixmap shown; // in pixels of the screen
    };
    void paintPart(QPainter *painter, Part &part, const QRectF &place);
    Part m_leftLeg;
    Part m_rightLeg;
    Part m_head;
};
