/*
 * Times locking and unlocking all items at once on a board of 500 or 5000 rectangles; filling and
 * selecting come before the loop and aren't timed.
 */
#include "boardtest.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <benchmark/benchmark.h>

namespace {

/** Promised: ten times the items take 12 times as long at most. */
void lockAll(benchmark::State &state)
{
    TestBoard board;
    for (int i = 0; i < state.range(0); ++i) {
        const QPointF corner(i * 37 % 1200, i * 53 % 1900);
        board.draw({corner, corner + QPointF(50, 40)}, ShapeRectangle);
    }
    ZelSceneControl *control = board.view()->getSceneCtl();
    control->setSelectedAll();
    // Flipped before each call, so the first one locks and no call repeats the state before it.
    bool lock = false;
    for (auto _ : state)
        control->clickLockAll(lock = !lock);
}
BENCHMARK(lockAll)->Arg(500)->Arg(5000)->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace
