#pragma once

#include "makeboard.h"

#include <QMainWindow>
#include <QMap>
#include <QPointer>
#include <QSet>

class BoardWindow;
class Model;

/**
 * A whole class at work: one small board for each student, live. A press opens a board large, in a window of its own.
 * The class can be split into three groups, each with boards of its own.
 */
class SmallBoards : public QMainWindow
{
    Q_OBJECT

public:
    /** A board has two device codes, one for each size, and there are 255. */
    static constexpr int MostStudents = 100;

    SmallBoards(Model &classroom, int students);
    ~SmallBoards() override;

    /** Everybody goes there. */
    void switchGroup(int group);
    /** Opens the student's board, or brings its window to the front. The first is number 1. */
    BoardWindow *openLarge(int student);

protected:
    /** Asks about unsaved work. The large windows close with it, and it waits for the pictures. */
    void closeEvent(QCloseEvent *event) override;

private:
    struct Student
    {
        QString name;
        quint64 userId;
        QString path;
        ZelPainterBase::ZelPainter *board;
        QPointer<BoardWindow> window;
        /** By group. */
        QMap<int, BoardDocument> documents;
        /** What the last pictures show, by group. */
        QMap<int, QList<QByteArray>> saved;
    };

    QWidget *addStudent(int number);
    void addActions();
    void emptyAll();
    bool saveAll();
    bool isUnsaved() const;
    bool mayClose();
    void finishSaving();

    Model &m_classroom;
    int m_group = 0;
    QList<QAction *> m_groupEntries;
    /** Of those that are not shown. */
    QSet<int> m_unsavedGroups;
    /** By their numbers. */
    QMap<int, Student> m_students;
};
