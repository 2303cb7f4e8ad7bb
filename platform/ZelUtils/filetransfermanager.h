#pragma once

#include <QString>
#include <QUrlQuery>

/** Describes a transfer to whoever counts them. Nobody does here. */
struct FileTransferTrackPod
{
    FileTransferTrackPod(QString, QString, qint64, QString, int, int, QString, bool, QString) {}
};

/**
 * Tells the classroom's web services of files. The calls return when the service has answered, so they are not for the
 * GUI thread. 0 is success; the result is what the service says.
 */
class FileTransferManager
{
public:
    /** A file that is in the storage already. The query says where. */
    static int uploadFilePath(QString url, QUrlQuery query, QString &result, FileTransferTrackPod pod);
    /** The file itself, as a field of a form. */
    static int upload(QString url, QUrlQuery query, QString localPath, QString &result, FileTransferTrackPod pod,
                      QString fieldName);
};
