/*
 * Answers the host's questions about a board and passes its orders on to the scene, the scene
 * control or a manager. Where the one in charge is missing, an order is mostly dropped and a
 * question gets a fixed default. Undo and redo serve an open text first and the scene's history
 * second. Pen values live both in the scene's PaintParam and in the current draw tool, and
 * setLineParam() writes to the two together. Data for small boards is stored under the board's
 * name, from where loadRemoteData() hands it to the scene.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelBaseSupport/classroominformationmanager.h"
#include "ZelBaseSupport/interfacemngr.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zeldatasendermngr.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "ZelWidgets/qballoontip.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandfileinfo.h"
#include "input/inputmngr.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxtext.h"

#include <QDebug>
#include <QFile>
#include <QProgressBar>

namespace {

constexpr QSize ProgressBarSize(320, 18);

} // namespace

// Undo and redo

void ZelGraphicsView::slotUndo()
{
    // While a text is being edited, undo takes back typing only. Neither the resting history nor
    // the rights checked by mayUndo() matter then.
    if (m_currentEditingText)
        m_currentEditingText->undoTyping();
    else if (!m_isHistoryResting && mayUndo())
        getScene()->undo();
}

void ZelGraphicsView::slotRedo()
{
    // Mirrors slotUndo(), and mayUndo() decides here as well, so both directions obey the same
    // rights.
    if (m_currentEditingText)
        m_currentEditingText->redoTyping();
    else if (!m_isHistoryResting && mayUndo())
        getScene()->redo();
}

/** In an online class only teachers and group leaders have a turn, whoever may draw. */
bool ZelGraphicsView::mayUndo()
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene)
        return false;
    const QPointer<Model> model = Model::getInstance();
    // A student who may draw but leads no group is refused here, before the drawing right is
    // looked at. Without a model this rule is skipped and the scene's right alone decides.
    if (scene->isOnline() && model && !model->isTeacherLike() && !model->isGroupLeader())
        return false;
    return scene->getHasAuthority();
}

void ZelGraphicsView::undoInLastFocusPainter()
{
    // Goes through the other painter's own slot, so its open text, its resting history and its
    // rights count, not those of this view. A hidden painter is left alone.
    if (m_lastFocusPainter && m_lastFocusPainter->isVisible())
        m_lastFocusPainter->slotUndo();
}

void ZelGraphicsView::redoInLastFocusPainter()
{
    if (m_lastFocusPainter && m_lastFocusPainter->isVisible())
        m_lastFocusPainter->slotRedo();
}

// The floating menu

std::vector<int> ZelGraphicsView::getVisibleMenuItems()
{
    const ZelSceneControl *control = getSceneCtl();
    return control ? control->getVisibleMenuItems() : std::vector<int>();
}

bool ZelGraphicsView::isShowMenu()
{
    ZelSceneControl *control = getSceneCtl();
    return control && control->isShowMenu();
}

QRect ZelGraphicsView::getMenuItemsScreenRect()
{
    // This also proves that there is a scene control, which is why the next step uses it
    // unchecked.
    if (!isShowMenu())
        return {};
    // mapFromScene() gives a polygon in viewport coordinates. The corners must therefore be mapped
    // by the viewport, since the view itself may have a frame around it.
    const QRect place = mapFromScene(getSceneCtl()->getContextMenu()->sceneBoundingRect()).boundingRect();
    // The rectangle is built from its two corner pixels, which keeps its size: 100 x 30 at (10,
    // 20) has its bottom right at (109, 49), and both corners move by the same offset.
    return {viewport()->mapToGlobal(place.topLeft()), viewport()->mapToGlobal(place.bottomRight())};
}

// Layers

void ZelGraphicsView::slotLayerUp()
{
    if (ZelSceneControl *control = getSceneCtl())
        control->clickLayerUp();
}

void ZelGraphicsView::slotLayerDown()
{
    if (ZelSceneControl *control = getSceneCtl())
        control->clickLayerDown();
}

void ZelGraphicsView::slotLayerTop()
{
    if (ZelSceneControl *control = getSceneCtl())
        control->clickLayerTop();
}

void ZelGraphicsView::slotLayerBottom()
{
    if (ZelSceneControl *control = getSceneCtl())
        control->clickLayerBottom();
}

// Messages and the progress of loading

void ZelGraphicsView::onUpdateView()
{
    update();
}

void ZelGraphicsView::showMessage(QString message)
{
    // An empty message would otherwise bring up a balloon with nothing but the prefix.
    if (message.isEmpty() || !m_balloonTip)
        return;
    // Clicks pass through the balloon, so it does not get in the way of drawing.
    m_balloonTip->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_balloonTip->setBalloonMessage(qtTrId("ID_zelgraphicsview_WhiteBoardTip") + message, 0);
    const ZelGraphicsScene *scene = getScene();
    // The tablet look is decided for the classroom board only, and a preview is refused it. On
    // other boards the balloon keeps the look it already has.
    if (scene && scene->getBoardType() == BoardClassroom) {
        const QPointer<Model> model = Model::getInstance();
        m_balloonTip->setIsTabletClass(!isPreviewBoard() && model && model->isTabletClass());
    }
    m_balloonTip->showBalloon();
}

