/*
 * Measures how closely boards follow one another: the requests that one pen causes, the delay
 * until its points are painted elsewhere, the loading of a long history, and the replay of
 * recolour and resize commands. The first three go through ZelLoopback; they create a Model and
 * reset the loopback before they open their boards. The last two do without it: ChangedBoard
 * collects the records of a sending board and hands them to a receiving one, so that the
 * receiver's work alone is timed.
 */
#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "boardtest.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandchangesize2.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

#include <algorithm>

using namespace Board;

namespace {

const char *const firstPath = "bb";
const char *const secondPath = "bb-second";

std::unique_ptr<TestBoard> openBoard(quint8 deviceCode, const QString &path)
{
    auto board = std::make_unique<TestBoard>(deviceCode);
    board->scene()->initName(path, BoardClassroom);
    return board;
}

/** Promised: one request per board and 200 ms at most, however many records. */
void requestsOfOnePen(benchmark::State &state)
{
    Model classroom;
    ZelLoopback::reset();
    ZelLoopback::setLogging(true);
    const std::unique_ptr<TestBoard> board = openBoard(1, firstPath);
    CommandDraw *stroke = board->press({100, 100});
    int point = 0;
    QElapsedTimer clock;
    clock.start();
    for (auto _ : state) {
        // x runs from 101 to 1099 and then starts over: point 1000 is at 100 + 0.
        board->move(stroke, {{100.0 + ++point % 1000, 200}});
        QTest::qWait(2);
    }
    // The number of 200 ms spans in the run: 2400 ms make 12, and 24 requests would then count as
    // 2. The release comes later and is not in the figures.
    const double intervals = double(clock.elapsed()) / 200;
    state.counters["requests per 200 ms"] = double(ZelLoopback::sent().size()) / intervals;
    state.counters["records per 200 ms"] = point / intervals;
    board->release(stroke);
}
BENCHMARK(requestsOfOnePen)->Iterations(1000)->Unit(benchmark::kMillisecond);

/** From a pen point on one board to the pixels on the other, beside boards of other paths. */
void penPointToOtherBoard(benchmark::State &state)
{
    Model classroom;
    ZelLoopback::reset();
    ZelLoopback::join(firstPath, secondPath);
    std::vector<std::unique_ptr<TestBoard>> others;
    for (int i = 0; i < state.range(0); ++i)
        others.push_back(openBoard(quint8(10 + i), QString("other-%1").arg(i)));
    const std::unique_ptr<TestBoard> pen = openBoard(1, firstPath);
    const std::unique_ptr<TestBoard> board = openBoard(2, secondPath);
    board->view()->show();

    /** Notes when the stroke was last painted, and how wide it was. */
    struct Painted : QObject
    {
        bool eventFilter(QObject *, QEvent *event) override
        {
            // An event filter runs before the viewport handles the event, so this is the width of
            // the stroke about to be painted. Returning false lets the painting go ahead.
            const QList<ZelXShape *> shapes = scene->getAllShapes();
            if (event->type() == QEvent::Paint && !shapes.isEmpty())
                width = shapes.first()->getSceneRect().width();
            return false;
        }
        ZelGraphicsScene *scene;
        double width = 0;
    } painted;
    painted.scene = board->scene();
    board->view()->viewport()->installEventFilter(&painted);

    CommandDraw *stroke = pen->press({100, 100});
    double x = 100;
    std::vector<double> latencies;
    for (auto _ : state) {
        QElapsedTimer clock;
        clock.start();
        pen->move(stroke, {{x += 10, 100}});
        // The pen started at x = 100, so the stroke has to be x - 100 wide once the new point is
        // in it: 10 after the first pass, 20 after the second.
        while (painted.width < x - 100)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 1);
        latencies.push_back(double(clock.nsecsElapsed()) / 1e6);
    }
    std::sort(latencies.begin(), latencies.end());
    state.counters["median ms"] = latencies[latencies.size() / 2];
    // With 100 passes this is index 95, the fifth longest wait.
    state.counters["95% ms"] = latencies[latencies.size() * 95 / 100];
    pen->release(stroke);
}
BENCHMARK(penPointToOtherBoard)->Arg(0)->Arg(50)->Iterations(100)->Unit(benchmark::kMillisecond);

