#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "statistics/performancestatistics.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QPaintEvent>

namespace {

/** A shown board of two pages with a pen in hand. Counts what it sends and paints. */
class PenView : public ZelGraphicsView
{
public:
    PenView()
        : ZelGraphicsView(nullptr, 1280, 590, 2, ResizeFit, false, 1)
    {
        QLoggingCategory::setFilterRules("default=false");
        resize(1280, 590);
        getScene()->setHasAuthority(true);
        getScene()->setRecordSink([this](const QByteArray &) { ++records; });
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        setBoardToolNew(&pen);
        show();
        settle();
    }
    ~PenView() override
    {
        // The scene goes with the next turn of the event loop.
        QMetaObject::invokeMethod(
            qApp, [] { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }, Qt::QueuedConnection);
    }

    void fill(int strokes)
    {
        for (int i = 0; i < strokes; ++i) {
            ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, getScene());
            const QPointF start(20 + i * 37 % 1200, 20 + i * 53 % 520);
            stroke->drawPt(start, true, false);
            QVector<ZelXTabletPoint> points;
            for (int step = 1; step <= 20; ++step)
                points.append(start + QPointF(2 * step, 8 * (step % 3)));
            stroke->drawingPts(points);
            stroke->drawEnd();
            getScene()->userAddShape(stroke, false);
        }
        settle();
    }
    void point(PointStatus status, QPoint at)
    {
        drawGeometry({1, at, viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
    }
    /** Line by line down the page, so that no place is drawn on twice. */
    QPoint place() const
    {
        const int line = m_moves / 400;
        const int column = m_moves % 400;
        return {40 + 3 * (line % 2 ? 399 - column : column), 20 + 12 * line % 540};
    }
    void press() { point(PointPress, place()); }
    void move()
    {
        ++m_moves;
        point(PointMove, place());
    }
    /** Until everything is painted. */
    void settle()
    {
        QCoreApplication::sendPostedEvents();
        QCoreApplication::processEvents();
    }

    int records = 0;
    double paintedArea = 0;

protected:
    void paintEvent(QPaintEvent *event) override
    {
        for (const QRect &rect : event->region())
            paintedArea += double(rect.width()) * rect.height();
        ZelGraphicsView::paintEvent(event);
    }

private:
    int m_moves = 0;
};

/** One move of the pen on a full board, from the point to the painted pixels and the record: less than 4 ms. */
void penMove(benchmark::State &state)
{
    PenView board;
    board.fill(int(state.range(0)));
    board.press();
    board.settle();
    board.records = 0;
    board.paintedArea = 0;
    for (auto _ : state) {
        board.move();
        board.settle();
    }
    state.counters["records per move"] = double(board.records) / state.iterations();
    state.counters["painted pixels per move"] = board.paintedArea / state.iterations();
    board.point(PointRelease, board.place());
}
BENCHMARK(penMove)->Arg(0)->Arg(3000)->Unit(benchmark::kMillisecond)->Iterations(300);

/** A late move of a stroke costs what an early one costs. */
void penMoveInLongStroke(benchmark::State &state)
{
    PenView board;
    board.press();
    for (int i = 0; i < state.range(0); ++i)
        board.move();
    board.settle();
    for (auto _ : state) {
        board.move();
        board.settle();
    }
    board.point(PointRelease, board.place());
}
BENCHMARK(penMoveInLongStroke)->Arg(20)->Arg(2000)->Arg(8000)->Unit(benchmark::kMillisecond)->Iterations(20);

/** A step over a page of 2000 items, painted: less than 30 ms. */
void pageStep(benchmark::State &state)
{
    PenView board;
    board.fill(2000);
    double page = 0;
    board.paintedArea = 0;
    for (auto _ : state) {
        page = page < 0.9 ? page + 0.1 : 0;
        board.turnToPage(page, false, false);
        board.settle();
    }
    state.counters["painted pixels per step"] = board.paintedArea / state.iterations();
}
BENCHMARK(pageStep)->Unit(benchmark::kMillisecond)->Iterations(50);

/** The count at the end of each stroke does not grow with the board. */
void strokeEndCount(benchmark::State &state)
{
    PenView board;
    board.fill(int(state.range(0)));
    const QPointer<PerformanceStatistics> statistics = board.getScene()->getPerformanceStatistics();
    for (auto _ : state)
        statistics->trackItemCount(20);
}
BENCHMARK(strokeEndCount)->Arg(110)->Arg(11010);

} // namespace
