#include "zelx/zelxavmgr.h"

ZelXAVMgr::ZelXAVMgr(ZelGraphicsScene *, ZelGraphicsView *) {}
