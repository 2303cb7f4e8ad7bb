/*
 * Checks erasing by putting one horizontal line on a board, rubbing across it and counting the
 * pieces that remain. A cut through the line turns one piece into two, so the count tells how many
 * cuts were made; the number of eraser outlines in the viewport tells how many erases are running.
 * The cut is looked for after the release, and an empty erased path then shows that nothing is
 * left pending. Points go to the board directly, except in the test that closes the window, which
 * needs real mouse events.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <QtTest>

/** Rubbing with the eraser tool, with several fingers and with the palm. */
class InputEraserTest : public QObject
{
    Q_OBJECT

    /** A board with one long line across it. */
    struct InkedBoard : ShownBoard
    {
        // Draws at y 100 from x 100 to x 800, so a touch at y 100 between those ends hits ink. The
        // pen stays in hand afterwards: a test that wants the eraser tool must set it, and the
        // palm tests rely on not doing so.
        InkedBoard()
        {
            const BoardToolPen pen(ShapeStroke, 8, Qt::red, LineSolid);
            (*this)->setBoardToolNew(&pen);
            press({100, 100});
            for (int x = 100; x <= 800; x += 10)
                move({x, 100});
            release({800, 100});
        }

        void send(quint64 contact, QPoint position, PointStatus status, GestureType type, bool confirmed = true)
        {
            const QPoint global = (*this)->viewport()->mapToGlobal(position);
            ZelXGesturePoint point(contact, position, global, 1.0, type, status, PriorityNone);
            point.setIsConfirmed(confirmed);
            (*this)->drawGeometry(point);
        }
        // Presses, moves 5 pixels down and lifts at the starting place, all as one contact. That
        // is enough to cut the line when the position is on it.
        void rub(quint64 contact, QPoint position, GestureType type, bool confirmed = true)
        {
            send(contact, position, PointPress, type, confirmed);
            send(contact, position + QPoint(0, 5), PointMove, type, confirmed);
            send(contact, position, PointRelease, type, confirmed);
        }
        // Starts at 1. A cut inside the line adds one, and undoing the cut takes it away again.
        int pieces() { return (*this)->getScene()->getShapeCountZelx(); }
        // The outlines are recognised by class name, so the Qt SVG headers are not needed. Hidden
        // ones count too, which is why tests compare with a number taken before the press.
        int cursors()
        {
            const QList<QWidget *> widgets = (*this)->viewport()->findChildren<QWidget *>();
            return int(std::count_if(widgets.begin(), widgets.end(),
                                     [](const QWidget *widget) { return widget->inherits("QSvgWidget"); }));
        }
    };

private slots:
    void eachFingerErasesForItself()
    {
        InkedBoard board;
        const BoardToolEraser eraser(EraserSmall);
        board->setBoardToolNew(&eraser);
        const int resting = board.cursors();
        board.send(11, {300, 100}, PointPress, GesturePen);
        board.send(12, {600, 100}, PointPress, GesturePen);
        // One outline more for each finger that is down.
        QCOMPARE(board.cursors(), resting + 2);
        board.send(11, {300, 100}, PointRelease, GesturePen);
        // The first finger's cut is made at its own release, while the second is still pressed and
        // has not cut anything yet.
        QCOMPARE(board.pieces(), 2);
        board.send(12, {600, 100}, PointRelease, GesturePen);
        QCOMPARE(board.pieces(), 3);
        QVERIFY(board->getScene()->getErasedPath().isEmpty());

        // Each finger has left its own undo step: from 3 pieces to 2, then to 1.
        board->slotUndo();
        board->slotUndo();
        QCOMPARE(board.pieces(), 1);
    }

