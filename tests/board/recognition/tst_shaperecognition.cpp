/*
 * Checks which strokes are taken for a line, rectangle, triangle or ellipse, and how exact the
 * answer is. Hand turns the corners of a figure into a shaky stroke, recognise() shows that stroke
 * to a new recogniser, and the tests compare the type or count the hits. Letters, wavy lines and
 * other figures must give no shape, since a wrong shape is worse than none. The last two tests
 * need no stroke: they give sizes and corners to RegularShapes and compare what it evens out.
 * Random numbers come from fixed seeds, so each run sees the same sketches.
 */
#include "FormSense/formsense.h"
#include "recognition/regularshapes.h"
#include "recognition/strokepicture.h"

#include <QLineF>
#include <QRandomGenerator>
#include <QtMath>
#include <QtTest>

#include <algorithm>
#include <cmath>

using namespace FormSensing;
using Points = QVector<QPointF>;

namespace {

/** What else a recogniser may say. */
const int nothing = -1;

// The recogniser is made anew for each stroke, so no answer depends on the one before. The type is
// only read after success; with the answer nothing, the result must not be used either.
int recognise(const Points &stroke, ShapeRecoResult &result)
{
    FormSense recogniser;
    showStroke(recogniser, [&stroke] { return stroke; });
    ShapeType type;
    return recogniser.recognizeShape(type, result) ? type : nothing;
}

int recognise(const Points &stroke)
{
    ShapeRecoResult result;
    return recognise(stroke, result);
}

// Points on an ellipse 1 wide around the origin, with height as its share of the width. around(4)
// gives (0.5, 0), (0, 0.5), (-0.5, 0) and (0, -0.5). The first point is not repeated at the end,
// so a caller who needs a closed stroke has to add it or ask draw() for it.
Points around(int corners, double height = 1, double step = 1)
{
    Points points;
    for (int i = 0; i < corners; ++i) {
        const double angle = i * step * 2 * M_PI / corners;
        points.append(QPointF(std::cos(angle), height * std::sin(angle)) / 2);
    }
    return points;
}

/** Draws figures like a person, and always the same way. */
class Hand
{
public:
    // The same seed gives the same numbers in the same order. One more or one less random call in
    // this class therefore changes all later sketches, and with them the counts the tests expect.
    explicit Hand(quint32 seed)
        : m_random(seed)
    {}

    // The upper end itself is not reached, which draw() relies on when it turns a number into an
    // index.
    double between(double from, double to) { return from + m_random.generateDouble() * (to - from); }

    // Picks length and proportions and leaves the shaking to draw(). Any name not asked for is
    // drawn as an ellipse.
    Points sketch(const QString &figure, double drift)
    {
        const double length = between(90, 480);
        if (figure == "line")
            return draw({QPointF(0, 0), QPointF(1, 0)}, false, length, drift);
        const double height = between(0.35, 1);
        if (figure == "rectangle")
            return draw({QPointF(0, 0), QPointF(1, 0), QPointF(1, height), QPointF(0, height)}, true, length, drift);
        // The third corner stays above the middle part of the base, so the triangle never leans
        // far over.
        if (figure == "triangle")
            return draw({QPointF(0, 0), QPointF(1, 0), QPointF(between(0.2, 0.8), height)}, true, length, drift);
        return draw(around(curved, figure == "circle" ? 1 : height), true, length, drift);
    }

