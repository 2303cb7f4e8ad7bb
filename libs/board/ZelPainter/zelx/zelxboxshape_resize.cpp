/*
 * Resizes a box by a handle, by a pinch or by the pen that has just drawn it, and reports the
 * result as two corners in a byte array. calcuSizeStart has to come before calcuSize, and
 * startScale before scaleBy, since they set up the state that the steps work from. Steps by handle
 * or pinch only work out corners, and the box changes when setGeometryData is given some. Steps by
 * the pen change the box at once.
 */
#include "zelgraphicsscene.h"
#include "zelx/geometrydata.h"
#include "zelx/zelxboxshape.h"

#include <QAbstractGraphicsShapeItem>
#include <QPolygonF>
#include <QTransform>

#include <algorithm>
#include <cmath>

namespace {

double distance(const QPointF &a, const QPointF &b)
{
    return QLineF(a, b).length();
}

} // namespace

void ZelXBoxShape::setBox(QPointF corner1, QPointF corner2, double scaleX, double scaleY)
{
    announceGeometryChange();
    const QRectF box = QRectF(corner1, corner2).normalized();
    m_originX = box.x();
    m_originY = box.y();
    m_width = box.width();
    m_height = box.height();
    // The corner stays and the scaled size reaches out from it: with x at 10, a width of 100 and a
    // scale of 2 the middle is at 110, with a scale of 1 at 60.
    m_centreX = m_originX + m_width * scaleX / 2;
    m_centreY = m_originY + m_height * scaleY / 2;
    placeBox();
}

QByteArray ZelXBoxShape::keepGeometryData(QPointF p1, QPointF p2, bool compact)
{
    m_geometryData = GeometryData::write(m_scene, p1, p2, compact);
    return m_geometryData;
}

QByteArray ZelXBoxShape::calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale)
{
    // A locked item goes back to it after each step.
    keepGeometryData(sceneBox().topLeft(), sceneBox().bottomRight(), compact);
    if (freeScale) {
        // This only clears the old state; the reference distance is taken at the first usable
        // point that calcuSize gets.
        m_freeScale = FreeScale();
        return QByteArray();
    }
    m_boxGeometry = false;
    // A point is turned about the middle first and then moved into place, so the calculator gets
    // the corners where they lie in the scene.
    const QTransform turned = QTransform().translate(m_centreX, m_centreY).rotate(m_rotation);
    const QRectF box = localBox();
    const QPointF topLeft = turned.map(box.topLeft());
    const QPointF bottomRight = turned.map(box.bottomRight());
    const QRectF outline = m_resizeBy == Outline ? turned.map(outlineIn(box)).boundingRect() : QRectF();
    m_sizeCalculator.start(rect, handle, topLeft, bottomRight, m_rotation, turned.map(box.bottomLeft()),
                           turned.map(box.topRight()), outline);
    return GeometryData::write(m_scene, topLeft, bottomRight, compact);
}

QByteArray ZelXBoxShape::calcuSize(QPointF point, bool compact, bool freeScale)
{
    if (freeScale && !isUsablePoint(point))
        return m_geometryData;
    if (freeScale)
        scaleFreely(point);
    if (isLockSize())
        return m_geometryData;
    if (freeScale)
        return keepGeometryData(m_freeScale.lastRect.topLeft(), m_freeScale.lastRect.bottomRight(), compact);

    QPointF p1, p2;
    m_sizeCalculator.drag(point, p1, p2, true);
    return keepGeometryData(p1, p2, compact);
}

void ZelXBoxShape::scaleFreely(QPointF point)
{
    if (!m_freeScale.started) {
        const QRectF rect = m_item->mapRectToScene(m_item->boundingRect());
        const QPointF middle = rect.center();
        const QPolygonF references =
            m_resizeBy == Corners ? QPolygonF({rect.topLeft(), rect.topRight(), rect.bottomLeft(), rect.bottomRight()})
                                  : QPolygonF({QPointF(middle.x(), rect.top()), QPointF(middle.x(), rect.bottom()),
                                               QPointF(rect.left(), middle.y()), QPointF(rect.right(), middle.y())});
        // The reference nearest to the pen stands for factor 1. For an Outline shape of 100 by 60
        // with the pen by the right side, it is 50 from the middle; once the pen is 75 away, the
        // factor is 1.5 and the box 150 by 90.
        const QPointF nearest =
            *std::min_element(references.begin(), references.end(), [point](const QPointF &a, const QPointF &b) {
                return distance(a, point) < distance(b, point);
            });
        m_freeScale = {true, rect, distance(nearest, middle), QRectF()};
    }

    const QPointF middle = m_freeScale.startRect.center();
    const double factor = m_freeScale.startDistance > 0 ? distance(point, middle) / m_freeScale.startDistance : 1;
    QRectF rect(QPointF(), m_freeScale.startRect.size() * factor);
    rect.moveCenter(middle);

    // The first step has nothing to fall back to.
    if (isRefusedSize(rect) && !m_freeScale.lastRect.isEmpty())
        rect = m_freeScale.lastRect;
    m_freeScale.lastRect = rect;
    setBox(rect.topLeft(), rect.bottomRight());
    updateGeometry();
}

QByteArray ZelXBoxShape::startScale(bool compact)
{
    m_boxGeometry = false;
    const QPointF p1 = m_item->transform().map(sceneBox().topLeft());
    const QPointF p2 = m_item->transform().map(sceneBox().bottomRight());
    m_sizeCalculator.startScale(p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXBoxShape::scaleBy(double factor, bool compact)
{
    // A locked box, or a factor that is not finite, is answered with the corners kept last.
    if (isLockSize() || !std::isfinite(factor))
        return m_geometryData;
    QPointF p1, p2;
    m_sizeCalculator.scale(factor, p1, p2);
    keepInSight(p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXBoxShape::getGeometryData(bool compact)
{
    QPointF p1 = sceneBox().topLeft();
    QPointF p2 = sceneBox().bottomRight();
    // calcuSizeStart and startScale clear m_boxGeometry, and from then on the corners pass through
    // the calculator, which has to have been started.
    if (!m_boxGeometry)
        m_sizeCalculator.rotatedPoints(p1, p2);
    return GeometryData::write(m_scene, p1, p2, compact);
}

void ZelXBoxShape::setBoxGeometry(bool on)
{
    if (on)
        m_boxGeometry = true;
}

void ZelXBoxShape::setGeometryData(const QByteArray &data, bool compact)
{
    QPointF p1, p2;
    // Data that can't be read leaves the box as it is, though the base class still gets it.
    if (GeometryData::read(m_scene, data, compact, p1, p2)) {
        setBox(p1, p2);
        updateGeometry();
    }
    ZelXShape::setGeometryData(data, compact);
}
