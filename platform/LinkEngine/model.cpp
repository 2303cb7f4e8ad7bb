/*
 * Holds what is known about the classroom and tells the boards about changes. Facts that other
 * threads may read lie in one struct behind m_lock; getters copy them out and setters write under
 * the same lock. Signals go out after the lock is released, since the mutex isn't recursive and a
 * slot may call a getter. The constructor registers the model as the instance of the process and
 * the destructor withdraws it, both under a separate lock.
 */
#include "LinkEngine/model.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/commandusersettings.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/organization.h"

#include <QApplication>
#include <QLabel>
#include <QMetaMethod>
#include <QMutexLocker>
#include <QTimer>

static const int tipDurationMsec = 3000;
static const int keptTips = 100;
static const char ownerKey[] = "WbfOwner";

// Touch these only while holding m_lock. The object behind getCommandClassroomState() is not among
// them and has no lock.
struct Model::Facts
{
    QMap<quint64, User> users;
    QSet<quint64> authorized;
    quint64 classroomId = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    quint8 clientId = 0;
    bool local = false;
    QString name;
    QString type;
    quint32 startTime = 0;
    quint32 endTime = 0;
    bool tabletClass = false;
    bool screenShare = false;
    QString themeFileName;
    quint8 pixmapPixelLimit = 1;
    Organization organization;
    QMap<QString, QVariant> trackParams;
    QStringList tips;
    QMap<std::string, QByteArray> palette;
};

/** Sender threads ask for the instance while the GUI thread may end it. */
static QMutex instanceLock;
// Callers must hold instanceLock while they use the reference.
static QPointer<Model> &instancePointer()
{
    static QPointer<Model> pointer;
    return pointer;
}

Model::Model(QObject *parent)
    : QObject(parent)
    , m_facts(std::make_unique<Facts>())
    , m_group(new CommandGroup(this))
    , m_userSettings(new CommandUserSettings(this))
{
    // A later model takes the place of an earlier one.
    const QMutexLocker locker(&instanceLock);
    instancePointer() = this;
}

Model::~Model()
{
    // Withdrawn before the members are destroyed; the QPointer would empty itself only later, in
    // ~QObject. The comparison leaves a newer model registered.
    const QMutexLocker locker(&instanceLock);
    if (instancePointer() == this)
        instancePointer().clear();
}

QPointer<Model> Model::getInstance()
{
    const QMutexLocker locker(&instanceLock);
    return instancePointer();
}

quint64 Model::getLocalUserId()
{
    return ZelEngine::CoreEngine::instance()->userId();
}

// The value is copied while the lock is held, so callers never get a reference into the shared
// facts. The member pointer selects the field.
template <typename T>
T Model::read(T Facts::*fact) const
{
    const QMutexLocker locker(&m_lock);
    return (*m_facts).*fact;
}

template <typename T>
void Model::write(T Facts::*fact, const T &value)
{
    const QMutexLocker locker(&m_lock);
    (*m_facts).*fact = value;
}

// Someone unknown comes back as nobody, without roles and offline, so the role and online checks
// built on this answer no.
User Model::user(quint64 uid) const
{
    static const User nobody{QString(), User::Roles(), false, 0};
    if (uid == 0)
        uid = getLocalUserId();
    const QMutexLocker locker(&m_lock);
    return m_facts->users.value(uid, nobody);
}

void Model::setUser(quint64 uid, const User &user)
{
    if (uid == 0)
        uid = getLocalUserId();
    bool onlineChanged = false;
    {
        const QMutexLocker locker(&m_lock);
        const auto known = m_facts->users.constFind(uid);
        // Has to be compared before the insert replaces the old entry. An unknown user counts as
        // offline: entering one who is online is a change, entering one who is offline is not.
        onlineChanged = user.online != (known != m_facts->users.constEnd() && known->online);
        m_facts->users.insert(uid, user);
    }
    // Sent on every call, even if the new entry equals the old one.
    emit userInfoChanged(uid);
    if (onlineChanged)
        emit onlineStateChanged(uid);
}

bool Model::isTeacherLike(quint64 uid) const
{
    return bool(user(uid).roles & (User::Teacher | User::Assistant));
}

