/*
 * Runs one download at a time: download() drops the previous reply, starts a request and waits for
 * onReplyFinished(), which stores the body or calls fail(). Both ways release the reply through
 * stop() before they signal, so a slot may start the next download at once.
 */
#include "ZelUtils/filedownloader.h"

#include "zel_guard/networkaccess.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

#include <utility>

FileDownloader::FileDownloader(QObject *parent, QSet<QString>)
    : QObject(parent)
{}

FileDownloader::~FileDownloader()
{
    stop();
}

void FileDownloader::download(QNetworkRequest::CacheLoadControl control)
{
    stop();
    m_data.clear();
    const int download = ++m_download;
    if (!NetworkAccess::isWebAddress(m_url)) {
        // A newer download makes an older refusal silent: if number 1 was refused and number 2 has
        // begun, 1 no longer equals m_download.
        const auto refuse = [this, download] {
            if (download == m_download)
                emit error(QNetworkReply::ProtocolUnknownError, QStringLiteral("no address of the web"));
        };
        // Queued, so that the caller gets the error only after download() has returned.
        QMetaObject::invokeMethod(this, refuse, Qt::QueuedConnection);
        return;
    }
    QNetworkRequest request = NetworkAccess::request(m_url);
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, control);
    m_reply = NetworkAccess::manager()->get(request);
    connect(m_reply, &QNetworkReply::finished, this, &FileDownloader::onReplyFinished);
    const QVariant largest = property("largestFile");
    NetworkAccess::limitAnswer(m_reply, largest.isValid() ? largest.toLongLong() : NetworkAccess::LargestPicture);
}

void FileDownloader::stop()
{
    QNetworkReply *reply = std::exchange(m_reply, nullptr).data();
    if (!reply)
        return;
    // Must come before abort(), which emits finished() at once and would lead back into
    // onReplyFinished().
    reply->disconnect(this);
    reply->abort();
    reply->deleteLater();
}

void FileDownloader::fail(int code, const QString &text)
{
    stop();
    emit error(code, text);
}

void FileDownloader::onReplyFinished()
{
    if (m_reply->error() != QNetworkReply::NoError) {
        fail(m_reply->error(), NetworkAccess::errorText(*m_reply));
        return;
    }
    // Read before stop(), which gives the reply away.
    m_data = m_reply->readAll();
    stop();
    emit finished();
}
