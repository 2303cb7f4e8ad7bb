/*
 * Checks the arithmetic that turns a dragged handle or a pinch factor into new points, with plain
 * coordinates and no board. A calculator first gets the old shape through start or startScale and
 * is then asked for the new one through drag or scale. Results are pairs of points, or a list for
 * the triangle, and are held against expected numbers. A refused drag can return the result of the
 * drag before it, so drags that belong together have to use the same calculator object.
 */
#include "zelx/sizecalculators.h"

#include <QTransform>
#include <QtTest>

#include <limits>

namespace {

using Pair = QPair<QPointF, QPointF>;

Pair pair(double x1, double y1, double x2, double y2)
{
    return Pair(QPointF(x1, y1), QPointF(x2, y2));
}

// An absolute distance also works where zero is expected. A coordinate that is not a number fails,
// because its comparison with the limit is false.
bool isNear(const QPointF &a, const QPointF &b)
{
    return QLineF(a, b).length() < 1e-6;
}

// On failure QVERIFY2 leaves this function, not the test that called it, so later lines of that
// test may still run.
void compare(const Pair &actual, const Pair &expected)
{
    QString message;
    QDebug(&message) << actual << "instead of" << expected;
    QVERIFY2(isNear(actual.first, expected.first) && isNear(actual.second, expected.second), qPrintable(message));
}

// The extra parameter is optional because the sticker's drag takes no keepAspect. The calculator
// can't be const, as drag may remember its last result.
template <typename Calculator, typename... KeepAspect>
Pair drag(Calculator &calculator, QPointF pointer, KeepAspect... keepAspect)
{
    Pair result;
    calculator.drag(pointer, result.first, result.second, keepAspect...);
    return result;
}

template <typename Calculator>
Pair scaled(const Calculator &calculator, double factor)
{
    Pair result;
    calculator.scale(factor, result.first, result.second);
    return result;
}

QTransform turnedAboutItsCentre(const QRectF &box, double rotation)
{
    const QPointF centre = box.center();
    return QTransform().translate(centre.x(), centre.y()).rotate(rotation).translate(-centre.x(), -centre.y());
}

/** A box whose frame lies right around it. */
BoxSizeCalculator startedBox(const QRectF &box, int handle, double rotation = 0, double frameGap = 0)
{
    // The frame is the upright rectangle around the turned box. At 90 degrees the box (0, 0, 100,
    // 50) gets the frame (25, -25, 50, 100), while the corners are passed on in their turned
    // places.
    const QTransform turn = turnedAboutItsCentre(box, rotation);
    const QRectF frame = turn.mapRect(box).adjusted(-frameGap, -frameGap, frameGap, frameGap);
    BoxSizeCalculator calculator;
    calculator.start(frame, handle, turn.map(box.topLeft()), turn.map(box.bottomRight()), rotation,
                     turn.map(box.bottomLeft()), turn.map(box.topRight()), QRectF());
    return calculator;
}

} // namespace

Q_DECLARE_METATYPE(Pair)

