#include "scene/itemruns.h"

#include "view/windowpainting.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxshape.h"

#include <QGraphicsItem>
#include <QGraphicsScene>

#include <algorithm>

namespace {

/** Contains all that a board can hold. */
const QRectF everywhere(-UBGeometryUtils::coordinateLimit, -UBGeometryUtils::coordinateLimit,
                        2 * UBGeometryUtils::coordinateLimit, 2 * UBGeometryUtils::coordinateLimit);

} // namespace

/**
 * The invisible parent of some neighbours in the stack: of items, or of runs of items. Its bounds only grow while it
 * has children: the scene repaints nothing of an item beyond its parent, neither where the item is nor where it was.
 */
class ItemRun : public QGraphicsItem
{
public:
    enum { Type = UserType + 64 };
    struct Entry
    {
        StackRank rank;
        ZelXShape *shape;
        QGraphicsItem *item;
    };

    ItemRun()
    {
        setFlag(ItemContainsChildrenInShape);
        setAcceptedMouseButtons(Qt::NoButton);
    }

    int type() const override { return Type; }
    QRectF boundingRect() const override;
    bool contains(const QPointF &point) const override { return boundingRect().contains(point); }
    /** Nothing. Without contents the scene would not ask for the bounds. */
    void paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *widget) override
    {
        if (widget)
            m_mustBeVisited = false;
    }

    /** In their order, the lowest first. */
    const QVector<Entry> &entries() const { return m_entries; }
    bool isEmpty() const { return m_entries.isEmpty(); }
    void visitOnce() { m_mustBeVisited = true; }
    bool holds(const Entry &entry) const;
    /** Takes the item from where it is. */
    void insert(const Entry &entry);
    /** Somebody may draw the item. */
    void watch(const ZelXShape *shape);
    void watchAll() { m_mayGrow = true; }
    ItemRun *parentRun() const { return static_cast<ItemRun *>(parentItem()); }

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    bool isGrowing() const;

    QVector<Entry> m_entries;
    mutable QRectF m_bounds;
    mutable bool m_mayGrow = false;
    bool m_mustBeVisited = false;
};

QRectF ItemRun::boundingRect() const
{
    const double margin = 4;
    const QRectF rect = childrenBoundingRect();
    if (!rect.isNull())
        m_bounds |= rect.adjusted(-margin, -margin, margin, margin);
    if (m_mustBeVisited || isGrowing())
        return everywhere;
    // The scene passes over it, and the window gets it later.
    return WindowPainting::isOverFor(m_bounds) ? WindowPainting::nowhere() : m_bounds;
}

/** A stroke under a pen grows without a notice. */
bool ItemRun::isGrowing() const
{
    if (!m_mayGrow)
        return false;
    m_mayGrow = std::any_of(m_entries.begin(), m_entries.end(),
                            [](const Entry &entry) { return entry.shape->growsUnnoticed(); });
    if (m_entries.isEmpty()) {
        const QList<QGraphicsItem *> children = childItems();
        m_mayGrow = std::any_of(children.begin(), children.end(), [](const QGraphicsItem *run) {
            return static_cast<const ItemRun *>(run)->isGrowing();
        });
    }
    return m_mayGrow;
}

void ItemRun::watch(const ZelXShape *shape)
{
    if (shape->growsUnnoticed())
        m_mayGrow = parentRun()->m_mayGrow = true;
}

void ItemRun::insert(const Entry &entry)
{
    entry.item->setParentItem(this);
    const auto above = std::upper_bound(m_entries.begin(), m_entries.end(), entry.rank,
                                        [](const StackRank &rank, const Entry &other) { return rank < other.rank; });
    // The scene stacks by layer, and within a layer in the order of arrival.
    if (above != m_entries.end() && above->rank.first == entry.rank.first)
        entry.item->stackBefore(above->item);
    m_entries.insert(above, entry);
    watch(entry.shape);
}

bool ItemRun::holds(const Entry &entry) const
{
    return std::any_of(m_entries.begin(), m_entries.end(),
                       [&entry](const Entry &other) { return other.item == entry.item && other.rank == entry.rank; });
}

QVariant ItemRun::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemChildRemovedChange) {
        const auto *child = value.value<QGraphicsItem *>();
        const auto isChild = [child](const Entry &entry) { return entry.item == child; };
        m_entries.erase(std::remove_if(m_entries.begin(), m_entries.end(), isChild), m_entries.end());
        if (childItems().isEmpty())
            m_bounds = QRectF();
    }
    return QGraphicsItem::itemChange(change, value);
}

bool ItemRuns::isRun(const QGraphicsItem *item)
{
    return item && item->type() == ItemRun::Type;
}

void ItemRuns::visitOnce(const QRectF &place)
{
    for (ItemRun *run : qAsConst(m_runs)) {
        if (run->boundingRect().intersects(place)) {
            run->visitOnce();
            run->parentRun()->visitOnce();
        }
    }
}

