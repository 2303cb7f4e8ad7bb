#pragma once

#include "PortalEngine/tencentcosuploader.h"

#include <functional>

/** Brings files of any kind into the cloud storage. Any thread may call it. */
class FileUploadManager
{
public:
    /** The stored path is empty when the file could not be stored. */
    using Done = std::function<void(QString, int status, QString storedPath, int size)>;

    /** UploadUnreadable: there is no such file, so nobody else can send it either. */
    enum Status : int { UploadStored = 0, UploadRefused = 1, UploadUnreadable = 2 };

    /** Returns at once. The function is called once, on a thread where it may wait; not any more when the program ends.
     */
    static int requestUploadCloudDiskFile(QString localPath, Done done, QString &result, CosUploadPathPrefixPod prefix);
};
