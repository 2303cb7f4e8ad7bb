#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandredoundo.h"

#include <QPointF>
#include <QVector>

class BoardToolPen;

namespace Board {

/**
 * Puts one new item on the board. One object lives for the whole drawing: the pointer adds points to it, and each step
 * writes one record, so that the other boards see the item grow. There the first record makes the command, and the
 * later ones are merged into it.
 */
class ZELPAINTER_EXPORT CommandDraw : public CommandRedoUndo
{
public:
    CommandDraw(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandDraw() override;

    /** Arms a new drawing at the place of the press. */
    void drawPt(ShapeType type, const ZelXTabletPoint &point, bool unused = false);
    void appendPoint(const ZelXTabletPoint &point);
    void setDrawingPoints(const QVector<ZelXTabletPoint> &points);
    void setText(const QString &text);
    void setPenTool(const BoardToolPen *tool);
    /** The stroke will not use the acceleration of touch panels. */
    void clearTracelineOption() { m_accelerationAllowed = false; }
    /** Shows a straight segment to the point without recording it. */
    void feedPointToItem(const ZelXTabletPoint &point);
    QVector<ZelXTabletPoint> getItemPoints(const ZelXTabletPoint &point, int modifiers);
    ZelXShape *getItem() const { return m_item; }
    void setItem(ZelXShape *item) { m_item = item; }
    bool isUploadFinished() const;
    /** Applies the new input to the item, which is made when there is none. */
    void updateItem(bool apply, bool realTime);

    // The three records of an item that exists already.
    QByteArray serializeStart(ZelXShape *item, quint8 pretest);
    QByteArray serializeDrawing();
    QByteArray serializeFinish();

    bool isValid() const override;
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;

private:
    ZelXShape *m_item = nullptr;
    bool m_accelerationAllowed = true;
};

} // namespace Board
