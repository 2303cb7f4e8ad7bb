#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandredoundo.h"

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
    QList<ZelXShape *> getItems() const override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;
    /** As the start record tells it. */
    ZelXUuid getItemId() const { return m_itemId; }
    void setItem(ZelXShape *item) { m_item = item; }
    bool isUploadFinished() const;
    bool isText() const;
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
    void applyDrawing();
    /** Takes the item that the board has already under this id. */
    void adoptItemOnBoard();

    // commanddrawdata.cpp
    ZelXShape *createItem(bool realTime);
    void pressItem(ZelXShape *item);
    void writeStart(QDataStream &stream);
    void writeDrawing(QDataStream &stream) const;
    void readStart(QDataStream &stream);
    void readDrawing(QDataStream &stream);
    void readPoints(QDataStream &stream, bool withPressure);

    // An item that existed before keeps type 0, and so is never drawn by undo and redo.
    quint8 m_shapeType = 0;
    quint8 m_shapeVersion = 40;
    ZelXUuid m_itemId;
    qint32 m_zValue = 0;
    double m_scaleX = 1.0;
    double m_scaleY = 1.0;
    double m_rotation = 0.0;
    quint32 m_lockFlags = 0;

    // Of a drawing made here.
    qint32 m_penWidth = 1;
    ZelXColor m_lineColor;
    QVector<double> m_dashPattern;
    Qt::KeyboardModifiers m_pressModifiers;
    bool m_accelerationAllowed = true;

    // Of a received record. The item reads them; until then they stay as they came.
    QByteArray m_startFields;
    /** What a text or a picture is now. The last record says it all. */
    QByteArray m_drawing;

    /** Not applied to the item yet. */
    QVector<ZelXTabletPoint> m_pendingPoints;
    /** Applied last: the next record is written from them. */
    QVector<ZelXTabletPoint> m_pointsToSend;

    /** Nothing new since the item was updated. */
    bool m_applied = false;
    /** The item was complete on the board before this command came: its points are known. */
    bool m_adopted = false;
    bool m_everDone = false;
    /** Sent ahead and not applied yet: the item goes with the command. */
    bool m_isItemUnused = false;
    ZelXShape *m_item = nullptr;
};

} // namespace Board
