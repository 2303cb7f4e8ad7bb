/*
 * Carries the course of a drag that its derived commands share: the record's frame, the merging of
 * later records and the locks. merge takes over phase and force of a step, lets takeStep copy the
 * new targets, and applyStep then runs doCommand and closes the drag if this was its end. What an
 * item's entry contains is left to writeItems and readItems.
 */
#include "commands/newcommands/commanddrag.h"

#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

#include <algorithm>

namespace Board {

CommandDrag::CommandDrag(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion)
    : CommandRedoUndo(scene, view)
    , m_compact(isSecondVersion)
{
    m_type = type;
}

void CommandDrag::clearItems()
{
    m_done = false;
    m_phase = PhaseStart;
    m_items.clear();
}

bool CommandDrag::isValid() const
{
    return m_force || std::any_of(m_items.begin(), m_items.end(),
                                  [this](const ZelXShape *item) { return !isLocked(item) && !item->isReleased(); });
}

bool CommandDrag::hasLocked() const
{
    return std::any_of(m_items.begin(), m_items.end(), [this](const ZelXShape *item) { return isLocked(item); });
}

void CommandDrag::stopIfLocked()
{
    // A drag can't go on once it has been undone or one of its items is locked; otherwise the
    // pointer stays null and nothing is sent.
    ZelSceneControl *control = m_isUndo || hasLocked() ? m_scene->getSceneControl() : nullptr;
    if (control)
        QMetaObject::invokeMethod(control, "stopOperation", Qt::QueuedConnection);
}

void CommandDrag::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandDrag *>(next);
    // The type has to match as well as the class, because takeStep may cast the step to its own
    // class without a check.
    if (!step || step->getType() != m_type)
        return;
    // The phase comes first because hasItems depends on it: an end record of the first version has
    // no items, so takeStep is skipped and the targets of the last step are applied again.
    m_phase = step->m_phase;
    m_done = false;
    m_force |= step->m_force;
    // Without items the last step is applied once more.
    if ((!hasItems() || takeStep(*step)) && !m_pretest)
        applyStep();
}

void CommandDrag::applyStep()
{
    // Whoever is told of the change may clear the board, and this command with it.
    const QPointer<CommandHeader> self(this);
    doCommand();
    if (!self)
        return;
    if (m_phase == PhaseFinished)
        finish();
    else
        showAuthorLabel();
}

void CommandDrag::announceChange(bool isGroupChanged)
{
    // This command may be gone after the next call, so the scene is reached through a local
    // pointer, which turns null if the scene goes too.
    const QPointer<ZelGraphicsScene> scene(m_scene);
    m_scene->setIsDataModified(true);
    ZelSceneControl *control = isGroupChanged && scene ? scene->getSceneControl() : nullptr;
    if (control)
        control->updateSelectedData(false);
}

void CommandDrag::finish()
{
    m_phase = PhaseFinished;
    hideAuthorLabel();
}

QByteArray CommandDrag::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    if (m_compact) {
        // If an item was locked during the drag, the record says so with force, and the receiving
        // board changes the item despite the lock.
        m_force |= hasLocked();
        // Writer and reader must set the same precision, or floating-point values in the entries
        // would take up a different number of bytes.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        // No drag takes more items than fit.
        stream << m_force << quint16(itemCount());
    } else if (hasItems()) {
        stream << quint32(itemCount());
    }
    if (hasItems())
        writeItems(stream);
    return record;
}

void CommandDrag::deserialize(QDataStream &stream, bool isRealTime)
{
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    // hasItems is asked after the base class has read its part, because clearItems has just put
    // the phase back to the start.
    if (!canReadBody() || !hasItems())
        return;
    quint32 count = 0;
    if (m_compact) {
        quint16 shortCount = 0;
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream >> m_force >> shortCount;
        count = shortCount;
    } else {
        stream >> count;
    }
    readItems(stream, count);
}

} // namespace Board
