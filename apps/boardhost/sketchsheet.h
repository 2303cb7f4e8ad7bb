#pragma once

#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/painterinterface.h"

#include <QHash>

/** A provisional page that can only be drawn on. It serves until the board widget takes its place. */
class SketchSheet : public ZelPainterBase::ZelPainter
{
    Q_OBJECT

public:
    SketchSheet(QWidget *parent, QSize pageSize);

    void setBoardToolNew(const BoardToolBase *tool, bool quiet = false, bool *changed = nullptr) override;
    void setPainterEnable(bool value) override { m_enabled = value; }
    void clearRequested() override;
    void savePngFile(QPixmap &pixmap) override;
    void drawGeometry(const ZelXGesturePoint &point) override;

protected:
    bool viewportEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QGraphicsScene m_page;
    BoardToolPen m_pen;
    QHash<quint64, QPointF> m_strokes; // contact to the end of its line
    bool m_enabled = false;
};
