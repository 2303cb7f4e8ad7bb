/*
 * Plays out lessons between two boards on a test channel and checks what one board shows of the
 * person at work on the other. A Lesson enters both people in a Model before it creates their
 * boards. Input on one board reaches the other with deliverAll(), and then shownOn() and namesOn()
 * tell which labels are visible there. Some tests leave out the channel and drive the label
 * managers, the nicknames or the screen markers directly.
 */
#include "LinkEngine/model.h"
#include "VncShow/VncShowRecv.h"
#include "ZelBaseSupport/ZelNicknameMngr.h"
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commanderaser.h"
#include "commands/newcommands/commandfactory.h"
#include "labels/drawingcursormgr.h"
#include "labels/drawinglabel.h"
#include "labels/userlabel.h"
#include "labels/userlabelmgr.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

#include <limits>

#include <qpa/qwindowsysteminterface.h>

namespace {

constexpr quint64 Teacher = 7;
constexpr quint64 Student = 8;

/** A teacher and a student, each at a board. */
struct Lesson
{
    Lesson()
    {
        User teacher;
        teacher.name = "Ms Berg";
        teacher.roles = User::Teacher;
        classroom.setUser(Teacher, teacher);
        User student;
        student.name = "Tom";
        student.roles = User::Student;
        classroom.setUser(Student, student);
        own = std::make_unique<TestBoard>(1, Teacher);
        other = std::make_unique<TestBoard>(2, Student);
        channel.join(*own);
        channel.join(*other);
    }

    // The order counts: the boards are declared last and so destroyed first, while the classroom
    // and the channel they have joined still exist.
    Model classroom;
    TestChannel channel;
    std::unique_ptr<TestBoard> own, other;
};

template <typename Label>
QList<Label *> shownOn(const ZelGraphicsView *view)
{
    QList<Label *> shown;
    for (Label *label : view->findChildren<Label *>()) {
        // Hidden labels remain children of the view, so they have to be filtered out.
        // isVisibleTo() asks only whether the label would be seen if the view were shown, so it
        // also works for a board that isn't on the screen.
        if (label->isVisibleTo(view))
            shown.append(label);
    }
    return shown;
}

QStringList namesOn(const ZelGraphicsView *view)
{
    QStringList names;
    // The role is added to the name, so that one comparison covers both, as in "Ms Berg
    // (teacher)".
    for (const UserLabel *label : shownOn<UserLabel>(view))
        names.append(label->getUserName() + (label->isTeacher() ? " (teacher)" : ""));
    // Sorted because the order of the children depends on when labels were made and raised.
    names.sort();
    return names;
}

} // namespace

/** Names, pens and erasers of those who are at work on the other boards, and markers on a shared screen. */
class TestOthersAtWork : public QObject
{
    Q_OBJECT

private slots:
    void strokeHasANameAndAPen()
    {
        Lesson lesson;
        Board::CommandDraw *stroke = lesson.own->press({300, 300});
        lesson.own->move(stroke, {{400, 350}});
        lesson.channel.deliverAll();
        const ZelGraphicsView *other = lesson.other->view();
        QCOMPARE(namesOn(other), QStringList("Ms Berg (teacher)"));
        QCOMPARE(shownOn<DrawingLabel>(other).size(), 1);
        // The pen sits 5 pixels left of and above the last point, (400, 350). The name stands on
        // that point: its lowest row of pixels is 349, the one just above.
        QCOMPARE(shownOn<DrawingLabel>(other).first()->pos(), QPoint(395, 345));
        QCOMPARE(shownOn<UserLabel>(other).first()->geometry().bottomLeft(), QPoint(400, 349));
        // Whoever draws doesn't see a name at their own stroke.
        QVERIFY(namesOn(lesson.own->view()).isEmpty());

        lesson.own->release(stroke);
        lesson.channel.deliverAll();
        QVERIFY(shownOn<DrawingLabel>(other).isEmpty());
        // The pen has to be gone at once, but the name may linger a little, so this check is
        // repeated while events run.
        QTRY_VERIFY(namesOn(other).isEmpty());

        // Nobody is at work in what was drawn before.
        TestBoard late(3, Student);
        lesson.channel.join(late);
        // The late board has received the stroke itself, which shows that the missing name isn't
        // due to a missing delivery.
        QCOMPARE(late.scene()->getShapeCountZelx(), 1);
        QVERIFY(namesOn(late.view()).isEmpty());
    }

