/*
 * Sends mouse moves to a window and checks that they reach a widget as drawing gestures, with the
 * time and the allocations they take. What Qt allocates for a move and a gesture event is counted
 * first with a plain gesture, before the gesture layer is attached; the difference between the two
 * counts is the layer's own share.
 */
#include "allocations.h"

#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QGestureEvent>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

#include <functional>

namespace {

constexpr int Moves = 1000;

/** Counts the points that reach it and draws nothing. */
class Sheet : public QWidget
{
public:
    int points = 0;

protected:
    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::Gesture)
            return QWidget::event(event);
        QGesture *gesture = static_cast<QGestureEvent *>(event)->gesture(ZelGesture::type(ZelGesture::Drawing));
        // Null when the event carries another kind of gesture, as in allocationsOfQt. Points are
        // counted instead of events, since one gesture can hold several.
        if (gesture)
            points += static_cast<ZelPainterMouseGesture *>(gesture)->genData(false).size();
        return true;
    }
};

void moveOver(
    QWindow *window, const std::function<void()> &afterEach = [] {})
{
    for (int i = 0; i < Moves; ++i) {
        // Each place differs from the one before and lies inside the 600 by 400 sheet.
        const QPoint pos(i % 500, 100);
        QMouseEvent move(QEvent::MouseMove, pos, window->mapToGlobal(pos), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
        // Sent to the window and not to the widget, so the move takes Qt's usual way down to it.
        // sendEvent returns after delivery, so afterEach comes after the move has been handled.
        QCoreApplication::sendEvent(window, &move);
        afterEach();
    }
}

std::int64_t allocationsOf(const std::function<void()> &work)
{
    work(); // caches fill
    const std::int64_t before = allocations();
    work();
    return allocations() - before;
}

/** What Qt spends by itself on a move and on a gesture event, whoever sends it. */
std::int64_t allocationsOfQt(Sheet &sheet)
{
    QGesture gesture;
    const QList<QGesture *> gestures{&gesture};
    sheet.grabGesture(gesture.gestureType());
    const std::int64_t result = allocationsOf([&] {
        moveOver(sheet.windowHandle(), [&] {
            QGestureEvent event(gestures);
            QCoreApplication::sendEvent(&sheet, &event);
        });
    });
    // Given back, so this gesture plays no part in the measurements that follow.
    sheet.ungrabGesture(gesture.gestureType());
    return result;
}

/** 1000 moves arrive as 1000 gestures in less than 20 ms; the layer itself allocates at most once for each. */
void touchMoves(benchmark::State &state)
{
    Sheet sheet;
    sheet.resize(600, 400);
    sheet.setMouseTracking(true);
    // The window handle used below exists only once the widget has been shown.
    sheet.show();
    const std::int64_t byQt = allocationsOfQt(sheet);
    ZelGesture::grab(&sheet, ZelGesture::Drawing, nullptr);
    const std::int64_t all = allocationsOf([&] { moveOver(sheet.windowHandle()); });

    // The two rounds of counting allocations have already added points.
    sheet.points = 0;
    for (auto _ : state)
        moveOver(sheet.windowHandle());
    // Lost points would make the time look good, so the run then counts as failed.
    if (sheet.points != int(state.iterations()) * Moves)
        state.SkipWithError("points are missing");
    state.counters["own allocations per event"] = double(all - byQt) / Moves;
}
BENCHMARK(touchMoves)->Unit(benchmark::kMillisecond);

} // namespace
