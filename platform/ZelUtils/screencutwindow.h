#pragma once

#include <QPixmap>
#include <QWidget>

/** The picture of one screen above that screen, for cutting a piece out of it. */
class ScreenCutWindow : public QWidget
{
    Q_OBJECT

public:
    ScreenCutWindow(const QPixmap &picture, const QRect &screenArea);

signals:
    /** Null when the user cancelled. */
    void finished(const QPixmap &piece);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    /** The chosen part in pixels of the picture. */
    QRect pieceInPicture() const;

    QPixmap m_picture;
    QPoint m_pressed;
    QRect m_piece;
    bool m_isDragging = false;
};
