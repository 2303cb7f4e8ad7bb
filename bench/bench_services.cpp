/*
 * Times packing, unpacking and enciphering of a 20 MB buffer by ZelMixDefault, and the cost of
 * recording usage events. The buffers are prepared before the loops, so the library's timer sees
 * just the service. The last benchmark compares two kinds of board instead: it takes its own
 * readings and reports their ratio.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "interface/zelmixdefault.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelxpainter.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

#include <random>

namespace {

/** 20 MB, half of them noise: about as hard to pack as a board with pictures. */
QByteArray mixedBytes()
{
    // The fixed seed gives the same bytes in every run, so results of different runs can be
    // compared.
    std::mt19937 random(1);
    QByteArray bytes(20000000, '\0');
    // Even places get noise. Odd ones get i / 50 cut to a char, so 25 odd places in a row share a
    // value (1 for i from 51 to 99), and the pattern repeats every 12800 bytes.
    for (int i = 0; i < bytes.size(); ++i)
        bytes[i] = i % 2 ? char(i / 50) : char(random());
    return bytes;
}

void compress(benchmark::State &state)
{
    ZelMixDefault mix;
    QByteArray bytes = mixedBytes();
    for (auto _ : state)
        benchmark::DoNotOptimize(mix.GZipCompress(bytes));
}
BENCHMARK(compress)->Name("mix service: compress 20 MB")->Unit(benchmark::kMillisecond);

void decompress(benchmark::State &state)
{
    ZelMixDefault mix;
    QByteArray bytes = mixedBytes();
    QByteArray packed = mix.GZipCompress(bytes);
    for (auto _ : state)
        benchmark::DoNotOptimize(mix.GZipUnCompress(packed));
}
BENCHMARK(decompress)->Name("mix service: decompress 20 MB")->Unit(benchmark::kMillisecond);

void encipher(benchmark::State &state)
{
    // Stored before the service is created, so the key is in place whether it is read on
    // construction or on use. The settings object is shared by the process and keeps the value
    // afterwards.
    ZelSettings::instance()->setSetting("Blackboard/DocumentKey", QString(29, 'k'));
    ZelMixDefault mix;
    const QByteArray bytes = mixedBytes();
    for (auto _ : state)
        benchmark::DoNotOptimize(mix.crypt(bytes));
}
BENCHMARK(encipher)->Name("mix service: encipher 20 MB")->Unit(benchmark::kMillisecond);

void usageEvent(benchmark::State &state)
{
    BuriedPointManager tracker(nullptr);
    for (auto _ : state)
        tracker.trackUseEraser();
}
BENCHMARK(usageEvent)->Name("usage event without a classroom");

void usageEventOfXBoard(benchmark::State &state)
{
    const auto timeOf = [](ZelGraphicsView &board) {
        BuriedPointManager *tracker = board.getScene()->getBuriedPointManager();
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; i < 10000; ++i)
            tracker->trackBlackboardDrawing({});
        return double(timer.nsecsElapsed());
    };
    ZelPainter classic(nullptr, 1280, 590, 1, ResizeFit, false, 1);
    ZelXPainter xBoard(nullptr, 1280, 590, 1, ResizeFit, false, 2);
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    // The list's type is spelled out because pointers to two different classes give auto no common
    // type to deduce.
    for (ZelGraphicsView *board : std::initializer_list<ZelGraphicsView *>{&classic, &xBoard})
        board->setBoardToolNew(&pen);
    double ratio = 0;
    for (auto _ : state)
        ratio = timeOf(xBoard) / timeOf(classic);
    // Nanoseconds cancel out in the ratio; the value shown is that of the last iteration.
    state.counters["of a classic board"] = ratio;
}
BENCHMARK(usageEventOfXBoard)->Name("usage events of an X board")->Unit(benchmark::kMillisecond)->Iterations(5);

} // namespace
