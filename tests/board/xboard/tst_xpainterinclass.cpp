/*
 * Puts several boards on the loopback channel and checks that strokes, undo, pages and backgrounds
 * agree between them, and what becomes of them when a board goes offline, returns or changes its
 * name. A board's own step shows at once and is compared directly; what has to travel to another
 * board is awaited with QTRY. A fixed wait of 300 ms stands where something must not happen or
 * leaves nothing to wait for. init() resets the loopback and sets up a class with a teacher, which
 * a test may alter before it makes its boards.
 */
#include "boardtest.h"

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QtTest>

#include <memory>

namespace {

constexpr quint64 TeacherId = 7;

// Boards are handed its address, and at namespace scope it outlives the boards of all tests.
const BoardToolPen redPen(ShapeStroke, 8, QColor("#F33B1F"), LineSolid);

int countOf(ZelGraphicsView *board)
{
    return board->getScene()->getAllShapes().size();
}

// Describes each shape by its id and its rounded rectangle, in the order of the scene. Two equal
// lists therefore mean the same shapes at the same places in the same order, while fractions of a
// pixel do not count.
QStringList contentOf(ZelGraphicsView *board)
{
    QStringList lines;
    for (ZelXShape *shape : board->getScene()->getAllShapes()) {
        const QRect place = shape->getSceneRect().toRect();
        lines.append(QStringLiteral("%1 at %2,%3 %4x%5")
                         .arg(shape->getItemId().toString())
                         .arg(place.x())
                         .arg(place.y())
                         .arg(place.width())
                         .arg(place.height()));
    }
    return lines;
}

// A template, as it serves both ShownBoard and ShownXBoard. For y = 100 the pen goes through
// (100,100), (200,120) and (300,100), which makes one stroke.
template <typename Board>
void drawAt(const Board &board, int y)
{
    board.drag({{100, y}, {200, y + 20}, {300, y}});
}

} // namespace

/** X boards on the classroom's own channel. */
class TestXPainterInClass : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void sharesTheClassicBoardsLesson();
    void undoComesAndGoesWithTheClass_data();
    void undoComesAndGoesWithTheClass();
    void leavesTheClassAndReturns();
    void showsOneBoardAfterTheOther();
    void newNameUnderThePen();
    void hostPutsItsOwnServicesIn();
    void backgroundSetAloneStaysBehind();
    void offlineEverybodyIsHisOwnTeacher();
    void offlineAnAddedDocumentLeavesTheUndo();

private:
    // Held by pointer so that a test can end the class early. The reset() in cleanup() then does
    // nothing.
    std::unique_ptr<Model> m_class;
};

void TestXPainterInClass::init()
{
    // The loopback is not owned by a test, so what an earlier one has sent must be dropped first.
    ZelLoopback::reset();
    ZelEngine::CoreEngine::instance()->setUserId(TeacherId);
    m_class = std::make_unique<Model>();
    User teacher;
    teacher.roles = User::Teacher;
    m_class->setUser(TeacherId, teacher);
    m_class->setClassroomId(1);
}

void TestXPainterInClass::cleanup()
{
    m_class.reset();
}

void TestXPainterInClass::sharesTheClassicBoardsLesson()
{
    // Ties the two names together, so that boards called "bb" and "bb-second" share one content.
    ZelLoopback::join("bb", "bb-second", TeacherId);
    const ShownBoard classic;
    classic->setIsOnline(true);
    classic->regMoleCallback();
    const ShownXBoard board("bb-second", 2);
    board->setIsOnline(true);
    classic->setBoardToolNew(&redPen);
    board->setBoardToolNew(&redPen);
    drawAt(classic, 100);
    drawAt(board, 200);
    QTRY_COMPARE(countOf(classic.get()), 2);
    QTRY_COMPARE(contentOf(board.get()), contentOf(classic.get()));
    // Both undos come from the X board, yet the second one takes back the classic board's stroke:
    // the two boards share one list of steps. In the same way the classic board's redo below shows
    // on the X board.
    board->slotUndo();
    board->slotUndo();
    QTRY_VERIFY(classic->isEmpty());
    classic->slotRedo();
    QTRY_COMPARE(countOf(board.get()), 1);
    board->turnToNextPage();
    QTRY_COMPARE(classic->getCurrentTargetPageIndex(), 1.0);
    // Clearing also takes the lesson back to its first page, which the X board has to follow.
    classic->clearRequested();
    QTRY_VERIFY(board->isEmpty());
    QTRY_COMPARE(board->getCurrentTargetPageIndex(), 0.0);

    // Own turns come back, and must not turn the page again.
    QCoreApplication::processEvents();
    // The spy starts only now, after the earlier turns have been dealt with. Six turns must give
    // six signals even after the wait; an own turn that was carried out again on its return would
    // raise the count.
    QSignalSpy turned(board.get(), &ZelXPainter::currentPageChanged);
    for (int i = 0; i < 6; ++i)
        board->turnToNextPage();
    QTRY_COMPARE(classic->getCurrentTargetPageIndex(), 6.0);
    QTest::qWait(300);
    QCOMPARE(turned.count(), 6);
}

