#pragma once

#include "ZelPainterBase/boardtools.h"

#include <QToolBar>

#include <memory>

class QButtonGroup;
class QGridLayout;
class QToolButton;

/** The tools beside the board. Says what the user takes into the hand, and shows what the board itself has chosen. */
class ToolPalette : public QToolBar
{
    Q_OBJECT

public:
    explicit ToolPalette(QWidget *parent = nullptr);

    std::unique_ptr<BoardToolBase> tool() const;
    void showTool(const BoardToolBase &tool);

signals:
    void toolChosen(const BoardToolBase &tool);

private:
    QGridLayout *addGroup();
    void addTools();
    void addWidths();
    void addColours();
    /** Colour, width and dashes matter to pens: whoever changes them goes on with the last pen. */
    void choosePen();
    void chooseTool();

    QButtonGroup *m_tools;
    QButtonGroup *m_widths;
    QButtonGroup *m_colours;
    QToolButton *m_dashed = nullptr;
    int m_lastPen;
};
