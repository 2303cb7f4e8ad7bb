#pragma once

#include "zelpainterglobal.h"

#include <QVector>

#include <utility>

class QGraphicsItem;
class QGraphicsScene;

/**
 * Nothing is painted while it lives that lies over the items of a board: handles, guides, marks, the menu, the veil of
 * a picture. For exports. The user goes on with what he does, so it must not live across a turn of the event loop.
 */
class ZELPAINTER_EXPORT HiddenOverlays
{
public:
    explicit HiddenOverlays(const QGraphicsScene *board);
    ~HiddenOverlays();
    HiddenOverlays(const HiddenOverlays &) = delete;
    HiddenOverlays &operator=(const HiddenOverlays &) = delete;

private:
    QVector<std::pair<QGraphicsItem *, double>> m_opacities;
};
