/*
 * Works compasses and a protractor with the pointer on a MeasuringDesk and checks three things:
 * where the tool and its parts stand, what serializeState() gives, and the requests that the board
 * notes as text in `calls`. Records are put together byte by byte here. Some are applied to a tool
 * directly; others go through a second RulerGaugeToolMoleData, as from another participant, and
 * then have to be waited for. Angles in around() and in the arcs run counter-clockwise, an item's
 * rotation clockwise, which is why several checks subtract one from the other.
 */
#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "measuringdesk.h"

#include <QtMath>
#include <QtTest>

#include <cmath>
#include <limits>

namespace {

// New compasses stand with the needle at 609,494; a new protractor has its centre at 640,457 and a radius of 250.
constexpr QPointF Needle(609, 494);
constexpr QPointF OnLegButton(640, 371);
constexpr QPointF Center(640, 457);

// Scene y grows downwards, so the sine is subtracted and angles run counter-clockwise, as with
// QLineF::angle(). For example, 90 degrees at radius 250 around 640,457 gives 640,207.
QPointF around(QPointF center, double radius, double degrees)
{
    return center + QPointF(std::cos(qDegreesToRadians(degrees)), -std::sin(qDegreesToRadians(degrees))) * radius;
}

// The value's bytes are copied in the machine's own order without padding. T decides how many
// there are, so the type of an argument is part of the format: a plain 1 is written as an int, not
// as a single byte.
template <typename T>
void append(QByteArray &record, T value)
{
    record.append(reinterpret_cast<const char *>(&value), sizeof value);
}

// The head takes 47 bytes here: type at 0, a 1 at 1, four doubles from 2 on, an int at 34, the
// rotation at 38, and at 46 the zero byte that closes an empty text. Tests reach into records by
// these offsets, and what a kind of tool adds starts at 47 only as long as the text is empty.
QByteArray makeRecord(quint8 type, QPointF place, double width, double height, double rotation)
{
    QByteArray record;
    append(record, type);
    append(record, quint8(1));
    for (const double number : {place.x(), place.y(), width, height})
        append(record, number);
    append(record, 1);
    append(record, rotation);
    return record + '\0';
}

// Adds the radius at 47 and the lock at 55, the last byte. The place is that of the needle, and
// width and height are 0.
QByteArray compasses(QPointF needle, double radius, double rotation = 0, bool isLocked = false)
{
    QByteArray record = makeRecord(CompassesTool, needle, 0, 0, rotation);
    append(record, radius);
    append(record, quint8(isLocked));
    return record;
}

// Both arms are stored as 360 minus their angle, the second before the first: arms at 100 and 30
// become 330 and then 260. Width is the diameter, height the radius.
QByteArray protractor(QPointF center, double radius, double first = 0, double second = 0, double rotation = 0)
{
    QByteArray record = makeRecord(ProtractorTool, center, 2 * radius, radius, rotation);
    append(record, 360 - second);
    append(record, 360 - first);
    return record;
}

} // namespace

/** Compasses and protractor over a board, from the pointer in the window to what the board is asked to draw. */
class TestCompassesProtractor : public QObject
{
    Q_OBJECT

private slots:
    void legsFollowThePointer_data();
    void legsFollowThePointer();
    void pencilDrawsArcs_data();
    void pencilDrawsArcs();
    void padlock();
    void everyPaintedPlaceAnswers();
    void protractorDrawsOutside_data();
    void protractorDrawsOutside();
    void armsShowTheirAngle();
    void protractorIsTurnedAndResized();
    void othersEndAStrokeOnlyWhenItMustEnd_data();
    void othersEndAStrokeOnlyWhenItMustEnd();
    void brokenRecordsChangeNothing();
};

void TestCompassesProtractor::legsFollowThePointer_data()
{
    QTest::addColumn<double>("radius");
    QTest::addColumn<double>("rotation");
    QTest::newRow("closed") << 0.0 << 0.0;
    QTest::newRow("closed, turned") << 0.0 << 130.0;
    QTest::newRow("half open, turned") << 300.0 << 100.0;
    QTest::newRow("wide open") << 550.0 << 0.0;
}

