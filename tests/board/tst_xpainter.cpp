/*
 * Drives ZelXPainter boards as a user and a host program would, and checks tools, selection, undo,
 * documents, page turning and shared drawing. Strokes are made with simulated drags, and the
 * results are read from the board's scene. Tests with several boards join them through Relay,
 * which passes each record sent by one board to all of them by way of the event loop. Results on
 * another board therefore arrive later and are awaited with the QTRY macros, while a board's own
 * changes can mostly be checked at once. Some tests put a classic board beside the new one to
 * compare the two kinds or pass files between them.
 */
#include "boardtest.h"

#include "LinkEngine/model.h"
#include "ZelBaseSupport/ZelNicknameMngr.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "ZelUtils/zelsettings.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"
#include "zelxpaintertool.h"

#include <QDir>
#include <QTemporaryDir>
#include <QtTest>

#include <memory>

using namespace ZelPainterBase;
using ToolPtr = std::shared_ptr<BoardToolBase>;
// Lets QTest keep the shared pointer in a table column and hand it back through QFETCH. The macro
// has to stand outside any namespace.
Q_DECLARE_METATYPE(ToolPtr)

namespace {

const BoardToolPen redPen(ShapeStroke, 8, QColor("#F33B1F"), LineSolid);

// Describes each shape by id, rounded rectangle and line colour, in scene order. Two boards give
// equal lists only if they hold the same items in the same order, while differences too small to
// change the rounded numbers do not matter.
QStringList contentOf(ZelGraphicsView *board)
{
    QStringList lines;
    for (ZelXShape *shape : board->getScene()->getAllShapes()) {
        const QRectF rect = shape->getSceneRect();
        lines.append(QStringLiteral("%1 at %2,%3 %4x%5 in %6")
                         .arg(shape->getItemId().toString())
                         .arg(qRound(rect.x()))
                         .arg(qRound(rect.y()))
                         .arg(qRound(rect.width()))
                         .arg(qRound(rect.height()))
                         .arg(shape->getLineColor().name()));
    }
    return lines;
}

/** A network of the host's own, for boards whose services it has taken away. Everybody gets everything at once. */
class Relay
{
public:
    // Replays the kept records first and connects the board last, so nothing it might send during
    // the replay is passed on. The board must have its user id before the first record arrives.
    void join(const ShownXBoard &board, quint64 userId)
    {
        ZelXPainter *widget = board.get();
        widget->setInterfaceMngr(nullptr);
        widget->setUid(userId);
        // The third argument is false for old records and true for live ones further down. The
        // original sender goes along, so a late board learns who drew what.
        for (const Unit &unit : m_kept)
            widget->receiveData(widget->getBoardMoleName(), unit.record, false, unit.sender);
        widget->onFinshCopyCommandData();
        m_boards.append(widget);
        QObject::connect(widget, &ZelXPainter::sendData, &m_context,
                         [this, userId](const QString &, QByteArray record) {
                             // An empty record wipes the history, so a board that joins later
                             // replays only what came after it.
                             m_kept = record.isEmpty() ? QVector<Unit>() : m_kept + QVector<Unit>{{userId, record}};
                             for (const QPointer<ZelXPainter> &board : qAsConst(m_boards)) {
                                 // Delivery waits for the event loop, so no board receives data
                                 // while the sender is still inside its signal. The sender is in
                                 // the list too and gets its own record back. With the board as
                                 // the timer's context, a delivery is dropped if the board is
                                 // destroyed first.
                                 const auto deliver = [board, record, userId] {
                                     board->receiveData(board->getBoardMoleName(), record, true, userId);
                                 };
                                 if (board)
                                     QTimer::singleShot(0, board, deliver);
                             }
                         });
    }

private:
    // One record as it was sent, with the user it came from, since the bytes are replayed long
    // after the signal has passed.
    struct Unit
    {
        quint64 sender;
        QByteArray record;
    };

