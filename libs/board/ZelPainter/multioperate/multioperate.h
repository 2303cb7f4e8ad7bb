#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandheader.h"

#include <QList>
#include <QPointF>
#include <QPointer>
#include <QRectF>

namespace Board {
class CommandPackage2;
} // namespace Board

class QColor;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/**
 * Turns each edit of the selection into commands. A drag, a scaling and a turn keep one open command, which every
 * pointer step hands to the history again; all offsets, factors and angles count from its start. Everything else is one
 * command, or several when there are more items than a record holds. Owned by the selection control.
 */
class ZELPAINTER_EXPORT MultiOperate
{
public:
    MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view);

    // The first step starts what is not started yet, and ends what is open.
    void startMoveShapes(const QList<ZelXShape *> &shapes);
    void moveShapes(const QList<ZelXShape *> &shapes, double dx, double dy);
    bool isMoving() const { return m_edit == EditMove && m_command; }
    /** With flag the pen that drew a recognised shape goes on and sets its size. */
    void startScaleShapes(const QList<ZelXShape *> &shapes, QRectF range, int handle, bool flag);
    void scaleShapes(const QList<ZelXShape *> &shapes, QRectF range, int handle, QPointF position, bool flag);
    void startGestureScaleShapes(const QList<ZelXShape *> &shapes);
    void gestureScaleShapes(const QList<ZelXShape *> &shapes, double factor);
    void startRotateShapes(const QList<ZelXShape *> &shapes);
    void rotateShapes(const QList<ZelXShape *> &shapes, double angle);
    /** Ends the open command, whatever it does. */
    void finishAll();
    void finishMoveShapes() { finishAll(); }
    void finishScaleShapes() { finishAll(); }
    void finishGestureScaleShapes() { finishAll(); }
    void finishRotateShapes() { finishAll(); }
    /** Part of what else is being done with the shape, and no step of its own. */
    void moveQuietly(ZelXShape *shape, QPointF way);

    void setShapesLockAll(const QList<ZelXShape *> &shapes, bool lock);
    void setShapesLockSize(const QList<ZelXShape *> &shapes, bool lock);
    void layerTopShapes(const QList<ZelXShape *> &shapes);
    void layerBottomShapes(const QList<ZelXShape *> &shapes);
    void deleteShapes(const QList<ZelXShape *> &shapes);
    void changeLineColor(const QList<ZelXShape *> &shapes, const QColor &colour);
    void changeFillColor(const QList<ZelXShape *> &shapes, const QColor &colour);
    void changeFontColor(const QList<ZelXShape *> &shapes, const QColor &colour);
    void changeLineAndFillColor(const QList<ZelXShape *> &shapes, const QColor &colour);
    void changeLineWidth(const QList<ZelXShape *> &shapes, int width);
    /** The lines of the texts are broken anew for it. */
    void changeFontSize(const QList<ZelXShape *> &shapes, int size);
    void changeLineStyle(const QList<ZelXShape *> &shapes, LineStyle style);
    /** The copies lie beside their originals and above everything. */
    QList<ZelXShape *> copyShapes(const QList<ZelXShape *> &shapes);

private:
    enum Edit { EditNone, EditMove, EditScale, EditGestureScale, EditRotate };

    /** Makes the open command. The caller arms it and hands it over. */
    template <typename Command>
    Command *open(Edit edit, Board::CommandType type, const QList<ZelXShape *> &shapes);
    /** The open command, started at need. Null when nothing can be edited, or when the history has dropped it. */
    template <typename Command, typename Start>
    Command *running(Edit edit, Start start);
    template <typename Command>
    Command *make(Board::CommandType type) const;
    void countScaledShape(const QList<ZelXShape *> &shapes) const;
    void changeLayers(const QList<ZelXShape *> &shapes, int mode);
    template <typename Command>
    void changeColor(const QList<ZelXShape *> &shapes, Board::CommandType type, const QColor &colour);
    void addMove(Board::CommandPackage2 *package, ZelXShape *shape, QPointF way);
    template <typename Arm>
    void changeWidth(const QList<ZelXShape *> &shapes, Arm arm);

    ZelGraphicsScene *m_scene;
    ZelGraphicsView *m_view;
    Edit m_edit = EditNone;
    /** Belongs to the history, which may delete it in the middle of a drag. */
    QPointer<Board::CommandHeader> m_command;
};
