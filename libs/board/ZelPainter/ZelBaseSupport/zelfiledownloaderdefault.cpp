/*
 * Implements the download service on top of FileDownloader, whose signals carry no id. One
 * FileDownloaderAssist for each download adds it, and the service keeps these helpers by id until
 * their bytes are taken.
 */
#include "ZelBaseSupport/zelfiledownloaderdefault.h"

#include "ZelUtils/filedownloader.h"

FileDownloaderAssist::FileDownloaderAssist(QObject *parent)
    : QObject(parent)
    , m_downloader(new FileDownloader(this, {}))
{
    // The id is read when the signal comes, not when it is connected.
    connect(m_downloader, &FileDownloader::finished, this, [this] { emit finished(m_id); });
    connect(m_downloader, &FileDownloader::error, this,
            [this](int code, const QString &text) { emit error(m_id, code, text); });
}

void FileDownloaderAssist::download(const QString &id, const QString &url)
{
    if (id == m_id)
        return;
    // Set before the download starts, so that even an immediate signal carries the right id.
    m_id = id;
    m_downloader->setTargetUrl(QUrl(url));
    m_downloader->download(QNetworkRequest::PreferNetwork);
}

QByteArray FileDownloaderAssist::downloadedData() const
{
    return m_downloader->downloadedData();
}

ZelFileDownloaderDefault::ZelFileDownloaderDefault() = default;

void ZelFileDownloaderDefault::download(QString id, QString url)
{
    if (m_downloads.contains(id))
        return;
    auto *assist = new FileDownloaderAssist(this);
    connect(assist, &FileDownloaderAssist::finished, this, &ZelFileDownloader::finished);
    connect(assist, &FileDownloaderAssist::error, this,
            [this](const QString &failed, int, const QString &text) { emit error(failed, text); });
    // The map of the base class is private, so these helpers need one of their own.
    m_downloads.insert(id, assist);
    assist->download(id, url);
}

QByteArray ZelFileDownloaderDefault::downloadedData(QString id)
{
    const QPointer<FileDownloaderAssist> assist = m_downloads.take(id);
    if (!assist)
        return QByteArray();
    const QByteArray bytes = assist->downloadedData();
    // The helper lives on until the event loop deletes it. Without the disconnect, a late signal
    // could be reported under an id that is already in use again.
    assist->disconnect(this);
    assist->deleteLater();
    return bytes;
}
