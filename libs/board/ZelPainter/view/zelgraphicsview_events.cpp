/*
 * Takes the events of the board's widget and spreads them over the scene, the pointer router, the
 * scene control and the page turning. Mouse handlers pass events to the base class unless a
 * document is loading or the menu claims the point. Wheel and kinetic scrolls are turned into
 * parts of a page and end in turnToPage. Painting tries the ordinary way against a time limit and
 * goes over to stepped painting when that is too slow; paintEvent, paintStepped and drawBackground
 * have to agree on who runs the stopwatch.
 */
#include "zelgraphicsview.h"

#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelgestureprepareevent.h"
#include "ZelTouchSupport/zelpaintererasergesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "input/inputmngr.h"
#include "input/pointerrouter.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "turnpagehandler.h"
#include "view/steppedpainting.h"
#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxtext.h"

#include <QDebug>
#include <QGestureEvent>
#include <QMouseEvent>
#include <QPaintEvent>
#include <QScrollEvent>
#include <QScrollPrepareEvent>
#include <QSvgWidget>

namespace {

// Wheels and touch pads report in different units.
constexpr double PixelsPerPage = 200.0;
constexpr double NotchesPerPage = 10.0;
// A kinetic scroll that runs away is held to a short step.
constexpr double MaxScrollStep = 0.3;
// A step of 0.5 pages becomes 0.1, while one of 0.3 is still taken as it is.
constexpr double HeldScrollStep = 0.1;

} // namespace

bool ZelGraphicsView::isLoadingDocument() const
{
    const ZelXDataMgr *documents = documentManager();
    return documents && documents->isLoading();
}

/** In view mode the widget below the board hears of the pointer as well. */
void ZelGraphicsView::finishPointerEvent(QMouseEvent *event)
{
    // An ignored event travels on to the parent widget, an accepted one ends here. If the widget
    // is transparent for the mouse, view mode leaves the event as the handlers left it.
    if (inputMode() != ZelPainterBase::ModeView)
        event->accept();
    else if (!testAttribute(Qt::WA_TransparentForMouseEvents))
        event->ignore();
}

// Drawing comes through the touch layer, before these handlers see the event. They serve the scene's items.

void ZelGraphicsView::mousePressEvent(QMouseEvent *event)
{
    // The focus is taken before the test for loading, so a click during loading still brings the
    // keyboard here.
    setFocus(Qt::MouseFocusReason);
    if (isLoadingDocument())
        return;
    if (inputMode() == ZelPainterBase::ModeView && event->button() == Qt::LeftButton)
        playAV(mapToScene(event->pos()));
    // The scene doesn't get a press at a point that the menu reports as new. The double click
    // makes the same test, so the two stay in step.
    if (!m_sceneCtl || !m_sceneCtl->getContextMenu()->isNewAt(mapToScene(event->pos())))
        ZelPainter::mousePressEvent(event);
    finishPointerEvent(event);
}

void ZelGraphicsView::mouseMoveEvent(QMouseEvent *event)
{
    if (inputMode() == ZelPainterBase::ModeEraser) {
        // Just the visibility is set here. Place and size come from showEraseModeCursor.
        if (m_eraseModeCursor)
            m_eraseModeCursor->setVisible(ZelTouch::deviceType() != ZelTouch::TouchScreen);
    } else if (inputMode() != ZelPainterBase::ModeView) {
        setCursorStyle();
    }
    ZelPainter::mouseMoveEvent(event);
    finishPointerEvent(event);
}

void ZelGraphicsView::mouseReleaseEvent(QMouseEvent *event)
{
    if (isLoadingDocument())
        return;
    // When several fingers have touched the screen, the scene isn't told of the release, except in
    // view mode.
    const bool isSeveralFingers =
        ZelTouch::deviceType() == ZelTouch::TouchScreen && ZelTouch::getLastMaxTouchCount() > 1;
    if (inputMode() == ZelPainterBase::ModeView || !isSeveralFingers)
        ZelPainter::mouseReleaseEvent(event);
    finishPointerEvent(event);
}

