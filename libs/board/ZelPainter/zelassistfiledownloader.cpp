/*
 * Downloads one address at a time, into memory or into a ".partial" file that gets its final name
 * when it is complete. startDownload() resets the redirect count and calls request(), which drops
 * the earlier reply, empties the store and connects the new one. takeContent() then moves data out
 * in timed portions, and onReplyFinished() follows a redirect or takes the rest and completes.
 * Both complete() and fail() release the reply before they emit, so a slot may start the next
 * download. Slots may also delete the object, so code that uses members after an emit checks a
 * QPointer first.
 */
#include "zelassistfiledownloader.h"

#include "zel_guard/networkaccess.h"
#include "zelnetworkaccessmanager.h"

#include <QCryptographicHash>
#include <QFile>
#include <QSet>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <new>

using namespace std::chrono_literals;

namespace {

constexpr auto TransferInterval = 50ms;
constexpr auto SpeedInterval = 1s;
const int mostSpeedSamples = 5;
const int mostRedirects = 10;
// Seconds of data the reply may hold at the speed limit: 100000 bytes a second give a buffer of
// 200000. A limit of 0 gives a size of 0, which Qt takes as unlimited.
const double readAhead = 2.0;

// One set for all downloaders in the process, created at its first use.
QSet<QString> &noCacheUrls()
{
    static QSet<QString> urls;
    return urls;
}

bool isRedirect(int status)
{
    return status == 301 || status == 302 || status == 303 || status == 305 || status == 307;
}

// Gives 0 while there is no HTTP status, which takeContent() reads as nothing to take yet.
int statusOf(const QNetworkReply &reply)
{
    return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

} // namespace

ZelAssistFileDownloader::ZelAssistFileDownloader(QObject *parent)
    : QObject(parent)
    , m_manager(new ZelNetworkAccessManager(this))
{
    // readyRead starts the timer just when it is idle, so a burst of signals leads to one pass
    // every 50 ms. takeContent() starts it again while data is left.
    m_transferTimer.setSingleShot(true);
    connect(&m_transferTimer, &QTimer::timeout, this, &ZelAssistFileDownloader::takeContent);
    connect(&m_speedTimer, &QTimer::timeout, this, &ZelAssistFileDownloader::calcSpeed);
    connect(m_manager, &ZelNetworkAccessManager::signalSslErrors, this,
            &ZelAssistFileDownloader::signalUnexpectedSslError);
    // These signals serve as commands. Emitted from another thread, they are queued by Qt and
    // carried out in the thread of this object.
    connect(this, &ZelAssistFileDownloader::download, this, &ZelAssistFileDownloader::startDownload);
    connect(this, &ZelAssistFileDownloader::abort, this, &ZelAssistFileDownloader::abortDownload);
}

ZelAssistFileDownloader::ZelAssistFileDownloader(const QUrl &url, QObject *parent)
    : ZelAssistFileDownloader(parent)
{
    m_url = url;
}

ZelAssistFileDownloader::ZelAssistFileDownloader(const QUrl &url, const QString &filePath, QObject *parent)
    : ZelAssistFileDownloader(url, parent)
{
    setFilePath(filePath);
}

ZelAssistFileDownloader::~ZelAssistFileDownloader()
{
    releaseReply();
}

void ZelAssistFileDownloader::setIdAndUrl(const QString &id, const QUrl &url)
{
    m_id = id;
    m_url = url;
}

void ZelAssistFileDownloader::setFilePath(const QString &path)
{
    m_filePath = path;
    // The partial file lies beside its target, so the final rename stays within one directory.
    m_partialFile = std::make_unique<QFile>(path + QLatin1String(".partial"));
}

void ZelAssistFileDownloader::setMaxDownloadSpeed(qint64 speed)
{
    m_speedLimit = speed;
    if (m_reply)
        m_reply->setReadBufferSize(qint64(speed * readAhead));
}

void ZelAssistFileDownloader::setCalcSpeed(bool on)
{
    // Read when a request starts, so a change does not affect a download already under way.
    m_calcSpeed = on;
}

bool ZelAssistFileDownloader::isDownloading() const
{
    return m_reply && m_reply->isRunning();
}

QByteArray ZelAssistFileDownloader::resultMd5() const
{
    QCryptographicHash hash(QCryptographicHash::Md5);
    if (m_filePath.isEmpty()) {
        hash.addData(m_data);
        return hash.result().toHex();
    }
    QFile file(m_filePath);
    // A file that cannot be opened or read gives an empty result, which differs from the checksum
    // of an empty file.
    return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result().toHex() : QByteArray();
}

void ZelAssistFileDownloader::addNoCacheUrl(const QString &url)
{
    noCacheUrls().insert(url);
}

bool ZelAssistFileDownloader::isNoCacheUrl(const QString &url)
{
    return noCacheUrls().contains(url);
}

void ZelAssistFileDownloader::startDownload(QNetworkRequest::CacheLoadControl control)
{
    // Reset here and not in request(), which also runs for each redirect. There the count would
    // never reach its limit.
    m_redirects = 0;
    request(control);
}

void ZelAssistFileDownloader::request(QNetworkRequest::CacheLoadControl control)
{
    // Comes before the store is emptied, so that nothing from the earlier reply can end up in the
    // new download.
    releaseReply();
    m_data.clear();
    m_received = 0;
    // Stands for an unknown length until the header arrives, and is passed on as such with the
    // progress.
    m_contentLength = -1;
    if (!openPartialFile()) {
        fail(FileError, QStringLiteral("open file %1 error!").arg(m_filePath));
        return;
    }
    // Redirect targets come through here too, so they have to pass the same test.
    if (!NetworkAccess::isWebAddress(m_url)) {
        fail(QNetworkReply::ProtocolUnknownError, tr("Network error: %1").arg(QNetworkReply::ProtocolUnknownError));
        return;
    }

    QNetworkRequest request = NetworkAccess::request(m_url);
    // Qt must not follow redirects by itself, or followRedirect() could neither count them nor
    // refuse a step from https to http.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    const bool isCached = !isNoCacheUrl(m_url.toString());
    // For a listed address this overrides what the caller asked for, and the answer is not saved
    // to the cache either.
    if (!isCached)
        control = QNetworkRequest::AlwaysNetwork;
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, control);
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, isCached);
    if (control == QNetworkRequest::AlwaysNetwork)
        request.setRawHeader("ZEL-Cache-Control", "no-cache");

    m_reply = m_manager->get(request);
    m_reply->setReadBufferSize(qint64(m_speedLimit * readAhead));
    connect(m_reply, &QNetworkReply::metaDataChanged, this, &ZelAssistFileDownloader::parseContentSize);
    connect(m_reply, &QNetworkReply::readyRead, this, [this] {
        if (!m_transferTimer.isActive())
            m_transferTimer.start(TransferInterval);
    });
    connect(m_reply, &QNetworkReply::finished, this, &ZelAssistFileDownloader::onReplyFinished);
    if (m_calcSpeed) {
        m_speedClock.start();
        // A first sample at zero gives calcSpeed() something to measure from at its first tick.
        m_speedSamples = {{0, 0}};
        m_speedTimer.start(SpeedInterval);
    }
}

