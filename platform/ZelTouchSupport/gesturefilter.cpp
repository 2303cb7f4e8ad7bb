/*
 * Sorts the mouse, stylus and touch events of a widget by device and passes them to pointers that
 * report to one shared target. Touches are consumed here, while mouse and stylus events still
 * reach the widget. Palms and the eraser end go through startPalm, which may pick another widget's
 * filter; that filter owns the pointer and the caller gets a weak reference. A widget that grabbed
 * the palm eraser but not drawing is around a board: a left press that began beside the board is
 * sent anew where it enters. The first grab installs the event filter, and the last ungrab removes
 * it.
 */
#include "ZelTouchSupport/gesturefilter.h"

#include "ZelTouchSupport/zelgesture.h"

#include <QMouseEvent>
#include <QTabletEvent>
#include <QWidget>
#include <QWindow>

#include <qpa/qwindowsysteminterface.h>

#include <algorithm>

namespace {
// Beyond the small numbers that synthetic contacts count up from 0, and below those of the fingers.
constexpr quint64 MouseContact = 1ull << 32;
// Tip and eraser end have different ids, so their strokes can't be mixed up.
constexpr quint64 StylusContact = MouseContact + 1;
constexpr quint64 StylusEndContact = MouseContact + 2;
} // namespace

// The pointers and the finger tracker refer to m_target, so it must stay declared before them. The
// widget as parent is what lets of() find the filter.
GestureFilter::GestureFilter(QWidget *widget)
    : QObject(widget)
    , m_target(widget)
    , m_mouse(m_target, GesturePen, ZelXGesturePoint::Mouse, MouseContact)
    , m_stylus(m_target, GesturePen, ZelXGesturePoint::Stylus, StylusContact)
    , m_fingers(m_target)
{}

GestureFilter::~GestureFilter() = default;

// Looks at direct children only, or a filter of a nested widget could be taken for this one's.
// Null if the widget has none.
GestureFilter *GestureFilter::of(const QWidget *widget)
{
    return widget->findChild<GestureFilter *>(QString(), Qt::FindDirectChildrenOnly);
}

bool GestureFilter::isAroundBoard(const QWidget *widget)
{
    const GestureFilter *filter = widget ? of(widget) : nullptr;
    return filter && filter->isAroundBoard();
}

bool GestureFilter::isAroundBoard() const
{
    return m_target.hasGrabbed(ZelGesture::PalmEraser) && !m_target.hasGrabbed(ZelGesture::Drawing);
}

std::optional<QPointF> GestureFilter::entry(const QWidget *around, QPointF before, QPointF now)
{
    if (!isAroundBoard(around))
        return std::nullopt;
    // The topmost child at the new position must itself have a filter that grabbed drawing; a
    // ruler or another child on top of the board gives no entry.
    const QWidget *board = around->childAt(around->mapFromGlobal(now.toPoint()));
    const GestureFilter *filter = board ? of(board) : nullptr;
    if (!filter || !filter->m_target.hasGrabbed(ZelGesture::Drawing))
        return std::nullopt;
    // One less in each direction, because QRectF counts its far edges as inside: a board 100 wide
    // at x 0 reaches to 99.
    const QRectF place(board->mapToGlobal(QPoint()), board->size() - QSize(1, 1));
    // Halves the step ten times, with now kept inside and before outside. From x 0 to 100 with the
    // board's edge at 60, the middle 50 moves before, then 75 and 62.5 move now. The result lies
    // on the board, about a tenth of a pixel from its edge.
    for (int i = 0; i < 10; ++i) {
        const QPointF middle = (before + now) / 2;
        (place.contains(middle) ? now : before) = middle;
    }
    return now;
}

GestureFilter *GestureFilter::palmTaker(const QWidget *widget, QPointF global)
{
    GestureFilter *own = of(widget);
    if (own && own->m_target.hasGrabbed(ZelGesture::PalmEraser))
        return own;
    // Searches the whole window at any depth. The first match wins, whatever lies on top, so the
    // order of the children decides between overlapping ones.
    const QList<GestureFilter *> others = widget->window()->findChildren<GestureFilter *>();
    for (GestureFilter *other : others) {
        const QWidget *place = other->m_target.widget();
        if (other->m_target.hasGrabbed(ZelGesture::PalmEraser) && place->isVisible() &&
            place->rect().contains(place->mapFromGlobal(global.toPoint())))
            return other;
    }
    return nullptr;
}

