/*
 * Drives the window of small boards, the large windows opened from it and the boards with slides
 * by simulated mouse, touch, stylus and key input, then compares shape counts, drawn areas, titles
 * and files. The class tests reset ZelLoopback and open a classroom before they build SmallBoards
 * on it. Strokes and group changes reach the other boards with a delay, so results are mostly
 * polled. A modal dialog holds up the call that opens it, so a timer that answers it is started
 * beforehand.
 */
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelUtils/zelsettings.h"
#include "boardwindow.h"
#include "fulldisk.h"
#include "hostservices.h"
#include "savedialog.h"
#include "slides.h"
#include "smallboards.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshape.h"

#include <QFileDialog>
#include <QMessageBox>
#include <QPushButton>
#include <QStyleHints>
#include <QTemporaryDir>
#include <QToolButton>
#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

/** The window with a whole class, and the one with slides. */
class TestSmallBoardsWindow : public QObject
{
    Q_OBJECT

    static int countOn(ZelPainterBase::ZelPainter *board)
    {
        return static_cast<ZelGraphicsView *>(board)->getScene()->getShapeCountZelx();
    }
    // Hidden windows are listed too, so a closed window still counts until it has been deleted.
    static QList<BoardWindow *> largeWindows()
    {
        QList<BoardWindow *> windows;
        for (QWidget *widget : QApplication::topLevelWidgets()) {
            if (auto *window = qobject_cast<BoardWindow *>(widget))
                windows.append(window);
        }
        return windows;
    }
    // The points are in board coordinates and are shifted by the board's corner within the window.
    // The events go to the native window, so the window must have been shown, and the way needs at
    // least one point. The first point is both pressed and moved to.
    static void drag(BoardWindow *window, const QVector<QPoint> &way)
    {
        QWindow *handle = window->windowHandle();
        const QPoint corner = window->board()->mapTo(window, QPoint());
        window->raise();
        QTest::mousePress(handle, Qt::LeftButton, {}, corner + way.first());
        for (const QPoint &point : way)
            QTest::mouseMove(handle, corner + point);
        QTest::mouseRelease(handle, Qt::LeftButton, {}, corner + way.last());
    }

    /** Until the class has the whole stroke. */
    static void drawForClass(BoardWindow *window)
    {
        drag(window, {{100, 100}, {200, 150}, {300, 100}});
        QTRY_VERIFY(!static_cast<ZelGraphicsView *>(window->board())->getScene()->isAwaitingAnyEcho());
    }

    // Rounded to whole pixels, so that two boards or two moments can be compared for equality.
    static QRect drawing(ZelPainterBase::ZelPainter *board)
    {
        return static_cast<ZelGraphicsView *>(board)->getItemsBoundingRect().toRect();
    }
    /** As a document does. */
    static void setPages(const QList<ZelPainterBase::ZelPainter *> &boards, int count)
    {
        for (ZelPainterBase::ZelPainter *board : boards)
            static_cast<ZelGraphicsView *>(board)->reviseTotalPageCount(count, 1280, 590);
    }

    static QPixmap redPicture()
    {
        QPixmap picture(64, 36);
        picture.fill(Qt::red);
        return picture;
    }

    static BoardPlace slidesOn(bool isXBoard)
    {
        BoardPlace place;
        place.isXBoard = isXBoard;
        place.name = Slides::nameOf(1);
        place.type = BoardSmall;
        place.hasSlides = true;
        return place;
    }

private slots:
    void aPressOpensTheBoardLarge()
    {
        ZelLoopback::reset();
        // Declared before the window, here and in the other class tests, so that the model is
        // destroyed after the SmallBoards that refers to it.
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 3);
        small.show();
        auto *tile = small.findChild<QPushButton *>("small-2");
        auto *board = tile->findChild<ZelPainterBase::ZelPainter *>();
        // The board lies over the tile and lets the press through.
        QTest::mouseClick(small.windowHandle(), Qt::LeftButton, {}, board->mapTo(&small, board->rect().center()));
        QCOMPARE(largeWindows().size(), 1);
        BoardWindow *large = largeWindows().first();
        // windowTitle returns Qt's placeholder for the modified mark as it was set, so it is cut
        // out before comparing.
        QCOMPARE(large->windowTitle().remove("[*]"), QString("Student 2"));
        drag(large, {{100, 100}, {200, 150}, {300, 100}});
        drag(large, {{100, 200}, {200, 250}, {300, 200}});
        QTRY_COMPARE(countOn(board), 2);
        // The key goes to the tile, yet the undo has to show in the large window as well: two
        // strokes become one on both.
        tile->setFocus();
        QTest::keyClick(tile, Qt::Key_Z, Qt::ControlModifier);
        QTRY_COMPARE(countOn(large->board()), 1);

