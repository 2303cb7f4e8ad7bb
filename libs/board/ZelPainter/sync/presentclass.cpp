#include "sync/presentclass.h"

#include "sync/classaddress.h"

bool PresentClass::exists()
{
    return !ClassAddress::present().isLocal;
}

quint8 PresentClass::group()
{
    return ClassAddress::present().groupId;
}
