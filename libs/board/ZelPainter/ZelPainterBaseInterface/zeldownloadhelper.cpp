/*
 * Wraps one ZelXImageHandler and adds the id to its signals, so that a receiver of many downloads
 * can tell them apart.
 */
#include "ZelPainterBaseInterface/zeldownloadhelper.h"

#include "zelx/zelximagehandler.h"

ZelDownloadHelper::ZelDownloadHelper(const QString &id, const QString &url, QObject *parent)
    : QObject(parent)
    , m_id(id)
    , m_url(url)
    , m_download(new ZelXImageHandler)
{
    m_download->setParent(this);
    connect(m_download, &ZelXImageHandler::finishDownload, this, [this] { emit finishDownload(m_id); });
    connect(m_download, &ZelXImageHandler::errorDownload, this, [this] { emit errorDownload(m_id); });
}

ZelDownloadHelper::~ZelDownloadHelper() = default;

QByteArray ZelDownloadHelper::downloadedData() const
{
    return m_download->data();
}

void ZelDownloadHelper::downloadImageFile(int maxDownloadNum)
{
    // An empty address fails through the event loop. The caller gets errorDownload only after this
    // call has returned, as with a real download.
    if (m_url.isEmpty())
        QMetaObject::invokeMethod(m_download, &ZelXImageHandler::errorDownload, Qt::QueuedConnection);
    else
        m_download->download(m_url, maxDownloadNum);
}
