#pragma once

#include "zelgraphicsview.h"

#include <QList>

class MoleDataManager;
class QMouseEvent;

/**
 * The classic board, as a host embeds it: the view with the operations that are called from outside, such as naming the
 * board, the drawing authority and the autosave. Pictures and paging stand in sources of their own.
 */
class ZELPAINTER_EXPORT ZelPainter : public ZelGraphicsView
{
    Q_OBJECT

public:
    ZelPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
               bool pinScrollBars, unsigned char deviceCode);
    ~ZelPainter() override;

    /** Names the board and starts it. Once, right after construction. */
    void initName(QString name, BoardType type, bool loadRemote) override;
    void setSceneName(const QString &name) override;
    void setIsOnline(bool online) override;
    void setIsSupportUnlock(bool on) override;
    void setCustomStyleSheet(QString sheet) override;
    void stopRecvData() override;
    void setStopSaveWbf(bool on) override { m_isSaveStopped = on; }
    /** What a tool bar shows: while the pen's button holds the view tool, the tool that comes back. */
    BoardToolBase *getBoardToolNewSelected() override;
    void disableTabletPenRightButton() override;
    /** Replays events that the host kept. They stay the caller's. */
    void processStoredMouseEvent(const QList<QMouseEvent *> &events);
    int regMoleCallback();
    int unRegMoleCallback() override;
    void setUsingOneCacheFolder() {}
    /** The factors of all eraser cursors of this program. */
    static void setPainterCursorScale(double x, double y) { m_painterCursorScale.setScale(x, y); }

    // What was drawn on the pages of a courseware (zelpainter.cpp). See MoleDataManager.
    /** Forgets what has arrived and was not played yet. */
    void clearQuene() override;
    QString createPptMoleDataDir(QString fileId) override;
    void loadPptCacheMoleData(QString path) override;
    void clearPptMoleCacheDir() override;
    static void clearAllPptMoleCacheDir();
    void clearPaths() override;

    /** Nothing happens without a classroom. */
    void openFile(QString path, bool askReplace) override;

public slots:
    // Pictures, as the host asks for them by name. Each form answers in its own way.
    /** A file, or a picture from an address where there is no such file. False when it was inserted. */
    bool imageRequested(QString filename, bool emitSignal = true) override;
    /** Any picture, which comes beside the one before. Always true. */
    bool imageRequested(QPixmap *pixmap, bool emitSignal = true, QString url = QString(),
                        bool isFullUrl = true) override;
    /** Any picture, at this place of the board. True when it was inserted. */
    bool imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale = 1.0, QString url = QString(),
                        bool isFullUrl = true) override;
    /** Only pictures with PixmapSourceLibrary. Others are not inserted: use the first forms. False unless it fails. */
    bool imageRequested(QPixmap &pixmap, PixmapSource source = PixmapSourceDefault, QString url = QString(),
                        bool isFullUrl = true) override;
    /** Up to six pictures of the file server by path and size. They share the page. Always false, even so. */
    bool imageRequested(std::vector<std::pair<QString, QSize>> images) override;
    /** Always true. */
    bool imageCameraRequested(QPixmap &pixmap, bool emitSignal = true) override;
    void emojiRequested(short code) override;

    // Page buttons and edit buttons of the host (zelpainter_pages.cpp). Who may not draw turns nothing.
    void turnToFirstPage();
    void turnToLastPage();
    void turnToPrevPage() override;
    void turnToNextPage() override;
    void turnToPageRequested(double pageIndex) override;
    double currentPageIndexRequested() override;
    void undoRequested();
    void redoRequested();

    void onWbfPathChanged() {}
    void setPainterEnable(bool value) override;
    bool isPainterEnable();
    void autosaveWbf(bool async = true) override;

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    MoleDataManager *slideCache() const;
    double pageStep();
    static void endInsertion(const QPointer<ZelPainter> &board, bool emitSignal);

    void onButtonMotionPressed();
    void onButtonMotionReleased();

    int m_autosaveTimerId = 0;
    bool m_isSaveStopped = false;
};
