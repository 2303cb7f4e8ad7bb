#pragma once

#include "ZelBaseSupport/zelfiledownloader.h"

/** The downloader that a view gets. */
class ZelFileDownloaderDefault : public ZelFileDownloader
{
    Q_OBJECT

public:
    ZelFileDownloaderDefault();
};
