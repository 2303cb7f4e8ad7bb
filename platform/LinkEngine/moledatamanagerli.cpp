/*
 * Keeps the board records of each path and hands them to the listeners registered there. Units of
 * the class come in through takeFromClass on the emitting thread and go on to hear on the GUI
 * thread, while histories are asked for by group and end in takeHistory. Units made without a
 * class enter by onFootpathMole and stay apart in m_madeAlone. A listener that wants a replay is
 * marked isBehind and queued in m_replays; the timer plays one slice a pass, then endReplay calls
 * the finishers and delivers what waited. Threads share m_classPaths under m_lock.
 */
#include "LinkEngine/moledatamanagerli.h"

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/serverproxysignals.h"

#include <QCoreApplication>
#include <QMutexLocker>

#include <algorithm>
#include <atomic>
#include <tuple>
#include <utility>

/** So many records go out in one pass of the event loop. Boards play them at their own pace. */
static const int sliceSize = 5000;

static std::atomic_bool incrementSwitch{true};
static std::atomic_bool usingBlackBoardNew{false};

bool MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet()
{
    return incrementSwitch;
}

void MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(bool on)
{
    incrementSwitch = on;
}

bool MoleDataManagerLi::getUsingBlackBoardNew()
{
    return usingBlackBoardNew;
}

void MoleDataManagerLi::setUsingBlackBoardNew(bool on)
{
    usingBlackBoardNew = on;
}

MoleDataManagerLi *MoleDataManagerLi::instance()
{
    static MoleDataManagerLi manager;
    return &manager;
}

MoleDataManagerLi::MoleDataManagerLi()
{
    // A sender thread may be the first to ask.
    moveToThread(QCoreApplication::instance()->thread());
    // The timer is a member without a parent, so it does not move along with the manager. Left on
    // the first caller's thread, it could not be started from the GUI thread.
    m_replayTimer.moveToThread(thread());
    connect(&m_replayTimer, &QTimer::timeout, this, &MoleDataManagerLi::playNext);
    // Direct, so takeFromClass runs while the signal is being emitted and can turn away units of
    // other paths before anything is queued for the GUI thread.
    connect(ServerProxySignals::instance(), &ServerProxySignals::responseMoleFootpath, this,
            &MoleDataManagerLi::takeFromClass, Qt::DirectConnection);
}

// Orders the keys of m_madeAlone by group, then classroom, then user. Two identities share records
// only when all three agree.
bool MoleDataManagerLi::Identity::operator<(const Identity &other) const
{
    return std::tie(group, classroom, user) < std::tie(other.group, other.classroom, other.user);
}

// A local classroom counts as no class, so catchUp and getFootPathList then read m_madeAlone.
bool MoleDataManagerLi::hasClass()
{
    const QPointer<Model> classroom = Model::getInstance();
    return classroom && !classroom->isLocalClassroom();
}

quint8 MoleDataManagerLi::presentGroup()
{
    const QPointer<Model> classroom = Model::getInstance();
    return classroom ? classroom->getGroupId() : 0;
}

MoleDataManagerLi::Identity MoleDataManagerLi::presentIdentity()
{
    const QPointer<Model> classroom = Model::getInstance();
    return {presentGroup(), classroom ? classroom->getClassroomId() : 0, Model::getLocalUserId()};
}

// Registration

void MoleDataManagerLi::registerMoleFootpathCallback(QString path, std::shared_ptr<FootPathCallbackInfo> info,
                                                     bool replay)
{
    if (path.isEmpty() || !info)
        return;
    // The same object registered twice stays one listener and hears each unit once. A second call
    // with replay starts its history anew.
    std::shared_ptr<Listener> listener = findListener(path, info);
    if (!listener) {
        listener = std::make_shared<Listener>();
        listener->info = info;
        m_paths[path].listeners.push_back(listener);
    }
    // Goes before catchUp: for a new path it asks for the present group's history, and catchUp
    // then finds that request and does not send another.
    connectClass(path);
    if (replay && info->callback)
        catchUp(path, listener);
}

void MoleDataManagerLi::unRegisterMoleFootpathCallback(QString path, std::shared_ptr<FootPathCallbackInfo> info)
{
    const std::shared_ptr<Listener> listener = findListener(path, info);
    if (!listener)
        return;
    dropReplay(listener);
    Listeners &listeners = m_paths[path].listeners;
    listeners.erase(std::find(listeners.begin(), listeners.end(), listener));
    // May erase the path from m_paths, and the reference listeners with it, so nothing may use
    // that reference afterwards.
    disconnectClass(path);
}

// A pair that is already there is not added again, as the multi-hash would keep both and the
// finisher would be called twice.
void MoleDataManagerLi::registerLocalDataFinishCallback(QString path, std::shared_ptr<LocalDataFinishCallback> info)
{
    if (!path.isEmpty() && info && !m_finishers.contains(path, info))
        m_finishers.insert(path, info);
}

