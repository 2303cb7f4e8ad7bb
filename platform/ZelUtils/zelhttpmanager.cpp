#include "ZelUtils/zelhttpmanager.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelnetworkutil.h"
#include "ZelUtils/zelutils.h"

#include <QJsonDocument>

namespace {

QString &dynamicCdn()
{
    static QString address;
    return address;
}

void requestFile(const QString &service, qint64 fileId, qint64 shareUid, const ZelHttpManager::Reply &reply,
                 const ZelHttpManager::Pod &pod)
{
    const QString address = ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webApiBase(), service});
    const auto answer = [reply](const std::shared_ptr<ZelNetworkResult> &result) {
        reply(std::make_shared<ResponsePod>(
            ResponsePod{result->qtNetworkError(), result->getErrorText(), result->getData()}));
    };
    auto future = ZelNetworkUtil::instance()
                      ->getPostByUrlEncodeTask(address, {{"fileId", fileId}, {"shareUid", shareUid}})
                      ->run();
    if (pod)
        future.then(pod->context, answer);
    else
        future.then(answer);
}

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
