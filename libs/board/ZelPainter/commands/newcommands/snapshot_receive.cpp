// The history's side that takes records from the channel, own ones included.

#include "commands/newcommands/commandchangepage.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/snapshot.h"
#include "sync/boardplayer.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxshapegroup.h"

#include <QDebug>
#include <QElapsedTimer>

#include <algorithm>
#include <utility>

using namespace Board;

namespace {

/** What a document has brought is no change of it. */
class DocumentRecord
{
public:
    DocumentRecord(ZelGraphicsScene *scene, bool isOfDocument)
        : m_scene(isOfDocument ? scene : nullptr)
    {
        if (m_scene)
            m_scene->setHearsDocument(true);
    }
    ~DocumentRecord()
    {
        if (m_scene)
            m_scene->setHearsDocument(false);
    }

private:
    Q_DISABLE_COPY(DocumentRecord)
    const QPointer<ZelGraphicsScene> m_scene;
};

} // namespace

bool Snapshot::addRemoteCommand(const QByteArray &record, bool isRealTimeData)
{
    if (!isRealTimeData && m_isReplayOver)
        startReplay();
    m_isReplayOver = isRealTimeData;

    ZelGraphicsView *view = m_scene ? m_scene->getFirstView() : nullptr;
    CommandHeader *command = parseCommand(record, isRealTimeData, m_scene, view);
    if (!command) {
        if (!isPageRecord(record))
            qCWarning(logBoard) << "record dropped: type" << (record.isEmpty() ? -1 : int(quint8(record.at(0))))
                                << "length" << record.size();
        return false;
    }
    takeRecord(command, record, isRealTimeData);
    return true;
}

void Snapshot::hearLater(const QByteArray &record)
{
    m_toHear.append(record);
    // One event for all of them: a document that is opened sends three records for each item.
    if (m_toHear.size() == 1)
        QMetaObject::invokeMethod(this, &Snapshot::hearOwnRecords, Qt::QueuedConnection);
}

void Snapshot::hearOwnRecords()
{
    // What one of them sets off may run the event loop, where the others come in their turn. Those of a large document
    // need more than one.
    if (m_toHear.size() > 1)
        QMetaObject::invokeMethod(this, &Snapshot::hearOwnRecords, Qt::QueuedConnection);
    const int longestTurn = 20;
    QElapsedTimer timer;
    timer.start();
    const QPointer<Snapshot> self(this);
    while (self && m_scene && !m_toHear.isEmpty() && timer.elapsed() < longestTurn)
        m_scene->takeReturned(m_scene->getName(), m_toHear.takeFirst());
}

void Snapshot::takeRecord(CommandHeader *command, const QByteArray &record, bool isRealTime)
{
    const CommandGroup group = groupOf(command->getType());
    const bool isOwn = isOwnCommand(command);
    if (isRealTime && m_dropped.contains(command->toKeyString())) {
        if (!hasPhases(group) || isEndPhase(command->getPhase()))
            m_dropped.remove(command->toKeyString());
        discard(command);
        return;
    }
    if (group == GroupEraser && (!isRealTime || isOwn)) {
        // The pieces that an eraser leaves come as records of their own.
        discard(command);
        return;
    }
    noteTold(command);
    // Nothing that was made since the return has left yet.
    if (isOwn && (!isRealTime || m_unheard.isReturning))
        forgetUntil(record);
    int place = isOwn ? findSent(record) : -1;
    // Two moments of a drag may be alike: the history tells the first, and the other still waits.
    if (!isRealTime && place > 0 && hasPhases(group) && !isStartPhase(command->getPhase()))
        place = -1;
    // The class keeps each board's order: what was made before and is not back was cleared while this board was away.
    if (isHearingClass() && (place > 0 || (place == 0 && !m_untoldAhead.isEmpty()))) {
        dropLost(place);
        place = findSent(record);
    }
    if (place < 0) {
        takeNew(command, isRealTime);
        return;
    }
    confirm(place + 1);
    discard(command);
}

