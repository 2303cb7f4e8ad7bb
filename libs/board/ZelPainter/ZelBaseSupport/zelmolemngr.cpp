#include "ZelBaseSupport/zelmolemngr.h"

ZelMoleMngr *ZelMoleMngr::instance()
{
    static ZelMoleMngr manager;
    return &manager;
}

void ZelMoleMngr::regMoleCallback(const QString &, ZelPainterBase::ZelGraphicsViewBase *) {}

void ZelMoleMngr::unRegMoleCallback(const QString &, ZelPainterBase::ZelGraphicsViewBase *) {}

void ZelMoleMngr::cacheData(const QString &, const QByteArray &) {}

void ZelMoleMngr::sendClear(const QString &) {}

void ZelMoleMngr::onReceiveClear(qulonglong, QString) {}

void ZelMoleMngr::onReceiveData(qulonglong, QString, QByteArray, bool) {}
