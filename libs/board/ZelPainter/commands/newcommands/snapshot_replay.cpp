// The history's side that plays a board anew: after a reconnect, or when the board leaves its class and returns.

#include "LinkEngine/model.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/snapshot.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <algorithm>
#include <memory>
#include <utility>

using namespace Board;

static bool isShapeChange(const CommandHeader *command)
{
    return groupOf(command->getType()) == GroupShapePackage && command->getPhase() != PhaseInserted;
}

void Snapshot::startReplay()
{
    m_isReplayOver = false;
    if (m_scene)
        m_scene->stopOperate();
    takeBack();
    forgetHistory();
    makeAgain();
    m_itemsToldBefore += m_toldItems + itemsAhead();
    m_toldItems.clear();
    m_itemsAhead.clear();
    if (!m_isAlone && !m_unheard.madeAlone.isEmpty())
        m_unheard.isReturning = true;
    m_untoldAhead = QSet<QString>(m_pretests.keyBegin(), m_pretests.keyEnd());
    for (const SentRecord &sent : m_sent) {
        if (isStartPhase(CommandHeader::phaseOf(sent.record)))
            m_untoldAhead.remove(sent.key);
    }
}

void Snapshot::endReplay()
{
    m_isReplayOver = true;
    // The board was cleared while this one was away. What was drawn here in the meantime stays.
    const QSet<ZelXUuid> gone = std::exchange(m_itemsToldBefore, {}) - m_toldItems - itemsBeingInserted();
    if (!gone.isEmpty() && takeBack()) {
        for (const ZelXUuid &id : gone) {
            if (ZelXShape *item = m_scene ? m_scene->userFindShape(id) : nullptr)
                takeOff(item);
        }
        makeAgain();
    }
    sendUnheard();
    // Its return tells which of the records that wait here were lost with a clear.
    if (!m_sent.empty() && isHearingClass())
        sendSeek(nullptr, false, {});
    deselectLostItems();
}

void Snapshot::setAlone(bool alone)
{
    m_isAlone = alone;
    m_unheard.heldBack.clear();
    m_unheard.isReturning = false;
}

bool Snapshot::holdBack(const QByteArray &record)
{
    if (!m_unheard.isReturning || !isHearingClass())
        return false;
    m_unheard.heldBack.append(record);
    return true;
}

/** The class has it after all. What left before it and is not there was cleared. */
void Snapshot::forgetUntil(const QByteArray &record)
{
    for (int left = m_unheard.madeAlone.indexOf(record); left >= 0; --left) {
        const std::unique_ptr<CommandHeader> command(
            parseCommand(m_unheard.madeAlone.takeFirst(), true, m_scene, m_view));
        if (const auto draw = dynamic_cast<CommandDraw *>(command.get()))
            m_itemsToldBefore.insert(draw->getItemId());
    }
}

void Snapshot::sendUnheardAtOnce()
{
    if (!m_unheard.isReturning)
        return;
    const Unheard unheard = std::exchange(m_unheard, {});
    for (const QByteArray &record : unheard.madeAlone + unheard.heldBack)
        handOver(record);
}

/**
 * The class has come first, as after a long delay. What was made alone lies on top, for everybody, and above it what
 * was made since the return.
 */
void Snapshot::sendUnheard()
{
    m_unheard.isReturning = false;
    QList<QByteArray> records = std::exchange(m_unheard.heldBack, {});
    if (!m_unheard.madeAlone.isEmpty()) {
        if (!takeBack())
            return;
        std::deque<SentRecord> later;
        while (!m_sent.empty())
            later.push_back(takeSent());
        m_isTakenBack = false;
        records = takeMadeAlone() + records;
        Stacks stacks = expectedStacks();
        for (SentRecord &sent : later) {
            make(sent, stacks);
            noteSent(std::move(sent));
        }
    }
    for (const QByteArray &record : qAsConst(records))
        handOver(record);
}

