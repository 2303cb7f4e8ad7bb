#pragma once

#include "zelpainterglobal.h"

#include <QCursor>
#include <QObject>

class QPainter;
class QPixmap;
class QPointF;
class QRectF;
class ZelGraphicsScene;

/** The board's cursors and drawings, each read once. GUI thread only. */
class ZELPAINTER_EXPORT ZelPainterHelper
{
public:
    /** With its picture a dot of the scene's pen colour and width, otherwise a pencil. */
    static QCursor getPenCursor(ZelGraphicsScene *scene, bool showsPen);
    static QCursor getCutCursor();
    static QCursor getArrowCursor();
    static QCursor getTextCursor();
    static QCursor getMoveCursor();
    static QCursor getArrow2Cursor();
    static QCursor getLaserCursor();
    static QCursor getGradeCursor(int kind);
    static QCursor getTaskCursor(int taskType);

    static void paintSvg(QPainter *painter, const QString &file, const QRectF &rect);

    /** False when a coordinate is infinite or no number. */
    static bool isValidPoint(const QPointF &point);

    /** Writes the picture to a numbered file in the save-as folder, for debugging. */
    static void savePixmap(const QPixmap &pixmap);
};

/** The factors by which eraser cursors are scaled, one pair for all boards of the process. */
class ZELPAINTER_EXPORT PainterCursorScale : public QObject
{
    Q_OBJECT

public:
    void setScale(double x, double y)
    {
        m_xScale = x;
        m_yScale = y;
    }
    double getXScale() const { return m_xScale; }
    double getYScale() const { return m_yScale; }

private:
    double m_xScale = 1.0;
    double m_yScale = 1.0;
};
