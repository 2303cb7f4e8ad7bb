#include "scripteddrawing.h"

#include "boardwindow.h"

#include "ZelWidgets/zelmessagebox.h"

#include <QAbstractButton>
#include <QAction>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QImage>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QTabletEvent>
#include <QTemporaryDir>
#include <QTextStream>
#include <QTouchDevice>
#include <QTouchEvent>
#include <QWindow>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <utility>

namespace {

/** Some effects come with the board's own records or with an animation, and late on a busy computer. */
bool waitFor(const std::function<bool()> &state)
{
    constexpr int LongestMsec = 60000;
    QElapsedTimer timer;
    timer.start();
    while (!state()) {
        if (timer.hasExpired(LongestMsec))
            return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    return true;
}

enum class Device { Mouse, Finger, Stylus };

/** The user's hand on the window. */
class Hand
{
public:
    explicit Hand(BoardWindow &window)
        : m_window(window)
    {}

    /** The button, as the user finds it: in a bar by its picture, in an open popup by its accessible name. */
    void click(const char *name)
    {
        const QWidget *button = nullptr;
        waitFor([&] { return (button = find(name)) && button->isEnabled(); });
        if (!button)
            qFatal("There is no button \"%s\".", name);
        const QPoint middle = button->mapToGlobal(button->rect().center());
        hover(middle);
        send(Device::Mouse, Qt::TouchPointPressed, middle);
        send(Device::Mouse, Qt::TouchPointReleased, middle);
    }

    bool canClick(const char *name) const { return find(name)->isEnabled(); }

    /** An entry of a menu. The menu stays closed: it would have an event loop of its own. */
    void choose(const char *name) { m_window.findChild<QAction *>(name)->trigger(); }

    /** Positions are fractions of the board. The pen can rest at the end until something has happened. */
    void drag(
        Device device, const QVector<QPointF> &path, const std::function<void()> &rest = [] {})
    {
        if (device == Device::Mouse)
            hover(onBoard(path.first()));
        send(device, Qt::TouchPointPressed, onBoard(path.first()));
        for (int i = 1; i < path.size(); ++i) {
            for (int step = 1; step <= StepsPerEdge; ++step)
                send(device, Qt::TouchPointMoved, onBoard(path[i - 1] + (path[i] - path[i - 1]) * step / StepsPerEdge));
        }
        rest();
        send(device, Qt::TouchPointReleased, onBoard(path.last()));
        hover(m_window.mapToGlobal({1, 1})); // the outline of an eraser would be part of the picture
    }

    void type(const QString &words)
    {
        for (const QChar letter : words) {
            for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
                QKeyEvent event(type, letter.toUpper().unicode(), Qt::NoModifier, letter);
                deliver(event);
            }
        }
    }

private:
    static constexpr int StepsPerEdge = 8;

    const QWidget *find(const char *name) const
    {
        for (const QAbstractButton *choice : m_window.findChildren<QAbstractButton *>()) {
            if (choice->isVisible() && choice->accessibleName() == name)
                return choice;
        }
        return m_window.findChild<QWidget *>(name);
    }

    QPoint onBoard(QPointF place) const
    {
        const QWidget *sheet = m_window.board()->viewport();
        return sheet->mapToGlobal(QPoint(qRound(place.x() * sheet->width()), qRound(place.y() * sheet->height())));
    }

    void hover(QPoint global)
    {
        QMouseEvent event(QEvent::MouseMove, m_window.mapFromGlobal(global), global, Qt::NoButton, Qt::NoButton,
                          Qt::NoModifier);
        deliver(event);
    }

    void send(Device device, Qt::TouchPointState state, QPoint global)
    {
        const QPoint pos = m_window.mapFromGlobal(global);
        const bool moves = state == Qt::TouchPointMoved;
        const Qt::MouseButton button = moves ? Qt::NoButton : Qt::LeftButton;
        const Qt::MouseButton held = state == Qt::TouchPointReleased ? Qt::NoButton : Qt::LeftButton;
        const auto type = [&](QEvent::Type press, QEvent::Type move, QEvent::Type release) {
            return moves ? move : held ? press : release;
        };
        if (device == Device::Mouse) {
            QMouseEvent event(type(QEvent::MouseButtonPress, QEvent::MouseMove, QEvent::MouseButtonRelease), pos,
                              global, button, held, Qt::NoModifier);
            deliver(event);
        } else if (device == Device::Stylus) {
            const double pressure = held ? 0.7 : 0.0;
            QTabletEvent event(type(QEvent::TabletPress, QEvent::TabletMove, QEvent::TabletRelease), pos, global,
                               QTabletEvent::Stylus, QTabletEvent::Pen, pressure, 0, 0, 0, 0, 0, Qt::NoModifier, 1,
                               button, held);
            deliver(event);
        } else {
            QTouchEvent::TouchPoint finger(1);
            finger.setState(state);
            finger.setPos(pos);
            finger.setScreenPos(global);
            QTouchEvent event(type(QEvent::TouchBegin, QEvent::TouchUpdate, QEvent::TouchEnd), &m_touchScreen,
                              Qt::NoModifier, state, {finger});
            deliver(event);
        }
    }

    /** Only events for the window take the road of real input, through every filter. */
    void deliver(QEvent &event)
    {
        QCoreApplication::sendEvent(m_window.windowHandle(), &event);
        QCoreApplication::processEvents();
    }

    BoardWindow &m_window;
    QTouchDevice m_touchScreen;
};

/** Something that the user does, after which the board looks different. */
struct Step
{
    QVector<const char *> buttons;
    /** Empty: the clicks are all. It begins beside the open popup, which its press closes. */
    QVector<QPointF> path;
    Device device = Device::Mouse;
    bool takesBack = false;      // the board looks as before the last step
    const char *words = nullptr; // written there; another tool ends the text
    bool becomesExact = false;   // the pen rests; another tool ends the selection
    void (*draw)(Hand &hand, ZelPainterBase::ZelPainter *board) = nullptr;
};

/** Lays a ruler on the board, turns it, draws a line along it and closes it. */
void drawAlongRuler(Hand &hand, ZelPainterBase::ZelPainter *)
{
    hand.choose("ruler");
    hand.drag(Device::Mouse, {{0.717, 0.563}, {0.717, 0.297}});
    hand.drag(Device::Finger, {{0.318, 0.374}, {0.545, 0.245}});
    hand.drag(Device::Mouse, {{0.298, 0.536}});
}

/** Draws an arc along the curved edge of a protractor and closes it. */
void drawAlongProtractor(Hand &hand, ZelPainterBase::ZelPainter *)
{
    hand.choose("protractor");
    hand.drag(Device::Mouse, {{0.638, 0.475}, {0.67, 0.57}, {0.683, 0.63}});
    hand.drag(Device::Mouse, {{0.416, 0.72}});
}

/** Opens the compasses, goes once round with the pencil and a little further, and closes them. */
void drawCircle(Hand &hand, ZelPainterBase::ZelPainter *)
{
    hand.choose("compasses");
    hand.drag(Device::Mouse, {{0.476, 0.22}, {0.476, 0.034}}); // by the head
    hand.drag(Device::Mouse, {{0.5, 0.4424}, {0.5938, 0.4424}});
    // The needle stands at the middle of this square.
    hand.drag(Device::Mouse, {{0.596, 0.551}, {0.596, 0.9}, {0.36, 0.9}, {0.36, 0.4}, {0.596, 0.4}, {0.596, 0.9}});
    hand.drag(Device::Mouse, {{0.781, 0.608}});
}

const Step Drawing[] = {
    {{"pen", "solidline", "curve", "color1"}, {{0.25, 0.2}, {0.2, 0.5}, {0.15, 0.2}, {0.1, 0.5}, {0.05, 0.2}}},
    {{}, {{0.05, 0.85}, {0.15, 0.95}, {0.25, 0.85}}, Device::Finger},
    {{}, {{0.3, 0.85}, {0.4, 0.95}, {0.5, 0.85}}, Device::Stylus},
    {{"highlighter"}, {{0.25, 0.6}, {0.05, 0.6}}},
    {{"highlighter", "color5"}, {{0.25, 0.75}, {0.05, 0.7}}},
    {{"pen", "line"}, {{0.3, 0.2}, {0.4, 0.5}}},
    {{"pen", "rectangle"}, {{0.45, 0.2}, {0.6, 0.5}}},
    {{"pen", "ellipse"}, {{0.65, 0.2}, {0.8, 0.5}}},
    {{}, {}, Device::Mouse, false, nullptr, false, drawAlongRuler},
    {{}, {}, Device::Mouse, false, nullptr, false, drawAlongProtractor},
    {{}, {}, Device::Mouse, false, nullptr, false, drawCircle},
    {{"pen", "dotline"}, {{0.3, 0.6}, {0.5, 0.8}}},
    {{"pen", "solidline", "curve"},
     {{0.65, 0.77}, {0.8, 0.78}, {0.68, 0.98}, {0.65, 0.78}},
     Device::Mouse,
     false,
     nullptr,
     true},
    {{"circle"}, {{0.85, 0.3}, {0.95, 0.4}}},
    {{"sticker", "sticker-104"}, {{0.85, 0.5}, {0.95, 0.6}}},
    {{"text"}, {{0.6, 0.7}}, Device::Mouse, false, "words"},
    {{"eraser"}, {{0.25, 0.35}, {0.05, 0.35}}},
    {{"undo"}, {}, Device::Mouse, true},
    {{"redo"}, {}, Device::Mouse, true},
};

/** Where there is more than one page. */
const Step PageTurns[] = {
    {{"next"}, {}},
    {{"previous"}, {}, Device::Mouse, true},
};

bool hasOneColour(const QImage &picture)
{
    if (picture.isNull())
        return true;
    const QRgb first = picture.pixel(0, 0);
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            if (picture.pixel(x, y) != first)
                return false;
        }
    }
    return true;
}

