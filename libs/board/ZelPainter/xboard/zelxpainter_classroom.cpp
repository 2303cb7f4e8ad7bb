// Groups, owners and small boards.

#include "LinkEngine/model.h"
#include "sync/boardplayer.h"
#include "xboard/xboardchannel.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"
#include "zelxpainter.h"

void ZelXPainter::updateClassroomInfo(quint64 oldUid, quint64 oldClassroomId, quint8 oldGroupId)
{
    saveEndOfLesson(); // as long as the board is its user's
    const QPointer<Model> model = Model::getInstance();
    m_classroomId = model ? model->getClassroomId() : 0;
    setGroupId(model ? model->getGroupId() : 0);
    setUid(model ? Model::getLocalUserId() : 0);
    leaveOldLessonFile();
    if (oldClassroomId == m_classroomId && oldGroupId == getGroupId() && oldUid == getUid())
        return;
    m_channel->followUser(*this, oldUid, oldClassroomId, oldGroupId);
}

/** Each group has a board of its own under this name, with its own background. */
void ZelXPainter::onGroupSwitched()
{
    const QPointer<Model> model = Model::getInstance();
    const quint8 groupId = model ? model->getGroupId() : 0;
    if (!model || groupId == getGroupId()) {
        setGroupId(groupId);
        return;
    }
    // The stroke under the pen ends in the old group.
    clearAll(false);
    getScene()->clearSkin();
    getScene()->getBoardPlayer()->forgetOwnRecords();
    getScene()->getBoardPlayer()->background().forget();
    setGroupId(groupId);
    blackBoardRegist(getMoleName(), true);
}

// Small boards that need not be open

void ZelXPainter::regRemoteData(const QString &path)
{
    m_channel->keep(path);
}

void ZelXPainter::clearRemoteData()
{
    m_channel->sendClear(getMoleName(), getUid());
}

void ZelXPainter::clearRemoteCacheData()
{
    m_channel->dropRecords(getMoleName());
}

void ZelXPainter::loadRemoteData(bool loading)
{
    setRemoteData(m_channel->records(getMoleName()), loading);
}

// Clearing

void ZelXPainter::deleteAllPermanently(bool send)
{
    clearAll(send);
    ZelGraphicsScene *scene = getScene();
    if (scene && !isOnline())
        scene->clearLocalWbfOwner();
    if (!send || !hasFileInfo())
        return;
    const QPointer<Model> model = Model::getInstance();
    ZelPainterBase::MoleFileInfo info;
    info.name = model ? model->getName().toUtf8() : QByteArray();
    info.createFile = true;
    setFileInfo(info, true);
}

void ZelXPainter::clearBoardAll()
{
    const bool isOnlyRead = getPaintMode() == ZelPainterBase::ModeView && getBoardUseType() == UseDocumentEditor;
    ZelXDataMgr *documents = documentManager();
    if (!isOnlyRead && documents)
        documents->slotClear();
}
