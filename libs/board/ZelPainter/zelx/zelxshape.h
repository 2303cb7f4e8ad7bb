#pragma once

#include "zelx/strokeoutline.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QPainterPath>
#include <QPointF>
#include <QPointer>
#include <QRectF>
#include <QVector>

class DrawingCursorMgr;
class QDataStream;
class QGraphicsItem;
class QGraphicsScene;
class UserLabelMgr;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXPromptSymbol;
class ZelXSelectedSymbol;
class ZelXShape;
class ZelXShapeGroup;

namespace Board {
class CommandDraw;
class CommandHeader;
} // namespace Board

/** Lets others watch the lifetime of a shape, which is no QObject itself. Owned by its shape. */
class ZELPAINTER_EXPORT ZelXShapeObj : public QObject
{
public:
    explicit ZelXShapeObj(ZelXShape *shape)
        : m_shape(shape)
    {}

    ZelXShape *shape() const { return m_shape; }

private:
    ZelXShape *m_shape;
};

/**
 * One item of the board: identity, locks, pen and fill, and its box. An item class derives from a QObject, then from
 * this class, then from one QGraphicsItem class; dynamic_cast leads from one side to the other. Items are made by
 * createShape only, belong to the scene once they are added to it, and live on the GUI thread.
 *
 * setPos, setZValue and setFlags exist on the graphics side too, with other meanings: qualify them inside item classes.
 */
class ZELPAINTER_EXPORT ZelXShape
{
public:
    /** How a reader moves and stretches the stored coordinates. */
    struct TransMatrix
    {
        double xOffset = 0;
        double yOffset = 0;
        double xScale = 1;
        double yScale = 1;
    };

    /** The two forms of an item record: the full one at double precision of the stream, the compact one at single. */
    struct RecordForm
    {
        bool compact = false;
        /** A Board::WbfSaveMode: in which size pictures are written. */
        int saveMode = 0;
        /** Pictures also have their address. */
        bool withUrl = false;
    };

    /** Bits of the flags word. Further bits belong to the item classes and travel with the item. */
    enum Flag : quint32 { FlagLockAll = 1, FlagLockSize = 2 };

    explicit ZelXShape(ZelGraphicsScene *scene);
    virtual ~ZelXShape();
    ZelXShape(const ZelXShape &) = delete;
    ZelXShape &operator=(const ZelXShape &) = delete;

    /** Makes an item of the type code with a fresh id. Null without exactly one view; the caller adds it to the scene.
     */
    static ZelXShape *createShape(int type, ZelGraphicsScene *scene);
    /** Makes an item from a record without its first five bytes (type and length). */
    static ZelXShape *createFromData(int type, const QByteArray &data, TransMatrix m, ZelGraphicsScene *scene,
                                     bool compact, bool flag);
    /** The next item of a document of version 20 or 30. Null when it can't be read, and then nothing after it can be.
     */
    static ZelXShape *createFromOldData(quint16 version, QDataStream &stream, ZelGraphicsScene *scene);
    virtual ZelXShape *copyShape(TransMatrix m, int layer);

