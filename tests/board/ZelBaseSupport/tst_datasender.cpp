/*
 * Checks how a sender gathers records by path and group, when it turns them into requests, and
 * what happens to them without a class. The tests emit the sender's signals and read the
 * loopback's log, where a line holds the path, the group and then the size of each record, or the
 * word clear. That log is shared, so it is emptied before each test.
 */
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelBaseSupport/datasender.h"
#include "ZelCoreEngine/coreengine.h"
#include "commands/newcommands/commandseek.h"
#include "sentrequests.h"
#include "sync/boardsender.h"

#include <QtTest>

class TestDataSender : public QObject
{
    Q_OBJECT

    static QStringList requests() { return sentRequests(&ZelLoopback::SentRequest::groupId); }

private slots:
    void init()
    {
        ZelLoopback::reset();
        ZelLoopback::setLogging(true);
    }

    void recordsLeaveByPathUntilThereAreManyBytes()
    {
        Model classroom;
        DataSender sender;
        emit sender.sendData("second", "1");
        emit sender.sendData("first", "22");
        emit sender.sendData("first", QByteArray(MoleSendBuffer::fullBytes - 2, '\0'));
        emit sender.sendData("first", "333");
        QVERIFY(requests().isEmpty());
        // The records waiting for "first" have 2 + 262142 + 3 = 262147 bytes, more than fullBytes
        // (262144), so this one pushes them out and waits itself. Reaching fullBytes exactly was
        // not enough: "333" still joined the others.
        emit sender.sendData("first", "4444");
        QCOMPARE(requests(), QStringList("first 0 2 262142 3"));
        QTRY_COMPARE(requests().mid(1), QStringList({"first 0 4", "second 0 1"}));
        emit sender.sendData("first", "1");
        // A clear must not overtake older records, so the byte still waiting for "first" leaves
        // ahead of it.
        emit sender.sendClear("first", 7, 3);
        emit sender.sendClear("second", 7, 3);
        QCOMPARE(requests().mid(3), QStringList({"first 0 1", "first 3 clear", "second 3 clear"}));
    }

    /** The group may change while records wait. */
    void recordsGoToTheGroupInWhichTheyWereMade()
    {
        Model classroom;
        DataSender sender;
        BoardSender classicSender;
        classicSender.init("classic");
        // The record of group 2 pushes out the two of group 1, which share one request. So both
        // senders have sent group 1 before the calls below send group 2.
        for (const quint8 group : {1, 1, 2}) {
            const QByteArray record = Board::CommandSeek(7, group, 1).serialize();
            emit sender.sendData("bb", record);
            emit classicSender.cache(record);
        }
        sender.sendAll();
        emit classicSender.send(false);
        QStringList groups;
        for (const QString &request : requests())
            groups += request.section(' ', 0, 1);
        QCOMPARE(groups, QStringList({"bb 1", "classic 1", "bb 2", "classic 2"}));
    }

    /** Undo waits for every record to come back. */
    void withoutAClassRecordsAndClearsComeBack()
    {
        QStringList heard;
        const auto board = std::make_shared<FootPathCallbackInfo>();
        board->callback = [&heard](MessageProcessor::FootpathUnit_s *unit) {
            heard += QString("%1 %2").arg(unit->sourceUid).arg(unit->footpath.items.size());
        };
        MoleDataManagerLi::instance()->registerMoleFootpathCallback("bb", board, false);
        DataSender sender;
        emit sender.sendData("bb", Board::CommandSeek(8, 0, 1).serialize());
        // Both records come back in one unit under user 8, taken from the first; this bare byte
        // counts as the second item. The clear follows as a unit of user 9 without items.
        emit sender.sendData("bb", "x");
        emit sender.sendClear("bb", 9, 0);
        QTRY_COMPARE(heard, QStringList({"8 2", "9 0"}));
        QVERIFY(requests().isEmpty());
        // The callback writes to the local list, so it has to go before that list does.
        MoleDataManagerLi::instance()->unRegisterMoleFootpathCallback("bb", board);
    }
};

QTEST_MAIN(TestDataSender)
#include "tst_datasender.moc"
