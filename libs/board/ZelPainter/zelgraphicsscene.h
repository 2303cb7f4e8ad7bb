#pragma once

#include "ZelPainterBase/paintparam.h"
#include "boardname.h"
#include "scene/homeworkmarks.h"
#include "scene/itemruns.h"
#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QGraphicsScene>
#include <QJsonObject>
#include <QList>
#include <QMap>
#include <QMutex>
#include <QPainterPath>
#include <QPixmap>
#include <QPointer>
#include <QSet>

#include <algorithm>
#include <functional>
#include <memory>

class BoardLink;
class BoardPlayer;
class BoardReceiver;
class BoardSender;
class BoardStatusManager;
class BuriedPointManager;
class ImageHandler;
class ItemIds;
class MoleDataManager;
class PerformanceStatistics;
class Snapshot;
class ZelGraphicsView;
class ZelSceneControl;
class ZelXDataMgr;
class ZelXPixmap;
class ZelXSettings;
class ZelXShape;
class ZelXShapeGroup;

namespace Board {
class CommandDraw;
class CommandHeader;
} // namespace Board

/**
 * The board's content: its items by id, the removed items that undo still needs, the layers in use, and the normalised
 * coordinates that every record carries. It also owns what the rest of the board reaches through it: history, the
 * link to the class, usage tracking. One for each view, on the GUI thread.
 */
class ZELPAINTER_EXPORT ZelGraphicsScene : public QGraphicsScene
{
    Q_OBJECT

public:
    /** Nobody may save a document that several users have claimed. */
    enum OwnerState : qint32 { NoOwner = 0, OneOwner = 1, SeveralOwners = 2 };
    /** Who may save the open document. */
    struct WbfOwner
    {
        qint32 state = NoOwner;
        quint64 uid = 0;
    };
    enum WbfFileSourse : qint32 { SourceLocalFile = 0, SourceDownload = 1 };

    ZelGraphicsScene(ZelGraphicsView *view, const QRectF &sceneRect, QObject *parent);
    ~ZelGraphicsScene() override;

    // Items by id. Groups stand apart from the other items.
    void userAddShape(ZelXShape *shape, bool markModified);
    void userRemoveShape(ZelXShape *shape, bool markModified);
    /** An item on the board, a group, or a removed item that is still kept. */
    ZelXShape *userFindShape(const ZelXUuid &id) const;
    /** An item on the board, groups excluded. */
    ZelXShape *findShape(const ZelXUuid &id) const;
    bool containShape(const ZelXShape *shape) const;
    /** Whether this very object is on the board, and not another one with its id. */
    bool isOnBoard(const ZelXShape *shape) const;
    bool existInScene(const ZelXShape *shape) const;
    void removeShapePackageItem(ZelXShape *shape);
    /** Keeps an object without a place on the board until the removed items go. */
    void keepRemovedShape(ZelXShape *shape);
    void clearRemovedShapeCache();
    QList<ZelXShape *> getAllShapes() const;
    /** The items, groups excluded, whose rectangle meets the area, lowest first. Faster than asking QGraphicsScene. */
    QList<ZelXShape *> getShapesIn(const QRectF &area) const;
    QList<QGraphicsItem *> getAllItems() const;
    int getShapeCountZelx() const { return m_shapes.size(); }
    bool isSceneEmpty() const { return m_shapes.isEmpty(); }
    bool hasPixmapItem() const;
    QRectF itemsBoundingRect() const;
    void addItemList(const QList<QGraphicsItem *> &items);
    void removeItemList(const QList<QGraphicsItem *> &items);
    void addShapeGroupItem(ZelXShape *group);
    void removeShapeGroupItem(ZelXShape *group);
    ZelXShapeGroup *getShapeGroupData(const ZelXUuid &id) const;

