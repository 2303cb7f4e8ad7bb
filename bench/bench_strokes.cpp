#include "boardtest.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxstrokebase.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDataStream>
#include <QElapsedTimer>

#include <cmath>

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
    return QPointF(15 + along + 6 * std::sin(i * 0.5), 20 + 27 * (line % 21) + 8 * std::sin(i * 0.3));
}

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
        repaint();
    }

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
    for (int i = 0; i < others; ++i)
        board.draw(writtenPoints(i * 10, 10));
    ZelXStrokeBase *stroke = board.begin(ShapeStroke, writtenPoints(0, points));
    board.repaint();
    const int moves = 200;
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < moves; ++i) {
        stroke->drawingPt(written(points + i));
        board.repaint();
    }
    return double(timer.nsecsElapsed()) / 1e9 / moves;
}

void moveWithRepaint(benchmark::State &state)
{
    for (auto _ : state) {
        const double early = secondsForMove(100, 0);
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
    const auto place = [](int step) {
        return QPointF(600 + 500 * std::cos(step * 0.03), 290 + 250 * std::sin(step * 0.041));
    };
    QPainterPath erased;
    int step = 0;
    const auto moveEraser = [&] {
        QPainterPath move(place(step));
        move.lineTo(place(++step));
        const QPainterPath touched = strokeOutline(move, 30);
        erased = erased.united(touched);
        board.scene()->addEraserPath("key", erased);
        board.scene()->update(touched.boundingRect());
    };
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
    eraser.addRect(600, 0, 20, boardSize.height());
    for (auto _ : state) {
        bool changed = false;
        const QList<ZelXShape *> pieces = stroke->eraseByPath(eraser, &changed);
        state.counters["pieces"] = pieces.size();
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
            board.scene()->userAddShape(read, false);
        }
    }
}
BENCHMARK(readStrokes)->Arg(10000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
