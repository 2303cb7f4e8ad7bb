// X boards beside classic ones.

#include "LinkEngine/moledatamanagerli.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "sync/localfootpath.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelxpainter.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QLoggingCategory>
#include <QTimer>

#include <algorithm>
#include <memory>
#include <vector>

namespace {

// Filter rules replace those set before, so both patterns go in one call. The second reaches
// categories under "zel.", whose names the first does not match.
void quietenLog()
{
    QLoggingCategory::setFilterRules("default.info=false\nzel.*.info=false");
}

// Both board classes go through the same steps, so their figures can be compared. The log is
// quietened before the constructor, so that what it logs at info level costs nothing. Boards that
// live side by side should differ in deviceCode, as threadsOfBoards does with i + 2.
template <typename Widget>
std::unique_ptr<Widget> makeBoard(const QString &name, quint8 deviceCode = 1)
{
    quietenLog();
    auto board = std::make_unique<Widget>(nullptr, 1280, 590, 50, ResizeFit, false, deviceCode);
    board->setIsOnline(false);
    board->initName(name, BoardClassroom, true);
    board->setPainterEnable(true);
    board->resize(1280, 590);
    board->show();
    return board;
}

ZelXGesturePoint pointAt(const ZelGraphicsView &board, QPoint place, PointStatus status)
{
    return ZelXGesturePoint(1, place, board.mapToGlobal(place), 1.0, GesturePen, status, PriorityNone);
}

/** One point of a stroke, with its record and its paint. */
template <typename Widget>
void penStep(benchmark::State &state)
{
    const std::unique_ptr<Widget> board = makeBoard<Widget>("bb");
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    board->setBoardToolNew(&pen);
    const int pointsOfStroke = 100;
    int i = 0;
    for (auto _ : state) {
        // Place 0 presses, 1 to 98 move and 99 releases; i = 100 gives place 0 again and begins
        // the next stroke.
        const int place = i++ % pointsOfStroke;
        const PointStatus status = place == 0 ? PointPress : place == pointsOfStroke - 1 ? PointRelease : PointMove;
        // x runs from 100 to 1090 and y from 100 to 160, so the stroke stays inside the 1280 x 590
        // board.
        board->drawGeometry(pointAt(*board, {100 + place * 10, 100 + (place % 7) * 10}, status));
        if (i % 10 == 0)
            QCoreApplication::processEvents();
        // 10000 is a multiple of 100, so the board is cleared just after a release and not within
        // a stroke. It keeps old strokes from piling up, and the pause keeps the clearing out of
        // the figures.
        if (i % 10000 == 0) {
            state.PauseTiming();
            board->clearRequested();
            state.ResumeTiming();
        }
    }
}
BENCHMARK_TEMPLATE(penStep, ZelPainter);
BENCHMARK_TEMPLATE(penStep, ZelXPainter);

/**
 * A board that opens late. Promised: with 10000 strokes it is never silent for more than 0.1 s, and takes no longer
 * than with all of them in one piece.
 */
void lateBoard(benchmark::State &state)
{
    quietenLog();
    QList<QByteArray> records;
    const int strokes = 10000;
    {
        // The writer lives in its own block, so that it is gone before the board that is measured
        // opens.
        TestBoard writer(1);
        writer.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        for (int i = 0; i < strokes; ++i)
            writer.draw({QPointF(i % 1200, i / 10 % 500), QPointF(i % 1200 + 40, i / 10 % 500 + 20)});
    }
    const bool isInOnePiece = state.range(0) != 0;
    // The first round clears the path. The second fills it for argument 0; for argument 1 it is
    // empty too, so that the board gets its history from setRemoteData alone.
    for (const QList<QByteArray> &part : {QList<QByteArray>(), isInOnePiece ? QList<QByteArray>() : records}) {
        MessageProcessor::FootpathUnit_s unit = localFootpath("late", part, 7, 0); // without records it clears the path
        MoleDataManagerLi::instance()->onFootpathMole(&unit);
    }
    qint64 longestSilence = 0;
    for (auto _ : state) {
        QElapsedTimer sinceLastPass;
        sinceLastPass.start();
        QTimer window;
        // A timer of 0 ms fires when the event loop comes round, so the time between two calls is
        // how long the loop was held up. It starts before the board is made, and so counts the
        // making too.
        QObject::connect(&window, &QTimer::timeout, [&] {
            longestSilence = std::max(longestSilence, sinceLastPass.elapsed());
            sinceLastPass.start();
        });
        window.start(0);
        const std::unique_ptr<ZelXPainter> board = makeBoard<ZelXPainter>("late", 2);
        if (isInOnePiece) {
            board->setRemoteData(records, false);
            board->onFinshCopyCommandData();
        }
        // This relies on one shape for each stroke; with fewer the loop would not end.
        while (board->getScene()->getShapeCountZelx() < strokes)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        // One more pass lets the timer note the silence before the last shapes.
        QCoreApplication::processEvents();
        state.PauseTiming();
        board->setIsOnline(true); // or its end would forget the history
        window.stop();
        state.ResumeTiming();
    }
    state.counters["longest silence ms"] = double(longestSilence);
}
// Real time is taken because processor time would leave out the waiting in the event loop.
BENCHMARK(lateBoard)
    ->ArgName("in one piece")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// Linux keeps one folder for each thread of the process there.
int threadCount()
{
    return QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot).size();
}

/** All boards of a class in one program. */
void threadsOfBoards(benchmark::State &state)
{
    // What the first board starts for the whole process is thus in the count before, and not
    // charged to the others.
    const std::unique_ptr<ZelXPainter> first = makeBoard<ZelXPainter>("first");
    QCoreApplication::processEvents();
    const int before = threadCount();
    for (auto _ : state) {
        std::vector<std::unique_ptr<ZelXPainter>> boards;
        for (int i = 0; i < state.range(0); ++i)
            boards.push_back(makeBoard<ZelXPainter>(QStringLiteral("small%1").arg(i), quint8(i + 2)));
        // Counted while the boards still live; the figure is for all of them together.
        state.counters["more_threads"] = threadCount() - before;
    }
}
BENCHMARK(threadsOfBoards)->Arg(50)->Unit(benchmark::kMillisecond)->Iterations(3);

} // namespace
