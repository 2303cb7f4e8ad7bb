#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QPen>
#include <QVector>

/** The pen, text and eraser values with which a board makes new items. Owned by the scene. */
class PaintParam
{
public:
    int getLineWidth() const { return m_lineWidth; }
    void setLineWidth(int width) { m_lineWidth = width; }
    QColor getLineColor() const { return m_lineColor; }
    void setLineColor(const QColor &colour) { m_lineColor = colour; }
    LineStyle getLineStyle() const { return m_lineStyle; }
    void setLineStyle(LineStyle style) { m_lineStyle = style; }
    int getTextFontSize() const { return m_textFontSize; }
    void setTextFontSize(int size) { m_textFontSize = size; }
    QColor getTextColor() const { return m_textColor; }
    void setTextColor(const QColor &colour) { m_textColor = colour; }
    EraserType getEraserType() const { return m_eraserType; }
    void setEraserType(EraserType type) { m_eraserType = type; }

    /** The colours that the popups offer for pens and texts. The last one is transparent. */
    static const QVector<QColor> &palette();
    /** Place of the pen colour in the palette, 0 when it is not there. */
    int getLineColorIndex() const;
    /** A solid pen with round caps and joins: the place of catalogue groups is computed from its outline. */
    static QPen createPen(int width, const QColor &colour);

private:
    int m_lineWidth = 4;
    QColor m_lineColor = Qt::white;
    LineStyle m_lineStyle = LineSolid;
    int m_textFontSize = 14;
    QColor m_textColor = Qt::white;
    EraserType m_eraserType = EraserSmall;
};
