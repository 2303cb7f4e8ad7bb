/*
 * Answers a board's cloud requests with signals that carry the id of the request. An upload passes
 * from the picture to encoded bytes on a pool thread and from there to the cloud storage, while a
 * timer compares a list of deadlines with the clock. Downloads of one address share a single
 * request, whose result goes to each id that waits for it. Callbacks are bound to this object, and
 * loops that emit signals check that it still exists, because a slot may delete it.
 */
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"

#include "ZelBaseSupport/lmsgetfilesinfohttppod.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelnetworkutil.h"
#include "cloudstorage.h"
#include "imagematting/backgroundremoval.h"
#include "zel_guard/networkaccess.h"
#include "zelpainterlog.h"

#include <QFutureInterface>
#include <QThreadPool>

#include <asyncfuture.h>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const int downloadRepeats = 3;

bool isWebAddress(const QString &url)
{
    return NetworkAccess::isWebAddress(QUrl(url));
}

} // namespace

ZelXWebProxyHalvion::ZelXWebProxyHalvion(std::chrono::milliseconds uploadLimit)
    : m_uploadLimit(uploadLimit)
{
    // Deadlines are looked at once a second, so a limit of 10 s is noticed up to about a second
    // late.
    m_timer.setInterval(1s);
    connect(&m_timer, &QTimer::timeout, this, &ZelXWebProxyHalvion::timeoutUploadPix2Cos);
}

ZelXWebProxyHalvion::~ZelXWebProxyHalvion() = default;

// Background removal

void ZelXWebProxyHalvion::mattingPixmap(const QString &id, const QString &url)
{
    qCInfo(logBoard) << "black board matting url" << NetworkAccess::loggable(QUrl(url));
    if (!isWebAddress(url)) {
        const auto refuse = [this, id] { emit signalFinishMattingFinished(id, false, QString()); };
        // Queued, because the caller must have returned before the answer comes. A direct emit
        // would reach slots in the middle of the call.
        QMetaObject::invokeMethod(this, refuse, Qt::QueuedConnection);
        return;
    }
    BackgroundRemoval::request(id, url, this, [this, id](const QString &result) {
        emit signalFinishMattingFinished(id, !result.isEmpty(), result);
    });
}

// Uploads

void ZelXWebProxyHalvion::startUploadPix2Cos(QString id, QPixmap picture)
{
    // The entry is made before the encoding starts, so the limit covers encoding and upload
    // together.
    m_uploads.append({id, QDeadlineTimer(m_uploadLimit)});
    if (!m_timer.isActive())
        m_timer.start();
    // Qt converts pictures on the pool's own threads without calling further ones for help. Nobody waits for a job, and
    // one that comes up after the board has closed does nothing.
    QFutureInterface<QByteArray> encoding;
    encoding.reportStarted();
    const QPointer<QObject> self(this);
    // The picture becomes a QImage here, before the job starts: a QPixmap belongs to the GUI
    // thread, while a QImage can be used on a pool thread. The job's copy of the future interface
    // shares its state with the one observed below.
    QThreadPool::globalInstance()->start([encoding, self, image = picture.toImage()]() mutable {
        if (!self.isNull())
            encoding.reportResult(CloudStorage::encode(image));
        // Reported even when the board has gone and there is no result, so that the future doesn't
        // stay open.
        encoding.reportFinished();
    });
    AsyncFuture::observe(encoding.future()).context(this, [this, id](const QByteArray &file) {
        const auto finish = [this, id](const QString &url) { finishUpload(id, url); };
        // No bytes means that the picture could not be encoded. That counts as a failed upload,
        // and the cloud isn't asked.
        if (file.isEmpty())
            finish(QString());
        else
            CloudStorage::upload(file, this, finish);
    });
}

void ZelXWebProxyHalvion::finishUpload(const QString &id, const QString &url)
{
    // An upload that ran out of time has no entry any more, so a late end removes nothing here but
    // still emits. With a limit of 10 s, one that ends well after 14 s is reported as failed at
    // about 10 s and with its address after 14 s.
    const auto isMeant = [&id](const Upload &upload) { return upload.id == id; };
    m_uploads.erase(std::remove_if(m_uploads.begin(), m_uploads.end(), isMeant), m_uploads.end());
    if (m_uploads.isEmpty())
        m_timer.stop();
    qCInfo(logBoard) << (url.isEmpty() ? "ZelTrack uploadImage failed:" : "ZelTrack uploadImage ok:") << id;
    emit signalFinishUploadPix2Cos(id, !url.isEmpty(), url);
}

void ZelXWebProxyHalvion::timeoutUploadPix2Cos()
{
    // A slot of the signal may delete the proxy, so the loop tests this pointer before it touches
    // the list again.
    const QPointer<ZelXWebProxyHalvion> self(this);
    // The oldest are the first.
    while (self && !m_uploads.isEmpty() && m_uploads.first().end.hasExpired()) {
        // It has to be a copy: finishUpload takes the id by reference and erases the entry that
        // holds it.
        const QString id = m_uploads.first().id; // its entry goes before it is reported
        finishUpload(id, QString());
    }
}

// Downloads

void ZelXWebProxyHalvion::downloadPixFromCos(QString id, QString url, bool isFullUrl)
{
    const QString address = isFullUrl ? url : getFullUrl(url);
    if (!isWebAddress(address)) {
        const auto refuse = [this, id] { emit signalFinishDownloadPixFromCos(id, false, QByteArray()); };
        QMetaObject::invokeMethod(this, refuse, Qt::QueuedConnection);
        return;
    }
    // The first id for an address starts the download, and later ones only join the list. An id
    // that asks twice is listed twice and gets two answers.
    QStringList &ids = m_downloads[address];
    ids.append(id);
    if (ids.size() > 1)
        return;
    const auto task = ZelNetworkUtil::instance()->getDownloadTask(address);
    task->setCacheEnable(true);
    task->setRerequestCount(downloadRepeats);
    task->run().then(this, [this, address](const std::shared_ptr<ZelNetworkResult> &result) {
        const QPointer<ZelXWebProxyHalvion> self(this);
        const bool isHere = result->networkSuccess();
        // The entry is taken out before the first signal, so a slot that asks for the same address
        // again starts a new download instead of joining a finished one. The loop runs over a
        // local list, which outlives the proxy.
        const QStringList ids = m_downloads.take(address);
        for (const QString &id : ids) {
            if (self)
                emit signalFinishDownloadPixFromCos(id, isHere, isHere ? result->getData() : QByteArray());
        }
    });
}

// The file id itself plays the part of the request id in the answer.
void ZelXWebProxyHalvion::requestGetClouddiskFilesInfoByHomeworkFileId(QString fileId)
{
    LMSGetFilesInfoHttpPod request({fileId}, ZelEngine::CoreEngine::instance()->userId(), this);
    request.getFuture().then(this, [this, fileId](const LMSGetFilesInfoHttpPod::Answer &answer) {
        const QString path = LMSGetFilesInfoHttpPod::pathOf(fileId, answer);
        if (!path.isEmpty())
            emit responseFileUrlByFileId(fileId, path);
    });
}

QString ZelXWebProxyHalvion::getFullUrl(QString path)
{
    return CloudStorage::addressOf(path);
}