/** Takes a record that does not show here yet. */
void Snapshot::takeNew(CommandHeader *command, bool isRealTime)
{
    const DocumentRecord record(m_scene, isOfDocument(command));
    if (command->isPretest()) {
        filePretest(command, isRealTime);
        return;
    }
    const CommandGroup group = groupOf(command->getType());
    const bool endsTyping =
        !isOwnCommand(command) && !command->skipHistory() &&
        (group == GroupSingle || group == GroupPackage || (hasPhases(group) && isEndPhase(command->getPhase())));
    const QStringList drawn = drawnFor(command);
    play(command, isRealTime);
    releaseDrawn(drawn);
    if (isRealTime && endsTyping && m_view)
        m_view->finishCurrentOperationText();
}

/** Whether it tells of an item that was read, of a group of them, or of the background. */
bool Snapshot::isOfDocument(const CommandHeader *command) const
{
    const QStringList members = command->getMemberKeys();
    const auto isMemberOfDocument = [this](const QString &key) {
        const CommandHeader *member = m_pretests.value(key);
        // A package within a package may have that one as its member.
        return member &&
               (member->getType() == TypeShapeInfo || (member->getMemberKeys().isEmpty() && isOfDocument(member)));
    };
    if (!members.isEmpty())
        return std::all_of(members.begin(), members.end(), isMemberOfDocument);
    if (command->getType() == TypeSkinImage) {
        // An own one was counted when it was set.
        BoardPlayer *player = m_scene ? m_scene->getBoardPlayer() : nullptr;
        return (isOwnCommand(command) && command->isRealTime()) || (player && player->background().isPlayingKnown());
    }
    if (command->getType() != TypeDraw)
        return false;
    const QString key = command->toKeyString();
    const CommandHeader *known = isStartPhase(command->getPhase()) ? command : findStep(key);
    const auto draw = dynamic_cast<const CommandDraw *>(known ? known : m_pretests.value(key).data());
    const ZelXShape *item = draw ? draw->getItem() : nullptr;
    return draw && m_scene && m_scene->isOriginal(item ? item->getItemId() : draw->getItemId());
}

/** Puts what somebody else did below what waits here. */
void Snapshot::play(CommandHeader *command, bool isRealTime)
{
    const CommandGroup group = groupOf(command->getType());
    const bool isStep = !hasPhases(group) || isStartPhase(command->getPhase());
    if (isStep && m_history.contains(command->toKeyString())) {
        // Told twice. What was drawn for it once more goes with it, and no other command may get hold of that.
        discard(command);
        return;
    }
    const auto seek = dynamic_cast<const CommandSeek *>(command);
    if (seek && !(seek->isRedo() ? m_stacks.redo : m_stacks.undo).contains(seek->targetKey())) {
        // It comes too late, or tells only its sender something. Nobody's pen stops for it.
        discard(command);
        return;
    }
    if (group == GroupCleanStack && m_view)
        m_view->interruptOperation();
    else if (group == GroupSeek && m_view)
        m_view->finishCurrentOperationText();
    if (group == GroupPackage || group == GroupShapePackage)
        fillMembers(command);
    if (!isCrossing(command)) {
        apply(command, isRealTime);
        return;
    }
    m_playing = command;
    if (!takeBack()) {
        discard(command);
        return;
    }
    // A replay draws items anew.
    QVector<QPair<QPointer<CommandDraw>, ZelXShape *>> known;
    for (CommandRedoUndo *change : changesOf(command)) {
        const auto draw = dynamic_cast<CommandDraw *>(change);
        for (ZelXShape *item : draw ? draw->getItems() : QList<ZelXShape *>())
            known.append({draw, item});
    }
    apply(command, isRealTime);
    for (const auto &[draw, item] : qAsConst(known)) {
        if (draw && draw->getItem() && draw->getItem() != item)
            exchangeItem(item, draw->getItem());
    }
    makeAgain();
    m_playing.clear();
}

