/*
 * Checks the loopback that carries footpath units between the boards of one process, and then the
 * user, palette and clock state of Model and CoreEngine. Tests put requests in through send() and
 * sendClear(), and a Listener turns each unit it gets into one line of text. A delivery may still
 * be under way when a send returns, so the lines are compared after got() has drained the
 * loopback. Loopback and engine are shared by the whole process, so init() resets the one before
 * each test.
 */
#include "LinkEngine/commandsingleusersettings.h"
#include "LinkEngine/commandusersettings.h"
#include "LinkEngine/model.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelCoreEngine/serverproxysignals.h"

#include <QtTest>

#include <atomic>
#include <thread>

using MessageProcessor::FootpathUnit_s;

/** Notes what one participant of the channel gets, one line for each unit. */
struct Listener
{
    explicit Listener(const std::string &path)
        : path(path)
    {
        // The callback holds this, so the object must stay where it is until the destructor
        // unregisters. The members are ready before this body runs, in case a history unit comes
        // at once.
        ZELServerProxy::RegCmdCB_Footpath([this](FootpathUnit_s *unit) { note(*unit); }, path);
    }
    // Unregistering waits for a delivery that is still running, so note() does not write into
    // members that are gone.
    ~Listener() { ZELServerProxy::UnRegCmdCB_Mole(path); }

    void note(const FootpathUnit_s &unit)
    {
        QStringList records;
        for (const MessageProcessor::FootpathItem_s &item : unit.footpath.items)
            records += item.data.toByteArray();
        QString line = unit.footpath.kind == FootpathDeleteAll ? QString("clear") : records.join(' ');
        if (unit.history != 0)
            line.prepend(unit.copyFinished != 0 ? "history to the end: " : "history: ");
        // A unit has to name the path its listener registered, even if it was sent under a joined
        // one; otherwise this prefix makes the comparison fail.
        if (unit.footpath.path != path)
            line.prepend("wrong path ");
        units += line;
        lastUid = unit.sourceUid;
    }

    QStringList got()
    {
        if (!ZelLoopback::drain(10000))
            qFatal("the channel does not come to rest");
        return units;
    }

    const std::string path;
    QStringList units;
    quint64 lastUid = 0;
};

// The records of one call travel in one footpath and arrive as one unit. Without sendBack the
// listeners of the sending path are left out, while those of joined paths still get it.
static void send(const std::string &path, const QStringList &records, bool sendBack = true)
{
    IRequest::Footpath_s footpath;
    footpath.path = path;
    for (const QString &record : records)
        footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record.toUtf8())});
    footpath.count = quint32(footpath.items.size());
    MoleFootpathRequest::Send(1, {footpath}, sendBack, 2, 3, 4);
}

static void sendClear(const std::string &path)
{
    IRequest::Footpath_s footpath;
    footpath.kind = FootpathDeleteAll;
    footpath.path = path;
    MoleFootpathRequest::Send(1, {footpath}, false, 2, 3, 4);
}

class TestClassroomChannel : public QObject
{
    Q_OBJECT

private slots:
    void init() { ZelLoopback::reset(); }

    void joinedBoardsSeeOneOrder()
    {
        ZelLoopback::join("bb", "bb-second", 77);
        Listener first("bb"), second("bb-second"), stranger("other");
        // How the two threads interleave is open. Fixed are the total of 400, one order for both
        // listeners and the order within each sender, so b0 is the first "b" and a199 the last
        // "a".
        std::thread threads[] = {std::thread([] {
                                     for (int i = 0; i < 200; ++i)
                                         send("bb", {QString("a%1").arg(i), "x"});
                                 }),
                                 std::thread([] {
                                     for (int i = 0; i < 200; ++i)
                                         send("bb-second", {QString("b%1").arg(i)});
                                 })};
        for (std::thread &thread : threads)
            thread.join();
        QCOMPARE(first.got().size(), 400);
        QCOMPARE(first.units, second.got());
        QCOMPARE(first.units.filter("b").first(), "b0");
        QCOMPARE(first.units.filter("a").last(), "a199 x");
        QVERIFY(stranger.got().isEmpty());

        send("bb-second", {"from the other user"});
        first.got();
        QCOMPARE(first.lastUid, quint64(77));
    }

