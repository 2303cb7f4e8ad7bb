/*
 * Keeps one helper object for each id and passes its signals on. download() enters the helper and
 * starts it; downloadedData() removes it and returns its bytes, which frees the id. A second
 * download() under a taken id does nothing, even with another address.
 */
#include "ZelBaseSupport/zelfiledownloader.h"

#include "zel_guard/picturefile.h"
#include "zelassistfiledownloader.h"

ZelFileDownloader::ZelFileDownloader() = default;
ZelFileDownloader::~ZelFileDownloader() = default;

void ZelFileDownloader::download(QString id, QString url)
{
    if (m_downloads.contains(id))
        return;
    auto *assist = new ZelAssistFileDownloader(this);
    connect(assist, &ZelAssistFileDownloader::finished, this, &ZelFileDownloader::finished);
    connect(assist, &ZelAssistFileDownloader::error, this,
            [this](const QString &failed, int, const QString &text) { emit error(failed, text); });
    // Entered before the start, so that whoever reacts to finished() finds the id, however early
    // the signal comes.
    m_downloads.insert(id, assist);
    assist->setIdAndUrl(id, QUrl(url));
    emit assist->download(QNetworkRequest::PreferNetwork);
}

QByteArray ZelFileDownloader::downloadedData(QString id)
{
    // take() removes the entry, so asking again gives an empty array.
    const QPointer<ZelAssistFileDownloader> assist = m_downloads.take(id);
    if (!assist)
        return QByteArray();
    const QByteArray bytes = assist->downloadedData();
    // Its own signal may be what brought the caller here.
    assist->disconnect(this);
    assist->deleteLater();
    return bytes;
}

QPixmap ZelFileDownloader::pixmapFromData(const QByteArray &bytes, bool autoTransform)
{
    return PictureFile::pixmapFromData(bytes, autoTransform);
}
