/*
 * Builds the board widget together with the objects that work on its scene, takes them down in a
 * fixed order, and works out which part of the scene is visible. Construction goes from the
 * services to the scene, then to page handler, scene control and document manager, and at last to
 * the input, which is given the control made before it. Touches and gestures arrive from objects
 * shared by the whole process, so the handlers first check that their own window or viewport is
 * meant. During building and teardown several of these objects are missing, which is why the
 * methods here test for null.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "ZelBaseSupport/classroominformationmanager.h"
#include "ZelBaseSupport/interfacemngr.h"
#include "ZelBaseSupport/zelfiledownloader.h"
#include "ZelBaseSupport/zelmodel.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelBaseSupport/zelrolemngr.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zelsettings.h"
#include "ZelWidgets/qballoontip.h"
#include "accelerate/strokeaccelerate.h"
#include "boardname.h"
#include "imagehandler.h"
#include "input/inputmngr.h"
#include "input/pointerrouter.h"
#include "interface/zelmix.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "multioperate/zelscenecontrol.h"
#include "scene/itemids.h"
#include "turnpagehandler.h"
#include "view/catalogueshapes.h"
#include "view/moveditems.h"
#include "view/steppedpainting.h"
#include "view/tooldrawing.h"
#include "zelfontbox.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <QDateTime>
#include <QDebug>
#include <QGuiApplication>
#include <QScrollBar>
#include <QSvgWidget>
#include <QWindow>

ZelGraphicsView *ZelGraphicsView::m_lastFocusPainter = nullptr;
// Raised for each new board and not lowered by the destructor, so a later board does not take over
// the id of one that is gone.
int ZelGraphicsView::g_countZelPainter = 0;
QMap<int, QPointer<ZelGraphicsView>> ZelGraphicsView::g_allZelPainter;
PainterCursorScale ZelGraphicsView::m_painterCursorScale;
bool ZelGraphicsView::m_isElectronicMode = false;

namespace {

/** A host that moves the board itself wants no scrolling, whatever Qt makes of the scene's size. */
void holdAtMinimum(QScrollBar *bar)
{
    // Setting the value emits the signal once more, and the comparison ends that. At a minimum of
    // 0, a scroll to 40 calls setValue(0), whose own signal carries 0 and changes nothing.
    QObject::connect(bar, &QScrollBar::valueChanged, bar, [bar](int value) {
        if (value != bar->minimum())
            bar->setValue(bar->minimum());
    });
    // Needed besides the first connection because a new range can leave the value as it is. When
    // the minimum falls from 0 to -50, a value of 0 stays valid and no valueChanged comes, so the
    // bar has to be moved here.
    QObject::connect(bar, &QScrollBar::rangeChanged, bar, [bar](int minimum) { bar->setValue(minimum); });
}

} // namespace