    /** A finished item with the same look and an id of its own, not on the scene yet. Null when none can be made. */
    virtual ZelXShape *clone();
    virtual QRectF getSceneRect();
    virtual void setLockAll(bool on);
    virtual void setLockSize(bool on);
    /** The points that one input point adds while the item is drawn. */
    virtual QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers);

    // Resizing. Geometry data are made and read by the same class; compact chooses single precision.
    virtual QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale);
    virtual QByteArray calcuSize(QPointF point, bool compact, bool freeScale);
    virtual QByteArray startScale(bool compact);
    virtual QByteArray scaleBy(double factor, bool compact);
    virtual QByteArray getGeometryData(bool compact);
    /** The geometry data of what is on the board, in full precision. During a resize getGeometryData tells its start.
     */
    QByteArray getShownGeometry();
    virtual void setBoxGeometry(bool on);
    virtual void setGeometryData(const QByteArray &data, bool compact);

    /** The board's tool has changed: the item chooses its cursor anew. */
    virtual void onViewModeAndTypeChanged();
    virtual void setZValue(int layer);
    /** Moves the top-left corner of the unrotated box. */
    virtual void setPos(double x, double y);

    // Item records. Classes write and read their own part in writePayload and readPayload.
    virtual void encode(QDataStream &stream, int mode, int layer);
    virtual void encodeZip(QDataStream &stream, int mode, int layer, bool flag);
    virtual void decode(QDataStream &stream, ZelXShape::TransMatrix m);
    virtual void decodeZip(QDataStream &stream, ZelXShape::TransMatrix m, bool flag);
    virtual void deserialize(QDataStream &stream);
    /** All that a drawing gives an item: geometry, pen, colours. Identity, layer and locks are not part of it. */
    QByteArray getLook();
    void setLook(const QByteArray &look);

    /** Sets erasedAll when the returned pieces take the item's place, also when there are none. */
    virtual QList<ZelXShape *> eraseByPath(const QPainterPath &path, bool *erasedAll);
    virtual void updateGeometry();
    virtual void updatePen();

    virtual void drawPt(QPointF point, bool flag, bool realTime);
    virtual void drawingPt(QPointF point);
    /** More points in one go. They come one by one unless the class does better. */
    virtual void drawingPts(QVector<ZelXTabletPoint> points);
    virtual void drawEnd();
    /** False when nothing that was said of it lies on a board. Such an item is of no use. */
    virtual bool hasPlace() const { return true; }

    virtual bool canSelect();
    virtual bool canDelete();
    virtual bool canResize();
    virtual bool canCopy();
    virtual bool canRotate();
    /** Whether the pen box offers solid and dashed for this item. */
    virtual bool isSupportLineSwitch();

    // A drawing that begins on this board. First comes the pen, then the press, then startDrawing.
    /** Items with a style of their own, such as text, ignore it. */
    virtual void setDrawPen(int width, const ZelXColor &colour, const QVector<double> &dashes);
    /** Gives the place of the first point, for an item that doesn't begin right under the pointer. */
    virtual QPointF takePress(QPointF press, Qt::KeyboardModifiers modifiers);
    virtual void startDrawing(const ZelXTabletPoint &first, bool realTime);
    /** What the pointer of this board makes of a point: squares, circles, lines with a length. */
    virtual ZelXTabletPoint straightened(const ZelXTabletPoint &point) const;
    /** False while the other boards can't get its data yet. */
    virtual bool isUploadFinished() const;

    // Draw records. On the other boards decodeDrawFields comes first, then startDrawing.
    /** The first record of an item that exists already, behind the type: the common fields, then those of the class. */
    void encodeDrawStart(QDataStream &stream);
    /** The first point in that record. */
    virtual QPointF drawOrigin() const;
    virtual void encodeDrawFields(QDataStream &stream);
    /** Some fields belong to the first point. */
    virtual void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first);
    /** The record that follows: all that the item has beyond the first one. */
    virtual void encodeDrawing(QDataStream &stream);
    /** Reads it, for items that aren't drawn by points. */
    virtual void decodeDrawing(QDataStream &stream);
    virtual void encodeDrawEnd(QDataStream &stream);
    virtual void setErasing(bool on);
    /** A stroke under a pen tells the scene nothing of its new bounds. That would cost more than the drawing. */
    virtual bool growsUnnoticed() const { return false; }
    /** The item leaves the board or is locked while somebody writes in it. */
    virtual void abandonEdit() {}

    ZelGraphicsScene *getScene() const;
    /** The scene's only view, else null. */
    ZelGraphicsView *getView() const;
    UserLabelMgr *getUserLabelMgr() const;
    DrawingCursorMgr *getDrawingCursorMgr() const;
    ZelXShapeObj *getShapeObj() const { return m_companion; }

    ZelXUuid getItemId() const { return m_itemId; }
    void setItemId(const ZelXUuid &id) { m_itemId = id; }
    int getType() const { return m_type; }
    /** Who owns the item, on every board. */
    void setOwnerUid(quint64 uid) { m_ownerUid = uid; }
    /** Who put the item on this board. In no record. */
    quint64 getOperatorUid() const { return m_operatorUid; }
    void setOperatorUid(quint64 uid) { m_operatorUid = uid; }
    quint8 getVersion() const { return m_version; }
    void setVersion(quint8 version) { m_version = version; }
    /** Position number in compact records. */
    quint16 getItemIndex() const { return m_itemIndex; }
    void setItemIndex(quint16 index) { m_itemIndex = index; }

    quint32 getFlags() const { return m_flags; }
    /** Locks that came while the item was edited or in a group reach both. */
    void setFlags(quint32 flags);
    bool isLockAll() const { return m_flags & FlagLockAll; }
    bool isLockSize() const { return m_flags & (FlagLockAll | FlagLockSize); }

    int getZValue() const { return m_layer; }
    StackRank stackRank() const { return {m_layer, m_itemId}; }
    /** Sorts items as they lie on each other, the lowest first. */
    static bool isBelow(const ZelXShape *a, const ZelXShape *b) { return a->stackRank() < b->stackRank(); }
    double getX() const { return m_originX; }
    double getY() const { return m_originY; }
    /** Unscaled, like getHeight. */
    double getWidth() const { return m_width; }
    double getHeight() const { return m_height; }
    double getScaleX() const { return m_scaleX; }
    double getScaleY() const { return m_scaleY; }
    double getRotation() const { return m_rotation; }
    void setPosAndRotation(double x, double y, double angle);
    void setCenterAndScale(double cx, double cy, double sx, double sy);
    void bringToTop();

    /** For the menus, which report a stored width of 48 as 36. */
    int getPenWidth() const;
    /** For records and commands, which must not make lines thinner. */
    int getStoredPenWidth() const { return m_penWidth; }
    void setPenWidth(int width);
    /** Takes the dash pattern along that the board has for the new width. */
    void changePenWidth(int width);
    void setPenWidthAndDash(int width, const QVector<double> &pattern);
    QColor getLineColor() const { return m_lineColor.toQColor(); }
    ZelXColor getLineXColor() const { return m_lineColor; }
    void setLineColor(const ZelXColor &colour);
    QColor getFillColor() const { return m_fillColor.toQColor(); }
    ZelXColor getFillXColor() const { return m_fillColor; }
    void setFillColor(const ZelXColor &colour);
    /** 0 solid, 1 dashed. */
    int getLineStyle() const { return m_lineStyle; }
    QVector<double> getDashPattern() const { return m_dashPattern; }
    /** In scene pixels. Anything but an even number of entries makes the line solid and leaves the pen to the caller.
     */
    void setDashPattern(const QVector<double> &pattern);
    void writeDashPattern(QDataStream &stream) const;
    void readDashPattern(QDataStream &stream);

    /** The box around the item's own centre, grown by half the pen. */
    QRectF getPenRect() const;
    void updateBoundingRect(QPointF point);
    bool isDrawFinished() const { return m_drawFinished; }
    bool isErasing() const { return m_erasing; }
    /** Its deletion is under way: it must not return to the board. */
    void markReleased() { m_released = true; }
    bool isReleased() const { return m_released; }
    void setDrawCommand(Board::CommandDraw *command);
    Board::CommandDraw *getDrawCommand() const;

    void setGroup(ZelXShapeGroup *group);
    ZelXShapeGroup *getGroup() const;
    bool isInGroup() const { return !m_group.isNull(); }
    bool isShapeGroup() const;

    /** Tells the other boards of the item and gives the command that was made for it. */
    Board::CommandHeader *sendShape(bool flag);
    /** Lets the selection frame follow the item. */
    void updateUI();
    void showDrawingUser(quint64 uid);
    void hideDrawingUser(quint64 uid);

    /** Shows marks while an item that the user draws or resizes is exactly square. */
    virtual void updatePromptSymbol();
    void addPromptSymbol();
    void removePromptSymbol();
    void addSelectedSymbol();
    void removeSelectedSymbol();
    /** The item leaves the board: nothing would ever take its marks and frame away. */
    void removeDecorations();

