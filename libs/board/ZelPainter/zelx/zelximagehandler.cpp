/*
 * Runs one FileDownloader at a time and turns its outcome into finishDownload or errorDownload. A
 * new download releases the previous downloader first, and the arrived bytes stay in the current
 * one until release, so data and pixmap are to be read before that.
 */
#include "zelx/zelximagehandler.h"

#include "ZelUtils/filedownloader.h"
#include "zel_guard/picturefile.h"
#include "zelpainterlog.h"

#include <utility>

void ZelXImageHandler::download(const QString &url, int maxRetries)
{
    if (url.isEmpty())
        return;
    m_maxRetries = maxRetries;
    m_retryCount = 0;
    release();
    m_downloader = new FileDownloader(this, {});
    connect(m_downloader, &FileDownloader::finished, this, &ZelXImageHandler::onDownloadImageFinished);
    connect(m_downloader, &FileDownloader::error, this, &ZelXImageHandler::onDownloadImageError);
    m_downloader->setTargetUrl(QUrl(url));
    m_downloader->download();
}

QByteArray ZelXImageHandler::data() const
{
    return m_downloader ? m_downloader->downloadedData() : QByteArray();
}

QPixmap ZelXImageHandler::pixmap(QSize max) const
{
    return PictureFile::pixmapFromData(data(), max, true);
}

void ZelXImageHandler::release()
{
    // It may be the one whose signal is being handled.
    if (FileDownloader *downloader = std::exchange(m_downloader, nullptr)) {
        // Cut off before the delayed deletion, so that a late signal of the old downloader can't
        // be taken for one of its successor.
        downloader->disconnect(this);
        downloader->deleteLater();
    }
}

void ZelXImageHandler::onDownloadImageFinished()
{
    // An empty answer is reported as an error at once, without another attempt.
    if (data().isEmpty())
        emit errorDownload();
    else
        emit finishDownload();
}

void ZelXImageHandler::onDownloadImageError(int errorCode, const QString &errorString)
{
    if (m_retryCount <= m_maxRetries) {
        ++m_retryCount;
        m_downloader->download();
        return;
    }
    qCWarning(logBoard) << "fail to download a picture:" << errorCode << errorString;
    emit errorDownload();
}
