/*
 * Puts cards for sound and film on boards and follows them through clicks, answers of the host,
 * limits, undo and damaged records. The sounds are real files in a temporary folder, which is set
 * as the storage host, so a bare name such as long.wav is found there. Cards come from insert() or
 * insertAudioAndVideo(), audio() finds a sound by its place in the stack, and click() sends mouse
 * or touch events. Tests with a hand call takeHand() after inserting, as new cards arrive
 * selected. The storage host is one setting for the whole program, so a test that changes it puts
 * it back.
 */
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "multioperate/zelscenecontrol.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxaudio.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxvideo.h"

#include <QtTest>

#include <qpa/qwindowsysteminterface.h>

/** Sound and film on the board, with real files: what clicks do, what the host answers, what records may bring. */
class TestMediaCards : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(m_screen);
        // The tests click the same card in quick succession. With a longer interval Qt would make
        // double clicks of these.
        QApplication::setDoubleClickInterval(1);
        // The short sound ends while a test waits for it; the long one is still playing whenever a
        // test looks at it.
        writeSound("short.wav", 300);
        writeSound("long.wav", 60000);
        useStorage(QUrl::fromLocalFile(m_storage.path()).toString());
    }

    void clicksPlayAndPause_data() { addHands(); }
    // One card plays at a time: starting the second stops the first. A card without a file stops
    // the second as well, then goes back to its full time and stays silent.
    void clicksPlayAndPause()
    {
        QFETCH(bool, byFinger);
        const ShownBoard board;
        board->setInClassroom(false);
        // The first two cards share a file, so the state must belong to the card and not to the
        // file.
        insert(board, {"long.wav", "long.wav", "missing.wav"}, 60000);
        takeHand(board);
        ZelXAudio *first = audio(board, 0);
        QCOMPARE(first->shownTime(), QString("01:00"));
        click(board, first, byFinger);
        QTRY_VERIFY(first->isPlaying());
        click(board, first, byFinger);
        QTRY_VERIFY(!first->isPlaying());
        click(board, first, byFinger);
        QTRY_VERIFY(first->isPlaying());

        ZelXAudio *second = audio(board, 1);
        click(board, second, byFinger);
        QTRY_VERIFY(second->isPlaying());
        QVERIFY(!first->isPlaying());

        ZelXAudio *missing = audio(board, 2);
        click(board, missing, byFinger);
        QTRY_VERIFY(!second->isPlaying());
        QTRY_COMPARE(missing->shownTime(), QString("01:00"));
        QVERIFY(!missing->isPlaying());
    }

    void theTimeCountsUpAndStandsStill()
    {
        const ShownBoard board;
        board->setInClassroom(false);
        insert(board, {"long.wav"}, 60000);
        ZelXAudio *song = audio(board, 0);
        board->getAVMngr()->playAudio(song);
        // Comparing text works here because minutes and seconds have two digits each: "00:00" <
        // "00:01" < "01:00". The next call of playAudio() for the same card pauses it.
        QTRY_VERIFY(song->shownTime() > "00:00" && song->shownTime() < "01:00");
        board->getAVMngr()->playAudio(song);
        QTRY_VERIFY(!song->isPlaying());
        const QString paused = song->shownTime();
        QTest::qWait(250); // nothing that is still on its way may wake it
        QVERIFY(!song->isPlaying());
        QCOMPARE(song->shownTime(), paused);
    }

    void hostsMayCloseTheBoardAtAClick_data() { addHands(); }
    // The host closes the board inside the signal, so the code that sent it returns into a board
    // that may be gone.
    void hostsMayCloseTheBoardAtAClick()
    {
        QFETCH(bool, byFinger);
        ShownBoard board;
        board->setInClassroom(true);
        insert(board, {"song"}, 60000);
        takeHand(board);
        connect(board.get(), &ZelPainter::requestHomeworkFile, this, [&board] { board.close(); });
        click(board, audio(board, 0), byFinger);
        QTRY_VERIFY(!board.get());
    }

    void soundEndsWithItselfAndWithItsCard()
    {
        const ShownBoard board;
        board->setInClassroom(false);
        insert(board, {"short.wav", "long.wav"}, 1000);
        ZelXAudio *brief = audio(board, 0);
        board->getAVMngr()->playAudio(brief);
        QCOMPARE(brief->shownTime(), QString("00:00"));
        // The file lasts 300 ms but the card was given 1000. At its end it shows 00:01, which fits
        // the card's own duration.
        QTRY_VERIFY(brief->shownTime() == "00:01" && !brief->isPlaying());

        // Clearing the board may delete the card. The pointer then becomes null, which counts as
        // silent too.
        const QPointer<ZelXAudio> song = audio(board, 1);
        board->getAVMngr()->playAudio(song);
        QTRY_VERIFY(song->isPlaying());
        board->clearRequested();
        QVERIFY(!song || !song->isPlaying());
    }

    void hostsAnswerAtOnceOrLater_data()
    {
        QTest::addColumn<bool>("atOnce");
        QTest::addColumn<bool>("withInfo");
        QTest::newRow("address at once") << true << false;
        QTest::newRow("information at once") << true << true;
        QTest::newRow("address later") << false << false;
        QTest::newRow("information later") << false << true;
    }
    // Both cards have the same id and no address, so playing one has to ask the host. The answer
    // comes either while the signal is being sent or after playAudio() has returned, and as a bare
    // address or as information.
    void hostsAnswerAtOnceOrLater()
    {
        QFETCH(bool, atOnce);
        QFETCH(bool, withInfo);
        const ShownBoard board;
        board->setInClassroom(false);
        board->aVRequested(QJsonArray{card("song", 0, 60000), card("song", 0, 60000)});
        const auto answer = [&board, withInfo] {
            if (withInfo)
                board->answerHomeworkFileInfo({{"fileId", "song"}, {"url", "long.wav"}}, true);
            else
                board->answerHomeworkFile("song", "long.wav");
        };
        int requests = 0;
        connect(board.get(), &ZelPainter::requestHomeworkFile, this, [&](const QString &id) {
            QCOMPARE(id, QString("song"));
            ++requests;
            if (atOnce)
                answer();
        });
        // The copy plays, not its original.
        ZelXAudio *copy = audio(board, 1);
        board->getAVMngr()->playAudio(copy);
        if (!atOnce)
            answer();
        QTRY_VERIFY(copy->isPlaying());
        QVERIFY(!audio(board, 0)->isPlaying());
        board->getAVMngr()->playAudio(copy);
        QTRY_VERIFY(!copy->isPlaying());
        // Pausing needs no second question.
        QCOMPARE(requests, 1);
    }

    // The card has an address and the file exists, yet in a class the board just sends the request
    // and leaves the playing to the host.
    void inAClassTheHostPlays()
    {
        const ShownBoard board;
        board->setInClassroom(true);
        insert(board, {"long.wav"}, 60000);
        QSignalSpy requests(board.get(), &ZelPainter::requestHomeworkFile);
        board->getAVMngr()->playAudio(audio(board, 0));
        QCOMPARE(requests.size(), 1);
        // Gives a player that was started after all the time to show itself.
        QTest::qWait(100);
        QVERIFY(!audio(board, 0)->isPlaying());
    }

    void onlyWebAndStorageArePlayed_data()
    {
        QTest::addColumn<QString>("storage");
        QTest::addColumn<QString>("url");
        QTest::addColumn<QString>("address");
        const QString folder = "file:///srv/media";
        QTest::newRow("stored") << folder << "a/../song.mp3"
                                << "file:///srv/media/song.mp3";
        QTest::newRow("web") << folder << "https://host/song.mp3"
                             << "https://host/song.mp3";
        QTest::newRow("stored on the web") << "http://host/media/"
                                           << "/song.mp3"
                                           << "http://host/media/song.mp3";
        // The folder name begins like the storage: "/srv/media2" starts with "/srv/media".
        // Comparing the text alone would let it pass.
        QTest::newRow("beside the storage") << folder << "../media2/song.mp3"
                                            << "";
        // Decoded, this is a/../../../etc/passwd, which leads from /srv/media up to the root and
        // into /etc/passwd. The check has to see the decoded path.
        QTest::newRow("beside it, encoded") << folder << "a%2F..%2F..%2F..%2Fetc/passwd"
                                            << "";
        QTest::newRow("command") << ""
                                 << "gst-pipeline: fakesrc ! filesink location=/tmp/x"
                                 << "";
        QTest::newRow("file without a storage") << ""
                                                << "file:///etc/passwd"
                                                << "";
    }
    void onlyWebAndStorageArePlayed()
    {
        // The using line makes fileAddress() callable from the test. It is called without an
        // object, so no card is made.
        struct Card : ZelXAudio
        {
            using ZelXAudio::fileAddress;
        };
        QFETCH(QString, storage);
        QFETCH(QString, url);
        useStorage(storage);
        QTEST(Card::fileAddress(url).toString(), "address");
        // Other tests find long.wav by its bare name and need the folder of the sounds back.
        useStorage(QUrl::fromLocalFile(m_storage.path()).toString());
    }

    void newCardsStandInColumnsAndHaveLimits()
    {
        const ShownBoard board;
        // A duration below zero counts as unknown and is shown as dashes.
        insert(board, {"a", "b"}, -5);
        insert(board, {"c"}, 1000);
        QSet<QPair<int, int>> places;
        for (int i = 0; i < 3; ++i)
            places.insert({int(audio(board, i)->getX()), int(audio(board, i)->getY())});
        QCOMPARE(places.size(), 3);
        QCOMPARE(audio(board, 0)->shownTime(), QString("--:--"));
        QCOMPARE(board->getSceneCtl()->getSelectedData(), QList<ZelXShape *>{audio(board, 2)});

        int messages = 0;
        const auto countMessage = [&messages](ZelMessageBox *box) {
            ++messages;
            box->close();
        };
        whenBoxOpens(countMessage);
        // Three cards are there and nine more come, 12 in all. Ten stay, and the two too many
        // share one message.
        insert(board, {"1", "2", "3", "4", "5", "6", "7", "8", "9"}, 1000);
        QCOMPARE(board->getAudioCount(), 10);
        QTRY_COMPARE(messages, 1);
        whenBoxOpens(countMessage);
        QVERIFY(board->checkExceedTaskCount({audio(board, 0)}));
        QTRY_COMPARE(messages, 2);
        // Undo takes one card of the nine, not the whole insertion. With 9 left, one more fits
        // again.
        board->slotUndo();
        QCOMPARE(board->getAudioCount(), 9);
        QVERIFY(!board->checkExceedTaskCount({audio(board, 0)}));
    }

    void allBoardsHaveTheCards()
    {
        TestBoard a(1), b(2), late(3);
        TestChannel channel;
        channel.join(a);
        channel.join(b);
        a.view()->insertAudioAndVideo(
            {{"song", "Song.mp3", "long.wav", "", 61000, 0}, {"film", "Film", "", "", 75000, 1}});
        channel.deliverAll();
        channel.join(late);
        QCOMPARE(a.content().size(), 2);
        for (const TestBoard *board : {&b, &late}) {
            QCOMPARE(board->content(), a.content());
            QCOMPARE(board->view()->getAudioData(), a.view()->getAudioData());
            QCOMPARE(board->view()->getVedioData(), a.view()->getVedioData());
        }
        // Both cards came in one call, but each is undone alone. The sound goes last, so the
        // single redo below brings it back first.
        for (int left : {1, 0}) {
            a.scene()->undo(true);
            channel.deliverAll();
            QCOMPARE(b.content().size(), left);
        }
        a.scene()->redo(true);
        channel.deliverAll();
        QCOMPARE(b.content(), a.content());
        QCOMPARE(b.view()->getAudioCount(), 1);
    }

    // Reads the record of each card cut at each length, once as it is and once filled up with
    // 0x7f. The width must stay within 1280 either way, and the whole record must come out again
    // byte for byte.
    void cutAndWildRecords()
    {
        TestBoard board;
        board.view()->insertAudioAndVideo(
            {{"song", "Song.mp3", "long.wav", "", 61000, 0}, {"film", "Film", "", "", 75000, 1}});
        for (ZelXShape *card : board.scene()->getAllShapes()) {
            const QByteArray look = card->getLook();
            for (int length = 0; length <= look.size(); ++length) {
                for (const QByteArray &rest : {QByteArray(), QByteArray(look.size() - length, '\x7f')}) {
                    const std::unique_ptr<ZelXShape> read(ZelXShape::createShape(card->getType(), board.scene()));
                    read->setLook(look.left(length) + rest);
                    QVERIFY(read->getSceneRect().width() <= 1280);
                }
            }
            const std::unique_ptr<ZelXShape> whole(ZelXShape::createShape(card->getType(), board.scene()));
            whole->setLook(look);
            QCOMPARE(whole->getLook(), look);
        }
    }

    // The server holds back its answers until the copy exists, so the copy is made while its
    // original has no cover yet. It must still get one.
    void coversComeFromTheWeb()
    {
        WebServer server;
        QImage red(1000, 1000, QImage::Format_RGB32);
        red.fill(Qt::red);
        QBuffer png;
        red.save(&png, "png");
        // The broken picture is the first 50 bytes of the good one. The missing one is not listed
        // at all.
        server.files = {{"/red.png", png.data()}, {"/broken.png", png.data().left(50)}};
        const ShownBoard board;
        server.setHeld(true);
        QList<AudioAndVideoCloudInfo> films;
        for (const char *name : {"red.png", "broken.png", "missing.png", ""})
            films.append({"film", "Film", "", *name ? server.address() + '/' + name : QString(), 75000, 1});
        board->insertAudioAndVideo(films);
        const QList<ZelXShape *> cards = board->getScene()->getAllShapes();
        const std::unique_ptr<ZelXShape> copy(cards.first()->clone());
        // Three cards have an address and the copy asks for itself, which makes four. The card
        // without an address asks for nothing.
        QTRY_COMPARE(server.requests().size(), 4);
        server.setHeld(false);
        const auto hasCover = [](ZelXShape *card) { return static_cast<ZelXVideo *>(card)->hasCover(); };
        QTRY_VERIFY(hasCover(cards[0]) && hasCover(copy.get()));
        QVERIFY(!hasCover(cards[1]) && !hasCover(cards[2]) && !hasCover(cards[3]));
    }

