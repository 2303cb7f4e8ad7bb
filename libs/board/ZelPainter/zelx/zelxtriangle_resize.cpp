/*
 * Resizes a triangle by a handle, by a pinch or by the pen that drew it, and gives each result as
 * geometry bytes. calcuSizeStart must come before handle steps and startScale before scaleBy, as
 * they hand the calculator the vertices to work from. Handle and pinch steps just compute bytes,
 * which setGeometryData puts into effect, while a pen step places the vertices itself. The latest
 * bytes stay in m_geometryData as the answer to a refused step.
 */
#include "zelgraphicsscene.h"
#include "zelx/geometrydata.h"
#include "zelx/zelxtriangle.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

static QPointF triangleCentroid(const QVector<QPointF> &vertices)
{
    // Needs three vertices, which calcuSize checks before it calls scaleFreely. For (0, 0), (6, 0)
    // and (0, 3) the result is (2, 1).
    return (vertices[0] + vertices[1] + vertices[2]) / 3;
}

QByteArray ZelXTriangle::keepGeometryData(const QVector<QPointF> &vertices, bool compact)
{
    m_geometryData = GeometryData::write(m_scene, vertices, compact);
    return m_geometryData;
}

QByteArray ZelXTriangle::calcuSizeStart(QRectF rect, int handle, bool compact, bool)
{
    m_boxGeometry = false;
    // Empties the start vertices, so that the next pen step takes a new starting state.
    m_freeScale = FreeScale();
    const QVector<QPointF> vertices = sceneVertices();
    m_sizeCalculator.start(rect, getPenWidth(), handle, vertices);
    return keepGeometryData(vertices, compact);
}

QByteArray ZelXTriangle::calcuSize(QPointF point, bool compact, bool freeScale)
{
    if (isLockSize() || !isUsablePoint(point))
        return m_geometryData;
    if (!freeScale)
        return keepGeometryData(m_sizeCalculator.drag(point), compact);
    // With fewer points there is no centroid to scale about, and the present vertices are returned
    // unchanged.
    if (getPoints().size() >= 3)
        scaleFreely(point);
    return keepGeometryData(sceneVertices(), compact);
}

/** Grows and shrinks about the centroid, with the vertex next to the pen. */
void ZelXTriangle::scaleFreely(QPointF point)
{
    FreeScale &free = m_freeScale;
    // The start is taken once, and each later step scales from it. Scaling the previous result
    // instead would multiply the factors and pile up rounding errors.
    if (free.startVertices.isEmpty()) {
        free.startVertices = sceneVertices();
        free.centroid = triangleCentroid(free.startVertices);
        const QPointF nearest = *std::min_element(free.startVertices.begin(), free.startVertices.end(),
                                                  [point](const QPointF &a, const QPointF &b) {
                                                      return QLineF(a, point).length() < QLineF(b, point).length();
                                                  });
        free.startDistance = QLineF(nearest, free.centroid).length();
    }
    // If the nearest vertex began 50 from the centroid and the pen is now 75 away, the factor is
    // 1.5 and that vertex moves to 75 too. Where all of it lies in one point the distance is 0,
    // and the factor 1 avoids a division by zero.
    const double factor = free.startDistance > 0 ? QLineF(point, free.centroid).length() / free.startDistance : 1;
    QVector<QPointF> vertices = free.startVertices;
    for (QPointF &vertex : vertices)
        vertex = free.centroid + (vertex - free.centroid) * factor;

    // The first step has nothing to fall back to.
    if (isRefusedSize(QPolygonF(vertices).boundingRect()) && !free.lastVertices.isEmpty())
        vertices = free.lastVertices;
    // Kept as the shape to hold when a later step comes out at a refused size.
    free.lastVertices = vertices;
    placeVertices(vertices);
}

QByteArray ZelXTriangle::startScale(bool compact)
{
    m_boxGeometry = false;
    m_sizeCalculator.startScale(sceneVertices());
    return keepGeometryData(sceneVertices(), compact);
}

QByteArray ZelXTriangle::scaleBy(double factor, bool compact)
{
    // A NaN or infinite factor would spoil every coordinate, so it is answered with the last
    // geometry.
    if (isLockSize() || !std::isfinite(factor))
        return m_geometryData;
    return keepGeometryData(m_sizeCalculator.scale(factor), compact);
}

QByteArray ZelXTriangle::getGeometryData(bool compact)
{
    // In box mode the vertices come from the item itself, otherwise from the calculator, which may
    // be ahead of what has been placed.
    return GeometryData::write(m_scene, m_boxGeometry ? sceneVertices() : m_sizeCalculator.rotatedPoints(), compact);
}

void ZelXTriangle::setBoxGeometry(bool on)
{
    // Passing false changes nothing; calcuSizeStart and startScale are what end the box mode.
    if (on)
        m_boxGeometry = true;
}

void ZelXTriangle::setGeometryData(const QByteArray &data, bool compact)
{
    // Data that gives no vertices leaves the triangle where it is, yet the base class still gets
    // the data.
    const QVector<QPointF> vertices = GeometryData::read(m_scene, data, compact);
    if (!vertices.isEmpty())
        placeVertices(vertices);
    ZelXShape::setGeometryData(data, compact);
}
