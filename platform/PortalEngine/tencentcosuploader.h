#pragma once

#include "ZelUtils/costemptoken.h"

#include <QObject>
#include <QPointer>
#include <QSharedPointer>

#include <utility>

class QDateTime;
class QNetworkReply;

/** How long an upload may take: to connect, in all, and a third limit that -1 switches off. In milliseconds. */
struct TimeoutPod
{
    TimeoutPod(int connect, int transfer, int idle)
        : connect(connect)
        , transfer(transfer)
        , idle(idle)
    {}

    int connect;
    int transfer;
    int idle;
};

/** Where in the storage an upload goes, and under which credentials. Only the small boards choose a place. */
struct CosUploadPathPrefixPod
{
    CosUploadPathPrefixPod(QString prefix, int tokenFlag, bool, QString, QString, QString)
        : prefix(std::move(prefix))
        , tokenFlag(tokenFlag)
    {}

    QString prefix;
    int tokenFlag;
};

/**
 * Puts one file into the cloud storage. The upload ends in exactly one of the signals, however late, or with the
 * uploader.
 */
class TencentCosUploader : public QObject
{
    Q_OBJECT

public:
    enum FileType : int { FileOther = 1, FilePng = 3 };

    explicit TencentCosUploader(QObject *parent);
    ~TencentCosUploader() override;

    void uploadFile(const CosTempTokenKey &key, FileType type, const QByteArray &bytes, const QDateTime &time,
                    QSharedPointer<TimeoutPod> timeouts, QSharedPointer<CosUploadPathPrefixPod> prefix);

signals:
    /** The path goes behind the credentials' host. */
    void finished(QString pathInCos);
    void failed();

private:
    QPointer<QNetworkReply> m_reply;
};
