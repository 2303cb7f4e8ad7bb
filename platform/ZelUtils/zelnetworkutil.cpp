/*
 * Builds GET and POST tasks, runs them on the shared network manager and fulfils a future with the
 * outcome. ZelNetworkTask::run copies the task's data into a Call, which travels with the reply's
 * handler, so the task itself may go at once. ZelNetworkResult keeps the raw body and reads JSON
 * from it on demand.
 */
#include "ZelUtils/zelnetworkutil.h"

#include "zel_guard/networkaccess.h"

#include <QJsonDocument>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace {

// Holds what is needed to make the request again. It is copied for each attempt, and the copies of
// the promise all have to serve the one future that run has taken.
struct Call
{
    ZelNetworkTask::Method method;
    QNetworkRequest request;
    QByteArray body;
    zel_async::Promise<std::shared_ptr<ZelNetworkResult>> promise;
};

// Makes one attempt and calls itself again on failure with one repeat less, so 2 repeats mean at
// most three requests. The promise is fulfilled only by the last attempt, whether that one
// succeeds or fails.
void start(const Call &call, int repeats)
{
    QNetworkAccessManager *manager = NetworkAccess::manager();
    QNetworkReply *reply =
        call.method == ZelNetworkTask::Get ? manager->get(call.request) : manager->post(call.request, call.body);
    NetworkAccess::limitAnswer(reply);
    // A request that Qt refuses is over before anybody listens, and its signal is still on its way.
    QObject::connect(reply, &QNetworkReply::finished, reply, [reply, call, repeats] {
        // Deleted later, because the reply is still sending its signal and is read below.
        reply->deleteLater();
        if (reply->error() != QNetworkReply::NoError && repeats > 0) {
            start(call, repeats - 1);
            return;
        }
        const QString errorText =
            reply->error() == QNetworkReply::NoError ? QString() : NetworkAccess::errorText(*reply);
        call.promise.setValue(std::make_shared<ZelNetworkResult>(int(reply->error()), errorText, reply->readAll()));
    });
}

// Encoding both sides keeps separators inside a value apart from those between fields: a = "x&y"
// and b = 1 become a=x%26y&b=1.
QByteArray urlEncoded(const QMap<QString, QVariant> &form)
{
    QByteArrayList fields;
    for (auto field = form.begin(); field != form.end(); ++field)
        fields.append(QUrl::toPercentEncoding(field.key()) + '=' + QUrl::toPercentEncoding(field.value().toString()));
    return fields.join('&');
}

ZelNetworkUtil::Task makePost(const QString &url, const char *contentType, const QByteArray &body)
{
    QNetworkRequest request = NetworkAccess::request(QUrl(url));
    request.setHeader(QNetworkRequest::ContentTypeHeader, QLatin1String(contentType));
    return std::make_shared<ZelNetworkTask>(ZelNetworkTask::Post, request, body);
}

} // namespace

ZelNetworkResult::ZelNetworkResult(int networkError, const QString &errorText, const QByteArray &body)
    : m_networkError(networkError)
    , m_errorText(errorText)
    , m_body(body)
{}

// Missing members and a body that is not JSON give 0 as well.
int ZelNetworkResult::getErrorNo() const
{
    return getJsonObject().value(QStringLiteral("error_info")).toObject().value(QStringLiteral("errno")).toInt();
}

// Parses the whole body on each call, so keep the object when reading several values.
QJsonObject ZelNetworkResult::getJsonObject() const
{
    return QJsonDocument::fromJson(m_body).object();
}

QJsonObject ZelNetworkResult::getDataJsonObject() const
{
    return getJsonObject().value(QStringLiteral("data")).toObject();
}

QJsonArray ZelNetworkResult::getDataJsonArray() const
{
    return getJsonObject().value(QStringLiteral("data")).toArray();
}

ZelNetworkTask::ZelNetworkTask(Method method, const QNetworkRequest &request, const QByteArray &body)
    : m_method(method)
    , m_request(request)
    , m_body(body)
{}

// Has to come before run, which takes a copy of the request.
void ZelNetworkTask::setCacheEnable(bool on)
{
    m_request.setAttribute(QNetworkRequest::CacheLoadControlAttribute,
                           on ? QNetworkRequest::PreferCache : QNetworkRequest::AlwaysNetwork);
}

zel_async::Future<std::shared_ptr<ZelNetworkResult>> ZelNetworkTask::run()
{
    Call call{m_method, m_request, m_body, {}};
    auto future = call.promise.getFuture();
    start(call, m_repeats);
    return future;
}

ZelNetworkUtil *ZelNetworkUtil::instance()
{
    static ZelNetworkUtil util;
    return &util;
}

ZelNetworkUtil::Task ZelNetworkUtil::getPostByJsonTask(const QString &url, const QJsonObject &body)
{
    return makePost(url, "application/json", QJsonDocument(body).toJson(QJsonDocument::Compact));
}

ZelNetworkUtil::Task ZelNetworkUtil::getPostByUrlEncodeTask(const QString &url, const QMap<QString, QVariant> &form)
{
    return makePost(url, "application/x-www-form-urlencoded", urlEncoded(form));
}

ZelNetworkUtil::Task ZelNetworkUtil::getDownloadTask(const QString &url)
{
    return std::make_shared<ZelNetworkTask>(ZelNetworkTask::Get, NetworkAccess::request(QUrl(url)), QByteArray());
}
