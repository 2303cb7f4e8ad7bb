/*
 * Holds a sector of a circle as a centre, a radius and two angles in radians, and turns it into a
 * painter path around the item's own origin. setDrawdata and setEndAngle store the numbers and
 * call buildSector, which makes the path anew and goes on to updateGeometry; the points given to
 * drawPt and drawingPt are not used. followSceneRect has to run after a change of path, pen or
 * centre, because repainting and moving rely on the rectangle it keeps. A draw command carries the
 * whole sector first, and its later steps only the end angle and the direction.
 */
#include "zelx/zelxcirclearc.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"

#include <QDataStream>
#include <QPainter>
#include <QtMath>

#include <cmath>

ZelXCircleArc::ZelXCircleArc(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPolygonItem(parent)
{
    m_type = ShapeArc;
    initPenDrawnItem(this);
}

ZelXCircleArc::~ZelXCircleArc() = default;

void ZelXCircleArc::setDrawdata(const QPointF &centre, double radius, double startAngle, double endAngle,
                                quint8 directionFlag, quint8 auxFlagA, quint8 auxFlagB)
{
    // A radius of NaN fails these comparisons too. Unusable numbers leave the old sector as it
    // was.
    const bool isUsable = isUsablePoint(centre) && radius > 0 && radius < UBGeometryUtils::coordinateLimit &&
                          std::isfinite(startAngle) && std::isfinite(endAngle);
    if (!isUsable)
        return;
    m_centre = centre;
    m_radius = radius;
    m_startAngle = startAngle;
    m_endAngle = endAngle;
    m_directionFlag = directionFlag;
    m_auxFlagA = auxFlagA;
    m_auxFlagB = auxFlagB;
    m_width = m_height = 2 * radius;
    buildSector();
}

void ZelXCircleArc::setEndAngle(double endAngle, quint8 directionFlag)
{
    if (!std::isfinite(endAngle))
        return;
    m_endAngle = endAngle;
    m_directionFlag = directionFlag;
    buildSector();
}

void ZelXCircleArc::buildSector()
{
    announceGeometryChange();
    m_sectorPath = QPainterPath();
    if (hasPlace()) {
        // Qt counts degrees the other way around.
        const double start = 360 - std::fmod(qRadiansToDegrees(m_startAngle), 360);
        const double end = 360 - std::fmod(qRadiansToDegrees(m_endAngle), 360);
        // With m_directionFlag at 1, a start of 0 and an end of π/2 turn into 360 and 270 and give
        // a sweep of 90: from straight down counter-clockwise to the right.
        double sweep = std::fmod(360 + (start - end), 360);
        if (m_directionFlag == 0)
            sweep = 360 - sweep;
        // A new path stands at (0, 0), which is the centre here. So arcTo first draws a line out
        // to the arc, and the lineTo after it closes the sector.
        m_sectorPath.arcTo(-m_radius, -m_radius, 2 * m_radius, 2 * m_radius, end, sweep);
        m_sectorPath.lineTo(0, 0);
    }
    updateGeometry();
}

void ZelXCircleArc::drawPt(QPointF, bool, bool)
{
    m_drawFinished = false;
}

void ZelXCircleArc::drawingPt(QPointF)
{
    updateGeometry();
}

void ZelXCircleArc::drawEnd()
{
    m_drawFinished = hasPlace();
    updateGeometry();
}

void ZelXCircleArc::updateGeometry()
{
    // By now the path may be a new one and sceneBoundingRect would miss the old area; the
    // rectangle kept from the last time still covers it.
    const QRectF before = m_arcSceneRect;
    QGraphicsPolygonItem::setPos(m_centre);
    followSceneRect();
    if (scene())
        scene()->update(before | m_arcSceneRect);
}

void ZelXCircleArc::updatePen()
{
    QGraphicsPolygonItem::setPen(getPen());
    // The width of the pen counts in the rectangle, so the corner moves with it.
    followSceneRect();
    update();
}

/** The pen is part of it, and moves start from its corner. */
void ZelXCircleArc::followSceneRect()
{
    m_arcSceneRect = sceneBoundingRect();
    m_originX = m_arcSceneRect.left();
    m_originY = m_arcSceneRect.top();
}

void ZelXCircleArc::setPos(double x, double y)
{
    // The position given is that of the rectangle's corner, not of the centre: from (100, 100) to
    // (130, 90) the centre shifts by (30, -10).
    m_centre += QPointF(x, y) - m_arcSceneRect.topLeft();
    ZelXLinearShape::setPos(x, y);
}

ZelXShape *ZelXCircleArc::clone()
{
    auto *copy = static_cast<ZelXCircleArc *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->setDrawdata(m_centre, m_radius, m_startAngle, m_endAngle, m_directionFlag, m_auxFlagA, m_auxFlagB);
    copy->updatePen();
    return copy;
}

bool ZelXCircleArc::canResize()
{
    return false;
}

void ZelXCircleArc::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

QRectF ZelXCircleArc::boundingRect() const
{
    const int grow = m_penWidth / 2;
    return m_sectorPath.boundingRect().adjusted(-grow, -grow, grow, grow);
}

QPainterPath ZelXCircleArc::shape() const
{
    // The whole sector belongs to the shape, filled or not, but the outer half of the line does
    // not.
    return m_sectorPath;
}

void ZelXCircleArc::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setBrush(getFillColor());
    painter->setPen(pen());
    painter->drawPath(m_sectorPath);
}

