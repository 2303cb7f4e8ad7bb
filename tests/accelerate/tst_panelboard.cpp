/*
 * Writes on board windows with simulated mouse, finger and stylus events and compares the line
 * that a panel model received with the ink on the board. Each test starts with a fresh model,
 * whose device path is handed over before the first board is made, and ends with the window gone
 * and the cable pulled. A stroke is a press, a wait until the panel is drawing, and then finish;
 * compareLine reads the model's settings and line afterwards. AccelerateManager is one object for
 * all tests, so what one test leaves behind would reach the next.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/paintparam.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zelsettings.h"
#include "accelerate/acceleratemanager.h"
#include "accelerate/strokeaccelerate.h"
#include "accelerate/zelxstrokeaccelerate.h"
#include "boardtest.h"
#include "boardwindow.h"
#include "classroommanager.h"
#include "input/zelnative.h"
#include "pageframe.h"
#include "panelmodel.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"

#include <QtTest>

#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>

/** What a touch panel draws while somebody writes on a board. */
class TestPanelBoard : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The touch sequences in send need a registered device; this one serves all tests.
        m_fingers = new QTouchDevice;
        m_fingers->setType(QTouchDevice::TouchScreen);
        m_fingers->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(m_fingers);
        // On a busy machine the pen seems to be held still, and the stroke would become a shape.
        ZelSettings::instance()->setSetting("ShapeRecognize/TimeoutToRecognize", 60000);
    }

    void init()
    {
        m_pointer = Mouse;
        ZelTouch::setHasPainterAccelerate(true);
        plugIn();
    }

    void cleanup()
    {
        // The board goes first, then the cable. The wait keeps the old connection out of the next
        // test, and the last line deletes what deleteLater has marked now instead of in the middle
        // of that test.
        m_window.reset();
        m_panel->cable().unplug();
        QTRY_VERIFY(!AccelerateManager::instance()->isAccelerating());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    void panelDrawsTheSameLine_data() { bothKindsOfBoards(); }
    void panelDrawsTheSameLine()
    {
        QFETCH(bool, isXBoard);
        openWindow(isXBoard);
        write();
        compareLine();

        takePen(12, Qt::red);
        QTest::keyClick(m_window->windowHandle(), Qt::Key_PageDown);
        // The key only asks for the other page; writing has to wait until the second one, index 1,
        // is there.
        QTRY_COMPARE(m_window->board()->getCurrentPageIndex(), 1.0);
        write();
        compareLine();
        QCOMPARE(m_panel->settings().colour, QColor(Qt::red));

        takePen(1, Qt::white);
        // The window shrinks from 760 by 500 and the page with it. With its left edge at -200 only
        // about 300 of its 500 pixels can be seen, and the panel must be told of those alone.
        m_window->resize(500, 400);
        m_window->move(-200, 150); // half off the screen
        QCoreApplication::processEvents();
        write();
        compareLine();
        QCOMPARE(m_panel->settings().penWidth, 1); // the page is shown smaller
    }

    void fingersAndStylusesWriteToo()
    {
        openWindow();
        m_pointer = Finger;
        write();
        compareLine();
        m_pointer = Stylus;
        takePen(6, Qt::red);
        write();
        compareLine();
    }

    void placesAreCountedOnTheirOwnScreen()
    {
        // Two pixels to each unit, to the right of the first screen.
        struct SecondScreen : QPlatformScreen
        {
            QRect geometry() const override { return QRect(800, 0, 1000, 600); }
            int depth() const override { return 32; }
            QImage::Format format() const override { return QImage::Format_RGB32; }
            qreal devicePixelRatio() const override { return 2.0; }
        };
        auto *platform = new SecondScreen;
        QWindowSystemInterface::handleScreenAdded(platform);
        const QScreen &second = *platform->screen();
        const QRect whole(0, 0, 2000, 1200);
        QCOMPARE(StrokeAccelerate::partOnScreen(second.geometry(), second), whole);
        QCOMPARE(StrokeAccelerate::partOnScreen(QRect(700, -50, 9999, 9999), second), whole);
        // Only x 800 to 899 lies on this screen. That is 100 by 50 units at (0, 100) from its
        // corner, and doubled it makes 200 by 100 pixels at (0, 200).
        QCOMPARE(StrokeAccelerate::partOnScreen(QRect(700, 100, 200, 50), second), QRect(0, 200, 200, 100));
        // The first screen ends at x 799, so the two share nothing and the answer is an empty
        // rectangle.
        QCOMPARE(StrokeAccelerate::partOnScreen(QRect(0, 0, 800, 600), second), QRect());
        // Qt deletes the platform screen and its QScreen here, so neither may be used afterwards.
        QWindowSystemInterface::handleScreenRemoved(platform);
    }

    void panelLeavesAWindowFree_data() { bothKindsOfBoards(); }
    void panelLeavesAWindowFree()
    {
        QFETCH(bool, isXBoard);
        QWidget other(nullptr, Qt::ToolTip); // another active window would end the stroke
        // Overlaps the board's window, which covers x 20 to 779 and y 30 to 529.
        other.setGeometry(700, 100, 300, 200);
        PageFrame::keepPanelsOff(&other);
        openWindow(isXBoard);
        const ClassroomManager manager(m_window->findChild<PageFrame *>());
        write();
        // The other window is registered but still hidden, so nothing is kept free yet. It counts
        // once it is shown, cut to the screen.
        QCOMPARE(m_panel->settings().keptFree, QRect());
        other.show();
        write();
        QCOMPARE(m_panel->settings().keptFree, other.frameGeometry() & other.screen()->geometry());
        QTRY_COMPARE(m_panel->settings().frameRate, qRound(other.screen()->refreshRate()));
    }

    void xBoardAnswersWhateverHasGone()
    {
        auto *board = new ZelXPainter(nullptr, 1280, 590, 1, ResizeFit, false, 1);
        // A panel that goes while it is still being asked would be waited for in the next test.
        QTRY_VERIFY(AccelerateManager::instance()->isAccelerating());
        ZelXStrokeAccelerate service(board);
        QVERIFY(service.getPenWidth() > 0 && service.getScreenRect().isValid());
        {
            QWidget nothing;
            const ClassroomManager manager(&nothing);
            // A manager with a plain widget and, after this block, no manager at all must both
            // give an empty area.
            QCOMPARE(service.getExcludeRect(), QRect());
        }
        QCOMPARE(service.getExcludeRect(), QRect());
        // The service outlives its board. From here on it has to answer with fixed values: 60
        // frames, width 0, an invalid colour and empty rectangles.
        delete board;
        QCOMPARE(service.getFps(), 60);
        QCOMPARE(service.getPenWidth(), 0);
        QVERIFY(!service.getPenColor().isValid());
        for (const QRect &area : {service.getScreenRect(), service.getDesktopRect(), service.getExcludeRect()})
            QCOMPARE(area, QRect());
    }

    void onlyPlainStrokesOfThisPenAreDrawn()
    {
        TestChannel channel;
        TestBoard board(1, 7);
        TestBoard other(2, 8);
        QTRY_VERIFY(AccelerateManager::instance()->isAccelerating());
        channel.join(board);
        channel.join(other);

        Board::CommandDraw *own = board.press({100, 100});
        QTRY_COMPARE(m_panel->activity(), PanelModel::Drawing);
        // Taken once the panel is drawing; the comparison below allows just one command more than
        // this.
        const QVector<int> heard = m_panel->heard();
        channel.deliverAll();
        board.move(own, {{200, 150}, {300, 100}});
        channel.deliverAll();
        TestBoard late(3, 9);
        channel.join(late);
        // The second stroke is dashed and made while the first is still down. It must reach the
        // boards but not the panel.
        board.scene()->getPaintParam()->setLineStyle(LineDashed);
        QVERIFY(board.draw({{100, 300}, {200, 350}}));
        channel.deliverAll();
        // What comes now is all that there was.
        AccelerateManager::instance()->setMiscStatus(2);
        // Anything sent for the other boards or for the dashed stroke would stand before the 16 in
        // this list.
        QTRY_COMPARE(m_panel->heard(), heard + QVector<int>{16});
        board.release(own);
        channel.deliverAll();
        // This board joined when the first stroke was half drawn, and must still end with the same
        // content.
        QCOMPARE(late.content(), board.content());
    }

    void writingGoesOnWithoutThePanel()
    {
        openWindow();
        press({300, 250});
        QTRY_COMPARE(m_panel->activity(), PanelModel::Drawing);
        QSignalSpy status(AccelerateManager::instance(), &AccelerateManager::accelerateStatusChanged);
        // Pulled in the middle of a stroke: the manager reports it once, and the rest of the
        // stroke must still reach the board.
        m_panel->cable().unplug();
        QTRY_COMPARE(status.size(), 1);
        finish();
        QVERIFY(!m_window->board()->isEmpty());

        // The next first board finds the next panel.
        m_window.reset();
        plugIn();
        openWindow();
        write();
        compareLine();
    }

private:
    void plugIn()
    {
        m_panel = std::make_unique<PanelModel>();
        ZelNative::setPanelDevice(m_panel->cable().device());
    }

    static void bothKindsOfBoards()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }

    void openWindow(bool isXBoard = false)
    {
        BoardPlace place;
        place.isXBoard = isXBoard;
        m_window = std::make_unique<BoardWindow>(place);
        m_window->setGeometry(20, 30, 760, 500);
        m_window->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_window.get()));
        // Without this wait the first stroke could begin before the panel has answered.
        QTRY_VERIFY(AccelerateManager::instance()->isAccelerating());
    }

    void takePen(int width, const QColor &colour)
    {
        const BoardToolPen pen(ShapeStroke, width, colour, LineSolid);
        m_window->board()->setBoardToolNew(&pen);
    }

    void press(QPoint point)
    {
        m_last = point;
        send(Qt::TouchPointPressed);
    }

    /** A flat arc to the right. */
    void finish()
    {
        // Ten steps go down by 2 and ten come up again: from a press at (300, 250) the pointer
        // passes (350, 270) and ends at (400, 250).
        for (int step = 0; step < 20; ++step) {
            m_last += QPoint(5, step < 10 ? 2 : -2);
            send(Qt::TouchPointMoved);
        }
        send(Qt::TouchPointReleased);
        QCoreApplication::processEvents();
    }

    void send(Qt::TouchPointState state) const
    {
        QWindow *window = m_window->windowHandle();
        const bool isPressed = state == Qt::TouchPointPressed;
        const bool isReleased = state == Qt::TouchPointReleased;
        if (m_pointer == Stylus) {
            // Tablet events only join a queue, hence the processEvents after it. A release is an
            // event without a button.
            QWindowSystemInterface::handleTabletEvent(window, m_last, window->mapToGlobal(m_last), QTabletEvent::Stylus,
                                                      QTabletEvent::Pen, isReleased ? Qt::NoButton : Qt::LeftButton,
                                                      0.5, 0, 0, 0, 0, 0, 1);
            QCoreApplication::processEvents();
        } else if (m_pointer == Finger) {
            // The sequence sends its events when it is destroyed, which is at the end of this
            // branch.
            QTest::QTouchEventSequence touch = QTest::touchEvent(window, m_fingers);
            if (isPressed)
                touch.press(0, m_last, window);
            else if (isReleased)
                touch.release(0, m_last, window);
            else
                touch.move(0, m_last, window);
        } else if (isPressed) {
            QTest::mousePress(window, Qt::LeftButton, {}, m_last);
        } else if (isReleased) {
            QTest::mouseRelease(window, Qt::LeftButton, {}, m_last);
        } else {
            QTest::mouseMove(window, m_last);
        }
    }

    void write()
    {
        press({300, 250});
        // Generated events are faster than the line.
        QTRY_COMPARE(m_panel->activity(), PanelModel::Drawing);
        finish();
        // Ready tells that the panel has heard the end of the stroke, so its line is whole when
        // compareLine reads it.
        QTRY_COMPARE(m_panel->activity(), PanelModel::Ready);
    }

    /** The panel's line lies on the ink of the board, and the panel knows which part of the board can be seen. */
    void compareLine()
    {
        QWidget *board = m_window->board();
        const QPoint corner = board->mapToGlobal(QPoint());
        // Cut to the screen, because the panel is told only the visible part: a board that starts
        // at x -200 is seen from x 0.
        const QRect seen = QRect(corner, board->size()) & board->screen()->geometry();
        const QRect heard = m_panel->settings().board;
        // Each corner may be off by 3 pixels, with the distances in x and y added up.
        QVERIFY((heard.topLeft() - seen.topLeft()).manhattanLength() <= 3);
        QVERIFY((heard.bottomRight() - seen.bottomRight()).manhattanLength() <= 3);

        const QImage picture = board->grab().toImage();
        // The colour of the paper comes from the middle, 5 pixels above the lower edge, where
        // these strokes do not pass.
        const QRgb paper = picture.pixel(picture.width() / 2, picture.height() - 5);
        const auto hasInk = [&](QPoint point) {
            // The thin end of a line may stop at the edge of its last pixel.
            for (const QPoint &near : {QPoint(0, 0), QPoint(0, -1), QPoint(0, 1), QPoint(-1, 0)}) {
                if (picture.pixel(point + near) != paper)
                    return true;
            }
            return false;
        };
        const QPolygon line = m_panel->line();
        // The press and its 20 moves make 21 points; fewer would mean a line with gaps.
        QVERIFY(line.size() > 20);
        // The points are places on the screen while the picture starts at the board's corner, so
        // the corner is taken off.
        for (const QPoint &point : line)
            QVERIFY2(hasInk(point - corner), qPrintable(QString("%1 %2").arg(point.x()).arg(point.y())));
    }

    std::unique_ptr<PanelModel> m_panel;
    std::unique_ptr<BoardWindow> m_window;
    // Set back to Mouse by init, so a test that chooses another pointer need not restore it.
    enum { Mouse, Finger, Stylus } m_pointer = Mouse;
    QTouchDevice *m_fingers = nullptr;
    // Place of the pointer inside the window. send reads it, so press or finish must set it first.
    QPoint m_last;
};

QTEST_MAIN(TestPanelBoard)
#include "tst_panelboard.moc"
