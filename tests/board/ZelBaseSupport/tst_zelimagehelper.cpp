/*
 * Checks how pictures reach an X board by its various entries, where they are placed, how large
 * they become and when they are refused. A test shows a board, sends pixmaps, files, addresses or
 * address and size pairs to it, and then reads the places of the pictures from the scene. Before
 * each test the user, the Model and a local web server are set up anew, while the folder stays the
 * same for the whole run. Pictures from files and addresses may arrive later, so those tests wait
 * for them with the event loop running.
 */
#include "LinkEngine/model.h"
#include "ZelBaseSupport/zelfiledownloader.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "multioperate/zelscenecontrol.h"
#include "pngbytes.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelxpainter.h"

#include <QLabel>
#include <QTemporaryDir>

#include <functional>

using Entry = std::function<void(ZelXPainter *)>;
// Entries are kept as functions in the test data, so that one test body can run them all.
Q_DECLARE_METATYPE(Entry)

/** Pictures on X boards: from where they come, where they go, and what they leave alone. */
class ImageHelperTest : public QObject
{
    Q_OBJECT

    struct Board : ShownXBoard
    {
        Board() { get()->setBusinessType(0); }
        QList<ZelXPixmap *> pictures() const
        {
            QList<ZelXPixmap *> found;
            for (ZelXShape *shape : get()->getScene()->getAllShapes()) {
                if (auto *picture = dynamic_cast<ZelXPixmap *>(shape))
                    found.append(picture);
            }
            // Sorted from the bottom up, so last() is the picture placed latest. The tests below
            // rely on this.
            std::sort(found.begin(), found.end(), ZelXShape::isBelow);
            return found;
        }
        QList<QRect> places() const
        {
            QList<QRect> rects;
            for (ZelXPixmap *picture : pictures())
                rects.append(picture->getSceneRect().toRect());
            return rects;
        }
    };

    static QPixmap pixmap(int width, int height)
    {
        QPixmap picture(width, height);
        picture.fill(Qt::red);
        return picture;
    }

    // One folder serves all tests, and its files stay. The "chosen files" row opens the a.png that
    // the "file" row has written before it.
    QTemporaryDir m_folder;
    std::unique_ptr<Model> m_model;
    std::unique_ptr<WebServer> m_server;

private slots:
    void init()
    {
        ZelEngine::CoreEngine::instance()->setUserId(7);
        m_model = std::make_unique<Model>();
        // Made a teacher, so that the board accepts what user 7 does in the tests.
        m_model->setUser(7, {"", User::Teacher, true, 0});
        m_server = std::make_unique<WebServer>();
        // The second file has the name of a picture but holds plain text, as when a login page
        // answers instead.
        m_server->files = {{"/a.png", pngBytes({60, 40})}, {"/page.png", "please log in"}};
    }

