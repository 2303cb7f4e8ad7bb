/*
 * Turns a web request for storage credentials into a future. A missing address and the network's
 * answer both end in finish(), where an empty host means refusal.
 */
#include "ZelUtils/costemptoken.h"

#include "ZelUtils/zelnetworkutil.h"
#include "ZelUtils/zelutils.h"

#include <QFutureInterface>

namespace {

// The copy shares its state with the interface in getCosTempToken(), so what is reported here
// reaches the caller's future.
void finish(QFutureInterface<CosTempTokenKey> answer, const QString &host)
{
    if (host.isEmpty())
        answer.reportCanceled();
    else
        answer.reportResult(CosTempTokenKey(host));
    // A cancelled future has to be finished as well, or whoever waits for its end would go on
    // waiting.
    answer.reportFinished();
}

} // namespace

QFuture<CosTempTokenKey> CosTempToken::getCosTempToken(TokenFlag kind, qint64 time, quint64 userId,
                                                       const QString &webApiBase)
{
    QFutureInterface<CosTempTokenKey> answer;
    answer.reportStarted();
    if (webApiBase.isEmpty()) {
        finish(answer, QString());
        return answer.future();
    }
    const QMap<QString, QVariant> form{{"kind", int(kind)}, {"time", time}, {"uid", userId}};
    ZelNetworkUtil::instance()
        ->getPostByUrlEncodeTask(ZelUtils::urlSplicing({webApiBase, "cos/token"}), form)
        ->run()
        .then([answer](const std::shared_ptr<ZelNetworkResult> &result) {
            finish(answer, result->networkSuccess() ? result->getJsonObject().value("host").toString() : QString());
        });
    return answer.future();
}
