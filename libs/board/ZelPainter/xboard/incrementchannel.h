#pragma once

#include "xboard/xboardchannel.h"

#include <QHash>

#include <memory>

struct FootPathCallbackInfo;
struct LocalDataFinishCallback;

/** The increment switch is on: the classroom's own library keeps the records of the paths. */
class IncrementChannel final : public XBoardChannel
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
    /** How the library calls an open board. */
    struct Listener
    {
        std::shared_ptr<FootPathCallbackInfo> records;
        std::shared_ptr<LocalDataFinishCallback> historyEnd;
    };

    QHash<ZelXPainter *, Listener> m_boards;
    /** Where the next record that a board makes alone stands among those of its path. */
    QHash<QString, quint32> m_sequences;
};
