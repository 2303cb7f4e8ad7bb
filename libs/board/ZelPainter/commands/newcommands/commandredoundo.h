#pragma once

#include "commands/newcommands/commandheader.h"

#include <QList>
#include <QPointer>
#include <QVariant>
#include <QVector>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {

class CommandRedoUndo;

/** How a command and its items were before one of its steps. */
struct EarlierState
{
    QPointer<CommandRedoUndo> command;
    bool isUndo = false;
    bool force = false;
    QList<ZelXShape *> items;
    /** What getItemState said of each of them. */
    QVector<QVariant> itemStates;
};

/**
 * A command on board items: knows the board, its items, the direction of the next run and the name label that shows who
 * drags them. The items belong to the scene.
 *
 * A board shows what the channel has told, and on top of it what was made here and is not back yet. Before somebody
 * else's record is played, the history takes back what still waits, and makes it again afterwards. So every command
 * - names in getItems all items that it may change;
 * - leaves getItemState and setItemState alone, which know all that commands change of an item. Only drags, drawing and
 *   deleting note less, and then all that they change;
 * - calls noteEarlierState before it changes items elsewhere than in doCommand and merge;
 * - sets absolute values in doCommand, and heeds the locks. What undo goes back to comes with the record, or doCommand
 *   takes it from the item at each run, since other boards' changes may have come in below;
 * - takes all that a step says from its record in merge, when it grows: its own records are merged into it again;
 * - overrides exchangeItem, when it has pointers to items beside m_items.
 */
class ZELPAINTER_EXPORT CommandRedoUndo : public CommandHeader
{
public:
    /** Records count their items in 16 bits. An edit of more items takes several commands. */
    static constexpr int maxItems = 65535;

    CommandRedoUndo(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandRedoUndo() override;

    bool isValid() const override;
    void prepareRedoUndo(bool undo) override;
    void doCommand() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    bool isSelected() const override;
    void rearm() override;
    /** The items that applying or undoing it may change. */
    virtual QList<ZelXShape *> getItems() const { return m_items; }
    /** What the command changes of the item, as it is now. Here: all that any command can change. */
    virtual QVariant getItemState(ZelXShape *item) const;
    virtual void setItemState(ZelXShape *item, const QVariant &state);
    EarlierState getState();
    /** As it was noted before the step that the history hears of now, or else as it is. */
    EarlierState takeEarlierState();
    void restore(const EarlierState &earlier);
    void restoreItems(const EarlierState &earlier);
    bool isUndone() const { return m_isUndo; }
    /** A replay has drawn the item anew. */
    virtual void exchangeItem(ZelXShape *item, ZelXShape *successor);

    /** Shows the other participant's name at the items while they are dragged. */
    virtual void showAuthorLabel();

    void hideAuthorLabel();
    bool hasLockedItem() const;

protected:
    /** For a command that changes its items before it is handed to the history. */
    void noteEarlierState();
    /** Puts the item on the board or takes it off, with the group that holds it. */
    void setOnBoard(ZelXShape *item, bool on);
    /** Made by this user on this board, whether here or in a record that came back. */
    bool isOwnCommand() const;

    bool m_isUndo = false;
    QPointer<ZelGraphicsView> m_view;
    ZelGraphicsScene *m_scene;
    QList<ZelXShape *> m_items;
    /** One label for each author, whatever command shows it. */
    ZelXUuid m_authorId;

private:
    /** Without a command when nothing is noted. */
    EarlierState m_noted;
};

} // namespace Board
