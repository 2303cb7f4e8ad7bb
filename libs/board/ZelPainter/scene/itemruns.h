#pragma once

#include "zelx/zelxtypes.h"

#include <QVector>

class ItemRun;
class QGraphicsItem;
class QGraphicsScene;
class ZelXShape;

/**
 * The stack of the board's items, cut into runs of neighbours. Each run is an invisible parent at (0, 0), and a repaint
 * that does not touch its bounds passes over all of its items. People write in one place at a time, so neighbours in
 * the stack lie close together, and a board of thousands of items is as quick as an empty one. Owned by the scene,
 * which deletes the runs with its other items.
 */
class ZELPAINTER_EXPORT ItemRuns
{
public:
    explicit ItemRuns(QGraphicsScene *scene)
        : m_scene(scene)
    {}

    /** Puts the item where its layer and id belong, and into the scene with that. Removing it needs no notice. */
    void place(ZelXShape *shape);
    /** The next paint looks for the items of these runs, also where it paints none: they must learn where they are. */
    void visitOnce(const QRectF &place);
    void visitAllOnce();

    /** The lowest first. There may be some beside the place. */
    QVector<QGraphicsItem *> itemsNear(const QRectF &place) const;
    QVector<ZelXShape *> shapesNear(const QRectF &place) const;
    int countNear(const QRectF &place) const;
    /** Some of the topmost, whatever is being drawn among them. */
    QVector<ZelXShape *> topShapes() const;

    static bool isRun(const QGraphicsItem *item);
    int count() const { return m_runs.size(); }
    /** A run is full with so many items. For tests, which compare boards with long and short runs. */
    void setRunLength(int length) { m_runLength = length; }

private:
    template <typename Take>
    void visitNear(const QRectF &place, Take take) const;
    void leave(const ItemRun *run);
    int runFor(const StackRank &rank);
    int emptyRunAfter(int index);
    void addRun(int index);
    ItemRun *addParent(const ItemRun *above);
    void splitParent(ItemRun *parent);
    int runsOfParent() const { return qMax(m_runLength / 4, 2); }

    QGraphicsScene *m_scene;
    /** The lowest one first. The last one is empty: to add a run repaints its area, and this one has none yet. */
    QVector<ItemRun *> m_runs;
    /** Shorter ones are slower where the items lie strewn over the page: each run costs something itself. */
    int m_runLength = 64;
};
