/*
 * Feeds made-up strokes to two curve generators and checks the path, segments, tail and dirty
 * rectangle they give back. Many tests run once per generator through a factory column, and some
 * compare generators that got the same points in different ways, such as singly, in batches or
 * packed after each point. Others paint the path and compare pixels. The configuration is shared
 * by the whole process, so the test that installs one has to stay the last slot, as Qt Test runs
 * slots in the order of their declaration.
 */
#include "zelx/curvegenerator.h"
#include "zelx/curvegeneratorconfig.h"

#include <QImage>
#include <QPainter>
#include <QtTest>

#include <cmath>
#include <functional>

using Points = QVector<QPointF>;
using MakeGenerator = std::function<std::unique_ptr<ICurveGenerator>()>;
// Lets a test column hold the factory. A unique_ptr itself could not be copied into a column, and
// tests need several fresh generators.
Q_DECLARE_METATYPE(MakeGenerator)

/** A scribble with slow and fast stretches. */
static Points scribble(int count)
{
    Points points;
    for (int i = 0; i < count; ++i) {
        const double t = i * 0.13;
        // The drift of 0.1 a point keeps later rounds from lying exactly on earlier ones. Even
        // with 700 points x stays within 50 and 420 and y within 50 and 350, inside the picture
        // that painted() makes.
        points.append(QPointF(200 + 150 * std::cos(t) + i * 0.1, 200 + 150 * std::sin(t * 1.7)));
    }
    return points;
}

static std::unique_ptr<ICurveGenerator> fed(const MakeGenerator &make, const Points &points)
{
    std::unique_ptr<ICurveGenerator> generator = make();
    QRectF dirty;
    for (const QPointF &point : points)
        generator->addPoint(point, dirty);
    return generator;
}

static QString text(const CurveSegment &s)
{
    // arg prints six significant digits, so tiny rounding errors do not show in the comparison.
    const auto one = [](const QPointF &p) { return QString("%1,%2").arg(p.x()).arg(p.y()); };
    return one(s.start) + " " + one(s.control) + " " + one(s.end);
}

