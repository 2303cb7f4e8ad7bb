/*
 * Checks how a BoardReceiver turns the units of its path into play, clear, historyStarted and
 * copyFinished signals. Units made by unit() and clearUnit() go through OnMoleFootpath and reach
 * only the receiver whose init() name they carry. With a receiver on the test's own thread,
 * history is played during deliver(), while other records wait for the event loop. ReceiverThread
 * is for the tests about long histories and about closing, where the receiver works beside this
 * thread.
 */
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelBaseSupport/zeldatareceivermngr.h"
#include "ZelCoreEngine/serverproxysignals.h"
#include "sync/boardreceiver.h"
#include "sync/recordspreader.h"

#include <QtTest>

using MessageProcessor::FootpathUnit_s;

/** Runs a receiver as a board does: on a thread of its own, beside the thread that plays. */
class ReceiverThread
{
public:
    ReceiverThread()
    {
        receiver->init("bb");
        receiver->moveToThread(&thread);
        thread.start();
    }
    ~ReceiverThread()
    {
        // stop() is queued and runs only when the receiver's thread is free, so a receiver busy
        // with a long history has to be told to give up before this blocking call.
        thread.requestInterruption();
        QMetaObject::invokeMethod(receiver.get(), &BoardReceiver::stop, Qt::BlockingQueuedConnection);
        thread.quit();
        thread.wait();
    }

    // Declared before the receiver and so destroyed after it. By then the destructor has waited
    // for the thread to end, so the receiver can be deleted from here.
    QThread thread;
    const std::unique_ptr<BoardReceiver> receiver = std::make_unique<BoardReceiver>();
};

class TestBoardReceiver : public QObject
{
    Q_OBJECT

    static FootpathUnit_s unit(const std::string &path, const QByteArrayList &records, bool isHistory = false)
    {
        FootpathUnit_s unit;
        unit.sourceUid = 9;
        unit.history = isHistory;
        unit.footpath.path = path;
        for (const QByteArray &record : records)
            unit.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), 0});
        return unit;
    }
    static FootpathUnit_s clearUnit(const std::string &path)
    {
        FootpathUnit_s clear = unit(path, {});
        clear.footpath.kind = FootpathDeleteAll;
        return clear;
    }
    /** As the channel does it, only on this thread. */
    static void deliver(FootpathUnit_s unit) { OnMoleFootpath(&unit); }

