#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/**
 * What moving, turning and resizing have in common: one record begins the drag, one follows for each step, one ends it,
 * and other boards merge all of them into the command of the first one. Records of the first version arrive from older
 * boards only, and their end has no items. Those of the second version always have them, in single precision, and an
 * item that somebody locks in the middle of a drag is carried along by force, or the boards would end differently.
 */
class ZELPAINTER_EXPORT CommandDrag : public CommandRedoUndo
{
public:
    bool isValid() const override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;

protected:
    CommandDrag(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion);

    /** The lock that keeps an item from this drag. */
    virtual bool isLocked(const ZelXShape *item) const = 0;
    virtual void clearItems();
    virtual int itemCount() const = 0;
    virtual void writeItems(QDataStream &stream) const = 0;
    /** The count comes from outside. */
    virtual void readItems(QDataStream &stream, quint32 count) = 0;
    /** Takes over where a later record leads. False when it is about other items. */
    virtual bool takeStep(const CommandDrag &step) = 0;

    bool mayChange(const ZelXShape *item) const { return m_force || !isLocked(item); }
    /** Ends the drag here when it can't go on. Queued, so that the step under way is still applied and sent. */
    void stopIfLocked();
    /** The last step of doCommand: whoever is told may clear the board, and this command with it. */
    void announceChange(bool isGroupChanged);

    /** The second version, in single precision. */
    const bool m_compact;

private:
    bool hasItems() const { return m_compact || m_phase != PhaseFinished; }
    bool hasLocked() const;
    void applyStep();
};

} // namespace Board
