/*
 * Pictures on a board lose their background with the help of a small web server in the test, while
 * drawing, undo and other boards go on. onClickMatting() or matting() starts the work. A picture
 * without an address is uploaded first, then the removal is requested and the result downloaded.
 * Cloud answers these requests, and the tests stop the work at a chosen stage by holding its
 * replies. comesTrue() runs the event loop until a condition holds, and covers(), isButtonGrey()
 * and isCutOut() tell what the user would see. Cloud has to be created before the boards, because
 * it sets the address they ask.
 */
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "cloudmodel.h"
#include "imagehandler.h"
#include "imagematting/imagemattingfailwidget.h"
#include "imagematting/imagemattingprogresswidget.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "multioperate/zelxmenuitem.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <QGraphicsProxyWidget>
#include <QLabel>
#include <QProgressBar>
#include <QTemporaryDir>

/** Pictures lose their background while everybody goes on working. */
class MattingManagerTest : public QObject
{
    Q_OBJECT

    /** Too large for a draw record. */
    static QPixmap photo()
    {
        // Computed once and kept as an image, since a static pixmap would outlive the application
        // object. RGB32 has no alpha channel, which is how isCutOut() tells the original from the
        // result.
        static const QImage image = [] {
            QImage drawn(800, 600, QImage::Format_RGB32);
            for (int y = 0; y < drawn.height(); ++y) {
                auto *line = reinterpret_cast<QRgb *>(drawn.scanLine(y));
                // The product makes a pattern that compresses badly. All values fit into a byte:
                // at most 250, 199 and 149.
                for (int x = 0; x < drawn.width(); ++x)
                    line[x] = qRgb(x * y % 251, x / 4, y / 4);
            }
            return drawn;
        }();
        return QPixmap::fromImage(image);
    }

    /** Without an address the picture has to be uploaded first. */
    static ZelXPixmap *insert(const TestBoard &board, QPixmap pixmap, const QString &url = QString())
    {
        ZelXPixmap *item = nullptr;
        board.scene()->getImageHandler()->insertPixmap(pixmap, item, 0, url, true);
        return item;
    }

    // The order of the bases matters: the directory has to exist before CloudModel gets its path,
    // and it is removed only after CloudModel is gone.
    struct Cloud : QTemporaryDir, CloudModel
    {
        Cloud()
            : CloudModel(QTemporaryDir::path())
        {
            // This address is shared by the whole process. The destructor empties it, so that the
            // next test does not ask a server that no longer runs.
            ZelEngine::CoreEngine::instance()->setWebApiBase(address());
            onRequest = [this](const Request &request, Reply &reply) {
                if (change)
                    change(request, reply);
                // The first condition is needed because every text starts with an empty one, and
                // each request would then stop the server.
                if (!holdsAfter.isEmpty() && (request.method + ' ' + request.path).startsWith(holdsAfter))
                    setHeld(true);
            };
        }
        ~Cloud() override { ZelEngine::CoreEngine::instance()->setWebApiBase(QString()); }

        /** Keeps the picture and gives its address. */
        QString store(const QPixmap &picture) const
        {
            // The name is fixed, so a second picture in the same cloud replaces the first.
            picture.save(filePath("photo.png"));
            return address() + "/photo.png";
        }
        /** The latest request begins so. */
        bool isAskedFor(const QString &start) const
        {
            // Looks at the last request only. The answer turns false again when another request
            // follows, so hold the server if the stage has to stay.
            return !requests().isEmpty() && requests().last().startsWith(start);
        }
        /** Once a request that begins so has been answered, the others wait. */
        QString holdsAfter;
        std::function<void(const Request &, Reply &)> change;
    };

    // The members are destroyed in reverse order, so the channel goes before the boards that
    // joined it.
    struct Class
    {
        TestBoard a{1, 7}, b{2, 8};
        TestChannel channel;
        Class()
        {
            channel.join(a);
            channel.join(b);
        }
    };

