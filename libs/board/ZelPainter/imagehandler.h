#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QList>
#include <QObject>
#include <QPixmap>
#include <QQueue>
#include <QStringList>

#include <functional>
#include <vector>

class ImageDownloader;
class PictureDecoder;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXPixmap;
class ZelXShape;

/**
 * Places pictures on the board: from files, from pixels of the host, from the screen and the camera, and from
 * addresses. It asks whether the board may take the picture, finds a size and a place, tells the class and selects what
 * is new. One per scene, which is its parent. GUI thread only.
 *
 * imagehandler.cpp holds what starts from pixels or from one file, imagehandler_files.cpp the lists and the addresses.
 */
class ZELPAINTER_EXPORT ImageHandler : public QObject
{
    Q_OBJECT

public:
    enum Result : int {
        Inserted = 0,
        NoPicture = 1,
        /** The board holds as many pixels as it may. The user was told. */
        TooManyPixels = 2,
        Refused = 3
    };

    static constexpr int MostHomeworkPictures = 5;

    explicit ImageHandler(QObject *parent);

    /** Decodes the board's pictures, wherever they came from. */
    PictureDecoder *getDecoder() const { return m_decoder; }

    // Each answers a Result.
    /** Where there is no such file, the text is taken for an address, and the picture comes later. */
    int insertImageFile(const QString &path, bool cut);
    /** The pixmap is shrunk when it is larger than the board takes. Mode 1 is for pictures of the material library. */
    int insertPixmap(QPixmap &pixmap, ZelXPixmap *&item, int mode, QString url, bool isFullUrl);
    int insertPixmapBySource(QPixmap &pixmap, ZelXPixmap *&item, PixmapSource source, QString url, bool isFullUrl);
    int insertCutPixmap(QPixmap &pixmap, QSize size, QPointF position);
    int insertCameraPixmap(QPixmap &pixmap);
    /** In drags and on the clipboard: what the source of a picture says of it, as JSON. */
    static QString sourceFormat() { return QStringLiteral("Zel_RichImage_Format"); }
    /** Whether the picture beside it only stands for the one at its address. */
    static bool isThumbnail(const QByteArray &json);
    /** A picture out of a web page or a chat, with what its source says of it. It may come a little later. */
    void insertRichImage(const QPixmap &picture, const QByteArray &json);
    /** Gives the address that the source names, or an empty one. It may have to ask the cloud. */
    static void findAddress(const QByteArray &json, QObject *context, const std::function<void(const QString &)> &use);
    /** Null when the file is no picture. A large one is made smaller. */
    static QPixmap readFile(const QString &path, QSize max);
    /** Whether that takes so long that nobody should have to wait for it. */
    static bool isSlow(const QString &path, QSize max);

    /** At this place and scale, whatever the board's limits say. */
    bool insertZelPixmap(QPixmap &pixmap, QPointF &position, double scale, ZelXPixmap *&item, QString url,
                         bool isFullUrl);
    void insertGrabbedPixmap(QPixmap &pixmap, QSize size);
    void insertEmoji(short code);

    /** Up to six addresses without scheme, with the pictures' sizes. They share the visible part of the board. */
    bool insertImages(const std::vector<std::pair<QString, QSize>> &images, QList<ZelXShape *> &inserted);
    bool insertRemotePixmap(QSize size, QRectF cell, QList<ZelXShape *> &inserted, QString address, bool isFullUrl);
    void showInsertImageDialog();
    /** Tells the user which files could not be inserted. */
    void reportBrokenFiles(const QStringList &paths);
    /** Tells the user that there is no picture at an address. The board may be gone afterwards. */
    void reportNoPicture();

    /** False, and a warning to the user, when the board can't take a picture of so many pixels. */
    bool checkPixmapCapacity(double pixels);
    static void fitToMaxSize(QPixmap &pixmap, QSize max);
    /** How much smaller than its pixels a picture of the material library is shown. */
    static double libraryScale(QSizeF size);
    /** Pieces of the screen are shown as large as they were, within limits. */
    static QSize cutSize(QSize size);
    /** How much smaller one of several photos is shown in its share of the board. One with a short side is not. */
    static double photoScale(QSize photo, QSize room);
    /** Columns and rows in which several photos share the board. */
    static QSize photoGrid(int count);
    /** Each new picture or sticker lies a little beside the one before it. In view pixels. */
    static QPoint cascadeOffset(int count);
    QPointF nextCascadePos();
    QPointF nextCenteredPos();
    void fitToPage(QSizeF size, double &scale, QPointF &corner) const;

    /** Puts a new picture on top of everything, on all boards, and selects it. */
    void place(ZelXPixmap *item);
    /**
     * Selects new items, so that they can be moved at once. The tool comes back with the next press beside them. While
     * a pointer is down on the board nothing happens, or the stroke under it would end.
     */
    void selectInserted(const QList<ZelXShape *> &items);
    /** For pictures that come long after they were asked for: nothing is selected while somebody writes. */
    void takeLate(const std::function<void()> &take);

signals:
    /** The end of an insertion, whether or not there was anything to insert. */
    void cutPictureFinished();

public slots:
    void onOpenImageFiles(QStringList fileList);
    void currentPageChanged(double page);

private:
    ZelGraphicsView *view() const;
    bool isHomeworkFull() const;
    bool isForbiddenInClass() const;
    bool isOverPixelLimit(double newPixels) const;
    int admit(QPixmap &pixmap) const;
    static QPixmap readReduced(const QString &path, QSize max);
    void startFileList();
    void insertNextFile();
    void endFileList(const QStringList &files);
    void startNextList();
    void activateBoard();

    ImageDownloader *downloader();
    void onDownloadImageFinished(const QImage &picture);
    void insertWithAddress(const QPixmap &picture, const QString &url, bool isThumbnail);

    ZelGraphicsScene *m_scene;
    PictureDecoder *m_decoder;
    int m_cascadeCount = 0;
    int m_centredCount = 0;

    /** Chosen files. The first list is being worked off. */
    QQueue<QStringList> m_fileLists;
    int m_nextFile = 0;

    /** Made for the first address. */
    ImageDownloader *m_downloader = nullptr;
    bool m_isReporting = false;
    bool m_isLate = false;
};