class TestSizeCalculators : public QObject
{
    Q_OBJECT

private slots:
    // Handles run clockwise from 1 at the top left to 8 at the left edge. In proportion, the
    // larger of the two factors wins: the first row asks for 150 / 100 = 1.5 in width and 50 / 50
    // = 1 in height, so the box becomes 150 by 75.
    void boxHandle_data()
    {
        QTest::addColumn<int>("handle");
        QTest::addColumn<QPointF>("pointer");
        QTest::addColumn<bool>("keepAspect");
        QTest::addColumn<Pair>("expected");

        // The box is (0, 0, 100, 50).
        QTest::newRow("corner in proportion") << 5 << QPointF(150, 50) << true << pair(0, 0, 150, 75);
        QTest::newRow("free corner") << 5 << QPointF(150, 50) << false << pair(0, 0, 150, 50);
        QTest::newRow("too small") << 1 << QPointF(90, 20) << false << pair(0, 0, 100, 50);
        // The pointer leaves 10 of 100 in width but 30 of 50 in height. The larger share, 0.6,
        // gives 60 by 30, measured from the fixed corner at (100, 50).
        QTest::newRow("moved onto the diagonal") << 1 << QPointF(90, 20) << true << pair(40, 20, 100, 50);
        QTest::newRow("smallest width") << 3 << QPointF(16, -10) << false << pair(0, -10, 16, 50);
        QTest::newRow("below the smallest width") << 3 << QPointF(15.9, -10) << false << pair(0, 0, 100, 50);
        QTest::newRow("beyond the fixed corner") << 7 << QPointF(150, 80) << false << pair(0, 0, 100, 50);
        QTest::newRow("not a number") << 7 << QPointF(qQNaN(), 80) << true << pair(0, 0, 100, 50);
        QTest::newRow("top edge") << 2 << QPointF(10, -30) << false << pair(0, -30, 100, 50);
        // An edge stops at the opposite edge, even at height 0, whereas a corner that would go
        // below 16 or past the fixed corner is refused and the box stays as it was.
        QTest::newRow("top edge below the bottom") << 2 << QPointF(10, 70) << false << pair(0, 50, 100, 50);
        // The first point carries the dragged side, so for the right and bottom edges the two
        // points are no longer top left and bottom right.
        QTest::newRow("right edge") << 4 << QPointF(130, 0) << false << pair(130, 0, 0, 50);
        QTest::newRow("bottom edge") << 6 << QPointF(0, 60) << false << pair(0, 60, 100, 0);
        QTest::newRow("left edge") << 8 << QPointF(-20, 0) << false << pair(-20, 0, 100, 50);
        QTest::newRow("edge without a move") << 8 << QPointF(0, 25) << false << pair(0, 0, 100, 50);
    }

    void boxHandle()
    {
        QFETCH(int, handle);
        QFETCH(QPointF, pointer);
        QFETCH(bool, keepAspect);
        QFETCH(Pair, expected);
        BoxSizeCalculator calculator = startedBox(QRectF(0, 0, 100, 50), handle);
        compare(drag(calculator, pointer, keepAspect), expected);
    }

    void refusedCornerRepeatsTheLastResult()
    {
        BoxSizeCalculator calculator = startedBox(QRectF(0, 0, 100, 50), HandleBottomRight, 0, 3);
        // The frame is 3 units outside the box, and so is the pointer.
        compare(drag(calculator, QPointF(203, 53), false), pair(0, 0, 200, 50));
        // This would make the width -10 - 3 = -13. The refusal gives back the 200 units of the
        // drag before, not the 100 units from the start.
        compare(drag(calculator, QPointF(-10, 53), false), pair(0, 0, 200, 50));
    }

    void turnedBoxFollowsItsCorner_data()
    {
        QTest::addColumn<double>("rotation");
        for (double rotation :
             {0.0, 30.0, 90.0, 135.0, 180.0, 225.0, 300.0, 370.0, -30.0, -90.0, -100.0, -180.0, -350.0})
            QTest::newRow(qPrintable(QString::number(rotation))) << rotation;
    }

    void turnedBoxFollowsItsCorner()
    {
        QFETCH(double, rotation);
        const QRectF box(0, 0, 100, 50);
        BoxSizeCalculator calculator = startedBox(box, HandleBottomRight, rotation);
        QTransform turn;
        turn.rotate(rotation);
        const QSizeF frame = turn.mapRect(box).size();
        // The pointer starts at the corner of the upright frame, not at the turned corner of the
        // box. Moving it out by one whole frame size doubles its distance from the opposite frame
        // corner, so the box has to double as well.
        const QPointF corner = box.center() + QPointF(frame.width(), frame.height()) / 2;

        const Pair still = drag(calculator, corner, true);
        compare(still, pair(0, 0, 100, 50));
        const QPointF outwards = corner + QPointF(frame.width(), frame.height());
        const Pair doubled = drag(calculator, outwards, true);
        QVERIFY(isNear(doubled.second - doubled.first, QPointF(200, 100)));
    }

    void turnedBoxFollowsItsEdge_data()
    {
        QTest::addColumn<int>("handle");
        for (int handle : {HandleTop, HandleRight, HandleBottom, HandleLeft})
            QTest::addRow("handle %d", handle) << handle;
    }

