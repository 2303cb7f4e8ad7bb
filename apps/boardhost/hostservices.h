#pragma once

#include <QList>
#include <QString>

#include <memory>

class Model;

/** What boards expect of the program around them, apart from their windows. */
namespace HostServices {

/** Whose board the second one is in a shared classroom. */
constexpr quint64 StudentId = 501;

/** Makes the key that enciphers this user's documents, unless an earlier start has done so. */
void prepareDocumentKey();
/** Boards are kept apart from start to start: each running program has one. */
struct KeptBoards
{
    /** The one that is this program's now, for as long as it runs. */
    int taken = 0;
    /** How many more there are, which nobody shows. */
    int left = 0;
    /** Those of them all that the last program did not open to the end. */
    QList<int> unopened = {};
    /** The computer where others are open. Empty if none is. */
    QString openOn = {};
};
/** Of the boards that no program shows the one that was kept last, else a new one. */
KeptBoards takeBoard(bool onlyKept = false);
/** False when the board that was taken may have another program, which would lose what is kept here. */
bool holdsBoard();
/** The file that keeps a board for the next start. */
QString copyOf(int board);
/** Is there while the copy is opened, and after that has ended or held up the program. */
QString openingNote(int board);
/** The board needs no window of its own at the next start. */
void noteBlankBoard(int board, bool isBlank);
/**
 * A classroom with a teacher, who is signed in, and a student. Boards open and restore documents only in a classroom.
 * In a shared one they also send what is drawn. The board's number chooses under which name it is kept.
 */
std::unique_ptr<Model> openClassroom(bool shared, int board = 1);
/** A third person, who only looks on. X boards name those who draw from three people on. */
void addListener(Model &classroom);
/** As many students as there are small boards, the one that is there already included. */
void addStudents(Model &classroom, int count);
/** The local user does homework and may draw. Boards of students are not kept for the next start. */
void becomeStudent(Model &classroom);

} // namespace HostServices
