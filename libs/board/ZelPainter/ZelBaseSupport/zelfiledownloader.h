#pragma once

#include <QByteArray>
#include <QObject>
#include <QString>

/** For files under ids of the caller's choosing; it fetches none yet. The view owns the service. */
class ZelFileDownloader : public QObject
{
    Q_OBJECT

public:
    ZelFileDownloader();
    ~ZelFileDownloader() override;

    virtual void download(QString id, QString url);
    /** The bytes of a finished download, once. */
    virtual QByteArray downloadedData(QString id);

signals:
    void finished(QString id);
    void error(QString id, QString errorString);
};
