/*
 * Puts the bytes into the storage over HTTP under a path made from the day and a random id, and
 * turns the end of the reply into finished or failed.
 */
#include "PortalEngine/tencentcosuploader.h"

#include "ZelUtils/zelutils.h"
#include "zel_guard/networkaccess.h"

#include <QDateTime>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QUuid>

TencentCosUploader::TencentCosUploader(QObject *parent)
    : QObject(parent)
{}

TencentCosUploader::~TencentCosUploader()
{
    if (!m_reply)
        return;
    // abort() emits the reply's finished signal at once, so the link to this object goes first, or
    // failed would be emitted from the destructor. The reply's own deleteLater link stays.
    m_reply->disconnect(this);
    m_reply->abort();
}

void TencentCosUploader::uploadFile(const CosTempTokenKey &key, FileType type, const QByteArray &bytes,
                                    const QDateTime &time, QSharedPointer<TimeoutPod> timeouts,
                                    QSharedPointer<CosUploadPathPrefixPod>)
{
    const bool isPng = type == FilePng;
    // For FilePng the path is the eight-digit day, a slash, a UUID without braces and .png; every
    // other type counts as JPEG.
    const QString path =
        QStringLiteral("%1/%2.%3")
            .arg(time.toString(QStringLiteral("yyyyMMdd")), QUuid::createUuid().toString(QUuid::WithoutBraces),
                 isPng ? QStringLiteral("png") : QStringLiteral("jpg"));
    QNetworkRequest request = NetworkAccess::request(QUrl(ZelUtils::urlSplicing({key.getHost(), path})));
    request.setHeader(QNetworkRequest::ContentTypeHeader, isPng ? "image/png" : "image/jpeg");
    if (timeouts && timeouts->transfer > 0)
        request.setTransferTimeout(timeouts->transfer);

    m_reply = NetworkAccess::manager()->put(request, bytes);
    // Deletion waits for the event loop, so the next slot can still read m_reply.
    connect(m_reply, &QNetworkReply::finished, m_reply, &QObject::deleteLater);
    connect(m_reply, &QNetworkReply::finished, this, [this, path] {
        if (m_reply->error() == QNetworkReply::NoError)
            emit finished(path);
        else
            emit failed();
    });
}
