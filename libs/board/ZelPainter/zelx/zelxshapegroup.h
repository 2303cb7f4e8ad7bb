#pragma once

#include "zelx/zelxshape.h"

#include <QObject>

/** The items of one catalogue shape, held together. It has no graphics side of its own. */
class ZELPAINTER_EXPORT ZelXShapeGroup : public QObject, public ZelXShape
{
    Q_OBJECT

public:
    explicit ZelXShapeGroup(ZelGraphicsScene *scene);
    ~ZelXShapeGroup() override;

    /** The members. */
    QList<ZelXShape *> getShapes() const;
    /** The catalogue's code of the shape. */
    quint16 getShapeLibType() const;
    /** A member has moved. */
    void setRectDirty();
    /** A member has another pen or fill. */
    void updateStyle(bool withFlags);
};