protected:
    /** Pen width or box will change: the graphics side gives its notice, or traces would stay. */
    virtual void announceGeometryChange() {}
    /** Calls onViewModeAndTypeChanged now and at every change of the board's tool. The context is the item itself. */
    void followBoardTool(QObject *context);
    /** The cursor rule of all items: the move cursor under the selection tool, else the cursor of the tool. */
    void applyToolCursor();
    /** The item's layer has changed, or it grows unnoticed from now on. */
    void restack();

    /** The part of the class in an item record. Newer records than this board writes are not offered for reading. */
    virtual void writePayload(QDataStream &stream, const RecordForm &form);
    virtual void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form);
    // Pen widths and counts, which take less room in compact records.
    void writePenWidth(QDataStream &stream, const RecordForm &form) const;
    void readPenWidth(QDataStream &stream, const RecordForm &form);
    static void writeCount(QDataStream &stream, const RecordForm &form, int count);
    /** As the record says, which may be wrong. */
    static int readCount(QDataStream &stream, const RecordForm &form);
    // Records carry points as shares of the scene.
    void writePoint(QDataStream &stream, QPointF scenePoint) const;
    QPointF readPoint(QDataStream &stream, TransMatrix m) const;

    bool m_boxGeometry = true;
    double m_originX = 999999999999.0;
    double m_originY = 999999999999.0;
    double m_centreX = 0;
    double m_centreY = 0;
    double m_width = 0;
    double m_height = 0;
    int m_layer = 0;
    quint8 m_version = 50;
    double m_scaleX = 1;
    double m_scaleY = 1;
    ZelXColor m_fillColor;
    ZelXColor m_lineColor;
    int m_penWidth = 1;
    QPointF m_lastPoint;
    bool m_erasing = false;
    ZelXUuid m_itemId;
    int m_type = 0;
    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    QPointer<ZelXShapeGroup> m_group;
    quint32 m_flags = 0;
    double m_rotation = 0;
    bool m_drawFinished = false;
    int m_lineStyle = 0;
    QVector<double> m_dashPattern;

private:
    void writeRecord(QDataStream &stream, const RecordForm &form, int layer);
    void readPlacing(QDataStream &stream);
    QGraphicsItem *graphicsItem();
    QPointF labelAnchor();
    void showOverlay(QGraphicsItem *overlay);
    void updateGroupStyle();
    void centreFromOrigin();
    // These two keep positions finite, whatever a record says.
    void setScaleFactors(double sx, double sy);
    void setRotationAngle(double degrees);

    bool m_firstPointPending = true;
    bool m_released = false;
    quint64 m_ownerUid = 0;
    quint64 m_operatorUid = 0;
    quint16 m_itemIndex = 0;
    QPointer<ZelXPromptSymbol> m_promptSymbol;
    QPointer<ZelXSelectedSymbol> m_selectedSymbol;
    QPointer<Board::CommandDraw> m_drawCommand;
    QPointer<ZelXShapeObj> m_companion;
};

/**
 * The board items that a press at the scene point hits, topmost first. Ask this instead of the scene: the scene looks
 * no further than the bounding rectangle, which misses a press beside a thin horizontal or vertical line.
 */
ZELPAINTER_EXPORT QList<ZelXShape *> itemsAtScenePoint(const QGraphicsScene *scene, QPointF point);