void TestXPainterInClass::undoComesAndGoesWithTheClass_data()
{
    QTest::addColumn<bool>("hasClass");
    QTest::addColumn<bool>("isLocal");
    QTest::addColumn<bool>("isOnline");
    QTest::newRow("in class") << true << false << true;
    QTest::newRow("in class, offline") << true << false << false;
    QTest::newRow("in a local class") << true << true << true;
    QTest::newRow("without a class") << false << true << true;
}

void TestXPainterInClass::undoComesAndGoesWithTheClass()
{
    QFETCH(bool, hasClass);
    QFETCH(bool, isLocal);
    QFETCH(bool, isOnline);
    m_class->setLocalClassroom(isLocal);
    // The class has to be gone before the board is made.
    if (!hasClass)
        m_class.reset();
    const ShownXBoard board(QTest::currentDataTag()); // what was drawn without a class is kept by name
    board->setIsOnline(isOnline);
    QSignalSpy redo(board.get(), &ZelXPainter::redoStatusChanged);
    board->setBoardToolNew(&redPen);
    drawAt(board, 100);
    drawAt(board, 200);
    board->slotUndo();
    // The stroke disappears at once, from 2 to 1, without waiting for the channel. The redo signal
    // comes later, hence the QTRY below.
    QCOMPARE(countOf(board.get()), 1);
    // The board hears of its own steps. Only then can they be done again.
    QTRY_COMPARE(redo.count(), 1);
    QVERIFY(redo.constFirst().constFirst().toBool());
    board->slotRedo();
    QCOMPARE(countOf(board.get()), 2);
}

void TestXPainterInClass::leavesTheClassAndReturns()
{
    ZelLoopback::join("bb", "bb-second", TeacherId);
    const ShownXBoard other("bb", 1);
    other->setIsOnline(true);
    const ShownXBoard board("bb-second", 2);
    board->setIsOnline(true);
    other->setBoardToolNew(&redPen);
    board->setBoardToolNew(&redPen);
    drawAt(other, 100);
    drawAt(board, 200);
    QTRY_COMPARE(contentOf(board.get()), contentOf(other.get()));
    QCOMPARE(countOf(board.get()), 2);

    // What is still on its way counts as drawn, and undo begins with it.
    drawAt(board, 300);
    // Goes offline right after the third stroke, before it is known to have arrived. It still
    // counts as the latest step, so the undo takes it from 3 back to 2.
    board->setIsOnline(false);
    QCOMPARE(countOf(board.get()), 3);
    board->slotUndo();
    QCOMPARE(countOf(board.get()), 2);
    drawAt(board, 400);
    drawAt(other, 500);
    // The other board has the strokes at 100, 200, 300 and 500. The undo of 300 and the stroke at
    // 400 were made offline and have not reached it, just as 500 does not reach the offline board,
    // which stays at 3.
    QTRY_COMPARE(countOf(other.get()), 4);
    QTest::qWait(300);
    QCOMPARE(countOf(board.get()), 3);

    // On return the class's content wins: the offline stroke at 400 is gone and the one at 300 is
    // back, which makes 4.
    board->setIsOnline(true);
    QTRY_COMPARE(contentOf(board.get()), contentOf(other.get()));
    QCOMPARE(countOf(board.get()), 4);
    // Undo works on the class again, so the other board loses a stroke as well.
    board->slotUndo();
    QTRY_COMPARE(countOf(other.get()), 3);
    QCOMPARE(contentOf(board.get()), contentOf(other.get()));
}