void ZelGraphicsView::showBlackBoardMessageTypeTips(uchar type)
{
    if (!m_balloonTip)
        return;
    m_balloonTip->setAttribute(Qt::WA_TransparentForMouseEvents);
    if (type == 1) {
        m_balloonTip->setBalloonMessage(qtTrId("ID_zelgraphicsview_WhiteBoardPastTextLengthMaxTip"), 0);
        m_balloonTip->setIsTabletClass(false);
    }
    m_balloonTip->showBalloon();
}

void ZelGraphicsView::createProgressBar()
{
    // The bar is built and styled once. Later calls only put it in its place again.
    if (!m_progressBar) {
        m_progressBar = new QProgressBar(this);
        QFile style(QStringLiteral(":/images/loadwbf.qss"));
        if (style.open(QIODevice::ReadOnly))
            m_progressBar->setStyleSheet(QString::fromUtf8(style.readAll()));
        m_progressBar->setRange(0, 100);
        // Nothing shines through, so the board under it need not be painted each time that the bar moves.
        m_progressBar->ensurePolished();
        // Set after the polishing, because a style may change a widget's attributes while it
        // polishes it.
        m_progressBar->setAttribute(Qt::WA_OpaquePaintEvent);
    }
    setProgressBarPos();
}

QProgressBar *ZelGraphicsView::getProgressBar()
{
    return m_progressBar;
}

void ZelGraphicsView::setProgressBarPos()
{
    if (!m_progressBar)
        return;
    m_progressBar->setFixedSize(ProgressBarSize);
    // No layout holds the bar, so it has to be placed again when the view's size changes. In a
    // view of 800 x 600 the centre is (399, 299) and the bar starts at (239, 290).
    m_progressBar->move(rect().center() - QPoint(ProgressBarSize.width() / 2, ProgressBarSize.height() / 2));
}

// What the host sets and asks

void ZelGraphicsView::slotGrabImage()
{
    const ZelGraphicsScene *scene = getScene();
    if (scene && scene->getHasAuthority())
        cutPictureRequested(false);
}

bool ZelGraphicsView::isContentChanged()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->isDataModified();
}

bool ZelGraphicsView::isDataModifiedNotice()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->isDataModifiedNotice();
}

void ZelGraphicsView::setDataModifiedNotice(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setDataModifiedNotice(on);
}

bool ZelGraphicsView::hasPixmapItem()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->hasPixmapItem();
}

// True for homework and marking alike, as isForHomework() has it, but only outside a classroom.
bool ZelGraphicsView::usesLightLook()
{
    return !m_isInClassroom && isForHomework();
}

/** Inside and outside a classroom the message boxes look different. */
void ZelGraphicsView::setInClassroom(bool on)
{
    // An unchanged value must stop here, or the message box would be thrown away and made again
    // for nothing.
    if (on == m_isInClassroom)
        return;
    m_isInClassroom = on;
    // The scene is told of homework only for UseHomework, the same test as in setBoardUseType().
    // Marking does not count here, though isForHomework() includes it.
    if (ZelGraphicsScene *scene = getScene())
        scene->setIsHomework(m_boardUseType == UseHomework);
    delete m_msgBox;
    if (m_interfaceMngr)
        m_msgBox = m_interfaceMngr->createMsgBoxMngr(on);
}

bool ZelGraphicsView::isEditingText()
{
    return m_currentEditingText && m_currentEditingText->textInteractionFlags() & Qt::TextEditorInteraction;
}

void ZelGraphicsView::setClassroomInfo(const QMap<QString, QVariant> &info)
{
    if (m_classroomInformation)
        m_classroomInformation->setClassroomInfo(info);
}

void ZelGraphicsView::setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info)
{
    if (m_classroomInformation)
        m_classroomInformation->setClassroomInfo(key, info);
}

void ZelGraphicsView::clearWidget()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->clearWidget();
}

bool ZelGraphicsView::isItemMovable() const
{
    const ZelGraphicsScene *scene = getScene();
    // Without a scene nothing forbids moving, so the answer is true.
    return !scene || scene->isItemMovable();
}

void ZelGraphicsView::setItemMovable(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setItemMovable(on);
}

int ZelGraphicsView::getItemCount() const
{
    const ZelGraphicsScene *scene = getScene();
    // Counts every graphics item in the scene, child items included, so it may be more than the
    // number of shapes that isEmpty() goes by.
    return scene ? scene->items().size() : 0;
}

void ZelGraphicsView::setClonable(bool on)
{
    m_isClonable = on;
    qCInfo(logBoard) << "clonable" << on;
}

