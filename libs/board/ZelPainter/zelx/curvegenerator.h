#pragma once

#include "zelpainterglobal.h"
#include "zelx/inkoutline.h"
#include "zelx/pathblocks.h"

#include <QPainterPath>
#include <QVector>

#include <memory>
#include <optional>

/**
 * Adds a quadratic piece to the path, or a line where it runs straight. A straight curve has control points that are
 * off by a rounding error, which the stroker takes for the direction: it would begin or end cracked.
 */
ZELPAINTER_EXPORT void addCurvePiece(QPainterPath &path, const QPointF &control, const QPointF &end);

/**
 * Turns the pen points of one stroke into the curve that the board shows, while they arrive. Owned by the stroke item,
 * which feeds it from the first point to the end; there is no way back.
 */
class ZELPAINTER_EXPORT ICurveGenerator
{
public:
    virtual ~ICurveGenerator() = default;
    virtual std::unique_ptr<ICurveGenerator> clone() const = 0;

    /** Whether a fast end may be held back and drawn as a tapered tail. */
    virtual void setTipEnabled(bool on) = 0;
    virtual void setTipWidth(int width) = 0;
    /** Whether addPoints tells what to repaint. */
    virtual void setDirtyRectEnabled(bool on) = 0;

    /** No points only end a straight piece that is shown. */
    virtual void addPoints(const QVector<QPointF> &points, QRectF &dirty) = 0;
    virtual void addPoint(const QPointF &point, QRectF &dirty) = 0;
    /** Shows a straight piece to the point until the next point is added. The stroke must have a point. */
    virtual void lineTo(const QPointF &point, QRectF &dirty) = 0;

    /** The curve to show, without the tail. */
    virtual QPainterPath path() const = 0;
    /** The filled outline of the tail, empty when there is none. */
    virtual QPainterPath tipPath(int width) = 0;
    /** The pieces of path(), as a pen of this width draws them. */
    virtual QVector<InkPiece> line(int width) const = 0;
    /** Those of the tail, which go on at its end. */
    virtual QVector<InkPiece> tail(int width) const = 0;
    /** The whole stroke, the tail too. */
    virtual QVector<CurveSegment> segments() const = 0;
    /** The points as they came. */
    virtual const QVector<QPointF> &points() const = 0;
    virtual const QVector<QPointF> &smoothedPoints() const = 0;

    /** The pieces of path() whose control points touch the rectangle, as one path. */
    virtual QPainterPath pathNear(const QRectF &rect) const = 0;
    /** The rectangle around the control points of path(). */
    virtual QRectF pathRect() const = 0;
    /** Keeps the points only. The paths are made anew when somebody asks for them. */
    virtual void pack() = 0;
};

/**
 * What both generators share. The committed curve only grows; the loose end, which reaches to the newest point, is made
 * anew with every point. So the work for a point does not depend on the length of the stroke.
 */
class ZELPAINTER_EXPORT CurveMPGenerator : public ICurveGenerator
{
public:
    void setTipEnabled(bool on) override { m_tipEnabled = on; }
    void setTipWidth(int width) override { m_tipWidth = width; }
    void setDirtyRectEnabled(bool on) override { m_dirtyRectEnabled = on; }

    void addPoints(const QVector<QPointF> &points, QRectF &dirty) override;
    void addPoint(const QPointF &point, QRectF &dirty) override { addPoints({point}, dirty); }
    void lineTo(const QPointF &point, QRectF &dirty) override;

