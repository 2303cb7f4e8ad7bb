/*
 * Runs both kinds of session against PanelModel and watches their status and the model's list of
 * command numbers heard. After start a session is Waiting; a valid answer makes it accelerate,
 * while silence or a pulled cable ends in Closed, Failed or Error. After stop it is Closed and can
 * be started again. Answers come over the cable or, in nextGoodAnswerCounts, straight through
 * onDataReceived while the model is silent. The QTRY macros run the event loop as they wait;
 * hasAnswer does not.
 */
#include "accelerate/serialportsession.h"
#include "accelerate/zelboardaccelerateserialsession.h"
#include "panelmodel.h"

#include <QTemporaryDir>
#include <QtTest>

#include <functional>

/** Conversations with the model of a touch panel, over a real serial line. */
class TestPanelSessions : public QObject
{
    Q_OBJECT

private slots:
    void panelAnswers()
    {
        PanelModel panel;
        // Both sessions use the same device in turn, so stop must have released it before the next
        // start.
        for (const auto &session : bothSessions()) {
            session->start(panel.cable().device().toStdString());
            QCOMPARE(session->status(), int(SerialportSessionBase::Waiting));
            QTRY_VERIFY(session->isAccelerating());
            session->stop();
            QCOMPARE(session->status(), int(SerialportSessionBase::Closed));
        }
    }

    void nextGoodAnswerCounts_data()
    {
        // Place of the session in bothSessions, so the order there must match these rows.
        QTest::addColumn<int>("kind");
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QByteArray>("echo");
        // A frame whose length field says 0, where the good answers have 01 and 1a.
        QTest::addColumn<QByteArray>("endless");
        const QByteArray rest = QByteArray(36, '0');
        QTest::newRow("heartbeat") << 0 << QByteArray::fromHex("e08001100001010010f0")
                                   << QByteArray::fromHex("e00180200001010020f0")
                                   << QByteArray::fromHex("e0800110000100");
        QTest::newRow("on and off") << 1 << QByteArray::fromHex("9ab01a000101" + rest + "ccaa")
                                    << QByteArray::fromHex("9a0b1a000101" + rest + "27aa")
                                    << QByteArray::fromHex("9ab000000101" + rest);
    }

    void nextGoodAnswerCounts()
    {
        QFETCH(int, kind);
        QFETCH(QByteArray, answer);
        QFETCH(QByteArray, echo);
        QFETCH(QByteArray, endless);
        // The first stream is noise that contains e0 and 9a, the bytes with which the two kinds of
        // frames begin.
        QList<QByteArray> streams{"\x01\xE0\x9A\xE0\x80", echo, endless};
        // Adds every cut-off beginning of the answer, and below it the answer with each single bit
        // turned over. The 10 bytes of the heartbeat make 9 + 80 streams, 92 with the first three.
        for (int cut = 1; cut < answer.size(); ++cut)
            streams << answer.left(cut);
        for (int bit = 0; bit < 8 * answer.size(); ++bit) {
            QByteArray damaged = answer;
            damaged[bit / 8] = char(damaged.at(bit / 8) ^ (1 << bit % 8));
            streams << damaged;
        }

        PanelModel panel;
        panel.setSilent(true);
        // Moved out of a temporary list, which deletes the other session at the end of this line.
        const auto session = std::move(bothSessions()[size_t(kind)]);
        for (int i = 0; i < streams.size(); ++i) {
            const QByteArray &stream = streams.at(i);
            const int piece = i % 2 == 0 ? 1 : 1000; // byte by byte, or at once
            session->start(panel.cable().device().toStdString());
            receive(*session, stream, piece);
            // The good answer follows directly. What is left of the stream must not swallow it,
            // for instance when a damaged length promises more bytes than come.
            receive(*session, answer, piece);
            QVERIFY2(hasAnswer(*session), stream.toHex());
            session->stop();
        }
    }

    void echoIsNoAnswer()
    {
        PanelModel panel;
        panel.setSilent(true);
        // Sends everything back that the panel receives, so each session reads its own question.
        connect(&panel.cable(), &PanelCable::received, &panel.cable(), &PanelCable::send);
        for (const auto &session : bothSessions()) {
            session->start(panel.cable().device().toStdString());
            QTest::qWait(100);
            QCOMPARE(session->status(), int(SerialportSessionBase::Waiting));
        }
    }

    void silentPanelIsGivenUp()
    {
        PanelModel panel;
        panel.setSilent(true);
        ZelBoardAccelerateSerialSession session({5, 20, 20});
        session.start(panel.cable().device().toStdString());
        QTRY_COMPARE(session.status(), int(SerialportSessionBase::Closed));
        // Command 1 five times, as many as the first number given to the session; after that it
        // gives up.
        QTRY_COMPARE(panel.heard(), QVector<int>(5, 1));

        SerialportSession other(20);
        other.start(panel.cable().device().toStdString());
        QTRY_COMPARE(other.status(), int(SerialportSessionBase::Failed));
        other.stop();
        // Nothing comes after the end.
        other.start(panel.cable().device().toStdString());
        other.stop();
        // Three times the 20 ms given above, so a time-out left over from the stopped session
        // would show by now.
        QTest::qWait(60);
        QCOMPARE(other.status(), int(SerialportSessionBase::Closed));
    }

