/*
 * Takes a picture of a screen, lets the user cut a piece in a ScreenCutWindow and hands it to a
 * slot given by name. start() remembers receiver and slot, and finish() uses them once. There is
 * one proxy, with one capture at a time.
 */
#include "ZelUtils/prscrnproxy.h"

#include "ZelUtils/screencutwindow.h"
#include "ZelUtils/zelutils.h"

#include <QGuiApplication>
#include <QMetaMethod>
#include <QScreen>

#include <utility>

namespace {
PrScrnProxy *theProxy = nullptr;
}

PrScrnProxy *PrScrnProxy::instance()
{
    if (!theProxy) {
        theProxy = new PrScrnProxy;
        // Deletes the proxy, and with it an open window, while the application object is being
        // destroyed.
        qAddPostRoutine([] { delete std::exchange(theProxy, nullptr); });
    }
    return theProxy;
}

PrScrnProxy::~PrScrnProxy()
{
    delete m_window;
}

void PrScrnProxy::start(QSize, bool, bool, QObject *receiver, const char *slot, bool)
{
    // Comes first, while m_receiver and m_slot still belong to the earlier capture.
    cancelCapture();
    m_receiver = receiver;
    // Callers write blanks and "const &", and some the number that SLOT() puts in front.
    m_slot = QMetaObject::normalizedSignature(slot && *slot == '1' ? slot + 1 : slot);

    const auto *widget = qobject_cast<QWidget *>(receiver);
    QScreen *screen = widget ? ZelUtils::screen(widget) : nullptr;
    if (!screen)
        screen = QGuiApplication::primaryScreen();
    // A picture that was set beforehand takes the place of the real screen.
    QPixmap picture = m_screenPicture.isNull() && screen ? screen->grabWindow(0) : m_screenPicture;
    if (picture.isNull()) {
        finish(QPixmap());
        return;
    }
    // At a ratio of 1 the picture's logical size equals its size in pixels.
    picture.setDevicePixelRatio(1.0);
    m_window = new ScreenCutWindow(picture, screen ? screen->geometry() : picture.rect());
    connect(m_window, &ScreenCutWindow::finished, this, &PrScrnProxy::finish);
    m_window->showFullScreen();
    m_window->activateWindow();
}

void PrScrnProxy::cancelCapture()
{
    if (m_window)
        m_window->close();
}

void PrScrnProxy::finish(const QPixmap &piece)
{
    // Keeps the window from reporting a second time.
    if (m_window)
        m_window->disconnect(this);
    m_window.clear();
    // Null if the receiver has been deleted meanwhile; then nothing is called, nor is it when the
    // slot isn't found.
    QObject *receiver = std::exchange(m_receiver, nullptr).data();
    const int index = receiver ? receiver->metaObject()->indexOfMethod(m_slot) : -1;
    if (index >= 0)
        receiver->metaObject()->method(index).invoke(receiver, Qt::QueuedConnection, Q_ARG(QPixmap, piece));
}
