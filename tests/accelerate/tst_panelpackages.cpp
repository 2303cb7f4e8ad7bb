/*
 * Compares frames with their expected bytes, written in hexadecimal, and runs the ring buffer
 * against a plain QByteArray. frameOf turns a package into its frame; parse feeds bytes to a
 * package and gives its result number, which is 0 for accepted, 1 for too few bytes, 2 for a
 * refused header and 3 for a wrong check or end byte. No event loop or device is needed, and the
 * tests share nothing.
 */
#include "accelerate/cyclebuffer.h"
#include "accelerate/ktcpackages.h"
#include "accelerate/zelboardpackages.h"

#include <QRandomGenerator>
#include <QtTest>

/** The frames that the board and a touch panel exchange, and the ring that collects them. */
class TestPanelPackages : public QObject
{
    Q_OBJECT

private slots:
    void commandsMakeTheFramesThatPanelsRead()
    {
        ZelBoardAccelerate off;
        off.setAccelerate(false);
        ZelBoardOpsRange screen;
        screen.setRange(1920, 1080);
        ZelBoardBBRange board;
        board.setRange({-1, 5}, {0x10203, 600});
        ZelBoardPenColor colour;
        colour.setColor(255, 1, 2, 3);
        ZelBoardFPS fps;
        fps.setFps(60);
        ZelBoardHeartbeat heartbeat;
        QCOMPARE(frameOf(heartbeat), QByteArray("e0018020000101002"
                                                "0f0"));
        // The byte before f0 is the exclusive or of all bytes from the fourth on: 20, 00, 02, 01
        // and 02 give 21.
        QCOMPARE(frameOf(off), QByteArray("e00180200002010221f0"));
        QCOMPARE(frameOf(screen), QByteArray("e0018020000304078004389cf0"));
        // Skips the 7 bytes of the header. Coordinates keep their low 16 bits, high byte first: -1
        // becomes ffff and 0x10203 becomes 0203.
        QCOMPARE(frameOf(board).mid(14, 16), QByteArray("ffff000502030258"));
        QCOMPARE(frameOf(colour), QByteArray("e00180200007"
                                             "04"
                                             "ff010203"
                                             "dc"
                                             "f0"));
        QCOMPARE(frameOf(fps), QByteArray("e0018020000902003c17f0"));

        AccelerateCmdOnOff on;
        on.setOnOff(1);
        // These frames add up instead, from the second byte on: 0b + 1a + 00 + 01 + 01 gives 27.
        // The 1a is the length of the whole frame, 26 bytes.
        QCOMPARE(frameOf(on), "9a0b1a000101" + QByteArray(36, '0') + "27aa");
        on.setExcludeRects({QRect(1, 2, 3, 4), QRect(0x102, 0, 1, 1)});
        const QByteArray frame = frameOf(on);
        QCOMPARE(frame.size(), 2 * 42);
        // Each rectangle takes 8 bytes, low byte first: left, top, right, bottom. QRect(1, 2, 3,
        // 4) ends at 1 + 3 - 1 = 3 and 2 + 4 - 1 = 5.
        QCOMPARE(frame.mid(2 * 24, 32), QByteArray("01000200030005000201000002010000"));
    }