/**
 * The page without names and pens of others. 32 bits each time: converting hundreds of pictures is not safe, because Qt
 * 5.15 shares the work out to threads, and one that is late in reporting back writes into a stack frame that has ended.
 */
QImage look(const BoardWindow &window)
{
    ZelPainterBase::ZelPainter *board = window.board();
    QImage picture(board->viewport()->size(), QImage::Format_RGB32);
    picture.fill(board->getBackgroundColor());
    QPainter painter(&picture);
    painter.setRenderHints(board->renderHints());
    board->render(&painter);
    return picture;
}

/** Positions are rounded in documents, so the edge of a line may be a shade lighter or darker. */
bool areAlike(const QImage &a, const QImage &b)
{
    constexpr int Shade = 8;
    if (a.size() != b.size() || a.format() != b.format())
        return false;
    for (int y = 0; y < a.height(); ++y) {
        const uchar *left = a.constScanLine(y);
        const uchar *right = b.constScanLine(y);
        for (int i = 0; i < a.width() * 4; ++i) {
            if (std::abs(left[i] - right[i]) > Shade)
                return false;
        }
    }
    return true;
}

/** Returns what went wrong, or nothing. */
QString drawAndCompare(BoardWindow &window, const BoardWindow *second)
{
    Hand hand(window);
    QImage before;
    QImage drawing = look(window);
    int number = 0;
    QVector<Step> steps(std::begin(Drawing), std::end(Drawing));
    if (window.board()->getPageNum() > 1)
        std::copy(std::begin(PageTurns), std::end(PageTurns), std::back_inserter(steps));
    for (const Step &step : qAsConst(steps)) {
        ++number;
        // In class whoever does homework can't take back steps, but whoever marks it can.
        if (step.takesBack && !hand.canClick("undo"))
            hand.click("teacher");
        for (const char *button : step.buttons)
            hand.click(button);
        bool isExact = true;
        if (!step.path.isEmpty())
            hand.drag(step.device, step.path, [&] {
                const QImage sketch = look(window);
                isExact = !step.becomesExact || waitFor([&] { return !areAlike(look(window), sketch); });
            });
        if (!isExact)
            return QStringLiteral("The sketch of step %1 did not become a shape.").arg(number);
        if (step.words)
            hand.type(step.words);
        if (step.words || step.becomesExact)
            hand.click("pen");
        if (step.draw)
            step.draw(hand, window.board());
        QImage after;
        const bool done = waitFor([&] {
            after = look(window);
            return step.takesBack ? areAlike(after, before) : !areAlike(after, drawing);
        });
        if (!done)
            return QStringLiteral("Step %1 did not change the board as it should.").arg(number);
        if (second && !waitFor([&] { return areAlike(look(*second), look(window)); }))
            return QStringLiteral("Step %1 looks different on the second board.").arg(number);
        before = std::exchange(drawing, look(window));
    }

    const QTemporaryDir folder;
    const QString document = folder.filePath("drawing.wbf");
    if (!window.board()->save(document, 0u))
        return QStringLiteral("The board could not be saved.");
    hand.click("clear");
    const auto *question = window.findChild<ZelMessageBox *>();
    if (!question)
        return QStringLiteral("A full board was cleared without a question.");
    question->button(ZelMessageBox::Yes)->click();
    if (!waitFor([&] { return hasOneColour(look(window)); }))
        return QStringLiteral("The board could not be cleared.");
    window.board()->onOpenWbfAccept(document);
    if (!waitFor([&] { return areAlike(look(window), drawing); }))
        return QStringLiteral("The saved board looks different when it is opened.");
    return {};
}

} // namespace

int runScriptedDrawing(BoardWindow &window, const BoardWindow *second, const QString &path)
{
    QString problem = drawAndCompare(window, second);
    // The picture is written in any case: it helps to find out what went wrong.
    if (!look(window).save(path, "PNG"))
        problem = QStringLiteral("The picture could not be written to %1.").arg(path);
    else if (problem.isEmpty() && hasOneColour(QImage(path)))
        problem = QStringLiteral("%1 shows no drawing.").arg(path);
    if (problem.isEmpty())
        return 0;
    QTextStream(stderr) << problem << '\n';
    return 1;
}
