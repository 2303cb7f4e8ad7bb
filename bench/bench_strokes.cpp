/*
 * Measures strokes from the pen to the undo history: drawing with repaints, erasing, cutting,
 * reading records, heap use and painting. The strokes follow one deterministic line of
 * handwriting, so a stroke can be continued, or others laid around it, just by choosing point
 * numbers. WrittenBoard shows a real view, and its repaint() runs the event loop so that painting
 * falls inside the measured time. Where a benchmark reports ratios, it compares a large case with
 * a small one to show how the cost grows.
 */
#include "boardtest.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxstrokebase.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDataStream>
#include <QElapsedTimer>
#include <QRandomGenerator>

#include <cmath>
#include <ctime>

#include <malloc.h>

namespace {

const QSize boardSize(1280, 590);

/** Handwriting in twenty lines of 500 points. */
QPointF written(int i)
{
    const int width = boardSize.width() - 30;
    const int pointsInLine = 500;
    const int line = i / pointsInLine;
    // Back and forth: a jump to the next line would repaint the whole board.
    const int place = line % 2 == 0 ? i % pointsInLine : pointsInLine - i % pointsInLine;
    const double along = place * double(width) / pointsInLine;
    // x stays between 9 and 1271 and y between 12 and 568, inside the board. After 21 lines, from
    // point 10500 on, the writing starts again at the top.
    return QPointF(15 + along + 6 * std::sin(i * 0.5), 20 + 27 * (line % 21) + 8 * std::sin(i * 0.3));
}

// The positions convert to tablet points without a pressure of their own.
QVector<ZelXTabletPoint> writtenPoints(int first, int count)
{
    QVector<ZelXTabletPoint> points;
    for (int i = first; i < first + count; ++i)
        points.append(written(i));
    return points;
}

class WrittenBoard : public TestBoard
{
public:
    WrittenBoard()
    {
        view()->resize(boardSize);
        view()->show();
        // Gets the first paint of the new window out of the way before anything is measured.
        repaint();
    }

    // Leaves the stroke unfinished, so that more points can follow; draw() finishes it. The type
    // must be one derived from ZelXStrokeBase, as the cast gives null for others, and there must
    // be at least one point.
    ZelXStrokeBase *begin(int type, const QVector<ZelXTabletPoint> &points)
    {
        auto *stroke = dynamic_cast<ZelXStrokeBase *>(ZelXShape::createShape(type, scene()));
        scene()->userAddShape(stroke, false);
        stroke->drawPt(points.first().pos(), true, true);
        stroke->drawingPts(points);
        return stroke;
    }

    ZelXStrokeBase *draw(const QVector<ZelXTabletPoint> &points)
    {
        ZelXStrokeBase *stroke = begin(ShapeStroke, points);
        stroke->drawEnd();
        stroke->updateGeometry();
        return stroke;
    }

    /** Point by point, as a pen does. */
    ZelXShape *write(int type, const QVector<ZelXTabletPoint> &points)
    {
        ZelXShape *shape = ZelXShape::createShape(type, scene());
        scene()->userAddShape(shape, false);
        // Pressure lines take the whole tablet point, other shapes just its position. The first
        // point is passed twice, once to start the shape and once in the loop.
        auto *line = dynamic_cast<ZelXPressureLine *>(shape);
        if (line)
            line->drawTPt(points.first());
        else
            shape->drawPt(points.first().pos(), true, true);
        for (const ZelXTabletPoint &point : points) {
            if (line)
                line->drawingTPt(point);
            else
                shape->drawingPt(point.pos());
        }
        shape->drawEnd();
        shape->updateGeometry();
        return shape;
    }

