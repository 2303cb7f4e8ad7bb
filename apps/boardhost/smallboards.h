#pragma once

#include "makeboard.h"

#include <QDeadlineTimer>
#include <QMainWindow>
#include <QMap>
#include <QPointF>
#include <QPointer>
#include <QTimer>

class BoardWindow;
class Model;
class QGridLayout;
class QScrollArea;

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
    /** Asks about unsaved work, when the pictures that are being made are here. The large windows close with it. */
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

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
        /** What the groups that are not shown have left on it. */
        QMap<int, QList<QByteArray>> drawn;
        /** What was last saved, by group: as pictures, or in a file of the board. */
        QMap<int, QList<QByteArray>> saved;
    };
    /** Is being made. */
    struct Picture
    {
        int student;
        int group;
        QString path;
        QList<QByteArray> records;
    };

    void addStudent(int number);
    void placeTiles(int columns, int boardWidth);
    void addActions();
    void awaitNextClick();
    void emptyAll();
    bool saveAll();
    QList<QByteArray> drawingOf(const Student &student, int group) const;
    void noteSaved();
    bool isUnsaved(int group) const;
    bool mayClose();
    void waitForPictures();
    void checkPictures();

    Model &m_classroom;
    QScrollArea *m_area;
    QGridLayout *m_tiles;
    int m_group = 0;
    QList<QAction *> m_groupEntries;
    QList<Picture> m_pictures;
    /** Whether they are here. */
    QTimer m_look;
    /** Where a tile was clicked, and until when the next click there belongs to it as well. */
    QPointF m_click;
    QDeadlineTimer m_nextClick;
    /** By their numbers. */
    QMap<int, Student> m_students;
};
