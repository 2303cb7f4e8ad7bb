#pragma once

#include <QObject>
#include <QPixmap>

class FileDownloader;

/** Fetches the picture of one item, and tries again when that fails. Owned by the item. */
class ZelXImageHandler : public QObject
{
    Q_OBJECT

public:
    /** A new address takes the place of the one that is being fetched. */
    void download(const QString &url, int maxRetries);
    QByteArray data() const;
    /** Null when something else than a picture has arrived. */
    QPixmap pixmap(QSize max) const;
    /** Forgets what has arrived. */
    void release();

signals:
    void finishDownload();
    void errorDownload();

private:
    void onDownloadImageFinished();
    void onDownloadImageError(int errorCode, const QString &errorString);

    FileDownloader *m_downloader = nullptr;
    int m_maxRetries = 1;
    int m_retryCount = 0;
};
