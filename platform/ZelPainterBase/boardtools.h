/*
 * Describes a tool as a mode plus, for four classes, the values that go with it. Code that holds a
 * base pointer calls the toBoardTool functions to reach the values: the matching class returns
 * itself, the others null. A new class with values needs its own such function here and its own
 * branch in equal(), or two tools with different values would count as equal.
 */
#pragma once

#include "ZelPainterBase/painttypes.h"

/* Declared ahead because the base returns pointers to classes that are derived from it further
   down. */
class BoardToolPen;
class BoardToolText;
class BoardToolEraser;
class BoardToolHomework;

/**
 * What a host puts into the user's hand with setBoardToolNew. The base alone stands for the tools without values, such
 * as view and select. Boards keep copies of the tool's own class.
 */
class BoardToolBase
{
public:
    explicit BoardToolBase(Board::PaintMode mode = ZelPainterBase::ModeView);
    /* Virtual, so that a tool can be deleted through a base pointer. */
    virtual ~BoardToolBase();

    /* The pointer returned by these four is the tool itself under another type. It is not a copy,
       must not be deleted separately and ends with the tool. */
    virtual const BoardToolPen *toBoardToolPen() const { return nullptr; }
    virtual const BoardToolText *toBoardToolText() const { return nullptr; }
    virtual const BoardToolEraser *toBoardToolEraser() const { return nullptr; }
    virtual const BoardToolHomework *toBoardToolTask() const { return nullptr; }

    Board::PaintMode getPaintMode() const { return m_mode; }
    /** Same kind of tool with the same values. */
    bool equal(const BoardToolBase *other) const;

private:
    Board::PaintMode m_mode;
};

/* Its mode is ModePen whatever the shape, so shapes are told apart by getShapeType() and not by
   getPaintMode(). */
class BoardToolPen : public BoardToolBase
{
public:
    BoardToolPen(ShapeType shape, int size, QColor colour, LineStyle style);
    ~BoardToolPen() override;

    const BoardToolPen *toBoardToolPen() const override { return this; }
    ShapeType getShapeType() const { return m_shape; }
    int getToolSize() const { return m_size; }
    QColor getToolColor() const { return m_colour; }
    LineStyle getLineStyle() const { return m_style; }

private:
    ShapeType m_shape;
    int m_size;
    QColor m_colour;
    LineStyle m_style;
};

class BoardToolText : public BoardToolBase
{
public:
    BoardToolText(int size, QColor colour);
    ~BoardToolText() override;

    const BoardToolText *toBoardToolText() const override { return this; }
    int getToolSize() const { return m_size; }
    QColor getToolColor() const { return m_colour; }

private:
    int m_size;
    QColor m_colour;
};

class BoardToolEraser : public BoardToolBase
{
public:
    explicit BoardToolEraser(EraserType type);
    ~BoardToolEraser() override;

    const BoardToolEraser *toBoardToolEraser() const override { return this; }
    EraserType getEraserType() const { return m_type; }

private:
    EraserType m_type;
};

class BoardToolHomework : public BoardToolBase
{
public:
    explicit BoardToolHomework(HomeworkGrade grade);
    ~BoardToolHomework() override;

    /* The name differs from that of the class: this is the cast to use for ModeHomework. */
    const BoardToolHomework *toBoardToolTask() const override { return this; }
    /* Returns the grade given to the constructor. */
    HomeworkGrade getTaskType() const { return m_grade; }

private:
    HomeworkGrade m_grade;
};
