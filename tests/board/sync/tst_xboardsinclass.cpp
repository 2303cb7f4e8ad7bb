/*
 * Puts X boards and classic boards on the loopback channel, lets them leave, return, clear, change
 * slides and groups or follow random lessons, and checks that they end up alike. makeBoard() ties
 * a board's name to the shared paths, join() picks the kind of board by number, and difference()
 * plays a whole lesson with them. The signed-in user is one for the whole process, so a lesson
 * signs in whoever acts next. Records need time and a running event loop until they are drawn: the
 * QTRY checks wait for a result, while the fixed waits decide what has arrived when the next step
 * begins.
 */
#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "lesson.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelxpainter.h"

namespace {

/** Long enough for strokes to cross on the way. */
const int delayMsec = 15;

/** Only who teaches has an undo on X boards. */
std::unique_ptr<Model> openClass()
{
    // The class must be made before the boards that are to work in it and outlive them, so tests
    // declare it first. Tests that want no class just do not call this.
    auto classroom = std::make_unique<Model>();
    User teacher;
    teacher.roles = User::Teacher;
    // These are the users that makeBoard() derives from the device codes 1 to 4, by adding 100.
    for (quint64 user = 101; user <= 104; ++user)
        classroom->setUser(user, teacher);
    return classroom;
}

/** What an earlier board has sent last may still come. */
QString newName()
{
    // Counts on through all tests of the run, so no name that it gives comes twice: board-1,
    // board-2 and so on.
    static int boards = 0;
    return QString("board-%1").arg(++boards);
}

// The name of the slide after this one: board-3 becomes board-3-next. With an empty name it gives
// the bare ending, which difference() cuts off to find the way back.
QString nextOf(const QString &name)
{
    return name + "-next";
}

/** A participant of his own on the class's path, with a classic board or an X board. */
template <typename Board>
std::unique_ptr<ZelGraphicsView> makeBoard(quint8 deviceCode)
{
    const quint64 user = 100 + deviceCode;
    const QString name = newName();
    // Each board has a name of its own, and the path is what they share: what is sent under
    // board-1 can thus reach board-2. The next slide has a second path, and both are joined before
    // the board gets its name.
    ZelLoopback::join("class", name.toStdString(), user);
    ZelLoopback::join("next slide", nextOf(name).toStdString(), user);
    // Has to come before the board is made, because a classic board keeps whoever is signed in at
    // that moment. The user stays signed in afterwards, so the board made last decides who that
    // is.
    ZelEngine::CoreEngine::instance()->setUserId(user);
    auto board = std::make_unique<Board>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    board->setCoursewareCached(true);
    board->initName(name, BoardSmall, true);
    board->setPainterEnable(true);
    return board;
}

// Even numbers give classic boards, odd ones X boards. Number 0 is device 1 with user 101, number
// 3 is device 4 with user 104.
std::unique_ptr<Participant> join(int number)
{
    const quint8 deviceCode = quint8(number + 1);
    return std::make_unique<Participant>(number % 2 == 0 ? makeBoard<ZelPainter>(deviceCode)
                                                         : makeBoard<ZelXPainter>(deviceCode));
}

/** Of whoever is signed in. */
void changeGroup(Model &classroom, quint8 group)
{
    // The new group is in the model before the signal goes out, so whoever reads the model on the
    // signal finds it there. Group 0 is the one that the tests return to.
    User user;
    user.roles = User::Teacher;
    user.groupId = group;
    classroom.setUser(Model::getLocalUserId(), user);
    emit classroom.getCommandGroup()->groupSwitched();
}

bool isOnline(const Participant &who)
{
    return who.board.view()->isOnline();
}

void setOnline(const Participant &who, bool online)
{
    who.board.view()->setIsOnline(online);
}

/** As a host shows it on the same widget. */
void showSlide(const Participant &who, const QString &name)
{
    ZelGraphicsView *view = who.board.view();
    // What belongs to the old name is taken away before the new name is set, and just on this
    // widget, so the slide can come back later.
    view->clearLocalContent();
    view->getScene()->clearSkin();
    if (const auto board = qobject_cast<ZelXPainter *>(view)) {
        board->setSceneName(name);
    } else if (const auto board = qobject_cast<ZelPainter *>(view)) {
        // A classic board takes more than the name: its callback is registered and what is kept
        // for the slide is loaded. An X board above needs the name alone.
        board->setSceneName(name);
        board->regMoleCallback();
        board->loadPptCacheMoleData(name);
    }
}

/** What a board shows elsewhere stays there, and what it had sent before is there again when it returns. */
void lookElsewhere(Participant &who, QRandomGenerator &random)
{
    const QPointer<Model> classroom = Model::getInstance();
    // Kept now, because showSlide() below changes the name, and it is needed for the return.
    const QString name = who.board.scene()->getName();
    // The random number is drawn before the kind of board is asked, so both kinds use up the same
    // numbers from one seed.
    const bool isGroup = random.bounded(2) && qobject_cast<ZelXPainter *>(who.board.view());
    isGroup ? changeGroup(*classroom, 1) : showSlide(who, nextOf(name));
    // Waits from 0 to 44 ms, so the records of a 15 ms delay are sometimes still on their way and
    // sometimes there.
    if (random.bounded(2))
        QTest::qWait(random.bounded(3 * delayMsec));
    // Classic boards of this program would hear of what is done in a group.
    if (!isGroup && random.bounded(3) == 0)
        who.clear();
    else if (!isGroup && random.bounded(2))
        who.wipe(BoardToolPen(ShapeStroke, 4, Qt::red, LineSolid), {{100, 100}, {200, 300}});
    if (random.bounded(2))
        QTest::qWait(random.bounded(3 * delayMsec));
    // A line begun on the other slide has not been released here, so the return can happen with
    // the pen still down.
    isGroup ? changeGroup(*classroom, 0) : showSlide(who, name);
}

/** At a classic board, which keeps the name of whoever was signed in when it was made. */
void signInAnew(Participant &who, QRandomGenerator &)
{
    // An X board skips this step and leaves the random numbers untouched.
    if (qobject_cast<ZelXPainter *>(who.board.view()))
        return;
    // The class knows by whom these were sent.
    who.release();
    // The pen and the editor are put down while the old user is still signed in, so that their
    // last records go out under that name.
    who.endEdit();
    who.board.scene()->stopOperate();
    (void)QTest::qWaitFor([&who] { return !who.board.scene()->isAwaitingAnyEcho(); }, 1000);
    QTest::qWait(4 * delayMsec); // a clear
    // 101 becomes 111 and then 121. The last digit stays, so no two participants get the same
    // number.
    who.user += 10;
    User teacher;
    teacher.roles = User::Teacher;
    // The new user has to be a teacher in the class before signing in, since an undo depends on
    // that role.
    Model::getInstance()->setUser(who.user, teacher);
    who.signIn();
    const QString name = who.board.scene()->getName();
    // The paths know a board by its name and its user, so the new user joins both under the names
    // that the board already has.
    ZelLoopback::join("class", name.toStdString(), who.user);
    ZelLoopback::join("next slide", nextOf(name).toStdString(), who.user);
}

const QVector<LessonKind> &kinds()
{
    // A lesson step names its kind by the index in this list. The list is built once and stays the
    // same, so a step keeps its meaning when a lesson is played again.
    static const QVector<LessonKind> all =
        QVector<LessonKind>{
            {"waits", 12, [](Participant &, QRandomGenerator &random) { QTest::qWait(random.bounded(2 * delayMsec)); }},
            {"leaves or returns", 5, [](Participant &who, QRandomGenerator &) { setOnline(who, !isOnline(who)); }},
            {"comes and goes", 2,
             [](Participant &who, QRandomGenerator &random) {
                 // Two to four changes without a pause: an even number ends where it began, three
                 // leave the board on the other side.
                 for (int times = 2 + random.bounded(3); times > 0; --times)
                     setOnline(who, !isOnline(who));
             }},
            {"looks at another group or slide", 3, lookElsewhere},
            {"returns and turns the slide at once", 2,
             [](Participant &who, QRandomGenerator &random) {
                 // The board turns away at once, before the event loop could bring it the history
                 // it has just come back for.
                 setOnline(who, true);
                 lookElsewhere(who, random);
             }},
            {"somebody else signs in", 1, signInAnew},
        } +
        personKinds();
    return all;
}

/** What is different at the end. */
QString difference(const QVector<LessonStep> &steps, bool isUnkind)
{
    // Each lesson starts on an emptied channel with new boards and seeded steps, so the same steps
    // can be played again from the start.
    ZelLoopback::reset();
    ZelLoopback::setUnkind(isUnkind);
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Model> classroom = openClass();
    // Declared after the classroom, so the boards are destroyed while it still exists.
    std::vector<std::unique_ptr<Participant>> all;
    all.push_back(join(0));
    all.push_back(join(1));
    const auto compare = [&all](const char *when) {
        // Ends whatever the lesson left open: pens are lifted, editors closed and everybody is
        // online. Each participant is signed in first, so the records go out under the right user.
        for (const auto &one : all) {
            one->signIn();
            one->release();
            one->endEdit();
            setOnline(*one, true);
        }
        QString found;
        const bool isAlike = QTest::qWaitFor([&] {
            // Emptied for each try, so what is reported is the difference at the last one and not
            // one that has gone since.
            found.clear();
            // Comparing each board with the first is enough, since two boards that equal the first
            // are equal to each other.
            for (size_t i = 1; i < all.size() && found.isEmpty(); ++i)
                found = all.front()->difference(*all[i]);
            return found.isEmpty();
        });
        return isAlike ? QString() : when + found;
    };
    for (const LessonStep &step : steps) {
        // Each step has a seed of its own, so leaving out one step does not change what the others
        // do.
        QRandomGenerator random(step.seed);
        // Two boards are there while the steps run, so step.who has to be 0 or 1. The late boards
        // come afterwards.
        Participant &who = *all[size_t(step.who)];
        who.signIn();
        kinds()[step.kind].act(who, random);
    }
    QString found = compare("at the end: ");
    // Goes to the next slide and back again, which shows whether both slides were kept.
    for (const bool isNext : {true, false}) {
        if (!found.isEmpty())
            return found;
        for (const auto &one : all) {
            one->signIn();
            const QString name = one->board.scene()->getName();
            // On the way out board-5 becomes board-5-next. On the way back the ending is removed
            // again.
            showSlide(*one, isNext ? nextOf(name) : QString(name).remove(nextOf({})));
        }
        found = compare(isNext ? "on the next slide: " : "back from there: ");
    }
    // These two, one classic and one X board, saw nothing of the lesson and depend on what was
    // kept of it.
    all.push_back(join(2));
    all.push_back(join(3));
    found = compare("with late boards: ");
    // Each board in turn undoes one step, the late ones too, so a step has to be known also where
    // it was not made.
    for (size_t i = 0; i < all.size() && found.isEmpty(); ++i) {
        all[i]->signIn();
        all[i]->board.scene()->undo();
        found = compare("after an undo: ");
    }
    return found;
}

} // namespace

