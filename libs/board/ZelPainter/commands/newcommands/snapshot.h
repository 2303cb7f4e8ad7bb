#pragma once

#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QHash>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QVector>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {
class CommandDraw;
class CommandHeader;
} // namespace Board

/**
 * The board's command history. Commands made here are applied at once and sent; they enter the undo stack when the
 * channel returns them, so that every board ends with the same order. Owned by the scene, used on the GUI thread only.
 */
class ZELPAINTER_EXPORT Snapshot : public QObject
{
    Q_OBJECT

public:
    Snapshot(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~Snapshot() override;

    /** Applies a command made on this board and sends its record. The history owns it from here on. */
    void addCommand(Board::CommandHeader *command);
    /** Follows a stroke whose start was held back until the gesture was sure. */
    void addCommandDraw(Board::CommandDraw *command);
    /** Announces an item that exists already, as if it were being drawn. */
    Board::CommandDraw *sendShape(ZelXShape *shape, bool pretest);
    void addShapeLibCommand(Board::CommandHeader *command);
    /** Takes a record from the channel. False when it is no command. */
    bool addRemoteCommand(const QByteArray &record, bool isRealTimeData);

    void undo();
    void redo();
    void clearAll();
    /** Before this board clears all boards: what was made here and is still on its way must not come back after it. */
    void dropAwaited();
    /** The board has left the channel: what was made here and is not back will not come any more. */
    void confirmAll();
    /** Ends what a user was doing, as when his right to draw goes. */
    void finishOperate(quint64 userId);

    void deletePretestCmd(const QString &key);
    Board::CommandHeader *getPretestCmd(const QString &key) const;
    ZelXShape *findPretestData(const ZelXUuid &id) const;
    /** Whether a command made here still waits for its own record. */
    bool isAwaitingEcho(const QString &key) const;

public slots:
    /** The stored records are all here: what they left unfinished ends. */
    void enterClassroomComplete();
    void completeAll();

private:
    using CommandMap = QMap<QString, QPointer<Board::CommandHeader>>;

    /** Keys of steps, the newest last. */
    struct Stacks
    {
        QVector<QString> undo;
        QVector<QString> redo;
    };
    /** A step or seek made here whose record has not come back. */
    struct SentRecord
    {
        QString key;
        /** Of a seek only. */
        QString target;
        bool isRedo;
    };

    // Records on their way in (snapshot_receive.cpp).
    void takeRecord(Board::CommandHeader *command, bool isRealTime);
    void confirm(const QString &key, bool isRealTime);
    void apply(Board::CommandHeader *command, bool isRealTime);
    bool track(Board::CommandHeader *command, bool isRealTime);
    void repeatLaterUndos(const QString &key);
    void filePretest(Board::CommandHeader *command, bool isRealTime);
    void fillMembers(Board::CommandHeader *command);
    void record(Board::CommandHeader *command);
    void restoreOldestStep();
    void emptyRedoStack();
    void forgetStep(const QString &key);
    void releaseMembers(Board::CommandHeader *command);
    void seek(const SentRecord &seek);
    void forgetOvertaking();

    void step(bool isRedo);
    /** The stacks as they will be when everything sent from here is back. */
    Stacks expectedStacks() const;
    /** Moves the keys down or up to the target and gives them in that order. None when the target is not there. */
    static QVector<QString> moveKeys(Stacks &stacks, const QString &target, bool isRedo);
    void revertUnconfirmedRedos();
    /** Undoes or redoes a step. False when nothing can act on its items. */
    bool applyDirection(const QString &key, Board::CommandHeader *command, bool undone);
    bool isSeekUnderWay() const;

    void keepUnusedShape(Board::CommandHeader *command);
    void run(Board::CommandHeader *command);
    void countChange(const Board::CommandHeader *command);
    void discard(Board::CommandHeader *command);
    void noteSent(Board::CommandHeader *command);
    void forgetSent(const QString &key);
    bool isOwnCommand(const Board::CommandHeader *command) const;
    void announceRedo(bool possible);
    void refreshSelection();
    void reset();

    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    /** A live record has arrived since the last replayed one. */
    bool m_realTimeSeen = false;
    Stacks m_stacks;
    /** The recorded steps. Owns them. */
    CommandMap m_history;
    /** Made here, applied and sent; their own records are not back yet. */
    CommandMap m_awaiting;
    /** Sent ahead; a package applies them. */
    CommandMap m_pretests;
    QMap<ZelXUuid, ZelXShape *> m_pretestShapes;
    /** Built by the shape library from several packets. */
    CommandMap m_shapeLibOps;
    /** Started, not ended. */
    CommandMap m_operations;

    QVector<SentRecord> m_sent;
    /** Keys of commands whose own records will be ignored. */
    QSet<QString> m_dropped;
    /** Whether own seeks under way have undone (true) or redone a step here, ahead of the stacks. */
    QHash<QString, bool> m_undoneAhead;
    /** Others have changed the board since something was sent that is not back. Their changes come first everywhere. */
    bool m_isOvertaken = false;

    int m_runningCommands = 0;
    /** Counts resets: a host may clear the board from a signal in the middle of a step. */
    int m_resets = 0;
};
