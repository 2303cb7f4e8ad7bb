#pragma once

#include "ZelPainterBaseInterface/zeldownloadhelper.h"

#include <QObject>

/** A picture that an X board waits for, and how often it was asked for again. */
class ImageDownloader : public QObject
{
public:
    ImageDownloader(const QString &id, const QString &url)
        : m_downloadHelper(new ZelDownloadHelper(id, url, this))
    {}

    ZelDownloadHelper *getDownloadHelper() const { return m_downloadHelper; }

    int retries = 0;

private:
    ZelDownloadHelper *const m_downloadHelper;
};
