/*
 * Sweeps a rectangle along the way of the pointer, hides the items under it and at the release
 * replaces them by what is left. Each step makes the outline between two points, and erase adds it
 * to m_path and marks the items it meets. m_touched lists these items and m_touchedSet keeps out
 * duplicates, so the two must always hold the same. finishErase cuts the items with the whole
 * path, and finish takes away the path and the marks. On other boards doCommand and merge repeat
 * the steps from the records, but cut nothing.
 */
#include "commands/newcommands/commanderaser.h"

#include "commands/newcommands/commandfactory.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

#include <algorithm>
#include <cmath>

namespace Board {

namespace {

/** Whole pixels of an eraser's side, whatever a record says. */
int toSide(double length)
{
    // The clamp comes before the conversion, since a double beyond the range of int has no defined
    // result. 22.9 becomes 22 and -3 becomes 0. NaN would pass the clamp, so deserialize refuses
    // it before it gets here.
    return int(std::clamp(length, 0.0, 100000.0));
}

/** One label for each remote user, whatever erases. */
ZelXUuid labelKey(quint64 uid)
{
    return ZelXUuid(uid, 0, 0, 0);
}

} // namespace

CommandEraser::CommandEraser(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeEraser;
    m_path.setFillRule(Qt::WindingFill);
    const QSize size = sizeOf(scene->getPaintParam()->getEraserType());
    const PainterCursorScale &cursorScale = ZelGraphicsView::m_painterCursorScale;
    // Dividing by the scale of the view keeps the eraser equally large on the screen at any zoom.
    // The small one, 22 by 33, covers 11 by 16 on the scene at view scale 2 and cursor scale 1.
    m_size = QSize(toSide(size.width() / view->getXScale() * cursorScale.getXScale()),
                   toSide(size.height() / view->getYScale() * cursorScale.getYScale()));
}

QSize CommandEraser::sizeOf(EraserType type)
{
    switch (type) {
    case EraserSmall:
        return QSize(22, 33);
    case EraserMiddle:
        return QSize(42, 63);
    // Any other type gets the largest size. All three keep the ratio of 2 to 3.
    default:
        return QSize(64, 96);
    }
}

void CommandEraser::setEraserSize(QSize size)
{
    if (m_view)
        m_size = QSize(toSide(size.width() / m_view->getXScale()), toSide(size.height() / m_view->getYScale()));
}

void CommandEraser::startErase(QPointF scenePoint)
{
    m_phase = PhaseStart;
    // With both points equal, segment gives the plain rectangle, so a press without a move erases
    // too.
    m_previous = m_current = scenePoint;
    erase(segment(m_previous, m_current));
}

void CommandEraser::eraseTo(QPointF scenePoint)
{
    m_phase = PhaseRunning;
    m_current = scenePoint;
    // The outline needs the old m_previous, so it is made before the next line moves that on.
    const QPainterPath swept = segment(m_previous, m_current);
    m_previous = scenePoint;
    // This looks for pieces under the path so far. What lies under the new part is found by erase.
    touchPieces();
    erase(swept);
    for (ZelXShape *item : qAsConst(m_touched))
        item->setErasing(true);
}

/** The outline of the area that the eraser covers on its way between two points. */
QPainterPath CommandEraser::segment(QPointF from, QPointF to) const
{
    QRectF a(0, 0, m_size.width(), m_size.height());
    a.moveCenter(to);
    QPainterPath path;
    // Without a direction the area is just the rectangle. The first corner is repeated to close
    // it.
    if (std::abs(to.x() - from.x()) <= 1e-6 && std::abs(to.y() - from.y()) <= 1e-6) {
        path.addPolygon(QPolygonF({a.topLeft(), a.topRight(), a.bottomRight(), a.bottomLeft(), a.topLeft()}));
        return path;
    }
    QRectF b = a;
    b.moveCenter(from);
    // The outline has six corners, and the direction decides which two are left out because they
    // lie inside. For a 10 by 10 eraser going from (20,20) to (0,0) it runs through (-5,-5),
    // (5,-5), (25,15), (25,25), (15,25) and (-5,5). The corners (5,5) and (15,15) are dropped.
    QPolygonF outline;
    if (from.x() >= to.x() && from.y() >= to.y())
        outline = QPolygonF(
            {a.topLeft(), a.topRight(), b.topRight(), b.bottomRight(), b.bottomLeft(), a.bottomLeft(), a.topLeft()});
    else if (from.x() >= to.x())
        outline = QPolygonF(
            {a.bottomLeft(), a.topLeft(), b.topLeft(), b.topRight(), b.bottomRight(), a.bottomRight(), a.bottomLeft()});
    else if (from.y() >= to.y())
        outline = QPolygonF(
            {a.topRight(), a.bottomRight(), b.bottomRight(), b.bottomLeft(), b.topLeft(), a.topLeft(), a.topRight()});
    else
        outline = QPolygonF({a.bottomRight(), a.bottomLeft(), b.bottomLeft(), b.topLeft(), b.topRight(), a.topRight(),
                             a.bottomRight()});
    path.addPolygon(outline);
    return path;
}

/** Hides everything under the segment, here at once and on the other boards with the next record. */
void CommandEraser::erase(const QPainterPath &segment)
{
    for (ZelXShape *item : erasableItems(segment))
        touch(item);
    // United at every step the outline stays simple; all at the end would take seconds.
    m_path = m_path.isEmpty() ? segment : m_path.united(segment);
    // The assignment above also brings the fill rule of the new path, so it is set again.
    m_path.setFillRule(Qt::WindingFill);
    m_scene->addEraserPath(toKeyString(), m_path);
    m_scene->update(segment.boundingRect());
}

void CommandEraser::touch(ZelXShape *item)
{
    if (m_touchedSet.contains(item))
        return;
    m_touchedSet.insert(item);
    m_touched.append(item);
    item->setErasing(true);
}

QList<ZelXShape *> CommandEraser::erasableItems(const QPainterPath &path) const
{
    QList<ZelXShape *> found;
    for (ZelXShape *shape : m_scene->getShapesIn(path.boundingRect())) {
        // Locked items and those still being drawn stay untouched. The test uses the rectangle
        // around the item, so an item may be hidden although the path misses its lines.
        // finishErase finds that out and leaves it unchanged.
        if (!shape->isLockAll() && shape->isDrawFinished() && path.intersects(shape->getSceneRect()))
            found.append(shape);
    }
    return found;
}

/**
 * Another eraser may have replaced a touched item by its pieces: then those of its layer are touched in its place. What
 * was drawn there since lies on other layers and was never under this eraser.
 */
void CommandEraser::touchPieces()
{
    QSet<int> layers;
    int lostCount = 0;
    for (const ZelXShape *item : qAsConst(m_touched)) {
        if (!m_scene->isOnBoard(item)) {
            // An item off the board is still read here for its layer, so it has to leave through
            // removeErasedItem before it is deleted.
            layers.insert(item->getZValue());
            ++lostCount;
        }
    }
    // The search over the whole path is only worth it when the number has changed, also when an
    // item has come back.
    if (lostCount == m_lostCount)
        return;
    m_lostCount = lostCount;
    for (ZelXShape *item : erasableItems(m_path)) {
        if (layers.contains(item->getZValue()))
            touch(item);
    }
}

void CommandEraser::finishErase()
{
    // Another eraser may have made pieces since the last step.
    touchPieces();
    QList<ZelXShape *> changed;
    QList<ZelXShape *> pieces;
    for (ZelXShape *item : qAsConst(m_touched)) {
        // An item may have been removed or locked after it was touched.
        if (!m_scene->isOnBoard(item) || item->isLockAll())
            continue;
        bool isChanged = false;
        const QList<ZelXShape *> left = item->eraseByPath(m_path, &isChanged);
        if (!isChanged)
            continue;
        changed.append(item);
        // The pieces of all items go into one flat list. An item of which nothing is left adds
        // none.
        pieces.append(left);
    }
    deleteItemsByCommand(changed, pieces, m_scene, false);
}

void CommandEraser::removeErasedItem(ZelXShape *item)
{
    m_touched.removeOne(item);
    m_touchedSet.remove(item);
}

void CommandEraser::finish()
{
    m_phase = PhaseFinished;
    m_scene->removeEraserPath(toKeyString());
    for (ZelXShape *item : qAsConst(m_touched)) {
        item->setErasing(false);
        m_scene->update(item->getSceneRect());
    }
    hideAuthorLabel();
}

void CommandEraser::doCommand()
{
    // A start record has set m_current and m_size by now. The later records come through merge.
    if (m_phase == PhaseStart && m_isUsable)
        startErase(m_current);
}

void CommandEraser::merge(CommandHeader *next, bool isRealTime)
{
    auto *step = dynamic_cast<CommandEraser *>(next);
    // What is erased here shows already, and a replay needs no path, since the change itself comes
    // in a package of its own.
    if (m_firstExecution || !isRealTime || !step)
        return;
    m_phase = step->m_phase;
    // The end is handled before the check for usable numbers, so the path and the cursor also go
    // away after a damaged start.
    if (m_phase == PhaseFinished) {
        finish();
        if (!m_view)
            return;
        if (DrawingCursorMgr *cursors = m_view->getDrawingCursorMgr())
            cursors->hideCursor(m_uid);
        if (UserLabelMgr *labels = m_view->getUserLabelMgr())
            labels->hideItemLabel(labelKey(m_uid));
        return;
    }
    // After an unusable start all steps are ignored. A single unusable step is skipped, and the
    // next one sweeps on from the last good point.
    if (!m_isUsable || !step->m_isUsable)
        return;
    eraseTo(step->m_current);
    showRemoteEraser();
}

void CommandEraser::showRemoteEraser()
{
    ZelGraphicsView *view = m_scene->getFirstView();
    if (!view)
        return;
    // Turns the calculation of the constructor around: a width of 11 on the scene is shown as 22
    // at view scale 2 and cursor scale 1.
    const PainterCursorScale &cursorScale = ZelGraphicsView::m_painterCursorScale;
    const double x = m_current.x() - m_size.width() / 2;
    const double y = m_current.y() - m_size.height() / 2;
    if (DrawingCursorMgr *cursors = view->getDrawingCursorMgr()) {
        cursors->setEraserMode(true, QSize(toSide(m_size.width() * view->getXScale() / cursorScale.getXScale()),
                                           toSide(m_size.height() * view->getYScale() / cursorScale.getYScale())));
        cursors->showCursor(m_uid, x, y);
    }
    if (UserLabelMgr *labels = view->getUserLabelMgr())
        labels->showUserLabel(m_uid, labelKey(m_uid), x, y);
}

QByteArray CommandEraser::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    if (m_phase == PhaseFinished)
        return record;
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    setPrecision(stream);
    // Only the start record holds the size, ahead of the position. deserialize must read in the
    // same order and with the same precision.
    if (m_phase == PhaseStart)
        stream << m_scene->normalizeX(m_size.width()) << m_scene->normalizeY(m_size.height());
    stream << m_scene->normalizeX(m_current.x()) << m_scene->normalizeY(m_current.y());
    return record;
}

