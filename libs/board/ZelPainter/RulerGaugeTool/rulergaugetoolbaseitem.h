#pragma once

#include <QColor>
#include <QElapsedTimer>
#include <QFont>
#include <QGraphicsRectItem>
#include <QLineF>
#include <QObject>
#include <QPen>
#include <QPointer>
#include <QSet>
#include <QTimer>

#include <functional>

class RulerGaugeToolScene;
class RulerGaugeToolSvgItem;

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * What all measuring tools have in common: who they are, the record by which they stay in step with the tools of the
 * other participants, the label that shows a length or an angle, and the board on which they draw. Owned by the scene
 * of the overlay, never part of a board. GUI thread only.
 */
class RulerGaugeToolBaseItem : public QObject, public QGraphicsRectItem
{
    Q_OBJECT

public:
    explicit RulerGaugeToolBaseItem(RulerGaugeToolScene *scene);
    /** Sends what still waits. */
    ~RulerGaugeToolBaseItem() override;

    /** Tools write their geometry into the common part and add their own fields. */
    virtual QByteArray serializeState();
    /** Takes the common part off the front and leaves the tool's own fields. The record is valid. */
    virtual void applyState(QByteArray &record);
    /** Without authority the local user can't operate the tool. */
    virtual void setAuthority(bool authority);
    /** Ends a stroke along the tool. */
    virtual void finishDrawing();
    /** Whether the record received last differs from how the tool lies. */
    virtual bool isStateChanged();

    /** Whether a press here draws on the board. */
    virtual bool drawsAt(QPointF itemPoint) const = 0;

    /** Whether a record from outside can be applied as it is. */
    static bool isValidRecord(const QByteArray &record);

    quint8 toolType() const { return m_type; }
    QString uniqueId() const { return m_uniqueId; }
    void setUniqueId(const QString &id) { m_uniqueId = id; }
    ZelPainterBase::ZelPainter *board() const;

    /** Sends a change: at once, or a little later when the last record has only just gone. */
    void sendState();
    /**
     * Takes a valid record of somebody else. What a hand has done here since holds instead, and is sent at once. The
     * channel only hands records on: of two that cross, each sender would keep the other's. So one of them tells a
     * little later what he has now.
     */
    void hearState(quint64 sourceUid, QByteArray record);
    /** For a tool that is closed elsewhere. */
    void dropWaitingState() { m_pendingState.clear(); }
    /** Closes the tool if that is allowed now: it may be gone afterwards. */
    void requestClose();

protected:
    enum ButtonKind : int { CloseButton, ResizeButton, RotateButton };

    static QColor bodyColor() { return "#BFFDFDFD"; }
    static QColor shadeBottomColor() { return "#33808080"; }
    static QColor shadeTopColor() { return "#33FFFFFF"; }
    static QColor tickColor() { return "#000000"; }
    static QColor labelColor() { return "#6D6D6D"; }
    static QColor accentColor() { return "#009265"; }
    static QFont scaleFont();

    RulerGaugeToolSvgItem *createButton(int kind);
    void raiseToTop();

    // A press
    /** Whether the press may operate the tool, which is then raised and free of whatever an earlier press has left. */
    bool startPress(const QGraphicsSceneMouseEvent *event);
    /** Lets go of everything. */
    virtual void endPress();

    // The board below
    /** Looks for the board on which a stroke begins here. */
    bool findBoard(QPointF itemPoint);
    void hookBoard(QObject *board);
    /** How far outside the edge a stroke runs, so that its own edge follows the tool's. */
    int penOffset() const;
    /** As the board's operations take it. */
    QPoint toScreen(QPointF itemPoint) const;
    /** A length in pixels of the board. Not rounded: an arc keeps its radius at every scale. */
    double boardLength(double length) const;
    /** Degrees counter-clockwise on the tool as degrees on the screen, from 0 to 360. */
    double angleOnScreen(double angle) const;
    /** Tells the board that a tool draws on it now, and gives it the keyboard. */
    void activateBoard();

    // The label
    void updateShownLabel();
    void clearLabel();
    /** A new text of the local user's operation, also for the others. */
    void showLabel(const QString &text);
    void paintLabel(QPainter *painter, const QRectF &rect);
    QString angleText() const;
    QString lengthText(double length) const;

    // Steps of an operation
    /** A step of a move: the anchor stays inside the scene. The offset leads from the anchor to the pointer. */
    void dragInside(QGraphicsSceneMouseEvent *event, QPointF offset);
    /** A step of a turn: the tool follows the pointer around the origin. */
    void turnAround(QPointF origin, const QGraphicsSceneMouseEvent *event);
    /** Restarts the time during which nobody may close the tool when the record just read says something new. */
    bool noteRemoteChange();

    // Scales
    /** As wide as the scale, in the painter's colour. */
    static QPen tickPen(const QPainter *painter);
    /** Always sharp. */
    static void drawTick(QPainter *painter, QPointF from, QPointF to);
    /** Ticks 0 to count; placeTick gives the line of a tick, writeNumber places a number beside its end. */
    using PlaceTick = std::function<QLineF(int tick, int length)>;
    using WriteNumber = std::function<void(const QString &number, QLineF tick, QSizeF size)>;
    void paintScale(QPainter *painter, int count, const PlaceTick &placeTick, const WriteNumber &writeNumber) const;

    RulerGaugeToolScene *const m_scene;
    quint64 m_sourceUid = 0;
    QString m_uniqueId;
    const int m_gradientHeight = 23;
    const int m_cornerRadius = 4;
    const double m_pixelsPerCm = 60.0;
    const int m_cmTickLength = 30;
    const int m_halfCmTickLength = 25;
    const int m_mmTickLength = 22;
    const int m_pixelsPerMm = int(m_pixelsPerCm / 10);
    const int m_mmPerCm = 10;
    const int m_mmPerHalfCm = 5;
    const int m_buttonStripHeight = 22;
    bool m_authority = false;

    // The record
    quint8 m_type = 0;
    quint8 m_stateFlag = 1;
    double m_x = 0;
    double m_y = 0;
    double m_width = 0;
    double m_height = 0;
    int m_z = 0;
    double m_rotation = 0;
    QString m_labelText;

    QString m_shownLabel;
    quint64 m_shownLabelUid = 0;
    qint64 m_shownLabelTime = 0;
    QTimer *m_inUseTimer;

    double m_minWidth = 0;
    double m_minHeight = 0;
    double m_maxWidth = 0;
    double m_maxHeight = 0;

    // What the current press has taken hold of
    bool m_closePressed = false;
    bool m_resizing = false;
    bool m_rotating = false;
    bool m_moving = false;
    QPointF m_pressPos;
    QPointF m_dragOffset;
    QPointF m_placeAtPress;

    QPointer<ZelPainterBase::ZelPainter> m_board;

private slots:
    void onSendData();

private:
    void tell(const QByteArray &record);

    QSet<QObject *> m_hookedBoards;
    qint64 m_lastSendTime = -1;
    QByteArray m_pendingState;
    QTimer m_sendTimer;
    QByteArray m_lastTold;
    QElapsedTimer m_sinceTold;
    QTimer m_settleTimer;
};
