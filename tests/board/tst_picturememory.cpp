/*
 * Checks how much boards hold of pictures whose small files unpack to millions of pixels. Most
 * cases put them into the scene through addPicture, look at the decoder's figure, and let
 * something paint: a window, a grab, a page turn or an export. Painting is what asks for the
 * pixels. On a shown board large ones come later, so the cases poll for a colour or a figure after
 * that. Limits are checked for pixels, for file bytes and for the background, along with what
 * remains usable when a picture is broken or its board closes.
 */
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "imagehandler.h"
#include "view/steppedexport.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <QBuffer>
#include <QDataStream>
#include <QImageWriter>
#include <QPainter>

/** Pictures that take little to send and much to decode. */
class PictureMemoryTest : public QObject
{
    Q_OBJECT

    /** A few kilobytes, however large it is. */
    static QByteArray flatPicture(QSize size, const char *format = "PNG")
    {
        // Every pixel has index 0, the red (200, 0, 0) that the cases look for on the board. The
        // blue entry is not used by any pixel, so blue would mean a wrong colour table.
        QImage image(size, QImage::Format_Mono);
        image.setColorTable({qRgb(200, 0, 0), qRgb(0, 0, 200)});
        image.fill(0);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, format);
        return bytes;
    }

    /** As a record brings it. */
    static ZelXPixmap *addPicture(ZelGraphicsScene *scene, const QByteArray &file, const QRectF &box)
    {
        // The fields must have the order and the types that decodeDrawFields reads: width and
        // height normalised by the scene, two single bytes, the file and an empty array. An int in
        // place of a quint8 would shift everything behind it. The place is not among them; drawPt
        // sets it afterwards.
        QByteArray fields;
        QDataStream writer(&fields, QIODevice::WriteOnly);
        writer << scene->normalizeX(box.width()) << scene->normalizeY(box.height()) << quint8(0) << quint8(0) << file
               << QByteArray();
        ZelXPixmap *picture = ZelXPixmap::create(scene);
        QDataStream reader(fields);
        ZelXTabletPoint first;
        picture->decodeDrawFields(reader, first);
        picture->drawPt(box.topLeft(), false, false);
        scene->userAddShape(picture, true);
        return picture;
    }

    // The figure counts pixels, not bytes: a picture of 2000 by 2000 gives 4000000. Zero means
    // that nothing is decoded.
    static qint64 heldBy(ZelGraphicsScene *scene) { return scene->getImageHandler()->getDecoder()->getHeld(); }

    static QList<ZelXPixmap *> pictures(ZelGraphicsScene *scene)
    {
        QList<ZelXPixmap *> found;
        for (ZelXShape *shape : scene->getAllShapes()) {
            if (auto *picture = dynamic_cast<ZelXPixmap *>(shape))
                found.append(picture);
        }
        return found;
    }

    // The grab paints the view, so asking for a colour is itself a reason to decode. The first
    // answer may be what stands there until the pixels have come, which is why most callers poll.
    static QColor colourAt(ZelGraphicsView *view, QPointF place)
    {
        return view->grab().toImage().pixelColor(view->mapFromScene(place));
    }

