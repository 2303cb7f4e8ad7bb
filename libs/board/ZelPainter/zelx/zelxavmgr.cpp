#include "zelx/zelxavmgr.h"

#include "zelgraphicsscene.h"

ZelXAVMgr::ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *)
    : QObject(scene)
{}