/** X boards on the real channel, beside classic ones. */
class TestXBoardsInClass : public QObject
{
    Q_OBJECT

private slots:
    /** Each test runs once for each of the two ways to the class. */
    void initTestCase_data()
    {
        QTest::addColumn<bool>("isIncrementOn");
        QTest::newRow("the channel keeps the records") << true;
        QTest::newRow("this program does") << false;
    }
    void initTestCase() { ZelSettings::instance()->setSetting("BB_TIME_INTERVAL", 5); }
    void init()
    {
        // Runs before each row of a test, so the switch is set and the channel emptied before a
        // board is made.
        QFETCH_GLOBAL(bool, isIncrementOn);
        MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(isIncrementOn);
        ZelLoopback::reset();
    }

    void widgetShowsThreeBoardsInTurn_data();
    void widgetShowsThreeBoardsInTurn();
    void localClearAloneIsForGood_data();
    void localClearAloneIsForGood();
    void boardLeavesItsClassAndReturns();
    void shapeMadeAloneStaysBehind();
    void strokeGoesOnWhileABoardComesAndGoes();
    void undoWorksWithoutAClass();
    void undoTakesAStrokeThatCrossedAClear();
    void openedDocumentStays_data();
    void openedDocumentStays();
    void strokesStayInTheirGroup();
    void ownTurnAndBackgroundOutliveAGroup();
    void lateBoardShowsAllThatAnUnkindChannelTells();
    void returnsMeetWhatIsStillToLeave();
    void clearMeetsABoardThatLeaves();
    void clearedShapeStaysAwayWhenItIsChanged();
    void hostClearsAsSoonAsItHearsOfAChange();
    void boardIsNamedAnewRightAfterItsClear();
    void boardIsNamedAnewWhileOthersWork_data();
    void boardIsNamedAnewWhileOthersWork();
    void anyLessonEndsAlike_data();
    void anyLessonEndsAlike();
};

