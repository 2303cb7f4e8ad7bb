/*
 * Posts a picture's address to the cutout service as JSON and boils the reply down to one string
 * for the caller: the address of the result, or an empty string. A network failure, a status other
 * than SUCCESS and a result that is not a web address end alike, so the caller has one kind of
 * failure to handle.
 */
#include "imagematting/backgroundremoval.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelnetworkutil.h"
#include "ZelUtils/zelutils.h"
#include "zel_guard/networkaccess.h"
#include "zelpainterlog.h"

#include <QJsonObject>
#include <QUrl>

void BackgroundRemoval::request(const QString &id, const QString &picture, QObject *context,
                                const std::function<void(const QString &)> &done)
{
    const QString service = ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webApiBase(), "ai/rmbg"});
    const ZelNetworkUtil::Task task = ZelNetworkUtil::instance()->getPostByJsonTask(
        service, {{"src", picture}, {"cutout_quality", "normal"}, {"uuid", id}});
    task->setSignEnable(false);
    task->run().then(context, [id, done](const std::shared_ptr<ZelNetworkResult> &reply) {
        // A failed reply becomes an empty object; status and dst are then empty too, and the
        // failure branch below covers it.
        const QJsonObject answer = reply->networkSuccess() ? reply->getJsonObject() : QJsonObject();
        const QString status = answer.value("status").toString();
        const QString result = answer.value("dst").toString();
        if (status == QLatin1String("SUCCESS") && NetworkAccess::isWebAddress(QUrl(result))) {
            qCInfo(logBoard) << "request matting success";
            done(result);
            return;
        }
        // The whole answer may hold signed addresses.
        qCInfo(logBoard) << "request Matting failure:" << id << reply->qtNetworkError() << status
                         << answer.value("msg").toString();
        done(QString());
    });
}