    void headersAreRecognised_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<int>("result");
        // A header has 7 bytes, one more than here. The seventh is the length of the content, at
        // most 99, which is 63 in hexadecimal.
        QTest::newRow("too short") << QByteArray("e00180200001") << 1;
        QTest::newRow("without the rest") << QByteArray("e0018020000101") << 0;
        QTest::newRow("panel to panel") << QByteArray("e0808010000101") << 0;
        QTest::newRow("unknown sender") << QByteArray("e0028020000101") << 2;
        QTest::newRow("unknown kind") << QByteArray("e0018050000101") << 2;
        QTest::newRow("longest") << QByteArray("e0018020000163") << 0;
        QTest::newRow("too long") << QByteArray("e0018020000164") << 2;
    }

    void headersAreRecognised()
    {
        QFETCH(QByteArray, bytes);
        QTEST(parse(ZelBoardAcceleratePackageBase(), bytes), "result");
    }

    void onlyTheRightAnswerMatches()
    {
        // Makes the package that belongs to the command's number, lets it read the bytes and then
        // asks the command; the answer is false when either step refuses.
        const auto answers = [](ZelBoardCommand &&command, const char *bytes, int result = 0) {
            const auto answer = createZelBoardPackage(command.command());
            const QByteArray frame = QByteArray::fromHex(bytes);
            const bool isRead =
                answer->parse(reinterpret_cast<const uint8_t *>(frame.data()), uint16_t(frame.size())) == result;
            return isRead && command.isMatch(answer);
        };
        QVERIFY(answers(ZelBoardHeartbeat(), "e08001100001010010f0"));
        QVERIFY(!answers(ZelBoardHeartbeat(), "e08001100001010111f0"));  // another value
        QVERIFY(!answers(ZelBoardHeartbeat(), "e00180200001010020f0"));  // the question itself
        QVERIFY(!answers(ZelBoardAccelerate(), "e08001100002010211f0")); // off instead of on
        QVERIFY(!ZelBoardHeartbeat().isMatch(nullptr));
        QVERIFY(!ZelBoardHeartbeat().isMatch(std::make_shared<ZelBoardAccelerate>()));

        // The right check byte is 10, from 10, 00, 01, 01 and 00. The third frame only lacks its
        // end byte, which counts as unfinished and not as wrong.
        QCOMPARE(parse(ZelBoardHeartbeat(), "e08001100001010011f0"), 3);
        QCOMPARE(parse(ZelBoardHeartbeat(), "e08001100001010010f1"), 3);
        QCOMPARE(parse(ZelBoardHeartbeat(), "e08001100001010010"), 1);
        for (const int unknown : {0, 10, 15, 17})
            QVERIFY(!createZelBoardPackage(uint16_t(unknown)));
    }

    void ringActsAsAQueue()
    {
        constexpr int Capacity = 4096;
        // The fixed seed makes each run the same.
        QRandomGenerator random(1);
        // Asked for a size of 0, the ring still has to hold 4096 bytes.
        CCycleBuffer ring(0);
        QByteArray queue;
        for (int round = 0; round < 5000; ++round) {
            // Every hundredth round offers or asks for up to 8191 bytes, more than the ring can
            // hold; the others stay below 700.
            const int most = round % 100 == 0 ? 2 * Capacity : 700;
            QByteArray bytes(random.bounded(most), Qt::Uninitialized);
            for (char &byte : bytes)
                byte = char(random.generate());
            const int stored = ring.write(reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size());
            // A write that does not fit is cut, not refused: with 4000 bytes waiting, 96 of 600
            // new ones are stored.
            QCOMPARE(stored, qMin(bytes.size(), Capacity - queue.size()));
            queue += bytes.left(stored);

            uint32_t available = 0;
            const auto *unread = reinterpret_cast<const char *>(ring.peek(&available));
            QCOMPARE(int(available), queue.size());
            QCOMPARE(ring.isFull(), queue.size() == Capacity);
            // peek gives null for an empty ring, otherwise one unbroken block with all unread
            // bytes, wherever in the ring they begin.
            QVERIFY(queue.isEmpty() ? !unread : queue == QByteArray::fromRawData(unread, int(available)));

            bytes.resize(random.bounded(most));
            const int taken = ring.read(reinterpret_cast<uint8_t *>(bytes.data()), bytes.size());
            QCOMPARE(taken, qMin(bytes.size(), queue.size()));
            QCOMPARE(bytes.left(taken), queue.left(taken));
            queue.remove(0, taken);
            QCOMPARE(ring.isEmpty(), queue.isEmpty());
        }
    }

private:
    static QByteArray frameOf(PackageBase &package)
    {
        uint8_t *data = nullptr;
        uint32_t length = 0;
        package.serialize(data, length);
        // serialize hands over an array made with new[]; QByteArray copies the bytes before it is
        // deleted.
        const QByteArray frame(reinterpret_cast<const char *>(data), int(length));
        delete[] data;
        return frame.toHex();
    }

    static int parse(PackageBase &&package, const QByteArray &hex)
    {
        const QByteArray bytes = QByteArray::fromHex(hex);
        return package.parse(reinterpret_cast<const uint8_t *>(bytes.data()), uint16_t(bytes.size()));
    }
};

QTEST_APPLESS_MAIN(TestPanelPackages)
#include "tst_panelpackages.moc"
