/*
 * Times single operations on a board that already holds thousands of items, and two size
 * calculations that need no board. A FullBoard fills itself in its constructor, before the timing
 * starts. An iteration then makes one change, and where painting is part of the cost it calls
 * repaint() within the timed part. Counters shift the position from step to step, so that
 * successive iterations don't ask for the same result.
 */
#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDataStream>

#include <memory>

namespace {

// Both the default filling of a FullBoard and the number of records that readItems decodes per
// iteration.
const int itemCount = 5000;
const QSize pageSize(1280, 590);
const int pageCount = 50;

/** A shown board with rectangles, lines, ellipses and circles on all pages, as many as a long lesson leaves. */
class FullBoard
{
public:
    explicit FullBoard(int count = itemCount)
        : m_view(nullptr, pageSize.width(), pageSize.height(), pageCount, ResizeFit, false, 1)
    {
        m_view.resize(pageSize);
        m_view.show();
        const int types[] = {ShapeRectangle, ShapeLine, ShapeEllipse, ShapeCircle};
        for (int i = 0; i < count; ++i) {
            // The remainders keep a corner and its opposite, 60 by 40 further on, within 1280 by
            // 29500, the height of all 50 pages. Item 100 starts at x = 3700 % 1220 = 40 and y =
            // 5300.
            const QPointF from((i * 37) % (pageSize.width() - 60), (i * 53) % (pageSize.height() * pageCount - 40));
            draw(types[i % 4], from, from + QPointF(60, 40))->drawEnd();
        }
        repaint();
    }

    ZelGraphicsScene *scene() const { return m_view.getScene(); }
    ZelGraphicsView *view() { return &m_view; }

    // Leaves the shape unfinished: the caller either ends it with drawEnd() or goes on with
    // drawingPt(), as drawItemOnFullBoard does.
    ZelXShape *draw(int type, QPointF from, QPointF to)
    {
        ZelXShape *shape = ZelXShape::createShape(type, scene());
        scene()->userAddShape(shape, false);
        shape->drawPt(from, false, true);
        shape->drawingPt(to);
        return shape;
    }

    void repaint()
    {
        // One turn hands the changes to the view, the next one paints.
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
    }

private:
    ZelGraphicsView m_view;
};

void drawItemOnFullBoard(benchmark::State &state)
{
    FullBoard board;
    ZelXShape *shape = board.draw(int(state.range(0)), QPointF(300, 200), QPointF(310, 210));
    int step = 0;
    for (auto _ : state) {
        // The end point runs from (400, 300) to (499, 399) and then jumps back, so the shape
        // changes in every iteration.
        step = (step + 1) % 100;
        shape->drawingPt(QPointF(400 + step, 300 + step));
        board.repaint();
    }
}
BENCHMARK(drawItemOnFullBoard)->Arg(ShapeRectangle)->Arg(ShapeLine)->Arg(ShapeEllipse)->Unit(benchmark::kMillisecond);

void resizeItemOnFullBoard(benchmark::State &state)
{
    FullBoard board;
    ZelXShape *shape = board.draw(ShapeEllipse, QPointF(300, 200), QPointF(400, 260));
    shape->drawEnd();
    // Must come before calcuSize(). It stands outside the loop, so that the steps of the drag are
    // timed and not its start.
    shape->calcuSizeStart(shape->getSceneRect(), HandleBottomRight, true, false);
    int step = 0;
    for (auto _ : state) {
        step = (step + 1) % 100;
        shape->setGeometryData(shape->calcuSize(QPointF(420 + step, 280 + step), true, false), true);
        board.repaint();
    }
}
BENCHMARK(resizeItemOnFullBoard)->Unit(benchmark::kMillisecond);

void readItems(benchmark::State &state)
{
    // Four items give one record of each type, because the constructor takes the types in turn.
    FullBoard board(4);
    QVector<QPair<int, QByteArray>> records;
    for (ZelXShape *shape : board.scene()->getAllShapes()) {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        // Has to be set before encoding: doubles then take 4 bytes in the stream instead of 8.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        shape->encodeZip(stream, 0, 0, false);
        // The record goes without its first five bytes. The type is kept beside it, as
        // createFromData() takes it as an argument of its own.
        records.append(qMakePair(shape->getType(), bytes.mid(5)));
    }
    for (auto _ : state) {
        state.PauseTiming();
        // A new empty board for each iteration, built and destroyed with the clock stopped, so
        // that items don't pile up from one iteration to the next.
        auto target = std::make_unique<FullBoard>(0);
        state.ResumeTiming();
        for (int i = 0; i < itemCount; ++i) {
            const auto &record = records[i % records.size()];
            ZelXShape *shape = ZelXShape::createFromData(record.first, record.second, {}, target->scene(), true, false);
            shape->setItemId(target->view()->createNewItemId());
            target->scene()->userAddShape(shape, false);
        }
        state.PauseTiming();
        target.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(readItems)->Unit(benchmark::kMillisecond);

void changeToolOnFullBoard(benchmark::State &state)
{
    FullBoard board;
    bool selects = false;
    for (auto _ : state) {
        // Alternates the modes, so that no iteration sets the one that is already there.
        selects = !selects;
        board.view()->setInputMode(selects ? ZelPainterBase::ModeSelect : ZelPainterBase::ModePen);
        emit board.view()->boardToolNewChanged(true);
    }
}
BENCHMARK(changeToolOnFullBoard)->Unit(benchmark::kMillisecond);

void findItemsUnderAPress(benchmark::State &state)
{
    FullBoard board;
    int step = 0;
    for (auto _ : state) {
        // 7 and 500 have no common divisor, so 500 different points are pressed before the first
        // one returns.
        step = (step + 7) % 500;
        benchmark::DoNotOptimize(itemsAtScenePoint(board.scene(), QPointF(300 + step, 50 + step)));
    }
}
BENCHMARK(findItemsUnderAPress)->Unit(benchmark::kMillisecond);

void dragCorner(benchmark::State &state)
{
    BoxSizeCalculator calculator;
    const QRectF frame(0, 0, 100, 50);
    calculator.start(frame, HandleBottomRight, QPointF(0, 0), QPointF(100, 50), 30, QPointF(0, 50), QPointF(100, 0),
                     frame);
    QPointF out1, out2;
    double x = 100;
    for (auto _ : state) {
        // x climbs to 1001 and starts again at 100. With y at half of x, the corner keeps the 2:1
        // shape of the frame.
        x = x > 1000 ? 100 : x + 1;
        calculator.drag(QPointF(x, x / 2), out1, out2, true);
        benchmark::DoNotOptimize(out2);
    }
}
BENCHMARK(dragCorner);

void pinchStep(benchmark::State &state)
{
    BoxSizeCalculator calculator;
    calculator.startScale(QPointF(0, 0), QPointF(100, 50));
    QPointF out1, out2;
    double factor = 0.1;
    for (auto _ : state) {
        // Grows from a tenth to just over ten times the size, then starts again.
        factor = factor > 10 ? 0.1 : factor + 0.01;
        calculator.scale(factor, out1, out2);
        benchmark::DoNotOptimize(out2);
    }
}
BENCHMARK(pinchStep);

} // namespace
