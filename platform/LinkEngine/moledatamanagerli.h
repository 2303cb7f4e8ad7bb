#pragma once

#include "ZELServerProxy/footpath.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QString>

#include <functional>
#include <memory>

/** Who takes the units of a path. The same object registers and unregisters. */
struct FootPathCallbackInfo
{
    /** Without one, the records of the path are only kept. */
    std::function<void(MessageProcessor::FootpathUnit_s *)> callback;
    /** The board is offline: it hears what is made offline, and nothing of the class. Register anew after a change. */
    bool isOffline = false;
};

/** Hears that all of a path's history has been delivered. */
struct LocalDataFinishCallback
{
    std::function<void(QString path)> callback;
};

/**
 * Stands between the channel and the X boards. It keeps the records of each path and hands them to the boards, also to
 * those that come late, long histories in slices. What the class has made and what boards have made offline are kept
 * apart, each by the group that it belongs to; boards get that of the user's present group.
 * Lives on the GUI thread and calls back there. The static switches may be asked from any thread.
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

    /** Takes what a board has made offline. */
    void onFootpathMole(MessageProcessor::FootpathUnit_s *unit);
    /** Takes what a board has made for the class, where there is none. */
    void onFootpathRefused(MessageProcessor::FootpathUnit_s *unit);

    /** What a board in class gets. */
    QList<QByteArray> getFootPathList(QString path);
    bool hasReceivedData(QString path);
    /** Forgets what was made offline. */
    void clearFootPath(QString path, quint8 group, quint64 classroom, quint64 user, bool);
    void clearFootPath(quint8 group, quint64 classroom, quint64 user, bool);
    void copyFootpath(QString path, quint8 oldGroup, quint64 oldClassroom, quint64 oldUser, quint8 group,
                      quint64 classroom, quint64 user);

signals:
    void copyFinished();

private:
    MoleDataManagerLi() = default;
};
