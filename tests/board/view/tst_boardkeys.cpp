/*
 * Checks the keyboard shortcuts of a board and who may undo. FocusedBoard sets itself up offline,
 * shows itself and asks for focus; key tests wait until it has it, since keys are sent to the
 * board as to a focused widget. Strokes are fed in as gesture points, without touch events, and
 * results are read from the page index and the number of shapes.
 */
#include "LinkEngine/model.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

#include <QAction>

namespace {

/** A board in front of its user, without a classroom. */
class FocusedBoard : public ZelPainter
{
public:
    explicit FocusedBoard(BoardType type, const QString &name = QStringLiteral("test"))
        : ZelPainter(nullptr, 1280, 590, 5, ResizeFit, false, 1)
    {
        setIsOnline(false);
        initName(name, type, false);
        setPainterEnable(true);
        resize(1280, 590);
        show();
        activateWindow();
        // Focus arrives only once the window is active, which may take a while, so tests that
        // press keys wait for hasFocus first.
        setFocus();
    }

    void drawStroke(int y)
    {
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        setBoardToolNew(&pen);
        // Relies on the states being numbered in a row from press to release. Each state also
        // moves the point 50 further right.
        for (int status = PointPress; status <= PointRelease; ++status) {
            const QPoint at(100 + 50 * status, y);
            drawGeometry({1, at, viewport()->mapToGlobal(at), 1.0, GesturePen, PointStatus(status), PriorityNone});
        }
    }
    int strokes() const { return getScene()->getShapeCountZelx(); }
};

} // namespace

class TestBoardKeys : public QObject
{
    Q_OBJECT

private slots:
    // Objects left to deleteLater are deleted here, between tests, so that none lingers into the
    // next one.
    void cleanup() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

    void pageKeysBelongToClassroomBoards()
    {
        FocusedBoard small(BoardSmall);
        QTRY_VERIFY(small.hasFocus());
        QTest::keyClick(&small, Qt::Key_PageDown);
        QCOMPARE(small.getCurrentTargetPageIndex(), 0.0);

        FocusedBoard classroom(BoardClassroom);
        QTRY_VERIFY(classroom.hasFocus());
        QTest::keyClick(&classroom, Qt::Key_PageDown);
        QCOMPARE(classroom.getCurrentTargetPageIndex(), 1.0);
        QTest::keyClick(&classroom, Qt::Key_End);
        // Five pages are numbered from 0, so End leads to index 4.
        QCOMPARE(classroom.getCurrentTargetPageIndex(), 4.0);
        QTest::keyClick(&classroom, Qt::Key_PageUp);
        QCOMPARE(classroom.getCurrentTargetPageIndex(), 3.0);
    }

    void namingABoardTwiceDoublesNoKey()
    {
        FocusedBoard board(BoardClassroom);
        // Shortcuts are gathered in the order of the actions, so a doubled, lost or reordered key
        // shows in the comparison.
        const auto collect = [&board] {
            QList<QKeySequence> found;
            const QList<QAction *> actions = board.actions();
            for (const QAction *action : actions)
                found.append(action->shortcut());
            return found;
        };
        const QList<QKeySequence> keys = collect();
        // A shortcut added to or taken from classroom boards changes this number.
        QCOMPARE(keys.size(), 20);
        board.initName(QStringLiteral("again"), BoardClassroom, false);
        QCOMPARE(collect(), keys);
    }

    void undoKeyTakesBackOneStroke()
    {
        FocusedBoard board(BoardSmall);
        QTRY_VERIFY(board.hasFocus());
        board.drawStroke(100);
        board.drawStroke(200);
        QCOMPARE(board.strokes(), 2);
        QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(board.strokes(), 1);
        QTest::keyClick(&board, Qt::Key_Y, Qt::ControlModifier);
        QCOMPARE(board.strokes(), 2);
        // After the redo both strokes are back, so it takes two undos to empty the board.
        QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
        QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(board.strokes(), 0);
    }

    void undoInClassIsForTeachersAndGroupLeaders_data()
    {
        QTest::addColumn<int>("role");
        QTest::addColumn<bool>("online");
        QTest::addColumn<bool>("authority");
        QTest::addColumn<bool>("undone");
        // Each row that forbids undo lacks one thing: the student has authority but not the role,
        // the teacher the role but not authority. Offline, a student may undo.
        QTest::newRow("student with authority") << int(User::Student) << true << true << false;
        QTest::newRow("group leader") << int(User::GroupLeader) << true << true << true;
        QTest::newRow("teacher") << int(User::Teacher) << true << true << true;
        QTest::newRow("teacher without authority") << int(User::Teacher) << true << false << false;
        QTest::newRow("student alone") << int(User::Student) << false << true << true;
    }

    void undoInClassIsForTeachersAndGroupLeaders()
    {
        QFETCH(int, role);
        QFETCH(bool, online);
        QFETCH(bool, authority);
        QFETCH(bool, undone);
        Model model;
        User user;
        user.roles = User::Roles(role);
        model.setUser(0, user);
        FocusedBoard board(BoardSmall);
        board.getScene()->setIsOnline(online);
        board.drawStroke(100);
        // Authority is set only after drawing, so the stroke is there to be undone or kept in
        // every row.
        board.getScene()->setHasAuthority(authority);
        // Called directly, so this test needs no focus.
        board.slotUndo();
        QCOMPARE(board.strokes(), undone ? 0 : 1);
    }
};

QTEST_MAIN(TestBoardKeys)
#include "tst_boardkeys.moc"
