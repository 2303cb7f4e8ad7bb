/*
 * Uploads a local file in steps: a call queued to the GUI thread gets a temporary key, store puts
 * the file under a new name on the key's host, and answer reports the outcome. Callers learn the
 * result only through done, which runs on a thread of the global pool and not on the GUI thread.
 */
#include "PortalEngine/fileuploadmanager.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelutils.h"
#include "zel_guard/networkaccess.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QFutureWatcher>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRunnable>
#include <QThreadPool>
#include <QUuid>

namespace {

void answer(const FileUploadManager::Done &done, FileUploadManager::Status status, const QString &storedPath, int size)
{
    QThreadPool::globalInstance()->start(QRunnable::create([=] { done(QString(), status, storedPath, size); }));
}

/** On the GUI thread, where the network is. */
void store(const QString &localPath, const CosTempTokenKey &key, const QString &folder,
           const FileUploadManager::Done &done)
{
    auto file = std::make_unique<QFile>(localPath);
    if (!file->open(QIODevice::ReadOnly)) {
        answer(done, FileUploadManager::UploadUnreadable, QString(), 0);
        return;
    }
    const int size = int(file->size());
    // A fresh UUID keeps files of the same name apart. Of the local name only the part after the
    // last dot stays, so a.tar.gz ends in gz.
    const QString path =
        QStringLiteral("%1/%2.%3")
            .arg(folder, QUuid::createUuid().toString(QUuid::WithoutBraces), QFileInfo(localPath).suffix());
    QNetworkRequest request = NetworkAccess::request(QUrl(ZelUtils::urlSplicing({key.getHost(), path})));
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/octet-stream");
    QNetworkReply *reply = NetworkAccess::manager()->put(request, file.get());
    // The reply reads from the file while it sends, so the file has to live as long. As its child
    // it goes when the reply is deleted.
    file.release()->setParent(reply);
    QObject::connect(reply, &QNetworkReply::finished, reply, [=] {
        reply->deleteLater();
        const bool isStored = reply->error() == QNetworkReply::NoError;
        answer(done, isStored ? FileUploadManager::UploadStored : FileUploadManager::UploadRefused,
               isStored ? path : QString(), size);
    });
}

} // namespace

int FileUploadManager::requestUploadCloudDiskFile(QString localPath, Done done, QString &,
                                                  CosUploadPathPrefixPod prefix)
{
    const auto request = [=] {
        ZelEngine::CoreEngine *engine = ZelEngine::CoreEngine::instance();
        auto *watcher = new QFutureWatcher<CosTempTokenKey>(NetworkAccess::manager());
        QObject::connect(watcher, &QFutureWatcher<CosTempTokenKey>::finished, watcher, [=] {
            watcher->deleteLater();
            // A cancelled future has no result to take, so this is asked before result().
            if (watcher->future().isCanceled())
                answer(done, UploadRefused, QString(), int(QFileInfo(localPath).size()));
            else
                store(localPath, watcher->result(), prefix.prefix, done);
        });
        // Set after finished is connected, so that a future that ends quickly is not missed.
        watcher->setFuture(CosTempToken::getCosTempToken(TokenFlag(prefix.tokenFlag), engine->serverTimeSeconds(),
                                                         engine->userId(), engine->webApiBase()));
    };
    QMetaObject::invokeMethod(QCoreApplication::instance(), request, Qt::QueuedConnection);
    // Returned before the upload has begun, so it tells nothing about success.
    return 0;
}
