/*
 * Draws freehand lines whose width follows the pressure of the pen. While drawing, points gather
 * in m_points in scene coordinates, and m_stroke turns them into pieces and a tail that
 * m_outlineItem shows. drawEnd() drops the stroke and shifts the points around the middle of their
 * box; outline() rebuilds the whole contour from them when asked. Resuming, pen changes and
 * records all pass through draw(), which must be followed by goOn() or drawEnd(). Erasing leaves
 * this line alone and returns new ones.
 */
#include "zelx/zelxpressureline.h"

#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/curvegenerator.h"
#include "zelx/zelxpressurelineitem.h"
#include "zelx/zelxpressurelinestroke.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>
#include <QDebug>
#include <QtEndian>

#include <algorithm>
#include <cmath>

namespace {

/** Makes a dot something that can be hit. */
constexpr double dotLength = 0.1;
// A longer step along either axis is only logged; the point is still drawn.
constexpr double suspiciousStep = 50.0;
/** Along a long piece the eraser is looked for this often. */
constexpr double eraserStep = 5 / 1.05937;
/** And where it begins or ends, this exactly. */
constexpr double sharpness = 0.5;
/** A line from another board may be thousands of times millions of units long. */
constexpr double mostSteps = 4000000;

// Limits what is written, and also what is read, whatever count a record claims.
constexpr int mostPoints = 65535;
/** The count of compact records has 16 bits and a sign. */
constexpr int mostCompactPoints = 32767;

ZelXTabletPoint moved(ZelXTabletPoint point, const QPointF &offset)
{
    point.setX(point.x() + offset.x());
    point.setY(point.y() + offset.y());
    return point;
}

void writeTabletPoints(QDataStream &stream, const QVector<ZelXTabletPoint> &points, int first = 0)
{
    QVector<double> numbers;
    numbers.reserve(3 * points.size());
    for (int i = first; i < points.size(); ++i)
        numbers << points.at(i).x() << points.at(i).y() << points.at(i).pressure();
    writeNumbers(stream, numbers);
}

/** Through the middles of the pieces between the points, and from the first to the last point. */
QPainterPath smoothPath(const QVector<ZelXTabletPoint> &points)
{
    QPainterPath path;
    if (points.isEmpty())
        return path;
    path.moveTo(points.first().pos());
    for (int i = 1; i < points.size(); ++i) {
        const QPointF from = points.at(i - 1).pos();
        const QPointF to = points.at(i).pos();
        // Each piece ends halfway to the next point, only the last one at the point itself: for 0,
        // 10 and 20 on a straight line the pieces end at 5 and 20.
        addCurvePiece(path, from, i + 1 == points.size() ? to : (from + to) / 2);
    }
    // A single point leaves only the initial move, which has no length that could be widened to an
    // area.
    if (path.elementCount() == 1)
        path.lineTo(points.first().pos() + QPointF(dotLength, 0));
    return path;
}

} // namespace