    /** The figure is 1 wide. Drift is the standard deviation of corners and sides, as a share of the length. */
    Points draw(Points corners, bool isClosed, double length, double drift)
    {
        const double turn = between(0, 2 * M_PI);
        const double cosine = std::cos(turn), sine = std::sin(turn);
        // Only figures with fewer than 90 points have their corners moved. On a finely divided
        // curve this would make a jagged edge; the waves below bend curves instead. At a length of
        // 200 and a drift of 0.012, a corner moves by about 2.4 in each direction.
        for (QPointF &corner : corners) {
            QPointF point = corner;
            if (corners.size() < curved)
                point += QPointF(normal(), normal()) * drift;
            corner = QPointF(600, 400) +
                     length * QPointF(point.x() * cosine - point.y() * sine, point.x() * sine + point.y() * cosine);
        }
        if (isClosed) {
            // A person may start at any corner. With four corners the number is 0 to 3.
            std::rotate(corners.begin(), corners.begin() + int(between(0, corners.size())), corners.end());
            // A second round for a pen that goes past its start.
            corners += corners;
        }

        // ways[i] is the length of the path from the start to corner i, so a place on the path can
        // be found by its distance.
        QVector<double> ways{0};
        for (int i = 1; i < corners.size(); ++i)
            ways.append(ways.last() + QLineF(corners[i - 1], corners[i]).length());
        // The corners have been doubled by now, so the middle entry is one full round, with the
        // closing side in it. For a rectangle that is ways[4], after four sides.
        const double round = isClosed ? ways[corners.size() / 2] : ways.last();
        // A closed figure ends up to a tenth of a round before or after its start; an open one is
        // drawn to its end.
        const double end = isClosed ? round * between(0.9, 1.1) : round;
        QVector<QPointF> waves;
        // Each wave is a phase in x and a height in y. A sine has a mean square of one half, so
        // five waves with the factor 0.4 add up to 5 x 0.4 x 0.5 = 1, which makes the whole
        // deviation just drift times length.
        for (int wave = 2; wave <= 6; ++wave)
            waves.append(QPointF(between(0, 2 * M_PI), normal() * drift * length * std::sqrt(0.4)));

        // The distance between points stands for the speed of the pen: 3 to 7.5 at a length of 90,
        // up to 40 at 480. The 3.1 keeps the range from turning round for short figures.
        const double step = between(3, std::max(3.1, length / 12));
        Points stroke;
        int side = 1;
        // Runs one step past the end and cuts the place off there, so the last point lies on the
        // end. With an end of 10 and steps of 4 the places are 0, 4, 8 and 10.
        for (double way = 0; way < end + step; way += step) {
            const double place = std::min(way, end);
            // Places only grow, so the search goes on from the last side and never back.
            while (side + 1 < ways.size() && ways[side] < place)
                ++side;
            const QLineF line(corners[side - 1], corners[side]);
            // A vector of length 1 across the side. The tiny lower limit keeps two equal corners
            // from causing a division by zero.
            const QPointF aside = QPointF(-line.dy(), line.dx()) / std::max(1e-9, line.length());
            double wander = 0;
            // Wave i makes i + 2 whole turns in a round, so the shift is the same at the start and
            // one round later, and a closed figure shows no jump there.
            for (int i = 0; i < waves.size(); ++i)
                wander += waves[i].y() * std::sin(waves[i].x() + (i + 2) * 2 * M_PI * place / round);
            stroke.append(line.pointAt((place - ways[side - 1]) / std::max(1e-9, line.length())) + aside * wander);
        }
        return stroke;
    }

private:
    // Serves both as the number of points in a drawn ellipse and as the limit from which draw()
    // treats a figure as a curve. Both uses have to stay in step.
    static const int curved = 90;

    // Nearly a normal distribution with mean 0 and deviation 1: twelve even numbers have a sum
    // with mean 6 and variance 12 / 12 = 1. The result stays within -6 and 6.
    double normal()
    {
        double sum = 0;
        for (int i = 0; i < 12; ++i)
            sum += m_random.generateDouble();
        return sum - 6;
    }

    QRandomGenerator m_random;
};

} // namespace

/** The recogniser, and the picture it gets of a stroke. */
class TestShapeRecognition : public QObject
{
    Q_OBJECT

private slots:
    void sketchesAreRecognised_data();
    void sketchesAreRecognised();
    void resultLiesOnTheSketch();
    void wavyLinesStay_data();
    void wavyLinesStay();
    void otherFiguresStay_data();
    void otherFiguresStay();
    void scribblesAndHugeStrokesMakeNoPicture();
    void boxesBecomeRegular_data();
    void boxesBecomeRegular();
    void trianglesBecomeRegular_data();
    void trianglesBecomeRegular();
};

