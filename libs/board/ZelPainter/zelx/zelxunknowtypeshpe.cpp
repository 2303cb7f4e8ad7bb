/*
 * Answers the calls for drawing, copying, erasing and storing with nothing, so that an item of
 * unknown type can sit among the others without effect.
 */
#include "zelx/zelxunknowtypeshpe.h"

ZelxUnKnowTypeShpe::ZelxUnKnowTypeShpe(int type, ZelGraphicsScene *scene)
    : ZelXLinearShape(scene)
{
    // Set here because the member belongs to a base class, whose constructor isn't given the type.
    m_type = type;
}

ZelxUnKnowTypeShpe::~ZelxUnKnowTypeShpe() = default;

// There is no copy to be had, so callers must be ready for null.
ZelXShape *ZelxUnKnowTypeShpe::clone()
{
    return nullptr;
}

QVector<ZelXTabletPoint> ZelxUnKnowTypeShpe::getDrawPoints(const ZelXTabletPoint &, Qt::KeyboardModifiers)
{
    return {};
}

void ZelxUnKnowTypeShpe::onViewModeAndTypeChanged() {}

void ZelxUnKnowTypeShpe::encode(QDataStream &, int, int) {}

void ZelxUnKnowTypeShpe::encodeZip(QDataStream &, int, int, bool) {}

void ZelxUnKnowTypeShpe::decode(QDataStream &, TransMatrix) {}

// The stream stays where it was, so the reader has to step over the record's content itself.
void ZelxUnKnowTypeShpe::decodeZip(QDataStream &, TransMatrix, bool) {}

QList<ZelXShape *> ZelxUnKnowTypeShpe::eraseByPath(const QPainterPath &, bool *)
{
    return {};
}

bool ZelxUnKnowTypeShpe::canResize()
{
    return false;
}

void ZelxUnKnowTypeShpe::setErasing(bool) {}

QRectF ZelxUnKnowTypeShpe::boundingRect() const
{
    return QRectF();
}

QPainterPath ZelxUnKnowTypeShpe::shape() const
{
    return QPainterPath();
}

void ZelxUnKnowTypeShpe::paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) {}
