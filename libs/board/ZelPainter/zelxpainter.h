#pragma once

#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include <QPixmap>

#include <optional>
#include <utility>

class ZelImageHelper;
class ZelNicknameMngr;
class ZelPainterBuriedPoint;
class ZelXInterfaceMngr;
class ZelXPainterTool;
class XBoardChannel;

namespace MessageProcessor {
struct FootpathUnit_s;
} // namespace MessageProcessor

/**
 * The X board, the second kind of board widget that a host embeds. A host can show one board after the other in it,
 * have any number of them, take the whole tool out and give it back, carry the records over a network of its own, and
 * replace its services. Records travel through the classroom's small-board channel, also those of the classroom's own
 * board.
 *
 * One class over several sources, which are named after their themes. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelXPainter : public ZelPainterBase::ZelGraphicsViewBase
{
    Q_OBJECT

public:
    ZelXPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                bool pinScrollBars, unsigned char deviceCode);
    ~ZelXPainter() override;

    void setInterfaceMngr(ZelPainterBase::ZelInterfaceMngr *manager) override;
    /** Takes the board to another path. What is on it stays, so a host that changes boards clears it first. */
    void initName(QString name, BoardType type, bool loadRemote) override;
    void setSceneName(const QString &name) override;
    QVariant getSetting(const QString &key, const QVariant &def) override;
    void setSetting(const QString &key, const QVariant &value) override;
    QString getPptFileId() const { return QString(); }
    void setCustomStyleSheet(QString sheet) override;
    bool isShowClearPromt() override { return false; }
    bool isShowClearAllMsgbox() const;
    void resetShowDilogGlag() override { m_limitDialogShown = false; }
    // Only classic boards act on these. Whether an X board marks homework goes by its use alone.
    void clearWidget() override {}
    void setParentWidgetIsPdf(bool) override {}
    void setHomewrokIsTeacher(bool) override {}
    void setCanDeleteHomeworkGradeIcon(bool) override {}
    void setBoardUseType(BoardUseType type) override;
    /** In a class only teachers and group leaders have a turn. On a board of a fixed size everybody has. */
    bool canRedoOrUndo() override;

    // Each kind of board remembers its own last one.
    static void undoInLastFocusPainter();
    static void redoInLastFocusPainter();
    static void resetLastFocusPainter() { m_lastFocusXPainter = nullptr; }

    // Tools (zelxpainter_tool.cpp)
    void setBoardToolNew(const BoardToolBase *tool, bool quiet = false, bool *changed = nullptr) override;
    BoardToolBase *getBoardToolNewSelected() override;
    void setCurrentDrawMode() override;
    /** A rectangle or a lasso, as the user has set. */
    Board::PaintMode selectionMode() override;
    Board::PaintMode getPaintMode() override { return m_hostMode; }
    void setPaintMode(Board::PaintMode mode) override { m_hostMode = mode; }
    QString getFontFilePath() override;
    QString getFontType() override;
    void createShape(int type, int x, int y) override;
    void finishOperate(quint64) override {}
    bool isShowDrawingCursor() override { return m_showDrawingCursor; }
    /** The whole tool as it is now. The board's until the next call. */
    ZelXPainterTool *getCurrentTool();
    /** Puts such a tool back into the hand. It stays the caller's. */
    void updateCurrentTool(QPointer<ZelXPainterTool> tool);

    // How pens draw (zelxpainter_tool.cpp)
    QMap<QString, QVariant> getBezierConfig(bool isPressureLine) override;
    bool isSupportDistancePressLine() override;
    bool getIsPressureLine() override;

    // Usage statistics (zelxpainter_statistics.cpp)
    void setClassroomInfo(const QMap<QString, QVariant> &info) override;
    void setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info) override;

    // Pages and messages (zelxpainter_view.cpp)
    bool canTurnPage() override;
    QPointF getShowTipMaxPoint() override;
    void addClearAllShortcutKey() override;

    // The classroom and the channel (zelxpainter_channel.cpp, zelxpainter_classroom.cpp)
    void setIsOnline(bool online) override;
    bool isOnline() override;
    void setInClassroom(bool on) override;
    void setPainterEnable(bool value) override;
    /** Without a classroom everybody leads. */
    bool getIsLeader() override;
    QString getMoleName() const { return getBoardMoleName(); }
    /** The user, the class or the group has changed: what is on the board moves to the new one. */
    void updateClassroomInfo(quint64 oldUid, quint64 oldClassroomId, quint8 oldGroupId);
    void regRemoteData(const QString &path) override;
    void clearRemoteData() override;
    void clearRemoteCacheData() override;
    void loadRemoteData(bool loading) override;
    void deleteAllPermanently(bool send) override;

    // Documents (zelxpainter_document.cpp)
    void setFileInfo(const ZelPainterBase::MoleFileInfo &info, bool send) override;
    void setAutosaveFile() override;
    void autosaveWbf(bool async = true) override;
    void clearLocalContent() override;
    void clearAll(bool send) override;
    void clearRequested() override { clearAll(true); }
    void getBlackBoardWbfData(QByteArray &out, unsigned int mode) override;
    QString getRecentPath() override;
    void openFile(QString path, bool askReplace) override;

    // Pictures (zelxpainter_picture.cpp). What has a pixmap is refused when the board has too many already.
    void pixRequested(QPixmap picture);
    void pixRequested(QPixmap picture, QPointF position, QSize size);
    void pixRequested(std::vector<std::pair<QString, QSize>> pictures);
    void pixRequestedUrl(QString url);
    void pixRequestedPath(QString path);
    void pixRequestedThumPximapWithUrl(QPixmap thumbnail, QString url);
    void pixRequestedMaterialLibrary(QPixmap picture, QString id, bool isUrl);
    void pixRequestedGrabImage(QPixmap picture);
    bool isImageOverSize(double pixels, unsigned int mode) override;
    quint64 getSmallBlackBoardPixmapPixelLimite() override;
    void showImageAboveMaxImagePixelLimitDialog() override;
    void showCopyItemMaxCountLimitDiaLog() override;
    void getHomeworkGrade(int &good, int &bad, int &right, int &wrong) override;

