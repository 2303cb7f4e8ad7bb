#pragma once

#include "ZelPainterBase/boardtools.h"

#include <QToolBar>

class QButtonGroup;
class QGridLayout;

/** The tools beside the board. Says what the user takes into the hand. */
class ToolPalette : public QToolBar
{
    Q_OBJECT

public:
    explicit ToolPalette(QWidget *parent = nullptr);

    BoardToolPen pen() const;

signals:
    void toolChosen(const BoardToolBase &tool);

private:
    QWidget *makeColours();
    QWidget *makeWidths();
    void choosePen();

    QButtonGroup *m_colours;
    QButtonGroup *m_widths;
};
