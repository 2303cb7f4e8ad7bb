/*
 * Pins down the texts that BuriedPointManager writes into usage events, by calling a tracking
 * method and reading the newest event back from the shared ZelTrack instance. An eraser type or a
 * recognised shape is kept in the manager until the next event uses it up, so those tests track
 * again to see it fall back. The classroom test sets its values on Model and ZelTouch instead and
 * expects them in the event.
 */
#include "LinkEngine/model.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zeltrack.h"
#include "statistics/buriedpointmanager.h"

#include <QtTest>

/** Names and texts of the usage events are fixed: the evaluation outside depends on them. */
class BuriedPointManagerTest : public QObject
{
    Q_OBJECT

    static ZelTrack::Event last()
    {
        // An empty event stands in when nothing was tracked, so a test fails on its comparison and
        // not on last() of an empty list.
        const QVector<ZelTrack::Event> events = ZelTrack::instance()->events();
        return events.isEmpty() ? ZelTrack::Event() : events.last();
    }

private slots:
    void init() { ZelTrack::instance()->clear(); }

    void clearingTheBoardHasNoEraserSize()
    {
        BuriedPointManager tracker(nullptr);
        tracker.restartTimer();
        tracker.setEraseSize(1);
        tracker.trackUseEraser();
        QCOMPARE(last().name, QString("UseEraser"));
        QCOMPARE(last().params.value("erase_type").toString(), QStringLiteral("点击橡皮擦"));
        // Sizes count from 0 in the call and from 1 in the text, so 1 becomes "2号".
        QCOMPARE(last().params.value("erase_size").toString(), QStringLiteral("2号"));
        tracker.setEraseType(2);
        tracker.trackUseEraser();
        QCOMPARE(last().params.value("erase_type").toString(), QStringLiteral("清屏"));
        QVERIFY(!last().params.contains("erase_size"));
        // Type 2 held for one event; without a new setEraseType the next is an ordinary eraser
        // again.
        tracker.trackUseEraser();
        QCOMPARE(last().params.value("erase_type").toString(), QStringLiteral("点击橡皮擦"));
    }

    void editing_data()
    {
        QTest::addColumn<int>("itemType");
        QTest::addColumn<int>("operation");
        QTest::addColumn<int>("shapeCode");
        QTest::addColumn<QString>("selectType");
        QTest::addColumn<QString>("operationType");
        QTest::newRow("colour of a text")
            << 3 << 0 << 0xFFFF << QStringLiteral("文本") << QStringLiteral("修改字体颜色");
        QTest::newRow("colour of a line")
            << 7 << 0 << 0xFFFF << QStringLiteral("直线") << QStringLiteral("修改线条颜色");
        QTest::newRow("angle") << 4 << 0x78 << 0xFFFF << QStringLiteral("图片") << QStringLiteral("旋转45°");
        QTest::newRow("highlighter") << 15 << 0x74 << 0xFFFF << QString() << QStringLiteral("删除");
        // Here the shape code picks the name: 2308 has one, while 2305 in the next row gives the
        // text for unknown.
        QTest::newRow("group") << 20 << 0x73 << 2308 << QStringLiteral("正方形") << QStringLiteral("复制");
        QTest::newRow("unknown group") << 20 << 0x80 << 2305 << QStringLiteral("未知") << QStringLiteral("置于顶层");
    }
    void editing()
    {
        QFETCH(int, itemType);
        QFETCH(int, operation);
        QFETCH(int, shapeCode);
        // A new manager for each row, so nothing set for one row reaches another.
        BuriedPointManager(nullptr).trackUseSecondEditTool(itemType, operation, {{"degrees", 45}}, quint16(shapeCode));
        QCOMPARE(last().name, QString("UseSecondEditTool"));
        QTEST(last().params.value("select_type").toString(), "selectType");
        QTEST(last().params.value("operation_type").toString(), "operationType");
    }

    void recognisedShapeIsNamedOnce()
    {
        BuriedPointManager tracker(nullptr);
        tracker.setRecognisedShape(true);
        tracker.setRecognisedItemType(2);
        tracker.trackUseSecondEditTool(0, 0x75, {}, BuriedPointManager::NoShapeCode);
        QCOMPARE(last().params.value("select_type").toString(), QStringLiteral("圆形"));
        QCOMPARE(last().params.value("lesson_type").toString(), QStringLiteral("wbf编辑器"));
        // The recognised circle went into the first event, so the same call now falls back to the
        // text for item type 0.
        tracker.trackUseSecondEditTool(0, 0x75, {}, BuriedPointManager::NoShapeCode);
        QCOMPARE(last().params.value("select_type").toString(), QStringLiteral("多选"));
    }

    void classroomDescribesEveryEvent()
    {
        Model model;
        model.setTabletClass(true);
        model.setCommonTrackParams({{"lesson_id", 12}});
        ZelTouch::setDeviceType(ZelTouch::Tablet);
        BuriedPointManager(nullptr).trackTextToUse({{"type_size", 18}});
        const QMap<QString, QVariant> expected{{"type_size", 18},
                                               {"lesson_id", 12},
                                               {"toolbar_pattern", QStringLiteral("圆盘")},
                                               {"input_device_type", QStringLiteral("手写板或手写笔")}};
        // The whole map is compared, so an extra parameter fails as a missing one does.
        QCOMPARE(last().params, expected);
    }
};

QTEST_MAIN(BuriedPointManagerTest)
#include "tst_buriedpointmanager.moc"
