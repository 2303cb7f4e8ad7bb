/*
 * Opens several boards under the same path, lets them draw, undo, redo and clear while records
 * travel with a delay, and checks that boards of one path end with the same content. Records pass
 * through ZelLoopback, and a Model supplies the class and group where a test needs them. The whole
 * suite runs twice, once for each setting of the increment switch, which init() sets before a test
 * opens its boards. As records arrive later through the event loop, most checks poll; a plain
 * comparison is used where the state must already hold.
 */
#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QtTest>

#include <algorithm>

namespace {

/** An X board of a student, as the teacher's program shows it. */
class SmallBoard : public TestBoard
{
public:
    // The path decides which boards belong together, while the device code has to differ between
    // boards of one path. The online state is set before the path is given, so a board can be
    // offline from its very start.
    SmallBoard(const QString &path, quint8 deviceCode, bool isOnline = true)
        : TestBoard(std::make_unique<ZelXPainter>(nullptr, 1280, 590, 50, ResizeFit, true, deviceCode))
    {
        widget()->setIsOnline(isOnline);
        widget()->initName(path, BoardSmall, true);
        widget()->setPainterEnable(true);
    }
    // The cast holds because the constructor gives the base class a ZelXPainter as its view.
    ZelXPainter *widget() const { return static_cast<ZelXPainter *>(view()); }
    // Splits the two interfaces: a dot reaches the drawing helpers of TestBoard, an arrow the
    // painter. Through a pointer in Boards, an arrow reaches the helpers, and the painter needs
    // (*pointer)-> instead.
    ZelXPainter *operator->() const { return widget(); }
};

using Boards = std::vector<std::unique_ptr<SmallBoard>>;

} // namespace

/** The small boards of a class, by both ways in which they get their records. */
class TestSmallBoards : public QObject
{
    Q_OBJECT

    static void switchTo(Model &classroom, quint8 groupId)
    {
        // The user gets the new group before the signal goes out, so that whoever hears it finds
        // the new group in place.
        classroom.setUser(0, {"teacher", User::Teacher, true, groupId});
        emit classroom.getCommandGroup()->groupSwitched();
    }
    /** Whether each board of a student shows the same as the one before it. */
    static bool areAlike(const Boards &boards, const QVector<int> &students)
    {
        // Both lists go by the same index, so a board and its student must be added together.
        // Boards of different students are not compared.
        for (int i = 1; i < students.size(); ++i) {
            for (int j = 0; j < i; ++j) {
                if (students[i] == students[j] && boards[size_t(i)]->content() != boards[size_t(j)]->content())
                    return false;
            }
        }
        return true;
    }

private slots:
    /** Each test runs once for each way. */
    void initTestCase_data()
    {
        QTest::addColumn<bool>("isIncrementOn");
        QTest::newRow("the channel keeps the records") << true;
        QTest::newRow("this program does") << false;
    }
    void initTestCase()
    {
        // The drawings of the tests belong to this user; the test that changes the user sets 7
        // again at its end.
        ZelEngine::CoreEngine::instance()->setUserId(7);
        ZelSettings::instance()->setSetting("BB_TIME_INTERVAL", 5);
    }
    void init()
    {
        QFETCH_GLOBAL(bool, isIncrementOn);
        // Comes before a test opens its boards. A test sets its own delay or logging in its body,
        // after this reset.
        MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(isIncrementOn);
        ZelLoopback::reset();
    }

