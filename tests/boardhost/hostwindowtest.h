/*
 * Opens a BoardWindow of a fixed size and sends it mouse or touch events as the platform would. A
 * test calls openWindow() before drag(), which needs the native window that showing creates, and
 * closeWindow() at the end.
 */
#pragma once

#include "boardwindow.h"

#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

#include <memory>

/** For tests that use the host's window as a person does, with a mouse and a finger. */
class HostWindowTest : public QObject
{
protected:
    HostWindowTest()
    {
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }

    void openWindow(const BoardPlace &place)
    {
        /* The old window goes before the new one is built, so the two never exist together. */
        m_window.reset();
        m_window = std::make_unique<BoardWindow>(place);
        m_window->resize(1300, 660);
        m_window->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_window.get()));
    }

    void closeWindow()
    {
        m_window.reset();
        /* Outside an event loop, what deleteLater() has queued stays alive until these events are
           sent. */
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    /* Each point is one event, and the last one also releases. Two equal points make a click or a
       tap: press, move to the same place, release. */
    void drag(const QVector<QPoint> &way, bool byFinger = false)
    {
        QWindow *window = m_window->windowHandle();
        for (int i = 0; i < way.size(); ++i) {
            const bool begins = i == 0;
            const bool ends = i + 1 == way.size();
            if (byFinger && begins)
                QTest::touchEvent(window, m_screen).press(0, way[i], window);
            else if (byFinger)
                QTest::touchEvent(window, m_screen).move(0, way[i], window);
            else if (begins)
                QTest::mousePress(window, Qt::LeftButton, {}, way[i]);
            else
                QTest::mouseMove(window, way[i]);
            if (byFinger && ends)
                QTest::touchEvent(window, m_screen).release(0, way[i], window);
            else if (ends)
                QTest::mouseRelease(window, Qt::LeftButton, {}, way[i]);
        }
        QCoreApplication::processEvents();
    }

    QTouchDevice *const m_screen = new QTouchDevice;
    std::unique_ptr<BoardWindow> m_window;
};