void TestXBoardsInClass::localClearAloneIsForGood_data()
{
    QTest::addColumn<bool>("isOnline");
    QTest::newRow("without a class") << true;
    QTest::newRow("alone") << false;
}

/** The last strokes are still on their way back. */
void TestXBoardsInClass::localClearAloneIsForGood()
{
    QFETCH(bool, isOnline);
    TestBoard board(makeBoard<ZelXPainter>(1));
    static_cast<ZelXPainter *>(board.view())->setIsOnline(isOnline);
    board.draw({{100, 100}, {200, 300}});
    // Follows the stroke at once, with no event loop between, so the stroke's records can come
    // back after the clear.
    board.view()->clearLocalContent();
    // Gives a stroke that might return the time to do so. A check without the wait would pass too
    // early.
    QTest::qWait(400);
    QCOMPARE(board.scene()->getShapeCountZelx(), 0);
}

void TestXBoardsInClass::widgetShowsThreeBoardsInTurn_data()
{
    QTest::addColumn<bool>("hasClass");
    QTest::addColumn<bool>("isOnline");
    QTest::newRow("in class") << true << true;
    QTest::newRow("off the class") << true << false;
    QTest::newRow("without a class") << false << true;
    QTest::newRow("alone") << false << false;
}

void TestXBoardsInClass::widgetShowsThreeBoardsInTurn()
{
    QFETCH(bool, hasClass);
    QFETCH(bool, isOnline);
    const auto classroom = hasClass ? openClass() : nullptr;
    ZelLoopback::setDelay(delayMsec);
    TestBoard board(makeBoard<ZelXPainter>(1));
    const auto widget = static_cast<ZelXPainter *>(board.view());
    widget->setIsOnline(isOnline);
    // The name holds the row's tag, as in "in class-2", so the rows do not find each other's
    // strokes.
    const auto show = [&](int number) {
        widget->clearLocalContent();
        widget->setSceneName(QString("%1-%2").arg(QTest::currentDataTag()).arg(number));
    };
    // The name changes right after the last stroke.
    for (int number = 1; number <= 3; ++number) {
        // The first board gets one stroke, the second two and the third three, so the count tells
        // which board is shown.
        show(number);
        for (int i = 0; i < number; ++i)
            board.draw({{100.0 + 50 * i, 100}, {200.0 + 50 * i, 300}});
    }
    for (int number = 1; number <= 3; ++number) {
        show(number);
        QTRY_COMPARE(board.scene()->getShapeCountZelx(), number);
        QTest::qWait(50); // its end mark
        // One stroke is undone and one is drawn, so board 3 goes from 3 to 2 and back to 3. The
        // last visit below checks that this was kept.
        widget->slotUndo();
        QCOMPARE(board.scene()->getShapeCountZelx(), number - 1);
        board.draw({{500, 100}, {600, 300}});
    }
    show(3);
    QTRY_COMPARE(board.scene()->getShapeCountZelx(), 3);
}

