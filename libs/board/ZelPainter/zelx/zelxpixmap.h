#pragma once

#include "zelx/sizecalculators.h"
#include "zelx/zelxlinearshape.h"

#include <QGraphicsPixmapItem>
#include <QJsonObject>

#include <memory>

class PictureDecoder;
class PixmapPrivate;
class ZelXImageHandler;

namespace ZelPainterBase {
class ZelWebProxy;
} // namespace ZelPainterBase

/**
 * A picture on the board, a sticker, a homework mark, or the picture behind every item.
 *
 * A picture keeps its encoded bytes: records, uploads and documents all use them. One that came as bytes is decoded
 * when it is painted, and away from the board it has nothing else, because undo may keep it for a long time. A large
 * picture travels small at first; the others get the rest when its upload has ended, through the cloud storage or,
 * without one, through the channel.
 *
 * One class over several sources: the item itself (zelxpixmap.cpp), its size (_resize), its image bytes (_bytes), what
 * is decoded of them (_pixels), its records (_records), uploads and downloads (_transfer) and the background (_skin).
 */
class ZELPAINTER_EXPORT ZelXPixmap : public ZelXLinearShape, public QGraphicsPixmapItem
{
    Q_OBJECT

public:
    /** What a picture stands for. In records a sticker has its own code, from 101 on, in place of the kind. */
    enum Kind : quint32 {
        KindGoodMark = 2,
        KindBadMark = 3,
        KindPicture = 101,
        KindEmoji = 102,
        KindRightMark = 200,
        KindWrongMark = 201,
        KindHalfRightMark = 202
    };

    /** A new picture with an id of its own. Null for a scene without a view. */
    static ZelXPixmap *create(ZelGraphicsScene *scene);

