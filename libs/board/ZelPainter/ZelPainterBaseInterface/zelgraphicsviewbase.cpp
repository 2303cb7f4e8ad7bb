/*
 * Ties a board to whatever carries its records. What the scene records leaves through the sink set
 * in the constructor, as sendData under the path in m_moleName; live records that arrive go from
 * the RecordSpreader to the scene's BoardPlayer. Services come from m_factory, and without one
 * their getters give null. The methods at the end are plain answers for a subclass to override.
 */
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "ZelPainterBaseInterface/zelinterfacemngr.h"
#include "boardname.h"
#include "labels/userlabelmgr.h"
#include "sync/boardplayer.h"
#include "sync/recordspreader.h"
#include "zelgraphicsscene.h"

#include <QSet>

#include <utility>

namespace ZelPainterBase {

namespace {

/** Hands the names of others to the board, which knows whether and how to show them. */
class BoardLabels : public UserLabelMgr
{
public:
    explicit BoardLabels(ZelGraphicsViewBase *board)
        : UserLabelMgr(board)
        , m_board(board)
    {}

    void showUserLabel(quint64 userId, ZelXUuid, double sceneX, double sceneY) override
    {
        // The y axis points down, so subtracting lifts the name: for a pen at (100, 80) it goes to
        // (100, 56).
        const QPoint abovePen(0, 24);
        // The 0 makes this a key of the user, not of the item drawn. Both hiding methods have to
        // build the same key to find the name again.
        m_board->showNickName(ZelXUuid(userId, 0), viewPoint(*m_board, sceneX, sceneY) - abovePen);
        m_shown.insert(userId);
    }
    void hideItemLabel(ZelXUuid key) override { m_board->hideNickName(ZelXUuid(key.userId(), 0)); }
    void hideVisibleLabels() override
    {
        for (const quint64 userId : std::exchange(m_shown, {}))
            m_board->hideNickName(ZelXUuid(userId, 0));
    }

private:
    // Whose name was shown since hideVisibleLabels last ran. hideItemLabel leaves its user in
    // here, so hideNickName may be called for a name that is already hidden.
    QSet<quint64> m_shown;
    ZelGraphicsViewBase *const m_board;
};

} // namespace

ZelGraphicsViewBase::ZelGraphicsViewBase(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                         BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode)
    : ::ZelGraphicsView(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
    , m_liveRecords(new RecordSpreader(this))
{
    setUserLabelMgr(new BoardLabels(this));
    // This comes before the next line, which connects to the player.
    getScene()->initBoardPlayer(this);
    connect(m_liveRecords, &RecordSpreader::play, getScene()->getBoardPlayer(), &BoardPlayer::playSoon);
    connect(&m_autosaveTimer, &QTimer::timeout, this, [this] { autosaveWbf(true); });
    // The path is read when a record is made, not now, so a record goes out under the name the
    // board has at that moment.
    getScene()->setRecordSink([this](const QByteArray &record) {
        if (!m_isSilent)
            emit sendData(m_moleName, record);
    });
}

ZelGraphicsViewBase::~ZelGraphicsViewBase()
{
    // The sink has to be still in place here, since ending an operation can make a last record
    // that should leave.
    endOperations();
    // What the view still does while it goes has nobody left to hear of it.
    if (ZelGraphicsScene *scene = getScene())
        scene->setRecordSink([](const QByteArray &) {});
    setUserLabelMgr(nullptr);
    // The method is virtual, but in a destructor the version of this class runs. It deletes the
    // factory.
    setInterfaceMngr(nullptr);
}

void ZelGraphicsViewBase::endOperations()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->stopOperate();
}

void ZelGraphicsViewBase::initName(QString name, BoardType type, bool)
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    scene->setBoardType(type);
    scene->setSceneName(name);
}

BoardType ZelGraphicsViewBase::getBoardType() const
{
    return BoardType(::ZelGraphicsView::getBoardType());
}

