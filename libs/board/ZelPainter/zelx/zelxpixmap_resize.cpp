/*
 * Turns dragged handles and pinches into geometry records, each a top left corner and a size. A
 * gesture first hands the current box to the size calculator; each later step asks it for two new
 * corners, so calcuSizeStart must come before calcuSize, and startScale before scaleBy. These
 * steps only keep and return the record. The item's box changes when setGeometryData reads one.
 */
#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxpixmap.h"

#include <QDataStream>

#include <cmath>

namespace {

const double shortestSide = 20.0;
const double widestPinch = 10000.0;

QRectF spanned(QPointF corner1, QPointF corner2)
{
    // A handle dragged past the opposite side may swap the corners: (50, 10) and (20, 40) become a
    // box at (20, 10) of 30 x 30.
    return QRectF(corner1, corner2).normalized();
}

} // namespace

/** Of the area that the turned picture takes up. */
QSizeF ZelXPixmap::smallestSize() const
{
    // The shorter side gets 20 and the other keeps the proportions: a box of 200 x 100 gives 40 x
    // 20, and turned by 90 degrees 20 x 40.
    QSizeF size(shortestSide, shortestSide);
    if (m_width > m_height)
        size.setWidth(shortestSide * m_width / m_height);
    else
        size.setHeight(shortestSide * m_height / m_width);
    return QTransform().rotate(m_rotation).mapRect(QRectF(QPointF(), size)).size();
}

QByteArray ZelXPixmap::writeGeometry(const QRectF &box, bool compact) const
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    // Must match the precision that setGeometryData reads with, which also checks the length.
    if (compact)
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    writePoint(stream, box.topLeft());
    writePoint(stream, QPointF(box.width(), box.height()));
    return data;
}

QByteArray ZelXPixmap::keepGeometry(QPointF corner1, QPointF corner2, bool compact)
{
    m_geometryData = writeGeometry(spanned(corner1, corner2), compact);
    return m_geometryData;
}

QByteArray ZelXPixmap::calcuSizeStart(QRectF rect, int handle, bool compact, bool)
{
    // From here on getGeometryData asks the calculator instead of the item's box.
    m_boxGeometry = false;
    const QRectF box = sceneBox();
    m_sizeCalculator.start(rect, handle, box.topLeft(), box.bottomRight(), smallestSize());
    return keepGeometry(box.topLeft(), box.bottomRight(), compact);
}

QByteArray ZelXPixmap::calcuSize(QPointF point, bool compact, bool)
{
    // A locked picture answers with the last record kept, so the gesture changes nothing.
    if (isLockSize())
        return m_geometryData;
    QPointF corner1, corner2;
    m_sizeCalculator.drag(point, corner1, corner2);
    return keepGeometry(corner1, corner2, compact);
}

QByteArray ZelXPixmap::startScale(bool compact)
{
    m_boxGeometry = false;
    const QRectF box = sceneBox();
    // Both widths are those of the area that the turned picture takes up, not of its own box.
    m_sizeCalculator.startScale(sceneBoundingRect().width(), box.topLeft(), box.bottomRight(), smallestSize().width());
    return keepGeometry(box.topLeft(), box.bottomRight(), compact);
}

QByteArray ZelXPixmap::scaleBy(double factor, bool compact)
{
    if (isLockSize())
        return m_geometryData;
    QPointF corner1, corner2;
    m_sizeCalculator.scale(factor, corner1, corner2);
    keepInSight(corner1, corner2);
    const double width = std::abs(corner1.x() - corner2.x());
    if (width > widestPinch) {
        const QPointF centre = (corner1 + corner2) / 2;
        // Both corners move towards the centre by one factor, so the proportions stay. With x at 0
        // and 20000 the factor is 0.5, which gives 5000 and 15000.
        corner1 = centre + (corner1 - centre) * (widestPinch / width);
        corner2 = centre + (corner2 - centre) * (widestPinch / width);
    }
    return keepGeometry(corner1, corner2, compact);
}

QByteArray ZelXPixmap::getGeometryData(bool compact)
{
    QRectF box = sceneBox();
    if (!m_boxGeometry) {
        QPointF corner1, corner2;
        m_sizeCalculator.rotatedPoints(corner1, corner2);
        box = spanned(corner1, corner2);
    }
    return writeGeometry(box, compact);
}

void ZelXPixmap::setBoxGeometry(bool on)
{
    // False is ignored: the flag is cleared when a gesture starts.
    if (on)
        m_boxGeometry = true;
}

void ZelXPixmap::setGeometryData(const QByteArray &data, bool compact)
{
    // Four numbers: 16 bytes when compact, otherwise 32.
    const int length = 4 * int(compact ? sizeof(float) : sizeof(double));
    QDataStream stream(data);
    if (compact)
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    const QRectF box = readBox(stream, TransMatrix());
    // Data of another length or an unusable box leaves the picture where it is.
    if (data.size() == length && isUsableBox(box))
        setBox(box);
    ZelXLinearShape::setGeometryData(data, compact);
}

/** A place on the board and an area. */
bool ZelXPixmap::isUsableBox(const QRectF &box)
{
    // Both corners are checked, since a good corner with a huge size could still end off the
    // board. A size of zero or NaN fails the comparisons below.
    return UBGeometryUtils::isBoardPoint(box.topLeft()) && UBGeometryUtils::isBoardPoint(box.bottomRight()) &&
           box.width() > 0 && box.height() > 0;
}