void ZelGraphicsView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (isLoadingDocument() || !scene())
        return;
    const QPointF scenePoint = mapToScene(event->pos());
    // On a button of the menu it is two clicks.
    const bool isOnBoard = !m_sceneCtl || !m_sceneCtl->getContextMenu()->isButtonPressed();
    switch (inputMode()) {
    case ZelPainterBase::ModeView:
        event->accept();
        return;
    case ZelPainterBase::ModeText:
        if (!isOnBoard)
            break;
        if (m_currentEditingText)
            return;
        // Goes down the items until one is a text, so a text under a drawing can still be opened.
        // Select mode looks at the first item alone.
        for (ZelXShape *shape : itemsAtScenePoint(scene(), scenePoint)) {
            if (editText(shape))
                return;
        }
        return;
    case ZelPainterBase::ModeSelect:
        // With no item at the point value(0) is null. editText answers false to that, and the
        // scene gets the double click.
        if (isOnBoard && editText(itemsAtScenePoint(scene(), scenePoint).value(0)))
            return;
        break;
    default:
        break;
    }
    if (!m_sceneCtl || !m_sceneCtl->getContextMenu()->isNewAt(scenePoint))
        ZelPainter::mouseDoubleClickEvent(event);
}

/** False when the item is no text. */
bool ZelGraphicsView::editText(ZelXShape *shape)
{
    auto text = dynamic_cast<ZelXText *>(shape);
    if (text && getHasAuthority())
        text->onDoubleClicked();
    // True for a text even if missing authority kept it closed, so the search in text mode ends at
    // this text and doesn't open one below it.
    return text;
}

void ZelGraphicsView::wheelEvent(QWheelEvent *event)
{
    if (getPageNum() == 1) {
        // A single page has nowhere to turn, so the wheel is left to the widget around the board.
        event->ignore();
        return;
    }
    if (turnPageDisabled()) {
        qCInfo(logInput) << "limit student scroll Blackboard";
        return;
    }
    if (!getHasAuthority()) {
        ZelPainter::wheelEvent(event);
        return;
    }
    event->accept();
    const double pages = wheelPages(event);
    // Zero also means that a fine wheel hasn't completed a notch yet. The event is accepted by
    // then and won't scroll a parent.
    if (pages == 0)
        return;
    const double before = getCurrentTargetPageIndex();
    // A positive delta leads back: from page 2.0 one notch goes to 1.9. With 5 pages the result
    // stays between 0 and 4.
    const double target = qBound(0.0, TurnPageHandler::rounded(before - pages), double(getPageNum() - 1));
    // At either end the target equals the present page, and the second argument tells turnToPage
    // so.
    turnToPage(target, target != before, true);
    qCInfo(logInput) << "turn to page: " << target;
}

/** Fine wheels report parts of a notch, which wait here until they are a whole one. */
double ZelGraphicsView::wheelPages(const QWheelEvent *event)
{
    if (!event->pixelDelta().isNull())
        return event->pixelDelta().y() / PixelsPerPage;
    const int angle = event->angleDelta().y();
    // A change of direction drops the rest. With 80 waiting, a delta of -40 leaves -40; otherwise
    // the old 80 would first have to be worn down before the page moved the other way.
    const bool turnsBack = angle > 0 ? m_wheelRest < 0 : angle < 0 && m_wheelRest > 0;
    m_wheelRest = (turnsBack ? 0 : m_wheelRest) + angle;
    // A notch is 120. With 90 waiting, 60 more make 150: one notch is reported and 30 stay.
    // Division and remainder both cut towards zero, so -150 gives -1 and -30 in the same way.
    const int notches = m_wheelRest / QWheelEvent::DefaultDeltasPerStep;
    m_wheelRest %= QWheelEvent::DefaultDeltasPerStep;
    return notches / NotchesPerPage;
}

void ZelGraphicsView::keyPressEvent(QKeyEvent *event)
{
    // The scene control sees the key first, but can't keep it from the base class, which gets it
    // in any case.
    if (m_sceneCtl)
        m_sceneCtl->overrideKeyPressEvent(event);
    ZelPainter::keyPressEvent(event);
}

void ZelGraphicsView::keyReleaseEvent(QKeyEvent *event)
{
    if (m_sceneCtl)
        m_sceneCtl->overrideKeyReleaseEvent(event);
    ZelPainter::keyReleaseEvent(event);
}

void ZelGraphicsView::focusInEvent(QFocusEvent *event)
{
    emit signalActived();
    m_lastFocusPainter = this;
    refreshCursorOnFocus();
    ZelPainter::focusInEvent(event);
}

void ZelGraphicsView::focusOutEvent(QFocusEvent *event)
{
    // A list of sizes or colours has opened for the text that is being written, or a menu beside somebody who draws.
    if (event->reason() == Qt::PopupFocusReason && (m_currentEditingText || (m_inputMngr && m_inputMngr->isDrawing())))
        return;
    // Whoever has emptied a text looks up what he will write.
    if (event->reason() == Qt::ActiveWindowFocusReason && m_currentEditingText &&
        m_currentEditingText->fullText().trimmed().isEmpty())
        return;
    // Any other loss of focus ends what is under way. The early returns above skip this, and the
    // base class with it.
    if (m_inputMngr)
        m_inputMngr->cancelOperation();
    refreshCursorOnFocus();
    ZelPainter::focusOutEvent(event);
}

