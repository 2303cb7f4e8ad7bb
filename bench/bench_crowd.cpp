/*
 * Measures what a pen move, a record from another board and an undo cost on a visible board
 * crowded with strokes. CrowdedBoard lays out the strokes, and its measuring methods repeat one
 * step with a repaint and keep the quickest of ten batches. Pen and record times are set against a
 * board of ten strokes, so a ratio near 1 means that the crowd costs nothing. The undo works on
 * the scene directly and is timed by the benchmark's own clock.
 */
#include "boardtest.h"

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commanddraw.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QRandomGenerator>

#include <climits>
#include <cmath>
#include <ctime>
#include <limits>

namespace {

const QSize page(1280, 720);

/** Short strokes, as letters are. */
QVector<QPointF> letter(const QPointF &place)
{
    // Ten points on a circle of radius 8, from 0 to 5.4 radians: not quite closed, and within 16 x
    // 16.
    QVector<QPointF> points;
    for (int i = 0; i < 10; ++i)
        points.append(place + QPointF(8 + 8 * std::cos(i * 0.6), 8 + 8 * std::sin(i * 0.6)));
    return points;
}

// LineAfterLine fills the page from the top like writing, OtherPages puts the same lines below the
// visible part, and Strewn scatters strokes over the page.
enum Layout { LineAfterLine, OtherPages, Strewn };

/** A board on show with many strokes. Times are those of the processor. */
class CrowdedBoard
{
public:
    /** In one run the items are as in a plain scene: every repaint asks them all. */
    CrowdedBoard(int strokes, Layout layout, bool inOneRun = false)
    {
        // Set before the first stroke is added, and longer than any number of strokes can be.
        if (inOneRun)
            m_board.scene()->itemRuns().setRunLength(INT_MAX);
        m_board.view()->resize(page);
        m_board.view()->show();
        // The fixed seed gives the same places every time, so that the strewn boards with and
        // without runs can be compared.
        QRandomGenerator random(3);
        const int inLine = 70;
        for (int i = 0; i < strokes; ++i) {
            QPointF place(18 * (i % inLine), 8 * (i / inLine));
            if (layout == OtherPages)
                place += QPointF(0, page.height() + 20);
            else if (layout == Strewn)
                place = QPointF(random.bounded(page.width() - 20), random.bounded(page.height() - 20));
            add(place);
        }
        repaint();
    }

    void add(const QPointF &place)
    {
        ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, m_board.scene());
        stroke->setZValue(m_board.scene()->getMaxZValue() + 1);
        const QVector<QPointF> points = letter(place);
        stroke->drawPt(points.first(), true, false);
        stroke->drawingPts(QVector<ZelXTabletPoint>(points.begin(), points.end()));
        stroke->drawEnd();
        m_board.scene()->userAddShape(stroke, false);
    }

    void repaint()
    {
        // One turn hands the changes to the view, the next one paints.
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
    }

    /** The pen goes on below what is written, or writes over it. */
    double microsecondsForPenMove(double height = 620)
    {
        Board::CommandDraw *stroke = m_board.press(QPointF(200, height));
        int i = 0;
        // One stroke goes on through all ten batches and so has 400 moves at the end, the last at
        // x = 1000.
        return leastMicroseconds(40, [&] {
            ++i;
            m_board.move(stroke, {QPointF(200 + i * 2, height + 20 * std::sin(i * 0.2))});
            repaint();
        });
    }

    double microsecondsForRecord()
    {
        TestBoard other(2, 8);
        // Both have the same items.
        other.scene()->updateZValueRange(m_board.scene()->getMaxZValue());
        QList<QByteArray> records;
        other.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        for (int i = 0; i < 200; ++i)
            other.draw(letter(QPointF(20 + i % 50 * 20, 300 + i / 50 * 40)));
        // Rounded down, so the batches never take more records than there are: 605 would give 60 a
        // batch and leave 5.
        return leastMicroseconds(records.size() / batches, [&] {
            m_board.scene()->addCommand(m_board.scene()->getName(), records.takeFirst(), true);
            repaint();
        });
    }

    TestBoard &board() { return m_board; }

private:
    static constexpr int batches = 10;

    /** Of the quickest batch: others share the machine. */
    template <typename Step>
    static double leastMicroseconds(int steps, const Step &step)
    {
        // The greatest value there is, so that the first batch replaces it.
        std::clock_t least = std::numeric_limits<std::clock_t>::max();
        for (int batch = 0; batch < batches; ++batch) {
            const std::clock_t start = std::clock();
            for (int i = 0; i < steps; ++i)
                step();
            least = qMin(least, std::clock() - start);
        }
        // From clock ticks of a whole batch to microseconds of one step: 0.02 s for 40 steps are
        // 500.
        return double(least) * 1e6 / CLOCKS_PER_SEC / steps;
    }

    TestBoard m_board;
};

void penAmongItems(benchmark::State &state)
{
    for (auto _ : state) {
        // Each board is a temporary that is gone at the end of its statement, so no two of them
        // are on show together.
        const double few = CrowdedBoard(10, LineAfterLine).microsecondsForPenMove();
        state.counters["us among 10"] = few;
        state.counters["5000 on other pages"] = CrowdedBoard(5000, OtherPages).microsecondsForPenMove() / few;
        state.counters["5000 line after line"] = CrowdedBoard(5000, LineAfterLine).microsecondsForPenMove() / few;
        state.counters["5000 under the pen"] = CrowdedBoard(5000, LineAfterLine).microsecondsForPenMove(300) / few;
        state.counters["2000 strewn"] = CrowdedBoard(2000, Strewn).microsecondsForPenMove() / few;
        state.counters["the same in one run"] = CrowdedBoard(2000, Strewn, true).microsecondsForPenMove() / few;
    }
}
BENCHMARK(penAmongItems)->Iterations(1)->Unit(benchmark::kMillisecond);

void recordAmongItems(benchmark::State &state)
{
    for (auto _ : state) {
        const double few = CrowdedBoard(10, LineAfterLine).microsecondsForRecord();
        state.counters["us among 10"] = few;
        state.counters["10000"] = CrowdedBoard(10000, OtherPages).microsecondsForRecord() / few;
    }
}
BENCHMARK(recordAmongItems)->Iterations(1)->Unit(benchmark::kMillisecond);

/** A thousand erased strokes come back among others. */
void undoOfErasedStrokes(benchmark::State &state)
{
    CrowdedBoard crowd(3000, LineAfterLine);
    ZelGraphicsScene *scene = crowd.board().scene();
    // From the middle, so the strokes come back between others. The same pointers are added again
    // below, which relies on userRemoveShape() leaving the shapes alive.
    const QList<ZelXShape *> erased = scene->getAllShapes().mid(1000, 1000);
    for (auto _ : state) {
        state.PauseTiming();
        for (ZelXShape *stroke : erased)
            scene->userRemoveShape(stroke, false);
        // Paints the removal while the clock stands still; otherwise the timed repaint would
        // include it.
        crowd.repaint();
        state.ResumeTiming();
        for (ZelXShape *stroke : erased)
            scene->userAddShape(stroke, false);
        crowd.repaint();
    }
}
BENCHMARK(undoOfErasedStrokes)->Unit(benchmark::kMillisecond);

} // namespace
