/*
 * Resizes and scales a line by its two ends and hands the resulting geometry out as bytes. A start
 * call records the ends, then each step works out new ones and keeps their bytes in
 * m_geometryData, which a locked line or an unusable input gets back unchanged. Steps rely on
 * their start call: calcuSizeStart before calcuSize, startScale before scaleBy.
 */
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/geometrydata.h"
#include "zelx/zelxsimpleline.h"

#include <QDebug>
#include <QTransform>

#include <cmath>

QByteArray ZelXSimpleLine::keepGeometryData(QPointF p1, QPointF p2, bool compact)
{
    m_geometryData = GeometryData::write(m_scene, p1, p2, compact);
    return m_geometryData;
}

QByteArray ZelXSimpleLine::calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale)
{
    qCInfo(logBoard) << "====calcuSizeStart====" << freeScale;
    // A locked line goes back to it after each step.
    keepGeometryData(sceneEnd(), sceneStart(), compact);
    if (freeScale) {
        // Forgets the end held by the last drag, so that the first step of this one chooses again.
        m_fixedEnd.reset();
        return QByteArray();
    }
    m_boxGeometry = false;
    const QTransform turned = QTransform().translate(pos().x(), pos().y()).rotate(m_rotation);
    m_sizeCalculator.start(rect, m_penWidth, handle, turned.map(m_endPoint), turned.map(m_startPoint), m_rotation);
    return m_geometryData;
}

QByteArray ZelXSimpleLine::calcuSize(QPointF point, bool compact, bool freeScale)
{
    if (isLockSize() || (freeScale && !isUsablePoint(point)))
        return m_geometryData;
    if (freeScale) {
        // Chosen once a drag, so the held end can't change when the pointer passes it. With the
        // start at 0, the end at 100 and the pointer at 90, the start is farther away (90 against
        // 10) and stays.
        if (!m_fixedEnd) {
            const QPointF end = mapToScene(m_endPoint);
            const QPointF start = mapToScene(m_startPoint);
            m_fixedEnd = QLineF(start, point).length() > QLineF(end, point).length() ? start : end;
        }
        // The line keeps its rotation, which turns its ends to where they belong.
        QPointF fixed = *m_fixedEnd;
        QPointF dragged = point;
        turnPair(fixed, dragged, -m_rotation);
        // The dragged point becomes the end, even if the start was grabbed.
        takeEnds(dragged, fixed);
        return keepGeometryData(dragged, fixed, compact);
    }
    QPointF p1, p2;
    m_sizeCalculator.drag(point, p1, p2, true);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXSimpleLine::startScale(bool compact)
{
    m_boxGeometry = false;
    const QPointF p1 = transform().map(sceneEnd());
    const QPointF p2 = transform().map(sceneStart());
    m_sizeCalculator.startScale(p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXSimpleLine::scaleBy(double factor, bool compact)
{
    if (isLockSize() || !std::isfinite(factor))
        return m_geometryData;
    QPointF p1, p2;
    m_sizeCalculator.scale(factor, p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXSimpleLine::getGeometryData(bool compact)
{
    QPointF p1 = sceneEnd();
    QPointF p2 = sceneStart();
    if (!m_boxGeometry)
        m_sizeCalculator.rotatedPoints(p1, p2);
    return GeometryData::write(m_scene, p1, p2, compact);
}

// Passing false does nothing: startScale clears the flag, as does calcuSizeStart without free
// scaling.
void ZelXSimpleLine::setBoxGeometry(bool on)
{
    if (on)
        m_boxGeometry = true;
}

void ZelXSimpleLine::setGeometryData(const QByteArray &data, bool compact)
{
    QPointF end, start;
    // Unreadable data leaves the ends alone, but the base class still gets it.
    if (GeometryData::read(m_scene, data, compact, end, start))
        takeEnds(end, start);
    ZelXShape::setGeometryData(data, compact);
}
