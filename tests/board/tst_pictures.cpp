/*
 * Follows pictures from their insertion through upload, download, undo, saving and closing, and
 * compares what several boards end up with. Boards exchange their records through a TestChannel,
 * which the cases empty with deliverAll, and a WebServer in the same process plays the cloud and
 * can hold its replies. With these two switches a case decides what is still pending when
 * something else happens. After that it polls until the boards agree. The cloud's address and the
 * user are global state of the engine, so cases depend on setting them before they make their
 * boards.
 */
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "ZelPainterBaseInterface/zelwebproxy.h"
#include "ZelUtils/zelhttpmanager.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "commands/newcommands/commandfactory.h"
#include "imagehandler.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/picturedecoder.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtraceline.h"

#include <QBuffer>

/** Pictures on their way: onto the board, to the class, into the cloud, away and back. */
class PicturesTest : public QObject
{
    Q_OBJECT

    /** Too large for a draw record. */
    static QPixmap photo(uint seed = 1)
    {
        // Noise on top of a gradient: random bits hardly compress, which keeps the PNG large. The
        // same seed gives the same pixels, so cases can repeat a picture or ask for a different
        // one.
        QImage image(800, 600, QImage::Format_RGB32);
        for (int y = 0; y < image.height(); ++y) {
            auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
            for (int x = 0; x < image.width(); ++x) {
                // The unsigned product wraps around, which is part of the generator. Its upper
                // bits are used: the shift by 26 leaves 0 to 63 for red, the shift by 27 leaves 0
                // to 31 for green.
                seed = seed * 1664525 + 1013904223;
                line[x] = qRgb(x / 4 + int(seed >> 26), y / 4 + int(seed >> 27), 100);
            }
        }
        return QPixmap::fromImage(image);
    }

    static QByteArray png(const QPixmap &pixmap)
    {
        QByteArray bytes;
        QBuffer buffer(&bytes);
        pixmap.save(&buffer, "PNG");
        return bytes;
    }

    // insertPixmap hands the new item back through its second argument. The item starts as null,
    // and most callers use it without asking, so they must pass a picture that the board accepts.
    static ZelXPixmap *insert(const TestBoard &board, QPixmap pixmap, const QString &url = QString())
    {
        ZelXPixmap *item = nullptr;
        board.scene()->getImageHandler()->insertPixmap(pixmap, item, 0, url, true);
        return item;
    }

    /** Width, address and place of each picture on the board. */
    static QStringList pictures(const TestBoard &board)
    {
        // Strings are easy to compare between boards, and their start tells the width: "800" means
        // that the full photo is there and not the smaller version sent first. Shapes that are no
        // pictures are skipped.
        QStringList found;
        for (ZelXShape *shape : board.scene()->getAllShapes()) {
            if (const auto *picture = dynamic_cast<ZelXPixmap *>(shape))
                found.append(QStringLiteral("%1 %2 %3")
                                 .arg(picture->pixmap().width())
                                 .arg(picture->getPixmapUrl())
                                 .arg(picture->getX()));
        }
        return found;
    }

    /** X boards have services that do the work with the cloud. */
    static std::unique_ptr<ZelGraphicsView> makeView(bool isXBoard, quint8 deviceCode, quint64 userId)
    {
        // There is one engine for all boards, so the last call wins. The id is set before the view
        // is made, so that the view meets its own user from the start.
        ZelEngine::CoreEngine::instance()->setUserId(userId);
        if (!isXBoard)
            return std::make_unique<ZelGraphicsView>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
        using XView = ZelPainterBase::ZelGraphicsViewBase;
        auto view = std::make_unique<XView>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
        view->setInterfaceMngr(new ZelXInterfaceMngr(view.get()));
        return view;
    }

    // Shared by the cases that run once on each kind. The column's name must match the QFETCH in
    // them.
    static void kindsOfBoards()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }

    // Two users on two devices in one channel. The channel is declared last and so destroyed
    // first, while both boards still exist.
    struct Class
    {
        TestBoard a, b;
        TestChannel channel;
        explicit Class(bool areXBoards = false)
            : a(makeView(areXBoards, 1, 7))
            , b(makeView(areXBoards, 2, 8))
        {
            channel.join(a);
            channel.join(b);
        }
    };