/** A temporary selection keeps the cursor of the tool that it interrupts. */
void ZelGraphicsView::refreshCursorOnFocus()
{
    const SelectedManager *selected = selectedManager();
    if (selected && !selected->isSelectionPending())
        setCursorStyle();
}

void ZelGraphicsView::enterEvent(QEvent *event)
{
    ZelPainter::enterEvent(event);
    // A plain enter event carries no position here, so the pointer is asked for its own and mapped
    // from the screen to the viewport.
    if (m_eraseModeCursor)
        showEraseModeCursor(viewport()->mapFromGlobal(QCursor::pos()));
}

void ZelGraphicsView::leaveEvent(QEvent *event)
{
    // The cursor is a child of the viewport and would stay where the pointer left the board.
    if (m_eraseModeCursor)
        m_eraseModeCursor->hide();
    ZelPainter::leaveEvent(event);
    if (ZelGraphicsScene *scene = getScene())
        scene->emitLeaved();
}

void ZelGraphicsView::scrollContentsBy(int dx, int dy)
{
    ZelPainter::scrollContentsBy(dx, dy);
    // What stays on show is moved, not painted anew.
    if (ZelGraphicsScene *scene = getScene())
        scene->itemRuns().visitAllOnce();
}

void ZelGraphicsView::paintEvent(QPaintEvent *event)
{
    // True means that stepped painting has done the work. On false the base class paints, and
    // drawBackground starts the stopwatch on the way if the paint is for the window.
    if (!paintStepped(*event)) {
        ZelPainter::paintEvent(event);
        // Has to come before stop, after which the time would read -1.
        const qint64 time = WindowPainting::getTime();
        const bool isReady = WindowPainting::stop();
        // A negative time means that the stopwatch never ran, so there is nothing worth keeping.
        if (isReady && time >= 0)
            m_steppedPainting->keep(event->region(), time);
        if (isReady)
            return;
        // Items stayed out, so this paint is incomplete. Stepped painting is started with the time
        // it took and paints the same region again within this event.
        m_steppedPainting->start(time);
        paintStepped(*event);
    }
    // The scene learns where its items are, and paints none. It clears only places that it knows.
    QPaintEvent nowhere(QRect(-1000000, -1000000, 1, 1));
    ZelPainter::paintEvent(&nowhere);
}

/** False when the scene paints itself. */
bool ZelGraphicsView::paintStepped(const QPaintEvent &event)
{
    // Lives just as long as this method. A widget takes one painter at a time, and the base class
    // opens its own after a false.
    QPainter painter(viewport());
    if (!scene() || !WindowPainting::isFor(painter, viewport()))
        return false;
    if (!m_steppedPainting->isUnderWay()) {
        // A region known to be slow goes straight to steps, which saves an ordinary paint that
        // would be cut anyway.
        if (!m_steppedPainting->isSlow(event.region()))
            return false;
        m_steppedPainting->start(0);
    }
    // The background is drawn in scene coordinates. The steps get the event's region, which is in
    // viewport pixels, so the transform is taken back before them.
    painter.setWorldTransform(viewportTransform());
    drawBackground(&painter, mapToScene(event.rect()).boundingRect());
    painter.resetTransform();
    m_steppedPainting->paint(painter, event.region());
    return true;
}

void ZelGraphicsView::drawBackground(QPainter *painter, const QRectF &rect)
{
    ZelPainter::drawBackground(painter, rect);
    // The clock starts after the background, so the whole budget goes to the items. It doesn't
    // start for steps, which paintEvent doesn't follow with stop, nor for a grab, which must come
    // out complete.
    if (!m_steppedPainting->isUnderWay() && WindowPainting::isFor(*painter, viewport()))
        WindowPainting::start(rect, WindowPainting::getTimeForPaint());
}

