// The encoded bytes of a picture: made once, and used by records, uploads and documents.

#include "zelx/zelxpixmap.h"

#include "ZelPainterBase/painttypes.h"
#include "cloudstorage.h"
#include "zel_guard/picturefile.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"

#include <QElapsedTimer>

#include <algorithm>
#include <cmath>

namespace {

/** What a picture may take in a draw record, about. */
const double recordBytes = 20480;
/** Pictures with no more pixels travel whole. */
const qint64 smallPicture = 188800;

/** What a picture may bring beside its pixels: a colour profile, the small picture that a camera adds. */
const qint64 bytesBesidePixels = 256 * 1024;

} // namespace

bool ZelXPixmap::canKeep(const QByteArray &file, QSize size)
{
    const int bytesPerPixel = 8;
    return CloudStorage::isEncoded(file) &&
           file.size() <= bytesPerPixel * PictureDecoder::pixelsIn(size) + bytesBesidePixels;
}

void ZelXPixmap::setFile(QSize size, const QByteArray &bytes)
{
    m_size = size;
    m_encoding = {bytes, size.width()};
    m_savedEncoding = m_firstEncoding = Encoding();
    noteFileSize();
}

void ZelXPixmap::noteFileSize()
{
    if (PictureDecoder *decoder = this->decoder())
        decoder->setFileSize(this, m_encoding.bytes.size());
}

void ZelXPixmap::showPicture(const QPixmap &pixmap, const QByteArray &bytes)
{
    setFile(pixmap.size(), canKeep(bytes, pixmap.size()) ? bytes : QByteArray());
    setPixels(pixmap, pixmap.isNull() ? NoPixels : WholePixels);
    update();
    if (m_isResting)
        rest();
}

bool ZelXPixmap::showBytes(const QByteArray &bytes)
{
    if (bytes.isEmpty())
        return false;
    if (bytes == m_encoding.bytes)
        return true;
    const QSize size = PictureFile::sizeFromData(bytes);
    const bool isEncoded = canKeep(bytes, size);
    PictureDecoder *decoder = this->decoder();
    if (size.isEmpty() || !decoder || (!isEncoded && decoder->isQuick(size)))
        return showAtOnce(bytes);
    setFile(size, bytes);
    // What was shown stands in for it until it is decoded.
    setPixels(m_pixels, NoPixels);
    update();
    if (!isEncoded && PictureDecoder::pixelsIn(size) <= PictureDecoder::LargePicture)
        makeAnew();
    return true;
}

bool ZelXPixmap::showAtOnce(const QByteArray &bytes)
{
    QElapsedTimer timer;
    timer.start();
    const QImage picture = PictureFile::imageFromData(bytes, QSize(), false);
    if (picture.isNull()) {
        qCWarning(logBoard) << "unsupported pixmap";
        return false;
    }
    showPicture(QPixmap::fromImage(picture), canKeep(bytes, picture.size()) ? bytes : CloudStorage::encode(picture));
    if (PictureDecoder *decoder = this->decoder())
        decoder->addSpent(timer.elapsed());
    return true;
}

/** In a format that all boards read. Until then, the file goes on as it came. */
void ZelXPixmap::makeAnew()
{
    PictureDecoder::decodeAside(
        this,
        [file = m_encoding.bytes]() -> PictureDecoder::Result {
            const QImage picture = PictureFile::imageFromData(file, QSize(), false);
            return {QImage(), CloudStorage::encode(picture)};
        },
        [this, file = m_encoding.bytes](const PictureDecoder::Result &result) {
            if (result.file.isEmpty() || m_encoding.bytes != file)
                return;
            m_encoding.bytes = result.file;
            noteFileSize();
        });
}

bool ZelXPixmap::hasContent() const
{
    return m_kind != KindPicture || !m_size.isEmpty() || !m_url.isEmpty();
}

int ZelXPixmap::getSavedWidth(unsigned int sizeMode) const
{
    const int whole = m_size.width();
    // Nobody can wait until a large one is made smaller.
    if (PictureDecoder::pixelsIn(m_size) > PictureDecoder::SlowPicture)
        return whole;
    if (sizeMode == Board::SaveShownSize)
        return std::min(whole, std::max(1, int(m_width)));
    if (sizeMode == Board::SaveLarger)
        return std::min(whole, std::max(1, int(m_width * 1.5)));
    return whole;
}

double ZelXPixmap::getSavedPixelCount(unsigned int sizeMode) const
{
    if (m_size.isEmpty())
        return 0;
    const double width = getSavedWidth(sizeMode);
    return width * (width / m_size.width() * m_size.height());
}

QByteArray ZelXPixmap::makeFile(int width) const
{
    QImage picture;
    if (m_pixelState != WholePixels)
        picture = PictureFile::imageFromData(m_encoding.bytes, QSize(width, m_size.height()), false);
    else if (width == m_size.width())
        picture = m_pixels.toImage();
    else
        picture = m_pixels.scaledToWidth(width, Qt::SmoothTransformation).toImage();
    return CloudStorage::encode(picture);
}

QByteArray ZelXPixmap::getPixmapData(unsigned int sizeMode) const
{
    if (m_size.isEmpty()) {
        qCWarning(logBoard) << "unsupported pixmap";
        return QByteArray();
    }
    const int width = getSavedWidth(sizeMode);
    Encoding &kept = width == m_size.width() ? m_encoding : m_savedEncoding;
    if (kept.bytes.isEmpty() || kept.width != width)
        kept = {makeFile(width), width};
    // A file whose pixels can't be read goes on as it came.
    return kept.bytes.isEmpty() ? m_encoding.bytes : kept.bytes;
}

/** A smaller picture for the others to see at first, unless that would be none. */
QByteArray ZelXPixmap::getZippedPixmapData(const QByteArray &whole) const
{
    if (whole.size() < recordBytes)
        return whole;
    // Reading a large one takes too long. The others see its frame until its upload has ended.
    if (PictureDecoder::pixelsIn(m_size) > PictureDecoder::SlowPicture)
        return QByteArray();
    const int width = int(m_size.width() * std::sqrt(recordBytes / whole.size()) - 20);
    if (width < 1)
        return whole;
    if (m_firstEncoding.width != width)
        m_firstEncoding = {makeFile(width), width};
    return m_firstEncoding.bytes;
}

void ZelXPixmap::prepareRecord() const
{
    if (m_kind == KindPicture && !m_size.isEmpty())
        getZippedPixmapData(getPixmapData(Board::SaveFullSize));
}

bool ZelXPixmap::needsUpload(const QByteArray &whole) const
{
    const qint64 pixels = PictureDecoder::pixelsIn(m_size);
    return pixels > smallPicture && double(pixels) * whole.size() > recordBytes;
}
