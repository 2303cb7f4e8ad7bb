/*
 * Measures how long documents full of strokes of 50 points take to open, save and autosave.
 * PaperBoard provides an offline board and fills it, and its data manager does the loading and
 * saving. Except for plain saving, the counters give a ratio to some simpler or current work done
 * on the same machine: bare Qt items, the same strokes in version 50, or the mere writing of
 * points. Those ratios rest on guiSeconds(), not on the benchmark's clock.
 */
#include "ZelUtils/zelsettings.h"
#include "guiclock.h"
#include "olddocuments.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDataStream>
#include <QEvent>
#include <QGraphicsPathItem>
#include <QTemporaryDir>

#include <cmath>
#include <memory>
#include <vector>

namespace {

struct PaperBoard
{
    PaperBoard()
        : view(std::make_unique<ZelPainter>(nullptr, 1280, 590, 50, ResizeFit, false, 1))
        , scene(view->getScene())
        , documents(scene->getDataMgr())
    {
        view->setIsOnline(false);
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", QString(29, 'k'));
    }
    ~PaperBoard()
    {
        view.reset();
        // What the view left to deleteLater() would otherwise wait for an event loop. Deleting it
        // now keeps one board's remains out of the time of the next.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    void drawStrokes(int count)
    {
        const int points = 50;
        for (int i = 0; i < count; ++i) {
            ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, scene);
            stroke->setZValue(i + 1);
            const QPointF start(i % 1200, i % 29000);
            // The first point starts the stroke, and the other 49 follow in one call.
            stroke->drawPt(start, false, false);
            QVector<ZelXTabletPoint> rest;
            for (int p = 1; p < points; ++p)
                rest.append(start + QPointF(p * 3, 20 * std::sin(p * 0.4)));
            stroke->drawingPts(rest);
            stroke->drawEnd();
            scene->userAddShape(stroke, true);
        }
    }

