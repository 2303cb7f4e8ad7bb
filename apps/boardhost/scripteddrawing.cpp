#include "scripteddrawing.h"

#include "boardwindow.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QImage>
#include <QMouseEvent>
#include <QTextStream>
#include <QWindow>

#include <functional>

namespace {

/** A hand with a mouse on the window. */
class Hand
{
public:
    explicit Hand(BoardWindow &window)
        : m_window(window)
    {}

    /** The button, as the user finds it. */
    void click(const char *name)
    {
        const auto *button = m_window.findChild<QWidget *>(name);
        const QPoint middle = button->mapToGlobal(button->rect().center());
        send(QEvent::MouseButtonPress, middle, Qt::LeftButton, Qt::LeftButton);
        send(QEvent::MouseButtonRelease, middle, Qt::LeftButton, Qt::NoButton);
    }

    /** Positions are fractions of the board. */
    void drag(const QVector<QPointF> &path)
    {
        send(QEvent::MouseMove, onBoard(path.first()), Qt::NoButton, Qt::NoButton);
        send(QEvent::MouseButtonPress, onBoard(path.first()), Qt::LeftButton, Qt::LeftButton);
        for (int i = 1; i < path.size(); ++i) {
            for (int step = 1; step <= StepsPerEdge; ++step) {
                const QPointF place = path[i - 1] + (path[i] - path[i - 1]) * step / StepsPerEdge;
                send(QEvent::MouseMove, onBoard(place), Qt::NoButton, Qt::LeftButton);
            }
        }
        send(QEvent::MouseButtonRelease, onBoard(path.last()), Qt::LeftButton, Qt::NoButton);
    }

private:
    static constexpr int StepsPerEdge = 8;

    QPoint onBoard(QPointF place) const
    {
        const QWidget *sheet = m_window.board()->viewport();
        return sheet->mapToGlobal(QPoint(qRound(place.x() * sheet->width()), qRound(place.y() * sheet->height())));
    }

    void send(QEvent::Type type, QPoint global, Qt::MouseButton button, Qt::MouseButtons buttons)
    {
        QWindow *window = m_window.windowHandle();
        // Only events for the window take the road of real input, through every filter.
        QMouseEvent event(type, window->mapFromGlobal(global), global, button, buttons, Qt::NoModifier);
        QCoreApplication::sendEvent(window, &event);
        QCoreApplication::processEvents();
    }

    BoardWindow &m_window;
};

/** Something that the user does, after which the board looks different. */
struct Step
{
    const char *button;
    QVector<QPointF> path; // empty: the click is all
};

const Step Drawing[] = {
    {"pen", {{0.05, 0.2}, {0.1, 0.5}, {0.15, 0.2}, {0.2, 0.5}, {0.25, 0.2}}},
    {"highlighter", {{0.05, 0.6}, {0.25, 0.6}}},
    {"#f33b1f", {{0.05, 0.7}, {0.25, 0.75}}},
    {"line", {{0.3, 0.2}, {0.4, 0.5}}},
    {"rectangle", {{0.45, 0.2}, {0.6, 0.5}}},
    {"ellipse", {{0.65, 0.2}, {0.8, 0.5}}},
    {"dashed", {{0.3, 0.6}, {0.5, 0.8}}},
    {"circle", {{0.85, 0.3}, {0.95, 0.4}}},
    {"eraser-medium", {{0.05, 0.35}, {0.25, 0.35}}},
    {"undo", {}},
    {"redo", {}},
    {"next", {}},
    {"previous", {}},
};

bool hasOneColour(const QImage &picture)
{
    const QRgb first = picture.pixel(0, 0);
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            if (picture.pixel(x, y) != first)
                return false;
        }
    }
    return true;
}

/** Some effects come with the board's own records or with an animation. */
bool waitFor(const std::function<bool()> &state)
{
    QElapsedTimer timer;
    timer.start();
    while (!state()) {
        if (timer.hasExpired(5000))
            return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    return true;
}

int fail(const QString &reason)
{
    QTextStream(stderr) << reason << '\n';
    return 1;
}

} // namespace

int runScriptedDrawing(BoardWindow &window, const QString &path)
{
    Hand hand(window);
    QImage before = window.board()->grab().toImage();
    for (const Step &step : Drawing) {
        hand.click(step.button);
        if (!step.path.isEmpty())
            hand.drag(step.path);
        QImage after;
        const bool changed = waitFor([&] {
            after = window.board()->grab().toImage();
            return after != before;
        });
        if (!changed)
            return fail(QStringLiteral("\"%1\" left nothing on the board.").arg(step.button));
        before = after;
    }

    if (!before.save(path, "PNG"))
        return fail(QStringLiteral("The picture could not be written to %1.").arg(path));
    const QImage saved(path);
    if (saved.isNull())
        return fail(QStringLiteral("%1 is no picture.").arg(path));
    if (hasOneColour(saved))
        return fail(QStringLiteral("%1 has only one colour.").arg(path));
    return 0;
}
