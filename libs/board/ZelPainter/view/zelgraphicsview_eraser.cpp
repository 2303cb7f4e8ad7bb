/*
 * Sizes, makes and moves the pictures that show the eraser under the pointer. The sizes come from
 * the eraser command and are scaled for the view, and eraserRect lays them round the pointer. The
 * view keeps one cursor for the erase mode: it is made on demand, hidden while the window is
 * blocked or a touch screen is used, and dropped by destroyEraseModeCursor. Since making it can
 * fail, its pointer has to be checked before use.
 */
#include "zelgraphicsview.h"

#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commanderaser.h"
#include "input/inputmngr.h"
#include "zelpainterhelper.h"

#include <QSvgWidget>

namespace {

QSize scaledEraser(EraserType type)
{
    const QSize size = Board::CommandEraser::sizeOf(type);
    const PainterCursorScale &scale = ZelGraphicsView::m_painterCursorScale;
    // The conversion cuts off fractions: 45 pixels at a scale of 1.5 give 67, not 68.
    return QSize(int(size.width() * scale.getXScale()), int(size.height() * scale.getYScale()));
}

/** The pointer's own pixel lies outside the eraser's middle. */
QRect eraserRect(const QPoint &point, QSize size)
{
    QRect rect(QPoint(), size);
    // A 40 pixel eraser at x = 100 is centred on 99 and covers 80 to 119.
    rect.moveCenter(point - QPoint(1, 1));
    return rect;
}

} // namespace

void ZelGraphicsView::removeEraserShape(ZelXShape *shape)
{
    if (m_inputMngr)
        m_inputMngr->removeEraserShape(shape);
}

QSize ZelGraphicsView::getGestureEraserSize() const
{
    return scaledEraser(EraserLarge);
}

QSize ZelGraphicsView::getCurrentEraserSize() const
{
    return scaledEraser(m_eraserType);
}

QSvgWidget *ZelGraphicsView::makeEraserCursor(const QString &picture)
{
    // The window is going, and can take no more widgets.
    if (!window()->nextInFocusChain())
        return nullptr;
    // The viewport is the parent and so owns the cursor; positions are therefore in viewport
    // coordinates.
    auto *cursor = new QSvgWidget(picture, viewport());
    cursor->setWindowFlags(cursor->windowFlags() | Qt::WindowTransparentForInput | Qt::FramelessWindowHint);
    cursor->setAttribute(Qt::WA_TranslucentBackground);
    // The cursor lies right under the pointer. Without this it would take the mouse events that
    // are meant for the board.
    cursor->setAttribute(Qt::WA_TransparentForMouseEvents);
    cursor->setCursor(Qt::BlankCursor);
    cursor->setStyleSheet(QStringLiteral("background: transparent;"));
    return cursor;
}

void ZelGraphicsView::updateEraserCursor(QSvgWidget *cursor, const ZelXGesturePoint &point, QSize size)
{
    const QRect rect = eraserRect(point.pos().toPoint(), size);
    // The place is set before the cursor is shown, so it doesn't flash up where it was last.
    cursor->setGeometry(rect);
    if (cursor->isVisible())
        return;
    cursor->show();
    viewport()->update(rect.adjusted(-1, -1, 1, 1));
}

void ZelGraphicsView::showEraseModeCursor(const QPoint &point)
{
    if (!m_eraseModeCursor)
        createAndShowEraseModeCursor();
    if (!m_eraseModeCursor)
        return;
    // A finger hides what it erases anyway.
    if (ZelTouch::deviceType() == ZelTouch::TouchScreen) {
        m_eraseModeCursor->setVisible(false);
        return;
    }
    const QRect rect = eraserRect(point, getCurrentEraserSize());
    m_eraseModeCursor->setGeometry(rect);
    m_eraseModeCursor->setVisible(!m_isWindowBlocked);
    if (!m_isWindowBlocked)
        viewport()->update(rect.adjusted(-1, -1, 1, 1));
}

void ZelGraphicsView::createAndShowEraseModeCursor()
{
    if (!m_eraseModeCursor)
        m_eraseModeCursor = makeEraserCursor(QStringLiteral(":/images/eraseridle.svg"));
    // It stays hidden until showEraseModeCursor has given it a place.
    if (m_eraseModeCursor)
        m_eraseModeCursor->hide();
}

void ZelGraphicsView::destroyEraseModeCursor()
{
    // Deletion waits for the event loop, but the pointer is cleared at once, so the next
    // showEraseModeCursor makes a new cursor instead of using the dying one.
    if (m_eraseModeCursor)
        m_eraseModeCursor->deleteLater();
    m_eraseModeCursor = nullptr;
}