    /** Qt's own waits look at the network only every 10 ms, and a removal has many steps. */
    template <typename Condition>
    static bool comesTrue(Condition condition)
    {
        // processEvents() below sleeps until something happens. Without the ticks it could sleep
        // past the time limit when no reply comes.
        QTimer ticker;
        ticker.start(10);
        QElapsedTimer clock;
        clock.start();
        while (!condition() && !clock.hasExpired(60000)) {
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            // Widgets and items given up with deleteLater() would otherwise stay and still be
            // counted by covers().
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
        // Asked once more, so a condition that came true in the last round still counts.
        // Conditions are called many times, and some use this to deliver the channel on each call.
        return condition();
    }

    /** What lies on a picture and is none: the veil or the tip. */
    static QList<QWidget *> covers(const ZelGraphicsScene *scene)
    {
        // Counts each widget in the scene, whatever it is, so the boards of these tests must hold
        // no other embedded widgets.
        QList<QWidget *> found;
        for (QGraphicsItem *item : scene->items()) {
            if (auto *proxy = dynamic_cast<QGraphicsProxyWidget *>(item))
                found.append(proxy->widget());
        }
        return found;
    }

    // True as soon as one entry of the menu is disabled. It does not look which one, so a test
    // that disables another entry would be misled.
    static bool isButtonGrey(const ZelSceneControl *control)
    {
        const QList<QGraphicsItem *> buttons = control->getContextMenu()->childItems();
        return std::any_of(buttons.begin(), buttons.end(), [](QGraphicsItem *item) {
            const auto *button = dynamic_cast<ZelXMenuItem *>(item);
            return button && !button->isEnable();
        });
    }

    // A shape that is no picture gives a null entry, so the list is as long as that of the shapes.
    // Use it on boards that hold pictures only.
    static QList<ZelXPixmap *> pictures(const TestBoard &board)
    {
        QList<ZelXPixmap *> found;
        for (ZelXShape *shape : board.scene()->getAllShapes())
            found.append(dynamic_cast<ZelXPixmap *>(shape));
        return found;
    }

    /** Whether the board shows one picture, and that has no background. */
    static bool isCutOut(const TestBoard &board)
    {
        const QList<ZelXPixmap *> shown = pictures(board);
        return shown.size() == 1 && shown.first()->pixmap().hasAlphaChannel();
    }

private slots:
    // The result has to replace the picture as one ordinary step: on both boards, with place,
    // rotation, size lock and selection kept, and to be undone and redone from either side.
    void everyBoardHasTheResult()
    {
        Cloud cloud;
        Class boards;
        // Delivers on each call, since the records of the result come into the channel only while
        // the test is waiting.
        const auto all = [&](bool isResult) {
            boards.channel.deliverAll();
            return isCutOut(boards.a) == isResult && isCutOut(boards.b) == isResult;
        };
        ZelXPixmap *item = insert(boards.a, photo());
        ZelSceneControl *control = boards.a.view()->getSceneCtl();
        control->getOperate()->rotateShapes({item}, 30);
        control->getOperate()->setShapesLockSize({item}, true);
        const QRectF place = item->getSceneRect();
        control->onClickMatting();
        QVERIFY(comesTrue([&] { return all(true); }));
        QCOMPARE(boards.a.content(), boards.b.content());
        // Rounded, because the rectangle of a rotated picture has fractions.
        QCOMPARE(pictures(boards.a).first()->getSceneRect().toRect(), place.toRect());
        QVERIFY(pictures(boards.b).first()->isLockSize());
        QVERIFY(control->isSelected(pictures(boards.a).first()));

        for (const TestBoard *board : {&boards.a, &boards.b}) {
            board->scene()->undo();
            QVERIFY(comesTrue([&] { return all(false); }));
            // all(false) also holds for an empty board or for two pictures, so the number has to
            // be checked as well.
            QCOMPARE(pictures(boards.a).size(), 1);
            QCOMPARE(boards.a.content(), boards.b.content());
            board->scene()->redo();
            QVERIFY(comesTrue([&] { return all(true); }));
            QCOMPARE(boards.a.content(), boards.b.content());
        }

        TestBoard late(3, 9);
        boards.channel.join(late);
        QVERIFY(comesTrue([&] { return isCutOut(late); }));
        QCOMPARE(late.content(), boards.a.content());

        QByteArray document;
        boards.b.scene()->getDataMgr()->getPainterContent(document);
        TestBoard opened(4, 9);
        // This board has neither channel nor connection and is checked without waiting, so the
        // document itself has to contain the cut-out picture.
        opened.scene()->setIsOnline(false);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QVERIFY(isCutOut(opened));
    }

    // Each row names the request that goes wrong, by its beginning, and the status and body it
    // gets instead. An empty request stands for a cloud without an address.
    void failuresLeaveATipAndThePicture_data()
    {
        QTest::addColumn<QString>("request");
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("answer");
        const auto row = [](const char *name, const char *request, int status, const char *answer) {
            QTest::newRow(name) << request << status << QByteArray(answer);
        };
        row("no cloud", "", 0, "");
        row("upload refused", "PUT", 403, "");
        // The body reports success, but the status 500 has to count.
        row("server error", "POST /ai/rmbg", 500, "{\"status\": \"SUCCESS\"}");
        row("removal refused", "POST /ai/rmbg", 200, "{\"status\": \"FAILED\", \"msg\": \"no\"}");
        row("no address", "POST /ai/rmbg", 200, "{\"status\": \"SUCCESS\", \"dst\": \"\"}");
        // The answer looks complete but names a local file, which must not be taken as the result.
        row("address of a file", "POST /ai/rmbg", 200, "{\"status\": \"SUCCESS\", \"dst\": \"file:///a.png\"}");
        row("no result", "GET /", 404, "");
        // A page in place of the picture, as a network with a login sends it: status 200, but no
        // image in the body.
        row("result is no picture", "GET /", 200, "<html>Please sign in</html>");
    }
    void failuresLeaveATipAndThePicture()
    {
        QFETCH(QString, request);
        QFETCH(int, status);
        QFETCH(QByteArray, answer);
        Cloud cloud;
        // Only the chosen request gets the wrong answer. The steps before it have to succeed, or
        // the failure would come at an earlier stage.
        cloud.change = [&](const WebServer::Request &received, WebServer::Reply &reply) {
            if ((received.method + ' ' + received.path).startsWith(request))
                reply = {status, answer, ""};
        };
        if (request.isEmpty())
            ZelEngine::CoreEngine::instance()->setWebApiBase(QString());
        TestBoard board;
        const QPixmap pixmap = photo().scaled(300, 200);
        // Only the row about the upload needs a picture without an address. The others start at
        // the removal itself.
        ZelXPixmap *item = insert(board, pixmap, request == "PUT" ? QString() : cloud.store(pixmap));
        ZelSceneControl *control = board.view()->getSceneCtl();
        control->onClickMatting();
        const auto hasTip = [&] {
            const QList<QWidget *> shown = covers(board.scene());
            // Exactly one cover: the tip has to take the place of the veil, not lie beside it.
            return shown.size() == 1 && qobject_cast<ImageMattingFailWidget *>(shown.first());
        };
        QVERIFY(comesTrue(hasTip));
        QVERIFY(isButtonGrey(control));
        QCOMPARE(pictures(board), {item});
        QVERIFY(control->isSelected(item));
        auto *tipTime = control->getMattingManager()->findChild<QTimer *>();
        QCOMPARE(tipTime->interval(), 3000);
        // The real time has just been checked. Setting it to 0 restarts the running timer, so the
        // test need not wait three seconds.
        tipTime->setInterval(0);
        QVERIFY(comesTrue([&] { return !isButtonGrey(control); }));
        QVERIFY(covers(board.scene()).isEmpty());
    }

    void picturesMayGoAtAnyStage_data()
    {
        QTest::addColumn<QString>("stage");
        QTest::addColumn<QString>("event");
        // Three stages and four events give twelve rows. The stages are the request for an upload
        // permit, the removal and the download.
        for (const char *stage : {"POST /cos/token", "POST /ai/rmbg", "GET /"}) {
            for (const char *event : {"delete", "delete and undo", "clear", "close"})
                QTest::addRow("%s, %s", stage, event) << stage << event;
        }
    }
    void picturesMayGoAtAnyStage()
    {
        QFETCH(QString, stage);
        QFETCH(QString, event);
        Cloud cloud;
        cloud.holdsAfter = "POST /ai/rmbg";
        // For the first two stages the server is held from the start, so the first request waits.
        // For the download it runs until the removal has been answered, and then holdsAfter stops
        // it.
        cloud.setHeld(stage != "GET /");
        auto board = std::make_unique<TestBoard>();
        const QPixmap pixmap = photo().scaled(300, 200);
        ZelXPixmap *item = insert(*board, pixmap, stage == "POST /cos/token" ? QString() : cloud.store(pixmap));
        QCoreApplication::processEvents();
        ZelSceneControl *control = board->view()->getSceneCtl();
        control->onClickMatting();
        QVERIFY(comesTrue([&] { return cloud.isAskedFor(stage); }));
        QCOMPARE(covers(board->scene()).size(), 1);
        QVERIFY(isButtonGrey(control));

        if (event == "clear")
            board->scene()->deleteAllPermanently(true);
        else if (event == "close")
            board.reset();
        else
            control->getOperate()->deleteShapes({item});
        QCoreApplication::processEvents();
        if (event == "delete and undo")
            board->scene()->undo();
        // Uses the board and its control, so it may be called only while the board exists. The
        // checks below ask for the board first because of that.
        const auto isFree = [&] { return covers(board->scene()).isEmpty() && !isButtonGrey(control); };
        // Also after the undo the returned picture has no veil and the button is free, although
        // its removal is still under way.
        QVERIFY(!board || isFree());
        // Cleared before the release, otherwise the next answered removal would stop the server
        // again.
        cloud.holdsAfter.clear();
        cloud.setHeld(false);
        if (event == "delete and undo") {
            // The picture that was deleted and brought back still gets its result.
            QVERIFY(comesTrue([&] { return isCutOut(*board); }));
        } else if (event == "delete") {
            // The result is fetched even though its picture is gone. Only when the download is
            // over can the test tell that nothing appeared.
            QVERIFY(comesTrue([&] { return cloud.isAskedFor("GET /"); }));
            QVERIFY(comesTrue([&] { return !board->scene()->isDownloadingPixmap(); }));
        } else {
            // After a clear or a close there is no condition to wait for. This gives late replies
            // the time to do harm.
            QTest::qWait(20);
        }
        QVERIFY(!board || isFree());
        QVERIFY(!board || pictures(*board).size() == (event == "delete and undo" ? 1 : 0));
    }

    // While the server is held, another picture is moved to the top and deleted, and the picture
    // itself is turned and moved. The result has to fit the state at its arrival, not at the
    // click.
    void lessonGoesOnMeanwhile()
    {
        Cloud cloud;
        cloud.setHeld(true);
        TestBoard board;
        ZelXPixmap *other = insert(board, photo().scaled(100, 100));
        ZelXPixmap *item = insert(board, photo().scaled(300, 200));
        QCoreApplication::processEvents();
        ZelSceneControl *control = board.view()->getSceneCtl();
        MultiOperate *operate = control->getOperate();
        control->onClickMatting();
        operate->layerTopShapes({other});
        operate->deleteShapes({other});
        operate->rotateShapes({item}, 90);
        operate->moveShapes({item}, 200, 150);
        QCOMPARE(covers(board.scene()).size(), 1);
        const QGraphicsItem *veil = covers(board.scene()).first()->graphicsProxyWidget();
        // The veil follows its picture through the rotation and the move.
        QCOMPARE(veil->sceneBoundingRect().toAlignedRect(), item->sceneBoundingRect().toAlignedRect());
        const QRectF place = item->getSceneRect();

        cloud.setHeld(false);
        QVERIFY(comesTrue([&] { return isCutOut(board); }));
        QCOMPARE(pictures(board).first()->getSceneRect().toRect(), place.toRect());
        board.scene()->undo();
        // One undo takes back the removal alone, although it was started before the other edits.
        // The original object returns, at the place it was moved to.
        QCOMPARE(pictures(board), {item});
        QCOMPARE(item->getSceneRect().toRect(), place.toRect());
    }

    // The first picture is deleted while its removal waits, and a second one is started. The late
    // answer for the first must not end up in the second.
    void resultBelongsToItsPicture()
    {
        Cloud cloud;
        cloud.holdsAfter = "PUT";
        TestBoard board;
        ZelXPixmap *first = insert(board, photo().scaled(300, 200));
        ZelXPixmap *second = insert(board, photo().scaled(200, 300));
        QCoreApplication::processEvents();
        MattingManager *matting = board.view()->getSceneCtl()->getMattingManager();
        matting->matting(first);
        QVERIFY(comesTrue([&] { return cloud.isAskedFor("POST /ai/rmbg"); }));
        board.view()->getSceneCtl()->getOperate()->deleteShapes({first});
        matting->matting(second);
        cloud.holdsAfter.clear();
        cloud.setHeld(false);
        QVERIFY(comesTrue([&] { return isCutOut(board); }));
        // The sizes differ on purpose: 300 by 200 here would be the result of the wrong picture.
        QCOMPARE(pictures(board).first()->pixmap().size(), QSize(200, 300));
        // Two removals were started, but only one result is downloaded: that of the first is
        // dropped once the second has begun.
        QCOMPARE(cloud.requests().filter("GET /").size(), 1);
    }

    void reconnectsMayComeBetween()
    {
        Cloud cloud;
        cloud.holdsAfter = "PUT";
        Class boards;
        insert(boards.a, photo().scaled(300, 200));
        ZelSceneControl *control = boards.a.view()->getSceneCtl();
        control->onClickMatting();
        QVERIFY(comesTrue([&] { return cloud.isAskedFor("POST /ai/rmbg"); }));
        boards.channel.deliverAll();
        // The board gets its whole history again while the removal waits. The result has to find
        // its picture afterwards, and the veil and the grey button must not be left over.
        boards.channel.replay(boards.a);
        cloud.holdsAfter.clear();
        cloud.setHeld(false);
        QVERIFY(comesTrue([&] { return isCutOut(boards.a); }));
        boards.channel.deliverAll();
        QCOMPARE(boards.b.content(), boards.a.content());
        QVERIFY(!isButtonGrey(control));
        QVERIFY(covers(boards.a.scene()).isEmpty());
    }

    void photoOnItsWayUpReachesEverybody_data()
    {
        QTest::addColumn<bool>("isRemoved");
        QTest::newRow("removed") << true;
        QTest::newRow("refused") << false;
    }
    // The removal is requested while the photo itself is still being uploaded. Whether it succeeds
    // or is refused, both boards have to end with the picture at full size.
    void photoOnItsWayUpReachesEverybody()
    {
        QFETCH(bool, isRemoved);
        Cloud cloud;
        if (!isRemoved) {
            cloud.change = [](const WebServer::Request &request, WebServer::Reply &reply) {
                // An answer without a status counts as a refusal, even with code 200.
                if (request.path == "/ai/rmbg")
                    reply = {200, "{}", ""};
            };
        }
        cloud.setHeld(true);
        Class boards;
        insert(boards.a, photo());
        boards.a.view()->getSceneCtl()->onClickMatting();
        boards.channel.deliverAll();
        cloud.setHeld(false);
        const auto isSharp = [&](const TestBoard &board) {
            boards.channel.deliverAll();
            const QList<ZelXPixmap *> shown = pictures(board);
            return shown.size() == 1 && shown.first()->pixmap().width() == 800 && isCutOut(board) == isRemoved;
        };
        QVERIFY(comesTrue([&] { return isSharp(boards.a) && isSharp(boards.b); }));
        // The removal uses the upload that the insertion has already begun, instead of sending the
        // photo twice.
        QCOMPARE(cloud.requests().filter("PUT").size(), 1);
    }

    /** Also when the pen only rests, and while the picture is under the pointer. */
    void selectionPassesToTheResult_data()
    {
        QTest::addColumn<bool>("hasPen");
        QTest::addColumn<bool>("isDragged");
        QTest::newRow("select tool") << false << false;
        QTest::newRow("select tool, dragged") << false << true;
        QTest::newRow("pen") << true << false;
        QTest::newRow("pen, dragged") << true << true;
    }
    // The result arrives while its picture is selected, in half of the rows with the pointer still
    // down on it. Selection and frame have to pass over, and the drag must not go on with the old
    // picture.
    void selectionPassesToTheResult()
    {
        QFETCH(bool, hasPen);
        QFETCH(bool, isDragged);
        Cloud cloud;
        cloud.setHeld(true);
        const ShownBoard board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        // The cast gives both branches the same pointer type, which the conditional operator
        // needs.
        board->setBoardToolNew(hasPen ? static_cast<const BoardToolBase *>(&pen) : &select);
        QPixmap pixmap = photo().scaled(300, 200);
        board->imageRequested(&pixmap);
        ZelSceneControl *control = board->getSceneCtl();
        control->onClickMatting();
        const QPoint middle = control->getSelectedRange().center().toPoint();
        if (isDragged) {
            // No release follows here: the pointer stays down until the result has come.
            board.press(middle);
            board.move(middle + QPoint(50, 0));
            board.move(middle + QPoint(100, 0));
        }
        // Taken after the drag by 100, so it is the place where the result has to appear.
        const QRectF place = control->getSelectedRange();
        cloud.setHeld(false);
        const auto result = [&] {
            const QList<ZelXShape *> shown = board->getScene()->getAllShapes();
            auto *picture = dynamic_cast<ZelXPixmap *>(shown.value(0));
            return shown.size() == 1 && picture->pixmap().hasAlphaChannel() ? picture : nullptr;
        };
        QVERIFY(comesTrue([&] { return result(); }));
        if (isDragged) {
            // The pointer moves another 50 to the right after the exchange. The result has to stay
            // at the place noted above, so this rest of the drag has no effect.
            board.move(middle + QPoint(150, 0));
            board.release(middle + QPoint(150, 0));
        }
        QCOMPARE(control->getSelectedData(), {result()});
        QCOMPARE(control->getSelectedRange().toRect(), place.toRect());

        // It can be dragged at once, and the next press beside it brings the tool back.
        const QPoint centre = place.center().toPoint();
        board.drag({centre, centre + QPoint(0, 50), centre + QPoint(0, 100)});
        // A new drag by 100 downwards moves it by exactly that, so no offset of the broken drag is
        // left.
        QCOMPARE(control->getSelectedRange().toRect(), place.translated(0, 100).toRect());
        board.drag({{1100, 500}, {1150, 520}, {1200, 500}});
        // The drag beside the picture draws a stroke when the pen was chosen, which makes two
        // shapes. With the select tool it draws nothing.
        QCOMPARE(board->getScene()->getAllShapes().size(), hasPen ? 2 : 1);
    }

    void percentageWaitsForTheResult()
    {
        // The result comes once early, after the first step, and once after the last. In both
        // cases the veil first shows 30, 60 and 90 percent and only then 99.
        for (const int stepsBefore : {1, 3}) {
            ImageMattingPrivate d(nullptr);
            ImageMattingProgressWidget veil(nullptr, &d);
            const auto percentage = [&veil] { return veil.findChildren<QLabel *>().last()->text(); };
            veil.startProgress(ImageMattingProgressWidget::Stepping);
            QCOMPARE(percentage(), "0%");
            for (int step = 1; step <= 3; ++step) {
                QTimerEvent tick(0);
                // The timer event is sent by hand, so the steps do not depend on real time.
                QCoreApplication::sendEvent(&veil, &tick);
                QCOMPARE(percentage(), QString("%1%").arg(step * 30));
                if (step == stepsBefore)
                    veil.onResultArrived();
            }
            QTRY_COMPARE(percentage(), "99%");
        }
    }

    // The picture is resized under an existing veil, and text, bar, size and position have to
    // follow.
    void veilFitsThePicture()
    {
        Cloud cloud;
        cloud.setHeld(true);
        TestBoard board;
        ZelXPixmap *item = insert(board, photo());
        board.view()->getSceneCtl()->onClickMatting();
        const QWidget *veil = covers(board.scene()).value(0);
        QVERIFY(veil);
        const struct
        {
            QSize picture;
            bool hasText;
            // The bar is 64 narrower than the picture, but never below 0 or above 800: 159 gives
            // 95, 863 gives 799 and 1200 gives 800. The text needs at least 160 by 40, so one
            // pixel less in either direction hides it.
            int bar;
        } cases[]{{{10, 10}, false, 0},  {{159, 100}, false, 95}, {{160, 39}, false, 96},
                  {{160, 40}, true, 96}, {{863, 100}, true, 799}, {{1200, 600}, true, 800}};
        for (const auto &each : cases) {
            item->setCutPixmap(photo(), each.picture, {100, 100});
            // Asks whether the label would be visible within the veil, since the view itself need
            // not be on the screen.
            QCOMPARE(veil->findChild<QLabel *>()->isVisibleTo(veil), each.hasText);
            QCOMPARE(veil->findChild<QProgressBar *>()->width(), each.bar);
            QCOMPARE(veil->height(), each.picture.height());
            // On a very narrow picture the percentage still has to fit, so the veil may be wider
            // than the picture. It is centred on it all the same.
            if (each.picture.width() > 100)
                QCOMPARE(veil->width(), each.picture.width());
            else
                QVERIFY(veil->width() >= veil->findChildren<QLabel *>().last()->sizeHint().width());
            QCOMPARE(veil->graphicsProxyWidget()->sceneBoundingRect().center().toPoint(),
                     item->sceneBoundingRect().center().toPoint());
        }
    }

    // An exported image has to be the same with and without the veil, and the export must not
    // disturb the removal that is under way.
    void exportsShowNoVeil()
    {
        Cloud cloud;
        cloud.setHeld(true);
        TestBoard board;
        insert(board, photo());
        const auto exported = [&board] { return board.view()->getImageFromView(Qt::black, QString(), 0); };
        const QImage before = exported();
        board.view()->getSceneCtl()->onClickMatting();
        QCOMPARE(exported(), before);
        cloud.setHeld(false);
        QVERIFY(comesTrue([&] { return isCutOut(board); }));
    }
};

QTEST_MAIN(MattingManagerTest)
#include "tst_mattingmanager.moc"