    void withoutSendBackTheSenderHearsNothing()
    {
        ZelLoopback::join("bb", "bb-second");
        Listener first("bb"), second("bb-second");
        send("bb", {"kept"});
        sendClear("bb");
        send("bb-second", {"quiet"}, false);
        QCOMPARE(first.got(), QStringList({"kept", "quiet"}));
        QCOMPARE(second.got(), QStringList({"kept", "clear"}));
    }

    void lateBoardGetsEverythingKeptAtOnce()
    {
        ZelLoopback::join("bb", "bb-second");
        send("bb", {"lost"});
        sendClear("bb");
        {
            Listener early("bb-second");
            // The clear has removed "lost", so there is no history, and no unit at all may come,
            // not even an empty one with copyFinished set.
            QVERIFY2(early.got().isEmpty(), "an end marker without records would finish strokes under way");
        }
        send("bb", {"1", "2"});
        send("bb-second", {"3"});
        // The three records come as one unit, though they were sent in two calls over two joined
        // paths. What is sent after registering comes without the history mark.
        Listener late("bb");
        send("bb-second", {"4"});
        QCOMPARE(late.got(), QStringList({"history to the end: 1 2 3", "4"}));
    }

    void eachUnitComesOnceHoweverOftenThePathIsRegistered()
    {
        send("bb", {"0"});
        Listener board("bb");
        ZELServerProxy::RegCmdCB_Footpath(OnMoleFootpath, "bb");
        send("bb", {"1"});
        QCOMPARE(board.got(), QStringList({"history to the end: 0", "1"}));
        // One call takes away one of the two registrations, so the board still hears "2" as its
        // third unit.
        QCOMPARE(ZELServerProxy::UnRegCmdCB_Mole("bb"), 1);
        send("bb", {"2"});
        QCOMPARE(board.got().size(), 3);
        QCOMPARE(ZELServerProxy::UnRegCmdCB_Mole("never registered"), 0);
    }

    void unregisteringWaitsForTheRunningDelivery()
    {
        for (int i = 0; i < 200; ++i) {
            std::atomic_bool running{false};
            // The flag is true only inside the callback. If unregistering returned in the middle
            // of a delivery, the check could find it true, and the callback would go on using a
            // local of a finished round.
            auto callback = [&running](FootpathUnit_s *) {
                running = true;
                std::this_thread::yield();
                running = false;
            };
            ZELServerProxy::RegCmdCB_Footpath(callback, "bb");
            send("bb", {"1"});
            std::this_thread::sleep_for(std::chrono::microseconds(i));
            ZELServerProxy::UnRegCmdCB_Mole("bb");
            QVERIFY(!running);
        }
    }

    void unregisteringDoesNotWaitForWhatIsQueued()
    {
        std::atomic_int delivered{0};
        auto callback = [&delivered](FootpathUnit_s *) {
            ++delivered;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        };
        // Another board of the same name stays.
        ZELServerProxy::RegCmdCB_Footpath(callback, "bb");
        ZELServerProxy::RegCmdCB_Footpath(callback, "bb");
        // At 1 ms for each call the queue needs at least a second. Had the first unregistering
        // waited for it, about 1000 calls would be counted instead of fewer than 500.
        for (int i = 0; i < 1000; ++i)
            send("bb", {"1"});
        QTRY_VERIFY(delivered > 0);
        ZELServerProxy::UnRegCmdCB_Mole("bb");
        const int deliveredMeanwhile = delivered;
        ZELServerProxy::UnRegCmdCB_Mole("bb");
        QVERIFY2(deliveredMeanwhile < 500, qPrintable(QString::number(deliveredMeanwhile)));
    }

    void callbacksMaySendAndUnregister()
    {
        QStringList got;
        // "start" finds depth 0 and sends "0", "0" finds 1 and sends "1", "1" finds 2 and
        // unregisters. The size is added after that step, so "start at 1" shows that send() did
        // not deliver within the call. Unregistering here must not wait for the delivery it is
        // called from.
        auto answer = [&got](FootpathUnit_s *unit) {
            const int depth = got.size();
            got += unit->footpath.items.front().data.toByteArray();
            if (depth < 2)
                send("bb", {QString::number(depth)});
            else
                ZELServerProxy::UnRegCmdCB_Mole("bb");
            got.last() += QString(" at %1").arg(got.size());
        };
        ZELServerProxy::RegCmdCB_Footpath(answer, "bb");
        send("bb", {"start"});
        QVERIFY(ZelLoopback::drain(10000));
        QCOMPARE(got, QStringList({"start at 1", "0 at 2", "1 at 3"}));
    }

