/*
 * Takes in the records that arrive for this board and passes them to the scene and its
 * BoardPlayer. Live records are gathered in m_liveRecords and drawn by playAll(). Whatever else
 * brings in records plays the gathered ones first, so that the order of arrival is kept.
 */
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "sync/boardplayer.h"
#include "sync/recordspreader.h"
#include "zelgraphicsscene.h"

namespace ZelPainterBase {

void ZelGraphicsViewBase::receiveData(const QString &path, const QByteArray &record, bool isRealTimeData,
                                      quint64 sourceUid)
{
    const ZelGraphicsScene *scene = getScene();
    // Records for another path are none of this board's business.
    if (path != m_moleName || !scene)
        return;
    BoardPlayer *player = scene->getBoardPlayer();
    // Boards of one name may have paths of their own. The player knows the name.
    const QString name = scene->getName();
    if (record.isEmpty()) {
        // An empty record means clearing. The live records still waiting are taken out rather than
        // drawn, and the player gets what clear() returns.
        player->onClear(sourceUid, m_liveRecords->clear());
    } else if (isRealTimeData) {
        m_liveRecords->add(name, sourceUid, record);
    } else {
        // The waiting records came before this one and have to be drawn before it.
        m_liveRecords->playAll();
        player->onHistory(name, sourceUid, record);
    }
}

void ZelGraphicsViewBase::playReceived()
{
    m_liveRecords->playAll();
    if (const ZelGraphicsScene *scene = getScene())
        scene->getBoardPlayer()->endWaiting();
}

void ZelGraphicsViewBase::setRemoteData(const QList<QByteArray> &records, bool loading, bool)
{
    m_liveRecords->playAll();
    if (ZelGraphicsScene *scene = getScene())
        scene->setRemoteData(records, loading);
}

void ZelGraphicsViewBase::onStartCopyPath()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->awaitHistory();
}

void ZelGraphicsViewBase::startProcessEntryClassroom()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->onEnterClassroomComplete();
}

void ZelGraphicsViewBase::onFinshCopyCommandData()
{
    if (const ZelGraphicsScene *scene = getScene())
        scene->getBoardPlayer()->onCopyFinished();
}

} // namespace ZelPainterBase
