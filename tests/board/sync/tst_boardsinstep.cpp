/*
 * Runs whole boards against each other over ZelLoopback and checks that they end with the same
 * items on the same page. A Class sets up the channel and the first board, and the tests open
 * further boards on joined paths, let them draw, undo, turn pages, clear, leave and return, and
 * then wait until areEqual() holds. Waiting has to run the event loop, since that is where
 * arriving records are drawn. The channel, PathHistory::request and the signed-in user belong to
 * the whole process, so a test that changes PathHistory::request puts it back.
 */
#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "MoleDataManager/moledatamanager.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "commands/newcommands/commandchangepage.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "sync/boardplayer.h"
#include "sync/boardsender.h"
#include "sync/presentclass.h"
#include "zel_guard/pathhistory.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxstrokebase.h"

#include <QDeadlineTimer>
#include <QScopeGuard>

#include <atomic>
#include <utility>

/** The boards of one class on the real channel, each with its threads. */
class TestBoardsInStep : public QObject
{
    Q_OBJECT

    /** Two boards of one process are two participants on joined paths. */
    struct Class
    {
        // The channel is reset and the paths are joined before the first board takes its name, so
        // the board finds an empty channel and whatever it sends has a way to the second path from
        // the start.
        explicit Class(int delay = 0, const QString &board = "bb")
            : name(board)
        {
            classroom.setUser(7, {});
            ZelLoopback::reset();
            ZelLoopback::join(name.toStdString(), name.toStdString() + "-second");
            ZelLoopback::setDelay(delay);
            first = std::make_unique<TestBoard>(1);
            first->scene()->initName(name, BoardClassroom);
        }
        // The constructor has already joined this path, so a second board can be closed and opened
        // again without another join. Reset the old one first: an assignment builds the new board
        // before it destroys the one it replaces.
        void openSecond()
        {
            second = std::make_unique<TestBoard>(2);
            second->scene()->initName(name + "-second", BoardClassroom);
        }
        void openThird()
        {
            ZelLoopback::join(name.toStdString(), name.toStdString() + "-third");
            third = std::make_unique<TestBoard>(3);
            third->scene()->initName(name + "-third", BoardClassroom);
        }
        // Puts a record on the channel under any sender's number, as an ordinary unit and not as
        // history. This lets a test speak for participants who have no board here.
        void deliver(quint64 sender, const QByteArray &record) const
        {
            MessageProcessor::FootpathUnit_s unit;
            unit.sourceUid = sender;
            unit.footpath.path = name.toStdString();
            unit.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), 0});
            ZelLoopback::inject(unit);
        }
        const QString name;
        // Declared before the boards and so destroyed after them: a board that sends its last
        // records while it closes still has a classroom.
        Model classroom;
        std::unique_ptr<TestBoard> first, second, third;
    };

    // Three points that differ for each number, so that strokes can be told apart by their
    // content: way(1) is (101, 100), (201, 300), (152, 200).
    static QVector<QPointF> way(int i) { return {{100.0 + i, 100}, {200.0 + i, 300}, {150.0 + 2 * i, 200}}; }
    /** Whether two boards show the same items and the same page. */
    static bool areEqual(const TestBoard &a, const TestBoard &b)
    {
        // The page index is a fraction while a page moves and is compared exactly, so boards do
        // not count as equal while one of them is still on its way to the page of the other.
        return a.content() == b.content() && a.view()->getCurrentPageIndex() == b.view()->getCurrentPageIndex();
    }

    /** Another board of user 7 has drawn them. */
    static QByteArrayList strokesOfSomebodyElse(int count)
    {
        // The board takes no name, and its records end in the sink instead of on the channel. A
        // stroke gives several records: the first starts it, those between carry points and the
        // last one ends it.
        QByteArrayList records;
        TestBoard board(5);
        board.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        for (int i = 0; i < count; ++i)
            board.draw(way(i));
        return records;
    }

    // Leaving and returning take both steps: the scene is told first, then the view's signal
    // informs whoever listens to it. stepsUnderWayCanBeUndoneOffline makes the same two calls by
    // hand.
    static void setOnline(const TestBoard &board, bool online)
    {
        board.scene()->setIsOnline(online);
        emit board.view()->statusChanged(online);
    }

    // The order matters: the old content goes while the scene still has its old name, then the
    // scene is renamed, takes the path of the new slide and loads what was kept under that name.
    static void showSlide(const TestBoard &board, const QString &slide)
    {
        board.view()->clearLocalContent();
        board.scene()->setSceneName(slide);
        board.scene()->regMoleCallback();
        board.scene()->getMoleDataManager()->loadPptCacheMoleData(slide);
    }

    // An empty colour does nothing at all, so table rows can leave a step out. With send false
    // only this board shows the picture and the class is not told.
    static void set(const TestBoard &board, const QString &colour, bool send)
    {
        QPixmap picture(64, 36);
        picture.fill(QColor(colour));
        if (!colour.isEmpty())
            board.scene()->skinInfoRequested({}, picture, true, send);
    }
    // Compares only the pixel in the middle, after cutting each colour to 4 bits. This removes the
    // small errors of photo packing: a red of 254 reads as 255 again. An empty colour stands for
    // no background.
    static bool shows(const TestBoard &board, const QString &colour)
    {
        // On its way it was packed as a photo.
        const QImage picture = board.scene()->getSkinImage().toImage().convertToFormat(QImage::Format_RGB444);
        return picture.isNull() ? colour.isEmpty()
                                : picture.pixelColor(picture.rect().center()).name() == QColor(colour).name();
    }

