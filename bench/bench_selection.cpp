/*
 * Times work on selected strokes with 5000 strokes on the board: dragging them, replaying that
 * drag on a second board, searching a rubber band's area, selecting, and looking for guides. Each
 * benchmark builds a FullBoard and takes its own readings through secondsFor, in most cases
 * keeping the best of several runs. The results go into counters, chiefly as ratios, which depend
 * less on the machine than milliseconds do. The time the benchmark library itself reports also
 * contains work outside those readings.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "multioperate/graphicsitemalignmgr.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLoggingCategory>

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

namespace {

constexpr int ItemCount = 5000;

/** A full page of strokes, the select tool and a pointer. What the board sends waits in the channel. */
class FullBoard : public TestBoard
{
public:
    FullBoard()
    {
        QLoggingCategory::setFilterRules("default.info=false");
        m_channel.join(*this);
        for (int i = 0; i < ItemCount; ++i) {
            // Stroke 1 starts at (37, 53), stroke 13 at (481, 39). x repeats after 1200 strokes
            // and y after 650, both together only after 15600, so no two of the 5000 start at the
            // same point.
            const QPointF place(i * 37 % 1200, i * 53 % 650);
            QVector<QPointF> word;
            for (int k = 1; k < 40; ++k)
                word.append(place + QPointF(2 * k, 15 * std::sin(k * 0.7)));
            Board::CommandDraw *stroke = press(place);
            move(stroke, word);
            release(stroke);
        }
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        view()->setBoardToolNew(&select);
    }
    // The body runs before the members and the base are destroyed, so both the channel and the
    // board still exist when they part.
    ~FullBoard() { m_channel.leave(*this); }

    void point(PointStatus status, QPoint at) const
    {
        view()->drawGeometry({1, at, view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
    }
    ZelSceneControl *control() const { return view()->getSceneCtl(); }
    TestChannel &channel() { return m_channel; }

private:
    TestChannel m_channel;
};

double secondsFor(const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) * 1e-9;
}

// The fastest run is the one least disturbed by the rest of the system. The first call lies
// outside the loop, so run is called at least once, even for runs below 2.
double best(int runs, const std::function<double()> &run)
{
    double fastest = run();
    for (int i = 1; i < runs; ++i)
        fastest = std::min(fastest, run());
    return fastest;
}

/** One step of a drag, without the painting. */
double secondsForMoveStep(FullBoard &board, int selected)
{
    constexpr int steps = 30;
    board.control()->setSelectedData(board.scene()->getAllShapes().mid(0, selected), false);
    const QPoint start = board.view()->mapFromScene(board.control()->getSelectedRange().center());
    board.point(PointPress, start);
    // The press and this first move stay outside the timing, so what starting a drag costs doesn't
    // count as a step.
    board.point(PointMove, start + QPoint(5, 5));
    const double seconds = secondsFor([&] {
        for (int i = 0; i < steps; ++i) {
            board.point(PointMove, start + QPoint(i, 10));
            // No event loop runs here, so calls queued for the control would stay pending and
            // their cost would be missed. Sending them inside the timed part charges them to the
            // step that caused them.
            QCoreApplication::sendPostedEvents(board.control(), QEvent::MetaCall);
        }
    });
    board.point(PointRelease, start);
    return seconds / steps;
}

void moveStep(benchmark::State &state)
{
    FullBoard board;
    for (auto _ : state) {
        const double few = best(5, [&] { return secondsForMoveStep(board, 50); });
        const double many = best(5, [&] { return secondsForMoveStep(board, 500); });
        // Ten times the shapes: 10 means a cost in proportion to the selection, 1 a cost that
        // doesn't depend on it.
        state.counters["500 selected/50 selected"] = many / few;
        state.counters["ms with 500"] = many * 1000;
    }
}
BENCHMARK(moveStep)->Iterations(1)->Unit(benchmark::kMillisecond);

void remoteMoveStep(benchmark::State &state)
{
    FullBoard board;
    TestBoard other(2);
    board.channel().join(other);
    // The strokes drawn by the constructor go out first, so that the records taken further down
    // come from the drags.
    board.channel().deliverAll();
    for (auto _ : state) {
        const double own = best(5, [&] { return secondsForMoveStep(board, 500); });
        const QList<QByteArray> records = board.channel().waiting();
        const double there = secondsFor([&] {
            for (const QByteArray &record : records)
                other.scene()->addCommand(QString(), record, true);
        });
        // The mean time for one received record, against the best mean time for one step of the
        // drag that produced them.
        state.counters["receiving/sending"] = there / records.size() / own;
    }
    // The second board is destroyed before the first, which owns the channel, so it has to leave
    // while both exist.
    board.channel().leave(other);
}
BENCHMARK(remoteMoveStep)->Iterations(1)->Unit(benchmark::kMillisecond);

void rubberBandStep(benchmark::State &state)
{
    FullBoard board;
    QPainterPath area;
    area.addRect(10, 10, 1150, 600);
    for (auto _ : state) {
        // The baseline is the scene's own search with the same rectangle as a path.
        const double scene = best(3, [&] {
            return secondsFor([&] { board.scene()->items(area, Qt::IntersectsItemShape, Qt::DescendingOrder); });
        });
        const double band =
            best(5, [&] { return secondsFor([&] { board.control()->getShapesTouching(area.boundingRect()); }); });
        state.counters["band/scene"] = band / scene;
        state.counters["ms"] = band * 1000;
    }
}
BENCHMARK(rubberBandStep)->Iterations(1)->Unit(benchmark::kMillisecond);

void selectAll(benchmark::State &state)
{
    FullBoard board;
    // 500 items would stay in the caches from one run to the next, 5000 don't.
    std::vector<char> other(64 << 20);
    const QList<ZelXShape *> all = board.scene()->getAllShapes();
    const auto secondsToSelect = [&](int count) {
        // Clearing touches the shapes, so it comes before the walk through 64 MB. Writing one byte
        // in every 64 then pushes the shapes out of the caches, and each timed selection starts
        // cold.
        board.control()->clearSelectedItems();
        for (size_t i = 0; i < other.size(); i += 64)
            benchmark::DoNotOptimize(++other[i]);
        return secondsFor([&] {
            board.control()->setSelectedData(all.mid(0, count), true);
            QCoreApplication::sendPostedEvents(board.control(), QEvent::MetaCall);
        });
    };
    for (auto _ : state) {
        const double few = best(9, [&] { return secondsToSelect(500); });
        const double many = best(9, [&] { return secondsToSelect(5000); });
        state.counters["5000/500"] = many / few;
        state.counters["ms for 5000"] = many * 1000;
    }
}
BENCHMARK(selectAll)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Looking for guides at a step of a drag. */
void guides(benchmark::State &state)
{
    for (auto _ : state) {
        // A new board and a new guide manager for each pass, so the timed step is the first search
        // this manager makes and finds nothing prepared by an earlier one.
        const FullBoard board;
        GraphicsItemAlignMgr guides(board.scene());
        guides.setVisibleSceneRect(QRectF(0, 0, 1280, 720));
        const QRectF dragged(300, 300, 100, 100);
        const double step = secondsFor([&] {
            GraphicsItemAlignMgr::AlignResult result;
            guides.checkAlign(dragged, &result, 0);
            guides.updateAlignIndicators(dragged);
        });
        const double query = secondsFor([&] { board.scene()->items(dragged); });
        state.counters["step/query of the scene"] = step / query;
        state.counters["us"] = step * 1e6;
    }
}
BENCHMARK(guides)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
