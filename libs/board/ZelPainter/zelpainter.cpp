/*
 * Carries out the host's calls on the board by passing them to the scene and its helpers, most of
 * them after a check for null. initName starts the board: it connects the pen's button, names the
 * scene, starts the autosave timer and may load remote data, in that order. While the pen's button
 * is held, the view tool stands in for the user's tool, whose copy waits in m_savedBoardTool. The
 * autosave timer, the stop flag and the temporary-tool flag are the state that links the handlers.
 */
#include "zelpainter.h"

#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/vividipen.h"
#include "boardname.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "sync/boardreceiver.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>
#include <QMouseEvent>
#include <QTimerEvent>

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto AutosaveInterval = 60s;

} // namespace

ZelPainter::ZelPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                       bool pinScrollBars, unsigned char deviceCode)
    : ZelGraphicsView(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
{
    qCInfo(logBoard) << "construct" << this;
    const ZelGraphicsScene *scene = getScene();
    if (const MoleDataManager *cache = scene->getMoleDataManager())
        connect(cache, &MoleDataManager::loadCachePptMoleDataFinish, this, &ZelPainter::loadCachePptMoleDataFinish);
}

ZelPainter::~ZelPainter()
{
    qCInfo(logBoard) << "destruct" << this << getName();
}

void ZelPainter::initName(QString name, BoardType type, bool loadRemote)
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    const bool isMainBoard = BoardName::isClassBoard(name);
    if (isMainBoard) {
        const VividiPen *pen = VividiPen::instance();
        // The unique connection keeps a repeated call from running the handlers twice for one
        // press.
        connect(pen, &VividiPen::buttonMotionPressed, this, &ZelPainter::onButtonMotionPressed, Qt::UniqueConnection);
        connect(pen, &VividiPen::buttonMotionRelease, this, &ZelPainter::onButtonMotionReleased, Qt::UniqueConnection);
    }
    scene->initName(name, type);
    // Both the name and the type must mark the class board. The id is 0 until a timer runs, so a
    // second call starts no second timer and deletes no saves made since.
    if (isMainBoard && type == BoardClassroom && m_autosaveTimerId == 0) {
        qCInfo(logBoard) << "auto save timer start";
        // Old autosaves go before the timer starts, so the deletion cannot hit a file that this
        // timer wrote.
        if (ZelXDataMgr *documents = scene->getDataMgr())
            documents->deleteAutoSavedWbf();
        // A coarse timer may be off by about 5 percent, so a tick comes after roughly 57 to 63
        // seconds.
        m_autosaveTimerId = startTimer(AutosaveInterval, Qt::CoarseTimer);
    }
    createActions();
    // Loading comes last, when the scene already has its name and type.
    if (loadRemote)
        loadRemoteData(false);
}

void ZelPainter::setSceneName(const QString &name)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setSceneName(name);
}

void ZelPainter::setIsOnline(bool online)
{
    ZelGraphicsScene *scene = getScene();
    // Only a real change is announced. Setting the state that the channel already has emits
    // nothing.
    if (!scene || online == scene->isChannelOpen())
        return;
    scene->setIsOnline(online);
    emit statusChanged(online);
}

void ZelPainter::setIsSupportUnlock(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setIsSupportUnlock(on);
}

void ZelPainter::setCustomStyleSheet(QString sheet)
{
    // The sheet must start with its braces: "{border: 0}" becomes ".ZelPainter{border: 0}". The
    // leading dot limits the rule to this exact class, so subclasses and child widgets are not
    // matched.
    setStyleSheet(".ZelPainter" + sheet);
}

void ZelPainter::stopRecvData()
{
    // Announced even without a scene. The scene's own online state is not changed here, so a later
    // setIsOnline(false) can announce it again.
    emit statusChanged(false);
    if (DrawingCursorMgr *cursors = getDrawingCursorMgr())
        cursors->stopReceiving();
    if (UserLabelMgr *labels = getUserLabelMgr())
        labels->stopReceiving();
}

int ZelPainter::regMoleCallback()
{
    ZelGraphicsScene *scene = getScene();
    // Without a scene nothing is registered and the answer is 0.
    return scene ? scene->regMoleCallback() : 0;
}

int ZelPainter::unRegMoleCallback()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->unRegMoleCallback() : 0;
}

void ZelPainter::setPainterEnable(bool value)
{
    qCInfo(logBoard) << getUid() << " setHasAuthority " << value;
    if (ZelGraphicsScene *scene = getScene())
        scene->setHasAuthority(value);
    // Losing the authority also drops the drawing tool in favour of the view tool. Getting it back
    // does not restore the former tool; the host has to set one.
    if (!value) {
        const BoardToolBase view(ZelPainterBase::ModeView);
        // The tool lives on the stack, so its address is valid only during this call.
        setBoardToolNew(&view);
    }
}

