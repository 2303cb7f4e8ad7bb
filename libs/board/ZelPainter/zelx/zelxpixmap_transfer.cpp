// Uploads to the cloud storage, and downloads from it.

#include "ZelPainterBaseInterface/zelwebproxy.h"
#include "cloudstorage.h"
#include "commands/newcommands/commanddraw.h"
#include "imagehandler.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelximagehandler.h"
#include "zelx/zelxpixmap.h"

#include <QBuffer>
#include <QImageReader>
#include <QTimer>

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

namespace {

/** After this time the others get the picture without the cloud. */
constexpr auto UploadTimeout = 10s;
const int downloadRepeats = 5;

/** All pictures of a board hear the answers of its web proxy, also the late ones. */
QString newRequest()
{
    // One counter for all pictures, so two of them never wait for the same number. It starts at
    // "1", and a cleared request, being empty, matches none.
    static quint64 requests = 0;
    return QString::number(++requests);
}

/** The file can only be kept if the picture was neither shrunk nor turned. */
PictureDecoder::Result readDownload(const QByteArray &bytes, QSize max, bool needsFile)
{
    const QImage picture = PictureFile::imageFromData(bytes, max, true);
    // A background keeps no file, so encoding is spared.
    if (picture.isNull() || !needsFile)
        return {picture, QByteArray()};
    QBuffer buffer;
    buffer.setData(PictureFile::withoutTexts(bytes));
    const QImageReader reader(&buffer);
    // The reader tells the stored size without decoding the pixels. A file of 4000 x 3000 that was
    // loaded as 2000 x 1500 fails the comparison and is encoded anew; so does one whose header
    // asks for a turn or a mirroring.
    const bool isAsStored = ZelXPixmap::canKeep(bytes, picture.size()) && reader.size() == picture.size() &&
                            reader.transformation() == QImageIOHandler::TransformationNone;
    return {picture, isAsStored ? bytes : CloudStorage::encode(picture)};
}

} // namespace

/** Only X boards have one. They leave all their traffic with the cloud to it. */
ZelPainterBase::ZelWebProxy *ZelXPixmap::webProxy()
{
    ZelPainterBase::ZelWebProxy *proxy = m_view ? m_view->getWebProxy() : nullptr;
    if (proxy) {
        using Proxy = ZelPainterBase::ZelWebProxy;
        // This method runs for every transfer. Without UniqueConnection each call would add a
        // connection, and one answer would arrive several times.
        connect(proxy, &Proxy::signalFinishUploadPix2Cos, this, &ZelXPixmap::onProxyUpload, Qt::UniqueConnection);
        connect(proxy, &Proxy::signalFinishDownloadPixFromCos, this, &ZelXPixmap::onProxyDownload,
                Qt::UniqueConnection);
        connect(proxy, &Proxy::responseFileUrlByFileId, this, &ZelXPixmap::onSkinUrl, Qt::UniqueConnection);
    }
    return proxy;
}

/** Of a file in the cloud storage. */
QString ZelXPixmap::fullAddress(const QString &path) const
{
    // Asks the view directly and not webProxy(), which is not const and makes connections.
    if (ZelPainterBase::ZelWebProxy *proxy = m_view ? m_view->getWebProxy() : nullptr)
        return proxy->getFullUrl(path);
    return CloudStorage::addressOf(path);
}

void ZelXPixmap::setUrl(const QString &url, bool isFullUrl)
{
    m_url = url;
    m_isFullUrl = isFullUrl;
}

QString ZelXPixmap::getPixmapUrl() const
{
    return m_isFullUrl || m_url.isEmpty() ? m_url : fullAddress(m_url);
}

/** Otherwise there is an address from which more is to come. */
bool ZelXPixmap::hasFullPicture() const
{
    return m_url.isEmpty() || getPixmapUrl() == m_shownUrl;
}

// Uploads

void ZelXPixmap::startUpload(bool resend)
{
    // One that is under way tells the same.
    if (m_uploadFinished)
        uploadEncodedImage(getPixmapData(Board::SaveFullSize), resend);
}