void Snapshot::exchangeItem(ZelXShape *item, ZelXShape *successor)
{
    const QList<QPointer<CommandHeader>> commands =
        m_awaiting.values() + m_history.values() + m_pretests.values() + QList<QPointer<CommandHeader>>{m_playing};
    for (const QPointer<CommandHeader> &command : commands) {
        for (CommandRedoUndo *change : changesOf(command))
            change->exchangeItem(item, successor);
    }
}

/** The oldest records that wait here are back, and take their place among those of all boards. */
void Snapshot::confirm(int count)
{
    const int resets = m_resets;
    for (; count > 0 && resets == m_resets; --count) {
        // The end of a drag is played again, as exactly as the other boards know it.
        const SentRecord &waiting = m_sent.front();
        const bool isPlayedAgain = waiting.kind == SentGrowth && !waiting.earlier.isEmpty() &&
                                   isEndPhase(CommandHeader::phaseOf(waiting.record));
        if (isPlayedAgain && !takeBack())
            return;
        SentRecord sent = takeSent();
        if (isPlayedAgain) {
            Stacks stacks = m_stacks;
            make(sent, stacks);
        }
        if (m_isAlone && PresentClass::exists())
            m_unheard.madeAlone.append(sent.record);
        settle(sent);
        releaseDrawn(sent.drawn);
        if (isPlayedAgain)
            makeAgain();
    }
}

/** Moves the stacks for a record that came back. */
void Snapshot::settle(const SentRecord &sent)
{
    if (sent.kind == SentSeek) {
        moveKeys(m_stacks, sent.target, sent.isRedo);
        announceSteps();
        return;
    }
    if (sent.kind == SentAhead)
        return;
    if (sent.kind == SentRest) {
        if (CommandHeader *step = parseCommand(sent.record, true, m_scene, m_view))
            takeNew(step, true);
        return;
    }
    if (sent.kind == SentGrowth) {
        if (isEndPhase(CommandHeader::phaseOf(sent.record)))
            endOperation(sent.key);
        return;
    }
    const QPointer<CommandHeader> command = m_awaiting.take(sent.key);
    if (sent.kind == SentCleanStack)
        forgetSteps();
    if (!command)
        return;
    const auto draw = dynamic_cast<CommandDraw *>(command.data());
    if (sent.kind != SentStep || (draw && !draw->getItem())) {
        releaseMembers(command);
        discard(command);
        return;
    }
    if (hasPhases(groupOf(command->getType())) && command->getPhase() != PhaseInserted) {
        m_operations.insert(sent.key, command);
        m_stacks.goingOn.insert(sent.key);
    }
    record(command);
}

/** Applies a command by the rules that hold on every board. */
void Snapshot::apply(CommandHeader *command, bool isRealTime)
{
    const QString key = command->toKeyString();
    const CommandGroup group = groupOf(command->getType());
    const bool grows = hasPhases(group);
    const int resets = m_resets;
    bool isSelected = false;

    if (grows && !isStartPhase(command->getPhase())) {
        isSelected = track(command, isRealTime);
    } else if (grows || group == GroupSingle || group == GroupPackage) {
        run(command);
        const auto draw = dynamic_cast<CommandDraw *>(command);
        // A damaged record has drawn nothing that could be undone.
        if (resets != m_resets || (draw && !draw->getItem())) {
            discard(command);
            return;
        }
        isSelected = !grows && command->isSelected();
        const QPointer<CommandHeader> step(command);
        if (grows && command->getPhase() != PhaseInserted)
            track(command, isRealTime);
        if (step)
            record(command);
    } else if (group == GroupEraser) {
        run(command);
        track(command, isRealTime);
    } else {
        if (const auto record = dynamic_cast<CommandSeek *>(command))
            seek(record->targetKey(), record->isRedo());
        else if (group == GroupPassing)
            run(command);
        else if (group == GroupCleanStack)
            forgetSteps();
        discard(command);
    }
    if (isSelected && isRealTime)
        refreshSelection();
}