    QVector<Unit> m_kept;
    // Boards may be destroyed before the relay, as a board declared after it in a test is. The
    // pointers then become null and are skipped.
    QList<QPointer<ZelXPainter>> m_boards;
    // Receiver of all connections. When the relay is destroyed they end with it, so the lambda
    // cannot run with a dangling this.
    QObject m_context;
};

void enter(Model &model, quint64 uid, const QString &name, User::Role role)
{
    User user;
    user.name = name;
    user.roles = role;
    model.setUser(uid, user);
}

} // namespace

class TestXPainter : public QObject
{
    Q_OBJECT

private slots:
    void init();

    void toolsAndTheirModes_data();
    void toolsAndTheirModes();
    void clearAllLeavesThePenInHand();
    void boardTakesThePenItself();
    void wholeToolComesBack();
    void lassoSelectsAgainAndAgain();
    void pastedItemsAreSelected();
    void undoInTheLastBoardsOfBothKinds();
    void curveSettings();

    void boardsOverAnotherNetwork();
    void strokeUnderAChangeIsWhole_data();
    void strokeUnderAChangeIsWhole();
    void silentDocumentLeavesNothingToUndo();
    void documentsGoBothWays();

    void pageKeysTurnWholePages_data();
    void pageKeysTurnWholePages();
    void studentsTurnOnlyTheirOwnPage();
    void circlesStayRound();
    void useDecidesWhoMarks();
    void clearKeyWorksTwice();
    void namesFromThreePeopleOn();
};

// Runs before each test. The settings are shared by the whole process, and
// lassoSelectsAgainAndAgain changes SelectType, so both start from known values here.
void TestXPainter::init()
{
    ZelSettings::instance()->setSetting("SelectType", 0);
    ZelSettings::instance()->setSetting("Blackboard/ClearDirectly", true);
}

// Each row gives a tool and what four getters must report for it: the mode seen by the host, the
// board's own mode, the input mode and the cursor.
void TestXPainter::toolsAndTheirModes_data()
{
    QTest::addColumn<ToolPtr>("tool");
    QTest::addColumn<int>("hostMode");
    QTest::addColumn<int>("boardMode");
    QTest::addColumn<int>("inputMode");
    QTest::addColumn<int>("cursor");
    // The shared pointer takes over the tool created in the row and keeps it alive as long as the
    // table needs it.
    const auto row = [](const char *name, BoardToolBase *tool, int host, int board, int input, int cursor) {
        QTest::newRow(name) << ToolPtr(tool) << host << board << input << cursor;
    };
    row("pen", new BoardToolPen(redPen), 2, 2, 2, Qt::BitmapCursor);
    row("text", new BoardToolText(24, Qt::black), 3, 3, 3, Qt::IBeamCursor);
    row("eraser", new BoardToolEraser(EraserMiddle), 4, 4, 4, Qt::BlankCursor);
    row("selection", new BoardToolBase(ModeSelect), 1, 1, 1, Qt::BitmapCursor);
    // The lasso has a mode of its own but takes input as selection does, hence 8, 8 and 1.
    row("lasso", new BoardToolBase(ModeLasso), 8, 8, 1, Qt::BitmapCursor);
    // The four marks look alike to the host and to the input, which both report 6. Only the
    // board's own mode tells them apart.
    row("right", new BoardToolHomework(GradeRight), 6, ModeMarkRight, 6, Qt::PointingHandCursor);
    row("wrong", new BoardToolHomework(GradeWrong), 6, ModeMarkWrong, 6, Qt::PointingHandCursor);
    row("half right", new BoardToolHomework(GradeHalfRight), 6, ModeMarkHalfRight, 6, Qt::PointingHandCursor);
    row("trophy", new BoardToolHomework(GradeGood), 6, ModeMarkTrophy, 6, Qt::PointingHandCursor);
}

