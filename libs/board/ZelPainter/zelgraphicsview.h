#pragma once

#include "ZelPainterBase/painterinterface.h"
#include "ZelUtils/zeltrack.h"
#include "zelpainterglobal.h"
#include "zelpainterhelper.h"
#include "zelx/zelxtypes.h"

#include <QGraphicsTextItem>
#include <QMap>
#include <QPointer>
#include <QVector>

#include <memory>

class BuriedPointManager;
class CatalogueShapes;
class ClassroomInformationManager;
class DrawingCursorMgr;
class ImageHandler;
class InputMngr;
class InterfaceMngr;
class ItemIds;
class PointerRouter;
class QAction;
class QBalloonTip;
class QGraphicsPixmapItem;
class QProgressBar;
class QScrollEvent;
class QScrollPrepareEvent;
class QSvgWidget;
class SelectedManager;
class SteppedPainting;
class StrokeAccelerate;
class ToolDrawing;
class TurnPageHandler;
class UserLabelMgr;
class ZELShapeKit;
class ZelFileDownloader;
class ZelGraphicsScene;
class ZelMix;
class ZelModel;
class ZelMsgBox;
class ZelRoleMngr;
class ZelSceneControl;
class ZelXAVMgr;
class ZelXDataMgr;
class ZelXGesturePoint;
class ZelXSettings;
class ZelXShape;
class ZelXShapeGroup;
class ZelXShapeObj;
class ZelXText;
struct AudioAndVideoCloudInfo;
struct shapeGroupCorner;

namespace ZelPainterBase {
class ZelMenuMngr;
class ZelStrokeAccelerate;
class ZelWebProxy;
} // namespace ZelPainterBase

/**
 * The widget on which one board is shown, drawn on and edited. There are two kinds: ZelPainter is the classic board,
 * ZelXPainter the X board. This class owns the scene and everything that works on it. Points of a pointer come from the
 * touch layer as gestures, and PointerRouter finds their tool; the mouse handlers only serve the scene's items. GUI
 * thread only.
 *
 * One class over several sources: zelgraphicsview.cpp (construction, services, visible area) and the files named
 * zelgraphicsview_*.cpp after their themes. Where a theme is a part of its own, zelgraphicsview_parts.cpp passes the
 * calls on.
 */
class ZELPAINTER_EXPORT ZelGraphicsView : public ZelPainterBase::ZelPainter
{
    Q_OBJECT

public:
    ZelGraphicsView(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                    bool pinScrollBars, unsigned char deviceCode);
    ~ZelGraphicsView() override;

    /** The board with this shape-kit id, null when there was none or it is gone. */
    static ZelGraphicsView *getAllShapeLib(int kitId);

    // What the view owns. Null while it is built or torn down.
    ZelGraphicsScene *getScene() const;
    ZelSceneControl *getSceneCtl() const;
    ZelXAVMgr *getAVMngr() const;
    ZELShapeKit *getShapeKit() const;
    UserLabelMgr *getUserLabelMgr() const;
    DrawingCursorMgr *getDrawingCursorMgr() const;
    /** Whether the pens and names of others are shown on this board. */
    virtual bool isShowDrawingCursor() { return true; }
    BuriedPointManager *usageTracker() const;
    QBalloonTip *getBalloonTip() const { return m_balloonTip; }
    QPointer<ClassroomInformationManager> getClassroomInformationManager() const { return m_classroomInformation; }
    void setClassroomInformationManager(QPointer<ClassroomInformationManager> manager);
    QPointer<ZelMsgBox> getMsgBoxMngr() const { return m_msgBox; }
    QPointer<ZelMix> getMixMngr() const { return m_mix; }
    QPointer<ZelRoleMngr> getRoleMngr() const { return m_roles; }
    QPointer<ZelXSettings> getSettings() const { return m_settings; }
    QPointer<ZelFileDownloader> getFileDownloader() const { return m_fileDownloader; }
    // Services that only X boards have. Null: the board does the work itself.
    virtual ZelPainterBase::ZelMenuMngr *getMenuMngr() const { return nullptr; }
    virtual ZelPainterBase::ZelWebProxy *getWebProxy() const { return nullptr; }
    virtual ZelPainterBase::ZelStrokeAccelerate *getStrokeAccelerate() const { return nullptr; }
    QWidget *getBrowserWidget() const { return m_browserWidget; }
    void setBrowserWidget(QWidget *widget) { m_browserWidget = widget; }

