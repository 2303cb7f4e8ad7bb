#pragma once

#include "ZelUtils/zelnetworkutil.h"

#include <QPointer>
#include <QStringList>

/** Asks the course-file service where files of the cloud lie. The request runs on without this object. */
class LMSGetFilesInfoHttpPod
{
public:
    /** The "data" of the answer, if that is an object. */
    struct FileInfo
    {
        QJsonObject data;
    };
    using Answer = std::pair<FileInfo, std::shared_ptr<ZelNetworkResult>>;

    /** The answer comes on the thread of the context object, and never when that is gone. */
    LMSGetFilesInfoHttpPod(const QStringList &fileIds, quint64 sid, const QPointer<QObject> &context);

    /** Where the first file of the answer lies. Empty when the service refuses, or has none. */
    static QString pathOf(const QString &fileId, const Answer &answer);

    zel_async::Future<Answer> getFuture() { return m_promise.getFuture(); }

private:
    zel_async::Promise<Answer> m_promise;
};
