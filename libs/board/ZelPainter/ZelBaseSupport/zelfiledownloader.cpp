#include "ZelBaseSupport/zelfiledownloader.h"

ZelFileDownloader::ZelFileDownloader() = default;
ZelFileDownloader::~ZelFileDownloader() = default;

void ZelFileDownloader::download(QString, QString) {}

QByteArray ZelFileDownloader::downloadedData(QString)
{
    return QByteArray();
}
