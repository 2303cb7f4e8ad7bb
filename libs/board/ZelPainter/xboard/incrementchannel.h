#pragma once

#include "xboard/xboardchannel.h"

#include <QHash>
#include <QMap>
#include <QMutex>
#include <QObject>

#include <deque>
#include <memory>

struct FootPathCallbackInfo;
struct LocalDataFinishCallback;

namespace MessageProcessor {
struct FootpathUnit_s;
} // namespace MessageProcessor

/**
 * The increment switch is on: the classroom's own library keeps what the class makes, or what is made where there is
 * none, and hands it to the boards that are online. What boards make while they are off the class stays here, by the
 * group, class and user that it belongs to; no board in class hears of it.
 * The library may call on any thread. Boards hear of it on theirs.
 */
class IncrementChannel final : public QObject, public XBoardChannel
{
public:
    void open(ZelXPainter &board, bool replay) override;
    void close(ZelXPainter &board) override;
    void finishReplay(ZelXPainter &board) override;
    void leaveClass(ZelXPainter &board, const QByteArrayList &underWay) override;
    bool joinClass(ZelXPainter &board, const QByteArrayList &underWay) override;
    void followUser(ZelXPainter &board, quint64 oldUser, quint64 oldClassroom, quint8 oldGroup) override;

    void send(const QString &path, const QByteArray &record) override;
    void sendClear(const QString &path, quint64 user) override;
    void deliverLocally(const View &board, const QString &path, const QByteArrayList &records) override;
    void startAlone(const View &board, const QString &path) override;
    void forgetMadeAlone(const QString &path, quint8 group, quint64 classroom, quint64 user) override;
    void forgetMadeAlone() override;

    void keep(const QString &path) override;
    QByteArrayList records(const QString &path) override;
    void dropRecords(const QString &) override {}
    void clearHere(const QString &path) override;

private:
    using Unit = MessageProcessor::FootpathUnit_s;

    struct Identity
    {
        quint8 group;
        quint64 classroom;
        quint64 user;

        bool operator<(const Identity &other) const;
    };
    /** What the library has told a board, and the board has not heard yet. */
    struct Inbox
    {
        QMutex lock;
        /** Null for the end of the board's history. */
        std::deque<std::shared_ptr<Unit>> units;
    };
    /** How the library calls a board. All is null while the board is offline. */
    struct Registration
    {
        std::shared_ptr<Inbox> inbox;
        std::shared_ptr<FootPathCallbackInfo> records;
        std::shared_ptr<LocalDataFinishCallback> historyEnd;
        bool isHistoryHere = false;
    };

    static Identity identityOf(const View &board);
    Registration makeRegistration(ZelXPainter *board);
    static void unregister(const QString &path, const Registration &registration);
    void deliver(ZelXPainter *board, const std::shared_ptr<Inbox> &inbox);
    void keepInLibrary(const View &board, const QString &path, const QByteArrayList &records);
    void tellOffline(const QString &path, const QByteArrayList &records, quint64 user, quint8 group);

    /** The open ones. */
    QHash<ZelXPainter *, Registration> m_boards;
    /** While there was a class. */
    QMap<QString, QMap<Identity, QByteArrayList>> m_madeOffline;
    /** The next record of each path that a board makes without one. */
    QHash<QString, quint32> m_sequences;
};
