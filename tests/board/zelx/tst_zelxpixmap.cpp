/*
 * Builds picture items on a test board and checks how they look, how they are stored and how they
 * change size. One helper makes an item in one of four looks, another paints it into a small
 * image, and a third compares two such images with some tolerance. Items are written to records
 * and read back, whole and damaged, or receive geometry as bytes, the way a second board would.
 * The items belong to the tests, which declare the board first so that the item goes before its
 * board.
 */
#include "boardtest.h"
#include "commands/newcommands/commanddraw.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxpixmap.h"

#include <QDataStream>
#include <QPainter>

#include <cmath>

/** One picture item: its looks, its records, its size under handles and fingers. */
class ZelXPixmapTest : public QObject
{
    Q_OBJECT

    static QPixmap pixels(QSize size, const QColor &colour)
    {
        // The left half gets the given colour and the right half stays blue, so a picture that
        // comes back mirrored does not match.
        QPixmap pixmap(size);
        pixmap.fill(Qt::blue);
        // The painter is a temporary and ends with this statement, before the pixmap is handed
        // out.
        QPainter(&pixmap).fillRect(QRect(0, 0, size.width() / 2, size.height()), colour);
        return pixmap;
    }

    static QImage painted(ZelXPixmap *item)
    {
        QImage image(40, 40, QImage::Format_ARGB32);
        // A new QImage has undefined pixels. The checks for alpha above 0 need a transparent
        // ground.
        image.fill(Qt::transparent);
        QPainter painter(&image);
        const QRectF box = item->boundingRect();
        // Scaling is set first, so the shift after it counts in the item's own units. A box of 200
        // by 100 is scaled by 0.2 and 0.4 and fills the image whatever its shape.
        painter.scale(image.width() / box.width(), image.height() / box.height());
        painter.translate(-box.topLeft());
        item->paint(&painter, nullptr, nullptr);
        return image;
    }

    /** Up to what JPG changes. */
    static bool isAlike(const QImage &a, const QImage &b)
    {
        // Walks row by row: in an image 40 wide, i = 85 is column 5 of row 2. Both images must
        // have the same size, as those from painted() do.
        for (int i = 0; i < a.width() * a.height(); ++i) {
            const QColor one = a.pixelColor(i % a.width(), i / a.width());
            const QColor other = b.pixelColor(i % a.width(), i / a.width());
            // The differences of the four channels are added up: 10 in each still passes, 41 in a
            // single one does not.
            if (std::abs(one.red() - other.red()) + std::abs(one.green() - other.green()) +
                    std::abs(one.blue() - other.blue()) + std::abs(one.alpha() - other.alpha()) >
                40)
                return false;
        }
        return true;
    }

    enum Look { Photo, CutOut, Sticker, PixelSticker };

    static std::unique_ptr<ZelXPixmap> makePicture(const TestBoard &board, int look)
    {
        auto *item = dynamic_cast<ZelXPixmap *>(ZelXShape::createShape(ShapePicture, board.scene()));
        // Sticker takes code 104, for which the list of files below has an SVG only. PixelSticker
        // takes 118, which has a PNG as well.
        if (look == Photo)
            item->setPixmapInfo(pixels({200, 100}, Qt::red), {500, 300}, 1, "", true);
        else if (look == CutOut)
            item->setCutPixmap(pixels({60, 30}, QColor(255, 0, 0, 90)), {40, 90}, {5, 6});
        else
            item->setEmoji(look == Sticker ? 104 : 118, {10, 20});
        return std::unique_ptr<ZelXPixmap>(item);
    }

private slots:
    void everyPictureFileExists()
    {
        QStringList files{"taskgood.svg", "taskbad.svg", "taskright.png", "taskwrong.png", "taskhalfright.png"};
        // Codes 101 to 124 need an SVG, and those from 110 on a PNG too: 24 and 15 files, with the
        // five marks 44 in all.
        for (int code = 101; code <= 124; ++code) {
            files.append(QStringLiteral("emoji/%1.svg").arg(code));
            if (code > 109)
                files.append(QStringLiteral("emoji/%1.png").arg(code));
        }
        for (const QString &file : files)
            QVERIFY2(!QPixmap(":/images/homework/" + file).isNull(), qPrintable(file));
    }