void TestXBoardsInClass::boardLeavesItsClassAndReturns()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    TestBoard mine(makeBoard<ZelXPainter>(1));
    TestBoard other(makeBoard<ZelPainter>(2));
    const auto widget = static_cast<ZelXPainter *>(mine.view());
    const auto count = [](const TestBoard &board) { return board.scene()->getShapeCountZelx(); };
    other.draw({{100, 100}, {200, 300}});
    QTRY_COMPARE(count(mine), 1);

    // It leaves with a stroke on its way.
    mine.draw({{300, 100}, {400, 300}});
    widget->setIsOnline(false);
    other.draw({{500, 100}, {600, 300}});
    // The other has its own two strokes and the one that was on its way when this board left.
    QTRY_COMPARE(count(other), 3);
    QTest::qWait(4 * delayMsec);
    // The wait is four times the delay, so the third stroke would be here if it still reached a
    // board that has left.
    QCOMPARE(count(mine), 2);
    mine.draw({{300, 400}, {400, 500}});
    // Three strokes are on the board: one of the other's and two of its own, the last made alone.
    // Without the class the undo takes them all.
    for (int left : {2, 1, 0}) {
        widget->slotUndo();
        QCOMPARE(count(mine), left);
    }
    widget->slotRedo();
    QCOMPARE(count(mine), 1);

    // The class still has its three strokes, and they replace the single one that was left here.
    widget->setIsOnline(true);
    QTRY_COMPARE(mine.content(), other.content());
    mine.draw({{300, 400}, {400, 500}});
    QTRY_COMPARE(count(other), 4);
    widget->slotUndo();
    QTRY_COMPARE(count(other), 3);
    QCOMPARE(mine.content(), other.content());

    // A clear that it made alone stays behind.
    widget->setIsOnline(false);
    widget->clearRequested();
    QCOMPARE(count(mine), 0);
    widget->setIsOnline(true);
    QTRY_COMPARE(mine.content(), other.content());

    // Also when the class has cleared everything meanwhile.
    widget->setIsOnline(false);
    mine.draw({{300, 400}, {400, 500}});
    other.scene()->deleteAllPermanently(true);
    // The clear has to be through before the board returns. Then neither the class's strokes nor
    // the one drawn alone may show up.
    ZelLoopback::drain(10000);
    widget->setIsOnline(true);
    QTRY_COMPARE(count(mine), 0);
}

