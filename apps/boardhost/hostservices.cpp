/*
 * Gives boards the key for their documents, a number under which they are kept, and a classroom.
 * The number ties the parts together: takeBoard() chooses it, teacherOf() makes a teacher's id of
 * it, and keptBoards() gets it back from the id in a file's name. The chosen board's lock stays in
 * boardLock until the program ends, and holdsBoard() renews it.
 */
#include "hostservices.h"

#include "boardlock.h"

#include "LinkEngine/commandsingleusersettings.h"
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "zel_guard/privatefiles.h"
#include "zelx/zelxdatamgr.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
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

// Board 1 has the id 1, board 2 has 1001 and board 3 has 2001. The shared teacher's 500 and the
// students' ids from 501 on lie between them.
quint64 teacherOf(int board)
{
    return TeacherId + quint64(board - 1) * IdsPerStart;
}
} // namespace

void HostServices::prepareDocumentKey()
{
    QLockFile lock(dataFile("key.lock")); // two starts at once would make two keys, of which one is lost
    PrivateFiles::lock(lock);
    ZelSettings *settings = ZelSettings::instance();
    QString key = settings->getSetting(KeySetting).toString();
    // With a damaged settings file all boards that are kept would be lost.
    const QString spareName = dataFile("document.key");
    QFile spareFile(spareName);
    const QString spare = spareFile.open(QIODevice::ReadOnly) ? QString::fromLatin1(spareFile.readAll()) : QString();
    // The key in the settings comes first. The spare one counts only if that is empty, and a new
    // key is made only if both are.
    if (key.isEmpty())
        key = spare;
    if (key.isEmpty()) {
        // The upper bound is exclusive, so the characters run from '!' to '~': printable ASCII
        // without the space.
        for (int i = 0; i < KeyLength; ++i)
            key += QChar(QRandomGenerator::system()->bounded('!', '~' + 1));
    }
    // Also brings an older spare file up to date when the settings hold another key.
    if (key != spare && ZelXDataMgr::replaceFile(spareName, key.toLatin1()))
        PrivateFiles::protect(spareName);
    settings->setSetting(KeySetting, key);
    settings->flush();
}

QString HostServices::copyOf(int board)
{
    return QDir::cleanPath(ZelXDataMgr::autosaveFileName(false, ZelXDataMgr::boardEditorName(), teacherOf(board)));
}

QString HostServices::openingNote(int board)
{
    // With this ending the note doesn't match the "*.crypt" that keptBoards() looks for.
    return copyOf(board) + ".opening";
}

static QString blankSetting(int board)
{
    return QStringLiteral("KeptBoards/Blank%1").arg(board);
}

void HostServices::noteBlankBoard(int board, bool isBlank)
{
    // Written out at once, because another program reads it in keptBoards().
    ZelSettings::instance()->setSetting(blankSetting(board), isBlank);
    ZelSettings::instance()->flush();
}

/** Those with something on them, the latest first. */
static QList<int> keptBoards()
{
    const QDir folder = QFileInfo(HostServices::copyOf(1)).dir();
    QList<int> boards;
    for (const QFileInfo &file : folder.entryInfoList({"*.crypt"}, QDir::Files, QDir::Time)) {
        // An id of 1001 gives board 1001 / 1000 + 1 = 2, and teacherOf(2) is 1001 again. An id of
        // 500 gives board 1, whose id is 1, so the file is passed over. So is a name without a
        // number, which gives 0.
        const quint64 id = file.completeBaseName().section('_', 1).toULongLong();
        const int board = int(id / IdsPerStart) + 1;
        if (id == teacherOf(board) && !ZelSettings::instance()->getSetting(blankSetting(board), false).toBool())
            boards.append(board);
    }
    return boards;
}

/** Null until the program wants one. */
static std::unique_ptr<BoardLock> boardLock;

HostServices::KeptBoards HostServices::takeBoard(bool onlyKept)
{
    KeptBoards boards;
    // Sorts one board into the result. A lock that isn't moved to boardLock is destroyed when the
    // call ends.
    const auto look = [&boards](int board) {
        auto lock = std::make_unique<BoardLock>(dataFile(QStringLiteral("board-%1.lock").arg(board)));
        const bool isHeld = lock->renew();
        // Removing succeeds only if the note was there. Only who holds the lock may do it, because
        // a program that is just opening the board has such a note too.
        if (isHeld && QFile::remove(openingNote(board)))
            boards.unopened.append(board);
        if (!lock->computer().isEmpty()) {
            // A name other than this computer's replaces an earlier one, so the user hears of the
            // other computer first.
            if (boards.openOn.isEmpty() || lock->computer() != QSysInfo::machineHostName())
                boards.openOn = lock->computer();
        } else if (boards.taken == 0) {
            // Taken even if renew() failed without naming a computer, as when the lock can't be
            // written. holdsBoard() tells the difference later.
            boards.taken = board;
            boardLock = std::move(lock);
        } else if (isHeld) {
            ++boards.left;
        }
    };
    for (int board : keptBoards()) {
        if (onlyKept && boards.taken > 0)
            break; // others that start now are looking at the rest
        look(board);
    }
    // Reached without a board when those kept are all open elsewhere or there are none. The
    // numbers are tried from 1 up until one is free. With onlyKept, taken stays 0 instead.
    for (int board = 1; boards.taken == 0 && !onlyKept; ++board)
        look(board);
    // The board may have been noted as blank by an earlier program. From now on it counts as kept
    // again.
    if (holdsBoard() && boards.taken > 0)
        noteBlankBoard(boards.taken, false);
    return boards;
}

bool HostServices::holdsBoard()
{
    // Without a lock no board was taken, so there is nothing to lose.
    return !boardLock || boardLock->renew();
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
        // Number 1 gets the id 501 and so replaces the student from openClassroom(). Number 3 gets
        // 503.
        classroom.setUser(StudentId + quint64(number - 1), student);
    }
}

void HostServices::addListener(Model &classroom)
{
    User listener;
    listener.name = QCoreApplication::translate("HostServices", "Listener");
    listener.roles = User::Student;
    // This is 502, the first id after the student's.
    classroom.setUser(StudentId + 1, listener);
}

std::unique_ptr<Model> HostServices::openClassroom(bool shared, int board)
{
    // The board's number has no effect in a shared classroom, whose teacher is always 500.
    const quint64 teacherId = shared ? SharedTeacherId : teacherOf(board);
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
