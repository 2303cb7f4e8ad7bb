// The encoded bytes of a picture: made once, and used by records, uploads and documents.

#include "zelx/zelxpixmap.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zelutils.h"
#include "cloudstorage.h"
#include "zelpainterlog.h"

#include <QBuffer>
#include <QImageReader>

#include <algorithm>
#include <cmath>

namespace {

/** What a picture may take in a draw record, about. */
const double recordBytes = 20480;
/** Pictures with no more pixels travel whole. */
const qint64 smallPicture = 188800;

/** The two formats that all boards write. Others are made anew. */
bool isStorable(const QByteArray &bytes)
{
    return bytes.startsWith("\x89PNG") || bytes.startsWith("\xFF\xD8\xFF");
}

QByteArray encoded(const QPixmap &picture, int width)
{
    const QPixmap scaled = width == picture.width() ? picture : picture.scaledToWidth(width, Qt::SmoothTransformation);
    return CloudStorage::encode(scaled.toImage());
}

} // namespace

void ZelXPixmap::showPicture(const QPixmap &pixmap, const QByteArray &bytes)
{
    const bool isResting = m_restingSize.isValid();
    m_restingSize = QSize();
    setPixmap(pixmap);
    m_encoding = isStorable(bytes) ? Encoding{bytes, pixmap.cacheKey(), pixmap.width()} : Encoding();
    m_savedEncoding = Encoding();
    if (isResting)
        rest();
}

/** The bytes can only be kept if the picture was neither shrunk nor turned. */
void ZelXPixmap::showDownload(const QPixmap &pixmap, const QByteArray &bytes)
{
    QBuffer buffer;
    buffer.setData(bytes);
    const QImageReader reader(&buffer);
    const bool isAsStored =
        reader.size() == pixmap.size() && reader.transformation() == QImageIOHandler::TransformationNone;
    showPicture(pixmap, isAsStored ? bytes : QByteArray());
}

bool ZelXPixmap::showBytes(const QByteArray &bytes)
{
    if (bytes.isEmpty())
        return false;
    if (bytes == m_encoding.bytes)
        return true;
    const QPixmap picture = ZelUtils::loadFromData(bytes, false);
    if (picture.isNull()) {
        qCWarning(logBoard) << "unsupported pixmap";
        return false;
    }
    showPicture(picture, bytes);
    return true;
}

bool ZelXPixmap::hasContent() const
{
    return m_kind != KindPicture || !pixmap().isNull() || !m_encoding.bytes.isEmpty() || !m_url.isEmpty();
}

/** Away from the board the bytes are enough. */
void ZelXPixmap::rest()
{
    const QPixmap picture = pixmap();
    if (scene() || picture.isNull())
        return;
    if (m_isSkin) {
        // No step back brings a background again.
        setPixmap(QPixmap());
        m_skinOrigin = QPixmap();
    } else if (m_encoding.source == picture.cacheKey()) {
        m_restingSize = picture.size();
        m_savedEncoding = Encoding();
        setPixmap(QPixmap());
    }
}

void ZelXPixmap::wake()
{
    if (!m_restingSize.isValid())
        return;
    m_restingSize = QSize();
    showPicture(ZelUtils::loadFromData(m_encoding.bytes, false), QByteArray(m_encoding.bytes));
}

QSize ZelXPixmap::pictureSize() const
{
    return m_restingSize.isValid() ? m_restingSize : pixmap().size();
}

int ZelXPixmap::getSavedWidth(unsigned int sizeMode) const
{
    const int whole = pictureSize().width();
    if (sizeMode == Board::SaveShownSize)
        return std::min(whole, std::max(1, int(m_width)));
    if (sizeMode == Board::SaveLarger)
        return std::min(whole, std::max(1, int(m_width * 1.5)));
    return whole;
}

double ZelXPixmap::getSavedPixelCount(unsigned int sizeMode) const
{
    const QSizeF size = pictureSize();
    if (size.width() < 1)
        return 0;
    const double width = getSavedWidth(sizeMode);
    return width * (width / size.width() * size.height());
}

QByteArray ZelXPixmap::getPixmapData(unsigned int sizeMode) const
{
    if (m_restingSize.isValid())
        return m_encoding.bytes;
    const QPixmap picture = pixmap();
    if (picture.isNull()) {
        qCWarning(logBoard) << "unsupported pixmap";
        return QByteArray();
    }
    const int width = getSavedWidth(sizeMode);
    Encoding &kept = width == picture.width() ? m_encoding : m_savedEncoding;
    if (kept.source != picture.cacheKey() || kept.width != width)
        kept = {encoded(picture, width), picture.cacheKey(), width};
    return kept.bytes;
}

/** A smaller picture for the others to see at first, unless that would be none. */
QByteArray ZelXPixmap::getZippedPixmapData(const QByteArray &whole) const
{
    if (whole.size() < recordBytes)
        return whole;
    const QPixmap picture = pixmap();
    const int width = int(picture.width() * std::sqrt(recordBytes / whole.size()) - 20);
    return width < 1 ? whole : encoded(picture, width);
}

bool ZelXPixmap::needsUpload(const QByteArray &whole) const
{
    const QSize size = pictureSize();
    const qint64 pixels = qint64(size.width()) * size.height();
    return pixels > smallPicture && double(pixels) * whole.size() > recordBytes;
}
