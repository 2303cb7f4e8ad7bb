#pragma once

#include "zelpainterglobal.h"
#include "zelx/taskpool.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QList>
#include <QMutex>
#include <QObject>
#include <QPointer>
#include <QRectF>
#include <QString>

#include <atomic>
#include <deque>
#include <functional>
#include <future>
#include <memory>

class FileDownloader;
class QFileDialog;
class QPixmap;
class WbfReader;
struct WbfDocument;
struct WbfHeader;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelMessageBox;
class ZelMix;
namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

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

    // Loading adds to the board. The event loop runs meanwhile, so hold this object and the view in a QPointer.
    bool load(QByteArray &data);
    bool load(QString fileName, bool crypt);
    bool isLoading() const { return m_loading; }
    /** Replaces the whole board and leaves its modified flag as it was. Waits while another document is being read. */
    void setPainterContent(QByteArray &data, bool showProgress);
    void addCleanStackForHomework();

    // Saving. The flags choose the size of the pictures: 0 full, 1 as shown, 2 one and a half times as shown.
    bool save(QString fileName, unsigned int flags, bool crypt);
    bool save(QString fileName, QByteArray data);
    /** The file has the new content or, when this is false, keeps the old. */
    static bool replaceFile(const QString &fileName, const QByteArray &bytes);
    void writeToBytes(QByteArray &out, unsigned int flags);
    void getPainterContent(QByteArray &out);

    // What a document says about itself. The board stays as it is. Documents of the versions 13 to 15 come back as
    // version 30, so that the host's next step needn't convert them again.
    void getPainterSize(QByteArray &data, double &width, double &height);
    unsigned short getSkinImageAngle(QByteArray &data);
    bool canClose();

    // The document format.
    void writeWbf(QList<ZelXShape *> &shapes, QByteArray &out, int pageCount, unsigned int flags, QRectF *bounds,
                  bool clipboard);
    bool read(QByteArray &data, bool showProgress);

    // Opening. A document is opened and accepted before anything on the board changes, and then loaded as it is: no
    // document is unpacked or converted twice.
    using OpenedDocument = std::shared_ptr<const WbfDocument>;
    /** Null when these bytes are no document that the board reads. The log says so. */
    OpenedDocument openDocument(const QByteArray &data) const;
    bool load(const OpenedDocument &document);
    /** Without the limits for pictures. */
    bool readDocument(const WbfDocument &document, bool showProgress);
    /** Whether the board has changed since its latest autosave. Saves of the user do not count. */
    bool isAutosaveDue() const;
    /** The document is on the board, whose save comes straight after. */
    bool hasJustRead() const { return m_hasJustRead; }
    /** False while another document is being read. */
    bool canLoad() const;
    /** At once, or when the documents that came before are read. */
    void inTurn(std::function<void()> open);
    /** Whether items of the latest document were left out. Saving the board would lose them. */
    bool hasLeftOutItems() const { return m_hasLeftOutItems; }
    /** Null when the file is no document, after a message to the user. */
    OpenedDocument readAcceptedFile(const QString &fileName);
    /** The document waits for onOpenWbfFile, which comes by way of the widget. */
    void prepareToOpen(const QString &fileName, const OpenedDocument &document, bool clearsBoard);
    /** Whether to clear the board for a document: Yes, No, or Cancel when the user closes the question. */
    int askClearBeforeOpen();
    bool isAskingToClear() const;
    /**
     * Nobody can switch off the question before several pages are cleared, and none that is out of sight loses selected
     * items without one.
     */
    void askForPages() { m_asksForPages = true; }
    /** Deletes at once, or when the user agrees. */
    void deleteAfterQuestion(const QList<ZelXShape *> &items, const std::function<void()> &deleteItems);

    // Autosave.
    /** The kinds of lesson that differ in what becomes of the board. */
    enum LessonType : int { SavedByUserOnly = 1, OwnLesson = 2, SavedFromTheStart = 3 };
    /** 0 without a classroom. */
    static int lessonType();
    /** From then on the boards of a lesson are saved. */
    static bool isLessonEnding(qint64 now);
    void autosaveWbf(bool async);
    bool saveAsync(QList<ZelXShape *> shapes, QString tempPath, QString finalPath, unsigned int flags, bool async,
                   bool crypt);
    void loadAutosavedWbf();
    /** Removes autosaved boards that are older than seven days. */
    void deleteAutoSavedWbf();
    static QString autosaveFileName(bool temp, QString boardName, quint64 number);
    /** The name of boards that are kept for the next start. */
    static QString boardEditorName();
    /** The file of a class's board, whatever the lesson is called. */
    static QString lessonFileName(const QString &lesson, quint64 classroomId);
    QString defaultSaveFilePath();
    bool isDiskSpaceLow(QString path);

    // Limits.
    /** Why something did not get onto the board. */
    enum Refusal : int { TooManyPixels = 1001, BrokenCopy = 1002, ForeignCopy = 1003, TooManyItems = 1004 };
    /** Whether the board's pictures and this many pixels more are too much for the class. */
    bool isImageOverSize(double newPixels, unsigned int sizeMode);
    /** The pixels of all pictures together, with the background. */
    double countPixels(unsigned int sizeMode) const;
    bool checkItemExceed(ZelXShape *shape, int &code, ZelGraphicsView *view);