private slots:
    void initTestCase()
    {
        // Records of both boards are to meet on their way.
        ZelSettings::instance()->setSetting("BB_TIME_INTERVAL", 5);
    }

    // The counts follow from ten strokes: the undo on the first board leaves 9, the undo on the
    // second leaves 8, and the redo on the first makes 9 again. The page turn in between is no
    // step to undo, or the second undo would have left 9.
    void workFromBothSidesEndsAlike()
    {
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        for (int i = 0; i < 5; ++i) {
            a.draw(way(i));
            b.draw(way(100 + i));
            // Lets records arrive between the strokes, so that the work of both sides mixes
            // instead of coming in two blocks.
            QCoreApplication::processEvents();
        }
        QTRY_VERIFY(areEqual(a, b) && a.scene()->getShapeCountZelx() == 10);
        a.scene()->undo();
        b.view()->turnToPage(2, true, true);
        QTRY_VERIFY(areEqual(a, b) && b.view()->getCurrentPageIndex() == 2);
        QCOMPARE(a.scene()->getShapeCountZelx(), 9);
        b.scene()->undo();
        QTRY_VERIFY(areEqual(a, b) && a.scene()->getShapeCountZelx() == 8);
        a.scene()->redo();
        QTRY_VERIFY(areEqual(a, b) && b.scene()->getShapeCountZelx() == 9);
    }

    void lateBoardShowsEverythingDrawnBefore()
    {
        Class lesson;
        TestBoard &a = *lesson.first;
        for (int i = 0; i < 20; ++i)
            a.draw(way(i));
        a.scene()->undo();
        a.view()->turnToPage(1, true, false);
        // Everything must have left the channel before the second board opens. Otherwise it would
        // get part of the strokes live, and the test would not show that history alone is enough.
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho() && ZelLoopback::drain(10000));
        lesson.openSecond();
        TestBoard &b = *lesson.second;
        QTRY_VERIFY(b.scene()->getShapeCountZelx() == 19 && areEqual(a, b));
        // This board has drawn nothing itself. That a stroke disappears on both sides shows that a
        // board can also undo steps it knows only from the history.
        b.scene()->undo();
        QTRY_VERIFY(a.scene()->getShapeCountZelx() == 18 && areEqual(a, b));

        // The next board on the path gets everything again, also after one that went offline before it closed.
        b.scene()->setIsOnline(false);
        lesson.second.reset();
        a.draw(way(21));
        lesson.openSecond();
        QTRY_VERIFY(lesson.second->scene()->getShapeCountZelx() == 19 && areEqual(a, *lesson.second));
    }

    // Six turns follow each other quickly on a delayed channel, so the first ones come back while
    // later ones are already made. An echo must not pull the page back. First the student turns
    // from start to start + 6, then the teacher goes on from there.
    void nobodyIsTakenBackByHisOwnTurns()
    {
        ZelLoopback::reset();
        ZelLoopback::join("bb", "bb-second", 8);
        ZelLoopback::setDelay(30);
        Model classroom;
        TestBoard student(2, 8);
        student.scene()->initName("bb-second", BoardClassroom);
        TestBoard teacher(1, 7); // the one who is signed in
        teacher.scene()->initName("bb", BoardClassroom);
        for (TestBoard *board : {&student, &teacher})
            board->view()->reviseTotalPageCount(50, 1280, 590);
        for (TestBoard *board : {&student, &teacher}) {
            QSignalSpy pages(board->view(), &ZelGraphicsView::currentPageChanged);
            const double start = board->view()->getCurrentPageIndex();
            for (int page = 1; page <= 6; ++page) {
                board->view()->turnToPage(start + page, true, true);
                QTest::qWait(10);
            }
            QTRY_VERIFY(areEqual(teacher, student) && teacher.view()->getCurrentPageIndex() == start + 6);
            double last = start;
            // Looks at every page reported on the way, not only at the last: a short jump back
            // would still end on the right page.
            for (const QList<QVariant> &change : pages) {
                QVERIFY(change.first().toDouble() >= last);
                last = change.first().toDouble();
            }
        }
    }

    // Pages count from 0, so 49 is the last of 50. After the arrival the test empties the channel
    // and waits a little longer, as a second signal for the same turn might come late.
    void leapToTheLastPageIsToldOnce()
    {
        Class lesson;
        lesson.openSecond();
        for (const TestBoard *board : {lesson.first.get(), lesson.second.get()})
            board->view()->reviseTotalPageCount(50, 1280, 590);
        QSignalSpy arrivals(lesson.second->view(), &ZelGraphicsView::currentPageChanged);
        lesson.first->view()->turnToPage(49, true, false);
        QTRY_COMPARE(lesson.second->view()->getCurrentPageIndex(), 49.0);
        QVERIFY(ZelLoopback::drain(10000));
        QTest::qWait(50);
        QCOMPARE(arrivals.size(), 1);
    }

    /** None of this comes of anything that the board's own user has done. */
    void hostMayCloseABoardThatOthersChange_data()
    {
        QTest::addColumn<int>("change");
        QTest::newRow("a page is turned") << 0;
        QTest::newRow("a step is undone") << 1;
        QTest::newRow("a mark is set") << 2;
    }
    void hostMayCloseABoardThatOthersChange()
    {
        QFETCH(int, change);
        Class lesson;
        lesson.openSecond();
        const TestBoard &a = *lesson.first;
        lesson.first->draw(way(1));
        QTRY_COMPARE(lesson.second->scene()->getShapeCountZelx(), 1);
        const ZelGraphicsView *view = lesson.second->view();
        // Declared after the lesson and so destroyed before it. This ends the connection to the
        // closing slot before the lesson takes its boards down.
        const QObject host;
        // Runs inside a signal of the very view it destroys. Whatever plays the record must
        // therefore not touch the board again after such a signal without checking that it is
        // still there.
        const auto close = [&lesson] { lesson.second.reset(); };
        if (change == 0) {
            connect(view, &ZelGraphicsView::currentPageChanged, &host, close);
            a.view()->turnToPage(1, true, false);
        } else if (change == 1) {
            connect(view, &ZelGraphicsView::redoStatusChanged, &host, close);
            a.scene()->undo();
        } else {
            connect(view, &ZelGraphicsView::homeworkGradeChangeGood, &host, close);
            lesson.first->draw({{300, 300}, {301, 301}}, ShapeGradeSticker);
        }
        QTRY_VERIFY(!lesson.second);
    }

    // The second board is opened anew and must show only stroke 2. With stroke 1 still in the
    // history it would show two, so the clear has to reach what the channel keeps as well as the
    // open boards.
    void whatAHostClearsIsGoneForTheClass()
    {
        Class lesson;
        lesson.openSecond();
        lesson.first->draw(way(1));
        QTRY_COMPARE(lesson.second->scene()->getShapeCountZelx(), 1);
        lesson.first->view()->clearRemoteData();
        QTRY_VERIFY(lesson.second->scene()->isSceneEmpty());
        lesson.second.reset();
        lesson.openSecond();
        lesson.first->draw(way(2));
        QTRY_COMPARE(lesson.second->scene()->getShapeCountZelx(), 1);
    }

    void clearingOneBoardClearsBoth()
    {
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        b.draw(way(1));
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 1);
        a.draw(way(2));
        // Stroke 2 may still be on its way to the other board at this moment. It left before the
        // clear, so it has to go with it, and only stroke 3 remains.
        a.scene()->deleteAllPermanently(true);
        QTRY_VERIFY(b.scene()->isSceneEmpty());
        b.draw(way(3));
        QTRY_VERIFY(areEqual(a, b) && a.scene()->getShapeCountZelx() == 1);
    }

    // The pause lets some of the 20 strokes leave, so that they are on the channel when the clear
    // passes them. Of the strokes made after the clear, 22 is undone and 21 stays, which gives 1.
    // Stroke 23 makes 2.
    void clearTakesAwayWhatCrossesIt()
    {
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        for (int i = 0; i < 20; ++i)
            b.draw(way(i));
        QTest::qWait(20);
        a.scene()->deleteAllPermanently(true);
        a.draw(way(21));
        a.draw(way(22));
        a.scene()->undo();
        // After this stroke nothing is on its way.
        QTRY_VERIFY(b.scene()->getShapeCountZelx() == 1);
        b.draw(way(23));
        QTRY_VERIFY(a.scene()->getShapeCountZelx() == 2 && areEqual(a, b));
    }

    // Both boards turn at the same time to different pages. Which page wins is left open, as long
    // as it is the same one. The strokes serve as markers: once both boards have the full count,
    // the turns sent before them have arrived, too. Each round adds one stroke per side, so the
    // count equals the loop variable.
    void turnsThatCrossEndOnOnePage()
    {
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        for (int strokes = 2; strokes <= 10; strokes += 2) {
            a.view()->turnToPage(1, true, false);
            b.view()->turnToPage(2, true, false);
            // These come after the turns.
            a.draw(way(strokes));
            b.draw(way(strokes + 1));
            QTRY_VERIFY(a.scene()->getShapeCountZelx() == strokes && b.scene()->getShapeCountZelx() == strokes);
            QTRY_VERIFY(areEqual(a, b));
        }
    }

    void documentReplacesTheContentOfBoth()
    {
        QByteArray document;
        {
            // A board without a name, only there to produce the document. It is gone before the
            // class and its channel are set up.
            TestBoard paper;
            for (int i = 0; i < 3; ++i)
                paper.draw(way(i));
            paper.scene()->getDataMgr()->getPainterContent(document);
        }
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        b.draw(way(10));
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 1);
        a.draw(way(11));
        a.scene()->setPainterContent(document, false, false);
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 3);
        // By now the first board has its own document back from the channel. The count has to stay
        // 3: its echo must not add the items once more.
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho() && ZelLoopback::drain(10000));
        QCOMPARE(a.scene()->getShapeCountZelx(), 3);
        // The document gave the first board pages of its own, so places differ.
        const auto items = [](const TestBoard &board) {
            QStringList idsAndLayers;
            // Fields 0 to 4 are the first five words of a line. The places come after them and are
            // left out.
            for (const QString &line : board.content())
                idsAndLayers.append(line.section(' ', 0, 4));
            return idsAndLayers;
        };
        QCOMPARE(items(a), items(b));
    }

    void otherBoardsTurnPagesInOneMovement()
    {
        QVector<double> pages;
        Class lesson;
        lesson.openSecond();
        TestBoard &b = *lesson.second;
        connect(b.view(), &ZelGraphicsView::currentPageChanged, this, [&pages](double page) { pages += page; });
        QSet<double> positions;
        // Samples the page on every pass of the event loop. Each position counts once in the set,
        // so more than five of them mean that the page passed through places in between, while
        // currentPageChanged is emitted only for the page where it stops.
        QTimer observer;
        connect(&observer, &QTimer::timeout, this, [&] { positions += b.view()->getCurrentPageIndex(); });
        observer.start(0);
        lesson.first->view()->turnToPage(1, true, true);
        QTRY_COMPARE(b.view()->getCurrentPageIndex(), 1.0);
        QVERIFY2(positions.size() > 5, "the page must move, not jump");
        QTRY_COMPARE(pages, QVector<double>{1.0});
    }

    void boardWithoutOthersUndoesItsOwnSteps_data()
    {
        QTest::addColumn<bool>("hasClassroom");
        QTest::addColumn<bool>("isOnline");
        QTest::newRow("no classroom") << false << true;
        QTest::newRow("local classroom") << true << true;
        QTest::newRow("offline") << true << false;
    }
    // In the second row the classroom is local, in the third it is a shared one whose board is
    // offline. In all three cases undo and redo must work without an echo from the channel, and
    // the log must stay empty.
    void boardWithoutOthersUndoesItsOwnSteps()
    {
        QFETCH(bool, hasClassroom);
        QFETCH(bool, isOnline);
        ZelLoopback::reset();
        ZelLoopback::setLogging(true);
        const std::unique_ptr<Model> classroom(hasClassroom ? new Model : nullptr);
        if (classroom)
            classroom->setLocalClassroom(isOnline);
        TestBoard board;
        board.scene()->setIsOnline(isOnline);
        board.scene()->initName("bb", BoardClassroom);
        QSignalSpy redoPossible(board.view(), &ZelGraphicsView::redoStatusChanged);
        board.draw(way(1));
        board.draw(way(2));
        board.scene()->undo();
        QTRY_COMPARE(redoPossible, QList<QVariantList>({{true}}));
        board.scene()->redo();
        QTRY_COMPARE(redoPossible, QList<QVariantList>({{true}, {false}}));
        QCOMPARE(board.scene()->getShapeCountZelx(), 2);
        QVERIFY(ZelLoopback::sent().empty());
    }

    /** A teacher stops sharing for a while. The class goes on, and so does she. */
    void whatABoardMakesAloneComesOnTop()
    {
        Class lesson(20);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        // A function that returns bool cannot use the QTRY macros, since they leave the function
        // without a value. qWaitFor() runs the event loop just as they do and gives false when the
        // time is up.
        const auto endsWith = [&](int items) {
            return QTest::qWaitFor([&] { return areEqual(a, b) && a.scene()->getShapeCountZelx() == items; });
        };
        ZelXShape *first = a.draw(way(1));
        b.draw(way(2));
        QVERIFY(endsWith(2));
        // This one may never leave.
        a.draw(way(3));
        setOnline(a, false);
        a.draw(way(4));
        a.draw(way(5));
        a.scene()->undo();
        Board::deleteItemsByCommand({first}, {}, a.scene(), false);
        b.draw(way(6));
        b.view()->turnToPage(2, true, false);
        QTest::qWait(100);
        // Alone the first board has strokes 1 to 5 without 5, which was undone, and without 1,
        // which was deleted. So 2, 3 and 4 remain. Neither stroke 6 nor the page turn of the class
        // has reached it.
        QCOMPARE(a.scene()->getShapeCountZelx(), 3);
        QCOMPARE(a.view()->getCurrentPageIndex(), 0.0);
        setOnline(a, true);
        // Strokes 2, 3, 4 and 6. What was done alone is put behind what the class did meanwhile,
        // so the next undo takes back the deletion, although stroke 6 was drawn later.
        QVERIFY(endsWith(4));
        QCOMPARE(a.view()->getCurrentPageIndex(), 2.0);
        // The deletion, and the stroke before it.
        b.scene()->undo();
        QVERIFY(endsWith(5));
        a.scene()->undo();
        QVERIFY(endsWith(4));
        a.scene()->redo();
        QVERIFY(endsWith(5));
        lesson.openThird();
        QTRY_COMPARE(lesson.third->content(), a.content());
    }

    /** The class's history is still on its way. */
    void whoReturnsWorksOnAtOnce()
    {
        Class lesson(20);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        const auto endsWith = [&](int items) {
            return QTest::qWaitFor([&] { return areEqual(a, b) && a.scene()->getShapeCountZelx() == items; });
        };
        a.draw(way(1));
        setOnline(a, false);
        setOnline(a, true);
        a.draw(way(2));
        // Stroke 1 may be on its way, in the history, or both when the board returns. It must
        // appear exactly once, and stroke 2, drawn before the history is here, must not be lost.
        QVERIFY(endsWith(2));
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho());
        a.scene()->undo();
        QVERIFY(endsWith(1));

        setOnline(a, false);
        ZelXShape *alone = a.draw(way(3));
        a.draw(way(4));
        b.draw(way(5));
        setOnline(a, true);
        // Stroke 3 is deleted and a new stroke begun while the history may still be arriving.
        // Strokes 1, 4, 5 and the unfinished one make 4.
        Board::deleteItemsByCommand({alone}, {}, a.scene(), false);
        Board::CommandDraw *stroke = a.press({100, 100});
        QVERIFY(endsWith(4));
        a.release(stroke);
        QTRY_VERIFY(areEqual(a, b) && !a.scene()->isAwaitingAnyEcho());
        // The stroke, the deletion, and what was drawn alone.
        for (const int left : {3, 4, 3, 2}) {
            a.scene()->undo();
            QVERIFY(endsWith(left));
        }
    }

    void returnsToAChannelThatAnswersNobody_data()
    {
        QTest::addColumn<int>("others");
        QTest::addColumn<bool>("isInParts");
        QTest::newRow("others have drawn") << 2 << false;
        QTest::newRow("more than one unit tells") << 10 << true;
        QTest::newRow("nobody has drawn") << 0 << false;
    }
    /** It tells what it keeps only to those who take the path, and nothing when it keeps nothing. */
    void returnsToAChannelThatAnswersNobody()
    {
        QFETCH(int, others);
        QFETCH(bool, isInParts);
        // exchange() takes the function away at once and hands the old one to the guard. The guard
        // puts it back also when a failed check leaves the test early, so later tests find it
        // again.
        const auto restore =
            qScopeGuard([offer = std::exchange(PathHistory::request, nullptr)] { PathHistory::request = offer; });
        Class lesson(20);
        lesson.openSecond();
        ZelLoopback::setUnkind(isInParts);
        TestBoard &a = *lesson.first, &b = *lesson.second;
        const auto endsWith = [&](int items) {
            return QTest::qWaitFor([&] { return areEqual(a, b) && a.scene()->getShapeCountZelx() == items; });
        };
        int items = 0;
        if (others > 0) {
            // It is back before the class has its stroke.
            a.draw(way(10));
            setOnline(a, false);
            setOnline(a, true);
            a.draw(way(11));
            QVERIFY(endsWith(items = 2));
        }
        // Each absence adds the strokes of the others, one drawn alone and one drawn right after
        // the return, then stroke 80. With two others the count goes from 2 to 6 and 7, then to 11
        // and 12. With none it goes from 0 to 2 and 3, then to 5 and 6.
        for (int absence = 0; absence < 2; ++absence) {
            setOnline(a, false);
            for (int i = 0; i < others; ++i)
                b.draw(way(20 + i));
            // The strokes of the others have to be with the class before this board returns, so
            // that only the history can tell it of them.
            QTRY_VERIFY(!b.scene()->isAwaitingAnyEcho());
            a.draw(way(40));
            setOnline(a, true);
            a.draw(way(60));
            items += others + 2;
            QVERIFY(endsWith(items));
            b.draw(way(80));
            QVERIFY(endsWith(++items));
        }
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho());
        for (const TestBoard *board : {&a, &b}) {
            board->scene()->undo();
            QVERIFY(endsWith(--items));
        }
        lesson.openThird();
        QTRY_COMPARE(lesson.third->content(), a.content());
    }

    void slidesHaveWhatWasDrawnMeanwhile_data()
    {
        QTest::addColumn<bool>("isAnswered");
        QTest::newRow("the channel answers") << true;
        QTest::newRow("it answers nobody") << false;
    }
    /** The board shows another slide when it returns. */
    void slidesHaveWhatWasDrawnMeanwhile()
    {
        QFETCH(bool, isAnswered);
        // Holds the present value before the row may set it to null, and restores it however the
        // test ends.
        const auto restore = qScopeGuard([offer = PathHistory::request] { PathHistory::request = offer; });
        if (!isAnswered)
            PathHistory::request = nullptr;
        Class lesson(20, "slide-1");
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        // Without this the board need not keep the records of slides it no longer shows, and the
        // test returns to two of them.
        a.view()->setCoursewareCached(true);
        a.draw(way(1));
        QTRY_VERIFY(areEqual(a, b) && !a.scene()->isAwaitingAnyEcho());
        setOnline(a, false);
        a.draw(way(2));
        // Also offline the board's own steps come back to it. The slide is changed only after
        // that, so that stroke 2 is already among what is kept for it.
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho());
        showSlide(a, "slide-2");
        a.draw(way(5));
        showSlide(a, "slide-3");
        b.draw(way(3));
        QTRY_VERIFY(!b.scene()->isAwaitingAnyEcho());
        // The board returns while it shows slide-3. It still has to send what it drew alone on
        // slide-1 and slide-2, and to take in what the others drew on slide-1.
        setOnline(a, true);
        QTest::qWait(400); // the end of the history
        b.draw(way(4));
        QTRY_VERIFY(!b.scene()->isAwaitingAnyEcho());
        QTest::qWait(400); // it is drawn little by little
        showSlide(a, "slide-1");
        // With what it has drawn alone, which the others have, too.
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 4);
        QTRY_VERIFY(areEqual(a, b));

        // Others clear what it has never shown in class.
        ZelLoopback::join("slide-2", "slide-2-second");
        showSlide(b, "slide-2-second");
        // This is stroke 5, made alone on slide-2. It can have come here only because the return
        // also sent slides that are not shown.
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 1);
        b.scene()->deleteAllPermanently(true);
        QTest::qWait(100); // the clear has arrived
        showSlide(a, "slide-2");
        QTest::qWait(100); // what is kept there is drawn little by little
        // The clear arrived while the first board showed slide-1. It must have emptied what was
        // kept for slide-2, or stroke 5 would be drawn again.
        QCOMPARE(a.scene()->getShapeCountZelx(), 0);
        b.draw(way(6));
        QTRY_VERIFY(areEqual(a, b));
    }

    // Stroke 1 was made alone and stroke 2 before the history could arrive. Closing must not wait
    // for that history, nor may it lose either stroke.
    void boardMayCloseRightAfterItsReturn()
    {
        Class lesson(20);
        lesson.openSecond();
        setOnline(*lesson.first, false);
        lesson.first->draw(way(1));
        setOnline(*lesson.first, true);
        lesson.first->draw(way(2));
        lesson.first.reset();
        QTRY_COMPARE(lesson.second->scene()->getShapeCountZelx(), 2);
    }

    void slidesThatAHostRegistersAreHeard_data() { slidesHaveWhatWasDrawnMeanwhile_data(); }
    /** Before the board has shown them. */
    void slidesThatAHostRegistersAreHeard()
    {
        QFETCH(bool, isAnswered);
        const auto restore = qScopeGuard([offer = PathHistory::request] { PathHistory::request = offer; });
        if (!isAnswered)
            PathHistory::request = nullptr;
        const Class lesson(5, "slide-1");
        const TestBoard &a = *lesson.first;
        ZelLoopback::join("slide-2", "slide-2-second");
        TestBoard b(2);
        b.scene()->initName("slide-2-second", BoardSmall);
        a.scene()->setBoardType(BoardSmall);
        a.view()->setCoursewareCached(true);
        // Takes the path of a slide that is not shown. Its records have no scene to go to and must
        // be kept until the slide is opened.
        a.scene()->regMoleCallback("slide-2");
        b.draw(way(1));
        QTest::qWait(50);
        setOnline(a, false);
        b.draw(way(2));
        QTRY_VERIFY(!b.scene()->isAwaitingAnyEcho());
        setOnline(a, true);
        QTest::qWait(400); // the end of the history
        b.draw(way(3));
        // The same steps as in showSlide(), but without taking the path, which has been done
        // above. Strokes 1, 2 and 3 were made before, during and after the absence, and all must
        // be there.
        a.view()->clearLocalContent();
        a.scene()->setSceneName("slide-2");
        a.scene()->getMoleDataManager()->loadPptCacheMoleData("slide-2");
        QTRY_VERIFY(areEqual(a, b) && a.scene()->getShapeCountZelx() == 3);
    }

    void slideIsTurnedRightAfterTheReturn_data()
    {
        QTest::addColumn<int>("msec");
        QTest::addColumn<bool>("isAnswered");
        // The different pauses let the slide change fall before, into or after the arrival of the
        // history, each on both kinds of channel.
        for (const int msec : {0, 10, 25, 50, 100}) {
            QTest::addRow("after %d ms", msec) << msec << true;
            QTest::addRow("after %d ms, on a channel that answers nobody", msec) << msec << false;
        }
    }
    /** Before the class has told what it has. */
    void slideIsTurnedRightAfterTheReturn()
    {
        QFETCH(int, msec);
        QFETCH(bool, isAnswered);
        const auto restore = qScopeGuard([offer = PathHistory::request] { PathHistory::request = offer; });
        if (!isAnswered)
            PathHistory::request = nullptr;
        Class lesson(20, "slide-1");
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        a.view()->setCoursewareCached(true);
        a.draw(way(1));
        QTRY_VERIFY(areEqual(a, b) && !a.scene()->isAwaitingAnyEcho());
        a.draw(way(2)); // it leaves with this one on its way
        setOnline(a, false);
        showSlide(a, "slide-2");
        showSlide(a, "slide-1");
        // Stroke 2 had left without an echo when the board went offline. Leaving the slide and
        // returning to it must neither lose it nor show it twice.
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 2);
        a.draw(way(3));
        b.draw(way(4));
        QTRY_VERIFY(!b.scene()->isAwaitingAnyEcho());
        setOnline(a, true);
        a.draw(way(5));
        QTest::qWait(msec);
        showSlide(a, "slide-2");
        // Strokes 1 to 5: 2 was under way when the board left, 3 was made alone, 4 by the others
        // meanwhile, and 5 after the return but before the slide was turned.
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 5);
        showSlide(a, "slide-1");
        QTRY_VERIFY(areEqual(a, b));
    }

    // A slide drawn alone can be larger than one request may be. The limit checked is the one of
    // the sender, 262144 bytes, and the total must exceed it, or a single request would pass the
    // test and prove nothing.
    void slideDrawnAloneLeavesInParts()
    {
        const Class lesson(0, "slide-1");
        TestBoard &a = *lesson.first;
        a.view()->setCoursewareCached(true);
        setOnline(a, false);
        QVector<QPointF> scribble;
        // The remainders keep 5000 points in a small area: point 750 lies at x = 100 + 50 and y =
        // 100 + 0.
        for (int i = 0; i < 5000; ++i)
            scribble.append({100.0 + i % 700, 100.0 + i % 50});
        for (int i = 0; i < 5; ++i)
            a.draw(scribble);
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho());
        showSlide(a, "slide-2");
        ZelLoopback::setLogging(true);
        setOnline(a, true);
        const int mostBytes = 262144;
        int allBytes = 0;
        // The log is read right after the return without running the event loop, so the kept slide
        // has to be sent within setOnline() itself.
        for (const ZelLoopback::SentRequest &request : ZelLoopback::sent()) {
            int bytes = 0;
            for (const IRequest::FootpathItem_s &item : request.records.front().items)
                bytes += int(item.data.length);
            QVERIFY(bytes <= mostBytes);
            allBytes += bytes;
        }
        QVERIFY(allBytes > mostBytes);
    }

    void classThatWasClearedMeanwhileIsEmpty()
    {
        Class lesson(20);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        a.draw(way(1));
        // What a board has sent and not got back when it leaves is sent again on its return.
        QTRY_VERIFY(b.scene()->getShapeCountZelx() == 1 && !a.scene()->isAwaitingAnyEcho());
        setOnline(a, false);
        b.scene()->deleteAllPermanently(true);
        QVERIFY(ZelLoopback::drain(10000));
        setOnline(a, true);
        // The board still has stroke 1, but the class had it before the absence and cleared it.
        // Its return must not bring it back as if it were new.
        QTRY_VERIFY(a.scene()->isSceneEmpty());
        a.draw(way(2));
        QTRY_VERIFY(areEqual(a, b) && b.scene()->getShapeCountZelx() == 1);
    }

    void onlyWhatWasDrawnAloneOutlivesAClear_data()
    {
        QTest::addColumn<bool>("isSlideTurned");
        QTest::newRow("the slide stays") << false;
        QTest::newRow("another slide is shown in between") << true;
    }
    // Stroke 1 was known to the class and goes with the clear. Stroke 2 was made alone, so nobody
    // can have meant it, and it is the one item left. The second row checks that this difference
    // is also kept with a slide that was put away and loaded again.
    void onlyWhatWasDrawnAloneOutlivesAClear()
    {
        QFETCH(bool, isSlideTurned);
        Class lesson(20, "slide-1");
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        a.view()->setCoursewareCached(true);
        a.draw(way(1));
        QTRY_VERIFY(b.scene()->getShapeCountZelx() == 1 && !a.scene()->isAwaitingAnyEcho());
        setOnline(a, false);
        a.draw(way(2));
        QTRY_VERIFY(!a.scene()->isAwaitingAnyEcho());
        if (isSlideTurned) {
            showSlide(a, "slide-2");
            showSlide(a, "slide-1");
            QTRY_COMPARE(a.scene()->getShapeCountZelx(), 2);
        }
        b.scene()->deleteAllPermanently(true);
        QVERIFY(ZelLoopback::drain(10000));
        setOnline(a, true);
        QTRY_VERIFY(areEqual(a, b) && b.scene()->getShapeCountZelx() == 1);
    }

    /** Backgrounds are no items, and outlive every clear. */
    void returnSettlesTheBackground_data()
    {
        // The columns follow the course of the test: what the board sets before it leaves, whether
        // the others clear, what they set, what the board sets alone and whether it means to send
        // that, and what all show at the end. A background set alone wins only if it was to be
        // sent: in the last row blue beats lime, while in the third an unsent blue gives way to
        // red.
        QTest::addColumn<QString>("own");
        QTest::addColumn<bool>("isCleared");
        QTest::addColumn<QString>("others");
        QTest::addColumn<QString>("alone");
        QTest::addColumn<bool>("isAloneSent");
        QTest::addColumn<QString>("last");
        QTest::newRow("none") << "" << false << ""
                              << "red" << false << "";
        QTest::newRow("its own") << "red" << true << ""
                                 << "" << false << "red";
        QTest::newRow("its own, hidden alone") << "red" << true << ""
                                               << "blue" << false << "red";
        QTest::newRow("somebody else's") << "red" << true << "lime"
                                         << "" << false << "lime";
        QTest::newRow("set alone") << "red" << false << "lime"
                                   << "blue" << true << "blue";
    }
    void returnSettlesTheBackground()
    {
        QFETCH(QString, own);
        QFETCH(bool, isCleared);
        QFETCH(QString, others);
        QFETCH(QString, alone);
        QFETCH(bool, isAloneSent);
        QFETCH(QString, last);
        // The classroom's own board has none.
        Class lesson(15, "small board");
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        set(a, own, true);
        QTRY_VERIFY(shows(b, own));
        setOnline(a, false);
        if (isCleared)
            b.view()->clearRemoteData();
        set(b, others, true);
        set(a, alone, isAloneSent);
        QVERIFY(ZelLoopback::drain(10000));
        QTest::qWait(50);
        setOnline(a, true);
        QTRY_VERIFY(shows(a, last) && shows(b, last));
        // The end of the history may still change the background, so all boards are checked once
        // more after it, together with one that knows only the history.
        QTest::qWait(400); // the end of the history
        lesson.openThird();
        QTRY_VERIFY(shows(*lesson.third, last));
        QVERIFY(shows(a, last) && shows(b, last));
    }

    void hiddenBackgroundIsBackWithItsSlide()
    {
        const Class lesson(30, "slide-1");
        const TestBoard &a = *lesson.first;
        set(a, "red", true);
        // Away and back at once, while the background may still be on its way. The board has to
        // show it again although its own scene has dropped it.
        for (const char *slide : {"slide-2", "slide-1"}) {
            a.scene()->clearSkin();
            a.scene()->setSceneName(slide);
        }
        QTRY_VERIFY(shows(a, "red"));
    }

    // The clear names the records it takes with it, and the background is among them. Items would
    // be gone, but this record must still be shown.
    void backgroundOutlivesAClearThatCatchesUpWithIt()
    {
        QByteArray record;
        const TestBoard other(1, 8);
        other.scene()->setRecordSink([&record](const QByteArray &sent) { record = sent; });
        set(other, "red", true);
        const TestBoard board(2);
        board.scene()->setSceneName("small board");
        board.scene()->initBoardPlayer(board.view());
        board.scene()->getBoardPlayer()->onClear(8, {record}, "small board");
        QVERIFY(shows(board, "red"));
    }

    /** Nobody else would tell late boards of it. */
    void backgroundIsKeptWhenItsAuthorHasTurnedAway()
    {
        Class lesson(30, "slide-1");
        lesson.openSecond();
        const TestBoard &a = *lesson.first, &b = *lesson.second;
        set(b, "red", true);
        // Sleeping instead of qWait() lets the threads of the boards work but handles no event
        // here. The background leaves, yet no scene has drawn it when its author turns away.
        QThread::msleep(15); // it has left
        b.scene()->clearSkin();
        b.scene()->setSceneName("slide-2");
        // The clear also wipes what the channel keeps, so the third board can learn of the
        // background only if this board tells of it again.
        a.scene()->deleteAllPermanently(true);
        QTRY_VERIFY(shows(a, "red"));
        QTest::qWait(100); // the clear is back
        lesson.openThird();
        QTRY_VERIFY(shows(*lesson.third, "red"));
    }

    /** Whoever clears the board: what its host has shown there alone is no matter of the class. */
    void backgroundThatNobodyWasToldOfStaysHere()
    {
        Class lesson(5, "slide-1");
        TestBoard &a = *lesson.first;
        set(a, "red", true);
        QTRY_VERIFY(!a.scene()->isSkinOvertaken() && ZelLoopback::drain(10000));
        ZelLoopback::join("slide-2", "slide-2-second");
        TestBoard b(2);
        b.scene()->initName("slide-2-second", BoardClassroom);
        // The old path is given back while the scene still has its old name, and the new one is
        // taken after the renaming.
        a.scene()->unRegMoleCallback();
        a.scene()->setSceneName("slide-2");
        a.scene()->regMoleCallback();
        set(a, "blue", false);
        b.draw(way(1));
        QTRY_VERIFY(areEqual(a, b));
        b.scene()->deleteAllPermanently(true);
        QTRY_VERIFY(a.scene()->isSceneEmpty());
        // Both sides clear in turn, since the board that clears could be the one that tells the
        // class of its background. Blue was set without sending and must show only here.
        a.scene()->deleteAllPermanently(true);
        a.draw(way(2));
        QTRY_VERIFY(areEqual(a, b));
        QVERIFY(shows(b, "") && shows(a, "blue"));
    }

    /** A host shows one board after the other in the same widget, also while the network is away. */
    void boardShowsWhatTheClassHasOfItsName_data()
    {
        // Each row is a small script. "init" and "name" are followed by the name of a board,
        // "take" and "give back" concern the path, and "leave" and "return" the network. The loop
        // in the test carries them out one by one.
        QTest::addColumn<QStringList>("calls");
        QTest::newRow("first name again") << QStringList{"init one"};
        QTest::newRow("second name") << QStringList{"init two"};
        QTest::newRow("and back") << QStringList{"init two", "init one"};
        QTest::newRow("from a slide back to the first") << QStringList{"name two", "init one"};
        QTest::newRow("path given back") << QStringList{"give back", "name two", "take"};
        QTest::newRow("path taken") << QStringList{"name two", "take"};
        QTest::newRow("path given back alone") << QStringList{"leave", "give back", "name two", "take", "return"};
        QTest::newRow("second name alone") << QStringList{"leave", "init two", "return"};
    }
    void boardShowsWhatTheClassHasOfItsName()
    {
        QFETCH(QStringList, calls);
        Class lesson(5, "one");
        lesson.openSecond();
        ZelLoopback::join("two", "two-second");
        TestBoard two(3);
        two.scene()->initName("two-second", BoardClassroom);
        const QMap<QString, TestBoard *> others{{"one", lesson.second.get()}, {"two", &two}};
        others["one"]->draw(way(1));
        others["two"]->draw(way(2));
        TestBoard &board = *lesson.first;
        QTRY_VERIFY(areEqual(board, *others["one"]));

        for (const QString &call : calls) {
            // Both "init " and "name " have five letters with the space, so "init two" gives
            // "two". The other calls do not use the result.
            const QString name = call.mid(5);
            if (call.startsWith("init ") || call.startsWith("name "))
                board.view()->clearLocalContent();
            if (call.startsWith("init "))
                board.scene()->initName(name, BoardClassroom);
            else if (call.startsWith("name "))
                board.scene()->setSceneName(name);
            else if (call == "take")
                board.scene()->regMoleCallback();
            else if (call == "give back")
                board.scene()->unRegMoleCallback();
            else
                setOnline(board, call == "return");
        }
        // The script decides which name the board ends with, and that name picks the partner. One
        // stroke of the partner must be there, no more, even if the board had shown it before.
        // Then one from each side makes 3.
        TestBoard &other = *others[board.scene()->getName()];
        QTRY_VERIFY(areEqual(board, other) && other.scene()->getShapeCountZelx() == 1);
        other.draw(way(3));
        board.draw(way(4));
        QTRY_VERIFY(areEqual(board, other) && other.scene()->getShapeCountZelx() == 3);

        // Nor does it keep the next board of a name from its history.
        lesson.first.reset();
        for (const QString &name : others.keys()) {
            TestBoard next(1);
            next.scene()->initName(name, BoardClassroom);
            QTRY_VERIFY(areEqual(next, *others[name]));
        }
    }

    /** What others have just sent is still being drawn, little by little. The class has it all. */
    void boardIsNamedAnewWhileOthersWork_data()
    {
        QTest::addColumn<bool>("isCleared");
        QTest::newRow("a stroke goes on") << false;
        QTest::newRow("the board is cleared") << true;
    }
    void boardIsNamedAnewWhileOthersWork()
    {
        QFETCH(bool, isCleared);
        Class lesson(30);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        Board::CommandDraw *stroke = b.press({100, 100});
        // Every round extends the open stroke and draws another, so 30 finished strokes and the
        // open one make the 31 items expected at the end.
        for (int i = 0; i < 30; ++i) {
            b.move(stroke, way(i));
            b.draw(way(i));
        }
        QTRY_VERIFY(!a.scene()->isSceneEmpty());
        if (isCleared) {
            b.release(stroke);
            b.scene()->deleteAllPermanently(true);
            QThread::msleep(10); // it has left
        }
        // The board takes its own name again while records from before still wait to be drawn.
        // These and the new history overlap, and no item may appear twice or come back after the
        // clear.
        a.view()->clearLocalContent();
        a.scene()->initName("bb", BoardClassroom);
        if (!isCleared)
            b.release(stroke);
        QTest::qWait(400); // all of it has been drawn, unless the machine is busy
        QTRY_COMPARE(a.content(), b.content());
        QCOMPARE(a.scene()->getShapeCountZelx(), isCleared ? 0 : 31);
    }

    /** The network comes and goes while both draw. */
    void returnsInARowLoseNothing()
    {
        Class lesson(15);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        for (int i = 0; i < 20; ++i) {
            a.draw(way(i));
            b.draw(way(100 + i));
            // Even rounds leave and odd ones return, so round 19 ends online. The pauses of 0, 7,
            // 14, 21, 28, 35, 2 ms and so on let each change meet the records at another moment.
            setOnline(a, i % 2 != 0);
            QTest::qWait(i * 7 % 40);
        }
        QTRY_VERIFY(areEqual(a, b) && b.scene()->getShapeCountZelx() == 40);
    }

    void stepsUnderWayCanBeUndoneOffline()
    {
        Class lesson(30);
        TestBoard &a = *lesson.first;
        for (int i = 0; i < 3; ++i)
            a.draw(way(i));
        Board::CommandDraw *last = a.press({100, 100});
        const QString key = last->toKeyString();
        a.release(last);
        a.scene()->undo();
        BoardSender *sender = a.scene()->getBoardSender();
        // Makes the sender pass on its records now and waits for it. The steps are then surely on
        // the channel when the board goes offline, and their echo finds it gone.
        QMetaObject::invokeMethod(
            sender, [sender] { sender->onSend(false); }, Qt::BlockingQueuedConnection);
        a.scene()->setIsOnline(false);
        emit a.view()->statusChanged(false);
        // The echo will not be taken any more, so going offline has to settle the step itself.
        // Otherwise the undos below would wait for it for ever.
        QTRY_VERIFY(!a.scene()->isAwaitingEcho(key));
        // Counted after the record has come back to the scene.
        int returned = 0;
        // The sender emits on its own thread while the listener lives here, so the count rises
        // only when this thread handles events, never in the middle of an undo.
        const QObject listener;
        connect(sender, &BoardSender::cachePptMoleData, &listener, [&returned] { ++returned; });
        for (int left = 2; left >= 0; --left) {
            returned = 0;
            a.scene()->undo();
            QCOMPARE(a.scene()->getShapeCountZelx(), left);
            QTRY_VERIFY(returned > 0);
        }
        a.scene()->redo();
        QCOMPARE(a.scene()->getShapeCountZelx(), 1);
    }

    void closedBoardHasSentAllOfItsStroke()
    {
        Class lesson;
        lesson.openSecond();
        TestBoard &b = *lesson.second;
        for (int i = 0; i < 10; ++i) {
            TestBoard closing(3);
            closing.scene()->initName("bb", BoardClassroom);
            closing.draw(way(i));
            // Board i closes after i passes of the event loop, so each one is caught at another
            // stage of sending.
            for (int passes = 0; passes < i; ++passes)
                QCoreApplication::processEvents();
        }
        {
            // This one closes while the pen is down.
            ShownBoard closing("bb");
            closing->setIsOnline(true);
            const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
            closing->setBoardToolNew(&pen);
            // Nothing lifts the pen: closing has to send the last move, which reaches x = 900, and
            // the end of the stroke, or the others would wait for an unfinished shape. It is the
            // eleventh after ten closed boards.
            closing.press({100, 100});
            closing.move({300, 100});
            closing.move({900, 100});
        }
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 11);
        QTRY_VERIFY(b.scene()->itemsBoundingRect().right() >= 900);
        for (const ZelXShape *shape : b.scene()->getAllShapes())
            QTRY_VERIFY(shape->isDrawFinished());
    }

    /** What is on its way comes back with the group in which it was made. */
    void changeOfTheGroupLosesNoStep()
    {
        Class lesson(30);
        TestBoard &a = *lesson.first;
        a.draw(way(1));
        ZelXShape *second = a.draw(way(2));
        User user;
        user.groupId = 2;
        lesson.classroom.setUser(Model::getLocalUserId(), user);
        // Both strokes were sent in the former group and return after the switch. Their echo must
        // still be matched, or the undo would never report that a redo is possible.
        emit lesson.classroom.getCommandGroup()->groupSwitched();
        QSignalSpy redo(a.view(), &ZelGraphicsView::redoStatusChanged);
        a.scene()->undo();
        QTRY_VERIFY(!redo.isEmpty() && redo.last().first().toBool());
        a.scene()->redo();
        QCOMPARE(a.scene()->getShapeCountZelx(), 2);
        // The redo has to bring back the same object and not a copy of it, since pointers to the
        // shape may still be in use.
        QVERIFY(a.scene()->isOnBoard(second));
    }

    /** A few bytes can undo thousands of items. Here the host takes long to hear of each. */
    void slowRecordsLeaveTheWindowAlive()
    {
        Class lesson;
        ZelGraphicsScene *scene = lesson.first->scene();
        scene->setDataModifiedNotice(true);
        // Every change now costs 10 ms on the thread of the window. Playing therefore has to stop
        // after a while by time and not by a number of records.
        connect(scene, &ZelGraphicsScene::dataModified, this, [] { QTest::qSleep(10); });
        for (const QByteArray &record : strokesOfSomebodyElse(5))
            scene->getBoardPlayer()->playSoon(lesson.name, 7, record, true);
        // Part of the five strokes may be drawn at once, but not all. The rest comes with the
        // event loop in the next line.
        QVERIFY(scene->getShapeCountZelx() < 4);
        QTRY_COMPARE(scene->getShapeCountZelx(), 5);

        for (const QByteArray &record : strokesOfSomebodyElse(5))
            scene->getBoardPlayer()->onHistory(lesson.name, 7, record);
        // The deadline has already passed, so the call may do very little and returns true because
        // records are left. Five strokes were there before, so fewer than 7 means at most one
        // more.
        QVERIFY(scene->getBoardPlayer()->playWaiting(QDeadlineTimer(0)));
        QVERIFY(scene->getShapeCountZelx() < 7);
        QTRY_COMPARE(scene->getShapeCountZelx(), 10);

        // Nor does leaving the class take longer for them.
        for (QByteArray record : strokesOfSomebodyElse(40))
            scene->getBoardPlayer()->playSoon(lesson.name, 8, record.replace(2, 8, QByteArray(8, '\x08')), true);
        // Ten strokes are drawn and 40 wait. Going offline has to drop the waiting ones instead of
        // playing them to the end, which would give 50.
        scene->setIsOnline(false);
        QVERIFY(!scene->getBoardPlayer()->isPlayingHistory());
        QVERIFY(scene->getShapeCountZelx() < 40);
    }

    /** A board draws for whoever was signed in when it was made, and tiles for their students. */
    void whoeverSignsInIsSeen()
    {
        Class lesson(10);
        lesson.openSecond();
        TestBoard &a = *lesson.first, &b = *lesson.second;
        ZelLoopback::join("bb-second", "bb", 9);
        Board::CommandDraw *stroke = a.press({100, 100});
        a.move(stroke, {{200, 300}});
        QTRY_COMPARE(b.scene()->getShapeCountZelx(), 1);
        b.view()->turnToPage(0.5, true, false); // for whoever comes later, the sender of all
        QTRY_COMPARE(a.view()->getCurrentPageIndex(), 0.5);
        // The third board opens in the middle of a stroke at page 0.5. It has to take over both
        // from the history and then follow the stroke live.
        lesson.openThird();
        const TestBoard &late = *lesson.third;
        QTRY_COMPARE(late.scene()->getShapeCountZelx(), 1);
        a.move(stroke, {{400, 200}});
        QTRY_VERIFY(areEqual(a, late));
        // The qualified call serializes only the header, not the whole command. With the phase set
        // to finished, this looks like the end of the open stroke, but it comes from sender 99 and
        // must not end it: the moves after it still have to arrive.
        QByteArray end = stroke->CommandHeader::serialize(); // by somebody else
        end[Board::CommandHeader::headerSize - 2] = char(Board::PhaseFinished);
        lesson.deliver(99, end);
        a.move(stroke, {{500, 100}});
        a.release(stroke);
        QTRY_VERIFY(areEqual(a, b) && areEqual(a, late) && !a.scene()->isAwaitingAnyEcho());
        a.scene()->undo();
        QTRY_VERIFY(b.scene()->isSceneEmpty() && late.scene()->isSceneEmpty());
        // From here on somebody else is signed in while the boards stay. Strokes, the page turn
        // and the clear must still reach the other side and find their echo.
        ZelEngine::CoreEngine::instance()->setUserId(9);
        b.draw(way(0));
        QTRY_COMPARE(a.scene()->getShapeCountZelx(), 1);
        a.view()->turnToPage(1, true, false);
        a.scene()->deleteAllPermanently(true);
        QTRY_VERIFY(b.scene()->isSceneEmpty());
        b.draw(way(1));
        QTRY_VERIFY_WITH_TIMEOUT(areEqual(a, b) && a.scene()->getShapeCountZelx() == 1, 2000);
    }

    void nobodyGoesOnWithSomebodyElsesStroke_data()
    {
        QTest::addColumn<quint64>("sender");
        QTest::newRow("sent by its author") << quint64(7);
        QTest::newRow("sent for its author") << quint64(8);
        QTest::newRow("on a channel that names nobody") << quint64(0);
    }
    // After each record of the real stroke a stranger sends another start for the same item, the
    // points again and the end. A board that let any of these in would show doubled points or end
    // the stroke early.
    void nobodyGoesOnWithSomebodyElsesStroke()
    {
        QFETCH(quint64, sender);
        Class lesson;
        const QByteArrayList stroke = strokesOfSomebodyElse(1);
        const QByteArray points = stroke.at(1);
        QByteArray otherStart = stroke.first(); // of the same item
        // Changes one byte, so that this start differs from the real one although it names the
        // same item.
        otherStart[17] = char(otherStart.at(17) + 1);
        for (const QByteArray &record : stroke) {
            lesson.deliver(sender, record);
            for (const QByteArray &intrusion : {otherStart, points, stroke.last()})
                lesson.deliver(99, intrusion);
        }
        // Plays only the real records, without channel or intruder, and so gives the points that
        // the stroke must have.
        const TestBoard expected(6);
        for (const QByteArray &record : stroke)
            expected.scene()->addCommand(QString(), record, true);
        // Serves as a marker: when its echo is back, everything delivered before it has been
        // handled. The real stroke and this one make 2 items.
        lesson.first->draw(way(9));
        QTRY_VERIFY(!lesson.first->scene()->isAwaitingAnyEcho());
        QCOMPARE(lesson.first->content().size(), 2);
        const ZelXUuid id = expected.scene()->getAllShapes().first()->getItemId();
        const auto pointsOf = [id](const TestBoard &board) {
            return dynamic_cast<ZelXStrokeBase *>(board.scene()->findShape(id))->getPoints();
        };
        QCOMPARE(pointsOf(*lesson.first), pointsOf(expected));
    }

    void classMayEndWhileBoardsSend()
    {
        std::atomic_bool isOver{false};
        const std::unique_ptr<QThread> sender(QThread::create([&isOver] {
            while (!isOver)
                PresentClass::group();
        }));
        sender->start();
        // Each classroom is destroyed in the statement that makes it, so the other thread asks for
        // the group while classrooms come and go 5000 times.
        for (int i = 0; i < 5000; ++i)
            std::make_unique<Model>();
        isOver = true;
        // The thread has to end before its object is destroyed, as Qt does not allow a running
        // QThread to be deleted.
        QVERIFY(sender->wait());
    }

    void damagedPageRecordsTurnNothing()
    {
        Class lesson;
        TestBoard &a = *lesson.first;
        a.view()->turnToPage(1, false, false);
        // Only built to be serialized: it is never carried out on this board, whose page stays at
        // 1 until its record is played.
        Board::CommandChangePage turn(a.scene(), a.view());
        turn.setPage(2);
        const QByteArray whole = turn.serialize();
        QByteArray endless = whole;
        endless.replace(20, 8, QByteArray::fromHex("7ff0000000000000"));
        const QByteArray old = QByteArray::fromHex("051e400400000000000009");
        // The page is checked before each record, so every check covers the one played before it.
        // The four damaged ones, cut short or with bytes replaced, must leave page 1. The whole
        // one comes last and shows that a good record still turns to page 2.
        for (const QByteArray &record : {whole.left(27), endless, old.left(10), old.left(2), whole}) {
            QCOMPARE(a.view()->getCurrentPageIndex(), 1.0);
            a.scene()->getBoardPlayer()->onPlay("bb", 99, record, false);
        }
        QCOMPARE(a.view()->getCurrentPageIndex(), 2.0);
    }
};

QTEST_MAIN(TestBoardsInStep)
#include "tst_boardsinstep.moc"
