// The history's side that keeps own records on top of what the channel has told, until they come back.

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/snapshot.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

#include <algorithm>
#include <memory>
#include <utility>

using namespace Board;

static const int mostSteps = 100;

QVector<CommandRedoUndo *> Snapshot::changesOf(CommandHeader *command)
{
    QVector<CommandRedoUndo *> changes;
    if (auto *change = dynamic_cast<CommandRedoUndo *>(command))
        changes.append(change);
    for (CommandHeader *member : command ? command->getMembers() : QList<CommandHeader *>())
        changes += changesOf(member);
    return changes;
}

/** A host that hears of one part of a change may clear the board before the next one is made. */
bool Snapshot::isOfClearedItems(CommandHeader *command)
{
    const QVector<CommandRedoUndo *> changes = changesOf(command);
    return std::any_of(changes.begin(), changes.end(), [](const CommandRedoUndo *change) {
        const QList<ZelXShape *> items = change->getItems();
        return std::any_of(items.begin(), items.end(), [](const ZelXShape *item) { return item->isReleased(); });
    });
}

Snapshot::SentRecord Snapshot::toSend(const CommandHeader *command, const QByteArray &record)
{
    SentRecord sent;
    sent.key = command->toKeyString();
    sent.record = record;
    const CommandGroup group = groupOf(command->getType());
    if (command->isPretest()) {
        sent.kind = SentAhead;
    } else if (const auto seek = dynamic_cast<const CommandSeek *>(command)) {
        sent.kind = SentSeek;
        sent.target = seek->targetKey();
        sent.isRedo = seek->isRedo();
    } else if (hasPhases(group) && !isStartPhase(command->getPhase()))
        sent.kind = SentGrowth;
    else if (group == GroupCleanStack)
        sent.kind = SentCleanStack;
    else
        sent.kind = group == GroupPassing || command->skipHistory() ? SentSilent : SentStep;
    sent.drawn = drawnFor(command);
    return sent;
}

void Snapshot::send(SentRecord sent)
{
    // A drawing without a point is told to nobody.
    if (sent.record.isEmpty())
        return;
    const QByteArray record = sent.record;
    noteSent(std::move(sent));
    handOver(record);
}

void Snapshot::handOver(const QByteArray &record)
{
    ++m_runningCommands;
    m_scene->userSendFootpath(record);
    --m_runningCommands;
}

void Snapshot::noteSent(SentRecord sent)
{
    noteItems(sent, 1);
    if (sent.kind == SentSeek)
        ++m_seeksUnderWay;
    m_sent.push_back(std::move(sent));
    announceSteps();
}

QList<QByteArray> Snapshot::getSentRecords() const
{
    QList<QByteArray> records;
    for (const SentRecord &sent : m_sent)
        records.append(sent.record);
    return records;
}

void Snapshot::makeAnew(const QList<QByteArray> &records)
{
    Stacks stacks = expectedStacks();
    const int resets = m_resets;
    for (const QByteArray &record : records) {
        const QPointer<CommandHeader> command(parseCommand(record, true, m_scene, m_view));
        if (!command || resets != m_resets)
            return;
        SentRecord sent = toSend(command, record);
        m_dropped.remove(sent.key);
        const bool isDrawing = isUnknownToOthers(sent, command);
        if (sent.kind == SentAhead) {
            filePretest(command, true);
        } else if (sent.kind == SentSeek) {
            discard(command);
        } else if (sent.kind != SentGrowth) {
            fillMembers(command);
            m_awaiting.insert(sent.key, command);
            if (isDrawing)
                run(command);
        } else {
            // Without its start it tells of something that was cleared.
            CommandHeader *running = findStep(sent.key);
            if (running && isDrawing)
                running->merge(command, true);
            discard(command);
            if (!running)
                continue;
        }
        make(sent, stacks);
        noteSent(sent);
    }
}

Snapshot::SentRecord Snapshot::takeSent()
{
    SentRecord sent = std::move(m_sent.front());
    m_sent.pop_front();
    noteItems(sent, -1);
    if (sent.kind == SentSeek)
        --m_seeksUnderWay;
    return sent;
}

int Snapshot::findSent(const QByteArray &record) const
{
    const auto it =
        std::find_if(m_sent.begin(), m_sent.end(), [&record](const SentRecord &sent) { return sent.record == record; });
    return it == m_sent.end() ? -1 : int(it - m_sent.begin());
}

void Snapshot::noteItems(const SentRecord &sent, int change)
{
    for (const EarlierState &earlier : sent.earlier) {
        for (const ZelXShape *item : earlier.items) {
            if ((m_changedHere[item] += change) == 0)
                m_changedHere.remove(item);
        }
    }
}