    explicit ZelXPixmap(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXPixmap() override;

    // What a new item becomes. The position is its top left corner in the scene.
    void setPixmapInfo(const QPixmap &pixmap, QPointF position, double scale, const QString &url, bool isFullUrl);
    /** The picture comes from its address; the item has its size already. */
    void setRemotePixmap(QSize size, QPointF position, double scale, const QString &url, bool isFullUrl);
    /** Shown in this size, however many pixels it has. */
    void setCutPixmap(const QPixmap &pixmap, QSize size, QPointF position);
    void setEmoji(quint16 code, QPointF position);

    quint32 getPixmapKind() const { return m_kind; }
    /** Whatever a teacher stamps onto the work. */
    bool isMark() const;
    PixmapPrivate *getPixmapPrivate() const { return m_pixmapPrivate; }
    /** False when it has nothing to show and nothing is on its way. */
    bool hasContent() const;
    /** The pixels that the picture has when it is stored in this Board::WbfSaveMode. */
    double getSavedPixelCount(unsigned int sizeMode) const;
    /** Makes now what its first record needs. Meant for those who read many pictures and send them together. */
    void prepareRecord() const;

    // Its pixels
    /**
     * The whole picture, decoded for the caller where the board needs less of it. Of one that is larger than anybody
     * inserts, only what the board shows.
     */
    QPixmap pixmap() const;
    /** Of the whole picture, however much of it is decoded. */
    QSize getPictureSize() const { return m_size; }
    /** The picture as a file. Empty while there are only pixels. */
    QByteArray getFile() const { return m_encoding.bytes; }
    /** Whether all boards can read the file, and it is not much larger than its picture needs. */
    static bool canKeep(const QByteArray &file, QSize size);
    /** In an image of the board that has so many pixels to a scene unit. */
    QSize getShownSize(double scale) const;
    /** Whether more is to be decoded before it can be shown in this size. */
    bool lacksPixels(QSize shown) const;
    /** What was decoded to be shown in this size. Null when that was not possible. */
    void takePixels(const QPixmap &pixels, QSize shown);
    /** They can be decoded again. */
    bool canDropPixels() const { return !m_encoding.bytes.isEmpty(); }
    void dropPixels();
    /** Grows with each paint event. */
    quint64 getLastSeen() const { return m_lastSeen; }

    // The cloud storage
    /** The full address of the picture, empty when it has none. */
    QString getPixmapUrl() const;
    /** The address that is to bring the picture, or the id of its file. Empty when nothing is on its way. */
    QString getAwaited() const;
    /** Takes what lies at the address in place of what is shown. */
    void downloadPixmapFromCos();
    /** Ends in uploadFinish. With resend the other boards are told of the address then. */
    void startUpload(bool resend);
    /** While it is false, the other boards wait for the rest of the picture's records. */
    bool isUploadFinished() const override { return m_uploadFinished; }
    /** Once for each upload: the others get the address or, without one, the whole picture. */
    void sendRest();

    // As the board's background.
    void setSkinInfo(const QJsonObject &info);
    void setSkinInfoWithPixmap(const QJsonObject &info, const QPixmap &pixmap);
    QJsonObject getSkinInfo() const;
    quint16 getSkinImageAngle() const { return m_angle; }
    QPixmap getSkinOriginImage() const;
    void encodeSkin(QDataStream &stream);
    /** Reads a background record after its length. */
    void decodeSkin(QDataStream &stream, bool apply);

    ZelXShape *clone() override;
    void updateGeometry() override;
    void onViewModeAndTypeChanged() override;
    bool canSelect() override;
    bool canDelete() override;
    bool canResize() override;
    bool canCopy() override;
    bool canRotate() override;
    void drawPt(QPointF point, bool flag, bool realTime) override;
    void drawEnd() override;
    /** A picture has no pen. */
    void setDrawPen(int, const ZelXColor &, const QVector<double> &) override {}
    /** A homework tool stamps its mark. */
    QPointF takePress(QPointF press, Qt::KeyboardModifiers modifiers) override;
    /** None: a picture doesn't grow under the pointer. */
    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;

    QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale) override;
    QByteArray calcuSize(QPointF point, bool compact, bool freeScale) override;
    QByteArray startScale(bool compact) override;
    QByteArray scaleBy(double factor, bool compact) override;
    QByteArray getGeometryData(bool compact) override;
    void setBoxGeometry(bool on) override;
    void setGeometryData(const QByteArray &data, bool compact) override;

    void deserialize(QDataStream &stream) override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;
    void decodeDrawing(QDataStream &stream) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

signals:
    void uploadFinish(bool result);

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;
    void announceGeometryChange() override { prepareGeometryChange(); }
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

private:
    /** How the picture travels in records. */
    enum DataMode : quint8 { DataImage = 0, DataFile = 3, DataFigure = 4, DataUrl = 10 };

    /** What is decoded. Without pixels of its own, those of the picture before may still stand in for it. */
    enum PixelState : quint8 { NoPixels, ShrunkPixels, WholePixels, BrokenPixels };

    struct Encoding
    {
        QByteArray bytes;
        int width = 0;
    };

    QRectF sceneBox() const { return QRectF(m_originX, m_originY, m_width, m_height); }
    void setBox(const QRectF &box);
    /** A mark for the whole work. Right and wrong marks stand beside single answers. */
    bool isGrade() const { return m_kind < 100; }
    bool mayTouchMarks() const;
    /** The compiled-in picture of a sticker or mark. */
    QString figurePath() const;

    // zelxpixmap_resize.cpp
    QSizeF smallestSize() const;
    QByteArray writeGeometry(const QRectF &box, bool compact) const;
    QByteArray keepGeometry(QPointF corner1, QPointF corner2, bool compact);
    static bool isUsableBox(const QRectF &box);

