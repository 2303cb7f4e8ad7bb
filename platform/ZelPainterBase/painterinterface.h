#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QGraphicsView>
#include <QImage>
#include <QJsonArray>
#include <QJsonObject>
#include <QPixmap>

#include <vector>

class BoardToolBase;
class BoardToolPen;
class PaintParam;
class ZelXGesturePoint;

namespace ZelPainterBase {

/**
 * What every board widget can do for its host, for the measuring tools and for its items. Each operation has a body
 * that does nothing, so a board overrides what it offers. Points are global, arc angles in degrees counter-clockwise,
 * radii in widget pixels. The signals are emitted on the view by items, scene and managers as well, often in the middle
 * of a change: a host that closes the board because of one calls deleteLater().
 */
class ZelPainter : public QGraphicsView
{
    Q_OBJECT

public:
    /**
     * Size and number of the pages, in the board's own units. With ResizeFit a page fills the widget, which should have
     * the page's proportions, or all is stretched; with ResizePages the host scales, and pinScrollBars holds the scroll
     * bars at their start. The device code tells the items of this board from those of other boards of the same user.
     * Places travel as shares of the whole board, so all boards of a class need the same pages. The classroom's own
     * board, which is named "bb", has 50 pages of 1280 × 590 from the first document on that it opens. Any other takes
     * the document's pages. After loadWbfFinished() its host tells the programs of the rest of the class, which call
     * ZelGraphicsView::reviseTotalPageCount(), and all call resetVisibleRect().
     */
    ZelPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
               bool pinScrollBars, unsigned char deviceCode);
    ~ZelPainter() override;