std::weak_ptr<GesturePointer> GestureFilter::startPalm(const QWidget *widget, quint64 contact,
                                                       const QVector<QPointF> &way)
{
    // The way must hold at least one point. Its last one decides who takes the palm, since the
    // contact is there now.
    GestureFilter *taker = palmTaker(widget, way.last());
    if (!taker)
        return {};
    std::vector<std::shared_ptr<GesturePointer>> &palms = taker->m_palms;
    const auto isOver = [](const std::shared_ptr<GesturePointer> &palm) { return !palm->isDown(); };
    // Palms that have ended stay in the list until the next one starts, so a weak reference can
    // outlive its stroke.
    palms.erase(std::remove_if(palms.begin(), palms.end(), isOver), palms.end());
    palms.push_back(std::make_shared<GesturePointer>(taker->m_target, GesturePalm, ZelXGesturePoint::Finger, contact));
    const std::weak_ptr<GesturePointer> started = palms.back(); // wiping runs code of the host
    // Local positions count from the widget that was touched, even if another one takes the palm,
    // as do those of later stylus events. With the origin at (100, 50), the global point (130, 90)
    // becomes (30, 40).
    const QPointF origin = widget->mapToGlobal(QPoint());
    if (!palms.back()->press({way.first() - origin, way.first()}))
        return {};
    for (const QPointF &point : way.mid(1)) {
        // Locked anew for each point: this keeps the pointer alive during its move and skips the
        // rest once it is gone.
        if (const std::shared_ptr<GesturePointer> palm = started.lock())
            palm->move({point - origin, point});
    }
    return started;
}

void GestureFilter::grab(int type)
{
    QWidget *widget = m_target.widget();
    // Must be asked before m_target.grab below, or the first grab would never be noticed.
    if (m_target.hasGrabbedNothing()) {
        widget->installEventFilter(this);
        widget->setAttribute(Qt::WA_AcceptTouchEvents);
        // Scroll areas grab it for themselves. Its events would look like the end of our two-finger gestures.
        widget->ungrabGesture(Qt::PanGesture);
    }
    // Without tracking, moves with no button down would not arrive, and follow could not report
    // hovering.
    if (type == ZelGesture::Drawing) {
        widget->setMouseTracking(true);
        widget->setTabletTracking(true);
    }
    m_target.grab(type);
}

void GestureFilter::ungrab(int type)
{
    // What is under way ends first, while the target still has the gesture, so the last points are
    // sent before the grab is gone.
    if (type == ZelGesture::Drawing) {
        m_mouse.abandon();
        m_stylus.abandon();
    } else if (type == ZelGesture::PalmEraser) {
        abandonPalms();
    }
    m_fingers.abandon(type);
    m_target.ungrab(type);
    if (m_target.hasGrabbedNothing())
        m_target.widget()->removeEventFilter(this);
}

bool GestureFilter::eventFilter(QObject *, QEvent *event)
{
    const QWidget *widget = m_target.widget();
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
        if (widget->isEnabled())
            handleMouse(*static_cast<QMouseEvent *>(event));
        return false;
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
        if (widget->isEnabled())
            handleStylus(*static_cast<QTabletEvent *>(event));
        return false;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel: {
        const auto &touch = *static_cast<QTouchEvent *>(event);
        // Returning false leaves the touch to the widget's own handling. An event without a device
        // counts as a touch screen.
        if (!widget->isEnabled() || isAroundBoard() ||
            (touch.device() && touch.device()->type() == QTouchDevice::TouchPad))
            return false;
        m_fingers.handle(touch);
        event->accept(); // otherwise Qt sends no updates
        return true;
    }
    // A disabled widget's releases are no longer handled above, so its strokes have to end here.
    case QEvent::EnabledChange:
        if (!widget->isEnabled())
            abandonAll();
        return false;
    case QEvent::Hide:
    case QEvent::WindowBlocked:
        abandonAll();
        return false;
    default:
        return false;
    }
}

void GestureFilter::handleMouse(const QMouseEvent &event)
{
    // The others were made from touches and from the stylus, which have been here already.
    if (event.source() != Qt::MouseEventNotSynthesized)
        return;
    if (!isAroundBoard()) {
        follow(m_mouse, event, {event.localPos(), event.screenPos()});
    } else if (const std::optional<QPointF> entry = entryOf(event, event.screenPos())) {
        // Qt keeps sending a pressed mouse to the widget where it went down. A release and a new
        // press at the entry let the board get the rest of the stroke. entryOf has forgotten the
        // press by then, so the events made here don't cause another entry.
        QWindow *window = m_target.widget()->window()->windowHandle();
        for (const QEvent::Type type : {QEvent::MouseButtonRelease, QEvent::MouseButtonPress})
            QWindowSystemInterface::handleMouseEvent<QWindowSystemInterface::SynchronousDelivery>(
                window, event.timestamp(), window->mapFromGlobal(entry->toPoint()), *entry,
                type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton, type,
                event.modifiers());
    }
}