    void setIsWbfEditorPreview(bool on) override { m_isWbfEditorPreview = on; }
    bool getIsWbfEditorPreveiw() const { return m_isWbfEditorPreview; }
    /** Where the document on the board lies on this computer. Empty when it came from elsewhere or joined others. */
    void setFileName(const QString &name) { m_fileName = name; }
    QString getFileName() const { return m_fileName; }
    /** Which file the board shows. With send the class is told, too. */
    void setFileInfo(const ZelPainterBase::MoleFileInfo &info, bool send) override;
    void getFileInfo(ZelPainterBase::MoleFileInfo &info) override { info = m_fileInfo; }
    /** A document was opened here. */
    virtual void announceFile(const ZelPainterBase::MoleFileInfo &info) { setFileInfo(info, true); }
    /** The user has asked for it. Homework marks stay on the classic board. */
    virtual void clearForAll();
    bool isOnPinch() override { return false; }
    void setIsZelX(bool on);
    /** Whether long histories are played without pauses. Nothing switches it on. */
    bool isHistoryWithoutPauses() const { return m_isHistoryWithoutPauses; }
    /** Whether the records of a courseware page are kept for its return. Only a host switches it on. */
    bool isCoursewareCached() const { return m_isCoursewareCached; }
    void setCoursewareCached(bool on) { m_isCoursewareCached = on; }

    // Ids of items and commands (zelgraphicsview_ids.cpp)
    ZelXUuid createNewItemId();
    ZelXUuid createNewItemId(quint64 offset);
    void setCurrentItemBaseId(quint64 base);
    void setCurrentItemId(quint64 sequence);
    quint64 getCurrentItemSequence() const;
    ZelCmdActionId createNewActionId();
    quint64 getUid() const;
    quint8 getGroupId() const;
    quint8 getDeviceCode() const;
    /** Shared with the scene. */
    std::shared_ptr<ItemIds> itemIds() const { return m_itemIds; }

    // Line styles and the visible part of the board
    /** Dash pattern of a line style for a pen width. Empty means solid. */
    static QVector<qreal> getLineStyleData(LineStyle style, int width);
    /** The area for new pictures and cards, in scene coordinates. */
    QRectF getVisibleSceneRect();
    void setVisibleSceneRect(QRectF rect, bool use) override;
    bool usingVisibleSceneRect() const { return m_usesVisibleSceneRect; }
    /** Factors of all eraser cursors of the process. */
    static PainterCursorScale m_painterCursorScale;

    /** Routes one point of a pointer, see PointerRouter. */
    void drawGeometry(const ZelXGesturePoint &point) override;

    // Places on the board, the tool mode and its cursor (zelgraphicsview_input.cpp)
    bool hasOperate(QPoint global) override;
    QPointF transPtFromGesture2Scene(const ZelXGesturePoint &point) const;
    bool isOutDrawingArea(const QPointF &scenePoint) const;
    bool canTurnPage() override;
    void selectPressed(const QPoint &global);
    void setModeAndType(Board::PaintMode mode, ShapeType type);
    void setModeEraserType(Board::PaintMode mode, EraserType type);
    ShapeType getShapeType() const { return m_shapeType; }
    EraserType getEraserType() const { return m_eraserType; }
    virtual void setCursorStyle();
    void setEnableTwoFingerSelect(bool on) override;
    /** While it is on, undo and redo rest. */
    void setEnableEdit(bool on) { m_isHistoryResting = on; }
    void sendDrawTrack();
    ZelTrack::OPerationMode getTrackOperationMode() const;
    ZelTrack::DeviceType getTracDeviceType() const;
    /** What a pointer on the board does now. Board code asks here; getPaintMode is the host's face of it. */
    Board::PaintMode inputMode() const { return m_paintMode; }
    void setInputMode(Board::PaintMode mode)
    {
        m_paintMode = mode == ZelPainterBase::ModeLasso ? ZelPainterBase::ModeSelect : mode;
    }
    Board::PaintMode getPaintMode() override { return inputMode(); }
    void setPaintMode(Board::PaintMode mode) override;
    void setEraserGestureProxy(QWidget *widget) override;
    void removeEraserGestureProxy() override;