    /**
     * As QGraphicsScene gives them, but without the runs, which nobody else need know of. Ask for items that intersect
     * a place: those within it would only be found if all of their run was.
     */
    template <typename... Place>
    QList<QGraphicsItem *> items(const Place &...place) const
    {
        QList<QGraphicsItem *> found = QGraphicsScene::items(place...);
        found.erase(std::remove_if(found.begin(), found.end(), ItemRuns::isRun), found.end());
        return found;
    }
    /** The order in which the items lie on each other. */
    ItemRuns &itemRuns() { return m_itemRuns; }
    const ItemRuns &itemRuns() const { return m_itemRuns; }

    /** New items and steps get theirs here. */
    ItemIds &itemIds() const { return *m_itemIds; }

    // Layers in use. The range always includes 0.
    void updateZValueRange(int z);
    int getMaxZValue() const { return m_maxZValue; }
    int getMinZValue() const { return m_minZValue; }

    // Records carry shares of the scene's size, so that boards of any size agree.
    double normalizeX(double x) const { return x * m_normalizeFactorX / m_sceneWidth; }
    double normalizeY(double y) const { return y * m_normalizeFactorY / m_sceneHeight; }
    double recoveryX(double share) const { return m_sceneWidth * share; }
    double recoveryY(double share) const { return m_sceneHeight * share; }
    void changeNormalizeFactor(double factorX, double factorY);

    // What has changed since the document was opened or saved.
    void setOriginalItems(const QList<ZelXUuid> &ids) { m_openingIds = QSet<ZelXUuid>(ids.begin(), ids.end()); }
    QList<ZelXUuid> getOriginalItems() const { return m_openingIds.values(); }
    bool isOriginal(const ZelXUuid &id) const { return m_openingIds.contains(id); }
    /** While records of such items arrive, which have been made for the class when it was opened. */
    void setHearsDocument(bool on) { m_hearsDocument = on; }
    void addModifiedItem(ZelXShape *shape);
    void addModifiedItems(const QList<ZelXShape *> &shapes);
    int getModifiedCount() const { return m_modifiedIds.size(); }
    void setIsDataModified(bool modified);
    bool isDataModified() const { return m_isDataModified; }
    bool isDataModifiedNotice() const { return m_dataModifiedNotice; }
    void setDataModifiedNotice(bool on) { m_dataModifiedNotice = on; }
    /** Grows with every change of the content, wherever it was made. A save compares it. */
    quint64 getChangeCount() const { return m_changeCount; }
    /** One more step of a change, as of a stroke that goes on: the board may have been saved since it began. */
    void countChange();

    // Selection and view.
    int getSelectedItemCount() const { return m_selectedItemCount; }
    QList<ZelXShape *> getSelectedCopyItems() const;
    void clearSelectionZelx();
    void selectAllShapesZelx();
    void removeSelectedZelx();
    void removeSelected();
    /** The board's view, or null unless there is exactly one. */
    ZelGraphicsView *getFirstView() const;
    QWidget *getParentWidget() const;
    /** The selection. Null without the one view. */
    ZelSceneControl *getSceneControl() const;

    // State of the board.
    QString getName() const { return m_name; }
    int getBoardType() const { return m_boardType; }
    void setBoardType(int type) { m_boardType = type; }
    bool isBlackBoardInClassroom() const { return BoardName::isClassBoard(m_name); }
    /** The view knows: an X board leaves the class with its channel open. */
    bool isOnline() const;
    /** Whether the records made here have a way. Offline, an X board's lead back to it. */
    bool isChannelOpen() const { return m_isChannelOpen; }
    void setIsOnline(bool online);
    bool getHasAuthority() const { return m_hasAuthority; }
    void setHasAuthority(bool on) { m_hasAuthority = on; }
    void setCanScroll(bool on) { m_canScroll = on; }
    bool isCanScroll() const { return m_canScroll || m_hasAuthority; }
    bool isSupportUnlock() const { return m_isSupportUnlock; }
    void setIsSupportUnlock(bool on) { m_isSupportUnlock = on; }
    bool isItemMovable() const { return m_itemMovable; }
    void setItemMovable(bool on) { m_itemMovable = on; }
    bool isItemPositionChanged() const { return m_itemPositionChanged; }
    void setItemPositionChanged(bool changed) { m_itemPositionChanged = changed; }
    bool isMoveOutEnable() const { return true; }
    bool isZelX() const { return true; }
    void setIsZelX(bool) {}
    /** Never: the background is the skin below. */
    bool hasBackgroundPixmap() const { return false; }
    QRectF getBackgroundPixmapBoundingRect() const { return {}; }
    PaintParam *getPaintParam() { return &m_paintParam; }