void MoleDataManagerLi::unRegisterLocalDataFinishCallback(QString path, std::shared_ptr<LocalDataFinishCallback> info)
{
    m_finishers.remove(path, info);
}

/** While boards of the class show the path, its units are taken. */
void MoleDataManagerLi::connectClass(const QString &path)
{
    {
        // Test and entry are one step under the lock, so only the first registration of a path
        // goes on. The lock ends before the proxy is called: QMutex is not recursive, and
        // takeFromClass takes it as well.
        const QMutexLocker locker(&m_lock);
        if (!m_classPaths.insert(path.toStdString()).second)
            return;
    }
    // Registered before the history is asked for. The other way round, a unit made between the two
    // could be missing from both.
    ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, path.toStdString());
    requestHistory(path, presentGroup());
}

/** After the last of them. If the path stayed, a classic board that opens under its name would get no history. */
void MoleDataManagerLi::disconnectClass(const QString &path)
{
    // The path has to be in m_paths, since the iterator is used unchecked.
    const auto known = m_paths.find(path);
    if (!known->listeners.empty())
        return;
    bool wasConnected = false;
    {
        const QMutexLocker locker(&m_lock);
        wasConnected = m_classPaths.erase(path.toStdString()) > 0;
    }
    if (wasConnected)
        ZELServerProxy::UnRegCmdCB_Mole(path.toStdString());
    // Kept records and open requests go with the path. A history that arrives later finds no path
    // in takeHistory and is dropped.
    m_paths.erase(known);
}

// Units

void MoleDataManagerLi::takeFromClass(Unit *unit)
{
    // Histories are asked for, group by group.
    if (unit->history != 0)
        return;
    {
        // This thread may ask only m_classPaths; m_paths belongs to the GUI thread and has no
        // lock.
        const QMutexLocker locker(&m_lock);
        if (m_classPaths.count(unit->footpath.path) == 0)
            return;
    }
    // The emitter's pointer is not used after the signal returns, so the queued call holds a Unit
    // of its own.
    QMetaObject::invokeMethod(
        this, [this, copy = std::make_shared<Unit>(*unit)] { hear(copy); }, Qt::QueuedConnection);
}

void MoleDataManagerLi::hear(const std::shared_ptr<Unit> &unit)
{
    const QString path = QString::fromStdString(unit->footpath.path);
    // Looked up again, as the path may have been unregistered while the call was queued.
    const auto known = m_paths.find(path);
    if (known == m_paths.end())
        return;
    const auto records = known->records.find(unit->groupId);
    // Until then all that comes is in it, too.
    const bool isHistoryHere = records != known->records.end();
    if (isHistoryHere)
        keep(*records, *unit);
    // Units of other groups are kept above if their history is here, but only those of the present
    // group are told.
    if (unit->groupId != presentGroup())
        return;
    // A listener that is behind gets the unit after its slices. While the history is still on its
    // way the unit is not put aside, or the listener would get it twice: once in the history and
    // once from waiting.
    for (const std::shared_ptr<Listener> &listener : audience(path)) {
        if (!listener->isBehind)
            tell(path, listener, unit.get());
        else if (isHistoryHere)
            listener->waiting.push_back(unit);
    }
}

void MoleDataManagerLi::onFootpathMole(Unit *unit)
{
    const QString path = QString::fromStdString(unit->footpath.path);
    // Filed under the identity that the unit carries. catchUp and getFootPathList find it only
    // while presentIdentity gives the same three values.
    keep(m_madeAlone[path][{unit->groupId, unit->classroomId, unit->sourceUid}], *unit);
    for (const std::shared_ptr<Listener> &listener : audience(path)) {
        if (listener->isBehind)
            listener->waiting.push_back(std::make_shared<Unit>(*unit));
        else
            tell(path, listener, unit);
    }
}

// A delete-all empties the list before the unit's own items are added, so records in the same unit
// survive it: with three kept, a delete-all that brings one record leaves one.
void MoleDataManagerLi::keep(QList<QByteArray> &records, const Unit &unit)
{
    if (unit.footpath.kind == FootpathDeleteAll)
        records.clear();
    for (const MessageProcessor::FootpathItem_s &item : unit.footpath.items) {
        if (item.type == FootpathBoardRecord)
            records.append(item.data.toByteArray());
    }
}

// Compares pointers, so two objects with the same callback are two registrations. Gives null when
// the path or the object is unknown.
std::shared_ptr<MoleDataManagerLi::Listener>
MoleDataManagerLi::findListener(const QString &path, const std::shared_ptr<FootPathCallbackInfo> &info) const
{
    const auto known = m_paths.find(path);
    if (known == m_paths.end())
        return nullptr;
    for (const std::shared_ptr<Listener> &listener : known->listeners) {
        if (listener->info == info)
            return listener;
    }
    return nullptr;
}

