// A whole class of small boards in one program.

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelBaseSupport/offscreenboard.h"
#include "boardtest.h"
#include "silence.h"
#include "sync/boardsender.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QLoggingCategory>

#include <algorithm>
#include <memory>
#include <vector>

namespace {

const int students = 50;
const int strokes = 300;

// Draws count short strokes on a throwaway board and returns what its scene sent. Their tops are
// spread evenly over height: with 300 strokes on 500, stroke 150 starts at y = 250 and the last
// one at 498. The product i * height has to fit an int; the largest here is about 145 million.
QList<QByteArray> recordsOf(int count, int height)
{
    QLoggingCategory::setFilterRules("default.info=false\nzel.*.info=false");
    QList<QByteArray> records;
    TestBoard writer(1);
    // 50 pages of 590 make 29500, enough for the tallest use, whose strokes end just above 29020.
    writer.view()->changeTotalPageCount(1280, 590, 50);
    // Set after the page count, so the list begins with the strokes.
    writer.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
    for (int i = 0; i < count; ++i)
        writer.draw({QPointF(i % 1200, i * height / count), QPointF(i % 1200 + 40, i * height / count + 20)});
    return records;
}

std::unique_ptr<ZelXPainter> makeSmallBoard(int number, const QString &path)
{
    // Boards are numbered from 1. The number is cut to eight bits, so this holds for up to 255
    // boards.
    auto board = std::make_unique<ZelXPainter>(nullptr, 1280, 590, 50, ResizeFit, true, quint8(number + 1));
    board->setIsOnline(true);
    board->initName(path, BoardSmall, true);
    return board;
}

/** What a class costs at least: its records, one board after the other. */
void playSmallBoards(benchmark::State &state)
{
    const QList<QByteArray> records = recordsOf(strokes, 500);
    for (auto _ : state) {
        std::vector<std::unique_ptr<ZelXPainter>> boards;
        for (int i = 0; i < students; ++i) {
            // Nothing was sent under these names, unlike the ones in openSmallBoards, so the
            // strokes come from the loop below. The boards are destroyed at the end of each pass,
            // which is timed too.
            boards.push_back(makeSmallBoard(i, QStringLiteral("none-%1").arg(i)));
            for (const QByteArray &record : records)
                boards.back()->getScene()->addCommand(boards.back()->getScene()->getName(), record, false);
        }
    }
}
BENCHMARK(playSmallBoards)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(2);

/**
 * The class opens. Promised: at most 1.5 times the above, and never silent for more than a tenth of it, nor for more
 * than 0.1 s. 1: the channel keeps the records, 0: this program does.
 */
void openSmallBoards(benchmark::State &state)
{
    // A switch for the whole process, which is why it is set back to true at the end.
    MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(state.range(0) != 0);
    const QList<QByteArray> records = recordsOf(strokes, 500);
    ZelLoopback::reset();
    Model classroom;
    for (int i = 0; i < students; ++i)
        BoardSender::sendBoardData(QStringLiteral("small-%1").arg(i), records, FootpathBoardRecord, FootpathRecords,
                                   true, 0);
    // Sending is done before the timing starts, so the loop measures opening the boards alone.
    ZelLoopback::drain(60000);
    for (auto _ : state) {
        std::vector<std::unique_ptr<ZelXPainter>> boards;
        for (int i = 0; i < students; ++i)
            boards.push_back(makeSmallBoard(i, QStringLiteral("small-%1").arg(i)));
        // Created after the boards, so it watches the loading that follows and not their
        // construction.
        Silence silence;
        const auto isWhole = [](const std::unique_ptr<ZelXPainter> &board) {
            return board->getScene()->getShapeCountZelx() == strokes;
        };
        // Sleeps until an event arrives and then counts again. There is no time limit: the loop
        // ends once each board holds exactly 300 shapes.
        while (!std::all_of(boards.begin(), boards.end(), isWhole))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        state.counters["longest silence ms"] = double(silence.longest);
    }
    ZelLoopback::reset();
    MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(true);
}
// Real time, because waiting for events uses next to no processor time.
BENCHMARK(openSmallBoards)->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(2);

/** A picture of 50 full pages. Promised: never silent for more than 0.15 s. */
void paintOffScreen(benchmark::State &state)
{
    const QList<QByteArray> records = recordsOf(5000, 29000);
    OffscreenBoard board;
    for (auto _ : state) {
        Silence silence;
        QEventLoop loop;
        // With the loop as its context, the connection ends together with it, and the next pass,
        // which uses the same board, starts with a fresh one. The signal has to arrive while
        // exec() runs, as a quit() before that has no effect.
        QObject::connect(&board, &OffscreenBoard::painted, &loop, &QEventLoop::quit);
        board.show(records, {});
        // Painting is asked for once the board has finished taking in the records.
        while (board.isBusy())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        board.paint();
        loop.exec();
        state.counters["longest silence ms"] = double(silence.longest);
    }
}
BENCHMARK(paintOffScreen)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(2);

} // namespace
