/*
 * Sends a file, or only a query about one, by POST and blocks until the reply has finished. Both
 * calls build their address with requestTo(), use a network manager of their own and leave the
 * waiting to waitFor(), whose return value is a QNetworkReply error code.
 */
#include "ZelUtils/filetransfermanager.h"

#include "zel_guard/networkaccess.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QFile>
#include <QFileInfo>
#include <QHttpMultiPart>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace {

QNetworkRequest requestTo(const QString &url, const QUrlQuery &query)
{
    QUrl address(url);
    // Replaces a query that the address already has.
    address.setQuery(query);
    return NetworkAccess::request(address);
}

/** Waits for the answer, but not when the program ends. */
int waitFor(QNetworkReply *reply, QString &result)
{
    QEventLoop loop;
    QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    QObject::connect(QCoreApplication::instance(), &QCoreApplication::aboutToQuit, &loop, &QEventLoop::quit);
    // A reply that has already finished would not emit the signal again, and the loop would not
    // end.
    if (!reply->isFinished())
        loop.exec();
    // The loop was ended by the program's exit, so the result stays as the caller passed it.
    if (!reply->isFinished())
        return QNetworkReply::OperationCanceledError;
    // Read even after an error, so the caller also sees what the service said when it refused.
    result = QString::fromUtf8(reply->readAll());
    return reply->error();
}

} // namespace

int FileTransferManager::uploadFilePath(QString url, QUrlQuery query, QString &result, FileTransferTrackPod)
{
    QNetworkAccessManager manager; // the shared one belongs to the GUI thread
    QNetworkRequest request = requestTo(url, query);
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    return waitFor(manager.post(request, QByteArray()), result);
}

int FileTransferManager::upload(QString url, QUrlQuery query, QString localPath, QString &result, FileTransferTrackPod,
                                QString fieldName)
{
    QFile file(localPath);
    if (!file.open(QIODevice::ReadOnly))
        return QNetworkReply::ContentNotFoundError;
    QNetworkAccessManager manager;
    QHttpMultiPart form(QHttpMultiPart::FormDataType);
    QHttpPart part;
    // A quote would end the quoted file name in the header early: a"b.png is sent as a_b.png.
    const QString name = QFileInfo(localPath).fileName().replace('"', '_');
    part.setHeader(QNetworkRequest::ContentDispositionHeader,
                   QStringLiteral("form-data; name=\"%1\"; filename=\"%2\"").arg(fieldName, name));
    // The part reads from the file during the transfer, so the file has to stay open until
    // waitFor() returns.
    part.setBodyDevice(&file);
    form.append(part);
    return waitFor(manager.post(requestTo(url, query), &form), result);
}