    // What the board reaches through its scene. Ask each time: some can be replaced.
    ZelXDataMgr *getDataMgr() const { return m_dataMgr; }
    void setDataMngr(ZelXDataMgr *dataMgr) { m_dataMgr = dataMgr; }
    ImageHandler *getImageHandler() const { return m_imageHandler; }
    BoardSender *getBoardSender() const;
    BoardReceiver *getBoardReceiver() const;
    BoardPlayer *getBoardPlayer() const;
    BoardStatusManager *getBoardStatusManager() const;
    void setBoardStatusManager(BoardStatusManager *manager);
    QPointer<PerformanceStatistics> getPerformanceStatistics() const { return m_performanceStatistics; }
    void setPerformanceStatistics(const QPointer<PerformanceStatistics> &statistics);
    BuriedPointManager *getBuriedPointManager() const;
    void setBuriedPointManager(BuriedPointManager *manager);
    MoleDataManager *getMoleDataManager() const;
    void setMoleDataManager(MoleDataManager *manager);

    // Commands made here. The history applies, sends and keeps them.
    void addCommand(Board::CommandHeader *command);
    /** Each step of a stroke. Until the gesture is confirmed as drawing, other boards see nothing of it. */
    void addCommandDraw(Board::CommandDraw *command, bool confirmed);
    void addShapeLibCommand(Board::CommandHeader *command, const QByteArray &record);
    Board::CommandHeader *sendZelXShape(ZelXShape *shape, bool pretest);
    void deletePretestCmd(const QString &key);
    /** For the commands, another item takes the place of one. */
    void exchangeItem(ZelXShape *item, ZelXShape *successor);
    Board::CommandHeader *getPretestCmd(const QString &key) const;
    ZelXShape *findPretestData(const ZelXUuid &id) const;
    /** Whether a command made here still waits for its own record. */
    bool isAwaitingEcho(const QString &key) const;
    /** Whether anything made here does. */
    bool isAwaitingAnyEcho() const;
    /**
     * The board has left the channel, or comes back to it: what is on its way will not come any more. Gives these
     * records.
     */
    QList<QByteArray> confirmSent();
    /** A board comes back to its class: the stored records follow, and what they do not tell of is gone. */
    void awaitHistory();
    /** No stored records follow. What the class had been told of before stays. */
    void keepItems();
    /** Nothing that was done so far can be undone any more. */
    void clearHistory();
    void undo(bool unused = false);
    void redo(bool unused = false);
    /** Tells the view when something else than before can be undone or redone. */
    void announceSteps();
    void stopOperate();
    bool isOperating() const;

    // Records on their way out.
    void userSendFootpath(const QByteArray &record);
    /** For records that are no part of the history, such as page turns. */
    void cacheFootpath(const QByteArray &record);
    /** A record that was made here and goes to nobody else, as if the channel had returned it. */
    void takeReturned(const QString &path, const QByteArray &record);
    void sendFootpath();
    void sendDeleteAll();
    void clearRemoteMoleData(const QString &path);
    /** Takes every record instead of the sender; an empty one stands for "delete all". */
    void setRecordSink(const std::function<void(const QByteArray &)> &sink) { m_recordSink = sink; }

    // Stored records and documents on their way in.
    void setRemoteData(const QList<QByteArray> &records, bool loading);
    void startDownloadPixmap();
    void endDownloadPixmap();
    bool isDownloadingPixmap() const { return m_pendingDownloads > 0; }
    void setPainterContent(const QByteArray &content, bool showProgress, bool viaReceiver);