    // zelxpixmap_bytes.cpp
    /** The bytes are those of this very picture, or none. */
    void showPicture(const QPixmap &pixmap, const QByteArray &bytes = QByteArray());
    /** What is shown already is not decoded again. False for bytes that are no picture. */
    bool showBytes(const QByteArray &bytes);
    bool showAtOnce(const QByteArray &bytes);
    void makeAnew();
    void setFile(QSize size, const QByteArray &bytes);
    void noteFileSize();
    int getSavedWidth(unsigned int sizeMode) const;
    QByteArray makeFile(int width) const;
    QByteArray getPixmapData(unsigned int sizeMode) const;
    QByteArray getZippedPixmapData(const QByteArray &whole) const;
    bool needsUpload(const QByteArray &whole) const;

    // zelxpixmap_pixels.cpp
    PictureDecoder *decoder() const;
    void setPixels(const QPixmap &pixels, PixelState state);
    QPixmap pixelsFor(const QPainter &painter, const QWidget *widget);
    QSize moderateSize() const;
    void rest();

    // zelxpixmap_records.cpp
    qint16 figureCode() const;
    void setFigure(qint16 code);
    QByteArray urlJson() const;
    void setUrlJson(const QByteArray &json);
    QRectF readBox(QDataStream &stream, const TransMatrix &m) const;
    void writeBox(QDataStream &stream, const QRectF &box) const;

    // zelxpixmap_transfer.cpp
    ZelPainterBase::ZelWebProxy *webProxy();
    QString fullAddress(const QString &path) const;
    void setUrl(const QString &url, bool isFullUrl);
    bool hasFullPicture() const;
    void uploadEncodedImage(const QByteArray &bytes, bool resend);
    void onProxyUpload(const QString &request, bool isStored, const QString &url);
    void finishUpload(const QString &url);
    void fetchPicture();
    void fetch(const QString &address);
    void onProxyDownload(const QString &request, bool isHere, const QByteArray &bytes);
    void stopFetching();
    void onFinishDownload(const QByteArray &bytes);
    void takeDownload(const QImage &picture, const QByteArray &file);
    void onDownloadError();
    void endDownload(bool isShown);

    // zelxpixmap_skin.cpp
    void becomeSkin();
    void setSkinFile(const QString &fileId, const QString &url);
    void takeSkinInfo(const QJsonObject &info);
    void showSkin(const QPixmap &picture);
    void turnSkin(quint16 shownAngle);
    void requestSkinUrl();
    void onSkinUrl(const QString &fileId, const QString &path);
    void fetchSkin();
    void retrySkin();
    void decodeSkinFile(QDataStream &stream, bool apply);

    quint32 m_kind = KindPicture;
    quint16 m_emojiCode = 0;
    PixmapPrivate *m_pixmapPrivate;
    /** Means something to other boards only: it goes back as it came. */
    quint8 m_carriedByte = 0;

    PixmapSizeCalculator m_sizeCalculator;
    QByteArray m_geometryData;

    QSize m_size;
    /** The whole picture, the one that was stored last in another width, and the one that travels first. */
    mutable Encoding m_encoding;
    mutable Encoding m_savedEncoding;
    mutable Encoding m_firstEncoding;
    QPixmap m_pixels;
    PixelState m_pixelState = NoPixels;
    /** For which the shrunk pixels were made. */
    QSize m_shownSize;
    quint64 m_lastSeen = 0;
    /** It has left the board, and only a step back needs it. */
    bool m_isResting = false;

    QString m_url;
    bool m_isFullUrl = false;
    /** The address whose picture is shown, and the one that is being fetched. */
    QString m_shownUrl;
    QString m_requestedUrl;
    std::unique_ptr<ZelXImageHandler> m_imageHandler;
    /** Only the last request of each kind counts. */
    QString m_uploadRequest;
    QString m_downloadRequest;
    bool m_uploadFinished = true;
    bool m_resendAfterUpload = true;

    bool m_isSkin = false;
    QString m_fileId;
    QString m_skinUrl;
    quint16 m_angle = 0;
    /** As it was downloaded, not turned. */
    QPixmap m_skinOrigin;
    bool m_skinUrlRetried = false;
    bool m_isSkinUrlWanted = false;
};