    void recordsBringThePictureBack_data()
    {
        QTest::addColumn<int>("look");
        QTest::newRow("photo") << int(Photo);
        QTest::newRow("cut-out") << int(CutOut);
        QTest::newRow("sticker") << int(Sticker);
        QTest::newRow("sticker of pixels") << int(PixelSticker);
    }
    void recordsBringThePictureBack()
    {
        QFETCH(int, look);
        const TestBoard board;
        const auto item = makePicture(board, look);
        // Something must be visible first, or two blank images would pass as alike further down.
        QVERIFY(painted(item.get()).pixelColor(20, 20).alpha() > 0);
        // Form 0 is written by encode, the others by encodeZip, from 2 on with the url flag. The
        // reader must be told the same two flags, as it gets only the bytes.
        for (const int form : {0, 1, 2, 3}) {
            const bool isCompact = form > 0;
            const bool withUrl = form > 1;
            QByteArray record;
            QDataStream stream(&record, QIODevice::WriteOnly);
            if (isCompact) {
                // Doubles take four bytes each in this form instead of eight, which is one reason
                // why places are compared with a tolerance.
                stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
                item->encodeZip(stream, 0, 3, withUrl);
            } else {
                // The full form is written as version 40. The item goes back to 50 at once,
                // because the later rounds encode the same item.
                item->setVersion(40);
                item->encode(stream, 0, 3);
                item->setVersion(50);
            }
            // One byte and a big-endian size of four bytes come first. The size counts the whole
            // record with these five, while createFromData gets only what follows them.
            const int prefix = 5;
            QCOMPARE(qFromBigEndian<quint32>(record.constData() + 1), quint32(record.size()));
            const auto read = [&](const QByteArray &bytes) {
                return std::unique_ptr<ZelXPixmap>(dynamic_cast<ZelXPixmap *>(ZelXShape::createFromData(
                    ShapePicture, bytes, ZelXShape::TransMatrix(), board.scene(), isCompact, withUrl)));
            };
            const auto back = read(record.mid(prefix));
            QCOMPARE(back->getPixmapKind(), item->getPixmapKind());
            QVERIFY(isAlike(painted(back.get()), painted(item.get())));
            QVERIFY((back->getSceneRect().center() - item->getSceneRect().center()).manhattanLength() < 0.1);
            QCOMPARE(back->getSceneRect().toRect(), item->getSceneRect().toRect());

            // Damaged records give an item somewhere on the board, or at the place of a new one.
            for (int i = 0; i < record.size() - prefix; i += i < 80 ? 1 : 13) {
                // Cuts the record after i bytes. Up to 80 each length is tried, then every 13th,
                // so a long tail of pixels costs little time. The result is dropped; reading just
                // has to come to an end.
                read(record.mid(prefix, i));
                QByteArray wild = record.mid(prefix);
                // At the front of a big-endian double this byte gives a huge negative number, or
                // one that is infinite or undefined. In a length it asks for far more bytes than
                // there are.
                wild[i] = char(0xFF);
                const auto damaged = read(wild);
                // The item is used without a check for null: a damaged record still has to give an
                // item, and one of finite width.
                QVERIFY(std::isfinite(damaged->getSceneRect().width()));
            }
        }
    }

    void onlyPicturesAndStickersAreFree()
    {
        const TestBoard board;
        const auto item = makePicture(board, Sticker);
        QVERIFY(item->canSelect() && item->canDelete() && item->canResize() && item->canCopy() && item->canRotate());
        const struct
        {
            quint8 code;
            bool canDelete, canResize, canCopy;
        } marks[] = {
            {2, false, false, false}, {3, false, false, false}, {200, true, true, true}, {202, true, true, true}};
        for (const auto &mark : marks) {
            QByteArray fields;
            // The fields stand in the order in which decodeDrawFields reads them. The code comes
            // last and is what getPixmapKind returns afterwards.
            QDataStream(&fields, QIODevice::WriteOnly)
                << 0.1 << 0.1 << quint8(0) << quint8(4) << quint32(2) << qint16(mark.code);
            QDataStream stream(fields);
            ZelXTabletPoint first;
            // The same item is decoded again in each round, so what it may do has to follow the
            // new code and not the former one.
            item->decodeDrawFields(stream, first);
            QCOMPARE(item->getPixmapKind(), quint32(mark.code));
            QVERIFY(!item->canSelect() && !item->canRotate());
            QCOMPARE(item->canDelete(), mark.canDelete);
            QCOMPARE(item->canResize(), mark.canResize);
            QCOMPARE(item->canCopy(), mark.canCopy);
            QVERIFY(painted(item.get()).pixelColor(20, 24).alpha() > 0);
        }
    }