private slots:
    // Qt Test runs this after each case, also after a failed one. Otherwise the next case would go
    // on with the address of a server that no longer exists.
    void cleanup() { ZelEngine::CoreEngine::instance()->setWebApiBase(QString()); }

    void photosFitTheOnlyPage()
    {
        const TestBoard board(std::make_unique<ZelGraphicsView>(nullptr, 1280, 590, 1, ResizeFit, false, 1));
        const QRectF page = board.scene()->sceneRect();
        QCOMPARE(page.height(), 590.0);
        QSet<int> places;
        for (const QSize size : {QSize(1200, 1600), QSize(1600, 1200), QSize(2000, 300), QSize(1200, 1600)}) {
            QPixmap photo(size);
            photo.fill(Qt::red);
            const QRectF place = insert(board, photo)->getSceneRect();
            QVERIFY(page.adjusted(-1, -1, 1, 1).contains(place));
            // The proportions survive the shrinking, for example 0.75 for 1200 by 1600 and 6.67
            // for 2000 by 300, within 0.1.
            QVERIFY(qAbs(place.width() / place.height() - double(size.width()) / size.height()) < 0.1);
            places.insert(qRound(place.x()));
        }
        // The first and the last photo have the same size. Four different left edges therefore
        // mean that an equal photo doesn't hide the one before it.
        QCOMPARE(places.size(), 4);
    }

    void photosLieBetweenTheSidesOfThePages()
    {
        const TestBoard board;
        const double width = board.view()->getPageWidth();
        // Lets the first photo begin at the top of the page: -25 + 20 gives the bound -5. After
        // that each photo has to start more than 20 below its predecessor.
        double above = -25;
        for (const QSize size : {QSize(1200, 1600), QSize(1600, 1200), QSize(200, 100), QSize(1280, 300)}) {
            QPixmap photo(size);
            photo.fill(Qt::red);
            const QRectF place = insert(board, photo)->getSceneRect();
            QVERIFY(place.left() > -1 && place.right() < width + 1);
            // On a page 1280 wide, a photo of 1600 shrinks to 1280, while those of 1200 and 200
            // keep their width. Small pictures are not blown up.
            QVERIFY(qAbs(place.width() - std::min(width, double(size.width()))) < 1);
            QVERIFY(place.top() > above + 20); // the one before can be seen
            above = place.top();
        }
    }

    /** Each lies a little beside the one before it, which is far on a small board. */
    void manyPhotosFitASmallBoard()
    {
        const TestBoard board(std::make_unique<ZelGraphicsView>(nullptr, 1280, 590, 1, ResizeFit, false, 1));
        // A quarter of the page's width and height. A shift measured in pixels of the view is
        // about four times as long on the page, and 32 of them would soon lead out of it.
        board.view()->resize(320, 148);
        board.view()->show();
        const QRectF page = board.scene()->sceneRect();
        QPixmap photo(1200, 800);
        photo.fill(Qt::red);
        for (int i = 0; i < 32; ++i) {
            const QRectF place = insert(board, photo)->getSceneRect();
            QVERIFY(page.adjusted(-1, -1, 1, 1).contains(place));
            // Shrinking the photos further and further would keep them on the page too. This rules
            // it out: each stays higher than about 197 of the 590.
            QVERIFY(place.height() > page.height() / 3);
        }
    }

    void largePicturesReachEveryBoard_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::addColumn<QString>("server");
        QTest::addColumn<QString>("meanwhile");
        // Five behaviours of the server on two kinds of boards give ten rows; the four below
        // interrupt the upload on a classic board. The name keeps its %s for addRow to fill in.
        for (const bool isXBoard : {false, true}) {
            const char *name = isXBoard ? "X board, %s" : "%s";
            for (const char *server : {"none", "answers", "gives no credentials", "takes no pictures", "breaks off"})
                QTest::addRow(name, server) << isXBoard << server << "";
        }
        for (const char *meanwhile : {"undo", "undo and redo", "delete", "clear"})
            QTest::newRow(meanwhile) << false << "answers" << meanwhile;
    }
    void largePicturesReachEveryBoard()
    {
        QFETCH(bool, isXBoard);
        QFETCH(QString, server);
        QFETCH(QString, meanwhile);
        WebServer cloud;
        // Refused credentials are a 403 for every request, refused pictures a 403 for the PUT
        // alone. With "breaks off" the upload works, but each download ends after 100 bytes, so
        // the others hear of an address that they can't load.
        cloud.onRequest = [&server](const WebServer::Request &request, WebServer::Reply &reply) {
            if (server == "gives no credentials" || (server == "takes no pictures" && request.method == "PUT"))
                reply = {403, "", ""};
            if (server == "breaks off" && request.method == "GET")
                reply.breaksAfter = 100;
        };
        if (server != "none")
            ZelEngine::CoreEngine::instance()->setWebApiBase(cloud.address());
        // Held before the insertion, so the upload can't be finished when the undo, the deletion
        // or the clear comes.
        cloud.setHeld(true);

        Class boards(isXBoard);
        ZelXPixmap *item = insert(boards.a, photo());
        boards.channel.deliverAll();
        QCOMPARE(pictures(boards.b).size(), 1);
        // The other board has the picture at once, but smaller than its 800 pixels, as the upload
        // is still held.
        QVERIFY(!pictures(boards.b).first().startsWith("800"));
        if (meanwhile == "delete")
            Board::deleteItemsByCommand({item}, {}, boards.a.scene(), true);
        else if (meanwhile == "clear")
            boards.a.scene()->deleteAllPermanently(true);
        else if (!meanwhile.isEmpty())
            boards.a.scene()->undo();
        // Delivers the undo by itself, before the redo. The other board loses the picture and has
        // to get it back, rather than seeing both in one go.
        boards.channel.deliverAll();
        if (meanwhile == "undo and redo")
            boards.a.scene()->redo();
        cloud.setHeld(false);

        // After an undo, a deletion or a clear, the late end of the upload must not bring the
        // picture back.
        const bool stays = meanwhile.isEmpty() || meanwhile == "undo and redo";
        // Delivers on each poll, because the boards may have sent something since the last one. A
        // single picture is asked for, so a duplicate fails as well.
        const auto isSettled = [&](const TestBoard &board) {
            boards.channel.deliverAll();
            if (!stays)
                return pictures(board).isEmpty();
            return pictures(board).size() == 1 && pictures(board).first().startsWith("800");
        };
        if (server == "breaks off") {
            // Each try may be made again by Qt.
            const int tries = isXBoard ? 4 : 7;
            // The number of tries is a lower bound. The second half makes sure that the board has
            // stopped asking; it then keeps the smaller picture that it had.
            const auto hasGivenUp = [&] {
                boards.channel.deliverAll();
                return cloud.requests().filter("GET").size() >= tries && !boards.b.scene()->isDownloadingPixmap();
            };
            QTRY_VERIFY(hasGivenUp());
            QCOMPARE(pictures(boards.b).size(), 1);
            return;
        }
        QTRY_VERIFY(isSettled(boards.b));
        // Waits for both boards to be at rest, so that their strings are compared when no download
        // can change them between the two calls.
        QTRY_VERIFY(!boards.a.scene()->isDownloadingPixmap() && !boards.b.scene()->isDownloadingPixmap());
        QVERIFY(isSettled(boards.a));
        QCOMPARE(pictures(boards.b), pictures(boards.a));
        // An address shows up only where the upload succeeded. With the other servers the full 800
        // pixels are there as well but carry none, so they came through the channel.
        if (stays)
            QCOMPARE(pictures(boards.b).first().contains("http"), server == "answers");

        // Joins when everything is over and has to arrive at the same content without having seen
        // the steps.
        TestBoard late(3, 9);
        boards.channel.join(late);
        QTRY_VERIFY(isSettled(late));
        QCOMPARE(late.content(), boards.a.content());
    }

    /** Nor on the other boards of a program, which know from their host what the document holds. */
    void openedPicturesAreNoChange()
    {
        TestBoard source;
        insert(source, photo());
        source.draw({{100, 100}, {300, 200}});
        source.view()->createShape(2316, 300, 300);
        QByteArray document;
        source.scene()->getDataMgr()->getPainterContent(document);

        Class boards;
        QVERIFY(boards.a.scene()->getDataMgr()->load(document));
        boards.b.scene()->setOriginalItems(boards.a.scene()->getOriginalItems());
        // value(0) gives an empty string while the other board has no picture yet; first() must
        // not be called on an empty list.
        const auto isComplete = [&] {
            boards.channel.deliverAll();
            return pictures(boards.b).value(0).startsWith("800") && !boards.a.scene()->isDownloadingPixmap();
        };
        QTRY_VERIFY(isComplete());
        QCOMPARE(boards.b.content(), boards.a.content());
        for (const TestBoard *board : {&boards.a, &boards.b})
            QVERIFY(!board->scene()->isDataModified());
        // The flag must still be able to rise: one stroke drawn on b marks both boards as changed
        // once it is delivered.
        boards.b.draw({{100, 300}, {300, 400}});
        boards.channel.deliverAll();
        for (const TestBoard *board : {&boards.a, &boards.b})
            QVERIFY(board->scene()->isDataModified());
    }

    void deletedPicturesKeepOnlyTheirBytes()
    {
        TestBoard board;
        QList<ZelXPixmap *> items;
        for (uint i = 0; i < 10; ++i) {
            // The seed differs from picture to picture, so no two of the ten have the same pixels.
            QPixmap pixmap = photo(i).scaled(200, 150);
            items.append(insert(board, pixmap));
        }
        const PictureDecoder *decoder = board.scene()->getImageHandler()->getDecoder();
        // 10 * 200 * 150 = 300000 pixels, although each is stored with four bytes: the figure
        // counts pixels.
        QCOMPARE(decoder->getHeld(), qint64(10 * 200 * 150));
        for (int i = 0; i < 10; ++i)
            board.scene()->undo();
        // The pixels of undone pictures are let go, though not necessarily within the undo itself,
        // hence the polling.
        QTRY_COMPARE(decoder->getHeld(), qint64(0));
        for (int i = 0; i < 10; ++i)
            board.scene()->redo();
        // The pointer is still good after undo and redo, so the items themselves outlive the undo
        // and the redo brings back the same ones. Their pixels return on demand: asking for the
        // pixmap is enough for this one, and the grab paints the others.
        QCOMPARE(items.first()->pixmap().size(), QSize(200, 150));
        board.grab();
        QCOMPARE(decoder->getHeld(), qint64(10 * 200 * 150));
    }

    // Two pictures come while the pen is down, one from an address and one handed over as a
    // pixmap. Neither may end the stroke or change the tool.
    void strokeGoesOnWhenAPictureArrives()
    {
        WebServer server;
        server.files = {{"/a.png", png(photo().scaled(50, 40))}};
        const ShownBoard board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        auto *remote = dynamic_cast<ZelXPixmap *>(ZelXShape::createShape(ShapePicture, board->getScene()));
        // Asks for the picture to be selected as soon as it has come, which is just what could
        // take the pen away from the stroke.
        remote->getPixmapPrivate()->setSelectAfterDownload(true);
        remote->setRemotePixmap({50, 40}, {900, 100}, 1, server.address() + "/a.png", true);
        remote->sendShape(false);

        board.press({100, 100});
        board.move({150, 100});
        QSignalSpy downloaded(remote->getPixmapPrivate(), &PixmapPrivate::imageDownloadFinished);
        // Runs the event loop until the download ends, while the pen stays down between the press
        // and the release.
        QVERIFY(downloaded.wait());
        QCOMPARE(downloaded.first().first().toBool(), true);
        QPixmap pixmap = photo().scaled(60, 60);
        board->imageRequested(&pixmap);
        board.move({300, 100});
        board.release({300, 100});

        ZelXTraceline *stroke = nullptr;
        for (ZelXShape *shape : board->getScene()->getAllShapes()) {
            if (auto *found = dynamic_cast<ZelXTraceline *>(shape))
                stroke = found;
        }
        QVERIFY(stroke && stroke->isDrawFinished());
        // The pen was at 150 when the pictures came. The stroke has to reach 300, so the moves
        // after that still belong to it.
        QVERIFY(stroke->getSceneRect().right() >= 300);
        QCOMPARE(board->inputMode(), ZelPainterBase::ModePen);
    }

    void documentsKeepWhatIsStillOnItsWay()
    {
        WebServer server;
        server.files = {{"/a.png", png(photo())}, {"/login", "<html>Please sign in</html>"}};
        server.setHeld(true);
        TestBoard board;
        // Both items begin as a picture of 80 by 60 and are then sent to an address. The server
        // holds its replies, so the document below is written before either has come.
        for (const char *path : {"/a.png", "/login"})
            insert(board, photo().scaled(80, 60))
                ->setRemotePixmap({800, 600}, {1, 1}, 1, server.address() + path, true);
        QVERIFY(board.scene()->isDownloadingPixmap());
        QByteArray document;
        board.scene()->getDataMgr()->getPainterContent(document);
        server.setHeld(false);
        QTRY_VERIFY(!board.scene()->isDownloadingPixmap());
        const auto widths = [](const TestBoard &on) {
            QList<int> found;
            for (const QString &picture : pictures(on))
                found.append(picture.section(' ', 0, 0).toInt());
            // Downloads may finish in either order, so the widths are sorted before they are
            // compared.
            std::sort(found.begin(), found.end());
            return found;
        };
        QCOMPARE(widths(board), QList<int>({80, 800})); // a login page is no picture

        // The document was written when both pictures were 80 wide. That 800 appears here means
        // that the address was saved along with the small picture and is asked for again after
        // loading. The login page leaves its picture at 80 here too.
        TestBoard opened(2, 9);
        opened.scene()->setIsOnline(false);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QTRY_COMPARE(widths(opened), QList<int>({80, 800}));
    }

    void boardsMayCloseMeanwhile_data() { kindsOfBoards(); }
    void boardsMayCloseMeanwhile()
    {
        QFETCH(bool, isXBoard);
        WebServer server;
        server.files = {{"/a.png", png(photo())}};
        ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
        server.setHeld(true);
        {
            TestBoard board(makeView(isXBoard, 1, 7));
            insert(board, photo());
            insert(board, photo().scaled(80, 60))
                ->setRemotePixmap({9, 9}, {1, 1}, 1, server.address() + "/a.png", true);
            board.scene()->skinInfoRequested({{"url", server.address() + "/page.png"}}, false, false);
            // The upload, the picture and the background must all have reached the server. Closing
            // the board earlier would leave some of them untested.
            QTRY_COMPARE(server.requests().size(), 3);
        }
        // The replies set out when their board is already gone, and get 50 ms to arrive. An upload
        // that went on would add a file to the one that is there.
        server.setHeld(false);
        QTest::qWait(50);
        QVERIFY(server.files.size() == 1); // nothing was uploaded any more
    }

    void proxyOfTheHostGetsEveryRequest()
    {
        // Writes down each request that comes to it in place of the services, so that the case can
        // compare which ones came and in what order.
        struct Proxy : ZelPainterBase::ZelWebProxy
        {
            QStringList asked;
            void mattingPixmap(const QString &, const QString &url) override { asked.append("remove from " + url); }
            void startUploadPix2Cos(QString id, QPixmap) override
            {
                asked.append("upload");
                // The answer comes from the event loop and not from within the call, as it would
                // after a real upload. The timer is bound to the proxy, so no answer is sent once
                // the proxy is gone.
                const auto answer = [this, id] { emit signalFinishUploadPix2Cos(id, true, "http://a.example/1"); };
                QTimer::singleShot(0, this, answer);
            }
            void downloadPixFromCos(QString, QString url, bool) override { asked.append("download " + url); }
            void requestGetClouddiskFilesInfoByHomeworkFileId(QString id) override { asked.append("find " + id); }
            QString getFullUrl(QString path) override { return "http://b.example/" + path; }
        };
        struct Services : ZelPainterBase::ZelInterfaceMngr
        {
            ZelPainterBase::ZelWebProxy *createWebProxy() override { return new Proxy; }
        };
        auto *services = new Services;
        const TestBoard board(makeView(true, 1, 7));
        auto *view = static_cast<ZelPainterBase::ZelGraphicsViewBase *>(board.view());
        view->setInterfaceMngr(services);
        // A reference into the proxy, not a copy, so requests that come later show up in it. The
        // cast relies on createWebProxy above having made the object.
        const QStringList &asked = static_cast<Proxy *>(services->getWebProxy())->asked;

        ZelXPixmap *item = insert(board, photo().scaled(80, 60));
        view->getSceneCtl()->getMattingManager()->matting(item);
        // Matting needs an address to work on. The picture is therefore uploaded first, and the
        // address from the answer is the one that the second request names.
        QTRY_COMPARE(asked, (QStringList{"upload", "remove from http://a.example/1"}));
        item->setRemotePixmap({9, 9}, {1, 1}, 1, "2", false);
        board.scene()->skinInfoRequested({{"fileId", "3"}}, false, false);
        QCOMPARE(asked.mid(2), (QStringList{"download http://b.example/2", "find 3"}));
    }

    void backgroundFromPixelsReachesEverybody()
    {
        Class boards;
        for (const TestBoard *board : {&boards.a, &boards.b})
            board->view()->changeTotalPageCount(1280, 720, 1);
        const QPixmap picture = photo().scaled(400, 300);
        // Turned by 90 degrees, 400 by 300 becomes 300 by 400. The original is kept beside it
        // unturned, and both have to reach the other board.
        boards.a.scene()->skinInfoRequested({{"angle", 90}}, picture, true, true);
        boards.channel.deliverAll();
        QCOMPARE(boards.b.scene()->getSkinImage().size(), QSize(300, 400));
        QCOMPARE(boards.b.scene()->getSkinOriginImage().size(), QSize(400, 300));

        QByteArray document;
        boards.b.scene()->getDataMgr()->getPainterContent(document);
        TestBoard opened(3, 9);
        opened.scene()->setIsOnline(false);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QCOMPARE(opened.scene()->getSkinImage().size(), QSize(300, 400));
        QCOMPARE(opened.scene()->getSkinImageAngle(), quint16(90));
        // This overload reads the angle out of the document itself, not from the scene that has
        // loaded it.
        QCOMPARE(opened.scene()->getDataMgr()->getSkinImageAngle(document), quint16(90));
        // Calls by name are resolved at run time. A method that was renamed or can no longer be
        // invoked would still compile and fail only here.
        for (const char *request :
             {"getSkinElement", "getSkinImage", "getSkinOriginImage", "getSkinImageAngle", "getSkinInfo"})
            QVERIFY(QMetaObject::invokeMethod(opened.view(), request));
        quint16 angle = 0;
        // The type in Q_ARG has to match the method's signature, reference included, or the call
        // finds no method and returns false.
        QVERIFY(QMetaObject::invokeMethod(opened.view(), "getSkinImageAngle", Q_RETURN_ARG(quint16, angle),
                                          Q_ARG(QByteArray &, document)));
        QCOMPARE(angle, quint16(90));

        // There is no file to ask for again.
        boards.b.scene()->skinInfoRequested({{"angle", 0}}, true, true);
        // Only the angle is given, so both boards have to start from the original that they keep.
        // Turning the picture that is shown would be a step from 300 by 400, not a return to the
        // first state.
        boards.channel.deliverAll();
        for (const TestBoard *board : {&boards.a, &boards.b}) {
            QCOMPARE(board->scene()->getSkinImage().size(), QSize(400, 300));
            QCOMPARE(board->scene()->getSkinOriginImage().size(), QSize(400, 300));
        }
    }

    void backgroundsCross()
    {
        Class boards;
        const auto set = [](const TestBoard &board, Qt::GlobalColor colour) {
            QPixmap picture(64, 36);
            picture.fill(colour);
            board.scene()->skinInfoRequested({}, picture, true, true);
        };
        // Red and green are enough to tell the three colours apart: blue has neither, and the
        // other two differ from it by 255 in one of them. The margin of 20 leaves room for small
        // changes of colour on the way.
        const auto shows = [](const TestBoard &board, const QColor &colour) {
            const QColor shown = board.scene()->getSkinImage().toImage().pixelColor(0, 0);
            return qAbs(shown.red() - colour.red()) + qAbs(shown.green() - colour.green()) < 20;
        };
        set(boards.b, Qt::blue);
        set(boards.a, Qt::green);
        set(boards.b, Qt::red);
        // All three were set before anything was delivered, so the messages of the two boards
        // cross. The red one was set last, and both boards have to settle on it.
        boards.channel.deliverAll();
        for (const TestBoard *board : {&boards.a, &boards.b})
            QVERIFY(shows(*board, Qt::red));

        // The clear leaves it, also where nobody has heard of it yet.
        set(boards.a, Qt::green);
        // This board clears before the green background has been delivered to it. Clear and
        // background cross, and the background has to be on all boards afterwards, also on one
        // that joins later.
        boards.b.scene()->deleteAllPermanently(true);
        boards.channel.deliverAll();
        TestBoard late(3, 9);
        boards.channel.join(late);
        for (const TestBoard *board : {&boards.a, &boards.b, &late})
            QVERIFY(shows(*board, Qt::green));
        boards.channel.leave(late);
    }

    void othersGetThePictureOfABoardThatCloses()
    {
        WebServer cloud;
        ZelEngine::CoreEngine::instance()->setWebApiBase(cloud.address());
        cloud.setHeld(true);
        TestChannel channel;
        TestBoard stays(2, 8);
        channel.join(stays);
        {
            TestBoard closes;
            channel.join(closes);
            // The cloud is held, so the upload can't be finished when this board closes. Until
            // then the other one has just the smaller picture.
            insert(closes, photo());
            channel.deliverAll();
            QVERIFY(!pictures(stays).first().startsWith("800"));
            channel.leave(closes);
        }
        // What the closed board sent last is still in the channel. It has to be enough for the
        // full 800 pixels, because the cloud remains held to the end.
        channel.deliverAll();
        QCOMPARE(pictures(stays).size(), 1);
        QVERIFY(pictures(stays).first().startsWith("800"));
        // The picture came from another user's board, which is gone; the undo here has to take it
        // away all the same.
        stays.scene()->undo();
        channel.deliverAll();
        QVERIFY(pictures(stays).isEmpty());
    }

    // Two ways to the full picture, through the cloud or without it, combined with two
    // disturbances while it is on its way.
    void uploadsSurviveClearsAndReconnects_data()
    {
        QTest::addColumn<bool>("isStored");
        QTest::addColumn<bool>("isCleared");
        QTest::newRow("clear, upload") << true << true;
        QTest::newRow("clear, no cloud") << false << true;
        QTest::newRow("reconnect, upload") << true << false;
        QTest::newRow("reconnect, refused") << false << false;
    }
    void uploadsSurviveClearsAndReconnects()
    {
        QFETCH(bool, isStored);
        QFETCH(bool, isCleared);
        WebServer cloud;
        cloud.onRequest = [isStored](const WebServer::Request &request, WebServer::Reply &reply) {
            if (!isStored && request.method == "PUT")
                reply = {403, "", ""};
        };
        // Only "clear, no cloud" goes without an address. "reconnect, refused" needs one, because
        // its upload has to be tried before the server can refuse it.
        if (isStored || !isCleared)
            ZelEngine::CoreEngine::instance()->setWebApiBase(cloud.address());
        cloud.setHeld(true);
        Class boards;
        if (isCleared)
            boards.b.scene()->deleteAllPermanently(true); // and the picture comes after that
        insert(boards.a, photo());
        boards.channel.deliverAll();
        // Plays the channel's records to the sender again while its upload is still pending. The
        // picture must not appear twice, which isWhole checks by asking for exactly one.
        if (!isCleared)
            boards.channel.replay(boards.a);
        TestBoard late(3, 9);
        boards.channel.join(late);
        cloud.setHeld(false);
        // Delivers first, since the full picture may come through the channel as well as from the
        // cloud.
        const auto isWhole = [&boards](const TestBoard &board) {
            boards.channel.deliverAll();
            return pictures(board).size() == 1 && pictures(board).first().startsWith("800");
        };
        QTRY_VERIFY(isWhole(boards.b) && isWhole(late));
        QVERIFY(isWhole(boards.a));
        QCOMPARE(boards.b.content(), boards.a.content());
        QCOMPARE(late.content(), boards.a.content());
    }

    void newestBackgroundStays_data() { kindsOfBoards(); }
    void newestBackgroundStays()
    {
        QFETCH(bool, isXBoard);
        WebServer server;
        server.files = {{"/old.png", png(photo().scaled(50, 40))}, {"/new.png", png(photo().scaled(80, 40))}};
        // A background given by its id takes two steps: the id is turned into an address, then the
        // picture is loaded from it. An older request can be overtaken at either step.
        server.courseFiles = {{"old", server.address() + "/old.png"}, {"new", server.address() + "/new.png"}};
        ZelHttpManager::setDynamicCdn(server.address());
        server.setHeld(true);
        TestBoard board(makeView(isXBoard, 1, 7));
        board.scene()->skinInfoRequested({{"fileId", "old"}}, false, false);
        // The older request must have reached the server before the newer one is made; otherwise
        // there would be nothing to overtake.
        QTRY_COMPARE(server.requests().size(), 1);
        board.scene()->skinInfoRequested({{"fileId", "new"}}, false, false);
        server.setHeld(false);
        QTRY_COMPARE(board.scene()->getSkinImage().width(), 80);
        // The width is right already. The wait gives the older picture, 50 wide, time to arrive
        // late and replace the newer one, which the second comparison would show.
        QTest::qWait(50);
        QCOMPARE(board.scene()->getSkinImage().width(), 80);
        // The address is static, and cleanup resets only that of the web API, so this one is taken
        // back here.
        ZelHttpManager::setDynamicCdn(QString());
    }

    void stampsLeaveTheirMarks()
    {
        Class boards;
        for (const HomeworkGrade grade : {GradeBad, GradeRight, GradeWrong, GradeHalfRight}) {
            const BoardToolHomework stamp(grade);
            boards.a.view()->setBoardToolNew(&stamp);
            // A single point is enough for a stamp. The mark has to come out as a picture, not as
            // a stroke.
            ZelXShape *mark = boards.a.draw({{100, 100}}, ShapePicture);
            boards.channel.deliverAll();
            const auto *copy = dynamic_cast<ZelXPixmap *>(boards.b.scene()->findShape(mark->getItemId()));
            QVERIFY(copy);
            // The grade travels as the kind of the picture, so the other board knows what the mark
            // means and not just how it looks.
            QCOMPARE(copy->getPixmapKind(), quint32(grade));
            // The mark is centred on the place that was clicked, half a pixel further in both
            // directions.
            QVERIFY((mark->getSceneRect().center() - QPointF(100.5, 100.5)).manhattanLength() < 0.1);
        }
        QCOMPARE(boards.b.content(), boards.a.content());
        // Four marks lie on the board, but one of them is GradeRight. The half right one must not
        // be counted.
        QCOMPARE(boards.b.scene()->getCountTaskRight(), 1);
    }

    void fullBoardRefusesWithOneMessage()
    {
        const ShownBoard board("small");
        board->getScene()->setBoardType(BoardSmall);
        // The small type sets the limit that this case needs: one picture of 1900 by 2900, about
        // 5.5 million pixels, has room, and a second one has not.
        QPixmap large(1900, 2900);
        large.fill(Qt::red);
        QVERIFY(board->imageRequested(&large, false));
        QCOMPARE(board->getScene()->getAllShapes().size(), 1);
        int boxes = 0;
        whenBoxOpens([&boxes](ZelMessageBox *box) {
            ++boxes;
            box->close();
        });
        board->imageRequested(&large, false);
        // Compared without waiting: the box has opened and been closed by the time the call
        // returns. The board is left with the one picture that it had.
        QCOMPARE(boxes, 1);
        QCOMPARE(board->getScene()->getAllShapes().size(), 1);
    }
};

QTEST_MAIN(PicturesTest)
#include "tst_pictures.moc"
