#include "zelx/zelxdatamgr.h"

void ZelXDataMgr::writeWbf(QList<ZelXShape *> &, QByteArray &, int, unsigned int, QRectF *, bool) {}

bool ZelXDataMgr::read(QByteArray &, bool)
{
    return false;
}