    void turnedBoxFollowsItsEdge()
    {
        QFETCH(int, handle);
        const bool vertical = handle == HandleTop || handle == HandleBottom;
        const QPointF outwards(handle == HandleRight  ? 30
                               : handle == HandleLeft ? -30
                                                      : 0,
                               handle == HandleBottom ? 30
                               : handle == HandleTop  ? -30
                                                      : 0);
        const QRectF box(0, 0, 100, 50);
        for (int rotation = 10; rotation < 360; rotation += 20) {
            BoxSizeCalculator calculator = startedBox(box, handle, rotation);
            const QRectF frame = turnedAboutItsCentre(box, rotation).mapRect(box);
            const QPointF corner = outwards.x() + outwards.y() < 0 ? frame.topLeft() : frame.bottomRight();
            const QPointF pointer = corner + outwards;
            Pair result = drag(calculator, pointer, true);
            // drag answers in the coordinates of the unturned box, so the result has to be turned
            // before it can be held against the pointer. Just the direction in which the edge
            // moves is compared.
            turnPair(result.first, result.second, rotation);
            const QPointF miss = result.first - pointer;
            QVERIFY2(qAbs(vertical ? miss.y() : miss.x()) < 1e-6, qPrintable(QString::number(rotation)));
        }
    }

    // A corner allows for half the pen width, so the pointer at (202, 102) gives (200, 100), while
    // an edge takes the pointer as it is. Edges stop one pen width short of the other end: 50 - 4
    // = 46 for the top and 0 + 4 = 4 for the right.
    void lineHandle_data()
    {
        QTest::addColumn<int>("handle");
        QTest::addColumn<QPointF>("pointer");
        QTest::addColumn<Pair>("expected");

        // From (100, 50) to (0, 0), pen width 4.
        QTest::newRow("corner") << 5 << QPointF(202, 102) << pair(200, 100, 0, 0);
        QTest::newRow("corner too near") << 5 << QPointF(5, 5) << pair(100, 50, 0, 0);
        QTest::newRow("top edge") << 2 << QPointF(0, -50) << pair(100, 50, 0, -50);
        QTest::newRow("top edge stops") << 2 << QPointF(0, 90) << pair(100, 50, 0, 46);
        QTest::newRow("right edge stops") << 4 << QPointF(-9, 0) << pair(4, 50, 0, 0);
        QTest::newRow("left edge") << 8 << QPointF(50, 0) << pair(100, 50, 50, 0);
    }

    void lineHandle()
    {
        QFETCH(int, handle);
        QFETCH(QPointF, pointer);
        QFETCH(Pair, expected);
        LineSizeCalculator calculator;
        const QRectF frame(-2, -2, 104, 54);
        calculator.start(frame, 4, handle, QPointF(100, 50), QPointF(0, 0), 0);
        compare(drag(calculator, pointer, true), expected);
    }

    // A height of 0 leaves nothing to divide by when a factor is sought, and at height 3 the
    // pointer is already past the bottom. Both lines have to come back unchanged.
    void flatLineStaysFinite()
    {
        for (double height : {0.0, 3.0}) {
            LineSizeCalculator calculator;
            const QRectF frame(0, 0, 100, height);
            calculator.start(frame, 0, HandleTop, QPointF(0, 0), QPointF(100, height), 0);
            compare(drag(calculator, QPointF(50, 40), true), pair(0, 0, 100, height));
        }
    }

    void triangle()
    {
        const QVector<QPointF> vertices{QPointF(0, 0), QPointF(60, 0), QPointF(0, 30)};
        TriangleSizeCalculator calculator;
        const QRectF frame(-1, -1, 62, 32);
        calculator.start(frame, 2, HandleBottomRight, vertices);
        const QVector<QPointF> doubled{QPointF(0, 0), QPointF(120, 0), QPointF(0, 60)};
        QCOMPARE(calculator.drag(QPointF(121, 31)), doubled);
        // Without the half pen width this would be 8 by 3, which is refused, so the doubled
        // triangle is returned again.
        QCOMPARE(calculator.drag(QPointF(9, 4)), doubled);

        calculator.startScale(vertices);
        // Scaling starts from the old vertices, not from the doubled ones. The factor 0.1 is held
        // at a third, which makes 60 by 30 into 20 by 10 around the centre (30, 15).
        QCOMPARE(calculator.scale(0.1), QVector<QPointF>({QPointF(20, 10), QPointF(40, 10), QPointF(20, 20)}));
    }

