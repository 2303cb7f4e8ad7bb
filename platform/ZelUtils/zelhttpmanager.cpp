#include "ZelUtils/zelhttpmanager.h"

namespace {

QString &dynamicCdn()
{
    static QString address;
    return address;
}

} // namespace

QString ZelHttpManager::getDynamicCdn()
{
    return dynamicCdn();
}

void ZelHttpManager::setDynamicCdn(const QString &address)
{
    dynamicCdn() = address;
}
