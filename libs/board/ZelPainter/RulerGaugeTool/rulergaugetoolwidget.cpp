/*
 * Lays a see-through view over the board and switches it between catching the pointer and letting
 * it through. An event filter on the window looks at each press, touch and hover first, asks
 * contains() whether a tool is there, and sets the transparency for mouse events to match. The
 * view's own shortcuts are switched along with it. Touches that arrive at the viewport bypass the
 * graphics view and go to m_fingers. resetVisibleRect() fits the scene, which is 1280 units wide,
 * to the widget.
 */
#include "RulerGaugeTool/rulergaugetoolwidget.h"

#include "LinkEngine/model.h"
#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/toolfingers.h"
#include "ZelPainterBase/painterinterface.h"
#include "view/moveditems.h"
#include "zelpainterlog.h"

#include <QAction>
#include <QApplication>
#include <QMouseEvent>
#include <QShortcut>
#include <QTouchEvent>
#include <QWindow>

#include <algorithm>
#include <utility>

// In scene units. The width holds for every widget size, the height only while the whole page is
// shown.
static constexpr QSize PageSize{1280, 590};

RulerGaugeToolWidget::RulerGaugeToolWidget(QWidget *parent)
    : QGraphicsView(parent)
    , m_fingers(std::make_unique<ToolFingers>(this))
{
    setAttribute(Qt::WA_TranslucentBackground);
    // Starts out letting everything through, in step with m_shortcutsEnabled, which starts as
    // false. setAcceptMouseEvent() relies on the two changing together.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setFocusPolicy(Qt::NoFocus); // the keyboard stays with the board
    viewport()->setFocusPolicy(Qt::NoFocus);
    viewport()->setAutoFillBackground(false);
    viewport()->setAttribute(Qt::WA_AcceptTouchEvents);
    viewport()->setCursor(Qt::ArrowCursor);
    m_scene = new RulerGaugeToolScene(this);
    setScene(m_scene);
    m_scene->setSceneRect(QRect(QPoint(), PageSize));
    clearOldPlacesBeforePainting(this);
    // Which keys are free depends on the focused board, so they are worked out anew whenever the
    // focus moves.
    connect(qApp, &QApplication::focusChanged, this, &RulerGaugeToolWidget::updateShortcuts);
}

RulerGaugeToolWidget::~RulerGaugeToolWidget() = default;

std::tuple<bool, QString> RulerGaugeToolWidget::createRulerGaugeAsTool(RulerGaugeTool type)
{
    return m_scene->createRulerGaugeAsTool(type);
}

void RulerGaugeToolWidget::clearTools()
{
    m_scene->clearTools();
}

void RulerGaugeToolWidget::setAuthority(bool authority)
{
    m_scene->setAuthority(authority);
}

void RulerGaugeToolWidget::resetVisibleRect()
{
    // Without a width or height, the scales below would be zero or come from a division by zero.
    if (width() <= 0 || height() <= 0)
        return;
    const QPointer<Model> model = Model::getInstance();
    const bool isWholePage = model && model->getCommandClassroomState()->regionAVisible();
    QRectF room = m_scene->sceneRect();
    // For a widget of 1600 x 600, the whole page is 590 units high and is scaled by 1.25 across
    // and about 1.02 down. Otherwise the height becomes 1280 * 600 / 1600 = 480 and both scales
    // are 1.25, so that the tools keep their proportions.
    room.setHeight(isWholePage ? PageSize.height() : double(PageSize.width()) * height() / width());
    m_scene->setSceneRect(room);
    m_scaleX = width() / room.width();
    m_scaleY = height() / room.height();
    setTransform(QTransform::fromScale(m_scaleX, m_scaleY));
    // Comes last, since the tools are brought back into the scene rectangle set above.
    m_scene->resetVisibleRect();
}

// Keys

void RulerGaugeToolWidget::registerShortcut(const QKeySequence &key, std::function<void()> run)
{
    auto *shortcut = new QShortcut(key, this);
    shortcut->setAutoRepeat(false);
    connect(shortcut, &QShortcut::activated, this, [key, run = std::move(run)] {
        qCInfo(logInput) << key << "active";
        run();
    });
    m_shortcuts.append(shortcut);
    // A new QShortcut is enabled from the start; this turns it off at once if the pointer is on no
    // tool or the board has the key.
    updateShortcuts();
}

void RulerGaugeToolWidget::setShortcutEnabled(bool enabled)
{
    m_shortcutsEnabled = enabled;
    updateShortcuts();
}

/** When two widgets have a key, Qt serves neither. */
void RulerGaugeToolWidget::updateShortcuts()
{
    const auto *board = qobject_cast<ZelPainterBase::ZelPainter *>(QApplication::focusWidget());
    const QList<QAction *> boardKeys = board ? board->actions() : QList<QAction *>();
    for (QShortcut *shortcut : qAsConst(m_shortcuts)) {
        // Only an enabled action of the board takes a key away. If something other than a board
        // has the focus, the list is empty and no key is taken.
        const bool isTaken = std::any_of(boardKeys.begin(), boardKeys.end(), [shortcut](const QAction *action) {
            return action->isEnabled() && action->shortcuts().contains(shortcut->key());
        });
        shortcut->setEnabled(m_shortcutsEnabled && !isTaken);
    }
}

// Who gets a press

