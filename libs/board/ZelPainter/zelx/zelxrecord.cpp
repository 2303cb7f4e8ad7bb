#include "zelx/zelxrecord.h"

#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QDataStream>
#include <QtEndian>

namespace {

const quint32 fullHeaderLength = 62;
const quint32 compactHeaderLength = 28;

} // namespace

void ZelXShape::encode(QDataStream &stream, int, int layer)
{
    stream << quint8(m_type) << m_payloadLength + fullHeaderLength << m_version << m_itemId << m_ownerUid
           << qint32(layer) << m_flags << m_rotation << m_scaleX << m_scaleY;
}

void ZelXShape::decode(QDataStream &stream, TransMatrix)
{
    qint32 layer;
    double rotation, scaleX, scaleY;
    stream >> m_version >> m_itemId >> m_ownerUid >> layer >> m_flags >> rotation >> scaleX >> scaleY;
    m_layer = layer;
    setRotationAngle(rotation);
    setScaleFactors(scaleX, scaleY);
}

void ZelXShape::encodeZip(QDataStream &stream, int, int layer, bool)
{
    stream << quint8(m_type) << m_payloadLength + compactHeaderLength << m_version << m_itemIndex << qint32(layer)
           << m_flags << m_rotation << m_scaleX << m_scaleY;
}

void ZelXShape::decodeZip(QDataStream &stream, TransMatrix, bool)
{
    qint32 layer;
    double rotation, scaleX, scaleY;
    stream >> m_version >> m_itemIndex;
    if (ZelGraphicsView *view = getView())
        m_itemId = view->createNewItemId(m_itemIndex);
    stream >> layer >> m_flags >> rotation >> scaleX >> scaleY;
    m_layer = layer;
    setRotationAngle(rotation);
    setScaleFactors(scaleX, scaleY);
}

void ZelXShape::writeDrawStartPrefix(QDataStream &stream, QPointF scenePoint)
{
    stream << m_version << m_itemId << qint32(m_layer);
    writePoint(stream, scenePoint);
    stream << m_scaleX << m_scaleY << m_rotation << m_flags;
}

void ZelXShape::writePoint(QDataStream &stream, QPointF scenePoint) const
{
    stream << m_scene->normalizeX(scenePoint.x()) << m_scene->normalizeY(scenePoint.y());
}

QPointF ZelXShape::readPoint(QDataStream &stream, TransMatrix m) const
{
    double x, y;
    stream >> x >> y;
    return QPointF(m_scene->recoveryX(x * m.xScale) + m.xOffset, m_scene->recoveryY(y * m.yScale) + m.yOffset);
}

ZelXPenRecord readPenRecord(QDataStream &stream, const ZelGraphicsScene *scene)
{
    WbfObject::_tagStroke stored;
    stream >> stored;
    const int count = int(stored.usablePoints());
    ZelXPenRecord record{int(stored.penWidth), stored.color, {}, quint32(count) < stored.pointCount};
    record.points.reserve(count);
    const char *bytes = stored.points.data();
    for (int i = 0; i < count; ++i, bytes += 2 * sizeof(double)) {
        const double x = qFromLittleEndian<double>(bytes);
        const double y = qFromLittleEndian<double>(bytes + sizeof(double));
        record.points.append(QPointF(scene->recoveryX(x), scene->recoveryY(y)));
    }
    return record;
}
