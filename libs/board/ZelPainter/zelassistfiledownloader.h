#pragma once

#include "zelpainterglobal.h"

#include <QElapsedTimer>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QUrl>
#include <QVector>

#include <memory>

class QFile;
class ZelNetworkAccessManager;

/**
 * Fetches one address into memory or into a file. Each start ends in exactly one of finished and error. A file is
 * written beside its place, and takes it only when it is complete and checked; until then the old one stays.
 *
 * Callers on other threads start and end a download by emitting its signals.
 */
class ZELPAINTER_EXPORT ZelAssistFileDownloader : public QObject
{
    Q_OBJECT

public:
    enum OwnError : int { FileError = 0, MemoryError = 1000, ChecksumError = 1001 };

    explicit ZelAssistFileDownloader(QObject *parent = nullptr);
    ZelAssistFileDownloader(const QUrl &url, QObject *parent);
    ZelAssistFileDownloader(const QUrl &url, const QString &filePath, QObject *parent);
    ~ZelAssistFileDownloader() override;

    void setIdAndUrl(const QString &id, const QUrl &url);
    void setFilePath(const QString &path);
    /** As lower-case hexadecimal digits. */
    void setExpectedMd5(const QByteArray &digest) { m_expectedMd5 = digest; }
    /** In bytes per second; 0 for no limit. */
    void setMaxDownloadSpeed(qint64 speed);
    void setCalcSpeed(bool on);

    bool isDownloading() const;
    QByteArray downloadedData() const { return m_data; }
    QByteArray resultMd5() const;
    QString filePath() const { return m_filePath; }
    QString errorString() const { return m_errorString; }
    QUrl url() const { return m_url; }

    /** This address always comes from the network and is never kept. */
    static void addNoCacheUrl(const QString &url);
    static bool isNoCacheUrl(const QString &url);

signals:
    void contentLengthChanged(qulonglong size);
    void downloadProgress(qlonglong bytesReceived, qlonglong bytesTotal);
    void downloadSpeed(qlonglong bytes, qlonglong ms);
    void finished(QString id);
    void signalLogResponse(int code, bool fromCache, QUrl url, QList<QNetworkReply::RawHeaderPair> headers);
    void error(QString id, int errorCode, QString errorString);
    void signalUnexpectedSslError(QList<int> errors);
    void download(QNetworkRequest::CacheLoadControl control = QNetworkRequest::PreferNetwork);
    void abort();

private:
    struct SpeedSample
    {
        qint64 msec;
        qint64 received;
    };

    void startDownload(QNetworkRequest::CacheLoadControl control);
    void request(QNetworkRequest::CacheLoadControl control);
    void abortDownload();
    void releaseReply();
    void parseContentSize();
    void takeContent();
    bool keep(const QByteArray &chunk);
    void onReplyFinished();
    bool followRedirect();
    void complete();
    bool openPartialFile();
    bool putFileInPlace();
    void fail(int code, const QString &text);
    void calcSpeed();

    ZelNetworkAccessManager *m_manager;
    QPointer<QNetworkReply> m_reply;
    QTimer m_transferTimer;
    QTimer m_speedTimer;
    qint64 m_speedLimit = 0;
    QElapsedTimer m_limitClock;
    QElapsedTimer m_speedClock;
    QVector<SpeedSample> m_speedSamples;
    bool m_calcSpeed = false;
    QUrl m_url;
    int m_redirects = 0;
    qint64 m_contentLength = -1;
    qint64 m_received = 0;
    QString m_filePath;
    std::unique_ptr<QFile> m_partialFile;
    QByteArray m_expectedMd5;
    QByteArray m_data;
    QString m_errorString;
    QString m_id;
};