void CommandEraser::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody() || m_phase == PhaseFinished)
        return;
    setPrecision(stream);
    double width = 0;
    double height = 0;
    double x = 0;
    double y = 0;
    if (m_phase == PhaseStart)
        stream >> width >> height;
    stream >> x >> y;
    // Held with the precision of the record, a size is whole again.
    const auto held = [&stream](double value) {
        // A width of 64 may come back as 63.9999999, which toSide would cut to 63. Rounded to
        // float it is 64 again.
        return stream.floatingPointPrecision() == QDataStream::SinglePrecision ? double(float(value)) : value;
    };
    m_current = QPointF(held(m_scene->recoveryX(x)), held(m_scene->recoveryY(y)));
    // A record that is too short fails by its status. Outside the start, width and height keep
    // their 0 and pass.
    m_isUsable = stream.status() == QDataStream::Ok && std::isfinite(width) && std::isfinite(height) &&
                 UBGeometryUtils::isBoardPoint(m_current);
    if (m_isUsable && m_phase == PhaseStart)
        m_size = QSize(toSide(held(m_scene->recoveryX(width))), toSide(held(m_scene->recoveryY(height))));
}

// Here the stream keeps its default, double precision. An override applies to writing and reading
// alike, since serialize and deserialize both call it before the first number.
void CommandEraser::setPrecision(QDataStream &) const {}

} // namespace Board
