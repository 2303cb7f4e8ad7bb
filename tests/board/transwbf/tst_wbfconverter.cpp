/*
 * Feeds small hand-made boards to the converters and compares the result with version 30 bytes,
 * mostly spelled out in hexadecimal. Version 13 input is built as JSON objects and turned into
 * Qt's binary JSON by the static helpers, while version 15 input is a raw byte string. Both kinds
 * go through convert(), which returns an empty array for a document it refuses and reports lost
 * items through hasLeftOutItems(). Further tests give it cut, damaged, deeply nested or heavily
 * shared input. The last one upgrades real files in a temporary folder, where each step builds on
 * what the one before left on disk.
 */
#include "fulldisk.h"
#include "olddocuments.h"
#include "pngbytes.h"
#include "transwbf/binaryjson.h"
#include "transwbf/wbfconverter.h"
#include "transwbf/wbfv13converter.h"
#include "transwbf/wbfv15converter.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QtTest>

/** Documents of the versions 13 to 15 become version 30, byte by byte. */
class WbfConverterTest : public QObject
{
    Q_OBJECT

    static QByteArray binary(const QJsonObject &object)
    {
        // QJsonDocument::toBinaryData() is deprecated in Qt 5, yet it is what produces the input
        // format needed here. The push and pop keep the warning switched off for this one call
        // only.
        QT_WARNING_PUSH
        QT_WARNING_DISABLE_DEPRECATED
        return QJsonDocument(object).toBinaryData();
        QT_WARNING_POP
    }
    static QJsonObject point(double x, double y) { return {{"pointX", x}, {"pointY", y}}; }
    static QJsonObject colour(int red, int green, int blue)
    {
        // In the converted bytes the channels stand in the order alpha, blue, green, red, so
        // colour(0x10, 0x20, 0x30) is expected as ff302010.
        return {{"red", red}, {"green", green}, {"blue", blue}, {"alpha", 255}};
    }
    static QJsonObject stroke(const QJsonArray &points)
    {
        // The id is expected back as 16 raw bytes behind their length, without braces or dashes.
        return {{"id", "{00112233-4455-6677-8899-aabbccddeeff}"},
                {"shapeType", 0},
                {"zValue", 7},
                {"pen", QJsonObject{{"penWidth", 3}, {"penColor", colour(0x10, 0x20, 0x30)}}},
                {"pos", point(0, 0)},
                {"data", points}};
    }
    static QJsonObject picture(const QByteArray &bytes)
    {
        // Each byte of the picture becomes one character of the string. Passing the size keeps
        // zero bytes, which would otherwise end the text early.
        return {{"id", "{00112233-4455-6677-8899-aabbccddeeff}"},
                {"shapeType", 4},
                {"zValue", 1.5},
                {"data", point(0, -100)},
                {"xscale", 1},
                {"yscale", 2},
                {"pixmap", QString::fromLatin1(bytes.constData(), bytes.size())}};
    }
    static QJsonObject board(const QJsonArray &items)
    {
        // The converter accepts only this combination of docid, version and pagenum, as
        // otherJsonIsNoBoard() checks by changing one at a time. The 100 given here as pagenum
        // comes out as 50 pages, 0032 in the expected header.
        return {{"docid", "vezazedirizov"}, {"version", 13}, {"pagenum", 100}, {"items", items}};
    }
    static QByteArray convert13(const QJsonArray &items)
    {
        QByteArray document = binary(board(items));
        return WbfV13Converter().convert(document);
    }
    /** A list that names the one inside so many times. */
    static QByteArray binaryList(const QByteArray &inner, quint32 times)
    {
        // Three fields of four bytes precede the content, so the inner list begins at offset 12,
        // counted from the start of the list that holds it.
        const quint32 ownStart = 12;
        const quint32 list = 4;
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        // The header holds the total size, the length and the offset of the entry table. The
        // length is shifted up by one because the lowest bit tells an object from an array: 50
        // entries are written as 100, which leaves that bit clear.
        stream << quint32(ownStart + inner.size() + 4 * times) << times * 2 << quint32(ownStart + inner.size());
        stream.writeRawData(inner.constData(), inner.size());
        // Each entry packs the type into the lowest three bits and the offset from bit 5 upwards,
        // here 12 * 32 + 4 = 388. As every entry carries the same offset, the inner list is stored
        // once however often it is named.
        for (quint32 i = 0; i < times; ++i)
            stream << (ownStart << 5 | list);
        return bytes;
    }
    // The prefix is the binary JSON header: the tag "qbjs" and format version 1 in little-endian
    // order.
    static QByteArray binaryDocument(const QByteArray &root) { return QByteArray::fromHex("71626a73 01000000") + root; }