    void nobodyLosesWhatHeIsDoing_data()
    {
        QTest::addColumn<Entry>("entry");
        const auto add = [](const char *name, Entry entry) { QTest::newRow(name) << entry; };
        add("file", [this](ZelXPainter *board) {
            QFile file(m_folder.filePath("a.png"));
            if (file.open(QIODevice::WriteOnly))
                file.write(pngBytes({60, 40}));
            file.close();
            board->openFile(file.fileName(), true);
        });
        add("chosen files", [this](ZelXPainter *board) { board->onOpenImageFiles({m_folder.filePath("a.png")}); });
        add("address", [this](ZelXPainter *board) { board->imageRequested(m_server->address() + "/a.png"); });
        add("pixels", [](ZelXPainter *board) {
            QPixmap picture = pixmap(60, 40);
            board->imageRequested(&picture);
        });
        add("library", [](ZelXPainter *board) {
            QPixmap picture = pixmap(60, 40);
            board->imageRequested(picture, PixmapSourceLibrary, "a.png", false);
        });
        add("camera", [](ZelXPainter *board) {
            QPixmap picture = pixmap(60, 40);
            board->imageCameraRequested(picture);
        });
        add("screen", [](ZelXPainter *board) { board->onGrabFinished(pixmap(60, 40)); });
        add("phone", [](ZelXPainter *board) {
            board->imageRequested(std::vector<std::pair<QString, QSize>>{{"127.0.0.1/a.png", {60, 40}}});
        });
        add("sticker", [](ZelXPainter *board) { board->emojiRequested(104); });
    }
    void nobodyLosesWhatHeIsDoing()
    {
        QFETCH(Entry, entry);
        // Somebody draws, and the stroke is whole.
        const Board board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        // The picture arrives between two moves of the same stroke, at x = 350.
        board->setBoardToolNew(&pen);
        board.press({300, 300});
        board.move({350, 300});
        entry(board.get());
        QTRY_COMPARE(board.pictures().size(), 1);
        board.move({500, 300});
        board.release({500, 300});
        for (ZelXShape *shape : board->getScene()->getAllShapes()) {
            // The stroke had come to 350 when the picture arrived. Reaching 500 shows that it went
            // on as one stroke and wasn't ended there.
            if (!dynamic_cast<ZelXPixmap *>(shape))
                QVERIFY(shape->getSceneRect().right() >= 500);
        }
        QCOMPARE(board->getBoardToolNew()->getPaintMode(), ZelPainterBase::ModePen);

        // Somebody wipes, and goes on wiping.
        const BoardToolEraser eraser(EraserSmall);
        board->setBoardToolNew(&eraser);
        board.press({420, 500});
        board.move({420, 400});
        entry(board.get());
        // The picture may come later, so the mouse button is held until it is there, and the tool
        // is compared before the release.
        QTRY_COMPARE(board.pictures().size(), 2);
        QCOMPARE(board->getBoardToolNew()->getPaintMode(), ZelPainterBase::ModeEraser);
        board.release({420, 400});

        // Somebody writes.
        const BoardToolText text(24, Qt::white);
        board->setBoardToolNew(&text);
        board.press({700, 400});
        board.release({700, 400});
        // The text is still being edited when the picture comes, and must remain on the board as a
        // shape.
        QTest::keyClicks(board->viewport(), "words");
        entry(board.get());
        QTRY_COMPARE(board.pictures().size(), 3);
        const int strokes = 2; // one was cut in two, or not
        QVERIFY(board->getScene()->getShapeCountZelx() >= 3 + strokes);
    }

    void newPicturesAreInHand()
    {
        for (const int selectType : {0, 1}) {
            ZelSettings::instance()->setSetting("SelectType", selectType);
            const Board board;
            const BoardToolText text(24, Qt::white);
            board->setBoardToolNew(&text);
            board->pixRequested(pixmap(100, 50));
            // The picture arrives while the text tool is set. It switches the board to the
            // selecting tool that SelectType names, and is itself the one thing selected.
            QCOMPARE(board->getBoardToolNew()->getPaintMode(),
                     selectType == 0 ? ZelPainterBase::ModeSelect : ZelPainterBase::ModeLasso);
            QCOMPARE(board->getSceneCtl()->getSelectedData().size(), 1);
        }
        // The settings are shared by the whole program, so later tests would otherwise get the
        // lasso.
        ZelSettings::instance()->setSetting("SelectType", 0);
    }

    void sharedBoardsPlaceInSteps()
    {
        const Board board; // "bb"
        for (int i = 0; i < 4; ++i)
            board->pixRequested(pixmap(100, 50));
        const QSize size(100, 50);
        // Each place lies 20 further right and down than the last, 48, 68, 88, and the fourth
        // picture starts again at 48.
        QCOMPARE(board.places(),
                 (QList<QRect>{{{48, 48}, size}, {{68, 68}, size}, {{88, 88}, size}, {{48, 48}, size}}));
        board->pixRequested(pixmap(1900, 100)); // too wide for the page
        // A margin of 48 stays free on both sides, which leaves 1280 - 96 = 1184.
        QCOMPARE(board.places().last().width(), 1280 - 96);
        board->turnToPage(1, false, false);
        board->pixRequested(pixmap(100, 50));
        // Page 1 is the second page and begins at y = 590, so the picture lies at (48, 638). The
        // steps start afresh there instead of going on from the other page.
        QCOMPARE(board.places().last().topLeft(), QPoint(48, 590 + 48));
    }

