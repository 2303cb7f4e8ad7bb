/*
 * Runs the static board calls of ZelXPainterBase over the loopback server and checks which device
 * code a new board gets and when the stored records of a path come and go. Boards of different
 * devices meet only through a shared path, so what one draws must reach the other through the
 * records. The loopback is reset before each test.
 */
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"

/** What a host asks of both kinds of boards at once. */
class TestXPainterBase : public QObject
{
    Q_OBJECT

private slots:
    void init() { ZelLoopback::reset(); }
    // One data row turns this static switch off, and cleanup also runs after a failed check, so
    // the next test starts with it on.
    void cleanup() { MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(true); }

    void newBoardHasTheDeviceOfItsClass()
    {
        QWidget window;
        QCOMPARE(int(ZelXPainterBase::factoryNew(&window, 1280, 590, 1, ResizeFit, false, 3)->getDeviceCode()), 3);
        // From here the client ID of the living Model outranks the argument: the same call with 3
        // now gives 9.
        Model classroom;
        classroom.setClientID(9);
        QCOMPARE(int(ZelXPainterBase::factoryNew(&window, 1280, 590, 1, ResizeFit, false, 3)->getDeviceCode()), 9);
    }

    void recordsOfSmallBoardsAreThereWithoutThem_data()
    {
        QTest::addColumn<bool>("hasClass");
        QTest::addColumn<bool>("incrementOn");
        QTest::newRow("in class") << true << true;
        QTest::newRow("without a class") << false << true;
        QTest::newRow("in class, the other way") << true << false;
        QTest::newRow("without a class, the other way") << false << false;
    }
    void recordsOfSmallBoardsAreThereWithoutThem()
    {
        QFETCH(bool, hasClass);
        const auto classroom = hasClass ? std::make_unique<Model>() : nullptr;
        QFETCH(bool, incrementOn);
        MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(incrementOn);
        // The row's name doubles as the path, which keeps the rows' records apart.
        const QString path = QTest::currentDataTag();
        ZelXPainterBase::regMolePath(path);
        {
            // The student's board is gone before the teacher's opens, so the teacher can only get
            // the shape from the records.
            ShownXBoard student(path);
            student->setIsOnline(true);
            student->createShape(1003, 200, 200);
            QTRY_VERIFY(ZelXPainterBase::hasMoleData(path));
        }
        ShownXBoard teacher(path, 2);
        teacher->setIsOnline(true);
        QTRY_VERIFY(!teacher->isEmpty());
        ZelXPainterBase::clearFootpath({path, "other"});
        QTRY_VERIFY(teacher->isEmpty());
        QVERIFY(!ZelXPainterBase::hasMoleData(path));

        // The path must still take records after a clear, before the second way of clearing gets
        // its turn.
        teacher->createShape(1003, 200, 200);
        QTRY_VERIFY(ZelXPainterBase::hasMoleData(path));
        ZelXPainterBase::clearRemoteData(path);
        QTRY_VERIFY(!ZelXPainterBase::hasMoleData(path));
        QVERIFY(teacher->isEmpty());
    }
};

QTEST_MAIN(TestXPainterBase)
#include "tst_xpainterbase.moc"
