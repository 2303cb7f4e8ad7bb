#pragma once

#include "LinkEngine/commandclassroomstate.h"
#include "LinkEngine/user.h"

#include <QMap>
#include <QMutex>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QStringList>
#include <QVariant>

#include <memory>
#include <string>

class CommandGroup;
class CommandUserSettings;
class Organization;

/**
 * The classroom: who takes part, in which roles, and what lesson it is. The host makes one and deletes it after the
 * boards; without one there is no classroom. In every call the user id 0 stands for the local user.
 * Getters are thread-safe, because boards also ask from their sender threads. Setters and signals belong to the GUI
 * thread.
 */
class Model : public QObject
{
    Q_OBJECT

public:
    /** Becomes the instance of the process until it is deleted. */
    explicit Model(QObject *parent = nullptr);
    ~Model() override;

    static QPointer<Model> getInstance();
    static quint64 getLocalUserId();

    /** Enters a participant or changes what is known about one. */
    void setUser(quint64 uid, const User &user);
    bool isTeacherLike(quint64 uid = 0) const;
    bool isGroupLeader(quint64 uid = 0) const;
    bool isStudentOrPublicStudent(quint64 uid = 0) const;
    bool isTeacher(quint64 uid) const;
    bool isOnline(quint64 uid) const;
    bool isAuditor(quint64 uid) const;
    QString getUserName(quint64 uid) const;
    quint8 getGroupId(quint64 uid = 0) const;
    QList<quint64> getOnlinePersons() const;
    quint64 getTeacherId() const;
    bool isAuthorized(quint64 uid) const;
    void setAuthorized(quint64 uid, bool authorized);

    quint64 getClassroomId() const;
    void setClassroomId(quint64 id);
    quint64 getCourseId() const;
    void setCourseId(quint64 id);
    quint64 getSchoolId() const;
    void setSchoolId(quint64 id);
    quint8 getClientID() const;
    void setClientID(quint8 id);
    /** In a local classroom nothing is sent. */
    bool isLocalClassroom() const;
    void setLocalClassroom(bool local);

    QString getName() const;
    void setName(const QString &name);
    QString getType() const;
    void setType(const QString &type);
    /** Seconds since the epoch, 0 = unknown. */
    quint32 getStartTime() const;
    void setStartTime(quint32 seconds);
    quint32 getEndTime() const;
    void setEndTime(quint32 seconds);
    bool isTabletClass() const;
    void setTabletClass(bool tablet);
    bool getScreenShareFlag() const;
    void setScreenShareFlag(bool on);
    QString getThemeFileName() const;
    void setThemeFileName(const QString &fileName);
    /** How many times larger than its small board a picture may be. */
    quint8 getSmallBlackBoardPixmapPixelLimit() const;
    void setSmallBlackBoardPixmapPixelLimit(quint8 factor);

    Organization getOrganization() const;
    void setOrganization(const Organization &organization);
    /** Adds the lesson's keys to the map. */
    void getCommonTrackParams(QMap<QString, QVariant> &params) const;
    void setCommonTrackParams(const QMap<QString, QVariant> &params);

    /** Shows a line on top of the active window that goes by itself. */
    void showTopmostTips(const QString &text);
    /** The tips shown last, newest at the end. */
    QStringList topmostTips() const;

    CommandClassroomState *getCommandClassroomState();
    CommandGroup *getCommandGroup();
    CommandUserSettings *getCommandUserSettings();

    /**
     * Stores a value for the whole classroom. "WbfOwner" comes back to every board as wbfOwnerInform, also to those
     * that come later.
     */
    void requestMolePalette(std::string key, int length, const char *bytes, bool, bool, int);
    QByteArray molePalette(const std::string &key) const;

signals:
    void userInfoChanged(qulonglong userId);
    void onlineStateChanged(qulonglong userId);
    void wbfOwnerInform(QByteArray record);
    void enterClassroomComplete();

protected:
    void connectNotify(const QMetaMethod &signal) override;

private:
    void tellOwner();

    struct Facts;

    User user(quint64 uid) const;
    template <typename T>
    T read(T Facts::*fact) const;
    template <typename T>
    void write(T Facts::*fact, const T &value);

    mutable QMutex m_lock;
    std::unique_ptr<Facts> m_facts;
    CommandClassroomState m_classroomState;
    CommandGroup *m_group;
    CommandUserSettings *m_userSettings;
};
