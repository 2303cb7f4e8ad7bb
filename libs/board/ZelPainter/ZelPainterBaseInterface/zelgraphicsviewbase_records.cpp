#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"

namespace ZelPainterBase {

void ZelGraphicsViewBase::receiveData(const QString &path, const QByteArray &record, bool isRealTimeData,
                                      quint64 sourceUid)
{
    if (path != m_moleName)
        return;
    BoardPlayer *player = getScene()->getBoardPlayer();
    // Boards of one name may have paths of their own. The player knows the name.
    if (record.isEmpty())
        player->onClear(sourceUid, {});
    else
        player->onPlay(getName(), sourceUid, record, isRealTimeData);
}

void ZelGraphicsViewBase::setRemoteData(const QList<QByteArray> &records, bool loading, bool)
{
    getScene()->setRemoteData(records, loading);
}

void ZelGraphicsViewBase::onFinshCopyCommandData()
{
    getScene()->getBoardPlayer()->onCopyFinished();
}

} // namespace ZelPainterBase
