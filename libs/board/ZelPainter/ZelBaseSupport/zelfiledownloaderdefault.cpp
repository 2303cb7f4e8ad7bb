#include "ZelBaseSupport/zelfiledownloaderdefault.h"

ZelFileDownloaderDefault::ZelFileDownloaderDefault() = default;

void ZelFileDownloaderDefault::download(QString, QString) {}

QByteArray ZelFileDownloaderDefault::downloadedData(QString)
{
    return QByteArray();
}