    void repaint()
    {
        // One turn hands the changes to the view, the next one paints.
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
    }
};

/** Seconds for a move of the pen with its repaint, far into a stroke and among finished ones. */
double secondsForMove(int points, int others)
{
    WrittenBoard board;
    // These strokes of ten points begin at point 0 like the measured one, so they lie in its way
    // and not somewhere beside it.
    for (int i = 0; i < others; ++i)
        board.draw(writtenPoints(i * 10, 10));
    ZelXStrokeBase *stroke = board.begin(ShapeStroke, writtenPoints(0, points));
    // What has been prepared is painted before the clock starts, so the first move pays for itself
    // alone.
    board.repaint();
    const int moves = 200;
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < moves; ++i) {
        // Continues exactly where the prepared points stop. The mean covers 200 moves, so "100th
        // point" stands for points 100 to 299.
        stroke->drawingPt(written(points + i));
        board.repaint();
    }
    return double(timer.nsecsElapsed()) / 1e9 / moves;
}

void moveWithRepaint(benchmark::State &state)
{
    for (auto _ : state) {
        const double early = secondsForMove(100, 0);
        // A ratio near 1 means that a move costs the same however long the stroke already is.
        state.counters["1000th/100th point"] = secondsForMove(1000, 0) / early;
        state.counters["10000th/100th point"] = secondsForMove(10000, 0) / early;
        state.counters["among 5000 strokes/alone"] = secondsForMove(100, 5000) / early;
        state.counters["us alone"] = early * 1e6;
    }
}
BENCHMARK(moveWithRepaint)->Iterations(1)->Unit(benchmark::kMillisecond);

/** One step of an eraser that has touched 200 strokes, after some steps. */
void strokesUnderEraser(benchmark::State &state)
{
    WrittenBoard board;
    QList<ZelXStrokeBase *> strokes;
    for (int i = 0; i < 200; ++i)
        strokes.append(board.draw(writtenPoints(i * 50, 50)));
    for (ZelXStrokeBase *stroke : strokes)
        stroke->setErasing(true);
    board.repaint();
    // The two frequencies differ, so the eraser wanders within x 100 to 1100 and y 40 to 540
    // instead of circling on one track.
    const auto place = [](int step) {
        return QPointF(600 + 500 * std::cos(step * 0.03), 290 + 250 * std::sin(step * 0.041));
    };
    QPainterPath erased;
    int step = 0;
    const auto moveEraser = [&] {
        QPainterPath move(place(step));
        // Advances step, so the next piece begins where this one ends.
        move.lineTo(place(++step));
        const QPainterPath touched = strokeOutline(move, 30);
        // The path grows with every step and is handed over whole each time under the same key,
        // while the update below covers the new piece alone. That is why the number of earlier
        // steps matters.
        erased = erased.united(touched);
        board.scene()->addEraserPath("key", erased);
        board.scene()->update(touched.boundingRect());
    };
    // Brings the path to the wanted length without painting in between. The 100 timed steps then
    // go on from there, for instance from 1000 to 1100.
    while (step < state.range(0))
        moveEraser();
    board.repaint();
    for (auto _ : state) {
        moveEraser();
        board.repaint();
    }
}
BENCHMARK(strokesUnderEraser)->ArgName("steps")->Arg(10)->Arg(1000)->Iterations(100)->Unit(benchmark::kMillisecond);

void cutLongStroke(benchmark::State &state)
{
    WrittenBoard board;
    ZelXStrokeBase *stroke = board.draw(writtenPoints(0, int(state.range(0))));
    QPainterPath eraser;
    // A strip over the full height, which every written line crosses: two lines for 1000 points,
    // twenty for 10000.
    eraser.addRect(600, 0, 20, boardSize.height());
    for (auto _ : state) {
        bool changed = false;
        const QList<ZelXShape *> pieces = stroke->eraseByPath(eraser, &changed);
        state.counters["pieces"] = pieces.size();
        // The pieces belong to the caller, and deleting them is part of the timed work. The same
        // stroke is cut again in the next iteration.
        qDeleteAll(pieces);
    }
}
BENCHMARK(cutLongStroke)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void readStrokes(benchmark::State &state)
{
    WrittenBoard board;
    ZelXStrokeBase *stroke = board.draw(writtenPoints(0, 50));
    QByteArray record;
    QDataStream stream(&record, QIODevice::WriteOnly);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    stroke->encodeZip(stream, 0, 1, false);
    record.remove(0, 5);
    for (auto _ : state) {
        for (int i = 0; i < state.range(0); ++i) {
            ZelXShape *read =
                ZelXShape::createFromData(ShapeStroke, record, ZelXShape::TransMatrix(), board.scene(), true, false);
            // The shapes stay on the board, so the time covers decoding and adding, with the scene
            // getting fuller all the while.
            board.scene()->userAddShape(read, false);
        }
    }
}
BENCHMARK(readStrokes)->Arg(10000)->Iterations(1)->Unit(benchmark::kMillisecond);

