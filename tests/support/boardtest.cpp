/*
 * Drives boards for tests: TestBoard puts draw commands straight on a scene, ShownWidget sends
 * mouse events to a real window, and TestChannel carries records between scenes. A stroke is one
 * command object that goes through press, any number of moves and one release. Each joined scene
 * hands its records to the channel's queue, and deliver takes them from the front and feeds them
 * to the joined boards, so the test decides when boards hear of each other.
 */
#include "boardtest.h"

#include "ZelCoreEngine/coreengine.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QCoreApplication>
#include <QEvent>
#include <QPainter>
#include <QPointer>
#include <QtTest>

TestBoard::TestBoard(quint8 deviceCode, quint64 userId)
{
    // The id belongs to the shared engine, not to this board, and is set before the view is built;
    // the next board made this way replaces it.
    ZelEngine::CoreEngine::instance()->setUserId(userId);
    m_view = std::make_unique<ZelGraphicsView>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    m_view->resize(1280, 720);
}

TestBoard::TestBoard(std::unique_ptr<ZelGraphicsView> view)
    : m_view(std::move(view))
{
    m_view->resize(1280, 720);
}

TestBoard::~TestBoard()
{
    // The view goes first, so that deleteLater calls made while it comes down are already posted
    // when the next line carries them out.
    m_view.reset();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

ZelGraphicsScene *TestBoard::scene() const
{
    return m_view->getScene();
}

Board::CommandDraw *TestBoard::press(QPointF point, int shapeType, bool confirmed)
{
    auto stroke = dynamic_cast<Board::CommandDraw *>(Board::createCommand(Board::TypeDraw, scene(), view(), true));
    stroke->drawPt(ShapeType(shapeType), point);
    stroke->updateItem(false, true);
    scene()->addCommandDraw(stroke, confirmed);
    return stroke;
}

void TestBoard::move(Board::CommandDraw *stroke, const QVector<QPointF> &points, bool confirmed)
{
    QVector<ZelXTabletPoint> tabletPoints;
    for (const QPointF &point : points)
        tabletPoints.append(point);
    stroke->setDrawingPoints(tabletPoints);
    stroke->updateItem(false, true);
    scene()->addCommandDraw(stroke, confirmed);
}

void TestBoard::release(Board::CommandDraw *stroke, bool confirmed)
{
    stroke->finish();
    scene()->addCommandDraw(stroke, confirmed);
}

ZelXShape *TestBoard::draw(const QVector<QPointF> &points, int shapeType)
{
    // Needs at least one point. Three points give one press, two moves and one release; a single
    // point gives no move.
    Board::CommandDraw *stroke = press(points.first(), shapeType);
    for (int i = 1; i < points.size(); ++i)
        move(stroke, {points.at(i)});
    release(stroke);
    return stroke->getItem();
}

QStringList TestBoard::content() const
{
    QStringList lines;
    // Rounding to one decimal lets 100.01 and 100.04 count as equal, while a different order of
    // the items still shows.
    for (ZelXShape *shape : scene()->getAllShapes()) {
        const QRectF rect = shape->getSceneRect();
        lines.append(QStringLiteral("%1 type %2 layer %3 at %4,%5 %6x%7 in %8")
                         .arg(shape->getItemId().toString())
                         .arg(shape->getType())
                         .arg(shape->getZValue())
                         .arg(rect.x(), 0, 'f', 1)
                         .arg(rect.y(), 0, 'f', 1)
                         .arg(rect.width(), 0, 'f', 1)
                         .arg(rect.height(), 0, 'f', 1)
                         .arg(shape->getLineColor().name()));
    }
    return lines;
}

QImage TestBoard::grab() const
{
    QImage picture(m_view->viewport()->size(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.setRenderHints(m_view->renderHints());
    m_view->render(&painter);
    return picture;
}

template <typename Widget>
ShownWidget<Widget>::ShownWidget(const QString &name, quint8 deviceCode)
    : m_board(new Widget(nullptr, 1280, 590, 50, ResizeFit, false, deviceCode))
{
    m_board->setIsOnline(false);
    if (!name.isEmpty())
        m_board->initName(name, BoardClassroom, std::is_same_v<Widget, ZelXPainter>);
    m_board->setPainterEnable(true);
    m_board->resize(1280, 590);
    m_board->move((deviceCode - 1) * 1280, 0); // a pointer finds the board that lies on top
    m_board->show();
}

template <typename Widget>
void ShownWidget<Widget>::close()
{
    // A second call does nothing, as when the destructor runs after the test has closed the board;
    // the pointer steps need a board that is still open.
    m_board.reset();
}

template <typename Widget>
ShownWidget<Widget>::~ShownWidget()
{
    close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

template <typename Widget>
void ShownWidget<Widget>::press(QPoint point, Qt::KeyboardModifiers modifiers) const
{
    QTest::mousePress(m_board->windowHandle(), Qt::LeftButton, modifiers, point);
}

template <typename Widget>
void ShownWidget<Widget>::move(QPoint point) const
{
    QTest::mouseMove(m_board->windowHandle(), point);
}

template <typename Widget>
void ShownWidget<Widget>::release(QPoint point, Qt::KeyboardModifiers modifiers) const
{
    QTest::mouseRelease(m_board->windowHandle(), Qt::LeftButton, modifiers, point);
}

template <typename Widget>
void ShownWidget<Widget>::drag(const QVector<QPoint> &way) const
{
    press(way.first());
    // For points A and B the window gets press A, move A, move B, release B.
    for (const QPoint &point : way)
        move(point);
    release(way.last());
}

// The members are defined in this file, so only the widgets instantiated here can be linked.
template class ShownWidget<ZelPainter>;
template class ShownWidget<ZelXPainter>;

void TestChannel::join(TestBoard &board)
{
    m_boards.append(&board);
    // A board that closes after the channel still ends the stroke under its pen.
    board.scene()->setRecordSink([this, alive = QPointer<QObject>(&m_alive), &board](const QByteArray &record) {
        if (!alive)
            return;
        m_waiting.append(record);
        m_senders.append(&board);
    });
    replay(board);
}

// join calls this after the sink is set, so whatever the board sends during the replay is queued
// like other records.
void TestChannel::replay(TestBoard &board) const
{
    for (const QByteArray &record : m_delivered)
        board.scene()->addCommand(board.scene()->getName(), record, false);
    board.scene()->copyFinished();
}

int TestChannel::deliver(int count)
{
    int delivered = 0;
    for (; delivered < count && !m_waiting.isEmpty(); ++delivered) {
        const QByteArray record = m_waiting.takeFirst();
        // Only compared, not followed, so the sender may have left and gone by now.
        TestBoard *sender = m_senders.takeFirst();
        // An empty record stands for "delete all". The stored records go too, or a late board
        // would replay what has been cleared; it still counts as delivered.
        if (record.isEmpty()) {
            m_delivered.clear();
            for (TestBoard *board : qAsConst(m_boards)) {
                if (board != sender)
                    board->scene()->clearForOthers({});
            }
            continue;
        }
        m_delivered.append(record);
        for (TestBoard *board : qAsConst(m_boards))
            board->scene()->addCommand(board->scene()->getName(), record, true);
    }
    return delivered;
}

void TestChannel::deliverAll()
{
    while (deliver(1) > 0) {
    }
}