    void windowMayCloseMeanwhile()
    {
        auto window = std::make_unique<QWidget>();
        auto *board = new ZelPainter(window.get(), 1280, 590, 1, ResizeFit, false, 1);
        board->setPainterEnable(true);
        board->resize(1280, 590);
        const BoardToolEraser eraser(EraserLarge);
        board->setBoardToolNew(&eraser);
        window->show();
        board->setFocus();
        QVERIFY(QTest::qWaitForWindowActive(window.get()));
        QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {300, 100});
        QTest::mouseMove(window->windowHandle(), {350, 100});
        // Destroys the window with the button still down and the erase unfinished. No release
        // follows, so the running erase has to be taken down with the board; the test passes if
        // that does not crash.
        window.reset();
    }

    void anUnsureTapErasesNothing()
    {
        InkedBoard board;
        const BoardToolEraser eraser(EraserLarge);
        board->setBoardToolNew(&eraser);
        board.rub(11, {300, 100}, GesturePen, false);
        // An unconfirmed contact goes through the whole rub, yet the line stays in one piece and
        // no erased path is left behind.
        QCOMPARE(board.pieces(), 1);
        QVERIFY(board->getScene()->getErasedPath().isEmpty());
    }

    void thePalmErasesWithThePenInHand()
    {
        InkedBoard board;
        // No eraser tool has been set. The gesture type alone makes this contact erase while the
        // pen remains the tool.
        board.rub(11, {300, 100}, GesturePalm);
        QCOMPARE(board.pieces(), 2);
    }

    void eachHandErasesForItself()
    {
        InkedBoard board;
        board.send(11, {300, 100}, PointPress, GesturePalm);
        // At 300 pixels from the first contact this is taken as another hand, with a release and a
        // cut of its own. Contacts close together are joined into one hand instead, as the test of
        // a hand with several contacts shows.
        board.send(12, {600, 100}, PointPress, GesturePalm);
        board.send(11, {300, 100}, PointRelease, GesturePalm);
        QCOMPARE(board.pieces(), 2);
        board.send(12, {600, 100}, PointRelease, GesturePalm);
        QCOMPARE(board.pieces(), 3);

        // The touch layer presses a hand twice that has turned out to rest.
        board.send(11, {450, 100}, PointPress, GesturePalm);
        // The second press without a release calls the erase off. There is still ink at x 450,
        // between the cuts at 300 and 600, so a cut here would have given 4 pieces.
        board.send(11, {450, 100}, PointPress, GesturePalm);
        board.send(11, {450, 100}, PointRelease, GesturePalm);
        QCOMPARE(board.pieces(), 3);
        QVERIFY(board->getScene()->getErasedPath().isEmpty());
    }

    void aHandOfSeveralContactsErasesOnce()
    {
        InkedBoard board;
        const int resting = board.cursors();
        board.send(11, {300, 100}, PointPress, GesturePalm);
        board.send(12, {330, 130}, PointPress, GesturePalm);
        board.send(13, {280, 150}, PointPress, GesturePalm);
        // Three contacts close together share one outline, because they are one hand.
        QCOMPARE(board.cursors(), resting + 1);
        // Lifting two contacts, the first one among them, must not end the erase while the third
        // is still down.
        board.send(13, {280, 150}, PointRelease, GesturePalm);
        board.send(11, {300, 100}, PointRelease, GesturePalm);
        // The rest of the hand goes on.
        board.send(12, {330, 300}, PointMove, GesturePalm);
        // The hand travels at y 300, clear of the line, and comes back up at x 600. That makes a
        // second cut apart from the one at x 300, hence 3 pieces.
        board.send(12, {600, 300}, PointMove, GesturePalm);
        board.send(12, {600, 100}, PointMove, GesturePalm);
        board.send(12, {600, 100}, PointRelease, GesturePalm);
        QCOMPARE(board.pieces(), 3);
        QVERIFY(board->getScene()->getErasedPath().isEmpty());
        // Both cuts belong to the same erase, so a single undo brings the whole line back.
        board->slotUndo();
        QCOMPARE(board.pieces(), 1);
    }

    void aPageTurnKeepsWhatIsDone()
    {
        InkedBoard board;
        board.send(11, {300, 100}, PointPress, GesturePalm);
        board.send(12, {100, 300}, PointPress, GesturePen);
        board.send(12, {200, 300}, PointMove, GesturePen);
        // A palm is erasing and a pen is drawing when the page turns. Both are completed and not
        // dropped: two halves of the line and the new stroke make 3.
        board->turnToPage(1, true, false);
        QCOMPARE(board.pieces(), 3);
        const QRectF place = board->getScene()->itemsBoundingRect();
        // The turn has ended both contacts. Their late moves and releases may change neither the
        // number of shapes nor the area they cover.
        board.send(12, {300, 300}, PointMove, GesturePen);
        board.send(11, {700, 100}, PointMove, GesturePalm);
        board.send(11, {700, 100}, PointRelease, GesturePalm);
        board.send(12, {300, 300}, PointRelease, GesturePen);
        QCOMPARE(board.pieces(), 3);
        QCOMPARE(board->getScene()->itemsBoundingRect(), place);
    }

    /** With an eraser in hand its outline is all that shows where the pointer is. */
    void undoLeavesTheRestingEraserVisible()
    {
        InkedBoard board;
        // The pointer is placed over the board before the eraser is chosen, so that there is a
        // place at which to show the outline.
        QCursor::setPos(board->viewport()->mapToGlobal({300, 200}));
        const BoardToolEraser eraser(EraserSmall);
        board->setBoardToolNew(&eraser);
        // Unlike cursors(), this asks for visibility too; an outline that exists but is hidden
        // would not help the user.
        const auto isShown = [&board] {
            const auto widgets = board->viewport()->findChildren<QWidget *>();
            return std::any_of(widgets.begin(), widgets.end(), [](const QWidget *widget) {
                return widget->inherits("QSvgWidget") && widget->isVisible();
            });
        };
        QVERIFY(isShown());
        board->slotUndo();
        QVERIFY(isShown());
    }

    void anotherToolEndsTheErase()
    {
        InkedBoard board;
        const BoardToolEraser eraser(EraserMiddle);
        board->setBoardToolNew(&eraser);
        board.send(11, {300, 100}, PointPress, GesturePen);
        const BoardToolPen pen(ShapeStroke, 8, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        // Changing the tool drops the unfinished erase, where a page turn would complete it. The
        // release that comes later belongs to no erase, so the line is still whole.
        QVERIFY(board->getScene()->getErasedPath().isEmpty());
        board.send(11, {300, 100}, PointRelease, GesturePen);
        QCOMPARE(board.pieces(), 1);
    }
};

QTEST_MAIN(InputEraserTest)
#include "tst_inputmngr_eraser.moc"
