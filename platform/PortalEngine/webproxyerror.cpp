/*
 * Sorts a failed request by whether the server answered at all and words it accordingly.
 */
#include "PortalEngine/webproxyerror.h"

#include <QCoreApplication>
#include <QNetworkReply>

QString WebProxyError::convertGetPicQcodeError(int networkError, int errorNo)
{
    // Content errors (201 to 299) and server errors (from 401) prove an answer: 203 gives "error
    // 203", while a timeout, 4, counts as no connection.
    const bool isAnswered =
        networkError == QNetworkReply::NoError ||
        (networkError >= QNetworkReply::ContentAccessDenied && networkError <= QNetworkReply::UnknownContentError) ||
        networkError >= QNetworkReply::InternalServerError;
    if (!isAnswered)
        return QCoreApplication::translate("WebProxyError", "No connection to the server.");
    return QCoreApplication::translate("WebProxyError", "The server refused (error %1).")
        .arg(networkError == QNetworkReply::NoError ? errorNo : networkError);
}