    void namesGoWithAllThatIsDrawn()
    {
        for (int type : {ShapeLine, ShapeRectangle, ShapeEllipse, ShapeCircle, ShapeTriangle, ShapePolygon}) {
            // A new lesson for each type, so that no label of the type before is counted.
            Lesson lesson;
            Board::CommandDraw *drawing = lesson.own->press({300, 300}, type);
            lesson.own->move(drawing, {{400, 350}});
            lesson.channel.deliverAll();
            const QList<UserLabel *> names = shownOn<UserLabel>(lesson.other->view());
            QCOMPARE(names.size(), 1);
            QCOMPARE(names.first()->geometry().bottomLeft(), QPoint(400, 349));
            lesson.own->release(drawing);
        }
    }

    void eraserHasItsTrueSize()
    {
        Lesson lesson;
        lesson.own->view()->resize(640, 360);
        lesson.own->view()->resetVisibleRect();
        // The command is made by hand on the student's board and stays with the test, which
        // deletes it after the last delivery. It is added to the scene twice, first with its start
        // and then with the way to (400, 300).
        auto *eraser = dynamic_cast<Board::CommandEraser *>(
            Board::createCommand(Board::TypeEraser2, lesson.other->scene(), lesson.other->view(), true));
        eraser->setEraserSize(QSize(64, 96));
        eraser->startErase({300, 300});
        lesson.other->scene()->addCommand(eraser);
        eraser->eraseTo({400, 300});
        lesson.other->scene()->addCommand(eraser);
        lesson.channel.deliverAll();
        QCOMPARE(namesOn(lesson.own->view()), QStringList("Tom"));
        const QList<DrawingLabel *> shown = shownOn<DrawingLabel>(lesson.own->view());
        QCOMPARE(shown.size(), 1);
        // The view of 640 by 360 shows the scene at half its size, so an eraser of 64 by 96 has to
        // appear as 32 by 48.
        QCOMPARE(shown.first()->size(), QSize(32, 48));
        // A pen that is shown next is a pen.
        Board::CommandDraw *stroke = lesson.other->press({100, 100});
        lesson.other->move(stroke, {{200, 100}});
        lesson.channel.deliverAll();
        QCOMPARE(shownOn<DrawingLabel>(lesson.own->view()).first()->size(), QSize(50, 66));
        lesson.other->release(stroke);
        delete eraser;
    }

    void allGoWithAPageTurnAClearAndThePerson()
    {
        Lesson lesson;
        ZelGraphicsView *own = lesson.own->view();
        // A QCOMPARE that fails in here leaves only the lambda. The test is marked as failed but
        // runs on.
        const auto draw = [&lesson, own] {
            Board::CommandDraw *stroke = lesson.other->press({300, 300});
            lesson.other->move(stroke, {{400, 300}});
            lesson.channel.deliverAll();
            QCOMPARE(namesOn(own), QStringList("Tom"));
            QCOMPARE(shownOn<DrawingLabel>(own).size(), 1);
            // The release isn't delivered here. The labels are therefore still up when draw()
            // returns, and the step that follows must be what takes them away.
            lesson.other->release(stroke);
        };
        const auto isAlone = [own] { return namesOn(own).isEmpty() && shownOn<DrawingLabel>(own).isEmpty(); };
        draw();
        own->turnToPage(1, false, false);
        QVERIFY(isAlone());
        // Back to the first page, where the next stroke is drawn.
        own->turnToPage(0, false, false);
        draw();
        lesson.own->scene()->deleteAllPermanently(false);
        QVERIFY(isAlone());
        // No event loop runs in between, so objects given to deleteLater() go only when these
        // events are sent by hand. After a clear the name labels have to be deleted, not just
        // hidden.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(own->findChildren<UserLabel *>().isEmpty());
        draw();
        User student;
        student.name = "Tom";
        // The same id is set again, now offline, which is how a person leaves.
        student.online = false;
        lesson.classroom.setUser(Student, student);
        QVERIFY(isAlone());
    }

