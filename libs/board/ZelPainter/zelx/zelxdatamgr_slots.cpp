#include "zelx/zelxdatamgr.h"

void ZelXDataMgr::slotCopy() {}
void ZelXDataMgr::slotPaste() {}
void ZelXDataMgr::slotSelectAll() {}
void ZelXDataMgr::slotClear() {}
void ZelXDataMgr::slotDelete() {}
void ZelXDataMgr::slotOpen() {}
void ZelXDataMgr::onOpenWbfAccept(QString) {}
void ZelXDataMgr::onOpenWbfFile(QString, bool) {}

void ZelXDataMgr::onOpenWbfFile(QString fileName)
{
    onOpenWbfFile(fileName, true);
}

void ZelXDataMgr::onOpenWbfUrl(QString, qulonglong, QString, QString) {}
void ZelXDataMgr::onOpenWbfUrl(qulonglong, QString, QString) {}
void ZelXDataMgr::onDownloadWbfFinished() {}
void ZelXDataMgr::onDownloadWbfError(int, QString) {}
void ZelXDataMgr::clearWidget() {}

void ZelXDataMgr::setAutoSave(bool isAutoSave)
{
    m_autosaveEnabled = isAutoSave;
}
