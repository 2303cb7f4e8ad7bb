/*
 * Holds the state that board items share and the default behaviour that item classes override.
 * Origin and centre are computed from each other, with the size divided by the scale. The setters
 * for pen, colours and place change the fields, call hooks such as updatePen and updateGeometry
 * for the class, and pass the change on to the group or the selection frame where needed. While an
 * item is drawn, updateBoundingRect grows its box point by point. Labels, cursors and the
 * selection control are reached through the view, which may be missing.
 */
#include "zelx/zelxshape.h"

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commanddraw.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxsymbols.h"

#include <QDataStream>
#include <QGraphicsItem>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

/** How far beside an item a press may be to hit it. */
const double pressReach = 7.0;

const QSize drawingLabelSize(22, 33);

/** Far above what a board has room for. Dashes around a box without such a bound would never end. */
const double largestScale = 1e6;

// The two locks replace each other: setLockAll and setLockSize clear both bits before they set
// one, and switching either off clears both. Flags of 6 become 5 under setLockAll(true), as the
// further bits stay.
const quint32 lockFlags = ZelXShape::FlagLockAll | ZelXShape::FlagLockSize;

} // namespace

// The scene must not be null, but it may have no view. Then the item has no owner until one is
// set. The item class isn't built yet, so its overrides can't be reached from here.
ZelXShape::ZelXShape(ZelGraphicsScene *scene)
    : m_scene(scene)
    , m_view(scene->getFirstView())
    , m_companion(new ZelXShapeObj(this))
{
    if (m_view)
        m_ownerUid = m_view->getUid();
}

// The item class and its graphics side are already gone here: virtual calls end in this class, and
// graphicsItem gives null. The companion goes last, so those who watch it hear of the end after
// marks and group are dealt with.
ZelXShape::~ZelXShape()
{
    removeDecorations();
    if (m_group)
        m_group->removeShape(this);
    delete m_companion;
}

QGraphicsItem *ZelXShape::graphicsItem()
{
    return dynamic_cast<QGraphicsItem *>(this);
}

