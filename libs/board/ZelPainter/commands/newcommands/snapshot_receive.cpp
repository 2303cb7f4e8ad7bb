// The history's side that takes records from the channel, own ones included.

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/snapshot.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QDebug>

#include <algorithm>

using namespace Board;

namespace {

const int mostSteps = 100;

/** Page turns share the channel and are no part of the history. */
bool isPageRecord(const QByteArray &record)
{
    return record.startsWith("\x05\x1E") || (!record.isEmpty() && quint8(record.at(0)) == TypeChangePage);
}

} // namespace

bool Snapshot::addRemoteCommand(const QByteArray &record, bool isRealTimeData)
{
    if (isRealTimeData) {
        m_realTimeSeen = true;
    } else if (m_realTimeSeen) {
        // The board is played anew, as after a reconnect. The items stay, and the records find them.
        m_realTimeSeen = false;
        if (m_scene)
            m_scene->stopOperate();
        reset();
    }

    ZelGraphicsView *view = m_scene ? m_scene->getFirstView() : nullptr;
    CommandHeader *command = parseCommand(record, isRealTimeData, m_scene, view);
    if (!command) {
        if (!isPageRecord(record))
            qWarning() << "record dropped: type" << (record.isEmpty() ? -1 : int(quint8(record.at(0)))) << "length"
                       << record.size();
        return false;
    }
    takeRecord(command, isRealTimeData);
    return true;
}

void Snapshot::takeRecord(CommandHeader *command, bool isRealTime)
{
    const CommandGroup group = groupOf(command->getType());
    if (isRealTime && m_dropped.contains(command->toKeyString())) {
        if (!hasPhases(group) || isEndPhase(command->getPhase()))
            m_dropped.remove(command->toKeyString());
        discard(command);
        return;
    }
    if (group == GroupShapePackage)
        fillMembers(command);
    if (group == GroupEraser && (!isRealTime || isOwnCommand(command))) {
        // The pieces that an eraser leaves come as records of their own.
        discard(command);
        return;
    }
    if (command->isPretest()) {
        filePretest(command, isRealTime);
        return;
    }

    const QString key = command->toKeyString();
    if (m_awaiting.contains(key)) {
        discard(command);
        confirm(key, isRealTime);
        return;
    }

    const bool isOther = !isOwnCommand(command);
    if (isOther && (isSeekUnderWay() || !m_awaiting.isEmpty()))
        m_isOvertaken = true;
    const bool endsTyping =
        group == GroupSingle || group == GroupPackage || (hasPhases(group) && isEndPhase(command->getPhase()));
    apply(command, isRealTime);
    if (isRealTime && isOther && endsTyping && m_view)
        m_view->finishCurrentOperationText();
}

/** A command made here takes its place among those of all boards. */
void Snapshot::confirm(const QString &key, bool isRealTime)
{
    forgetSent(key);
    if (const QPointer<CommandHeader> own = m_awaiting.take(key)) {
        // What grows takes in its own end again. Everything else must be repeated on top of the others' changes.
        if (m_isOvertaken && !hasPhases(groupOf(own->getType())) && !m_undoneAhead.value(key, false))
            own->prepareRedoUndo(false);
        apply(own, isRealTime);
    }
    forgetOvertaking();
}

void Snapshot::confirmAll()
{
    const QVector<SentRecord> sent = m_sent;
    for (const SentRecord &record : sent) {
        if (record.target.isEmpty())
            confirm(record.key, true);
        else
            seek(record);
    }
    // The rest are no steps.
    const QStringList keys = m_awaiting.keys();
    for (const QString &key : keys)
        confirm(key, true);
}

