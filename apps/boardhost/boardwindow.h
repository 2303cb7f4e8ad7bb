#pragma once

#include "ZelPainterBase/painterinterface.h"

#include <QMainWindow>

class PageFrame;
class QLabel;
class ToolPalette;

/** A window with one board, its tools and the number of its page. */
class BoardWindow : public QMainWindow
{
    Q_OBJECT

public:
    BoardWindow();
    ~BoardWindow() override;

    ZelPainterBase::ZelPainter *board() const { return m_board; }
    /** Everything that is on the board, on the board's own background. */
    QImage picture() const;

private:
    void addActions();
    void savePicture();
    void showPage();

    PageFrame *m_frame;
    ZelPainterBase::ZelPainter *m_board;
    ToolPalette *m_palette;
    QLabel *m_pageLabel;
};