void ZelXPixmap::uploadEncodedImage(const QByteArray &bytes, bool resend)
{
    m_uploadFinished = false;
    m_resendAfterUpload = resend;
    const QString upload = m_uploadRequest = newRequest();
    QTimer::singleShot(UploadTimeout, this, [this, upload] {
        // The number stays valid after the timeout. A late answer still reaches finishUpload(),
        // which stores the address, while sendRest() returns at once. Only a newer upload makes
        // this one void.
        if (upload == m_uploadRequest)
            sendRest();
    });
    qCInfo(logBoard) << "upload file";
    if (ZelPainterBase::ZelWebProxy *proxy = webProxy()) {
        // The proxy takes a pixmap, not bytes. If the whole pixels are at hand they go out
        // directly, else the bytes are decoded first.
        if (m_pixelState == WholePixels) {
            proxy->startUploadPix2Cos(upload, m_pixels);
            return;
        }
        PictureDecoder::decodeAside(
            this,
            [bytes, size = moderateSize()]() -> PictureDecoder::Result {
                return {PictureFile::imageFromData(bytes, size, false), {}};
            },
            [this, upload](const PictureDecoder::Result &result) {
                // While decoding, a newer upload may have begun or the proxy may have gone. The
                // failure reported below then counts only if this upload is still the current one.
                ZelPainterBase::ZelWebProxy *proxy = upload == m_uploadRequest ? webProxy() : nullptr;
                if (proxy && !result.image.isNull())
                    proxy->startUploadPix2Cos(upload, QPixmap::fromImage(result.image));
                else
                    onProxyUpload(upload, false, QString());
            });
        return;
    }
    CloudStorage::upload(bytes, this,
                         [this, upload](const QString &url) { onProxyUpload(upload, !url.isEmpty(), url); });
}

void ZelXPixmap::onProxyUpload(const QString &request, bool isStored, const QString &url)
{
    if (request == m_uploadRequest)
        finishUpload(isStored ? url : QString());
}

/** An empty address means that the cloud has refused the picture. */
void ZelXPixmap::finishUpload(const QString &url)
{
    const bool isStored = !url.isEmpty();
    if (isStored) {
        setUrl(url, true);
        // The picture is here already. Without this, fetchPicture() would download what was just
        // uploaded.
        m_shownUrl = url;
    } else {
        qCInfo(logBoard) << "the picture is not in the cloud" << m_itemId.toString();
    }
    // Called after a refusal too, so that the others get the picture anyway. The address must be
    // set before, since sendRest() hands it on to the item that is shown.
    sendRest();
    emit uploadFinish(isStored);
}

void ZelXPixmap::sendRest()
{
    // Timeout and answer both lead here; the first one sends and the second finds nothing to do.
    if (m_uploadFinished)
        return;
    m_uploadFinished = true;
    if (!m_scene)
        return;
    // A reconnect draws the item anew, from the small picture that the class was told first.
    auto *shown = dynamic_cast<ZelXPixmap *>(m_scene->userFindShape(m_itemId));
    // Another item with the same id has taken this one's place on the scene. It gets the address
    // and the full picture, and below its command is the one that is sent.
    if (shown && shown != this) {
        shown->setUrl(m_url, m_isFullUrl);
        shown->m_shownUrl = m_shownUrl;
        shown->showBytes(getPixmapData(Board::SaveFullSize));
    }
    Board::CommandDraw *command = shown ? shown->getDrawCommand() : getDrawCommand();
    if (!m_resendAfterUpload || !command)
        return;
    m_scene->userSendFootpath(command->serializeDrawing());
    m_scene->userSendFootpath(command->serializeFinish());
}

// Downloads

QString ZelXPixmap::getAwaited() const
{
    // While the address of a background is still being asked for, its file id stands for what is
    // awaited.
    const bool needsAddress = m_isSkinUrlWanted && m_skinOrigin.isNull();
    return m_requestedUrl.isEmpty() && needsAddress ? m_fileId : m_requestedUrl;
}

void ZelXPixmap::downloadPixmapFromCos()
{
    // Makes fetchPicture() take the picture for missing. A download of the same address that is
    // under way is still not started twice.
    m_shownUrl.clear();
    fetchPicture();
}

/** Unless the picture is here or on its way. */
void ZelXPixmap::fetchPicture()
{
    const QString address = getPixmapUrl();
    if (address.isEmpty() || address == m_shownUrl || address == m_requestedUrl || !m_scene)
        return;
    qCInfo(logBoard) << "download the picture of" << m_itemId.toString();
    fetch(address);
}

