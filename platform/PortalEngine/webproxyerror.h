#pragma once

#include <QString>

/** Says in words why the classroom's web services did not do what they were asked for. */
class WebProxyError
{
public:
    /** Of a QNetworkReply::NetworkError and, where that is 0, the service's own number. */
    static QString convertGetPicQcodeError(int networkError, int errorNo);
};