    QTemporaryDir m_folder;

private slots:
    // Qt Test runs this before the first test. Warnings that a test announces with ignoreMessage()
    // must stay outside these rules, because a filtered message is never seen and the test would
    // then fail.
    void initTestCase() { QLoggingCategory::setFilterRules("zel.*.info=false\nzel.board.warning=false"); }

    void sameAsWrittenInVersion30()
    {
        // One drawing serves as the measure for both old versions, so they must agree with each
        // other as well as with the version 30 writer. Comparing hexadecimal text makes a mismatch
        // readable.
        const QByteArray expected = OldDocuments::write(30, OldDocuments::smallDrawing(13));
        QByteArray version13 = OldDocuments::smallDocument(13);
        QCOMPARE(WbfV13Converter().convert(version13).toHex(), expected.toHex());
        QByteArray version15 = OldDocuments::smallDocument(15);
        QCOMPARE(WbfV15Converter().convert(version15).toHex(), expected.toHex());
    }

    void version15()
    {
        // Numbers are big-endian except for the stroke's points, which are little-endian floats
        // here and little-endian doubles in the result; two points therefore grow from 16 to 32
        // bytes. Places become fractions of a board 1280 wide and 29500 high whose corner is at
        // -640, -14700. The text at -320, 50 thus lands on 320 / 1280 = 0.25 and 14750 / 29500 =
        // 0.5.
        QByteArray document = QByteArray::fromHex("00000004 77626600" // wbf
                                                  "000f 0032"         // version, pages
                                                  "00000003"          // items
                                                  // A stroke from corner to corner of the board
                                                  "0000 0007 00000002"                        // type, layer, locks
                                                  "00000010 00112233445566778899aabbccddeeff" // id
                                                  "c074000000000000 4049000000000000"         // place, not used
                                                  "00000003 ff302010"                         // width, colour
                                                  "00000002 00000010"                         // points, bytes
                                                  "000020c4 00b065c6"                         // -640, -14700
                                                  "00002044 00406746"                         // 640, 14800
                                                  // A stroke without points
                                                  "0000 0001 00000000"
                                                  "00000010 10112233445566778899aabbccddeeff"
                                                  "0000000000000000 0000000000000000"
                                                  "00000003 ff302010"
                                                  "00000000 00000000"
                                                  // A text
                                                  "0003 ffff 00000001"
                                                  "00000010 20112233445566778899aabbccddeeff"
                                                  "c074000000000000 4049000000000000" // -320, 50
                                                  "00000018 ff605040"                 // size, colour
                                                  "00000005 4772c3bc6e");
        // The count is 2 although three items went in, since the stroke without points is dropped.
        // Layers widen from two bytes to four without a sign, so ffff becomes 0000ffff.
        const QByteArray expected = QByteArray::fromHex("00000004 77626600"
                                                        "001e 0032"
                                                        "00000002"
                                                        "0000 00000007 00000002"            // type, layer, locks
                                                        "0000000000000000 3ff0000000000000" // rotation, scale
                                                        "00000010 00112233445566778899aabbccddeeff"
                                                        "00000003 ff302010"
                                                        "00000002 00000020"
                                                        "0000000000000000 0000000000000000" // 0, 0
                                                        "000000000000f03f 000000000000f03f" // 1, 1
                                                        "0003 0000ffff 00000001"
                                                        "0000000000000000 3ff0000000000000"
                                                        "00000010 20112233445566778899aabbccddeeff"
                                                        "3fd0000000000000 3fe0000000000000" // 0.25, 0.5
                                                        "00000018 ff605040"
                                                        "00000005 4772c3bc6e");
        WbfV15Converter converter;
        QCOMPARE(converter.convert(document).toHex(), expected.toHex());
        // Dropping an empty stroke loses nothing visible and must not be reported as a loss.
        QVERIFY(!converter.hasLeftOutItems());

        // Cut anywhere, the items before the cut are whole.
        for (int length = 0; length < document.size(); ++length) {
            QByteArray cut = document.left(length);
            WbfV15Converter patient;
            const QByteArray rest = patient.convert(cut);
            // The header takes 16 bytes: length, tag, version, pages and item count. With less
            // than that there is no document, and from 16 on even a result without items is valid.
            QCOMPARE(rest.isEmpty(), length < 16);
            // The first 16 bytes are skipped because the item count in them differs after a cut.
            // What follows must be an unaltered beginning of the full result, so no half item may
            // appear.
            QVERIFY(expected.mid(16).startsWith(rest.mid(16)));
            QCOMPARE(patient.hasLeftOutItems(), length >= 16);
        }
        // Byte 11 is the low half of the big-endian page count, so 50 turns into 49 and the whole
        // document is refused.
        document[11] = 49; // pages
        QCOMPARE(WbfV15Converter().convert(document), QByteArray());
    }

