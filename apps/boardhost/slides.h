#pragma once

#include "makeboard.h"

#include <QMap>
#include <QSet>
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
    /** Returns once all of the slide is on the board. */
    void finishLoading();
    int current() const { return m_current; }
    /** The slides whose drawings are in no file. */
    QList<int> unsaved() const;
    static constexpr int Count = 5;

signals:
    void changed();
    /** All of the slide is on the board. */
    void loaded(bool isUnsaved);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    bool isUnsavedNow() const;

    ZelPainterBase::ZelPainter *const m_board;
    int m_current = 1;
    /** Slides that were turned to and have not been played to their end, those that were left meanwhile included. */
    int m_loading = 0;
    const BoardDocument m_blank;
    /** Of the slides that were left. */
    QMap<int, BoardDocument> m_documents;
    QSet<int> m_unsaved;
};
