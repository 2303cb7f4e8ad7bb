#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPixmap>

namespace ZelPainterBase {

/**
 * What an X board wants of the classroom's cloud. The board gives each request an id of its own, and the proxy answers
 * with the signal of that request and the same id. The answer comes after the call has returned. All pictures of the
 * board hear it.
 */
class ZELPAINTER_EXPORT ZelWebProxy : public QObject
{
    Q_OBJECT

public:
    ZelWebProxy();
    ~ZelWebProxy() override;

    /** Removes the background of the picture at the address. */
    virtual void mattingPixmap(const QString &id, const QString &url) = 0;
    virtual void startUploadPix2Cos(QString id, QPixmap picture) = 0;
    /** The address is a full one, or a path on the file server. */
    virtual void downloadPixFromCos(QString id, QString url, bool isFullUrl) = 0;
    /** A file that cannot be found has no answer. */
    virtual void requestGetClouddiskFilesInfoByHomeworkFileId(QString fileId) = 0;
    // Room for two more requests. No board makes them.
    virtual void reservedRequest(const QString &, const QString &) {}
    virtual void furtherReservedRequest(const QString &, const QString &) {}
    /** Where a path of the file server can be fetched. */
    virtual QString getFullUrl(QString path) = 0;

signals:
    void signalFinishMattingFinished(const QString &id, bool ok, const QString &url);
    void signalFinishDownloadPixFromCos(const QString &id, bool ok, const QByteArray &data);
    void signalFinishUploadPix2Cos(const QString &id, bool ok, const QString &url);
    void responseFileUrlByFileId(const QString &fileId, const QString &url);
};

} // namespace ZelPainterBase