bool ZelPainter::isPainterEnable()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->getHasAuthority();
}

void ZelPainter::clearQuene()
{
    const ZelGraphicsScene *scene = getScene();
    if (BoardReceiver *receiver = scene ? scene->getBoardReceiver() : nullptr)
        receiver->clearQuene(false);
}

// Pages of a courseware

QString ZelPainter::createPptMoleDataDir(QString fileId)
{
    MoleDataManager *cache = slideCache();
    return cache ? cache->createPptMoleDataDir(fileId) : QString();
}

void ZelPainter::loadPptCacheMoleData(QString path)
{
    if (MoleDataManager *cache = slideCache())
        cache->loadPptCacheMoleData(path);
}

void ZelPainter::clearPptMoleCacheDir()
{
    if (MoleDataManager *cache = slideCache())
        cache->clearPptMoleCacheDir();
}

void ZelPainter::clearAllPptMoleCacheDir()
{
    // Static, as it concerns the folders of all boards and needs no scene.
    MoleDataManager::clearAllPptMoleCacheDir();
}

void ZelPainter::clearPaths()
{
    if (MoleDataManager *cache = slideCache())
        cache->clearPaths();
}

MoleDataManager *ZelPainter::slideCache() const
{
    // Null means that there is no scene or that it has no manager. The callers check for it and
    // then do nothing or return an empty string.
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getMoleDataManager() : nullptr;
}

void ZelPainter::openFile(QString path, bool askReplace)
{
    if (Model::getInstance())
        ZelGraphicsView::openFile(path, askReplace);
}

// Autosave

void ZelPainter::timerEvent(QTimerEvent *event)
{
    // Timer ids are never 0, so nothing matches before initName has started the timer. Stopping
    // the saves leaves the timer running, and they resume at the next tick once the flag is
    // cleared.
    if (event->timerId() == m_autosaveTimerId && !m_isSaveStopped)
        autosaveWbf(true);
    // The base class gets every timer event, since it may run timers of its own.
    ZelGraphicsView::timerEvent(event);
}

void ZelPainter::autosaveWbf(bool async)
{
    if (ZelXDataMgr *documents = documentManager())
        documents->autosaveWbf(async);
}

// The pen's button

void ZelPainter::onButtonMotionPressed()
{
    const BoardToolBase *tool = getBoardToolNew();
    // A second press without a release between them must not save again, or the view tool would
    // overwrite the user's tool.
    if (!tool || m_isTemporaryTool)
        return;
    // The pointer is only borrowed from the view, so a copy is kept that outlasts the switch
    // below.
    m_savedBoardTool = copyTool(*tool);
    const BoardToolBase view(ZelPainterBase::ModeView);
    bool changed = false;
    setBoardToolNew(&view, true, &changed);
    // Set before the announcement, so that a listener asking getBoardToolNewSelected already gets
    // the saved tool.
    m_isTemporaryTool = true;
    if (changed)
        announceTool(true);
}

void ZelPainter::onButtonMotionReleased()
{
    m_isTemporaryTool = false;
    // Empty when the press found no tool, or when this release follows another one.
    if (!m_savedBoardTool)
        return;
    // Moving empties the member before listeners run, while the local pointer keeps the tool alive
    // to the end of the method.
    const std::shared_ptr<BoardToolBase> tool = std::move(m_savedBoardTool);
    bool changed = false;
    setBoardToolNew(tool.get(), true, &changed);
    if (changed)
        announceTool(true);
}

BoardToolBase *ZelPainter::getBoardToolNewSelected()
{
    return m_isTemporaryTool ? m_savedBoardTool.get() : getBoardToolNew();
}

/** Only Windows makes a right click of a long press. */
void ZelPainter::disableTabletPenRightButton() {}

void ZelPainter::processStoredMouseEvent(const QList<QMouseEvent *> &events)
{
    // The handlers are called directly and in list order, so event() and event filters do not see
    // the replayed events.
    for (QMouseEvent *event : events) {
        switch (event->type()) {
        case QEvent::MouseButtonPress:
            mousePressEvent(event);
            break;
        case QEvent::MouseButtonRelease:
            mouseReleaseEvent(event);
            break;
        case QEvent::MouseButtonDblClick:
            mouseDoubleClickEvent(event);
            break;
        case QEvent::MouseMove:
            mouseMoveEvent(event);
            break;
        // Events of other types are skipped.
        default:
            break;
        }
    }
}
