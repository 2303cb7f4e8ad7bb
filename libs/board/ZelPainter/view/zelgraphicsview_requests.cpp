// What the host's tool bar and menus ask of any board.

#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

QString ZelGraphicsView::getName()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getName() : QString();
}

int ZelGraphicsView::getBoardType() const
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getBoardType() : 0;
}

// Asks whether the channel is open, which is another question than the scene's isOnline() that
// mayUndo() relies on.
bool ZelGraphicsView::isOnline()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->isChannelOpen();
}

void ZelGraphicsView::setCanScroll(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setCanScroll(on);
}

// Null without a scene, so callers have to check it.
PaintParam *ZelGraphicsView::getPaintParam()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->getPaintParam() : nullptr;
}

void ZelGraphicsView::clearRequested()
{
    // Input in progress ends before the shapes go. The other way round, a stroke under way could
    // still reach the emptied scene.
    clearOperation();
    if (ZelGraphicsScene *scene = getScene())
        scene->deleteAllPermanently(true);
}

void ZelGraphicsView::deleteRequested()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->removeSelected();
}

void ZelGraphicsView::cancelSelectedData()
{
    // An empty selection replaces the present one, so nothing stays selected.
    if (ZelSceneControl *control = getSceneCtl())
        control->setSelectedData({}, true);
}
