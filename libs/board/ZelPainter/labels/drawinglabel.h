#pragma once

#include <QLabel>

class ZelGraphicsView;

/** The pen or eraser of somebody who draws on another board. Lets the pointer through. */
class DrawingLabel : public QLabel
{
    Q_OBJECT

public:
    explicit DrawingLabel(ZelGraphicsView *view);

    /** A pen has one size always. */
    void setEraser(bool isEraser, const QSize &size);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    ZelGraphicsView *m_view;
    bool m_isEraser = false;
};
