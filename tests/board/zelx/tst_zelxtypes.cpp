/*
 * Fixes how ZelXUuid and ZelXColor look as bytes and as text, and how ids sort. Values go through
 * QDataStream and back, and the expected bytes are written out, so a change made alike in writer
 * and reader is still noticed.
 */
#include "zelx/zelxtypes.h"

#include <QDataStream>
#include <QtTest>

/** The value types travel in every record: their bytes and texts are fixed. */
class ZelXTypesTest : public QObject
{
    Q_OBJECT

private slots:
    void idsKeepTheirBytes()
    {
        // The last part keeps 48 bits: 2^48 + 5 is written as 000000000005 and read back as 5.
        const ZelXUuid id(7, 0xFF, 0x01, (quint64(1) << 48) + 5);
        QCOMPARE(id.toByteArray().toHex(), QByteArray("0000000000000007"
                                                      "ff01000000000005"));
        ZelXUuid back;
        QDataStream stream(id.toByteArray());
        stream >> back;
        // The text puts the last constructor argument second, so (7, 255, 1, 5) reads 7-5-255-1.
        QCOMPARE(back.toString(), QString("7-5-255-1"));
        QVERIFY(!(back == ZelXUuid(7, 0xFF, 0x02, 5)));
    }

    void idTexts_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("id");
        QTest::newRow("whole") << "1234-56-2-7"
                               << "1234-56-2-7";
        QTest::newRow("empty part") << "1--3-4"
                                    << "1-0-3-4";
        // Three or five parts give the id of zeros, not a partly filled one.
        QTest::newRow("three parts") << "1-2-3"
                                     << "0-0-0-0";
        QTest::newRow("five parts") << "1-2-3-4-5"
                                    << "0-0-0-0";
    }
    void idTexts()
    {
        QFETCH(QString, text);
        QFETCH(QString, id);
        QCOMPARE(ZelXUuid(text).toString(), id);
    }

    void idsSortByGroupAndDeviceBeforeSequence()
    {
        QVERIFY(ZelXUuid(1, 0, 1, 99) < ZelXUuid(1, 0, 2, 3));
        QVERIFY(ZelXUuid(1, 0, 9, 99) < ZelXUuid(1, 1, 0, 3));
    }

    void coloursPutAlphaFirst()
    {
        QByteArray bytes;
        QDataStream writer(&bytes, QIODevice::WriteOnly);
        // Alpha 128 is the first byte, 80, and red 255 the last, ff.
        writer << ZelXColor(QColor(255, 0, 0, 128));
        QCOMPARE(bytes.toHex(), QByteArray("800000ff"));
        ZelXColor back;
        QDataStream reader(bytes);
        reader >> back;
        QCOMPARE(back.toQColor(), QColor(255, 0, 0, 128));
    }
};

QTEST_GUILESS_MAIN(ZelXTypesTest)
#include "tst_zelxtypes.moc"