void TestXPainter::toolsAndTheirModes()
{
    QFETCH(ToolPtr, tool);
    const ShownXBoard board;
    QSignalSpy told(board.get(), &ZelXPainter::boardToolNewChanged);
    // QTEST compares with the named column of the current row, so the same checks serve after
    // choosing the tool and after coming back to it.
    const auto compare = [&] {
        QTEST(int(board->getPaintMode()), "hostMode");
        QTEST(int(board->getCurrentPaintMode()), "boardMode");
        QTEST(int(board->inputMode()), "inputMode");
        QTEST(int(board->viewport()->cursor().shape()), "cursor");
        QVERIFY(board->getBoardToolNew()->equal(tool.get()));
    };
    board->setBoardToolNew(tool.get());
    compare();
    QVERIFY(told.count() > 0);

    told.clear();
    // An equal tool is no change, so hosts that set the tool in answer to the signal do not start
    // a loop.
    board->setBoardToolNew(tool.get());
    QCOMPARE(told.count(), 0);

    // The base's mode alone brings the same tool back.
    QFETCH(int, boardMode);
    board->setCurrentPaintMode(ModeView);
    QCOMPARE(board->getPaintMode(), ModeView);
    board->setCurrentPaintMode(PaintMode(boardMode));
    compare();

    board->setPainterEnable(false);
    QCOMPARE(board->getPaintMode(), ModeView);
}

void TestXPainter::clearAllLeavesThePenInHand()
{
    const ShownXBoard board;
    const BoardToolPen highlighter(ShapeHighlighter, 8, Qt::yellow, LineSolid);
    const BoardToolEraser eraser(EraserSmall);
    const BoardToolEraser clearAll(EraserClearAll);
    board->setBoardToolNew(&highlighter);
    // Clears once with the highlighter in hand and once with the eraser. Both times the
    // highlighter must come back, because clearing returns to the last pen and not to the last
    // tool.
    for (const BoardToolBase *tool : std::initializer_list<const BoardToolBase *>{&highlighter, &eraser}) {
        board.drag({{100, 100}, {200, 150}, {300, 100}});
        // Exactly one shape in the second round also shows that the first clear left nothing
        // behind and that the returned pen really draws.
        QCOMPARE(board->getScene()->getAllShapes().size(), 1);
        board->setBoardToolNew(tool);
        board->setBoardToolNew(&clearAll);
        QVERIFY(board->isEmpty());
        QCOMPARE(board->getPaintMode(), ModePen);
        QVERIFY(board->getBoardToolNew()->equal(&highlighter));
    }
    board->setBoardToolNew(&redPen);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    QCOMPARE(board->getScene()->getAllShapes().size(), 1);
}

void TestXPainter::boardTakesThePenItself()
{
    const ShownXBoard board;
    QVERIFY(BoardToolBase(ModeView).equal(board->getBoardToolNew()));
    // Size and colour are given before there is any pen. They have to be kept until ModePen asks
    // for one, which is then built from them.
    board->setLineParameter(8, Qt::red);
    board->setCurrentPaintMode(ModePen);
    QVERIFY(board->getBoardToolNew());
    const BoardToolPen *pen = board->getBoardToolNew()->toBoardToolPen();
    QVERIFY(pen && pen->getToolSize() == 8 && pen->getToolColor() == QColor(Qt::red));

    // Text and eraser leave the pen as it was.
    const BoardToolPen line(ShapeLine, 4, Qt::white, LineDashed);
    board->setBoardToolNew(&line);
    const BoardToolText text(24, Qt::black);
    board->setBoardToolNew(&text);
    // Two ways back to the pen are tried: switching to the draw mode, and fetching the draw tool
    // to set it like any other.
    board->setCurrentDrawMode();
    QVERIFY(board->getBoardToolNew()->equal(&line));
    board->setBoardToolNew(&text);
    board->setBoardToolNew(board->getCurrentDrawTool());
    QVERIFY(board->getBoardToolNew()->equal(&line));

    // The next pen waits until the board goes back to one.
    BoardToolPen next = redPen;
    // Only stores the pen for later. The tool in hand stays the line, so the first stroke has its
    // colour and the second, after text and back, has the colour of next.
    board->setCurrentDrawTool(&next);
    board->setBoardToolNew(&line);
    // Draws one stroke at the given height and returns its colour. It relies on new shapes being
    // added at the end of the list.
    const auto colourOfAStroke = [&board](int y) {
        board.drag({{100, y}, {200, y + 30}, {300, y}});
        return board->getScene()->getAllShapes().constLast()->getLineColor();
    };
    QCOMPARE(colourOfAStroke(100), line.getToolColor());
    board->getScene()->deleteAllPermanently(true);
    board->setBoardToolNew(&text);
    board->setCurrentDrawMode();
    QVERIFY(board->getBoardToolNew()->equal(&next));
    QCOMPARE(colourOfAStroke(200), next.getToolColor());
}