void ZelGraphicsView::finishDraw(const QString &key)
{
    if (m_inputMngr)
        m_inputMngr->finishDraw(key);
}

void ZelGraphicsView::updateConfigFromServer()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->updateConfigFromServer();
}

void ZelGraphicsView::setFileInfo(const ZelPainterBase::MoleFileInfo &info, bool send)
{
    // The view keeps the information even when it is not to be sent or there is no scene.
    m_fileInfo = info;
    ZelGraphicsScene *scene = getScene();
    if (!send || !scene)
        return;
    // The cast is unchecked and relies on createCommand() making a CommandFileInfo for
    // TypeFileInfo.
    auto *command = static_cast<Board::CommandFileInfo *>(Board::createCommand(Board::TypeFileInfo, scene, this, true));
    command->setFileInfo(info);
    scene->addCommand(command);
}

void ZelGraphicsView::setLineParam(ZelPainterBase::LineParam param, bool)
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    PaintParam *pen = scene->getPaintParam();
    pen->setLineColor(param.lineColor());
    pen->setLineWidth(param.lineWidth());
    pen->setLineStyle(param.lineStyle());
    // Kept in any mode, for getLineParam(). The draw tool takes the new type only in pen mode and
    // otherwise keeps its shape. The assignment below writes into the tool object itself, which
    // may also be the one in m_boardTool, so both then show the new values without a change being
    // announced.
    m_shapeType = param.lineType();
    // It draws with its own values. Other tools have types of their own.
    if (m_currentDrawTool)
        *m_currentDrawTool =
            BoardToolPen(inputMode() == ZelPainterBase::ModePen ? m_shapeType : m_currentDrawTool->getShapeType(),
                         param.lineWidth(), param.lineColor(), param.lineStyle());
}

// The line type comes from the view and the rest from the scene's pen. Without a scene it is a
// default LineParam, not the last values.
ZelPainterBase::LineParam ZelGraphicsView::getLineParam()
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return {};
    const PaintParam *pen = scene->getPaintParam();
    return {m_shapeType, pen->getLineColor(), pen->getLineWidth(), pen->getLineStyle()};
}

QColor ZelGraphicsView::getTextColor()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->getPaintParam()->getTextColor() : QColor(Qt::black);
}

int ZelGraphicsView::getTextSize()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->getPaintParam()->getTextFontSize() : 10;
}

bool ZelGraphicsView::isWbfOwner()
{
    const ZelGraphicsScene *scene = getScene();
    // A board without a scene counts as the user's own.
    return !scene || scene->isWbfOwner();
}

QString ZelGraphicsView::getRecentPath()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getRecentPath() : QString();
}

void ZelGraphicsView::deleteAllPermanently(bool send)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->deleteAllPermanently(send);
}

int ZelGraphicsView::getModifiedCount()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getModifiedCount() : 0;
}

/** Transparent where the classroom's own background shows through. */
QColor ZelGraphicsView::getBackgroundColor()
{
    const ZelGraphicsScene *scene = getScene();
    const QPointer<Model> model = Model::getInstance();
    // Everything but a classroom board with a model gets the plain grey.
    if (!model || !scene || scene->getBoardType() != BoardClassroom)
        return ZelColor::BlackboardGrey;
    const BackgroundInfo background = model->getOrganization().getBackgroundInfo(ClassroomConfig::skinClassroom);
    // Either the second flag alone is enough, or the first one together with a theme file. With
    // the first flag and no theme the board falls back to grey, and with neither flag it takes the
    // organization's colour.
    if (background.second || (background.first && !model->getThemeFileName().isEmpty()))
        return Qt::transparent;
    return background.first ? ZelColor::BlackboardGrey : background.colour;
}

// Small boards that are closed

void ZelGraphicsView::regRemoteData(const QString &path)
{
    // The receiver learns the path before the server callback is registered, so the path is known
    // by the time data can arrive.
    ZelDataReceiverMngr::instance()->setRegistered(path);
    ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
}

/** For the whole class: what it keeps for the next board of this name goes, too. */
void ZelGraphicsView::clearRemoteData()
{
    // The clear is sent to the others first, then this side's own store for the name is emptied.
    ZelDataSenderMngr::instance()->sendClear(getName(), getUid());
    ZelDataReceiverMngr::instance()->clearData(getName());
}

void ZelGraphicsView::clearRemoteCacheData()
{
    // Touches only this side: nothing is sent, and the scene gives up its callback as well.
    ZelDataReceiverMngr::instance()->clearData(getName());
    if (ZelGraphicsScene *scene = getScene())
        scene->unRegMoleCallback();
}

void ZelGraphicsView::loadRemoteData(bool loading)
{
    // The data is looked up by the board's name, so the scene must have its name before this call.
    if (ZelGraphicsScene *scene = getScene())
        scene->setRemoteData(ZelDataReceiverMngr::instance()->getData(getName()), loading);
}