void TestXPainterInClass::showsOneBoardAfterTheOther()
{
    m_class->setLocalClassroom(false);
    const ShownXBoard board("one");
    board->setIsOnline(true);
    board->setBoardToolNew(&redPen);
    const QStringList names{"one", "two", "three"};
    const auto show = [&board](const QString &name) {
        // Clearing comes before the new name, so that it concerns the board still shown. It
        // empties only the view: the strokes are back when the name is shown again.
        board->clearLocalContent();
        board->setSceneName(name);
    };
    for (int i = 0; i < names.size(); ++i) {
        show(names[i]);
        // Board i gets i + 1 strokes, so the count alone tells which of the three is shown.
        for (int stroke = 0; stroke <= i; ++stroke)
            drawAt(board, 100 + 50 * stroke);
    }
    for (int i = 0; i < names.size(); ++i) {
        show(names[i]);
        QTRY_COMPARE(countOf(board.get()), i + 1);
    }
    show("three");
    QTRY_COMPARE(countOf(board.get()), 3);
    board->slotUndo();
    QCOMPARE(countOf(board.get()), 2);
    show("one");
    QTRY_COMPARE(countOf(board.get()), 1);
    // The undo must have been kept with the board: "three" returns with 2 strokes, not with 3.
    show("three");
    QTRY_COMPARE(countOf(board.get()), 2);
}

void TestXPainterInClass::newNameUnderThePen()
{
    const ShownXBoard reader("bb", 1);
    reader->setIsOnline(true);
    const ShownXBoard writer("bb", 2);
    writer->setIsOnline(true);
    writer->setBoardToolNew(&redPen);
    writer.press({100, 100});
    for (int x = 100; x <= 500; x += 20)
        writer.move({x, 100});
    // The name changes while the pen is still down. What was drawn so far has to reach the reader
    // under the old name: the stroke runs from x = 100 to 500, and a width above 380 proves that
    // its end was not lost.
    writer->setSceneName("elsewhere");
    const auto width = [&reader] {
        const QList<ZelXShape *> strokes = reader->getScene()->getAllShapes();
        return strokes.isEmpty() ? 0 : strokes.constFirst()->getSceneRect().width();
    };
    QTRY_VERIFY(width() > 380);
    // The ink stays, as long as the host does not clear it.
    QCOMPARE(countOf(writer.get()), 1);
    // The pen moves on and is lifted under the new name, which the board has to survive.
    writer.move({520, 300});
    writer.release({520, 300});
}

void TestXPainterInClass::hostPutsItsOwnServicesIn()
{
    class Services : public ZelXInterfaceMngr
    {
    public:
        using ZelXInterfaceMngr::ZelXInterfaceMngr;
    };
    const ShownXBoard board("own services");
    // The class adds nothing to its base. With it the board is offline, but undo must still report
    // that a redo is possible.
    board->setInterfaceMngr(new Services(board.get()));
    QVERIFY(!board->isOnline());
    QSignalSpy redo(board.get(), &ZelXPainter::redoStatusChanged);
    board->setBoardToolNew(&redPen);
    drawAt(board, 100);
    board->slotUndo();
    QTRY_COMPARE(redo.count(), 1);
}