    // Declared first because the other two are fetched from it. They are plain pointers that must
    // not be used once the view is gone.
    std::unique_ptr<ZelPainter> view;
    ZelGraphicsScene *scene;
    ZelXDataMgr *documents;
};

/** Seconds for reading the same number of points into plain items of Qt. */
double secondsForBareItems(int strokes)
{
    const int points = 50;
    QByteArray record;
    QDataStream writer(&record, QIODevice::WriteOnly);
    // Each coordinate is written as a float of 4 bytes, so a point takes 8 and the record 400. The
    // reader below needs the same setting, or it would take 8 bytes for one coordinate.
    writer.setFloatingPointPrecision(QDataStream::SinglePrecision);
    for (int p = 0; p < points; ++p)
        writer << p * 3.0 << 20 * std::sin(p * 0.4);
    // Keeps the items until the time has been taken, so that deleting them does not count.
    std::vector<std::unique_ptr<QGraphicsPathItem>> items;
    const double start = guiSeconds();
    for (int i = 0; i < strokes; ++i) {
        QDataStream reader(record);
        reader.setFloatingPointPrecision(QDataStream::SinglePrecision);
        QPainterPath path;
        for (int p = 0; p < points; ++p) {
            double x = 0, y = 0;
            reader >> x >> y;
            if (p == 0)
                path.moveTo(x, y);
            else
                path.lineTo(x, y);
        }
        items.push_back(std::make_unique<QGraphicsPathItem>(path));
    }
    return guiSeconds() - start;
}

void openStrokes(benchmark::State &state)
{
    QByteArray document;
    {
        PaperBoard board;
        board.drawStrokes(int(state.range(0)));
        board.view->getPainterContent(document);
    }
    double seconds = 0;
    for (auto _ : state) {
        state.PauseTiming();
        {
            PaperBoard board;
            // The clock runs for the loading alone. The inner block ends with it stopped, so
            // neither building nor destroying the board is timed.
            state.ResumeTiming();
            const double start = guiSeconds();
            board.documents->load(document);
            seconds += guiSeconds() - start;
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    // The average of a pass, divided by the time that as many strokes take as bare items.
    state.counters["to bare items"] = seconds / double(state.iterations()) / secondsForBareItems(int(state.range(0)));
}
BENCHMARK(openStrokes)
    ->Name("document: open strokes of 50 points")
    ->Arg(10000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3);

double secondsToOpen(QByteArray document)
{
    // Built before the time is taken, so that setting up a board does not count.
    PaperBoard board;
    const double start = guiSeconds();
    board.documents->load(document);
    return guiSeconds() - start;
}

/** Promised: at most twice the same document in today's version. */
void openOldStrokes(benchmark::State &state)
{
    QVector<OldDocuments::Item> strokes;
    for (int i = 0; i < 5000; ++i) {
        OldDocuments::Item stroke{OldDocuments::Stroke, i, Qt::red, 3, {}};
        // Moves each stroke on by 1 to the right and 5 down: stroke 1100 is back at x = 0, with y
        // around 5500.
        for (int p = 0; p < 50; ++p)
            stroke.points.append({i % 1100 + p * 3.0, i * 5 + 20 * std::sin(p * 0.4)});
        strokes.append(stroke);
    }
    const int version = int(state.range(0));
    double oldSeconds = 0;
    double seconds = 0;
    for (auto _ : state) {
        // Both versions come from the same strokes. Writing them is left out of the two sums but
        // not out of the benchmark's own time, so the ratio is the figure to read.
        oldSeconds += secondsToOpen(OldDocuments::write(version, strokes));
        seconds += secondsToOpen(OldDocuments::write(50, strokes));
    }
    state.counters["to version 50"] = oldSeconds / seconds;
}
BENCHMARK(openOldStrokes)
    ->Name("document: open strokes of version")
    ->Arg(30)
    ->Arg(40)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3);

/** Compare the two: twice the strokes should take little more than twice the time. */
void saveStrokes(benchmark::State &state)
{
    PaperBoard board;
    board.drawStrokes(int(state.range(0)));
    QTemporaryDir folder;
    // The file name stays the same, so every pass after the first finds a file already there.
    for (auto _ : state)
        board.documents->save(folder.filePath("board.wbf"), 0, false);
}
BENCHMARK(saveStrokes)->Name("document: save strokes")->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

/** Seconds for writing nothing but the points. */
double secondsForBarePoints(int strokes)
{
    const int points = 50;
    const double start = guiSeconds();
    QByteArray bytes;
    QDataStream writer(&bytes, QIODevice::WriteOnly);
    writer.setFloatingPointPrecision(QDataStream::SinglePrecision);
    // The 2000 strokes of the autosave make 100000 points, or 800000 bytes.
    for (int i = 0; i < strokes * points; ++i)
        writer << i * 3.0 << i * 0.4;
    return guiSeconds() - start;
}

/** What the user feels of an autosave: the part on the GUI thread. Goal: at most as long as writing the points. */
void autosaveStrokes(benchmark::State &state)
{
    const int strokes = 2000;
    PaperBoard board;
    board.drawStrokes(strokes);
    QTemporaryDir folder;
    double seconds = 0;
    double bareSeconds = 0;
    for (auto _ : state) {
        const double start = guiSeconds();
        board.documents->saveAsync(board.scene->getAllShapes(), folder.filePath("board_temp.wbf"),
                                   folder.filePath("board.wbf"), 0, true, true);
        // Taken as soon as saveAsync() returns; whatever it leaves for later is not counted.
        seconds += guiSeconds() - start;
        // Measured in every pass, so that a busy machine slows both sums alike.
        bareSeconds += secondsForBarePoints(strokes);
    }
    state.counters["to bare points"] = seconds / bareSeconds;
    state.counters["ms"] = seconds * 1000 / double(state.iterations());
}
BENCHMARK(autosaveStrokes)
    ->Name("document: GUI part of an autosave of 2000 strokes")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(20);

} // namespace
