/*
 * Finds the edges and centre lines that a moving rectangle is close to, and draws lines along
 * those it lies on. checkAlign gathers the other items, measures six guides and reports at most
 * one snap in each direction; the caller moves the rectangle, and updateAlignIndicators then draws
 * from the same list of items. Both need the visible area and the ignored items to be set first.
 * The indicator items can vanish with their scene, so they are held by guarded pointers and made
 * again when needed.
 */
#include "multioperate/graphicsitemalignmgr.h"

#include "ZelPainterBase/painttypes.h"
#include "multioperate/qalignindicatoritem.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <QPen>

#include <cmath>

static const double snapDistance = 3.0;
/** What is as near as this lies on the guide. */
static const double guideTolerance = 0.35;
static const double indicatorZValue = 999999999999999.0;
static const double smallestScale = 0.1;
static const QRgb guideColour = qRgb(243, 67, 54);

namespace {

// The order matters: a guide number is an Edge, plus EdgeCount for the sideways ones, and its bit
// in the Guide enum is 1 shifted by that number.
enum Edge { EdgeLow, EdgeCentre, EdgeHigh, EdgeCount };

/** A rectangle seen along one axis. */
struct Span
{
    double low;
    double high;

    double at(Edge edge) const { return edge == EdgeLow ? low : edge == EdgeHigh ? high : (low + high) / 2; }
    bool touches(const Span &other) const { return low <= other.high && high >= other.low; }
};

Span spanOf(const QRectF &rect, Qt::Orientation axis)
{
    return axis == Qt::Vertical ? Span{rect.top(), rect.bottom()} : Span{rect.left(), rect.right()};
}

// Guides go by their bits: first those that measure up and down, from low to high, then those to the sides.
Qt::Orientation axisOf(int guide)
{
    return guide < EdgeCount ? Qt::Vertical : Qt::Horizontal;
}

/** The way from the moving rectangle to the other one, along the guide. An edge also meets the opposite edge. */
double nearestOffset(int guide, const QRectF &moving, const QRectF &other)
{
    const Edge edge = Edge(guide % EdgeCount);
    const Span from = spanOf(moving, axisOf(guide));
    const Span to = spanOf(other, axisOf(guide));
    const double same = to.at(edge) - from.at(edge);
    if (edge == EdgeCentre)
        return same;
    // If the moving top is at 100 and the other item reaches from 40 to 98, the tops are 60 apart
    // but its bottom only 2, so the result is -2 and the two come to touch.
    const double opposite = to.at(edge == EdgeLow ? EdgeHigh : EdgeLow) - from.at(edge);
    return std::abs(opposite) <= std::abs(same) ? opposite : same;
}

/** A level guide looks for partners to its sides, as far as one can see, and an upright one above and below. */
bool isBeside(int guide, const QRectF &other, const QRectF &visible)
{
    // The test runs across the guide's own axis. Top, centre and bottom guides therefore take
    // items whose left-to-right extent overlaps that of the visible area, even if they lie above
    // or below it.
    const Qt::Orientation across = axisOf(guide) == Qt::Vertical ? Qt::Horizontal : Qt::Vertical;
    return spanOf(other, across).touches(spanOf(visible, across));
}

/** Which of three guides wins: one on which the rectangle lies already, then the centre, then the nearer edge. */
int chooseGuide(const double *offsets)
{
    // The narrow limit goes first so that a rectangle already on a guide stays there. Offsets of
    // 0.2, 1 and 3 choose the low edge; 1, 2 and 3 find nothing at first, and then the centre wins
    // although the low edge is nearer.
    for (const double limit : {guideTolerance, snapDistance}) {
        const bool low = std::abs(offsets[EdgeLow]) < limit;
        const bool high = std::abs(offsets[EdgeHigh]) < limit;
        if (std::abs(offsets[EdgeCentre]) < limit)
            return EdgeCentre;
        if (low && high)
            return std::abs(offsets[EdgeLow]) < std::abs(offsets[EdgeHigh]) ? EdgeLow : EdgeHigh;
        if (low || high)
            return low ? EdgeLow : EdgeHigh;
    }
    return -1;
}

bool isInk(const ZelXShape *shape)
{
    const int type = shape->getType();
    return type == ShapeStroke || type == ShapeHighlighter || type == ShapePressureStroke;
}

} // namespace