void TestXPainter::wholeToolComesBack()
{
    const ShownXBoard board;
    const ShownXBoard other("other", 2);
    board->setBoardToolNew(&redPen);
    board->setEraserParam(QSizeF(42, 63));
    board->setTextParam(TextParam(Qt::green, 36));
    // A copy, because the board's current tool changes as soon as the eraser is set below.
    const auto kept = std::make_unique<ZelXPainterTool>(*board->getCurrentTool());
    const BoardToolEraser eraser(EraserSmall);
    // The second board never had this pen, eraser size or text setting, so all of them must come
    // from the kept tool alone.
    for (ZelXPainter *widget : {board.get(), other.get()}) {
        widget->setBoardToolNew(&eraser);
        widget->updateCurrentTool(kept.get());
        QCOMPARE(widget->getPaintMode(), ModePen);
        QVERIFY(widget->getBoardToolNew()->equal(&redPen));
        QCOMPARE(widget->getEraserParam(), QSizeF(42, 63));
        QCOMPARE(widget->getTextColor(), QColor(Qt::green));
        QCOMPARE(widget->getTextSize(), 36);
    }
    other.drag({{100, 100}, {200, 150}, {300, 100}});
    QCOMPARE(other->getScene()->getAllShapes().constFirst()->getLineColor(), redPen.getToolColor());

    // A type with no size of its own leaves the eraser at 42 by 63.
    const BoardToolEraser unknown(EraserType(7));
    board->setBoardToolNew(&unknown);
    QCOMPARE(board->getEraserParam(), QSizeF(42, 63));
    delete board->getCurrentTool(); // some hosts do
}

void TestXPainter::lassoSelectsAgainAndAgain()
{
    const ShownXBoard board;
    board->setBoardToolNew(&redPen);
    board.drag({{100, 100}, {200, 100}, {300, 100}});
    // With 1 the switch chooses the lasso instead of the plain selection. The second call of the
    // same slot goes back to viewing.
    ZelSettings::instance()->setSetting("SelectType", 1);
    board->slotSwitchSelectAndViewMode();
    QCOMPARE(board->getPaintMode(), ModeLasso);
    for (int i = 0; i < 2; ++i) {
        // A drag with a single point is a click. This one hits the stroke, the next one hits empty
        // board and drops the selection, and the second round shows that the lasso is still in use
        // after that.
        board.drag({{200, 100}});
        QCOMPARE(board->getSceneCtl()->getSelectedData().size(), 1);
        board.drag({{600, 400}});
        QVERIFY(board->getSceneCtl()->getSelectedData().isEmpty());
    }
    board->slotSwitchSelectAndViewMode();
    QCOMPARE(board->getPaintMode(), ModeView);
}

void TestXPainter::pastedItemsAreSelected()
{
    const ShownXBoard board;
    board->setBoardToolNew(&redPen);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    board->slotSelectAll();
    board->slotCopy();
    board->slotPaste();
    QTRY_COMPARE(board->getScene()->getAllShapes().size(), 2);
    QTRY_COMPARE(board->getPaintMode(), ModeSelect);
    QCOMPARE(board->getCurrentPaintMode(), ModeSelect);
    // One shape must remain. Had the original stayed selected along with its copy, both would be
    // gone.
    board->slotDeleteSelected();
    QCOMPARE(board->getScene()->getAllShapes().size(), 1);
}

