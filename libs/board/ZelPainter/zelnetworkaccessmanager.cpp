/*
 * Sends network requests with a user agent that names the program, and keeps replies in a disk
 * cache. Each request passes through createRequest, which rewrites the agent on a copy and leaves
 * the sending to Qt. Certificate errors arrive through the manager's own signal, are reduced to
 * distinct codes and are passed on as another signal.
 */
#include "zelnetworkaccessmanager.h"

#include "zel_guard/networkaccess.h"
#include "zelpainterlog.h"

#include <QCoreApplication>
#include <QNetworkDiskCache>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QStandardPaths>

#include <algorithm>

namespace {

// The product is 536870912, which still fits in an int. Four times as much would overflow before
// the conversion to qint64.
const qint64 largestCache = 512 * 1024 * 1024;

const QString &applicationPart()
{
    // Built on the first call and then kept, so the application's name and version must be set
    // before that; later changes are not seen.
    static const QString text =
        QStringLiteral("%1/%2").arg(QCoreApplication::applicationName(), QCoreApplication::applicationVersion());
    return text;
}

const QString &defaultAgent()
{
    // QT_VERSION is an integer and appears as one decimal number, unlike the dotted QT_VERSION_STR
    // that createRequest appends.
    static const QString text = QStringLiteral("QT/%1 %2").arg(QT_VERSION).arg(applicationPart());
    return text;
}

} // namespace

ZelNetworkAccessManager::ZelNetworkAccessManager(QObject *parent)
    : QNetworkAccessManager(parent)
{
    auto *cache = new QNetworkDiskCache(this);
    // This folder depends on the application's name, which therefore has to be set before the
    // manager is constructed.
    cache->setCacheDirectory(QStandardPaths::writableLocation(QStandardPaths::CacheLocation));
    cache->setMaximumCacheSize(largestCache);
    setCache(cache);
    connect(this, &QNetworkAccessManager::sslErrors, this, &ZelNetworkAccessManager::copeSslErrors);
}

QString ZelNetworkAccessManager::makeUserAgent(const QString &agent)
{
    // With "App/1" as the program's part and n as the Qt number, an empty agent becomes "QT/n
    // App/1", "X App/1" becomes "X QT/n App/1", and "X" becomes "X App/1". The middle case keeps
    // the program from being named twice.
    if (agent.isEmpty())
        return defaultAgent();
    if (agent.contains(applicationPart()))
        return QString(agent).replace(applicationPart(), defaultAgent());
    return agent + QLatin1Char(' ') + applicationPart();
}

QNetworkReply *ZelNetworkAccessManager::createRequest(Operation operation, const QNetworkRequest &request,
                                                      QIODevice *data)
{
    QNetworkRequest signedRequest = request;
    // A request without this header gives an empty string here and so gets the default agent.
    const QString agent = makeUserAgent(request.header(QNetworkRequest::UserAgentHeader).toString());
    signedRequest.setHeader(QNetworkRequest::UserAgentHeader, agent + QStringLiteral(" QNAM/%1").arg(QT_VERSION_STR));
    qCInfo(logBoard) << "requst url: " << NetworkAccess::loggable(request.url());
    return QNetworkAccessManager::createRequest(operation, signedRequest, data);
}

void ZelNetworkAccessManager::copeSslErrors(QNetworkReply *, const QList<QSslError> &errors)
{
    // No error is harmless: the reply fails by itself.
    QList<int> codes;
    QString text = QStringLiteral("SslError: ");
    for (const QSslError &error : errors) {
        // Several certificates of one chain can report the same code. Each code is kept once, in
        // the order of its first appearance.
        if (codes.contains(error.error()))
            continue;
        codes.append(error.error());
        // The text is made from the code alone, without the certificate that the reported error
        // may carry.
        text += QStringLiteral("%1  %2").arg(error.error()).arg(QSslError(error.error()).errorString());
    }
    qCWarning(logBoard) << "contains unexpected ssl errors";
    qCInfo(logBoard) << text;
    emit signalSslErrors(codes);
}
