/*
 * Sends made-up mouse, touch and stylus events into a window where an overlay with measuring tools
 * lies over a board that keeps notes. The events enter through Qt's window system interface, so
 * Qt's own delivery decides whether the overlay or the board gets them. What reaches the board is
 * kept as text in two lists, one for drawing calls and one for events. Events need an exposed
 * window, which the constructor waits for.
 */
#include "measuringdesk.h"

#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "ZelCoreEngine/coreengine.h"

#include <QTabletEvent>
#include <QTouchDevice>
#include <QtTest>

#include <qpa/qwindowsysteminterface.h>
#include <qpa/qwindowsysteminterface_p.h>

FakeBoard::FakeBoard(QWidget *parent)
    : ZelPainter(parent, 1280, 590, 1, ResizeFit, false, 1)
{
    // Touches land on the viewport, and Qt delivers touch events just to widgets with this
    // attribute. Without it no finger would be noted.
    viewport()->setAttribute(Qt::WA_AcceptTouchEvents);
}

void FakeBoard::note(const char *call, QPoint global)
{
    m_isDrawing = m_isDrawing || qstrcmp(call, "start") == 0;
    const QPoint point = mapFromGlobal(global);
    calls << QStringLiteral("%1 %2,%3").arg(call).arg(point.x()).arg(point.y());
}

void FakeBoard::finishDrawLine(QPoint)
{
    // A finish with nothing started is neither noted nor signalled. The flag falls before the
    // signal goes out, so a slot that finishes again changes nothing.
    if (!m_isDrawing)
        return;
    m_isDrawing = false;
    calls << "finish";
    emit finishToolDrawing();
}

void FakeBoard::startDrawArc(QPoint centre, double radius, double startAngle, double endAngle)
{
    m_isDrawing = true;
    const QPoint point = mapFromGlobal(centre);
    // Radius and angles are rounded, so that a radius of 99.6 is noted as r100.
    calls << QStringLiteral("arc %1,%2 r%3 %4 %5")
                 .arg(point.x())
                 .arg(point.y())
                 .arg(qRound(radius))
                 .arg(qRound(startAngle))
                 .arg(qRound(endAngle));
}

void FakeBoard::processDrawArc(double angle)
{
    calls << QStringLiteral("turn %1").arg(qRound(angle));
}

void FakeBoard::finishDrawArc(double, bool circle, QPoint, double)
{
    if (!m_isDrawing)
        return;
    m_isDrawing = false;
    calls << (circle ? "finish circle" : "finish arc");
    emit finishToolDrawing();
}

bool FakeBoard::viewportEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        input << "mouse";
        return true;
    case QEvent::TabletPress:
        input << "stylus";
        event->accept(); // or Qt makes a mouse of it
        return true;
    case QEvent::Wheel:
        input << "wheel";
        return true;
    case QEvent::DragEnter:
        input << "drag";
        event->accept();
        return true;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
        // An event also tells of fingers that were down before. Counting the pressed ones notes a
        // finger once, even when it joins others in a TouchUpdate.
        for (const QTouchEvent::TouchPoint &finger : static_cast<QTouchEvent *>(event)->touchPoints()) {
            if (finger.state() == Qt::TouchPointPressed)
                input << "finger";
        }
        event->accept();
        return true;
    default:
        return ZelPainter::viewportEvent(event);
    }
}

namespace {

RulerGaugeToolMoleData *joinAs(quint64 userId)
{
    ZelEngine::CoreEngine::instance()->setUserId(userId);
    return new RulerGaugeToolMoleData;
}

QTouchDevice *touchScreen()
{
    // Registered once and shared by the desks. It is not deleted, since Qt keeps the pointer.
    static QTouchDevice *screen = [] {
        auto *device = new QTouchDevice;
        device->setType(QTouchDevice::TouchScreen);
        device->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(device);
        return device;
    }();
    return screen;
}

} // namespace

// The members are made in the order of their declaration. The overlay comes after the board
// because a later sibling lies on top, and after the channel so that the user is set by then.
MeasuringDesk::MeasuringDesk(quint64 userId, double scale)
    : board(new FakeBoard(this))
    , channel(joinAs(userId))
    , overlay(new RulerGaugeToolWidget(this))
{
    channel->setParent(overlay);
    resize(QSize(1280, 590) * scale);
    board->resize(size());
    overlay->resize(size());
    overlay->resetVisibleRect();
    overlay->setAuthority(true);
    show();
    board->setFocus();
    if (!QTest::qWaitForWindowExposed(this))
        qFatal("no window");
}

MeasuringDesk::~MeasuringDesk() = default;