/** Also when somebody works on it before the class's history is here. */
void TestXBoardsInClass::shapeMadeAloneStaysBehind()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Participant> who = join(1);
    const std::unique_ptr<Participant> other = join(0);
    QRandomGenerator random(1);
    // The first round drags the shape right after the return and leaves once more. The second
    // deletes it instead.
    for (const bool isDeleted : {false, true}) {
        who->signIn();
        setOnline(*who, false);
        who->insertShape({200, 200}, random);
        QTest::qWait(250); // it is drawn without the class every 200 ms
        setOnline(*who, true);
        if (isDeleted) {
            who->edits.deleteShapes(who->someItems(random));
        } else {
            // No event loop runs between the return and the drag, so the history is not here yet.
            who->dragCorner(random);
            who->endDrag();
            setOnline(*who, false);
            QTest::qWait(3 * delayMsec);
            setOnline(*who, true);
        }
        other->wipe(BoardToolPen(ShapeStroke, 4, Qt::red, LineSolid), {{100, 100}, {200, 300}});
        other->release();
        QTRY_COMPARE(who->difference(*other), QString());
        // The other's stroke, and what was done to the shape.
        for (int i = 0; i < 2; ++i) {
            who->board.scene()->undo();
            QTRY_COMPARE(who->difference(*other), QString());
        }
    }
}

void TestXBoardsInClass::strokeGoesOnWhileABoardComesAndGoes()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Participant> writer = join(2);
    // The pen is not lifted, so the late board gets the stroke from the history while it is still
    // growing.
    writer->wipe(BoardToolPen(ShapeStroke, 4, Qt::red, LineSolid), {{100, 100}, {200, 300}, {300, 200}});
    QTest::qWait(3 * delayMsec);
    const std::unique_ptr<Participant> late = join(3);
    const auto board = static_cast<ZelXPainter *>(late->board.view());
    QTRY_COMPARE(late->board.scene()->getShapeCountZelx(), 1);
    board->setIsOnline(false);
    for (const QPoint &point : {QPoint(400, 250), QPoint(500, 400)}) {
        writer->touch(PointMove, point);
        QTest::qWait(delayMsec);
    }
    writer->release();
    // The end of the stroke meets the board's return.
    QTest::qWait(delayMsec / 2);
    // About 7 ms have passed since the release, less than the 15 ms of the delay, so the end is
    // still on its way when the board returns.
    board->setIsOnline(true);
    QTRY_COMPARE(late->difference(*writer), QString());
}

void TestXBoardsInClass::undoWorksWithoutAClass()
{
    std::unique_ptr<Model> classroom = openClass();
    TestBoard board(makeBoard<ZelXPainter>(1));
    const auto widget = static_cast<ZelXPainter *>(board.view());
    // How many strokes should be left. It also shifts the next pair by 10 for each, so the pairs
    // do not cover each other.
    int strokes = 0;
    // Draws two strokes and undoes one, so each call leaves one more. The spy is made after the
    // drawing and hears just what the undo reports.
    const auto drawAndUndo = [&] {
        board.draw({{100.0 + 10 * strokes, 100}, {200.0 + 10 * strokes, 300}});
        board.draw({{100.0 + 10 * strokes, 300}, {200.0 + 10 * strokes, 500}});
        QSignalSpy redo(widget, &ZelXPainter::redoStatusChanged);
        widget->slotUndo();
        // The host's button follows the returned step.
        return QTest::qWaitFor([&] { return !redo.isEmpty() && redo.last().first().toBool(); }) &&
               board.scene()->getShapeCountZelx() == ++strokes;
    };
    QVERIFY(drawAndUndo());
    classroom->setLocalClassroom(true);
    QVERIFY(drawAndUndo());
    widget->setIsOnline(false);
    QVERIFY(drawAndUndo());
    // The class goes while the board lives on, and the undo must work without it.
    classroom.reset();
    QVERIFY(drawAndUndo());
    widget->setIsOnline(true);
    QVERIFY(drawAndUndo());
    // Time for records that come late. None of them may bring back a stroke that was undone.
    QTest::qWait(50);
    QCOMPARE(board.scene()->getShapeCountZelx(), strokes);
}

/** Two boards of a program without a class. */
void TestXBoardsInClass::undoTakesAStrokeThatCrossedAClear()
{
    TestBoard one(makeBoard<ZelXPainter>(1));
    TestBoard other(makeBoard<ZelXPainter>(2));
    const QString name = one.scene()->getName();
    // Without a class the boards meet by their name, so the second one takes the name of the
    // first.
    static_cast<ZelXPainter *>(other.view())->initName(name, BoardSmall, true);
    static_cast<ZelXPainter *>(other.view())->deleteAllPermanently(true);
    // Drawn right after the other's clear, before this board has heard of it: the stroke and the
    // clear cross.
    one.draw({{100, 100}, {200, 300}});
    QTRY_COMPARE(other.scene()->getShapeCountZelx(), 1);
    // The stroke must have come back to its own board first. Otherwise the undo could arrive while
    // that board still waits for it.
    QTRY_VERIFY(!one.scene()->isAwaitingAnyEcho());
    static_cast<ZelXPainter *>(other.view())->slotUndo();
    QTRY_VERIFY(one.scene()->isSceneEmpty() && other.scene()->isSceneEmpty());
}