    // Shapes of the catalogue, see CatalogueShapes
    /**
     * Inserts a shape at the top of a square of 200 by 200 around the point of the view, and selects it. Other codes do
     * nothing.
     */
    void createShape(int type, int x, int y) override;
    /** Makes the shape anew from its corners, which are relative to the place. Phases are those of a drag. */
    void processShape(double x, double y, ZelXShapeGroup *group, int handle, const QVector<shapeGroupCorner> &corners,
                      int phase);
    void rotateShape(ZelXShapeGroup *group, double angle, int phase);
    void setShapeConfig(double width, int lineStyle, const ZelXColor &lineColour, const ZelXColor &fillColour);
    /** Takes a record from the shape kit. */
    void handleShapeData(const QByteArray &record);
    /** A place near the point where no other item begins. */
    QPointF createTopLeftPos(QPointF point) const;

    // Lines and arcs along the measuring tools, see ToolDrawing
    void startDrawLine(QPoint global) override;
    void processDrawLine(QPoint global) override;
    /** The null point ends the line where it is. */
    void finishDrawLine(QPoint global) override;
    void startDrawArc(QPoint centre, double radius, double startAngle, double endAngle) override;
    void processDrawArc(double angle) override;
    /** The angle -1 ends the arc where it is. With circle, a whole circle takes its place. */
    void finishDrawArc(double angle, bool circle, QPoint centre, double radius) override;
    /** Points along an arc, close enough for a smooth line. */
    static QVector<ZelXTabletPoint> getPtsFromArc(QPointF centre, double radius, double startAngle, double endAngle);

    // Pictures and PDFs of the board, see BoardPictures. What fails leaves an old file as it was.
    bool savePngFileAndSkin(QString file) override;
    void savePngFile(QPixmap &pixmap) override;
    /** Draws the board over a picture. */
    bool savePngFile(QString file, QPixmap picture) override;
    /** The board down to its lowest item, with the texts in a strip below. */
    bool savePngFile(QString file, QColor background, QStringList texts) override;
    bool savePdfFile(QString file, QColor colour) override;
    QImage getImageFromView(QColor background, QString caption, int minHeight) override;

    // Files, dialogs and drops of the user (zelgraphicsview_files.cpp, _pictures.cpp, _drops.cpp). Each line of boards
    // has rules of its own for the size and place of pictures.
    /** Puts a picture or board on the board, or hands the file to the host. */
    void openFile(QString path, bool askReplace) override;
    /** The tool with which new items are in hand. */
    virtual Board::PaintMode selectionMode() { return ZelPainterBase::ModeSelect; }
    /** Answers an ImageHandler::Result. */
    virtual int insertPictureFile(const QString &path, bool emitSignal);
    void setIsShowModal(bool on) override { m_isShowModal = on; }

    /** Input without a pointer, for automated tests (zelgraphicsview_test.cpp). */
    QString functionTest(QString command, QJsonObject params) override;

    // Programs around the board may call these. It has nothing to do there.
    void setCornerActived(bool) {}
    void customMousePress(const ZelXGesturePoint &) {}
    void customMouseMove(const ZelXGesturePoint &) {}
    void customMouseRelease(const ZelXGesturePoint &) {}
    void resetCurrentItem() {}
    void insertPixmap() {}

