#include "zelgraphicsscene.h"

#include "commands/newcommands/snapshot.h"

void ZelGraphicsScene::addCommand(Board::CommandHeader *command)
{
    if (m_snapshot)
        m_snapshot->addCommand(command);
}

void ZelGraphicsScene::addCommandDraw(Board::CommandDraw *, bool) {}

void ZelGraphicsScene::addShapeLibCommand(Board::CommandHeader *command)
{
    if (m_snapshot)
        m_snapshot->addShapeLibCommand(command);
}

Board::CommandHeader *ZelGraphicsScene::sendZelXShape(ZelXShape *, bool)
{
    return nullptr;
}

void ZelGraphicsScene::deletePretestCmd(const QString &key)
{
    if (m_snapshot)
        m_snapshot->deletePretestCmd(key);
}

Board::CommandHeader *ZelGraphicsScene::getPretestCmd(const QString &key) const
{
    return m_snapshot ? m_snapshot->getPretestCmd(key) : nullptr;
}

ZelXShape *ZelGraphicsScene::findPretestData(const ZelXUuid &id) const
{
    return m_snapshot ? m_snapshot->findPretestData(id) : nullptr;
}

bool ZelGraphicsScene::isAwaitingEcho(const QString &key) const
{
    return m_snapshot && m_snapshot->isAwaitingEcho(key);
}

void ZelGraphicsScene::undo(bool) {}

void ZelGraphicsScene::redo(bool) {}

void ZelGraphicsScene::stopOperate() {}

bool ZelGraphicsScene::isOperating() const
{
    return false;
}

void ZelGraphicsScene::userSendFootpath(const QByteArray &) {}

void ZelGraphicsScene::cacheFootpath(const QByteArray &record)
{
    userSendFootpath(record);
}

void ZelGraphicsScene::sendFootpath() {}

void ZelGraphicsScene::sendDeleteAll() {}

void ZelGraphicsScene::clearRemoteMoleData(const QString &) {}

void ZelGraphicsScene::setRemoteData(const QList<QByteArray> &, bool) {}

void ZelGraphicsScene::startDownloadPixmap() {}

void ZelGraphicsScene::endDownloadPixmap() {}

void ZelGraphicsScene::setPainterContent(const QByteArray &, bool, bool) {}

void ZelGraphicsScene::initName(const QString &name, int boardType)
{
    m_name = name;
    m_boardType = boardType;
}

void ZelGraphicsScene::initBoardPlayer(ZelGraphicsView *) {}

void ZelGraphicsScene::setSceneName(const QString &name)
{
    m_name = name;
}

int ZelGraphicsScene::regMoleCallback()
{
    return 0;
}

int ZelGraphicsScene::regMoleCallback(const QString &)
{
    return 0;
}

int ZelGraphicsScene::unRegMoleCallback()
{
    return 0;
}

int ZelGraphicsScene::unRegMoleCallback(const QString &)
{
    return 0;
}

void ZelGraphicsScene::destoryObj() {}

void ZelGraphicsScene::onAuthorizeStateChanged(qulonglong, bool) {}

void ZelGraphicsScene::onEnterClassroomComplete() {}

void ZelGraphicsScene::finishOperate(qulonglong) {}

void ZelGraphicsScene::addCommand(const QString &, QByteArray, bool) {}

void ZelGraphicsScene::copyFinished() {}
