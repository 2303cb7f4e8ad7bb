/*
 * Drives whole painter boards with pointer events, tools, page turns and resizes, and checks the
 * ink, mode, cursor and view that result. Each test builds its own board, usually hands it a tool
 * with setBoardToolNew and then presses, moves and releases. The item sequence and the stylus
 * instance belong to the process and outlive a board, so the id test counts from the value it
 * finds. Several tests interrupt a board in the middle of something: a stroke, a held stylus
 * button, a temporary selection or a page turn.
 */
#include "boardtest.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/vividipen.h"
#include "ZelUtils/functiontest.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelpainterhelper.h"
#include "zelx/zelxshape.h"

#include <QDir>
#include <QtTest>

#include <memory>

using ToolPtr = std::shared_ptr<BoardToolBase>;
// QTest can only carry registered types in a data column. The shared pointer keeps the tool alive
// in its row and deletes it as the concrete class it was created with.
Q_DECLARE_METATYPE(ToolPtr)

namespace {

BoardToolPen redPen()
{
    return BoardToolPen(ShapeStroke, 8, QColor("#F33B1F"), LineDashed);
}

int threadCount()
{
    // Linux lists one directory here for each thread of the process. Where the path does not exist
    // the list is empty and the count 0.
    return QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot).size();
}

} // namespace

class TestZelPainter : public QObject
{
    Q_OBJECT

private slots:
    void pointerLeavesInk();
    void strokeAndUndoRepaintOnlyTheirPlace();
    void closingLeavesNothing();
    void boardClosesRightAfterItWentOffline();
    void boardWithoutSceneDoesNothing();
    void idsNeverCollide();
    void toolSetsModeCursorAndPen_data();
    void toolSetsModeCursorAndPen();
    void equalToolChangesNothing();
    void penInHandTakesNewValues();
    void penButtonGivesToolBack();
    void withoutAuthorityNothingIsDrawn();
    void tapBesideTemporarySelectionDrawsNothing();
    void clearLeavesThePenInHand();
    void eraserShowsUnderARestingPointer();
    void automationDrawsWherePointerDraws();
    void visibleRectOnLaterPage();
    void pageFillsWidgetAfterEveryResize();
};

void TestZelPainter::pointerLeavesInk()
{
    const ShownBoard board;
    const BoardToolPen pen(ShapeStroke, 8, Qt::red, LineSolid);
    board->setBoardToolNew(&pen);
    board.press({100, 100});
    for (int x = 100; x <= 600; x += 10)
        board.move({x, 100});
    // The ink must be on screen while the pen is still down, not only once the stroke is finished.
    // The same pixel is read again after the release.
    QCOMPARE(board->grab().toImage().pixelColor(200, 100), QColor(Qt::red));
    board.release({600, 100});
    QCOMPARE(board->grab().toImage().pixelColor(200, 100), QColor(Qt::red));
    QCOMPARE(board->getScene()->getAllShapes().size(), 1);
}

void TestZelPainter::strokeAndUndoRepaintOnlyTheirPlace()
{
    /** The largest area that one paint event asked for. */
    class PaintWatcher : public QObject
    {
    public:
        int area = 0;

    private:
        bool eventFilter(QObject *, QEvent *event) override
        {
            if (event->type() == QEvent::Paint) {
                const QSize size = static_cast<QPaintEvent *>(event)->region().boundingRect().size();
                area = qMax(area, size.width() * size.height());
            }
            // False passes the event on, so the viewport still paints itself.
            return false;
        }
    };

    const ShownBoard board;
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    board.press({100, 100});
    // The first exposure paints the whole window. It has to be over before the watcher is
    // installed, or it would count as the largest area.
    QVERIFY(QTest::qWaitForWindowExposed(board.get()));
    QCoreApplication::processEvents();
    PaintWatcher watcher;
    // A graphics view gets its paint events on the viewport, not on the view itself.
    board->viewport()->installEventFilter(&watcher);
    for (int x = 100; x <= 1100; x += 20) {
        // The height swings between 120 and 100 from step to step, so each move adds a short
        // slanted piece.
        board.move({x, 100 + x % 40});
        QCoreApplication::processEvents();
    }
    // The limit is a tenth of the view, 1280 * 590 / 10 = 75520 pixels. An area of 0 fails too, as
    // it would mean that nothing was painted.
    const auto isSmall = [&watcher] { return watcher.area > 0 && watcher.area < 1280 * 590 / 10; };
    QVERIFY2(isSmall(), qPrintable(QString::number(watcher.area)));

    board.release({1100, 100});
    // A second, small stroke is what undo takes away and redo brings back, at a place apart from
    // the long one.
    board.drag({{100, 300}, {200, 340}});
    for (const auto step : {&ZelPainter::slotUndo, &ZelPainter::slotRedo}) {
        // Repaints left over from the step before run out here, so they are not charged to this
        // one.
        QTest::qWait(50);
        watcher.area = 0;
        (board.get()->*step)();
        QTRY_VERIFY(watcher.area > 0);
        QVERIFY2(isSmall(), qPrintable(QString::number(watcher.area)));
    }
}