// Returns a copy, so callers can go on looping while a callback registers or unregisters boards.
// An unknown path gives an empty list and leaves no entry behind.
MoleDataManagerLi::Listeners MoleDataManagerLi::audience(const QString &path) const
{
    Listeners listeners = m_paths.value(path).listeners;
    const auto isSilent = [](const std::shared_ptr<Listener> &listener) { return !listener->info->callback; };
    listeners.erase(std::remove_if(listeners.begin(), listeners.end(), isSilent), listeners.end());
    return listeners;
}

void MoleDataManagerLi::tell(const QString &path, const std::shared_ptr<Listener> &listener, Unit *unit) const
{
    // An earlier callback in the caller's loop may have removed this listener. If its object was
    // registered again since, that made a new Listener, and the old one stays silent.
    if (findListener(path, listener->info) != listener)
        return;
    // A call put off until later outlasts the unit, which in playSlice is a local variable, so it
    // holds a copy.
    if (ZelLoopback::isUnkind())
        ZelLoopback::callLater(
            [info = listener->info, copy = std::make_shared<Unit>(*unit)] { info->callback(copy.get()); });
    else
        listener->info->callback(unit);
}

// Histories

void MoleDataManagerLi::requestHistory(const QString &path, quint8 group)
{
    // Numbers rise across all paths and groups, so a late answer cannot pass for a newer one: if
    // request 1 was replaced by 2, takeHistory drops the answer to 1. They start at 1, as 0 is
    // what value() gives for a group without a request.
    const int request = ++m_lastRequest;
    m_paths[path].requests[group] = request;
    // It may come in several units.
    const auto take = [this, path, group, request, records = std::make_shared<QList<QByteArray>>()](Unit *unit) {
        // The list is held by a shared pointer, so copies of the callback add to the same one
        // until a unit with copyFinished set ends it.
        keep(*records, *unit);
        if (unit->copyFinished == 0)
            return;
        QMetaObject::invokeMethod(
            this, [=, all = *records] { takeHistory(path, group, request, all); }, Qt::QueuedConnection);
    };
    ZELServerProxy::RequestFootpathHistory(take, path.toStdString(), group);
}

void MoleDataManagerLi::takeHistory(const QString &path, quint8 group, int request, const QList<QByteArray> &records)
{
    const auto known = m_paths.find(path);
    // Nobody waits for it any more, or it was asked for again.
    if (known == m_paths.end() || known->requests.value(group) != request)
        return;
    // From here on hear finds the group in records and adds new units itself.
    known->requests.remove(group);
    known->records.insert(group, records);
    // Another group's history is only kept. catchUp can play it once the user is in that group.
    if (group != presentGroup())
        return;
    for (const std::shared_ptr<Listener> &listener : audience(path)) {
        if (listener->isBehind)
            startReplay(path, listener, records);
    }
}

/** The board gets all that is kept. */
void MoleDataManagerLi::catchUp(const QString &path, const std::shared_ptr<Listener> &listener)
{
    dropReplay(listener);
    // Has to follow dropReplay, which resets the flag.
    listener->isBehind = true;
    if (!hasClass()) {
        startReplay(path, listener, m_madeAlone.value(path).value(presentIdentity()));
        return;
    }
    const Path &known = m_paths[path];
    const quint8 group = presentGroup();
    // If a request is already under way, nothing is done here and takeHistory starts the replay. A
    // group with neither records nor request, as after a change of group, is asked for now.
    if (known.records.contains(group))
        startReplay(path, listener, known.records.value(group));
    else if (!known.requests.contains(group))
        requestHistory(path, group);
}

// An empty history is queued as well: it brings no unit, but its end calls the finishers and
// releases what waited.
void MoleDataManagerLi::startReplay(const QString &path, const std::shared_ptr<Listener> &listener,
                                    const QList<QByteArray> &history)
{
    if (isReplaying(listener))
        return;
    listener->history = history;
    listener->played = 0;
    m_replays.emplace_back(path, listener);
    // An interval of 0 fires once in each pass of the event loop, so other events get their turn
    // between slices.
    if (!m_replayTimer.isActive())
        m_replayTimer.start(0);
}

void MoleDataManagerLi::dropReplay(const std::shared_ptr<Listener> &listener)
{
    const auto isReplay = [&listener](const auto &replay) { return replay.second == listener; };
    m_replays.erase(std::remove_if(m_replays.begin(), m_replays.end(), isReplay), m_replays.end());
    listener->isBehind = false;
    listener->history.clear();
    listener->waiting.clear();
}

bool MoleDataManagerLi::isReplaying(const std::shared_ptr<Listener> &listener) const
{
    return std::any_of(m_replays.begin(), m_replays.end(),
                       [&listener](const auto &replay) { return replay.second == listener; });
}

