#include "ZelBaseSupport/zelfiledownloaderdefault.h"

ZelFileDownloaderDefault::ZelFileDownloaderDefault() = default;