// The copy gets its id from createShape, and neither group nor operator is taken over. The pen
// width is set before the colours and dashes, because their setters call updatePen, which should
// find the final width.
ZelXShape *ZelXShape::clone()
{
    ZelXShape *copy = createShape(m_type, m_scene);
    if (!copy)
        return nullptr;
    copy->m_version = m_version;
    copy->m_flags = m_flags;
    copy->m_rotation = m_rotation;
    copy->m_scaleX = m_scaleX;
    copy->m_scaleY = m_scaleY;
    copy->m_originX = m_originX;
    copy->m_originY = m_originY;
    copy->m_centreX = m_centreX;
    copy->m_centreY = m_centreY;
    copy->m_width = m_width;
    copy->m_height = m_height;
    copy->m_penWidth = m_penWidth;
    copy->setLineColor(m_lineColor);
    copy->setFillColor(m_fillColor);
    copy->setDashPattern(m_dashPattern);
    copy->m_layer = m_layer;
    copy->m_drawFinished = true;
    return copy;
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

QByteArray ZelXShape::getShownGeometry()
{
    // Classes see m_boxGeometry as true during this one call. The old value is put back, so a
    // resize that is under way goes on as before.
    const bool boxGeometry = std::exchange(m_boxGeometry, true);
    const QByteArray data = getGeometryData(false);
    m_boxGeometry = boxGeometry;
    return data;
}

void ZelXShape::setBoxGeometry(bool) {}

void ZelXShape::setGeometryData(const QByteArray &, bool)
{
    updateUI();
}

void ZelXShape::onViewModeAndTypeChanged() {}

void ZelXShape::setZValue(int layer)
{
    // The layer is set before restack, because stackRank is made from it.
    m_layer = layer;
    if (QGraphicsItem *item = graphicsItem())
        item->setZValue(layer);
    restack();
    if (m_group)
        m_group->setZValue(layer);
}

void ZelXShape::restack()
{
    // Only items whose parent is a run need a new place there. Others are ordered by their z value
    // alone.
    const QGraphicsItem *item = graphicsItem();
    if (m_scene && item && ItemRuns::isRun(item->parentItem()))
        m_scene->itemRuns().place(this);
}

void ZelXShape::setPos(double x, double y)
{
    m_originX = x;
    m_originY = y;
    // For text the origin serves as the centre. Other items have their centre half a box away.
    if (m_type == ShapeText) {
        m_centreX = x;
        m_centreY = y;
    } else {
        centreFromOrigin();
    }
    if (m_group)
        m_group->setRectDirty();
    updateGeometry();
    updateUI();
}

// The size is divided by the scale: an origin of 10, a width of 100 and a scale of 2 put the
// centre at 10 + 100 / 2 / 2 = 35. setCenterAndScale goes the same way back. setScaleFactors keeps
// zero out of the division.
void ZelXShape::centreFromOrigin()
{
    m_centreX = m_originX + m_width / m_scaleX / 2;
    m_centreY = m_originY + m_height / m_scaleY / 2;
}

// By default erasing leaves the item whole: no pieces, and erasedAll stays false, so nothing takes
// its place.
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

// Only the position of each point is used. A class that needs more from a tablet point has to
// override this.
void ZelXShape::drawingPts(QVector<ZelXTabletPoint> points)
{
    for (const ZelXTabletPoint &point : qAsConst(points))
        drawingPt(point.pos());
}

void ZelXShape::drawEnd() {}

bool ZelXShape::canSelect()
{
    return m_drawFinished || m_type == ShapeText;
}

bool ZelXShape::canDelete()
{
    return !isLockAll();
}

bool ZelXShape::canResize()
{
    return !isLockSize();
}

bool ZelXShape::canCopy()
{
    return !isLockAll();
}

bool ZelXShape::canRotate()
{
    return !isLockAll();
}

bool ZelXShape::isSupportLineSwitch()
{
    return true;
}

QPointF ZelXShape::takePress(QPointF press, Qt::KeyboardModifiers)
{
    return press;
}

// The dashes come first: an empty pattern doesn't call updatePen itself, but the two setters
// behind it do, so a solid line reaches the pen too.
void ZelXShape::setDrawPen(int width, const ZelXColor &colour, const QVector<double> &dashes)
{
    setDashPattern(dashes);
    setPenWidth(width);
    setLineColor(colour);
}

void ZelXShape::startDrawing(const ZelXTabletPoint &first, bool realTime)
{
    drawPt(first.pos(), true, realTime);
}

ZelXTabletPoint ZelXShape::straightened(const ZelXTabletPoint &point) const
{
    return point;
}

bool ZelXShape::isUploadFinished() const
{
    return true;
}

void ZelXShape::setErasing(bool on)
{
    m_erasing = on;
}

ZelGraphicsScene *ZelXShape::getScene() const
{
    return m_scene;
}

// Asks the scene each time, while m_view keeps the view that was there when the item was made.
ZelGraphicsView *ZelXShape::getView() const
{
    return m_scene ? m_scene->getFirstView() : nullptr;
}

UserLabelMgr *ZelXShape::getUserLabelMgr() const
{
    const ZelGraphicsView *view = getView();
    return view ? view->getUserLabelMgr() : nullptr;
}

DrawingCursorMgr *ZelXShape::getDrawingCursorMgr() const
{
    const ZelGraphicsView *view = getView();
    return view ? view->getDrawingCursorMgr() : nullptr;
}

void ZelXShape::setFlags(quint32 flags)
{
    m_flags = flags;
    // The flags are set by now, so isLockAll tells the new state. Editing ends with a full lock,
    // not with a size lock.
    if (isLockAll())
        abandonEdit();
    if (m_group)
        m_group->setFlags(flags);
}

void ZelXShape::setPosAndRotation(double x, double y, double angle)
{
    m_originX = x;
    m_originY = y;
    setRotationAngle(angle);
    centreFromOrigin();
    if (m_group)
        m_group->setRectDirty();
    updateGeometry();
}

// NaN and infinity become 0.
void ZelXShape::setRotationAngle(double degrees)
{
    m_rotation = std::isfinite(degrees) ? degrees : 0;
}

void ZelXShape::setCenterAndScale(double cx, double cy, double sx, double sy)
{
    m_centreX = cx;
    m_centreY = cy;
    // The scales must be set before the origin is worked out, since a factor out of range is
    // replaced and the division needs the one that is kept.
    setScaleFactors(sx, sy);
    m_originX = cx - m_width / m_scaleX / 2;
    m_originY = cy - m_height / m_scaleY / 2;
    updateGeometry();
}

// Sizes from 1e-6 to 1e6 pass, negative factors too. Each factor is judged alone: 0 and 2 become 1
// and 2.
void ZelXShape::setScaleFactors(double sx, double sy)
{
    // Positions are divided by them, and boxes are painted with them. A NaN fails the comparisons.
    const auto usable = [](double factor) {
        return std::abs(factor) <= largestScale && std::abs(factor) >= 1 / largestScale;
    };
    m_scaleX = usable(sx) ? sx : 1;
    m_scaleY = usable(sy) ? sy : 1;
}

void ZelXShape::bringToTop()
{
    if (m_scene)
        setZValue(m_scene->getMaxZValue() + 1);
}

int ZelXShape::getPenWidth() const
{
    return m_penWidth == 48 ? 36 : m_penWidth;
}

void ZelXShape::setPenWidth(int width)
{
    // The bounds depend on the pen width, so the notice has to come before the new value.
    announceGeometryChange();
    m_penWidth = width;
    updatePen();
}

// Dashes depend on the width, so the pattern is made anew for the present line style. A solid item
// stays solid only if dashPattern gives no usable pattern for style 0.
void ZelXShape::changePenWidth(int width)
{
    setPenWidthAndDash(width, dashPattern(LineStyle(m_lineStyle), width));
}

void ZelXShape::setPenWidthAndDash(int width, const QVector<double> &pattern)
{
    announceGeometryChange();
    m_penWidth = width;
    setDashPattern(pattern);
    // Needed although setDashPattern may have done it: for a solid line it leaves the pen alone.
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

/** A group looks like its members, also when it is among the items of a change itself. */
void ZelXShape::updateGroupStyle()
{
    ZelXShapeGroup *group = isShapeGroup() ? static_cast<ZelXShapeGroup *>(this) : m_group.data();
    if (group)
        group->updateStyle(false);
}

void ZelXShape::setDashPattern(const QVector<double> &pattern)
{
    // Dashes and gaps come in pairs: {4, 2} is dashed, {4, 2, 1} and an empty list are solid. The
    // stored style is what changePenWidth later goes by.
    const bool dashed = !pattern.isEmpty() && pattern.size() % 2 == 0;
    m_lineStyle = dashed ? 1 : 0;
    m_dashPattern = dashed ? pattern : QVector<double>();
    if (dashed)
        updatePen();
}

void ZelXShape::writeDashPattern(QDataStream &stream) const
{
    ::writeDashPattern(stream, m_dashPattern);
}

void ZelXShape::readDashPattern(QDataStream &stream)
{
    setDashPattern(::readDashPattern(stream));
}

// A box of 100 by 50 with a pen of 4 gives a rectangle from (-52, -27) to (52, 27). The scale
// plays no part.
QRectF ZelXShape::getPenRect() const
{
    const double grow = m_penWidth / 2.0;
    return QRectF(-m_width / 2, -m_height / 2, m_width, m_height).adjusted(-grow, -grow, grow, grow);
}

void ZelXShape::updateBoundingRect(QPointF point)
{
    m_lastPoint = point;
    // The first point replaces the huge starting origin. Taken as an ordinary point, it would
    // stretch the box all the way from there.
    if (m_firstPointPending) {
        m_firstPointPending = false;
        m_originX = point.x();
        m_originY = point.y();
        m_width = 0;
        m_height = 0;
        return;
    }
    // The box only grows. With origin 10 and size 5, a position of 4 gives origin 4 and size 11,
    // so the far edge stays at 15; a position of 20 gives size 10 instead.
    const auto include = [](double position, double &origin, double &size) {
        if (origin > position) {
            size += origin - position;
            origin = position;
        } else {
            size = std::max(size, position - origin);
        }
    };
    include(point.x(), m_originX, m_width);
    include(point.y(), m_originY, m_height);
}

void ZelXShape::setDrawCommand(Board::CommandDraw *command)
{
    m_drawCommand = command;
}

Board::CommandDraw *ZelXShape::getDrawCommand() const
{
    return m_drawCommand;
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
    return m_type == ShapeGroup;
}

Board::CommandHeader *ZelXShape::sendShape(bool flag)
{
    return m_scene ? m_scene->sendZelXShape(this, flag) : nullptr;
}

void ZelXShape::updateUI()
{
    const QGraphicsItem *item = graphicsItem();
    // An item that is still being read is in no selection.
    if (!m_view || (item && !item->scene()))
        return;
    if (ZelSceneControl *control = m_view->getSceneCtl())
        control->updateUI(this);
}

// While an item is drawn the label follows the latest point. Afterwards it sits 5 to the right of
// and 5 above the box. Text is placed by the bounds of its graphics item, which must exist.
QPointF ZelXShape::labelAnchor()
{
    if (m_type == ShapeText) {
        const QGraphicsItem *item = graphicsItem();
        const QRectF bounds = item->boundingRect();
        return item->pos() + (m_drawFinished ? bounds.topRight() : bounds.bottomRight());
    }
    return m_drawFinished ? QPointF(m_originX + m_width + 5, m_originY - 5) : m_lastPoint;
}

void ZelXShape::showDrawingUser(quint64 uid)
{
    const ZelGraphicsView *view = getView();
    if (!view)
        return;
    const QPointF anchor = labelAnchor();
    if (UserLabelMgr *labels = view->getUserLabelMgr())
        labels->showUserLabel(uid, ZelXUuid(uid, view->getGroupId()), anchor.x(), anchor.y());

    DrawingCursorMgr *cursors = view->getDrawingCursorMgr();
    // A finished item gets the label only. The drawing cursor is for items still being drawn, and
    // is shown just for the two kinds of stroke.
    if (m_drawFinished || !cursors)
        return;
    cursors->setEraserMode(false, drawingLabelSize);
    if (m_type == ShapeStroke || m_type == ShapePressureStroke)
        cursors->showCursor(uid, anchor.x() - 5, anchor.y() - 5);
}

void ZelXShape::hideDrawingUser(quint64 uid)
{
    if (DrawingCursorMgr *cursors = getDrawingCursorMgr())
        cursors->hideCursor(uid);
    if (UserLabelMgr *labels = getUserLabelMgr())
        labels->hideItemLabel(m_itemId);
}

/** What lies over the items belongs to the selection control, not to the board's content. */
void ZelXShape::showOverlay(QGraphicsItem *overlay)
{
    if (ZelSceneControl *control = m_scene->getSceneControl())
        overlay->setParentItem(control);
    else
        m_scene->addItem(overlay);
}

void ZelXShape::updatePromptSymbol() {}

void ZelXShape::addPromptSymbol()
{
    // One symbol serves for the whole drawing or resize: further calls only fit it to the new
    // size.
    if (m_promptSymbol) {
        m_promptSymbol->sizeChange();
        return;
    }
    m_promptSymbol = new ZelXPromptSymbol(this);
    showOverlay(m_promptSymbol);
}

// The QPointer turns null with the deletion, so a second call does nothing and addPromptSymbol can
// make a new one.
void ZelXShape::removePromptSymbol()
{
    delete m_promptSymbol;
}

void ZelXShape::addSelectedSymbol()
{
    // The mark is for fully locked items, and there is at most one.
    if (!isLockAll() || m_selectedSymbol)
        return;
    m_selectedSymbol = new ZelXSelectedSymbol(this);
    showOverlay(m_selectedSymbol);
}

void ZelXShape::removeSelectedSymbol()
{
    delete m_selectedSymbol;
}

void ZelXShape::removeDecorations()
{
    removePromptSymbol();
    removeSelectedSymbol();
}

// Qt ends the connection together with the context, so the context must not outlive the item that
// the lambda uses. Call this from the item class's constructor or later: in the constructor of
// this class the override wouldn't be reached.
void ZelXShape::followBoardTool(QObject *context)
{
    if (m_view)
        QObject::connect(m_view, &ZelPainterBase::ZelPainter::boardToolNewChanged, context,
                         [this] { onViewModeAndTypeChanged(); });
    onViewModeAndTypeChanged();
}

void ZelXShape::applyToolCursor()
{
    QGraphicsItem *item = graphicsItem();
    const ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr;
    const SelectedManager *selected = control ? control->getSelectedManager() : nullptr;
    // Needs a graphics side, as the item isn't checked for null. While an area selection is
    // pending the item's own cursor is taken off, as under other tools.
    if (selected && m_view->inputMode() == ZelPainterBase::ModeSelect && !selected->isAreaSelectPending())
        item->setCursor(ZelPainterHelper::getMoveCursor());
    else
        item->unsetCursor();
}

QList<ZelXShape *> itemsAtScenePoint(const QGraphicsScene *scene, QPointF point)
{
    // A press at (100, 100) looks from 93 to 107 both ways. This only gathers candidates.
    const QRectF reach(point.x() - pressReach, point.y() - pressReach, 2 * pressReach, 2 * pressReach);
    QList<ZelXShape *> hit;
    for (QGraphicsItem *item : scene->items(reach, Qt::IntersectsItemBoundingRect, Qt::DescendingOrder)) {
        auto *shape = dynamic_cast<ZelXShape *>(item);
        // The item itself decides, in its own coordinates, so rotation is taken into account.
        // Graphics items that are no shapes are passed over.
        if (shape && item->contains(item->mapFromScene(point)))
            hit.append(shape);
    }
    return hit;
}