void TestXBoardsInClass::openedDocumentStays_data()
{
    QTest::addColumn<bool>("isOnline");
    QTest::newRow("in class") << true;
    QTest::newRow("offline") << false;
}

/** It takes the place of what is on the boards. That clear comes back while it is being read. */
void TestXBoardsInClass::openedDocumentStays()
{
    QFETCH(bool, isOnline);
    const std::unique_ptr<Model> classroom = openClass();
    TestBoard mine(makeBoard<ZelXPainter>(1));
    TestBoard other(makeBoard<ZelPainter>(2));
    const auto widget = static_cast<ZelXPainter *>(mine.view());
    // So many that reading them takes a while, and the clear can come back in the middle of it.
    const int strokes = 300;
    for (int i = 0; i < strokes; ++i)
        mine.draw({{100.0 + i, 100}, {200.0 + i, 300}});
    QByteArray document;
    widget->getPainterContent(document);
    widget->setIsOnline(isOnline);
    QVERIFY(widget->read(document, true, true, true));
    // Drawn right after the reading, so it has to outlive the clear as well.
    mine.draw({{100, 400}, {200, 500}});
    QTest::qWait(300);
    // The 300 strokes of the document and the new one. A late clear would leave fewer, and strokes
    // kept from before the reading would make it more.
    QCOMPARE(mine.scene()->getShapeCountZelx(), strokes + 1);
    if (isOnline)
        QTRY_COMPARE(other.content(), mine.content());
}

/** Those that are still here when the user changes to another one, too. */
void TestXBoardsInClass::strokesStayInTheirGroup()
{
    const std::unique_ptr<Model> classroom = openClass();
    TestBoard board(makeBoard<ZelXPainter>(1));
    // Group 1 gets one stroke, group 2 two and group 3 three, so the count shows whose strokes are
    // on the board. There is no wait before the next change.
    for (const quint8 group : {1, 2, 3}) {
        changeGroup(*classroom, group);
        for (int i = 0; i < group; ++i)
            board.draw({{100.0 + i, 100}, {200.0 + i, 300}});
    }
    for (const quint8 group : {1, 2, 3}) {
        changeGroup(*classroom, group);
        QTRY_COMPARE(board.scene()->getShapeCountZelx(), int(group));
    }
}

/** Both come back when the board has been in another group. */
void TestXBoardsInClass::ownTurnAndBackgroundOutliveAGroup()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Participant> who = join(1);
    const std::unique_ptr<Participant> other = join(0);
    who->signIn();
    // The first round goes through another group, the second through another name. Their seeds and
    // pages differ, so what was left by the first cannot pass for the second.
    for (const bool isRenamed : {false, true}) {
        const QString name = who->board.scene()->getName();
        QRandomGenerator random(isRenamed ? 1 : 2);
        who->setBackground(random);
        who->board.view()->turnToPage(isRenamed ? 1 : 2, true, false);
        // 1 leads away and 0 leads back. The renamed board goes to a name that no other board has.
        for (const quint8 group : {1, 0}) {
            if (isRenamed) {
                showSlide(*who, group ? newName() : name);
            } else {
                changeGroup(*classroom, group);
            }
        }
        QTest::qWait(4 * delayMsec);
        QTRY_COMPARE(who->difference(*other), QString());
        // The second round has to end on page 1 and not on the 2 of the round before.
        QTRY_COMPARE(who->board.view()->getCurrentTargetPageIndex(), isRenamed ? 1.0 : 2.0);
        QVERIFY(!who->board.scene()->getSkinImage().isNull());
    }
}

