/*
 * Drives a real BoardWindow with clicks, strokes, dialogs and files, and checks what it asks,
 * saves, restores and shares with other windows. init() opens a plain window for each test and
 * each data row; tests about homework, classes or kept boards replace it with one of their own.
 * Questions and file dialogs are mostly answered by timers, which have to be set before the action
 * that brings up the box. Boards in one class are joined through ZelLoopback, whose state is
 * shared by the whole program, as are the settings and the kept copies on disk.
 */
#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "boardexport.h"
#include "boardfile.h"
#include "boxanswer.h"
#include "fulldisk.h"
#include "hostservices.h"
#include "hostwindowtest.h"
#include "savedialog.h"
#include "zel_guard/privatefiles.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxtext.h"

#include <QAbstractButton>
#include <QFileDialog>
#include <QMenu>
#include <QMessageBox>
#include <QToolButton>

/** What the host's window does around its board: pages, questions, files. */
class TestBoardWindow : public HostWindowTest
{
    Q_OBJECT

private slots:
    void initTestCase() { ZelEngine::CoreEngine::instance()->setUserId(1); }
    void init() { openWindow({}); }
    void cleanup() { closeWindow(); }

    void boardIsClearedOnlyAfterAQuestion()
    {
        click("clear");
        QVERIFY(!m_window->findChild<ZelMessageBox *>()); // there is nothing on it
        QVERIFY(!m_window->isWindowModified());
        // Wiping on an empty board comes before the first stroke, so the question further down is
        // due to what the pen draws.
        click("eraser");
        drag({{300, 300}, {500, 350}, {600, 300}});
        click("pen");
        drag({{300, 300}, {500, 350}, {600, 300}});
        QVERIFY(m_window->isWindowModified());
        click("eraser");
        // No comes first, because Yes empties the board and an empty board raises no question.
        for (const ZelMessageBox::StandardButton answer : {ZelMessageBox::No, ZelMessageBox::Yes}) {
            click("clear");
            auto *question = m_window->findChild<ZelMessageBox *>();
            QVERIFY(question);
            question->button(answer)->click();
            // Delivers pending deletions, so that findChild() in the second round cannot find the
            // box that was answered in the first.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            QCOMPARE(m_window->board()->isEmpty(), answer == ZelMessageBox::Yes);
            // After a clear the user draws on, otherwise he goes on wiping.
            const auto *eraser = m_window->findChild<QToolButton *>("eraser");
            QCOMPARE(eraser->isChecked(), answer == ZelMessageBox::No);
        }
    }