signals:
    void beginLoadWbf();
    void endLoadWbf();
    void signalClearBoard();
    /**
     * The board of the last start is here, if one was kept. What could not be read whole lies in a file that nothing
     * overwrites; without one the name is empty.
     */
    void autosavedWbfLoaded(const QString &unreadable);
    /** The disk has taken no copy. The timer tries again. */
    void autosaveFailed();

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
    /** The document being read. Items that leave the board meanwhile leave these lists, too. */
    struct Reading
    {
        QList<ZelXShape *> shapes;
        QList<ZelXShape *> groups;
        bool boardCleared = false;
        bool hasLeftOutItems = false;
        /** Its items have short records and numbers. */
        bool isCompact = true;
        int points = 0;
    };
    struct PreparedFile
    {
        QString name;
        OpenedDocument document;
        bool clearsBoard = false;
    };
    /** What the class hears of a document. */
    struct Origin
    {
        qint32 source = 0; // a ZelGraphicsScene::WbfFileSourse
        QString key;
        QString location;
        QString name;
        quint64 ownerId = 0;
    };
    /** All that the saving thread needs. */
    struct SaveJob
    {
        QByteArray innerBlock;
        QString tempPath;
        QString finalPath;
        ZelMix *mix = nullptr;
        bool crypt = false;
        int synchronousSaves = 0;
        quint64 changeCount = 0;
    };

    /** Tells the user which limit of the board is reached. */
    using Warning = void (ZelPainterBase::ZelPainter::*)();

    ZelMix *mixService() const;
    void warnOverSize();
    void warnOfProblem();
    void refuseFile(const char *textId);

    void clearBoard();
    void ask(const char *textId, bool canBeSwitchedOff, const std::function<void()> &then);

    void openNext();
    void replaceContent(QByteArray data, bool showProgress);
    void openChosenFile(const QString &fileName);
    void openWbfFile(const QString &fileName, bool updateRecentPath);
    PreparedFile takePreparedFile(const QString &fileName);
    bool isBoardFile(const QString &fileName);
    OpenedDocument acceptContent(const QByteArray &content);
    void showDocument(const OpenedDocument &document, bool clearsBoard, const Origin &origin);
    void sendAnew();
    bool reserveDownload();
    void startDownload(const Origin &origin, bool clearsBoard);
    void openDownload(const QByteArray &content);
    int askClearForDownload();
    void endDownload();

    static bool readOuterLayer(WbfReader &reader, bool &packed);
    bool unpackOuterLayer(const QByteArray &data, QByteArray &inner) const;
    bool putOnBoard(const WbfDocument &document, bool showProgress);
    bool readZippedData(const WbfDocument &document, bool showProgress);
    static void reserveItemIds(ZelGraphicsView *view);
    void linkReadGroups(Reading &reading);
    bool sendRead(Reading &reading, const QPointer<ZelGraphicsView> &view);
    void settlePages(const WbfDocument &document, double usedHeight, double shownPage);
    void readRecords(const WbfDocument &document, const QPointer<ZelGraphicsView> &view);
    ZelXShape *readItem(WbfReader &reader, double scale);
    bool runEventLoop(const QPointer<ZelGraphicsView> &view);
    bool takesBackground(const WbfHeader &header) const;
    void readBackground(const QByteArray &record);
    void addReadShape(ZelXShape *shape, int baseLayer, ZelGraphicsView *view);
    // Documents of the versions before 50
    static bool openOldDocument(WbfDocument &document);
    ZelXShape *readOldItem(WbfReader &reader, quint16 version);

    /** Empty when the board cannot be stored. */
    QByteArray writeInnerBlock(const QList<ZelXShape *> &shapes, int pageCount, unsigned int flags, bool clipboard);

    // Limits
    double pixelLimit() const;
    int findExceeded(const ZelXShape *shape, double pixels, Warning &warning) const;

    // The clipboard
    struct CopySource;
    static constexpr double PasteStep = 20;
    void copyToClipboard();
    void pasteFromClipboard();
    int pasteHere(const QByteArray &wbfData, const QByteArray &sceneData, Warning &warning);
    int readCopies(WbfReader &reader, int count, const ZelXShape::TransMatrix &place, Warning &warning);
    ZelXShape::TransMatrix placeCopies(const WbfHeader &header, const CopySource &source);
    QPointF nextPasteShift(const QRectF &first);
    QList<ZelXShape *> sendCopies(Reading &copies);
    void pastePicture(QPixmap picture, const QByteArray &source);
    void pasteText(const QString &text);
    ZelXShape *createTextItem(QPointF position, const QString &text);
    void finishPaste(const QList<ZelXShape *> &items);

    static QByteArray wrapInnerBlock(const QByteArray &inner, ZelMix *mix);
    static void sortByLayer(QList<ZelXShape *> &shapes);
    static bool encipher(ZelMix *mix, QByteArray &bytes);
    static bool readFile(const QString &fileName, QByteArray &bytes);
    static bool moveFile(const QString &from, const QString &to);
    QString restore(const QString &fileName);
    bool runSaveJob(const SaveJob &job);

    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    bool m_loading = false;
    bool m_hasLeftOutItems = false;
    bool m_autosaveEnabled = false;
    bool m_asksForPages = false;
    /** The autosave that follows is the document reader's. */
    bool m_hasJustRead = false;
    ZelXColor m_documentColor;
    Reading *m_reading = nullptr;
    // How often the clipboard was pasted as it is now: steps downwards, and how often they began anew
    int m_pasteSteps = 0;
    int m_pasteRows = 0;
    std::deque<std::function<void()>> m_waiting;
    QList<PreparedFile> m_preparedFiles;
    QPointer<QFileDialog> m_openDialog;
    QPointer<ZelMessageBox> m_clearBox;
    /** From the question before a download until its document is on the board. */
    QPointer<FileDownloader> m_downloader;
    Origin m_downloadOrigin;
    bool m_downloadClearsBoard = false;
    /** How many the scene had counted when the user chose that. */
    quint64 m_downloadChanges = 0;
    /** Guards the files that both threads write. Held for as long as the disk takes: autosaves never wait for it here.
     */
    QMutex m_writeLock;
    /** An autosave gives way to a save that the user made since. Counted under the lock. */
    std::atomic<int> m_synchronousSaves{0};
    std::future<bool> m_latestAutosave;
    /** How many changes the scene had counted when the board in its file was written. */
    quint64 m_autosavedChanges = 0;
    TP::TaskPool m_pool{1};
};