/** Makes anew what is to be sent of it, as on the other boards. */
QList<QByteArray> Snapshot::takeMadeAlone()
{
    QList<QByteArray> records;
    QHash<ZelXUuid, ZelXShape *> known;
    Stacks stacks = m_stacks;
    for (const QByteArray &record : std::exchange(m_unheard.madeAlone, {})) {
        const std::unique_ptr<CommandHeader> command(parseCommand(record, true, m_scene, m_view));
        if (!command)
            continue;
        const SentRecord sent = toSend(command.get(), record);
        // The undo of a step that is no longer the newest one would take back somebody else's work.
        const QVector<QString> &steps = sent.isRedo ? stacks.redo : stacks.undo;
        if (sent.kind == SentSeek && (steps.isEmpty() || steps.last() != sent.target))
            continue;
        foresee(sent, stacks);
        records.append(record);
        const auto draw = dynamic_cast<CommandDraw *>(command.get());
        if (!draw || !isStartPhase(draw->getPhase()) || m_toldItems.contains(draw->getItemId()))
            continue;
        if (ZelXShape *item = m_scene->userFindShape(draw->getItemId())) {
            known.insert(draw->getItemId(), item);
            takeOff(item);
        }
    }
    makeAnew(records);
    for (auto item = known.cbegin(); item != known.cend(); ++item) {
        if (ZelXShape *successor = m_scene->userFindShape(item.key()))
            exchangeItem(item.value(), successor);
    }
    return records;
}

void Snapshot::noteItem(const CommandHeader *command)
{
    const auto draw = dynamic_cast<const CommandDraw *>(command);
    // A command that announces an item has an id of its own.
    if (draw)
        m_toldItems.insert(draw->getItem() ? draw->getItem()->getItemId() : draw->getItemId());
}

/** What is drawn ahead for a package is an item only with it. The change of a shape draws what must be there already.
 */
void Snapshot::noteTold(const CommandHeader *command)
{
    const bool isChange = isShapeChange(command);
    for (const QString &member : command->getMemberKeys()) {
        if (!isChange && m_itemsAhead.contains(member))
            m_toldItems.insert(m_itemsAhead.value(member));
        m_itemsAhead.remove(member);
    }
    if (!isStartPhase(command->getPhase()))
        return;
    m_untoldAhead.remove(command->toKeyString());
    const auto draw = dynamic_cast<const CommandDraw *>(command);
    // Offline, a board hears only itself, but a slide that is shown again has what the class had drawn there.
    const bool isOfClass = m_scene && (m_scene->isChannelOpen() || !command->isRealTime());
    if (!draw || !isOfClass)
        return;
    if (command->isPretest())
        m_itemsAhead.insert(command->toKeyString(), draw->getItemId());
    else
        noteItem(command);
}

QSet<ZelXUuid> Snapshot::itemsAhead() const
{
    return QSet<ZelXUuid>(m_itemsAhead.cbegin(), m_itemsAhead.cend());
}

/** Their package is still on its way. What is drawn ahead for the change of a shape brings back none that has gone. */
QSet<ZelXUuid> Snapshot::itemsBeingInserted() const
{
    QSet<ZelXUuid> items;
    for (const QPointer<CommandHeader> &command : m_awaiting) {
        if (!command || isShapeChange(command))
            continue;
        // A recognised shape has the id of its stroke by now, and not the one that was announced.
        for (const QString &member : command->getMemberKeys())
            items.insert(m_itemsAhead.value(member));
    }
    return items;
}

void Snapshot::forgetHistory()
{
    ++m_resets;
    // Erasers of other boards end here. Ink that they hide would never show again.
    for (const QPointer<CommandHeader> &command : qAsConst(m_operations)) {
        if (command && groupOf(command->getType()) == GroupEraser)
            command->finish();
    }
    forgetLaterSteps();
    CommandMap members;
    for (const QPointer<CommandHeader> &command : qAsConst(m_awaiting)) {
        for (const QString &key : command ? command->getMemberKeys() : QStringList()) {
            if (m_pretests.contains(key))
                members.insert(key, m_pretests.take(key));
        }
    }
    for (const SentRecord &sent : m_sent) {
        for (const QString &key : sent.drawn) {
            if (m_pretests.contains(key))
                members.insert(key, m_pretests.take(key));
        }
    }
    QSet<CommandHeader *> commands;
    for (CommandMap *map : {&m_history, &m_pretests, &m_operations}) {
        for (const QPointer<CommandHeader> &command : qAsConst(*map))
            commands.insert(command);
        map->clear();
    }
    m_stacks = Stacks();
    m_pretests = members;
    m_pretestShapes.clear();
    for (CommandHeader *command : qAsConst(commands))
        discard(command);
    announceSteps();
}

