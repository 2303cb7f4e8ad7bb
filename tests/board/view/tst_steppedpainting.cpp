/*
 * Forces boards to paint in many small turns and compares what the window shows with a picture
 * made in one go. The time of a turn is zero during a test unless the test sets it back to usual
 * for a while. A picture from grab() is the measure, and shown() is what a user would see at that
 * moment. Since the rest is painted while the event loop runs, most comparisons wait until both
 * are alike.
 */
#include "paintcounter.h"
#include "randomboard.h"

#include "ZelPainterBase/paintparam.h"
#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QGraphicsItem>

/** Boards that take too long for one paint. Here that is every one. */
class SteppedPaintingTest : public QObject
{
    Q_OBJECT

private slots:
    // Runs before each test and each row of data. The time is shared by all boards, so cleanup()
    // has to put the usual one back.
    void init()
    {
        m_usualTime = WindowPainting::getTimeOfATurn();
        WindowPainting::setTimeOfATurn(0);
    }
    void cleanup() { WindowPainting::setTimeOfATurn(m_usualTime); }

    void endsLikeOnePaint_data() { addSeeds(); }
    void endsLikeOnePaint()
    {
        QFETCH(int, seed);
        RandomBoard board(quint32(seed), 64);
        QStringList steps;
        for (int i = 0; i < 40; ++i) {
            // The names are collected so that a failure tells which steps led to it. The
            // comparison comes after every eighth, five times in 40 steps.
            steps.append(board.step());
            // Most steps come while the window is not ready yet.
            if (i % 8 != 7)
                continue;
            const QImage whole = board.board().grab();
            QVERIFY2(QTest::qWaitFor([&] { return isAlike(board.shown(), whole); }), steps.join("; ").toUtf8());
            // Grabbing the viewport gives the whole picture without any waiting.
            QVERIFY(isAlike(board.board().view()->grab().toImage(), whole));
        }
    }

    /** It takes many turns itself, and comes in stripes. */
    void longScribblesHaveNoSeams()
    {
        RandomBoard board(1, 64);
        board.board().scene()->getPaintParam()->setLineWidth(5);
        // The colour is half transparent, so a place painted twice where two stripes meet would
        // come out darker.
        board.board().scene()->getPaintParam()->setLineColor(QColor(200, 0, 0, 120));
        QVector<QPointF> way;
        // Jumps across the board from point to point: (40, 30), then (759, 351). Each stripe thus
        // gets many pieces of the line.
        for (int i = 0; i < 1500; ++i)
            way.append(QPointF(i * 7919 % 1200 + 40, i * 3571 % 650 + 30));
        for (int type : {ShapeStroke, ShapePressureStroke})
            board.board().draw(way, type);
        const QImage whole = board.board().grab();
        // Makes sure that the painting did take more than one turn. Otherwise the wait below would
        // prove nothing.
        QVERIFY(!isAlike(board.shown(), whole));
        QVERIFY(QTest::qWaitFor([&] { return isAlike(board.shown(), whole); }, 20000));
    }

    /** It does not wait for all that lies below. */
    void drawingIsSeenAtOnce()
    {
        RandomBoard board(1, 64);
        TestBoard &pen = board.board();
        for (int i = 0; i < 50; ++i)
            pen.draw({QPointF(100, 100 + i), QPointF(1000, 600)}, ShapeRectangle);
        const QImage below = pen.grab();
        QVERIFY(QTest::qWaitFor([&] { return isAlike(board.shown(), below); }));

        pen.scene()->getPaintParam()->setLineColor(Qt::blue);
        pen.scene()->getPaintParam()->setLineWidth(20);
        const auto isSeen = [&](int y) {
            return board.shown().pixelColor(pen.view()->mapFromScene(300, y)) == QColor(Qt::blue);
        };
        int seen = 0;
        for (int y = 200; y < 500; y += 50) {
            Board::CommandDraw *stroke = pen.press(QPointF(200, y));
            pen.move(stroke, {QPointF(400, y), QPointF(420, y + 10)});
            // Looked at before the release and again after it, as the stroke must not vanish when
            // the drawing ends.
            const bool isSeenAtOnce = isSeen(y);
            pen.release(stroke);
            seen += isSeenAtOnce && isSeen(y);
        }
        // A machine that is busy elsewhere may miss one.
        QVERIFY(seen >= 4);
        const QImage whole = pen.grab();
        QVERIFY(QTest::qWaitFor([&] { return isAlike(board.shown(), whole); }));
    }

