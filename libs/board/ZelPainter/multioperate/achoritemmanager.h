#pragma once

#include "multioperate/selectionhandles.h"

#include <QList>

class ZelXShape;

/** The handles of any selection but a single shape group: corners for one resizable item, for several the menu alone.
 */
class AchorItemManager : public SelectionHandles
{
    Q_OBJECT

public:
    AchorItemManager(QObject *parent, ZelGraphicsView *view, ZelSceneControl *control, const QList<ZelXShape *> &items);

    void updatePosition(const QRectF &range) override;
};
