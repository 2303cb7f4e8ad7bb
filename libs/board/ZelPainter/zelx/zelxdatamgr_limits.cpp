#include "zelx/zelxdatamgr.h"

bool ZelXDataMgr::isImageOverSize(double, unsigned int)
{
    return false;
}

bool ZelXDataMgr::checkItemExceed(ZelXShape *, int &, ZelGraphicsView *)
{
    return true;
}