    void unitsOfOthersAreDelayedAndRequestsLogged()
    {
        ZelLoopback::setLogging(true);
        ZelLoopback::setDelay(50);
        Listener board("bb");
        QElapsedTimer clock;
        clock.start();
        FootpathUnit_s unit;
        unit.sourceUid = 5;
        unit.footpath.path = "bb";
        unit.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes("from outside"), 0});
        // The unit goes in without a request, so the log holds "own" alone. "own" is sent at once
        // but has to come behind the delayed unit, and drain(0) gives false meanwhile.
        ZelLoopback::inject(unit);
        send("bb", {"own"});
        QVERIFY(!ZelLoopback::drain(0));
        QCOMPARE(board.got(), QStringList({"from outside", "own"}));
        QVERIFY(clock.elapsed() >= 50);

        const std::vector<ZelLoopback::SentRequest> sent = ZelLoopback::sent();
        QCOMPARE(sent.size(), size_t(1));
        QCOMPARE(sent[0].schoolId, quint64(3));
        QCOMPARE(sent[0].records[0].items[0].data.toByteArray(), QByteArray("own"));
    }

    void localUserIsMeantByZero()
    {
        QVERIFY(!Model::getInstance());
        auto *engine = ZelEngine::CoreEngine::instance();
        engine->setUserId(7);
        {
            Model model;
            QVERIFY(!model.isTeacherLike());
            // 0 writes the entry of the local user, here 7, so asking for 7 finds Ada. An
            // assistant is teacher-like without being a teacher, and Ben is not online, so 7 is
            // the one person listed.
            model.setUser(0, {"Ada", User::Assistant, true, 3});
            model.setUser(8, {"Ben", User::Student | User::GroupLeader, false, 0});
            QVERIFY(model.isTeacherLike() && model.isTeacherLike(7) && !model.isTeacher(7));
            QCOMPARE(model.getGroupId(), quint8(3));
            QCOMPARE(model.getOnlinePersons(), QList<quint64>({7}));

            QSignalSpy authorized(model.getCommandUserSettings(), &CommandUserSettings::authorizeStateChanged);
            CommandSingleUserSettings(0).setAuthorized(true);
            QVERIFY(CommandSingleUserSettings(7).isAuthorized());
            QCOMPARE(authorized.value(0), QVariantList({qulonglong(7), true}));
        }
        QVERIFY(!Model::getInstance());
        engine->setUserId(0);
    }

    void ownerOfTheDocumentIsToldToEveryBoardLater()
    {
        Model model;
        QSignalSpy informed(&model, &Model::wbfOwnerInform);
        model.requestMolePalette("WbfInfo", 4, "info", false, false, 0);
        // The length is given beside the bytes because the value has a zero inside and would end
        // after "o" without it. The signal comes later from the event loop, so a board can still
        // connect after the request.
        model.requestMolePalette("WbfOwner", 5, "o\0ner", false, true, 0);
        QCOMPARE(informed.size(), 0);
        QTRY_COMPARE(informed.size(), 1);
        QCOMPARE(informed[0][0].toByteArray(), QByteArray("o\0ner", 5));
        QCOMPARE(model.molePalette("WbfInfo"), QByteArray("info"));
    }

    void serverClockKeepsRunning()
    {
        auto *engine = ZelEngine::CoreEngine::instance();
        engine->setServerTimeSeconds(1000);
        QTRY_VERIFY(engine->serverTimeSeconds() > 1000);
        QVERIFY(engine->serverTimeSeconds() < 1060);
        // The engine outlives the test, so its clock goes back to the computer's time.
        engine->setServerDateTime(QDateTime::currentDateTime());
    }
};

QTEST_MAIN(TestClassroomChannel)
#include "tst_classroomchannel.moc"