    void stickerStopsAtItsSmallestSize()
    {
        TaskGoodSizeCalculator calculator;
        const auto start = [&calculator](int handle) {
            calculator.start(QRectF(0, 0, 100, 100), handle, QPointF(0, 0), QPointF(100, 100), QPointF(0, 100),
                             QPointF(100, 0));
        };
        start(HandleTopLeft);
        // Unlike the box, the sticker doesn't refuse a pointer beyond the fixed corner but stops
        // at 16 units: 100 - 16 = 84.
        compare(drag(calculator, QPointF(150, 150)), pair(84, 84, 100, 100));
        start(HandleBottom);
        compare(drag(calculator, QPointF(50, 120)), pair(0, 120, 100, 0));
    }

    void pinch_data()
    {
        QTest::addColumn<bool>("isLine");
        QTest::addColumn<Pair>("before");
        QTest::addColumn<double>("factor");
        QTest::addColumn<Pair>("after");

        const Pair box = pair(0, 0, 100, 50);
        const Pair line = pair(0, 0, 40, 20);
        const double infinity = std::numeric_limits<double>::infinity();
        QTest::newRow("box") << false << box << 2.0 << pair(-50, -25, 150, 75);
        // The shorter side stops at 16, so the factor is held at 16 / 50 = 0.32 and the width
        // becomes 32 around the centre. A negative factor ends at the same size.
        QTest::newRow("smallest box") << false << box << 0.1 << pair(34, 17, 66, 33);
        QTest::newRow("negative factor") << false << box << -3.0 << pair(34, 17, 66, 33);
        QTest::newRow("infinite factor") << false << box << infinity << box;
        QTest::newRow("corners in either order") << false << pair(100, 50, 0, 0) << 1.0 << box;
        QTest::newRow("thin box keeps its shape") << false << pair(0, 0, 300, 1) << 1.0 << pair(0, 0, 300, 1);
        const Pair rounded = pair(0, 0, 200, 15.9996);
        // A height of 15.9996 is close enough to 16 to count as the smallest size already. The box
        // is therefore not shrunk but grows by 16 / 15.9996, which adds 0.005 to the width.
        QTest::newRow("box pinched before") << false << rounded << 0.1 << pair(-0.0025, -0.0002, 200.0025, 15.9998);
        // With a height far below 16 the longer side sets the limit instead: 16 / 320 = 0.05, so
        // the height becomes 0.05. If both sides are below 16, as in the next row, nothing
        // shrinks.
        QTest::newRow("thin box shrinks") << false << pair(0, 0, 320, 1) << 0.01 << pair(152, 0.475, 168, 0.525);
        QTest::newRow("tiny box doesn't shrink") << false << pair(0, 0, 10, 10) << 0.5 << pair(0, 0, 10, 10);
        QTest::newRow("line") << true << line << 0.5 << pair(10, 5, 30, 15);
        QTest::newRow("smallest line") << true << line << 0.05 << pair(16, 8, 24, 12);
        // A line keeps the order of its ends, whereas a box comes back with its top left corner
        // first.
        QTest::newRow("horizontal line") << true << pair(100, 7, 0, 7) << 2.0 << pair(150, 7, -50, 7);
    }

    void pinch()
    {
        QFETCH(bool, isLine);
        QFETCH(Pair, before);
        QFETCH(double, factor);
        QFETCH(Pair, after);
        if (isLine) {
            LineSizeCalculator calculator;
            calculator.startScale(before.first, before.second);
            compare(scaled(calculator, factor), after);
        } else {
            BoxSizeCalculator calculator;
            calculator.startScale(before.first, before.second);
            compare(scaled(calculator, factor), after);
        }
    }
};

QTEST_GUILESS_MAIN(TestSizeCalculators)

#include "tst_sizecalculators.moc"