ZelXPressureLine::ZelXPressureLine(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsItemGroup(parent)
    , m_outlineItem(new ZelxPressureLineItem(this))
{
    m_type = ShapePressureStroke;
    setDashPattern({});
    setHandlesChildEvents(false);
    initPenDrawnItem(this);
    // A repaint elsewhere need not look at the outline.
    setFlag(ItemContainsChildrenInShape);
}

ZelXPressureLine::~ZelXPressureLine()
{
    // It asks for the line's bounds, which go before the children of the group would.
    delete m_outlineItem;
}

void ZelXPressureLine::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

double ZelXPressureLine::widthFromPressure(double pressure) const
{
    const double width = getPenWidth();
    const double least = m_scene->getPenWidthMin();
    const double most = m_scene->getPenWidthMax();
    const double pressed = qBound(0.0, pressure, 1.0);
    // Without a range the pressure scales the pen width directly, but counts as at least 0.2, so
    // that the lightest touch still leaves a line.
    if (least == most)
        return width * std::max(0.2, pressed) / 1.05937;
    // With a pen width of 10 and limits of 0.5 and 1.5, a pressure of 0.5 gives 10 * (0.5 * 1 +
    // 0.5) = 10. From 0.6 on the limits no longer matter, and full pressure gives 13.2.
    if (pressed < 0.6)
        return width * (pressed * (most - least) + least);
    return width * pressed * 1.32;
}

// Drawing

void ZelXPressureLine::drawTPt(const ZelXTabletPoint &point)
{
    if (!isUsablePoint(point.pos()))
        return;
    draw({point});
    goOn();
}

void ZelXPressureLine::drawingTPt(const ZelXTabletPoint &point)
{
    // Points can only continue a line; the first one has to come through drawTPt().
    if (m_points.isEmpty() || !isUsablePoint(point.pos()))
        return;
    // A line that was ended, as by entering a class, can go on.
    if (!m_stroke) {
        // The points of an ended line lie around its middle, so they go back to their places in
        // the scene before more are added.
        draw(scenePoints());
        goOn();
        // It was moved off all that a board can hold.
        if (!m_stroke)
            return;
    }
    const QPointF step = point.pos() - m_points.last().pos();
    if (std::abs(step.x()) > suspiciousStep || std::abs(step.y()) > suspiciousStep)
        qCInfo(logBoard) << "exception draw point : previousPt" << m_points.last().pos() << "current pt " << point.pos()
                         << m_straightUsed;
    addPoint(point);
    // The real point takes the place of the straight preview.
    m_outlineItem->setStraight(QPolygonF());
    growOutline(point);
}

void ZelXPressureLine::startDrawing(const ZelXTabletPoint &first, bool)
{
    drawTPt(first);
}

void ZelXPressureLine::drawingPts(QVector<ZelXTabletPoint> points)
{
    for (const ZelXTabletPoint &point : qAsConst(points))
        drawingTPt(point);
}

void ZelXPressureLine::drawStraightTPt(const ZelXTabletPoint &point)
{
    // The straight piece is only a preview: it never enters m_points, and an ended line shows
    // none.
    if (!m_stroke || !isUsablePoint(point.pos()))
        return;
    m_outlineItem->setStraight(m_stroke->straightSegment({point.pos(), double(getPenWidth())}));
    m_straightUsed = true;
}

/** Makes the points the only ones. The line can be ended then, or go on. */
void ZelXPressureLine::draw(const QVector<ZelXTabletPoint> &points)
{
    // Qt must hear of the change while boundingRect() still gives the old bounds; all that it
    // reads is reset below.
    prepareGeometryChange();
    m_drawFinished = false;
    m_stroke.reset();
    m_outlineItem->forgetPieces();
    // The points passed in must therefore not be m_points itself. Callers hand over the copy from
    // scenePoints() or a list of their own.
    m_points.clear();
    m_widest = 0;
    // The Qt item goes to the origin without a turn, so that its coordinates equal those of the
    // scene. drawEnd() places it again.
    QGraphicsItemGroup::setRotation(0);
    QGraphicsItemGroup::setPos(0, 0);
    for (const ZelXTabletPoint &point : points) {
        if (isUsablePoint(point.pos()))
            addPoint(point);
    }
}

void ZelXPressureLine::addPoint(const ZelXTabletPoint &point)
{
    m_points.append(point);
    m_widest = std::max(m_widest, widthFromPressure(point.pressure()));
    updateBoundingRect(point.pos());
    // The first point begins a new box without size, so that nothing of the previous line's box
    // remains.
    if (m_points.size() == 1) {
        m_originX = point.x();
        m_originY = point.y();
        m_width = m_height = 0;
    }
}

/** Shows the line that far, open for more points. */
void ZelXPressureLine::goOn()
{
    if (m_points.isEmpty())
        return;
    restack();
    // The stroke starts with the first point, so the loop below adds from the second on. Without
    // points there is no stroke, and drawingTPt() checks for that.
    m_stroke = std::make_unique<ZelXPressureLineStroke>(widthPoint(m_points.first()));
    m_outlineItem->setTail(m_stroke->tail());
    for (int i = 1; i < m_points.size(); ++i)
        growOutline(m_points.at(i));
}

void ZelXPressureLine::growOutline(const ZelXTabletPoint &point)
{
    // Only a completed piece is added for good. The tail is the open end and is replaced after
    // every point.
    if (m_stroke->addPoint(widthPoint(point)))
        m_outlineItem->addPiece(m_stroke->newestPiece());
    m_outlineItem->setTail(m_stroke->tail());
}

UBGeometryUtils::WidthPoint ZelXPressureLine::widthPoint(const ZelXTabletPoint &point) const
{
    return {point.pos(), widthFromPressure(point.pressure())};
}

QList<QPolygonF> ZelXPressureLine::outline() const
{
    if (m_points.isEmpty())
        return {};
    // Runs through all points at each call, with the same stroke class as live drawing, so both
    // follow one rule. The result is in the coordinates m_points has at that time.
    ZelXPressureLineStroke stroke(widthPoint(m_points.first()));
    for (int i = 1; i < m_points.size(); ++i)
        stroke.addPoint(widthPoint(m_points.at(i)));
    return stroke.finishStroke();
}

void ZelXPressureLine::drawEnd()
{
    // A second call would subtract the centre again and shift the line.
    if (m_points.isEmpty() || m_drawFinished)
        return;
    prepareGeometryChange();
    m_drawFinished = true;
    m_stroke.reset();
    // With the left edge at 100 and a width of 40 the centre is 120, and a point at 110 is stored
    // as -10.
    m_centreX = m_originX + m_width / 2;
    m_centreY = m_originY + m_height / 2;
    const QPointF centre(m_centreX, m_centreY);
    for (ZelXTabletPoint &point : m_points)
        point = moved(point, -centre);
    m_points.squeeze();
    // The pieces were made in scene coordinates and would be shown in the wrong place once the
    // item moves.
    m_outlineItem->forgetPieces();
    updateGeometry();
}

void ZelXPressureLine::updateGeometry()
{
    // Until the line is ended the item has to stay at the origin, so drawEnd() sets the flag
    // before it calls this.
    if (m_drawFinished)
        placeItem(this);
}

void ZelXPressureLine::updatePen()
{
    if (m_points.isEmpty())
        return;
    // Noted first, because draw() clears it. The line is drawn anew since its widest place and its
    // outline depend on the pen width.
    const bool finished = m_drawFinished;
    draw(scenePoints());
    if (finished)
        drawEnd();
    else
        goOn();
}

ZelXShape *ZelXPressureLine::clone()
{
    auto *copy = dynamic_cast<ZelXPressureLine *>(ZelXLinearShape::clone());
    if (!copy)
        return nullptr;
    // The copy is ended at once, even if this line is still being drawn.
    copy->draw(scenePoints());
    copy->drawEnd();
    return copy;
}

QVector<ZelXTabletPoint> ZelXPressureLine::getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers)
{
    return {point};
}

