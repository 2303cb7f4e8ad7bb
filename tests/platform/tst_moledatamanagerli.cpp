/*
 * Checks how MoleDataManagerLi gives a board the history of its path, then the mark that the
 * history has ended, then what is drawn live. A Board registers a callback for units and one for
 * the mark and writes both into one string, so "(x).y" means x from history, the end, and y live.
 * Deliveries need the event loop, so tests wait for that string rather than read it at once.
 * Loopback and manager outlive a test and are cleared in init().
 */
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "ZelCoreEngine/coreengine.h"

#include <QtTest>

using MessageProcessor::FootpathUnit_s;

/** An X board, as far as the manager knows it. Notes what it hears: history in brackets, its end as a point. */
class Board
{
public:
    explicit Board(const QString &path)
        : path(path)
    {
        m_info->callback = [this](FootpathUnit_s *unit) { hear(*unit); };
        m_finish->callback = [this](const QString &) { heard += "."; };
        manager()->registerMoleFootpathCallback(path, m_info, true);
        manager()->registerLocalDataFinishCallback(path, m_finish);
    }
    ~Board()
    {
        // The same pointers as at registration tell the manager which board goes, since several
        // may share a path. The callbacks hold this and must not stay behind.
        manager()->unRegisterMoleFootpathCallback(path, m_info);
        manager()->unRegisterLocalDataFinishCallback(path, m_finish);
    }
    static MoleDataManagerLi *manager() { return MoleDataManagerLi::instance(); }

    void draw(const QByteArray &record, quint8 group = 0)
    {
        IRequest::Footpath_s footpath;
        footpath.path = path.toStdString();
        footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record)});
        MoleFootpathRequest::Send(0, {footpath}, true, 0, 0, group);
    }
    void clear(quint8 group = 0)
    {
        IRequest::Footpath_s footpath;
        footpath.kind = FootpathDeleteAll;
        footpath.path = path.toStdString();
        MoleFootpathRequest::Send(0, {footpath}, true, 0, 0, group);
    }

    const QString path;
    QString heard;

private:
    void hear(const FootpathUnit_s &unit)
    {
        QByteArray line = unit.footpath.kind == FootpathDeleteAll ? "clear" : "";
        for (const MessageProcessor::FootpathItem_s &item : unit.footpath.items)
            line += item.data.toByteArray();
        heard += unit.history != 0 ? "(" + line + ")" : line;
    }

    const std::shared_ptr<FootPathCallbackInfo> m_info = std::make_shared<FootPathCallbackInfo>();
    const std::shared_ptr<LocalDataFinishCallback> m_finish = std::make_shared<LocalDataFinishCallback>();
};

class TestMoleDataManagerLi : public QObject
{
    Q_OBJECT

    static void switchTo(Model &classroom, quint8 group)
    {
        User user;
        user.groupId = group;
        classroom.setUser(Model::getLocalUserId(), user);
    }

private slots:
    void initTestCase() { ZelEngine::CoreEngine::instance()->setUserId(7); }
    void init()
    {
        ZelLoopback::reset();
        Board::manager()->clearFootPath(0, 0, 7, false);
    }

    void whatComesDuringALongHistoryWaits()
    {
        Model classroom;
        Board first("bb");
        for (int i = 0; i < 6000; ++i)
            first.draw("x");
        QTRY_COMPARE(first.heard.count('x'), 6000);

        Board late("bb");
        // Stops as soon as the first part of the history is there, so "live" is drawn before the
        // end mark. The 6000 records come as parts of 5000 and 1000, and "live" has to wait behind
        // both.
        while (late.heard.isEmpty())
            QCoreApplication::processEvents();
        first.draw("live");
        ZelLoopback::drain(10000);
        QTRY_VERIFY(late.heard.endsWith("live"));
        QCOMPARE(late.heard, "(" + QString(5000, 'x') + ")(" + QString(1000, 'x') + ").live");
    }

    void nothingIsHeardTwiceWhileTheHistoryIsFetched()
    {
        Model classroom;
        Board first("bb");
        QTRY_COMPARE(first.heard, QString("."));
        ZelLoopback::setDelay(20);
        first.draw("a");
        Board other("bb-late");
        ZelLoopback::join("bb", "bb-late");
        first.draw("b");
        QTRY_VERIFY(other.heard.contains('.') && other.heard.contains('b') && other.heard.contains('a'));
        ZelLoopback::drain(10000);
        QTest::qWait(20);
        // Either letter may come as history or live, depending on the moment, so its place is left
        // open and the number counts. The wait before gives a second copy time to show up.
        QCOMPARE(other.heard.count('a') + other.heard.count('b'), 2);
    }

    void groupsKeepTheirOwn()
    {
        Model classroom;
        auto board = std::make_unique<Board>("bb");
        board->draw("one");
        QTRY_COMPARE(board->heard, QString(".one"));
        switchTo(classroom, 2);
        board->draw("late", 0);
        // The new board is built before the old one is destroyed, so the path keeps a board
        // throughout. "late" belongs to group 0 and is not heard in group 2, and the clear of
        // group 2 leaves "onelate" in group 0.
        board = std::make_unique<Board>("bb");
        board->clear(2);
        board->draw("two", 2);
        QTRY_COMPARE(board->heard, QString(".cleartwo"));
        switchTo(classroom, 0);
        board = std::make_unique<Board>("bb");
        QTRY_COMPARE(board->heard, QString("(onelate)."));
    }

    /** A classic board gets its history only as the first one of its path. */
    void theLastBoardFreesThePath()
    {
        Model classroom;
        {
            Board board("bb");
            board.draw("x");
            QTRY_COMPARE(board.heard, QString(".x"));
        }
        std::atomic_int histories{0};
        const auto count = [&histories](FootpathUnit_s *unit) { histories += int(unit->history); };
        // Gets the history if it is the first of its path, so the end of the Board must have freed
        // the registration behind it.
        ZELServerProxy::RegCmdCB_Footpath(count, "bb");
        ZelLoopback::drain(10000);
        ZELServerProxy::UnRegCmdCB_Mole("bb");
        QCOMPARE(int(histories), 1);
    }

    void aBoardMayGoWhileItHears()
    {
        Model classroom;
        auto board = std::make_unique<Board>("bb");
        const auto closes = std::make_shared<FootPathCallbackInfo>();
        // Destroys a board, and so takes its callback away, during a delivery for the same path.
        // last is registered later and must still hear "x".
        closes->callback = [&board](FootpathUnit_s *) { board.reset(); };
        Board::manager()->registerMoleFootpathCallback("bb", closes, false);
        Board last("bb");
        last.draw("x");
        // Its history may have ended before.
        QTRY_COMPARE(QString(last.heard).remove('.'), QString("x"));
        QVERIFY(!board);
        // The callback refers to the local board, so it has to go before this test returns.
        Board::manager()->unRegisterMoleFootpathCallback("bb", closes);
    }
};

QTEST_MAIN(TestMoleDataManagerLi)
#include "tst_moledatamanagerli.moc"