// Records

void ZelXCircleArc::encodeDrawFields(QDataStream &stream)
{
    stream << qint32(m_penWidth) << m_lineColor << m_scene->normalizeX(m_radius) << m_startAngle << m_endAngle
           << m_directionFlag << m_auxFlagA << m_auxFlagB;
    writeDashPattern(stream);
    stream << m_fillColor;
}

void ZelXCircleArc::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    double radius, startAngle, endAngle;
    quint8 direction, flagA, flagB;
    ZelXColor fillColour;
    readDrawPen(stream);
    stream >> radius >> startAngle >> endAngle >> direction >> flagA >> flagB;
    readDashPattern(stream);
    stream >> fillColour;
    setFillColor(fillColour);
    // The pen goes first, so that the rectangle kept by setDrawdata already has its width.
    updatePen();
    setDrawdata(first.pos(), m_scene->recoveryX(radius), startAngle, endAngle, direction, flagA, flagB);
}

void ZelXCircleArc::encodeDrawing(QDataStream &stream)
{
    stream << m_endAngle << m_directionFlag;
}

void ZelXCircleArc::decodeDrawing(QDataStream &stream)
{
    double endAngle;
    quint8 direction;
    stream >> endAngle >> direction;
    // An incomplete step leaves the sector unchanged.
    if (stream.status() == QDataStream::Ok)
        setEndAngle(endAngle, direction);
}

/** The full form is the header alone. */
void ZelXCircleArc::writePayload(QDataStream &stream, const RecordForm &form)
{
    if (!form.compact)
        return;
    stream << quint8(m_penWidth) << m_lineColor << m_fillColor;
    writePoint(stream, m_centre);
    stream << m_scene->normalizeX(m_radius) << m_startAngle << m_endAngle << m_directionFlag << m_auxFlagA
           << m_auxFlagB;
    writeDashPattern(stream);
}

void ZelXCircleArc::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    if (!form.compact)
        return;
    quint8 penWidth = 0;
    ZelXColor lineColour, fillColour;
    double radius, startAngle, endAngle;
    quint8 direction, flagA, flagB;
    stream >> penWidth >> lineColour >> fillColour;
    const QPointF centre = readPoint(stream, m);
    stream >> radius >> startAngle >> endAngle >> direction >> flagA >> flagB;
    // Nothing has been set up to here, so a record that ends early leaves the shape untouched.
    if (stream.status() != QDataStream::Ok)
        return;
    readDashPattern(stream);
    setPenWidth(penWidth);
    setLineColor(lineColour);
    setFillColor(fillColour);
    // Only the x scale acts on the radius, so the sector stays round: a share of 0.1 with a scale
    // of 2 is taken as 0.2.
    setDrawdata(centre, m_scene->recoveryX(radius * m.xScale), startAngle, endAngle, direction, flagA, flagB);
    drawEnd();
}
