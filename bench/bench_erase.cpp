/*
 * Times erasing, lookups and deletion on boards filled with strokes laid out by fixed arithmetic,
 * so that repeated runs get the same input. Each benchmark builds one or more InkedBoards and then
 * works on their scene. The work of filling and destroying a board is kept out of the reported
 * figure, either by doing it outside the timed loop or by pausing the timer. strokesNearAPlace
 * instead reads the clock itself and reports the ratio between two board sizes as a counter.
 */
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commanderaser2.h"
#include "guiclock.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEvent>

#include <memory>

namespace {

const QSize pageSize(1280, 590);
const int pageCount = 50;

class InkedBoard
{
public:
    /** Strewn over all pages, or page by page as people write. */
    explicit InkedBoard(int strokes, bool isInOrder = false)
        : m_view(std::make_unique<ZelGraphicsView>(nullptr, pageSize.width(), pageSize.height(), pageCount, ResizeFit,
                                                   false, 1))
    {
        for (int i = 0; i < strokes; ++i) {
            ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, scene());
            const int height = pageSize.height() * pageCount - 40;
            // In order, the top grows evenly with i; qint64 keeps i * height from overflowing int
            // beyond some 72,000 strokes. Otherwise strokes go down 53 units at a time and wrap at
            // 29460: stroke 555 starts at 29415, stroke 556 at 8.
            const int top = isInOrder ? int(qint64(i) * height / strokes) : (i * 53) % height;
            const QPointF start((i * 37) % (pageSize.width() - 60), top);
            stroke->drawPt(start, true, false);
            QVector<ZelXTabletPoint> points;
            for (int step = 1; step < 20; ++step)
                points.append(start + QPointF(3 * step, (step * 7) % 20));
            stroke->drawingPts(points);
            stroke->drawEnd();
            scene()->userAddShape(stroke, false);
        }
        // Until then Qt searches all new items for each one that goes.
        QCoreApplication::processEvents();
    }
    ~InkedBoard()
    {
        // The view goes first, so that the next call also delivers any deleteLater() issued while
        // it is destroyed. A plain processEvents() would leave such events waiting for an event
        // loop.
        m_view.reset();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    ZelGraphicsScene *scene() const { return m_view->getScene(); }
    ZelGraphicsView *view() const { return m_view.get(); }

private:
    std::unique_ptr<ZelGraphicsView> m_view;
};

} // namespace

/** One step of an eraser on a full board: the 2000th should cost what the 200th costs. */
static void eraserStep(benchmark::State &state)
{
    InkedBoard board(10000);
    const std::unique_ptr<Board::CommandEraser> eraser(static_cast<Board::CommandEraser *>(
        Board::createCommand(Board::TypeEraser2, board.scene(), board.view(), true)));
    eraser->startErase(QPointF(100, 100));
    int step = 0;
    const auto next = [&step] {
        ++step;
        return QPointF(100 + (step * 5) % 1000, 100 + step / 200 * 40);
    };
    // The untimed lead-in gives the eraser its past; with 2000, the timed steps are 2001 to 2500.
    while (step < state.range(0))
        eraser->eraseTo(next());
    for (auto _ : state)
        eraser->eraseTo(next());
    eraser->finish();
}
BENCHMARK(eraserStep)->Arg(200)->Arg(2000)->Iterations(500)->Unit(benchmark::kMicrosecond);

/** What lies near a place, which each move asks for. Promised: with 16 times the strokes at most 4 times as long. */
static void strokesNearAPlace(benchmark::State &state)
{
    const auto secondsWith = [](int strokes) {
        const InkedBoard board(strokes, true);
        const auto ask = [&board] {
            for (int y = 0; y < pageSize.height(); ++y)
                benchmark::DoNotOptimize(board.scene()->getShapesIn(QRectF(600, y, 20, 20)));
        };
        // An untimed round first, so that one-off work of the first lookups does not count.
        ask();
        const double start = guiSeconds();
        ask();
        return guiSeconds() - start;
    };
    for (auto _ : state)
        state.counters["32000/2000"] = secondsWith(32000) / secondsWith(2000);
}
BENCHMARK(strokesNearAPlace)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Twice the strokes should take twice the time. */
static void clearBoard(benchmark::State &state)
{
    for (auto _ : state) {
        state.PauseTiming();
        auto board = std::make_unique<InkedBoard>(int(state.range(0)));
        state.ResumeTiming();
        board->scene()->deleteAllPermanently(true);
        state.PauseTiming();
        board.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(clearBoard)->Arg(5000)->Arg(10000)->Iterations(3)->Unit(benchmark::kMillisecond);

static void deleteStrokes(benchmark::State &state)
{
    for (auto _ : state) {
        state.PauseTiming();
        auto board = std::make_unique<InkedBoard>(int(state.range(0)));
        state.ResumeTiming();
        // Collecting the shapes is inside the timed part and counts too.
        Board::deleteItemsByCommand(board->scene()->getAllShapes(), {}, board->scene(), false);
        state.PauseTiming();
        board.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(deleteStrokes)->Arg(5000)->Arg(10000)->Iterations(3)->Unit(benchmark::kMillisecond);
