/*
 * Measures what exports cost beyond the painting and encoding they need anyway, and how much
 * repainting the moving names and pens of thirty users cause. fullBoard makes the board for all
 * three benchmarks. The two exports are run through cpuSeconds next to a hand-written bare
 * version, and the counter is the ratio of both. The third benchmark compares areas instead of
 * times: an event filter adds up what the viewport is asked to paint.
 */
#include "LinkEngine/model.h"
#include "ZelUtils/zelcolor.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <benchmark/benchmark.h>

#include <QBuffer>
#include <QCoreApplication>
#include <QLabel>
#include <QLoggingCategory>
#include <QPaintEvent>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>
#include <memory>

namespace {

constexpr int Pages = 50;
constexpr QSize Page(1280, 590);

// Strokes go from top to bottom over the given height, so the caller decides whether they fill one
// page or all. The margins keep each stroke on the board: x ends at 1109 + 147 = 1256 at most, and
// the wave of up to 40 units stays above the lower edge.
std::unique_ptr<ZelPainter> fullBoard(int strokes, int height)
{
    // Logging rules hold for the whole process; without info messages, writing them does not count
    // as work.
    QLoggingCategory::setFilterRules("default.info=false");
    auto board = std::make_unique<ZelPainter>(nullptr, Page.width(), Page.height(), Pages, ResizeFit, false, 1);
    board->setIsOnline(false);
    board->resize(Page);
    for (int i = 0; i < strokes; ++i) {
        ZelXShape *stroke = ZelXShape::createShape(ShapeStroke, board->getScene());
        const QPointF start(i * 37 % 1100 + 10, double(i) / strokes * (height - 60) + 10);
        stroke->drawPt(start, false, false);
        QVector<ZelXTabletPoint> rest;
        for (int p = 1; p < 50; ++p)
            rest.append(start + QPointF(p * 3, 20 + 20 * std::sin(p * 0.4)));
        stroke->drawingPts(rest);
        stroke->drawEnd();
        board->getScene()->userAddShape(stroke, true);
    }
    return board;
}

/** Of this thread's own work, the best of three runs: others use this machine too. */
double cpuSeconds(const std::function<void()> &work)
{
    double best = 1e9;
    for (int i = 0; i < 3; ++i) {
        timespec start, end;
        // This clock stands still while the thread waits and does not see work handed to other
        // threads.
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &start);
        work();
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &end);
        // The nanoseconds may come out negative, which the seconds make up for: from 1.9 s to 2.1
        // s gives 1 - 0.8 = 0.2.
        best = std::min(best, double(end.tv_sec - start.tv_sec) + double(end.tv_nsec - start.tv_nsec) * 1e-9);
    }
    return best;
}