    // The board's name is its path in the channel; naming it starts sender and receiver.
    void initName(const QString &name, int boardType);
    void initBoardPlayer(ZelGraphicsView *view);
    void setSceneName(const QString &name);
    int regMoleCallback();
    int regMoleCallback(const QString &path);
    int unRegMoleCallback();
    int unRegMoleCallback(const QString &path);
    /** Ends both threads and lets go of the content. Call it before deleting the scene. */
    void destoryObj();

    // Tuning of strokes, read once when the view is attached.
    void initView(ZelGraphicsView *view);
    bool isBrushLine() const { return m_isBrushLine; }
    bool isSmoothLine() const { return m_isSmoothLine; }
    bool isPressureLine() const { return m_isPressureLine; }
    int curveAlgorithm() const { return m_curveAlgorithm; }
    int minPointCountWhenStartStroke() const { return m_minPointCountWhenStartStroke; }
    int maxStrokePointCount() const { return m_maxStrokePointCount; }
    double minStrokeWidthRatioSmall() const { return m_minStrokeWidthRatioSmall; }
    double minStrokeWidthRatioLarge() const { return m_minStrokeWidthRatioLarge; }
    double pointSpaceForJudgeHasStroke() const { return m_pointSpaceForJudgeHasStroke; }
    double pointCountForJudgeHasStroke() const { return m_pointCountForJudgeHasStroke; }
    int cacheCurvePathLengthThreshould() const { return m_cacheCurvePathLengthThreshould; }
    int cacheCurvePointsCountThreshould() const { return m_cacheCurvePointsCountThreshould; }
    bool isEraserLine() const { return m_isEraserLine; }
    double getPenWidthMin() const { return m_penWidthMin; }
    double getPenWidthMax() const { return m_penWidthMax; }
    int getTouchHotSpot() const { return m_touchHotSpot; }
    bool isShowMenu() const;
    void setShowMenu(bool on);
    void setRecentPath(const QString &path);
    QString getRecentPath() const;
    /** Where a dialog looks for files to open. */
    QString getFolderToOpen() const;
    /** Does nothing: a board takes no settings from a server. */
    void updateConfigFromServer();

    // Who owns the open document, and where it came from.
    bool isWbfOwner() const;
    void addWbfOwner(quint64 fileValue, quint64 ownerUid, const QString &fileName);
    WbfOwner getWbfOwner() const { return m_wbfOwner; }
    /** For the whole class. */
    void setWbfOwner(const WbfOwner &owner);
    void clearLocalWbfOwner();
    void clearRomoteWbfOwner();
    void sendWbfOwner(const WbfOwner &owner);
    void recvWbfOwner(const QByteArray &record);
    /** The board is back in its class, and shows the class's document. */
    void returnToClassOwner();
    void sendWbfInfo(WbfFileSourse source, const QString &fileKey, const QString &location, const QString &fileName);
    /** Replays a recorded board stream. */
    void readWbsFileData(const QByteArray &stream);
    /** Such a stream of the records that boards can play. Empty without any. Any thread may call it. */
    static QByteArray makeWbsFileData(const QList<QByteArray> &records);

    // Homework marks.
    int getCountTaskGood() const { return m_homeworkMarks.count(GradeGood); }
    int getCountTaskBad() const { return m_homeworkMarks.count(GradeBad); }
    int getCountTaskRight() const { return m_homeworkMarks.count(GradeRight); }
    int getCountTaskWrong() const { return m_homeworkMarks.count(GradeWrong); }
    /** Whether the board has as many marks of the grade as it may have. */
    bool hasAllMarks(HomeworkGrade grade) const { return !hasRoomForMarks(grade, 1); }
    bool hasRoomForMarks(HomeworkGrade grade, int count) const { return m_homeworkMarks.hasRoom(grade, count); }
    int getCountPixmapTask() const { return m_homeworkMarks.count(GradeNone); }
    void getHomeworkGrade(int &good, int &bad, int &right, int &wrong) const;
    bool isHomework() const { return m_isHomework; }
    void setIsHomework(bool on) { m_isHomework = on; }
    void setIsHomeworkTeacher(bool on) { m_isHomeworkTeacher = on; }
    bool hasTeacherAuthority() const;
    bool isTeacher() const;