    virtual void setCurrentDrawMode();
    virtual QVariant getSetting(const QString &key, const QVariant &def);
    virtual void setSetting(const QString &key, const QVariant &value);
    virtual bool canTurnPage();
    virtual void setBusinessType(int type);
    int getBusinessType() const { return m_businessType; }
    virtual void setFileInfo(const MoleFileInfo &info, bool send);
    virtual void getFileInfo(MoleFileInfo &info);
    /**
     * From now on an X board saves itself. Copies for the next start are enciphered: without a document key, which is
     * the setting "Blackboard/DocumentKey" of 29 printable ASCII characters, there are none.
     */
    virtual void setAutosaveFile();
    /** As "{background:#333333;}". Without one the board is white, and so is its first pen. */
    virtual void setCustomStyleSheet(QString sheet);
    virtual int getModifiedCount();
    virtual QColor getTextColor();
    virtual int getTextSize();
    virtual void setCanScroll(bool on);
    virtual bool isOnline();
    virtual void clearPptMoleCacheDir();
    virtual void clearPaths();
    virtual void loadPptCacheMoleData(QString path);
    virtual QString createPptMoleDataDir(QString fileId);
    virtual void setHomeSoundRecodPlay(bool on);
    virtual void clearQuene();
    virtual PaintParam *getPaintParam();
    virtual void setEnableTwoFingerSelect(bool on);
    virtual void drawGeometry(const ZelXGesturePoint &point);
    virtual QString functionTest(QString command, QJsonObject params);
    virtual bool hasOperate(QPoint global);
    virtual std::vector<int> getVisibleMenuItems();
    virtual bool isShowMenu();
    virtual QRect getMenuItemsScreenRect();
    virtual bool getHasAuthority();
    virtual void setViewRect(QRectF rect);
    virtual void setIsWbfEditorPreview(bool on);
    virtual bool isWbfOwner();
    virtual QString getRecentPath();
    virtual void deleteAllPermanently(bool send);
    virtual QColor getBackgroundColor();
    virtual bool savePngFileAndSkin(QString file);
    virtual void savePngFile(QPixmap &pixmap);
    virtual bool savePngFile(QString file, QPixmap picture);
    virtual bool savePngFile(QString file, QColor background, QStringList texts);
    virtual bool savePdfFile(QString file, QColor colour);
    virtual QImage getImageFromView(QColor background, QString caption, int minHeight);
    virtual int getValidScenePageNumber();
    virtual void changePreviewTotalPageNum(int count);
    virtual void clearWidget();
    virtual BoardResizeMode getResizeMode();
    virtual void setResizeMode(BoardResizeMode mode);
    virtual void resetRotateAngle(double degrees);
    virtual double getXScale();
    virtual double getYScale();
    virtual void setWatchSize(QSizeF size);
    virtual bool isOperatorVisible();
    virtual void setOperatorVisible(bool on);
    virtual bool isContentChanged();
    virtual bool isDataModifiedNotice();
    /** dataModified() is silent until this is on. */
    virtual void setDataModifiedNotice(bool on);
    virtual bool hasPixmapItem();
    virtual void setInClassroom(bool on);
    virtual bool isInClassroom();
    virtual Board::WbfSaveMode getWbfSaveMode();
    virtual void setWbfSaveMode(Board::WbfSaveMode mode);
    virtual void updateCurrentPage();
    virtual void getBlackBoardWbfData(QByteArray &out, unsigned int mode);
    virtual void showBlackBoardMessageTypeTips(uchar type);
    virtual void setBoardToolNew(const BoardToolBase *tool, bool quiet = false, bool *changed = nullptr);
    virtual BoardToolPen *getCurrentDrawTool();
    virtual void setCurrentDrawTool(BoardToolPen *tool);
    virtual BoardToolBase *getBoardToolNew();
    virtual void setBoardUseType(BoardUseType type);
    virtual void setHomewrokIsTeacher(bool on);
    virtual BoardUseType getBoardUseType();
    virtual void setParentWidgetIsPdf(bool on);
    virtual bool getParentWidgetIsPdf();
    virtual void setParentWidgetScroolValue(int value);
    virtual int getParentWidgetScroolValue();
    virtual bool isOnPinch();
    virtual void addClearAllShortcutKey();
    virtual void setEraserGestureProxy(QWidget *widget);
    virtual void removeEraserGestureProxy();
    virtual bool isEditingText();
    virtual void setLineParam(LineParam param, bool);
    virtual LineParam getLineParam();
    virtual Board::PaintMode getPaintMode();
    virtual void setPaintMode(Board::PaintMode mode);
    virtual void setClassroomInfo(const QMap<QString, QVariant> &info);
    virtual void setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info);
    virtual void setRatio(double ratio);
    virtual void resetRatio();
    virtual void slotSwitchSelectAndViewMode();
    virtual void slotUndo();
    virtual void slotRedo();
    virtual void slotLayerUp();
    virtual void slotLayerDown();
    virtual void slotLayerTop();
    virtual void slotLayerBottom();
    virtual int getPageNum();
    virtual int getPageWidth();
    virtual int getPageHeight();
    virtual void turnToPage(double page, bool send = false, bool animate = true);
    virtual void changeTotalPageCount(int width, int height, int pageNum);
    virtual void gotoNextStep();
    virtual void gotoPrevStep();
    virtual void resetVisibleRect();
    virtual void slotKnobLeft();
    virtual void slotKnobRight();
    virtual void cancelSelectedData();
    virtual void cutPictureRequested(bool hasHideButton = false);
    virtual void cancelPictureRequested();
    virtual void clearRequested();
    virtual void deleteRequested();
    virtual void skinInfoRequested(QJsonObject skinInfo, bool modifyWbf = false, bool sendData = true);
    virtual void skinInfoRequested(QJsonObject skinInfo, QPixmap pix, bool modifyWbf = false, bool sendData = true);
    virtual QPixmap getSkinOriginImage();
    virtual quint16 getSkinImageAngle();
    virtual quint16 getSkinImageAngle(QByteArray &doc);
    virtual QJsonObject getSkinInfo();
    virtual void aVRequested(QJsonObject card);
    virtual bool imageRequested(QString filename, bool emitSignal = true);
    virtual bool imageRequested(QPixmap *pixmap, bool emitSignal = true, QString url = QString(),
                                bool isFullUrl = true);
    virtual bool imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale = 1.0, QString url = QString(),
                                bool isFullUrl = true);
    virtual bool imageRequested(QPixmap &pixmap, PixmapSource source = PixmapSourceDefault, QString url = QString(),
                                bool isFullUrl = true);
    virtual bool imageRequested(std::vector<std::pair<QString, QSize>> images);
    virtual bool imageCameraRequested(QPixmap &pixmap, bool emitSignal = true);
    virtual void emojiRequested(short code);
    virtual void showInsertImageDialog();
    virtual void showImageAboveMaxImagePixelLimitDialog();
    virtual void showCopyItemMaxCountLimitDiaLog();
    virtual void showLoadDialog();
    virtual void loadWbfRequested(qulonglong ownerId, QString fileUrl, bool canSave);
    virtual void loadWbfRequested(QString fileKey, QString fileUrl, QString wbfName, bool canDownload = false);
    virtual void turnToPrevPage();
    virtual void turnToNextPage();
    virtual void turnToPageRequested(double pageIndex);
    virtual double getCurrentPageIndex();
    virtual double getCurrentTargetPageIndex();
    virtual double currentPageIndexRequested();
    virtual void setPainterEnable(bool value);
    virtual void autosaveWbf(bool async = true);
    virtual void loadAutosavedWbf();
    virtual void onOpenImageFiles(QStringList fileList);
    virtual void onOpenWbfAccept(QString fileName);
    virtual void stopGrabImage();
    virtual bool isDownloadingPixmap();
    virtual int getCurrentLineWidth();
    virtual QColor getCurrentLineColor();
    virtual void setLineParameter(int width, QColor colour);
    virtual void createShape(int type, int x, int y);
    virtual void startDrawLine(QPoint global);
    virtual void processDrawLine(QPoint global);
    virtual void finishDrawLine(QPoint global);
    virtual void startDrawArc(QPoint centre, double radius, double startAngle, double endAngle);
    virtual void processDrawArc(double angle);
    virtual void finishDrawArc(double angle, bool circle, QPoint centre, double radius);
    virtual void clearSelectedItems();
    virtual void setShowMenuWhenInsertText(bool on);
    virtual void insertText(QPoint global);
    virtual void setVisibleSceneRect(QRectF rect, bool use);
    virtual bool isEmpty();
    virtual void pausePlayingAudio();
    virtual QJsonArray getAudioData();
    virtual QJsonArray getVedioData();
    virtual void setCanDeleteHomeworkGradeIcon(bool on);
    virtual void getHomeworkGrade(int &good, int &bad, int &right, int &wrong);
    virtual void answerHomeworkFileInfo(QJsonObject answer, bool);
    virtual int getCountPixmapTask();
    virtual void finishOperate(quint64 uid);
    virtual bool isShowClearPromt();
    virtual void setIsOnline(bool online);
    virtual void setIsSupportUnlock(bool on);
    virtual bool isDataChanged();
    virtual void setIsDataChanged(bool on);
    virtual void initName(QString name, BoardType type, bool loadRemote);
    virtual QString getName();
    virtual void setSceneName(const QString &name);
    virtual int unRegMoleCallback();
    virtual void getPainterContent(QByteArray &out);
    virtual void setPainterContent(QByteArray &document, bool showProgress);
    virtual void initContent(QByteArray &document);
    virtual void clearLocalContent();
    virtual void clearRemoteData();
    virtual void clearRemoteCacheData();
    virtual void loadRemoteData(bool loading);
    virtual void regRemoteData(const QString &path);
    virtual void stopRecvData();
    virtual bool canClose();
    virtual void disableTabletPenRightButton();
    virtual bool isImageOverSize(double pixels, unsigned int mode);
    virtual bool save(QString path, QByteArray bytes);
    virtual bool save(QString path, unsigned int mode);
    virtual void setIsShowModal(bool on);
    virtual BoardToolBase *getBoardToolNewSelected();
    virtual void openFile(QString path, bool askReplace);
    virtual void warningPixmapTask();
    virtual void warningTaskGrade();
    virtual void warningAudio();
    virtual void warningVedio();
    virtual void setStopSaveWbf(bool on);

signals:
    void boardToolNewChanged(bool);
    void matrixChanged();
    void currentPageChanged(double page);
    void statusChanged(bool online);
    void redoStatusChanged(bool canRedo);
    void dataModified(int itemCount);
    void signalActived();
    void finishToolDrawing();
    void cutPictureFinished();
    void cutPictureCanceled();
    void finishLoadRemoteData(const QString &name);
    void finishDownloadPixmap();
    void homeworkGradeChange();
    void homeworkGradeChangeGood(int count);
    void homeworkGradeChangeBad(int count);
    void homeworkGradeChangeRight(int count);
    void homeworkGradeChangeWrong(int count);
    void loadWbfFinished();
    void endLoadWbf();
    void loadCachePptMoleDataFinish(bool result);
    void requestHomeworkFile(QString fileId);
    void uploadToCloudAndOpen(QString path, bool);
    void openDesktopSharing();

private:
    int m_businessType = 0;
};

} // namespace ZelPainterBase