void TestXBoardsInClass::lateBoardShowsAllThatAnUnkindChannelTells()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setUnkind(true);
    TestBoard first(makeBoard<ZelXPainter>(1));
    const int strokes = 60;
    for (int i = 0; i < strokes; ++i)
        first.draw({{100.0 + 10 * i, 100}, {200.0 + 10 * i, 300}});
    const TestBoard classic(makeBoard<ZelPainter>(2));
    // Waits until the channel has passed on all 60 strokes, so the late board below finds them in
    // the history.
    QTRY_COMPARE(classic.scene()->getShapeCountZelx(), strokes);
    const TestBoard late(makeBoard<ZelXPainter>(3));
    QTRY_COMPARE(late.scene()->getShapeCountZelx(), strokes);
    QTRY_COMPARE(late.content(), first.content());
    // The next one on the same path gets what this program has kept.
    TestBoard next(std::make_unique<ZelXPainter>(nullptr, 1280, 720, 3, ResizeFit, false, 4));
    // Takes the name of the board before, and with it the same place on the path.
    static_cast<ZelXPainter *>(next.view())->initName(late.scene()->getName(), BoardSmall, true);
    QTRY_COMPARE(next.content(), first.content());
}

/** Some of what the board has sent comes before the clear, and some after it. */
void TestXBoardsInClass::clearMeetsABoardThatLeaves()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Participant> who = join(0);
    const std::unique_ptr<Participant> other = join(1);
    QRandomGenerator random(1);
    for (const bool isMoved : {false, true}) {
        // The clear comes 10 to 50 ms after the shape was made, in steps of 10, so it falls
        // before, between or after the records with a delay of 15 ms.
        for (int msec = 10; msec <= 50; msec += 10) {
            who->signIn();
            who->insertShape({200, 200}, random);
            QTest::qWait(msec);
            if (isMoved)
                who->edits.moveShapes(who->someItems(random), 50, 50);
            other->signIn();
            other->clear();
            // Leaves and returns without a pause, so the history meets both the clear and the
            // board's own records.
            setOnline(*who, false);
            setOnline(*who, true);
            QTRY_COMPARE(who->difference(*other), QString());
        }
    }
}

/** The class keeps what was sent for the change, since that came after the clear. */
void TestXBoardsInClass::clearedShapeStaysAwayWhenItIsChanged()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    const std::unique_ptr<Participant> who = join(1);
    const std::unique_ptr<Participant> other = join(0);
    QRandomGenerator random(1);
    for (int i = 0; i < 5; ++i) {
        who->signIn();
        who->insertShape({200, 200}, random);
        setOnline(*who, false);
        // The shape is changed without the class and changed again after the return, with the
        // clear following at once. Those last records reach the class after a shape that is gone.
        who->dragCorner(random);
        setOnline(*who, true);
        who->dragCorner(random);
        other->signIn();
        other->clear();
        who->signIn();
        setOnline(*who, false);
        setOnline(*who, true);
        QTest::qWait(4 * delayMsec);
        QTRY_COMPARE(who->difference(*other), QString());
        // The drag is ended after the comparison, so the clear meets a shape that is still being
        // dragged, and the next round begins without a drag.
        who->endDrag();
    }
}

void TestXBoardsInClass::anyLessonEndsAlike_data()
{
    QTest::addColumn<bool>("isUnkind");
    QTest::newRow("on our channel") << false;
    QTest::newRow("on an unkind one") << true;
}

void TestXBoardsInClass::anyLessonEndsAlike()
{
    QFETCH(bool, isUnkind);
    // Tells by an empty string that a lesson ended alike, so zero lessons with a difference is the
    // expected count.
    const auto found = [isUnkind](const QVector<LessonStep> &steps) { return difference(steps, isUnkind); };
    QCOMPARE(countDifferentLessons(kinds(), 2, 40, 1, found), 0);
}

/** It is in the history that the board gets. */
void TestXBoardsInClass::returnsMeetWhatIsStillToLeave()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setUnkind(true);
    const std::unique_ptr<Participant> who = join(1);
    const std::unique_ptr<Participant> other = join(0);
    const auto drawTwice = [&] {
        who->board.draw({{100, 100}, {200, 300}});
        who->board.draw({{300, 100}, {400, 300}});
    };
    const auto leaveAndReturn = [&] {
        // The event loop does not run between the changes, so records that wait for it are still
        // here when the board returns.
        for (int i = 0; i < 3; ++i) {
            setOnline(*who, false);
            setOnline(*who, true);
        }
    };
    who->signIn();
    drawTwice();
    QTRY_COMPARE(other->board.scene()->getShapeCountZelx(), 2);
    who->edits.deleteShapes({who->board.scene()->getAllShapes().first()});
    leaveAndReturn();
    // The deletion had not left yet when the board went. It must neither be lost nor brought back
    // by the history, which still shows two strokes.
    QTRY_COMPARE(other->board.scene()->getShapeCountZelx(), 1);
    QTRY_COMPARE(who->difference(*other), QString());

    who->clear();
    drawTwice();
    leaveAndReturn();
    // The clear and two new strokes were waiting this time. A lost clear would leave three
    // strokes, and a clear that came too late would take the new ones as well.
    QTRY_COMPARE(other->board.scene()->getShapeCountZelx(), 2);
    QTRY_COMPARE(who->difference(*other), QString());
    who->board.scene()->undo();
    QTRY_COMPARE(other->board.scene()->getShapeCountZelx(), 1);
    QTRY_COMPARE(who->difference(*other), QString());
}

