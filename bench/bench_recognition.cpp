#include "boardtest.h"
#include "formsensehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <cmath>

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
    const double size = double(state.range(0));
    QVector<QPointF> bow;
    for (int i = 0; i <= 100; ++i)
        bow.append(QPointF(10 + size * i / 100, 10 + size * 0.5 * std::sin(i * M_PI / 100)));
    rest(state, bow);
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
