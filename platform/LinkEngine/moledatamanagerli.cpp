#include "LinkEngine/moledatamanagerli.h"

#include <atomic>

static std::atomic_bool incrementSwitch{true};
static std::atomic_bool usingBlackBoardNew{false};

MoleDataManagerLi *MoleDataManagerLi::instance()
{
    static MoleDataManagerLi manager;
    return &manager;
}

bool MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet()
{
    return incrementSwitch;
}

void MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(bool on)
{
    incrementSwitch = on;
}

bool MoleDataManagerLi::getUsingBlackBoardNew()
{
    return usingBlackBoardNew;
}

void MoleDataManagerLi::setUsingBlackBoardNew(bool on)
{
    usingBlackBoardNew = on;
}

void MoleDataManagerLi::registerMoleFootpathCallback(QString, std::shared_ptr<FootPathCallbackInfo>, bool) {}

void MoleDataManagerLi::unRegisterMoleFootpathCallback(QString, std::shared_ptr<FootPathCallbackInfo>) {}

void MoleDataManagerLi::registerLocalDataFinishCallback(QString, std::shared_ptr<LocalDataFinishCallback>) {}

void MoleDataManagerLi::unRegisterLocalDataFinishCallback(QString, std::shared_ptr<LocalDataFinishCallback>) {}

void MoleDataManagerLi::onFootpathMole(MessageProcessor::FootpathUnit_s *) {}

void MoleDataManagerLi::onFootpathRefused(MessageProcessor::FootpathUnit_s *) {}

QList<QByteArray> MoleDataManagerLi::getFootPathList(QString)
{
    return {};
}

bool MoleDataManagerLi::hasReceivedData(QString)
{
    return false;
}

void MoleDataManagerLi::clearFootPath(QString, quint8, quint64, quint64, bool) {}

void MoleDataManagerLi::clearFootPath(quint8, quint64, quint64, bool) {}

void MoleDataManagerLi::copyFootpath(QString, quint8, quint64, quint64, quint8, quint64, quint64) {}
