#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QHash>
#include <QImage>
#include <QObject>
#include <QPointer>
#include <QSize>

#include <functional>

class QRectF;
class ZelGraphicsScene;
class ZelXPixmap;

/**
 * Decodes the pictures of one board when they are painted, and bounds the pixels that they hold together: a small
 * document or record can name more than the memory takes. One picture is decoded after the other, on a thread that all
 * boards share. Owned by the image handler, used on the GUI thread.
 */
class ZELPAINTER_EXPORT PictureDecoder : public QObject
{
    Q_OBJECT

public:
    /** Pictures with more pixels are never decoded whole for the board. */
    static constexpr qint64 LargePicture = 12000000;
    /** More than anybody inserts. Decoding would hold the program up, so nobody waits for it. */
    static constexpr qint64 SlowPicture = 6000000;

    explicit PictureDecoder(ZelGraphicsScene *scene, QObject *parent);

    static qint64 pixelsIn(QSize size) { return qint64(size.width()) * size.height(); }

    /** What a picture has decoded now. With 0 it is forgotten. */
    void setHeld(ZelXPixmap *picture, qint64 pixels) { m_pixels.set(picture, pixels); }
    qint64 getHeld() const { return m_pixels.total; }
    /** How large its file is, shown or not. With 0 it is forgotten. */
    void setFileSize(ZelXPixmap *picture, qint64 bytes) { m_bytes.set(picture, bytes); }
    /** Whether the board can still be kept and saved with a file of this size for the picture. */
    bool hasRoomFor(ZelXPixmap *picture, qint64 bytes) const;
    /**
     * In which size the picture is to be decoded when it is shown in this one. Others off the page make room for it.
     * Empty when there is none.
     */
    QSize findSize(ZelXPixmap *picture, QSize shown);

    /** The picture gets its pixels soon, if there is room. */
    void request(ZelXPixmap *picture, QSize shown);
    /**
     * Calls the function once the pictures in that part of the board have their pixels for an image of this scale, as
     * far as there is room: at once if they have them already, and never when the context has gone.
     */
    void prepare(const QRectF &part, double scale, QObject *context, const std::function<void()> &then);
    /** Whether nobody notices when a picture of this size is decoded at once. */
    bool isQuick(QSize size) const;
    /** What that has taken, in this turn of the event loop. */
    void addSpent(qint64 msec);

    /** On any thread. The picture becomes a pixmap without further work, which would take long for large ones. */
    static QImage decode(const QByteArray &file, QSize max, bool applyOrientation);
    struct Result
    {
        QImage image;
        /** The same picture as a file, where somebody wants that. */
        QByteArray file;
    };
    /**
     * Decodes beside the GUI thread, after all that others have asked for, and takes the result on it. Nothing is taken
     * when the context has gone.
     */
    static void decodeAside(QObject *context, const std::function<Result()> &decode,
                            const std::function<void(const Result &)> &take);

private:
    /** What pictures take, each and together. */
    struct Tally
    {
        void set(ZelXPixmap *picture, qint64 amount);
        QHash<ZelXPixmap *, qint64> amounts;
        qint64 total = 0;
    };

    struct Request
    {
        QPointer<ZelXPixmap> picture;
        QSize shown;
    };

    void decodeNext();
    void dropUnseenRequests();
    void prepareNext(QList<Request> missing, const QPointer<QObject> &context, const std::function<void()> &then);
    bool decodeSome(QList<Request> &requests, const std::function<void()> &done);
    bool makeRoom(qint64 pixels, ZelXPixmap *forPicture);

    ZelGraphicsScene *m_scene;
    Tally m_pixels;
    Tally m_bytes;
    /** In the order in which they were painted. */
    QList<Request> m_requests;
    bool m_isDecoding = false;
    qint64 m_spent = 0;
};