void ZelGraphicsViewBase::setBoardMoleName(const QString &path)
{
    if (path == m_moleName)
        return;
    ZelGraphicsScene *scene = getScene();
    // The first path a board gets ends nothing: what was drawn before it had one can still be
    // undone.
    if (scene && !m_moleName.isEmpty()) {
        // Nobody there knows of what was done under the old path. The ink stays.
        endOperations();
        // m_moleName still holds the old path while the operations end, so their last records go
        // there. Records that wait in the spreader or the player came for the old path and must
        // not appear under the new one.
        m_liveRecords->clear();
        scene->getBoardPlayer()->dropWaiting();
        scene->confirmSent();
        scene->clearHistory();
    }
    m_moleName = path;
}

void ZelGraphicsViewBase::setInterfaceMngr(ZelInterfaceMngr *manager)
{
    // Without this test, setting the same manager again would delete it and keep the dangling
    // pointer.
    if (manager == m_factory)
        return;
    delete m_factory;
    m_factory = manager;
}

ZelMenuMngr *ZelGraphicsViewBase::getMenuMngr() const
{
    return m_factory ? m_factory->getMenuMngr() : nullptr;
}

ZelWebProxy *ZelGraphicsViewBase::getWebProxy() const
{
    return m_factory ? m_factory->getWebProxy() : nullptr;
}

ZelStrokeAccelerate *ZelGraphicsViewBase::getStrokeAccelerate() const
{
    return m_factory ? m_factory->getStrokeAccelerate() : nullptr;
}

void ZelGraphicsViewBase::setAuthority(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setHasAuthority(on);
}

void ZelGraphicsViewBase::setInClassRoom(bool on)
{
    ::ZelGraphicsView::setInClassroom(on);
}

bool ZelGraphicsViewBase::usesLightLook()
{
    // One failed condition is enough for the dark look: a homework board that goes online loses
    // the light one.
    return !BoardName::isClassBoard(getScene()->getName()) && getBoardUseType() != UseDocumentEditor &&
           !isInClassroom() && !isOnline();
}

bool ZelGraphicsViewBase::mayUndo()
{
    // canRedoOrUndo is true in this class, so authority alone decides until a subclass says
    // otherwise.
    return getHasAuthority() && canRedoOrUndo();
}

// Pages

void ZelGraphicsViewBase::turnToPage(double pageIndex, bool isSend, bool useAnimate)
{
    // Only a turn meant for others is stopped here. One with isSend false goes through even where
    // turning is disabled.
    if (isSend && turnPageDisabled())
        return;
    ::ZelGraphicsView::turnToPage(pageIndex, isSend && getHasAuthority(), useAnimate);
}

bool ZelGraphicsViewBase::turnPageDisabled()
{
    // A single page counts as not disabled whatever canTurnPage says. With three pages,
    // canTurnPage decides.
    return getPageNum() > 1 && !canTurnPage();
}

// What a subclass may know better

bool ZelGraphicsViewBase::isFixedSize()
{
    return getBoardType() == BoardFixedSize;
}

QMap<QString, QVariant> ZelGraphicsViewBase::getBezierConfig(bool)
{
    return {};
}

bool ZelGraphicsViewBase::isSupportDistancePressLine()
{
    return false;
}

bool ZelGraphicsViewBase::getIsPressureLine()
{
    return false;
}

bool ZelGraphicsViewBase::getIsLeader()
{
    // Everybody counts as leader until a subclass can tell them apart.
    return true;
}

QString ZelGraphicsViewBase::getFontFilePath()
{
    return {};
}

QString ZelGraphicsViewBase::getFontType()
{
    return {};
}

bool ZelGraphicsViewBase::canRedoOrUndo()
{
    return true;
}

bool ZelGraphicsViewBase::isHomeWork()
{
    // Goes by the use alone, while the menu goes by usesLightLook. An online homework board is
    // therefore homework here but gets no homework menu.
    return getBoardUseType() == UseHomework;
}

void ZelGraphicsViewBase::resetShowDilogGlag() {}

QPointF ZelGraphicsViewBase::getShowTipMaxPoint()
{
    return {};
}

// BoardLabels calls this and hideNickName for the names of others. A subclass that shows them has
// to override both.
void ZelGraphicsViewBase::showNickName(ZelPainterBase::ZelXUuid, QPoint) {}

void ZelGraphicsViewBase::hideNickName(ZelPainterBase::ZelXUuid) {}

} // namespace ZelPainterBase
