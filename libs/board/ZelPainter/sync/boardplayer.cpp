#include "sync/boardplayer.h"

#include "ZelBaseSupport/userlabelmgr.h"
#include "commands/changepagecommand.h"
#include "commands/newcommands/commandchangepage.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>
#include <QtMath>

#include <memory>

/** How far above the board's centre the name of whoever turned the page appears. */
static const int labelOffset = 90;

BoardPlayer::BoardPlayer(QObject *parent)
    : QObject(parent)
    , m_view(dynamic_cast<ZelGraphicsView *>(parent))
{}

void BoardPlayer::onPlay(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData)
{
    ZelGraphicsScene *scene = m_view ? m_view->getScene() : nullptr;
    if (!scene || scene->getName() != path)
        return;
    scene->addCommand(path, ba, isRealTimeData);
    playPageTurn(sourceUid, ba, isRealTimeData);
}

/** The board's own turn comes back, too. It has been made already, so only the replay of a history repeats it. */
void BoardPlayer::playPageTurn(quint64 sourceUid, const QByteArray &record, bool isRealTimeData)
{
    const bool isOwnUser = sourceUid == m_view->getUid();
    double page = 0;
    int completeSize = 0;
    bool isOwnTurn = false;

    const std::unique_ptr<Board::AbstractCommand> oldCommand(Board::parseAbstractCommand(record));
    if (const auto *turn = dynamic_cast<Board::ChangePageCommand *>(oldCommand.get())) {
        page = turn->getPage();
        completeSize = Board::ChangePageCommand::recordSize;
        isOwnTurn = isOwnUser && turn->getDeviceCode() == m_view->getDeviceCode();
    } else {
        const std::unique_ptr<Board::CommandChangePage> command(
            Board::parsePageCommand(record, m_view->getScene(), m_view));
        if (!command)
            return;
        page = command->getPage();
        completeSize = Board::CommandChangePage::recordSize;
        isOwnTurn =
            isOwnUser && command->getDeviceCode() == m_view->getDeviceCode() && command->getUid() == m_view->getUid();
    }
    if (isOwnTurn && isRealTimeData)
        return;
    if (record.size() < completeSize || !qIsFinite(page)) {
        qCWarning(logChannel) << "page record dropped, size:" << record.size() << "page:" << page;
        return;
    }
    turnPage(page, sourceUid, isRealTimeData);
}

void BoardPlayer::turnPage(double page, quint64 sourceUid, bool isRealTimeData)
{
    // Each turn arrives in two records. A second call would end the movement that the first one started.
    const bool isOnItsWay = m_view->getCurrentTargetPageIndex() == page && m_view->getCurrentPageIndex() != page;
    if (!isRealTimeData || !isOnItsWay)
        m_view->turnToPage(page, false, isRealTimeData);
    UserLabelMgr *labels = m_view->getUserLabelMgr();
    if (!isRealTimeData || !labels || !m_view->isOperatorVisible())
        return;
    const QPointF position = m_view->mapToScene(m_view->rect().center() - QPoint(0, labelOffset));
    labels->showUserLabel(sourceUid, ZelXUuid(), position.x(), position.y());
}

void BoardPlayer::onClear()
{
    if (m_view && m_view->getScene())
        m_view->getScene()->deleteAllPermanently(false);
}

void BoardPlayer::onCopyFinished()
{
    if (m_view && m_view->getScene())
        m_view->getScene()->copyFinished();
}

void BoardPlayer::onLoadingContent(QByteArray ba)
{
    if (m_view && m_view->getScene() && m_view->getScene()->getDataMgr())
        m_view->getScene()->getDataMgr()->setPainterContent(ba, false);
}