void ZelAssistFileDownloader::abortDownload()
{
    // Aborting makes the reply finish with an error, so the caller hears of it through error()
    // like any other failure.
    if (m_reply && !m_reply->isFinished())
        m_reply->abort();
}

/** Whatever it still has to say, nobody hears it. */
void ZelAssistFileDownloader::releaseReply()
{
    m_transferTimer.stop();
    m_speedTimer.stop();
    if (!m_reply)
        return;
    // The order matters: abort() emits finished() at once, and without the disconnect
    // onReplyFinished() would run in the middle of a release or a destructor. The reply may be the
    // one whose signal is being handled, hence deleteLater().
    m_reply->disconnect(this);
    m_reply->abort();
    m_reply->deleteLater();
    m_reply.clear();
}

void ZelAssistFileDownloader::parseContentSize()
{
    const QVariant length = m_reply->header(QNetworkRequest::ContentLengthHeader);
    // The length of a redirect answer says nothing about the content that is wanted.
    if (!length.isValid() || isRedirect(statusOf(*m_reply)))
        return;
    m_contentLength = length.toLongLong();
    emit contentLengthChanged(qulonglong(m_contentLength));
}

void ZelAssistFileDownloader::takeContent()
{
    const int status = m_reply ? statusOf(*m_reply) : 0;
    // Keeps the bodies of error pages and redirects out of the result.
    if (status == 0 || status >= 400 || isRedirect(status) || m_reply->error() != QNetworkReply::NoError)
        return;
    qint64 allowance = m_reply->bytesAvailable();
    if (m_speedLimit > 0 && !m_reply->isFinished()) {
        // The share grows with the time since the last pass: at 100000 bytes a second, 50 ms allow
        // 5000 bytes. The time is capped at one second, so a long pause does not allow a burst
        // beyond 100000. The first pass counts as a full second.
        const qint64 elapsed = m_limitClock.isValid() ? std::min<qint64>(m_limitClock.elapsed(), 1000) : 1000;
        m_limitClock.start();
        allowance = std::min(allowance, m_speedLimit * elapsed / 1000);
    }
    // After a failure the reply has been released and the object may be gone, so nothing below may
    // run.
    if (!keep(m_reply->read(allowance)))
        return;
    if (m_reply->bytesAvailable() > 0)
        m_transferTimer.start(TransferInterval);
}

