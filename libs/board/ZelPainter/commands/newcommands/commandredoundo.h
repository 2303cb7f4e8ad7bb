#pragma once

#include "commands/newcommands/commandheader.h"

#include <QList>
#include <QPointer>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {

/**
 * A command on board items: knows the board, its items, the direction of the next run and the name label that shows who
 * drags them. The items belong to the scene.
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
    /** Shows the other participant's name at the items while they are dragged. */
    virtual void showAuthorLabel();

    void hideAuthorLabel();
    bool hasLockedItem() const;
    bool hasSizeLockedItem() const;
    const QList<ZelXShape *> &getItems() const { return m_items; }

protected:
    /** Made by this user on this board, whether here or in a record that came back. */
    bool isOwnCommand() const;
    // What the commands of a drag have in common.
    /** Applies what merge has taken over, and ends the command with its last record. */
    void applyStep();
    /** Ends the drag here. Queued, so that the step under way is still applied and sent. */
    void stopPointerOperation();
    /** The last step of doCommand: whoever is told may clear the board, and this command with it. */
    void announceChange(bool isGroupChanged);

    bool m_isUndo = false;
    QPointer<ZelGraphicsView> m_view;
    ZelGraphicsScene *m_scene;
    QList<ZelXShape *> m_items;
    /** One label for each author, whatever command shows it. */
    ZelXUuid m_authorId;
};

} // namespace Board
