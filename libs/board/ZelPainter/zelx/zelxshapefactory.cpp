/*
 * Makes shape items for a scene from a type code, from a stored record or from an existing item.
 * The ways in meet in createShape, which picks the class and gives the item a new id; the callers
 * then fill the item from their data. The full, compact and old record forms differ in float
 * precision, in header and in who sets the final id. Copying an item is a round trip through the
 * compact form, so it carries what that record holds.
 */
#include "ZelPainterBase/painttypes.h"
#include "scene/itemids.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxaudio.h"
#include "zelx/zelxcircle.h"
#include "zelx/zelxcirclearc.h"
#include "zelx/zelxmarkpen.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxpolyline.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxrectangle.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxsimpleline.h"
#include "zelx/zelxtaskgood.h"
#include "zelx/zelxtext.h"
#include "zelx/zelxtraceline.h"
#include "zelx/zelxtriangle.h"
#include "zelx/zelxunknowtypeshpe.h"
#include "zelx/zelxvideo.h"

#include <QDataStream>

#include <memory>

namespace {

// An unlisted type yields an item that keeps the type number, so the result is not null for
// unknown codes.
ZelXShape *newShape(int type, ZelGraphicsScene *scene)
{
    switch (type) {
    case ShapeStroke:
        return new ZelXTraceline(scene);
    case ShapeRectangle:
        return new ZelXRectangle(scene);
    case ShapeCircle:
        return new ZelXCircle(scene);
    case ShapeText:
        return new ZelXText(scene);
    case ShapePicture:
        return new ZelXPixmap(scene);
    case ShapeEllipse:
        return new ZelXEllipse(scene);
    case ShapeLine:
        return new ZelXSimpleLine(scene);
    case ShapePressureStroke:
        return new ZelXPressureLine(scene);
    case ShapePolygon:
        return new ZelXPolyline(scene);
    case ShapeHighlighter:
        return new ZelXMarkPen(scene);
    case ShapeArc:
        return new ZelXCircleArc(scene);
    case ShapeGroup:
        return new ZelXShapeGroup(scene);
    case ShapeTriangle:
        return new ZelXTriangle(scene);
    case ShapeGradeSticker:
        return new ZelXTaskGood(scene);
    case ShapeAudio:
        return new ZelXAudio(scene);
    case ShapeVideo:
        return new ZelXVideo(scene);
    default:
        return new ZelxUnKnowTypeShpe(type, scene);
    }
}

} // namespace

ZelXShape *ZelXShape::createShape(int type, ZelGraphicsScene *scene)
{
    // A scene without a view gets no items; callers must expect null.
    if (!scene || !scene->getFirstView())
        return nullptr;
    ZelXShape *shape = newShape(type, scene);
    shape->setItemId(scene->itemIds().newItemId());
    return shape;
}

ZelXShape *ZelXShape::createFromData(int type, const QByteArray &data, TransMatrix m, ZelGraphicsScene *scene,
                                     bool compact, bool flag)
{
    ZelXShape *shape = createShape(type, scene);
    if (!shape)
        return nullptr;
    QDataStream stream(data);
    if (compact) {
        // Must match the precision that copyShape writes with; a stream left at double precision
        // would read eight bytes for each float and lose its place.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        shape->decodeZip(stream, m, flag);
    } else {
        shape->decode(stream, m);
        // Set after decoding, so that it replaces whatever id decode leaves. The compact branch
        // sets none here, which is why copyShape does it itself.
        shape->setItemId(scene->itemIds().newItemId());
    }
    return shape;
}

ZelXShape *ZelXShape::createFromOldData(quint16 version, QDataStream &stream, ZelGraphicsScene *scene)
{
    WbfObject::_tagShape header;
    WbfObject::_tagShapeLegacy oldestHeader;
    // Only version 30 has the present header; any other number is read as the oldest layout and
    // converted, so the code below handles one form.
    if (version == 30) {
        stream >> header;
    } else {
        stream >> oldestHeader;
        header = WbfObject::_tagShape(oldestHeader);
    }
    // Owns the item until the record proves readable; each early return then deletes it.
    std::unique_ptr<ZelXShape> shape;
    // Tested before the type is used, because a header that was cut short names no type.
    if (stream.status() == QDataStream::Ok)
        shape.reset(createShape(header.type, scene));
    if (!shape)
        return nullptr;
    shape->setZValue(header.layer);
    shape->setFlags(header.flags);
    shape->setPosAndRotation(0, 0, header.rotation);
    shape->setCenterAndScale(0, 0, header.scale, header.scale);

    // A type that has no such record reads nothing, and only the record tells where the next item begins.
    const qint64 startOfRecord = stream.device()->pos();
    shape->deserialize(stream);
    const bool isRead = stream.status() == QDataStream::Ok && stream.device()->pos() > startOfRecord;
    return isRead ? shape.release() : nullptr;
}

ZelXShape *ZelXShape::copyShape(TransMatrix m, int layer)
{
    QByteArray record;
    QDataStream stream(&record, QIODevice::WriteOnly);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    encodeZip(stream, 0, layer, true);

    // The record opens with five bytes that createFromData does not expect, as it gets the type as
    // an argument and the data without a length.
    const int typeAndLength = 5;
    ZelXShape *copy = createFromData(m_type, record.mid(typeAndLength), m, m_scene, true, true);
    if (copy)
        copy->setItemId(m_scene->itemIds().newItemId());
    return copy;
}