/** Promised: at most 1.2 times painting the pages one by one and encoding the result. */
void wholeBoardAsAPicture(benchmark::State &state)
{
    const auto board = fullBoard(2000, Pages * Page.height());
    const QTemporaryDir folder;
    for (auto _ : state) {
        const double whole =
            cpuSeconds([&] { board->savePngFile(folder.filePath("a.png"), ZelColor::BlackboardGrey, QStringList()); });
        const double bare = cpuSeconds([&] {
            QImage picture(Page.width(), Page.height() * Pages, QImage::Format_ARGB32);
            picture.fill(ZelColor::BlackboardGrey);
            for (int page = 0; page < Pages; ++page) {
                QImage part(picture.scanLine(page * Page.height()), Page.width(), Page.height(), picture.format());
                QPainter painter(&part);
                painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
                board->getScene()->render(&painter, part.rect(),
                                          QRectF(0, page * Page.height(), Page.width(), Page.height()));
            }
            QByteArray bytes;
            QBuffer buffer(&bytes);
            // Encodes into memory, so the bare side writes no file.
            picture.save(&buffer, "PNG");
        });
        state.counters["export/bare"] = whole / bare;
        state.counters["seconds"] = whole;
    }
}
BENCHMARK(wholeBoardAsAPicture)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Promised: at most 1.2 times painting and encoding its sheets. */
void pdfOfFullPages(benchmark::State &state)
{
    const auto board = fullBoard(2000, Pages * Page.height());
    const QTemporaryDir folder;
    for (auto _ : state) {
        const double whole = cpuSeconds([&] { board->savePdfFile(folder.filePath("a.pdf"), Qt::white); });
        const double bare = cpuSeconds([&] {
            const int height = 1780;
            // Steps of 1780 over 29500 units make 17 sheets; the last begins at 28480 and reaches
            // past the end of the board.
            for (int top = 0; top < Pages * Page.height(); top += height) {
                QImage sheet(1462, 2068, QImage::Format_RGB32);
                sheet.fill(Qt::white);
                QPainter painter(&sheet);
                painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
                // Source and target have the same size, so nothing is scaled.
                board->getScene()->render(&painter, QRectF(90, 90, Page.width(), height),
                                          QRectF(0, top, Page.width(), height));
                // Painting has to be finished before the sheet is read for encoding.
                painter.end();
                QByteArray bytes;
                QBuffer buffer(&bytes);
                sheet.save(&buffer, "JPEG", 94);
            }
        });
        state.counters["export/bare"] = whole / bare;
        state.counters["seconds"] = whole;
    }
}
BENCHMARK(pdfOfFullPages)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Promised: names and pens cost no more painting than their old and new places. */
void namesOfThirtyPeople(benchmark::State &state)
{
    class PaintedArea : public QObject
    {
    public:
        double area = 0;

    private:
        bool eventFilter(QObject *, QEvent *event) override
        {
            // The rectangles of a region do not overlap, so each pixel counts once per paint
            // event. Returning false below lets the event go on to the viewport, which still
            // paints.
            if (event->type() == QEvent::Paint) {
                for (const QRect &rect : static_cast<QPaintEvent *>(event)->region())
                    area += double(rect.width()) * rect.height();
            }
            return false;
        }
    };
    Model classroom;
    User student;
    student.name = "Student";
    for (quint64 id = 100; id < 130; ++id)
        classroom.setUser(id, student);
    // All strokes lie on the first page, so the labels move over dense ink.
    const auto board = fullBoard(2000, Page.height());
    board->show();
    // The first full paint happens before the filter is installed and stays out of the sum.
    QCoreApplication::processEvents();
    PaintedArea painted;
    board->viewport()->installEventFilter(&painted);
    const auto areaOfLabels = [&board] {
        double area = 0;
        for (const QLabel *label : board->findChildren<QLabel *>(QString(), Qt::FindDirectChildrenOnly)) {
            if (label->isVisible())
                area += double(label->width()) * label->height();
        }
        return area;
    };
    double places = 0;
    int step = 0;
    for (auto _ : state) {
        // Labels are measured before and after the move, since both the place they leave and the
        // one they take need painting.
        places += areaOfLabels();
        for (quint64 id = 100; id < 130; ++id) {
            // Each label moves 5 to the right per step and jumps back 95 after 20 steps. User 100
            // starts at (50, 310), because 6100 % 450 is 250.
            const double x = double(id - 100) * 35 + 50 + step % 20 * 5;
            const double y = double(id * 61 % 450) + 60;
            board->getUserLabelMgr()->showUserLabel(id, ZelXUuid(id, 0), x, y);
            board->getDrawingCursorMgr()->showCursor(id, x, y);
        }
        ++step;
        places += areaOfLabels();
        // Delivers the paint events of this step while the filter is listening.
        QCoreApplication::processEvents();
    }
    state.counters["painted/places"] = painted.area / places;
}
BENCHMARK(namesOfThirtyPeople)->Iterations(200)->Unit(benchmark::kMicrosecond);

} // namespace