void TestShapeRecognition::sketchesAreRecognised_data()
{
    QTest::addColumn<QString>("figure");
    QTest::addColumn<int>("type");
    QTest::addColumn<double>("drift");
    // Of 12. With 600 sketches it is 100 %; 99 %, ellipses 93 %; lines 82 %, rectangles 97 %, triangles 89 %, ellipses
    // 67 %, circles 80 %.
    QTest::addColumn<int>("least");
    // Makes three rows for each figure. Up to a drift of 0.012 all 12 sketches must be recognised;
    // only the shaky row has a lower limit of its own.
    const auto add = [](const char *figure, int type, int shaky) {
        QTest::addRow("steady %s", figure) << figure << type << 0.005 << 12;
        QTest::addRow("%s", figure) << figure << type << 0.012 << 12;
        QTest::addRow("shaky %s", figure) << figure << type << 0.02 << shaky;
    };
    add("line", Line, 10);
    add("rectangle", Rectangle, 12);
    add("triangle", Triangle, 11);
    add("ellipse", Ellipse, 11);
    // A circle has no type of its own; it is an ellipse whose two sizes are equal.
    add("circle", Ellipse, 12);
}

void TestShapeRecognition::sketchesAreRecognised()
{
    QFETCH(QString, figure);
    QFETCH(int, type);
    QFETCH(double, drift);
    QFETCH(int, least);
    // Each row starts from the same seed, and the number of random calls does not depend on the
    // drift. The three rows of a figure thus show the same twelve sketches, only shakier each
    // time.
    Hand hand(7);
    int recognised = 0;
    for (int i = 0; i < 12; ++i) {
        const int answer = recognise(hand.sketch(figure, drift));
        recognised += answer == type;
        // A missed sketch only lowers the count, but a wrong type fails at once.
        QVERIFY(answer == type || answer == nothing);
    }
    QVERIFY2(recognised >= least, qPrintable(QString::number(recognised)));
}

void TestShapeRecognition::resultLiesOnTheSketch()
{
    Hand hand(1);
    // Draws the sides without any shaking, 20 points for each, and closes the figure. The corners
    // are taken by value, so the added one does not reach the caller. A rectangle becomes 81
    // points.
    const auto straight = [](Points corners) {
        Points stroke;
        corners.append(corners.first());
        for (int i = 1; i < corners.size(); ++i) {
            for (int step = 0; step < 20; ++step)
                stroke.append(QLineF(corners[i - 1], corners[i]).pointAt(step / 20.0));
        }
        return stroke << corners.last();
    };
    ShapeRecoResult result;
    QCOMPARE(recognise({QPointF(-40.5, 20), QPointF(60, 45), QPointF(160, 70)}, result), int(Line));
    const QPointF from(result.line.x1, result.line.y1), to(result.line.x2, result.line.y2);
    // The line may come back in either direction, so its ends are sorted by x before they are
    // compared. One end is left of zero on purpose: the result has to be in the coordinates of the
    // stroke, not of its picture.
    QVERIFY(QLineF(from.x() < to.x() ? from : to, QPointF(-40.5, 20)).length() < 3);
    QVERIFY(QLineF(from.x() < to.x() ? to : from, QPointF(160, 70)).length() < 3);

    // 200 wide and 100 high, turned by 30 degrees clockwise.
    const QPointF middle(300, 200), width(100 * std::cos(M_PI / 6), 100 * std::sin(M_PI / 6));
    // Both vectors reach from the middle to a side, so they are 100 and 50 long for a box of 200 x
    // 100.
    const QPointF height = QPointF(-width.y(), width.x()) / 2;
    const Points corners{middle - width - height, middle + width - height, middle + width + height,
                         middle - width + height};
    QCOMPARE(recognise(straight(corners), result), int(Rectangle));
    // The place of a rectangle is its middle, not a corner, and its angle is in degrees.
    QVERIFY(QLineF(QPointF(result.rectangle.x, result.rectangle.y), middle).length() < 2);
    QVERIFY(std::abs(result.rectangle.width - 200) < 4 && std::abs(result.rectangle.height - 100) < 4);
    QVERIFY(std::abs(result.rectangle.angle - 30) < 1);

    const Points triangle{QPointF(100, 100), QPointF(260, 110), QPointF(120, 260)};
    QCOMPARE(recognise(straight(triangle), result), int(Triangle));
    for (const QPointF &corner :
         {QPointF(result.triangle.x1, result.triangle.y1), QPointF(result.triangle.x2, result.triangle.y2),
          QPointF(result.triangle.x3, result.triangle.y3)}) {
        // The corners may come in any order, so each one only has to lie near some drawn corner.
        QVERIFY(std::any_of(triangle.begin(), triangle.end(),
                            [corner](QPointF drawn) { return QLineF(drawn, corner).length() < 4; }));
    }

    // What is nearly round is round.
    for (double flatness : {0.85, 0.5}) {
        Points ellipse = around(60, flatness);
        for (QPointF &point : ellipse)
            point = QPointF(500, 300) + point * 200;
        QCOMPARE(recognise(ellipse << ellipse.first(), result), int(Ellipse));
        // At 0.85 the stroke is 200 x 170 and both sizes must come back exactly equal; at 0.5 it
        // is 200 x 100 and they must differ. The sum, 370 or 300, is checked in both cases, so
        // rounding may not make the figure larger or smaller.
        QCOMPARE(result.ellipse.width == result.ellipse.height, flatness > 0.8);
        QVERIFY(std::abs(result.ellipse.width + result.ellipse.height - 200 * (1 + flatness)) < 6);
    }
}

