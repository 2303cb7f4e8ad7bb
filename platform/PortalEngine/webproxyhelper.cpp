/*
 * Supplies the source name and an HMAC-SHA256 signature for requests.
 */
#include "PortalEngine/webproxyhelper.h"

#include "ZelUtils/zelsettings.h"

#include <QMessageAuthenticationCode>
#include <QStringList>

QString ZelEngine::WebProxyHelper::getSource()
{
    return QStringLiteral("desktop");
}

QString ZelEngine::WebProxyHelper::getSignKey(const QMap<QString, QString> &params)
{
    QStringList pairs;
    // QMap iterates by ascending key, so the order of insertion does not matter: b=2 and a=1 are
    // signed as a=1&b=2.
    for (auto param = params.cbegin(); param != params.cend(); ++param)
        pairs.append(param.key() + '=' + param.value());
    const QByteArray key = ZelSettings::instance()->getSetting(QStringLiteral("Cloud/SignKey")).toByteArray();
    return QMessageAuthenticationCode::hash(pairs.join('&').toUtf8(), key, QCryptographicHash::Sha256).toHex();
}