void TestZelPainter::closingLeavesNothing()
{
    // The first board starts what stays for the process.
    std::make_unique<ShownBoard>();
    // Counted after the first board has come and gone, so threads that stay for the process are
    // already in the number.
    const int threads = threadCount();
    const BoardToolPen pen = redPen();
    for (const char *name : {"", "bb", "small"}) {
        auto board = std::make_unique<ShownBoard>(name);
        // The pointer turns null with the scene, which proves below that the board took its scene
        // along.
        const QPointer<ZelGraphicsScene> scene = (*board)->getScene();
        (*board)->setBoardToolNew(&pen);
        board->drag({{100, 100}, {200, 150}, {300, 100}});
        // Closed in the middle of the next stroke.
        board->press({100, 200});
        board->move({200, 250});
        board.reset();
        QVERIFY(!scene);
        // A thread may need a moment to end after its board is gone, so the count is polled.
        QTRY_VERIFY(threadCount() <= threads);
    }
}

/** What its receiver still has to say reaches a scene without a view. */
void TestZelPainter::boardClosesRightAfterItWentOffline()
{
    auto board = std::make_unique<ZelPainter>(nullptr, 1280, 590, 1, ResizeFit, false, 1);
    board->initName("bb", BoardClassroom, true);
    board->setIsOnline(false);
    // Sleeping does not run this thread's event loop. What is queued for it meanwhile is delivered
    // by processEvents, after the board is gone. The test passes if that does no harm.
    QThread::msleep(50);
    board.reset();
    QCoreApplication::processEvents();
}

void TestZelPainter::boardWithoutSceneDoesNothing()
{
    // Declared before the board, so it is destroyed after it.
    std::unique_ptr<ZelGraphicsScene> scene;
    const ShownBoard board;
    // The test takes the scene over, as the board is about to be left without one.
    scene.reset(board->getScene());
    scene->destoryObj();
    board->setScene(nullptr);
    // From here each call meets a null scene and has to return without using it. The getters at
    // the end must answer with empty or false.
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    board->setPainterEnable(true);
    board.drag({{100, 100}, {200, 150}});
    board->resize(640, 295);
    board->turnToNextPage();
    board->gotoNextStep();
    board->slotUndo();
    board->clearRequested();
    board->setVisibleSceneRect(QRectF(0, 0, 10, 10), true);
    QVERIFY(board->isEmpty());
    QVERIFY(!board->getHasAuthority());
    QVERIFY(board->getName().isEmpty());
}

void TestZelPainter::idsNeverCollide()
{
    const ShownBoard first("bb");
    const ShownBoard second("small");
    // Earlier tests may have used up numbers, so everything is measured from the current one. The
    // second board goes on where the first stopped, which shows one sequence for both.
    const quint64 start = first->getCurrentItemSequence();
    QCOMPARE(first->createNewItemId().sequence(), start + 1);
    QCOMPARE(second->createNewItemId().sequence(), start + 2);

    // A document brings ids of its own; what is drawn next comes after them.
    first->setCurrentItemBaseId(start + 100);
    // The argument counts from the base: 100 + 20 = 120, then 100 + 5 = 105.
    QCOMPARE(first->createNewItemId(20).sequence(), start + 120);
    QCOMPARE(first->createNewItemId(5).sequence(), start + 105);
    // A lower value does not turn the sequence back. The highest number given out was start + 120,
    // so the next is start + 121.
    second->setCurrentItemId(start + 50);
    QCOMPARE(second->createNewItemId().sequence(), start + 121);
}

