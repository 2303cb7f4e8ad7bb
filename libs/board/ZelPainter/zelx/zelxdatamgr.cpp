#include "zelx/zelxdatamgr.h"

ZelXDataMgr::ZelXDataMgr(QObject *parent, ZelGraphicsView *)
    : QObject(parent)
{}

void ZelXDataMgr::stopTaskPool() {}
void ZelXDataMgr::removeShape(ZelXShape *) {}
void ZelXDataMgr::clearShapes() {}
void ZelXDataMgr::autosaveWbf(bool) {}
void ZelXDataMgr::loadAutosavedWbf() {}
void ZelXDataMgr::deleteAutoSavedWbf() {}
void ZelXDataMgr::slotCopy() {}
void ZelXDataMgr::slotPaste() {}
void ZelXDataMgr::slotSelectAll() {}
void ZelXDataMgr::slotClear() {}
void ZelXDataMgr::slotDelete() {}
void ZelXDataMgr::clearWidget() {}
