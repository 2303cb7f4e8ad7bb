/*
 * Sends mouse, tablet and touch input to a shown widget and checks after the steps whether one
 * PointerWatch reports a pointer as down. That object is shared by all steps, so each kind of
 * input has to end lifted before the next begins.
 */
#include "input/pointerwatch.h"

#include <QWidget>
#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

class PointerWatchTest : public QObject
{
    Q_OBJECT

private slots:
    void everyPointerCountsAsDownUntilItIsLifted()
    {
        QWidget widget;
        widget.setAttribute(Qt::WA_AcceptTouchEvents);
        widget.show();
        // The window handle exists only after show().
        QWindow *window = widget.windowHandle();
        const PointerWatch pointer;
        QVERIFY(!pointer.isDown());

        QTest::mousePress(window, Qt::RightButton);
        QVERIFY(pointer.isDown());
        QTest::mouseRelease(window, Qt::RightButton);
        QVERIFY(!pointer.isDown());

        for (const Qt::MouseButtons buttons : {Qt::LeftButton, Qt::NoButton}) {
            QWindowSystemInterface::handleTabletEvent(window, {9, 9}, {9, 9}, QTabletEvent::Stylus, QTabletEvent::Pen,
                                                      buttons, 0.5, 0, 0, 0, 0, 0, 1);
            // The tablet event waits in Qt's queue until events are processed.
            QCoreApplication::processEvents();
            QCOMPARE(pointer.isDown(), buttons != Qt::NoButton);
        }

        QTouchDevice *screen = QTest::createTouchDevice();
        QTest::touchEvent(window, screen).press(1, QPoint(9, 9), window).press(2, QPoint(90, 9), window);
        // Finger 1 goes while finger 2 rests, so the pointer still counts as down.
        QTest::touchEvent(window, screen).release(1, QPoint(9, 9), window).stationary(2);
        QVERIFY(pointer.isDown());
        QTest::touchEvent(window, screen).release(2, QPoint(90, 9), window);
        QVERIFY(!pointer.isDown());
        QTest::touchEvent(window, screen).press(1, QPoint(9, 9), window);
        QVERIFY(pointer.isDown());
        // A cancelled touch brings no release, yet finger 1 must not stay down.
        QWindowSystemInterface::handleTouchCancelEvent<QWindowSystemInterface::SynchronousDelivery>(window, screen);
        QVERIFY(!pointer.isDown());
    }
};

QTEST_MAIN(PointerWatchTest)
#include "tst_pointerwatch.moc"
