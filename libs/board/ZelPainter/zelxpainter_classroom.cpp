// Groups, owners and small boards.

#include "LinkEngine/model.h"
#include "zelx/zelxdatamgr.h"
#include "zelxpainter.h"

void ZelXPainter::updateClassroomInfo(quint64, quint64, quint8) {}

void ZelXPainter::onGroupSwitched()
{
    const QPointer<Model> model = Model::getInstance();
    // The group is looked up by the board's own user id, so setUid has to come first. Without a
    // model the group is 0.
    setGroupId(model ? model->getGroupId(getUid()) : 0);
}

void ZelXPainter::regRemoteData(const QString &) {}

void ZelXPainter::clearRemoteData() {}

void ZelXPainter::clearRemoteCacheData() {}

void ZelXPainter::loadRemoteData(bool) {}

void ZelXPainter::deleteAllPermanently(bool send)
{
    clearAll(send);
}

void ZelXPainter::clearBoardAll()
{
    // Without a document manager there is nothing to clear, and the call does nothing.
    if (ZelXDataMgr *documents = documentManager())
        documents->slotClear();
}
