#pragma once

#include "zelx/sizecalculators.h"
#include "zelx/zelxlinearshape.h"

#include <QGraphicsPixmapItem>
#include <QJsonObject>

class PixmapPrivate;

/**
 * A picture on the board, a sticker, a homework mark, or the picture behind every item.
 *
 * One class over several sources: the item itself (zelxpixmap.cpp), its size (_resize), its image bytes and records
 * (_records), uploads and downloads (_transfer) and the background (_skin).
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
    PixmapPrivate *getPixmapPrivate() const { return m_pixmapPrivate; }
    /** The pixels that the picture has when it is stored in this Board::WbfSaveMode. */
    double getSavedPixelCount(unsigned int sizeMode) const;

    // The cloud storage
    /** The full address of the picture, empty when it has none. */
    QString getPixmapUrl() const;
    /** Ends in uploadFinish. With resend the other boards are told of the address then. */
    void startUpload(bool resend);
    /** While it is false, the other boards wait for the rest of the picture's records. */
    bool isUploadFinished() const { return m_uploadFinished; }

    // As the board's background.
    void setSkinInfo(const QJsonObject &info);
    void setSkinInfoWithPixmap(const QJsonObject &info, const QPixmap &pixmap);
    QJsonObject getSkinInfo() const;
    quint16 getSkinImageAngle() const;
    QPixmap getSkinOriginImage() const;
    void encodeSkin(QDataStream &stream);
    /** Reads a background record after its length. */
    void decodeSkin(QDataStream &stream, bool apply);

signals:
    void uploadFinish(bool result);

private:
    quint32 m_kind = KindPicture;
    PixmapPrivate *m_pixmapPrivate;
    bool m_uploadFinished = true;
};
