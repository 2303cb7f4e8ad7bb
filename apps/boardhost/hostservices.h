#pragma once

#include <QtGlobal>

#include <memory>

class Model;

/** What boards expect of the program around them, apart from their windows. */
namespace HostServices {

/** Whose board the second one is in a shared classroom. */
constexpr quint64 StudentId = 501;

/** Makes the key that enciphers this user's documents, unless an earlier start has done so. */
void prepareDocumentKey();
/**
 * Takes a board that no other start of the program shows, for as long as this one runs: 1, as a rule. Boards are kept
 * apart from start to start.
 */
int takeBoard();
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
