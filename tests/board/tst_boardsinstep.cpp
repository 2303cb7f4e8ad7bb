/*
 * Draws, undoes, redoes and turns pages on two boards and waits until both show the same.
 * ZelLoopback joins the two paths inside one process and delays what passes between them, so the
 * boards may be out of step for a while and comparisons have to retry. Class holds the lesson and
 * sets up the channel before a board connects to it.
 */
#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "boardtest.h"
#include "commands/newcommands/commandchangepage.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

/** The boards of one class on the real channel, each with its threads. */
class TestBoardsInStep : public QObject
{
    Q_OBJECT

    /** Two boards of one process are two participants on joined paths. */
    struct Class
    {
        explicit Class(int delay = 0)
        {
            ZelLoopback::reset();
            ZelLoopback::join("bb", "bb-second");
            ZelLoopback::setDelay(delay);
            first = std::make_unique<TestBoard>(1);
            first->scene()->initName("bb", BoardClassroom);
        }
        void openSecond()
        {
            second = std::make_unique<TestBoard>(2);
            second->scene()->initName("bb-second", BoardClassroom);
        }
        // Declared before the boards, so it is destroyed after them.
        Model classroom;
        std::unique_ptr<TestBoard> first, second;
    };

    // way(0) starts at x = 100 and way(100) at x = 200, so strokes of the two sides differ.
    static QVector<QPointF> way(int i) { return {{100.0 + i, 100}, {200.0 + i, 300}, {150.0 + 2 * i, 200}}; }
    /** Whether two boards show the same and would take back the same steps. */
    static bool areEqual(const TestBoard &a, const TestBoard &b)
    {
        return a.content() == b.content() && a.view()->getCurrentPageIndex() == b.view()->getCurrentPageIndex();
    }

private slots:
    void workFromBothSidesEndsAlike()
    {
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        for (int i = 0; i < 5; ++i) {
            a.draw(way(i));
            b.draw(way(100 + i));
            // Lets the work of both sides cross while they are still drawing.
            QCoreApplication::processEvents();
        }
        a.scene()->undo();
        b.view()->turnToPage(2, true, true);
        // 5 + 5 strokes less the one undone make 9.
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 9);
        QTRY_VERIFY(areEqual(a, b));
        QCOMPARE(a.view()->getCurrentPageIndex(), 2.0);

        b.scene()->undo();
        b.scene()->undo();
        // b takes back two, 9 - 2 = 7; the redo of a then makes it 8.
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 7);
        a.scene()->redo();
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 8);
        QTRY_VERIFY(areEqual(a, b));
    }
};

QTEST_MAIN(TestBoardsInStep)
#include "tst_boardsinstep.moc"