/** The needle stays where it is, and the button that was grabbed under the pointer. */
void TestCompassesProtractor::legsFollowThePointer()
{
    QFETCH(double, radius);
    QFETCH(double, rotation);
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *tool = desk.open(CompassesTool);
    const auto needlePlace = [tool] { return tool->mapToScene(tool->transformOriginPoint()); };
    QCOMPARE(needlePlace(), Needle);
    const QGraphicsItem *button = desk.overlay->itemAt(OnLegButton.toPoint());
    const auto buttonPlace = [button] { return button->mapToScene(button->boundingRect().center()); };
    const QPointF needle(640, 300);
    QByteArray record = compasses(needle, radius, rotation);
    tool->applyState(record);

    const QLineF start(needle, buttonPlace());
    desk.press(start.p2().toPoint());
    double length = start.length();
    double angle = start.angle();
    // Each pair is a distance to reach and a turn to add. The second goes from 200 to 420 while
    // turning by -80, so after 20 of its 40 steps the pointer is 310 away and has turned by -40.
    for (const auto &[nextLength, turn] : {std::pair(200.0, 30.0), std::pair(420.0, -80.0), std::pair(150.0, 250.0)}) {
        const int steps = 40;
        for (int i = 1; i <= steps; ++i) {
            const QPoint pointer =
                around(needle, length + (nextLength - length) * i / steps, angle + turn * i / steps).toPoint();
            desk.move(pointer);
            QVERIFY((needlePlace() - needle).manhattanLength() < 0.01);
            QVERIFY2((buttonPlace() - pointer).manhattanLength() < 2, qPrintable(QString::number(i)));
        }
        length = nextLength;
        angle += turn;
    }
    // Dragging opens the legs to a radius of 550 and no further, though the pointer goes 600 away
    // from the needle.
    const QPoint outside = around(needle, 600, angle).toPoint();
    desk.move(outside);
    desk.release(outside);
    double opened = 0;
    // The radius follows the head with its empty text, as in compasses(). It is copied because a
    // double at offset 47 need not be aligned.
    memcpy(&opened, tool->serializeState().constData() + 47, sizeof opened);
    QVERIFY2(qAbs(opened - 550) < 0.1, qPrintable(QString::number(opened)));
}

void TestCompassesProtractor::pencilDrawsArcs_data()
{
    QTest::addColumn<double>("scale");
    QTest::addColumn<int>("rotation");
    QTest::addColumn<int>("sweep");
    QTest::addColumn<QString>("end");
    // The sweep decides how a stroke ends: 90 and -350 stay below a full turn and finish an arc,
    // 370 goes beyond it and finishes a circle.
    for (const auto &[scale, rotation] : {std::pair(0.8, 0), std::pair(1.5, 100), std::pair(2.25, 40)}) {
        QTest::addRow("a quarter at %g", scale) << scale << rotation << 90 << "finish arc";
        QTest::addRow("nearly all at %g", scale) << scale << rotation << -350 << "finish arc";
        QTest::addRow("once round at %g", scale) << scale << rotation << 370 << "finish circle";
    }
}

void TestCompassesProtractor::pencilDrawsArcs()
{
    QFETCH(double, scale);
    QFETCH(int, rotation);
    QFETCH(int, sweep);
    QFETCH(QString, end);
    MeasuringDesk desk(1, scale);
    RulerGaugeToolMoleData other;
    const QPointF needle(640, 300);
    other.sendRulerGaugeToolData("compasses", compasses(needle, 200, rotation));
    QTRY_COMPARE(desk.toolItems().size(), 1);
    const RulerGaugeToolBaseItem *tool = desk.toolItems().constFirst();
    // A point on the pencil, just above its tip
    const QPointF grip = tool->mapToScene(tool->transformOriginPoint() + QPointF(196, -40));
    const QLineF arm(needle, grip);
    const auto at = [&](int degrees) {
        return (around(needle, arm.length(), arm.angle() + degrees) * scale).toPoint();
    };
    desk.press(at(0));
    const int steps = 40;
    for (int i = 1; i <= steps; ++i)
        desk.move(at(sweep * i / steps));
    desk.release(at(sweep));

    const QStringList calls = desk.board->calls;
    // One request for the press, one for each of the 40 moves and one for the release, so the last
    // move is at index 40.
    QCOMPARE(calls.size(), steps + 2);
    const int start = (360 - rotation) % 360;
    const QPoint center = (needle * scale).toPoint();
    QCOMPARE(calls.constFirst(),
             QStringLiteral("arc %1,%2 r%3 %4 %4").arg(center.x()).arg(center.y()).arg(200 * scale).arg(start));
    // A tool turned by 100 starts at 260, and from there angles go on past a full turn: a sweep of
    // 370 ends near 630, one of -350 near -90.
    QVERIFY(qAbs(calls.at(steps).section(' ', 1).toInt() - start - sweep) <= 1);
    QCOMPARE(calls.constLast(), end);
    // Drawing counter-clockwise lowers the rotation by the sweep. The remainder ignores whole
    // turns; the next check keeps the value itself from growing with each round.
    QVERIFY(qAbs(std::remainder(tool->rotation() - rotation + sweep, 360)) < 1);
    QVERIFY(qAbs(tool->rotation()) <= 360);
}