    void aCrowdNeedsFewOfThem()
    {
        Lesson lesson;
        ZelGraphicsView *view = lesson.own->view();
        // Each user gets an item id of their own, so hideItemLabel() can take away exactly this
        // label.
        const auto show = [&lesson, view](quint64 userId) {
            User student;
            student.name = QString::number(userId);
            lesson.classroom.setUser(userId, student);
            view->getUserLabelMgr()->showUserLabel(userId, ZelXUuid(userId, 0), 300, 300);
            view->getDrawingCursorMgr()->showCursor(userId, 300, 300);
        };
        for (quint64 userId = 100; userId < 200; ++userId) {
            show(userId);
            view->getUserLabelMgr()->hideItemLabel(ZelXUuid(userId, 0));
            view->getDrawingCursorMgr()->hideCursor(userId);
        }
        // A hundred people came one after the other, and each has to be given the label that the
        // one before has left.
        QCOMPARE(view->findChildren<UserLabel *>().size(), 1);
        QCOMPARE(view->findChildren<DrawingLabel *>().size(), 1);
        show(200);
        show(201);
        // A label still in use must not be handed on: two at once need two.
        QCOMPARE(namesOn(view), QStringList({"200", "201"}));
        for (quint64 userId = 300; userId < 400; ++userId)
            show(userId);
        // None of these hundred is hidden again, so the number has to be limited even while all
        // are at work.
        QVERIFY(view->findChildren<UserLabel *>().size() < 50);
        QVERIFY(view->findChildren<DrawingLabel *>().size() < 50);
    }

    void tagsStayOnTheBoardAndUnderWhatLiesOnIt()
    {
        Lesson lesson;
        ZelGraphicsView *view = lesson.own->view();
        // The bar is made before the first label is shown. A new child widget lies on top of its
        // older siblings, so the label has to be put under the bar on purpose.
        view->createProgressBar();
        UserLabelMgr *labels = view->getUserLabelMgr();
        const auto placeOf = [view, labels](double x, double y) {
            labels->showUserLabel(Student, ZelXUuid(), x, y);
            return shownOn<UserLabel>(view).first()->geometry();
        };
        const int width = placeOf(300, 300).width();
        // At the corner, close to the top, left of the board, on its last pixel and beyond it: the
        // tag has to be pushed back inside from each.
        const QPoint points[] = {{0, 0}, {300, 20}, {-50, 300}, {1279, 719}, {1300, 900}};
        for (const QPoint &point : points)
            QVERIFY(view->rect().contains(placeOf(point.x(), point.y())));
        // Such numbers don't fit into an int, and converting them is undefined in C++, so they
        // have to be limited while they are still doubles.
        QVERIFY(view->rect().contains(placeOf(1e300, -1e300)));
        // right() is left + width - 1, so 1279 is the last column of a board 1280 wide.
        QCOMPARE(placeOf(1279, 719).right(), 1279);
        const QObjectList children = view->children();
        // Children are listed from the lowest to the topmost, so the tag has to come after the
        // viewport and before the progress bar.
        QVERIFY(children.indexOf(shownOn<UserLabel>(view).first()) <
                children.indexOf(reinterpret_cast<QObject *>(view->getProgressBar())));
        QVERIFY(children.indexOf(view->viewport()) < children.indexOf(shownOn<UserLabel>(view).first()));

        labels->hideVisibleLabels();
        labels->showUserLabel(99, ZelXUuid(), 300, 300); // nobody knows who that is
        QVERIFY(namesOn(view).isEmpty());
        UserLabel label(nullptr);
        label.setUserName(QString(100, 'm'));
        // A long name is cut off at a width of 180, while a short one such as Tom's takes less.
        QCOMPARE(label.width(), 180);
        QVERIFY(width < 180);
    }