/** What is selected and aligned: the box of the points, however hard the pen pressed. */
QRectF ZelXPressureLine::getSceneRect()
{
    // An unfinished line has its box in scene coordinates already; only an ended one has to be
    // mapped.
    return m_drawFinished ? mapRectToScene(getPenRect()) : QRectF(m_originX, m_originY, m_width, m_height);
}

QRectF ZelXPressureLine::boundingRect() const
{
    if (m_points.isEmpty())
        return {};
    // Half of the widest place lies on each side. With a pen width of 10 pressed to 13.2 that is
    // 6.6; a light line still gets the 5 of its pen.
    const double grow = std::max(m_widest, double(m_penWidth)) / 2;
    if (m_drawFinished)
        return QRectF(-m_width / 2, -m_height / 2, m_width, m_height).adjusted(-grow, -grow, grow, grow);
    return QRectF(m_originX, m_originY, m_width, m_height).adjusted(-grow, -grow, grow, grow) |
           m_outlineItem->straightRect();
}

double ZelXPressureLine::hitReach() const
{
    return std::max(m_widest, m_penWidth + hitMargin) / 2;
}

QPainterPath ZelXPressureLine::shape() const
{
    // A line that is still being drawn has no shape and cannot be hit.
    return m_drawFinished ? strokeOutline(smoothPath(m_points), 2 * hitReach()) : QPainterPath();
}

bool ZelXPressureLine::contains(const QPointF &point) const
{
    return m_drawFinished && isPathNear(smoothPath(m_points), point, hitReach());
}

/** A rubber band asks at every move, and outlines are expensive. */
bool ZelXPressureLine::collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const
{
    if (mode != Qt::IntersectsItemShape)
        return QGraphicsItemGroup::collidesWithPath(path, mode);
    // A path around the whole line need not come near it, so it is tested first, and cheaply.
    return m_drawFinished && (path.contains(boundingRect()) || isPathNear(smoothPath(m_points), path, hitReach()));
}

// Erasing

