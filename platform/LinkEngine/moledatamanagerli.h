#pragma once

#include "ZELServerProxy/footpath.h"

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QMap>
#include <QMutex>
#include <QObject>
#include <QString>
#include <QTimer>

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

/** Who takes the units of a path. The same object registers and unregisters. */
struct FootPathCallbackInfo
{
    /** Without one, the records of the path are only kept. */
    std::function<void(MessageProcessor::FootpathUnit_s *)> callback;
};

/** Hears that all of a path's history has been delivered. */
struct LocalDataFinishCallback
{
    std::function<void(QString path)> callback;
};

/**
 * Stands between the channel and the X boards. It keeps the records of each path and hands them to the boards, also to
 * those that come late: long histories in slices, and what the class does meanwhile after them. What the class has made
 * and what boards have made where there is none are kept apart, each by the group that it belongs to; boards get that
 * of the user's present group. Lives on the GUI thread and calls back there. The static switches may be asked from any
 * thread.
 */
class MoleDataManagerLi : public QObject
{
    Q_OBJECT

public:
    static MoleDataManagerLi *instance();

    /** True: small boards keep their records with this class and get only what is new. */
    static bool getMoleIncrementSwitchLocalThenNet();
    static void setMoleIncrementSwitchLocalThenNet(bool on);
    /** The host sets it while it shows an X board. */
    static bool getUsingBlackBoardNew();
    static void setUsingBlackBoardNew(bool on);

    /** With replay it first gets all that is kept, as history, and whoever waits for the end of that hears of it. */
    void registerMoleFootpathCallback(QString path, std::shared_ptr<FootPathCallbackInfo> info, bool replay);
    void unRegisterMoleFootpathCallback(QString path, std::shared_ptr<FootPathCallbackInfo> info);
    void registerLocalDataFinishCallback(QString path, std::shared_ptr<LocalDataFinishCallback> info);
    void unRegisterLocalDataFinishCallback(QString path, std::shared_ptr<LocalDataFinishCallback> info);

    /** Takes what a board has made where there is no class, and hands it to all of them. */
    void onFootpathMole(MessageProcessor::FootpathUnit_s *unit);

    /** What a board gets. */
    QList<QByteArray> getFootPathList(QString path);
    bool hasReceivedData(QString path);
    /** Forgets what was made without the class. Boards go on showing it. */
    void clearFootPath(QString path, quint8 group, quint64 classroom, quint64 user, bool);
    /** On all paths. Three zeros stand for everybody. */
    void clearFootPath(quint8 group, quint64 classroom, quint64 user, bool);
    void copyFootpath(QString path, quint8 oldGroup, quint64 oldClassroom, quint64 oldUser, quint8 group,
                      quint64 classroom, quint64 user);

signals:
    /** No board waits for its history any more. */
    void copyFinished();

private:
    using Unit = MessageProcessor::FootpathUnit_s;

    /** Whose drawings they are that were made without a class. */
    struct Identity
    {
        quint8 group;
        quint64 classroom;
        quint64 user;

        bool operator<(const Identity &other) const;
    };
    /** One registration of a board. */
    struct Listener
    {
        std::shared_ptr<FootPathCallbackInfo> info;
        /** Its history has not been delivered. What comes meanwhile has to wait. */
        bool isBehind = false;
        QList<QByteArray> history;
        int played = 0;
        std::vector<std::shared_ptr<Unit>> waiting;
    };
    using Listeners = std::vector<std::shared_ptr<Listener>>;
    /** A path that boards have registered. */
    struct Path
    {
        Listeners listeners;
        /** What the class has made, by group. A group that is not here is still on its way. */
        QMap<quint8, QList<QByteArray>> records;
        /** The request that each group waits for. */
        QMap<quint8, int> requests;
    };

    MoleDataManagerLi();
    static bool hasClass();
    static quint8 presentGroup();
    static Identity presentIdentity();
    /** On the channel's thread. */
    void takeFromClass(Unit *unit);

    void connectClass(const QString &path);
    void disconnectClass(const QString &path);
    void requestHistory(const QString &path, quint8 group);
    void takeHistory(const QString &path, quint8 group, int request, const QList<QByteArray> &records);
    void hear(const std::shared_ptr<Unit> &unit);
    static void keep(QList<QByteArray> &records, const Unit &unit);

    std::shared_ptr<Listener> findListener(const QString &path,
                                           const std::shared_ptr<FootPathCallbackInfo> &info) const;
    /** Those that are called. */
    Listeners audience(const QString &path) const;
    /** Boards may go while others are told. */
    void tell(const QString &path, const std::shared_ptr<Listener> &listener, Unit *unit) const;

    void catchUp(const QString &path, const std::shared_ptr<Listener> &listener);
    void startReplay(const QString &path, const std::shared_ptr<Listener> &listener, const QList<QByteArray> &history);
    void dropReplay(const std::shared_ptr<Listener> &listener);
    bool isReplaying(const std::shared_ptr<Listener> &listener) const;
    void playNext();
    void playSlice(const QString &path, const std::shared_ptr<Listener> &listener);
    void endReplay(const QString &path, const std::shared_ptr<Listener> &listener);

    QHash<QString, Path> m_paths;
    QMultiHash<QString, std::shared_ptr<LocalDataFinishCallback>> m_finishers;
    QMap<QString, QMap<Identity, QList<QByteArray>>> m_madeAlone;
    /** Boards get their histories one after the other. */
    std::vector<std::pair<QString, std::shared_ptr<Listener>>> m_replays;
    QTimer m_replayTimer;
    int m_lastRequest = 0;

    /** The paths of which the class's units are taken. The channel's thread asks. */
    QMutex m_lock;
    std::set<std::string> m_classPaths;
};