void TestZelPainter::toolSetsModeCursorAndPen_data()
{
    QTest::addColumn<ToolPtr>("tool");
    QTest::addColumn<int>("mode");
    QTest::addColumn<int>("shape");
    QTest::addColumn<QPoint>("hotSpot");
    QTest::addColumn<int>("cursor");
    // A default QPoint is (0, 0), the hot spot expected of the cursors that are no bitmaps.
    const QPoint none;
    QTest::newRow("pen") << ToolPtr(new BoardToolPen(redPen())) << 2 << 0 << QPoint(8, 8) << int(Qt::BitmapCursor);
    QTest::newRow("line") << ToolPtr(new BoardToolPen(ShapeLine, 2, Qt::white, LineSolid)) << 2 << 7 << QPoint(8, 8)
                          << int(Qt::BitmapCursor);
    QTest::newRow("highlighter") << ToolPtr(new BoardToolPen(ShapeHighlighter, 12, Qt::white, LineSolid)) << 2 << 15
                                 << QPoint(8, 8) << int(Qt::BitmapCursor);
    QTest::newRow("text") << ToolPtr(new BoardToolText(24, Qt::black)) << 3 << 3 << none << int(Qt::IBeamCursor);
    QTest::newRow("eraser") << ToolPtr(new BoardToolEraser(EraserLarge)) << 4 << 0 << none << int(Qt::BlankCursor);
    QTest::newRow("select") << ToolPtr(new BoardToolBase(ZelPainterBase::ModeSelect)) << 1 << 0 << QPoint(6, 1)
                            << int(Qt::BitmapCursor);
    // Both homework tools give mode 6, and the grade decides the shape: 210 for this one, 4 for
    // the next.
    QTest::newRow("sticker") << ToolPtr(new BoardToolHomework(GradeGood)) << 6 << 210 << none
                             << int(Qt::PointingHandCursor);
    QTest::newRow("mark") << ToolPtr(new BoardToolHomework(GradeBad)) << 6 << 4 << none << int(Qt::PointingHandCursor);
}

void TestZelPainter::toolSetsModeCursorAndPen()
{
    QFETCH(ToolPtr, tool);
    const ShownBoard board;
    board->setBoardToolNew(tool.get());
    // QTEST compares with the named column of the current row, and the casts match the int
    // columns.
    QTEST(int(board->getPaintMode()), "mode");
    QTEST(int(board->getShapeType()), "shape");
    QTEST(int(board->viewport()->cursor().shape()), "cursor");
    QTEST(board->viewport()->cursor().hotSpot(), "hotSpot");
    const PaintParam *param = board->getPaintParam();
    // The conversions tell the kinds of tools apart by giving null for the wrong one. A tool that
    // fits none of them is checked by its table row alone.
    if (const BoardToolPen *pen = tool->toBoardToolPen()) {
        QCOMPARE(param->getLineWidth(), pen->getToolSize());
        QCOMPARE(param->getLineColor(), pen->getToolColor());
        QCOMPARE(param->getLineStyle(), pen->getLineStyle());
        QVERIFY(board->getCurrentDrawTool()->equal(pen));
    } else if (const BoardToolText *text = tool->toBoardToolText()) {
        QCOMPARE(param->getTextFontSize(), text->getToolSize());
        QCOMPARE(param->getTextColor(), text->getToolColor());
    } else if (const BoardToolEraser *eraser = tool->toBoardToolEraser()) {
        QCOMPARE(param->getEraserType(), eraser->getEraserType());
    }
}

void TestZelPainter::equalToolChangesNothing()
{
    const ShownBoard board;
    QSignalSpy told(board.get(), &ZelPainter::boardToolNewChanged);
    const BoardToolPen pen = redPen();
    bool changed = false;
    board->setBoardToolNew(&pen, false, &changed);
    QVERIFY(changed);
    QCOMPARE(told.count(), 1);
    // The flag is still true from the first call, so this one has to write false and not just
    // leave it alone. Nor may it send the signal again.
    board->setBoardToolNew(&pen, false, &changed);
    QVERIFY(!changed);
    QCOMPARE(told.count(), 1);
}