/** Whoever makes a picture of the board waits for it. */
void ZelXPixmap::fetch(const QString &address)
{
    stopFetching();
    // A fetch that replaces another one continues its wait. Fetching A and then B calls
    // startDownloadPixmap() once, and endDownload() ends it once.
    if (m_requestedUrl.isEmpty())
        m_scene->startDownloadPixmap();
    m_requestedUrl = address;
    if (ZelPainterBase::ZelWebProxy *proxy = webProxy()) {
        // The number is stored before the call, so that even an immediate answer matches.
        m_downloadRequest = newRequest();
        proxy->downloadPixFromCos(m_downloadRequest, address, true);
        return;
    }
    // Made at the first download and then reused, so the signals are connected only once.
    if (!m_imageHandler) {
        m_imageHandler = std::make_unique<ZelXImageHandler>();
        connect(m_imageHandler.get(), &ZelXImageHandler::finishDownload, this, [this] {
            const QByteArray bytes = m_imageHandler->data();
            m_imageHandler->release();
            onFinishDownload(bytes);
        });
        connect(m_imageHandler.get(), &ZelXImageHandler::errorDownload, this, &ZelXPixmap::onDownloadError);
    }
    m_imageHandler->download(address, downloadRepeats);
}

void ZelXPixmap::onProxyDownload(const QString &request, bool isHere, const QByteArray &bytes)
{
    if (request != m_downloadRequest)
        return;
    // Cleared at once, so a repeated answer is dropped.
    m_downloadRequest.clear();
    if (isHere)
        onFinishDownload(bytes);
    else
        onDownloadError();
}

/** What is on its way counts no more. */
void ZelXPixmap::stopFetching()
{
    // Also makes a running decoding void, as its number no longer matches. The scene's wait stays
    // open: the caller has to go on with a new fetch or with endDownload().
    m_downloadRequest.clear();
    if (m_imageHandler)
        m_imageHandler->release();
}

void ZelXPixmap::onFinishDownload(const QByteArray &bytes)
{
    PictureDecoder *decoder = this->decoder();
    // Asked with the size of the file, before any memory goes into decoding. Without a decoder the
    // download counts as failed.
    if (!decoder || !decoder->hasRoomFor(this, bytes.size())) {
        qCWarning(logBoard) << "no room for the whole picture" << m_itemId.toString() << bytes.size();
        onDownloadError();
        return;
    }
    decoder->setFileSize(this, bytes.size());
    // Decoding gets a number of its own in the same field, so stopFetching() or a newer fetch
    // voids it like a transfer.
    const QString download = m_downloadRequest = newRequest();
    PictureDecoder::decodeAside(
        this,
        [bytes, max = m_view ? m_view->getMaxPixmapSize() : QSize(), needsFile = !m_isSkin] {
            return readDownload(bytes, max, needsFile);
        },
        [this, download](const PictureDecoder::Result &result) {
            if (download == m_downloadRequest)
                takeDownload(result.image, result.file);
        });
}

void ZelXPixmap::takeDownload(const QImage &picture, const QByteArray &file)
{
    m_downloadRequest.clear();
    if (picture.isNull()) {
        // A login page, for instance.
        qCWarning(logBoard) << "what was downloaded is no picture" << m_itemId.toString();
        onDownloadError();
        return;
    }
    if (m_isSkin) {
        // Kept unturned, so that later turns start from it and need no download.
        m_skinOrigin = QPixmap::fromImage(picture);
        showSkin(m_skinOrigin);
        endDownload(true);
        return;
    }
    // Must come before endDownload(), which empties m_requestedUrl.
    m_shownUrl = m_requestedUrl;
    showPicture(QPixmap::fromImage(picture), file);
    // endDownload() calls the scene and emits a signal; the item may be gone afterwards.
    const QPointer<ZelXPixmap> self(this);
    endDownload(true);
    if (self && m_pixmapPrivate->isSelectAfterDownload() && scene() && m_scene->hasTeacherAuthority())
        m_scene->getImageHandler()->takeLate([this] { m_scene->getImageHandler()->selectInserted({this}); });
}

void ZelXPixmap::onDownloadError()
{
    const QPointer<ZelXPixmap> self(this);
    // Ends this wait before the retry, whose own fetch opens a new one.
    endDownload(false);
    if (self && m_isSkin)
        retrySkin();
}

void ZelXPixmap::endDownload(bool isShown)
{
    // Taking the address out makes a second call harmless: the scene hears one end for each start,
    // even if setSkinFile() calls this with no download running.
    if (std::exchange(m_requestedUrl, QString()).isEmpty())
        return;
    noteFileSize();
    const QPointer<ZelXPixmap> self(this);
    if (m_scene)
        m_scene->endDownloadPixmap();
    if (self)
        emit m_pixmapPrivate->imageDownloadFinished(isShown);
}