/** What is at work lives until it has ended. */
void TestXBoardsInClass::hostClearsAsSoonAsItHearsOfAChange()
{
    const std::unique_ptr<Model> classroom = openClass();
    // Runs what a person does at the board and leaves out the steps of kinds() that concern the
    // channel. Nothing is compared: the test passes if the board gets through it.
    for (const LessonKind &kind : personKinds()) {
        for (int heard = 1; heard <= 2; ++heard) {
            Participant who(makeBoard<ZelXPainter>(1));
            QRandomGenerator random(heard);
            who.board.draw({{100, 100}, {200, 300}});
            who.insertShape({300, 300}, random);
            const auto widget = static_cast<ZelXPainter *>(who.board.view());
            int records = 0;
            connect(widget, &ZelXPainter::sendData, widget, [&] {
                // Clears inside the signal, while the step that sent the record is still running.
                // The comparison with == makes it happen once, even if more records follow.
                if (++records == heard)
                    widget->clearLocalContent();
            });
            kind.act(who, random);
            // Lifting the pen and closing the editor must work although the clear may have taken
            // the item they were busy with.
            who.release();
            who.endEdit();
            // Lets work that was put off until the event loop run while the board still exists.
            QCoreApplication::processEvents();
        }
    }
}

/** It waits no more for the clear to come back, and shows at once what others draw. */
void TestXBoardsInClass::boardIsNamedAnewRightAfterItsClear()
{
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(delayMsec);
    TestBoard mine(makeBoard<ZelXPainter>(1));
    TestBoard other(makeBoard<ZelPainter>(2));
    const auto widget = static_cast<ZelXPainter *>(mine.view());
    other.draw({{100, 100}, {200, 300}});
    QTRY_COMPARE(mine.content(), other.content());
    widget->deleteAllPermanently(true);
    // Takes the same name again while its own clear is still on the way. Naming it must end the
    // waiting for that clear.
    widget->initName(widget->getMoleName(), BoardSmall, true);
    QTRY_VERIFY(other.scene()->isSceneEmpty());
    other.draw({{100, 100}, {200, 300}});
    // Half of the usual limit of five seconds, so a board that goes on waiting for its clear is
    // noticed as too slow.
    QTRY_COMPARE_WITH_TIMEOUT(mine.content(), other.content(), 2500);
}

void TestXBoardsInClass::boardIsNamedAnewWhileOthersWork_data()
{
    QTest::addColumn<bool>("isCleared");
    QTest::newRow("a stroke goes on") << false;
    QTest::newRow("the board is cleared") << true;
}

/** What has come and was not drawn yet is in what the board gets then, or was cleared. */
void TestXBoardsInClass::boardIsNamedAnewWhileOthersWork()
{
    QFETCH(bool, isCleared);
    const std::unique_ptr<Model> classroom = openClass();
    ZelLoopback::setDelay(30);
    TestBoard mine(makeBoard<ZelXPainter>(1));
    TestBoard other(makeBoard<ZelPainter>(2));
    const auto widget = static_cast<ZelXPainter *>(mine.view());
    other.draw({{100, 100}, {200, 300}});
    QTRY_COMPARE(mine.content(), other.content());
    Board::CommandDraw *stroke = other.press({100, 100});
    other.move(stroke, {{200, 300}, {300, 100}, {400, 300}});
    // Sleeps instead of running the event loop: twice the delay of 30 ms has passed, so the
    // records have come, but nothing has drawn them.
    QThread::msleep(60); // it has arrived
    if (isCleared) {
        other.release(stroke);
        other.scene()->deleteAllPermanently(true);
        // Half of the delay, so the clear is between the boards when this one is named anew.
        QThread::msleep(15); // it has left
    }
    widget->clearLocalContent();
    widget->initName(widget->getMoleName(), BoardSmall, true);
    // The stroke ends after the board has asked for its content, so the end has to find the stroke
    // that came with it.
    if (!isCleared)
        other.release(stroke);
    QTest::qWait(400); // all of it has been drawn
    QCOMPARE(mine.content(), other.content());
    // Two strokes if the second went on, none after the clear. The count is checked too, since two
    // boards that had both lost a stroke would be alike.
    QCOMPARE(mine.scene()->getShapeCountZelx(), isCleared ? 0 : 2);
}

QTEST_MAIN(TestXBoardsInClass)
#include "tst_xboardsinclass.moc"
