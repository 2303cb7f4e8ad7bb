/*
 * Measures how long ZELShapeKit takes to redraw a shape while one corner is dragged. The host
 * functions are supplied here: ids come from a counter, log lines are dropped and packets go
 * nowhere, so that no network or disk counts. cornerStep draws the shape once, then changes it
 * under the same id in each round.
 */
#include "shapekit/skbaseshape.h"
#include "shapekit/skcatalogue.h"
#include "shapekit/skhost.h"
#include "shapekit/zelshapekit.h"

#include <benchmark/benchmark.h>

namespace {

std::uint64_t counter = 0;

// Each id is 16 bytes, and the rising second half keeps them apart.
SKBuffer newId()
{
    const std::uint64_t id[] = {1, ++counter};
    return SKBuffer(id, sizeof id);
}

} // namespace

SKBuffer skHostNewItemId(std::uint32_t)
{
    return newId();
}

SKBuffer skHostNewActionId(std::uint32_t)
{
    return newId();
}

void skHostLog(int, const char *) {}

void skHostSendPacket(std::uint32_t, const std::uint8_t *bytes, int)
{
    benchmark::DoNotOptimize(bytes);
}

/** One step of a dragged corner with all its records. It should take less than 20 microseconds. */
static void cornerStep(benchmark::State &state)
{
    const auto type = std::uint32_t(state.range(0));
    ZELShapeKit kit(1);
    kit.setContentSize(1280, 590);
    const SKBuffer id = newId();
    const std::vector<SKBuffer> members{newId(), newId()};
    // Relies on the order of the types: from SKCircle on, three points are given instead of four.
    const bool isRound = type >= SKCircle;
    kit.drawShape(type, 0, 0, id.data.data(), nullptr, 0.2, 0.2, 0.3, 0.3, nullptr, 0, 0, &members);
    double step = 0;
    for (auto _ : state) {
        // Two rounds in a row differ in their points, so none is cheap because nothing has
        // changed.
        step = step < 0.1 ? step + 0.001 : 0;
        SKPoints points = isRound ? SKPoints{SKPoint(0.1, 0.1), SKPoint(0, 0.2), SKPoint(0.2 + step, 0.1)}
                                  : SKPoints{SKPoint(0, 0), SKPoint(0.3, 0), SKPoint(0.3 + step, 0.3), SKPoint(0, 0.3)};
        kit.drawShape(type, 0, 1, id.data.data(), nullptr, 0.2, 0.2, 0.3, 0.3, &points, 2, 15, &members);
    }
}
BENCHMARK(cornerStep)
    ->Arg(SKArrow)
    ->Arg(SKIsoscelesTriangle)
    ->Arg(SKSquare)
    ->Arg(SKIsoscelesTrapezoid)
    ->Arg(SKSector)
    ->Arg(SKEllipse);

BENCHMARK_MAIN();