    /** The board was quick until now, for instance because the computer was less busy. */
    void nothingOnShowVanishes_data()
    {
        QTest::addColumn<QString>("event");
        for (const char *event : {"all is painted anew", "turned by a tenth", "turned back", "another size"})
            QTest::newRow(event) << event;
    }
    void nothingOnShowVanishes()
    {
        QFETCH(QString, event);
        WindowPainting::setTimeOfATurn(m_usualTime);
        RandomBoard board(1, 64);
        TestBoard &pen = board.board();
        ZelGraphicsView *view = pen.view();
        view->resize(1280, 720);
        pen.scene()->getPaintParam()->setLineWidth(10);
        pen.scene()->getPaintParam()->setLineColor(Qt::black);
        // Columns without an end: wherever the board moves, the same pixels have ink.
        for (int i = 0; i < 300; ++i) {
            // Twenty columns, 50 apart, in pieces of 150 that start every 144 and so overlap by 6.
            // For i = 45 the piece is at x 350, from y 288 to 438.
            pen.draw({QPointF(100 + i % 20 * 50, i / 20 * 144), QPointF(100 + i % 20 * 50, i / 20 * 144 + 150)});
            if (i % 50 == 0)
                board.shown();
        }
        board.paintedAnew();
        // Counts dark pixels along one row, as a share of the width. A share can still be compared
        // after the window has become smaller.
        const auto ink = [&board, view] {
            const QImage shown = board.shown();
            int pixels = 0;
            for (int x = 0; x < shown.width(); ++x)
                pixels += qGray(shown.pixel(x, shown.height() / 3)) < 50;
            return double(pixels) / view->width();
        };
        const double whole = ink();
        QVERIFY(whole > 0.1);

        WindowPainting::setTimeOfATurn(0);
        if (event == "all is painted anew")
            view->viewport()->update();
        else if (event == "another size")
            view->resize(640, 360);
        else
            view->turnToPage(0.1, false, false);
        // Looks once at the turned board before going back, so that its painting is interrupted
        // halfway.
        if (event == "turned back") {
            board.shown();
            view->turnToPage(0, false, false);
        }
        for (int i = 0; i < 100; ++i)
            QVERIFY2(ink() > 0.9 * whole, QByteArray::number(i));
    }

    /** Small boards are quick again after a while, and paint themselves. */
    void endsWhenTheBoardRests()
    {
        RandomBoard board(1, 64);
        board.board().draw({QPointF(100, 100), QPointF(400, 400)});
        const QImage whole = board.board().grab();
        QVERIFY(QTest::qWaitFor([&] { return isAlike(board.shown(), whole); }));
        WindowPainting::setTimeOfATurn(m_usualTime);
        PaintCounter counter;
        board.board().view()->viewport()->installEventFilter(&counter);
        // A quick board answers a small change with one paint event, while painting in steps needs
        // more. The first wait lets older paint events pass before counting.
        const auto paintsForOneChange = [&] {
            QTest::qWait(50);
            counter.paints = 0;
            board.board().view()->viewport()->update(10, 10, 20, 20);
            QTest::qWait(50);
            return counter.paints;
        };
        QVERIFY(QTest::qWaitFor(
            [&] {
                // Each try repaints and so disturbs the rest. The board gets 1.5 s of quiet before
                // the next one.
                QTest::qWait(1500);
                return paintsForOneChange() == 1;
            },
            20000));
        QVERIFY(isAlike(board.shown(), whole));
    }

private:
    qint64 m_usualTime = 0;
};

QTEST_MAIN(SteppedPaintingTest)
#include "tst_steppedpainting.moc"