static QImage painted(const QPainterPath &path, const QRectF &clip)
{
    QImage image(500, 450, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(clip);
    // The pen reaches 6 to either side of the path, which the margins in the tests below have to
    // cover.
    painter.setPen(QPen(QColor(255, 0, 0, 90), 12, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPath(path);
    return image;
}

class CurveGeneratorTest : public QObject
{
    Q_OBJECT

    static void addGenerators()
    {
        QTest::addColumn<MakeGenerator>("make");
        QTest::newRow("curves") << MakeGenerator([] { return std::make_unique<BezierCurveMPGenerator>(); });
        QTest::newRow("lines") << MakeGenerator([] { return std::make_unique<LineCurveMPGenerator>(); });
    }

private slots:
    void firstPoints()
    {
        const MakeGenerator make = [] { return std::make_unique<BezierCurveMPGenerator>(); };
        const QPointF a(10, 10), b(50, 10), c(50, 60);

        // A path with nothing but a start paints nothing, so a single point is expected as a tiny
        // corner.
        QPainterPath dot(a);
        dot.lineTo(a + QPointF(0.1, 0));
        dot.lineTo(a + QPointF(0, 0.1));
        QCOMPARE(fed(make, {a})->path().toSubpathPolygons(), dot.toSubpathPolygons());
        QVERIFY(fed(make, {a})->segments().isEmpty());

        const auto two = fed(make, {a, b});
        QCOMPARE(two->path().currentPosition(), b);
        QCOMPARE(text(two->segments().first()), QString("10,10 10,10 50,10"));

        const auto three = fed(make, {a, b, c});
        // The middle point becomes a tenth of each neighbour plus eight tenths of itself: x is 1 +
        // 40 + 5 = 46, y is 1 + 8 + 6 = 15. The newest point has no successor yet and is missing.
        QCOMPARE(three->smoothedPoints(), Points({a, QPointF(46, 15)}));
        QCOMPARE(three->segments().size(), 2);
        // The segments meet halfway between the smoothed points (10, 10) and (46, 15), and the
        // latter becomes the control point of the next segment.
        QCOMPARE(text(three->segments().first()), QString("10,10 10,10 28,12.5"));
        QCOMPARE(text(three->segments().last()), QString("28,12.5 46,15 50,60"));
    }

    void tremorIsSmoothedMore_data()
    {
        QTest::addColumn<double>("step");
        QTest::addColumn<double>("height");
        // At a step of 2 the three points count equally, (0 + 0 + 2) / 3. Just beyond that the
        // middle one weighs eight tenths, which leaves 0.1 * 2 = 0.2.
        QTest::newRow("short") << 2.0 << 2.0 / 3;
        QTest::newRow("longer") << 2.0001 << 0.2;
    }
    void tremorIsSmoothedMore()
    {
        QFETCH(double, step);
        QFETCH(double, height);
        const auto generator =
            fed([] { return std::make_unique<BezierCurveMPGenerator>(); }, {{0, 0}, {step, 0}, {step, 2}});
        QCOMPARE(generator->smoothedPoints().last().y(), height);
    }

    void batchesGiveTheSameCurve_data() { addGenerators(); }
    void batchesGiveTheSameCurve()
    {
        QFETCH(MakeGenerator, make);
        const Points points = scribble(300);
        const auto single = fed(make, points);

        const auto batched = make();
        QRectF dirty;
        batched->addPoint(points.first(), dirty);
        batched->addPoints(points.mid(1, 40), dirty);
        batched->addPoints(points.mid(41), dirty);
        QCOMPARE(batched->path(), single->path());
        // Two empty tails would also be equal, so this one must have something in it.
        QVERIFY(!single->tipPath(8).isEmpty());
        QCOMPARE(batched->tipPath(8), single->tipPath(8));
        QCOMPARE(batched->segments().size(), single->segments().size());
    }

    void packedCurveStaysTheSame_data() { addGenerators(); }
    void packedCurveStaysTheSame()
    {
        QFETCH(MakeGenerator, make);
        const Points points = scribble(120);
        const auto whole = make();
        const auto packed = make();
        QRectF dirty;
        for (const QPointF &point : points) {
            whole->addPoint(point, dirty);
            packed->addPoint(point, dirty);
            packed->pack();
            // Compared after each point, since the next one builds on what pack has left.
            QCOMPARE(packed->path(), whole->path());
            QCOMPARE(packed->tipPath(8), whole->tipPath(8));
        }
    }

    /** Nobody sees the bends, and painters would take seconds for them. */
    void whatNoHandDrawsIsStraight()
    {
        Points points = scribble(300);
        for (QPointF &point : points)
            point *= 1e4;
        const auto generator = fed([] { return std::make_unique<BezierCurveMPGenerator>(); }, points);
        // Bends would be flattened into many corners here, so a count no higher than that of the
        // points means straight pieces.
        QVERIFY(generator->path().toSubpathPolygons().first().size() <= points.size());
        for (const CurveSegment &segment : generator->segments())
            QCOMPARE(segment.control, segment.start);
    }

    void onlyFastEndsHaveATail_data() { addGenerators(); }
    void onlyFastEndsHaveATail()
    {
        QFETCH(MakeGenerator, make);
        const auto line = [](int count, double step) {
            Points points;
            for (int i = 0; i < count; ++i)
                points.append(QPointF(i * step, 0));
            return points;
        };
        // Six points with steps of 10 are too few for a tail and seven are enough, while thirty
        // with steps of 1.9 are too slow.
        QVERIFY(fed(make, line(6, 10))->tipPath(8).isEmpty());
        QVERIFY(!fed(make, line(7, 10))->tipPath(8).isEmpty());
        QVERIFY(fed(make, line(30, 1.9))->tipPath(8).isEmpty());

        // At most eight points are held back, and the tail covers what the curve leaves open.
        const auto fast = fed(make, line(30, 10));
        const QRectF tail = fast->tipPath(8).boundingRect();
        // The last point is at 290. The tail may start ten steps before it at the earliest, but
        // not beyond the end of the curve, or a gap would show.
        QVERIFY(tail.left() >= 290 - 10 * 10 && tail.left() < fast->path().currentPosition().x() + 0.01);
        QVERIFY(tail.right() >= 290);

        // A slow end brings the curve to the last point.
        QRectF dirty;
        for (int i = 1; i < 5; ++i)
            fast->addPoint(QPointF(290 + i, 0), dirty);
        QVERIFY(fast->tipPath(8).isEmpty());
        QCOMPARE(fast->path().currentPosition(), QPointF(294, 0));

        const auto without = make();
        without->setTipEnabled(false);
        without->addPoints(line(30, 10), dirty);
        QVERIFY(without->tipPath(8).isEmpty());
        QCOMPARE(without->path().currentPosition(), QPointF(290, 0));
    }

    void straightPreviewLeavesNoTrace_data() { addGenerators(); }
    void straightPreviewLeavesNoTrace()
    {
        QFETCH(MakeGenerator, make);
        const Points points = scribble(50);
        const auto generator = fed(make, points.mid(0, 40));
        QRectF dirty;
        generator->lineTo(QPointF(900, 900), dirty);
        QCOMPARE(generator->path().currentPosition(), QPointF(900, 900));
        QVERIFY(generator->pathRect().contains(QPointF(899, 899)));
        QVERIFY(dirty.contains(QPointF(900, 900)) && dirty.contains(points.at(39)));
        // The end of the preview is not kept as a point.
        QCOMPARE(generator->points().size(), 40);

        generator->lineTo(QPointF(500, 900), dirty);
        QVERIFY(dirty.contains(QPointF(900, 900)));
        generator->addPoint(points.at(40), dirty);
        QVERIFY(dirty.contains(QPointF(500, 900)));
        for (int i = 41; i < 50; ++i)
            generator->addPoint(points.at(i), dirty);
        QCOMPARE(generator->path(), fed(make, points)->path());

        // Without a new point the curve is back at the last one.
        generator->lineTo(QPointF(900, 900), dirty);
        // Emptied so that the old end of the preview can only come from the empty batch, which
        // takes the preview back.
        dirty = QRectF();
        generator->addPoints({}, dirty);
        QVERIFY(dirty.contains(QPointF(900, 900)));
        QCOMPARE(generator->path().currentPosition(), points.last());
    }

    void everyChangeIsInTheDirtyRect_data() { addGenerators(); }
    void everyChangeIsInTheDirtyRect()
    {
        QFETCH(MakeGenerator, make);
        const auto generator = make();
        const Points points = scribble(120);
        QImage before = painted(QPainterPath(), QRectF(0, 0, 500, 450));
        for (int i = 0; i < points.size(); ++i) {
            QRectF dirty;
            generator->addPoint(points.at(i), dirty);
            const QImage after = painted(generator->path(), QRectF(0, 0, 500, 450));
            // Nothing may have changed outside of it.
            QPainter painter(&before);
            // Half the pen is 6 wide, and the rest of the margin leaves room for the soft edge and
            // for rounding.
            const QRect repainted = dirty.adjusted(-7, -7, 8, 8).toAlignedRect();
            // Only this part is copied, and the picture is carried on to the next point. A change
            // outside the dirty rectangle would be missing from it, and the comparison would fail.
            painter.drawImage(repainted, after, repainted);
            painter.end();
            QVERIFY2(before == after, qPrintable(QString("point %1").arg(i)));
        }
    }

    void nearPiecesPaintTheSame_data() { addGenerators(); }
    void nearPiecesPaintTheSame()
    {
        QFETCH(MakeGenerator, make);
        const auto generator = fed(make, scribble(700));
        QCOMPARE(generator->pathRect(), generator->path().controlPointRect());
        for (int x = 0; x < 500; x += 70) {
            const QRectF clip(x, 3 * x / 4, 60, 50);
            // Widened by 8, more than the pen reaches, so that pieces beside the clip whose stroke
            // runs into it are included.
            const QPainterPath near = generator->pathNear(clip.adjusted(-8, -8, 8, 8));
            QVERIFY(near.elementCount() < generator->path().elementCount() / 2);
            QCOMPARE(painted(near, clip), painted(generator->path(), clip));
        }
    }

    /** Comes last: it holds for the rest of the process. */
    void theFirstConfigStays()
    {
        QCOMPARE(curveGeneratorConfig().maxStrokePoints, 8);
        CurveGeneratorConfig config;
        config.curveAlgorithm = 1;
        installCurveGeneratorConfig(config);
        // This second call must not bring back the defaults.
        installCurveGeneratorConfig(CurveGeneratorConfig());

        const Points points = scribble(20);
        // With the installed setting the points stay where they were drawn, and the newest of the
        // 20 is not among the smoothed ones yet.
        QCOMPARE(fed([] { return std::make_unique<LineCurveMPGenerator>(); }, points)->smoothedPoints(),
                 points.mid(0, 19));
    }
};

QTEST_MAIN(CurveGeneratorTest)
#include "tst_curvegenerator.moc"