void Snapshot::apply(CommandHeader *command, bool isRealTime)
{
    const QString key = command->toKeyString();
    const CommandGroup group = groupOf(command->getType());
    const bool isOwnObject = command->isFirstExecution();
    const bool grows = hasPhases(group);
    const int resets = m_resets;
    bool isSelected = false;

    if (grows && !isOwnObject && !isStartPhase(command->getPhase())) {
        isSelected = track(command, isRealTime);
    } else if (grows || group == GroupSingle || group == GroupPackage) {
        if (m_history.contains(key)) {
            discard(command);
            return;
        }
        if (!isOwnObject) {
            revertUnconfirmedRedos();
            if (group == GroupPackage)
                fillMembers(command);
        }
        run(command);
        if (resets != m_resets) {
            discard(command);
            return;
        }
        const auto draw = dynamic_cast<CommandDraw *>(command);
        if (draw && !draw->getItem()) {
            // A damaged record has drawn nothing that could be undone.
            discard(command);
            return;
        }
        isSelected = !grows && command->isSelected();
        const QPointer<CommandHeader> step(command);
        if (grows)
            track(command, isRealTime);
        if (step)
            record(command);
    } else if (group == GroupEraser) {
        run(command);
        track(command, isRealTime);
    } else if (group == GroupSeek) {
        if (const auto record = dynamic_cast<CommandSeek *>(command))
            seek({key, record->targetKey(), record->isRedo()});
        discard(command);
    } else {
        if (group == GroupPassing)
            run(command);
        if (!isOwnObject && group == GroupCleanStack) {
            // The end of a stroke under the pen must leave while its start is known.
            if (m_scene)
                m_scene->stopOperate();
            reset();
        }
        discard(command);
    }
    if (isSelected && isRealTime)
        refreshSelection();
}

bool Snapshot::track(CommandHeader *command, bool isRealTime)
{
    const QString key = command->toKeyString();
    const bool isOwnObject = command->isFirstExecution();
    QPointer<CommandHeader> running = m_operations.value(key);

    // What is made here goes on until its end is back, even if the pointer was quicker than its first record.
    if (isOwnObject || isStartPhase(command->getPhase())) {
        if (!running)
            m_operations.insert(key, command);
        else if (running != command && !isOwnObject)
            discard(command);
        return false;
    }
    const bool isEnd = isEndPhase(command->getPhase());
    if (isEnd) {
        m_operations.remove(key);
    } else if (!running && isRealTime) {
        // A replay has started whatever goes on: the rest it tells twice.
        running = m_history.value(key);
        if (!running)
            running = m_pretests.value(key);
        if (running)
            m_operations.insert(key, running);
    }

    bool isSelected = false;
    // The end of an own move is taken in once more, so that all boards end alike, unless it was undone here since.
    const bool isOwnRunning = running && running->isFirstExecution();
    const bool isUndoneAhead = m_undoneAhead.value(key, false) && !m_stacks.redo.contains(key);
    const bool takesIn = running && (!isOwnRunning || (isEnd && !isUndoneAhead));
    if (takesIn) {
        if (m_scene && !isOwnRunning)
            m_scene->countChange();
        running->merge(command, isRealTime);
        if (running && running->getType() != TypeDraw)
            repeatLaterUndos(key);
        if (running && isEnd && running->getType() == TypeDraw && !running->isPretest())
            run(running);
        isSelected = running && running->isSelected();
    }
    // Erasers of other boards are in no other map, and a step may have been forgotten before its end came back.
    const bool isOrphan = isEnd && running && !m_history.contains(key) && !m_pretests.contains(key);
    if (isOrphan)
        discard(running);
    discard(command);
    return isSelected;
}

/** A move that goes on sets its items anew, also after it was undone: what was undone next must stay so. */
void Snapshot::repeatLaterUndos(const QString &key)
{
    if (isSeekUnderWay())
        m_isOvertaken = true;
    const QVector<QString> undone = m_stacks.redo;
    const int index = undone.indexOf(key);
    for (const QString &later : index < 0 ? QVector<QString>() : undone.mid(index + 1)) {
        if (CommandHeader *command = m_history.value(later))
            applyDirection(later, command, true);
    }
}

void Snapshot::filePretest(CommandHeader *command, bool isRealTime)
{
    const QString key = command->toKeyString();
    const QPointer<CommandHeader> known = m_pretests.value(key);
    switch (groupOf(command->getType())) {
    case GroupMultiPhase:
        if (known && known->isFirstExecution()) {
            // The board's own record comes back.
            discard(command);
        } else if (!isStartPhase(command->getPhase())) {
            track(command, isRealTime);
        } else if (known) {
            discard(command);
        } else {
            m_pretests.insert(key, command);
            track(command, isRealTime);
        }
        break;
    case GroupSingle:
    case GroupPackage:
        if (known)
            discard(command);
        else
            m_pretests.insert(key, command);
        break;
    default:
        discard(command);
        break;
    }
}

