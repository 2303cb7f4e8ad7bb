#pragma once

#include "commands/newcommands/commandredoundo.h"
#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QHash>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QVector>

#include <deque>
#include <utility>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {
class CommandDraw;
} // namespace Board

/**
 * The board's command history. Commands made here are applied at once and sent; they enter the undo stack when the
 * channel returns them, so that every board ends with the same order. A board shows what the channel has told, and on
 * top of it its own records that still wait: CommandRedoUndo says what a command provides for that.
 * Owned by the scene, used on the GUI thread only.
 */
class ZELPAINTER_EXPORT Snapshot : public QObject
{
    Q_OBJECT

public:
    Snapshot(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~Snapshot() override;

    /** Applies a command made on this board and sends its record. The history owns it from here on. */
    void addCommand(Board::CommandHeader *command);
    /** Takes over a stroke whose records were held back until the gesture was sure, and sends these. */
    void addCommandDraw(Board::CommandDraw *command, const QList<QByteArray> &records);
    /** Announces an item that exists already, as if it were being drawn. */
    Board::CommandDraw *sendShape(ZelXShape *shape, bool pretest);
    /** Takes a command that the shape kit has made, with its record. Items come ahead of the step that needs them. */
    void addShapeLibCommand(Board::CommandHeader *command, const QByteArray &record);
    /** Takes a record from the channel. False when it is no command. */
    bool addRemoteCommand(const QByteArray &record, bool isRealTimeData);
    /** Without a channel nobody else brings back what was sent from here. */
    void hearLater(const QByteArray &record);

    void undo();
    void redo();
    void announceSteps();
    void clearAll();
    /** What was made here and is not back, oldest first. */
    QList<QByteArray> getSentRecords() const;
    /** Puts such records on top of a board that somebody else has cleared. */
    void makeAnew(const QList<QByteArray> &records);
    /** Before this board clears all boards: what was made here and is still on its way must not come back after it. */
    void dropAwaited();
    /** The board has left the channel: what was made here and is not back will not come any more. */
    void confirmAll();
    /** What the class has not heard. It goes with a clear, unless somebody else has made that. */
    struct Unheard
    {
        /** Perhaps some of it has left. */
        QList<QByteArray> madeAlone;
        /** Made since the return. It leaves behind what was made alone. */
        QList<QByteArray> heldBack;
        /** The class's history is still to come. */
        bool isReturning = false;
    };
    /** What is confirmed while the board is alone is kept until the class's history has ended. */
    void setAlone(bool alone);
    const Unheard &getUnheard() const { return m_unheard; }
    void setUnheard(const Unheard &unheard) { m_unheard = unheard; }
    /** The board goes, or shows something else from now on: it does not wait for the class's history any more. */
    void sendUnheardAtOnce();
    /** False for a record that may leave at once. */
    bool holdBack(const QByteArray &record);
    /** The board is played anew, as after a reconnect. The items stay until the records draw them again. */
    void startReplay();
    /** No stored records have come, and their end takes nothing away. */
    void keepItems() { m_toldItems += std::exchange(m_itemsToldBefore, {}); }
    /** All stored records are here. What they tell no more of is gone. */
    void endReplay();
    /** Another item has the id now: commands that were made for the first one act on it. */
    void exchangeItem(ZelXShape *item, ZelXShape *successor);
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
        /** Their ends have not come. */
        QSet<QString> goingOn;
    };
    /** What the return of a record does to the stacks. */
    enum SentKind {
        SentStep,
        /** A later record of a step that grows. */
        SentGrowth,
        SentSeek,
        /** Empties both. */
        SentCleanStack,
        SentSilent,
        /** Waits for a package, also when it is back. */
        SentAhead,
        /** Goes on with a step that a replay has drawn anew. It shows when it is back. */
        SentRest
    };
    /** A record made here that has not come back. */
    struct SentRecord
    {
        SentKind kind = SentSilent;
        QString key;
        QByteArray record;
        /** What the shape kit has drawn for it. */
        QStringList drawn;
        /** The steps that a seek undoes or redoes end with this one. */
        QString target;
        bool isRedo = false;
        /** What it has changed here, in the order in which it did. */
        QVector<Board::EarlierState> earlier;
    };

    // What waits for its return (snapshot_waiting.cpp).
    /** The command and those that it applies, as far as they act on items. */
    static QVector<Board::CommandRedoUndo *> changesOf(Board::CommandHeader *command);
    static bool isOfClearedItems(Board::CommandHeader *command);
    static SentRecord toSend(const Board::CommandHeader *command, const QByteArray &record);
    void noteSent(SentRecord sent);
    /** Sends the record and waits for its return. */
    void send(SentRecord sent);
    /** A host that takes the record may clear the board at once: what is at work lives on until the event loop. */
    void handOver(const QByteArray &record);
    void sendDrawing(const QString &key, const QList<QByteArray> &records);
    /** The oldest one. */
    SentRecord takeSent();
    /** -1 unless the record was made here and is still awaited. */
    int findSent(const QByteArray &record) const;
    void noteItems(const SentRecord &sent, int change);
    /** Whether the order of the command and of what waits makes a difference. */
    bool isCrossing(Board::CommandHeader *command) const;
    bool takeBack();
    void makeAgain();
    void make(SentRecord &sent, Stacks &stacks);
    void makeSeek(SentRecord &sent, Stacks &stacks);
    static void keepEarlier(SentRecord &sent, Board::CommandHeader *command);
    static bool isUnknownToOthers(const SentRecord &sent, const Board::CommandHeader *command);
    static bool addsItems(const Board::CommandHeader *command);
    /** What others are drawing or dragging at this moment. */
    QSet<const ZelXShape *> itemsInOtherHands() const;
    static bool touches(Board::CommandHeader *command, const QSet<const ZelXShape *> &items);
    bool touchesForeignMarks(Board::CommandHeader *command) const;
    /** Undoes or redoes a step. False when nothing can act on its items. */
    bool applyDirection(Board::CommandHeader *command, bool undone);
    void deselectLostItems();
    /** The stacks as they will be when everything sent from here is back. */
    Stacks expectedStacks() const;
    void foresee(const SentRecord &sent, Stacks &stacks) const;
    static QVector<QString> pushStep(Stacks &stacks, const QString &key);
    /** Moves the keys down or up to the target and gives them in that order. None when the target is not there. */
    QVector<QString> moveKeys(Stacks &stacks, const QString &target, bool isRedo) const;

