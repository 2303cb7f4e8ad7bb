#pragma once

#include "makeboard.h"

#include <QMap>
#include <QWidget>

/**
 * Five slides of a courseware, empty but for their numbers, which shine through the board over them. Each keeps what is
 * drawn on it.
 */
class Slides : public QWidget
{
    Q_OBJECT

public:
    /** The name of a slide is that of the board while it shows the slide. The first is number 1. */
    static QString nameOf(int slide);

    /** Lies exactly below the board. */
    explicit Slides(ZelPainterBase::ZelPainter *board);

    void show(int slide);
    int current() const { return m_current; }
    static constexpr int Count = 5;

signals:
    void changed();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    ZelPainterBase::ZelPainter *const m_board;
    int m_current = 1;
    const BoardDocument m_blank;
    /** Of the slides that were left. */
    QMap<int, BoardDocument> m_documents;
};
