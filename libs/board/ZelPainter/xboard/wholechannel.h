/*
 * Declares the channel that forwards to the managers which hold the records by path, and so needs
 * no members of its own.
 */
#pragma once

#include "xboard/xboardchannel.h"

/** The increment switch is off: this program keeps the records of the paths. ZelMoleMngr does the work. */
class WholeChannel final : public XBoardChannel
{
public:
    void open(ZelXPainter &board, bool replay) override;
    void close(ZelXPainter &board) override;
    /* There is no inbox here as in IncrementChannel, so nothing is left to hand over. */
    void finishReplay(ZelXPainter &) override {}
    void leaveClass(ZelXPainter &board, const QByteArrayList &underWay) override;
    bool joinClass(ZelXPainter &board, const QByteArrayList &underWay) override;
    /* This channel files nothing by user, group or classroom, so a change of these moves no
       records. */
    void followUser(ZelXPainter &, quint64, quint64, quint8) override {}

    void send(const QString &path, const QByteArray &record) override;
    void sendClear(const QString &path, quint64 user) override;
    void deliverLocally(const View &board, const QString &path, const QByteArrayList &records) override;
    void startAlone(const View &, const QString &) override {}
    void forgetMadeAlone(const QString &path, quint8 group, quint64 classroom, quint64 user) override;
    /* Does nothing; only the overload with a path forgets records. */
    void forgetMadeAlone() override {}

    void keep(const QString &path) override;
    QByteArrayList records(const QString &path) override;
    void dropRecords(const QString &path) override;
    void clearHere(const QString &path) override;
};