void TestShapeRecognition::wavyLinesStay_data()
{
    QTest::addColumn<QSizeF>("size");
    QTest::newRow("below a word") << QSizeF(300, 14);
    QTest::newRow("below a sentence") << QSizeF(500, 26);
}

// An underline drawn as a wave is long and flat, much like a shaky line, but must not be
// straightened. Only the answer Line counts against it.
void TestShapeRecognition::wavyLinesStay()
{
    QFETCH(QSizeF, size);
    Hand hand(5);
    int lines = 0;
    for (int i = 0; i < 100; ++i) {
        const double waves = hand.between(7, 14);
        Points stroke;
        double turn = 0;
        for (double x = 0; x < size.width(); x += 3) {
            stroke.append({x, size.height() / 2 * hand.between(0.9, 1.1) * std::sin(turn)});
            // Adds up the phase instead of working it out from x, so each wave gets its own width
            // without a jump. Ten waves on a width of 300 take about ten points each.
            turn += 2 * M_PI * waves * 3 / size.width() * hand.between(0.6, 1.4);
        }
        lines += recognise(stroke) == int(Line);
    }
    // A few of the hundred may look straight enough; up to three are accepted.
    QVERIFY2(lines <= 3, qPrintable(QString::number(lines)));
}

void TestShapeRecognition::otherFiguresStay_data()
{
    QTest::addColumn<Points>("corners");
    QTest::addColumn<bool>("isClosed");
    const auto add = [](const char *name, const Points &corners, bool isClosed = false) {
        QTest::newRow(name) << corners << isClosed;
    };
    Points spiral, heart, eight, six, three, letterS, letterE;
    // Makes 101 points for each curve. That is above the limit in draw(), so their points are not
    // moved one by one.
    for (int i = 0; i <= 100; ++i) {
        const double t = i / 100.0, turn = 2 * M_PI * t;
        spiral.append((0.08 + 0.42 * t) * QPointF(std::cos(3 * turn), std::sin(3 * turn)));
        heart.append(
            QPointF(std::pow(std::sin(turn), 3),
                    (5 * std::cos(2 * turn) + 2 * std::cos(3 * turn) + std::cos(4 * turn) - 13 * std::cos(turn)) / 16) /
            2);
        eight.append(QPointF(std::sin(2 * turn) / 4, std::cos(turn) / 2));
        six.append(t < 0.4
                       ? QPointF(0.3 - 0.75 * t, 1.75 * t - 0.45)
                       : QPointF(0.25 * std::cos(turn * 1.66 - 4.2 + M_PI), 0.25 + 0.25 * std::sin(turn * 1.66 - 4.2)));
        // Runs from 0 to 1 twice, once for each bow of the 3 and the S. Both bows meet in the
        // origin at t = 0.5; in the 3 both bulge to the right, in the S the first one goes to the
        // left.
        const double arc = t < 0.5 ? 2 * t : 2 * t - 1;
        three.append(QPointF(0.25 * std::sin(M_PI * arc), (t < 0.5 ? -0.25 : 0.25) - 0.25 * std::cos(M_PI * arc)));
        letterS.append(QPointF(t < 0.5 ? -0.25 * std::sin(M_PI * arc) : 0.25 * std::sin(M_PI * arc),
                               (t < 0.5 ? -0.25 : 0.25) - 0.25 * std::cos(M_PI * arc)));
        // The bar ends at (0.4, 0), where the bow begins. The bow turns by 0.7 x 7.5 = 5.25, about
        // 300 degrees, and so leaves the letter open.
        letterE.append(t < 0.3 ? QPointF(-0.4 + t / 0.3 * 0.8, 0)
                               : 0.4 * QPointF(std::cos((t - 0.3) * 7.5), -std::sin((t - 0.3) * 7.5)));
    }
    Points star;
    // Every second of ten points is drawn in to 0.4 of its distance, which leaves five tips.
    for (int i = 0; i < 10; ++i)
        star.append(around(10)[i] * (i % 2 ? 0.4 : 1));
    // Points 0 to 40 of 80 reach from 0 to 180 degrees, both ends included.
    Points half = around(80).mid(0, 41);
    add("L", {QPointF(0, 0), QPointF(0, 1), QPointF(0.6, 1)});
    add("V", {QPointF(0, 0), QPointF(0.35, 1), QPointF(0.7, 0)});
    add("M", {QPointF(0, 1), QPointF(0, 0), QPointF(0.4, 0.6), QPointF(0.8, 0), QPointF(0.8, 1)});
    add("Z", {QPointF(0, 0), QPointF(0.7, 0), QPointF(0, 1), QPointF(0.7, 1)});
    add("S", letterS);
    add("e", letterE);
    add("3", three);
    add("6", six);
    add("half circle", half);
    add("arrow", {QPointF(0, 0), QPointF(1, 0), QPointF(0.75, -0.2), QPointF(1, 0), QPointF(0.75, 0.2)});
    add("spiral", spiral);
    add("star", star, true);
    add("heart", heart, true);
    add("figure of eight", eight, true);
    // This one and the next two have four sides like a rectangle but no right angles, so counting
    // corners is not enough to reject them.
    add("rhombus", {QPointF(0, 0), QPointF(0.5, -0.3), QPointF(1, 0), QPointF(0.5, 0.3)}, true);
    add("parallelogram", {QPointF(0, 0), QPointF(0.75, 0), QPointF(1, 0.45), QPointF(0.25, 0.45)}, true);
    add("trapezoid", {QPointF(0, 0), QPointF(1, 0), QPointF(0.75, 0.5), QPointF(0.25, 0.5)}, true);
    add("pentagon", around(5), true);
    add("hexagon", around(6), true);
}