void TestXPainter::undoInTheLastBoardsOfBothKinds()
{
    const ShownBoard classic("classic", 1);
    const ShownXBoard board("bb", 2);
    // Sends the focus event directly, so the test does not depend on the window system giving
    // focus to two windows in turn. The parameter is auto because the two holders have different
    // types.
    const auto drawWithFocus = [](const auto &widget) {
        QFocusEvent focus(QEvent::FocusIn);
        QCoreApplication::sendEvent(widget.get(), &focus);
        widget->setBoardToolNew(&redPen);
        widget.drag({{100, 100}, {200, 150}, {300, 100}});
    };
    drawWithFocus(classic);
    drawWithFocus(board);
    // One call reaches the last focused board of each kind, so both lose their stroke.
    ZelXPainterBase::undoInLastFocusPainter();
    QVERIFY(classic->isEmpty());
    QVERIFY(board->isEmpty());
    ZelXPainterBase::redoInLastFocusPainter();
    QCOMPARE(board->getScene()->getAllShapes().size(), 1);
    ZelXPainter::resetLastFocusPainter();
    ZelGraphicsView::resetLastFocusPainter();
    // Both memories of the last focus were reset, so this finds no board to act on and the stroke
    // that was brought back stays.
    ZelXPainterBase::undoInLastFocusPainter();
    QVERIFY(!board->isEmpty());
}

void TestXPainter::curveSettings()
{
    const ShownXBoard board;
    const QMap<QString, QVariant> plain = board->getBezierConfig(false);
    QCOMPARE(plain.size(), 13);
    QCOMPARE(plain.value("tipPointNumber").toInt(), 8);
    QCOMPARE(board->getBezierConfig(true).value("maxPenWidthScale").toFloat(), 2.0f);
    ZelSettings::instance()->setSetting("Blackboard/headPointNumber", 262);
    ZelSettings::instance()->setSetting("Blackboard/secondHalfScale", 0.4);
    // A stored 262 comes back as 6, which is what eight bits keep of it: 262 - 256.
    QCOMPARE(board->getBezierConfig(false).value("headPointNumber").toInt(), 6);
    // The setting secondHalfScale appears in the map under the key secondHalfSacle, so readers of
    // the map have to use that spelling.
    QCOMPARE(board->getBezierConfig(false).value("secondHalfSacle").toFloat(), 0.4f);
}

void TestXPainter::boardsOverAnotherNetwork()
{
    Relay relay;
    const ShownXBoard first;
    const ShownXBoard second("bb", 2);
    relay.join(first, 7);
    relay.join(second, 8);
    first->setBoardToolNew(&redPen);
    second->setBoardToolNew(&redPen);
    first.drag({{100, 100}, {200, 150}, {300, 100}});
    second.drag({{100, 300}, {200, 350}, {300, 300}});
    QTRY_COMPARE(contentOf(first.get()).size(), 2);
    // The comparison includes the item ids, so the boards must hold the same items and not merely
    // similar ones.
    QTRY_COMPARE(contentOf(second.get()), contentOf(first.get()));

    // One history for both.
    second->slotUndo();
    // The two calls also undo the stroke drawn on the first board. The second board is empty at
    // once, the first only after the records have arrived.
    second->slotUndo();
    QVERIFY(second->isEmpty());
    QTRY_VERIFY(first->isEmpty());
    first->slotRedo();
    QTRY_COMPARE(contentOf(second.get()).size(), 1);

    const ShownXBoard late("bb", 3);
    // Joins after two strokes, two undos and a redo, and has to reach the same single stroke from
    // the replayed records. It can then undo that stroke although it drew nothing itself.
    relay.join(late, 9);
    QTRY_COMPARE(contentOf(late.get()), contentOf(first.get()));
    late->slotUndo();
    QTRY_VERIFY(first->isEmpty());

    // After a clear, the new stroke must be the only thing on the board that joined late as well.
    first->clearRequested();
    first.drag({{100, 100}, {200, 150}, {300, 100}});
    QTRY_COMPARE(contentOf(late.get()), contentOf(first.get()));
    QCOMPARE(contentOf(late.get()).size(), 1);
}