    // Tools, text insertion and the operation under way (zelgraphicsview_tools.cpp)
    void setBoardToolNew(const BoardToolBase *tool, bool quiet = false, bool *changed = nullptr) override;
    BoardToolBase *getBoardToolNew() override;
    BoardToolPen *getCurrentDrawTool() override;
    void setCurrentDrawTool(BoardToolPen *tool) override;
    /** The pen of the next stroke. Null before the first one. */
    const BoardToolPen *drawingPen() const { return m_currentDrawTool.get(); }
    int getCurrentLineWidth() override;
    QColor getCurrentLineColor() override;
    void setLineParameter(int width, QColor colour) override;
    void setBoardUseType(BoardUseType type) override;
    BoardUseType getBoardUseType() override { return m_boardUseType; }
    /** Whether homework is written or marked here. */
    bool isForHomework() const;
    void setHomewrokIsTeacher(bool on) override;
    void setShowMenuWhenInsertText(bool on) override;
    bool showsMenuWithTexts() const;
    void insertText(QPoint global) override;
    /** The text item that was inserted and has no text yet. */
    ZelXShape *getInsertText() const;
    void setInsertText(ZelXShape *text);
    ZelXText *getCurrentEditingText() const;
    void setCurrentEditingText(ZelXText *text);
    bool drawText(const QString &text);
    void removeUnfinishText();
    void finishCurrentOperationText();
    void clearOperation();
    /** Somebody else has gone back in the history: strokes end, a text stays open. */
    void interruptOperation();
    bool isOperating() const;
    /** Whether a pointer draws, erases or selects right now. */
    bool isPointerDown() const;
    void clearSelectedItems() override;
    void finishOperate(quint64 uid) override;
    bool isDownloadingPixmap() override;
    bool isShowClearPromt() override;
    bool isEmpty() override;

    // Pages, steps and scale (zelgraphicsview_pages.cpp)
    void changePreviewTotalPageNum(int count) override;
    bool isInSceneRect(double y, int height) const;
    BoardResizeMode getResizeMode() override { return m_resizeMode; }
    void setResizeMode(BoardResizeMode mode) override { m_resizeMode = mode; }
    void resetRotateAngle(double degrees) override { m_rotateAngle = degrees; }
    double getXScale() override { return m_xScale; }
    double getYScale() override { return m_yScale; }
    void setWatchSize(QSizeF size) override;
    void changeNormalizeFactor(double x, double y);
    void updateCurrentPage() override;
    int getValidScenePageNumber() override;