ZelGraphicsView::ZelGraphicsView(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                 BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode)
    : ZelPainterBase::ZelPainter(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
    , m_toolDrawing(std::make_unique<ToolDrawing>(*this))
    , m_steppedPainting(std::make_unique<SteppedPainting>(*this))
    , m_itemIds(std::make_shared<ItemIds>(deviceCode))
    , m_resizeMode(mode)
{
    createServices();
    qCInfo(logBoard) << "construct view" << static_cast<void *>(this);
    // The first board gets the id 1. The same number goes to CatalogueShapes on the next line, and
    // getAllShapeLib() finds the board by it.
    g_allZelPainter.insert(++g_countZelPainter, this);
    m_catalogueShapes = std::make_unique<CatalogueShapes>(*this, g_countZelPainter, pageWidth, pageHeight * pageCount);
    m_userLabelMgr = new UserLabelMgr(this);
    m_drawingCursorMgr = new DrawingCursorMgr(this);

    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    if (mode == ResizePages && pinScrollBars) {
        setAlignment(Qt::AlignLeft | Qt::AlignTop);
        holdAtMinimum(horizontalScrollBar());
        holdAtMinimum(verticalScrollBar());
    }
    m_classroomInformation = new ClassroomInformationManager(this);

    auto *scene = new ZelGraphicsScene(this, QRectF(), nullptr);
    setScene(scene);
    // Creates the scene's Snapshot, so it has to come before anything that adds commands. Until
    // then the scene silently drops them.
    scene->initView(this);
    m_pageHandler = new TurnPageHandler(this, scene);
    m_pageHandler->changeTotalPageNum(int(pageWidth), int(pageHeight), pageCount);
    // Others turn pages, too, and a host may close the board when it hears of it.
    connect(m_pageHandler, &TurnPageHandler::currentPageChanged, this, &ZelGraphicsView::currentPageChanged,
            Qt::QueuedConnection);

    m_topLevelWidget = window();
    m_topLevelWidget->installEventFilter(this);
    m_balloonTip = new QBalloonTip(this, false, false, QString());
    m_balloonTip->setDisplayDuration(1000);
    m_balloonTip->hide();

    setModeAndType(ZelPainterBase::ModeView, ShapeStroke);
    setMouseTracking(true);
    setViewportUpdateMode(QGraphicsView::MinimalViewportUpdate);
    clearOldPlacesBeforePainting(this);
    setAttribute(Qt::WA_AcceptTouchEvents);
    setFocus();
    scene->setItemIndexMethod(QGraphicsScene::NoIndex);

    m_strokeAccelerate = new StrokeAccelerate(this, scene);
    m_sceneCtl = new ZelSceneControl(scene, this);
    m_avMngr = new ZelXAVMgr(scene, this);
    if (const QPointer<Model> model = Model::getInstance()) {
        if (CommandGroup *group = model->getCommandGroup())
            m_groupSwitchedConnection =
                connect(group, &CommandGroup::groupSwitched, this, &ZelGraphicsView::onGroupSwitched);
    }
    // Called once by hand, because the signal reports only later switches and the board needs the
    // present group as well.
    onGroupSwitched();
    connectGestures();
    setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    if (ImageHandler *images = scene->getImageHandler()) {
        connect(m_pageHandler, &TurnPageHandler::currentPageChanged, images, &ImageHandler::currentPageChanged);
        connect(images, &ImageHandler::cutPictureFinished, this, &ZelGraphicsView::cutPictureFinished);
    }
    connect(scene, &ZelGraphicsScene::signalFinishAll, this, &ZelGraphicsView::stopGrabImage);

    // The item is a member of the view and not on the heap. Its destructor takes it out of the
    // scene, which lives a little longer and would otherwise try to delete it.
    scene->addItem(&m_embeddedText);
    scene->setDataMngr(new ZelXDataMgr(scene, this));
    connect(this, &ZelGraphicsView::loadWbfFinished, this, &ZelGraphicsView::endLoadWbf);
    connect(scene->getDataMgr(), &ZelXDataMgr::signalClearBoard, this, &ZelGraphicsView::slotClearBoard);
    QFont font = m_embeddedText.font();
    font.setPointSize(40);
    m_embeddedText.setFont(font);

    setUid(ZelEngine::CoreEngine::instance()->userId());
    // Needs m_sceneCtl, and the router on the next line in turn gets the input manager, the
    // control and the stroke accelerator, so all of them must exist by now.
    m_inputMngr = new InputMngr(scene, this, m_sceneCtl);
    m_pointerRouter = std::make_unique<PointerRouter>(*this, m_inputMngr, m_sceneCtl, m_strokeAccelerate);
    connect(m_pageHandler, &TurnPageHandler::pageLeft, m_inputMngr, &InputMngr::leavePage);
    setDragMode(QGraphicsView::NoDrag);
    connect(ZelTouch::instance(), &ZelTouch::mousePressed, this, [this](QWindow *pressed, const QPoint &global) {
        // Presses are reported for all windows of the program, and those outside the board's own
        // window are ignored.
        if (pressed && pressed == window()->windowHandle())
            selectPressed(global);
    });
    registerForFunctionTest();
    scene->getPaintParam()->setTextColor(ZelFontBox::getStoredTextColor());
    scene->getPaintParam()->setTextFontSize(ZelFontBox::getStoredTextSize());
}

// The order matters. Unfinished work is ended while the scene control and the sender still live,
// the managers go next, and destoryObj() stops the sender only after it has passed on what was
// drawn last.
ZelGraphicsView::~ZelGraphicsView()
{
    ZelGraphicsScene *scene = getScene();
    // What is still under the pen counts as drawn, and the other boards wait for its end.
    clearOperation();
    if (m_sceneCtl)
        m_sceneCtl->stopOperation();
    // No upload goes on without the board.
    for (QGraphicsItem *item : scene ? scene->items() : QList<QGraphicsItem *>()) {
        if (auto *picture = dynamic_cast<ZelXPixmap *>(item))
            picture->sendRest();
    }
    if (ZelXDataMgr *documents = documentManager())
        documents->stopTaskPool();
    // This is a plain static pointer that does not become null by itself, and undo and redo for
    // the last focused board would otherwise reach a destroyed view. The entry in g_allZelPainter
    // needs no such care, being a QPointer.
    if (m_lastFocusPainter == this)
        m_lastFocusPainter = nullptr;
    if (scene)
        scene->unRegMoleCallback();
    if (m_userLabelMgr) {
        m_userLabelMgr->stopTimer();
        m_userLabelMgr->clearUserLabels();
        m_userLabelMgr->deleteLater();
    }
    if (m_drawingCursorMgr) {
        m_drawingCursorMgr->stopTimer();
        m_drawingCursorMgr->clearCursors();
        m_drawingCursorMgr->deleteLater();
    }
    qCInfo(logBoard) << "destruct view" << static_cast<void *>(this);
    // The members deleted here are QPointers and become null as their objects go. Code that still
    // asks the view for them during the rest of the teardown therefore gets null and not a
    // dangling pointer.
    delete m_sceneCtl;
    delete m_avMngr;
    delete m_msgBox;
    delete m_inputMngr;
    delete m_roles;
    delete m_settings;
    delete m_model;
    delete m_mix;
    delete m_fileDownloader;
    delete m_interfaceMngr;
    delete m_strokeAccelerate;
    if (scene) {
        scene->destoryObj();
        // The scene outlives this destructor, since the base class still detaches the view from it
        // afterwards.
        scene->deleteLater();
    }
}

// The factory must come first because it makes all the others. The view deletes each of them in
// its destructor, and the factory after them.
void ZelGraphicsView::createServices()
{
    m_interfaceMngr = new InterfaceMngr;
    m_msgBox = m_interfaceMngr->createMsgBoxMngr(true);
    m_mix = m_interfaceMngr->createMixMngr();
    m_roles = m_interfaceMngr->createRoleMngr();
    m_settings = m_interfaceMngr->createSettings();
    m_model = m_interfaceMngr->createModel();
    m_fileDownloader = m_interfaceMngr->createFileDownloader();
}

void ZelGraphicsView::connectGestures()
{
    const ZelGesture *gestures = ZelGesture::instance();
    ZelGesture::grab(viewport(), ZelGesture::Drawing, nullptr);
    connect(gestures, &ZelGesture::swipeStart, this,
            [this](QObject *widget, Qt::Orientation orientation, int direction) {
                // The signal is shared by all widgets that grab gestures, so swipes on others are
                // passed over, as are vertical ones.
                if (widget != viewport() || orientation != Qt::Horizontal)
                    return;
                // A direction of 1 or 0 turns back and -1 turns forward.
                if (direction >= 0)
                    turnToPrevPage();
                else
                    turnToNextPage();
            });
    ZelGesture::grab(viewport(), ZelGesture::PalmEraser, nullptr);
    ZelGesture::grab(viewport(), ZelGesture::Pinch, nullptr);
    connect(gestures, &ZelGesture::scaleAboutToStart, this, [this](QObject *widget) {
        // The control is tested because the destructor deletes it while this connection still
        // exists.
        if (widget == viewport() && m_sceneCtl)
            m_sceneCtl->gestureScaleStart();
    });
    connect(gestures, &ZelGesture::painterScaleUpdated, this, [this](QObject *widget, double scale) {
        if (widget == viewport() && m_sceneCtl)
            m_sceneCtl->gestureScaling(scale);
    });
    connect(gestures, &ZelGesture::scaleEnded, this, [this](QObject *widget) {
        if (widget == viewport() && m_sceneCtl)
            m_sceneCtl->gestureScaleFinish();
    });
}

ZelGraphicsView *ZelGraphicsView::getAllShapeLib(int kitId)
{
    // An unknown id and a board that has since been destroyed both give null.
    return g_allZelPainter.value(kitId);
}

ZelGraphicsScene *ZelGraphicsView::getScene() const
{
    return qobject_cast<ZelGraphicsScene *>(scene());
}

ZelXDataMgr *ZelGraphicsView::documentManager() const
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getDataMgr() : nullptr;
}

