#pragma once

class QGraphicsView;

/**
 * Items that move on this view leave no copies of themselves, also when its window paints at once. To be called once
 * for each view.
 */
void clearOldPlacesBeforePainting(QGraphicsView *view);
