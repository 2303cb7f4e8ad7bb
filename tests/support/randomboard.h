#pragma once

#include "boardtest.h"

#include <QImage>
#include <QRandomGenerator>

/** Soft edges are a shade off where a repaint ends. */
bool isAlike(const QImage &a, const QImage &b);

/** The column "seed" for a test of random boards, with some rows. RANDOM_BOARDS is how many more there are. */
void addSeeds();

/** A board on show, and its user, who does the same things on every board of the same seed. */
class RandomBoard
{
public:
    RandomBoard(quint32 seed, int runLength);

    /** Says what was done. */
    QString step();
    /** What the user has before him, with whatever repaints have left. */
    QImage shown();
    QImage paintedAnew();
    /** The items under some points, topmost first, by their age. */
    QVector<int> hits();

    TestBoard &board() { return m_board; }

private:
    QPointF anyPlace();
    QString draw();
    void erase();

    QRandomGenerator m_random;
    TestBoard m_board;
    double m_page = 0;
};