    // Clearing.
    /** Whether the user should be asked before the board is cleared. */
    bool isShowClearPromt() const;
    void clearAllZelx(bool clearHomework);
    void deleteAllPermanentlyZelx(bool send, bool clearHomework);
    /**
     * Somebody else has cleared all boards. What was made here and is not back comes after that, unless it is among the
     * records that came before the clear and were dropped.
     */
    void clearForOthers(const QList<QByteArray> &dropped);

    // The picture behind every item.
    void skinInfoRequested(const QJsonObject &info, bool markModified, bool send);
    void skinInfoRequested(const QJsonObject &info, const QPixmap &pixmap, bool markModified, bool send);
    /** The picture is the scene's from then on. The classroom's blackboard has no background, and deletes it. */
    void setSkinImage(ZelXPixmap *skin, bool quiet);
    void clearSkin();
    /** Once more, if this board was the last to set one. */
    void sendOwnSkin();
    /** Once more, whoever has set it, unless the class is not to know of it. */
    void sendToldSkin();
    /** A record has told of a background, which holds from now on. */
    void noteToldSkin(bool isOwn, bool isRealTime);
    /** The board's own record shows already when it comes back, unless another one has come since it was made. */
    bool isSkinOvertaken() const { return m_isSkinOvertaken; }
    ZelXPixmap *getSkin() const { return m_skin; }
    QGraphicsPixmapItem *getSkinElement() const;
    QPixmap getSkinImage() const;
    QPixmap getSkinOriginImage() const;
    quint16 getSkinImageAngle() const;
    QJsonObject getSkinInfo() const;

    // Paths of erasers in progress, which strokes leave out of their own.
    void addEraserPath(const QString &key, const QPainterPath &path);
    void removeEraserPath(const QString &key);
    QPainterPath getErasedPath() const;

