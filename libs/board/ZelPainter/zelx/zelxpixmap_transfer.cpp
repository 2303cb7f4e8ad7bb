// Uploads to the cloud storage, and downloads from it.

#include "PortalEngine/tencentcosuploader.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "commands/newcommands/commanddraw.h"
#include "imagehandler.h"
#include "pixmapprivate.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelximagehandler.h"
#include "zelx/zelxpixmap.h"

#include <QTimer>

#include <asyncfuture.h>

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

namespace {

/** After this time the others get the picture without the cloud. */
constexpr auto UploadTimeout = 10s;
const int downloadRepeats = 5;

} // namespace

void ZelXPixmap::setUrl(const QString &url, bool isFullUrl)
{
    m_url = url;
    m_isFullUrl = isFullUrl;
}

QString ZelXPixmap::getPixmapUrl() const
{
    if (m_isFullUrl || m_url.isEmpty())
        return m_url;
    return ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->storageHost(), m_url});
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
    const auto *engine = ZelEngine::CoreEngine::instance();
    quint64 uid = engine->userId();
    if (uid == 0)
        uid = ZelSettings::instance()->getSetting(QStringLiteral("Cloud/FallbackSid"), 0).toULongLong();
    AsyncFuture::observe(
        CosTempToken::getCosTempToken(TokenPicture, engine->serverTimeSeconds(), uid, engine->webApiBase()))
        .context(
            this, [this, bytes](const CosTempTokenKey &key) { uploadWith(key, bytes); },
            [this] { finishUpload(QString()); });
}

void ZelXPixmap::uploadWith(const CosTempTokenKey &key, const QByteArray &bytes)
{
    auto *uploader = new TencentCosUploader(this);
    connect(uploader, &TencentCosUploader::finished, this, [this, uploader, key](const QString &path) {
        uploader->deleteLater();
        qCInfo(logBoard) << "pathInCos" << path;
        finishUpload(QStringLiteral("%1/%2").arg(key.getHost(), path));
    });
    connect(uploader, &TencentCosUploader::failed, this, [this, uploader] {
        uploader->deleteLater();
        finishUpload(QString());
    });
    QTimer::singleShot(UploadTimeout, uploader, [this] {
        qCInfo(logBoard) << "upload pixmap timeout";
        sendRest();
    });
    qCInfo(logBoard) << "upload file";
    const auto type = bytes.startsWith("\x89PNG") ? TencentCosUploader::FilePng : TencentCosUploader::FileOther;
    uploader->uploadFile(key, type, bytes, ZelEngine::CoreEngine::instance()->serverDateTime(),
                         QSharedPointer<TimeoutPod>::create(5000, 180000, -1), nullptr);
}

/** An empty address means that the cloud has refused the picture. */
void ZelXPixmap::finishUpload(const QString &url)
{
    const bool isStored = !url.isEmpty();
    if (isStored) {
        setUrl(url, true);
        m_shownUrl = url;
    } else {
        qCInfo(logBoard) << "the picture is not in the cloud" << m_itemId.toString();
    }
    sendRest();
    emit uploadFinish(isStored);
}

/** Once for each upload: the others get the address or, without one, the whole picture. */
void ZelXPixmap::sendRest()
{
    if (m_uploadFinished)
        return;
    m_uploadFinished = true;
    if (!m_scene)
        return;
    // A reconnect draws the item anew, from the small picture that the class was told first.
    auto *shown = dynamic_cast<ZelXPixmap *>(m_scene->userFindShape(m_itemId));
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

void ZelXPixmap::downloadPixmapFromCos()
{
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
    if (m_requestedUrl.isEmpty())
        m_scene->startDownloadPixmap();
    m_requestedUrl = address;
    fetch(address);
}

void ZelXPixmap::fetch(const QString &address)
{
    if (!m_imageHandler) {
        m_imageHandler = std::make_unique<ZelXImageHandler>();
        connect(m_imageHandler.get(), &ZelXImageHandler::finishDownload, this, &ZelXPixmap::onFinishDownload);
        connect(m_imageHandler.get(), &ZelXImageHandler::errorDownload, this, &ZelXPixmap::onDownloadError);
    }
    m_imageHandler->download(address, downloadRepeats);
}

void ZelXPixmap::onFinishDownload()
{
    const QByteArray bytes = m_imageHandler->data();
    const QPixmap picture = m_imageHandler->pixmap(m_view ? m_view->getMaxPixmapSize() : QSize());
    m_imageHandler->release();
    if (picture.isNull()) {
        // A login page, for instance.
        qCWarning(logBoard) << "what was downloaded is no picture" << m_itemId.toString();
        onDownloadError();
        return;
    }
    if (m_isSkin) {
        m_skinOrigin = picture;
        showSkin(picture);
        return;
    }
    m_shownUrl = m_requestedUrl;
    showDownload(picture, bytes);
    const QPointer<ZelXPixmap> self(this);
    endDownload(true);
    if (self && m_pixmapPrivate->isSelectAfterDownload() && scene() && m_scene->hasTeacherAuthority())
        m_scene->getImageHandler()->selectInserted({this});
}

void ZelXPixmap::onDownloadError()
{
    if (m_isSkin)
        retrySkin();
    else
        endDownload(false);
}

void ZelXPixmap::endDownload(bool isShown)
{
    if (std::exchange(m_requestedUrl, QString()).isEmpty())
        return;
    const QPointer<ZelXPixmap> self(this);
    if (m_scene)
        m_scene->endDownloadPixmap();
    if (self)
        emit m_pixmapPrivate->imageDownloadFinished(isShown);
}
