/*
 * Checks boards from outside: the limits of their settings, the loading bar, repainting, content
 * that comes in from elsewhere, the background colour and the kind of message box. The tests
 * change something the board depends on, such as ZelSettings, the Model or the data receiver, and
 * then ask the board, its view or its scene for the result. ZelSettings and the receiver are
 * shared and outlive a board, so the order of steps counts: settings are stored before the board
 * is built, and the pressure test puts its flag back at the end. Tests that look at paints or
 * pixels use a ShownBoard.
 */
#include "LinkEngine/model.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "paintcounter.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"

#include <QProgressBar>

/** What a board takes from its settings, and what it shows beside its page. */
class TestBoardState : public QObject
{
    Q_OBJECT

private slots:
    void settingsOutOfRangeAreClamped()
    {
        ZelSettings *settings = ZelSettings::instance();
        // The values are wrong in different ways: 7 is too high and comes out as 3, 1 is raised to
        // 2, -3 is raised to 0, "many" is no number and gives 200, and 7.9 loses its fraction and
        // gives 7, not 8.
        const QMap<QString, QVariant> stored{{"CurveAlgorithm", 7},
                                             {"PointCountForJudgeHasStroke", 1},
                                             {"MinStrokeWidthRatio", -3},
                                             {"CacheCurvePointsCountThreshould", "many"},
                                             {"Blackboard/TouchHotSpot", 7.9}};
        for (auto it = stored.begin(); it != stored.end(); ++it)
            settings->setSetting(it.key(), it.value());
        const TestBoard board;
        const ZelGraphicsScene *scene = board.scene();
        QCOMPARE(scene->curveAlgorithm(), 3);
        QCOMPARE(scene->pointCountForJudgeHasStroke(), 2.0);
        QCOMPARE(scene->minStrokeWidthRatioSmall(), 0.0);
        QCOMPARE(scene->minStrokeWidthRatioLarge(), 0.35);
        QCOMPARE(scene->cacheCurvePointsCountThreshould(), 200);
        QCOMPARE(scene->getTouchHotSpot(), 7);
    }

    void pressureSettingIsFollowed()
    {
        // One board is asked three times, so it has to follow the flag while it lives and not just
        // copy it at its start.
        const TestBoard board;
        QVERIFY(!board.scene()->isPressureLine());
        ZelSettings::instance()->setPressureLineFlag(true);
        QVERIFY(board.scene()->isPressureLine());
        ZelSettings::instance()->setPressureLineFlag(false);
        QVERIFY(!board.scene()->isPressureLine());
    }

    void loadingBarStaysInTheMiddle()
    {
        const TestBoard board;
        ZelGraphicsView *view = board.view();
        QVERIFY(!view->getProgressBar());
        view->resize(1000, 600);
        view->createProgressBar();
        QProgressBar *bar = view->getProgressBar();
        // The numbers follow from QRect::center(), which rounds down: in 1000 by 600 it is (499,
        // 299), and taking off half of 320 by 18 gives (339, 290).
        QCOMPARE(bar->geometry(), QRect(339, 290, 320, 18));
        QVERIFY(bar->styleSheet().contains("#4A4A4A"));
        view->resize(1200, 800);
        // A second call keeps the same bar and centres it anew: (599, 399) less (160, 9) is (439,
        // 390).
        view->createProgressBar();
        QCOMPARE(view->getProgressBar(), bar);
        QCOMPARE(bar->geometry(), QRect(439, 390, 320, 18));
    }

    void loadingBarMovesWithoutPaintingTheBoard()
    {
        const ShownBoard board;
        board->createProgressBar();
        QProgressBar *bar = board->getProgressBar();
        bar->show();
        // The first paints have to be over before the counter is installed, or they would be
        // blamed on the moving bar.
        QCoreApplication::processEvents();
        PaintCounter counter;
        board->viewport()->installEventFilter(&counter);
        for (int percent = 0; percent <= 100; percent += 10) {
            bar->setValue(percent);
            QCoreApplication::processEvents();
        }
        QCOMPARE(counter.paints, 0);
        bar->hide();
        // Hiding the bar uncovers the board, so a paint must follow. This also proves that the
        // counter works and that the zero above means something.
        QTRY_VERIFY(counter.paints > 0);
        const QImage picture = board->grab().toImage();
        QCOMPARE(picture.pixel(bar->geometry().center()), picture.pixel(0, 0));
    }