bool Snapshot::isCrossing(CommandHeader *command) const
{
    const CommandGroup group = groupOf(command->getType());
    if (group == GroupEraser || group == GroupNone)
        return false;
    // Every step empties the redo stack, and a lock decides what can be undone.
    if (m_seeksUnderWay > 0)
        return true;
    // Whoever takes a text away from its writer makes its end, which must not note it as still there.
    const ZelXShape *written = m_view ? m_view->getCurrentEditingText() : nullptr;
    if (group == GroupSeek)
        return written || !m_changedHere.isEmpty();
    const bool isGrowth = hasPhases(group) && !isStartPhase(command->getPhase());
    for (const CommandRedoUndo *change : changesOf(isGrowth ? findStep(command->toKeyString()) : command)) {
        const QList<ZelXShape *> items = change->getItems();
        const auto isChangedHere = [&](ZelXShape *item) { return item == written || m_changedHere.contains(item); };
        if (std::any_of(items.begin(), items.end(), isChangedHere))
            return true;
    }
    return false;
}

/** A new item is no matter of others until they have heard of it. In a text they can write from its first letter on. */
bool Snapshot::isUnknownToOthers(const SentRecord &sent, const CommandHeader *command)
{
    if (command->getType() == TypeShapePackage)
        return sent.kind != SentSeek && command->getPhase() == PhaseInserted;
    const auto draw = dynamic_cast<const CommandDraw *>(command);
    return draw && (sent.kind == SentStep || (sent.kind == SentGrowth && !draw->isText()));
}

/** Whether its items are new with it. */
bool Snapshot::addsItems(const CommandHeader *command)
{
    const quint8 type = command ? command->getType() : 0;
    return type == TypeDraw || type == TypeShapeInfo ||
           (type == TypeShapePackage && command->getPhase() == PhaseInserted);
}

/** Notes what the command is about to change. */
void Snapshot::keepEarlier(SentRecord &sent, CommandHeader *command)
{
    if (isUnknownToOthers(sent, command))
        return;
    for (CommandRedoUndo *change : changesOf(command))
        sent.earlier.append(change->takeEarlierState());
}

/** Leaves the board as the channel has told. False when a host has cleared it from a signal that this sends. */
bool Snapshot::takeBack()
{
    const int resets = m_resets;
    m_isTakenBack = true;
    announceChanges(m_changedHere.size());
    for (size_t i = m_sent.size(); i > 0; --i) {
        SentRecord &sent = m_sent[i - 1];
        noteItems(sent, -1);
        const QVector<EarlierState> earlier = std::exchange(sent.earlier, {});
        for (auto state = earlier.crbegin(); state != earlier.crend(); ++state) {
            if (state->command)
                state->command->restore(*state);
            if (resets != m_resets) {
                m_isTakenBack = false;
                return false;
            }
        }
    }
    return true;
}

/** Puts what waits on top again, by the rules that hold for it on the other boards. */
void Snapshot::makeAgain()
{
    const int resets = m_resets;
    Stacks stacks = m_stacks;
    for (size_t i = 0; i < m_sent.size() && resets == m_resets; ++i) {
        SentRecord &sent = m_sent[i];
        make(sent, stacks);
        if (resets == m_resets)
            noteItems(sent, 1);
    }
    m_isTakenBack = false;
    deselectLostItems();
}

void Snapshot::make(SentRecord &sent, Stacks &stacks)
{
    if (sent.kind == SentSeek) {
        makeSeek(sent, stacks);
        return;
    }
    foresee(sent, stacks);
    CommandHeader *command = sent.kind == SentAhead || sent.kind == SentRest ? nullptr : findStep(sent.key);
    if (!command || isUnknownToOthers(sent, command))
        return;
    keepEarlier(sent, command);
    if (sent.kind != SentGrowth)
        command->rearm();
    if (!hasPhases(groupOf(command->getType()))) {
        run(command);
        return;
    }
    // Meanwhile the command knows later steps, too.
    const std::unique_ptr<CommandHeader> step(parseCommand(sent.record, true, m_scene, m_view));
    if (!step)
        return;
    if (groupOf(step->getType()) == GroupShapePackage)
        fillMembers(step.get());
    merge(command, step.get(), true);
}

void Snapshot::makeSeek(SentRecord &sent, Stacks &stacks)
{
    const int resets = m_resets;
    for (const QString &key : moveKeys(stacks, sent.target, sent.isRedo)) {
        CommandHeader *command = findStep(key);
        if (!command)
            continue;
        keepEarlier(sent, command);
        applyDirection(command, !sent.isRedo);
        if (resets != m_resets)
            return;
    }
}