void TestCompassesProtractor::padlock()
{
    MeasuringDesk desk;
    const RulerGaugeToolBaseItem *tool = desk.open(CompassesTool);
    desk.drag({OnLegButton.toPoint(), OnLegButton.toPoint() + QPoint(100, 0)});
    const QRectF opened = tool->rect();
    QVERIFY(opened.width() > 150);
    // The hinge stands in the middle of the head, 89 below the upper edge.
    const double hinge = 27 * std::cos(std::asin((opened.width() - 100) / 618)) + (opened.width() - 110) / 2;
    // The hinge moves with the width. At 409, for example, the arcsine of 309 / 618 is 30 degrees,
    // which gives 27 * 0.866 + 149.5, or about 172.9.
    const QPoint onPadlock = tool->mapToScene(hinge, 89).toPoint();
    desk.drag({onPadlock, onPadlock + QPoint(60, 200)}); // not released there
    const auto isLocked = [&] { return desk.content().constFirst().endsWith("01"); };
    QVERIFY(!isLocked());
    desk.drag({onPadlock, onPadlock});
    QVERIFY(isLocked());
    const double rotation = tool->rotation();
    desk.drag({OnLegButton.toPoint() + QPoint(100, 0), OnLegButton.toPoint() + QPoint(140, 60)});
    // Locked legs keep their opening, while the same drag still turns the tool.
    QCOMPARE(tool->rect(), opened);
    QVERIFY(qAbs(tool->rotation() - rotation) > 5);
    QCOMPARE(desk.board->calls, QStringList());
}

/** The arms beyond the curved edge are too thin to be taken hold of; what lies beside the tool is the board's. */
void TestCompassesProtractor::everyPaintedPlaceAnswers()
{
    MeasuringDesk desk;
    const std::pair<QByteArray, QPoint> cases[] = {
        {compasses({500, 400}, 0), {465, 300}},
        {compasses({500, 400}, 300, 40), {645, 460}}, // between the legs
        {protractor({640, 400}, 250, 100, 30), {440, 150}},
        {protractor({640, 400}, 250, 100, 30, 40), {614, 431}},
    };
    for (auto [record, beside] : cases) {
        desk.overlay->clearTools();
        desk.open(RulerGaugeTool(record.at(0)))->applyState(record);
        const QImage picture = desk.picture(Qt::transparent);
        const auto isPainted = [&picture](int x, int y) { return qAlpha(picture.pixel(x, y)) > 0; };
        int painted = 0;
        for (int x = 3; x < picture.width() - 3; x += 10) {
            for (int y = 3; y < picture.height() - 3; y += 10) {
                // A point counts if the pixels three to its left, right, above and below are
                // painted as well, which leaves out edges and thin lines. Starting at 3 keeps
                // these neighbours inside the picture.
                if (!isPainted(x - 3, y) || !isPainted(x + 3, y) || !isPainted(x, y - 3) || !isPainted(x, y + 3))
                    continue;
                ++painted;
                QVERIFY2(desk.overlay->itemAt(x, y), qPrintable(QStringLiteral("%1, %2").arg(x).arg(y)));
            }
        }
        QVERIFY(painted > 100);
        QVERIFY(!desk.overlay->itemAt(beside));
    }
}

void TestCompassesProtractor::protractorDrawsOutside_data()
{
    QTest::addColumn<double>("scale");
    QTest::addColumn<int>("rotation");
    for (const double scale : {0.8, 1.5}) {
        for (const int rotation : {0, 40})
            QTest::addRow("at %g, turned by %d", scale, rotation) << scale << rotation;
    }
}

