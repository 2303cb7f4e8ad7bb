/*
 * Lets several MeasuringDesk objects, each a participant with a number, open, move and close
 * rulers and set squares, and checks that they end up with the same tools. A step of one desk
 * travels as a record through its channel and the event loop to the others, so tests wait for it
 * with QTRY_COMPARE. The first two tests look at single records, sent through a
 * RulerGaugeToolMoleData without a desk of its own. Others cover what one desk does by itself: the
 * limit on open tools, control by voice and the part of the scene that is visible.
 */
#include "LinkEngine/model.h"
#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/aisignals.h"
#include "ZelUtils/zeltrack.h"
#include "ZelWidgets/qballoontip.h"
#include "measuringdesk.h"

#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QtTest>

#include <limits>

namespace {

// Both points lie on a ruler at the place where the first one opens, 310,246 with 660 by 120;
// tests that use them rely on that place.
constexpr QPoint OnBody(500, 330);
constexpr QPoint OnClose(362, 332);

/** The record of a ruler or set square, value by value. */
QByteArray makeRecord(quint8 type, const double (&place)[4], int z, double rotation, const QByteArray &label)
{
    QByteArray record;
    QDataStream stream(&record, QIODevice::WriteOnly);
    // QDataStream writes big-endian unless told otherwise. The values before the text take 46
    // bytes: two single ones, five doubles and an int.
    stream.setByteOrder(QDataStream::LittleEndian);
    stream << type << quint8(1) << place[0] << place[1] << place[2] << place[3] << z << rotation;
    // The text is appended by hand, because the stream would put a length before the bytes; here a
    // zero byte ends it instead.
    return record + label + '\0';
}

} // namespace

/** Measuring tools of several participants: their records, and that all see the same. */
class TestMeasuringRecords : public QObject
{
    Q_OBJECT

private slots:
    void recordsAreWrittenAndRead();
    void brokenRecordsChangeNothing();
    void participantsStayInStep();
    void clicksRaiseToolsForEverybody();
    void closedToolsStayClosed();
    void participantLeavesAndComesBack();
    void boardsWithAPathHaveToolsOfTheirOwn();
    void steadyDraggingSendsLittle();
    void toolsOpenAndClose();
    void toolsInUseAreNotClosed();
    void voiceOpensAndCloses();
    void visibleRectFollowsTheClassroom();
};

void TestMeasuringRecords::recordsAreWrittenAndRead()
{
    MeasuringDesk desk;
    // Tools open centred on x = 640, such as 331.5 + 617 / 2, and the int after the place counts
    // up with each one.
    QCOMPARE(desk.open(RulerTool)->serializeState(), makeRecord(1, {310, 246, 660, 120}, 1, 0, {}));
    QCOMPARE(desk.open(SetSquare30Tool)->serializeState(), makeRecord(2, {331.5, 473, 617, 356}, 2, 0, {}));
    QCOMPARE(desk.open(SetSquare45Tool)->serializeState(), makeRecord(3, {440, 495, 400, 400}, 3, 0, {}));

    RulerGaugeToolMoleData other;
    const QByteArray turned[] = {makeRecord(1, {200, 100, 900, 120}, 7, -33.5, "-33°"),
                                 makeRecord(2, {200, 500, 700, 404.15}, 8, 123, "1.5cm"),
                                 makeRecord(3, {200, 500, 500, 500}, 9, 45, "")};
    for (const QByteArray &record : turned) {
        // An id not heard of before opens a tool. With 7, 8 and 9 each lies above those that were
        // there, so it comes first in toolItems().
        other.sendRulerGaugeToolData("other." + QString::number(record.at(0)), record);
        QCoreApplication::processEvents();
        QCOMPARE(desk.toolItems().constFirst()->serializeState(), record);
    }
}