private slots:
    // History is played inside deliver() with false as the last argument. Ordinary records get
    // true and come once the event loop runs: from 3 to 5, as the empty one is dropped.
    // getRecvCount() ends at 2 because it counts the units of this path, not their records.
    void historyIsPlayedAtOnceAndTheRestInTurn()
    {
        BoardReceiver receiver;
        receiver.init("bb");
        QSignalSpy played(&receiver, &BoardReceiver::play);
        deliver(unit("other", {"not ours"}));
        FootpathUnit_s mixed = unit("bb", {"1", "", "foreign", "2"}, true);
        mixed.footpath.items[2].type = 12;
        deliver(mixed);
        QCOMPARE(played.size(), 3);
        QCOMPARE(played.last(), QVariantList({"bb", qulonglong(9), QByteArray("2"), false}));

        deliver(unit("bb", {"3", "", "4"}));
        QCOMPARE(played.size(), 3);
        QTRY_COMPARE(played.size(), 5);
        QCOMPARE(played.last(), QVariantList({"bb", qulonglong(9), QByteArray("4"), true}));
        QCOMPARE(receiver.getRecvCount(), 2);
    }

    // Each tick brings the waiting records divided by the ticks left, rounded up: 25/10 gives 3,
    // 22/9 gives 3, and so on to 10/5, which gives 2. So five ticks bring 3 each and five bring 2.
    void burstIsSpreadOverTenTicks()
    {
        /** Notes how many records each tick of the play timer brings. */
        struct TickCounter : QObject
        {
            // A filter runs before the object handles the event, so each entry is the count before
            // that tick. The first is 0, and ten ticks need eleven entries.
            bool eventFilter(QObject *, QEvent *event) override
            {
                if (event->type() == QEvent::Timer)
                    playedBefore += played;
                return false;
            }
            int played = 0;
            QList<int> playedBefore;
        } ticks;
        RecordSpreader records;
        records.installEventFilter(&ticks);
        connect(&records, &RecordSpreader::play, &records, [&ticks] { ++ticks.played; });
        for (int i = 0; i < 25; ++i)
            records.add("bb", 9, "x");
        QTRY_VERIFY(ticks.playedBefore.size() > 10);
        QCOMPARE(ticks.playedBefore.mid(0, 11), QList<int>({0, 3, 6, 9, 12, 15, 17, 19, 21, 23, 25}));
    }

    // Ordinary records are used because they wait. As the first one played is 4, the clear for
    // this path has dropped the three before it.
    void clearingDropsWhatWaits()
    {
        BoardReceiver receiver;
        receiver.init("bb");
        QSignalSpy played(&receiver, &BoardReceiver::play);
        QSignalSpy cleared(&receiver, &BoardReceiver::clear);
        deliver(unit("bb", {"1", "2", "3"}));
        deliver(clearUnit("other"));
        QCOMPARE(cleared.size(), 0);
        deliver(clearUnit("bb"));
        QCOMPARE(cleared.size(), 1);
        deliver(unit("bb", {"4"}));
        QTRY_VERIFY(!played.isEmpty());
        QCOMPARE(played[0][2].toByteArray(), QByteArray("4"));
    }

    // What arrives offline is dropped, not kept for later: after the return only record 2 is
    // played.
    void offlineBoardTakesNothing()
    {
        BoardReceiver receiver;
        receiver.init("bb");
        QSignalSpy played(&receiver, &BoardReceiver::play);
        QSignalSpy cleared(&receiver, &BoardReceiver::clear);
        receiver.onStatusChanged(false);
        deliver(unit("bb", {"1"}, true));
        deliver(clearUnit("bb"));
        receiver.onStatusChanged(true);
        deliver(unit("bb", {"2"}, true));
        QCOMPARE(played.size(), 1);
        QCOMPARE(cleared.size(), 0);
    }

    // The unit with copyFinished arrives first, yet its end is signalled last: it must not
    // overtake records that wait by then.
    void endOfTheHistoryComesAfterAllRecords()
    {
        QStringList order;
        BoardReceiver receiver;
        receiver.init("bb");
        connect(&receiver, &BoardReceiver::play, &receiver,
                [&order](const QString &, qulonglong, const QByteArray &record) { order += record; });
        connect(&receiver, &BoardReceiver::copyFinished, &receiver, [&order] { order += "end"; });
        FootpathUnit_s history = unit("bb", {"old"}, true);
        history.copyFinished = 1;
        deliver(history);
        deliver(unit("bb", {"new"}));
        QTRY_VERIFY(order.contains("end"));
        QCOMPARE(order, QStringList({"old", "new", "end"}));
    }

    // The unit with copyFinished ends a history, so the next unit begins another and the count
    // equals the round.
    void aHistoryBeginsOnceHoweverManyUnitsItHas()
    {
        BoardReceiver receiver;
        receiver.init("bb");
        QSignalSpy started(&receiver, &BoardReceiver::historyStarted);
        FootpathUnit_s last = unit("bb", {"3"}, true);
        last.copyFinished = 1;
        for (int history = 1; history <= 2; ++history) {
            deliver(unit("bb", {"1"}, true));
            deliver(unit("bb", {"2"}, true));
            deliver(last);
            QCOMPARE(started.size(), history);
        }
    }

    void longHistoryLeavesTheWindowAlive()
    {
        ReceiverThread board;
        int played = 0, playedAtLastPass = 0, longestRun = 0;
        const QObject listener; // late signals end with it
        // The receiver emits on its own thread and the listener lives on this one, so the calls
        // are queued here. The sleep slows this side down.
        connect(board.receiver.get(), &BoardReceiver::play, &listener, [&played] {
            if (++played % 50 == 0)
                QTest::qSleep(1);
        });
        QTimer window;
        connect(&window, &QTimer::timeout, this, [&] {
            longestRun = qMax(longestRun, played - playedAtLastPass);
            playedAtLastPass = played;
        });
        // With an interval of 0 it fires once per pass of the event loop, so longestRun is the
        // most records played between two passes.
        window.start(0);
        QByteArrayList records;
        for (int i = 0; i < 10001; ++i)
            records += "x";
        deliver(unit("bb", records, true));
        QTRY_COMPARE_WITH_TIMEOUT(played, 10001, 30000);
        QVERIFY2(longestRun <= 2000, qPrintable(QString("%1 records in one go").arg(longestRun)));
    }

    // The block ends while records are still to come. Signals queued before the stop are handled
    // after it, so the counter and the listener stand outside.
    void closingDoesNotWaitForALongHistory()
    {
        QByteArrayList records;
        for (int i = 0; i < 100000; ++i)
            records += "x";
        const FootpathUnit_s history = unit("bb", records, true);
        int played = 0;
        const QObject listener; // late signals end with it
        {
            ReceiverThread board;
            connect(board.receiver.get(), &BoardReceiver::play, &listener, [&played] { ++played; });
            deliver(history);
            QTRY_VERIFY(played > 0);
        }
        QCoreApplication::processEvents();
        QVERIFY(played < 100000);
    }

    // Each board closes right after its 20 units were injected, so units may arrive when it is
    // closing or gone. The callback is registered once for all boards and taken back only when the
    // channel is empty.
    void boardsMayCloseWhileUnitsArrive()
    {
        ZelLoopback::reset();
        ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, "bb");
        for (int i = 0; i < 100; ++i) {
            ReceiverThread board;
            for (int record = 0; record < 20; ++record)
                ZelLoopback::inject(unit("bb", {"x"}, record % 2 == 0));
        }
        QVERIFY(ZelLoopback::drain(10000));
        ZELServerProxy::UnRegCmdCB_Mole("bb");
    }

    // No receiver is named small here, so its records go to the store, but only for a registered
    // name and only while setUsingBlackBoardNew() is off. A clear drops the records and keeps the
    // registration.
    void recordsOfClosedSmallBoardsAreCollected()
    {
        BoardReceiver firstBoard;
        ZelDataReceiverMngr *store = ZelDataReceiverMngr::instance();
        store->setRegistered("small");
        deliver(unit("small", {"1"}));
        deliver(unit("small", {"2", "3"}, true));
        deliver(unit("unknown", {"4"}));
        MoleDataManagerLi::setUsingBlackBoardNew(true);
        deliver(unit("small", {"5"}));
        MoleDataManagerLi::setUsingBlackBoardNew(false);
        QCOMPARE(store->getData("small"), QByteArrayList({"1", "2", "3"}));
        QVERIFY(!store->hasData("unknown"));
        deliver(clearUnit("small"));
        QVERIFY(!store->hasData("small") && store->isRegistered("small"));
    }
};

QTEST_MAIN(TestBoardReceiver)
#include "tst_boardreceiver.moc"