/** A line that the eraser only passed near is replaced as well, by an equal one. */
QList<ZelXShape *> ZelXPressureLine::eraseByPath(const QPainterPath &eraser, bool *changed)
{
    *changed = m_drawFinished && !m_points.isEmpty();
    // With nothing changed the empty list means that the line stays. If changed is true, an empty
    // list means that it was erased wholly.
    if (!*changed)
        return {};

    // The eraser is given in the scene, so the points are mapped there, with the turn of the item.
    const QTransform toScene = sceneTransform();
    const QRectF eraserRect = eraser.controlPointRect();
    QVector<QVector<ZelXTabletPoint>> runs(1);
    bool inside = false;
    ZelXTabletPoint previous;
    /** The last place outside, on the way into the eraser. */
    const auto border = [&eraser](ZelXTabletPoint outside, ZelXTabletPoint within) {
        // Halves the distance until it is no more than 0.5: a gap of 4 takes three rounds. The
        // place returned is the outer one, so the piece ends just before the eraser.
        while (QLineF(outside.pos(), within.pos()).length() > sharpness) {
            const ZelXTabletPoint middle((outside.pos() + within.pos()) / 2,
                                         (outside.pressure() + within.pressure()) / 2);
            (eraser.contains(middle.pos()) ? within : outside) = middle;
        }
        return outside;
    };
    // What lies between two points becomes a point only where the eraser begins or ends.
    const auto visit = [&](const ZelXTabletPoint &place, bool isPoint) {
        const bool wasInside = inside;
        inside = eraser.contains(place.pos());
        // On the way in, the run is closed at the border and an empty one is opened. If nothing
        // lies before the eraser, the empty run is simply kept.
        if (inside && !wasInside && !runs.last().isEmpty()) {
            const ZelXTabletPoint end = border(previous, place);
            if (runs.last().last().pos() != end.pos())
                runs.last().append(end);
            runs.append(QVector<ZelXTabletPoint>());
        } else if (!inside) {
            if (wasInside)
                runs.last().append(border(place, previous));
            // After leaving the eraser the run holds at least the border point, so its last point
            // may be read. It is compared to avoid the same place twice.
            if (isPoint && (!wasInside || runs.last().last().pos() != place.pos()))
                runs.last().append(place);
        }
        previous = place;
    };
    for (const ZelXTabletPoint &point : qAsConst(m_points)) {
        const ZelXTabletPoint next(toScene.map(point.pos()), point.pressure());
        // Before the first point there is no previous one, and so no way to look along.
        if (&point != &m_points.first()) {
            const ZelXTabletPoint from = previous;
            const QLineF way(from.pos(), next.pos());
            // The margin of 1 gives level and upright ways an area; a rectangle without height or
            // width intersects nothing. Ways far from the eraser are visited only at their ends.
            const bool isNear = QRectF(way.p1(), way.p2()).normalized().adjusted(-1, -1, 1, 1).intersects(eraserRect);
            // Limits each way to mostSteps divided by the number of points. With 1000 points, a
            // way of 40000000 units gets steps of 10000, which makes 4000 of them.
            const double step = std::max(eraserStep, way.length() * m_points.size() / mostSteps);
            for (double done = step; isNear && done < way.length(); done += step)
                visit(ZelXTabletPoint(way.pointAt(done / way.length()), (from.pressure() + next.pressure()) / 2),
                      false);
        }
        visit(next, true);
    }

    QList<ZelXShape *> lines;
    for (const QVector<ZelXTabletPoint> &run : qAsConst(runs)) {
        // A run is empty if the line ends inside the eraser or lies wholly within it.
        ZelXShape *line = run.isEmpty() ? nullptr : makePiece(run);
        if (line)
            lines.append(line);
    }
    return lines;
}

/** A line of its own with the same look, not on the scene yet. Its points are turned already, so it is not. */
ZelXShape *ZelXPressureLine::makePiece(const QVector<ZelXTabletPoint> &points) const
{
    auto *piece = dynamic_cast<ZelXPressureLine *>(createShape(m_type, m_scene));
    if (!piece)
        return nullptr;
    piece->m_penWidth = m_penWidth;
    piece->setLineColor(m_lineColor);
    // Both base classes have setFlags() and setZValue(), so the one of the shape has to be named.
    piece->ZelXShape::setFlags(m_flags);
    piece->setOperatorUid(getOperatorUid());
    piece->ZelXShape::setZValue(m_layer);
    // The pen width must be set by now, as draw() computes the widest place from it.
    piece->draw(points);
    piece->drawEnd();
    return piece;
}

// Records

