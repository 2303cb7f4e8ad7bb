#pragma once

#include "zelpainterglobal.h"

#include <QByteArrayList>
#include <QMap>
#include <QObject>
#include <QSet>
#include <QStringList>
#include <QVector>

class ZelGraphicsView;

/**
 * Keeps what was drawn on each page of a courseware, by the name that the board has on it, so that a page comes back as
 * it was left. The memory goes with the board. Files are for hosts that want to keep pages longer: a folder for each
 * user and courseware, a file for each page.
 * One for each scene, child of the view, on the GUI thread.
 */
class ZELPAINTER_EXPORT MoleDataManager : public QObject
{
    Q_OBJECT

public:
    explicit MoleDataManager(ZelGraphicsView *view);

    // In memory, while the view's courseware switch is on.
    /** Made here, and heard by nobody else. */
    void savePptMoleData(quint64 uid, const QString &name, const QByteArrayList &records);
    /** Plays what is kept of the page. The end is announced when all of it is on the board. */
    void loadPptCacheMoleData(const QString &name);
    /** The page was cleared for everybody. Its background stays. */
    void forgetPage(const QString &name);
    /** The class tells anew what it has done there. */
    void forgetReceived(const QString &name);
    /** What the class has not heard of. */
    QByteArrayList madeAlone(const QString &name) const;
    /** The board returns to its class, and sends what it has made alone. By page; each record is given once. */
    QMap<QString, QByteArrayList> takeMadeAlone();
    void clearMoleData();
    /** Leaves the files alone. */
    void clearPptMoleCacheDir() { clearMoleData(); }

    // In files. Only pages whose names the board has had are written.
    void setFileId(const QString &fileId);
    /** Gives the folder of the courseware, which is the present one from now on. */
    QString createPptMoleDataDir(const QString &fileId);
    QString createPptMoleDataFilePath(const QString &name) const;
    void initPath(const QString &name);
    void clearPaths();
    /** Adds the records to those that the page has already. */
    void writePptMoleCacheFile(quint64 uid, const QString &name, const QByteArrayList &records);
    void readPptMoleCacheFile(const QString &name);
    /** Removes the pages of all coursewares of the local user. */
    static void clearAllPptMoleCacheDir();

signals:
    void loadPptMoleData(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void loadCachePptMoleDataFinish(bool result);

public slots:
    /** What the class has done on the page, this board included. */
    void onCachePptMoleData(qulonglong uid, QString path, QByteArrayList list, bool isRealTimeData);

private:
    struct Footprint
    {
        quint64 sourceUid;
        QByteArray record;
        bool isReceived;
    };

    void append(const QString &name, quint64 uid, const QByteArrayList &records, bool isReceived);
    QString folder() const;
    void finishLoading();

    ZelGraphicsView *const m_view;
    const quint64 m_uid;
    const QString m_savePath;
    QString m_fileId = QStringLiteral("0");
    QStringList m_paths;
    /** Files that this program has written to. */
    QSet<QString> m_written;
    QMap<QString, QVector<Footprint>> m_cache;
};