/** False when the download has ended for it. */
bool ZelAssistFileDownloader::keep(const QByteArray &chunk)
{
    m_received += chunk.size();
    // Counts what has really arrived and not the announced length, which can be missing. Files and
    // content held in memory have different limits.
    if (m_received > (m_partialFile ? NetworkAccess::LargestFile : NetworkAccess::LargestPicture)) {
        fail(QNetworkReply::UnknownContentError, tr("Network error: %1").arg(int(QNetworkReply::UnknownContentError)));
        return false;
    }
    if (m_partialFile) {
        // A short write counts as a failure too, as on a full disk.
        if (m_partialFile->write(chunk) == chunk.size())
            return true;
        fail(FileError, m_partialFile->errorString());
        return false;
    }
    try {
        m_data += chunk;
    } catch (const std::bad_alloc &) {
        fail(MemoryError, tr("memory error"));
        return false;
    }
    return true;
}

void ZelAssistFileDownloader::onReplyFinished()
{
    // A slot of signalLogResponse() may delete this object or start another download. In both
    // cases this reply is no longer of concern.
    const QPointer<ZelAssistFileDownloader> self(this);
    const QPointer<QNetworkReply> reply = m_reply;
    emit signalLogResponse(statusOf(*reply), reply->attribute(QNetworkRequest::SourceIsFromCacheAttribute).toBool(),
                           reply->url(), reply->rawHeaderPairs());
    if (!self || m_reply != reply)
        return;
    // The error is tested first, then the redirect, whose body is not kept. What a speed limit has
    // left in the reply is read here in one go, through keep() so that the size limit still holds.
    if (reply->error() != QNetworkReply::NoError)
        fail(reply->error(), tr("Network error: %1").arg(int(reply->error())));
    else if (!followRedirect() && keep(reply->readAll()))
        complete();
}

