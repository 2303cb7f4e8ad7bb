/*
 * Checks how a BoardSender groups records into requests and in which order these leave. The tests
 * emit its signals as a board would and then read the log of ZelLoopback as strings: path,
 * send-back flag, then the size of each record or the word clear. Most tests keep the sender on
 * their own thread, where a request is logged before emit returns.
 */
#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "sentrequests.h"
#include "sync/boardsender.h"

#include <QtTest>

class TestBoardSender : public QObject
{
    Q_OBJECT

    static QStringList requests() { return sentRequests(&ZelLoopback::SentRequest::sendBack); }

private slots:
    void init()
    {
        ZelLoopback::reset();
        ZelLoopback::setLogging(true);
    }

    void recordsLeaveTogetherUntilTheyAreTooMany_data()
    {
        QTest::addColumn<QList<int>>("sizes");
        QTest::addColumn<QStringList>("sent");
        // The limit for one request is 262144 bytes of records: 261944 + 200 just fits, 261944 +
        // 201 makes two requests. A record above the limit is not split: it leaves alone, after
        // what was waiting before it.
        QTest::newRow("empty records are no records") << QList<int>{1, 0, 2} << QStringList{"bb 1 1 2"};
        QTest::newRow("exactly full") << QList<int>{261944, 200} << QStringList{"bb 1 261944 200"};
        QTest::newRow("one byte more") << QList<int>{261944, 201} << QStringList{"bb 1 261944", "bb 1 201"};
        QTest::newRow("too large by itself")
            << QList<int>{5, 300000, 6} << QStringList{"bb 1 5", "bb 1 300000", "bb 1 6"};
    }
    void recordsLeaveTogetherUntilTheyAreTooMany()
    {
        QFETCH(QList<int>, sizes);
        Model classroom;
        BoardSender sender;
        sender.init("bb");
        sender.setIsSendBack(true);
        for (int size : qAsConst(sizes))
            emit sender.cache(QByteArray(size, 'x'));
        emit sender.send(false);
        QTEST(requests(), "sent");
        QCOMPARE(sender.getSendCount(), requests().size());
    }

    // A new name, a clear of the board and a clear of another path each push out what is waiting
    // first, so record 1 still leaves as old and record 333 goes ahead of the clear for small.
    void clearingAndRenamingLetEarlierRecordsLeaveFirst()
    {
        Model classroom;
        BoardSender sender;
        sender.init("old");
        sender.setIsSendBack(true);
        emit sender.cache("1");
        sender.init("new");
        emit sender.cache("22");
        emit sender.send(true);
        emit sender.cache("333");
        emit sender.clearRemoteMoleData("small");
        QCOMPARE(requests(), QStringList({"old 1 1", "new 1 2", "new 1 clear", "new 1 3", "small 0 clear"}));
    }

    // The thread is not running yet, so the three signals wait in its queue while the group
    // changes from 0 to 1. Each clear must carry the group of the moment it was emitted, not that
    // of the moment it leaves.
    void clearsStayInTheGroupInWhichTheyWereMade()
    {
        Model classroom;
        QThread thread;
        BoardSender sender;
        sender.init("bb");
        sender.moveToThread(&thread);
        emit sender.send(true);
        emit sender.clearRemoteMoleData("small");
        User user;
        user.groupId = 1;
        classroom.setUser(Model::getLocalUserId(), user);
        emit sender.send(true);
        thread.start();
        QMetaObject::invokeMethod(&sender, &BoardSender::stop, Qt::BlockingQueuedConnection);
        thread.quit();
        thread.wait();
        QCOMPARE(sentRequests(&ZelLoopback::SentRequest::groupId),
                 QStringList({"bb 0 clear", "small 0 clear", "bb 1 clear"}));
    }

    void nothingIsSentWithoutAnotherParticipant()
    {
        BoardSender sender;
        sender.init("bb");
        emit sender.cache("1");
        emit sender.send(true);
        Model classroom;
        classroom.setLocalClassroom(true);
        emit sender.cache("2");
        emit sender.send(false);
        QVERIFY(requests().isEmpty());
        QCOMPARE(sender.getSendCount(), 0);
    }

    void closingSendsWhatIsStillWaiting()
    {
        Model classroom;
        for (int i = 0; i < 50; ++i) {
            QThread thread;
            auto *sender = new BoardSender;
            sender->init("bb");
            connect(&thread, &QThread::started, sender, &BoardSender::onStart);
            sender->moveToThread(&thread);
            thread.start();
            for (int record = 0; record < 20; ++record)
                emit sender->cache("x");
            QMetaObject::invokeMethod(sender, &BoardSender::stop, Qt::BlockingQueuedConnection);
            thread.quit();
            thread.wait();
            delete sender;
        }
        // Counts records, not requests: each has size 1 and prints as " 1", however they were
        // grouped. This works because setIsSendBack() is not called here and the flag does not
        // print as 1.
        QCOMPARE(requests().join(' ').count(" 1"), 50 * 20);
    }
};

QTEST_MAIN(TestBoardSender)
#include "tst_boardsender.moc"