void TestZelPainter::penInHandTakesNewValues()
{
    const ShownBoard board;
    // Draws a bent stroke and describes the newest item as type, width and colour. It relies on
    // getAllShapes listing the newest item last.
    const auto drawn = [&board](int y) {
        board.drag({{100, y}, {200, y + 30}, {300, y}});
        const ZelXShape *item = board->getScene()->getAllShapes().constLast();
        return QString("%1 %2 %3").arg(item->getType()).arg(item->getPenWidth()).arg(item->getLineColor().name());
    };
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    QCOMPARE(drawn(100), "0 8 #f33b1f");
    board->setLineParameter(4, Qt::blue);
    QCOMPARE(drawn(200), "0 4 #0000ff");
    // This call also replaces the shape, so the type goes from 0 to 1 along with width and colour.
    board->setLineParam({ShapeRectangle, Qt::green, 2, LineSolid}, false);
    QCOMPARE(drawn(300), "1 2 #00ff00");
    // The old pen is another one by now.
    board->setBoardToolNew(&pen);
    QCOMPARE(drawn(400), "0 8 #f33b1f");
}

void TestZelPainter::penButtonGivesToolBack()
{
    const ShownBoard board;
    board->initName("bb", BoardClassroom, false);
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    VividiPen *stylus = VividiPen::instance();
    // The board listens to the one stylus of the process, so its signals stand in for the real
    // button.
    emit stylus->buttonMotionPressed();
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModeView);
    // While the button is held the board only views, but the pen stays on record as the selected
    // tool.
    QVERIFY(board->getBoardToolNewSelected()->equal(&pen));
    // A second press without a release, as when the stylus leaves the panel.
    emit stylus->buttonMotionPressed();
    // One release must be enough after two presses. The second press finds the board in view mode
    // and may not keep that as the tool to return to.
    emit stylus->buttonMotionRelease();
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModePen);
    QVERIFY(board->getBoardToolNew()->equal(&pen));

    // A tool picked while the button is held is the one in hand afterwards.
    emit stylus->buttonMotionPressed();
    const BoardToolText text(24, Qt::black);
    board->setBoardToolNew(&text);
    // Picking a tool does not end the hold: the text tool waits until the button is let go.
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModeView);
    emit stylus->buttonMotionRelease();
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModeText);
    QVERIFY(board->getBoardToolNew()->equal(&text));
}

void TestZelPainter::withoutAuthorityNothingIsDrawn()
{
    const ShownBoard board;
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    board->setPainterEnable(false);
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModeView);
    // Setting a tool must not bring the pen back by a side door while the board is disabled.
    board->setBoardToolNew(&pen);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    QVERIFY(board->isEmpty());
    // No tool is set again after this, so enabling alone has to make the pen draw.
    board->setPainterEnable(true);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    QVERIFY(!board->isEmpty());
}

void TestZelPainter::tapBesideTemporarySelectionDrawsNothing()
{
    const ShownBoard board;
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    SelectedManager *selected = board->getSceneCtl()->getSelectedManager();
    // Puts the board into a selection that the next press may end, with the pen waiting behind it.
    const auto selectForTheMoment = [&] {
        selected->setSelectionPending(true);
        board->setInputMode(ZelPainterBase::ModeSelect);
    };

    selectForTheMoment();
    // The pointer moves only 2 pixels across and 1 down, which counts as a tap. It ends the
    // selection and gives the pen back but leaves no ink.
    board.drag({{100, 100}, {102, 101}});
    QVERIFY(!selected->isSelectionPending());
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModePen);
    QVERIFY(board->isEmpty());

    selectForTheMoment();
    // This begins like the tap but goes on to x 180, so it must become a stroke of the pen.
    board.drag({{100, 100}, {102, 101}, {140, 120}, {180, 100}});
    QCOMPARE(board->getScene()->getAllShapes().size(), 1);
    // The next stroke has nothing to do with the selection any more, however short it is.
    board.drag({{300, 300}, {301, 300}});
    QCOMPARE(board->getScene()->getAllShapes().size(), 2);
}

void TestZelPainter::clearLeavesThePenInHand()
{
    const ShownBoard board;
    const BoardToolPen pen = redPen();
    board->setBoardToolNew(&pen);
    // As after a recognised shape.
    board->getSceneCtl()->getSelectedManager()->setSelectionPending(true);
    board->setInputMode(ZelPainterBase::ModeSelect);
    // Clearing everything is an act and not a tool to hold. Afterwards the pen is back, not the
    // eraser and not the selection.
    const BoardToolEraser clear(EraserClearAll);
    board->setBoardToolNew(&clear);
    QCOMPARE(board->getPaintMode(), ZelPainterBase::ModePen);
    QVERIFY(board->getBoardToolNew()->equal(&pen));
}