void TestXPainter::strokeUnderAChangeIsWhole_data()
{
    QTest::addColumn<int>("change");
    QTest::newRow("closed") << 0;
    QTest::newRow("another tool") << 1;
    QTest::newRow("another tool from the board") << 2;
    QTest::newRow("another pen") << 3;
}

void TestXPainter::strokeUnderAChangeIsWhole()
{
    QFETCH(int, change);
    Relay relay;
    const ShownXBoard reader;
    // Not const like the other boards, since one case closes it.
    ShownXBoard writer("bb", 2);
    relay.join(reader, 7);
    relay.join(writer, 8);
    writer->setBoardToolNew(&redPen);
    writer.press({100, 100});
    // Moves from 100 to 500 in steps of 20 and never releases the button, so the change below hits
    // a stroke that is still being drawn.
    for (int x = 100; x <= 500; x += 20)
        writer.move({x, 100});
    const BoardToolEraser eraser(EraserSmall);
    if (change == 0)
        writer.close();
    else if (change == 1)
        writer->setBoardToolNew(&eraser);
    else if (change == 2)
        writer->setCurrentPaintMode(ModeSelect);
    else
        writer->setLineParameter(2, Qt::white);
    // value(0) gives a null pointer while the reader has no shapes yet, which the first check
    // below waits out.
    const auto stroke = [&reader] { return reader->getScene()->getAllShapes().value(0); };
    // The pointer travelled 400, so a width above 380 means that the last moves were sent as well
    // and not lost with the change.
    QTRY_VERIFY(stroke() && stroke()->getSceneRect().width() > 380);
    // The reader must also learn that the stroke has ended. Otherwise its scene would go on
    // counting the writer as busy.
    QTRY_VERIFY(!reader->getScene()->isOperating());
}

void TestXPainter::silentDocumentLeavesNothingToUndo()
{
    // Filled by a board that is gone before the others are created, so only the bytes carry the
    // content over.
    QByteArray document;
    {
        const ShownXBoard board;
        board->setBoardToolNew(&redPen);
        board.drag({{100, 100}, {200, 150}, {300, 100}});
        board->getPainterContent(document);
    }
    Relay relay;
    const ShownXBoard board;
    const ShownXBoard other("bb", 2);
    relay.join(board, 7);
    relay.join(other, 8);
    QSignalSpy sent(board.get(), &ZelXPainter::sendData);
    // Loading this way sends nothing and makes no undo step: the undo that follows leaves the
    // shape in place, and the spy stays empty.
    board->initContent(document);
    QCOMPARE(contentOf(board.get()).size(), 1);
    board->slotUndo();
    QCOMPARE(contentOf(board.get()).size(), 1);
    QCOMPARE(sent.count(), 0);

    QByteArray broken("no board");
    // Data that cannot be read is refused before the present content is touched.
    QVERIFY(!board->read(broken, false, true, true));
    QCOMPARE(contentOf(board.get()).size(), 1);

    // What replaces the content for everybody survives the clear that comes back.
    board->setPainterContent(document, false);
    QTRY_COMPARE(contentOf(other.get()).size(), 1);
    // The relay also returns the board's own records to it. The wait lets them arrive, since a
    // late clear would otherwise go unnoticed by the comparison.
    QTest::qWait(50);
    QCOMPARE(contentOf(board.get()), contentOf(other.get()));
}

