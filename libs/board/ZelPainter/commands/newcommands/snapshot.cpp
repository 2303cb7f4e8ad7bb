/*
 * Takes commands made on this board through saving the earlier state, writing the record, applying
 * and sending, and picks the step that an undo or redo acts on. Commands are filed by key in maps
 * for waiting, sent-ahead, running and recorded ones, and one command may be in several of them,
 * so it is deleted only when none needs it. Applying a command can emit signals from which a host
 * clears the board. Methods therefore compare m_resets before and after, and touch nothing of the
 * old history when it has changed.
 */
#include "commands/newcommands/snapshot.h"

#include "commands/newcommands/commandchangetext.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/commandshapepackage.h"
#include "multioperate/zelscenecontrol.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

#include <QTextDocument>

#include <algorithm>
#include <memory>
#include <numeric>
#include <utility>

using namespace Board;

Snapshot::Snapshot(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : QObject(scene)
    , m_scene(scene)
    , m_view(view)
{}

Snapshot::~Snapshot()
{
    reset();
}

void Snapshot::addCommand(CommandHeader *command)
{
    if (!command || !m_scene)
        return;
    const CommandGroup group = groupOf(command->getType());
    if (group == GroupEraser) {
        // Erasers apply themselves and stay with the input.
        handOver(command->serialize());
        return;
    }
    const auto draw = dynamic_cast<CommandDraw *>(command);
    // While an upload is unfinished, only the start of a drawing passes. Its later phases are
    // neither applied nor sent from here.
    if (draw && !draw->isUploadFinished() && draw->getPhase() != PhaseStart)
        return;

    // Asked only of commands without phases and of starts; a later phase belongs to a step that
    // was let in before.
    if ((!hasPhases(group) || isStartPhase(command->getPhase())) && isOfClearedItems(command)) {
        command->deleteLater();
        return;
    }

    const QString key = command->toKeyString();
    // A command sent ahead is filed but not run, since a package applies it later. The first
    // command under a key keeps its place. Sending comes last, because the host may clear the
    // board while it takes the record.
    if (command->isPretest()) {
        const SentRecord sent = toSend(command, command->serialize());
        if (!m_pretests.value(key))
            m_pretests.insert(key, command);
        if (draw && draw->getItem() && draw->getPhase() == PhaseStart && !findPretestData(draw->getItem()->getItemId()))
            m_pretestShapes.insert(draw->getItem()->getItemId(), draw->getItem());
        send(sent);
        return;
    }

    // Only the first record of a step files the command as awaited; later phases find it there
    // under the same key.
    const bool isAwaited = group != GroupNone && group != GroupSeek;
    if (isAwaited && (!hasPhases(group) || isStartPhase(command->getPhase())))
        m_awaiting.insert(key, command);
    SentRecord sent = toSend(command, QByteArray());
    if (m_isTakenBack && isAwaited) {
        // Such as the end of a text that somebody locks while it is written. It is made with what else waits.
        QVector<EarlierState> told;
        // The states are read before serialize, which may mark items, and put back after it. The
        // record leaves, but the command is not run here.
        for (CommandRedoUndo *change : changesOf(command))
            told.append(change->getState());
        sent.record = command->serialize();
        for (const EarlierState &state : qAsConst(told))
            state.command->restore(state);
        send(std::move(sent));
        return;
    }
    // The order matters: first the state to return to, then the record, then the change itself.
    keepEarlier(sent, command);
    // Writing marks the change of a locked item, and applying uses up what the record is written from.
    sent.record = command->serialize();
    const int resets = m_resets;
    run(command);
    // The board was cleared while the command ran. Its record must not follow, and the command may
    // be gone.
    if (resets != m_resets)
        return;
    // run has counted already, but not when the command was done before; this covers that case and
    // marks the content after the change.
    countChange(command);
    // Somebody has undone a drag that still goes on. It does so on all boards, but out of sight.
    if (!sent.earlier.isEmpty())
        hideUndone(command, sent.earlier.first());
    if (isAwaited) {
        send(std::move(sent));
        return;
    }
    handOver(sent.record);
    if (group == GroupNone)
        command->deleteLater();
}

void Snapshot::addCommandDraw(CommandDraw *command, const QList<QByteArray> &records)
{
    if (!command || !m_scene)
        return;
    const QString key = command->toKeyString();
    m_awaiting.insert(key, command);
    sendDrawing(key, records);
}

void Snapshot::sendDrawing(const QString &key, const QList<QByteArray> &records)
{
    // Only the first record stands for a step that can be undone. Three records go out as one
    // SentStep and two SentGrowth.
    for (int i = 0; i < records.size(); ++i)
        send({i == 0 ? SentStep : SentGrowth, key, records[i], {}, QString(), false, {}});
}

CommandDraw *Snapshot::sendShape(ZelXShape *shape, bool pretest)
{
    if (!shape || !m_scene)
        return nullptr;
    auto draw = dynamic_cast<CommandDraw *>(createCommand(TypeDraw, m_scene, m_scene->getFirstView(), true));
    if (!draw)
        return nullptr;
    const QString key = draw->toKeyString();
    QList<QByteArray> records{draw->serializeStart(shape, pretest)};
    if (pretest) {
        m_pretests.insert(key, draw);
        m_pretestShapes.insert(shape->getItemId(), shape);
    } else {
        m_awaiting.insert(key, draw);
        const int resets = m_resets;
        run(draw);
        // The clear has taken the command with it, so the caller gets null and no record leaves.
        if (resets != m_resets)
            return nullptr;
    }
    // A shape that is complete goes out as start, drawing and finish at once. With an upload still
    // running the list holds the start alone.
    if (pretest || draw->isUploadFinished())
        records << draw->serializeDrawing() << draw->serializeFinish();
    if (!pretest)
        sendDrawing(key, records);
    for (const QByteArray &record : pretest ? records : QList<QByteArray>())
        send({SentAhead, key, record, {}, QString(), false, {}});
    return draw;
}

void Snapshot::addShapeLibCommand(CommandHeader *command, const QByteArray &record)
{
    if (!command || !m_scene)
        return;
    if (command->isPretest()) {
        const SentRecord sent = toSend(command, record);
        filePretest(command, true);
        send(sent);
        return;
    }

    fillMembers(command);
    if (!isStartPhase(command->getPhase())) {
        auto *running = dynamic_cast<CommandShapePackage *>(findStep(command->toKeyString()));
        // A later step only delivers its contents: the package already running takes them over and
        // is the one applied below, while the step itself is deleted at the end of this block,
        // also on the early return.
        const std::unique_ptr<CommandHeader> step(command);
        if (!running || !running->takeStep(static_cast<CommandShapePackage &>(*command))) {
            // The board was cleared in the middle of a drag.
            releaseDrawn(command->getMemberKeys());
            return;
        }
        command = running;
    }
    command->setFirstExecution(true);
    addCommand(command);
}

void Snapshot::undo()
{
    if (!m_scene || m_scene->isOperating())
        return;
    // The end of a stroke under the pen must leave before the seek.
    m_scene->stopOperate();
    step(false);
}

void Snapshot::redo()
{
    if (m_scene && !m_scene->isOperating())
        step(true);
}

// Walks from the newest step to the first that really changes something, and sends one seek to
// that one. With A, B and C to undo, where C can't act, C is tried, B acts and the seek names B;
// moving down to B covers C as well.
void Snapshot::step(bool isRedo)
{
    Stacks stacks = expectedStacks();
    QVector<QString> &keys = isRedo ? stacks.redo : stacks.undo;
    CommandHeader *target = nullptr;
    SentRecord sent;
    sent.kind = SentSeek;
    const QSet<const ZelXShape *> held = itemsInOtherHands();
    const int resets = m_resets;
    while (!keys.isEmpty()) {
        const QString key = keys.takeLast();
        CommandHeader *command = findStep(key);
        // On all boards these stay when the target is an older step.
        const bool canStay = !isRedo && (stacks.goingOn.contains(key) || addsItems(command));
        const bool isOfMarks = touchesForeignMarks(command);
        // On a redo canStay is false, so only a missing command is skipped here. On an undo, steps
        // that go on or add items are passed over untouched if others hold their items or they are
        // not valid.
        if (!command || (canStay && (isOfMarks || touches(command, held) || !command->isValid())))
            continue;
        if (isOfMarks)
            break; // it would go with any older step
        // Steps on which nothing can act, as when all their items are locked, are passed over.
        keepEarlier(sent, command);
        const auto edit = dynamic_cast<const CommandChangeText *>(command);
        // An edit of a text that changed nothing counts as no action, so the user does not press
        // undo without seeing an effect.
        const bool hasActed = applyDirection(command, !isRedo) && !(edit && edit->hasChangedNothing());
        if (resets != m_resets)
            return;
        if (hasActed) {
            target = command;
            break;
        }
    }
    // Nothing acted, so every step tried is put back, the last one first. If two of them touched
    // the same item, it ends with the state it had before the first.
    if (!target) {
        // They wait until something is unlocked.
        for (auto state = sent.earlier.crbegin(); state != sent.earlier.crend() && resets == m_resets; ++state) {
            if (state->command)
                state->command->restore(*state);
        }
        return;
    }

    sendSeek(target, isRedo, sent.earlier);
}

/** Without a target it does nothing, and only comes back. */
void Snapshot::sendSeek(const CommandHeader *target, bool isRedo, const QVector<EarlierState> &earlier)
{
    const std::unique_ptr<CommandHeader> command(createCommand(TypeSeek, m_scene, m_scene->getFirstView(), true));
    const auto seek = dynamic_cast<CommandSeek *>(command.get());
    if (!seek)
        return;
    seek->setRedo(isRedo);
    // Zero for both ids stands for a seek without a target. The seek command itself is filed
    // nowhere and is deleted on return; only its record goes on.
    seek->setTargetUid(target ? target->getUid() : 0);
    seek->setTargetActionId(target ? target->getActionId() : 0);
    SentRecord sent = toSend(seek, seek->serialize());
    sent.earlier = earlier;
    send(std::move(sent));
}

// An entry whose command has been deleted reads as null, so the search goes on in the next map.
// Null when no map has a living one.
CommandHeader *Snapshot::findStep(const QString &key) const
{
    for (const CommandMap *map : {&m_history, &m_awaiting, &m_operations}) {
        if (CommandHeader *command = map->value(key))
            return command;
    }
    return nullptr;
}

void Snapshot::clearAll()
{
    if (ZelGraphicsView *view = m_scene ? m_scene->getFirstView() : nullptr)
        view->clearOperation();
    // Must come before reset, which empties m_unheard.
    sendUnheardAtOnce();
    reset();
    if (m_scene)
        m_scene->clearRemovedShapeCache();
}

void Snapshot::dropAwaited()
{
    if (ZelGraphicsView *view = m_scene ? m_scene->getFirstView() : nullptr)
        view->clearOperation();
    // Three sources of keys are needed: records under way, commands still awaited, and the members
    // of awaited packages, which have keys of their own. m_awaiting itself is not emptied here.
    for (const SentRecord &sent : m_sent)
        m_dropped.insert(sent.key);
    for (auto entry = m_awaiting.cbegin(); entry != m_awaiting.cend(); ++entry) {
        m_dropped.insert(entry.key());
        for (const QString &member : *entry ? (*entry)->getMemberKeys() : QStringList())
            m_dropped.insert(member);
    }
}

void Snapshot::reset()
{
    m_unheard = Unheard();
    m_sent.clear();
    m_seeksUnderWay = 0;
    m_changedHere.clear();
    m_toldItems.clear();
    m_itemsToldBefore.clear();
    m_itemsAhead.clear();
    m_untoldAhead.clear();
    // forgetHistory spares what still waits for its return. Moved into m_history, the awaited
    // commands are forgotten with the rest.
    for (auto entry = m_awaiting.cbegin(); entry != m_awaiting.cend(); ++entry)
        m_history.insert(entry.key(), entry.value());
    m_awaiting.clear();
    forgetHistory();
}

void Snapshot::finishOperate(quint64 userId)
{
    // The keys are collected first, because take changes the map that is being walked through.
    QStringList keys;
    for (auto it = m_operations.begin(); it != m_operations.end(); ++it) {
        if (*it && (*it)->getUid() == userId)
            keys.append(it.key());
    }
    for (const QString &key : qAsConst(keys)) {
        const QPointer<CommandHeader> command = m_operations.take(key);
        if (!command)
            continue;
        command->finish();
        // A command that another map still holds lives on; only one that was merely running is
        // deleted.
        if (!m_history.contains(key) && !m_pretests.contains(key) && !m_awaiting.contains(key))
            discard(command);
    }
    if (m_view && m_view->getUid() == userId && m_view->getSceneCtl())
        m_view->getSceneCtl()->setSelectedData({}, true);
}

void Snapshot::completeAll()
{
    for (const QPointer<CommandHeader> &command : qAsConst(m_operations)) {
        const auto draw = dynamic_cast<CommandDraw *>(command.data());
        if (draw && draw->getItem() && !draw->getItem()->isDrawFinished())
            draw->getItem()->drawEnd();
    }
}

void Snapshot::deletePretestCmd(const QString &key)
{
    const QPointer<CommandHeader> command = m_pretests.take(key);
    // The item's id is read through the command, so the shape must leave its map before the
    // command is deleted. An unknown key ends as a null that discard ignores.
    const auto draw = dynamic_cast<CommandDraw *>(command.data());
    if (draw && draw->getItem())
        m_pretestShapes.remove(draw->getItem()->getItemId());
    discard(command);
}

CommandHeader *Snapshot::getPretestCmd(const QString &key) const
{
    return m_pretests.value(key);
}

ZelXShape *Snapshot::findPretestData(const ZelXUuid &id) const
{
    return m_pretestShapes.value(id);
}

bool Snapshot::isAwaitingEcho(const QString &key) const
{
    return m_awaiting.value(key);
}

void Snapshot::run(CommandHeader *command)
{
    if (command->isDone())
        return;
    countChange(command);
    const QVector<CommandRedoUndo *> changes = changesOf(command);
    // Adds up the items of the command and of those it applies: 60 and 50 make 110, enough for one
    // full repaint. It has to happen before doCommand, while the repaint can still replace the
    // single regions.
    announceChanges(std::accumulate(changes.begin(), changes.end(), 0, [](int sum, const CommandRedoUndo *change) {
        return sum + change->getItems().size();
    }));
    // While this is above zero, discard leaves deletion to the event loop. It is a counter because
    // a command may run others inside it.
    ++m_runningCommands;
    command->doCommand();
    --m_runningCommands;
}

/** The view adds up a region for each item that comes or goes, unless it has to paint all anyway. */
void Snapshot::announceChanges(int items)
{
    const int many = 100;
    if (m_scene && items > many)
        m_scene->update();
}

/** File information and an emptied history leave the content as it is. */
void Snapshot::countChange(const CommandHeader *command)
{
    const CommandGroup group = groupOf(command->getType());
    if (m_scene && group != GroupNone && group != GroupCleanStack)
        m_scene->countChange();
}

void Snapshot::discard(CommandHeader *command)
{
    if (!command)
        return;
    // A host may clear the board from a signal that this very command sends.
    if (m_runningCommands > 0)
        command->deleteLater();
    else
        delete command;
}

/** Offline, and without a class, a board hears only what it has sent itself. */
bool Snapshot::isHearingClass() const
{
    return PresentClass::exists() && m_view && m_view->isOnline();
}

bool Snapshot::isOwnCommand(const CommandHeader *command) const
{
    // The user may have changed the group since.
    return m_view && command->getUid() == m_view->getUid() && command->getDeviceCode() == m_view->getDeviceCode();
}

/** Others change it, too, in the middle of their records, and a host may close the board when it hears of it. */
void Snapshot::announceSteps()
{
    // A step still on its way counts as undoable, so undo is offered at once and not only when the
    // channel returns the record.
    const auto isStep = [](const SentRecord &sent) { return sent.kind == SentStep; };
    const bool canUndo = !m_stacks.undo.isEmpty() || std::any_of(m_sent.begin(), m_sent.end(), isStep);
    // The signal goes out only when the value changes, and from the event loop, so a host that
    // closes the board does not do so in the middle of this work. If the view is deleted first,
    // the queued call is dropped.
    if (std::exchange(m_canUndo, canUndo) != canUndo && m_view)
        QMetaObject::invokeMethod(
            m_view, [view = m_view.data(), canUndo] { emit view->undoStatusChanged(canUndo); }, Qt::QueuedConnection);
    const ZelXText *written = m_view ? m_view->getCurrentEditingText() : nullptr;
    // A text being written has its own redo history in its document, which counts even when the
    // board's redo stack is empty.
    const bool canRedo = !m_stacks.redo.isEmpty() || (written && written->document()->isRedoAvailable());
    if (std::exchange(m_canRedo, canRedo) != canRedo && m_view)
        QMetaObject::invokeMethod(
            m_view, [view = m_view.data(), canRedo] { emit view->redoStatusChanged(canRedo); }, Qt::QueuedConnection);
}

void Snapshot::refreshSelection()
{
    if (m_view && m_view->getSceneCtl())
        m_view->getSceneCtl()->updateSelectedData(false);
}
