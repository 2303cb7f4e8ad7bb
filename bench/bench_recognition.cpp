#include "boardtest.h"
#include "formsensehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QLineF>

#include <benchmark/benchmark.h>

namespace {

/** The pen rests at the end of a stroke that is no shape: picture and answer, again and again. */
void rest(benchmark::State &state, const QVector<QPointF> &points)
{
    TestBoard board;
    Board::CommandDraw *stroke = board.press(points.first());
    board.move(stroke, points.mid(1));
    FormSenseHandler handler(board.view());
    handler.startRecognize(dynamic_cast<QObject *>(board.scene()->getAllShapes().value(0)), QString());
    for (auto _ : state)
        QMetaObject::invokeMethod(&handler, "onTimer");
    board.release(stroke);
}

/** Promised: across the whole page at most 5 times as long as for a stroke of 100 units. */
void restAfterAStroke(benchmark::State &state)
{
    // A rhombus: all outlines are tried, and none fits.
    const double size = double(state.range(0));
    const QVector<QPointF> corners{{0, 0.25}, {0.5, 0}, {1, 0.25}, {0.5, 0.5}, {0, 0.25}};
    QVector<QPointF> rhombus;
    for (int i = 0; i < 100; ++i)
        rhombus.append(QPointF(10, 10) + size * QLineF(corners[i / 25], corners[i / 25 + 1]).pointAt(i % 25 / 25.0));
    rest(state, rhombus);
}
BENCHMARK(restAfterAStroke)->Arg(100)->Arg(1200)->Unit(benchmark::kMillisecond);

/** Promised: no longer than after a stroke across the page. */
void restAfterAScribble(benchmark::State &state)
{
    QVector<QPointF> scribble;
    for (int i = 0; i < 65000; ++i)
        scribble.append(QPointF(100 + i % 200, 100 + (i / 200) % 300 + (i % 7)));
    rest(state, scribble);
}
BENCHMARK(restAfterAScribble)->Unit(benchmark::kMillisecond);

} // namespace
