#pragma once

#include <QNetworkAccessManager>
#include <QSslError>

/** Signs each request with the name of the program, keeps a cache on the disk, and tells of errors in certificates. */
class ZelNetworkAccessManager : public QNetworkAccessManager
{
    Q_OBJECT

public:
    explicit ZelNetworkAccessManager(QObject *parent = nullptr);

    /** Works the program's name and version into a text that the caller chose. */
    static QString makeUserAgent(const QString &agent);

signals:
    /** The request fails after this. */
    void signalSslErrors(QList<int> errors);

public slots:
    void copeSslErrors(QNetworkReply *reply, const QList<QSslError> &errors);

protected:
    QNetworkReply *createRequest(Operation operation, const QNetworkRequest &request, QIODevice *data) override;
};