    void version13()
    {
        // Awkward values on purpose: the unreadable id becomes 16 zero bytes, the type 2.5 still
        // yields a text, and the layer -1.5 comes out as -1, written ffffffff.
        const QJsonObject text{{"id", "no id"},          {"shapeType", 2.5},    {"zValue", -1.5},
                               {"data", point(0, -100)}, {"text", "Gr\u00fcn"}, {"textColor", colour(0x40, 0x50, 0x60)},
                               {"fontSize", 10}};
        // The second point lies 14750 below the first, which is half of the board's height of
        // 29500 and gives the expected 0.5.
        QJsonObject moved = stroke({point(-1280, -29400), point(0, -14650)});
        moved["pos"] = point(50, 0);
        QByteArray expected = QByteArray::fromHex("00000004 77626600"
                                                  "001e 0032"
                                                  "00000002"
                                                  "0000 00000007 00000000"
                                                  "0000000000000000 3ff0000000000000"
                                                  "00000010 00112233445566778899aabbccddeeff"
                                                  "00000003 ff302010"
                                                  "00000002 00000020"
                                                  "0000000000000000 0000000000000000" // 0, 0
                                                  "000000000000f03f 000000000000e03f" // 1, 0.5
                                                  "0003 ffffffff 00000000"
                                                  "0000000000000000 3ff0000000000000"
                                                  "00000010 00000000000000000000000000000000"
                                                  "3fe0000000000000 3fee80c7f0ba0e3b" // 0.5, 28120 / 29500
                                                  "00000080 ff605040"
                                                  "00000005 4772c3bc6e");
        QCOMPARE(convert13({moved, text}).toHex(), expected.toHex());

        // Gives the item count from bytes 12 to 15 of the result, followed by "!" if the converter
        // reports left out items.
        const auto count = [](const QJsonArray &items) {
            QByteArray document = binary(board(items));
            WbfV13Converter converter;
            const QByteArray converted = converter.convert(document);
            return QString("%1%2")
                .arg(converted.mid(12, 4).toHex().toInt(nullptr, 16))
                .arg(converter.hasLeftOutItems() ? "!" : "");
        };
        // Both strokes have the same two points, and only their order differs. The one ending at y
        // = 5 is dropped without a report, the one ending at y = -10 is kept.
        const QJsonObject below = stroke({point(0, -10), point(10, 5)});
        const QJsonObject above = stroke({point(10, 5), point(0, -10)});
        QCOMPARE(count({below, above, stroke({})}), QString("1"));
        // A text that lacks its other fields is reported as left out, and the items on either side
        // of it survive.
        QCOMPARE(count({above, QJsonObject{{"shapeType", 2}}, above}), QString("2!"));
    }

    void version13Pictures()
    {
        const auto convert = [](const QJsonObject &item) {
            const QByteArray bytes = convert13({item});
            QDataStream stream(bytes);
            // Skips the 16 byte header, then two bytes of type and four of layer, to reach the
            // flags. The 36 bytes skipped after those are rotation and scale with 8 each, the id's
            // length with 4 and the id with 16.
            stream.skipRawData(16 + 6);
            quint32 flags;
            double x, y, xScale, yScale, width, height;
            stream >> flags;
            stream.skipRawData(36);
            stream >> x >> y >> xScale >> yScale >> width >> height;
            return QVector<double>{double(flags), xScale, yScale, width, height};
        };
        QJsonObject item = picture(pngBytes(QSize(200, 100)));
        // Without "vscale" the pixel size is multiplied by 0.078125, so 200 pixels make 15.625 of
        // the board's 1280. With the 0.5 set below they make 100.
        QCOMPARE(convert(item), (QVector<double>{0, 1, 2, 200 * 0.078125 / 1280, 100 * 0.078125 / 29500}));
        item["isLocked"] = true;
        item["vscale"] = 0.5;
        QCOMPARE(convert(item), (QVector<double>{1, 1, 2, 100.0 / 1280, 50.0 / 29500}));
        // Bytes that are no image keep the item and its scales, but give it a width and height of
        // zero.
        QCOMPARE(convert(picture("no picture")), (QVector<double>{0, 1, 2, 0, 0}));
    }