        // The large window stays open and follows the group. Group 2 starts empty and gets two
        // strokes, while group 1 must come back with one, so the undo has to be part of what is
        // restored.
        small.switchGroup(2);
        QTRY_COMPARE(countOn(board), 0);
        drag(large, {{100, 100}, {200, 150}, {300, 100}});
        drag(large, {{100, 200}, {200, 250}, {300, 200}});
        QTRY_COMPARE(countOn(board), 2);
        small.switchGroup(1);
        QTRY_COMPARE(countOn(board), 1);
        QTRY_COMPARE(countOn(large->board()), 1);

        // Queued before the click on clear, because that click does not return until the question
        // has been answered.
        QTimer::singleShot(0, [] {
            const auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            QVERIFY(question);
            question->button(QMessageBox::Yes)->click();
        });
        small.findChild<QToolButton *>("clear")->click();
        QTRY_COMPARE(countOn(board), 0);
        QTRY_COMPARE(countOn(large->board()), 0);

        // A finger opens one, too.
        const auto *other = small.findChild<QPushButton *>("small-3");
        const QPoint middle = other->mapTo(&small, other->rect().center());
        QTouchDevice *screen = QTest::createTouchDevice();
        small.raise();
        QTest::touchEvent(small.windowHandle(), screen).press(0, middle, small.windowHandle());
        QTest::touchEvent(small.windowHandle(), screen).release(0, middle, small.windowHandle());
        QTRY_COMPARE(largeWindows().size(), 2);
    }

    void doubleClickOnATileLeavesNoMark()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 1);
        small.show();
        const auto *tile = small.findChild<QPushButton *>("small-1");
        const QPoint place = tile->mapToGlobal(tile->rect().center());
        // The spot is kept in screen coordinates, so the same call hits the same place on the
        // screen in whichever window it is given.
        const auto click = [place](const QWidget *window) {
            QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, window->mapFromGlobal(place));
        };
        QStyleHints *hints = QGuiApplication::styleHints();
        const int interval = hints->mouseDoubleClickInterval();
        // Ten seconds, so that the taps below still count as part of the double click however
        // slowly the test runs. The hint belongs to the whole application, which is why the old
        // value is kept and put back.
        hints->setMouseDoubleClickInterval(10000);
        click(&small);
        BoardWindow *large = largeWindows().value(0);
        QVERIFY(large);
        // It comes up under the pointer.
        const QPoint middle = large->board()->rect().center();
        // Moves the window by the distance from the middle of its board to the clicked spot. With
        // the middle at (700, 400) and the spot at (300, 200) it goes 400 to the left and 200 up.
        large->move(large->pos() + place - large->board()->mapToGlobal(middle));
        QWindow *window = large->windowHandle();
        const QPoint pos = large->mapFromGlobal(place);
        // One tap is two events: the left button down, then no button. Pending events are run
        // afterwards, so that the effects of the tap are in before shapes are counted.
        const auto tapWithStylus = [&](QTabletEvent::PointerType end) {
            for (const Qt::MouseButton button : {Qt::LeftButton, Qt::NoButton})
                QWindowSystemInterface::handleTabletEvent(window, pos, place, QTabletEvent::Stylus, end, button, 0.5, 0,
                                                          0, 0, 0, 0, 1);
            QCoreApplication::processEvents();
        };
        click(large);
        QTouchDevice *screen = QTest::createTouchDevice();
        const QPoint beside = pos + QPoint(25, 10); // fingers on a large panel
        QTest::touchEvent(window, screen).press(0, beside, window);
        QTest::touchEvent(window, screen).release(0, beside, window);
        tapWithStylus(QTabletEvent::Pen);
        // Mouse, finger and pen have each tapped by now, and none of them may have left a dot.
        QCOMPARE(countOn(large->board()), 0);
        // A real stroke is drawn even within the interval. It runs through the middle of the
        // board, so the eraser tap that follows lands on it and must still leave it there.
        drag(large, {middle - QPoint(100, 0), middle, middle + QPoint(100, 0)});
        tapWithStylus(QTabletEvent::Eraser);
        QCOMPARE(countOn(large->board()), 1);

        // With no interval the next click on the board is a press of its own and draws. Together
        // with the stroke from before that makes two shapes.
        hints->setMouseDoubleClickInterval(0);
        click(&small);
        hints->setMouseDoubleClickInterval(interval);
        click(large); // somewhat later
        QTRY_COMPARE(countOn(tile->findChild<ZelPainterBase::ZelPainter *>()), 2);
    }

    void eachGroupHasPagesOfItsOwn()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 1);
        small.show();
        small.openLarge(1);
        BoardWindow *large = largeWindows().first();
        const QList<ZelPainterBase::ZelPainter *> boards{small.findChild<ZelPainterBase::ZelPainter *>(),
                                                         large->board()};
        drag(large, {{100, 100}, {200, 150}, {300, 200}});
        QTRY_COMPARE(countOn(boards[0]), 1);
        // The reference for later: if the page count set in group 2 reached group 1, its drawing
        // could come back elsewhere or not at all.
        const QRect drawn = drawing(large->board());
        small.switchGroup(2);
        QTRY_COMPARE(countOn(boards[1]), 0);
        setPages(boards, 1);
        small.switchGroup(1);
        for (ZelPainterBase::ZelPainter *board : boards)
            QTRY_COMPARE(drawing(board), drawn);
        small.switchGroup(2);
        // Not polled, so the page number has to be right as soon as switchGroup returns.
        QCOMPARE(boards[1]->getPageNum(), 1);
    }

    void picturesAreSavedBeforeTheWindowCloses()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 1);
        small.show();
        small.openLarge(1);
        BoardWindow *large = largeWindows().first();
        setPages({small.findChild<ZelPainterBase::ZelPainter *>(), large->board()}, 1);
        drawForClass(large);
        QTRY_COMPARE(countOn(small.findChild<ZelPainterBase::ZelPainter *>()), 1);
        const QTemporaryDir folder;
        QTimer::singleShot(0, [&folder] {
            auto *question = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
            QVERIFY(question);
            question->selectFile(folder.path());
            // accept is protected in QFileDialog, so it is called by name through the meta object.
            QMetaObject::invokeMethod(question, "accept");
        });
        small.findChild<QToolButton *>("save-all")->click();
        // Closed right after the click, and the files are looked at without waiting, so they have
        // to be complete by the time close returns.
        QVERIFY(small.close());
        // The pictures go into a new folder inside the chosen one. Its name is not known here, so
        // the first entry is taken.
        const QString made = QDir(folder.path()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).value(0);
        QCOMPARE(QDir(folder.filePath(made)).entryList(QDir::Files), QStringList("Student 1.png"));
        QVERIFY(QImage(folder.filePath(made + "/Student 1.png")).height() < 590);
    }

    void boardsWithoutAFileKeepTheWindowOpen()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 2);
        small.show();
        drawForClass(small.openLarge(2));
        QTRY_COMPARE(countOn(small.findChild<QPushButton *>("small-2")->findChild<ZelPainterBase::ZelPainter *>()), 1);
        const QTemporaryDir folder;
        QStringList told;
        int questions = 0;
        QTimer user;
        // Answers whatever modal window is up. A box with a Save button is the question on closing
        // and is counted; the text of another box is kept as a message. Both get their default
        // button.
        connect(&user, &QTimer::timeout, &small, [&] {
            QWidget *shown = QApplication::activeModalWidget();
            if (auto *dialog = qobject_cast<QFileDialog *>(shown)) {
                dialog->selectFile(folder.path());
                QMetaObject::invokeMethod(dialog, "accept");
            } else if (const auto *box = qobject_cast<QMessageBox *>(shown)) {
                if (box->button(QMessageBox::Save))
                    ++questions;
                else
                    told.append(box->text());
                box->defaultButton()->click();
            }
        });
        user.start(10);
        {
            // Lasts to the end of this block, so both attempts to save inside fail and the one
            // after it can succeed.
            const FullDisk disk(100);
            small.findChild<QToolButton *>("save-all")->click();
            QTRY_COMPARE(told.size(), 1);
            QVERIFY2(told.first().endsWith("Student 2"), qPrintable(told.first()));
            // Closing asks once, the default answer tries to save again, and that fails too. This
            // gives the second message, and the window stays open.
            QVERIFY(!small.close());
            QCOMPARE(told.size(), 2);
        }
        QCOMPARE(questions, 1);
        QTest::qWait(1000); // the folder is named after the second
        small.findChild<QToolButton *>("save-all")->click();
        // A page that is turned is nothing to ask about.
        BoardWindow *large = largeWindows().first();
        // Turning a page adds records to the board's list. The test waits until the list has
        // grown, so that close sees the change and still does not ask.
        const int records = MoleDataManagerLi::instance()->getFootPathList("small-2").size();
        large->findChild<QToolButton *>("next")->click();
        QTRY_VERIFY(MoleDataManagerLi::instance()->getFootPathList("small-2").size() > records);
        QVERIFY(small.close());
        QCOMPARE(questions, 1);
        QCOMPARE(told.size(), 2);
        QVERIFY(QDirIterator(folder.path(), {"Student 2.png"}, QDir::Files, QDirIterator::Subdirectories).hasNext());
    }

    void closingAsksAboutEachGroupThatHasDrawn()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 1);
        small.show();
        small.openLarge(1);
        // Also about what is still on its way.
        for (int group : {2, 1}) {
            small.switchGroup(group);
            drag(largeWindows().first(), {{100, 100}, {200, 150}, {300, 100}});
        }

        int questions = 0;
        // The timer's lambda reads this by reference, so assigning it later changes how the
        // following questions are answered.
        QMessageBox::StandardButton answer = QMessageBox::Cancel;
        QTimer user;
        connect(&user, &QTimer::timeout, &small, [&] {
            const auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (!question)
                return;
            ++questions;
            question->button(answer)->click();
        });
        user.start(0);
        QVERIFY(!small.close());
        // Cancel ends the round at the first group. The second attempt asks about both groups
        // again, which makes 1 + 2 = 3.
        QCOMPARE(questions, 1);
        QVERIFY(largeWindows().first()->isVisible());
        answer = QMessageBox::Discard;
        QVERIFY(small.close());
        QCOMPARE(questions, 3);
    }

    void largeBoardsFindTheirFilesAgain()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        SmallBoards small(*classroom, 2);
        small.show();
        const QTemporaryDir folder;
        int dialogs = 0;
        QTimer user;
        connect(&user, &QTimer::timeout, &small, [&] {
            QWidget *shown = QApplication::activeModalWidget();
            if (!shown)
                return;
            ++dialogs;
            if (auto *dialog = qobject_cast<QFileDialog *>(shown))
                dialog->selectFile(folder.filePath("week.wbf"));
            QMetaObject::invokeMethod(shown, "accept");
        });
        user.start(10);
        // The first round starts on an empty board and chooses the file; the second finds one
        // stroke and saves two. Since the file is known by then, the whole test may show one
        // dialog.
        for (int time : {1, 2}) {
            BoardWindow *large = small.openLarge(1);
            QTRY_COMPARE(countOn(large->board()), time - 1);
            drawForClass(large);
            QTRY_VERIFY(large->isWindowModified());
            large->findChild<QToolButton *>("save")->click();
            QVERIFY(!large->isWindowModified());
            QVERIFY(large->close());
            // Runs pending deletions now, so that openLarge does not meet a closed window that is
            // still waiting for its own.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            large = small.openLarge(1);
            QTRY_COMPARE(countOn(large->board()), time);
            QCoreApplication::processEvents();
            QVERIFY(large->windowTitle().startsWith("week.wbf"));
            QVERIFY(!large->isWindowModified());
            // The file name belongs to the board of one group: it has to go from the title in
            // group 2 and return with group 1, without the window counting as modified.
            small.switchGroup(2);
            QTRY_COMPARE(countOn(large->board()), 0);
            QVERIFY(!large->windowTitle().contains("week.wbf"));
            small.switchGroup(1);
            QTRY_COMPARE(countOn(large->board()), time);
            QCoreApplication::processEvents();
            QVERIFY(large->windowTitle().startsWith("week.wbf"));
            QVERIFY(!large->isWindowModified());
            QVERIFY(large->close());
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
        QVERIFY(small.close());
        QCOMPARE(dialogs, 1);
    }

    void backgroundStaysInPlaceWhenOtherDocumentsCome()
    {
        ZelLoopback::reset();
        const std::unique_ptr<Model> classroom = HostServices::openClassroom(true);
        const QTemporaryDir folder;
        const QString sheet = folder.filePath("sheet.wbf");
        const QString lesson = folder.filePath("lesson.wbf");
        {
            // One board makes both files. The sheet has a background and no shapes; the lesson has
            // three pages and a rectangle but no background, as the skin is cleared in between.
            // The rectangle starts at 1500, beyond two heights of 590 (1180) and within three
            // (1770).
            const BoardWindow source(slidesOn(true));
            ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(source.board())->getScene();
            scene->skinInfoRequested({}, redPicture(), true, false);
            QVERIFY(source.board()->save(sheet, 0u));
            scene->clearSkin();
            setPages({source.board()}, 3);
            ZelXShape *shape = ZelXShape::createShape(ShapeRectangle, scene);
            shape->drawPt({100, 1500}, true, false);
            shape->drawingPt({300, 1600});
            shape->drawEnd();
            scene->userAddShape(shape, true);
            QVERIFY(source.board()->save(lesson, 0u));
        }
        SmallBoards small(*classroom, 1);
        small.show();
        const BoardWindow *large = small.openLarge(1);
        ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(large->board())->getScene();
        // Gives a null rectangle when there is no background, so a lost one also shows up as a
        // difference.
        const auto place = [scene] { return scene->getSkin() ? scene->getSkin()->getSceneRect() : QRectF(); };
        // A fixed wait, because the checks after it are about things that must stay as they are,
        // and those would pass at once if polled.
        const auto waitForClass = [] { QTest::qWait(300); };
        large->board()->openFile(sheet, false);
        waitForClass();
        const QRectF shown = place();
        QVERIFY(!shown.isNull());
        large->board()->openFile(lesson, false);
        waitForClass();
        QVERIFY(!large->isWindowModified());
        // What is saved now has the background, which the file has not.
        QCOMPARE(static_cast<ZelGraphicsView *>(large->board())->getFileName(), QString());
        small.switchGroup(2);
        small.switchGroup(1);
        QTRY_COMPARE(place(), shown);

        // Nor does it go when all is removed.
        delete large;
        QTimer::singleShot(0, [] {
            qobject_cast<QMessageBox *>(QApplication::activeModalWidget())->button(QMessageBox::Yes)->click();
        });
        small.findChild<QToolButton *>("clear")->click();
        QTRY_COMPARE(countOn(small.findChild<ZelPainterBase::ZelPainter *>()), 0);
        ZelPainterBase::ZelPainter *later = small.openLarge(1)->board();
        QTRY_VERIFY(!later->getSkinOriginImage().isNull());
    }

    void eachSlideKeepsItsDrawing_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }
    void eachSlideKeepsItsDrawing()
    {
        QFETCH(bool, isXBoard);
        BoardWindow window(slidesOn(isXBoard));
        window.show();
        const auto turn = [&window](const char *button) { window.findChild<QToolButton *>(button)->click(); };
        QMap<int, QRect> drawn;
        // Slide n gets n strokes, so the count alone tells which slide is shown. Slide 3 also gets
        // 50 pages, to see that these do not move the drawings of its neighbours. Next is pressed
        // once more on the last slide and has to stay there, since the way back starts with that
        // slide.
        for (int slide = 1; slide <= Slides::Count; ++slide) {
            if (slide == 3)
                setPages({window.board()}, 50);
            for (int stroke = 0; stroke < slide; ++stroke)
                drag(&window, {{100, 50 * stroke + 100}, {200, 50 * stroke + 130}, {300, 50 * stroke + 100}});
            drawn.insert(slide, drawing(window.board()));
            turn("next");
        }
        for (int slide = Slides::Count; slide >= 1; --slide) {
            QTRY_COMPARE(countOn(window.board()), slide);
            QTRY_COMPARE(drawing(window.board()), drawn.value(slide));
            turn("previous");
        }
        // Previous on the first slide has stayed there too, so this takes back its single stroke.
        window.board()->slotUndo();
        QTRY_COMPARE(countOn(window.board()), 0);
        turn("next");
        turn("previous");
        // The count is 0 before the slide has been played back as well, so polling would pass too
        // early.
        QTest::qWait(100); // it is played again, the undo last
        QCOMPARE(countOn(window.board()), 0);
    }

    void clearedSlideKeepsItsBackground()
    {
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        BoardWindow window(slidesOn(true));
        window.show();
        window.board()->skinInfoRequested(QJsonObject(), redPicture(), true);
        // The second round is the one that counts: it comes back to a slide that has been cleared
        // and must still find the background.
        for (int time : {1, 2}) {
            window.findChild<QToolButton *>("next")->click();
            QVERIFY(window.board()->getSkinOriginImage().isNull());
            window.findChild<QToolButton *>("previous")->click();
            QTRY_VERIFY2(!window.board()->getSkinOriginImage().isNull(), qPrintable(QString::number(time)));
            static_cast<ZelGraphicsView *>(window.board())->clearForAll();
        }
    }

    void closingSavesEachSlideInAFileOfItsOwn_data() { eachSlideKeepsItsDrawing_data(); }
    void closingSavesEachSlideInAFileOfItsOwn()
    {
        QFETCH(bool, isXBoard);
        Model lesson;
        BoardWindow window(slidesOn(isXBoard));
        window.show();
        ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(window.board())->getScene();
        const auto turn = [&window](const char *button) { window.findChild<QToolButton *>(button)->click(); };
        // So many that they take a while to come back.
        constexpr int Many = 1500;
        for (int i = 0; i < Many; ++i) {
            ZelXShape *shape = ZelXShape::createShape(ShapeRectangle, scene);
            shape->drawPt({100.0 + i % 400, 100}, true, false);
            shape->drawingPt({300.0 + i % 400, 300});
            shape->drawEnd();
            scene->userAddShape(shape, true);
            shape->sendShape(false);
        }
        const auto *slides = window.findChild<Slides *>();
        QTRY_VERIFY(window.isWindowModified());
        turn("next");
        turn("previous");
        // Shows that the slide is still loading when it is left again. A half loaded slide has to
        // stay on the unsaved list.
        QVERIFY(countOn(window.board()) < Many);
        turn("next");
        QCOMPARE(slides->unsaved(), QList<int>{1});

        const QTemporaryDir folder;
        noteBoardsFolder(folder.path());
        QTimer user;
        connect(&user, &QTimer::timeout, &window, [] {
            QWidget *question = QApplication::activeModalWidget();
            if (const auto *box = qobject_cast<QMessageBox *>(question))
                box->button(QMessageBox::Save)->click();
            else if (question)
                QMetaObject::invokeMethod(question, "accept");
        });
        user.start(10);
        turn("previous");
        // Pressed while the slide is still coming back; the file must nevertheless get all of its
        // shapes, which the count at the end confirms.
        turn("save");
        turn("next");
        QTRY_VERIFY(!window.isWindowModified());
        QCOMPARE(slides->unsaved(), QList<int>());
        turn("previous");
        // Again drawn during loading, so the new stroke has to be added to the 1500 and not take
        // their place.
        drag(&window, {{100, 100}, {200, 150}, {300, 100}});
        QVERIFY(countOn(window.board()) < Many);
        turn("next");
        QCOMPARE(slides->unsaved(), QList<int>{1});
        turn("next");
        drag(&window, {{100, 100}, {200, 150}, {300, 100}});
        turn("previous");
        // Leaves an empty file under the name that slide 3 would take. Closing must not write over
        // it but choose "slide-3 (2).wbf", while slide 1 goes back into the file it was saved in
        // before.
        QVERIFY(QFile(folder.filePath("slide-3.wbf")).open(QIODevice::WriteOnly)); // of yesterday
        QVERIFY(window.close());
        user.stop();
        QCOMPARE(QFileInfo(folder.filePath("slide-3.wbf")).size(), 0);
        const auto countIn = [&](const char *file) {
            ZelPainter board(nullptr, 1280, 590, 1, ResizeFit, false, 1);
            board.openFile(folder.filePath(file), false);
            // QTRY_VERIFY contains a plain return, which a lambda that returns a number cannot
            // have, so it gets a lambda of its own.
            [&] { QTRY_VERIFY(countOn(&board) > 0); }();
            return countOn(&board);
        };
        QCOMPARE(countIn("slide-3 (2).wbf"), 1);
        // The 1500 rectangles and the one stroke drawn while they were loading: 1501.
        QCOMPARE(countIn("slide-1.wbf"), Many + 1);
    }

    void backgroundsOfSlidesAreNotLostUnasked()
    {
        BoardPlace place = slidesOn(false);
        place.homework = true;
        BoardWindow window(place);
        window.show();
        QPixmap picture(3000, 2100); // too large to be decoded at once
        picture.fill(Qt::red);
        window.board()->skinInfoRequested(QJsonObject(), picture, true);
        const auto *slides = window.findChild<Slides *>();
        QCOMPARE(slides->unsaved(), QList<int>{1});
        window.findChild<QToolButton *>("next")->click();
        // The mark of the window is about the slide on show, and the second has nothing to save.
        // The list of unsaved slides still has to name the first.
        QTRY_VERIFY(!window.isWindowModified());
        QCOMPARE(slides->unsaved(), QList<int>{1});
        QList<int> unsavedWhileDecoding;
        // The list starts empty, so the comparison at the end also fails if loaded is not emitted.
        connect(slides, &Slides::loaded, &window, [&] { unsavedWhileDecoding = slides->unsaved(); });
        window.findChild<QToolButton *>("previous")->click();
        QTRY_VERIFY(!window.board()->getSkinOriginImage().isNull());
        QTRY_VERIFY(window.isWindowModified());
        QCOMPARE(unsavedWhileDecoding, QList<int>{1});
    }

    void openedDocumentStaysWithItsSlide_data() { eachSlideKeepsItsDrawing_data(); }
    void openedDocumentStaysWithItsSlide()
    {
        QFETCH(bool, isXBoard);
        const std::unique_ptr<Model> lesson = HostServices::openClassroom(false);
        const QTemporaryDir folder;
        BoardWindow window(slidesOn(isXBoard));
        window.show();
        const auto turn = [&window](const char *button) { window.findChild<QToolButton *>(button)->click(); };
        drag(&window, {{100, 100}, {200, 150}, {300, 100}});
        QVERIFY(window.board()->save(folder.filePath("a.wbf"), 0u));
        turn("next");
        QTRY_COMPARE(countOn(window.board()), 0);
        window.board()->openFile(folder.filePath("a.wbf"), false);
        // Turned right after opening, without waiting for the document to be shown. It has to stay
        // with slide 2 even so.
        turn("next");
        // Slide 2 matches the file it was opened from and is not listed. Slide 1 is, although its
        // drawing went into that file through the board's own save.
        QTRY_COMPARE(window.findChild<Slides *>()->unsaved(), QList<int>{1});
        turn("previous");
        QTRY_COMPARE(countOn(window.board()), 1);
        QVERIFY(window.windowTitle().startsWith("a.wbf"));
        QTRY_VERIFY(!window.isWindowModified());
    }
};

QTEST_MAIN(TestSmallBoardsWindow)
#include "tst_smallboardswindow.moc"