/** The rest of a step of which the start is forgotten is played like anybody's, with what was drawn ahead for it. */
void Snapshot::forgetLaterSteps()
{
    QSet<QString> forgotten;
    for (const SentRecord &sent : m_sent) {
        if (sent.kind != SentGrowth || m_awaiting.contains(sent.key))
            continue;
        forgotten.insert(sent.key);
        for (const QString &key : sent.drawn)
            forgotten.insert(key);
    }
    for (SentRecord &sent : m_sent) {
        if (!forgotten.contains(sent.key))
            continue;
        sent.kind = SentRest;
        sent.drawn.clear();
    }
}

/**
 * Nobody else gets the first of the records that wait here, nor what they were to go on with. The others are made anew,
 * as they are on the other boards: a package may lack what was sent ahead for it.
 */
void Snapshot::dropLost(int count)
{
    m_scene->stopOperate();
    if (!takeBack())
        return;
    // That leaves new items where they are.
    for (const QPointer<CommandHeader> &command : m_awaiting.values()) {
        for (CommandRedoUndo *change : changesOf(command)) {
            for (ZelXShape *item : addsItems(change) ? change->getItems() : QList<ZelXShape *>())
                takeOff(item);
        }
    }
    m_isTakenBack = false;
    const QList<QByteArray> rest = getSentRecords().mid(count);
    const CommandMap commands = std::exchange(m_awaiting, {});
    while (!m_sent.empty()) {
        const SentRecord sent = takeSent();
        releaseDrawn(sent.drawn);
        if (sent.kind == SentAhead)
            deletePretestCmd(sent.key);
    }
    for (const QString &key : std::exchange(m_untoldAhead, {}))
        deletePretestCmd(key);
    for (const QPointer<CommandHeader> &command : commands)
        discard(command);
    makeAnew(rest);
}

/** Nor does the undo of a step that still waits here bring it back. */
void Snapshot::takeOff(ZelXShape *item)
{
    item->markReleased();
    m_scene->userRemoveShape(item, true);
    m_scene->removeShapeGroupItem(item->getGroup());
}

void Snapshot::confirmAll()
{
    if (m_scene && m_scene->isChannelOpen()) {
        for (const QPointer<CommandHeader> &command : m_awaiting.values() + m_pretests.values()) {
            for (const CommandRedoUndo *change : changesOf(command))
                noteItem(change);
        }
    }
    confirm(int(m_sent.size()));
    m_dropped.clear();
}

void Snapshot::enterClassroomComplete()
{
    QList<QPointer<CommandHeader>> abandoned;
    for (const QPointer<CommandHeader> &command : qAsConst(m_operations)) {
        if (command && isAbandoned(command))
            abandoned.append(command);
    }
    // What was done here to one of them at once comes after its end.
    if (abandoned.isEmpty() || !takeBack())
        return;
    for (const QPointer<CommandHeader> &command : qAsConst(abandoned)) {
        if (command)
            command->finish();
    }
    makeAgain();
}

/** Whether nobody will go on with it. */
bool Snapshot::isAbandoned(const CommandHeader *command) const
{
    if (isOwnCommand(command)) {
        // What is drawn here at this moment ends with the pen.
        const QString key = command->toKeyString();
        const auto isItsStep = [&key](const SentRecord &sent) { return sent.key == key; };
        return !command->isFirstExecution() && std::none_of(m_sent.begin(), m_sent.end(), isItsStep);
    }
    const QPointer<Model> model = Model::getInstance();
    return !model || !model->isOnline(command->getUid());
}
