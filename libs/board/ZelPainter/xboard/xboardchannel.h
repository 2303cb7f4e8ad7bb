#pragma once

#include <QByteArrayList>
#include <QString>

class ZelXPainter;

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/**
 * How the records of X boards reach their class, and how those of the class reach them. The classroom's increment
 * switch chooses between two ways; a board keeps the one that it began with. Each is one for the process, on the GUI
 * thread.
 */
class XBoardChannel
{
public:
    using View = ZelPainterBase::ZelGraphicsViewBase;

    /** The way of new boards. */
    static XBoardChannel *instance();

    // Boards. Each is at the path that it has now.
    /** From now on the board gets the path's records. With replay it first gets all that is kept there. */
    virtual void open(ZelXPainter &board, bool replay) = 0;
    virtual void close(ZelXPainter &board) = 0;
    /** Delivers at once what is left of the board's history, and what has come behind it. */
    virtual void finishReplay(ZelXPainter &board) = 0;
    /**
     * The board goes offline. What the class has made so far, and what was under way from the board, is the beginning
     * of what it makes alone.
     */
    virtual void leaveClass(ZelXPainter &board, const QByteArrayList &underWay) = 0;
    /**
     * It comes back. True when there is a class: then the board shall open its path once more, and shows only what it
     * gets. Otherwise it goes on with what it has.
     */
    virtual bool joinClass(ZelXPainter &board, const QByteArrayList &underWay) = 0;
    /** What the board has made alone belongs to the present user, in his present class and group. */
    virtual void followUser(ZelXPainter &board, quint64 oldUser, quint64 oldClassroom, quint8 oldGroup) = 0;

    // Records
    virtual void send(const QString &path, const QByteArray &record) = 0;
    /** Clears the path for everybody, in the name of the user. */
    virtual void sendClear(const QString &path, quint64 user) = 0;
    /** A board that is offline hears itself. Without records the path is cleared. */
    virtual void deliverLocally(const View &board, const QString &path, const QByteArrayList &records) = 0;
    /** The board begins to make records of the path alone. */
    virtual void startAlone(const View &board, const QString &path) = 0;
    virtual void forgetMadeAlone(const QString &path, quint8 group, quint64 classroom, quint64 user) = 0;
    /** On all paths, whoever made it. */
    virtual void forgetMadeAlone() = 0;

    // Paths, whether boards show them or not
    /** From now on what arrives for the path is kept. */
    virtual void keep(const QString &path) = 0;
    virtual QByteArrayList records(const QString &path) = 0;
    virtual void dropRecords(const QString &path) = 0;
    /** Where there is no class: empties the path's boards in this program. */
    virtual void clearHere(const QString &path) = 0;

protected:
    ~XBoardChannel() = default;
};
