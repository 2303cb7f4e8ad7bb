/*
 * Sets the board against a plain Qt view with the same writing and reports page turns, drags and
 * rubber bands as ratios between the two. WrittenView and BareView both take their words from
 * word() and put them on the second page, so a benchmark turns there first. Each timed action ends
 * in settle(), which makes the painting part of the measured time. crossingLines has no plain
 * counterpart and compares 1000 lines with 9000 on the board itself.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "guiclock.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/curvegenerator.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QGraphicsPathItem>
#include <QGraphicsRectItem>
#include <QLoggingCategory>
#include <QPaintEvent>

#include <cmath>
#include <memory>

namespace {

const QSize page(1280, 590);
const int penWidth = 4;

/** A joined-up word, as long as its points reach, on a line of its page. */
QVector<QPointF> word(int index, int points)
{
    const double letter = 0.55;
    // The room left for the start shrinks with the length of the word: 600 points take 330 units
    // and leave 930. This divisor must stay above zero, which limits a word to fewer than 2291
    // points. Vertically a word stays between 5 and 578, inside the page of 590.
    const QPointF start(10 + index * 61 % (page.width() - 20 - int(letter * points)), 12 + index * 37 % 560);
    QVector<QPointF> way;
    // Circles while it moves right: about 12.6 points make one loop, which advances by some 7
    // units, so the line crosses itself as joined-up writing does.
    for (int i = 0; i < points; ++i)
        way.append(start + QPointF(i * letter + 4 * std::cos(i * 0.5), 7 * std::sin(i * 0.5)));
    return way;
}

// Wall time on the clock of guiSeconds(), so waiting counts as well.
template <typename Work>
double secondsFor(Work work)
{
    const double start = guiSeconds();
    work();
    return guiSeconds() - start;
}

/** Until everything is painted. */
void settle()
{
    // Handling an event can post others, such as a paint after an update, so a single turn might
    // leave work for the next measurement.
    for (int turn = 0; turn < 3; ++turn) {
        QCoreApplication::sendPostedEvents();
        QCoreApplication::processEvents();
    }
}

