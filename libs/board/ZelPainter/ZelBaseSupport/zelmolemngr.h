#pragma once

#include "ZelBaseSupport/zeldatareceive.h"
#include "sync/molesendbuffer.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QThread>

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/**
 * Connects the X boards of this process with the class while the increment switch is off. It sends what they draw, one
 * request for each path every 200 ms, and brings them what arrives for their paths; a board that comes late gets what
 * the path has had so far. Boards see the user's present group only.
 * One for the process, on the GUI thread, until the application ends.
 */
class ZelMoleMngr : public QObject
{
    Q_OBJECT

public:
    static ZelMoleMngr *instance();
    /** Whether it does so for all registered paths, and nobody else has to. Any thread may ask. */
    static bool isKeepingRecords();
    ~ZelMoleMngr() override;

    /** From now on the board gets the path's records, first those that came before. Ends its earlier registration. */
    void regMoleCallback(const QString &path, ZelPainterBase::ZelGraphicsViewBase *board);
    void unRegMoleCallback(const QString &path, ZelPainterBase::ZelGraphicsViewBase *board);
    /** Keeps what arrives for the path from now on, whether a board shows it or not. */
    void regPath(const QString &path);

    /** Sends a record that a board has made, with others of its path. Without a class it comes back by itself. */
    void cacheData(const QString &path, const QByteArray &record);
    /** Clears the path for everybody, in the name of the user. What waits there comes back to its boards and goes
     * nowhere else. */
    void sendClear(const QString &path, quint64 uid);

    /**
     * A board of the path goes offline. What the path has so far, and what was under way from the board, is the
     * beginning of what it makes alone.
     */
    void leaveClass(const QString &path, const QByteArrayList &underWay);
    /**
     * It comes back. True when there is a class: then it shall register once more, and shows what it gets. Otherwise it
     * goes on with what it has.
     */
    bool joinClass(const QString &path, const QByteArrayList &underWay);
    void forgetMadeAlone(const QString &path);

public slots:
    // What a board has made offline. Only boards that are offline hear of it.
    void onReceiveClear(qulonglong uid, QString path);
    void onReceiveData(qulonglong uid, QString path, QByteArray ba, bool isRealTimeData);

protected:
    void timerEvent(QTimerEvent *event) override;

private slots:
    void takeRecords(qulonglong uid, QString path, QByteArrayList records, bool isRealTimeData, uchar groupId);
    void takeClear(qulonglong uid, QString path, uchar groupId);
    void startHistory(QString path);
    void onFinshCopyData();

private:
    using View = ZelPainterBase::ZelGraphicsViewBase;

    explicit ZelMoleMngr(QObject *parent);
    void connectPath(const QString &path);
    void followGroup();
    QList<QPointer<View>> boardsOf(const QString &path, bool isOnline) const;
    void sendPending(const QString &path, const MoleSendBuffer &batch);
    void bringBack(const QString &path, const MoleSendBuffer &batch);

    QMap<QString, QList<QPointer<View>>> m_painters;
    /** Registered with the channel here. */
    QSet<QString> m_paths;
    /** Those of them that stay so when no board is left. */
    QSet<QString> m_keptPaths;
    QMap<QString, MoleSendBuffer> m_pending;
    quint8 m_groupId;
    /** What other groups have done on each path. That of the present one is with ZelDataReceiverMngr. */
    QMap<QString, QMap<quint8, QByteArrayList>> m_otherGroups;
    /** What boards have done offline. */
    QMap<QString, QByteArrayList> m_madeAlone;
    QThread m_receiveThread;
    ZelDataReceive m_receiver;
    const int m_timerId;
};