void TestXPainter::documentsGoBothWays()
{
    const QTemporaryDir folder;
    const ShownXBoard board;
    const ShownBoard classic("classic", 2);
    board->setBoardToolNew(&redPen);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    // Taken before the first save and compared at the end, so the stroke must look the same after
    // passing through the files of both kinds of board.
    const QImage drawn = board->grab().toImage();
    QVERIFY(board->save(folder.filePath("x.wbf"), 0u));
    classic->onOpenWbfAccept(folder.filePath("x.wbf"));
    QTRY_VERIFY(!classic->isEmpty());
    QVERIFY(classic->save(folder.filePath("classic.wbf"), 0u));
    board->clearRequested();
    QVERIFY(board->isEmpty());
    board->onOpenWbfAccept(folder.filePath("classic.wbf"));
    QTRY_VERIFY(!board->isEmpty());
    // Compares whole images, so a shift or a change of colour introduced by either format would
    // show. It retries because the content may be there before it is fully painted.
    QTRY_COMPARE(board->grab().toImage(), drawn);
}

void TestXPainter::pageKeysTurnWholePages_data()
{
    QTest::addColumn<QSize>("size");
    QTest::addColumn<QSize>("page");
    for (const int width : {320, 399, 637, 1280, 1599}) {
        for (const QSize &page : {QSize(1280, 590), QSize(1920, 1080)}) {
            // Integer division cuts the height short: 320 wide on a page of 1280 by 590 gives 147
            // instead of 147.5. Such windows are not quite one page high, which is what the test
            // is after.
            const QSize size(width, width * page.height() / page.width());
            QTest::addRow("%d of %d", width, page.width()) << size << page;
        }
    }
}

void TestXPainter::pageKeysTurnWholePages()
{
    QFETCH(QSize, size);
    QFETCH(QSize, page);
    const ShownXBoard board;
    board->reviseTotalPageCount(20, page.width(), page.height());
    board->resize(size);
    board->resetVisibleRect();
    board->setFocus();
    QVERIFY(QTest::qWaitForWindowActive(board.get()));
    for (int i = 0; i < 10; ++i)
        QTest::keyClick(board.get(), Qt::Key_PageDown);
    // Ten turns must add up to ten whole pages, even though the window shows slightly less than
    // one page. A turn measured by the window's height would fall behind a little each time.
    QCOMPARE(board->getCurrentTargetPageIndex(), 10.0);
    for (int i = 0; i < 10; ++i)
        board->turnToPrevPage();
    QCOMPARE(board->getCurrentTargetPageIndex(), 0.0);
    // Twenty pages count from zero, so the last one is 19.
    QTest::keyClick(board.get(), Qt::Key_End);
    QCOMPARE(board->getCurrentTargetPageIndex(), 19.0);
}

void TestXPainter::studentsTurnOnlyTheirOwnPage()
{
    const ShownXBoard board;
    QSignalSpy sent(board.get(), &ZelXPainter::sendData);
    // A board without the right to paint may still turn its own page, but the others are not told.
    board->setPainterEnable(false);
    board->turnToNextPage();
    QCOMPARE(board->getCurrentTargetPageIndex(), 1.0);
    QCOMPARE(sent.count(), 0);
    board->setPainterEnable(true);
    board->turnToNextPage();
    QVERIFY(sent.count() > 0);

    // Where students may not turn pages at all, neither keys nor swipes do it.
    Model model;
    enter(model, 7, "Ben", User::Student);
    Organization school;
    school.setLimitsStudentScroll(true);
    model.setOrganization(school);
    board->setIsOnline(true);
    sent.clear();
    board->turnToNextPage();
    // Asks for page 5 directly, without the key functions, and must be stopped by the same rule.
    // The index stays at 2.0 from the two turns before.
    board->turnToPage(5, true, false);
    QCOMPARE(board->getCurrentTargetPageIndex(), 2.0);
    QCOMPARE(sent.count(), 0);
    // The limit holds only while online, so the same student can turn to page 3 now.
    board->setIsOnline(false);
    board->turnToNextPage();
    QCOMPARE(board->getCurrentTargetPageIndex(), 3.0);
}