    void handlesKeepTheOppositeCorner_data()
    {
        QTest::addColumn<double>("rotation");
        QTest::addColumn<int>("handle");
        for (const double rotation : {0.0, 30.0, 90.0, 200.0}) {
            for (const int handle : {1, 3, 5, 7})
                QTest::addRow("%g degrees, handle %d", rotation, handle) << rotation << handle;
        }
    }
    void handlesKeepTheOppositeCorner()
    {
        QFETCH(double, rotation);
        QFETCH(int, handle);
        const TestBoard board, other(2);
        const auto make = [&](const TestBoard &on) {
            auto item = makePicture(on, Photo);
            item->setPosAndRotation(500, 300, rotation);
            return item;
        };
        const auto item = make(board);
        const auto copy = make(other);
        const QRectF frame = item->getSceneRect();
        // The odd handles are the corners, clockwise from the top left: 1 top left, 3 top right, 5
        // bottom right, 7 bottom left.
        const bool isLeft = handle == 1 || handle == 7;
        const bool isTop = handle == 1 || handle == 3;
        const auto corner = [](const QRectF &rect, bool left, bool top) {
            return QPointF(left ? rect.left() : rect.right(), top ? rect.top() : rect.bottom());
        };
        // Both sides are turned round: for handle 3, right and top, the corner that stays is left
        // and bottom.
        const QPointF fixed = corner(frame, !isLeft, !isTop);
        const QPointF dragged = corner(frame, isLeft, isTop);

        // calcuSize only works out the bytes, setGeometryData applies them. The copy on the other
        // board gets the same bytes and has to land in the same place. A failed check leaves just
        // this lambda, not the test.
        const auto dragTo = [&](QPointF point) {
            const QByteArray data = item->calcuSize(point, true, false);
            item->setGeometryData(data, true);
            copy->setGeometryData(data, true);
            QVERIFY((corner(item->getSceneRect(), !isLeft, !isTop) - fixed).manhattanLength() < 0.1);
            QVERIFY(std::abs(item->getWidth() / item->getHeight() - 2) < 0.001);
            QVERIFY((copy->getSceneRect().center() - item->getSceneRect().center()).manhattanLength() < 0.1);
        };
        // Has to come once before the first dragTo. Later points are measured from this frame and
        // not from the last size, so 0.25 gives 200 * 0.25 = 50 and not a quarter of 300.
        item->calcuSizeStart(frame, handle, true, false);
        dragTo(fixed + 1.5 * (dragged - fixed));
        QVERIFY(std::abs(item->getWidth() - 300) < 0.1);
        dragTo(fixed + 0.25 * (dragged - fixed));
        QVERIFY(std::abs(item->getWidth() - 50) < 0.1);
        dragTo(fixed + 0.01 * (dragged - fixed)); // refused
        // This point lies beyond the fixed corner. The picture must not turn over, and keeps the
        // 50 it had.
        dragTo(fixed - (dragged - fixed));
        QVERIFY(std::abs(item->getWidth() - 50) < 0.1);
        item->setBoxGeometry(true);

        // Two fingers keep the middle, and end at the smallest size.
        const QPointF middle = item->getSceneRect().center();
        // The factors count from the width at this moment, 50: 2.0 gives 100, and 0.001 stops at
        // 40 instead of 0.05.
        item->startScale(true);
        for (const double factor : {2.0, 0.001, double(NAN)}) {
            item->setGeometryData(item->scaleBy(factor, true), true);
            QVERIFY((item->getSceneRect().center() - middle).manhattanLength() < 0.1);
            // NAN is neither above nor below 1, so it takes the last branch: the width from the
            // start, not the 40 of the round before.
            const double width = factor > 1 ? 100 : factor < 1 ? 40 : 50;
            QVERIFY2(std::abs(item->getWidth() - width) < 0.1, qPrintable(QString::number(item->getWidth())));
        }
    }

    void uselessGeometryIsIgnored()
    {
        const TestBoard board;
        const auto item = makePicture(board, Photo);
        const QRectF before = item->getSceneRect();
        const auto data = [](std::initializer_list<double> values) {
            QByteArray bytes;
            QDataStream stream(&bytes, QIODevice::WriteOnly);
            for (const double value : values)
                stream << value;
            return bytes;
        };
        // Four numbers are wanted, so none, three and five are refused. So are a third one of zero
        // or below, and values that are undefined, infinite or, like 1e300, finite but far off any
        // board.
        for (const QByteArray &bytes :
             {data({}), data({0, 0, 1}), data({0, 0, 1, 1, 1}), data({0, 0, 0, 1}), data({0, 0, -1, 1}),
              data({NAN, 0, 1, 1}), data({0, 1e300, 1, 1}), data({0, 0, INFINITY, 1})}) {
            item->setGeometryData(bytes, false);
            QCOMPARE(item->getSceneRect(), before);
        }
    }
};

// Makes a main that runs the private slots. As the class stands in a source file, its moc output
// has to be included below.
QTEST_MAIN(ZelXPixmapTest)
#include "tst_zelxpixmap.moc"