void RulerGaugeToolWidget::showEvent(QShowEvent *event)
{
    QGraphicsView::showEvent(event);
    // The native window may not exist before the widget is shown, so the filter can't be installed
    // in the constructor. If the view has moved to another window, the filter moves along at the
    // next show.
    QWindow *window = this->window()->windowHandle();
    if (window == m_watchedWindow)
        return;
    if (m_watchedWindow)
        m_watchedWindow->removeEventFilter(this);
    m_watchedWindow = window;
    if (window)
        window->installEventFilter(this);
}

/** All events of the window pass here before Qt hands them to a widget. */
bool RulerGaugeToolWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (isVisible() && m_watchedWindow && watched == m_watchedWindow)
        choosePointerTarget(event);
    // The event is only looked at, not used up: Qt goes on to deliver it, now according to the new
    // setting.
    return QGraphicsView::eventFilter(watched, event);
}

// A press decides for the whole stroke. While m_pressed is set, mouse moves and leaving the window
// don't change the target, so a line begun on the board stays with the board when it crosses a
// tool.
void RulerGaugeToolWidget::choosePointerTarget(const QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        m_pressed = true;
        // Qt makes a mouse of a stylus, which doesn't know the eraser.
        if (!m_stylusPressed)
            chooseFor(static_cast<const QMouseEvent *>(event)->globalPos());
        break;
    case QEvent::TabletPress:
        m_pressed = m_stylusPressed = true;
        chooseFor(static_cast<const QTabletEvent *>(event)->globalPos(),
                  static_cast<const QTabletEvent *>(event)->pointerType() == QTabletEvent::Eraser);
        break;
    case QEvent::TabletRelease:
        m_stylusPressed = false;
        Q_FALLTHROUGH();
    case QEvent::MouseButtonRelease:
        m_pressed = false;
        break;
    case QEvent::MouseMove: {
        const auto *move = static_cast<const QMouseEvent *>(event);
        if (move->buttons() == Qt::NoButton)
            m_pressed = m_stylusPressed = false; // the release went elsewhere
        // Without a button down the target follows the pointer, so that the tools' buttons get
        // their hover events and the shortcuts work before any press.
        if (!m_pressed)
            chooseFor(move->globalPos());
        break;
    }
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate: {
        bool isNew = false;
        bool isOnTool = false;
        // Only fingers that have just come down are asked, and one of them on a tool is enough. If
        // none is new, the earlier choice stays, wherever the fingers move.
        for (const QTouchEvent::TouchPoint &finger : static_cast<const QTouchEvent *>(event)->touchPoints()) {
            if (finger.state() != Qt::TouchPointPressed)
                continue;
            isNew = true;
            isOnTool = isOnTool || contains(mapFromGlobal(finger.screenPos().toPoint()));
        }
        if (isNew)
            setAcceptMouseEvent(isOnTool);
        break;
    }
    case QEvent::Leave:
        if (!m_pressed)
            setAcceptMouseEvent(false);
        break;
    // Once the touch is over, the next press chooses afresh. Wheel and drag events go to what lies
    // below, even over a tool.
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
    case QEvent::Wheel:
    case QEvent::DragEnter:
        setAcceptMouseEvent(false);
        break;
    default:
        break;
    }
}

void RulerGaugeToolWidget::chooseFor(QPoint global, bool isEraser)
{
    setAcceptMouseEvent(contains(mapFromGlobal(global), isEraser));
}

// Asks twice, because the tools' shapes depend on what is in hand. A pen makes them largest, so a
// miss with a pen is final. Otherwise lookAtHand() may change the hand and the second itemAt()
// decides: a point just above the ruler's edge is a hit with a pen, but no longer once the stylus
// turns out to be held upside down.
bool RulerGaugeToolWidget::contains(QPoint pos, bool isEraser)
{
    if (!itemAt(pos) && m_scene->hasPen())
        return false; // with anything else in hand the tools are only smaller
    m_scene->lookAtHand(mapToScene(pos), isEraser);
    return itemAt(pos);
}

void RulerGaugeToolWidget::setAcceptMouseEvent(bool accept)
{
    // The attribute is the opposite of accept, so if the two differ, the view is already as wanted
    // and the shortcuts needn't be gone through.
    if (accept != testAttribute(Qt::WA_TransparentForMouseEvents))
        return;
    setShortcutEnabled(accept);
    setAttribute(Qt::WA_TransparentForMouseEvents, !accept);
}

// childAt() passes over widgets that are transparent for the mouse, so the view is made so for the
// search and then put back. It sets the attribute directly, which leaves the shortcuts alone. The
// result is null where the window has no child.
QWidget *RulerGaugeToolWidget::widgetBelow(QPoint global)
{
    const bool wasTransparent = testAttribute(Qt::WA_TransparentForMouseEvents);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    QWidget *below = window()->childAt(window()->mapFromGlobal(global));
    setAttribute(Qt::WA_TransparentForMouseEvents, wasTransparent);
    return below;
}

// Fingers

bool RulerGaugeToolWidget::viewportEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
        // Accepting the touch keeps Qt from making mouse events of it, which would reach the tools
        // a second time. A touch whose beginning isn't accepted would get no updates either.
        m_fingers->handle(*static_cast<const QTouchEvent *>(event));
        event->accept();
        return true;
    default:
        return QGraphicsView::viewportEvent(event);
    }
}
