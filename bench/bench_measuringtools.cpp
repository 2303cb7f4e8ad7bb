#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "zelpainter.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QGraphicsItem>
#include <QLoggingCategory>

#include <algorithm>
#include <vector>

namespace {

/** A window with a board of 2000 strokes and the measuring tools over it. */
class Desk
{
public:
    Desk()
        : board(new ZelPainter(&window, 1280, 590, 50, ResizeFit, false, 1))
        , tools(new RulerGaugeToolWidget(&window))
    {
        QLoggingCategory::setFilterRules("*.info=false");
        board->setIsOnline(false);
        board->setPainterEnable(true);
        for (QWidget *widget : {&window, static_cast<QWidget *>(board), static_cast<QWidget *>(tools)})
            widget->resize(1280, 590);
        tools->resetVisibleRect();
        tools->setAuthority(true);
        window.show();
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        for (int i = 0; i < 2000; ++i) {
            const QPoint start(i * 37 % 1200, i * 53 % 540);
            point(start, PointPress);
            for (int step = 1; step < 8; ++step)
                point(start + QPoint(step * 8, step % 3 * 9), PointMove);
            point(start + QPoint(70, 20), PointRelease);
        }
        QCoreApplication::processEvents();
    }

    void point(QPoint place, PointStatus status)
    {
        board->drawGeometry(
            ZelXGesturePoint(1, place, board->mapToGlobal(place), 1.0, GesturePen, status, PriorityNone));
    }

    QWidget window;
    ZelPainter *board;
    RulerGaugeToolWidget *tools;
};

/** The time of a step with everything that it has to paint: of a quick one, since other programs run as well. */
template <typename Step>
double timeOf(Step step)
{
    std::vector<qint64> times;
    for (int i = 0; i < 101; ++i) {
        QElapsedTimer timer;
        timer.start();
        step(i);
        QCoreApplication::processEvents();
        times.push_back(timer.nsecsElapsed());
    }
    std::nth_element(times.begin(), times.begin() + 10, times.end());
    return double(times[10]);
}

/** Promised: a move takes at most 1.2 times as long as painting the same part of the board without the tools. */
void moveOfARuler(benchmark::State &state)
{
    Desk desk;
    desk.tools->createRulerGaugeAsTool(RulerTool);
    QGraphicsItem *ruler = desk.tools->scene()->items().last();
    for (auto _ : state) {
        const double moved = timeOf([&](int i) { ruler->setPos(300 + i % 2, 200); });
        desk.tools->hide();
        const double board = timeOf([&](int) { desk.board->viewport()->update(299, 199, 663, 144); });
        desk.tools->show();
        state.counters["with tools/without"] = moved / board;
        state.counters["ms"] = moved / 1e6;
    }
}
BENCHMARK(moveOfARuler)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Promised: without tools the overlay adds nothing to a step of the pen. */
void penBelowTheOverlay(benchmark::State &state)
{
    Desk desk;
    const auto draw = [&desk] {
        desk.point({100, 300}, PointPress);
        const double time = timeOf([&desk](int i) { desk.point({100 + 5 * i, 300 + i % 2}, PointMove); });
        desk.point({610, 300}, PointRelease);
        return time;
    };
    for (auto _ : state) {
        draw();
        const double covered = draw();
        desk.tools->hide();
        state.counters["with overlay/without"] = covered / draw();
    }
}
BENCHMARK(penBelowTheOverlay)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Promised: a step of the pen under a turned protractor takes at most 1.3 times as long as one without it. */
void penUnderAProtractor(benchmark::State &state)
{
    Desk desk;
    desk.tools->createRulerGaugeAsTool(ProtractorTool);
    desk.tools->scene()->items().last()->setRotation(30);
    const auto draw = [&desk] {
        desk.point({500, 400}, PointPress);
        const double time = timeOf([&desk](int i) { desk.point({500 + 2 * i, 400 + i % 2}, PointMove); });
        desk.point({710, 400}, PointRelease);
        return time;
    };
    for (auto _ : state) {
        draw();
        const double covered = draw();
        desk.tools->hide();
        state.counters["with protractor/without"] = covered / draw();
    }
}
BENCHMARK(penUnderAProtractor)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
