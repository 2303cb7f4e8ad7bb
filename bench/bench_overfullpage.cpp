// Pages that nobody draws by hand, out of small documents.

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "silence.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEvent>
#include <QLoggingCategory>

#include <memory>

namespace {

const QSize page(1280, 590);

// Owns a board of one page and clears away what it leaves behind, so that boards made one after
// the other don't burden each other's measurements.
class EmptyBoard
{
public:
    /** Without a name it is in no class. */
    explicit EmptyBoard(quint8 deviceCode = 1, const QString &name = QString())
        : m_view(std::make_unique<ZelPainter>(nullptr, page.width(), page.height(), 1, ResizeFit, false, deviceCode))
    {
        QLoggingCategory::setFilterRules("default=false\nzel.*=false");
        if (!name.isEmpty())
            m_view->initName(name, BoardClassroom, true);
        m_view->resize(page);
    }
    ~EmptyBoard()
    {
        // The view goes first, since its end can leave objects to deleteLater(). These are then
        // deleted at once instead of during a later measurement.
        m_view.reset();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    ZelPainter *operator->() const { return m_view.get(); }

private:
    std::unique_ptr<ZelPainter> m_view;
};

/** Items over the whole page, all with the same points, which pack to nothing. */
QByteArray documentOf(ShapeType type, int count, int points)
{
    // Needs at least one point, because the first one starts the drawing. The points lie far
    // apart: the first is (40, 20), the second (759, 291), so even two of them make a long line.
    EmptyBoard board;
    QVector<ZelXTabletPoint> way;
    for (int i = 0; i < points; ++i)
        way.append(ZelXTabletPoint(QPointF(i * 7919 % 1200 + 40, i * 3571 % 550 + 20), 0.5));
    for (int i = 0; i < count; ++i) {
        ZelXShape *shape = ZelXShape::createShape(type, board->getScene());
        shape->setPenWidth(4);
        shape->setFillColor(ZelXColor(Qt::red));
        shape->setZValue(i + 1);
        shape->startDrawing(way.first(), false);
        shape->drawingPts(way);
        shape->drawEnd();
        board->getScene()->userAddShape(shape, true);
    }
    QByteArray document;
    board->getPainterContent(document);
    return document;
}

/** Promised: never silent for more than 250 ms, neither while such a page opens nor later, with both boards of a class.
 */
void overfullPage(benchmark::State &state, ShapeType type, int count, int points)
{
    QByteArray document = documentOf(type, count, points);
    state.counters["KB"] = document.size() / 1024.0;
    // Declared before the boards, and so destroyed after them.
    Model classroom;
    ZelLoopback::reset();
    // The same names that the two boards get below.
    ZelLoopback::join("bb", "bb-second");
    for (auto _ : state) {
        EmptyBoard board(1, "bb");
        EmptyBoard other(2, "bb-second");
        board->show();
        other->show();
        QCoreApplication::processEvents();
        // Turns the event loop for at least six seconds and only then reads the longest silence.
        // The clock is checked between turns, and a turn sleeps until an event comes, so it can
        // take somewhat longer.
        const auto wait = [](Silence &silence) {
            QElapsedTimer timer;
            timer.start();
            while (timer.elapsed() < 6000)
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            return double(silence.longest);
        };
        {
            // Ends with this block, so that the silence while opening isn't counted again in the
            // later measurement.
            Silence silence;
            board->getScene()->getDataMgr()->load(document);
            state.counters["ms opening"] = wait(silence);
        }
        Silence silence;
        // Asks for a full repaint, so the second wait covers painting the page once it is open.
        board->viewport()->update();
        state.counters["ms later"] = wait(silence);
        // Counted on the other board, which didn't load the document itself: the number shows how
        // many items reached it.
        state.counters["items"] = other->getScene()->getShapeCountZelx();
    }
}
// The last two arguments are the number of items and the points of each. One iteration is enough,
// as it waits twice for six seconds.
BENCHMARK_CAPTURE(overfullPage, 5000 filled ellipses, ShapeEllipse, 5000, 2)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, 20000 long lines, ShapeStroke, 20000, 2)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, 60000 dots, ShapeStroke, 60000, 1)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, 400 scribbles, ShapeStroke, 400, 1000)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, 400 scribbles that follow the pressure, ShapePressureStroke, 400, 1000)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, one scribble of 60000 points, ShapeStroke, 1, 60000)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, one polygon of 30000 corners, ShapePolygon, 1, 30000)->Iterations(1);
BENCHMARK_CAPTURE(overfullPage, 100 polygons of 3000 corners, ShapePolygon, 100, 3000)->Iterations(1);

} // namespace