void TestCompassesProtractor::protractorDrawsOutside()
{
    QFETCH(double, scale);
    QFETCH(int, rotation);
    MeasuringDesk desk(1, scale);
    // Half of this width is added to the radius, so that the line lies outside the edge: 250 + 10
    // is 260, which is 390 in the window at a scale of 1.5.
    desk.board->lineWidth = 20;
    RulerGaugeToolBaseItem *tool = desk.open(ProtractorTool);
    tool->setRotation(rotation);
    const auto at = [&](double degrees) { return (around(Center, 250, degrees - rotation) * scale).toPoint(); };
    desk.drag({at(60), at(90), at(80)});
    const QPoint center = (Center * scale).toPoint();
    const QStringList calls = desk.board->calls;
    QCOMPARE(calls.size(), 4);
    QVERIFY(calls[0].startsWith(QStringLiteral("arc %1,").arg(center.x())));
    QVERIFY2(calls[0].contains(QStringLiteral(" r%1 ").arg(qRound(260 * scale))), qPrintable(calls[0]));
    QVERIFY(qAbs(calls[2].section(' ', 1).toInt() - 80 + rotation) <= 1);
    QCOMPARE(calls[3], QString("finish arc"));
    // The arc went from 60 to 90 and back to 80; the text keeps the 30 that had been reached, not
    // the 20 between start and end.
    QVERIFY(tool->serializeState().contains("30°"));

    desk.board->calls.clear();
    // Now along the straight edge. In the tool's own coordinates the centre is at 342,342, and x
    // counts from there.
    const auto onEdge = [&](double x) { return desk.overlay->mapFromScene(tool->mapToScene(342 + x, 350)); };
    desk.drag({onEdge(-60), onEdge(60)});
    QCOMPARE(desk.board->calls.size(), 3);
    // The line starts half its width below the centre, not at the 350 where the pointer is.
    const QPoint start = desk.overlay->mapFromScene(tool->mapToScene(342 - 60, 342 + 10));
    const QStringList place = desk.board->calls[0].section(' ', 1).split(',');
    QVERIFY((QPoint(place[0].toInt(), place[1].toInt()) - start).manhattanLength() <= 2);
    // From -60 to 60 are 120 units, so 60 of them make a centimetre.
    QVERIFY(tool->serializeState().contains("2.0cm"));
}

void TestCompassesProtractor::armsShowTheirAngle()
{
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *tool = desk.open(ProtractorTool);
    const auto marker = [](double degrees) { return around(Center, 324, degrees).toPoint(); };
    // Both arms lie at 0 at first. This drag takes one of them to 75, and the next finds the other
    // still there.
    desk.drag({marker(0), marker(75)});
    desk.drag({marker(0), marker(30)});
    const auto arms = [tool] {
        double angles[2];
        const QByteArray record = tool->serializeState();
        // The last 16 bytes hold the second arm before the first, as in protractor(), so the order
        // is turned round again below.
        memcpy(angles, record.constData() + record.size() - 16, 16);
        return QPoint(qRound(360 - angles[1]), qRound(360 - angles[0]));
    };
    QCOMPARE(arms(), QPoint(75, 30));
    desk.drag({marker(75), Center.toPoint() + QPoint(-200, 60)}); // below the edge the nearer end counts
    desk.drag({marker(30), Center.toPoint() + QPoint(200, 60)});
    QCOMPARE(arms(), QPoint(180, 0));
    QCOMPARE(desk.board->calls, QStringList());
}

void TestCompassesProtractor::protractorIsTurnedAndResized()
{
    MeasuringDesk desk;
    RulerGaugeToolBaseItem *tool = desk.open(ProtractorTool);
    const QPoint onResize = tool->mapToScene(342, 228).toPoint();
    const auto center = [tool] { return tool->mapToScene(tool->rect().width() / 2, tool->rect().height() - 18); };
    desk.press(onResize);
    // Each pair is a distance up from where the press was, not from the last move, and the height
    // expected. From 360, 20 more gives 380; 300 up would give 660 but stops at 540, and 300 down
    // stops at 350.
    for (const auto &[way, height] : {std::pair(20, 380.0), std::pair(300, 540.0), std::pair(-300, 350.0)}) {
        desk.move(onResize - QPoint(0, way));
        QCOMPARE(tool->rect().height(), height);
        QCOMPARE(center(), Center);
    }
    desk.release(onResize);
    const QPointF onRotate = tool->mapToScene(tool->rect().width() - 234, tool->rect().height() - 50);
    const QLineF arm(Center, onRotate);
    desk.drag({onRotate.toPoint(), around(Center, arm.length(), arm.angle() + 90).toPoint()});
    // A quarter counter-clockwise is a rotation of -90 or 270; the remainder accepts both.
    QVERIFY(qAbs(std::remainder(tool->rotation() + 90, 360)) < 0.6);
    QCOMPARE(center(), Center);
    // The text starts at 46, and its degree sign takes two bytes in UTF-8, which makes four in
    // all.
    const QByteArray label = tool->serializeState().mid(46, 4);
    QCOMPARE(label, QByteArray("90°"));
}

