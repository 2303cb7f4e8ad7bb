/*
 * Checks that commands do not get dearer as a board fills up: a remote point among many strokes,
 * the replay of a long history, and a late point of a long stroke. recordsOfStrokes() makes
 * records by drawing on one board, and play() feeds them to another. Each benchmark sets the best
 * time for a large case against that for a small one, so the ratios matter more than the speed of
 * the machine.
 */
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "zelgraphicsscene.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

#include <algorithm>
#include <functional>

namespace {

/** The best of several runs: others use this machine too. */
double bestSeconds(int runs, const std::function<double()> &run)
{
    double best = run();
    for (int i = 1; i < runs; ++i)
        best = std::min(best, run());
    return best;
}

double secondsFor(const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) * 1e-9;
}

QPointF place(int i)
{
    // Scatters the places without chance, so every run gets the same ones: 100 gives 3700 % 1200 =
    // 100 and 5300 % 1900 = 1500.
    return QPointF(i * 37 % 1200, i * 53 % 1900);
}

QList<QByteArray> recordsOfStrokes(int strokes)
{
    TestBoard board(1);
    TestChannel channel;
    channel.join(board);
    for (int i = 0; i < strokes; ++i)
        board.draw({place(i), place(i) + QPointF(20, 30), place(i) + QPointF(60, 10)});
    // Nothing has delivered the records, so the whole drawing is still waiting here.
    return channel.waiting();
}

void play(TestBoard &board, const QList<QByteArray> &records, bool isRealTime)
{
    for (const QByteArray &record : records)
        board.scene()->addCommand(QString(), record, isRealTime);
}

/** One remote point, on a board that holds so many strokes. */
double secondsForRemotePoints(int strokes)
{
    TestBoard board(2);
    // Filled before the clock starts; these strokes are only the surroundings.
    play(board, recordsOfStrokes(strokes), false);

    TestBoard other(1);
    TestChannel channel;
    channel.join(other);
    Board::CommandDraw *stroke = other.press({100, 100});
    for (int i = 0; i < 500; ++i)
        other.move(stroke, {{100.0 + i, 100.0 + i % 7}});
    // Times the press and all 500 moves together. The caller divides by 500: 0.05 s make 100 us
    // each.
    return secondsFor([&] { play(board, channel.waiting(), true); });
}

void remotePointOnAFullBoard(benchmark::State &state)
{
    for (auto _ : state) {
        const double few = bestSeconds(3, [] { return secondsForRemotePoints(100); });
        const double many = bestSeconds(3, [] { return secondsForRemotePoints(10000); });
        state.counters["10000 strokes/100 strokes"] = many / few;
        state.counters["us each"] = few / 500 * 1e6;
    }
}
BENCHMARK(remotePointOnAFullBoard)->Iterations(1)->Unit(benchmark::kMillisecond);

void replayOfAHistory(benchmark::State &state)
{
    const auto secondsForReplay = [](int count) {
        // Reckons four records to a stroke of three points, so 10000 records take 2500 strokes.
        const QList<QByteArray> records = recordsOfStrokes(count / 4);
        TestBoard board(2);
        return secondsFor([&] { play(board, records, false); });
    };
    for (auto _ : state) {
        const double once = bestSeconds(3, [&] { return secondsForReplay(10000); });
        const double twice = bestSeconds(3, [&] { return secondsForReplay(20000); });
        state.counters["20000 records/10000 records"] = twice / once;
        state.counters["seconds for 10000"] = once;
    }
}
BENCHMARK(replayOfAHistory)->Iterations(1)->Unit(benchmark::kMillisecond);

void laterPointOfAStroke(benchmark::State &state)
{
    const auto secondsForPoints = [](int before) {
        TestBoard board;
        // Drops the records, so that storing them does not add to the time.
        board.scene()->setRecordSink([](const QByteArray &) {});
        // The command alone: a line keeps no points.
        Board::CommandDraw *stroke = board.press({100, 100}, ShapeLine);
        const auto draw = [&](int count) {
            for (int i = 0; i < count; ++i)
                board.move(stroke, {place(i)});
        };
        // The earlier points are not timed, only the 1000 after them. A ratio near 1 means that a
        // point costs the same however long the stroke is.
        draw(before);
        return secondsFor([&] { draw(1000); });
    };
    for (auto _ : state) {
        const double early = bestSeconds(5, [&] { return secondsForPoints(100); });
        const double late = bestSeconds(5, [&] { return secondsForPoints(10000); });
        state.counters["10000th/100th point"] = late / early;
    }
}
BENCHMARK(laterPointOfAStroke)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
