#include "zelx/zelxshape.h"

#include "zelx/zelxshapegroup.h"

#include <QDataStream>
#include <QGraphicsItem>
#include <QGraphicsScene>
#include <QPainterPathStroker>

#include <algorithm>
#include <cmath>

namespace {

/** How far beside an item a press may be to hit it. */
const double pressReach = 7.0;

const quint32 lockFlags = ZelXShape::FlagLockAll | ZelXShape::FlagLockSize;

} // namespace

ZelXShape::ZelXShape(ZelGraphicsScene *)
    : m_companion(new ZelXShapeObj(this))
{}

ZelXShape::~ZelXShape()
{
    delete m_companion;
}

QGraphicsItem *ZelXShape::graphicsItem()
{
    return dynamic_cast<QGraphicsItem *>(this);
}

ZelXShape *ZelXShape::clone()
{
    return nullptr;
}

QRectF ZelXShape::getSceneRect()
{
    const QGraphicsItem *item = graphicsItem();
    return item ? item->sceneBoundingRect() : QRectF();
}

void ZelXShape::setLockAll(bool on)
{
    onViewModeAndTypeChanged();
    m_flags = (m_flags & ~lockFlags) | (on ? quint32(FlagLockAll) : 0);
}

void ZelXShape::setLockSize(bool on)
{
    m_flags = (m_flags & ~lockFlags) | (on ? quint32(FlagLockSize) : 0);
}

QVector<ZelXTabletPoint> ZelXShape::getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers)
{
    return {point};
}

QByteArray ZelXShape::calcuSizeStart(QRectF, int, bool, bool)
{
    return QByteArray();
}

QByteArray ZelXShape::calcuSize(QPointF, bool, bool)
{
    return QByteArray();
}

QByteArray ZelXShape::startScale(bool)
{
    return QByteArray();
}

QByteArray ZelXShape::scaleBy(double, bool)
{
    return QByteArray();
}

QByteArray ZelXShape::getGeometryData(bool)
{
    return QByteArray();
}

void ZelXShape::setBoxGeometry(bool) {}

void ZelXShape::setGeometryData(const QByteArray &, bool)
{
    updateUI();
}

void ZelXShape::onViewModeAndTypeChanged() {}

void ZelXShape::setZValue(int layer)
{
    m_layer = layer;
    if (QGraphicsItem *item = graphicsItem())
        item->setZValue(layer);
    if (m_group)
        m_group->setZValue(layer);
}

void ZelXShape::setPos(double, double) {}

QList<ZelXShape *> ZelXShape::eraseByPath(const QPainterPath &, bool *erasedAll)
{
    *erasedAll = false;
    return QList<ZelXShape *>();
}

void ZelXShape::deserialize(QDataStream &) {}

void ZelXShape::updateGeometry() {}

void ZelXShape::updatePen() {}

void ZelXShape::drawPt(QPointF, bool, bool) {}

void ZelXShape::drawingPt(QPointF) {}

void ZelXShape::drawingPts(QVector<ZelXTabletPoint>) {}

void ZelXShape::drawEnd() {}

bool ZelXShape::canSelect()
{
    return m_drawFinished;
}

bool ZelXShape::canDelete()
{
    return m_canDelete;
}

bool ZelXShape::canResize()
{
    return m_canResize;
}

bool ZelXShape::canCopy()
{
    return m_canCopy;
}

bool ZelXShape::canRotate()
{
    return m_canRotate;
}

bool ZelXShape::isSupportLineSwitch()
{
    return true;
}

void ZelXShape::encodeDrawStart(QDataStream &) {}

void ZelXShape::encodeDrawing(QDataStream &) {}

void ZelXShape::encodeDrawEnd(QDataStream &) {}

void ZelXShape::setErasing(bool on)
{
    m_erasing = on;
}

ZelGraphicsScene *ZelXShape::getScene() const
{
    return nullptr;
}

ZelGraphicsView *ZelXShape::getView() const
{
    return nullptr;
}

UserLabelMgr *ZelXShape::getUserLabelMgr() const
{
    return nullptr;
}

DrawingCursorMgr *ZelXShape::getDrawingCursorMgr() const
{
    return nullptr;
}

void ZelXShape::setFlags(quint32 flags)
{
    m_flags = flags;
}

void ZelXShape::setPosAndRotation(double, double, double) {}

void ZelXShape::setCenterAndScale(double, double, double, double) {}

void ZelXShape::bringToTop() {}

int ZelXShape::getPenWidth() const
{
    return m_penWidth == 48 ? 36 : m_penWidth;
}

void ZelXShape::setPenWidth(int width)
{
    m_penWidth = width;
    updatePen();
}

void ZelXShape::changePenWidth(int width)
{
    setPenWidth(width);
}

void ZelXShape::setPenWidthAndDash(int width, const QVector<double> &pattern)
{
    m_penWidth = width;
    setDashPattern(pattern);
    updatePen();
    updateGroupStyle();
}

void ZelXShape::setLineColor(const ZelXColor &colour)
{
    m_lineColor = colour;
    updatePen();
    updateGroupStyle();
}

void ZelXShape::setFillColor(const ZelXColor &colour)
{
    m_fillColor = colour;
    updateGeometry();
    updateGroupStyle();
}

void ZelXShape::updateGroupStyle()
{
    if (m_group)
        m_group->updateStyle(false);
}

void ZelXShape::setDashPattern(const QVector<double> &pattern)
{
    const bool dashed = !pattern.isEmpty() && pattern.size() % 2 == 0;
    m_lineStyle = dashed ? 1 : 0;
    m_dashPattern = dashed ? pattern : QVector<double>();
    if (dashed)
        updatePen();
}

void ZelXShape::writeDashPattern(QDataStream &) {}

void ZelXShape::readDashPattern(QDataStream &) {}

QRectF ZelXShape::getPenRect() const
{
    const double grow = m_penWidth / 2.0;
    return QRectF(-m_width / 2, -m_height / 2, m_width, m_height).adjusted(-grow, -grow, grow, grow);
}

void ZelXShape::updateBoundingRect(QPointF) {}

void ZelXShape::setDrawCommand(Board::CommandDraw *) {}

Board::CommandDraw *ZelXShape::getDrawCommand() const
{
    return nullptr;
}

void ZelXShape::setGroup(ZelXShapeGroup *group)
{
    m_group = group;
}

ZelXShapeGroup *ZelXShape::getGroup() const
{
    return m_group;
}

bool ZelXShape::isShapeGroup() const
{
    return dynamic_cast<const ZelXShapeGroup *>(this);
}

Board::CommandHeader *ZelXShape::sendShape(bool)
{
    return nullptr;
}

void ZelXShape::updateUI() {}

void ZelXShape::showDrawingUser(quint64) {}

void ZelXShape::hideDrawingUser(quint64) {}

void ZelXShape::addPromptSymbol() {}

void ZelXShape::removePromptSymbol() {}

void ZelXShape::addSelectedSymbol() {}

void ZelXShape::removeSelectedSymbol() {}

void ZelXShape::followBoardTool(QObject *) {}

void ZelXShape::applyToolCursor() {}

QPainterPath strokeOutline(const QPainterPath &path, double width)
{
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(Qt::RoundCap);
    stroker.setJoinStyle(Qt::RoundJoin);
    return stroker.createStroke(path);
}

QList<ZelXShape *> itemsAtScenePoint(const QGraphicsScene *scene, QPointF point)
{
    const QRectF reach(point.x() - pressReach, point.y() - pressReach, 2 * pressReach, 2 * pressReach);
    QList<ZelXShape *> hit;
    for (QGraphicsItem *item : scene->items(reach, Qt::IntersectsItemBoundingRect, Qt::DescendingOrder)) {
        auto *shape = dynamic_cast<ZelXShape *>(item);
        if (shape && item->contains(item->mapFromScene(point)))
            hit.append(shape);
    }
    return hit;
}
