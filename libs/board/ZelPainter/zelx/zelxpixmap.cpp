#include "zelx/zelxpixmap.h"

// The factory makes no pictures yet; these bodies come with them.

ZelXPixmap::ZelXPixmap(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPixmapItem(parent)
{}

void ZelXPixmap::setSkinInfo(const QJsonObject &) {}
void ZelXPixmap::setSkinInfoWithPixmap(const QJsonObject &, const QPixmap &) {}

QJsonObject ZelXPixmap::getSkinInfo() const
{
    return {};
}

quint16 ZelXPixmap::getSkinImageAngle() const
{
    return 0;
}

QPixmap ZelXPixmap::getSkinOriginImage() const
{
    return {};
}

void ZelXPixmap::encodeSkin(QDataStream &) {}
void ZelXPixmap::decodeSkin(QDataStream &, bool) {}