/** A shown board of two pages with its words on the second one. */
class WrittenView : public ZelGraphicsView
{
public:
    WrittenView(int words, int points)
        : ZelGraphicsView(nullptr, page.width(), page.height(), 2, ResizeFit, false, 1)
    {
        QLoggingCategory::setFilterRules("default=false");
        resize(page);
        getScene()->setHasAuthority(true);
        // Drops the records, as nobody receives them here.
        getScene()->setRecordSink([](const QByteArray &) {});
        show();
        for (int i = 0; i < words; ++i) {
            ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, getScene());
            stroke->setPenWidth(penWidth);
            QVector<ZelXTabletPoint> way;
            // One page height further down is the second page, which is not yet in sight when the
            // board is shown.
            for (const QPointF &point : word(i, points))
                way.append(point + QPointF(0, page.height()));
            stroke->drawPt(way.first().pos(), true, false);
            stroke->drawingPts(way);
            stroke->drawEnd();
            getScene()->userAddShape(stroke, false);
        }
        settle();
    }
    ~WrittenView() override
    {
        // The scene goes with the next turn of the event loop.
        QMetaObject::invokeMethod(
            qApp, [] { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }, Qt::QueuedConnection);
    }

    double secondsToTurn(int to)
    {
        return secondsFor([&] {
            turnToPage(to, false, false);
            settle();
        });
    }
    // Hands a pen point straight to the board, without the window system. The position is in
    // viewport coordinates. A drag needs a press, then moves, then a release.
    void point(PointStatus status, QPoint at)
    {
        drawGeometry({1, at, viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
    }

    // Paint events so far; dragStep sets it back to zero before it measures.
    int paints = 0;

protected:
    void paintEvent(QPaintEvent *event) override
    {
        ++paints;
        ZelGraphicsView::paintEvent(event);
    }
};

/** The same in plain Qt, which only has to fill outlines that are ready. */
class BareView : public QGraphicsView
{
public:
    BareView(int words, int points)
        : m_scene(0, 0, page.width(), 2 * page.height())
    {
        // Qt then keeps no search tree, which would have to follow the items that dragStep moves.
        m_scene.setItemIndexMethod(QGraphicsScene::NoIndex);
        setRenderHint(QPainter::Antialiasing);
        // Without frame and scroll bars the viewport is exactly one page large, so turnTo() shows
        // one page and nothing of the other.
        setFrameStyle(0);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setScene(&m_scene);
        resize(page);
        turnTo(0);
        show();
        for (int i = 0; i < words; ++i) {
            BezierCurveMPGenerator curve;
            QRectF dirty;
            curve.addPoints(word(i, points), dirty);
            QPolygonF outline;
            // The outline is worked out here, ahead of any timing, with the board's own curve code
            // and pen width. What remains for the timed part is filling it.
            for (const QVector2D &corner : inkOutline(curve.line(penWidth) + curve.tail(penWidth), 0.1))
                outline.append(corner.toPointF() + QPointF(0, page.height()));
            QPainterPath path;
            // Words cross themselves; with Qt's default odd-even rule the crossings would become
            // holes.
            path.setFillRule(Qt::WindingFill);
            path.addPolygon(outline);
            auto *item = new QGraphicsPathItem(path);
            item->setPen(Qt::NoPen);
            item->setBrush(Qt::white);
            m_scene.addItem(item);
            items.append(item);
        }
        settle();
    }

    // The middle of page 1 is at 1.5 * 590 = 885.
    void turnTo(int to) { centerOn(page.width() / 2.0, (to + 0.5) * page.height()); }
    double secondsToTurn(int to)
    {
        return secondsFor([&] {
            turnTo(to);
            settle();
        });
    }

    // The scene owns them; this list lets dragStep pick the first so many.
    QList<QGraphicsItem *> items;

private:
    QGraphicsScene m_scene;
};

/** Goal: at most 2. */
void pageTurn(benchmark::State &state)
{
    const int words = int(state.range(0));
    const int points = int(state.range(1));
    for (auto _ : state) {
        WrittenView board(words, points);
        BareView bare(words, points);
        // The first turn is kept apart from later ones, because it alone includes whatever is
        // prepared when the words first come into sight.
        const double bareFirst = bare.secondsToTurn(1);
        const double first = board.secondsToTurn(1);
        state.counters["first/bare"] = first / bareFirst;
        state.counters["ms first"] = first * 1000;
        double later = 0;
        double bareLater = 0;
        // Turning back to page 0 is needed before each repetition but is not added to the sums.
        for (int i = 0; i < 5; ++i) {
            board.secondsToTurn(0);
            bare.secondsToTurn(0);
            later += board.secondsToTurn(1);
            bareLater += bare.secondsToTurn(1);
        }
        state.counters["later/bare"] = later / bareLater;
    }
}
// The three cases have 100,000, 100,000 and 120,000 points, so they differ mainly in how these are
// split into words.
BENCHMARK(pageTurn)
    ->Name("full page: turn to words of so many points")
    ->Args({2000, 50})
    ->Args({500, 200})
    ->Args({200, 600})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

/** One step of a drag from the pointer to the painted pixels. Goals: at most 1.5, and one paint. */
void dragStep(benchmark::State &state)
{
    const int selected = int(state.range(0));
    const int words = int(state.range(1));
    const int steps = 20;
    for (auto _ : state) {
        WrittenView board(words, 50);
        BareView bare(words, 50);
        board.secondsToTurn(1);
        bare.secondsToTurn(1);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board.setBoardToolNew(&select);
        board.getSceneCtl()->setSelectedData(board.getScene()->getAllShapes().mid(0, selected), false);
        settle();
        // The centre of the selection, turned from scene into viewport coordinates, so that the
        // press lands within the selected range.
        const QPoint start = board.mapFromScene(board.getSceneCtl()->getSelectedRange().center());
        board.point(PointPress, start);
        // A first small move gets the drag going, so that the cost of starting it stays out of the
        // timed steps.
        board.point(PointMove, start + QPoint(3, 3));
        settle();
        board.paints = 0;
        const double seconds = secondsFor([&] {
            for (int i = 0; i < steps; ++i) {
                board.point(PointMove, start + QPoint(3 + i, 5));
                settle();
            }
        });
        // Read before the release, whose paints do not belong to the steps.
        state.counters["paints"] = double(board.paints) / steps;
        board.point(PointRelease, start + QPoint(3 + steps, 5));
        const double bareSeconds = secondsFor([&] {
            for (int i = 0; i < steps; ++i) {
                // Moves as many items by the same 1 unit per step as the pointer moves the
                // selection.
                for (QGraphicsItem *item : bare.items.mid(0, selected))
                    item->moveBy(1, 0);
                settle();
            }
        });
        state.counters["step/bare"] = seconds / bareSeconds;
        state.counters["ms"] = seconds * 1000 / steps;
    }
}
BENCHMARK(dragStep)
    ->Name("full page: drag selected of all")
    ->Args({50, 500})
    ->Args({500, 500})
    ->Args({500, 5000})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

/** Goal: at most 0.8 of a rectangle that grows over plain items, which catches nothing. */
void rubberBand(benchmark::State &state)
{
    const int steps = 100;
    for (auto _ : state) {
        WrittenView board(500, 50);
        BareView bare(500, 50);
        board.secondsToTurn(1);
        bare.secondsToTurn(1);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board.setBoardToolNew(&select);
        settle();
        board.point(PointPress, QPoint(2, 2));
        const double seconds = secondsFor([&] {
            for (int i = 1; i <= steps; ++i) {
                board.point(PointMove, QPoint(10 * i, 5 * i));
                settle();
            }
        });
        board.point(PointRelease, QPoint(10 * steps, 5 * steps));
        QGraphicsRectItem *band = bare.scene()->addRect(0, 0, 1, 1);
        const double bareSeconds = secondsFor([&] {
            for (int i = 1; i <= steps; ++i) {
                // The same rectangle as on the board, which grows from (2, 2) to (1000, 500), but
                // in scene coordinates and so one page further down.
                band->setRect(2, page.height() + 2, 10 * i, 5 * i);
                settle();
            }
        });
        state.counters["step/bare"] = seconds / bareSeconds;
        state.counters["ms"] = seconds * 1000 / steps;
    }
}
BENCHMARK(rubberBand)->Name("full page: rubber band over 500 items")->Unit(benchmark::kMillisecond)->Iterations(1);

/** Lines all over the page. Goal: in proportion to their number, and no freeze, neither at first nor later. */
void crossingLines(benchmark::State &state, ShapeType type, LineStyle style, QColor fill)
{
    struct Seconds
    {
        double first;
        double later;
    };
    // Hides the template of the same name, which is why the calls inside need the leading colons.
    const auto secondsFor = [=](int lines) {
        // Without words the board is empty and stays on its first page, so the points below need
        // no shift.
        WrittenView board(0, 0);
        ZelXShape *stroke = ZelXShape::createShape(type, board.getScene());
        stroke->setDrawPen(penWidth, ZelXColor(Qt::white), dashPattern(style, penWidth));
        stroke->setFillColor(ZelXColor(fill));
        QVector<ZelXTabletPoint> way;
        for (int i = 0; i < lines; ++i) {
            const double pressure = 0.3 + i * 37 % 100 * 0.006;
            // Scatters the points: the first is (40, 20), the second (759, 291). The pattern
            // repeats only after 13,200 points, so even 9000 of them are all different.
            way.append(ZelXTabletPoint(QPointF(i * 7919 % 1200 + 40, i * 3571 % 550 + 20), pressure));
        }
        stroke->startDrawing(way.first(), false);
        stroke->drawingPts(way);
        stroke->drawEnd();
        const double first = ::secondsFor([&] {
            board.getScene()->userAddShape(stroke, false);
            settle();
        });
        // Repaints the whole viewport with the shape already in place, which shows whether the
        // cost comes back with each paint.
        const double later = ::secondsFor([&] {
            board.viewport()->update();
            settle();
        });
        return Seconds{first, later};
    };
    for (auto _ : state) {
        const Seconds few = secondsFor(1000);
        const Seconds many = secondsFor(9000);
        // 1 means in proportion: 10 ms for 1000 lines and 90 ms for 9000 give 90 / 10 / 9 = 1.
        state.counters["9000/1000 by length"] = many.first / few.first / 9;
        state.counters["ms for 1000"] = few.first * 1000;
        state.counters["ms for 9000"] = many.first * 1000;
        state.counters["ms for 9000 later"] = many.later * 1000;
    }
}
BENCHMARK_CAPTURE(crossingLines, pen, ShapeStroke, LineSolid, Qt::transparent)
    ->Name("full page: crossing lines")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);
BENCHMARK_CAPTURE(crossingLines, dashed, ShapeStroke, LineDashed, Qt::transparent)
    ->Name("full page: crossing lines in dashes")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);
// The only case with a visible fill; the others pass a transparent one.
BENCHMARK_CAPTURE(crossingLines, polygon, ShapePolygon, LineDashed, Qt::red)
    ->Name("full page: crossing edges of a filled polygon")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);
BENCHMARK_CAPTURE(crossingLines, pressure, ShapePressureStroke, LineSolid, Qt::transparent)
    ->Name("full page: crossing lines that follow the pressure")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

} // namespace