    // Records on their way in (snapshot_receive.cpp).
    void takeRecord(Board::CommandHeader *command, const QByteArray &record, bool isRealTime);
    void takeNew(Board::CommandHeader *command, bool isRealTime);
    bool isOfDocument(const Board::CommandHeader *command) const;
    void hearOwnRecords();
    void confirm(int count);
    void settle(const SentRecord &sent);
    void play(Board::CommandHeader *command, bool isRealTime);
    void apply(Board::CommandHeader *command, bool isRealTime);
    bool track(Board::CommandHeader *command, bool isRealTime);
    static void merge(Board::CommandHeader *running, Board::CommandHeader *step, bool isRealTime);
    static void hideUndone(Board::CommandHeader *command, const Board::EarlierState &shown);
    void endOperation(const QString &key);
    void filePretest(Board::CommandHeader *command, bool isRealTime);
    void fillMembers(Board::CommandHeader *command);
    void record(Board::CommandHeader *command);
    void forgetSteps();
    void forgetStep(const QString &key);
    void releaseMembers(Board::CommandHeader *command);
    static QStringList drawnFor(const Board::CommandHeader *command);
    void releaseDrawn(const QStringList &keys);
    void seek(const QString &target, bool isRedo);

    // The board is played anew (snapshot_replay.cpp).
    void noteItem(const Board::CommandHeader *command);
    void noteTold(const Board::CommandHeader *command);
    QSet<ZelXUuid> itemsAhead() const;
    QSet<ZelXUuid> itemsBeingInserted() const;
    /** Forgets all that the channel has told. What waits for its return stays. */
    void forgetHistory();
    void forgetLaterSteps();
    void dropLost(int count);
    void takeOff(ZelXShape *item);
    void forgetUntil(const QByteArray &record);
    void sendUnheard();
    QList<QByteArray> takeMadeAlone();
    bool isAbandoned(const Board::CommandHeader *command) const;

    void step(bool isRedo);
    void sendSeek(const Board::CommandHeader *target, bool isRedo, const QVector<Board::EarlierState> &earlier);
    /** Recorded, or made here and not back. */
    Board::CommandHeader *findStep(const QString &key) const;
    void run(Board::CommandHeader *command);
    void announceChanges(int items);
    void countChange(const Board::CommandHeader *command);
    void discard(Board::CommandHeader *command);
    bool isHearingClass() const;
    bool isOwnCommand(const Board::CommandHeader *command) const;
    void refreshSelection();
    void reset();

    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    /** The next stored record begins a replay of all of them. */
    bool m_isReplayOver = false;
    bool m_isAlone = false;
    Unheard m_unheard;
    /** The items that the class has been told of, so far and before the last replay. */
    QSet<ZelXUuid> m_toldItems;
    QSet<ZelXUuid> m_itemsToldBefore;
    /** By the commands that have drawn them for a package. */
    QHash<QString, ZelXUuid> m_itemsAhead;
    /** Commands that were sent ahead and are back. The last replay has not told of them, as after a clear. */
    QSet<QString> m_untoldAhead;
    Stacks m_stacks;
    /** As the host knows it. */
    bool m_canUndo = false;
    bool m_canRedo = false;
    /** The recorded steps. Owns them. */
    CommandMap m_history;
    /** Made here, applied and sent; their own first records are not back yet. */
    CommandMap m_awaiting;
    /** Sent ahead; a package applies them. */
    CommandMap m_pretests;
    QMap<ZelXUuid, ZelXShape *> m_pretestShapes;
    /** Started, not ended. */
    CommandMap m_operations;

    /** Oldest first. The channel keeps the order. */
    std::deque<SentRecord> m_sent;
    QList<QByteArray> m_toHear;
    int m_seeksUnderWay = 0;
    QPointer<Board::CommandHeader> m_playing;
    /** Somebody else's change is being applied. What is made here meanwhile is applied on top. */
    bool m_isTakenBack = false;
    /** How many of the records under way have changed each of these items. */
    QHash<const ZelXShape *, int> m_changedHere;
    /** Keys of commands whose own records will be ignored. */
    QSet<QString> m_dropped;

    int m_runningCommands = 0;
    /** Counts resets: a host may clear the board from a signal in the middle of a step. */
    int m_resets = 0;
};
