/*
 * Makes boards, feeds them figures for the load of the computer and reads back as text what they
 * asked of the panel's library. That text is shared by all tests, and each takeSdkCalls empties
 * it, so a comparison covers just the calls since the one before. To set up drawing, the tests
 * store the threshold, send its signal and then send the samples.
 */
#include "ZelUtils/systemstatus.h"
#include "ZelUtils/zelsettings.h"
#include "accelerate/strokeaccelerate.h"
#include "boardtest.h"
#include "sdk/recordedcalls.h"
#include "zelgraphicsview.h"

#include <QtTest>

/** Panels with a library of their own. The one here writes down what it is asked for. */
class TestPanelSdk : public QObject
{
    Q_OBJECT

private slots:
    void cleanup()
    {
        setBoardTestResult(0);
        takeSdkCalls();
    }

    void libraryLivesAsLongAsABoard()
    {
        {
            const TestBoard first(1);
            QCOMPARE(takeSdkCalls(), std::string("init\nenable 1\n"));
            auto second = std::make_unique<TestBoard>(2);
            // The first board starts the library and the last one frees it, so the second comes
            // and goes without a call.
            second.reset();
            QCOMPARE(takeSdkCalls(), std::string());
        }
        QCOMPARE(takeSdkCalls(), std::string("free\n"));
        setBoardTestResult(1);
        const TestBoard unsupported;
        unsupported.view()->revertHiteVisionSDKAccelerate();
        QCOMPARE(takeSdkCalls(), std::string());
    }

    void busyComputersDrawAlone_data()
    {
        QTest::addColumn<double>("threshold");
        QTest::addColumn<QVector<int>>("samples");
        QTest::addColumn<bool>("draws");
        QTest::newRow("default") << 0.0 << QVector<int>(10, 0) << false;
        QTest::newRow("too few samples") << 30.0 << QVector<int>(5, 0) << false;
        // The mean of these is about 62, yet a single sample under 30 is enough. Six samples
        // suffice where five did not.
        QTest::newRow("one is low") << 30.0 << QVector<int>{50, 60, 70, 80, 90, 20} << true;
        QTest::newRow("not below") << 30.0 << QVector<int>(10, 30) << false;
    }

    void busyComputersDrawAlone()
    {
        QFETCH(double, threshold);
        QFETCH(QVector<int>, samples);
        const TestBoard board;
        ZelSettings::instance()->setBackgroundConfig("CurveAcceCpuUsageThreshold", threshold);
        emit ZelSettings::instance()->zazivozovoCurveAcceChangeSignal();
        for (const int sample : samples)
            emit SystemStatus::instance()->sysCpuUsePercentageChangeSignal(0, float(sample));
        // Drops the init and enable that the new board has caused.
        takeSdkCalls();

        board.view()->applyHiteVisionSDKAccelerate({100, 50}, 4, Qt::red);
        QTEST(!takeSdkCalls().empty(), "draws");
        // The revert is passed on even in the rows where no start came before it.
        board.view()->revertHiteVisionSDKAccelerate();
        QCOMPARE(takeSdkCalls(), std::string("revert 0\n"));
    }

    void libraryKnowsWhereTheBoardLies()
    {
        const TestBoard board;
        ZelSettings::instance()->setBackgroundConfig("CurveAcceCpuUsageThreshold", 30.0);
        emit ZelSettings::instance()->zazivozovoCurveAcceChangeSignal();
        // The second argument is the load that is compared with the threshold; the 99 in the first
        // does not stop the drawing.
        for (int i = 0; i < 6; ++i)
            emit SystemStatus::instance()->sysCpuUsePercentageChangeSignal(99, 1);
        board.view()->setGeometry(10, 20, 1280, 720);
        board.view()->show();
        takeSdkCalls();
        board.view()->applyHiteVisionSDKAccelerate({100, 50}, 4, QColor(0x12, 0x34, 0x56, 0x78));
        board.view()->hide();
        board.view()->applyHiteVisionSDKAccelerate({100, 50}, 4, Qt::black);
        // The view's corner is added to the point: 100 + 10 and 50 + 20. Pen width, area width and
        // area height arrive larger by 1, and 1193046 is 0x123456, the colour without its alpha. A
        // hidden view gives an area of zeros.
        QCOMPARE(takeSdkCalls(), std::string("start 2 5 1193046 110 70 0 1 [10 20 1281 721] 0 \n"
                                             "start 2 5 0 110 70 0 1 [0 0 0 0] 0 \n"));
    }
};

QTEST_MAIN(TestPanelSdk)
#include "tst_panelsdk.moc"
