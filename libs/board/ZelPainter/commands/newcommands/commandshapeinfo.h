#pragma once

#include "commands/newcommands/commandredoundo.h"
#include "zelx/zelxshapegroup.h"

namespace Board {

class CommandPackage;

/** Describes one catalogue shape: puts its group on the board, and says which items are its members. */
class ZELPAINTER_EXPORT CommandShapeInfo : public CommandRedoUndo
{
public:
    CommandShapeInfo(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void initFromShape(ZelXShapeGroup *group, bool pretest);
    /** Gives a group all that the record says but members and layer. */
    void applyLook(ZelXShapeGroup *group) const;
    ZelXShapeGroup *getGroup() const { return m_group; }

    bool isValid() const override;
    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    QList<ZelXShape *> getItems() const override;

private:
    QList<ZelXShape *> findMembers(const ZelXShape *group) const;
    ZelXShapeGroup *takeGroup();

    bool m_isReadable = true;
    ZelXUuid m_itemId;
    quint8 m_infoByte = 0;
    quint16 m_shapeLibType = 0;
    qint32 m_zValue = 0;
    float m_x = 0;
    float m_y = 0;
    float m_width = 0;
    float m_height = 0;
    float m_rotation = 0;
    quint8 m_penWidth = 1;
    bool m_isDashed = false;
    ZelXColor m_lineColor;
    ZelXColor m_fillColor;
    QVector<shapeGroupCorner> m_corners;
    QVector<ZelXUuid> m_memberIds;
    QPointer<ZelXShapeGroup> m_group;
};

/**
 * Tells the class of an item that this board has made, as part of a package: of a group its members and what it is.
 * A group that was read needs its members before: see ZelXShapeGroup::linkShapes.
 */
ZELPAINTER_EXPORT void addNewShape(CommandPackage *package, ZelXShape *shape, ZelGraphicsScene *scene);

} // namespace Board
