/*
 * Checks the cipher against a known vector, then runs encryption, gzip and picture loading on
 * generated data and on files in a temporary folder. QTest calls init() before each test, which
 * matters because the document key lives in a shared settings object and one test overwrites it.
 * The bytes come from a seeded generator, so each run works on the same data.
 */
#include "ZelUtils/rc4.h"
#include "ZelUtils/zelsettings.h"
#include "interface/zelmixdefault.h"

#include <QtTest>

#include <future>
#include <random>

/** Cipher, gzip and picture sizes, on which every stored board depends. */
class ZelMixTest : public QObject
{
    Q_OBJECT

    static QByteArray mixedBytes(int size, quint32 seed = 1)
    {
        std::mt19937 random(seed);
        QByteArray bytes(size, '\0');
        // Every third byte is random and the two after it climb slowly, so the data can be packed
        // but keeps a fair size.
        for (int i = 0; i < size; ++i)
            bytes[i] = i % 3 ? char(i / 7) : char(random());
        return bytes;
    }

private slots:
    void init() { ZelSettings::instance()->setSetting("Blackboard/DocumentKey", "abcdefghijklmnopqrstuvwxyz012"); }

    void rc4GivesThePublishedStream()
    {
        Rc4 cipher;
        cipher.setKey("Key");
        QCOMPARE(cipher.crypt("Plaintext").toHex(), QByteArray("bbf316e8d940af0ad3"));
    }

    void twoThreadsEncipherAsEachAlone()
    {
        ZelMixDefault mix;
        const QByteArray first = mixedBytes(300000, 1);
        const QByteArray second = mixedBytes(200000, 2);
        const QByteArray firstAlone = mix.crypt(first);
        const QByteArray secondAlone = mix.crypt(second);
        // The cipher is its own inverse: the same call gives the plain bytes back.
        QCOMPARE(mix.crypt(firstAlone), first);
        // Both threads use the same object, so any cipher state shared between calls would spoil a
        // result. The lambda returns a bool because QCOMPARE leaves its function without a value.
        std::future<bool> other = std::async(std::launch::async, [&] {
            bool same = true;
            for (int i = 0; i < 20; ++i)
                same = same && mix.crypt(second) == secondAlone;
            return same;
        });
        for (int i = 0; i < 20; ++i)
            QCOMPARE(mix.crypt(first), firstAlone);
        QVERIFY(other.get());
    }

    void withoutDocumentKeyNothingIsEnciphered()
    {
        ZelMixDefault mix;
        QVERIFY(mix.hasDocumentKey());
        // The last key is as long as the valid one, 29 characters, but ends in a line break.
        for (const char *key : {"", "too short", "abcdefghijklmnopqrstuvwxyz01\n"}) {
            ZelSettings::instance()->setSetting("Blackboard/DocumentKey", key);
            // The warning is required: QTest fails a test whose announced message never comes.
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression("Blackboard/DocumentKey"));
            QVERIFY(mix.crypt("text").isEmpty());
            QVERIFY(!mix.hasDocumentKey());
        }
    }

    void gzipUnpacksOnlyWholeMembers()
    {
        ZelMixDefault mix;
        QByteArray bytes = mixedBytes(1 << 20);
        QByteArray packed = mix.GZipCompress(bytes);
        QCOMPARE(packed.left(2).toHex(), QByteArray("1f8b"));
        QCOMPARE(mix.GZipUnCompress(packed), bytes);
        // Bytes behind a complete member are left out of the result and are no error.
        QByteArray followed = packed + "more";
        QCOMPARE(mix.GZipUnCompress(followed), bytes);

        // A result that fills the last chunk exactly.
        QByteArray chunk(64 * 1024, 'x');
        QByteArray packedChunk = mix.GZipCompress(chunk);
        QCOMPARE(mix.GZipUnCompress(packedChunk), chunk);

        QByteArray empty;
        QVERIFY(mix.GZipCompress(empty).isEmpty());
        QByteArray corrupt = packed;
        corrupt[packed.size() / 2] = char(corrupt[packed.size() / 2] ^ 0x55);
        // The cases are no data, a trailer short of one byte, half a stream, a changed byte in the
        // middle, a bare zlib stream (qCompress puts 4 length bytes before it) and no stream at
        // all.
        for (QByteArray bad : {empty, packed.left(packed.size() - 1), packed.left(packed.size() / 2), corrupt,
                               qCompress(bytes).mid(4), mixedBytes(100)})
            QVERIFY(mix.GZipUnCompress(bad).isEmpty());

        // Unpacking so much from so little is refused, so it is not packed.
        QByteArray hollow(140 << 20, '\0');
        QVERIFY(mix.GZipCompress(hollow).isEmpty());
    }

    void picturesAreLoadedAtABoundedWidth()
    {
        QTemporaryDir folder;
        const auto file = [&folder](const char *name) { return folder.filePath(name); };
        QImage image(200, 150, QImage::Format_RGB32);
        image.fill(Qt::red);
        QVERIFY(image.save(file("a.png")));
        // A height of 0 sets no limit: 200 by 150 at width 100 gives 75.
        QCOMPARE(ZelMix::loadFromPath(file("a.png"), QSize(100, 0)).size(), QSize(100, 75));
        QCOMPARE(ZelMix::loadFromPath(file("a.png"), QSize(0, 0)).size(), QSize(200, 150));
        QVERIFY(image.save(file("wrong.png"), "JPG"));
        // The content is JPEG in spite of the name, so the format can't be taken from the suffix.
        QCOMPARE(ZelMix::loadFromPath(file("wrong.png"), QSize(100, 100)).size(), QSize(100, 75));
        QVERIFY(ZelMix::loadFromPath(file("missing.png"), QSize(100, 100)).isNull());
    }
};

QTEST_MAIN(ZelMixTest)
#include "tst_zelmix.moc"