// Nearly steady strokes in three sizes, so a figure is refused for its form and not for poor
// drawing.
void TestShapeRecognition::otherFiguresStay()
{
    QFETCH(Points, corners);
    QFETCH(bool, isClosed);
    Hand hand(2);
    for (double length : {80, 160, 350})
        QCOMPARE(recognise(hand.draw(corners, isClosed, length, 0.005)), nothing);
}

// Strokes that are too tangled, too short, too large or not even numbers get an empty picture. The
// size has to be checked before an image is made, as one 1e12 wide could not be created.
void TestShapeRecognition::scribblesAndHugeStrokesMakeNoPicture()
{
    Points zigzag;
    for (int i = 0; i < 60; ++i)
        zigzag.append(QPointF(i % 2 ? 200 : 0, i * 5));
    const QVector<Points> strokes{zigzag,
                                  {},
                                  {QPointF(1, 1)},
                                  {QPointF(0, 0), QPointF(8000, 8000)},
                                  {QPointF(0, 0), QPointF(1e12, 0)},
                                  {QPointF(0, 0), QPointF(qQNaN(), 0)}};
    for (const Points &stroke : strokes)
        QVERIFY(StrokePicture(stroke, 3).image.isNull());
    // A tap whose pen trembles.
    QCOMPARE(recognise({QPointF(10, 10), QPointF(12, 11), QPointF(11, 9)}), nothing);
}

void TestShapeRecognition::boxesBecomeRegular_data()
{
    QTest::addColumn<QSizeF>("size");
    QTest::addColumn<double>("angle");
    QTest::addColumn<QSizeF>("rectangle");
    QTest::addColumn<QSizeF>("ellipse");
    const QSizeF square(100, 100), flat(100, 50), high(50, 100);
    // The shorter side wins: 100 x 120 becomes 100 x 100, whichever of the two sides is longer. At
    // 100 x 140 the box is left as it is.
    QTest::newRow("nearly square") << QSizeF(100, 120) << 0.0 << square << square;
    QTest::newRow("as nearly") << QSizeF(120, 100) << 0.0 << square << square;
    QTest::newRow("not square") << QSizeF(100, 140) << 0.0 << QSizeF(100, 140) << QSizeF(100, 140);
    QTest::newRow("turned") << high << 60.0 << flat << flat;
    // Here the two functions part. At 45 degrees the rectangle keeps its sides and the ellipse
    // swaps them; at 150 degrees it is the other way round. At 60 degrees both swap.
    QTest::newRow("by half a right angle") << high << 45.0 << high << flat;
    QTest::newRow("nearly upright again") << high << 150.0 << flat << high;
}