QSet<const ZelXShape *> Snapshot::itemsInOtherHands() const
{
    QSet<const ZelXShape *> held;
    for (const QPointer<CommandHeader> &command : m_operations) {
        if (!command || groupOf(command->getType()) == GroupEraser || isOwnCommand(command) || isAbandoned(command))
            continue;
        for (const CommandRedoUndo *change : changesOf(command)) {
            for (const ZelXShape *item : change->getItems()) {
                // Writers rest, and pictures are drawn until they are uploaded.
                const bool isUpload = item->getType() == ShapePicture && change->getType() == TypeDraw;
                if (item->getType() != ShapeText && !isUpload)
                    held.insert(item);
            }
        }
    }
    return held;
}

bool Snapshot::touches(CommandHeader *command, const QSet<const ZelXShape *> &items)
{
    for (const CommandRedoUndo *change : changesOf(items.isEmpty() ? nullptr : command)) {
        const QList<ZelXShape *> changed = change->getItems();
        if (std::any_of(changed.begin(), changed.end(), [&](const ZelXShape *item) { return items.contains(item); }))
            return true;
    }
    return false;
}

/** Marks on homework belong to the teacher. They are all that nobody else can select when it is finished. */
bool Snapshot::touchesForeignMarks(CommandHeader *command) const
{
    for (const CommandRedoUndo *change : changesOf(m_view && m_view->isForHomework() ? command : nullptr)) {
        const QList<ZelXShape *> items = change->getItems();
        const auto isForeignMark = [](ZelXShape *item) { return item->isDrawFinished() && !item->canSelect(); };
        if (std::any_of(items.begin(), items.end(), isForeignMark))
            return true;
    }
    return false;
}

bool Snapshot::applyDirection(CommandHeader *command, bool undone)
{
    command->prepareRedoUndo(undone);
    // Some commands can be undone and not redone, or the other way round.
    const bool canAct = command->isValid();
    run(command);
    return canAct;
}

void Snapshot::deselectLostItems()
{
    ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr;
    if (!control || !m_scene)
        return;
    QList<ZelXShape *> lost;
    for (ZelXShape *item : control->getSelectedAllData()) {
        if (!m_scene->isOnBoard(item))
            lost.append(item);
    }
    if (!lost.isEmpty())
        control->removeDatas(lost);
}

Snapshot::Stacks Snapshot::expectedStacks() const
{
    Stacks stacks = m_stacks;
    for (const SentRecord &sent : m_sent)
        foresee(sent, stacks);
    return stacks;
}

/** Moves the stacks as the return of the record will. */
void Snapshot::foresee(const SentRecord &sent, Stacks &stacks) const
{
    const quint8 phase = CommandHeader::phaseOf(sent.record);
    if (sent.kind == SentStep && phase == PhaseStart && hasPhases(groupOf(quint8(sent.record.at(0)))))
        stacks.goingOn.insert(sent.key);
    else if (isEndPhase(phase))
        stacks.goingOn.remove(sent.key);
    if (sent.kind == SentStep)
        pushStep(stacks, sent.key);
    else if (sent.kind == SentSeek)
        moveKeys(stacks, sent.target, sent.isRedo);
    else if (sent.kind == SentCleanStack)
        stacks = Stacks();
}

/** Gives the keys that fall out of the stacks. */
QVector<QString> Snapshot::pushStep(Stacks &stacks, const QString &key)
{
    QVector<QString> forgotten;
    forgotten.swap(stacks.redo);
    stacks.undo.append(key);
    if (stacks.undo.size() > mostSteps)
        forgotten.append(stacks.undo.takeFirst());
    return forgotten;
}

/**
 * What somebody has drawn since the target stays, and can be undone by itself: the target does not need it. So does
 * what still goes on.
 */
QVector<QString> Snapshot::moveKeys(Stacks &stacks, const QString &target, bool isRedo) const
{
    QVector<QString> &from = isRedo ? stacks.redo : stacks.undo;
    QVector<QString> &to = isRedo ? stacks.undo : stacks.redo;
    QVector<QString> moved;
    const int place = from.lastIndexOf(target);
    for (int i = from.size() - 1; place >= 0 && i >= place; --i) {
        if (!isRedo && i > place && (stacks.goingOn.contains(from[i]) || addsItems(findStep(from[i]))))
            continue;
        moved.append(from.takeAt(i));
        to.append(moved.last());
    }
    return moved;
}
