#pragma once

#include "ZelBaseSupport/offscreenboard.h"

#include <QByteArrayList>
#include <QElapsedTimer>
#include <QMap>
#include <QObject>
#include <QTimer>

#include <atomic>
#include <memory>

/**
 * Makes the files of ZelPainterMngr, one after the other: lets the board show the records, waits for their pictures,
 * writes the file, and uploads it if asked. It lives on a thread of its own, where encoding and writing hold up nobody.
 */
class AsyncOperatePainter : public QObject
{
    Q_OBJECT

public:
    /** The board outlives this object. */
    explicit AsyncOperatePainter(OffscreenBoard *board);
    /** From the request on. Any thread may ask. */
    int filesLeft() const { return m_filesLeft; }

    // Tests shorten both.
    /** For the pictures of all boards together, and for each upload. */
    static qint64 longestWaitMsec;
    /** Records play and pictures load for so long also when others have used up all the time. */
    static qint64 leastWaitMsec;

signals:
    // Requests come by these, from any thread.
    void addData(QString pngPath, QByteArrayList moleData);
    void changeSize(int width, int height, int pageNum);
    void addCloudData(qulonglong folderId, QString filePath, QByteArrayList moleData);

public slots:
    /** On this object's own thread. */
    void init();
    void savePngFromSmallBlackboard(QString pngPath, QByteArrayList moleData);
    void changeTotalPageCount(int width, int height, int pageNum);
    void uploadContentFromSmallBlackboard(qulonglong folderId, QString filePath, QByteArrayList moleData);

private slots:
    void onTimerEvent();

private:
    struct Job
    {
        QByteArrayList records;
        BoardPages pages;
        bool isUploaded = false;
        quint64 folderId = 0;
    };
    enum State { Idle, Loading, Painting, Uploading };

    void add(const QString &path, const Job &job);
    void endJob();
    void processNext();
    bool isWorthWaiting(qint64 longestMsec) const;
    void writeFile();
    void onPainted(const QImage &picture);
    void finishFile();
    void upload();

    OffscreenBoard *const m_board;
    std::atomic_int m_filesLeft{0};
    /** By the path of the file. */
    QMap<QString, Job> m_jobs;
    BoardPages m_pages;
    State m_state = Idle;
    QString m_currentPath;
    Job m_current;
    QTimer m_timer{this};
    QElapsedTimer m_waiting;
    /** Spent on pictures that did not come, since there was last nothing to do. */
    qint64 m_lostMsec = 0;
    /** Set while the upload is under way. Each has its own: a late answer says nothing about the next one. */
    std::shared_ptr<std::atomic_bool> m_isUploading;
};