bool Snapshot::track(CommandHeader *command, bool isRealTime)
{
    const QString key = command->toKeyString();
    QPointer<CommandHeader> running = m_operations.value(key);
    if (isStartPhase(command->getPhase())) {
        m_stacks.goingOn.insert(key);
        if (!running)
            m_operations.insert(key, command);
        else if (running != command)
            discard(command);
        return false;
    }
    const bool isEnd = isEndPhase(command->getPhase());
    if (!running && !isEnd && isRealTime && m_stacks.goingOn.contains(key)) {
        // A replay has started whatever goes on: the rest it tells twice. So does a board that returns.
        running = m_history.value(key);
        if (!running)
            running = m_pretests.value(key);
        if (running)
            m_operations.insert(key, running);
    }

    bool isSelected = false;
    if (running) {
        if (m_scene)
            m_scene->countChange();
        merge(running, command, isRealTime);
        if (running && isEnd && running->getType() == TypeDraw && !running->isPretest())
            run(running);
        isSelected = running && running->isSelected();
    }
    if (isEnd)
        endOperation(key);
    discard(command);
    return isSelected;
}

/** Takes in a later record of a command that grows. One that was undone meanwhile goes on out of sight. */
void Snapshot::merge(CommandHeader *running, CommandHeader *step, bool isRealTime)
{
    const auto change = dynamic_cast<CommandRedoUndo *>(running);
    const EarlierState shown = change && change->isUndone() ? change->getState() : EarlierState();
    const QPointer<CommandHeader> alive(running);
    running->merge(step, isRealTime);
    if (alive && shown.command)
        hideUndone(running, shown);
}

/** A drawing that was undone is off the board as a whole, and comes back with all that it has grown. */
void Snapshot::hideUndone(CommandHeader *command, const EarlierState &shown)
{
    const auto change = dynamic_cast<CommandRedoUndo *>(command);
    if (change && change->isUndone() && change->getType() != TypeDraw)
        change->restoreItems(shown);
}

void Snapshot::endOperation(const QString &key)
{
    // Erasers of other boards are in no other map, and a step may have been forgotten before its end came.
    const QPointer<CommandHeader> command = m_operations.take(key);
    m_stacks.goingOn.remove(key);
    if (!m_history.contains(key) && !m_pretests.contains(key) && !m_awaiting.contains(key))
        discard(command);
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
    if (command->skipHistory()) {
        releaseMembers(command);
        discard(command);
        return;
    }
    m_history.insert(command->toKeyString(), command);
    for (const QString &key : pushStep(m_stacks, command->toKeyString()))
        forgetStep(key);
    announceSteps();
}

/** Nothing that was done so far can be undone any more. What still goes on does so. */
void Snapshot::forgetSteps()
{
    const Stacks stacks = std::exchange(m_stacks, Stacks());
    for (const QString &key : stacks.undo + stacks.redo)
        forgetStep(key);
    announceSteps();
}

void Snapshot::forgetStep(const QString &key)
{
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

QStringList Snapshot::drawnFor(const CommandHeader *command)
{
    return groupOf(command->getType()) == GroupShapePackage ? command->getMemberKeys() : QStringList();
}

/** A step of a shape has taken what it needs of the commands that the shape kit made for it. */
void Snapshot::releaseDrawn(const QStringList &keys)
{
    for (const QString &key : keys) {
        m_operations.remove(key);
        discard(m_pretests.take(key));
    }
}

void Snapshot::seek(const QString &target, bool isRedo)
{
    const int resets = m_resets;
    for (const QString &key : moveKeys(m_stacks, target, isRedo)) {
        CommandHeader *command = m_history.value(key);
        if (!command)
            continue;
        applyDirection(command, !isRedo);
        if (resets != m_resets)
            return;
    }
    announceSteps();
    refreshSelection(); // the menu shows colours and locks
}
