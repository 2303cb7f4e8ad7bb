/*
 * Feeds PictureFile with pictures built in memory and checks what it decodes, which size it
 * reports and what it refuses. Small files that unpack to very much must give a null picture and
 * an empty size. Texts stored in a picture must not come through, whether it is decoded from bytes
 * or opened from disk.
 */
#include "zel_guard/picturefile.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <QtTest>

class PictureFileTest : public QObject
{
    Q_OBJECT

private slots:
    void picturesNeverExceedTheirBox()
    {
        QImage image(200, 100, QImage::Format_RGB32);
        image.fill(Qt::red);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, "JPG");
        // The ratio is kept: 200 by 100 shrinks to a quarter, so the width fills the box and the
        // height is 25. Without a box nothing is scaled.
        QCOMPARE(PictureFile::pixmapFromData(bytes, QSize(50, 50)).size(), QSize(50, 25));
        QCOMPARE(PictureFile::pixmapFromData(bytes).size(), QSize(200, 100));
        QVERIFY(PictureFile::pixmapFromData("no picture").isNull());
    }

    void harmfulPicturesAreNone()
    {
        // A few bytes of white that would take a quarter of a gigabyte.
        QImage huge(9000, 7000, QImage::Format_Mono);
        huge.fill(1);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        huge.save(&buffer, "PNG");
        // Confirms the premise: 63 million pixels fit in a small file, so a limit on the file's
        // length would not catch it.
        QVERIFY(bytes.size() < 50000);
        QVERIFY(PictureFile::pixmapFromData(bytes, QSize(50, 50)).isNull());
        // It could show files of this machine.
        const QByteArray svg(
            "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><path d='M0 0h9v9z'/></svg>");
        QVERIFY(PictureFile::pixmapFromData(svg).isNull());
    }

    /** Each is a few bytes that unpack to more than a gigabyte. */
    void picturesThatAnnounceLessAreNone_data()
    {
        QTest::addColumn<QByteArray>("file");
        // The length is given because the zeros inside would otherwise end the string.
        const QByteArray screen("GIF89a\xFF\x3F\xFF\x3F\x80\0\0\xC8\0\0\0\0\xC8", 19);
        const QByteArray dot(",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 16);
        QTest::newRow("GIF with a dot on a huge screen") << screen + dot;

        QImage image(64, 64, QImage::Format_RGB32);
        image.fill(Qt::red);
        QBuffer jpg;
        QImageWriter writer(&jpg, "JPG");
        // Gives the file the marker sought below. In a baseline file indexOf() would return -1 and
        // the patch would land at byte 4.
        writer.setProgressiveScanWrite(true);
        writer.write(image);
        QByteArray scans = jpg.data();
        scans.replace(scans.indexOf("\xFF\xC2") + 5, 4, "\x75\x30\x75\x30");
        QTest::newRow("JPG that is put together before it is shrunk") << scans;

        QByteArray png;
        QBuffer buffer(&png);
        // 400 million pixels take 50 MB at one bit each and 1.6 GB at four bytes each, but a
        // single colour compresses to very little.
        QImage flat(20000, 20000, QImage::Format_Mono);
        flat.fill(0);
        flat.save(&buffer, "PNG");
        const QByteArray entry("\0\0\1\0\1\0\0\0\0\0\1\0\x20\0\0\0\1\0\x16\0\0\0", 22);
        QTest::newRow("icon with a huge PNG") << entry + png;
    }
    void picturesThatAnnounceLessAreNone()
    {
        QFETCH(QByteArray, file);
        QVERIFY(PictureFile::pixmapFromData(file, QSize(50, 50)).isNull());
        QVERIFY(PictureFile::sizeFromData(file).isEmpty());
    }

    /** Whoever decodes a small picture at once must not get a large one. */
    void announcedSizeIsThatOfThePicture_data()
    {
        QTest::addColumn<QByteArray>("file");
        const QByteArray screen("GIF89a\x34\x08\xC8\0\x80\0\0\xC8\0\0\0\0\xC8", 19);
        QTest::newRow("GIF with a dot on a screen") << screen + QByteArray(",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 16);
        QImage image(300, 200, QImage::Format_RGB32);
        image.fill(Qt::red);
        QBuffer png;
        image.save(&png, "PNG");
        QTest::newRow("PNG") << png.data();
        const QByteArray entry("\0\0\1\0\1\0\x10\x10\0\0\1\0\x20\0\0\0\1\0\x16\0\0\0", 22);
        QTest::newRow("icon with a PNG") << entry + png.data();
    }
    void announcedSizeIsThatOfThePicture()
    {
        QFETCH(QByteArray, file);
        const QSize size = PictureFile::imageFromData(file).size();
        // Each row is 200 high, so two empty sizes from a failed decoding cannot pass as equal.
        QCOMPARE(size.height(), 200);
        QCOMPARE(PictureFile::sizeFromData(file), size);
    }

    /** Readers unpack them, megabytes out of some bytes. */
    void textsInPicturesAreNotRead_data()
    {
        QTest::addColumn<QByteArray>("file");
        QImage image(20, 10, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.setText("Comment", QString(100000, 'a'));
        QBuffer png;
        image.save(&png, "PNG");
        // A PNG chunk has four bytes of length before its type, so the cuts are made there.
        const int text = png.data().indexOf("zTXt") - 4;
        const int pixels = png.data().indexOf("IDAT") - 4;
        const int end = png.data().indexOf("IEND") - 4;
        const auto part = [&png](int from, int to) { return png.data().mid(from, to - from); };
        const QByteArray entry("\0\0\1\0\1\0\x14\x0A\0\0\1\0\x20\0\0\xFF\0\0\x16\0\0\0", 22);
        QTest::newRow("before the pixels") << png.data();
        // Whole chunks change places, each with its own checksum, so the file stays readable.
        QTest::newRow("behind the pixels")
            << part(0, text) + part(pixels, end) + part(text, pixels) + png.data().mid(end);
        QTest::newRow("icon") << entry + png.data();
    }
    void textsInPicturesAreNotRead()
    {
        QFETCH(QByteArray, file);
        // A plain reader does find the text, so its absence below is PictureFile's doing.
        QVERIFY(!QImage::fromData(file).text("Comment").isEmpty());
        const QImage picture = PictureFile::imageFromData(file);
        QCOMPARE(picture.text("Comment"), QString());
        QCOMPARE(picture.size(), QSize(20, 10));
        QCOMPARE(picture.pixelColor(19, 9), QColor(Qt::red));
        QTemporaryFile onDisk;
        QVERIFY(onDisk.open());
        onDisk.write(file);
        // Without this, bytes might still sit in the buffer when the file is opened again by name.
        onDisk.flush();
        // The opened device lives until the end of the statement, long enough for the reader that
        // uses it.
        QCOMPARE(QImageReader(PictureFile::open(onDisk.fileName()).get()).text("Comment"), QString());
    }
};

QTEST_MAIN(PictureFileTest)
#include "tst_picturefile.moc"