void TestZelPainter::eraserShowsUnderARestingPointer()
{
    const ShownBoard board;
    QVERIFY(QTest::qWaitForWindowExposed(board.get()));
    const QPoint place(300, 200);
    // The pointer is in place before the eraser is chosen and does not move again. The outline
    // must therefore appear from the tool change alone.
    QCursor::setPos(board->mapToGlobal(place));
    board.move(place);
    const BoardToolEraser eraser(EraserLarge);
    board->setBoardToolNew(&eraser);
    // This takes the first child widget of the viewport for the outline, so another widget placed
    // there could be found instead.
    const auto *outline = board->viewport()->findChild<QWidget *>();
    QVERIFY(outline && outline->isVisible());
    QVERIFY(outline->geometry().contains(place));
    // Losing the keyboard focus must not hide the outline while the pointer still rests on the
    // board.
    board->clearFocus();
    QVERIFY(outline->isVisible());
}

void TestZelPainter::automationDrawsWherePointerDraws()
{
    const ShownBoard board;
    const BoardToolPen pen(ShapeLine, 2, Qt::white, LineSolid);
    board->setBoardToolNew(&pen);
    board.drag({{100, 100}, {200, 150}, {300, 200}});
    const auto run = [&board](const QString &command, const QPoint &point) {
        // The commands take screen positions, so the same board points are mapped before they are
        // sent. Both lines then have to cover the same scene rect.
        const QPoint global = board->mapToGlobal(point);
        RunFunctionTest("ZelPainterModule", command, {{"pos_x", global.x()}, {"pos_y", global.y()}}, board.get());
    };
    run("MousePress", {100, 100});
    run("MouseMove", {200, 150});
    run("MouseRelease", {300, 200});
    const QList<ZelXShape *> lines = board->getScene()->getAllShapes();
    QCOMPARE(lines.size(), 2);
    QCOMPARE(lines.first()->getSceneRect(), lines.last()->getSceneRect());
}

void TestZelPainter::visibleRectOnLaterPage()
{
    const ShownBoard board;
    board->turnToPage(2, false, false);
    // The rect is given relative to the current page. Page 2 starts at 2 * 590 = 1180, so a y of
    // 20 becomes 1200 in the scene.
    board->setVisibleSceneRect(QRectF(10, 20, 400, 300), true);
    QCOMPARE(board->getVisibleSceneRect(), QRectF(10, 2 * 590 + 20, 400, 300));

    // It goes along when the page turns, and a host may set it again before the page is there.
    board->turnToPage(1, false, false);
    // The offset within the page stays: page 1 starts at 590, which gives 610.
    QCOMPARE(board->getVisibleSceneRect(), QRectF(10, 590 + 20, 400, 300));
    board->turnToPage(0, false, true);
    board->setVisibleSceneRect(QRectF(10, 20, 400, 300), true);
    // The turn to page 0 may still be running, so the rect is awaited. It must end at the place
    // set last.
    QTRY_COMPARE(board->getVisibleSceneRect(), QRectF(10, 20, 400, 300));
}

void TestZelPainter::pageFillsWidgetAfterEveryResize()
{
    const ShownBoard board;
    board->turnToPage(1, false, false);
    // The first size halves only the width, so the two directions scale apart; the last is 1.5
    // times 1280 by 590. The empty sizes between them give nothing to measure but must not spoil
    // what follows.
    for (const QSize size : {QSize(640, 590), QSize(0, 0), QSize(1, 0), QSize(1920, 885)}) {
        board->resize(size);
        if (size.isEmpty())
            continue;
        // Page 1 reaches from y 590 to 1180, and its corners must lie on the corners of the widget
        // whatever its shape.
        QCOMPARE(board->mapToScene(0, 0), QPointF(0, 590));
        QCOMPARE(board->mapToScene(QPoint(size.width(), size.height())), QPointF(1280, 1180));
    }
}

QTEST_MAIN(TestZelPainter)
#include "tst_zelpainter.moc"