void ItemRuns::visitAllOnce()
{
    visitOnce(everywhere);
}

template <typename Take>
void ItemRuns::visitNear(const QRectF &place, Take take) const
{
    for (const ItemRun *run : m_runs) {
        if (run->boundingRect().intersects(place))
            std::for_each(run->entries().begin(), run->entries().end(), take);
    }
}

QVector<QGraphicsItem *> ItemRuns::itemsNear(const QRectF &place) const
{
    QVector<QGraphicsItem *> items;
    visitNear(place, [&items](const ItemRun::Entry &entry) { items.append(entry.item); });
    return items;
}

QVector<ZelXShape *> ItemRuns::shapesNear(const QRectF &place) const
{
    QVector<ZelXShape *> shapes;
    visitNear(place, [&shapes](const ItemRun::Entry &entry) { shapes.append(entry.shape); });
    return shapes;
}

int ItemRuns::countNear(const QRectF &place) const
{
    int count = 0;
    for (const ItemRun *run : m_runs) {
        if (run->boundingRect().intersects(place))
            count += run->entries().size();
    }
    return count;
}

QVector<ZelXShape *> ItemRuns::topShapes() const
{
    QVector<ZelXShape *> shapes;
    for (int i = m_runs.size() - 1; i >= 0 && shapes.size() < m_runLength; --i) {
        for (const ItemRun::Entry &entry : m_runs.at(i)->entries())
            shapes.append(entry.shape);
    }
    return shapes;
}

void ItemRuns::place(ZelXShape *shape)
{
    auto *item = dynamic_cast<QGraphicsItem *>(shape);
    const ItemRun::Entry entry{shape->stackRank(), shape, item};
    item->setZValue(entry.rank.first);
    if (isRun(item->parentItem())) {
        auto *run = static_cast<ItemRun *>(item->parentItem());
        if (run->holds(entry)) {
            run->watch(shape);
            return;
        }
        leave(run);
        // Out of it first: it may be the one that the item goes to.
        item->setParentItem(nullptr);
    }
    if (m_runs.isEmpty())
        addRun(0);
    m_runs.at(runFor(entry.rank))->insert(entry);
    if (!m_runs.last()->isEmpty())
        addRun(m_runs.size());
}

/** An item may have changed since the last paint. Its old picture can lie beyond the bounds of its next run. */
void ItemRuns::leave(const ItemRun *run)
{
    m_scene->update(run->boundingRect());
}

/** The index of the run for an item of this rank, with room for it. */
int ItemRuns::runFor(const StackRank &rank)
{
    // From the top: there most items are added.
    int index = m_runs.size() - 1;
    while (index > 0 && (m_runs.at(index)->isEmpty() || rank < m_runs.at(index)->entries().first().rank))
        --index;
    const QVector<ItemRun::Entry> entries = m_runs.at(index)->entries();
    if (entries.size() < m_runLength)
        return index;
    if (entries.last().rank < rank)
        return emptyRunAfter(index);
    if (entries.size() / 2 < m_runLength)
        return index;

    const int upper = emptyRunAfter(index);
    leave(m_runs.at(index));
    for (int i = entries.size() / 2; i < entries.size(); ++i)
        m_runs.at(upper)->insert(entries.at(i));
    return rank < m_runs.at(upper)->entries().first().rank ? index : upper;
}

int ItemRuns::emptyRunAfter(int index)
{
    if (index + 1 == m_runs.size() || !m_runs.at(index + 1)->isEmpty())
        addRun(index + 1);
    return index + 1;
}

void ItemRuns::addRun(int index)
{
    ItemRun *parent = index > 0 ? m_runs.at(index - 1)->parentRun() : addParent(nullptr);
    if (index == m_runs.size() && parent->childItems().size() >= runsOfParent())
        parent = addParent(nullptr);
    auto *run = new ItemRun;
    run->setParentItem(parent);
    // As siblings and not by their layers: those of a run's items may be the same as in the next run.
    if (index < m_runs.size() && m_runs.at(index)->parentRun() == parent)
        run->stackBefore(m_runs.at(index));
    m_runs.insert(index, run);
    if (parent->childItems().size() / 2 >= runsOfParent())
        splitParent(parent);
}

ItemRun *ItemRuns::addParent(const ItemRun *above)
{
    auto *parent = new ItemRun;
    m_scene->addItem(parent);
    if (above)
        parent->stackBefore(above);
    return parent;
}

void ItemRuns::splitParent(ItemRun *parent)
{
    const QList<QGraphicsItem *> runs = parent->childItems();
    const int next = m_runs.indexOf(static_cast<ItemRun *>(runs.last())) + 1;
    ItemRun *upper = addParent(next < m_runs.size() ? m_runs.at(next)->parentRun() : nullptr);
    for (int i = runs.size() / 2; i < runs.size(); ++i)
        runs.at(i)->setParentItem(upper);
    upper->watchAll();
}