    // State, undo and redo, layers, messages (zelgraphicsview_state.cpp)
    static void undoInLastFocusPainter();
    static void redoInLastFocusPainter();
    static void resetLastFocusPainter() { m_lastFocusPainter = nullptr; }
    static void setElectronicMode(bool on) { m_isElectronicMode = on; }
    static bool isElectronicMode() { return m_isElectronicMode; }
    bool isOperatorVisible() override { return m_isOperatorVisible; }
    void setOperatorVisible(bool on) override { m_isOperatorVisible = on; }
    bool isContentChanged() override;
    bool isDataModifiedNotice() override;
    void setDataModifiedNotice(bool on) override;
    bool hasPixmapItem() override;
    void setInClassroom(bool on) override;
    bool isInClassroom() override { return m_isInClassroom; }
    /** Handles and menu are light on homework boards outside the class. */
    virtual bool usesLightLook();
    Board::WbfSaveMode getWbfSaveMode() override { return m_wbfSaveMode; }
    void setWbfSaveMode(Board::WbfSaveMode mode) override { m_wbfSaveMode = mode; }
    void setParentWidgetIsPdf(bool on) override { m_parentWidgetIsPdf = on; }
    bool getParentWidgetIsPdf() override { return m_parentWidgetIsPdf; }
    void setParentWidgetScroolValue(int value) override { m_parentWidgetScrollValue = value; }
    int getParentWidgetScroolValue() override { return m_parentWidgetScrollValue; }
    Q_INVOKABLE bool isEditingText() override;
    void setClassroomInfo(const QMap<QString, QVariant> &info) override;
    void setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info) override;
    void clearWidget() override;
    bool isItemMovable() const;
    void setItemMovable(bool on);
    void setLineParam(ZelPainterBase::LineParam param, bool) override;
    ZelPainterBase::LineParam getLineParam() override;
    QColor getTextColor() override;
    int getTextSize() override;
    bool isWbfOwner() override;
    QString getRecentPath() override;
    void deleteAllPermanently(bool send) override;
    int getModifiedCount() override;
    QColor getBackgroundColor() override;
    std::vector<int> getVisibleMenuItems() override;
    bool isShowMenu() override;
    QRect getMenuItemsScreenRect() override;
    // What was drawn on a small board of this name while no board showed it.
    void regRemoteData(const QString &path) override;
    void clearRemoteData() override;
    void clearRemoteCacheData() override;
    void loadRemoteData(bool loading) override;
    /** With the board's own helpers, such as the selection. dataModified() counts the items alone. */
    int getItemCount() const;
    QSize getMaxGrabSize() const { return m_maxGrabSize; }
    void setMaxGrabSize(const QSize &size) { m_maxGrabSize = size; }
    QSize getMaxPixmapSize() const { return m_maxPixmapSize; }
    void setMaxPixmapSize(const QSize &size) { m_maxPixmapSize = size; }
    bool isClonable() const { return m_isClonable; }
    void setClonable(bool on);
    void finishDraw(const QString &key);

    // What the host's tool bar and menus ask of any board (zelgraphicsview_requests.cpp)
    QString getName() override;
    int getBoardType() const;
    bool isOnline() override;
    void setCanScroll(bool on) override;
    PaintParam *getPaintParam() override;

    // Whole boards as documents (zelgraphicsview_documents.cpp)
    /** Size of the board that a document describes, 0 when it is none. */
    void getPainterSize(QByteArray &document, double &width, double &height);
    void getPainterContent(QByteArray &out) override;
    void getBlackBoardWbfData(QByteArray &out, unsigned int mode) override;
    void setPainterContent(QByteArray &document, bool showProgress) override;
    void initContent(QByteArray &document) override;
    void clearLocalContent() override;
    bool save(QString path, unsigned int mode) override;
    bool save(QString path, QByteArray bytes) override;
    bool isImageOverSize(double pixels, unsigned int mode) override;
    /** How many pixels the pictures of a small board may have together. */
    virtual quint64 getSmallBlackBoardPixmapPixelLimite();
    QRectF getItemsBoundingRect() const;
    bool isDataChanged() override;
    void setIsDataChanged(bool on) override;
    bool canClose() override;

    // Authority, eraser cursor and panel acceleration (zelgraphicsview.cpp, _eraser.cpp, _panel.cpp)
    bool getHasAuthority() override;
    virtual bool isHighDpiAdaptive();
    double getDpi() const;
    /** Seconds since the epoch, by the classroom's clock. */
    qint64 getCurTime() const;
    void removeEraserShape(ZelXShape *shape);
    QSize getGestureEraserSize() const;
    QSize getCurrentEraserSize() const;
    /** An eraser that follows a pointer over the board and takes no input itself. */
    QSvgWidget *makeEraserCursor(const QString &picture);
    void updateEraserCursor(QSvgWidget *cursor, const ZelXGesturePoint &point, QSize size);
    void showEraseModeCursor(const QPoint &viewportPoint);
    void createAndShowEraseModeCursor();
    void destroyEraseModeCursor();
    void accelerateCurve(signed char on);
    void accelerateCurveMiscStatus(bool first, bool second);
    void applyHiteVisionSDKAccelerate(const QPointF &point, int width, const QColor &colour);
    void revertHiteVisionSDKAccelerate();

    // Homework marks, audio and video cards (zelgraphicsview_homework.cpp)
    void addAVShape(ZelXShape *shape);
    void removeAVShape(ZelXShape *shape);
    void clearAllAVItems();
    /** Plays the topmost card at the place. The host may close the board meanwhile. */
    void playAV(const QPointF &scenePoint);
    void pausePlayingAudio() override;
    int getAudioCount() const;
    int getVideoCount() const;
    QJsonArray getAudioData() override;
    QJsonArray getVedioData() override;
    /** The host's answers to requestHomeworkFile. */
    void answerHomeworkFile(const QString &fileId, const QString &url);
    void answerHomeworkFileInfo(QJsonObject info, bool play) override;
    /** True, and a warning to the user, when copies of these shapes would pass a limit of the board. */
    bool checkExceedTaskCount(const QList<ZelXShape *> &shapes);
    bool canDeleteHomeworkGradeIcon() const { return m_canDeleteHomeworkGradeIcon; }
    void setCanDeleteHomeworkGradeIcon(bool on) override;
    void getHomeworkGrade(int &good, int &bad, int &right, int &wrong) override;
    HomeworkGrade getCurrentTastType();
    int getCountPixmapTask() override;
    void warningPixmapTask() override;
    void warningTaskGrade() override;
    void warningAudio() override;
    void warningVedio() override;
    void showHomeworkWarning(const QString &text);
    void insertAudio(const QString &fileId, const QString &url, const QString &fileName, quint32 durationMs);
    void insertAudioAndVideo(QList<AudioAndVideoCloudInfo> cards);

