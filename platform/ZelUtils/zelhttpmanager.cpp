/*
 * Sends the named requests as form posts through ZelNetworkUtil and passes each outcome to a
 * callback as a ResponsePod. The requests all go through post, which ties the answer to a handle
 * object and to the context in the pod. For the two file requests, the parser then reads the path
 * out of the JSON body.
 */
#include "ZelUtils/zelhttpmanager.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelnetworkutil.h"
#include "ZelUtils/zelutils.h"
#include "zel_guard/networkaccess.h"

#include <QJsonDocument>
#include <QNetworkAccessManager>

namespace {

QString &dynamicCdn()
{
    static QString address;
    return address;
}

QPointer<QObject> post(const QString &address, const QMap<QString, QVariant> &form, const ZelHttpManager::Reply &reply,
                       const ZelHttpManager::Pod &pod)
{
    // The handle is the context of the callback below, and belongs to the network manager until
    // the answer comes or somebody deletes it.
    auto *request = new QObject(NetworkAccess::manager());
    const auto answer = [request, reply, pod](const std::shared_ptr<ZelNetworkResult> &result) {
        request->deleteLater();
        // Without a pod the reply comes in any case. A pod whose context is null or already
        // deleted suppresses it.
        if (!pod || pod->context) {
            reply(std::make_shared<ResponsePod>(
                ResponsePod{result->qtNetworkError(), result->getErrorText(), result->getData()}));
        }
    };
    ZelNetworkUtil::instance()->getPostByUrlEncodeTask(address, form)->run().then(request, answer);
    return request;
}

void requestFile(const QString &service, qint64 fileId, qint64 shareUid, const ZelHttpManager::Reply &reply,
                 const ZelHttpManager::Pod &pod)
{
    post(ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webApiBase(), service}),
         {{"fileId", fileId}, {"shareUid", shareUid}}, reply, pod);
}

// A network error, a body that is not a JSON object and a missing path all end as an empty string,
// so callers have one case to check.
QString pathIn(const ResponsePod &reply)
{
    return reply.networkError == 0 ? QJsonDocument::fromJson(reply.body).object().value("path").toString() : QString();
}

} // namespace

QString ZelHttpManager::getDynamicCdn()
{
    return dynamicCdn();
}

void ZelHttpManager::setDynamicCdn(const QString &address)
{
    dynamicCdn() = address;
}

QPointer<QObject> ZelHttpManager::noSetHeaderCommonPost(const QMap<QString, QVariant> &form, Reply reply,
                                                        const QString &path, Pod pod,
                                                        std::function<void(quint64, QMap<QString, QVariant>)>)
{
    return post(ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webServerBase(), path}), form, reply, pod);
}

void ZelHttpManager::requestSharedFileDetail(qint64 fileId, qint64 shareUid, int, Reply reply, Pod pod)
{
    requestFile(QStringLiteral("file/shared"), fileId, shareUid, reply, pod);
}

void ZelHttpManager::requestTransFileDetail(qint64 fileId, qint64 shareUid, bool, int, int, bool, int, Reply reply,
                                            Pod pod)
{
    requestFile(QStringLiteral("file/transferred"), fileId, shareUid, reply, pod);
}

void ZelHttpResponseParser::parseRequestSharedFileDetailZelxPainter(std::shared_ptr<ResponsePod> reply, Found found)
{
    found(pathIn(*reply));
}

void ZelHttpResponseParser::parseTransFileDetailZelxPainter(std::shared_ptr<ResponsePod> reply, Found found)
{
    found(pathIn(*reply));
}
