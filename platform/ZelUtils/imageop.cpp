/*
 * Cuts a picture to a mask by means of the alpha channel.
 */
#include "ZelUtils/imageop.h"

#include <QPainter>
#include <QPixmap>

void ImageOp::magicAvatar(QPixmap &image, const QPixmap &mask)
{
    if (image.isNull() || mask.isNull())
        return;
    // Opaque pictures have nothing that the mask could make clear.
    QImage shaped = image.toImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&shaped);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Multiplies the picture's opacity by the mask's alpha: 255 keeps a pixel, 0 clears it. The
    // mask's colours don't matter.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawPixmap(shaped.rect(), mask);
    painter.end();
    image = QPixmap::fromImage(shaped);
}
