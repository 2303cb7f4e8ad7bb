/*
 * Turns pictures into PNG or JPG bytes and puts them into the cloud storage in two steps: a
 * temporary key is fetched first, then an uploader sends the bytes with it. A failure in either
 * step reaches the caller's function as an empty address. Both steps are tied to the context
 * object, which also owns the uploader.
 */
#include "cloudstorage.h"

#include "PortalEngine/tencentcosuploader.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "zelpainterlog.h"

#include <QBuffer>
#include <QImage>

#include <asyncfuture.h>

namespace {

void uploadWith(const CosTempTokenKey &key, const QByteArray &picture, QObject *context,
                const std::function<void(const QString &)> &done)
{
    auto *uploader = new TencentCosUploader(context);
    QObject::connect(uploader, &TencentCosUploader::finished, context, [uploader, key, done](const QString &path) {
        // Deleted later, not at once, because the uploader is still emitting this signal.
        uploader->deleteLater();
        qCInfo(logBoard) << "pathInCos" << path;
        done(QStringLiteral("%1/%2").arg(key.getHost(), path));
    });
    QObject::connect(uploader, &TencentCosUploader::failed, context, [uploader, done] {
        uploader->deleteLater();
        done(QString());
    });
    // The type is told from the first bytes, so a JPG, which starts with FF D8 FF, goes up as
    // FileOther.
    const auto type = picture.startsWith("\x89PNG") ? TencentCosUploader::FilePng : TencentCosUploader::FileOther;
    uploader->uploadFile(key, type, picture, ZelEngine::CoreEngine::instance()->serverDateTime(),
                         QSharedPointer<TimeoutPod>::create(5000, 180000, -1), nullptr);
}

} // namespace

QString CloudStorage::addressOf(const QString &path)
{
    return ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->storageHost(), path});
}

QByteArray CloudStorage::encode(const QImage &picture)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    // JPG cannot hold transparency. A null picture writes nothing, and the empty result tells the
    // caller that encoding failed.
    picture.save(&buffer, picture.hasAlphaChannel() ? "PNG" : "JPG");
    return bytes;
}

bool CloudStorage::isEncoded(const QByteArray &file)
{
    return file.startsWith("\x89PNG") || file.startsWith("\xFF\xD8\xFF");
}

void CloudStorage::upload(const QByteArray &picture, QObject *context, const std::function<void(const QString &)> &done)
{
    const auto *engine = ZelEngine::CoreEngine::instance();
    quint64 uid = engine->userId();
    // Without a signed-in user the id comes from the settings, and it stays 0 when none is set
    // there.
    if (uid == 0)
        uid = ZelSettings::instance()->getSetting(QStringLiteral("Cloud/FallbackSid"), 0).toULongLong();
    // The callbacks run after this function has returned, so they hold copies of the bytes and of
    // the caller's function.
    AsyncFuture::observe(
        CosTempToken::getCosTempToken(TokenPicture, engine->serverTimeSeconds(), uid, engine->webApiBase()))
        .context(
            context, [=](const CosTempTokenKey &key) { uploadWith(key, picture, context, done); },
            [done] { done(QString()); });
}
