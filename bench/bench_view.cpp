#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QLoggingCategory>

#include <memory>

#include <malloc.h>

namespace {

/** A board with the pen in hand, ready for points. */
std::unique_ptr<ZelPainter> makeBoard()
{
    QLoggingCategory::setFilterRules("default.info=false");
    auto board = std::make_unique<ZelPainter>(nullptr, 1280, 590, 50, ResizeFit, false, 1);
    board->setIsOnline(false);
    board->setPainterEnable(true);
    board->resize(1280, 590);
    board->show();
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    board->setBoardToolNew(&pen);
    return board;
}

ZelXGesturePoint pointAt(const ZelPainter &board, QPoint place, PointStatus status)
{
    return ZelXGesturePoint(1, place, board.mapToGlobal(place), 1.0, GesturePen, status, PriorityNone);
}

double heapKiB()
{
    return mallinfo2().uordblks / 1024.0;
}

/** A pointer that hovers: most points of a lesson draw nothing. */
void routeHoverPoint(benchmark::State &state)
{
    const auto board = makeBoard();
    int x = 0;
    for (auto _ : state)
        board->drawGeometry(pointAt(*board, QPoint(++x % 1280, 300), PointMove));
}
BENCHMARK(routeHoverPoint);

/** Runs at every mouse move. */
void refreshCursor(benchmark::State &state)
{
    const auto board = makeBoard();
    for (auto _ : state)
        board->setCursorStyle();
}
BENCHMARK(refreshCursor);

/** What the window system takes for the same cursor, for comparison. */
void setCursorAnew(benchmark::State &state)
{
    const auto board = makeBoard();
    const QCursor cursor = board->viewport()->cursor();
    for (auto _ : state)
        board->viewport()->setCursor(cursor);
}
BENCHMARK(setCursorAnew);

/** Boards of the students of one class side by side, named, each with its threads. */
void openAndCloseBoards(benchmark::State &state)
{
    QLoggingCategory::setFilterRules("default.info=false");
    double open = 0;
    double left = 0;
    for (auto _ : state) {
        const double before = heapKiB();
        std::vector<std::unique_ptr<ZelPainter>> boards;
        for (int i = 0; i < state.range(0); ++i) {
            boards.push_back(std::make_unique<ZelPainter>(nullptr, 640, 295, 1, ResizeFit, false, 1));
            boards.back()->setIsOnline(false);
            boards.back()->initName(QStringLiteral("small%1").arg(i), BoardSmall, false);
        }
        open = heapKiB() - before;
        boards.clear();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        left = heapKiB() - before;
    }
    // Of the last round: the first one also pays for what stays with the process.
    state.counters["KiB_per_board"] = open / state.range(0);
    state.counters["KiB_left"] = left;
}
BENCHMARK(openAndCloseBoards)->Arg(50)->Unit(benchmark::kMillisecond);

} // namespace
