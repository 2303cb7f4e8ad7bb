#pragma once

#include "zelgraphicsview.h"

#include <QCursor>
#include <QList>
#include <QTimer>

class RecordSpreader;
class ZelXPixmap;

namespace ZelPainterBase {

using ::ZelXUuid;
class ZelInterfaceMngr;

/**
 * The view of the boards that a host connects itself: every record made here leaves as a signal, and whatever carries
 * it brings it back through receiveData. Such a board has no threads and no channel of its own, its services come from
 * a factory that can be replaced, and its tools are plain values beside the host's tool objects. Everything else is as
 * on the classic board. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelGraphicsViewBase : public ::ZelGraphicsView
{
    Q_OBJECT

public:
    ZelGraphicsViewBase(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                        bool pinScrollBars, unsigned char deviceCode);
    ~ZelGraphicsViewBase() override;

    /** Names the board. What is on it stays; a host that changes boards calls clearLocalContent first. */
    void initName(QString name, BoardType type, bool loadRemote) override;
    BoardType getBoardType() const;
    /** The path of the board's records, which is its name unless several boards share that. Another one ends the undo.
     */
    void setBoardMoleName(const QString &path);
    QString getBoardMoleName() const { return m_moleName; }
    using ::ZelGraphicsView::setGroupId;
    using ::ZelGraphicsView::setUid;
    /** The board owns its factory. Without one it has the classic services only. */
    virtual void setInterfaceMngr(ZelInterfaceMngr *manager);
    ZelInterfaceMngr *getInterfaceMngr() const { return m_factory; }
    ZelMenuMngr *getMenuMngr() const override;
    ZelWebProxy *getWebProxy() const override;
    ZelStrokeAccelerate *getStrokeAccelerate() const override;
    void setAuthority(bool on);
    void setInClassRoom(bool on);
    /** Of boards that nobody else sees. */
    bool usesLightLook() override;

    // Records (zelgraphicsviewbase_records.cpp)
    /**
     * A record of the path. An empty one clears the board. History is played at once, live records are spread a little,
     * so that the strokes of others grow smoothly. The source is who sent it.
     */
    void receiveData(const QString &path, const QByteArray &record, bool isRealTimeData, quint64 sourceUid = 0);
    void setRemoteData(const QList<QByteArray> &records, bool loading, bool = false);
    /** Everybody is here: what people who left have not finished ends. */
    void startProcessEntryClassroom();

    // Content (zelgraphicsviewbase_documents.cpp). Nothing is cleared for a document that cannot be read.
    /** With send the other boards are cleared, too. */
    virtual void clearAll(bool send);
    void setContextChanged(bool on);
    /** With announce the other boards get the document, too; otherwise only this one shows it. */
    bool read(QByteArray &document, bool showProgress, bool replace, bool announce);
    bool load(const QString &path, bool crypt, bool showProgress);
    void write(QByteArray &out, unsigned int mode, bool = false);
    bool saveFile(const QString &path, unsigned int mode, bool crypt);
    void initContent(QByteArray &document) override;
    /** From now on the board is saved there once a minute, when it has changed and the local user owns it. */
    void setAutoSavePath(const QString &folder, const QString &name, bool crypt);
    QString autosavePath() const { return m_autosavePath; }
    /** Never before it has a path. */
    bool isAutosaveDue();
    void autosaveWbf(bool async = true) override;