/** Promised: twice the records take 2.2 times as long at most, and the window is never silent for more than 0.2 s. */
void historyOfALateBoard(benchmark::State &state)
{
    const int recordsPerStroke = 10;
    MessageProcessor::FootpathUnit_s history;
    history.history = 1;
    history.footpath.path = firstPath;
    {
        TestBoard writer(1);
        writer.scene()->setRecordSink([&history](const QByteArray &record) {
            history.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), 0});
        });
        for (int i = 0; i < state.range(0) / recordsPerStroke; ++i) {
            QVector<QPointF> way;
            for (int point = 0; point < recordsPerStroke - 1; ++point)
                way += QPointF(i % 1200 + point * 5, i / 10 % 600 + point % 3 * 10);
            writer.draw(way);
        }
    }
    Model classroom;
    qint64 longestSilence = 0;
    for (auto _ : state) {
        state.PauseTiming();
        ZelLoopback::reset();
        auto board = openBoard(2, firstPath);
        QElapsedTimer sinceLastPass;
        sinceLastPass.start();
        QTimer window;
        // A timer of 0 ms fires whenever the event loop comes round, so the longest gap between
        // two ticks is the longest time the loop was held up.
        QObject::connect(&window, &QTimer::timeout, [&] {
            longestSilence = std::max(longestSilence, sinceLastPass.elapsed());
            sinceLastPass.start();
        });
        window.start(0);
        state.ResumeTiming();
        ZelLoopback::inject(history);
        // Each call may sleep until an event comes. The timer above keeps waking it, so the count
        // of shapes is checked again and again: 25000 records have to give 2500.
        while (board->scene()->getShapeCountZelx() < state.range(0) / recordsPerStroke)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        state.PauseTiming();
        window.stop();
        board.reset();
        state.ResumeTiming();
    }
    state.counters["longest silence ms"] = double(longestSilence);
}
BENCHMARK(historyOfALateBoard)->Arg(25000)->Arg(50000)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

/** A board with rectangles that another board changes. */
class ChangedBoard
{
public:
    explicit ChangedBoard(int count)
    {
        // The sink has to be there before the first rectangle is drawn. play() then gives the
        // receiver the same items, before any measuring.
        m_sender.scene()->setRecordSink([this](const QByteArray &record) { m_records += record; });
        for (int i = 0; i < count; ++i)
            m_sender.draw({QPointF(i % 1000, i / 2), QPointF(i % 1000 + 50, i / 2 + 40)}, ShapeRectangle);
        play();
    }

    // Type and Command have to name the same class, as static_cast does not check it.
    template <typename Command>
    Command *make(CommandType type)
    {
        return static_cast<Command *>(createCommand(type, m_sender.scene(), m_sender.view(), true));
    }
    QList<ZelXShape *> items() const { return m_sender.scene()->getAllShapes(); }
    void add(CommandHeader *command) { m_sender.scene()->addCommand(command); }
    // Empties the list afterwards, so each record is replayed once and the next call costs only
    // what was added since.
    void play()
    {
        for (const QByteArray &record : qAsConst(m_records))
            m_receiver.scene()->addCommand(QString(), record, true);
        m_records.clear();
    }

private:
    // Declared before the boards and therefore destroyed after them: the sender's sink writes to
    // this list.
    QList<QByteArray> m_records;
    TestBoard m_sender{1};
    TestBoard m_receiver{2};
};

/** Promised: ten times the items cost ten times as much. */
void recolourOnAnotherBoard(benchmark::State &state)
{
    ChangedBoard board(int(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        auto *command = board.make<CommandChangeColor2>(TypeChangeColor2);
        command->setItems(board.items(), Qt::red, false);
        board.add(command);
        state.ResumeTiming();
        board.play();
    }
}
BENCHMARK(recolourOnAnotherBoard)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

void resizeStepOnAnotherBoard(benchmark::State &state)
{
    ChangedBoard board(int(state.range(0)));
    const QRectF box(0, 0, 1100, 600);
    auto *command = board.make<CommandChangeSize2>(TypeChangeSize2);
    // Start and first replay lie outside the loop, so that a pass times one further step of a
    // resize the receiver already knows.
    command->startResize(board.items(), box, HandleBottomRight, false);
    board.add(command);
    board.play();
    int step = 0;
    for (auto _ : state) {
        state.PauseTiming();
        ++step;
        // Counted from the corner of the original box, not from the step before: step 250 goes to
        // (1150, 650), and no step goes beyond (1199, 699).
        command->resizeTo(box.bottomRight() + QPointF(step % 100, step % 100), false);
        board.add(command);
        state.ResumeTiming();
        board.play();
    }
    command->finish();
    board.add(command);
}
BENCHMARK(resizeStepOnAnotherBoard)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

} // namespace