public slots:
    // Tools and the operation under way
    void slotSwitchSelectAndViewMode() override;
    virtual void slotClearBoard();
    void onFinishPaste();
    void cancelSelectedData() override;
    void clearRequested() override;
    void deleteRequested() override;

    // Undo and redo, layers
    void slotUndo() override;
    void slotRedo() override;
    void slotLayerUp() override;
    void slotLayerDown() override;
    void slotLayerTop() override;
    void slotLayerBottom() override;

    // Pages, steps and scale
    int getPageNum() override;
    int getPageWidth() override;
    int getPageHeight() override;
    double getCurrentPageIndex() override;
    double getCurrentTargetPageIndex() override;
    void turnToPage(double pageIndex, bool isSend = false, bool useAnimate = true) override;
    virtual bool turnPageDisabled();
    /** A tenth of a page, at once. */
    void turnToPrevLine();
    void turnToNextLine();
    void gotoNextStep() override;
    void gotoPrevStep() override;
    void slotKnobLeft() override;
    void slotKnobRight() override;
    void sendCurrentPosition();
    void changeTotalPageCount(int width, int height, int pageNum) override;
    void reviseTotalPageCount(int pageNum, int pageWidth, int pageHeight);
    void setRatio(double ratio) override;
    void resetRatio() override;
    void resetVisibleRect() override;

    // Documents
    void showLoadDialog() override;
    /** Puts the board of the last start back, a moment later. */
    void loadAutosavedWbf() override;
    /** Adds the document to what is on the board. openFile asks whether it should take its place. */
    void onOpenWbfAccept(QString fileName) override;
    void loadWbfRequested(QString fileKey, QString fileUrl, QString wbfName, bool canDownload = false) override;
    void loadWbfRequested(qulonglong ownerId, QString fileUrl, bool canSave) override;

    // Pictures, cards and the background
    void showInsertImageDialog() override;
    void onOpenImageFiles(QStringList fileList) override;
    void slotGrabImage();
    void cutPictureRequested(bool hasHideButton = false) override;
    void cancelPictureRequested() override;
    void stopGrabImage() override;
    void onGrabFinished(const QPixmap &pixmap);
    void aVRequested(QJsonObject jsonDataObj) override;
    void aVRequested(QJsonArray jsonArray);
    void skinInfoRequested(QJsonObject skinInfo, bool modifyWbf = false, bool sendData = true) override;
    void skinInfoRequested(QJsonObject skinInfo, QPixmap pix, bool modifyWbf = false, bool sendData = true) override;
    QGraphicsPixmapItem *getSkinElement() const;
    QPixmap getSkinImage() const;
    QPixmap getSkinOriginImage() override;
    quint16 getSkinImageAngle() override;
    /** That of the background in a document. */
    quint16 getSkinImageAngle(QByteArray &doc) override;
    QJsonObject getSkinInfo() override;

    // Messages and settings
    virtual void showMessage(QString message);
    void showBlackBoardMessageTypeTips(uchar type) override;
    void createProgressBar();
    QProgressBar *getProgressBar();
    void onUpdateView();
    void updateConfigFromServer();

