#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandredoundo.h"

#include <QPainterPath>
#include <QPointF>
#include <QSet>
#include <QSize>

namespace Board {

/**
 * The path of an eraser on its way. It only shows the erased area, on this board and on the others; the change itself
 * is a package of pieces and deletions that finishErase makes at the release. Owned by the input pipeline, on other
 * boards by the history until its last record. This first version of the record is read only.
 */
class ZELPAINTER_EXPORT CommandEraser : public CommandRedoUndo
{
public:
    CommandEraser(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** In view pixels, cursor scale included. */
    void setEraserSize(QSize size);
    void startErase(QPointF scenePoint);
    void eraseTo(QPointF scenePoint);
    /** Replaces everything under the path by what is left of it, as one undo step on every board. */
    void finishErase();
    void removeErasedItem(ZelXShape *item);

    bool isValid() const override { return m_isUndo; }
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;

    /** Size of an eraser on the screen, before any scaling. */
    static QSize sizeOf(EraserType type);

protected:
    /** Width of the coordinates in the record. */
    virtual void setPrecision(QDataStream &stream) const;

private:
    QPainterPath segment(QPointF from, QPointF to) const;
    void erase(const QPainterPath &segment);
    void touch(ZelXShape *item);
    QList<ZelXShape *> erasableItems(const QPainterPath &path) const;
    void touchPieces();
    void showRemoteEraser();

    QPointF m_previous;
    QPointF m_current;
    QPainterPath m_path;
    QList<ZelXShape *> m_touched;
    QSet<ZelXShape *> m_touchedSet;
    /** Touched items that were no longer on the board at the last step. */
    int m_lostCount = 0;
    QSize m_size;
    /** False after a record whose numbers cannot be used. */
    bool m_isUsable = true;
};

} // namespace Board