void MoleDataManagerLi::playNext()
{
    // The signal comes one pass after the last replay has ended. A replay queued before that pass
    // is still played first.
    if (m_replays.empty()) {
        m_replayTimer.stop();
        emit copyFinished();
        return;
    }
    // Copied out of the queue, because callbacks may change m_replays and a reference into it
    // would dangle.
    const auto [path, listener] = m_replays.front();
    playSlice(path, listener);
}

void MoleDataManagerLi::playSlice(const QString &path, const std::shared_ptr<Listener> &listener)
{
    Unit unit;
    unit.history = 1;
    unit.groupId = presentGroup();
    unit.footpath.path = path.toStdString();
    // With 12000 records the slices end at 5000, 10000 and 12000, and only the third is the last.
    // Each item carries its index in the whole history, so the second slice goes on at 5000.
    const int end = std::min(listener->played + sliceSize, listener->history.size());
    for (; listener->played < end; ++listener->played) {
        const QByteArray &record = listener->history.at(listener->played);
        unit.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), quint32(listener->played)});
    }
    unit.footpath.count = quint32(unit.footpath.items.size());
    // Settled before tell, since a callback that unregisters the listener empties its history.
    const bool isLast = end == listener->history.size();
    unit.copyFinished = isLast;
    if (unit.footpath.count > 0)
        tell(path, listener, &unit);
    if (isLast)
        endReplay(path, listener);
}

/** What has come meanwhile follows at once. */
void MoleDataManagerLi::endReplay(const QString &path, const std::shared_ptr<Listener> &listener)
{
    const auto isHere = [&listener](const auto &replay) { return replay.second == listener; };
    // Searched for again, since the callback in playSlice may have changed the queue. A replay
    // asked for anew stands in it with played back at 0.
    const auto replay = std::find_if(m_replays.begin(), m_replays.end(), isHere);
    // The board has gone or asked anew.
    if (replay == m_replays.end() || listener->played < listener->history.size())
        return;
    m_replays.erase(replay);
    listener->history.clear();
    // A copy of the list, as a finisher may unregister itself or others; those that have gone are
    // skipped. isBehind is still set, so units that arrive during these calls join waiting.
    const QList<std::shared_ptr<LocalDataFinishCallback>> finishers = m_finishers.values(path);
    for (const std::shared_ptr<LocalDataFinishCallback> &finisher : finishers) {
        if (!finisher->callback || !m_finishers.contains(path, finisher))
            continue;
        if (ZelLoopback::isUnkind())
            ZelLoopback::callLater([finisher, path] { finisher->callback(path); });
        else
            finisher->callback(path);
    }
    // Goes by index and reads the size each time: a callback may add units to waiting, or
    // unregister the listener and so empty it. The flag falls only after the loop, which keeps the
    // units in order.
    for (size_t i = 0; i < listener->waiting.size(); ++i) {
        const std::shared_ptr<Unit> unit = listener->waiting[i];
        tell(path, listener, unit.get());
    }
    listener->waiting.clear();
    listener->isBehind = false;
}

// What is kept

QList<QByteArray> MoleDataManagerLi::getFootPathList(QString path)
{
    if (!hasClass())
        return m_madeAlone.value(path).value(presentIdentity());
    return m_paths.value(path).records.value(presentGroup());
}

// Also false while the class's history is still on its way.
bool MoleDataManagerLi::hasReceivedData(QString path)
{
    return !getFootPathList(path).isEmpty();
}

void MoleDataManagerLi::clearFootPath(QString path, quint8 group, quint64 classroom, quint64 user, bool)
{
    const auto records = m_madeAlone.find(path);
    if (records == m_madeAlone.end())
        return;
    // Only what was made without a class is removed; the class's records in m_paths stay.
    records->remove({group, classroom, user});
    if (records->isEmpty())
        m_madeAlone.erase(records);
}

void MoleDataManagerLi::clearFootPath(quint8 group, quint64 classroom, quint64 user, bool)
{
    if (group == 0 && classroom == 0 && user == 0)
        m_madeAlone.clear();
    // keys() gives a list of its own, so the call may erase paths from the map during the loop.
    for (const QString &path : m_madeAlone.keys())
        clearFootPath(path, group, classroom, user, false);
}

void MoleDataManagerLi::copyFootpath(QString path, quint8 oldGroup, quint64 oldClassroom, quint64 oldUser, quint8 group,
                                     quint64 classroom, quint64 user)
{
    QMap<Identity, QList<QByteArray>> &records = m_madeAlone[path];
    // Replaces and does not merge: three records under the old identity and five under the new
    // leave three under both. An old identity without records empties the new one.
    records[{group, classroom, user}] = records.value({oldGroup, oldClassroom, oldUser});
}
