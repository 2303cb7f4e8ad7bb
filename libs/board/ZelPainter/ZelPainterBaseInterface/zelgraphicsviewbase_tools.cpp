/*
 * Handles the tool in hand, the settings of pen, text and eraser, and the mouse pointers. Every
 * change of tool made here goes through setBoardToolNew(), which lets the base class make the
 * change, then renews the pen's cursor and reports a new mode. The setters for line, text and
 * eraser change the tool at once if it is the one in use, and otherwise only store the values. A
 * pen kept in m_nextPen waits until the board changes to ModePen.
 */
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commanderaser.h"
#include "zelgraphicsscene.h"

#include <QPainter>

#include <cmath>

namespace ZelPainterBase {

namespace {

struct Mark
{
    PaintMode mode;
    HomeworkGrade grade;
};

// Read in both directions: setCurrentPaintMode() looks for the grade of a mode,
// getCurrentPaintMode() for the mode of a grade. Each mode and each grade may therefore stand here
// only once.
const Mark marks[] = {{ModeMarkRight, GradeRight},
                      {ModeMarkWrong, GradeWrong},
                      {ModeMarkHalfRight, GradeHalfRight},
                      {ModeMarkTrophy, GradeGood}};

// Only the height counts. A tie keeps the earlier type: were the heights 20, 40 and 80, a size 30
// high would give EraserSmall.
EraserType nearestEraser(QSizeF size)
{
    EraserType nearest = EraserSmall;
    for (const EraserType type : {EraserMiddle, EraserLarge}) {
        const auto distance = [&size](EraserType eraser) {
            return std::abs(Board::CommandEraser::sizeOf(eraser).height() - size.height());
        };
        if (distance(type) < distance(nearest))
            nearest = type;
    }
    return nearest;
}

} // namespace

void ZelGraphicsViewBase::setBoardToolNew(const BoardToolBase *tool, bool quiet, bool *changed)
{
    const PaintMode before = getCurrentPaintMode();
    const bool isPen = tool && tool->toBoardToolPen(); // it may be the board's own last pen, which goes with the change
    // The caller may pass no flag, but the steps below need the answer, so the base class reports
    // to a local one.
    bool isNew = false;
    ::ZelGraphicsView::setBoardToolNew(tool, quiet, &isNew);
    if (changed)
        *changed = isNew;
    // Once a pen has been taken, the one kept for later is out of date.
    if (isNew && isPen)
        m_nextPen.reset();
    // A new pen may differ in width or colour while the mode stays the same, so the cursor is
    // drawn afresh.
    if (isNew && inputMode() == ModePen)
        setCursorDraw(getChalkCursor(getCurrentLineWidth(), getCurrentLineColor()));
    // Changing from one pen to another sends no signal, since the mode is the same.
    if (const PaintMode mode = getCurrentPaintMode(); mode != before)
        emit currentPaintModeChange(mode);
}

PaintMode ZelGraphicsViewBase::getCurrentPaintMode() const
{
    const BoardToolBase *tool = const_cast<ZelGraphicsViewBase *>(this)->::ZelGraphicsView::getBoardToolNew();
    if (!tool)
        return ModeView;
    // One homework tool stands for several modes, told apart by its grade. A grade that is not in
    // the table falls through to the tool's own mode.
    if (const BoardToolHomework *stamp = tool->toBoardToolTask()) {
        for (const Mark &mark : marks) {
            if (mark.grade == stamp->getTaskType())
                return mark.mode;
        }
    }
    return tool->getPaintMode();
}

void ZelGraphicsViewBase::setCurrentPaintMode(ZelPainterBase::PaintMode mode)
{
    // The qualified name calls this class's version even if a subclass overrides it.
    const auto take = [this](const BoardToolBase &tool) { ZelGraphicsViewBase::setBoardToolNew(&tool, true); };
    for (const Mark &mark : marks) {
        if (mark.mode == mode) {
            take(BoardToolHomework(mark.grade));
            return;
        }
    }
    // The kept pen is used only on coming from another mode. With a pen already in hand, a new one
    // is made from the current line values.
    if (mode == ModePen && m_nextPen && getCurrentPaintMode() != ModePen) {
        // Taking a pen resets m_nextPen, so the tool handed over must be a copy and not the kept
        // object itself.
        const BoardToolPen next = *m_nextPen;
        take(next);
        return;
    }
    const LineParam line = getLineParam();
    switch (mode) {
    case ModePen:
        take(BoardToolPen(line.lineType(), line.lineWidth(), line.lineColor(), line.lineStyle()));
        break;
    case ModeText:
        take(BoardToolText(getTextSize(), getTextColor()));
        break;
    case ModeEraser:
        take(BoardToolEraser(getEraser()));
        break;
    default:
        take(BoardToolBase(mode));
        break;
    }
}

/** The type of line is that of the last pen, whatever other tools have drawn since. */
LineParam ZelGraphicsViewBase::getLineParam()
{
    const BoardToolPen *pen = drawingPen();
    const PaintParam *param = getPaintParam();
    if (!param)
        return {};
    // Type from the pen, the rest from the paint values. Without a pen the type is ShapeStroke.
    return {pen ? pen->getShapeType() : ShapeStroke, param->getLineColor(), param->getLineWidth(),
            param->getLineStyle()};
}

void ZelGraphicsViewBase::setLineParam(ZelPainterBase::LineParam param, bool)
{
    BoardToolPen pen(param.lineType(), param.lineWidth(), param.lineColor(), param.lineStyle());
    if (getCurrentPaintMode() == ModePen)
        ZelGraphicsViewBase::setBoardToolNew(&pen, true);
    else
        ::ZelGraphicsView::setCurrentDrawTool(&pen);
}

BoardToolPen *ZelGraphicsViewBase::getCurrentDrawTool()
{
    return m_nextPen ? m_nextPen.get() : ::ZelGraphicsView::getCurrentDrawTool();
}

void ZelGraphicsViewBase::setCurrentDrawTool(BoardToolPen *tool)
{
    // The pen is copied, so the caller keeps its own. The tool in hand stays as it is, and null
    // changes nothing.
    if (tool)
        m_nextPen = std::make_shared<BoardToolPen>(*tool);
}

void ZelGraphicsViewBase::setLineParameter(int width, QColor colour)
{
    // Starts from the present values, so that type and style of the line survive.
    LineParam line = getLineParam();
    line.setLineColor(colour);
    line.setLineWidth(width);
    setLineParam(line, false);
}

TextParam ZelGraphicsViewBase::getTextParam()
{
    return {getTextColor(), getTextSize()};
}

void ZelGraphicsViewBase::setTextParam(ZelPainterBase::TextParam param)
{
    if (getCurrentPaintMode() == ModeText) {
        const BoardToolText text(param.textSize(), param.textColor());
        ZelGraphicsViewBase::setBoardToolNew(&text, true);
        return;
    }
    if (PaintParam *values = getPaintParam()) {
        values->setTextColor(param.textColor());
        values->setTextFontSize(param.textSize());
    }
}

QSizeF ZelGraphicsViewBase::getEraserParam()
{
    return Board::CommandEraser::sizeOf(getEraser());
}

void ZelGraphicsViewBase::setEraserParam(QSizeF size)
{
    const EraserType type = nearestEraser(size);
    if (getCurrentPaintMode() == ModeEraser) {
        const BoardToolEraser eraser(type);
        ZelGraphicsViewBase::setBoardToolNew(&eraser, true);
        return;
    }
    if (PaintParam *values = getPaintParam())
        values->setEraserType(type);
    // The base class is told as well as the paint values, because no tool is changed here that
    // would do it.
    setEraserType(type);
}

EraserType ZelGraphicsViewBase::getEraser()
{
    const PaintParam *values = getPaintParam();
    return values ? values->getEraserType() : EraserSmall;
}

// Pointers

QCursor ZelGraphicsViewBase::getChalkCursor(int size, const QColor &colour)
{
    const int smallestDot = 4;
    const int largestDot = 60;
    const int rim = 1;
    // A width of 10 gives a picture 13 wide and a circle of radius 5.5 around 6.5. Its rim, 1
    // wide, reaches from 0.5 to 12.5 and so is not cut off. A width of 100 is drawn as 60.
    const int dot = qBound(smallestDot, size, largestDot);
    const int side = dot + 2 * rim + 1;
    QPixmap picture(side, side);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // The rim contrasts with the filling, so that a dark dot shows on a dark board and a light one
    // on a light board.
    painter.setPen(QPen(qGray(colour.rgb()) < 128 ? Qt::white : Qt::black, rim));
    painter.setBrush(colour);
    const double radius = (dot + rim) / 2.0;
    painter.drawEllipse(QPointF(side / 2.0, side / 2.0), radius, radius);
    // The painter has to let go of the picture before the cursor is made from it.
    painter.end();
    return QCursor(picture, side / 2, side / 2);
}

void ZelGraphicsViewBase::setCursorDraw(const QCursor &cursor)
{
    m_drawCursor = cursor;
    setCursorStyle();
}

void ZelGraphicsViewBase::setCursorView(const QCursor &cursor)
{
    m_viewCursor = cursor;
    setCursorStyle();
}

void ZelGraphicsViewBase::setCursorStyle()
{
    // Only these two modes use the cursors kept here: ModePen the drawing one, ModeHomework the
    // viewing one. The base class sees to the others.
    if (inputMode() != ModePen && inputMode() != ModeHomework) {
        ::ZelGraphicsView::setCursorStyle();
        return;
    }
    destroyEraseModeCursor();
    setViewportCursor(inputMode() == ModePen ? m_drawCursor : m_viewCursor);
}

} // namespace ZelPainterBase