/** Where the points are now. Turning is left to the item. */
QVector<ZelXTabletPoint> ZelXPressureLine::scenePoints() const
{
    QVector<ZelXTabletPoint> points = m_points;
    for (ZelXTabletPoint &point : points)
        point = moved(point, QGraphicsItemGroup::pos());
    return points;
}

/** As shares of the scene. */
QVector<ZelXTabletPoint> ZelXPressureLine::recordPoints(int most) const
{
    QVector<ZelXTabletPoint> shares = thinnedPoints(scenePoints(), most);
    for (ZelXTabletPoint &point : shares) {
        point.setX(m_scene->normalizeX(point.x()));
        point.setY(m_scene->normalizeY(point.y()));
    }
    return shares;
}

void ZelXPressureLine::writePayload(QDataStream &stream, const RecordForm &form)
{
    // Compact records count with fewer bits, so their points are thinned further. Count and
    // numbers come from the same thinned list and agree.
    const QVector<ZelXTabletPoint> points = recordPoints(form.compact ? mostCompactPoints : mostPoints);
    writePenWidth(stream, form);
    stream << getLineXColor();
    writeCount(stream, form, points.size());
    writeTabletPoints(stream, points);
}

void ZelXPressureLine::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXColor colour;
    readPenWidth(stream, form);
    stream >> colour;
    setLineColor(colour);
    // Width and colour are read before, since drawing the points uses them.
    readPoints(stream, std::min(readCount(stream, form), mostPoints), m);
}

/** Draws the recorded points anew. A record that ends early gives the points that are there. */
void ZelXPressureLine::readPoints(QDataStream &stream, int count, const TransMatrix &m)
{
    const QVector<double> numbers = readNumbers(stream, 3 * std::max(count, 0));
    QVector<ZelXTabletPoint> points;
    points.reserve(numbers.size() / 3);
    // Takes only full triples: seven numbers give two points, and the last number is left out.
    for (int i = 2; i < numbers.size(); i += 3)
        points.append(ZelXTabletPoint(placedPoint(numbers.at(i - 2), numbers.at(i - 1), m, *m_scene), numbers.at(i)));
    draw(points);
    drawEnd();
}

void ZelXPressureLine::deserialize(QDataStream &stream)
{
    WbfObject::_tagPressureStroke record;
    stream >> record;
    m_scaleX = m_scaleY = 1.0;
    m_penWidth = int(record.penWidth);
    setLineColor(record.color);

    QVector<ZelXTabletPoint> points;
    const char *bytes = record.points.data();
    // Each point takes 24 bytes: x, y and pressure as little-endian doubles. They are read byte by
    // byte, independent of alignment and of the machine's own order.
    for (quint32 i = 0; i < record.usablePoints(); ++i, bytes += 3 * sizeof(double)) {
        const QPointF share(qFromLittleEndian<double>(bytes), qFromLittleEndian<double>(bytes + sizeof(double)));
        points.append(ZelXTabletPoint(QPointF(m_scene->recoveryX(share.x()), m_scene->recoveryY(share.y())),
                                      qFromLittleEndian<double>(bytes + 2 * sizeof(double))));
    }
    draw(points);
    drawEnd();
}

QPointF ZelXPressureLine::drawOrigin() const
{
    return m_points.isEmpty() ? QPointF() : m_points.first().pos() + QGraphicsItemGroup::pos();
}

void ZelXPressureLine::encodeDrawFields(QDataStream &stream)
{
    // The pressure of the first point stands before the common fields, and decodeDrawFields()
    // reads it in that order.
    stream << (m_points.isEmpty() ? 0.0 : m_points.first().pressure());
    ZelXLinearShape::encodeDrawFields(stream);
}

void ZelXPressureLine::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    double pressure = 0;
    stream >> pressure;
    // An infinite or undefined pressure would spoil the width, so it counts as full pressure.
    first.setPressure(std::isfinite(pressure) ? pressure : 1.0);
    ZelXLinearShape::decodeDrawFields(stream, first);
}

void ZelXPressureLine::encodeDrawing(QDataStream &stream)
{
    const QVector<ZelXTabletPoint> points = recordPoints(mostPoints);
    // The first point goes with the draw fields, so five points give 4 here. An empty line gives 0
    // instead of a wrapped -1.
    stream << quint32(std::max(points.size() - 1, 0));
    writeTabletPoints(stream, points, 1);
}
