#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelXImageHandler;

/**
 * Fetches one picture and says which it was. Every download ends in exactly one of the two signals, never inside the
 * call that started it. Deleting it ends everything silently; from one of its own signals use deleteLater.
 */
class ZELPAINTER_EXPORT ZelDownloadHelper : public QObject
{
    Q_OBJECT

public:
    ZelDownloadHelper(const QString &id, const QString &url, QObject *parent = nullptr);
    ~ZelDownloadHelper() override;

    QByteArray downloadedData() const;
    QString getUrl() const { return m_url; }

signals:
    void finishDownload(QString id);
    void errorDownload(QString id);

public slots:
    /** A download that fails is made again up to one time more than the number says. */
    void downloadImageFile(int maxDownloadNum);

private:
    const QString m_id;
    const QString m_url;
    ZelXImageHandler *m_download;
};