    void otherJsonIsNoBoard()
    {
        const QJsonObject good = board({stroke({point(0, -10)})});
        for (const auto &[key, value] :
             {std::pair<const char *, QJsonValue>{"pagenum", 99}, {"version", 15}, {"docid", "Vezazedirizov"}}) {
            // Starts from a fresh copy each time, so that exactly one field is wrong and must be
            // enough for a refusal.
            QJsonObject other = good;
            other[QLatin1String(key)] = value;
            QByteArray document = binary(other);
            QCOMPARE(WbfV13Converter().convert(document), QByteArray());
        }
        // Damaged anywhere, it does no harm.
        const QByteArray document = binary(good);
        for (int i = 0; i < document.size(); ++i) {
            // Unlike version 15, a shortened version 13 document gives nothing at all, whatever
            // the length.
            QByteArray cut = document.left(i);
            QCOMPARE(WbfV13Converter().convert(cut), QByteArray());
            // The result is not compared, because a changed byte may still leave a readable board.
            // The values are extremes for a size or offset: zero, the largest positive signed byte
            // and all bits set.
            for (char wild : {'\0', '\x7f', '\xff'}) {
                QByteArray damaged = document;
                damaged[i] = wild;
                WbfV13Converter().convert(damaged);
            }
        }
    }

    void smallFileTakesLittleMemory()
    {
        // The innermost list is empty and 12 bytes long. Each level adds 12 bytes of header and 50
        // entries of 4, so six levels end at 12 + 6 * 212 = 1284 bytes, while following every
        // mention would build 50 to the power of 6 lists.
        QByteArray shared = binaryList({}, 0);
        for (int level = 0; level < 6; ++level)
            shared = binaryList(shared, 50); // 15 billion lists in 1.3 KB
        QVERIFY(BinaryJson::read(binaryDocument(shared)).isEmpty());
        // Here the danger is depth, not number: each list holds just one other, except the
        // innermost, where level > 0 is false and gives no entries. A reader calling itself for
        // each level would go 2000 calls deep.
        QByteArray deep;
        for (int level = 0; level < 2000; ++level)
            deep = binaryList(deep, level > 0);
        QVERIFY(BinaryJson::read(binaryDocument(deep)).isEmpty());
    }

    void upgradedFile()
    {
        QByteArray old = binary(board({stroke({point(0, -10)})}));
        QByteArray current = WbfV13Converter().convert(old);
        QString source = m_folder.filePath("old.wbf");
        QString target = m_folder.filePath("new.wbf");
        // A file that can't be opened reads as empty, which then differs from the non-empty bytes
        // it is compared with.
        const auto content = [](const QString &path) {
            QFile file(path);
            return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        };
        QVERIFY(WbfConverter::save(source, old));
        QVERIFY(WbfConverter::versionUpgrade(source, target));
        QCOMPARE(content(target), current);
        // The target has to go first, or the check below that no new one is written would find
        // this one.
        QVERIFY(QFile::remove(target));
        // Without a target the source itself is replaced, which is why the next call finds nothing
        // to upgrade and succeeds without writing.
        QVERIFY(WbfConverter::versionUpgrade(source));
        QVERIFY(WbfConverter::versionUpgrade(source, target)); // needs none any more
        QVERIFY(!QFile::exists(target));

        // Puts the old version back, as the source was upgraded in place above.
        QVERIFY(WbfConverter::save(source, old));
        {
            // Lives only within this block, so that the file is read back after the simulated
            // shortage has ended.
            const FullDisk disk(50);
            // Must be announced before the call that logs it. The test also fails if the message
            // doesn't come.
            QTest::ignoreMessage(QtWarningMsg, "Couldn't open save file.");
            QVERIFY(!WbfConverter::versionUpgrade(source));
        }
        // A failed upgrade in place must leave the old document byte for byte as it was.
        QCOMPARE(content(source), old);
        QTest::ignoreMessage(QtWarningMsg, "Couldn't open file.");
        // The target was removed and never written again, so this is the case of a missing source.
        QVERIFY(!WbfConverter::versionUpgrade(target));
    }
};

// The class with Q_OBJECT is defined in a source file, so its generated meta-object code has to be
// included after it; without that the program would not link.
QTEST_MAIN(WbfConverterTest)
#include "tst_wbfconverter.moc"
