#pragma once

#include "ZelUtils/classroominterface.h"

#include <QPointer>

class RulerGaugeToolWidget;

/**
 * Holds a board at the proportions of its pages, as large as there is room, with the measuring tools exactly over it.
 * For touch panels it is the classroom around the board.
 */
class PageFrame : public ClassroomInterface, private ExcludeArea
{
    Q_OBJECT

public:
    static constexpr QSize PageSize{1280, 590};

    explicit PageFrame(QWidget *parent = nullptr);

    void setBoard(QWidget *board, RulerGaugeToolWidget *tools);
    /** Documents bring pages of their own. */
    void setPageSize(QSize size);
    QSize sizeHint() const override { return PageSize; }

    /** Panels don't draw over this window while it is open. */
    static void keepPanelsOff(QWidget *window) { s_keptFree = window; }
    ExcludeArea *excludeAreaObject() override;
    /** Of the screen. */
    int frameRate() override;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void placeBoard();
    QRect excludeAreaRect() override;

    static QPointer<QWidget> s_keptFree;
    QSize m_pageSize = PageSize;
    QWidget *m_board = nullptr;
    RulerGaugeToolWidget *m_tools = nullptr;
};