    void oneDrawsRightThroughThem_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }
    void oneDrawsRightThroughThem()
    {
        QFETCH(bool, byFinger);
        Lesson lesson;
        const ShownBoard board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
        board->setBoardToolNew(&pen);
        board->getUserLabelMgr()->showUserLabel(Student, ZelXUuid(), 300, 300);
        board->getDrawingCursorMgr()->showCursor(Student, 300, 300);
        // The first point lies on the name, which ends just above y = 300, and the second on the
        // pen below it. childAt() must look through both and find the viewport.
        QVERIFY(board->childAt(310, 285) == board->viewport() && board->childAt(310, 320) == board->viewport());
        for (const QPoint &start : {QPoint(310, 285), QPoint(310, 320)}) {
            if (!byFinger) {
                board.drag({start, start + QPoint(50, 0), start + QPoint(100, 0)});
                continue;
            }
            // Static, so that both starts use the same device.
            static QTouchDevice *screen = QTest::createTouchDevice();
            QWindow *window = board->window()->windowHandle();
            QTest::touchEvent(window, screen).press(0, start, window);
            for (int x = 20; x <= 100; x += 20)
                QTest::touchEvent(window, screen).move(0, start + QPoint(x, 0), window);
            QTest::touchEvent(window, screen).release(0, start + QPoint(100, 0), window);
        }
        // One stroke for each start: neither label has swallowed the press.
        QCOMPARE(board->getScene()->getShapeCountZelx(), 2);
    }

    void nicknamesStayInTheirWidget()
    {
        QWidget board;
        board.resize(800, 600);
        ZelNicknameMngr names(&board);
        const ZelXUuid key(5, 1);
        names.showNickName(key, true, QString(30, 'a'), {-5, -5});
        auto *tag = dynamic_cast<NicknameLabel *>(board.findChild<QLabel *>());
        QVERIFY(tag && tag->isVisibleTo(&board));
        // Of 30 letters 24 are kept, followed by three dots.
        QCOMPARE(tag->getName(), QString(24, 'a') + "...");
        QCOMPARE(tag->pos(), QPoint(0, 0));
        names.showNickName(key, true, "Tom", {900, 900});
        // bottomRight() is the last pixel inside, so a tag wanted at (900, 900) is moved back
        // until it ends in the corner of 800 by 600.
        QCOMPARE(tag->geometry().bottomRight(), QPoint(799, 599));
        names.hideNickName(key);
        QVERIFY(!tag->isVisibleTo(&board));
        // With true as second argument the tag stayed until it was hidden by hand. With false it
        // has to vanish by itself, and the next line waits for that.
        names.showNickName(key, false, "Tom", {10, 10});
        QTRY_VERIFY(!tag->isVisibleTo(&board));
    }

    void markers_data()
    {
        QTest::addColumn<QByteArray>("data");
        QTest::addColumn<QPoint>("centre");
        const auto place = [](double x, double y) {
            QByteArray bytes;
            // A record has 24 bytes: x and y as doubles, being parts of the width and height, and
            // two integers.
            QDataStream(&bytes, QIODevice::WriteOnly) << x << y << qint32(0) << qint32(0);
            return bytes;
        };
        // Half of 800 and a quarter of 600 give (400, 150), and the middle of the marker lies 14
        // pixels further right and down.
        QTest::newRow("usual") << place(0.5, 0.25) << QPoint(414, 164);
        // Only x is left. The missing y counts as 0, which puts the middle at 14.
        QTest::newRow("cut") << place(0.5, 0.25).left(8) << QPoint(414, 14);
        // A null point stands for no marker, here and in the rows below.
        QTest::newRow("none") << QByteArray() << QPoint();
        QTest::newRow("not a number") << place(std::numeric_limits<double>::quiet_NaN(), 0) << QPoint();
        QTest::newRow("far away") << place(0.5, 1e300) << QPoint();
    }
    void markers()
    {
        QFETCH(QByteArray, data);
        QFETCH(QPoint, centre);
        QWidget screen;
        screen.resize(800, 600);
        VncShowRecv markers(&screen);
        markers.resize(screen.size());
        const auto isMarked = [&markers](QPoint place) {
            // The widget is painted into a picture with a transparent ground, so any opacity at
            // the place means that something was drawn there.
            return markers.grab().toImage().pixelColor(place).alpha() > 0;
        };
        QByteArray before;
        QDataStream(&before, QIODevice::WriteOnly) << 0.1 << 0.1 << qint32(0) << qint32(0);
        markers.recvVncShowData(1, "vnc42", before.size(), before.data());
        QVERIFY(isMarked({94, 74}));
        markers.recvVncShowData(1, "vnc42", data.size(), data.data());
        // New data replaces the marker of before even when it can't be shown itself.
        QVERIFY(!isMarked({94, 74}));
        QCOMPARE(isMarked(centre), !centre.isNull());
        // A size without data must be taken as no data and remove the marker.
        markers.recvVncShowData(1, "vnc42", 24, nullptr);
        QVERIFY(!isMarked(centre));
    }
};

QTEST_MAIN(TestOthersAtWork)
#include "tst_othersatwork.moc"