    void workFromAllSidesEndsAlike()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 1});
        ZelLoopback::setDelay(20);
        Boards boards;
        QVector<int> students;
        quint8 deviceCode = 1;
        // Adds to both lists at once and gives a new device code. Boards 0, 2 and later 4 belong
        // to student 1, boards 1 and 3 to student 2.
        const auto open = [&](int student) {
            boards.push_back(std::make_unique<SmallBoard>(QString("small-%1").arg(student), deviceCode++));
            students.append(student);
        };
        // Each student's board is open twice: small and large.
        for (int student : {1, 2, 1, 2})
            open(student);

        // The fixed seed repeats the same choice of boards and actions in every run, though not
        // the same timing.
        QRandomGenerator random(3);
        const auto work = [&](int steps) {
            for (int i = 0; i < steps; ++i) {
                const int place = random.bounded(int(boards.size()));
                SmallBoard &board = *boards[size_t(place)];
                // Of twelve values, 0 clears, 1 to 3 undo, 4 redoes and the other seven draw, so
                // the boards tend to fill up. The pause below is under 10 ms, shorter than the
                // delay of 20, so actions overlap with records still under way.
                const int action = random.bounded(12);
                if (action == 0)
                    board->deleteAllPermanently(true);
                else if (action < 4)
                    board->slotUndo();
                else if (action < 5)
                    board->slotRedo();
                else
                    board.draw({{random.bounded(1200.0), 100}, {random.bounded(1200.0), 400}});
                QTest::qWait(random.bounded(10));
            }
        };
        work(12);
        QTRY_VERIFY(areAlike(boards, students));
        // A third one comes late, while the others go on.
        boards[0]->draw({{100, 100}, {300, 400}});
        open(1);
        work(12);
        boards[1]->draw({{100, 100}, {300, 400}});
        boards[4]->draw({{200, 100}, {400, 400}});
        QTRY_VERIFY(areAlike(boards, students));
        // The boards may be alike for a moment while records are still travelling. After three
        // times the delay they have to be alike still.
        QTest::qWait(60);
        QVERIFY(areAlike(boards, students));
        // Guards against a hollow success, as empty boards would be alike too.
        QVERIFY(!boards[4]->content().isEmpty());

        const QStringList first = boards[0]->content();
        const QStringList second = boards[1]->content();
        // What is drawn at the last moment belongs to the old group.
        boards[0]->draw({{500, 100}, {600, 400}});
        switchTo(classroom, 2);
        QTRY_COMPARE(boards[0]->content(), QStringList());
        work(12);
        boards[2]->draw({{100, 100}, {300, 400}});
        QTRY_VERIFY(areAlike(boards, students));
        switchTo(classroom, 1);
        // One more than before: the stroke drawn just before the switch was kept for group 1. The
        // other student's content is exactly as it was, so nothing from group 2 came along.
        QTRY_COMPARE(boards[0]->content().size(), first.size() + 1);
        QTRY_COMPARE(boards[1]->content(), second);
        QTRY_VERIFY(areAlike(boards, students));
    }

    void aClearTakesWhatHasHalfLeft()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 0});
        ZelLoopback::setDelay(20);
        SmallBoard small("small-8", 1), large("small-8", 2);
        small.draw({{100, 100}, {300, 400}});
        QTRY_COMPARE(large.content().size(), 1);
        // When the clear comes, these strokes are at least 30, 20 and 10 ms old and the next one
        // is new, against a delay of 20. The clear has to take them all, whether or not the
        // clearing board has seen them.
        for (int i = 0; i < 3; ++i) {
            small.draw({{200, 100}, {400, 400}});
            QTest::qWait(10);
        }
        small.draw({{300, 100}, {500, 400}});
        large->deleteAllPermanently(true);
        QTRY_COMPARE(small.content(), QStringList());
    }

    void aBackgroundStaysForBoardsThatComeLate()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 0});
        SmallBoard small("small-7", 1);
        QPixmap background(64, 30);
        background.fill(Qt::red);
        small->skinInfoRequested(QJsonObject(), background, true, true);
        small.draw({{100, 100}, {300, 400}});
        // Gives the background and the stroke time to leave the first board, so the second one has
        // to get them from what is kept.
        QTest::qWait(50);
        const SmallBoard before("small-7", 2);
        QTRY_VERIFY(!before->getSkinOriginImage().isNull());
        QTRY_COMPARE(before.content().size(), 1);
        small->deleteAllPermanently(true);
        QTRY_COMPARE(before.content().size(), 0);
        // The clear takes the strokes but not the background, neither here nor for a board opened
        // afterwards.
        QVERIFY(!before->getSkinOriginImage().isNull());
        QTest::qWait(50);
        const SmallBoard after("small-7", 3);
        QTRY_VERIFY(!after->getSkinOriginImage().isNull());
    }

    void aHostMayCloseABoardAsSoonAsItIsLoaded_data()
    {
        QTest::addColumn<bool>("hasPicture");
        QTest::newRow("strokes") << false;
        QTest::newRow("and a picture that comes last") << true;
    }
    void aHostMayCloseABoardAsSoonAsItIsLoaded()
    {
        QFETCH(bool, hasPicture);
        TestBoard writer(1);
        QList<QByteArray> records;
        writer.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        writer.draw({{100, 100}, {300, 400}});
        // The QPointer turns null when the board is deleted, which is how the test sees that the
        // handler below has run.
        QPointer<ZelXPainter> board = new ZelXPainter(nullptr, 1280, 590, 50, ResizeFit, true, 2);
        board->initName("preview", BoardSmall, false);
        // Deletes the board from within its own signal, so the code that emits it must not touch
        // the board afterwards.
        connect(board, &ZelXPainter::finishLoadRemoteData, [&board] { delete board; });
        if (hasPicture)
            board->getScene()->startDownloadPixmap();
        board->setRemoteData(records, true);
        if (hasPicture) {
            QTest::qWait(10);
            // The strokes are loaded by now, but the signal has to wait for the picture, so the
            // board must still exist.
            QVERIFY(board);
            board->getScene()->endDownloadPixmap();
        }
        QTRY_VERIFY(!board);
        // Runs the event loop once more, so that work left behind for the deleted board would show
        // up here.
        QTest::qWait(10);
    }

    void aStrokeIsWholeWhileTheClassOpens()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 0});
        const int students = 4;
        {
            // These boards live only within the block. They leave 40 strokes per student behind,
            // which the new boards then have to load.
            Boards earlier;
            for (int i = 0; i < students; ++i) {
                earlier.push_back(std::make_unique<SmallBoard>(QString("small-%1").arg(i), quint8(i + 1)));
                for (int stroke = 0; stroke < 40; ++stroke)
                    earlier.back()->draw({{10.0 * stroke, 100}, {10.0 * stroke + 5, 200}});
            }
            QTest::qWait(50);
        }
        ZelLoopback::drain(10000);
        Boards boards;
        for (int i = 0; i < students; ++i)
            boards.push_back(std::make_unique<SmallBoard>(QString("small-%1").arg(i), quint8(i + 101)));
        // The last one waits longest for what is kept.
        Board::CommandDraw *stroke = boards.back()->press({700, 300});
        // The stroke is looked up by its id at the end, so the check does not depend on the
        // command that drew it.
        const ZelXUuid id = stroke->getItemId();
        for (int i = 0; i < 30; ++i) {
            QCoreApplication::processEvents();
            boards.back()->move(stroke, {QPointF(700 + 10 * i, 320)});
        }
        boards.back()->release(stroke);
        for (const auto &board : boards)
            QTRY_COMPARE(board->content().size(), board == boards.back() ? 41 : 40);
        ZelXShape *drawn = (*boards.back())->getScene()->findShape(id);
        QVERIFY(drawn);
        // The moves go from x = 700 to 990, a width of 290. A stroke that lost its beginning or
        // end during loading would be narrower.
        QVERIFY(drawn->getSceneRect().width() > 280);
    }

    void offlineItIsOnItsOwn()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 0});
        SmallBoard small("small-9", 1), large("small-9", 2);
        small.draw({{100, 100}, {200, 200}});
        QTRY_COMPARE(large.content().size(), 1);
        large->setIsOnline(false);
        small.draw({{300, 100}, {400, 200}});
        large.draw({{500, 100}, {600, 200}});
        large.draw({{700, 100}, {800, 200}});
        QTest::qWait(250);
        large->slotUndo();
        // One shared stroke and two of its own, less the one undone. The other board also has two,
        // but a different second one, so going offline has cut both directions.
        QCOMPARE(large.content().size(), 2);
        QCOMPARE(small.content().size(), 2);
        large->setIsOnline(true);
        QTRY_COMPARE(large.content(), small.content());
        large.draw({{500, 100}, {600, 200}});
        // Three and not four: the stroke drawn offline was dropped when the board came back and
        // did not reach the other one.
        QTRY_COMPARE(small.content().size(), 3);
    }

    void boardsThatAreOfflineTogetherShowTheSame()
    {
        Model classroom;
        classroom.setUser(0, {"teacher", User::Teacher, true, 0});
        SmallBoard small("small-6", 1), large("small-6", 2), online("small-6", 3);
        small.draw({{100, 100}, {200, 200}});
        QTRY_COMPARE(large.content().size(), 1);
        small->setIsOnline(false);
        large->setIsOnline(false);
        small.draw({{300, 100}, {400, 200}});
        QTRY_COMPARE(large.content().size(), 2);
        // Opened offline, it has to find both the earlier stroke and the one drawn offline, while
        // the online board stays at one.
        const SmallBoard late("small-6", 4, false);
        QTRY_COMPARE(late.content(), small.content());
        QCOMPARE(online.content().size(), 1);
    }

    void undoWorksWithoutAClass()
    {
        // There is no Model here, so undo and redo have to work across the boards without a class
        // or group.
        SmallBoard small("alone", 1), large("alone", 2);
        small.draw({{100, 100}, {200, 200}});
        QTRY_COMPARE(large.content().size(), 1);
        large->slotUndo();
        QTRY_COMPARE(small.content().size(), 0);
        small->slotRedo();
        QTRY_COMPARE(large.content().size(), 1);
        // Drawn by one just before the other clears: neither waits for it for ever.
        large.draw({{300, 100}, {400, 200}});
        small->deleteAllPermanently(true);
        QTRY_COMPARE(large.content().size(), 0);
        large.draw({{300, 100}, {400, 200}});
        QTRY_COMPARE(small.content().size(), 1);
        // The undo on one board takes the stroke that the other drew after the clear, so the clear
        // has not upset the shared steps.
        small->slotUndo();
        QTRY_COMPARE(large.content().size(), 0);
    }

    void drawingsMoveWithTheUser()
    {
        QFETCH_GLOBAL(bool, isIncrementOn);
        if (!isIncrementOn)
            QSKIP("This program has one user at a time.");
        Model classroom;
        classroom.setLocalClassroom(true);
        SmallBoard board("own", 1);
        board.draw({{100, 100}, {200, 200}});
        // Counts what is kept under this path for the current user and classroom, which is why the
        // number changes below without any drawing.
        const auto keptRecords = [] { return MoleDataManagerLi::instance()->getFootPathList("own").size(); };
        QTRY_VERIFY(keptRecords() > 0);
        const int drawn = keptRecords();
        ZelEngine::CoreEngine::instance()->setUserId(8);
        classroom.setClassroomId(5);
        QCOMPARE(keptRecords(), 0);
        // Passes 7, the id of the user before the change. Until this call nothing is kept for the
        // new user; afterwards the same number of records is there.
        board->updateClassroomInfo(7, 0, 0);
        QCOMPARE(keptRecords(), drawn);
        QCOMPARE(board->getUid(), quint64(8));
        ZelEngine::CoreEngine::instance()->setUserId(7);
    }

    void oneRequestForAPathHoweverManyBoards()
    {
        QFETCH_GLOBAL(bool, isIncrementOn);
        if (isIncrementOn)
            QSKIP("The sender's thread may be quicker than this one.");
        Model classroom;
        ZelLoopback::setLogging(true);
        SmallBoard a("small-1", 1), b("small-1", 2), c("small-2", 3);
        for (SmallBoard *board : {&a, &b, &c})
            board->draw({{100, 100}, {200, 200}});
        // Boards of other tests may still have something to send.
        const auto requests = [] {
            const auto sent = ZelLoopback::sent();
            return std::count_if(sent.begin(), sent.end(), [](const ZelLoopback::SentRequest &request) {
                // Searching backwards from position 0 can match only at the start, so this tests
                // for the prefix. The path of the first record stands for the whole request.
                return request.records.front().path.rfind("small-", 0) == 0;
            });
        };
        // Three boards drew, but two of them share a path, so their records have to go out in one
        // request.
        QTRY_COMPARE(int(requests()), 2);
        QTRY_COMPARE(a.content(), b.content());
        QCOMPARE(a.content().size(), 2);
    }
};

QTEST_MAIN(TestSmallBoards)
#include "tst_smallboards.moc"
