/*
 * Supplies the board's cursors, draws SVG files and writes test pictures. A picture cursor is
 * built on the first call, kept in a static of its function and returned as a copy; pen cursors
 * are kept per colour index and width. SVG renderers are kept per file name. Pixmaps and renderers
 * need the application object, so it must exist before the first call.
 */
#include "zelpainterhelper.h"

#include "ZelUtils/zelsettings.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"

#include <QCoreApplication>
#include <QDebug>
#include <QHash>
#include <QPixmap>
#include <QPointer>
#include <QSvgRenderer>

// Cursors hold pictures, which must not outlive the application among the destroyed statics: they are never freed.

QCursor ZelPainterHelper::getPenCursor(ZelGraphicsScene *scene, bool showsPen)
{
    if (!showsPen) {
        static const QCursor *pencil = new QCursor(QPixmap(":/images/pencursor/pencil.png"), 9, 6);
        return *pencil;
    }
    const PaintParam *param = scene->getPaintParam();
    // There are pictures for the widths of the pens. Others, such as a highlighter's, take the next smaller one.
    int width = 1;
    // The widths ascend, so the last one that fits wins: 5 gives 4, 20 gives 8, and below 2 it
    // stays 1.
    for (const int drawn : {2, 4, 8}) {
        if (param->getLineWidth() >= drawn)
            width = drawn;
    }
    const QPair<int, int> pen(param->getLineColorIndex(), width);
    static auto *pens = new QHash<QPair<int, int>, QCursor>;
    auto cursor = pens->find(pen);
    if (cursor == pens->end()) {
        // Colour index 3 with a line width of 5 loads 3-4px.png.
        const QString picture = QStringLiteral(":/images/pencursor/%1-%2px.png").arg(pen.first).arg(pen.second);
        cursor = pens->insert(pen, QCursor(QPixmap(picture)));
    }
    return *cursor;
}

QCursor ZelPainterHelper::getCutCursor()
{
    // Without a hot spot Qt takes the middle of the picture.
    static const QCursor *cut = new QCursor(QPixmap(":/images/cut.png"));
    return *cut;
}

QCursor ZelPainterHelper::getArrowCursor()
{
    static const QCursor *arrow = new QCursor(QPixmap(":/images/arrow1.png"), 6, 1);
    return *arrow;
}

QCursor ZelPainterHelper::getTextCursor()
{
    return QCursor(Qt::IBeamCursor);
}

QCursor ZelPainterHelper::getMoveCursor()
{
    static const QCursor *move = new QCursor(QPixmap(":/images/cursor-move.png"), 14, 14);
    return *move;
}

QCursor ZelPainterHelper::getArrow2Cursor()
{
    static const QCursor *arrow = new QCursor(QPixmap(":/images/arrow2.png"), 0, 2);
    return *arrow;
}

QCursor ZelPainterHelper::getLaserCursor()
{
    static const QCursor *laser = new QCursor(QPixmap(":/images/laser.png"), 0, 2);
    return *laser;
}

QCursor ZelPainterHelper::getGradeCursor(int kind)
{
    return kind >= 0 && kind <= 2 ? QCursor(Qt::ArrowCursor) : QCursor(QPixmap());
}

QCursor ZelPainterHelper::getTaskCursor(int)
{
    return QCursor(Qt::PointingHandCursor);
}

void ZelPainterHelper::paintSvg(QPainter *painter, const QString &file, const QRectF &rect)
{
    static QHash<QString, QPointer<QSvgRenderer>> drawings;
    // A new file name inserts a null pointer, which the reference lets the code below fill in
    // place. The renderers belong to qApp and die with it; QPointer then turns null instead of
    // dangling.
    QPointer<QSvgRenderer> &drawing = drawings[file];
    if (!drawing)
        drawing = new QSvgRenderer(file, qApp);
    drawing->render(painter, rect);
}

bool ZelPainterHelper::isValidPoint(const QPointF &point)
{
    return UBGeometryUtils::isFinitePoint(point);
}

void ZelPainterHelper::savePixmap(const QPixmap &pixmap)
{
    // Null pictures use up no number. Counting restarts at 0 with each run, so test_0.png of an
    // earlier run is overwritten.
    static int count = 0;
    if (pixmap.isNull()) {
        qCInfo(logBoard) << "pixmap is null";
        return;
    }
    pixmap.save(QStringLiteral("%1/test_%2.png").arg(ZelSettings::instance()->getSaveAsFilesPath()).arg(count++));
}