BuriedPointManager *ZelGraphicsView::usageTracker() const
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getBuriedPointManager() : nullptr;
}

ZelSceneControl *ZelGraphicsView::getSceneCtl() const
{
    return m_sceneCtl;
}

ZelXAVMgr *ZelGraphicsView::getAVMngr() const
{
    return m_avMngr;
}

UserLabelMgr *ZelGraphicsView::getUserLabelMgr() const
{
    return m_userLabelMgr;
}

// The view takes ownership of the new manager and deletes the old one at once. The argument must
// therefore be a different object from the present one.
void ZelGraphicsView::setUserLabelMgr(UserLabelMgr *labels)
{
    delete m_userLabelMgr;
    m_userLabelMgr = labels;
}

DrawingCursorMgr *ZelGraphicsView::getDrawingCursorMgr() const
{
    return m_drawingCursorMgr;
}

SelectedManager *ZelGraphicsView::selectedManager() const
{
    return m_sceneCtl ? m_sceneCtl->getSelectedManager() : nullptr;
}

void ZelGraphicsView::setClassroomInformationManager(QPointer<ClassroomInformationManager> manager)
{
    m_classroomInformation = manager;
}

// Makes only what is missing. The constructor has already created both objects, and switching off
// leaves them in place and changes just the scene's flag.
void ZelGraphicsView::setIsZelX(bool on)
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    if (on && !m_sceneCtl)
        m_sceneCtl = new ZelSceneControl(scene, this);
    if (on && !m_avMngr)
        m_avMngr = new ZelXAVMgr(scene, this);
    scene->setIsZelX(on);
}