    QPainterPath path() const override;
    QPainterPath tipPath(int width) override;
    QVector<InkPiece> line(int width) const override;
    QVector<InkPiece> tail(int width) const override;
    const QVector<QPointF> &points() const override { return m_points; }
    const QVector<QPointF> &smoothedPoints() const override;
    QPainterPath pathNear(const QRectF &rect) const override;
    QRectF pathRect() const override;
    void pack() override;

protected:
    virtual QPointF smoothed(int index) const = 0;
    /** The piece that belongs to a smoothed point. */
    virtual CurveSegment piece(const QPointF &start, int index) const = 0;
    /** From the last smoothed point to the newest point. */
    virtual CurveSegment endPiece(const QPointF &start, const QPointF &control, const QPointF &end) const = 0;
    virtual void drawStraightEnd(QPainterPath &path, const QPointF &end) const = 0;
    /** The first smoothed point that a tail may hold back. */
    virtual int firstTipIndex() const = 0;
    virtual bool isTipAllowedAfterStraight() const = 0;
    virtual QPainterPath makeTipPath(int width, double ratio) const = 0;
    virtual QVector<InkPiece> makeTip(int width, double ratio) const = 0;

    /** Whether both neighbours are so close that the hand may have trembled. */
    bool isBetweenShortPieces(int index) const;
    QPointF meanOfThree(int index) const;
    QPointF weightedMean(int index) const;
    /** The smoothed points that the tail holds back. */
    QVector<QPointF> tipPoints() const;

    QVector<QPointF> m_points;
    /** Smoothed points that the committed curve has used up. */
    int m_committedCount = 0;
    QPointF m_committedEnd;

private:
    struct Paths
    {
        QPainterPath committed;
        PathBlocks committedBlocks;
        /** Begins at the end of the committed path. */
        QPainterPath loose;
    };

    void extendCurve(const QVector<QPointF> &points, bool tipAllowed);
    void appendPoints(const QVector<QPointF> &points);
    void smoothPacked() const;
    void findTip();
    double segmentLength(int index) const;
    bool isShort(int index) const;
    bool isFastAt(int index) const;
    void commit();
    Paths &paths() const;
    QVector<CurveSegment> pieces(int first, int end) const;
    bool isDot() const;
    QVector<CurveSegment> loosePieces() const;
    QPainterPath looseEnd() const;

    /** Empty in a packed stroke until somebody asks. */
    mutable QVector<QPointF> m_smoothedPoints;
    int m_tipCount = 0;
    bool m_tipEnabled = true;
    bool m_dirtyRectEnabled = true;
    int m_tipWidth = 0;
    QPainterPath m_tipPathCache;
    mutable std::optional<Paths> m_paths;
    bool m_straightPending = false;
    QPointF m_straightEnd;
};

/** Joins the smoothed points with quadratic curves through the middles between them. */
class ZELPAINTER_EXPORT BezierCurveMPGenerator : public CurveMPGenerator
{
public:
    std::unique_ptr<ICurveGenerator> clone() const override;
    QVector<CurveSegment> segments() const override;

protected:
    QPointF smoothed(int index) const override;
    CurveSegment piece(const QPointF &start, int index) const override;
    CurveSegment endPiece(const QPointF &start, const QPointF &control, const QPointF &end) const override;
    void drawStraightEnd(QPainterPath &path, const QPointF &end) const override;
    int firstTipIndex() const override { return m_committedCount; }
    bool isTipAllowedAfterStraight() const override { return false; }
    QPainterPath makeTipPath(int width, double ratio) const override;
    QVector<InkPiece> makeTip(int width, double ratio) const override;

private:
    QPointF pieceEnd(int index) const;
};

/** Joins the smoothed points with straight lines. */
class ZELPAINTER_EXPORT LineCurveMPGenerator : public CurveMPGenerator
{
public:
    std::unique_ptr<ICurveGenerator> clone() const override;
    QVector<CurveSegment> segments() const override;

protected:
    QPointF smoothed(int index) const override;
    CurveSegment piece(const QPointF &start, int index) const override;
    CurveSegment endPiece(const QPointF &start, const QPointF &control, const QPointF &end) const override;
    void drawStraightEnd(QPainterPath &path, const QPointF &end) const override;
    int firstTipIndex() const override { return 0; }
    bool isTipAllowedAfterStraight() const override { return true; }
    QPainterPath makeTipPath(int width, double ratio) const override;
    QVector<InkPiece> makeTip(int width, double ratio) const override;
};
