/*
 * Holds the items of one catalogue shape as a single item with a common origin, size, style and
 * record. The origin is tied to the members by an offset: setOrigin measures it, and setRectDirty
 * adds it to the members' present position. A group read from a record knows its members just by
 * number until linkShapes finds them and passes them to setShapes. Style flows from members to
 * group through updateStyle, which therefore has to follow setShapes.
 */
#include "zelx/zelxshapegroup.h"

#include "ZelPainterBase/painttypes.h"
#include "shapekit/skcatalogue.h"
#include "zelgraphicsscene.h"
#include "zelx/dashpattern.h"
#include "zelx/ubgeometryutils.h"

#include <QDataStream>
#include <QHash>

#include <algorithm>

ZelXShapeGroup::ZelXShapeGroup(ZelGraphicsScene *scene)
    : QObject(scene)
    , ZelXShape(scene)
{
    m_type = ShapeGroup;
    m_originX = 0;
    m_originY = 0;
    // A group has no drawing stage of its own, so it counts as finished from the start.
    m_drawFinished = true;
}

ZelXShapeGroup::~ZelXShapeGroup() = default;

void ZelXShapeGroup::setShapes(const QList<ZelXShape *> &shapes)
{
    // The old members are let go first, so that one that is also in the new list is not turned
    // away as a member of a group.
    for (ZelXShape *shape : qAsConst(m_shapes))
        shape->setGroup(nullptr);
    m_shapes.clear();
    for (ZelXShape *shape : shapes) {
        // A shape listed twice is taken once: after the first time it is in this group and fails
        // the last test. Nulls from failed copies or unknown numbers end here too.
        if (!shape || shape->isShapeGroup() || shape->isInGroup())
            continue;
        shape->setGroup(this);
        m_shapes.append(shape);
    }
    // The origin stays where it was; the call measures the offset anew, from the new members.
    setOrigin(m_originX, m_originY);
}

QList<ZelXShape *> ZelXShapeGroup::getShapes() const
{
    QList<ZelXShape *> shapes = m_shapes;
    // Sorts a copy, since m_shapes has to keep the order of setShapes for getShapeIds.
    std::sort(shapes.begin(), shapes.end(),
              [](const ZelXShape *a, const ZelXShape *b) { return a->getItemId() < b->getItemId(); });
    return shapes;
}

QList<ZelXUuid> ZelXShapeGroup::getShapeIds() const
{
    QList<ZelXUuid> ids;
    for (const ZelXShape *shape : m_shapes)
        ids.append(shape->getItemId());
    return ids;
}

bool ZelXShapeGroup::linkShapes(const QHash<quint16, ZelXShape *> &itemsByNumber)
{
    QList<ZelXShape *> shapes;
    // A number without an item gives null, which setShapes drops; the group is then linked with
    // the members that were found.
    for (quint16 number : qAsConst(m_shapeIndexes))
        shapes.append(itemsByNumber.value(number));
    setShapes(shapes);
    return !m_shapes.isEmpty();
}

void ZelXShapeGroup::setSize(double width, double height)
{
    m_width = width;
    m_height = height;
}

void ZelXShapeGroup::setOrigin(double x, double y)
{
    m_originX = x;
    m_originY = y;
    // With the origin at (10, 20) and the reference member at (15, 30) the offset is (-5, -10).
    // When that member moves to (25, 30), setRectDirty puts the origin at (20, 20).
    m_originOffset = QPointF(x, y) - membersPos();
}

/** All members move together: one of them tells where the group is. The origin of an arc depends on its pen. */
QPointF ZelXShapeGroup::membersPos() const
{
    // Without members the offset equals the origin itself, so setRectDirty leaves the origin
    // unchanged.
    if (m_shapes.isEmpty())
        return QPointF();
    const auto steady = std::find_if(m_shapes.begin(), m_shapes.end(),
                                     [](const ZelXShape *shape) { return shape->getType() != ShapeArc; });
    const ZelXShape *shape = steady == m_shapes.end() ? m_shapes.first() : *steady;
    return QPointF(shape->getX(), shape->getY());
}

void ZelXShapeGroup::setRectDirty()
{
    const QPointF origin = membersPos() + m_originOffset;
    m_originX = origin.x();
    m_originY = origin.y();
}

void ZelXShapeGroup::setDashed(bool on)
{
    // The pattern is made for the present pen width, so the width must be set before this call.
    setDashPattern(dashPattern(on ? LineDashed : LineSolid, m_penWidth));
}

void ZelXShapeGroup::updateStyle(bool withFlags)
{
    if (m_shapes.isEmpty())
        return;
    m_penWidth = 1;
    m_lineColor = ZelXColor();
    m_fillColor = ZelXColor();
    // The last member by id decides: pen widths 2 and then 4 leave the group with 4. A transparent
    // fill is passed over, so the fill comes from the last member that shows one. Going by id, not
    // by m_shapes, gives the same answer on every board.
    for (const ZelXShape *shape : getShapes()) {
        m_penWidth = shape->getStoredPenWidth();
        m_lineColor = shape->getLineXColor();
        if (shape->getFillColor().alpha() != 0)
            m_fillColor = shape->getFillXColor();
        setDashPattern(shape->getDashPattern());
        if (withFlags)
            m_flags = shape->getFlags();
    }
}