GraphicsItemAlignMgr::GraphicsItemAlignMgr(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : m_scene(scene)
    , m_view(scene ? scene->getFirstView() : nullptr)
    , m_parent(parent)
{
    if (m_view)
        connect(m_view, &ZelPainterBase::ZelPainter::matrixChanged, this, &GraphicsItemAlignMgr::onViewMatrixChanged);
    if (scene)
        createIndicators();
}

void GraphicsItemAlignMgr::setIgnoredItems(const QList<ZelXShape *> &shapes)
{
    m_ignored.clear();
    for (const ZelXShape *shape : shapes) {
        if (shape)
            m_ignored.insert(shape);
    }
}

void GraphicsItemAlignMgr::createIndicators()
{
    // Only the missing indicators are made, so this may be called before every update.
    bool isCreated = false;
    for (QPointer<QAlignIndicatorItem> &indicator : m_indicators) {
        if (indicator)
            continue;
        isCreated = true;
        indicator = new QAlignIndicatorItem(m_parent);
        indicator->setVisible(false);
        indicator->setOwnerScene(m_scene);
        indicator->setZValue(indicatorZValue);
        // With a parent the item already belongs to the parent's scene. Without one it has to be
        // added by hand.
        if (m_scene && !m_parent)
            m_scene->addItem(indicator);
        // Connected last, so that entering the scene cannot call the slot that throws the
        // indicator away.
        connect(indicator, &QAlignIndicatorItem::sceneChanged, this,
                &GraphicsItemAlignMgr::onAlignIndicatorSceneChanged);
    }
    if (isCreated)
        onViewMatrixChanged();
}

/** About one pixel wide at every zoom. */
void GraphicsItemAlignMgr::onViewMatrixChanged()
{
    if (!m_view)
        return;
    for (int guide = 0; guide < guideCount; ++guide) {
        // A level line is as thick as its extent in y, so it takes the y scale, and an upright one
        // the x scale. At a scale of 2 the pen is 0.5 wide; at 0.1 or less it stays at 1, which
        // also keeps zero out of the division.
        const double scale = axisOf(guide) == Qt::Vertical ? m_view->getYScale() : m_view->getXScale();
        if (m_indicators[guide])
            m_indicators[guide]->setPen(QPen(QColor(guideColour), scale > smallestScale ? 1 / scale : 1));
    }
}

void GraphicsItemAlignMgr::onAlignIndicatorSceneChanged(QGraphicsItem *item)
{
    for (QPointer<QAlignIndicatorItem> &indicator : m_indicators) {
        if (!indicator || static_cast<QGraphicsItem *>(indicator.data()) != item)
            continue;
        // Disconnected first, so that nothing more arrives from an item on its way out. It may be
        // the sender of the running signal, hence the deferred deletion. The empty pointer makes
        // createIndicators replace it.
        indicator->disconnect(this);
        indicator->deleteLater();
        indicator.clear();
    }
}

/** One pass over the board. Ink comes in thousands and never attracts, so its rectangles are not asked for. */
QVector<QRectF> GraphicsItemAlignMgr::collectCandidates() const
{
    QVector<QRectF> candidates;
    // Until a visible area is set, nothing attracts.
    if (!m_scene || m_visibleSceneRect.isEmpty())
        return candidates;
    QSet<const ZelXShape *> groups;
    for (ZelXShape *shape : m_scene->getAllShapes()) {
        if (isInk(shape))
            continue;
        // A group attracts as a whole: its first member brings it in, and the others are skipped.
        if (ZelXShapeGroup *group = shape->getGroup()) {
            if (groups.contains(group))
                continue;
            groups.insert(group);
            shape = group;
        }
        // Tested after the swap for the group, so ignoring a group also leaves out its members.
        if (!m_ignored.contains(shape))
            candidates.append(shape->getSceneRect());
    }
    return candidates;
}

void GraphicsItemAlignMgr::checkAlign(const QRectF &rect, AlignResult *result, quint32 excludedGuides)
{
    *result = AlignResult();
    // Kept for updateAlignIndicators, which saves a second pass over the board for the same move.
    m_candidates = collectCandidates();
    m_hasCandidates = true;

    std::array<double, guideCount> offsets;
    // The start value means "nothing near": chooseGuide wants less than snapDistance, so a guide
    // that is excluded or finds no partner cannot win.
    offsets.fill(snapDistance);
    for (const QRectF &candidate : qAsConst(m_candidates)) {
        for (int guide = 0; guide < guideCount; ++guide) {
            if (excludedGuides & (1u << guide) || !isBeside(guide, candidate, m_visibleSceneRect))
                continue;
            const double offset = nearestOffset(guide, rect, candidate);
            if (std::abs(offset) <= std::abs(offsets[guide]))
                offsets[guide] = offset;
        }
    }

    const int vertical = chooseGuide(offsets.data());
    if (vertical >= 0) {
        // Index 2 gives 4, which is GuideBottom.
        result->verticalAlignment = 1u << vertical;
        result->yOffset = offsets[vertical];
    }
    const int horizontal = chooseGuide(offsets.data() + EdgeCount);
    if (horizontal >= 0) {
        // Index 1 gives 1 << 4 = 16, which is GuideHorizontalCentre.
        result->horizontalAlignment = 1u << (EdgeCount + horizontal);
        result->xOffset = offsets[EdgeCount + horizontal];
    }
}

void GraphicsItemAlignMgr::updateAlignIndicators(const QRectF &rect)
{
    // Has to come first, because the loop below uses the indicators without a test.
    createIndicators();
    // The flag is separate from the list, since a check that found no items is a valid result too.
    const QVector<QRectF> candidates = m_hasCandidates ? m_candidates : collectCandidates();
    m_candidates.clear();
    m_hasCandidates = false;

    for (int guide = 0; guide < guideCount; ++guide) {
        QRectF along;
        for (const QRectF &candidate : candidates) {
            // The rectangle should have made its snap by now; the small tolerance allows for
            // rounding.
            if (isBeside(guide, candidate, m_visibleSceneRect) &&
                std::abs(nearestOffset(guide, rect, candidate)) < guideTolerance)
                along |= candidate;
        }
        if (along.isNull()) {
            hideIndicator(guide);
            continue;
        }
        // The line spans the partners and the rectangle itself. For one from 100 to 200 and a
        // partner from 300 to 400, a level line runs from 100 to 400.
        along |= rect;
        const double at = spanOf(rect, axisOf(guide)).at(Edge(guide % EdgeCount));
        m_indicators[guide]->setLine(axisOf(guide) == Qt::Vertical ? QLineF(along.left(), at, along.right(), at)
                                                                   : QLineF(at, along.top(), at, along.bottom()));
        m_indicators[guide]->show();
    }
}

void GraphicsItemAlignMgr::hideIndicator(int guide)
{
    if (!m_indicators[guide])
        return;
    m_indicators[guide]->hide();
    m_indicators[guide]->setLine(-1, -1, 0, 0);
}

void GraphicsItemAlignMgr::hideAlignIndicators()
{
    for (int guide = 0; guide < guideCount; ++guide)
        hideIndicator(guide);
}