    void typingGoesOnAfterALookAtAnotherWindow()
    {
        click("text");
        drag({{300, 300}, {300, 300}}, false);
        QTest::keyClicks(m_window->board(), "one");
        // The guarded pointer turns null if the text item is deleted. The second check of it below
        // therefore proves that the same item is still there, not a new one that was begun after
        // the window came back.
        const QPointer<ZelXText> text = view()->getCurrentEditingText();
        QVERIFY(text);
        QWidget other;
        other.show();
        other.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&other));
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        // Whatever the activation has queued must run before the next keys are sent, or they could
        // arrive before the text has the focus again.
        QCoreApplication::processEvents();
        QTest::keyClicks(m_window->board(), " two");
        QVERIFY(text);
        QCOMPARE(text->toPlainText(), QString("one two"));
    }

    void handsWipeFromBesideThePage_data()
    {
        QTest::addColumn<bool>("isOnBar");
        QTest::newRow("frame") << false;
        QTest::newRow("button bar") << true;
    }
    void handsWipeFromBesideThePage()
    {
        QFETCH(bool, isOnBar);
        // A window of 900 instead of 660 pixels is higher than the page needs, which leaves a
        // strip above it where the hand can come down.
        m_window->resize(1300, 900);
        QTRY_VERIFY(m_window->board()->y() > 50); // there is room above the page
        const QPoint top = m_window->board()->mapTo(m_window.get(), QPoint(600, 0));
        // A short stroke about 30 pixels below the upper edge, right in the way of the hand.
        drag({top + QPoint(-20, 30), top + QPoint(0, 32), top + QPoint(20, 30)});
        QVERIFY(!m_window->board()->isEmpty());
        // The hand comes down 20 pixels above the page or at the height of the undo button. From
        // there it goes down in steps of 10 to about 200 pixels below the edge, well past the
        // stroke, so the touch begins outside the board and has to be carried on into it.
        const int start = isOnBar ? m_window->findChild<QToolButton *>("undo")->geometry().center().y() : top.y() - 20;
        QTouchDevice *screen = QTest::createTouchDevice();
        // The device of the base class reports positions only. A hand is told from a finger by its
        // size, so this one needs the Area capability as well.
        screen->setCapabilities(QTouchDevice::Position | QTouchDevice::Area);
        QWindow *window = m_window->windowHandle();
        ulong time = 1000;
        for (int y = start; y <= top.y() + 200; y += 10) {
            QWindowSystemInterface::TouchPoint hand;
            hand.id = 1;
            hand.state = y == start ? Qt::TouchPointPressed : Qt::TouchPointMoved;
            // The touch covers 90 by 90 pixels around its centre, far more than the points that
            // drag() sends.
            hand.area = QRectF(0, 0, 90, 90);
            hand.area.moveCenter(m_window->mapToGlobal({top.x(), y}));
            // With synchronous delivery each step is handled before the next one is made, and the
            // time stamps rise by 10 so that the steps stay in order.
            QWindowSystemInterface::handleTouchEvent<QWindowSystemInterface::SynchronousDelivery>(window, time += 10,
                                                                                                  screen, {hand});
        }
        // The touch ends with a cancel and not with a release; what the hand has wiped must stay
        // wiped even so.
        QWindowSystemInterface::handleTouchCancelEvent<QWindowSystemInterface::SynchronousDelivery>(window, screen);
        QTRY_VERIFY(m_window->board()->isEmpty());
    }

    void undoIsGreyWhenThereIsNothingToTakeBack()
    {
        const auto *undo = m_window->findChild<QToolButton *>("undo");
        QVERIFY(!undo->isEnabled());
        for (int y : {300, 400}) {
            drag({{300, y}, {500, y + 50}, {600, y}});
            // Waited for, since the button need not change within the drag itself.
            QTRY_VERIFY(undo->isEnabled());
        }
        click("undo");
        // One of two strokes is left, so the button must stay enabled. Waiting for "enabled" would
        // succeed at once with the old state; the pause gives a wrong change time to show.
        QTest::qWait(100);
        QVERIFY(undo->isEnabled());
        click("undo");
        QTRY_VERIFY(!undo->isEnabled());
        click("redo");
        QTRY_VERIFY(undo->isEnabled());
    }

    void buttonsAndWheelAgreeOnThePage()
    {
        // Ten line steps add up to exactly one page, without a rounding error that would make the
        // page 0.99 or 1.01.
        for (int i = 0; i < 10; ++i)
            click("line-down");
        QCOMPARE(page(), 1.0);
        click("next");
        QCOMPARE(page(), 2.0);
        // Two steps lead on from page 2, and the previous button comes back to the start of page
        // 2, not to page 1.
        m_window->board()->gotoNextStep();
        m_window->board()->gotoNextStep();
        click("previous");
        QCOMPARE(page(), 2.0);
        // One line up leaves the view a little before page 2. The next button then goes to the
        // coming page border, 2.0, and does not add a whole page.
        click("line-up");
        click("next");
        QCOMPARE(page(), 2.0);
    }

    void viewToolDragsAndSwipes_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }
    void viewToolDragsAndSwipes()
    {
        QFETCH(bool, byFinger);
        click("view");
        const int height = m_window->board()->viewport()->height();
        QVector<QPoint> up;
        // Eleven points from y = 600 upwards by half the viewport. With a height of 590 the last
        // one is at 600 - 295 = 305, and the page index should be 0.5; the tolerance of 0.01
        // allows for whole pixels.
        for (int i = 0; i <= 10; ++i)
            up.append({600, 600 - height / 2 * i / 10});
        drag(up, byFinger);
        QVERIFY2(qAbs(page() - 0.5) < 0.01, qPrintable(QString::number(page())));
        // The swipe is measured from page 0 again, without what is left of the drag.
        m_window->board()->turnToPage(0, false, false);
        // 200 pixels to the left and only 3 down is a swipe. A finger turns to page 1 with it,
        // while the mouse stays on page 0.
        drag({{600, 300}, {560, 300}, {500, 302}, {400, 303}}, byFinger);
        QCOMPARE(page(), byFinger ? 1.0 : 0.0);
        QVERIFY(m_window->board()->isEmpty());
    }

    void droppedDocumentIsNotSavedOverTheOpenOne()
    {
        const QTemporaryDir folder;
        Model classroom;
        const QString dropped = folder.filePath("dropped.wbf");
        drag({{300, 300}, {500, 350}, {600, 300}});
        // Written through the board directly, only to have a document to drop. The window gets its
        // own file name by the save button below.
        QVERIFY(m_window->board()->save(dropped, 0u));
        chooseInNextDialog(folder.filePath("lesson.wbf"));
        click("save");
        QVERIFY(m_window->windowTitle().startsWith("lesson.wbf"));

        QSignalSpy opened(m_window->board(), &ZelPainterBase::ZelPainter::loadWbfFinished);
        answerNextBox(ZelMessageBox::Yes);
        m_window->board()->openFile(dropped, true); // as a drop does
        QTRY_COMPARE(opened.size(), 1);
        // The title has to follow the dropped document. If it still said lesson.wbf, the next save
        // would go over that file with other content.
        QTRY_VERIFY(m_window->windowTitle().startsWith("dropped.wbf"));
        QTRY_VERIFY(!m_window->isWindowModified());
    }

    void droppedFilesAreTakenOrRefused()
    {
        Model classroom;
        const QTemporaryDir folder;
        // Writes the bytes to a file and opens it the way a drop does. The file is closed first,
        // so that all of it is on disk when the board reads it. A failed check in here leaves only
        // the lambda, not the test.
        const auto drop = [&](const char *name, const QByteArray &bytes) {
            QFile file(folder.filePath(name));
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(bytes);
            file.close();
            m_window->board()->openFile(file.fileName(), true);
        };
        drop("a.gif", QByteArray::fromBase64("R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs="));
        QVERIFY(!m_window->board()->isEmpty());
        QString told;
        // The box about the refused file runs its own event loop inside openFile(). The timer
        // fires in that loop, notes the text and closes the box, so the text is there as soon as
        // drop() returns.
        QTimer::singleShot(0, m_window.get(), [&told] {
            const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            QVERIFY(box);
            told = box->text();
            box->button(QMessageBox::Ok)->click();
        });
        drop("a.zip", "PK");
        QVERIFY2(told.contains("can be dropped"), qPrintable(told));
    }

    void backgroundOfHomeworkGoesForEverybody()
    {
        // The window from init() goes before the loopback is reset, so that no board is left on a
        // connection that is being cleared.
        m_window.reset();
        ZelLoopback::reset();
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(true);
        HostServices::becomeStudent(*lesson);
        // Joins the two names, so that what happens on one homework board reaches the other, which
        // belongs to the student.
        ZelLoopback::join("homework", "homework-second", HostServices::StudentId);
        m_window = std::make_unique<BoardWindow>(BoardPlace{"homework", 1, true, true});
        const BoardWindow second(BoardPlace{"homework-second", 2, true, true, HostServices::StudentId});
        QPixmap picture(100, 50);
        picture.fill(Qt::red);
        m_window->board()->skinInfoRequested(QJsonObject(), picture, true);
        QTRY_VERIFY(!second.board()->getSkinOriginImage().isNull());
        answer(QMessageBox::Cancel);
        QVERIFY(!m_window->close()); // the other window is not shown
        // The first entry of the button's menu takes the background away. The picture was shown on
        // both boards, so it has to go from both.
        m_window->findChild<QToolButton *>("background")->defaultAction()->menu()->actions().first()->trigger();
        QTRY_VERIFY(second.board()->getSkinOriginImage().isNull());
        QVERIFY(m_window->board()->getSkinOriginImage().isNull());
    }

    void openedBackgroundIsNoChange()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("a.wbf");
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(true);
        HostServices::becomeStudent(*lesson);
        ZelLoopback::reset();
        ZelLoopback::join("homework", "homework-second", HostServices::StudentId);
        QPixmap picture(100, 50);
        picture.fill(Qt::red);
        {
            // The source lives only in this block. It is gone before the shared boards open, and
            // only its file is left.
            const BoardWindow source(BoardPlace{"source", 1, false, true});
            source.board()->skinInfoRequested(QJsonObject(), picture, true);
            QVERIFY(source.board()->save(file, 0u));
        }
        openWindow({"homework", 1, true, true});
        BoardWindow second(BoardPlace{"homework-second", 2, true, true, HostServices::StudentId});
        second.show();
        m_window->board()->openFile(file, false);
        QTRY_VERIFY(!second.board()->getSkinOriginImage().isNull());
        QTest::qWait(100); // whatever comes back does so now
        // The background came out of the file, so it is a change neither here nor on the board
        // that got it from the class.
        QVERIFY(!m_window->isWindowModified());
        QVERIFY(!second.isWindowModified());
        // The counter-check: a picture that is chosen now is a change on both boards, so the flags
        // above were not false merely because backgrounds never count.
        picture.fill(Qt::blue);
        m_window->board()->skinInfoRequested(QJsonObject(), picture, true);
        QVERIFY(m_window->isWindowModified());
        QTRY_VERIFY(second.isWindowModified());
    }

    // A plain board doesn't show the background of a homework file, and saving over that file
    // could lose it. The window therefore takes the name for its title, but the view keeps no file
    // name to save to.
    void fileKeepsABackgroundThatIsNotShown()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("a.wbf");
        const Model classroom;
        {
            const BoardWindow source(BoardPlace{"source", 1, false, true});
            QPixmap picture(100, 50);
            picture.fill(Qt::red);
            source.board()->skinInfoRequested(QJsonObject(), picture, true);
            QVERIFY(source.board()->save(file, 0u));
        }
        m_window->board()->openFile(file, false);
        QTRY_VERIFY(m_window->windowTitle().startsWith("a.wbf"));
        QVERIFY(view()->getFileName().isEmpty()); // so the next save asks for a place
        // Proposals are made for the noted folder. As a.wbf already exists in it, the name
        // proposed is "a (2).wbf".
        noteBoardsFolder(folder.path());
        QCOMPARE(m_window->findChild<BoardFile *>()->proposedPath("wbf"), folder.filePath("a (2).wbf"));
    }

    void saveAsksForAPlaceOnlyOnce()
    {
        const QTemporaryDir folder;
        Model classroom;
        const auto draw = [this](int y) { drag({{300, y}, {500, y + 30}, {600, y}}); };
        const QString path = folder.filePath("lesson.wbf");
        draw(300);
        chooseInNextDialog(path);
        click("save");
        QVERIFY(!m_window->isWindowModified());
        // The size stands for the content: each later stroke has to make the file larger than it
        // was with this one.
        const qint64 size = QFileInfo(path).size();

        // What was begun before the save goes on after it, too.
        draw(400);
        QTRY_VERIFY(m_window->isWindowModified());
        // No dialog is prepared here. The save has to go to the known path without asking, and the
        // window is unmodified as soon as the click returns.
        click("save");
        QVERIFY(!m_window->isWindowModified());
        QVERIFY(QFileInfo(path).size() > size);

        // What is drawn on the cleared board is another lesson.
        answerNextBox(ZelMessageBox::Yes);
        click("clear");
        QTRY_VERIFY(m_window->board()->isEmpty());
        // Clearing also drops the file name; otherwise the next save would replace the finished
        // lesson with the new drawing.
        QVERIFY(!m_window->windowTitle().contains("lesson"));
        QTRY_VERIFY(!m_window->isWindowModified());
        draw(500);
        QTRY_VERIFY(m_window->isWindowModified());
        ZelSettings::instance()->setUploadFilesPath(QDir::tempPath() + '/'); // a picture came from there
        // Only a name, without a folder: the dialog itself must have opened in the folder of the
        // last save, not in the upload path that was changed just before.
        chooseInNextDialog("next.wbf");
        click("save");
        QVERIFY(QFileInfo::exists(folder.filePath("next.wbf")));
        // The first lesson still has both of its strokes, so the save of the second went
        // elsewhere.
        QVERIFY(QFileInfo(path).size() > size);
    }

    void arrowBesideSaveOpensAMenu()
    {
        auto *save = m_window->findChild<QToolButton *>("save");
        QMenu *menu = save->defaultAction()->menu();
        const QSignalSpy opened(menu, &QMenu::aboutToShow);
        // The menu runs its own event loop inside the mouse press. Without this timer to close it,
        // the press would not return.
        QTimer::singleShot(0, menu, &QMenu::close);
        // Three pixels in from the lower right corner is on the arrow; a press in the middle would
        // hit the save button proper.
        QTest::mousePress(save, Qt::LeftButton, {}, save->rect().bottomRight() - QPoint(3, 3));
        QCOMPARE(opened.size(), 1);
    }

    void documentsDontComeOverUnsavedWork_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }
    void documentsDontComeOverUnsavedWork()
    {
        const QTemporaryDir folder;
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        BoardPlace place;
        QFETCH(bool, isXBoard);
        place.isXBoard = isXBoard;
        place.keptAs = 1;
        // A copy left by an earlier test or run would be restored by openKept(), and the board
        // would not start empty.
        QFile::remove(ZelXDataMgr::autosaveFileName(false, ZelXDataMgr::boardEditorName(), 1));
        openKept(place);
        const QString file = folder.filePath("a.wbf");
        drag({{300, 300}, {500, 350}, {600, 300}});
        // Puts the first stroke into a file; the second, drawn next, is in none, and that is the
        // work to be protected.
        QVERIFY(m_window->board()->save(file, 0u));
        drag({{300, 400}, {500, 450}, {600, 400}});
        QTRY_VERIFY(m_window->isWindowModified());

        QSignalSpy opened(m_window->board(), &ZelPainterBase::ZelPainter::loadWbfFinished);
        // Each answer serves one box, so each of the three ways in gets its own: the open button,
        // a drop and a requested document. After Cancel no file dialog may appear and no document
        // may finish loading.
        answer(QMessageBox::Cancel);
        click("open");
        QVERIFY(!m_window->findChild<QFileDialog *>());
        answer(QMessageBox::Cancel);
        m_window->board()->openFile(file, false); // as a drop does
        answer(QMessageBox::Cancel);
        m_window->board()->loadWbfRequested("0-1", "http://127.0.0.1/a.wbf", "a.wbf");
        QCoreApplication::processEvents();
        QCOMPARE(opened.size(), 0);
        answer(QMessageBox::Discard);
        m_window->board()->openFile(file, false);
        // Only after Discard does the load counter go from 0 to 1.
        QTRY_COMPARE(opened.size(), 1);
        QTRY_VERIFY(!m_window->isWindowModified());
        answerNextBox(ZelMessageBox::No); // both together are in no file
        m_window->board()->openFile(file, true);
        QTRY_COMPARE(opened.size(), 2);
        // A document added to what is there makes a board that no file holds, so it counts as
        // modified although both parts were saved.
        QTRY_VERIFY(m_window->isWindowModified());
    }

    void halfADocumentReplacesNoFile_data()
    {
        QTest::addColumn<bool>("isDrawing");
        QTest::newRow("looking on") << false;
        QTest::newRow("drawing meanwhile") << true;
    }
    void halfADocumentReplacesNoFile()
    {
        QFETCH(bool, isDrawing);
        const QTemporaryDir folder;
        Model classroom;
        const QString small = folder.filePath("small.wbf");
        const QString large = folder.filePath("large.wbf");
        {
            ZelPainter source(nullptr, 1280, 590, 2, ResizeFit, false, 1);
            // A thousand frames make the load last long enough for the timer below to catch it
            // halfway. Frame i reaches from x = i to i + 50, so the last one ends at 1049, still
            // within the page width of 1280.
            for (int i = 0; i < 1000; ++i) {
                ZelXShape *shape = ZelXShape::createShape(ShapeRectangle, source.getScene());
                shape->drawPt({double(i), 10}, true, false);
                shape->drawingPt({i + 50.0, 60});
                shape->drawEnd();
                source.getScene()->userAddShape(shape, true);
            }
            QVERIFY(source.save(large, 0u));
        }
        drag({{300, 300}, {500, 350}, {600, 300}});
        chooseInNextDialog(small);
        click("save");
        const qint64 size = QFileInfo(small).size();
        bool isAsked = false;
        QTimer look;
        connect(&look, &QTimer::timeout, this, [&] {
            // The timer fires on every turn of the event loop. canLoad() is false while a document
            // is being loaded, and that is the moment to wait for.
            if (isAsked || view()->getScene()->getDataMgr()->canLoad())
                return;
            // Set before the click, because the box that answers the save runs an event loop in
            // which this timer fires again.
            isAsked = true;
            answer(QMessageBox::Ok);
            click("save");
            if (isDrawing)
                drag({{300, 400}, {500, 450}, {600, 400}});
        });
        look.start(0);
        m_window->board()->openFile(large, false);
        QTRY_VERIFY(m_window->windowTitle().startsWith("large.wbf"));
        QVERIFY(isAsked);
        // The save in the middle of the load has left the small file as it was.
        QCOMPARE(QFileInfo(small).size(), size);
        // A stroke drawn during the load is not in the file, so only that row ends as modified.
        QCOMPARE(m_window->isWindowModified(), isDrawing);
    }

    void newerFileIsNotReplacedUnasked()
    {
        const QTemporaryDir folder;
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        HostServices::prepareDocumentKey();
        BoardPlace place;
        place.keptAs = 1;
        const QString file = folder.filePath("lesson.wbf");
        // Saves an empty board over the lesson, as another program could do. The file is then
        // newer than what the window knows of, and smaller.
        const auto writeElsewhere = [&file] {
            ZelPainter other(nullptr, 1280, 590, 2, ResizeFit, false, 1);
            QVERIFY(other.save(file, 0u));
        };
        // Closes the window and starts again from the kept copy. An answer that is needed on the
        // way has to be set before the call.
        const auto restart = [&] {
            m_window->close();
            openKept(place);
        };
        openWindow(place);
        drag({{300, 300}, {500, 350}, {600, 300}});
        chooseInNextDialog(file);
        click("save");
        const qint64 size = QFileInfo(file).size();
        restart(); // nothing is asked
        QVERIFY(m_window->windowTitle().startsWith("lesson.wbf"));
        QVERIFY(!m_window->isWindowModified());

        writeElsewhere();
        // Cancelled: the other program's empty file stays, which the smaller size shows.
        answer(QMessageBox::Cancel);
        click("save");
        const qint64 emptySize = QFileInfo(file).size();
        QVERIFY(emptySize < size);
        answer(QMessageBox::No); // to opening it
        restart();
        // The user's own drawing was kept and the file on disk is a different one, so the board
        // counts as not saved.
        QVERIFY(m_window->isWindowModified());
        answer(QMessageBox::Yes);
        click("save");
        // After Yes the stroke replaces the empty board, and the file grows again.
        QVERIFY(QFileInfo(file).size() > emptySize);
        QVERIFY(!m_window->isWindowModified());

        // There is no room for the copy, but for the file.
        drag({{300, 400}, {500, 450}, {600, 400}});
        QTRY_VERIFY(m_window->isWindowModified());
        const QString copy = ZelXDataMgr::autosaveFileName(true, ZelXDataMgr::boardEditorName(), 1);
        // A folder under the name of the copy makes it impossible to write a file there, while the
        // lesson's own folder stays writable.
        QVERIFY(QDir().mkpath(copy));
        answer(QMessageBox::Cancel);
        // With neither copy nor file holding the last stroke, closing must ask, and Cancel keeps
        // the window open. Once the file is saved, the missing copy no longer matters.
        QVERIFY(!m_window->close());
        click("save");
        QVERIFY(m_window->close());
        QVERIFY(QDir().rmdir(copy));
        openWindow(place);
        answer(QMessageBox::Yes);
        m_window->board()->loadAutosavedWbf();
        // The copy could not be written, so both strokes, at 300 and 400, can only come from the
        // file that Yes opens.
        QTRY_COMPARE(view()->getScene()->getAllShapes().size(), 2);
        view()->clearForAll();
        QVERIFY(m_window->close());
    }

    void drawnAloneIsNotReplacedByTheClassUnasked()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(true);
        BoardPlace place{"bb", 1, true};
        place.isXBoard = true;
        openWindow(place);
        // The first click leaves the class, so the stroke that follows is drawn on this board
        // alone.
        click("online");
        drag({{300, 300}, {500, 350}, {600, 300}});
        const auto *online = m_window->findChild<QToolButton *>("online");
        for (const auto button : {QMessageBox::Cancel, QMessageBox::Discard}) {
            answer(button);
            // Going back would replace the drawing with the board of the class. Cancel leaves the
            // button unchecked and the drawing in place; Discard checks it, and the board becomes
            // as empty as the class's.
            click("online");
            QCOMPARE(online->isChecked(), button == QMessageBox::Discard);
        }
        QTRY_VERIFY(m_window->board()->isEmpty());
    }

    void programsKeepTheirBoardsApart()
    {
        for (int board : {1, 2, 3, 4}) {
            HostServices::noteBlankBoard(board, board == 4);
            QFile file(HostServices::copyOf(board));
            QVERIFY(file.open(QIODevice::WriteOnly));
            // The copies are 21, 10, 23 and 24 seconds old, so board 2 is the newest although it
            // is neither the first nor the last number.
            const int age = board == 2 ? 10 : 20 + board;
            QVERIFY(file.setFileTime(QDateTime::currentDateTime().addSecs(-age), QFileDevice::FileModificationTime));
        }
        // A note that is still there tells that a program began to open board 3 and didn't get to
        // the end of it. takeBoard() reports such a board as unopened.
        QVERIFY(QFile(HostServices::openingNote(3)).open(QIODevice::WriteOnly));
        const HostServices::KeptBoards boards = HostServices::takeBoard();
        QCOMPARE(boards.taken, 2);
        // Three boards remain beside the taken one, among them the one noted as blank, but only
        // two count as left.
        QCOMPARE(boards.left, 2);
        QCOMPARE(boards.unopened, QList<int>{3});
        QCOMPARE(boards.openOn, QString());
        QVERIFY(HostServices::takeBoard().unopened.isEmpty()); // one question is enough
        for (int board : {1, 2, 3, 4})
            QVERIFY(QFile::remove(HostServices::copyOf(board)));
        // With the copies removed there is no board to take, and this call answers 0.
        QCOMPARE(HostServices::takeBoard(true).taken, 0);
    }

    void boardThatAnotherComputerTookIsLeftToIt()
    {
        BoardPlace place;
        // The number has to come from takeBoard(): the lock file that is overwritten below belongs
        // to exactly this board.
        place.keptAs = HostServices::takeBoard().taken;
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false, place.keptAs);
        HostServices::prepareDocumentKey();
        openKept(place);
        drag({{300, 300}, {500, 350}, {600, 300}});
        m_window->board()->autosaveWbf(false);
        const qint64 size = QFileInfo(HostServices::copyOf(place.keptAs)).size();
        QVERIFY(size > 0);

        QFile lock(QStringLiteral("%1/board-%2.lock").arg(PrivateFiles::dataFolder()).arg(place.keptAs));
        // Opening empties the lock and an unbuffered write fills it at once, so the next autosave
        // already finds another computer as the owner.
        QVERIFY(lock.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
        lock.write("1\nboardhost\nelsewhere\n");
        drag({{300, 400}, {500, 450}, {600, 400}});
        m_window->board()->autosaveWbf(false);
        answer(QMessageBox::Cancel);
        // The second stroke could not go into the copy any more, so it would be lost on closing.
        // That is why the window asks.
        QVERIFY(!m_window->close());
        // The copy now belongs to the other computer; a changed size would mean that its work was
        // overwritten.
        QCOMPARE(QFileInfo(HostServices::copyOf(place.keptAs)).size(), size);
        QVERIFY(QFile::remove(HostServices::copyOf(place.keptAs)));
        // Even without a copy the number stays taken as long as the lock names another computer.
        QVERIFY(HostServices::takeBoard().taken != place.keptAs);
    }

    void windowsDontCloseOverUnsavedWork()
    {
        const QTemporaryDir folder;
        Model classroom;
        drag({{300, 300}, {500, 350}, {600, 300}});
        answer(QMessageBox::Cancel);
        QVERIFY(!m_window->close());
        answer(QMessageBox::Discard);
        // Closing only hides this window, which is still owned by the test. It can be shown again
        // with its drawing.
        QVERIFY(m_window->close());
        // Nobody is asked about what is in a file.
        m_window->show();
        chooseInNextDialog(folder.filePath("lesson.wbf"));
        click("save");
        // No answer is set for this close, as the save has left nothing to ask about.
        QVERIFY(m_window->close());
    }

    void sharedBoardsTakeThePagesOfADocument_data()
    {
        QTest::addColumn<bool>("openedOnBlackboard");
        QTest::addColumn<QSize>("page");
        QTest::addColumn<QSize>("shown");
        const QSize blackboard(1280, 590);
        // On the blackboard a document takes the size of the board, 1280 by 590, whatever its
        // pages were. On the other boards the pages of the document win, so page and shown are the
        // same there.
        QTest::newRow("blackboard, tall") << true << QSize(700, 900) << blackboard;
        QTest::newRow("blackboard, wide") << true << QSize(1920, 500) << blackboard;
        QTest::newRow("other, tall") << false << QSize(700, 900) << QSize(700, 900);
        QTest::newRow("other, wide") << false << QSize(1920, 500) << QSize(1920, 500);
        QTest::newRow("other, blackboard's") << false << blackboard << blackboard;
    }
    void sharedBoardsTakeThePagesOfADocument()
    {
        QFETCH(bool, openedOnBlackboard);
        QFETCH(QSize, page);
        QFETCH(QSize, shown);
        Model lesson;
        lesson.setUser(1, {"", User::Teacher, true, 0});
        m_window.reset();
        ZelLoopback::reset();
        ZelLoopback::join("bb", "bb-second", 2);
        const auto open = [](const QString &name, quint8 deviceCode, quint64 userId) {
            auto window = std::make_unique<BoardWindow>(BoardPlace{name, deviceCode, true, false, userId});
            window->resize(800, 700);
            window->show();
            return window;
        };
        std::unique_ptr<BoardWindow> second = open("bb-second", 2, 2);
        m_window = open("bb", 1, 0);

        // A frame near the edges of the page, as a share of it.
        QByteArray document;
        {
            ZelPainter source(nullptr, page.width(), page.height(), 2, ResizeFit, false, 1);
            ZelXShape *shape = ZelXShape::createShape(ShapeRectangle, source.getScene());
            // The frame goes from 10 to 90 percent of the page both ways. For 700 by 900 that is
            // from (70, 90) to (630, 810), so a page that is cut off or scaled wrongly shows in
            // the picture.
            shape->drawPt({page.width() * 0.1, page.height() * 0.1}, true, false);
            shape->drawingPt({page.width() * 0.9, page.height() * 0.9});
            shape->drawEnd();
            source.getScene()->userAddShape(shape, true);
            source.getPainterContent(document);
        }
        const QTemporaryDir folder;
        QFile file(folder.filePath("a.wbf"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(document);
        file.close();
        (openedOnBlackboard ? *m_window : *second).board()->openFile(file.fileName(), true);

        const auto picture = [](const BoardWindow &window) {
            QPixmap picture;
            window.board()->savePngFile(picture);
            return picture.toImage();
        };
        QTRY_VERIFY(!m_window->board()->isEmpty() && !second->board()->isEmpty());
        // The old window is destroyed first, so that two windows never stand under the same name
        // and device code.
        second = nullptr;
        second = open("bb-second", 2, 2); // a late one is like the others
        QTRY_VERIFY(!second->board()->isEmpty());
        for (const BoardWindow *window : {m_window.get(), second.get()}) {
            const QSizeF place = window->board()->size();
            QCOMPARE(QSize(window->board()->getPageWidth(), window->board()->getPageHeight()), shown);
            // The widget must have the proportions of the page. For pages of 700 by 900 a width of
            // 350 needs a height of 450; one pixel is allowed for rounding.
            QVERIFY(qAbs(place.width() * shown.height() / shown.width() - place.height()) <= 1);
            QTRY_VERIFY(window->windowTitle().startsWith("a.wbf"));
        }
        // Compares what is painted, not only the sizes. It is tried repeatedly, because the late
        // window may still be receiving content.
        QTRY_COMPARE(picture(*second), picture(*m_window));
    }

    void homeworkIsTakenBackAndNotKept_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }
    void homeworkIsTakenBackAndNotKept()
    {
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        HostServices::becomeStudent(*lesson);
        QDir data(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
        // With the folder gone, a .crypt file found at the end can only have been written by this
        // test.
        data.removeRecursively();
        HostServices::prepareDocumentKey();
        BoardPlace place{"homework", 1, false, true};
        QFETCH(bool, isXBoard);
        place.isXBoard = isXBoard;
        openWindow(place);
        drag({{300, 300}, {500, 350}, {600, 300}});
        QVERIFY(!m_window->board()->isEmpty());
        // Asks for the copy outright, so the test need not wait for a timer to see that homework
        // gets none.
        m_window->board()->autosaveWbf(false);
        click("undo");
        QVERIFY(m_window->board()->isEmpty());

        // The file for the next start belongs to the teacher's board.
        QVERIFY(!QDirIterator(data.path(), {"*.crypt"}, QDir::Files, QDirIterator::Subdirectories).hasNext());
    }

    // Borrows the rows of the test above: the classic board and the X board have to behave alike.
    void inClassOnlyWhoMarksHomeworkTakesItBack_data() { homeworkIsTakenBackAndNotKept_data(); }
    void inClassOnlyWhoMarksHomeworkTakesItBack()
    {
        QFETCH(bool, isXBoard);
        ZelLoopback::reset();
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(true);
        HostServices::becomeStudent(*lesson);
        BoardPlace place{"homework", 1, true, true};
        place.isXBoard = isXBoard;
        openWindow(place);
        const auto *undo = m_window->findChild<QToolButton *>("undo");
        const auto *redo = m_window->findChild<QToolButton *>("redo");
        drag({{300, 300}, {500, 350}, {600, 300}});
        // In class a student has no undo, not even for his own stroke.
        QVERIFY(!undo->isEnabled());

        click("teacher");
        QVERIFY(undo->isEnabled());
        const auto takeBack = [this] { // can only begin when the stroke has come back from the class
            click("undo");
            return m_window->board()->isEmpty();
        };
        // Every try clicks undo again. A click that comes too early does nothing, and the loop
        // ends once the stroke is gone.
        QTRY_VERIFY(takeBack());
        QTRY_VERIFY(redo->isEnabled());
        click("teacher");
        QVERIFY(!undo->isEnabled() && !redo->isEnabled());
        // Out of the class the student works alone and may take back his own strokes again.
        click("online");
        drag({{300, 300}, {500, 350}, {600, 300}});
        QTRY_VERIFY(undo->isEnabled());
    }

    void marksOutliveWhatTheStudentTakesAway_data() { homeworkIsTakenBackAndNotKept_data(); }
    void marksOutliveWhatTheStudentTakesAway()
    {
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        HostServices::becomeStudent(*lesson);
        BoardPlace place{"homework", 1, false, true};
        QFETCH(bool, isXBoard);
        place.isXBoard = isXBoard;
        openWindow(place);
        // Counts the shapes in the scene; the steps below tell the student's stroke and the
        // teacher's tick apart by this number alone.
        const auto count = [this] { return view()->getScene()->getShapeCountZelx(); };
        drag({{300, 300}, {500, 350}, {600, 300}});
        click("teacher");
        const BoardToolHomework tick(GradeRight);
        m_window->board()->setBoardToolNew(&tick);
        // Two equal points are a click, which places one tick as the teacher's mark.
        drag({{300, 500}, {300, 500}});
        QCOMPARE(count(), 2);
        click("teacher");
        // Outside the teacher's mode undo passes over the newer tick and takes the student's
        // stroke, which leaves 1. The next undo finds nothing of his, so it is still 1, and redo
        // brings the stroke back to make 2.
        m_window->board()->slotUndo();
        QCOMPARE(count(), 1);
        m_window->board()->slotUndo();
        QCOMPARE(count(), 1);
        m_window->board()->slotRedo();
        QCOMPARE(count(), 2);

        answerNextBox(ZelMessageBox::Yes);
        click("clear");
        // Clearing removes the stroke but not the tick, and the undo that follows doesn't bring
        // the stroke back.
        QTRY_COMPARE(count(), 1);
        m_window->board()->slotUndo();
        QCOMPARE(count(), 1);
        click("teacher");
        m_window->board()->slotUndo();
        // The tick can be taken back only in the teacher's mode. Afterwards the student's redo
        // must not restore it, so the count stays 0.
        QCOMPARE(count(), 0);
        click("teacher");
        m_window->board()->slotRedo();
        QCOMPARE(count(), 0);
    }

    void exportsTellWhetherTheyWereWritten()
    {
        Model lesson;
        drag({{300, 300}, {500, 350}, {600, 300}});
        const QTemporaryDir folder;
        // -1 means that no result has come yet; the callback sets 1 for written and 0 for failed.
        // std::exchange() puts back -1, so the next wait cannot end on an old result.
        int answer = -1;
        const auto take = [&answer](bool isWritten) { answer = isWritten; };
        for (const auto write : {BoardExport::savePage, BoardExport::saveWholeBoard, BoardExport::savePdf}) {
            const QString file = folder.filePath("board.png");
            write(m_window->board(), file, take);
            QTRY_VERIFY(answer >= 0);
            QCOMPARE(std::exchange(answer, -1), 1);
            const qint64 size = QFileInfo(file).size();
            // Lasts to the end of the round, so the next kind of export starts with a disk that
            // can be written to.
            const FullDisk disk(100);
            write(m_window->board(), file, take);
            QTRY_VERIFY(answer >= 0);
            QCOMPARE(std::exchange(answer, -1), 0);
            // The failed export must leave the earlier, complete file in place, not a cut-off one.
            QCOMPARE(QFileInfo(file).size(), size);
        }
        click("text");
        drag({{300, 500}, {300, 500}});
        QTest::keyClicks(m_window->board(), "one");
        BoardExport::savePage(m_window->board(), folder.filePath("page.png"), take);
        // Exporting a page must not end the typing: the text is still being edited afterwards.
        QVERIFY(view()->getCurrentEditingText());
        // The picture has twice the pixels of the viewport each way, for example 2560 by 1180 for
        // 1280 by 590.
        QCOMPARE(QImage(folder.filePath("page.png")).size(), m_window->board()->viewport()->size() * 2);
    }

private:
    /** With the board of the last start. */
    void openKept(const BoardPlace &place)
    {
        openWindow(place);
        // Set up before restore(), so that a signal sent during that call is counted as well.
        QSignalSpy restored(view()->getScene()->getDataMgr(), &ZelXDataMgr::autosavedWbfLoaded);
        const QString note = HostServices::openingNote(place.keptAs);
        QVERIFY(!QFile::exists(note));
        m_window->restore();
        // The note stands while a kept copy is being opened, so it must exist right after
        // restore() if there is a copy and must not if there is none. The signal is awaited once
        // in either case.
        QCOMPARE(QFile::exists(note), QFile::exists(HostServices::copyOf(place.keptAs)));
        QTRY_COMPARE(restored.size(), 1);
        QCoreApplication::processEvents();
    }

    ZelGraphicsView *view() const { return static_cast<ZelGraphicsView *>(m_window->board()); }

    /** The next question of the host. */
    static void answer(QMessageBox::StandardButton button)
    {
        QTimer::singleShot(0, qApp, [button] {
            if (auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget()))
                box->button(button)->click();
            else
                answer(button);
        });
    }

    // Fires only once, so it has to be called right before the action that opens the dialog.
    void chooseInNextDialog(const QString &path)
    {
        QTimer::singleShot(0, this, [this, path] {
            auto *dialog = m_window->findChild<QFileDialog *>();
            dialog->selectFile(path);
            // QFileDialog makes accept() protected, so it is called through QDialog; being
            // virtual, it still runs the file dialog's own version.
            static_cast<QDialog *>(dialog)->accept();
        });
    }

    // Counted from 0, with fractions between two pages: 0.5 is halfway from the first to the
    // second.
    double page() const { return m_window->board()->getCurrentTargetPageIndex(); }

    // Finds the button by its object name, which must exist in the window, as the result is used
    // unchecked. A disabled button ignores the click.
    void click(const char *name) { m_window->findChild<QToolButton *>(name)->click(); }
};

QTEST_MAIN(TestBoardWindow)
#include "tst_boardwindow.moc"
