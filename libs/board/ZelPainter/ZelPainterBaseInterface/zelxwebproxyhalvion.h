#pragma once

#include "ZelPainterBaseInterface/zelwebproxy.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QStringList>
#include <QTimer>
#include <QVector>

#include <chrono>

/**
 * The way of an X board to the classroom's cloud, unless the host brings one of its own. An upload that takes too long
 * is reported as failed, and once more when it does end. Nothing that could open the cloud is logged.
 */
class ZELPAINTER_EXPORT ZelXWebProxyHalvion : public ZelPainterBase::ZelWebProxy
{
    Q_OBJECT

public:
    explicit ZelXWebProxyHalvion(std::chrono::milliseconds uploadLimit = std::chrono::seconds(10));
    ~ZelXWebProxyHalvion() override;

    void mattingPixmap(const QString &id, const QString &url) override;
    void startUploadPix2Cos(QString id, QPixmap picture) override;
    void downloadPixFromCos(QString id, QString url, bool isFullUrl) override;
    void requestGetClouddiskFilesInfoByHomeworkFileId(QString fileId) override;
    QString getFullUrl(QString path) override;

private:
    struct Upload
    {
        QString id;
        QDeadlineTimer end;
    };

    void finishUpload(const QString &id, const QString &url);
    void timeoutUploadPix2Cos();

    const std::chrono::milliseconds m_uploadLimit;
    QVector<Upload> m_uploads;
    /** Who waits for each address. The server is asked once: a silent one would hold up all others behind it. */
    QHash<QString, QStringList> m_downloads;
    /** Runs while there are uploads. */
    QTimer m_timer;
};
