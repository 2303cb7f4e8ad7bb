/*
 * Sets up an embeddable board view, connects it to the classroom model and takes it from one board
 * path to another. The constructor installs the services, the tracker and the classroom
 * connections; initName then supplies the path and the user, and may be called again to change
 * boards. The services learn the path both when they are installed and when it changes, so either
 * order works. All boards share one static pointer to the board focused last, which the static
 * undo and redo use and which the destructor must clear.
 */
#include "zelxpainter.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "ZelBaseSupport/ZelNicknameMngr.h"
#include "ZelBaseSupport/zelimagehelper.h"
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "boardname.h"
#include "statistics/xboardtracker.h"
#include "xboard/xboardchannel.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelxpaintertool.h"

#include <QDebug>
#include <QTimer>
#include <QUuid>

#include <chrono>

using namespace std::chrono_literals;

namespace {

/** The class is told of its file when everybody has had time to arrive. */
constexpr auto FileInfoDelay = 1s;

} // namespace

ZelXPainter *ZelXPainter::m_lastFocusXPainter = nullptr;

ZelXPainter::ZelXPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                         bool pinScrollBars, unsigned char deviceCode)
    : ZelGraphicsViewBase(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
    , m_nicknames(new ZelNicknameMngr(this))
    , m_imageHelper(new ZelImageHelper(this))
    , m_channel(XBoardChannel::instance())
{
    // During construction a virtual call ends at this class, so a subclass's override would not
    // run here. Whatever path the services get now is replaced by initName.
    setInterfaceMngr(new ZelXInterfaceMngr(this));
    connect(this, &ZelXPainter::currentPaintModeChange, this, &ZelXPainter::onCurrentPaintModeChange);
    // The host may not have told of the lesson to which it belongs.
    connect(getScene(), &ZelGraphicsScene::drawingBegins, this, &ZelXPainter::leaveOldLessonFile);
    setCursorView(Qt::PointingHandCursor);
    auto *tracker = new XBoardTracker(this);
    // The scene becomes the tracker's parent, so the tracker is destroyed along with the scene
    // that uses it.
    tracker->setParent(getScene());
    getScene()->setBuriedPointManager(tracker);
    connectClassroom();
    // The model's signal tells only of later changes, so the people already online are counted
    // once here. The argument is ignored.
    onlineStateChanged(0);
    // Without a tool nobody could move what a host inserts.
    setCurrentPaintMode(ZelPainterBase::ModeView);
}

ZelXPainter::~ZelXPainter()
{
    endOperations();
    // What the view still does while it goes is no use of the board.
    if (ZelGraphicsScene *scene = getScene())
        scene->setBuriedPointManager(nullptr);
    // Otherwise the static undo and redo would follow a dangling pointer. If another board has had
    // the focus since, its claim stays.
    if (m_lastFocusXPainter == this)
        m_lastFocusXPainter = nullptr;
    blackBoardUnRegist(getMoleName());
    // The records are identified by path, group, class and user together. The class id is still 0
    // if connectClassroom found no model.
    if (m_offline)
        m_channel->forgetMadeAlone(getMoleName(), getGroupId(), m_classroomId, getUid());
    // The QPointer is null if the snapshot has already been destroyed, and deleting null does
    // nothing.
    delete m_ownSnapshot;
}

/** A host's own services may carry the records as these do. */
void ZelXPainter::setInterfaceMngr(ZelPainterBase::ZelInterfaceMngr *manager)
{
    const bool online = isOnline();
    ZelGraphicsViewBase::setInterfaceMngr(manager);
    // With a manager of another type the cast gives null, and that manager is told neither the
    // online state nor the path.
    if (ZelXInterfaceMngr *services = ownServices()) {
        services->setIsOnline(online);
        services->setPath(getMoleName());
    }
}

ZelXInterfaceMngr *ZelXPainter::ownServices() const
{
    return qobject_cast<ZelXInterfaceMngr *>(getInterfaceMngr());
}

void ZelXPainter::connectClassroom()
{
    // Groups are followed by the records, too.
    disconnect(m_groupSwitchedConnection);
    const QPointer<Model> model = Model::getInstance();
    // Without a model the board works alone: the class id stays 0 and no classroom signal is
    // connected.
    if (!model)
        return;
    m_classroomId = model->getClassroomId();
    if (const CommandGroup *group = model->getCommandGroup()) {
        connect(group, &CommandGroup::groupSwitched, this, &ZelXPainter::onGroupSwitched);
        connect(group, &CommandGroup::startCopyPath, this, &ZelXPainter::onStartCopyPath);
    }
    // Being queued, the count runs from the event loop, after the code that emitted the signal has
    // moved on.
    connect(model, &Model::onlineStateChanged, this, &ZelXPainter::onlineStateChanged, Qt::QueuedConnection);
    connect(model, &Model::enterClassroomComplete, this, [this, model] {
        startProcessEntryClassroom();
        // With the board as its context, the timer does nothing once the board is gone. The model
        // may also go during the delay, hence the guarded pointer and the second test.
        QTimer::singleShot(FileInfoDelay, this, [this, model] {
            if (!model || !hasFileInfo())
                return;
            ZelPainterBase::MoleFileInfo info;
            // The present information is read first and only four fields are changed, so the rest
            // goes out as it was. If first is already set, nothing is sent.
            getFileInfo(info);
            if (info.first)
                return;
            info.name = model->getName().toUtf8();
            info.createFile = true;
            info.fileValue = 0;
            info.ownerUid = 0;
            setFileInfo(info, true);
        });
    });
}

void ZelXPainter::initName(QString name, BoardType type, bool loadRemote)
{
    qCInfo(logBoard) << "black board name" << name;
    // This must come before setBoardMoleName, because getMoleName gives the old path only until
    // then.
    blackBoardUnRegist(getMoleName());
    // Each preview shows a document of its own.
    const bool isPreview = BoardName::isPreview(name);
    // Two previews named "a" get the paths "a{...}" with different UUIDs, so their records can't
    // mix. The base class still gets the plain name, while the services get the full path.
    const QString path = isPreview ? name + QUuid::createUuid().toString() : name;
    setBoardMoleName(path);
    ZelGraphicsViewBase::initName(name, type, loadRemote);
    if (ZelXInterfaceMngr *services = ownServices())
        services->setPath(path);
    setUid(ZelEngine::CoreEngine::instance()->userId());
    m_imageHelper->resetInsertOffset();
    createActions();
    blackBoardRegist(path, loadRemote);
}

void ZelXPainter::setSceneName(const QString &name)
{
    // An empty name leaves the board on its present path. Any other name keeps the board type and
    // asks for the remote content.
    if (name.isEmpty())
        qCInfo(logBoard) << "blackboard name is null ";
    else
        initName(name, getBoardType(), true);
}

QVariant ZelXPainter::getSetting(const QString &key, const QVariant &def)
{
    return ZelSettings::instance()->getLocalThenNet(key, def);
}

void ZelXPainter::setSetting(const QString &key, const QVariant &value)
{
    ZelSettings::instance()->setSetting(key, value);
}

void ZelXPainter::setCustomStyleSheet(QString sheet)
{
    // The sheet has to start with its braces: "{border: 0}" becomes ".ZelXPainter{border: 0}". In
    // Qt the leading dot selects this very class, not its subclasses.
    setStyleSheet(".ZelXPainter" + sheet);
}

void ZelXPainter::setBoardUseType(BoardUseType type)
{
    ZelGraphicsViewBase::setBoardUseType(type);
    if (type == UseHomework)
        getScene()->setIsHomeworkTeacher(false);
    const bool isMarking = isForHomework() && type != UseHomework;
    // The call names the base class because the override in this class does nothing. Marking is on
    // for each homework use except UseHomework itself.
    ZelGraphicsViewBase::setCanDeleteHomeworkGradeIcon(isMarking);
}

bool ZelXPainter::canRedoOrUndo()
{
    const QPointer<Model> model = Model::getInstance();
    return getBoardType() == BoardFixedSize || !model || model->isTeacherLike() || model->isGroupLeader();
}

// The board that last had the keyboard focus

void ZelXPainter::focusInEvent(QFocusEvent *event)
{
    m_lastFocusXPainter = this;
    // The base handler may put this board into the classic boards' pointer. Saving and restoring
    // it keeps classic undo on the classic board that had the focus.
    ZelGraphicsView *classic = m_lastFocusPainter;
    ZelGraphicsViewBase::focusInEvent(event);
    m_lastFocusPainter = classic;
}

void ZelXPainter::undoInLastFocusPainter()
{
    // A hidden board is passed over but stays remembered, so undo reaches it again once it is
    // visible.
    if (m_lastFocusXPainter && m_lastFocusXPainter->isVisible())
        m_lastFocusXPainter->slotUndo();
}

void ZelXPainter::redoInLastFocusPainter()
{
    if (m_lastFocusXPainter && m_lastFocusXPainter->isVisible())
        m_lastFocusXPainter->slotRedo();
}