    // Tools (zelgraphicsviewbase_tools.cpp). Whatever changes the tool ends what the one before was doing.
    void setBoardToolNew(const BoardToolBase *tool, bool quiet = false, bool *changed = nullptr) override;
    /** Tells the homework marks apart, unlike the tool. */
    PaintMode getCurrentPaintMode() const;
    virtual void setCurrentPaintMode(ZelPainterBase::PaintMode mode);
    LineParam getLineParam() override;
    void setLineParam(ZelPainterBase::LineParam param, bool) override;
    void setLineParameter(int width, QColor colour) override;
    /** The pen that comes next. The one in hand draws on. */
    BoardToolPen *getCurrentDrawTool() override;
    void setCurrentDrawTool(BoardToolPen *tool) override;
    TextParam getTextParam();
    virtual void setTextParam(ZelPainterBase::TextParam param);
    QSizeF getEraserParam();
    /** Erasers have three sizes; the board takes the nearest. */
    virtual void setEraserParam(QSizeF size);
    /** A dot as large as the pen, with a thin rim that shows on any background. */
    static QCursor getChalkCursor(int size, const QColor &colour);
    /** The pointer of the pen in hand. The next pen brings its own. */
    void setCursorDraw(const QCursor &cursor);
    /** The pointer of the homework marks. */
    void setCursorView(const QCursor &cursor);
    void setCursorStyle() override;

    // Pages
    /** Who may not draw turns nobody else's page, and none at all where he may not turn pages. */
    void turnToPage(double pageIndex, bool isSend = false, bool useAnimate = true) override;
    bool turnPageDisabled() override;

    // Pictures (zelgraphicsviewbase_pictures.cpp). Sizes are those on the board; all but the emoji end up selected.
    quint64 getBlackBoardPictureNum() const;
    /** The pixels of all pictures together. */
    double getBlackBoardPixMapAllSize() const;
    void insertItemPixmap(QPoint global, QPixmap picture, QSize size, QString url, bool isFullUrl);
    void insertItemThumPixWithUrl(QPoint global, QPixmap thumbnail, QSize size, QString url, bool isFullUrl);
    void insterItemPixSweepCodeUp(QPoint scene, QPixmap none, QSize size, QString url, bool isFullUrl);
    void insertEmojiItemPixmap(QPoint scene, int code);

    // What the base asks of the widget that a host uses.
    virtual bool isFixedSize();
    virtual QMap<QString, QVariant> getBezierConfig(bool isPressureLine);
    virtual bool isSupportDistancePressLine();
    virtual bool getIsPressureLine();
    virtual bool getIsLeader();
    virtual QString getFontFilePath();
    virtual QString getFontType();
    virtual bool canRedoOrUndo();
    virtual bool isHomeWork();
    virtual void resetShowDilogGlag();
    virtual QPointF getShowTipMaxPoint();

signals:
    void sendData(const QString &path, const QByteArray &record);
    void currentPaintModeChange(ZelPainterBase::PaintMode mode);

public slots:
    virtual void showNickName(ZelPainterBase::ZelXUuid id, QPoint pt);
    virtual void hideNickName(ZelPainterBase::ZelXUuid id);
    /** The stored records follow, for instance those of another group. What they do not tell of is gone. */
    void onStartCopyPath();
    /** The stored records are all here. */
    void onFinshCopyCommandData();
    void slotSelectAll();
    void slotDeleteSelected();
    void slotCopy();
    void slotPaste();

protected:
    bool mayUndo() override;
    /** Ends what a pointer does and lets it leave. Each destructor calls it while its own class is whole. */
    void endOperations();
    /** Puts all that has arrived on the board, at once. */
    void playReceived();

private:
    EraserType getEraser();
    ZelXPixmap *insertPicture(QPointF corner, const QPixmap &picture, QSize size, const QString &url, bool isFullUrl);

    ZelInterfaceMngr *m_factory = nullptr;
    RecordSpreader *const m_liveRecords;
    QString m_moleName;
    /** A document is being read that only this board shows. */
    bool m_isSilent = false;
    QTimer m_autosaveTimer;
    QString m_autosavePath;
    bool m_isAutosaveEnciphered = false;
    /** Null when it is the one that draws. */
    std::shared_ptr<BoardToolPen> m_nextPen;
    QCursor m_drawCursor;
    QCursor m_viewCursor;
};

} // namespace ZelPainterBase
