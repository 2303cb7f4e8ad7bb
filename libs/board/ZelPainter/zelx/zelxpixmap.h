#pragma once

#include "zelx/zelxlinearshape.h"

#include <QGraphicsPixmapItem>
#include <QJsonObject>

/** A picture on the board, a homework mark, or the picture behind every item. */
class ZELPAINTER_EXPORT ZelXPixmap : public ZelXLinearShape, public QGraphicsPixmapItem
{
    Q_OBJECT

public:
    /** What a picture stands for. */
    enum Kind : quint32 { KindBadMark = 3, KindPicture = 101, KindRightMark = 200, KindWrongMark = 201 };

    explicit ZelXPixmap(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);

    quint32 getPixmapKind() const { return m_kind; }

    // As the board's background.
    void setSkinInfo(const QJsonObject &info);
    void setSkinInfoWithPixmap(const QJsonObject &info, const QPixmap &pixmap);
    QJsonObject getSkinInfo() const;
    quint16 getSkinImageAngle() const;
    QPixmap getSkinOriginImage() const;
    void encodeSkin(QDataStream &stream);
    /** Reads a background record after its length. */
    void decodeSkin(QDataStream &stream, bool apply);

private:
    quint32 m_kind = KindPicture;
};
