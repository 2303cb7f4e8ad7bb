#include "zelx/zelxdatamgr.h"

void ZelXDataMgr::autosaveWbf(bool) {}

bool ZelXDataMgr::saveAsync(QList<ZelXShape *>, QString, QString, unsigned int, bool, bool)
{
    return true;
}

void ZelXDataMgr::loadAutosavedWbf() {}

void ZelXDataMgr::deleteAutoSavedWbf() {}

QString ZelXDataMgr::autosaveFileName(bool, QString, quint64)
{
    return QString();
}

QString ZelXDataMgr::defaultSaveFilePath()
{
    return QString();
}

bool ZelXDataMgr::isDiskSpaceLow(QString)
{
    return false;
}
