#include "ZelBaseSupport/imagedownloader.h"

#include "ZelBaseSupport/zelfiledownloader.h"
#include "zel_guard/networkaccess.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"

#include <QFile>
#include <QTimer>
#include <QUuid>

using namespace std::chrono_literals;

namespace {

/** As many as the network asks one server for. */
const int mostAtOnce = 6;
const int mostRetries = 3;
constexpr auto RetryDelay = 500ms;

} // namespace

std::chrono::milliseconds ImageDownloader::longestFailure = 50s;
std::chrono::milliseconds ImageDownloader::longestDownload = 10min;

ImageDownloader::ImageDownloader(ZelGraphicsView *view, QSize max, QObject *parent)
    : QObject(parent)
    , m_view(view)
    , m_service(view->getFileDownloader())
    , m_max(max)
{
    connect(m_service, &ZelFileDownloader::finished, this, &ImageDownloader::onFinished);
    connect(m_service, &ZelFileDownloader::error, this, &ImageDownloader::onError);
}

void ImageDownloader::download(const QString &url)
{
    m_waiting.enqueue({url, m_view && m_view->getHasAuthority(), 0, {}});
    startNext();
}

void ImageDownloader::startNext()
{
    if (m_waiting.isEmpty() || m_underWay.size() >= mostAtOnce)
        return;
    const QString id = QUuid::createUuid().toString();
    m_underWay.insert(id, m_waiting.dequeue());
    QTimer::singleShot(longestDownload, this, [this, id] { giveUp(id, QStringLiteral("it takes too long")); });
    ask(id);
}

void ImageDownloader::ask(const QString &id)
{
    const auto download = m_underWay.find(id);
    if (download == m_underWay.end() || !m_service)
        return;
    download->asked.start();
    m_service->download(id, download->url);
}

/** The service keeps a download until its bytes are taken. */
QByteArray ImageDownloader::release(const QString &id)
{
    return m_service ? m_service->downloadedData(id) : QByteArray();
}

void ImageDownloader::onFinished(const QString &id)
{
    const auto download = m_underWay.find(id);
    if (download == m_underWay.end())
        return;
    const bool mayDraw = download->mayDraw;
    m_underWay.erase(download);
    decode(release(id), mayDraw);
    startNext();
}

void ImageDownloader::read(const QString &path)
{
    QFile file(path);
    decode(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray(), m_view && m_view->getHasAuthority());
}

/** Whatever lies at the address may take long to read. */
void ImageDownloader::decode(const QByteArray &bytes, bool mayDraw)
{
    PictureDecoder::decodeAside(
        this,
        [bytes, max = m_max]() -> PictureDecoder::Result {
            return {PictureDecoder::decode(bytes, max, true), {}};
        },
        [this, mayDraw](const PictureDecoder::Result &result) {
            if (mayDraw && m_view && !m_view->getHasAuthority())
                emit withdrawn();
            else
                emit finished(result.image);
        });
}

void ImageDownloader::onError(const QString &id, const QString &problem)
{
    const auto download = m_underWay.find(id);
    if (download == m_underWay.end())
        return;
    qCWarning(logBoard) << "fail to download image, " << id << problem;
    if (download->retries >= mostRetries || download->asked.hasExpired(longestFailure.count())) {
        giveUp(id, problem);
        return;
    }
    ++download->retries;
    release(id);
    QTimer::singleShot(RetryDelay, this, [this, id] { ask(id); });
}

void ImageDownloader::giveUp(const QString &id, const QString &problem)
{
    const auto download = m_underWay.find(id);
    if (download == m_underWay.end())
        return;
    qCCritical(logBoard) << "[Sentry]"
                         << "downloader image error :" << NetworkAccess::loggable(QUrl(download->url)) << id << problem;
    m_underWay.erase(download);
    release(id);
    startNext();
    emit finished(QImage());
}
