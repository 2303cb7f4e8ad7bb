#pragma once

#include "zel_async/zel_async.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QMap>
#include <QNetworkRequest>
#include <QVariant>

class QNetworkReply;

/** How a request to a service of the classroom ended. */
class ZelNetworkResult
{
public:
    ZelNetworkResult(int networkError, const QString &errorText, const QByteArray &body);

    bool networkSuccess() const { return m_networkError == 0; }
    int qtNetworkError() const { return m_networkError; }
    QString getErrorText() const { return m_errorText; }
    /** 1 when the service says that all is well, 0 when it says nothing. */
    int getErrorNo() const;
    QJsonObject getJsonObject() const;
    QJsonObject getDataJsonObject() const;
    QJsonArray getDataJsonArray() const;
    QByteArray getData() const { return m_body; }

private:
    int m_networkError;
    QString m_errorText;
    QByteArray m_body;
};

/** A request that is ready to run. Callers need to keep neither the task nor its future. */
class ZelNetworkTask
{
public:
    enum Method { Get, Post };

    ZelNetworkTask(Method method, const QNetworkRequest &request, const QByteArray &body);

    /** The classroom's services sign their requests. These need none. */
    void setSignEnable(bool) {}
    void setCacheEnable(bool on);
    /** How often the request is made again when it fails. */
    void setRerequestCount(int count) { m_repeats = count; }
    /** The future is fulfilled on the GUI thread after this has returned, whether the request succeeds or fails. */
    zel_async::Future<std::shared_ptr<ZelNetworkResult>> run();

private:
    Method m_method;
    QNetworkRequest m_request;
    QByteArray m_body;
    int m_repeats = 0;
};

/** Makes the requests to the classroom's services. */
class ZelNetworkUtil
{
public:
    using Task = std::shared_ptr<ZelNetworkTask>;

    static ZelNetworkUtil *instance();

    Task getPostByJsonTask(const QString &url, const QJsonObject &body);
    Task getPostByUrlEncodeTask(const QString &url, const QMap<QString, QVariant> &form);
    Task getDownloadTask(const QString &url);
};
