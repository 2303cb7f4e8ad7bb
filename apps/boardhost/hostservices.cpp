#include "hostservices.h"

#include "LinkEngine/commandsingleusersettings.h"
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/privatefiles.h"
#include "ZelUtils/zelsettings.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QLockFile>
#include <QRandomGenerator>

namespace {
const QString KeySetting = QStringLiteral("Blackboard/DocumentKey");
constexpr int KeyLength = 29;
constexpr quint64 TeacherId = 1;
// Boards are saved for the next start under their teacher's id. Further starts of the program have another one, and a
// shared board, which nobody restores, never takes the place of one that is kept.
constexpr quint64 IdsPerStart = 1000;
constexpr quint64 SharedTeacherId = 500;

QString dataFile(const QString &name)
{
    return PrivateFiles::dataFolder() + '/' + name;
}
} // namespace

void HostServices::prepareDocumentKey()
{
    QLockFile lock(dataFile("key.lock")); // two starts at once would make two keys, of which one is lost
    lock.lock();
    ZelSettings *settings = ZelSettings::instance();
    if (!settings->getSetting(KeySetting).toString().isEmpty())
        return;
    QString key;
    for (int i = 0; i < KeyLength; ++i)
        key += QChar(QRandomGenerator::system()->bounded('!', '~' + 1));
    settings->setSetting(KeySetting, key);
    settings->flush();
}

int HostServices::takeBoard()
{
    static std::unique_ptr<QLockFile> lock;
    for (int board = 1;; ++board) {
        lock = std::make_unique<QLockFile>(dataFile(QStringLiteral("board-%1.lock").arg(board)));
        lock->setStaleLockTime(0); // however long the program runs
        if (lock->tryLock() || lock->error() != QLockFile::LockFailedError)
            return board;
    }
}

void HostServices::becomeStudent(Model &classroom)
{
    const quint64 id = Model::getLocalUserId();
    User student;
    student.name = QCoreApplication::translate("HostServices", "Student");
    student.roles = User::Student;
    classroom.setUser(id, student);
    CommandSingleUserSettings(id).setAuthorized(true);
}

void HostServices::addStudents(Model &classroom, int count)
{
    for (int number = 1; number <= count; ++number) {
        User student;
        student.name = QCoreApplication::translate("HostServices", "Student %1").arg(number);
        student.roles = User::Student;
        classroom.setUser(StudentId + quint64(number - 1), student);
    }
}

void HostServices::addListener(Model &classroom)
{
    User listener;
    listener.name = QCoreApplication::translate("HostServices", "Listener");
    listener.roles = User::Student;
    classroom.setUser(StudentId + 1, listener);
}

std::unique_ptr<Model> HostServices::openClassroom(bool shared, int board)
{
    const quint64 teacherId = shared ? SharedTeacherId : TeacherId + quint64(board - 1) * IdsPerStart;
    ZelEngine::CoreEngine::instance()->setUserId(teacherId);
    auto classroom = std::make_unique<Model>();
    User teacher;
    teacher.name = QCoreApplication::translate("HostServices", "Teacher");
    teacher.roles = User::Teacher;
    classroom->setUser(teacherId, teacher);
    User student;
    student.name = QCoreApplication::translate("HostServices", "Student");
    student.roles = User::Student;
    classroom->setUser(StudentId, student);
    classroom->setStartTime(quint32(QDateTime::currentSecsSinceEpoch()));
    classroom->setName(QCoreApplication::translate("HostServices", "Board"));
    classroom->setClassroomId(1);
    classroom->setLocalClassroom(!shared);
    CommandClassroomState *state = classroom->getCommandClassroomState();
    state->setName(classroom->getName());
    state->setType(2); // the only kind of lesson whose boards are found again after a restart
    state->setRegionAVisible(true);
    return classroom;
}