double heapKiB()
{
    return mallinfo2().uordblks / 1024.0;
}

/** What a stroke of 100 points takes: when it has been painted, and in the undo history. */
void memoryOfAStroke(benchmark::State &state)
{
    const int type = int(state.range(0));
    const int strokes = 500;
    for (auto _ : state) {
        WrittenBoard board;
        // What the first one loads for all.
        delete ZelXShape::createShape(type, board.scene());
        const double before = heapKiB();
        QList<ZelXShape *> items;
        for (int i = 0; i < strokes; ++i)
            items.append(board.write(type, writtenPoints(i * 20, 100)));
        // Painted first, so that whatever painting keeps for a stroke is included.
        board.repaint();
        state.counters["KiB on show"] = (heapKiB() - before) / strokes;
        for (ZelXShape *shape : items)
            board.scene()->userRemoveShape(shape, false);
        board.repaint();
        // Measured from the same starting point as the value on show, so this is what remains of a
        // stroke, not what was freed.
        state.counters["KiB removed"] = (heapKiB() - before) / strokes;
    }
}
BENCHMARK(memoryOfAStroke)
    ->ArgName("type")
    ->Arg(ShapeStroke)
    ->Arg(ShapePressureStroke)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

/** Seconds for the first paint of see-through pressure strokes, which wander at random over the board. */
double secondsForScribbles(int strokes, int points)
{
    WrittenBoard board;
    board.scene()->getPaintParam()->setLineColor(QColor(255, 0, 0, 127));
    QRandomGenerator random(7);
    for (int i = 0; i < strokes; ++i) {
        QVector<ZelXTabletPoint> wild;
        for (int p = 0; p < points; ++p)
            wild.append(ZelXTabletPoint(QPointF(random.bounded(boardSize.width()), random.bounded(boardSize.height())),
                                        random.generateDouble()));
        board.write(ShapePressureStroke, wild);
    }
    // Processor time of the process, so waiting for the display doesn't count. Nothing has
    // repainted the board explicitly before this.
    const std::clock_t start = std::clock();
    board.repaint();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

void pressureScribbles(benchmark::State &state)
{
    for (auto _ : state) {
        const double few = secondsForScribbles(200, 20);
        state.counters["200 strokes, s"] = few;
        // Four times the points for each stroke: 4 means a cost in proportion to them, more means
        // that it grows faster.
        state.counters["4 times the points"] = secondsForScribbles(200, 80) / few;
    }
}
BENCHMARK(pressureScribbles)->Iterations(1)->Unit(benchmark::kMillisecond);

/** A repaint in one corner of a board full of finished strokes. */
void repaintBeside(benchmark::State &state)
{
    WrittenBoard board;
    for (int i = 0; i < 1000; ++i)
        board.write(int(state.range(0)), writtenPoints(1000 + i * 8, 50));
    board.repaint();
    for (auto _ : state) {
        board.scene()->update(QRectF(0, 0, 8, 8));
        board.repaint();
    }
}
BENCHMARK(repaintBeside)->ArgName("type")->Arg(ShapeStroke)->Arg(ShapePressureStroke)->Unit(benchmark::kMicrosecond);

} // namespace