private slots:
    // 3500 by 3500 are 12.25 million pixels, so five of them are 61.25 million; 7700 by 7700 are
    // 59.29 million in one picture, and 900000 by 20 are 18 million in one strip.
    void hugePicturesLeaveTheBoardUsable_data()
    {
        QTest::addColumn<int>("count");
        QTest::addColumn<QByteArray>("file");
        const QSize large(3500, 3500);
        QTest::newRow("several on a page") << 5 << flatPicture(large);
        QTest::newRow("as large as it gets") << 1 << flatPicture({7700, 7700});
        QTest::newRow("a format that boards don't write") << 5 << flatPicture(large, "BMP");
        QTest::newRow("very long") << 5 << flatPicture({900000, 20});
        // Both announce less than they unpack to.
        const QByteArray screen("GIF89a\xAC\x0D\xAC\x0D\x80\0\0\xC8\0\0\0\0\xC8", 19);
        QTest::newRow("GIF with a dot on a large screen")
            << 1 << screen + QByteArray(",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 16);
        const QByteArray entry("\0\0\1\0\1\0\x10\x10\0\0\1\0\x20\0\0\0\1\0\x16\0\0\0", 22);
        QTest::newRow("icon with a large PNG") << 1 << entry + flatPicture(large);
        QBuffer scans;
        QImageWriter writer(&scans, "JPG");
        writer.setProgressiveScanWrite(true);
        writer.write(QImage::fromData(flatPicture(large)));
        const QByteArray once = scans.data();
        // FF DA starts a scan in a JPG. The last scan, without the two bytes that close the file,
        // is put in 2000 times, and the closing bytes are added again in the row. The picture
        // keeps its dimensions, but every copy is one more pass for a decoder.
        const int last = once.lastIndexOf("\xFF\xDA");
        const QByteArray repeated = once.left(last) + once.mid(last, once.size() - last - 2).repeated(2000);
        QTest::newRow("JPG of very many scans") << 5 << repeated + once.right(2);
    }
    // The pictures go three ways: into the sender's scene, through the channel to the receiver,
    // and through a document into a shown board. No way may lose one, and painting must neither
    // hold them all nor leave the board unable to take a stroke.
    void hugePicturesLeaveTheBoardUsable()
    {
        QFETCH(int, count);
        QFETCH(QByteArray, file);
        TestBoard sender(1, 7), receiver(2, 8);
        TestChannel channel;
        channel.join(sender);
        channel.join(receiver);
        for (int i = 0; i < count; ++i)
            addPicture(sender.scene(), file, {i * 20.0, 50, 300, 300})->sendShape(false);
        channel.deliverAll();
        QCOMPARE(pictures(receiver.scene()).size(), count);
        QByteArray document;
        sender.scene()->getDataMgr()->getPainterContent(document);

        const ShownBoard opened;
        whenBoxOpens([](ZelMessageBox *box) { box->close(); }); // the board has more than it lets its user insert
        QVERIFY(opened->getScene()->getDataMgr()->load(document));
        QCOMPARE(pictures(opened->getScene()).size(), count);
        // The opened board is left out here: it is shown, so it may have painted already.
        for (ZelGraphicsScene *scene : {sender.scene(), receiver.scene()})
            QCOMPARE(heldBy(scene), 0); // nobody has looked at them
        opened->grab();
        receiver.grab();
        // Five pictures of 12.25 million pixels don't fit into 15 million; one of them does. The
        // rest has to be reduced or left out.
        for (ZelGraphicsScene *scene : {opened->getScene(), receiver.scene()})
            QVERIFY2(heldBy(scene) < 15000000, qPrintable(QString::number(heldBy(scene))));

        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        opened->setBoardToolNew(&pen);
        opened.drag({{700, 400}, {750, 420}, {800, 450}});
        QCOMPARE(opened->getScene()->getAllShapes().size(), count + 1);
    }

    void windowsShowThePictureWhenItIsDecoded()
    {
        const ShownBoard board;
        ZelXPixmap *picture = addPicture(board->getScene(), flatPicture({2000, 2000}), {100, 100, 200, 200});
        // No grab comes before this, so the window's own painting has to ask for the pixels. 2000
        // * 2000 are held, although the picture covers just 200 by 200 on the board.
        QTRY_COMPARE(heldBy(board->getScene()), qint64(4000000));
        QCOMPARE(colourAt(board.get(), {200, 200}), QColor(200, 0, 0));
        QCOMPARE(picture->pixmap().size(), QSize(2000, 2000));
    }

    void pixelsOfABoardAreBounded()
    {
        const ShownBoard board;
        ZelGraphicsScene *scene = board->getScene();
        const double pageHeight = board->getPageHeight();
        const QByteArray file = flatPicture({3300, 3300}); // each would be whole on an ordinary board
        const int count = 8;
        for (int i = 0; i < count; ++i)
            addPicture(scene, file, {0, i * pageHeight, 1280, pageHeight});
        for (int i = 0; i < count; ++i) {
            board->turnToPage(i, false, false);
            const QPointF middle(640, (i + 0.5) * pageHeight);
            // Waits on each page until its picture is really shown; turning on at once could skip
            // the decoding that the sum below depends on.
            QTRY_COMPARE(colourAt(board.get(), middle), QColor(200, 0, 0));
        }
        // Eight pictures of 3300 * 3300 = 10.89 million pixels would be 87.12 million. Four whole
        // ones are 43.56 and five are 54.45 million, so both lie within the range. The lower bound
        // matters too: a board that kept nothing would have to decode at every turn of a page.
        QVERIFY(heldBy(scene) > 40000000 && heldBy(scene) < 60000000);
        // The first page was seen longest ago. If its picture was given up for later ones, it has
        // to come back.
        board->turnToPage(0, false, false);
        QTRY_COMPARE(colourAt(board.get(), {640, 10}), QColor(200, 0, 0));
    }

    void filesOfABoardAreBounded()
    {
        const ShownBoard board;
        ZelGraphicsScene *scene = board->getScene();
        const QByteArray file = flatPicture({300, 300});
        ZelXPixmap *lean = addPicture(scene, file, {0, 0, 100, 100});
        // Five million bytes follow the end of the PNG. They add nothing to the picture and must
        // not be kept, while its size stays 300 by 300. The lean file is kept byte for byte.
        ZelXPixmap *fat = addPicture(scene, file + QByteArray(5000000, 'x'), {200, 0, 100, 100});
        QCOMPARE(lean->getFile(), file);
        QVERIFY(fat->getFile().size() < 100000);
        QCOMPARE(fat->getPictureSize(), QSize(300, 300));

        PictureDecoder *decoder = scene->getImageHandler()->getDecoder();
        // The product is computed as int and still fits, at 1073741824. Twice as much would
        // overflow before the conversion to qint64.
        const qint64 gigabyte = 1024 * 1024 * 1024;
        QVERIFY(decoder->hasRoomFor(lean, gigabyte / 4));
        // Only the figure is set; no such file exists. For another picture, 1/3 + 1/4 = 7/12 of a
        // gigabyte is too much. For fat itself the new size replaces the old third, so a quarter
        // fits.
        decoder->setFileSize(fat, gigabyte / 3);
        QVERIFY(!decoder->hasRoomFor(lean, gigabyte / 4));
        QVERIFY(decoder->hasRoomFor(fat, gigabyte / 4));
        scene->deleteAllPermanently(false);
        // A deleted picture gives its share back, though not necessarily at once. The nullptr
        // names no picture whose own share could be left out of the sum.
        QTRY_VERIFY(decoder->hasRoomFor(nullptr, gigabyte / 4));
    }

    void partsOfABoardDecodeOnlyWhatLiesInThem()
    {
        const TestBoard board;
        for (const double x : {0.0, 600.0})
            addPicture(board.scene(), flatPicture({2000, 2000}), {x, 0, 100, 100});
        QImage part(200, 200, QImage::Format_ARGB32);
        QPainter painter(&part);
        // The rendered part ends at x = 200 and the second picture starts at 600, so 4000000
        // pixels are held and not 8000000. Nothing waits here: the pixels must be there when
        // render returns.
        board.scene()->render(&painter, part.rect(), QRectF(0, 0, 200, 200));
        QCOMPARE(heldBy(board.scene()), qint64(4000000));
        QCOMPARE(part.pixelColor(50, 50), QColor(200, 0, 0));
    }

    void exportsWaitForLargePictures()
    {
        const ShownBoard board;
        const int count = 3;
        for (int i = 0; i < count; ++i)
            addPicture(board->getScene(), flatPicture({2500, 2500}), {100, 100 + i * 2000.0, 200, 200});
        const QTemporaryDir folder;
        const QString file = folder.filePath("a.png");
        // Who can't wait gets their frames.
        const QColor background = Qt::green;
        // This way out returns without waiting. At (200, 200), the middle of the first picture,
        // the file therefore shows the plain background.
        QVERIFY(board->savePngFile(file, background, {}));
        QCOMPARE(QImage(file).pixelColor(200, 200), background);
        QCOMPARE(heldBy(board->getScene()), qint64(0));

        SteppedExport steps(board.get(), file, nullptr);
        const QSignalSpy finished(&steps, &SteppedExport::finished);
        steps.startPicture(background, {});
        // Longer than the usual five seconds, because three pictures of 6.25 million pixels are
        // decoded before the file is complete. It has the same path as the one above, so red at
        // these places also proves that it was replaced.
        QTRY_COMPARE_WITH_TIMEOUT(finished.size(), 1, 60000);
        const QImage picture(file);
        for (int i = 0; i < count; ++i)
            QCOMPARE(picture.pixelColor(200, 200 + i * 2000), QColor(200, 0, 0));
    }

    void boardMayCloseWhileAnExportWaitsForItsPicture()
    {
        auto board = std::make_unique<ZelPainter>(nullptr, 1280, 590, 3, ResizeFit, false, 1);
        addPicture(board->getScene(), flatPicture({2500, 2500}), {100, 100, 200, 200});
        const QTemporaryDir folder;
        SteppedExport steps(board.get(), folder.filePath("a.png"), nullptr);
        const QSignalSpy finished(&steps, &SteppedExport::finished);
        steps.startPicture(Qt::green, {});
        QCoreApplication::processEvents();
        // The events let the export start and ask for its picture; this waits until the worker
        // threads are done. The result is then ready, but the event loop has not passed it on when
        // the board goes.
        QThreadPool::globalInstance()->waitForDone();
        // The scene goes a little later than the view, and has the picture by then.
        board.reset();
        QTest::qWait(50);
        // With its board gone the export must not report an end, and must leave no file in the
        // folder, not even a partial one.
        QVERIFY(finished.isEmpty());
        QVERIFY(QDir(folder.path()).isEmpty());
    }

    void brokenPixelsKeepTheirFrameAndTheirFile()
    {
        const ShownBoard board;
        const QByteArray whole = flatPicture({2000, 2000});
        // Half of the file still has the header with the dimensions, but not all of the pixels.
        const QByteArray broken = whole.left(whole.size() / 2);
        ZelXPixmap *picture = addPicture(board->getScene(), broken, {100, 100, 200, 200});
        const QColor background = colourAt(board.get(), {200, 200});
        QCOMPARE(heldBy(board->getScene()), qint64(0));
        // The middle of the picture shows what lies behind it, while its left edge at x = 100 has
        // another colour: the frame is drawn.
        QVERIFY(colourAt(board.get(), {100, 200}) != background);
        QVERIFY(picture->pixmap().isNull());
        QByteArray document;
        board->getScene()->getDataMgr()->getPainterContent(document);
        const TestBoard opened(2, 9);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QCOMPARE(pictures(opened.scene()).size(), 1);
        // The bytes go through the document unchanged, so a picture that can't be shown is still
        // kept as it came.
        QCOMPARE(pictures(opened.scene()).first()->getFile(), broken);
    }

    void largeBackgroundsAreBoundedToo()
    {
        const TestBoard board;
        board.view()->changeTotalPageCount(1280, 720, 1);
        QByteArray record;
        // The zeros have types of their own because a QDataStream writes as many bytes as the type
        // has. A plain 0 would be an int and shift the fields behind it.
        const quint8 tag = 10, pixels = 0;
        const quint16 angle = 0;
        QDataStream(&record, QIODevice::WriteOnly)
            << tag << 0.0 << 0.0 << 1.0 << 1.0 << quint8(0) << pixels << angle << flatPicture({7700, 7700});
        ZelXPixmap *background = ZelXPixmap::create(board.scene());
        QDataStream stream(record);
        background->decodeSkin(stream, true);
        board.scene()->setSkinImage(background, true);
        QCOMPARE(heldBy(board.scene()), qint64(0));
        QTRY_COMPARE(board.grab().pixelColor(5, 5), QColor(200, 0, 0));
        // The whole picture has 59.29 million pixels. The page needs 1280 * 720 = 921600, so less
        // than 2 million is enough to fill it.
        QVERIFY(heldBy(board.scene()) < 2000000);
        // To turn it, it need not be whole.
        board.scene()->skinInfoRequested({{"angle", 90}}, false, false);
        QVERIFY(heldBy(board.scene()) < 6000000);
        QTRY_COMPARE(board.grab().pixelColor(5, 5), QColor(200, 0, 0));
    }
};

QTEST_MAIN(PictureMemoryTest)
#include "tst_picturememory.moc"