void ZelGraphicsView::resizeEvent(QResizeEvent *event)
{
    ZelPainter::resizeEvent(event);
    if (m_resizeMode != ResizeFit)
        return;
    const QTransform rotation = QTransform().rotate(m_rotateAngle);
    const QRectF page = rotation.mapRect(sceneRect());
    // An empty view would give a scale of 0, and an empty page a division by 0.
    if (event->size().isEmpty() || page.isEmpty())
        return;
    // The sides are measured after the rotation: a 1600 x 900 page turned by 90 degrees is 900 x
    // 1600, so a 450 x 800 view gives 0.5 both ways. The two scales are independent, and other
    // shapes stretch the page.
    m_xScale = event->size().width() / page.width();
    m_yScale = event->size().height() / page.height();
    // Qt applies the left factor first. Scaling must follow the rotation, since the scales belong
    // to the turned sides.
    setTransform(rotation * QTransform::fromScale(m_xScale, m_yScale));
    emit matrixChanged();
    setProgressBarPos();
    if (m_sceneCtl)
        m_sceneCtl->updateSelectedData(true);
}

/** Qt and the touch layer make mouse events and gestures of a stylus. */
void ZelGraphicsView::tabletEvent(QTabletEvent *event)
{
    // Goes past the direct base class on purpose: QWidget ignores the event, and Qt then sends a
    // mouse event in its place.
    QWidget::tabletEvent(event);
}

bool ZelGraphicsView::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_topLevelWidget) {
        if (event->type() == QEvent::WindowBlocked) {
            m_isWindowBlocked = true;
            if (m_eraseModeCursor)
                m_eraseModeCursor->hide();
        } else if (event->type() == QEvent::WindowUnblocked) {
            // Just the flag is cleared. The cursor returns with a later move or when the pointer
            // enters again.
            m_isWindowBlocked = false;
        }
    }
    if (m_eraserGestureProxy && watched == m_eraserGestureProxy && event->type() == QEvent::Gesture) {
        QGesture *palm = static_cast<QGestureEvent *>(event)->gesture(ZelGesture::type(ZelGesture::PalmEraser));
        // Without authority the palm isn't consumed and goes on to the base class like any other
        // watched event.
        if (palm && getHasAuthority()) {
            m_pointerRouter->startEraseByGesture(static_cast<ZelPainterEraserGesture *>(palm));
            return true;
        }
    }
    return ZelPainter::eventFilter(watched, event);
}

bool ZelGraphicsView::viewportEvent(QEvent *event)
{
    if (event->type() == ZelGesturePrepare) {
        m_pointerRouter->prepare(static_cast<ZelGesturePrepareEvent *>(event));
        return true;
    }
    switch (event->type()) {
    case QEvent::Gesture:
        // The router works first and the base class still gets the gesture, unlike the two scroll
        // events, which end here.
        m_pointerRouter->processGestureEvent(static_cast<QGestureEvent *>(event));
        break;
    case QEvent::ScrollPrepare:
        prepareScroll(static_cast<QScrollPrepareEvent *>(event));
        return true;
    case QEvent::Scroll:
        scrollPages(static_cast<QScrollEvent *>(event));
        return true;
    case QEvent::Paint:
        if (isPreviewBoard()) {
            QPaintEvent grown(static_cast<QPaintEvent *>(event)->rect().adjusted(-1, -1, 1, 1));
            return ZelPainter::viewportEvent(&grown);
        }
        break;
    default:
        break;
    }
    return ZelPainter::viewportEvent(event);
}

void ZelGraphicsView::prepareScroll(QScrollPrepareEvent *event)
{
    // Scrolling counts in viewport pixels, so size, range and position all go through the view's
    // transform. The range spans the pages stacked from 0 down.
    const QTransform scale = transform();
    const QRectF board(0, 0, getPageWidth(), double(getPageHeight()) * getPageNum());
    event->setViewportSize(scale.mapRect(getVisibleSceneRect()).size());
    event->setContentPosRange(scale.mapRect(board));
    event->setContentPos(scale.map(sceneRect().topLeft()));
    event->accept();
}

void ZelGraphicsView::scrollPages(QScrollEvent *event)
{
    // The selection goes even if the scroll then turns nothing.
    clearSelectedItems();
    if (turnPageDisabled() || !getHasAuthority() || getPageHeight() <= 0 || viewport()->height() <= 0)
        return;
    // Back from pixels to scene units. If 900 units show on 450 pixels, y = 500 is 1000. With the
    // scene at 900 and pages of 900 that is a move of 100 / 900, about 0.11 pages.
    const double top = event->contentPos().y() * getVisibleSceneRect().height() / viewport()->height();
    double pages = (top - sceneRect().top()) / getPageHeight();
    if (pages > MaxScrollStep)
        pages = HeldScrollStep;
    else if (pages < -MaxScrollStep)
        pages = -HeldScrollStep;
    // The step is added to the page being headed for, not to the one on show, so scrolls during a
    // turn add up.
    turnToPage(getCurrentTargetPageIndex() + pages, true, false);
}