bool Model::isGroupLeader(quint64 uid) const
{
    return user(uid).roles.testFlag(User::GroupLeader);
}

bool Model::isStudentOrPublicStudent(quint64 uid) const
{
    return bool(user(uid).roles & (User::Student | User::PublicStudent));
}

bool Model::isTeacher(quint64 uid) const
{
    return user(uid).roles.testFlag(User::Teacher);
}

bool Model::isOnline(quint64 uid) const
{
    return user(uid).online;
}

bool Model::isAuditor(quint64 uid) const
{
    return user(uid).roles.testFlag(User::Auditor);
}

QString Model::getUserName(quint64 uid) const
{
    return user(uid).name;
}

quint8 Model::getGroupId(quint64 uid) const
{
    return user(uid).groupId;
}

QList<quint64> Model::getOnlinePersons() const
{
    const QMutexLocker locker(&m_lock);
    // Filled in ascending order of the ids, because QMap is sorted by key.
    QList<quint64> online;
    for (auto user = m_facts->users.constBegin(); user != m_facts->users.constEnd(); ++user) {
        if (user->online)
            online.append(user.key());
    }
    return online;
}

// The lowest id wins when there are several teachers. 0 means that there is none, but other calls
// take 0 for the local user, so check it before passing it on.
quint64 Model::getTeacherId() const
{
    const QMutexLocker locker(&m_lock);
    for (auto user = m_facts->users.constBegin(); user != m_facts->users.constEnd(); ++user) {
        if (user->roles.testFlag(User::Teacher))
            return user.key();
    }
    return 0;
}

bool Model::isAuthorized(quint64 uid) const
{
    if (uid == 0)
        uid = getLocalUserId();
    const QMutexLocker locker(&m_lock);
    return m_facts->authorized.contains(uid);
}

// The authorized ids are kept apart from the participants, so an id needn't be entered with
// setUser() first. The signal is sent even if nothing changed.
void Model::setAuthorized(quint64 uid, bool authorized)
{
    if (uid == 0)
        uid = getLocalUserId();
    {
        const QMutexLocker locker(&m_lock);
        if (authorized)
            m_facts->authorized.insert(uid);
        else
            m_facts->authorized.remove(uid);
    }
    emit m_userSettings->authorizeStateChanged(uid, uid == getLocalUserId());
}

quint64 Model::getClassroomId() const
{
    return read(&Facts::classroomId);
}

void Model::setClassroomId(quint64 id)
{
    write(&Facts::classroomId, id);
}

quint64 Model::getCourseId() const
{
    return read(&Facts::courseId);
}

void Model::setCourseId(quint64 id)
{
    write(&Facts::courseId, id);
}

quint64 Model::getSchoolId() const
{
    return read(&Facts::schoolId);
}

void Model::setSchoolId(quint64 id)
{
    write(&Facts::schoolId, id);
}

quint8 Model::getClientID() const
{
    return read(&Facts::clientId);
}

void Model::setClientID(quint8 id)
{
    write(&Facts::clientId, id);
}

bool Model::isLocalClassroom() const
{
    return read(&Facts::local);
}

void Model::setLocalClassroom(bool local)
{
    write(&Facts::local, local);
}

QString Model::getName() const
{
    return read(&Facts::name);
}

void Model::setName(const QString &name)
{
    write(&Facts::name, name);
}

QString Model::getType() const
{
    return read(&Facts::type);
}

void Model::setType(const QString &type)
{
    write(&Facts::type, type);
}

quint32 Model::getStartTime() const
{
    return read(&Facts::startTime);
}

void Model::setStartTime(quint32 seconds)
{
    write(&Facts::startTime, seconds);
}

quint32 Model::getEndTime() const
{
    return read(&Facts::endTime);
}

void Model::setEndTime(quint32 seconds)
{
    write(&Facts::endTime, seconds);
}

bool Model::isTabletClass() const
{
    return read(&Facts::tabletClass);
}

void Model::setTabletClass(bool tablet)
{
    write(&Facts::tabletClass, tablet);
}

bool Model::getScreenShareFlag() const
{
    return read(&Facts::screenShare);
}

void Model::setScreenShareFlag(bool on)
{
    write(&Facts::screenShare, on);
}

