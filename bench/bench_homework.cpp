#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QTimer>

#include <ctime>

namespace {

/** Longer than a trophy pops up. */
constexpr int PopUpTime = 1400;

/** The processor time in ms that so many new trophies take until all of them rest. */
double popUp(int count)
{
    ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
    board.resize(1280, 590);
    board.show();
    QCoreApplication::processEvents();
    const std::clock_t start = std::clock();
    for (int i = 0; i < count; ++i) {
        ZelXShape *trophy = ZelXShape::createShape(ShapeGradeSticker, board.getScene());
        trophy->drawPt({60.0 + 110 * (i % 10), 100.0 + 150 * (i / 10)}, false, true);
        trophy->drawEnd();
        board.getScene()->userAddShape(trophy, true);
    }
    QEventLoop loop;
    QTimer::singleShot(PopUpTime, &loop, &QEventLoop::quit);
    loop.exec();
    return double(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
}

/** As after a document was opened: the first board of a program also decodes the pictures, once for all trophies. */
void trophiesPopUp(benchmark::State &state)
{
    const double first = popUp(1);
    double one = 0, twenty = 0;
    for (auto _ : state) {
        one += popUp(1);
        twenty += popUp(20);
    }
    one /= double(state.iterations());
    twenty /= double(state.iterations());
    const double decoding = first - one;
    state.counters["20 to 1"] = (decoding + twenty) / first;
    state.counters["20 to 1, decoded before"] = twenty / one;
    state.counters["ms for 20"] = twenty;
}
BENCHMARK(trophiesPopUp)->Name("homework: 20 trophies pop up")->Unit(benchmark::kMillisecond)->Iterations(3);

} // namespace