void TestShapeRecognition::boxesBecomeRegular()
{
    QFETCH(QSizeF, size);
    QFETCH(double, angle);
    QTEST(RegularShapes::rectangle(size, angle), "rectangle");
    QTEST(RegularShapes::ellipse(size, angle), "ellipse");
}

void TestShapeRecognition::trianglesBecomeRegular_data()
{
    QTest::addColumn<double>("leg1");
    QTest::addColumn<double>("leg2");
    QTest::addColumn<double>("angle");
    QTest::addColumn<double>("expectedLeg1");
    QTest::addColumn<double>("expectedLeg2");
    QTest::addColumn<double>("expectedAngle");
    // Legs of 100 and 112 are close enough to become their mean, 106, and 88 degrees becomes 90.
    // In the next row the angle is corrected as well, but the legs are too different and stay.
    QTest::newRow("right-angled and isosceles") << 100.0 << 112.0 << 88.0 << 106.0 << 106.0 << 90.0;
    QTest::newRow("right-angled") << 100.0 << 200.0 << 93.0 << 100.0 << 200.0 << 90.0;
    QTest::newRow("isosceles") << 100.0 << 104.0 << 120.0 << 102.0 << 102.0 << 120.0;
    // The angle of 57 goes to 60 and both legs to the mean 100.25, so all three sides become
    // equal.
    QTest::newRow("equilateral") << 100.0 << 100.5 << 57.0 << 100.25 << 100.25 << 60.0;
    QTest::newRow("neither") << 100.0 << 200.0 << 50.0 << 100.0 << 200.0 << 50.0;
    // A leg of 0.05 is practically a point. The corners come back unchanged, although 88 degrees
    // would otherwise become 90.
    QTest::newRow("no triangle") << 0.05 << 100.0 << 88.0 << 0.05 << 100.0 << 88.0;
}

void TestShapeRecognition::trianglesBecomeRegular()
{
    QFETCH(double, leg1);
    QFETCH(double, leg2);
    QFETCH(double, angle);
    QFETCH(double, expectedLeg1);
    QFETCH(double, expectedLeg2);
    QFETCH(double, expectedAngle);
    const QPointF apex(300, 200);
    // The apex is at index 1, between the ends of the two legs, and the checks below rely on this
    // place.
    const Points corners{apex + QPointF(leg1, 0), apex,
                         apex + leg2 * QPointF(std::cos(qDegreesToRadians(angle)), std::sin(qDegreesToRadians(angle)))};
    for (int first = 0; first < 3; ++first) {
        // Whatever corner comes first.
        Points turned = corners;
        std::rotate(turned.begin(), turned.begin() + first, turned.end());
        Points regular = RegularShapes::triangle(turned);
        // Undoes the first rotation: after a turn by 1 it turns by 2 more, which makes a full
        // round of 3. This only works if triangle() returns the corners in the order it was given.
        std::rotate(regular.begin(), regular.begin() + (3 - first) % 3, regular.end());
        const QLineF side1(regular[1], regular[0]), side2(regular[1], regular[2]);
        QVERIFY(std::abs(side1.length() - expectedLeg1) < 1e-3 && std::abs(side2.length() - expectedLeg2) < 1e-3);
        // angleTo() counts against the clock, while the second leg lies clockwise from the first
        // with y pointing down. Measured from the second leg to the first, the angle comes out as
        // given and not as 360 minus it.
        QVERIFY(std::abs(side2.angleTo(side1) - expectedAngle) < 1e-2);
        QCOMPARE(regular[1], apex);
    }
}

// Works without a window system, as strokes and images need no widgets.
QTEST_GUILESS_MAIN(TestShapeRecognition)

#include "tst_shaperecognition.moc"
