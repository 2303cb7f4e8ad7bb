#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QSizeF>

/** The parameters of one tool, for the board line whose tools live outside the view. */
class ZELPAINTER_EXPORT ZelXPainterTool : public QObject
{
public:
    ZelXPainterTool() = default;
    ZelXPainterTool(const ZelXPainterTool &other);

    void setCurrentMode(Board::PaintMode mode) { m_mode = mode; }
    ZelPainterBase::PaintMode getPaintMode() const { return m_mode; }
    void setLineParam(const ZelPainterBase::LineParam &param) { m_lineParam = param; }
    ZelPainterBase::LineParam getLineParam() const { return m_lineParam; }
    void setTextParam(const ZelPainterBase::TextParam &param) { m_textParam = param; }
    ZelPainterBase::TextParam getTextParam() const { return m_textParam; }
    void setEraseSize(const QSizeF &size) { m_eraserSize = size; }
    QSizeF getEraserSize() const { return m_eraserSize; }
    void setEraseType(EraserType type);
    /** Always false: every tool that is set counts as a new one. */
    bool equal(const ZelXPainterTool &other) const;

private:
    Board::PaintMode m_mode = ZelPainterBase::ModeView;
    ZelPainterBase::LineParam m_lineParam;
    ZelPainterBase::TextParam m_textParam;
    QSizeF m_eraserSize = QSizeF(64, 96);
};
