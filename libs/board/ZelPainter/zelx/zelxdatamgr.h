#pragma once

#include "taskpool.h"
#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QList>
#include <QMutex>
#include <QObject>
#include <QPointer>
#include <QRectF>
#include <QString>

class QDataStream;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelMessageBox;
class ZelXShape;

/**
 * Turns a board into a document and back: files, bytes for the host, autosaves, the clipboard, and the limits on what
 * a board may hold. The view makes one for its scene; the scene owns it. GUI thread only, except that finished
 * autosaves are packed and written by a thread of the manager's own, which holds values and never sees an item.
 */
class ZELPAINTER_EXPORT ZelXDataMgr : public QObject
{
    Q_OBJECT

public:
    /** The parent is the scene. */
    ZelXDataMgr(QObject *parent, ZelGraphicsView *view);
    ~ZelXDataMgr() override;

    /** Waits for the save that is running. Call it before the view goes. */
    void stopTaskPool();
    /** The scene calls both when items leave the board, so that a document being read lets go of them. */
    void removeShape(ZelXShape *shape);
    void clearShapes();

    // Loading adds to the board.
    bool load(QByteArray &data);
    bool load(QString fileName, bool crypt);
    bool isLoading() const { return m_loading; }
    /** Replaces the whole board and leaves its modified flag as it was. Waits while another document is being read. */
    void setPainterContent(QByteArray &data, bool showProgress);
    void addCleanStackForHomework();

    // Saving. The flags choose the size of the pictures: 0 full, 1 as shown, 2 one and a half times as shown.
    bool save(QString fileName, unsigned int flags, bool crypt);
    bool save(QString fileName, QByteArray data);
    void writeToBytes(QByteArray &out, unsigned int flags);
    void getPainterContent(QByteArray &out);

    // What a document says about itself. The board stays as it is.
    void getPainterSize(QByteArray &data, double &width, double &height);
    unsigned short getSkinImageAngle(QByteArray &data);
    bool canClose();

    // The document format.
    void writeWbf(QList<ZelXShape *> &shapes, QByteArray &out, int pageCount, unsigned int flags, QRectF *bounds,
                  bool clipboard);
    bool read(QByteArray &data, bool showProgress);

    // Autosave.
    void autosaveWbf(bool async);
    bool saveAsync(QList<ZelXShape *> shapes, QString tempPath, QString finalPath, unsigned int flags, bool async,
                   bool crypt);
    void loadAutosavedWbf();
    /** Removes autosaved boards that are older than seven days. */
    void deleteAutoSavedWbf();
    QString autosaveFileName(bool temp, QString boardName, quint64 number);
    QString defaultSaveFilePath();
    bool isDiskSpaceLow(QString path);

    // Limits.
    /** Whether the board's pictures and this many pixels more are too much for the class. */
    bool isImageOverSize(double newPixels, unsigned int sizeMode);
    void setSmallBoardPixelLimit(double pixels) { m_smallBoardPixelLimit = pixels; }
    bool checkItemExceed(ZelXShape *shape, int &code, ZelGraphicsView *view);

signals:
    void beginLoadWbf();
    void endLoadWbf();
    void signalClearBoard();

public slots:
    void slotCopy();
    void slotPaste();
    void slotSelectAll();
    void slotClear();
    void slotDelete();
    void slotOpen();
    void onOpenWbfAccept(QString fileName);
    void onOpenWbfFile(QString fileName, bool updateRecentPath);
    void onOpenWbfFile(QString fileName);
    void onOpenWbfUrl(QString fileKey, qulonglong ownerId, QString fileUrl, QString wbfName);
    void onOpenWbfUrl(qulonglong ownerId, QString fileUrl, QString wbfName);
    void onDownloadWbfFinished();
    void onDownloadWbfError(int errorCode, QString errorString);
    void clearWidget();
    void setAutoSave(bool isAutoSave);

private:
    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    bool m_loading = false;
    bool m_autosaveEnabled = false;
    ZelXColor m_documentColor;
    double m_smallBoardPixelLimit = 10000000;
    TP::TaskPool m_pool{1};
};