void TestMeasuringRecords::brokenRecordsChangeNothing()
{
    constexpr double Nan = std::numeric_limits<double>::quiet_NaN();
    constexpr double Infinite = std::numeric_limits<double>::infinity();
    const QByteArray good = makeRecord(1, {200, 100, 900, 120}, 7, 30, {});
    // Complete records with a type, place, size, stacking value or rotation that has to be
    // refused; copies of the good one, cut after 1 to 46 bytes, follow.
    QVector<QByteArray> broken = {
        makeRecord(0, {200, 100, 900, 120}, 7, 30, {}),      makeRecord(6, {200, 100, 900, 120}, 7, 30, {}),
        makeRecord(1, {Nan, 100, 900, 120}, 7, 30, {}),      makeRecord(1, {200, 1.1e6, 900, 120}, 7, 30, {}),
        makeRecord(1, {200, 100, 10001, 120}, 7, 30, {}),    makeRecord(1, {200, 100, 900, 0}, 7, 30, {}),
        makeRecord(1, {200, 100, 900, 120}, 2000000, 0, {}), makeRecord(1, {200, 100, 900, 120}, 7, -Infinite, {}),
    };
    for (int size = 1; size < good.size(); ++size)
        broken << good.left(size);

    MeasuringDesk desk;
    RulerGaugeToolMoleData other;
    for (const QByteArray &record : qAsConst(broken))
        other.sendRulerGaugeToolData("unknown", record);
    other.sendRulerGaugeToolData("known", good);
    QCoreApplication::processEvents();
    QCOMPARE(desk.toolItems().size(), 1);
    broken << makeRecord(3, {300, 300, 500, 500}, 7, 30, {}); // a ruler stays one
    for (const QByteArray &record : qAsConst(broken))
        other.sendRulerGaugeToolData("known", record);
    QCoreApplication::processEvents();
    QCOMPARE(desk.toolItems().constFirst()->serializeState(), good);

    other.sendRulerGaugeToolData("known", makeRecord(1, {200, 100, 900, 120}, 7, 30, QByteArray(50, 'x')));
    QCoreApplication::processEvents();
    // Of the 50 characters 32 are kept, and the good record has no text to begin with.
    QCOMPARE(desk.toolItems().constFirst()->serializeState().size(), good.size() + 32);
}

/** Everybody drags, raises and closes tools, often without having heard of the others' last steps. */
void TestMeasuringRecords::participantsStayInStep()
{
    MeasuringDesk first(1);
    MeasuringDesk second(2);
    MeasuringDesk third(3);
    MeasuringDesk *const desks[] = {&first, &second, &third};
    const auto sorted = [](const MeasuringDesk &desk) {
        QStringList content = desk.content();
        content.sort();
        return content;
    };
    QRandomGenerator random(5);
    QElapsedTimer sinceHeard;
    sinceHeard.start();
    for (int round = 0; round < 8; ++round) {
        for (MeasuringDesk *desk : desks) {
            desk->open(RulerGaugeTool(1 + random.bounded(3)));
        }
        for (int step = 0; step < 6; ++step) {
            MeasuringDesk *desk = desks[random.bounded(3)];
            const QList<RulerGaugeToolBaseItem *> tools = desk->toolItems();
            if (tools.isEmpty())
                continue;
            RulerGaugeToolBaseItem *tool = tools[random.bounded(tools.size())];
            if (random.bounded(5) == 0) {
                desk->endUse();
                tool->requestClose();
                continue;
            }
            tool->moveBy(random.bounded(50), -random.bounded(50));
            tool->sendState();
            // On a busy machine the steps in between could take longer than any record does.
            if (random.bounded(3) == 0 || sinceHeard.hasExpired(500)) {
                QTest::qWait(random.bounded(20));
                sinceHeard.restart();
            }
        }
        // Steps may cross within a round; at its end the three have to agree before the next
        // begins.
        for (MeasuringDesk *desk : desks)
            QTRY_COMPARE(sorted(*desk), sorted(first));
    }
    QVERIFY(!first.content().isEmpty());
    // A desk that joins afterwards has to learn what is there already.
    const MeasuringDesk late(4);
    QTRY_COMPARE(sorted(late), sorted(first));
}

/** Also a click that does nothing else. */
void TestMeasuringRecords::clicksRaiseToolsForEverybody()
{
    MeasuringDesk mine(1);
    const MeasuringDesk other(2);
    mine.open(RulerTool);
    mine.open(SetSquare45Tool);
    // Pressed on the close button and let go elsewhere, the ruler does not close but comes to the
    // top, which toolItems() lists first.
    mine.drag({OnClose, OnBody});
    QCOMPARE(int(mine.toolItems().constFirst()->toolType()), int(RulerTool));
    QTRY_COMPARE(other.content(), mine.content());
}