void TestXPainterInClass::backgroundSetAloneStaysBehind()
{
    const auto set = [](const ShownXBoard &board, Qt::GlobalColor colour) {
        QPixmap picture(64, 36);
        picture.fill(colour);
        board->skinInfoRequested(QJsonObject(), picture, true, true);
    };
    const auto shows = [](const ShownXBoard &board, const QColor &colour) {
        // Compares only the middle pixel and allows a total difference below 10 over the three
        // channels. A missing picture counts as black, so black itself could not be told from
        // none.
        const QImage picture = board->getSkinImage().toImage();
        const QColor shown = picture.isNull() ? Qt::black : picture.pixelColor(picture.rect().center());
        // On its way it was packed as a photo.
        return qAbs(shown.red() - colour.red()) + qAbs(shown.green() - colour.green()) +
                   qAbs(shown.blue() - colour.blue()) <
               10;
    };
    const ShownXBoard board("background", 1);
    const ShownXBoard other("background", 2);
    board->setIsOnline(true);
    other->setIsOnline(true);
    // None, the class's own, and one that the class has set meanwhile.
    board->setIsOnline(false);
    set(board, Qt::red);
    // The class has no background yet, so the red one set offline has to vanish on return.
    board->setIsOnline(true);
    QTRY_VERIFY(board->getSkinImage().isNull());
    set(other, Qt::green);
    QTRY_VERIFY(shows(board, Qt::green));
    // Green is what the class had before, blue is set while the board is away. In both rounds the
    // offline board keeps its red until it returns.
    for (const Qt::GlobalColor colour : {Qt::green, Qt::blue}) {
        board->setIsOnline(false);
        set(board, Qt::red);
        set(other, colour);
        QTest::qWait(300);
        QVERIFY(shows(board, Qt::red));
        board->setIsOnline(true);
        QTRY_VERIFY(shows(board, colour));
    }
    // Its own, which the class's history has lost.
    set(board, Qt::cyan);
    QTRY_VERIFY(shows(other, Qt::cyan));
    board->setIsOnline(false);
    set(board, Qt::red);
    // The class's data is cleared while the board is away. On return it must show cyan, the last
    // one it set in class, and not the offline red. A board that joins later gets cyan as well.
    other->clearRemoteData();
    QTest::qWait(300);
    board->setIsOnline(true);
    QTRY_VERIFY(shows(board, Qt::cyan));
    const ShownXBoard late("background", 3);
    late->setIsOnline(true);
    QTRY_VERIFY(shows(late, Qt::cyan));
}

void TestXPainterInClass::offlineEverybodyIsHisOwnTeacher()
{
    // Replaces the teacher with a user who has no role set, so that the rights seen below come
    // from being offline alone. They must also go away again on return.
    m_class->setUser(TeacherId, User());
    const ShownXBoard board("student");
    board->setInClassroom(true);
    for (const bool isOnline : {true, false, true}) {
        board->setIsOnline(isOnline);
        QCOMPARE(board->getScene()->isTeacher(), !isOnline);
        QCOMPARE(board->getScene()->hasTeacherAuthority(), !isOnline);
    }
}

/** In class, a document with other pages sends the whole board anew. Alone nobody needs that. */
void TestXPainterInClass::offlineAnAddedDocumentLeavesTheUndo()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("lesson.wbf");
    {
        ZelXPainter longer(nullptr, 1280, 590, 60, ResizeFit, true, 3);
        ZelXShape *box = ZelXShape::createShape(ShapeRectangle, longer.getScene());
        // Spans the box from (100,100) to (300,200) before it is added, as a drag with the mouse
        // would.
        box->drawPt({100, 100}, true, false);
        box->drawingPt({300, 200});
        box->drawEnd();
        longer.getScene()->userAddShape(box, true);
        QVERIFY(longer.save(path, 0u));
    }
    const ShownXBoard board("adds a document");
    board->setIsOnline(false);
    board->setBoardToolNew(&redPen);
    drawAt(board, 100);
    // The id is kept now, while the stroke is the only shape; after the document has been added
    // the first shape need not be the stroke.
    const ZelXUuid stroke = board->getScene()->getAllShapes().constFirst()->getItemId();
    board->getScene()->getDataMgr()->onOpenWbfFile(path);
    QTRY_VERIFY(countOf(board.get()) > 1);
    // Undo goes backwards, so the added box goes first. If adding the document had dropped the
    // earlier steps, the second undo could not reach the stroke.
    for (int step = 0; step < 2; ++step) // the box, then the stroke
        board->slotUndo();
    QVERIFY(!board->getScene()->findShape(stroke));
}

QTEST_MAIN(TestXPainterInClass)
#include "tst_xpainterinclass.moc"
