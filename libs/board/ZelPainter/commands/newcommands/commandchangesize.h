#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QPointF>
#include <QRectF>

namespace Board {

/**
 * Resizes or scales items while the user drags: one record at the start, one for each step, one at the end. The items
 * compute their geometry; the command keeps what they answer, from before and from the latest step. This first version
 * of the record arrives from older boards only.
 */
class ZELPAINTER_EXPORT CommandChangeSize : public CommandRedoUndo
{
public:
    CommandChangeSize(ZelGraphicsScene *scene, ZelGraphicsView *view);

    // A drag of the selection's handle. Each step moves the items itself. Takes up to maxItems.
    void startResize(const QList<ZelXShape *> &items, const QRectF &rect, int handle, bool passThrough);
    void resizeTo(const QPointF &point, bool passThrough);
    // A pinch. The factor counts from its start, and the history applies each step.
    void startGestureScale(const QList<ZelXShape *> &items);
    void scaleBy(double factor);

    bool isValid() const override;
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

protected:
    /** Whether the next step may still change this item. */
    virtual bool mayResize(const ZelXShape *item) const;
    void writeItems(QDataStream &stream) const;
    void readItems(QDataStream &stream, quint32 count);
    void clearItems();

    /** Geometry data in single precision. */
    bool m_compact = false;
    // One for each item, in the same order.
    QList<QByteArray> m_startData;
    QList<QByteArray> m_targetData;

private:
    void addItem(ZelXShape *item);
};

} // namespace Board
