/*
 * Measures dragging one corner of a catalogue shape, both on the board where it happens and when
 * the records are played back. A Lesson queues what its first board sends; deliver() then plays
 * each record on both boards, so the sender gets its own records back as well. One benchmark
 * compares a full board with an empty one, the other looks at how much heap a long drag leaves
 * behind.
 */
#include "boardtest.h"
#include "commands/newcommands/commandheader.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLoggingCategory>

#include <algorithm>
#include <deque>
#include <malloc.h>
#include <utility>

namespace {

constexpr int Strokes = 5000;

/** Two boards of a class with one catalogue shape on top of all. */
struct Lesson
{
    explicit Lesson(int strokes)
    {
        QLoggingCategory::setFilterRules("*.info=false");
        // Nothing keeps the records, unlike in a test channel.
        mine.scene()->setRecordSink([this](const QByteArray &record) { waiting.push_back(record); });
        // What the second board sends is dropped, so the queue holds records of the first board
        // alone.
        other.scene()->setRecordSink([](const QByteArray &) {});
        for (int i = 0; i < strokes; ++i)
            mine.draw({QPointF(i * 37 % 1200, i * 53 % 650), QPointF(i * 37 % 1200 + 60, i * 53 % 650 + 20)});
        mine.view()->createShape(2307, 400, 300);
        deliver();
        // Relies on createShape() having added a group: the lines after the loop read its position
        // and corners.
        for (ZelXShape *shape : mine.scene()->getAllShapes()) {
            if (shape->isShapeGroup())
                group = static_cast<ZelXShapeGroup *>(shape);
        }
        origin = QPointF(group->getX(), group->getY());
        corners = group->getCorners();
    }

    void deliver()
    {
        // Each record is removed after both boards have had it. If playing one makes the first
        // board send more, those join the end of the queue and are played in the same call;
        // appending to a deque leaves the reference to its front valid.
        for (; !waiting.empty(); waiting.pop_front()) {
            for (const TestBoard *board : {&mine, &other})
                board->scene()->addCommand(QString(), waiting.front(), true);
        }
    }

    void step(int way, int phase)
    {
        // Starts from the corners saved at set-up, so way is a distance from the original place
        // and steps don't add up: step(50) after step(99) puts the corner at 50, not at 149.
        QVector<shapeGroupCorner> moved = corners;
        moved[2].x += float(way);
        mine.view()->processShape(origin.x(), origin.y(), group, 2, moved, phase);
    }

    /** Seconds for one step here, and for its return and the other board. */
    std::pair<double, double> drag(int steps)
    {
        QElapsedTimer timer;
        qint64 here = 0, there = 0;
        // The start isn't timed itself, but its record waits in the queue and is played in the
        // first timed deliver().
        step(0, Board::PhaseStart);
        for (int i = 0; i < steps; ++i) {
            timer.restart();
            step(i % 100, Board::PhaseRunning);
            here += timer.nsecsElapsed();
            timer.restart();
            deliver();
            there += timer.nsecsElapsed();
        }
        step(50, Board::PhaseFinished);
        deliver();
        return {double(here) * 1e-9 / steps, double(there) * 1e-9 / steps};
    }

    TestBoard mine{1, 7};
    TestBoard other{2, 8};
    std::deque<QByteArray> waiting;
    ZelXShapeGroup *group = nullptr;
    QPointF origin;
    QVector<shapeGroupCorner> corners;
};

void cornerStep(benchmark::State &state)
{
    Lesson empty(0), full(Strokes);
    for (auto _ : state) {
        auto [emptyHere, emptyThere] = empty.drag(100);
        auto [fullHere, fullThere] = full.drag(100);
        // Short drags on the empty and the full board take turns, so a slow spell of the machine
        // tends to hit both. The smallest mean of each kind is kept, with the longer first drags
        // as starting values.
        for (int i = 0; i < 20; ++i) {
            const auto [here, there] = empty.drag(50);
            const auto [hereFull, thereFull] = full.drag(50);
            emptyHere = std::min(emptyHere, here);
            emptyThere = std::min(emptyThere, there);
            fullHere = std::min(fullHere, hereFull);
            fullThere = std::min(fullThere, thereFull);
        }
        state.counters["5000 strokes/empty"] = fullHere / emptyHere;
        state.counters["receiving 5000 strokes/empty"] = fullThere / emptyThere;
        state.counters["ms"] = fullHere * 1000;
        state.counters["receiving ms"] = fullThere * 1000;
    }
}
BENCHMARK(cornerStep)->Iterations(1)->Unit(benchmark::kMillisecond);

void memoryOfADrag(benchmark::State &state)
{
    Lesson lesson(0);
    // A first drag makes the allocations that happen once, so they don't count as left behind.
    lesson.drag(100);
    for (auto _ : state) {
        const auto used = [] {
            // No event loop runs that would carry out deleteLater(). Without this, objects already
            // given up would still count as used.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            return qint64(mallinfo2().uordblks);
        };
        const qint64 before = used();
        lesson.drag(3000);
        // drag() ends by emptying the queue, so waiting records aren't part of the difference.
        state.counters["KB left on both boards"] = double(used() - before) / 1024;
    }
}
BENCHMARK(memoryOfADrag)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
