#pragma once

#include "zelx/zelxshape.h"

#include <QObject>

/** A control point of a catalogue shape, relative to the origin of its group. One that is not valid has no handle. */
struct shapeGroupCorner
{
    bool isValid = true;
    float x = 0;
    float y = 0;
    int index = -1;
};

/**
 * The items of one catalogue shape, held together: board and user treat them as one item. The corners are what the
 * shape kit makes the items from. The group has no graphics side of its own; its style is that of its members, and it
 * follows them when they move. Owned by the scene.
 */
class ZELPAINTER_EXPORT ZelXShapeGroup : public QObject, public ZelXShape
{
    Q_OBJECT

public:
    explicit ZelXShapeGroup(ZelGraphicsScene *scene);
    ~ZelXShapeGroup() override;

    /** Takes the place of the present members. Groups and members of other groups are left out. */
    void setShapes(const QList<ZelXShape *> &shapes);
    /** The members by their ids: on every board the same order. */
    QList<ZelXShape *> getShapes() const;
    /** In the order of setShapes, in which the shape kit made them. */
    QList<ZelXUuid> getShapeIds() const;
    /** The numbers of the members in the document that the group was read from. */
    QList<quint16> getShapeIndexes() const { return m_shapeIndexes; }
    /** Takes the members of a group that was read from the items read with it. False when it finds none. */
    bool linkShapes(const QHash<quint16, ZelXShape *> &itemsByNumber);
    void removeShape(ZelXShape *shape) { m_shapes.removeAll(shape); }

    void setCorners(const QVector<shapeGroupCorner> &corners) { m_corners = corners; }
    QVector<shapeGroupCorner> getCorners() const { return m_corners; }
    /** The catalogue's code of the shape. */
    void setShapeLibType(quint16 type) { m_shapeLibType = type; }
    quint16 getShapeLibType() const { return m_shapeLibType; }
    void setSize(double width, double height);
    /** From here on the origin keeps its distance to the members, wherever they move. */
    void setOrigin(double x, double y);
    void setRotation(double degrees) { m_rotation = degrees; }
    void setDashed(bool on);
    /** A member has moved. */
    void setRectDirty();
    /** A member has another pen or fill. */
    void updateStyle(bool withFlags);

    ZelXShape *clone() override;
    /** With its members, which are not on the scene yet either. */
    ZelXShape *copyShape(TransMatrix m, int layer) override;
    QRectF getSceneRect() override;
    /** False for one from a damaged record, which no other board would show. */
    bool hasPlace() const override { return m_hasPlace; }
    bool canResize() override;
    bool canRotate() override;
    bool isSupportLineSwitch() override;

protected:
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

private:
    QPointF membersPos() const;

    quint16 m_shapeLibType = 0;
    bool m_hasPlace = true;
    QVector<shapeGroupCorner> m_corners;
    QList<ZelXShape *> m_shapes;
    QList<quint16> m_shapeIndexes;
    /** From the members to the origin. */
    QPointF m_originOffset;
};