void TestCompassesProtractor::othersEndAStrokeOnlyWhenItMustEnd_data()
{
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QByteArray>("during");
    QTest::addColumn<QPointF>("press");
    QTest::addColumn<bool>("ends");
    const QPointF needle(640, 300);
    const QPointF onPencil = needle + QPointF(196, -40);
    const QByteArray legs = compasses(needle, 200, -0.5);
    // -0.5 and 359.5 are the same direction, so the lock is the one thing that differs and the
    // stroke goes on. Likewise 360 equals 0 for the arm below.
    QTest::newRow("padlock") << legs << compasses(needle, 200, 359.5, true) << onPencil << false;
    QTest::newRow("moved") << legs << compasses(needle + QPointF(0, 5), 200) << onPencil << true;
    QTest::newRow("opened") << legs << compasses(needle, 250) << onPencil << true;
    const QPointF onArc = around(Center, 250, 90);
    const QByteArray disc = protractor(Center, 250);
    QTest::newRow("arm") << disc << protractor(Center, 250, 40, 0, 360) << onArc << false;
    QTest::newRow("larger") << disc << protractor(Center, 260) << onArc << true;
    QTest::newRow("turned") << disc << protractor(Center, 250, 0, 0, 10) << onArc << true;
}

void TestCompassesProtractor::othersEndAStrokeOnlyWhenItMustEnd()
{
    QFETCH(QByteArray, before);
    QFETCH(QByteArray, during);
    QFETCH(QPointF, press);
    QFETCH(bool, ends);
    MeasuringDesk desk;
    RulerGaugeToolMoleData other;
    other.sendRulerGaugeToolData("tool", before);
    QTRY_COMPARE(desk.toolItems().size(), 1);
    desk.press(press.toPoint());
    QCOMPARE(desk.board->calls.size(), 1);
    emit desk.channel->signalRulerGaugeToolData(2, "tool", during);
    QCOMPARE(desk.board->calls.mid(1), ends ? QStringList{"finish"} : QStringList());
    desk.release(press.toPoint());
    // Two calls in either case: the release ends a stroke that is still open and asks for nothing
    // if the record has ended it.
    QCOMPARE(desk.board->calls.size(), 2);
}

void TestCompassesProtractor::brokenRecordsChangeNothing()
{
    constexpr double Nan = std::numeric_limits<double>::quiet_NaN();
    MeasuringDesk desk;
    RulerGaugeToolMoleData other;
    const QByteArray legs = compasses({300, 400}, 200, 30, true);
    const QByteArray disc = protractor({640, 450}, 300, 100, 20, 30);
    other.sendRulerGaugeToolData("a", legs);
    other.sendRulerGaugeToolData("b", disc);
    QTRY_COMPARE(desk.toolItems().size(), 2);
    const QStringList content = desk.content();
    QCOMPARE(content.filter(legs.toHex()).size(), 1);
    QCOMPARE(content.filter(disc.toHex()).size(), 1);
    for (int size = 1; size < legs.size(); ++size)
        other.sendRulerGaugeToolData("a", legs.left(size));
    for (int size = 1; size < disc.size(); ++size)
        other.sendRulerGaugeToolData("b", disc.left(size));
    for (const double radius : {-1.0, 619.0, Nan})
        other.sendRulerGaugeToolData("a", compasses({300, 400}, radius));
    for (const double radius : {100.0, 900.0, Nan})
        other.sendRulerGaugeToolData("b", protractor({640, 450}, radius));
    other.sendRulerGaugeToolData("b", protractor({640, 450}, 300, Nan));
    QCoreApplication::processEvents();
    QCOMPARE(desk.content(), content);
    // 618 is next to the refused 619; with legs this wide the overlay must still give a picture at
    // the end.
    other.sendRulerGaugeToolData("a", compasses({300, 400}, 618, 0));
    QByteArray tooHigh = protractor({640, 450}, 300, 200, -20);
    const double height = 900;
    // Offset 26 is the height. It is set to 900 yet has to come out as 300, half the width, and
    // arms at 200 and -20 come out at 180 and 0.
    tooHigh.replace(26, sizeof height, reinterpret_cast<const char *>(&height), sizeof height);
    other.sendRulerGaugeToolData("b", tooHigh); // the diameter counts, and arms are held inside
    QCoreApplication::processEvents();
    QCOMPARE(desk.content().filter(protractor({640, 450}, 300, 180, 0).toHex()).size(), 1);
    QVERIFY(!desk.overlay->grab().isNull());
}

QTEST_MAIN(TestCompassesProtractor)
#include "tst_compassesprotractor.moc"