void TestXPainter::circlesStayRound()
{
    const ShownXBoard board;
    const ShownBoard classic("classic", 2);
    for (ZelGraphicsView *widget : QList<ZelGraphicsView *>{board.get(), classic.get()}) {
        widget->reviseTotalPageCount(5, 1920, 1080);
        // The width gives 960 / 1920 = 0.5, while the height alone would give about 0.65. Both
        // scales must follow the width, or circles would become ovals.
        widget->resize(960, 700);
        widget->resetVisibleRect();
    }
    QCOMPARE(board->getXScale(), 0.5);
    QCOMPARE(board->getYScale(), 0.5);
    // Nothing to show: the last view stays.
    board->resize(0, 0);
    // An empty window would give a scale of zero, so the earlier 0.5 has to stay.
    board->resetVisibleRect();
    QCOMPARE(board->getXScale(), 0.5);
}

void TestXPainter::useDecidesWhoMarks()
{
    const ShownXBoard board;
    board->setInClassroom(false);
    const auto useMarking = BoardUseType(2);
    // Homework comes again after marking to show that the teacher's rights are also taken away.
    for (const BoardUseType use : {UseHomework, useMarking, UseHomework}) {
        board->setBoardUseType(use);
        // These are for classic boards.
        board->setHomewrokIsTeacher(use == UseHomework);
        board->setCanDeleteHomeworkGradeIcon(use == UseHomework);
        board->setParentWidgetIsPdf(true);
        // The setters above were given true for homework, the opposite of what is expected here.
        // If they had any effect on this kind of board, these checks would fail.
        QCOMPARE(board->getScene()->hasTeacherAuthority(), use == useMarking);
        QCOMPARE(board->canDeleteHomeworkGradeIcon(), use == useMarking);
        QVERIFY(!board->getParentWidgetIsPdf());
    }
}

void TestXPainter::clearKeyWorksTwice()
{
    const ShownXBoard board;
    board->addClearAllShortcutKey();
    // Qt treats two shortcuts with the same key as ambiguous and triggers neither in the normal
    // way, so the second call must not add another one.
    board->addClearAllShortcutKey();
    board->setBoardToolNew(&redPen);
    board.drag({{100, 100}, {200, 150}, {300, 100}});
    board->setFocus();
    // Shortcuts only work in the active window, so the key must not be pressed before the window
    // system has activated it.
    QVERIFY(QTest::qWaitForWindowActive(board.get()));
    QTest::keyClick(board.get(), Qt::Key_N, Qt::ControlModifier);
    QVERIFY(board->isEmpty());
}

void TestXPainter::namesFromThreePeopleOn()
{
    Model model;
    enter(model, 7, "Ada", User::Teacher);
    enter(model, 8, "Ben", User::Student);
    Relay relay;
    const ShownXBoard reader;
    const ShownXBoard writer("bb", 2);
    relay.join(reader, 7);
    relay.join(writer, 8);
    writer->setBoardToolNew(&redPen);
    // Looks through all labels of the reader for a visible nickname label with this name. The cast
    // gives null for any other kind of label, which is then passed over.
    const auto nameShown = [&reader] {
        const QList<QLabel *> labels = reader->findChildren<QLabel *>();
        return std::any_of(labels.begin(), labels.end(), [](const QLabel *label) {
            const auto *name = dynamic_cast<const NicknameLabel *>(label);
            return name && name->isVisible() && name->getName() == "Ben";
        });
    };
    writer.drag({{100, 100}, {200, 150}, {300, 100}});
    // Waits for the stroke to arrive first. Before that, no name could be shown and the next check
    // would prove nothing.
    QTRY_VERIFY(!reader->isEmpty());
    QVERIFY(!nameShown());
    enter(model, 9, "Cleo", User::Student);
    // Emitted by the test itself to announce the third person, and processed before the next
    // stroke so that the boards know about her by then.
    emit model.onlineStateChanged(9);
    QCoreApplication::processEvents();
    writer.drag({{100, 300}, {200, 350}, {300, 300}});
    QTRY_VERIFY(nameShown());
}

// Supplies main() with an application object. The moc file has to be included after the class
// because Q_OBJECT is used in a source file and not in a header.
QTEST_MAIN(TestXPainter)
#include "tst_xpainter.moc"
