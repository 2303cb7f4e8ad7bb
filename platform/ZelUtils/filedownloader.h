#pragma once

#include <QNetworkRequest>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QUrl>

class QNetworkReply;

/**
 * Fetches one file from the web into memory. Each download ends in exactly one of the two signals, never inside the
 * call that started it; a new one takes the place of the one under way. Deleting it ends everything silently. It takes
 * nothing larger than a picture, unless its property "largestFile" says so.
 */
class FileDownloader : public QObject
{
    Q_OBJECT

public:
    explicit FileDownloader(QObject *parent, QSet<QString> options = {});
    ~FileDownloader() override;

    void setTargetUrl(const QUrl &url) { m_url = url; }
    void download(QNetworkRequest::CacheLoadControl control = QNetworkRequest::PreferNetwork);
    /** The complete body of the last download, empty after an error. */
    QByteArray downloadedData() const { return m_data; }

signals:
    void finished();
    /** The code is a QNetworkReply::NetworkError: 203 for a file that does not exist. */
    void error(int code, const QString &text);

private:
    void stop();
    void fail(int code, const QString &text);
    void onReplyFinished();

    QUrl m_url;
    QPointer<QNetworkReply> m_reply;
    QByteArray m_data;
    /** Tells a refusal that is still on its way from those of later downloads. */
    int m_download = 0;
};