public slots:
    void showNickName(ZelPainterBase::ZelXUuid id, QPoint pt) override;
    void hideNickName(ZelPainterBase::ZelXUuid id) override;
    void showMessage(QString message) override;
    void slotSwitchSelectAndViewMode() override;
    /** The pen that was in hand last is so again. */
    void slotClearBoard() override { setCurrentDrawMode(); }
    void resetVisibleRect() override;
    void turnToPrevPage() override;
    void turnToNextPage() override;
    void turnToPageRequested(double pageIndex) override;
    double currentPageIndexRequested() override;
    /** What the channel brings for this board's path. */
    void onMoleFootpath(MessageProcessor::FootpathUnit_s *unit);
    void onLocalDataFinish(QString path);

    bool imageRequested(QString filename, bool emitSignal = true) override;
    bool imageRequested(QPixmap *pixmap, bool emitSignal = true, QString url = QString(),
                        bool isFullUrl = true) override;
    bool imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale = 1.0, QString url = QString(),
                        bool isFullUrl = true) override;
    bool imageRequested(QPixmap &pixmap, PixmapSource source = PixmapSourceDefault, QString url = QString(),
                        bool isFullUrl = true) override;
    bool imageRequested(std::vector<std::pair<QString, QSize>> images) override;
    bool imageCameraRequested(QPixmap &pixmap, bool emitSignal = true) override;
    void emojiRequested(short code) override;
    void onOpenImageFiles(QStringList fileList) override;

protected:
    int insertPictureFile(const QString &path, bool emitSignal) override;
    void insertPreview(const QPixmap &preview, const QByteArray &source) override;
    void insertGrabbedPicture(const QPixmap &picture) override;
    bool hasNewDesktopSharing() const override { return true; }
    void announceFile(const ZelPainterBase::MoleFileInfo &info) override;
    void clearForAll() override;
    /** Choices are told once, when the whole tool is in hand. */
    void trackTool(const BoardToolBase &) override {}
    void focusInEvent(QFocusEvent *event) override;
    void timerEvent(QTimerEvent *event) override;

private slots:
    void onlineStateChanged(qulonglong personId);
    void onGroupSwitched();
    void clearBoardAll();
    void onCurrentPaintModeChange(ZelPainterBase::PaintMode mode);
    void goFirstPage();
    void goLastPage();
    void goNextPage();
    void goPrevPage();
    void goCenterPage();

private:
    /** The class and the user. */
    using Lesson = std::pair<quint64, quint64>;

    ZelPainterBuriedPoint *statistics() const;
    void trackToolChoice() const;
    /** Null when a host has put its own in their place. */
    ZelXInterfaceMngr *ownServices() const;
    /** Whether the host shows whose document it is. */
    bool hasFileInfo() const { return getBusinessType() == 1; }
    Lesson presentLesson() const;
    void saveToLessonFile();
    void saveEndOfLesson();
    void saveDrawing(bool async);
    void notePutAway();
    void leaveOldLessonFile();
    void showLimit(void (ZelMsgBox::*message)(QWidget *));
    void connectClassroom();
    void createActions();
    /** A screenful, in pages. */
    double pageStep(double visibleHeight);
    void blackBoardRegist(const QString &path, bool replay);
    void blackBoardUnRegist(const QString &path);

    static ZelXPainter *m_lastFocusXPainter;

    QPointer<ZelNicknameMngr> m_nicknames;
    QPointer<ZelImageHelper> m_imageHelper;
    /** The one that this board has made. A host may have given back another one. */
    QPointer<ZelXPainterTool> m_ownSnapshot;
    XBoardChannel *const m_channel;
    quint64 m_classroomId = 0;
    Board::PaintMode m_hostMode = ZelPainterBase::ModeView;
    int m_endCheckTimerId = 0;
    /** The one that has the file to which the board saves itself. */
    std::optional<Lesson> m_savedLesson;
    /** The file of the last drawing that the host has put away. */
    QString m_putAwayFile;
    bool m_hasActions = false;
    bool m_offline = true;
    /** Names are shown where at least three people can see each other draw. */
    bool m_showDrawingCursor = false;
    /** One message about the board's limits for each request. */
    bool m_limitDialogShown = false;
};
