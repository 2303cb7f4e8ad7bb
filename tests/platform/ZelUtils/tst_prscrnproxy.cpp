/*
 * Picks pieces out of a screen picture made for the test, so that the desktop's real content does
 * not matter. init() gives the picture to the shared proxy, each start() opens a window for the
 * choice, and the answer reaches the Receiver later through the event loop. A choice that is given
 * up is answered as well, with a null pixmap.
 */
#include "ZelUtils/prscrnproxy.h"

#include <QPainter>
#include <QScreen>
#include <QtTest>

class Receiver : public QWidget
{
    Q_OBJECT

public:
    QList<QPixmap> pieces;

public slots:
    // The proxy gets this signature as a string, so a renamed slot or a changed argument is not
    // noticed by the compiler.
    void onGrabFinished(const QPixmap &piece) { pieces.append(piece); }
};

class TestPrScrnProxy : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        const QSize screen = QGuiApplication::primaryScreen()->size();
        QPixmap picture(2 * screen); // as on a screen with fine pixels
        picture.fill(Qt::white);
        // The picture has two pixels for each point of the window: 80 by 60 pixels at (200, 100)
        // are 40 by 30 points at (100, 50), with the last point at (139, 79).
        QPainter(&picture).fillRect(QRect(200, 100, 80, 60), Qt::red);
        PrScrnProxy::instance()->setScreenPicture(picture);
    }

    void everyStartIsAnsweredOnce()
    {
        Receiver receiver;
        const auto start = [&receiver] {
            PrScrnProxy::instance()->start(QSize(9999, 9999), false, true, &receiver, "onGrabFinished(const QPixmap &)",
                                           false);
            QWidget *window = QApplication::topLevelWidgets().last();
            for (QWidget *each : QApplication::topLevelWidgets()) {
                if (each->isVisible())
                    window = each;
            }
            return window;
        };

        QWidget *window = start();
        // The drag runs from the bottom right corner to the top left, so the proxy has to put the
        // corners in order.
        QTest::mousePress(window, Qt::LeftButton, {}, QPoint(139, 79));
        QTest::mouseMove(window, QPoint(120, 60));
        // This move states that the left button is held down, as in a real drag.
        QMouseEvent move(QEvent::MouseMove, QPointF(100, 50), Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(window, &move);
        QTest::mouseRelease(window, Qt::LeftButton, {}, QPoint(100, 50));
        QCOMPARE(receiver.pieces.size(), 0);
        QTRY_COMPARE(receiver.pieces.size(), 1);
        const QImage piece = receiver.pieces.first().toImage();
        // The 40 by 30 points must come back as 80 by 60 pixels, give or take four at the edges.
        QVERIFY(qAbs(piece.width() - 80) <= 4 && qAbs(piece.height() - 60) <= 4);
        QCOMPARE(piece.pixelColor(piece.rect().center()), QColor(Qt::red));

        QTest::keyClick(start(), Qt::Key_Escape);
        QTRY_COMPARE(receiver.pieces.size(), 2);
        QTest::mousePress(start(), Qt::RightButton);
        QTRY_COMPARE(receiver.pieces.size(), 3);
        start();
        start(); // ends the one before
        PrScrnProxy::instance()->cancelCapture();
        // Nothing is left to cancel here, so no further answer may come: three from before and two
        // for the last two starts make five.
        PrScrnProxy::instance()->cancelCapture();
        QTest::qWait(20);
        QCOMPARE(receiver.pieces.size(), 5);
        for (int i = 1; i < 5; ++i)
            QVERIFY(receiver.pieces.at(i).isNull());
    }
};

QTEST_MAIN(TestPrScrnProxy)
#include "tst_prscrnproxy.moc"
