#pragma once

#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QString>
#include <QStringList>

namespace Board {

/** The type byte of every record, and with it the class of the command. */
enum CommandType : quint8 {
    TypeDraw = 'G',
    TypeMove = 'H',
    TypeDelete = 'I',
    TypeChangeSize = 'J',
    TypeLockOrUnlock = 'K',
    TypeChangeZValue = 'L',
    TypeRotate = 'M',
    TypeChangeColor = 'N',
    TypeChangeFillColor = 'O',
    TypeChangeWidth = 'P',
    TypeSeek = 'Q',
    TypePackage = 'R',
    TypeChangeText = 'S',
    TypeData = 'T',
    TypeEraser = 'U',
    TypeSkinImage = 'V',
    TypeCleanStack = 'W',
    TypeReplaceItem = 'X',
    TypeShapeInfo = 'Y',
    TypeShapePackage = 'Z',
    TypeMove2 = '[',
    TypeDelete2 = '\\',
    TypeChangeSize2 = ']',
    TypeRotate2 = '^',
    TypeChangeColor2 = '_',
    TypeChangeFillColor2 = '`',
    TypeChangeWidth2 = 'a',
    TypePackage2 = 'b',
    TypeChangeText2 = 'c',
    TypeEraser2 = 'd',
    TypeFileInfo = 'e',
    TypeChangePage = 200
};

/** Where a command that takes several records stands. Commands of one record keep the start. */
enum CommandPhase : quint8 {
    PhaseStart = 0,
    PhaseRunning = 1,
    PhaseFinished = 2,
    /** A shape of the catalogue is inserted in one record. */
    PhaseInserted = 4
};

/**
 * One change to a board, and the 20 bytes that open its record. The undo history applies, reverts, merges, writes and
 * reads every command through this class; user id and action id together are its key there. Used on the GUI thread.
 */
class ZELPAINTER_EXPORT CommandHeader : public QObject
{
    Q_OBJECT

public:
    /** The newest record layout this system writes and reads. */
    static constexpr quint8 currentVersion = 40;
    /**
     * What every record begins with, and the whole of one that only ends a command. At 0 stands the type, at 1 the
     * version, at 2 the user id, at 10 the action id (group, device, 6 bytes of number), at 18 the phase, and at 19
     * whether it is sent ahead. The first record of a drawing goes on with type, version and id of its item.
     */
    static constexpr int headerSize = 20;

    /** Takes the current value of the action counter; Board::createCommand raises it before. */
    CommandHeader(quint64 uid, quint8 groupId, quint8 deviceCode);
    ~CommandHeader() override;

    /** Whether applying makes sense: not when every item is locked. */
    virtual bool isValid() const = 0;
    /** Re-arms a valid command, so that the next doCommand reverts (undo) or applies it. */
    virtual void prepareRedoUndo(bool undo) = 0;
    virtual void doCommand() = 0;
    /** Lets the next doCommand apply the command as on its first run, also when every item is locked. */
    virtual void rearm();
    /** Folds a later record of the same command into this one. The caller keeps next. */
    virtual void merge(CommandHeader *next, bool isRealTime);
    virtual QByteArray serialize();
    /** Reads the record from its first byte on. */
    virtual void deserialize(QDataStream &stream, bool isRealTime);
    virtual void finish();
    /** True for a change that cannot be undone. */
    virtual bool skipHistory() const;
    /** Whether applying it touches selected items, so that the selection's frame must follow. */
    virtual bool isSelected() const;
    /** Keys of the commands that were sent ahead of this one and are applied by it. */
    virtual QStringList getMemberKeys() const;
    virtual void addMember(CommandHeader *member);
    /** Those of them that are alive, in the order in which they are applied. */
    virtual QList<CommandHeader *> getMembers() const;

    quint8 getType() const { return m_type; }
    quint64 getUid() const { return m_uid; }
    quint64 getActionId() const { return m_actionId; }
    quint8 getGroupId() const { return m_groupId; }
    quint8 getDeviceCode() const { return m_deviceCode; }
    quint8 getPhase() const { return m_phase; }
    /** Sent ahead: waits under its key until a package applies it. */
    bool isPretest() const { return m_pretest; }
    void setPretest(bool on) { m_pretest = on; }
    /** Read from a record that did not come from a replay of the board's history. */
    bool isRealTime() const { return m_isRealTime; }
    /** Made on this board, not read from a record. */
    bool isFirstExecution() const { return m_firstExecution; }
    void setFirstExecution(bool on) { m_firstExecution = on; }
    bool isDone() const { return m_done; }

    QString toKeyString() const;
    ZelCmdActionId getActionIdPair() const { return ZelCmdActionId(m_uid, m_actionId); }

    /** Raises the action counter and gives its value, marked with group and device. */
    static quint64 newActionId(quint8 groupId, quint8 deviceCode);
    static quint8 phaseOf(const QByteArray &record);
    /** The group in which a record was made, -1 when it does not say. */
    static int groupOf(const QByteArray &record);
    /** Who made it, 0 when it does not say. */
    static quint64 uidOf(const QByteArray &record);
    /** User id and action id as they stand there: the same in all records of a command. */
    static QByteArray keyOf(const QByteArray &record);
    /** Of the item that a drawing begins with, empty for other commands. */
    static QByteArray itemIdOf(const QByteArray &record);

protected:
    /** False for records of a newer layout: their body must not be read. */
    bool canReadBody() const { return m_version <= currentVersion; }

    bool m_done = false;
    quint8 m_type = 0;
    quint8 m_version = currentVersion;
    quint64 m_uid;
    quint64 m_actionId;
    bool m_pretest = false;
    quint8 m_phase = PhaseStart;
    quint8 m_groupId;
    bool m_isRealTime = false;
    bool m_firstExecution = true;
    /** Valid even when every item it acts on is locked. */
    bool m_force = false;
    quint8 m_deviceCode;
};

} // namespace Board
