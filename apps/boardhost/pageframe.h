#pragma once

#include <QWidget>

/** Holds a board and keeps it at the proportions of a page, as large as there is room. */
class PageFrame : public QWidget
{
    Q_OBJECT

public:
    static constexpr QSize PageSize{1280, 590};

    explicit PageFrame(QWidget *parent = nullptr);

    void setBoard(QWidget *board);
    QSize sizeHint() const override { return PageSize; }

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void placeBoard();

    QWidget *m_board = nullptr;
};
