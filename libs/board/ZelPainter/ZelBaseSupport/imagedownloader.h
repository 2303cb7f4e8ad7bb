#pragma once

#include "zelpainterglobal.h"

#include <QElapsedTimer>
#include <QHash>
#include <QImage>
#include <QObject>
#include <QPointer>
#include <QQueue>
#include <QSize>

#include <chrono>

class ZelFileDownloader;
class ZelGraphicsView;

/**
 * Fetches pictures from addresses, for both kinds of boards. Some come side by side and the others after them:
 * a server's time to answer runs while a request waits for its turn, too. Owned by who inserts them. GUI thread only.
 */
class ZELPAINTER_EXPORT ImageDownloader : public QObject
{
    Q_OBJECT

public:
    // Tests shorten both.
    /** An address that took so long to fail is not asked again: the network has waited a minute for the server. */
    static std::chrono::milliseconds longestFailure;
    /** Then a picture is given up, also when a byte drips in now and then. */
    static std::chrono::milliseconds longestDownload;

    /** Larger pictures are made smaller. */
    ImageDownloader(ZelGraphicsView *view, QSize max, QObject *parent);

    void download(const QString &url);
    /** The same for a file that takes long to decode. */
    void read(const QString &path);

signals:
    /** Once for each address or file. Null when there is no picture. */
    void finished(const QImage &picture);
    /** In its place, when whoever asked has lost the right to draw meanwhile. */
    void withdrawn();

private:
    struct Download
    {
        QString url;
        bool mayDraw;
        int retries = 0;
        QElapsedTimer asked;
    };

    void startNext();
    void ask(const QString &id);
    QByteArray release(const QString &id);
    void onFinished(const QString &id);
    void decode(const QByteArray &bytes, bool mayDraw);
    void onError(const QString &id, const QString &problem);
    void giveUp(const QString &id, const QString &problem);

    const QPointer<ZelGraphicsView> m_view;
    const QPointer<ZelFileDownloader> m_service;
    const QSize m_max;
    QQueue<Download> m_waiting;
    /** By the ids that the service knows. */
    QHash<QString, Download> m_underWay;
};