signals:
    /**
     * Whether there is a step to undo, whoever in the class has made it. redoStatusChanged tells of undone ones, also
     * in an open text. On an X board canRedoOrUndo() tells whether this user may.
     */
    void undoStatusChanged(bool canUndo);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void paintEvent(QPaintEvent *event) override;
    void drawBackground(QPainter *painter, const QRectF &rect) override;
    void tabletEvent(QTabletEvent *event) override;
    bool viewportEvent(QEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

    /** The picture itself takes the place of its preview once it is here. */
    virtual void insertPreview(const QPixmap &preview, const QByteArray &source);
    virtual void insertGrabbedPicture(const QPixmap &picture);
    void trackInsertedPictures(int count) const;
    /** Which words the class has for sharing a desktop. */
    virtual bool hasNewDesktopSharing() const;
    /** Whether a file is a picture by its content. The suffix becomes the one that fits. */
    static bool filterImage(const QString &path, QString &suffix);

    /** Makes the keyboard actions that the board's type and the user's role allow; each only once. */
    void createActions();
    // Each key calls one slot, the first that it was given to.
    void addContentKeys();
    /** The receiver has the slots that turn pages. */
    void addPageKeys(QObject *pages);
    void addLayerKeys();
    void addKey(int key, QObject *receiver, const char *slot);
    static constexpr int clearKey = Qt::CTRL + Qt::Key_N;
    void enableWhiteboardShortcut();

    static std::shared_ptr<BoardToolBase> copyTool(const BoardToolBase &tool);
    void announceTool(bool byPenButton);
    virtual void trackTool(const BoardToolBase &tool);
    ZelXDataMgr *documentManager() const;
    ImageHandler *imageHandler() const;

    void setUid(quint64 uid);
    void setGroupId(quint8 groupId);
    /** Takes the place of the labels that the view has made. It is the view's from then on. */
    void setUserLabelMgr(UserLabelMgr *labels);
    /** Whether the local user may undo and redo now. */
    virtual bool mayUndo();
    void setViewportCursor(const QCursor &cursor);
    void setProgressBarPos();
    double visibleHeight();
    void showHeight(double height);
    void setEraserType(EraserType type) { m_eraserType = type; }

    /** The classic board that last had the keyboard focus. Only focusInEvent sets it. */
    static ZelGraphicsView *m_lastFocusPainter;
    /** For a subclass that follows the groups in another way and cuts it. */
    QMetaObject::Connection m_groupSwitchedConnection;

    /** The tool to return to while the pen's button holds the view tool. */
    std::shared_ptr<BoardToolBase> m_savedBoardTool;
    bool m_isTemporaryTool = false;

private slots:
    void onGroupSwitched();

private:
    void createServices();
    void connectGestures();
    static void registerForFunctionTest();
    SelectedManager *selectedManager() const;
    bool isPreviewBoard() const;
    QPointF globalToScene(const QPoint &global) const;
    void turnByKnob(double pages);

    void applyTool(const BoardToolBase &tool);

    // Events
    bool isLoadingDocument() const;
    void finishPointerEvent(QMouseEvent *event);
    double wheelPages(const QWheelEvent *event);
    bool editText(ZelXShape *shape);
    void refreshCursorOnFocus();
    bool paintStepped(const QPaintEvent &event);
    void prepareScroll(QScrollPrepareEvent *event);
    void scrollPages(QScrollEvent *event);

    static bool isPictureSuffix(const QString &suffix);
    static bool isDroppable(const QUrl &url);
    void showDragFrame(bool accept, const QString &tips);
    bool openBoardFile(const QString &path, bool askReplace);
    void refuseFile(bool isTooLarge, const QMap<QString, QVariant> &params);
    void offerDesktopSharing(bool isTooLarge, QMap<QString, QVariant> params);

    void stepByWheel(int angle);
    void turnLines(double pages);
    bool fitScale(QSizeF area);
    void applyScale(double x, double y);

    // Shared by all boards of both kinds, GUI thread only.
    static int g_countZelPainter;
    static QMap<int, QPointer<ZelGraphicsView>> g_allZelPainter;
    static bool m_isElectronicMode;

    QPointer<InterfaceMngr> m_interfaceMngr;
    QPointer<ZelMsgBox> m_msgBox;
    QPointer<ZelMix> m_mix;
    QPointer<ZelRoleMngr> m_roles;
    QPointer<ZelXSettings> m_settings;
    QPointer<ZelModel> m_model;
    QPointer<ZelFileDownloader> m_fileDownloader;
    QPointer<UserLabelMgr> m_userLabelMgr;
    QPointer<DrawingCursorMgr> m_drawingCursorMgr;
    QPointer<ClassroomInformationManager> m_classroomInformation;
    QPointer<StrokeAccelerate> m_strokeAccelerate;
    QPointer<ZelSceneControl> m_sceneCtl;
    QPointer<InputMngr> m_inputMngr;
    std::unique_ptr<PointerRouter> m_pointerRouter;
    std::unique_ptr<ToolDrawing> m_toolDrawing;
    std::unique_ptr<CatalogueShapes> m_catalogueShapes;
    std::unique_ptr<SteppedPainting> m_steppedPainting;
    TurnPageHandler *m_pageHandler = nullptr;
    QPointer<ZelXAVMgr> m_avMngr;
    bool m_canDeleteHomeworkGradeIcon = false;
    QBalloonTip *m_balloonTip = nullptr;
    QProgressBar *m_progressBar = nullptr;
    QWidget *m_topLevelWidget = nullptr;
    QWidget *m_browserWidget = nullptr;
    QPointer<QWidget> m_eraserGestureProxy;
    QPointer<QSvgWidget> m_eraseModeCursor;
    /** The scene outlives the view by one turn of the event loop, but not with this item in it. */
    QGraphicsTextItem m_embeddedText;

    std::shared_ptr<BoardToolBase> m_boardTool;
    std::shared_ptr<BoardToolPen> m_currentDrawTool;
    Board::PaintMode m_paintMode = ZelPainterBase::ModeView;
    ShapeType m_shapeType = ShapeStroke;
    EraserType m_eraserType = EraserSmall;
    BoardUseType m_boardUseType = UseOrdinary;
    QPointer<ZelXShapeObj> m_insertText;
    QPointer<ZelXText> m_currentEditingText;
    bool m_isHistoryResting = false;
    bool m_isTwoFingerSelectEnabled = false;
    bool m_isWindowBlocked = false;
    /** Less than a notch, as an angle. */
    int m_wheelRest = 0;

    const std::shared_ptr<ItemIds> m_itemIds;
    BoardResizeMode m_resizeMode;
    double m_xScale = 1.0;
    double m_yScale = 1.0;
    double m_rotateAngle = 0.0;
    /** Of whatever page is on show, from its corner. */
    QRectF m_visiblePart;
    bool m_usesVisibleSceneRect = false;

    /** Keyboard actions by their key code. */
    QMap<int, QAction *> m_actions;
    bool m_isClearAllowed = false;

    bool m_isOperatorVisible = true;
    bool m_isClonable = true;
    bool m_isInClassroom = true;
    bool m_isWbfEditorPreview = false;
    bool m_isHistoryWithoutPauses = false;
    bool m_isCoursewareCached = false;
    bool m_parentWidgetIsPdf = false;
    bool m_isShowModal = false;
    int m_parentWidgetScrollValue = 0;
    Board::WbfSaveMode m_wbfSaveMode = Board::SaveShownSize;
    QSize m_maxGrabSize = QSize(1280, 590);
    QSize m_maxPixmapSize = QSize(1920, 2950);
    QString m_fileName;
    ZelPainterBase::MoleFileInfo m_fileInfo;
};
