#pragma once

#include "commands/newcommands/commanddrag.h"

#include <QHash>
#include <QPointF>
#include <QRectF>

namespace Board {

/**
 * Resizes or scales items while the user drags: one record at the start, one for each step, one at the end. The items
 * compute their geometry; the command keeps what they answer, from before and from the latest step.
 */
class ZELPAINTER_EXPORT CommandChangeSize : public CommandDrag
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
    void finish() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

protected:
    CommandChangeSize(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion);

    bool isLocked(const ZelXShape *item) const override;
    void clearItems() override;
    int itemCount() const override { return m_targetData.size(); }
    void writeItems(QDataStream &stream) const override;
    void readItems(QDataStream &stream, quint32 count) override;
    bool takeStep(const CommandDrag &step) override;

private:
    void addItem(ZelXShape *item);

    // One for each item, in the same order.
    QList<QByteArray> m_startData;
    QList<QByteArray> m_targetData;
    /** What a later record tells, also of items that are not here at the moment. */
    QHash<ZelXUuid, QByteArray> m_stepData;
};

} // namespace Board
