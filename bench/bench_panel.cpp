#include "ZelTouchSupport/zeltouch.h"
#include "accelerate/acceleratemanager.h"
#include "boardtest.h"
#include "input/zelnative.h"
#include "panelmodel.h"
#include "zelgraphicsview.h"

#include <benchmark/benchmark.h>

#include <QDir>
#include <QLoggingCategory>

#include <algorithm>
#include <chrono>
#include <vector>

#include <unistd.h>

namespace {

/** A board with a panel that has answered. */
struct BoardWithPanel
{
    BoardWithPanel()
    {
        QLoggingCategory::setFilterRules("*=false");
        ZelNative::setPanelDevice(panel.cable().device());
        ZelTouch::setHasPainterAccelerate(true);
        board = std::make_unique<TestBoard>();
        board->view()->show();
        QTest::qWaitFor([] { return AccelerateManager::instance()->isAccelerating(); });
    }
    ~BoardWithPanel()
    {
        board.reset();
        panel.cable().unplug();
        QTest::qWaitFor([] { return !AccelerateManager::instance()->isAccelerating(); });
        ZelNative::setPanelDevice(QString());
        ZelTouch::setHasPainterAccelerate(false);
    }

    PanelModel panel;
    std::unique_ptr<TestBoard> board;
};

/** The usual microseconds for one stroke's words to the panel. The line has time for them, as between real strokes. */
double costOfStroke(const BoardWithPanel &with)
{
    std::vector<double> costs(301);
    for (double &cost : costs) {
        const auto start = std::chrono::steady_clock::now();
        with.board->view()->accelerateCurve(1);
        with.board->view()->accelerateCurve(0);
        cost = std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
        QTest::qWait(1);
    }
    std::nth_element(costs.begin(), costs.begin() + 150, costs.end());
    return costs[150];
}

/** How often all threads but this one have gone to sleep, and so have been awake. */
qint64 wakeUps()
{
    qint64 sum = 0;
    const QDir tasks("/proc/self/task");
    for (const QString &task : tasks.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        QFile status(tasks.filePath(task + "/status"));
        if (task.toInt() == getpid() || !status.open(QIODevice::ReadOnly))
            continue;
        for (const QByteArray &line : status.readAll().split('\n')) {
            if (line.startsWith("voluntary_ctxt_switches:"))
                sum += line.mid(line.indexOf(':') + 1).trimmed().toLongLong();
        }
    }
    return sum;
}

/** A panel that doesn't read costs a stroke no more than one that does: the ratio is 1 at most. */
void BM_PanelThatDoesNotRead(benchmark::State &state)
{
    for (auto _ : state) {
        BoardWithPanel with;
        const double reading = costOfStroke(with);
        with.panel.cable().setReading(false);
        for (int i = 0; i < 2000; ++i)
            with.board->view()->accelerateCurve(0); // fills the line
        state.counters["ratio"] = costOfStroke(with) / reading;
        state.counters["us"] = reading;
    }
}
BENCHMARK(BM_PanelThatDoesNotRead)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Without a panel a stroke has next to nothing to do. */
void BM_StrokeWithoutPanel(benchmark::State &state)
{
    QLoggingCategory::setFilterRules("*=false");
    const TestBoard board;
    for (auto _ : state)
        board.view()->accelerateCurve(1);
}
BENCHMARK(BM_StrokeWithoutPanel);

/** The line's threads sleep while nothing is said: no wake-ups in five seconds, with and without the cable. */
void BM_PanelAtRest(benchmark::State &state)
{
    for (auto _ : state) {
        BoardWithPanel with;
        if (state.range(0) == 0) {
            with.panel.cable().unplug();
            QTest::qWaitFor([] { return !AccelerateManager::instance()->isAccelerating(); });
        }
        QTest::qWait(200);
        const qint64 before = wakeUps();
        QTest::qSleep(5000);
        state.counters["wakeups"] = double(wakeUps() - before);
    }
}
BENCHMARK(BM_PanelAtRest)->ArgName("plugged")->Arg(1)->Arg(0)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