void TestMeasuringRecords::closedToolsStayClosed()
{
    MeasuringDesk first(1);
    MeasuringDesk second(2);
    first.open(RulerTool);
    QTRY_COMPARE(second.toolItems().size(), 1);
    QTest::qWait(70); // the next step goes out at once
    second.press(OnBody);
    for (int x = 1; x < 5; ++x)
        second.move(OnBody + QPoint(x, 0));
    first.overlay->clearTools();
    // Only cleared here, it comes back with the next step of the other one.
    QTRY_COMPARE(first.toolItems().size(), 1);
    second.release(OnBody);
    RulerGaugeToolBaseItem *tool = second.toolItems().constFirst();
    const QString id = tool->uniqueId();
    const QByteArray record = tool->serializeState();
    first.endUse();
    first.toolItems().constFirst()->requestClose();
    QCOMPARE(first.toolItems().size(), 0);
    // Emitted by hand with a state from before the closing: an id that was closed here must not
    // open again.
    emit first.channel->signalRulerGaugeToolData(2, id, record); // it was on its way
    QCOMPARE(first.toolItems().size(), 0);
    // The second desk may not have heard of the closing yet and goes on sending. In the end it has
    // to lose its own tool, and the state held back must not revive the one on the first desk.
    tool->sendState();
    tool->sendState(); // this one waits
    QTRY_COMPARE(second.toolItems().size(), 0);
    QTest::qWait(100);
    QCOMPARE(first.toolItems().size(), 0);
}

void TestMeasuringRecords::participantLeavesAndComesBack()
{
    MeasuringDesk first(1);
    MeasuringDesk second(2);
    first.open(RulerTool);
    first.open(SetSquare30Tool);
    first.open(SetSquare45Tool);
    QTRY_COMPARE(second.toolItems().size(), 3);
    second.channel->setOnline(false);
    second.endUse();
    second.toolItems().at(0)->requestClose();
    second.open(RulerTool)->setPos(0, 0);
    first.toolItems().at(1)->requestClose();
    first.drag({{700, 250}, {720, 260}});
    QTest::qWait(80);
    // While apart, neither hears the other: three less the closed one makes 2, and three less one
    // plus a new ruler makes 3.
    QCOMPARE(first.toolItems().size(), 2);
    QCOMPARE(second.toolItems().size(), 3);
    second.toolItems().constFirst()->sendState();
    second.channel->setOnline(true);
    // After the return the tools of the desk that stayed online count: what the other closed,
    // opened and sent meanwhile is dropped.
    QTRY_COMPARE(first.toolItems().size(), 2);
    QTRY_COMPARE(second.content(), first.content());
}

void TestMeasuringRecords::boardsWithAPathHaveToolsOfTheirOwn()
{
    RulerGaugeToolMoleData blackboard;
    RulerGaugeToolMoleData student(nullptr, "small-1");
    RulerGaugeToolMoleData sameBoard(nullptr, "small-1");
    RulerGaugeToolMoleData neighbour(nullptr, "small-2");
    const auto heard = &RulerGaugeToolMoleData::signalRulerGaugeToolData;
    const QSignalSpy onBlackboard(&blackboard, heard), onSameBoard(&sameBoard, heard), onNeighbour(&neighbour, heard);
    student.sendRulerGaugeToolData("1-1", "ruler");
    // The silence of the other two is checked after the record has reached its own board; before
    // that it would prove nothing.
    QTRY_COMPARE(onSameBoard.size(), 1);
    QVERIFY(onBlackboard.isEmpty() && onNeighbour.isEmpty());
}

void TestMeasuringRecords::steadyDraggingSendsLittle()
{
    MeasuringDesk desk;
    RulerGaugeToolMoleData other;
    desk.open(RulerTool);
    QTest::qWait(80);
    const QSignalSpy records(&other, &RulerGaugeToolMoleData::signalRulerGaugeToolData);
    QElapsedTimer time;
    time.start();
    desk.press(OnBody);
    for (int x = 0; !time.hasExpired(500); ++x) {
        desk.move(OnBody + QPoint(x % 50, 0));
        QTest::qWait(5);
    }
    desk.release(OnBody);
    // Though moves are held back, the final state must arrive.
    QTRY_COMPARE(records.constLast().at(2).toByteArray(), desk.toolItems().constFirst()->serializeState());
    // Allows two records per 68 ms and two more: after 500 ms that is 2 + 1000 / 68, in whole
    // numbers 16, for up to 100 moves.
    QVERIFY(records.size() <= 2 + 2 * time.elapsed() / 68);
}

