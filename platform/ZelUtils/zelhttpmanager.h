#pragma once

#include <QMap>
#include <QObject>
#include <QPointer>
#include <QVariant>

#include <functional>
#include <memory>

/** What a web service has answered. */
struct ResponsePod
{
    /** A QNetworkReply::NetworkError, 0 for none. */
    int networkError = 0;
    QString errorText;
    QByteArray body;
};

/** The answer to a request comes only as long as the context object lives. */
struct CommonPostParamPod
{
    CommonPostParamPod(int, QPointer<QObject> context, bool, bool)
        : context(context)
    {}

    QPointer<QObject> context;
};

/** The classroom's web services by name. Each reply comes once, on the GUI thread, after the request has returned. */
class ZelHttpManager
{
public:
    using Reply = std::function<void(std::shared_ptr<ResponsePod>)>;
    using Pod = std::shared_ptr<CommonPostParamPod>;

    /** The address in front of the course-file service. Empty until the host sets one. */
    static QString getDynamicCdn();
    static void setDynamicCdn(const QString &address);

    /**
     * Posts a form to the web server. The path may hold a query. Whoever deletes the returned object hears no more of
     * the request.
     */
    static QPointer<QObject> noSetHeaderCommonPost(const QMap<QString, QVariant> &form, Reply reply,
                                                   const QString &path, Pod pod,
                                                   std::function<void(quint64, QMap<QString, QVariant>)> second);

    // Where a file of the cloud lies that somebody shared, or that was sent to the local user.
    static void requestSharedFileDetail(qint64 fileId, qint64 shareUid, int, Reply reply, Pod pod);
    static void requestTransFileDetail(qint64 fileId, qint64 shareUid, bool, int, int, bool, int, Reply reply, Pod pod);
};

/** Reads the answers to the two requests. The function gets the file's path once, and an empty one when there is none.
 */
class ZelHttpResponseParser
{
public:
    using Found = std::function<void(QString path)>;

    static void parseRequestSharedFileDetailZelxPainter(std::shared_ptr<ResponsePod> reply, Found found);
    static void parseTransFileDetailZelxPainter(std::shared_ptr<ResponsePod> reply, Found found);
};
