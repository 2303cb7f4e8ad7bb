#include "zelx/zelxshape.h"

ZelXShape *ZelXShape::createShape(int, ZelGraphicsScene *)
{
    return nullptr;
}

ZelXShape *ZelXShape::createFromData(int, const QByteArray &, TransMatrix, ZelGraphicsScene *, bool, bool)
{
    return nullptr;
}

ZelXShape *ZelXShape::createFromOldData(quint16, QDataStream &, ZelGraphicsScene *)
{
    return nullptr;
}

ZelXShape *ZelXShape::copyShape(TransMatrix, int)
{
    return nullptr;
}