void TestMeasuringRecords::toolsOpenAndClose()
{
    ZelTrack::instance()->clear();
    MeasuringDesk desk(42);
    for (const RulerGaugeTool type : {RulerTool, RulerTool, SetSquare30Tool, SetSquare45Tool, RulerTool})
        QVERIFY(desk.open(type));
    // The list starts with the topmost, so the rulers are at 4, 3 and 0 in the order of opening,
    // each 20 further right and down than the one before.
    const QList<RulerGaugeToolBaseItem *> tools = desk.toolItems();
    QCOMPARE(tools.size(), 5);
    QCOMPARE(tools.at(3)->pos() - tools.at(4)->pos(), QPointF(20, 20));
    QCOMPARE(tools.at(0)->pos() - tools.at(4)->pos(), QPointF(40, 40));
    // With five tools open a sixth is refused, and closing them makes room again.
    QVERIFY(!desk.open(RulerTool));
    for (RulerGaugeToolBaseItem *tool : tools)
        tool->requestClose();
    QCOMPARE(desk.toolItems().size(), 0);
    QVERIFY(desk.open(RulerTool));

    const QVector<ZelTrack::Event> events = ZelTrack::instance()->events();
    // Five openings, five closings and the last opening; the refused one leaves no event. Index 2
    // is thus the third tool opened, and 9 the last of the five closed.
    QCOMPARE(events.size(), 11);
    QCOMPARE(events.at(2).params.value("ruler_name").toString(), QStringLiteral("30-60度三角尺"));
    QCOMPARE(events.at(2).params.value("ruler_operation").toString(), QStringLiteral("打开"));
    QVERIFY(events.at(2).params.value("ruler_id").toString().startsWith("42."));
    QCOMPARE(events.at(9).params.value("ruler_operation").toString(), QStringLiteral("关闭"));
}

void TestMeasuringRecords::toolsInUseAreNotClosed()
{
    MeasuringDesk first(1);
    MeasuringDesk second(2);
    first.open(RulerTool);
    QTRY_COMPARE(second.toolItems().size(), 1);
    second.endUse();
    first.drag({OnBody, OnBody + QPoint(5, 0)});
    QTRY_COMPARE(second.content(), first.content());
    // The first desk has not ended its use, so the close button brings a balloon tip instead of
    // closing the tool.
    second.drag({OnClose, OnClose});
    QCOMPARE(second.toolItems().size(), 1);
    QVERIFY(second.findChild<QBalloonTip *>());
    second.endUse();
    second.drag({OnClose, OnClose});
    QCOMPARE(second.toolItems().size(), 0);
    QTRY_COMPARE(first.toolItems().size(), 0);
}

void TestMeasuringRecords::voiceOpensAndCloses()
{
    MeasuringDesk desk;
    AISignals *voice = AISignals::instance();
    bool done = false;
    QString problem;
    for (const auto control : {&AISignals::controlRuler, &AISignals::controlTriRuler, &AISignals::controlIsoTriRuler}) {
        // `done` and `problem` are filled in by the receiver before emit returns, so they can be
        // checked at once.
        emit(voice->*control)(true, done, problem);
        QVERIFY(done && problem.isEmpty());
    }
    QCOMPARE(desk.toolItems().size(), 3);
    emit voice->controlTriRuler(false, done, problem);
    QCOMPARE(desk.toolItems().size(), 2);
    // With a ruler and a set square open, three of the four rulers fit below the limit of five,
    // and the last is refused.
    for (int i = 0; i < 4; ++i)
        emit voice->controlRuler(true, done, problem);
    QVERIFY(!done);
    QCOMPARE(problem, QString("ID_VoiceAI_RulerFailID_comma1ID_RulerGaugeToolScene_UpProportionToolsCanOpend"));
    emit voice->controlRuler(false, done, problem);
    // Closing by voice takes the four rulers together and leaves the set square.
    QCOMPARE(desk.toolItems().size(), 1);
}

void TestMeasuringRecords::visibleRectFollowsTheClassroom()
{
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *ruler = desk.open(RulerTool);
    desk.overlay->resize(1920, 1080);
    desk.overlay->resetVisibleRect();
    QCOMPARE(desk.overlay->sceneRect(), QRectF(0, 0, 1280, 720));
    QCOMPARE(desk.overlay->transform(), QTransform::fromScale(1.5, 1.5));
    // Without a width no useful scale can be worked out, so the visible part has to stay as it
    // was.
    desk.overlay->resize(0, 1080);
    desk.overlay->resetVisibleRect();
    QCOMPARE(desk.overlay->sceneRect(), QRectF(0, 0, 1280, 720));
    ruler->setPos(1000, 570);
    // A Model that exists is enough to shorten the visible height from 720 to 590. The ruler at
    // 570 would reach down to 690, so it is moved up to 448.
    const Model classroom;
    desk.overlay->resize(1920, 1080);
    desk.overlay->resetVisibleRect();
    QCOMPARE(desk.overlay->sceneRect(), QRectF(0, 0, 1280, 590));
    QCOMPARE(ruler->pos(), QPointF(1000, 590 - 142));
}

QTEST_MAIN(TestMeasuringRecords)
#include "tst_measuringrecords.moc"
