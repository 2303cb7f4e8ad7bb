/*
 * Measures how the time for a paste grows with the number of strokes, on the pasting board and on
 * one that replays its records. Each run draws on a fresh pair of boards and lets the second catch
 * up before the clock starts. If the cost grows in step with the count, 2000 strokes against 500
 * give a ratio of 4.
 */
#include "boardtest.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QLoggingCategory>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>

namespace {

/** Of the processor: other programs may be busy. */
double secondsFor(const std::function<void()> &work)
{
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

struct PasteTime
{
    // Far above any real time, so that the first run replaces it.
    double here = 1e9;
    double there = 1e9;
};

/** The best of several pastes, on the board itself and on another one that hears of it. */
PasteTime timeForPaste(int strokes)
{
    PasteTime best;
    for (int run = 0; run < 5; ++run) {
        TestBoard board(1);
        TestBoard other(2, 8);
        TestChannel channel;
        channel.join(board);
        channel.join(other);
        board.scene()->setHasAuthority(true);
        for (int i = 0; i < strokes; ++i) {
            // Spreads the strokes over the board: stroke 40 starts at 1480 % 1200 = 280 and 2120 %
            // 650 = 170.
            const QPointF place(i * 37 % 1200, i * 53 % 650);
            QVector<QPointF> word{place};
            for (int k = 1; k < 40; ++k)
                word.append(place + QPointF(2 * k, 15 * std::sin(k * 0.7)));
            Board::CommandDraw *stroke = board.press(place);
            board.move(stroke, word);
            board.release(stroke);
        }
        // The drawing has to be delivered before the paste, so that the records waiting afterwards
        // are those of the paste.
        channel.deliverAll();
        ZelXDataMgr *documents = board.scene()->getDataMgr();
        documents->slotSelectAll();
        documents->slotCopy();
        best.here = std::min(best.here, secondsFor([documents] { documents->slotPaste(); }));
        const QList<QByteArray> records = channel.waiting();
        const auto hear = [&] {
            for (const QByteArray &record : records)
                other.scene()->addCommand(other.scene()->getName(), record, true);
        };
        best.there = std::min(best.there, secondsFor(hear));
        channel.leave(board);
        channel.leave(other);
    }
    return best;
}

void pasteStrokes(benchmark::State &state)
{
    // Keeps the cost of info messages out of the times. The rule holds for the whole program from
    // here on.
    QLoggingCategory::setFilterRules("*.info=false");
    for (auto _ : state) {
        const PasteTime few = timeForPaste(500);
        const PasteTime many = timeForPaste(2000);
        state.counters["2000/500"] = many.here / few.here;
        state.counters["2000/500 on another board"] = many.there / few.there;
        state.counters["ms with 2000"] = many.here * 1000;
    }
}
BENCHMARK(pasteStrokes)->Name("clipboard: paste strokes")->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
