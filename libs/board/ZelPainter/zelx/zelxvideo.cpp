/*
 * Shows a film as a card and fetches the picture for it. onFileChanged compares the thumbnail with
 * m_coverSource and starts a download when they differ; the bytes are then decoded, cut to the
 * card's shape and kept as m_cover. Until that has happened, and after a failure, paint shows a
 * placeholder. m_coverSource ties the steps together: it is set when a download starts and tells a
 * late result from a current one.
 */
#include "zelx/zelxvideo.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/filedownloader.h"
#include "ZelUtils/imageop.h"
#include "cloudstorage.h"
#include "zel_guard/picturefile.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"

#include <QImageReader>
#include <QJsonObject>
#include <QNetworkReply>
#include <QPainter>

#include <algorithm>

namespace {

const QSizeF cardSize(160, 90);
/** Covers are kept twice as large as they are shown. */
const QSize coverSize(320, 180);
/** What a thumbnail is reduced to before its middle is cut out. */
const QSize largestThumbnail(640, 640);

QPixmap picture(const char *name)
{
    return QPixmap(QStringLiteral(":/images/homework/%1.png").arg(name));
}

/** The middle of the picture, in the shape of a card. */
QPixmap makeCover(const QPixmap &source)
{
    if (source.isNull())
        return QPixmap();
    // The largest piece with the cover's proportions that fits the source: 640 x 480 gives 640 x
    // 360, cut from (0, 60). A very narrow source could round to a height of 0, and copy would
    // take an empty rectangle for the whole picture, hence the minimum of 1 x 1.
    const QSize size = coverSize.scaled(source.size(), Qt::KeepAspectRatio).expandedTo({1, 1});
    const QPoint corner((source.width() - size.width()) / 2, (source.height() - size.height()) / 2);
    QPixmap cover = source.copy(QRect(corner, size)).scaled(coverSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    ImageOp::magicAvatar(cover, picture("vmask"));
    return cover;
}

QPixmap makePlaceholder()
{
    QImageReader reader(QStringLiteral(":/images/homework/videoshortbg.svg"));
    // The drawing is rendered just large enough to fill the cover in both directions, so makeCover
    // trims it and needn't enlarge it.
    reader.setScaledSize(reader.size().scaled(coverSize, Qt::KeepAspectRatioByExpanding));
    return makeCover(QPixmap::fromImageReader(&reader));
}

} // namespace

ZelXVideo::ZelXVideo(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXCard(scene, parent, ShapeVideo, cardSize)
{}

ZelXVideo::~ZelXVideo() = default;

ZelXShape *ZelXVideo::clone()
{
    // The cast holds only if the base class makes the copy as a ZelXVideo.
    auto *copy = static_cast<ZelXVideo *>(ZelXCard::clone());
    if (!copy)
        return nullptr;
    copy->m_thumbnail = m_thumbnail;
    // Cover and source go over together, so that onFileChanged finds the source equal to the
    // thumbnail and loads nothing. While the cover is still missing, neither is copied and the
    // copy can start a download of its own.
    if (hasCover()) {
        copy->m_cover = m_cover;
        copy->m_coverSource = m_coverSource;
    }
    copy->onFileChanged();
    return copy;
}

void ZelXVideo::setVideoInfo(QPointF centre, const QString &fileId, const QString &url, const QString &thumbnail,
                             const QString &fileName, quint32 durationMs)
{
    m_thumbnail = thumbnail;
    setFile(centre, fileId, url, fileName, durationMs);
}

void ZelXVideo::setFileInfo(const QString &url, const QString &fileName, quint32 durationMs)
{
    m_url = url;
    m_fileName = fileName;
    m_duration = toSeconds(durationMs);
    setBox(QPointF(m_originX, m_originY), m_designSize);
}

void ZelXVideo::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXCard::readPayload(stream, m, form);
    // Documents may hold cards of another size.
    if (m_drawFinished)
        setBox(QPointF(m_originX, m_originY), m_designSize);
}

void ZelXVideo::writeFile(QJsonObject &file) const
{
    file.insert("thumbnail", m_thumbnail);
}

void ZelXVideo::readFile(const QJsonObject &file)
{
    m_thumbnail = file.value("thumbnail").toString();
}

void ZelXVideo::onFileChanged()
{
    // Repeated notices about the same thumbnail don't load it again. A failed attempt counts as
    // well, since the source stays set.
    if (m_coverSource != m_thumbnail)
        startThumbnailDownload();
    update();
}

void ZelXVideo::startThumbnailDownload()
{
    // Removing the old downloader first keeps its signals from arriving for the new thumbnail. The
    // old cover goes too, or the card would show another film's picture meanwhile.
    delete m_downloader;
    m_downloader = nullptr;
    m_cover = QPixmap();
    // Set even for an empty thumbnail, so that a decoding still under way for the former one is
    // dropped.
    m_coverSource = m_thumbnail;
    if (m_thumbnail.isEmpty())
        return;
    m_downloader = new FileDownloader(this, {});
    connect(m_downloader, &FileDownloader::finished, this, &ZelXVideo::onDownloadImageFinished);
    connect(m_downloader, &FileDownloader::error, this, &ZelXVideo::onDownloadImageError);
    m_downloader->setTargetUrl(QUrl(CloudStorage::addressOf(m_thumbnail)));
    m_downloader->download(QNetworkRequest::PreferNetwork);
}

void ZelXVideo::onDownloadImageFinished()
{
    // The bytes are captured now, because m_downloader may be replaced before they are decoded.
    // The decoding step touches no member and yields an image; the pixmap is made in the second
    // step.
    PictureDecoder::decodeAside(
        this,
        [file = m_downloader->downloadedData()]() -> PictureDecoder::Result {
            return {PictureFile::imageFromData(file, largestThumbnail), {}};
        },
        [this, source = m_coverSource](const PictureDecoder::Result &result) {
            // If the thumbnail changed from A to B during the decoding, the result for A must not
            // become the cover of B.
            if (m_coverSource != source)
                return;
            // A null image makes a null cover, and the placeholder stays.
            m_cover = makeCover(QPixmap::fromImage(result.image));
            update();
        });
}

void ZelXVideo::onDownloadImageError(int errorCode, const QString &errorString)
{
    // Errors are just logged; the cover is still null, so paint needs no error state.
    if (errorCode == QNetworkReply::ContentNotFoundError)
        qCWarning(logBoard) << "ZelXVideo::onDownloadImageError File does not exist, " << errorCode << errorString;
    else if (errorCode != QNetworkReply::NoError)
        qCWarning(logBoard) << "ZelXVideo::onDownloadImageError fail to download image, " << errorCode << errorString;
}

void ZelXVideo::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (!m_drawFinished)
        return;
    // Made at the first paint and shared by all videos. Pixmaps need a running GUI application, so
    // these can't be built at program start.
    static const QImage placeholder = makePlaceholder().toImage();
    static const QImage button = picture("videoplay").toImage();
    painter->save();
    painter->setRenderHints(QPainter::SmoothPixmapTransform | QPainter::TextAntialiasing | QPainter::Antialiasing);
    if (hasCover())
        painter->drawPixmap(boundingRect(), m_cover, m_cover.rect());
    else
        painter->drawImage(boundingRect(), placeholder);
    painter->drawImage(boundingRect(), button);

    // The positions below are in units of the 160 x 90 card. At 320 x 180 both factors are 2: the
    // font is 28 pixels high, and the white text gets a box of 152 x 44 at (160, 114).
    const double sx = m_width / cardSize.width();
    const double sy = m_height / cardSize.height();
    QFont font = painter->font();
    // On a card less than about 6.5 high the size would round to 0, which QFont doesn't accept.
    font.setPixelSize(std::max(1, int(14 * sy)));
    painter->setFont(font);
    const auto drawLength = [&](double x, double y, const QColor &colour) {
        painter->setPen(colour);
        painter->drawText(QRect(int(x * sx), int(y * sy), int(76 * sx), int(22 * sy)),
                          Qt::AlignRight | Qt::TextDontClip, shownTime());
    };
    // The dark copy goes first, one unit to the right and down, so that it lies as a shadow under
    // the white text.
    drawLength(81, 58, QColor(0, 0, 0, 77));
    drawLength(80, 57, Qt::white);
    painter->restore();
}
