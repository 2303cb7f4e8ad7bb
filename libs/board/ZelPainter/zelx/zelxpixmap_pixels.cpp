// What is decoded of a picture. Records and documents bring bytes, and only those that are painted are decoded.

#include "imagehandler.h"
#include "view/windowpainting.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxpixmap.h"

#include <QElapsedTimer>
#include <QPaintEngine>
#include <QPainter>

#include <cmath>

namespace {

/** Until a picture is so much larger than it was decoded for, nobody sees the difference. */
const double visibleGrowth = 1.2;

bool isInside(const QPainter &painter, const QRectF &rect)
{
    const QPaintDevice *device = painter.paintEngine()->paintDevice();
    return painter.deviceTransform().mapRect(rect).intersects(QRectF(0, 0, device->width(), device->height()));
}

quint64 paintEvents = 0;

/** In pixels of what is painted on, and never larger than the picture. */
QSize shownSize(const QTransform &place, QSizeF size, QSize picture)
{
    const double width = std::hypot(place.m11(), place.m12()) * size.width();
    const double height = std::hypot(place.m21(), place.m22()) * size.height();
    return QSize(int(qBound(1.0, std::ceil(width), double(picture.width()))),
                 int(qBound(1.0, std::ceil(height), double(picture.height()))));
}

} // namespace

PictureDecoder *ZelXPixmap::decoder() const
{
    return m_scene ? m_scene->getImageHandler()->getDecoder() : nullptr;
}

QPixmap ZelXPixmap::pixmap() const
{
    const bool isSlow = PictureDecoder::pixelsIn(m_size) > PictureDecoder::SlowPicture;
    if (m_pixelState == WholePixels || m_encoding.bytes.isEmpty() || isSlow)
        return m_pixels;
    return PictureFile::pixmapFromData(m_encoding.bytes, false);
}

QSize ZelXPixmap::getShownSize(double scale) const
{
    return shownSize(sceneTransform() * QTransform::fromScale(scale, scale), boundingRect().size(), m_size);
}

void ZelXPixmap::setPixels(const QPixmap &pixels, PixelState state)
{
    m_pixels = pixels;
    m_pixelState = state;
    if (PictureDecoder *decoder = this->decoder())
        decoder->setHeld(this, PictureDecoder::pixelsIn(pixels.size()));
}

bool ZelXPixmap::lacksPixels(QSize shown) const
{
    if (m_encoding.bytes.isEmpty() || m_pixelState == WholePixels || m_pixelState == BrokenPixels)
        return false;
    return m_pixelState == NoPixels || shown.width() > m_shownSize.width() * visibleGrowth ||
           shown.height() > m_shownSize.height() * visibleGrowth;
}

void ZelXPixmap::takePixels(const QPixmap &pixels, QSize shown)
{
    m_shownSize = shown;
    m_lastSeen = ++paintEvents;
    if (pixels.isNull())
        setPixels(pixels, BrokenPixels);
    else
        setPixels(pixels, pixels.size() == m_size ? WholePixels : ShrunkPixels);
}

void ZelXPixmap::dropPixels()
{
    if (!canDropPixels())
        return;
    setPixels(QPixmap(), NoPixels);
    m_savedEncoding = Encoding();
}

/** Away from the board the bytes are enough. */
void ZelXPixmap::rest()
{
    if (scene())
        return;
    m_isResting = true;
    if (!m_isSkin) {
        dropPixels();
        return;
    }
    // No step back brings a background again.
    setFile(QSize(), QByteArray());
    setPixels(QPixmap(), NoPixels);
    setPixmap(QPixmap());
    m_skinOrigin = QPixmap();
}

/** For those who can't take as much as a large picture has. */
QSize ZelXPixmap::moderateSize() const
{
    const bool isLarge = PictureDecoder::pixelsIn(m_size) > PictureDecoder::LargePicture;
    return isLarge && m_view ? m_view->getMaxPixmapSize() : m_size;
}

/**
 * Images get the picture at once, unless that takes long: `PictureDecoder::prepare` makes it ready for them. A window
 * may show what there is, until the rest is decoded.
 */
QPixmap ZelXPixmap::pixelsFor(const QPainter &painter, const QWidget *widget)
{
    m_lastSeen = ++paintEvents;
    PictureDecoder *decoder = this->decoder();
    const QSize shown = shownSize(painter.deviceTransform(), boundingRect().size(), m_size);
    if (!decoder || !lacksPixels(shown))
        return m_pixels;

    const bool isWindow = WindowPainting::isFor(painter, widget);
    // The scene also paints what lies beside the image.
    if (!isWindow && !isInside(painter, boundingRect()))
        return QPixmap();
    const bool isSlow = PictureDecoder::pixelsIn(m_size) > PictureDecoder::SlowPicture;
    if (isWindow ? !decoder->isQuick(m_size) : isSlow) {
        decoder->request(this, shown);
        return m_pixels;
    }
    QElapsedTimer timer;
    timer.start();
    const QSize size = decoder->findSize(this, shown);
    const QPixmap pixels = PictureFile::pixmapFromData(m_encoding.bytes, size.isEmpty() ? shown : size, false);
    if (!size.isEmpty())
        takePixels(pixels, shown);
    if (isWindow)
        decoder->addSpent(timer.elapsed());
    return pixels;
}
