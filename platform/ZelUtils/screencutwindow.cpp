/*
 * Shows a picture of the screen under a shade, with the chosen part drawn bright, and hands out
 * that part when a drag ends. Mouse events keep the choice in window coordinates; painting and
 * cutting convert it to pixels of the picture.
 */
#include "ZelUtils/screencutwindow.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

namespace {

const QColor shade(0, 0, 0, 110);
const QColor frame(0x12, 0xA3, 0x6D);
/** A click is no piece. */
const int smallestPiece = 3;

} // namespace

ScreenCutWindow::ScreenCutWindow(const QPixmap &picture, const QRect &screenArea)
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
    , m_picture(picture)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setCursor(Qt::CrossCursor);
    setGeometry(screenArea);
}

QRect ScreenCutWindow::pieceInPicture() const
{
    // A picture 3840 wide in a window 1920 wide gives 2, so a piece at 100 with width 50 becomes
    // 200 with width 100.
    const double x = double(m_picture.width()) / qMax(1, width());
    const double y = double(m_picture.height()) / qMax(1, height());
    const QRectF piece(m_piece.x() * x, m_piece.y() * y, m_piece.width() * x, m_piece.height() * y);
    return piece.toRect() & m_picture.rect();
}

void ScreenCutWindow::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(rect(), m_picture, m_picture.rect());
    painter.fillRect(rect(), shade);
    if (m_piece.isEmpty())
        return;
    painter.drawPixmap(m_piece, m_picture, pieceInPicture());
    painter.setPen(frame);
    // The frame lies just outside the piece: columns 10 to 19 get lines at 9 and 20.
    painter.drawRect(m_piece.adjusted(-1, -1, 0, 0));
}

void ScreenCutWindow::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::RightButton) {
        close();
    } else if (event->button() == Qt::LeftButton) {
        m_isDragging = true;
        m_pressed = event->pos();
    }
}

void ScreenCutWindow::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_isDragging)
        return;
    const QPoint offset = event->pos() - m_pressed;
    // Dragging up or left gives a negative size, which normalized() turns round.
    m_piece = QRect(m_pressed, QSize(offset.x(), offset.y())).normalized() & rect();
    update();
}

void ScreenCutWindow::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || !m_isDragging)
        return;
    m_isDragging = false;
    if (m_piece.width() < smallestPiece || m_piece.height() < smallestPiece) {
        m_piece = QRect();
        update();
        return;
    }
    emit finished(m_picture.copy(pieceInPicture()));
    close();
}

void ScreenCutWindow::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        close();
}

void ScreenCutWindow::closeEvent(QCloseEvent *event)
{
    // Closing after a cut comes here too, so a listener gets the piece first and then a null
    // picture.
    emit finished(QPixmap());
    QWidget::closeEvent(event);
}