void Snapshot::fillMembers(CommandHeader *command)
{
    for (const QString &key : command->getMemberKeys()) {
        if (CommandHeader *member = m_pretests.value(key))
            command->addMember(member);
    }
}

void Snapshot::record(CommandHeader *command)
{
    const QString key = command->toKeyString();
    if (command->skipHistory()) {
        releaseMembers(command);
        discard(command);
        return;
    }
    emptyRedoStack();
    m_history.insert(key, command);
    m_stacks.undo.append(key);
    if (m_stacks.undo.size() > mostSteps)
        restoreOldestStep();
    // The host may have cleared the board meanwhile.
    if (m_stacks.undo.size() > mostSteps)
        forgetStep(m_stacks.undo.takeFirst());
}

/** An undo of it that is still on its way comes too late on all boards. Later steps act on top of it again. */
void Snapshot::restoreOldestStep()
{
    if (!m_undoneAhead.value(m_stacks.undo.first(), false))
        return;
    m_undoneAhead.remove(m_stacks.undo.first());
    const QVector<QString> keys = m_stacks.undo;
    for (const QString &key : keys) {
        CommandHeader *command = m_history.value(key);
        if (command && !m_undoneAhead.value(key, false))
            applyDirection(key, command, false);
    }
}

void Snapshot::emptyRedoStack()
{
    if (m_stacks.redo.isEmpty())
        return;
    const QVector<QString> keys = m_stacks.redo;
    m_stacks.redo.clear();
    for (const QString &key : keys)
        forgetStep(key);
    announceRedo(false);
}

void Snapshot::forgetStep(const QString &key)
{
    m_undoneAhead.remove(key);
    const QPointer<CommandHeader> command = m_history.take(key);
    if (!command || m_operations.contains(key))
        return;
    releaseMembers(command);
    discard(command);
}

/** The commands that a package applied are of no more use without it. Their items stay. */
void Snapshot::releaseMembers(CommandHeader *command)
{
    for (const QString &member : command->getMemberKeys()) {
        if (!m_operations.contains(member))
            deletePretestCmd(member);
    }
}

void Snapshot::revertUnconfirmedRedos()
{
    // Another board's new step makes the redo impossible that is on its way: nobody else will see it.
    if (!isSeekUnderWay())
        return;
    const QVector<QString> keys = m_stacks.redo;
    for (const QString &key : keys) {
        CommandHeader *command = m_history.value(key);
        if (command && !m_undoneAhead.value(key, true))
            applyDirection(key, command, true);
    }
}

void Snapshot::seek(const SentRecord &seek)
{
    const bool isRedo = seek.isRedo;
    const bool isOwn =
        std::any_of(m_sent.begin(), m_sent.end(), [&seek](const SentRecord &sent) { return sent.key == seek.key; });
    const int resets = m_resets;
    forgetSent(seek.key);
    if (!isOwn && m_view) {
        m_view->clearOperation();
        if (resets != m_resets)
            return;
    }

    const bool wasRedoPossible = !m_stacks.redo.isEmpty();
    const QVector<QString> passed = moveKeys(m_stacks, seek.target, isRedo);
    for (const QString &step : passed) {
        CommandHeader *command = m_history.value(step);
        if (!command && isRedo)
            m_stacks.undo.removeOne(step);
        // An own seek was applied here when it was sent, and stays so unless changes of others came in between.
        if (!command || (isOwn && !m_isOvertaken))
            continue;
        applyDirection(step, command, !isRedo);
        if (resets != m_resets)
            return;
    }
    forgetOvertaking();
    if (wasRedoPossible != !m_stacks.redo.isEmpty())
        announceRedo(!wasRedoPossible);
}

void Snapshot::forgetOvertaking()
{
    if (isSeekUnderWay())
        return;
    m_undoneAhead.clear();
    if (m_awaiting.isEmpty())
        m_isOvertaken = false;
}