QRectF ZelXShapeGroup::getSceneRect()
{
    QRectF rect;
    for (ZelXShape *shape : qAsConst(m_shapes))
        rect |= shape->getSceneRect();
    return rect;
}

bool ZelXShapeGroup::canResize()
{
    return true;
}

bool ZelXShapeGroup::canRotate()
{
    return isRotatableShapeType(m_shapeLibType);
}

bool ZelXShapeGroup::isSupportLineSwitch()
{
    return m_shapeLibType != SKArrow;
}

ZelXShape *ZelXShapeGroup::clone()
{
    auto *copy = static_cast<ZelXShapeGroup *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->m_shapeLibType = m_shapeLibType;
    copy->m_corners = m_corners;
    QList<ZelXShape *> shapes;
    for (ZelXShape *shape : qAsConst(m_shapes))
        shapes.append(shape->clone());
    // A member that could not be cloned is null here and is left out.
    copy->setShapes(shapes);
    copy->updateStyle(true); // so do the other boards
    return copy;
}

ZelXShape *ZelXShapeGroup::copyShape(TransMatrix m, int layer)
{
    // The cast holds because the factory makes a ZelXShapeGroup for this type. The record brings
    // catalogue code, corners and size, but its member numbers are those of the originals, so the
    // members are copied separately with the same matrix.
    auto *copy = static_cast<ZelXShapeGroup *>(ZelXShape::copyShape(m, layer));
    if (!copy)
        return nullptr;
    QList<ZelXShape *> shapes;
    for (ZelXShape *shape : qAsConst(m_shapes))
        shapes.append(shape->copyShape(m, layer));
    copy->setShapes(shapes);
    copy->updateStyle(true); // so do the other boards
    return copy;
}

/** The full form is the header alone. */
void ZelXShapeGroup::writePayload(QDataStream &stream, const RecordForm &form)
{
    if (!form.compact)
        return;
    stream << m_shapeLibType;
    writePoint(stream, QPointF(m_originX, m_originY));
    writePoint(stream, QPointF(m_width, m_height));
    stream << m_rotation << quint8(m_penWidth) << quint8(m_lineStyle != LineSolid) << m_lineColor << m_fillColor;
    // The list is cut to what its one-byte count can hold. With 300 corners the count would wrap
    // to 44, and the reader would take the bytes of the 45th corner for the number of members.
    const QVector<shapeGroupCorner> corners = m_corners.mid(0, std::numeric_limits<quint8>::max());
    stream << quint8(corners.size());
    for (const shapeGroupCorner &corner : corners) {
        stream << corner.isValid;
        writePoint(stream, QPointF(corner.x, corner.y));
    }
    const QList<ZelXShape *> shapes = getShapes().mid(0, std::numeric_limits<quint16>::max());
    stream << quint16(shapes.size());
    for (const ZelXShape *shape : shapes)
        stream << shape->getItemIndex();
}

void ZelXShapeGroup::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    if (!form.compact)
        return;
    // Size and corners are relative to the origin, so they are scaled but not shifted; the origin
    // itself takes the whole matrix.
    const TransMatrix onlyScale{0, 0, m.xScale, m.yScale};
    quint8 penWidth, dashed, cornerCount;
    quint16 shapeCount;
    stream >> m_shapeLibType;
    const QPointF origin = readPoint(stream, m);
    const QPointF size = readPoint(stream, onlyScale);
    stream >> m_rotation >> penWidth >> dashed >> m_lineColor >> m_fillColor >> cornerCount;
    m_hasPlace =
        qIsFinite(m_rotation) && UBGeometryUtils::isFinitePoint(origin) && UBGeometryUtils::isFinitePoint(size);
    m_corners.clear();
    // The status test ends the loop when the record is cut short, instead of adding empty corners
    // up to the promised count. The index is not in the record; it is the position in the list.
    for (int i = 0; i < cornerCount && stream.status() == QDataStream::Ok; ++i) {
        bool isValid;
        stream >> isValid;
        const QPointF place = readPoint(stream, onlyScale);
        m_hasPlace &= UBGeometryUtils::isFinitePoint(place);
        m_corners.append({isValid, float(place.x()), float(place.y()), i});
    }
    stream >> shapeCount;
    m_shapeIndexes.clear();
    for (int i = 0; i < shapeCount && stream.status() == QDataStream::Ok; ++i) {
        quint16 index;
        stream >> index;
        m_shapeIndexes.append(index);
    }
    // Goes before setDashed, which derives the pattern from it.
    m_penWidth = penWidth;
    setDashed(dashed);
    setSize(size.x(), size.y());
    // In a new group there are no members yet; linkShapes or copyShape measures the offset again
    // once they are set.
    setOrigin(origin.x(), origin.y());
}
