#pragma once

#include <QList>
#include <QObject>
#include <QPointF>
#include <QString>
#include <QStringList>
#include <QVector>
#include <QtTest>

#include <memory>

class QImage;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelPainter;
class ZelXPainter;
class ZelXShape;

namespace Board {
class CommandDraw;
} // namespace Board

/**
 * One board for a test: view, scene, history and selection as a host gets them, on a page of 1280 x 720. Deleting it
 * also deletes what Qt would leave to the event loop. Without a channel it hears its own records, like any board that
 * was never named: processEvents delivers them.
 */
class TestBoard
{
public:
    /** Boards of one test need different device codes or users. */
    explicit TestBoard(quint8 deviceCode = 1, quint64 userId = 7);
    /** A board of another kind, or one that has a name. */
    explicit TestBoard(std::unique_ptr<ZelGraphicsView> view);
    ~TestBoard();
    TestBoard(const TestBoard &) = delete;
    TestBoard &operator=(const TestBoard &) = delete;

    ZelGraphicsView *view() const { return m_view.get(); }
    ZelGraphicsScene *scene() const;

    // The steps of a pen, as input makes them.
    Board::CommandDraw *press(QPointF point, int shapeType = 0, bool confirmed = true);
    void move(Board::CommandDraw *stroke, const QVector<QPointF> &points, bool confirmed = true);
    void release(Board::CommandDraw *stroke, bool confirmed = true);
    /** All of them. The item is null once the stroke is gone. */
    ZelXShape *draw(const QVector<QPointF> &points, int shapeType = 0);

    /** One line for each item on the board with id, type, layer, place and colour: equal boards give equal lists. */
    QStringList content() const;
    /** The page as it is, without the names and pens of others. */
    QImage grab() const;

private:
    std::unique_ptr<ZelGraphicsView> m_view;
};

/**
 * A board widget as a host shows it: in a window of its own, without a class, with authority, on 50 pages of
 * 1280 x 590, one scene unit to a pixel. Its pointer goes the whole way from the window. Deleting it also deletes what
 * the board left to the event loop.
 */
template <typename Widget>
class ShownWidget
{
public:
    /** Without a name the board is not named at all. */
    explicit ShownWidget(const QString &name = QStringLiteral("bb"), quint8 deviceCode = 1);
    ~ShownWidget();
    ShownWidget(const ShownWidget &) = delete;
    ShownWidget &operator=(const ShownWidget &) = delete;

    Widget *operator->() const { return m_board.get(); }
    Widget *get() const { return m_board.get(); }
    /** As a host does that has had enough of it. */
    void close();

    // Points are pixels of the board.
    void press(QPoint point, Qt::KeyboardModifiers modifiers = Qt::NoModifier) const;
    void move(QPoint point) const;
    void release(QPoint point, Qt::KeyboardModifiers modifiers = Qt::NoModifier) const;
    void drag(const QVector<QPoint> &way) const;

private:
    std::unique_ptr<Widget> m_board;
};

using ShownBoard = ShownWidget<ZelPainter>;
using ShownXBoard = ShownWidget<ZelXPainter>;

/**
 * A classroom channel for boards of one test. Records wait in one queue until the test delivers them, to all boards in
 * the same order, the sender included. Only a "delete all" does not come back to its sender.
 */
class TestChannel
{
public:
    /** A board that comes late first gets everything delivered so far. */
    void join(TestBoard &board);
    /** For a board that closes before the channel. What it has sent still arrives. */
    void leave(TestBoard &board) { m_boards.removeOne(&board); }
    /** Plays the stored records once more, as after a reconnect. */
    void replay(TestBoard &board) const;
    /** Delivers the oldest records, and gives how many there were. */
    int deliver(int count);
    /** Delivers until nothing waits. */
    void deliverAll();

    const QList<QByteArray> &waiting() const { return m_waiting; }
    const QList<QByteArray> &delivered() const { return m_delivered; }

private:
    QList<TestBoard *> m_boards;
    QList<QByteArray> m_waiting;
    /** Who sent each of these. */
    QList<TestBoard *> m_senders;
    QList<QByteArray> m_delivered;
    /** Tells the boards when the channel has gone. */
    QObject m_alive;
};