    void finishAll() { emit signalFinishAll(); }
    void emitLeaved() { emit signalLeaved(); }

signals:
    void signalFinishAll();
    void signalLeaved();
    void singleSelectedStateChanged(bool singleSelected);
    /** The board is still empty, and gets its first item now. */
    void drawingBegins();
    void dataModified(int itemCount);
    void loadingContent(QByteArray ba);

public slots:
    void onSelectionChanged();
    void onSceneRectChanged(QRectF rect);
    void onAuthorizeStateChanged(qulonglong userId, bool localUpdate);
    void onEnterClassroomComplete();
    void deleteAllPermanently(bool send);
    void finishOperate(qulonglong userId);
    /** A record from the channel, or one made here that does not go there. */
    void addCommand(const QString &path, QByteArray data, bool isRealTimeData);
    void copyFinished();

protected:
    bool event(QEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;

private:
    void updateSceneSize();
    void readStrokeSettings();
    void tellModifiedLater();
    void tellRemoteDataLoaded();
    void keepDisplaced(QGraphicsItem *cached, QGraphicsItem *successor);
    void countLoad(ZelXShape *shape, bool added);
    void forceDisableEdit();
    bool hearsOnlyItself() const;
    bool isClassBoard() const;
    void takeItemsOff(bool clearHomework);
    void installSkin(ZelXPixmap *skin);
    void sendSkin();

    /** A stroke whose gesture is not sure yet: shown here, its records kept until it is. */
    struct TentativeStroke
    {
        QPointer<QObject> item;
        QList<QByteArray> records;
    };
    void holdBack(Board::CommandDraw *command);
    void hideTentative(const TentativeStroke &stroke);
    void updateAfterStep();
    BoardLink &link();
    bool hasOtherPaths() const;

    QString m_name;
    int m_boardType = 0;
    bool m_isChannelOpen = true;
    bool m_hasAuthority = false;
    bool m_canScroll = false;
    bool m_isSupportUnlock = false;
    bool m_itemMovable = true;
    bool m_itemPositionChanged = false;
    int m_selectedItemCount = 0;
    PaintParam m_paintParam;

    /** Shared with the view. */
    const std::shared_ptr<ItemIds> m_itemIds;
    ItemRuns m_itemRuns{this};
    QMap<ZelXUuid, ZelXShape *> m_shapes;
    QMap<ZelXUuid, ZelXShapeGroup *> m_groups;
    /** Taken off the board; a step may bring them back. */
    QMap<ZelXUuid, ZelXShapeGroup *> m_removedGroups;
    /** Off the board, alive for undo and for late records. */
    QMap<ZelXUuid, QGraphicsItem *> m_removedShapes;
    /** Off the board like these, but another object has taken over the id. */
    QSet<QGraphicsItem *> m_displacedItems;
    int m_maxZValue = 0;
    int m_minZValue = 0;

    double m_sceneWidth = 1.0;
    double m_sceneHeight = 1.0;
    double m_normalizeFactorX = 1.0;
    double m_normalizeFactorY = 1.0;

    QSet<ZelXUuid> m_openingIds;
    QSet<ZelXUuid> m_modifiedIds;
    bool m_isDataModified = false;
    bool m_hearsDocument = false;
    bool m_dataModifiedNotice = false;
    quint64 m_changeCount = 0;

    ZelXDataMgr *m_dataMgr = nullptr;
    ImageHandler *m_imageHandler = nullptr;
    QPointer<Snapshot> m_snapshot;
    QPointer<BuriedPointManager> m_buriedPointManager;
    QPointer<BoardStatusManager> m_boardStatusManager;
    QPointer<PerformanceStatistics> m_performanceStatistics;
    QPointer<MoleDataManager> m_moleDataManager;

    QMap<QString, TentativeStroke> m_tentativeStrokes;
    std::unique_ptr<BoardLink> m_link;
    /** The view's. The scene outlives it by one turn of the event loop. */
    QPointer<BoardPlayer> m_player;
    std::function<void(const QByteArray &)> m_recordSink;
    QMutex m_downloadMutex;
    int m_pendingDownloads = 0;
    bool m_isLoadingRemoteData = false;
    bool m_keepsSlideBoardData = true;

    QPointer<ZelXSettings> m_settings;
    bool m_isBrushLine = false;
    bool m_isSmoothLine = true;
    bool m_isPressureLine = false;
    int m_curveAlgorithm = 0;
    int m_minPointCountWhenStartStroke = 6;
    int m_maxStrokePointCount = 8;
    double m_minStrokeWidthRatioSmall = 0.25;
    double m_minStrokeWidthRatioLarge = 0.5;
    double m_pointSpaceForJudgeHasStroke = 2.0;
    int m_pointCountForJudgeHasStroke = 4;
    int m_cacheCurvePathLengthThreshould = 4000;
    int m_cacheCurvePointsCountThreshould = 2000;
    bool m_isEraserLine = false;
    double m_penWidthMin = 1.0;
    double m_penWidthMax = 1.0;
    int m_touchHotSpot = 6;

    WbfOwner m_wbfOwner;
    /** What the class knows. Offline the board may have a document of its own. */
    WbfOwner m_classOwner;

    HomeworkMarks m_homeworkMarks{*this};
    bool m_isHomework = false;
    bool m_isHomeworkTeacher = false;
    ZelXPixmap *m_skin = nullptr;
    /** This board has set the background that all show. */
    bool m_isOwnSkin = false;
    bool m_isSkinOvertaken = false;
    QMap<QString, QPainterPath> m_eraserPaths;
    /** The union of all eraser paths, as long as it is valid. */
    mutable QPainterPath m_erasedPath;
    mutable bool m_erasedPathIsValid = false;
    QPointF m_lastPressPosition;
};