    /** Also when the window paints before Qt has looked for moved items. */
    void movedItemsLeaveNothing()
    {
        const ShownBoard board;
        QVERIFY(QTest::qWaitForWindowExposed(board.get()));
        // Reads the pixels that are on the screen. A grab() of the widget would paint the board
        // afresh and so hide what an item left behind.
        const auto pixel = [&board](QPoint place) {
            QCoreApplication::processEvents();
            return board->screen()->grabWindow(board->winId()).toImage().pixelColor(place);
        };
        const QColor empty = pixel({120, 120});
        QGraphicsItem *item = board->scene()->addRect(100, 100, 50, 50, Qt::NoPen, Qt::red);
        QCOMPARE(pixel({120, 120}), QColor(Qt::red));
        item->moveBy(200, 0);
        // repaint() paints at once, before the event loop runs. Its area touches neither the old
        // place of the box (x from 100) nor the new one (x from 300), so the old place still has
        // to be cleaned afterwards.
        board->viewport()->repaint(0, 400, 100, 100);
        QCOMPARE(pixel({120, 120}), empty);
        QCOMPARE(pixel({320, 120}), QColor(Qt::red));
    }

    void boardShowsWhatWasDrawnWhileItWasClosed()
    {
        QList<QByteArray> records;
        {
            // The two strokes are drawn on a board that is gone before the next one exists; only
            // their records are left.
            TestBoard other(2, 8);
            other.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
            other.draw({{100, 100}, {200, 200}});
            other.draw({{300, 100}, {400, 200}});
        }
        const TestBoard host;
        host.view()->regRemoteData("small");
        // The records arrive before the small board is built, so it can get them only by loading
        // what was kept under its name.
        ZelDataReceiverMngr::instance()->appendData("small", records);
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        QSignalSpy loaded(&board, &ZelPainter::finishLoadRemoteData);
        board.initName("small", BoardSmall, false);
        board.loadRemoteData(true);
        QTRY_COMPARE(loaded.size(), 1);
        QCOMPARE(board.getScene()->getShapeCountZelx(), 2);
        board.clearRemoteData();
        QVERIFY(!ZelDataReceiverMngr::instance()->hasData("small"));
    }

    void backgroundIsTheSchools_data()
    {
        QTest::addColumn<bool>("first");
        QTest::addColumn<bool>("second");
        QTest::addColumn<QString>("theme");
        QTest::addColumn<QColor>("colour");
        // The colour of the school is dark green in each row, but it shows only when both flags
        // are false. A theme with an empty file name falls back to grey.
        QTest::newRow("a colour") << false << false << "" << QColor(Qt::darkGreen);
        QTest::newRow("a theme") << true << false << "space" << QColor(Qt::transparent);
        QTest::newRow("a theme that is missing") << true << false << "" << ZelColor::BlackboardGrey;
        QTest::newRow("a picture") << false << true << "" << QColor(Qt::transparent);
    }
    void backgroundIsTheSchools()
    {
        QFETCH(bool, first);
        QFETCH(bool, second);
        QFETCH(QString, theme);
        QFETCH(QColor, colour);
        const TestBoard board;
        board.scene()->setBoardType(BoardClassroom);
        // Asked before there is a Model, a classroom board is grey. Afterwards nothing tells the
        // view of the change, so it has to look the colour up anew.
        QCOMPARE(board.view()->getBackgroundColor(), ZelColor::BlackboardGrey);
        Model model;
        BackgroundInfo info;
        info.first = first;
        info.second = second;
        info.colour = Qt::darkGreen;
        Organization school;
        school.setBackgroundInfo(ClassroomConfig::skinClassroom, info);
        model.setOrganization(school);
        model.setThemeFileName(theme);
        QCOMPARE(board.view()->getBackgroundColor(), colour);
        board.scene()->setBoardType(BoardSmall);
        QCOMPARE(board.view()->getBackgroundColor(), ZelColor::BlackboardGrey);
    }

    void warningsFollowTheClassroom()
    {
        const TestBoard board;
        ZelGraphicsView *view = board.view();
        // The QPointer becomes null when the box is deleted. So it shows that the first call keeps
        // the box, and that leaving the classroom deletes it at once, without a run of the event
        // loop.
        const QPointer<ZelMsgBox> inside = view->getMsgBoxMngr();
        view->setInClassroom(true);
        QCOMPARE(view->getMsgBoxMngr(), inside);
        view->setInClassroom(false);
        QVERIFY(!inside);
        QVERIFY(dynamic_cast<ZelMsgBoxOutClassRoom *>(view->getMsgBoxMngr().data()));
        view->setInClassroom(true);
        QVERIFY(dynamic_cast<ZelMsgBoxInClassRoom *>(view->getMsgBoxMngr().data()));
    }
};

QTEST_MAIN(TestBoardState)
#include "tst_boardstate.moc"
