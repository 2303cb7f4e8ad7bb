/*
 * Writes small values to bytes and reads them back, and also reads bytes that are cut short or
 * promise too much. The helpers written and read do this through QDataStream, whose numbers are
 * big-endian by default.
 */
#include "commands/newcommands/actioncounter.h"
#include "commands/newcommands/taggedbinary.h"
#include "transwbf/wbfobject.h"

#include <QtTest>

/** The small values inside command records and older documents, byte by byte. */
class RecordValuesTest : public QObject
{
    Q_OBJECT

    template <typename T>
    static QByteArray written(const T &value)
    {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream << value;
        return bytes;
    }
    template <typename T>
    static T read(const QByteArray &bytes)
    {
        T value;
        QDataStream stream(bytes);
        stream >> value;
        return value;
    }

private slots:
    // A block is a 4-byte length and then its bytes. The length counts UTF-8 bytes, so "é" has 2.
    // A block that promises more than is there comes back empty, not cut.
    void bytesBlocksKeepTheirLength()
    {
        QCOMPARE(written(Board::_tagBinary()).toHex(), QByteArray("00000000"));
        Board::_tagBinary text;
        text.setString(QStringLiteral("é"));
        QCOMPARE(written(text).toHex(), QByteArray("00000002c3a9"));
        QCOMPARE(Board::toQString(read<Board::_tagBinary>(written(text))), QStringLiteral("é"));
        QCOMPARE(read<Board::_tagBinary>(QByteArray::fromHex("7fffffff0102")).length(), 0u);
    }

    void unreadableIdBecomesANewOne()
    {
        const QUuid id = QUuid::createUuid();
        const QByteArray bytes = written(Board::UUID(id.toRfc4122()));
        QCOMPARE(bytes, QByteArray::fromHex("00000010") + id.toRfc4122());
        QCOMPARE(read<Board::UUID>(bytes).id, id);
        // Has to stand before the read that warns; the test also fails if the warning does not
        // come.
        QTest::ignoreMessage(QtWarningMsg, "read UUID error");
        QVERIFY(!read<Board::UUID>(QByteArray::fromHex("00000002ffff")).id.isNull());
    }

    // The top two bytes hold the caller's numbers and the lower 48 bits the counter. Seeing 0x10
    // from another device makes the next one 0x11, and seeing 5 afterwards does not turn it back.
    void newCommandsComeAfterAllSeenOnes()
    {
        Board::raiseActionCounter(0x0907000000000010);
        QCOMPARE(Board::newActionId(3, 2), quint64(0x0302000000000011));
        Board::raiseActionCounter(5);
        QCOMPARE(Board::currentActionId(3, 2), quint64(0x0302000000000011));
    }

    // The magic is written with its closing zero, so its length is 4, but is read back as three
    // letters.
    void olderHeadersAreRecognisedByTheirMagic()
    {
        WbfObject::_tagHead head;
        head.version = 30;
        head.pages = 50;
        head.count = 2;
        const QByteArray bytes = written(head);
        QCOMPARE(bytes.toHex(), QByteArray("0000000477626600001e003200000002"));
        QCOMPARE(read<WbfObject::_tagHead>(bytes).magic, QByteArray("wbf"));
        // Qt's binary JSON, which the oldest documents are.
        const auto json = read<WbfObject::_tagHead>("qbjs" + QByteArray(40, 'x'));
        QCOMPARE(json.magic, QByteArray("wbf"));
        QCOMPARE(json.version, quint16(0));
    }

    // 37 bytes hold two whole points of 16 bytes, and the last 5 are ignored. The claimed count is
    // kept as read, so loops have to go by usablePoints.
    void pointCountsAreNotBelieved()
    {
        WbfObject::_tagStroke stroke;
        stroke.pointCount = 1000000;
        stroke.points.bytes = QByteArray(2 * 16 + 5, '\0');
        const auto back = read<WbfObject::_tagStroke>(written(stroke));
        QCOMPARE(back.pointCount, 1000000u);
        QCOMPARE(back.usablePoints(), 2u);
        const auto pressure = read<WbfObject::_tagPressureStroke>(written(stroke));
        QCOMPARE(pressure.usablePoints(), 1u);
    }
};

QTEST_GUILESS_MAIN(RecordValuesTest)
#include "tst_recordvalues.moc"