bool ZelAssistFileDownloader::followRedirect()
{
    if (!isRedirect(statusOf(*m_reply)))
        return false;
    // A relative target is resolved against the present address: from /a/b, a target of c leads to
    // /a/c.
    const QUrl target = m_url.resolved(m_reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl());
    const bool losesSecurity = m_url.scheme() == QLatin1String("https") && target.scheme() == QLatin1String("http");
    // Ten redirects are followed and the eleventh fails. True is returned for a failure as well,
    // since it means that the answer has been dealt with and must not be completed.
    if (++m_redirects > mostRedirects || losesSecurity) {
        const int code = losesSecurity ? QNetworkReply::InsecureRedirectError : QNetworkReply::TooManyRedirectsError;
        fail(code, tr("Network error: %1").arg(code));
        return true;
    }
    m_url = target;
    request(QNetworkRequest::PreferNetwork);
    return true;
}

void ZelAssistFileDownloader::complete()
{
    releaseReply();
    if (!putFileInPlace())
        return;
    const QPointer<ZelAssistFileDownloader> self(this);
    // Brings the progress up to the final count, which the last tick may have missed. An empty
    // answer gives no progress but still finishes.
    if (m_received > 0)
        emit downloadProgress(m_received, m_contentLength);
    if (self)
        emit finished(m_id);
}

bool ZelAssistFileDownloader::openPartialFile()
{
    if (!m_partialFile)
        return true;
    // An aborted download may have left the file open, and Qt does not open a file twice.
    m_partialFile->close();
    return m_partialFile->open(QIODevice::WriteOnly | QIODevice::Truncate);
}

/** The old file stays until the new one is whole and has proved to be the right one. */
bool ZelAssistFileDownloader::putFileInPlace()
{
    QCryptographicHash hash(QCryptographicHash::Md5);
    if (m_partialFile) {
        // Buffered data can still fail to reach the disk here, so the result is kept and tested
        // before the rename.
        const bool isWritten = m_partialFile->flush();
        m_partialFile->close();
        if (!isWritten) {
            fail(FileError, m_partialFile->errorString());
            return false;
        }
        if (!m_expectedMd5.isEmpty() && m_partialFile->open(QIODevice::ReadOnly)) {
            hash.addData(m_partialFile.get());
            m_partialFile->close();
        }
    } else {
        hash.addData(m_data);
    }
    // The digest is lower-case hex text, so the expected one has to be written the same way. With
    // none set, the content is accepted unchecked.
    if (!m_expectedMd5.isEmpty() && hash.result().toHex() != m_expectedMd5) {
        m_data.clear();
        fail(ChecksumError, QStringLiteral("checksum error"));
        return false;
    }
    if (!m_partialFile)
        return true;
    std::error_code problem;
    // Unlike QFile::rename(), this replaces an existing target. With the error code passed in, a
    // failure is reported there and not thrown.
    std::filesystem::rename(QFile::encodeName(m_partialFile->fileName()).constData(),
                            QFile::encodeName(m_filePath).constData(), problem);
    if (problem)
        fail(FileError, QString::fromStdString(problem.message()));
    return !problem;
}

void ZelAssistFileDownloader::fail(int code, const QString &text)
{
    // Comes before the signal, whose slot may start anew or delete this object. The partial file
    // is closed but stays on disk until the next start empties it.
    releaseReply();
    if (m_partialFile)
        m_partialFile->close();
    m_errorString = text;
    emit error(m_id, code, text);
}

void ZelAssistFileDownloader::calcSpeed()
{
    // The speed is an average over at most five seconds. At the fifth tick the oldest sample is
    // the one at 0 s, which is then removed, so the sixth measures from 1 s to 6 s.
    const SpeedSample oldest = m_speedSamples.first();
    const SpeedSample now{m_speedClock.elapsed(), m_received};
    m_speedSamples.append(now);
    if (m_speedSamples.size() > mostSpeedSamples)
        m_speedSamples.removeFirst();
    const QPointer<ZelAssistFileDownloader> self(this);
    emit downloadSpeed(now.received - oldest.received, now.msec - oldest.msec);
    if (self)
        emit downloadProgress(m_received, m_contentLength);
}