QString Model::getThemeFileName() const
{
    return read(&Facts::themeFileName);
}

void Model::setThemeFileName(const QString &fileName)
{
    write(&Facts::themeFileName, fileName);
}

quint8 Model::getSmallBlackBoardPixmapPixelLimit() const
{
    return read(&Facts::pixmapPixelLimit);
}

void Model::setSmallBlackBoardPixmapPixelLimit(quint8 factor)
{
    write(&Facts::pixmapPixelLimit, factor);
}

Organization Model::getOrganization() const
{
    return read(&Facts::organization);
}

void Model::setOrganization(const Organization &organization)
{
    write(&Facts::organization, organization);
}

void Model::getCommonTrackParams(QMap<QString, QVariant> &params) const
{
    // Works on a copy, so the lock isn't held while the caller's map is filled. The lesson's
    // values replace those under the same key: {a: 1, b: 2} with the common {b: 3} becomes {a: 1,
    // b: 3}.
    const QMap<QString, QVariant> common = read(&Facts::trackParams);
    for (auto param = common.constBegin(); param != common.constEnd(); ++param)
        params.insert(param.key(), param.value());
}

void Model::setCommonTrackParams(const QMap<QString, QVariant> &params)
{
    write(&Facts::trackParams, params);
}

void Model::showTopmostTips(const QString &text)
{
    {
        // Recorded even if no window is active and nothing is shown. The 101st tip pushes out the
        // oldest.
        const QMutexLocker locker(&m_lock);
        m_facts->tips.append(text);
        if (m_facts->tips.size() > keptTips)
            m_facts->tips.removeFirst();
    }
    QWidget *window = QApplication::activeWindow();
    if (!window)
        return;
    auto *tip = new QLabel(text, window);
    // Clicks go through to what lies below the tip.
    tip->setAttribute(Qt::WA_TransparentForMouseEvents);
    tip->setStyleSheet("background: #1F2126; color: white; border-radius: 4px; padding: 8px 16px;");
    tip->adjustSize();
    // Centred, and its own height below the top edge: a tip 200 wide in a window 800 wide starts
    // at x = 300.
    tip->move((window->width() - tip->width()) / 2, tip->height());
    tip->show();
    tip->raise();
    // With the tip as context the timer does nothing if the window was closed earlier and took its
    // child with it.
    QTimer::singleShot(tipDurationMsec, tip, &QObject::deleteLater);
}

QStringList Model::topmostTips() const
{
    return read(&Facts::tips);
}

// Belongs to the model, so the pointer is valid only as long as the model is.
CommandClassroomState *Model::getCommandClassroomState()
{
    return &m_classroomState;
}

CommandGroup *Model::getCommandGroup()
{
    return m_group;
}

CommandUserSettings *Model::getCommandUserSettings()
{
    return m_userSettings;
}

void Model::requestMolePalette(std::string key, int length, const char *bytes, bool, bool, int)
{
    // A copy of the bytes, which the caller may release after the call.
    const QByteArray value(bytes, length);
    {
        const QMutexLocker locker(&m_lock);
        m_facts->palette.insert(key, value);
    }
    // Only after the lock is released: tellOwner() takes it again through molePalette() and would
    // otherwise block for good.
    if (key == ownerKey)
        tellOwner();
}

// Queued, so that the signal comes from the event loop after the current call, be it a connect or
// a request, has finished. The record is the one stored at the time of the call. An empty one
// isn't announced.
void Model::tellOwner()
{
    const QByteArray owner = molePalette(ownerKey);
    if (!owner.isEmpty())
        QMetaObject::invokeMethod(
            this, [this, owner] { emit wbfOwnerInform(owner); }, Qt::QueuedConnection);
}

// Qt calls this when something connects to a signal, which is how late boards learn the owner.
// Boards connected earlier receive the record again.
void Model::connectNotify(const QMetaMethod &signal)
{
    if (signal == QMetaMethod::fromSignal(&Model::wbfOwnerInform))
        tellOwner();
}

// An unknown key gives an empty array, just like a stored empty value.
QByteArray Model::molePalette(const std::string &key) const
{
    const QMutexLocker locker(&m_lock);
    return m_facts->palette.value(key);
}
