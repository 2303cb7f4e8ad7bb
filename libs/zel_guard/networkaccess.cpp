/*
 * Hands out one shared network manager, builds requests that carry common limits, and cuts off
 * replies that hold too much. A reply gets its limit only when it is passed to limitAnswer, which
 * keeps the sizes of such replies in one table without a lock. The rest shortens addresses and
 * errors and tells web addresses from others.
 */
#include "zel_guard/networkaccess.h"

#include <QCoreApplication>
#include <QHash>
#include <QNetworkAccessManager>
#include <QNetworkReply>

#include <numeric>
#include <utility>

namespace {

const int mostRedirects = 10;
const int transferTimeoutMsec = 60000;

QNetworkAccessManager *theManager = nullptr;

} // namespace

QNetworkAccessManager *NetworkAccess::manager()
{
    if (!theManager) {
        theManager = new QNetworkAccessManager;
        // Post routines run while the application object is destroyed. The exchange leaves null
        // behind, so no dangling pointer stays.
        qAddPostRoutine([] { delete std::exchange(theManager, nullptr); });
    }
    return theManager;
}

QNetworkRequest NetworkAccess::request(const QUrl &url)
{
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    request.setMaximumRedirectsAllowed(mostRedirects);
    request.setTransferTimeout(transferTimeoutMsec);
    request.setRawHeader("Accept-Encoding", "identity");
    return request;
}

void NetworkAccess::limitAnswer(QNetworkReply *reply, qint64 largest)
{
    static QHash<const QObject *, qint64> underWay;
    // Qt tells of the progress now and then only.
    QObject::connect(reply, &QNetworkReply::readyRead, reply, [reply, largest] {
        // This counts what waits unread, so it replaces the former number instead of adding to it.
        underWay[reply] = reply->bytesAvailable();
        // With 24 MB waiting in each, twenty replies make 480 MB and pass; the twenty-first
        // exceeds 500 MB. The reply that just got data is aborted, even if it is small itself.
        if (underWay.value(reply) > largest ||
            std::accumulate(underWay.cbegin(), underWay.cend(), qint64(0)) > LargestFile)
            reply->abort();
    });
    // Without this, replies that are gone would count towards the sum for ever.
    QObject::connect(reply, &QObject::destroyed, [](const QObject *gone) { underWay.remove(gone); });
}

QString NetworkAccess::loggable(const QUrl &url)
{
    return url.toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

QString NetworkAccess::errorText(const QNetworkReply &reply)
{
    // When a server refuses, Qt puts the whole address into the text.
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    // Without an answer over HTTP the status is 0, so Qt's own text is used.
    return status >= 400 ? QStringLiteral("the server replied %1").arg(status) : reply.errorString();
}

bool NetworkAccess::isWebAddress(const QUrl &url)
{
    return url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https");
}
