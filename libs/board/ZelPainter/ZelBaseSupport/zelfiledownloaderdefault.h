#pragma once

#include "ZelBaseSupport/zelfiledownloader.h"

class FileDownloader;

/** One download of the service below: what the classroom's downloader reports, with its id. */
class FileDownloaderAssist : public QObject
{
    Q_OBJECT

public:
    explicit FileDownloaderAssist(QObject *parent);

    void download(const QString &id, const QString &url);
    QByteArray downloadedData() const;

signals:
    void finished(QString id);
    void error(QString id, int errorCode, QString errorString);

private:
    QString m_id;
    FileDownloader *m_downloader;
};

/** The service that a view gets. It fetches through the classroom's downloader. */
class ZELPAINTER_EXPORT ZelFileDownloaderDefault : public ZelFileDownloader
{
    Q_OBJECT

public:
    ZelFileDownloaderDefault();

    void download(QString id, QString url) override;
    QByteArray downloadedData(QString id) override;

private:
    QMap<QString, QPointer<FileDownloaderAssist>> m_downloads;
};
