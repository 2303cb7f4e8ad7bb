/*
 * Builds the tools and compares them by value. Each class with values passes its fixed mode to the
 * base. equal() checks the mode first, then finds the class through the toBoardTool functions and
 * compares what that class holds.
 */
#include "ZelPainterBase/boardtools.h"

using namespace ZelPainterBase;

BoardToolBase::BoardToolBase(Board::PaintMode mode)
    : m_mode(mode)
{}

BoardToolBase::~BoardToolBase() = default;

// Null equals no tool. Two pens that differ in one value, such as sizes 4 and 6, are unequal.
bool BoardToolBase::equal(const BoardToolBase *other) const
{
    if (!other || m_mode != other->m_mode)
        return false;
    if (const BoardToolPen *pen = toBoardToolPen()) {
        // The same mode does not prove the same class: a plain base made with ModePen gives null
        // here and counts as different.
        const BoardToolPen *its = other->toBoardToolPen();
        return its && pen->getShapeType() == its->getShapeType() && pen->getToolSize() == its->getToolSize() &&
               pen->getToolColor() == its->getToolColor() && pen->getLineStyle() == its->getLineStyle();
    }
    if (const BoardToolText *text = toBoardToolText()) {
        const BoardToolText *its = other->toBoardToolText();
        return its && text->getToolSize() == its->getToolSize() && text->getToolColor() == its->getToolColor();
    }
    if (const BoardToolEraser *eraser = toBoardToolEraser()) {
        const BoardToolEraser *its = other->toBoardToolEraser();
        return its && eraser->getEraserType() == its->getEraserType();
    }
    if (const BoardToolHomework *stamp = toBoardToolTask()) {
        const BoardToolHomework *its = other->toBoardToolTask();
        return its && stamp->getTaskType() == its->getTaskType();
    }
    // This tool has no values, so the other must have none either. Without the test a plain base
    // with ModePen would equal a real pen from this side but not from the other.
    return !other->toBoardToolPen() && !other->toBoardToolText() && !other->toBoardToolEraser() &&
           !other->toBoardToolTask();
}

BoardToolPen::BoardToolPen(ShapeType shape, int size, QColor colour, LineStyle style)
    : BoardToolBase(ModePen)
    , m_shape(shape)
    , m_size(size)
    , m_colour(colour)
    , m_style(style)
{}

BoardToolPen::~BoardToolPen() = default;

BoardToolText::BoardToolText(int size, QColor colour)
    : BoardToolBase(ModeText)
    , m_size(size)
    , m_colour(colour)
{}

BoardToolText::~BoardToolText() = default;

BoardToolEraser::BoardToolEraser(EraserType type)
    : BoardToolBase(ModeEraser)
    , m_type(type)
{}

BoardToolEraser::~BoardToolEraser() = default;

BoardToolHomework::BoardToolHomework(HomeworkGrade grade)
    : BoardToolBase(ModeHomework)
    , m_grade(grade)
{}

BoardToolHomework::~BoardToolHomework() = default;