    void sizesStayWithinLimits()
    {
        const Board board;
        board->pixRequestedGrabImage(pixmap(30, 20));
        // The width is raised from 30 to 40 and the height follows: 20 * 40 / 30 = 26.7, rounded
        // to 27.
        QCOMPARE(board.places().last().size(), QSize(40, 27));
        board->pixRequestedGrabImage(pixmap(1, 1));
        QCOMPARE(board.places().last().size(), QSize(40, 40));
        QPixmap library = pixmap(400, 800);
        board->imageRequested(library, PixmapSourceLibrary, "a.png", false);
        // Large library pictures shrink with their proportions kept: 400 x 800 becomes a quarter
        // of that on each side.
        QCOMPARE(board.places().last().size(), QSize(100, 200));
        QPixmap picture = pixmap(101, 51);
        QPointF place(300, 200);
        board->imageRequested(picture, place, 0.5);
        // Half of 101 x 51 is 50.5 x 25.5, and the fractions are dropped. A given place is used as
        // it stands, without margin or steps.
        QCOMPARE(board.places().last(), QRect(300, 200, 50, 25));
    }

    void photosShareThePage_data()
    {
        QTest::addColumn<int>("count");
        QTest::addColumn<int>("shown");
        // Up to six photos are shown. Seven are refused as a whole; the first six aren't taken
        // instead.
        for (int count = 0; count <= 7; ++count)
            QTest::addRow("%d", count) << count << (count <= 6 ? count : 0);
    }
    void photosShareThePage()
    {
        QFETCH(int, count);
        const Board board;
        // The size comes with the address, so a photo can be laid out before anything has been
        // loaded.
        std::vector<std::pair<QString, QSize>> photos(size_t(count), {"127.0.0.1/a.png", {4000, 3000}});
        if (count == 5)
            photos[2].second = QSize();               // its cell stays empty
        board->getScene()->setBoardType(BoardEditor); // without a limit
        board->pixRequested(photos);
        const QList<QRect> places = board.places();
        QFETCH(int, shown);
        QCOMPARE(places.size(), count == 5 ? 4 : shown);
        for (int i = 0; i < places.size(); ++i) {
            QVERIFY(QRect(0, 0, 1280, 590).contains(places[i]));
            // For 4:3, three widths equal four heights. A height rounded by one pixel shifts the
            // difference by 4, which is just allowed.
            QVERIFY(qAbs(places[i].width() * 3 - places[i].height() * 4) <= 4);
            for (int k = 0; k < i; ++k)
                QVERIFY(!places[i].intersects(places[k]));
        }
        // On a screen three times as wide everything is three times as large.
        board->getScene()->deleteAllPermanently(false);
        // The old pictures are removed first, or they would be counted again. 3840 x 1770 is three
        // times 1280 x 590, and scene coordinates don't depend on the window, so the same places
        // are expected.
        board->resize(3840, 1770);
        board->pixRequested(photos);
        QCOMPARE(board.places(), places);
    }

    void flatPhotosLieOnTheBoard()
    {
        const Board board;
        // With sides of 100 to 1, one wide and one tall, neither photo may be lost or reach over
        // the edge of the page.
        board->pixRequested(
            std::vector<std::pair<QString, QSize>>{{"127.0.0.1/a.png", {1000, 10}}, {"127.0.0.1/a.png", {10, 1000}}});
        const QList<QRect> places = board.places();
        QCOMPARE(places.size(), 2);
        for (const QRect &place : places)
            QVERIFY(QRect(0, 0, 1280, 590).contains(place));
    }