RulerGaugeToolBaseItem *MeasuringDesk::open(RulerGaugeTool type)
{
    return std::get<0>(overlay->createRulerGaugeAsTool(type)) ? toolItems().constFirst() : nullptr;
}

QList<RulerGaugeToolBaseItem *> MeasuringDesk::toolItems() const
{
    QList<RulerGaugeToolBaseItem *> tools;
    // Qt gives the items from the top down. open() relies on this when it takes the first one as
    // the new tool.
    for (QGraphicsItem *item : overlay->scene()->items()) {
        if (auto *tool = dynamic_cast<RulerGaugeToolBaseItem *>(item))
            tools << tool;
    }
    return tools;
}

void MeasuringDesk::endUse() const
{
    for (const RulerGaugeToolBaseItem *tool : toolItems()) {
        // This finds timers at any depth below the tool. Stopping them emits no timeout.
        for (QTimer *inUse : tool->findChildren<QTimer *>())
            inUse->stop();
    }
}

QStringList MeasuringDesk::content() const
{
    QStringList lines;
    for (RulerGaugeToolBaseItem *tool : toolItems())
        lines << tool->uniqueId() + ' ' + tool->serializeState().toHex();
    return lines;
}

QImage MeasuringDesk::picture(const QColor &ground) const
{
    QImage picture(overlay->size(), QImage::Format_ARGB32_Premultiplied);
    picture.fill(ground);
    // The viewport's own background is left out, so the ground shows wherever nothing is painted.
    // The board is a sibling of the overlay and does not appear.
    overlay->viewport()->render(&picture, {}, {}, QWidget::DrawChildren);
    return picture;
}

void MeasuringDesk::sendMouse(QEvent::Type type, QPoint point, Qt::MouseButton button, Qt::MouseButtons held,
                              Qt::KeyboardModifiers modifiers)
{
    // The held buttons are those after the event: a press includes its button, a release does not.
    // processEvents() delivers the queued event before the caller goes on.
    QWindowSystemInterface::handleMouseEvent(windowHandle(), point, mapToGlobal(point), held, button, type, modifiers);
    QCoreApplication::processEvents();
}

void MeasuringDesk::press(QPoint point, Qt::KeyboardModifiers modifiers)
{
    sendMouse(QEvent::MouseButtonPress, point, Qt::LeftButton, Qt::LeftButton, modifiers);
}

void MeasuringDesk::move(QPoint point)
{
    sendMouse(QEvent::MouseMove, point, Qt::NoButton, Qt::LeftButton);
}

void MeasuringDesk::release(QPoint point)
{
    sendMouse(QEvent::MouseButtonRelease, point, Qt::LeftButton, Qt::NoButton);
}

void MeasuringDesk::hover(QPoint point)
{
    sendMouse(QEvent::MouseMove, point, Qt::NoButton, Qt::NoButton);
}

void MeasuringDesk::drag(const QVector<QPoint> &way)
{
    // The way needs at least one point. Points A, B, C give a press at A, moves to B and C, and a
    // release at C.
    press(way.constFirst());
    for (int i = 1; i < way.size(); ++i)
        move(way[i]);
    release(way.constLast());
}

void MeasuringDesk::fingers(const QVector<std::tuple<int, FingerState, QPoint>> &changes)
{
    // The changes go out together on commit, so moving finger 0 and putting down finger 1 make one
    // TouchUpdate.
    QTest::QTouchEventSequence sequence = QTest::touchEvent(windowHandle(), touchScreen());
    for (const auto &[finger, state, point] : changes) {
        if (state == Down)
            sequence.press(finger, point, windowHandle());
        else if (state == On)
            sequence.move(finger, point, windowHandle());
        else
            sequence.release(finger, point, windowHandle());
    }
    sequence.commit();
}

void MeasuringDesk::stylus(QEvent::Type type, QPoint point, bool isUpsideDown)
{
    // As on X11, Qt makes a mouse of a stylus that nobody wants.
    QWindowSystemInterfacePrivate::TabletEvent::setPlatformSynthesizesMouse(false);
    // Qt is not told the type. It sees a press or release in how the held buttons differ from
    // those of the event before.
    const Qt::MouseButtons held = type == QEvent::TabletRelease ? Qt::NoButton : Qt::LeftButton;
    QWindowSystemInterface::handleTabletEvent(windowHandle(), point, mapToGlobal(point), QTabletEvent::Stylus,
                                              isUpsideDown ? QTabletEvent::Eraser : QTabletEvent::Pen, held,
                                              held ? 0.5 : 0, 0, 0, 0, 0, 0, 1, Qt::NoModifier);
    QCoreApplication::processEvents();
}
