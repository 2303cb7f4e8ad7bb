/*
 * Strokes are written as records and drawn again from them. Writing thins the item's points, moves
 * them into the scene and normalizes them; reading ends in replay, which builds the curve in one
 * go, whether the points came through readPayload or deserialize. The two payload methods must
 * keep the same order of fields, as nothing in the stream names them.
 */
#include "zelx/zelxstrokebase.h"

#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>
#include <QDebug>

#include <algorithm>
#include <iterator>

namespace {

/** The count has 16 bits in compact records, and readers of the others take no more either. */
constexpr int mostRecordPoints = 65535;

void writePoints(QDataStream &stream, const QVector<QPointF> &points, int first = 0)
{
    // Without the limit, no points and a start at 1 would give a size of -2.
    QVector<double> numbers(2 * qMax(points.size() - first, 0));
    double *number = numbers.data();
    for (int i = first; i < points.size(); ++i) {
        *number++ = points.at(i).x();
        *number++ = points.at(i).y();
    }
    writeNumbers(stream, numbers);
}

} // namespace

/** The points where they are now, as shares of the scene. */
QVector<QPointF> ZelXStrokeBase::recordPoints() const
{
    const QPointF moved = QGraphicsItemGroup::pos() - m_centreOffset;
    QVector<QPointF> shares = thinnedPoints(getPoints(), mostRecordPoints);
    for (QPointF &point : shares) {
        point += moved;
        point = QPointF(m_scene->normalizeX(point.x()), m_scene->normalizeY(point.y()));
    }
    return shares;
}

void ZelXStrokeBase::writePayload(QDataStream &stream, const RecordForm &form)
{
    const QVector<QPointF> points = recordPoints();
    writePenWidth(stream, form);
    stream << getLineXColor();
    writeDashPattern(stream);
    writeCount(stream, form, points.size());
    writePoints(stream, points);
}

void ZelXStrokeBase::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXColor colour;
    readPenWidth(stream, form);
    stream >> colour;
    setLineColor(colour);
    readDashPattern(stream);
    readPoints(stream, readCount(stream, form), m);
}

/** Draws the recorded points anew. A record that ends early gives the points that are there. */
void ZelXStrokeBase::readPoints(QDataStream &stream, int count, const TransMatrix &m)
{
    // Checked before the doubling below, so 2 * count is at most 131070 and a damaged count can't
    // ask for a huge list.
    if (count < 0 || count > mostRecordPoints) {
        warnOfRecord("claims an impossible number of points");
        return;
    }
    const QVector<double> numbers = readNumbers(stream, 2 * count);
    // A record cut after an x gives an odd number of values. The division drops the last one, so 7
    // numbers make 3 points.
    QVector<QPointF> points(numbers.size() / 2);
    const double *number = numbers.constData();
    for (QPointF &point : points) {
        point = placedPoint(number[0], number[1], m, *m_scene);
        number += 2;
    }
    if (stream.status() != QDataStream::Ok)
        warnOfRecord("ends early");
    replay(points);
}

void ZelXStrokeBase::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = readPenRecord(stream, m_scene);
    m_penWidth = record.penWidth;
    setLineColor(record.colour);
    setDashPattern({});
    m_scaleX = m_scaleY = 1.0;
    if (record.isCut)
        warnOfRecord("claims more points than it holds");

    // Replay draws no more than the first point when one of them fails isBoardPoint. Such points
    // are taken out here, so the rest of the stroke is still drawn.
    QVector<QPointF> points;
    points.reserve(record.points.size());
    std::copy_if(record.points.begin(), record.points.end(), std::back_inserter(points), UBGeometryUtils::isBoardPoint);
    replay(points);
}

void ZelXStrokeBase::warnOfRecord(const char *fault)
{
    qCWarning(logBoard).noquote() << "stroke record" << fault << ", type:" << m_type
                                  << ", item:" << getItemId().toString();
}

/** Draws a whole stroke at once: the same curve as point by point, without showing each step. */
void ZelXStrokeBase::replay(QVector<QPointF> points)
{
    if (points.isEmpty())
        return;
    drawPt(points.first(), true, false);
    m_lastPointValid = std::all_of(points.cbegin(), points.cend(), UBGeometryUtils::isBoardPoint);
    if (m_lastPointValid) {
        // Of neighbours that are the same, one stays: A A B B A becomes A B A. The first then goes
        // as well, since drawPt has taken it already, and B A are added.
        points.erase(std::unique(points.begin(), points.end(), isSamePoint), points.end());
        points.removeFirst();
        addPoints(points);
    }
    drawEnd();
}

QPointF ZelXStrokeBase::drawOrigin() const
{
    const QVector<QPointF> &points = getPoints();
    return points.isEmpty() ? QPointF() : points.first() + QGraphicsItemGroup::pos() - m_centreOffset;
}

void ZelXStrokeBase::encodeDrawing(QDataStream &stream)
{
    const QVector<QPointF> points = recordPoints();
    // The first point is left out of both the count and the numbers: 5 points give a count of 4
    // and 8 numbers. An empty stroke writes a count of 0 and nothing more.
    stream << quint32(qMax(points.size() - 1, 0));
    writePoints(stream, points, 1);
}
