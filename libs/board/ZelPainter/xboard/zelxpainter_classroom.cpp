// Groups, owners and small boards.

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "ZelBaseSupport/zelmolemngr.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"

void ZelXPainter::updateClassroomInfo(quint64 oldUid, quint64 oldClassroomId, quint8 oldGroupId)
{
    const QPointer<Model> model = Model::getInstance();
    m_classroomId = model ? model->getClassroomId() : 0;
    setGroupId(model ? model->getGroupId() : 0);
    setUid(model ? Model::getLocalUserId() : 0);
    m_footpathCallback->userId = getUid();
    if (oldClassroomId == m_classroomId && oldGroupId == getGroupId() && oldUid == getUid())
        return;
    MoleDataManagerLi *records = MoleDataManagerLi::instance();
    records->clearFootPath(getMoleName(), getGroupId(), m_classroomId, getUid(), false);
    records->copyFootpath(getMoleName(), oldGroupId, oldClassroomId, oldUid, getGroupId(), m_classroomId, getUid());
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
    setGroupId(groupId);
    blackBoardRegist(getMoleName(), true);
}

// Small boards that need not be open

void ZelXPainter::regRemoteData(const QString &path)
{
    ZelXPainterBase::regMolePath(path);
}

void ZelXPainter::clearRemoteData()
{
    if (m_isIncrementOn)
        ZelDataSenderMngr::instance()->sendClear(getMoleName(), getUid());
    else
        ZelMoleMngr::instance()->sendClear(getMoleName(), getUid());
}

void ZelXPainter::clearRemoteCacheData()
{
    if (!m_isIncrementOn)
        ZelDataReceiverMngr::instance()->clearData(getMoleName());
}

void ZelXPainter::loadRemoteData(bool loading)
{
    setRemoteData(m_isIncrementOn ? MoleDataManagerLi::instance()->getFootPathList(getMoleName())
                                  : ZelDataReceiverMngr::instance()->getData(getMoleName()),
                  loading);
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