QVector<qreal> ZelGraphicsView::getLineStyleData(LineStyle style, int width)
{
    return dashPattern(style, width);
}

QRectF ZelGraphicsView::getVisibleSceneRect()
{
    if (m_resizeMode == ResizePages && scene()) {
        // The view's own rectangle lies on the current page already.
        const double top = scene()->sceneRect().top() + getCurrentPageIndex() * getPageHeight();
        // The view's size in pixels is divided by the scale to get scene units. With a page height
        // of 720, a scene that begins at 0 and page index 1.5, the top is 1080; a width of 960 at
        // scale 0.75 covers 1280 units.
        return QRectF(0, top, width() / m_xScale, height() / m_yScale);
    }
    // The stored part is relative to the scene rectangle's corner. A part at (10, 20) in a scene
    // rectangle that begins at (0, 720) is answered as (10, 740).
    return m_usesVisibleSceneRect ? m_visiblePart.translated(sceneRect().topLeft()) : sceneRect();
}

// Takes a rectangle in pixels of the view and keeps it in scene units. It is stored even when use
// is false, and getVisibleSceneRect() then answers the whole scene rectangle unless the board
// resizes by pages.
void ZelGraphicsView::setVisibleSceneRect(QRectF rect, bool use)
{
    const QPointF corner = mapToScene(rect.topLeft().toPoint()) - sceneRect().topLeft();
    // The size is the difference of two mapped points, so the scroll offset cancels out and only
    // the scale remains. At scale 0.5, 400 by 300 pixels become 800 by 600 units.
    const QPointF extent = mapToScene(QPoint(int(rect.width()), int(rect.height()))) - mapToScene(QPoint());
    m_visiblePart = QRectF(corner, QSizeF(extent.x(), extent.y()));
    m_usesVisibleSceneRect = use;
    if (m_sceneCtl)
        m_sceneCtl->updateSelectedData(false);
}

bool ZelGraphicsView::getHasAuthority()
{
    const ZelGraphicsScene *scene = getScene();
    // A preview board counts as having authority whatever the scene says. Without a scene the
    // answer is false.
    return scene && (scene->getHasAuthority() || isPreviewBoard());
}

bool ZelGraphicsView::isPreviewBoard() const
{
    const ZelGraphicsScene *scene = getScene();
    return scene && BoardName::isPreview(scene->getName());
}

bool ZelGraphicsView::isHighDpiAdaptive()
{
    return ZelSettings::instance()->getDpiAdaptFlag() && QCoreApplication::testAttribute(Qt::AA_EnableHighDpiScaling);
}

double ZelGraphicsView::getDpi() const
{
    // Without an input manager, as early in construction, the neutral factor 1.0 leaves sizes
    // unchanged.
    return m_inputMngr ? m_inputMngr->getDpi() : 1.0;
}

qint64 ZelGraphicsView::getCurTime() const
{
    // Falls back on this computer's clock, also in seconds, when the service is gone. Such a time
    // can differ from that of the other boards.
    return m_mix ? m_mix->currentTime() : QDateTime::currentSecsSinceEpoch();
}
