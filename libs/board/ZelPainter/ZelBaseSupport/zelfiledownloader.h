#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QMap>
#include <QObject>
#include <QPixmap>
#include <QPointer>

class ZelAssistFileDownloader;

/**
 * Fetches files under ids of the caller's choosing. An id stays taken until its bytes are, also after an error; taking
 * them earlier ends the download. The view owns the service.
 */
class ZELPAINTER_EXPORT ZelFileDownloader : public QObject
{
    Q_OBJECT

public:
    ZelFileDownloader();
    ~ZelFileDownloader() override;

    virtual void download(QString id, QString url);
    /** The bytes of a finished download, once. */
    virtual QByteArray downloadedData(QString id);

    static QPixmap pixmapFromData(const QByteArray &bytes, bool autoTransform);

signals:
    void finished(QString id);
    void error(QString id, QString errorString);

private:
    QMap<QString, QPointer<ZelAssistFileDownloader>> m_downloads;
};
