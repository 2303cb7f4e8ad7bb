#include "scripteddrawing.h"

#include "boardwindow.h"

#include <QCoreApplication>
#include <QImage>
#include <QMouseEvent>
#include <QTextStream>
#include <QWindow>

namespace {

/** A hand with a mouse. Its positions are fractions of the board. */
class Hand
{
public:
    explicit Hand(BoardWindow &window)
        : m_window(window)
    {}

    void drag(const QVector<QPointF> &path)
    {
        send(QEvent::MouseMove, path.first(), Qt::NoButton, Qt::NoButton);
        send(QEvent::MouseButtonPress, path.first(), Qt::LeftButton, Qt::LeftButton);
        for (const QPointF &place : path)
            send(QEvent::MouseMove, place, Qt::NoButton, Qt::LeftButton);
        send(QEvent::MouseButtonRelease, path.last(), Qt::LeftButton, Qt::NoButton);
    }

private:
    void send(QEvent::Type type, QPointF place, Qt::MouseButton button, Qt::MouseButtons buttons)
    {
        const QWidget *sheet = m_window.board()->viewport();
        const QPoint global =
            sheet->mapToGlobal(QPoint(qRound(place.x() * sheet->width()), qRound(place.y() * sheet->height())));
        QWindow *window = m_window.windowHandle();
        // Only events for the window take the road of real input, through every filter.
        QMouseEvent event(type, window->mapFromGlobal(global), global, button, buttons, Qt::NoModifier);
        QCoreApplication::sendEvent(window, &event);
        QCoreApplication::processEvents();
    }

    BoardWindow &m_window;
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

int fail(const QString &reason)
{
    QTextStream(stderr) << reason << '\n';
    return 1;
}

} // namespace

int runScriptedDrawing(BoardWindow &window, const QString &path)
{
    Hand hand(window);
    hand.drag({{0.1, 0.2}, {0.2, 0.6}, {0.3, 0.2}, {0.4, 0.6}, {0.5, 0.2}});

    if (!window.picture().save(path, "PNG"))
        return fail(QStringLiteral("The picture could not be written to %1.").arg(path));
    const QImage saved(path);
    if (saved.isNull())
        return fail(QStringLiteral("%1 is no picture.").arg(path));
    if (hasOneColour(saved))
        return fail(QStringLiteral("Nothing was drawn: %1 has only one colour.").arg(path));
    return 0;
}