    void photosFitTheBoard_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("pages");
        QTest::newRow("shared") << "bb" << 1;
        QTest::newRow("alone") << "homework" << 1;
        QTest::newRow("alone, several pages") << "homework" << 8;
    }
    void photosFitTheBoard()
    {
        QFETCH(QString, name);
        QFETCH(int, pages);
        const Board board;
        board->setSceneName(name);
        board->reviseTotalPageCount(pages, 1280, 590);
        for (const QSize size : {QSize(1200, 1600), QSize(1600, 1200), QSize(1900, 300), QSize(1200, 1600)})
            board->pixRequested(pixmap(size.width(), size.height()));
        QCOMPARE(board.places().size(), 4);
        // One pixel more than the board allows for rounding: eight pages reach to 8 * 590 = 4720,
        // and 4721 is accepted.
        for (const QRect &place : board.places())
            QVERIFY(QRect(0, 0, 1281, pages * 590 + 1).contains(place));
        // The first picture is 1600 high. It has to shrink below 590 on a single page, but may
        // reach over several pages where there are some.
        QCOMPARE(board.places().first().height() > 590, pages > 1);
        // Where the last one went doesn't matter to one that has a place.
        board->pixRequested(pixmap(1280, 400), QPointF(), QSize(1280, 400));
        // The shared board keeps its margins even if a size is given, so 1280 becomes 1184. The
        // other board takes the full width.
        QCOMPARE(board.places().last().width(), name == "bb" ? 1280 - 96 : 1280);
    }

    void homeworkTakesFivePictures()
    {
        const Board board;
        board->setBoardUseType(UseHomework);
        for (int i = 0; i < 5; ++i)
            board->pixRequested(pixmap(30, 20));
        QCOMPARE(board.pictures().size(), 5);
        QString text;
        whenBoxOpens([&text](ZelMessageBox *box) {
            text = box->findChild<QLabel *>()->text();
            box->close();
        });
        board->pixRequested(pixmap(30, 20));
        // The text stays empty until the box has opened, so this waits for the box as well as for
        // its words.
        QTRY_VERIFY(text.startsWith("ID_HomeworkImagePreview_NumberCanNotExceedMaximum"));
        QCOMPARE(board.pictures().size(), 5);

        // One box tells it for all that were chosen.
        QFile file(m_folder.filePath("a.png"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(pngBytes({60, 40}));
        file.close();
        QSignalSpy ends(board.get(), &ZelXPainter::cutPictureFinished);
        // This answers one box. A second one for the other files would stay open, and the loop
        // below would find it among the visible windows.
        whenBoxOpens([](ZelMessageBox *box) { box->close(); });
        board->onOpenImageFiles({file.fileName(), file.fileName(), file.fileName()});
        // Three files were chosen, yet the end is announced once for all of them.
        QTRY_COMPARE(ends.size(), 1);
        for (const QWidget *window : QApplication::topLevelWidgets())
            QVERIFY(!qobject_cast<const ZelMessageBox *>(window) || !window->isVisible());
    }

    void userHearsWhatIsNoPicture_data()
    {
        QTest::addColumn<QString>("path");
        QTest::newRow("login page") << "/page.png";
        QTest::newRow("missing") << "/none.png";
    }
    void userHearsWhatIsNoPicture()
    {
        QFETCH(QString, path);
        const Board board;
        QString text;
        whenBoxOpens([&text](ZelMessageBox *box) {
            text = box->findChild<QLabel *>()->text();
            box->close();
        });
        board->imageRequested(m_server->address() + path);
        // An answer that is no picture and a path that the server doesn't have lead to the same
        // message.
        QTRY_COMPARE(text, "ID_TheFileEncounteredProblem");
        QVERIFY(board.pictures().isEmpty());
        QTRY_VERIFY(board->getFileDownloader()->children().isEmpty()); // nothing is kept
    }

    void limitIsToldOncePerRequest()
    {
        const Board board;
        board->getScene()->setBoardType(BoardSmall);
        QCOMPARE(board->getSmallBlackBoardPixmapPixelLimite(), quint64(10000000));
        m_model->setSmallBlackBoardPixmapPixelLimit(2);
        // Each has 1900 * 2900 = 5510000 pixels. Three make 16530000, which the raised limit still
        // admits although it is above the 10000000 read before.
        for (int i = 0; i < 3; ++i)
            board->pixRequested(pixmap(1900, 2900));
        QCOMPARE(board.pictures().size(), 3);
        int boxes = 0;
        whenBoxOpens([&boxes](ZelMessageBox *box) {
            ++boxes;
            box->close();
        }); // a second one would stay open
        const std::pair<QString, QSize> photo{"127.0.0.1/a.png", {1900, 2900}};
        // All three photos are too much now. They are refused together, with one box and no new
        // picture.
        board->imageRequested(std::vector<std::pair<QString, QSize>>{photo, photo, photo});
        QCOMPARE(boxes, 1);
        QCOMPARE(board.pictures().size(), 3);
        // Documents and pastes have the same limit.
        QVERIFY(!board->getScene()->getDataMgr()->isImageOverSize(3000000, 0));
    }
};

QTEST_MAIN(ImageHelperTest)
#include "tst_zelimagehelper.moc"
