#include "zelx/zelxpixmap.h"

#include "pixmapprivate.h"

// The factory makes no pictures yet; these bodies come with them.

ZelXPixmap::ZelXPixmap(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPixmapItem(parent)
    , m_pixmapPrivate(new PixmapPrivate(this))
{}

ZelXPixmap::~ZelXPixmap() = default;

void ZelXPixmap::setPixmapInfo(const QPixmap &, QPointF, double, const QString &, bool) {}
void ZelXPixmap::setRemotePixmap(QSize, QPointF, double, const QString &, bool) {}
void ZelXPixmap::setCutPixmap(const QPixmap &, QSize, QPointF) {}
void ZelXPixmap::setEmoji(quint16, QPointF) {}

double ZelXPixmap::getSavedPixelCount(unsigned int) const
{
    return 0;
}

QString ZelXPixmap::getPixmapUrl() const
{
    return {};
}

void ZelXPixmap::startUpload(bool) {}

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