private:
    static void addHands()
    {
        QTest::addColumn<int>("tool");
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("view tool, mouse") << int(ZelPainterBase::ModeView) << false;
        QTest::newRow("view tool, finger") << int(ZelPainterBase::ModeView) << true;
        QTest::newRow("select tool, mouse") << int(ZelPainterBase::ModeSelect) << false;
        QTest::newRow("select tool, finger") << int(ZelPainterBase::ModeSelect) << true;
    }

    static void takeHand(const ShownBoard &board)
    {
        // Reads the row of the test that is running, so the caller's data must come from
        // addHands().
        QFETCH(int, tool);
        board->getSceneCtl()->setSelectedData({}, true); // a click on one of several only chooses it
        // The braces matter: with round brackets this line would declare a function with a
        // parameter called tool.
        const BoardToolBase hand{Board::PaintMode(tool)};
        board->setBoardToolNew(&hand);
    }

    static void useStorage(const QString &address) { ZelEngine::CoreEngine::instance()->setStorageHost(address); }

    /** Silence of so many milliseconds. */
    void writeSound(const QString &name, int duration)
    {
        const quint32 rate = 8000;
        // One byte for each sample at 8000 a second: 300 ms take 2400 bytes, 60000 ms take 480000.
        const quint32 size = rate * duration / 1000;
        QFile file(m_storage.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly));
        QDataStream stream(&file);
        // WAV numbers have the low byte first, while QDataStream writes the high byte first unless
        // told otherwise.
        stream.setByteOrder(QDataStream::LittleEndian);
        stream.writeRawData("RIFF", 4);
        // Counts what follows this field: 4 bytes of "WAVE", 24 of the format block, 8 of the data
        // header, then the samples.
        stream << 36 + size;
        stream.writeRawData("WAVEfmt ", 8);
        stream << quint32(16) << quint16(1) << quint16(1) << rate << rate << quint16(1) << quint16(8);
        stream.writeRawData("data", 4);
        stream << size;
        // Samples of 8 bits are unsigned, so silence is the middle value 0x80 and not zero.
        file.write(QByteArray(int(size), '\x80'));
    }

    static QJsonObject card(const QString &id, int type, int duration)
    {
        return {{"fileId", id}, {"fileName", id}, {"type", type}, {"duration", duration}};
    }

    static void insert(const ShownBoard &board, const QStringList &sounds, int duration)
    {
        QJsonArray cards;
        for (const QString &sound : sounds) {
            QJsonObject description = card(sound, 0, duration);
            description.insert("url", sound);
            cards.append(description);
        }
        board->aVRequested(cards);
    }

    // Sorts from bottom to top, so index 0 is the card inserted first. The result is null if the
    // index is too high or the shape there is no sound.
    static ZelXAudio *audio(const ShownBoard &board, int index)
    {
        QList<ZelXShape *> cards = board->getScene()->getAllShapes();
        std::sort(cards.begin(), cards.end(), ZelXShape::isBelow);
        return dynamic_cast<ZelXAudio *>(cards.value(index));
    }

    void click(const ShownBoard &board, const ZelXAudio *card, bool byFinger) const
    {
        const QPoint place = board->mapFromScene(card->sceneBoundingRect().center());
        if (!byFinger) {
            board.press(place);
            // The press may have closed the board, and then there is nothing to release on. The
            // finger below checks its window for the same reason.
            if (board.get())
                board.release(place);
            return;
        }
        const QPointer<QWindow> window = board->windowHandle();
        QTest::touchEvent(window, m_screen).press(0, place, window);
        if (window)
            QTest::touchEvent(window, m_screen).release(0, place, window);
    }

    QTouchDevice *m_screen = nullptr;
    QTemporaryDir m_storage;
};

QTEST_MAIN(TestMediaCards)
#include "tst_mediacards.moc"
