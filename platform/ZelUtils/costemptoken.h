#pragma once

#include <QFuture>
#include <QString>

/** What credentials are for. */
enum TokenFlag : int { TokenPicture = 9 };

/** Temporary credentials for the cloud storage. */
class CosTempTokenKey
{
public:
    CosTempTokenKey() = default;
    explicit CosTempTokenKey(const QString &host)
        : m_host(host)
    {}

    /** The storage that the credentials belong to. */
    QString getHost() const { return m_host; }

private:
    QString m_host;
};

class CosTempToken
{
public:
    /** Asks the web service at this address. Without one, or when it refuses, the future is cancelled. */
    static QFuture<CosTempTokenKey> getCosTempToken(TokenFlag kind, qint64 time, quint64 userId,
                                                    const QString &webApiBase);
};