/** What the board itself leaves to others comes here, too. */
template <typename PointerEvent>
std::optional<QPointF> GestureFilter::entryOf(const PointerEvent &event, QPointF global)
{
    const bool moves = event.type() == QEvent::MouseMove || event.type() == QEvent::TabletMove;
    // A press counts only where no child lies, a move only if such a press came before it.
    const bool isFromHere = moves ? m_around.has_value() : !m_target.widget()->childAt(event.pos());
    const QPointF before = m_around.value_or(global);
    // Just the left button may be down. A release or a second button forgets the press, and later
    // moves find nothing to go on from.
    m_around = isFromHere && event.buttons() == Qt::LeftButton ? std::make_optional(global) : std::nullopt;
    const std::optional<QPointF> entry =
        m_around ? GestureFilter::entry(m_target.widget(), before, global) : std::nullopt;
    // One entry for each press. Pressed at x 10 and moved to 40, then to 90 on a board that starts
    // at 60, the search runs between 40 and 90.
    if (entry)
        m_around.reset();
    return entry;
}

void GestureFilter::handleStylus(const QTabletEvent &event)
{
    const PointerPosition position{event.posF(), event.globalPosF(), event.pressure()};
    if (event.pointerType() != QTabletEvent::Eraser) {
        if (!isAroundBoard()) {
            follow(m_stylus, event, position);
        } else if (const std::optional<QPointF> entry = entryOf(event, event.globalPosF())) {
            QWindow *window = m_target.widget()->window()->windowHandle();
            // The first event lifts the tip, the second sets it down on the board, like the
            // release and press for the mouse.
            for (const Qt::MouseButton button : {Qt::NoButton, Qt::LeftButton})
                QWindowSystemInterface::handleTabletEvent(
                    window, event.timestamp(), window->mapFromGlobal(entry->toPoint()), *entry, event.deviceType(),
                    event.pointerType(), button, event.pressure(), event.xTilt(), event.yTilt(),
                    event.tangentialPressure(), event.rotation(), event.z(), event.uniqueId(), event.modifiers());
        }
        return;
    }
    if (event.type() == QEvent::TabletPress && isAroundBoard() && m_target.widget()->childAt(event.pos()))
        return; // the board wipes there itself, unless a ruler is in the way
    // Held for the whole call, so the pointer survives if the host drops it while wiping. After
    // its release it ignores further moves, so m_stylusEnd needs no reset.
    const std::shared_ptr<GesturePointer> eraser = m_stylusEnd.lock();
    if (event.type() == QEvent::TabletPress && event.button() == Qt::LeftButton)
        m_stylusEnd = startPalm(m_target.widget(), StylusEndContact, {position.global});
    else if (eraser && event.type() == QEvent::TabletMove)
        eraser->move(position);
    else if (eraser && event.type() == QEvent::TabletRelease && event.button() == Qt::LeftButton)
        eraser->release(position);
}

template <typename PointerEvent>
void GestureFilter::follow(GesturePointer &pointer, const PointerEvent &event, const PointerPosition &position)
{
    const bool moves = event.type() == QEvent::MouseMove || event.type() == QEvent::TabletMove;
    const bool lifts = event.type() == QEvent::MouseButtonRelease || event.type() == QEvent::TabletRelease;
    if (moves) {
        // Left together with other buttons still draws. Other buttons alone end the stroke, and
        // their presses and releases are ignored below.
        if (event.buttons() & Qt::LeftButton)
            pointer.move(position);
        else if (event.buttons() == Qt::NoButton)
            pointer.hover(position);
        else
            pointer.abandon();
    } else if (event.button() == Qt::LeftButton) {
        if (lifts)
            pointer.release(position);
        else
            pointer.press(position); // a double click as well: it is the second of two quick dots
    }
}

void GestureFilter::abandonPalms()
{
    // The copy keeps the loop valid if that code starts a palm, which changes m_palms.
    const std::vector<std::shared_ptr<GesturePointer>> palms = m_palms; // their last points may run code of the host
    for (const std::shared_ptr<GesturePointer> &palm : palms)
        palm->abandon();
}

void GestureFilter::abandonAll()
{
    m_mouse.abandon();
    m_stylus.abandon();
    abandonPalms();
    m_fingers.abandon();
}