    void pulledCableIsNoticed_data()
    {
        QTest::addColumn<bool>("isSilent");
        QTest::newRow("before the answer") << true;
        QTest::newRow("at rest") << false;
    }

    void pulledCableIsNoticed()
    {
        QFETCH(bool, isSilent);
        for (const auto &session : bothSessions()) {
            PanelModel panel;
            panel.setSilent(isSilent);
            session->start(panel.cable().device().toStdString());
            // Waits for the question, so that the cable is pulled from a session that is under
            // way.
            QTRY_COMPARE(panel.heard().size(), 1);
            QTRY_COMPARE(session->isAccelerating(), !isSilent);
            panel.cable().unplug();
            QTRY_COMPARE(session->status(), int(SerialportSessionBase::Error));
            // The same object must then work with another panel, with nothing of the error left.
            session->stop();
            PanelModel next;
            session->start(next.cable().device().toStdString());
            QTRY_VERIFY(session->isAccelerating());
        }
    }

    void panelThatNeverReadsKeepsNobodyWaiting()
    {
        PanelModel panel;
        ZelBoardAccelerateSerialSession session;
        session.start(panel.cable().device().toStdString());
        QTRY_VERIFY(session.isAccelerating());
        panel.cable().setReading(false);
        // Nobody takes these 3000 frames off the line, and neither sendAccelerate nor stop may
        // hang on them.
        for (int i = 0; i < 3000; ++i)
            session.sendAccelerate(i % 2 == 0);
        session.stop();
        QCOMPARE(session.status(), int(SerialportSessionBase::Closed));
    }

    void lastWordGetsOut()
    {
        PanelModel panel;
        for (int i = 0; i < 4; ++i) {
            ZelBoardAccelerateSerialSession session;
            session.start(panel.cable().device().toStdString());
            QTRY_VERIFY(session.isAccelerating());
            session.sendAccelerate(true);
            session.sendAccelerate(false);
            // Follows the last command at once, so that command must still be written before the
            // line is closed.
            session.stop();
            // The list grows over the four rounds. Its first three entries are compared by value,
            // and the count of 3, 6, 9 and 12 shows that no round lost a command.
            QTRY_COMPARE(panel.heard(), QVector<int>({1, 2, 2}) + panel.heard().mid(3));
            QTRY_COMPARE(panel.heard().size(), 3 * (i + 1));
            QCOMPARE(panel.activity(), PanelModel::Ready);
        }
    }

    void onlyAFreeSerialLineIsUsed()
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath("file"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        PanelModel panel;
        ZelBoardAccelerateSerialSession owner;
        owner.start(panel.cable().device().toStdString());
        QTRY_VERIFY(owner.isAccelerating());

        const QVector<QPair<QString, const char *>> devices{{folder.path(), "directory"},
                                                            {file.fileName(), "no serial line"},
                                                            {folder.filePath("none"), "No such file"},
                                                            {panel.cable().device(), "in use by another program"}};
        for (const auto &[device, reason] : devices) {
            // The test fails if this warning, with the device first and the reason after it, does
            // not come.
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression(device + ".*" + reason));
            ZelBoardAccelerateSerialSession session;
            session.start(device.toStdString());
            session.stop();
        }
        // A refused device is left untouched: the file stays empty, and the owner's panel has
        // heard just the owner's own heartbeat.
        QCOMPARE(file.size(), 0);
        QCOMPARE(panel.heard(), QVector<int>{1});
        QVERIFY(owner.isAccelerating());
    }

private:
    static std::vector<std::unique_ptr<SerialportSessionBase>> bothSessions()
    {
        std::vector<std::unique_ptr<SerialportSessionBase>> sessions;
        sessions.push_back(std::make_unique<ZelBoardAccelerateSerialSession>());
        sessions.push_back(std::make_unique<SerialportSession>());
        return sessions;
    }

    /** There are hundreds of answers to wait for: without a break, and without the event loop. */
    static bool hasAnswer(const SerialportSessionBase &session)
    {
        const QDeadlineTimer end(5000);
        // The session takes in the bytes on another thread, so yielding is enough to let it go on.
        while (!session.isAccelerating() && !end.hasExpired())
            QThread::yieldCurrentThread();
        // Asked once more, so that an answer at the very end of the five seconds still counts.
        return session.isAccelerating();
    }

    static void receive(SerialportSessionBase &session, const QByteArray &bytes, int piece)
    {
        for (int start = 0; start < bytes.size(); start += piece) {
            const QByteArray part = bytes.mid(start, piece);
            // part is gone after each turn, so the session must have taken the bytes when this
            // call returns.
            session.onDataReceived(reinterpret_cast<const uint8_t *>(part.data()), uint32_t(part.size()));
        }
    }
};

QTEST_MAIN(TestPanelSessions)
#include "tst_panelsessions.moc"
