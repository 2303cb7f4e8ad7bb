#pragma once

#include "zelpainterglobal.h"

#include <QGraphicsObject>
#include <QPointer>

class ZelGraphicsView;
class ZelXShape;
class ZelXShapeObj;

/**
 * Two grey dimension marks, above an item and to its right, that show while the item is exactly square. The item
 * adds and removes it.
 */
class ZELPAINTER_EXPORT ZelXPromptSymbol : public QGraphicsObject
{
    Q_OBJECT

public:
    /** The marks show from the first sizeChange on. */
    explicit ZelXPromptSymbol(ZelXShape *shape);

    QRectF boundingRect() const override { return m_rect; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    /** The item's size or the zoom has changed. */
    void sizeChange();

private:
    double zoom() const;

    QPointer<ZelGraphicsView> m_view;
    QPointer<ZelXShapeObj> m_target;
    QRectF m_rect;
    /** Depth of the marks in scene units. */
    double m_margin = 9.0;
};

/** The thin red frame around a locked item. It stays where the item was when the frame was made. */
class ZELPAINTER_EXPORT ZelXSelectedSymbol : public QGraphicsObject
{
    Q_OBJECT

public:
    explicit ZelXSelectedSymbol(ZelXShape *shape);

    QRectF boundingRect() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    QRectF m_rect;
};
