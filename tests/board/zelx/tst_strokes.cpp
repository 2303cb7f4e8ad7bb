/*
 * Checks freehand pen and highlighter strokes mostly by their pixels: a stroke is fed points,
 * rendered to an image and held against another rendering or a computed expectation. The usual
 * path is make or draw, then picture, and for storage tests record and read in between. The
 * framework runs init before a test and cleanup after it, so a test function or data row starts
 * with a fresh board and scene; tests that change the curve setting call init again to get a scene
 * made under it. Strokes live in the scene, and a test may delete one earlier. The window tests
 * read the screen instead, because they ask which regions get repainted.
 */
#include "boardtest.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zelsettings.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandlockorunlock.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxmarkpen.h"
#include "zelx/zelxtraceline.h"

#include <QPainter>
#include <QScreen>
#include <QWindow>

#include <cmath>
#include <cstring>
#include <limits>
#include <memory>

using Points = QVector<QPointF>;
// The eraser rows carry a path as test data, and a column type has to be known to the meta type
// system.
Q_DECLARE_METATYPE(QPainterPath)

namespace {

// NaN equals nothing, not even itself, so the tests look at which points were kept rather than
// search for this value.
const double notANumber = std::numeric_limits<double>::quiet_NaN();
const QSize boardSize(1000, 500);
const ZelXShape::TransMatrix inPlace;

/** A wave from left to right, fast enough to end in a tail. */
Points wave(int count, double step = 12)
{
    // A point depends on its index and the step alone, so a shorter wave is the beginning of a
    // longer one. wave(20).last(), at x = 100 + 19 * 12 = 328, is therefore also point 19 of
    // wave(40), which movedStrokeLeavesNothing relies on.
    Points points;
    for (int i = 0; i < count; ++i)
        points.append(QPointF(100 + i * step, 250 + 80 * std::sin(i * step / 60)));
    return points;
}

QPainterPath box(double x, double y, double width, double height)
{
    QPainterPath path;
    path.addRect(x, y, width, height);
    return path;
}

/** Coordinates lose a little in compact records, and with them the soft edges of a line. */
bool isAlike(const QImage &a, const QImage &b)
{
    // Out of 255, and for alpha alone: a difference in colour goes unnoticed here, so tests that
    // care about colour compare it themselves.
    const int tolerance = 48;
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x) {
            if (qAbs(qAlpha(a.pixel(x, y)) - qAlpha(b.pixel(x, y))) > tolerance)
                return false;
        }
    }
    // The loops run over the size of a, so a larger b could get through them; the sizes have to be
    // compared as well.
    return a.size() == b.size();
}

} // namespace

/** Strokes of pen and highlighter: drawing, records and cutting. */
class TestStrokes : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void cleanup();
    void penHasItsTail();
    void highlighterIsEvenlyDark();
    void startsAreWhole_data();
    void startsAreWhole();
    void seeThroughPenIsEvenlyDark();
    void tailContinuesTheEdge();
    void tightBendsLeaveNoGaps_data();
    void tightBendsLeaveNoGaps();
    void finishedStrokesLeaveNoHairs();
    void growingStrokeIsPaintedWhole_data();
    void growingStrokeIsPaintedWhole();
    void movedStrokeLeavesNothing_data();
    void movedStrokeLeavesNothing();
    void shiftDrawsAStraightPiece();
    void straightEndsLookAlikeEverywhere_data();
    void straightEndsLookAlikeEverywhere();
    void shortDashedStrokeIsADot();
    void dashesTakeTheTailAlong();
    void badPointsDoNotHoldTheStroke();
    void finishedStrokeGoesOn();
    void recordsKeepTheStroke_data();
    void recordsKeepTheStroke();
    void turnedStrokesLieWhereTheyLay_data();
    void turnedStrokesLieWhereTheyLay();
    void longStrokesKeepBothEnds();
    void strokesFromAfarAreInPictures();
    void cutRecordsGiveWhatIsThere_data();
    void cutRecordsGiveWhatIsThere();
    void oldRecords();
    void copiesLookTheSame_data();
    void copiesLookTheSame();
    void eraser_data();
    void eraser();
    void piecesKeepLookAndTail();
    void unlockedPieceKeepsItsEnd();
    void otherBoardsSeeItGrow_data();
    void otherBoardsSeeItGrow();

private:
    ZelXStrokeBase *make(int type, bool dashed = false);
    ZelXStrokeBase *draw(int type, const Points &points, bool dashed = false);
    static QImage picture(ZelXStrokeBase *stroke, double scale = 1);
    QByteArray record(ZelXStrokeBase *stroke, bool compact) const;
    ZelXStrokeBase *read(int type, const QByteArray &record, bool compact);

    // Owns the board and with it the scene. It is empty between cleanup and the next init.
    std::unique_ptr<TestBoard> m_board;
    // Borrowed from m_board and renewed by init; not to be used after cleanup.
    ZelGraphicsScene *m_scene = nullptr;
};

// Makes a highlighter the first stroke whichever tests are chosen to run, so their results do not
// depend on the selection. The framework calls this before the first init, hence the board made
// and dropped by hand.
void TestStrokes::initTestCase()
{
    // The first stroke of a program decides about the tails of all.
    init();
    delete make(ShapeHighlighter);
    cleanup();
}

// May also be called in the middle of a test: the old board goes, with the strokes in its scene,
// and m_scene points to the new one. Strokes made before that must not be touched again.
void TestStrokes::init()
{
    m_board = std::make_unique<TestBoard>();
    m_scene = m_board->scene();
    // Scene coordinates equal pixels in a picture at scale 1, which lets the tests look up pixels
    // by the points they drew.
    m_scene->setSceneRect(QRectF(QPointF(0, 0), boardSize));
    m_scene->getPaintParam()->setLineColor(Qt::red);
    m_scene->getPaintParam()->setLineWidth(8);
}

void TestStrokes::cleanup()
{
    // The settings are one shared instance that outlives the board, so a changed algorithm would
    // leak into the next test.
    ZelSettings::instance()->setSetting("CurveAlgorithm", 0);
    m_board.reset();
}

// Gives an empty stroke of width 8 that is already in the scene. The scene owns it, but deleting a
// graphics item takes it out of its scene, so tests may hold it in a unique_ptr as long as that
// ends before the board does.
ZelXStrokeBase *TestStrokes::make(int type, bool dashed)
{
    auto *stroke = dynamic_cast<ZelXStrokeBase *>(ZelXShape::createShape(type, m_scene));
    stroke->setDashPattern(dashed ? QVector<double>{16, 20} : QVector<double>());
    stroke->setPenWidth(8);
    m_scene->addItem(stroke);
    return stroke;
}

// Runs a stroke through its whole life: start, points, end, geometry. The first point is given
// twice, by drawPt and again in the loop, yet is stored once: recordsKeepTheStroke draws wave(40)
// and finds 40 points.
ZelXStrokeBase *TestStrokes::draw(int type, const Points &points, bool dashed)
{
    ZelXStrokeBase *stroke = make(type, dashed);
    stroke->drawPt(points.first(), true, true);
    for (const QPointF &point : points)
        stroke->drawingPt(point);
    stroke->drawEnd();
    stroke->updateGeometry();
    return stroke;
}

/** The stroke alone where it lies on the board. */
QImage TestStrokes::picture(ZelXStrokeBase *stroke, double scale)
{
    // The scene comes from the stroke and not from m_scene, so this works for a stroke on another
    // board too.
    ZelGraphicsScene *scene = stroke->getScene();
    // Children of the stroke stay visible because they may paint part of it. The visibility is not
    // put back: other items remain hidden until they are pictured themselves.
    for (QGraphicsItem *item : scene->items())
        item->setVisible(item == stroke || item->parentItem() == stroke);
    QImage image(boardSize * scale, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    // An empty target rectangle means the whole image, so the scale alone decides how many pixels
    // a scene unit gets.
    scene->render(&painter, QRectF(), QRectF(QPointF(0, 0), boardSize));
    return image;
}

QByteArray TestStrokes::record(ZelXStrokeBase *stroke, bool compact) const
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    if (compact) {
        // QDataStream then writes a floating point number in four bytes instead of eight. A point
        // takes 8 bytes here and 16 in the full record, and the tests on record sizes count on
        // that.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stroke->encodeZip(stream, 0, 3, false);
    } else {
        // This sets the version on the stroke itself, not just in the bytes, so it remains after
        // the call.
        stroke->setVersion(40);
        stroke->encode(stream, 0, 3);
    }
    return bytes;
}

ZelXStrokeBase *TestStrokes::read(int type, const QByteArray &record, bool compact)
{
    // Both kinds of record start with five bytes that createFromData does not get. A record passed
    // in here must still have them, or the data would be cut at the wrong place.
    ZelXShape *shape = ZelXShape::createFromData(type, record.mid(5), inPlace, m_scene, compact, false);
    auto *stroke = dynamic_cast<ZelXStrokeBase *>(shape);
    m_scene->addItem(stroke);
    return stroke;
}

// Draws the same wave twice, the second time with smoothing off and so without a tail, and
// compares the two.
void TestStrokes::penHasItsTail()
{
    ZelXStrokeBase *fast = draw(ShapeStroke, wave(20));
    ZelXStrokeBase *plain = make(ShapeStroke);
    // Has to come before the first point, since the comparison needs a stroke drawn without
    // smoothing from its start.
    plain->setSmoothEnabled(false);
    plain->drawPt(wave(20).first(), true, true);
    for (const QPointF &point : wave(20))
        plain->drawingPt(point);
    plain->drawEnd();

    // The same line, but for the thinner end.
    const QImage tapered = picture(fast);
    const QImage even = picture(plain);
    const QPoint end = wave(20).last().toPoint();
    // The wave ends at x = 328, so columns 0 to 207 are compared; the last 120 are left out
    // because the tail may change them.
    QVERIFY(isAlike(tapered.copy(0, 0, end.x() - 120, 500), even.copy(0, 0, end.x() - 120, 500)));
    // Counts the rows that are more than half inked in the column two pixels before the end.
    const auto thickness = [&](const QImage &image) {
        int count = 0;
        for (int y = 0; y < image.height(); ++y)
            count += image.pixelColor(end.x() - 2, y).alpha() > 128;
        return count;
    };
    // Without this a stroke that stops short of its end would pass as a very thin one.
    QVERIFY(thickness(tapered) > 0);
    QVERIFY(thickness(tapered) < 0.7 * thickness(even));
}

void TestStrokes::highlighterIsEvenlyDark()
{
    // A figure of eight: at i = 0, 40 and 80 both sines are zero, so the line passes through (500,
    // 250) in two directions.
    Points loop;
    for (int i = 0; i <= 80; ++i)
        loop.append(QPointF(500 + 200 * std::sin(i * M_PI / 40), 250 + 120 * std::sin(i * M_PI / 20)));
    ZelXStrokeBase *stroke = draw(ShapeHighlighter, loop);
    const QImage image = picture(stroke);
    const QColor crossing = image.pixelColor(500, 250);
    // 0.35 * 255 = 89.25, so 89. Two layers painted over each other would come to about 147 at the
    // crossing.
    QCOMPARE(crossing.alpha(), qRound(0.35 * 255));
    for (int x = 0; x < image.width(); ++x) {
        for (int y = 0; y < image.height(); ++y)
            QVERIFY(image.pixelColor(x, y).alpha() <= crossing.alpha());
    }
    QCOMPARE(stroke->getPenWidth(), 8);
    // Point 10 is where the loop reaches its largest y, at 370, and runs level. A line of width 8
    // would end 4 away from its middle; ink at 6 shows that a highlighter is painted wider than
    // its pen width.
    QVERIFY(image.pixelColor(loop.at(10).toPoint() + QPoint(0, 6)).alpha() > 0);

    // Another board may claim any width.
    stroke->setPenWidth(std::numeric_limits<int>::max());
    // The pixel (10, 10) is far from the loop, so its ink shows that the huge width is really
    // painted, and at the usual darkness. Twice this width no longer fits an int.
    QCOMPARE(picture(stroke).pixelColor(10, 10).alpha(), crossing.alpha());
}

void TestStrokes::startsAreWhole_data()
{
    QTest::addColumn<double>("scale");
    for (double scale : {0.62, 1.0, 1.25, 1.48, 2.1})
        QTest::addRow("scale %g", scale) << scale;
}

/** A window may have any size. In some places the rounding of a straight first piece would show. */
void TestStrokes::startsAreWhole()
{
    QFETCH(double, scale);
    // Half the pen width less one pixel of the picture, to stay clear of the soft edge: 3 at scale
    // 1, about 2.4 at scale 0.62.
    const double radius = 4 - 1 / scale;
    for (int i = 0; i < 24; ++i) {
        // Level, diagonal and upright in turn.
        const double angle = qDegreesToRadians(i % 3 * 45.0);
        const QPointF along(std::cos(angle), std::sin(angle));
        // The odd fractions put the starts at different places between the pixels, where rounding
        // has different effects.
        const QPointF start(100.3 + 23.17 * i, 100 + 7.31 * i);
        Points points;
        // The distance between points grows from 3 to about 11.5 over the strokes, so slow and
        // fast starts are both covered.
        for (int p = 0; p < 10; ++p)
            points.append(start + p * (3 + 0.37 * i) * along);
        std::unique_ptr<ZelXStrokeBase> stroke(draw(ShapeStroke, points));
        const QImage image = picture(stroke.get(), scale);
        for (double forward : {-1.0, -0.7, 0.0, 1.0, 2.0}) {
            // Behind the start the probes lie on the round cap: at -0.7 they are about 0.71 of the
            // radius to the side, at -1 just one place is left. From the start onwards they span
            // the full width.
            const double side = forward < 0 ? std::sqrt(1 - forward * forward) : 1;
            for (double sideways : {-side, 0.0, side}) {
                // Pixel n covers n to n + 1, but toPoint rounds to the nearest whole number. Half
                // a pixel less makes up for it: at scale 1, 100.3 becomes 99.8 and rounds to pixel
                // 100.
                const QPointF place = start + radius * (forward * along + sideways * QPointF(-along.y(), along.x())) -
                                      QPointF(0.5, 0.5) / scale;
                QVERIFY2(image.pixelColor((place * scale).toPoint()).alpha() > 200,
                         qPrintable(QString("stroke %1, %2 along, %3 beside").arg(i).arg(forward).arg(sideways)));
            }
        }
    }
}

void TestStrokes::seeThroughPenIsEvenlyDark()
{
    const int alpha = 100;
    m_scene->getPaintParam()->setLineColor(QColor(255, 0, 0, alpha));
    // Different lengths make the stroke end at different stages of the curve and its tail.
    for (int count = 7; count < 40; count += 4) {
        std::unique_ptr<ZelXStrokeBase> stroke(make(ShapeStroke));
        const Points points = wave(count);
        stroke->drawPt(points.first(), true, true);
        for (const QPointF &point : points)
            stroke->drawingPt(point);
        // Used before and after the end of the stroke, as both states have to be even.
        const auto isEven = [&] {
            const QImage image = picture(stroke.get());
            int dark = 0;
            for (int y = 0; y < image.height(); ++y) {
                for (int x = 0; x < image.width(); ++x)
                    dark += qAlpha(image.pixel(x, y)) > alpha + 1;
            }
            // The fifth point from the end must carry the plain colour; otherwise an empty picture
            // would count as even.
            return dark == 0 && qAbs(image.pixelColor(points.at(count - 5).toPoint()).alpha() - alpha) <= 1;
        };
        QVERIFY2(isEven(), qPrintable(QString("%1 points, drawing").arg(count)));
        stroke->drawEnd();
        stroke->updateGeometry();
        QVERIFY2(isEven(), qPrintable(QString("%1 points").arg(count)));
    }
}

/** A level line lies between the rows of pixels: its soft edge must not jump where the tail begins. */
void TestStrokes::tailContinuesTheEdge()
{
    Points points;
    for (int i = 0; i < 20; ++i)
        points.append(QPointF(100 + 9 * i, 250.3));
    const std::unique_ptr<ZelXStrokeBase> stroke(draw(ShapeStroke, points));
    for (double scale : {1.0, 1.19, 1.5}) {
        const QImage image = picture(stroke.get(), scale);
        // Adds up the alpha of a column, so a partly covered row counts by its share. A line of
        // width 8 comes to about 8 * 255 = 2040 at scale 1.
        const auto ink = [&image](int x) {
            int sum = 0;
            for (int y = 0; y < image.height(); ++y)
                sum += qAlpha(image.pixel(x, y));
            return sum;
        };
        // The line runs from 100 to 271, and the range leaves out its rounded ends. Towards the
        // tail the ink may shrink but hardly grow: 8 is a small part of one pixel's 255.
        for (int x = int(110 * scale); x < 260 * scale; ++x)
            QVERIFY2(ink(x + 1) <= ink(x) + 8, qPrintable(QString("scale %1, column %2").arg(scale).arg(x)));
    }
}

void TestStrokes::tightBendsLeaveNoGaps_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("width");
    for (int width : {4, 12})
        QTest::addRow("pen %d", width) << int(ShapeStroke) << width;
    for (int width : {4, 12, 36})
        QTest::addRow("highlighter %d", width) << int(ShapeHighlighter) << width;
}

/** The ink covers what a round pen covers that is drawn along the curve in small steps. */
void TestStrokes::tightBendsLeaveNoGaps()
{
    QFETCH(int, type);
    QFETCH(int, width);
    for (int i = 0; i < 12; i += 2) {
        const double radius = 3 + 2 * i;
        Points points;
        // Follows the same points as the stroke, to give the middle line for the comparison. The
        // tip is switched on for the pen alone, so that the curve matches the type under test.
        BezierCurveMPGenerator curve;
        curve.setTipEnabled(type == ShapeStroke);
        QRectF dirty;
        for (int p = 0; p < 12 + i; ++p) {
            // Turns by 0.7 radians a point and drifts right by i a point: a tight circle of radius
            // 3 drawn over itself at first, open loops of radius 23 at last.
            points.append(QPointF(500 + radius * std::cos(p * 0.7) + p * i, 250 + radius * std::sin(p * 0.7)));
            curve.addPoint(points.last(), dirty);
        }
        std::unique_ptr<ZelXStrokeBase> stroke(make(type));
        stroke->setPenWidth(width);
        stroke->drawPt(points.first(), true, true);
        for (const QPointF &point : points)
            stroke->drawingPt(point);
        stroke->drawEnd();
        stroke->updateGeometry();
        const QImage image = picture(stroke.get());
        const int solid = type == ShapeHighlighter ? qRound(0.35 * 255) : 255;

        QImage covered(image.size(), QImage::Format_ARGB32_Premultiplied);
        covered.fill(Qt::transparent);
        QPainter painter(&covered);
        // A highlighter paints twice its pen width. The 3.5 taken off leave 1.75 on either side
        // for soft edges; a pen of width 4 is still checked along a line of 0.5.
        const double inside = (type == ShapeHighlighter ? 2 : 1) * width - 3.5;
        painter.setPen(QPen(Qt::black, inside, Qt::SolidLine, Qt::RoundCap));
        const QPainterPath path = curve.path();
        // Short pieces with round caps overlap at the joints, so the reference itself has no gaps
        // in a tight bend.
        for (int step = 0; step < 400; ++step)
            painter.drawLine(path.pointAtPercent(step / 400.0), path.pointAtPercent((step + 1) / 400.0));
        painter.end();
        // The largest radius, 23, and half the widest line, 36, stay within 100 rows of the middle
        // at 250.
        for (int y = 150; y < 350; ++y) {
            for (int x = 0; x < image.width(); ++x) {
                // Asks for missing ink only: the stroke may cover more than the reference. Where
                // the reference is full, a highlighter needs at least 77 of its 89 and a pen 243
                // of 255.
                if (qAlpha(covered.pixel(x, y)) == 255 && qAlpha(image.pixel(x, y)) < solid - 12)
                    QFAIL(qPrintable(QString("radius %1, at %2, %3").arg(radius).arg(x).arg(y)));
            }
        }
    }
}

/** At some sizes of the window a line from one end of a bow to the other could be seen. */
void TestStrokes::finishedStrokesLeaveNoHairs()
{
    const Points bows[] = {{{88.5037, 66.0074}, {403.02, 213}, {635, 138}},
                           {{91.5111, 66.0074}, {388, 213}, {538, 138}}};
    for (const Points &points : bows) {
        const std::unique_ptr<ZelXStrokeBase> stroke(make(ShapeStroke));
        stroke->setPenWidth(4);
        stroke->drawPt(points.first(), true, true);
        for (const QPointF &point : points)
            stroke->drawingPt(point);
        stroke->drawEnd();
        stroke->updateGeometry();
        // Computes the same bow on its own, to know where ink is allowed.
        BezierCurveMPGenerator curve;
        QRectF dirty;
        curve.addPoints(points, dirty);
        for (double scale : {0.665, 0.8, 1.0}) {
            QImage image = picture(stroke.get(), scale);
            QPainter painter(&image);
            painter.scale(scale, scale);
            // Wipes out a band of 40 along the curve, far wider than the stroke of 4. Whatever is
            // left lies where nothing should have been painted, so the image must then equal an
            // empty one exactly.
            painter.setCompositionMode(QPainter::CompositionMode_Clear);
            painter.setPen(QPen(Qt::black, 40, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            painter.drawPath(curve.path());
            painter.end();
            QImage clean(image.size(), image.format());
            clean.fill(Qt::transparent);
            QVERIFY2(image == clean, qPrintable(QString("at scale %1").arg(scale)));
        }
    }
}

void TestStrokes::growingStrokeIsPaintedWhole_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("dashed");
    QTest::newRow("pen") << int(ShapeStroke) << false;
    QTest::newRow("dashed pen") << int(ShapeStroke) << true;
    QTest::newRow("highlighter") << int(ShapeHighlighter) << false;
    QTest::newRow("dashed highlighter") << int(ShapeHighlighter) << true;
}

// Compares what the screen shows after many partial repaints with what it shows after a full one.
// A difference means that the stroke asked for too small a region at some point.
void TestStrokes::growingStrokeIsPaintedWhole()
{
    QFETCH(int, type);
    QFETCH(bool, dashed);
    ZelGraphicsView *view = m_board->view();
    view->resize(boardSize);
    view->show();
    QVERIFY(QTest::qWaitForWindowExposed(view));
    // Changes in the scene and the repaint of the window take separate turns of the event loop,
    // hence two rounds.
    const auto shown = [view] {
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
        // Reads the window from the screen. Grabbing the widget would paint it anew and so hide
        // the very leftovers this looks for.
        return view->screen()->grabWindow(view->winId()).toImage();
    };

    ZelXStrokeBase *stroke = make(type, dashed);
    stroke->setPenWidth(30);
    shown();
    stroke->drawPt(wave(1).first(), true, true);
    for (const QPointF &point : wave(60)) {
        stroke->drawingPt(point);
        shown();
    }
    const QImage grown = shown();
    view->viewport()->update();
    const QImage whole = shown();
    // Two failed grabs would be equal as well, so an empty image has to be ruled out first.
    QVERIFY(!whole.isNull());
    QCOMPARE(grown, whole);

    const auto isWhole = [&] {
        const QImage image = shown();
        view->viewport()->update();
        return image == shown();
    };
    stroke->drawEnd();
    stroke->updateGeometry();
    QVERIFY(isWhole());
    stroke->setPosAndRotation(stroke->getX() + 40, stroke->getY() - 30, 20);
    QVERIFY(isWhole());
    // A thinner line has to clear the rim of the wider one, so the old extent matters and not just
    // the new.
    stroke->setPenWidth(12);
    QVERIFY(isWhole());
}

void TestStrokes::movedStrokeLeavesNothing_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("dashed");
    QTest::newRow("pen") << int(ShapeStroke) << false;
    QTest::newRow("dashed highlighter") << int(ShapeHighlighter) << true;
}

/** Also when the window paints before the scene has looked for what has moved. */
void TestStrokes::movedStrokeLeavesNothing()
{
    QFETCH(int, type);
    QFETCH(bool, dashed);
    ZelGraphicsView *view = m_board->view();
    view->resize(boardSize);
    view->show();
    QVERIFY(QTest::qWaitForWindowExposed(view));
    ZelXStrokeBase *stroke = make(type, dashed);
    stroke->setPenWidth(20);
    stroke->drawPt(wave(1).first(), true, true);
    const auto isWhole = [view] {
        // Asks for one pixel and sends the update request directly, so the window paints at once,
        // ahead of the calls still waiting in the event loop.
        view->viewport()->update(0, 0, 1, 1);
        QEvent paint(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(view->window(), &paint);
        const auto shown = [view] {
            QCoreApplication::processEvents();
            QCoreApplication::processEvents();
            return view->screen()->grabWindow(view->winId()).toImage();
        };
        const QImage image = shown();
        view->viewport()->update();
        return image == shown();
    };
    for (const QPointF &point : wave(40)) {
        stroke->drawingPt(point);
        // Paints once halfway. Points 20 to 39 follow without any paint, so the stroke is then
        // larger than what the window last showed.
        if (point == wave(20).last())
            QVERIFY(isWhole());
    }
    // The last points were never painted.
    stroke->drawEnd();
    stroke->updateGeometry();
    for (int step = 0; step < 6; ++step) {
        // The division is between integers, so the angle goes 0, 0, 10, 10, 20, 20: plain moves
        // alternate with moves that also turn.
        stroke->setPosAndRotation(stroke->getX() + 25, stroke->getY() - 9, step / 2 * 10);
        if (step == 5)
            stroke->setPenWidth(7);
        QVERIFY2(isWhole(), qPrintable(QString("step %1").arg(step)));
    }
}

void TestStrokes::shiftDrawsAStraightPiece()
{
    auto *stroke = static_cast<ZelXTraceline *>(make(ShapeStroke));
    stroke->drawPt(QPointF(100, 100), true, true);
    QVERIFY(stroke->isFreehand());
    // While Shift is held no points are due; the straight piece is a preview, set by
    // drawStraightPt, and the stroke still stores one point afterwards.
    QVERIFY(stroke->getDrawPoints(QPointF(300, 300), Qt::ShiftModifier).isEmpty());
    stroke->drawStraightPt(QPointF(300, 300));
    QVERIFY(!stroke->isFreehand());
    QCOMPARE(stroke->getPoints().size(), 1);
    QCOMPARE(picture(stroke).pixelColor(200, 200), QColor(Qt::red));

    // Points close to both ends keep it straight when the pen goes on.
    QVector<double> places;
    // Has to be asked while the straight piece is still pending: the same question gives a single
    // point once the pen is drawing freely, as the last check shows.
    const QVector<ZelXTabletPoint> added = stroke->getDrawPoints(QPointF(120, 100), Qt::NoModifier);
    for (const ZelXTabletPoint &point : added)
        places.append(point.x());
    // Going from x = 100 to 120, points are added at 101 and 102 near the start and from 116 to
    // 119 near the end, before 120 itself. The preview to (300, 300) was never stored, so the
    // piece starts at 100.
    QCOMPARE(places, QVector<double>({101, 102, 116, 117, 118, 119, 120}));
    stroke->drawingPts(added);
    // The diagonal preview must be gone as soon as real points arrive.
    QVERIFY(qAlpha(picture(stroke).pixel(200, 200)) == 0);
    QCOMPARE(stroke->getDrawPoints(QPointF(200, 100), Qt::NoModifier).size(), 1);
}

void TestStrokes::straightEndsLookAlikeEverywhere_data()
{
    QTest::addColumn<int>("algorithm");
    QTest::addColumn<double>("length");
    for (int algorithm : {0, 1}) {
        for (double length : {0.0, 4.0, 100.2, 100.8})
            QTest::addRow("%g, algorithm %d", length, algorithm) << algorithm << length;
    }
}

/** The generator holds back no tail after a straight piece, but what reads the points may find one. */
void TestStrokes::straightEndsLookAlikeEverywhere()
{
    QFETCH(int, algorithm);
    QFETCH(double, length);
    ZelSettings::instance()->setSetting("CurveAlgorithm", algorithm);
    // The framework has already made a board under the old setting; this one is made under the
    // new.
    init();
    auto *stroke = static_cast<ZelXTraceline *>(make(ShapeStroke));
    const Points start = wave(20);
    stroke->drawPt(start.first(), true, true);
    for (const QPointF &point : start)
        stroke->drawingPt(point);
    // Level to the right of the last point, at 328. A length of 0 stands for a straight piece that
    // was shown but never got an end point.
    const QPointF end = start.last() + QPointF(length, 0);
    // The result is not needed, since Shift yields no points; the call takes its place in the
    // order a drag with Shift makes.
    stroke->getDrawPoints(end, Qt::ShiftModifier);
    stroke->drawStraightPt(end);
    // Without a last point the straight piece was only shown.
    if (length > 0)
        stroke->drawingPts(stroke->getDrawPoints(end, Qt::NoModifier));
    stroke->drawEnd();
    stroke->updateGeometry();
    const QImage drawn = picture(stroke);
    QVERIFY(isAlike(drawn, picture(read(ShapeStroke, record(stroke, true), true))));
    // A straight end is as wide as the line.
    if (length > 50)
        QVERIFY(drawn.pixelColor((end + QPointF(0, 3)).toPoint()).alpha() > 128);
}

void TestStrokes::shortDashedStrokeIsADot()
{
    // The first dash would leave a gap here.
    ZelXStrokeBase *dot = draw(ShapeStroke, {QPointF(300, 250), QPointF(302, 250)}, true);
    QVERIFY(picture(dot).pixelColor(301, 250).alpha() == 255);

    ZelXStrokeBase *line = draw(ShapeStroke, {QPointF(300, 250), QPointF(330, 250), QPointF(400, 250)}, true);
    const QImage dashes = picture(line);
    QVERIFY(dashes.pixelColor(305, 250).alpha() == 255);
    // The dash of 16 runs from 300 to 316 and the gap of 20 to 336, so 326 is the middle of the
    // gap, out of reach of the dash ends.
    QVERIFY(dashes.pixelColor(326, 250).alpha() == 0);
}

void TestStrokes::dashesTakeTheTailAlong()
{
    ZelXStrokeBase *stroke = draw(ShapeStroke, wave(40));
    const QImage solid = picture(stroke);
    stroke->setPenWidthAndDash(8, {16, 20});
    const QRectF dashed = stroke->getSceneRect();
    QVERIFY(dashed.contains(wave(40).last()));
    stroke->setPenWidthAndDash(8, {});
    // Dashes and back must restore the picture to the pixel, tail included, so switching may not
    // lose anything of the outline.
    QCOMPARE(picture(stroke), solid);
}

void TestStrokes::badPointsDoNotHoldTheStroke()
{
    ZelXStrokeBase *stroke = make(ShapeStroke);
    // Points that come before drawPt has started the stroke are dropped.
    stroke->drawingPts({QPointF(1, 1)});
    QVERIFY(stroke->getPoints().isEmpty());
    stroke->drawPt(QPointF(notANumber, 1), true, true);
    stroke->drawingPt(QPointF(100, 100));
    stroke->drawingPts({QPointF(150, 100), QPointF(200, 100)});
    stroke->drawingPts({QPointF(250, 100), QPointF(3e7, 100)});
    stroke->drawEnd();
    // Three is what remains if the NaN start and the whole last batch are refused: one bad point
    // costs the batch its good one at 250 too.
    QCOMPARE(stroke->getPoints().size(), 3);
    // Bad input must not leave the stroke stuck in drawing: once ended it can be selected and
    // erased like any other.
    QVERIFY(stroke->canSelect());
    bool changed = false;
    stroke->eraseByPath(box(0, 0, 1000, 500), &changed);
    QVERIFY(changed);
}

/** Another class member may end a stroke that is still drawn. */
void TestStrokes::finishedStrokeGoesOn()
{
    ZelGraphicsView *view = m_board->view();
    view->resize(boardSize);
    view->show();
    QVERIFY(QTest::qWaitForWindowExposed(view));
    const Points points = wave(1100, 0.7);
    ZelXStrokeBase *stroke = draw(ShapeStroke, points.mid(0, 900));
    // Makes sure that 900 points are enough for the scene's curve cache to come into play; below
    // the threshold this test would miss its subject.
    QVERIFY(m_scene->cacheCurvePointsCountThreshould() < 900);
    // Paints the ended stroke once, so that anything kept for painting exists before more points
    // arrive.
    view->grab();
    for (const QPointF &point : points.mid(900))
        stroke->drawingPt(point);

    // Point 1095 is slightly before the last, 1099, where the line still has its full colour.
    const QPoint newest = view->mapFromScene(points.at(1095));
    QVERIFY(view->grab().toImage().pixelColor(newest) == QColor(Qt::red));
    // Recorded while the stroke has grown past its end and not been ended again. The record must
    // already lie where the finished stroke will.
    const QRectF stored = read(ShapeStroke, record(stroke, true), true)->getSceneRect();
    stroke->drawEnd();
    QVERIFY(QLineF(stored.center(), stroke->getSceneRect().center()).length() < 0.01);
    QCOMPARE(stroke->getPoints().size(), 1100);
}

void TestStrokes::recordsKeepTheStroke_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("dashed");
    QTest::addColumn<bool>("compact");
    for (int type : {ShapeStroke, ShapeHighlighter}) {
        for (bool dashed : {false, true}) {
            for (bool compact : {false, true})
                QTest::addRow("%d%s%s", type, dashed ? ", dashed" : "", compact ? ", compact" : "")
                    << type << dashed << compact;
        }
    }
}

void TestStrokes::recordsKeepTheStroke()
{
    QFETCH(int, type);
    QFETCH(bool, dashed);
    QFETCH(bool, compact);
    ZelXStrokeBase *stroke = draw(type, wave(40), dashed);
    // Moved and turned, because a record has to carry the placement as well as the points.
    stroke->setPosAndRotation(stroke->getX() + 30, stroke->getY() - 20, 15);
    ZelXStrokeBase *back = read(type, record(stroke, compact), compact);
    QCOMPARE(back->getPoints().size(), 40);
    QCOMPARE(back->getPenWidth(), 8);
    QCOMPARE(back->getDashPattern(), stroke->getDashPattern());
    QVERIFY(isAlike(picture(stroke), picture(back)));

    // A second round trip shows that errors do not add up when a stroke is stored again and again.
    ZelXStrokeBase *again = read(type, record(back, compact), compact);
    QVERIFY(isAlike(picture(stroke), picture(again)));
}

void TestStrokes::turnedStrokesLieWhereTheyLay_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("width");
    QTest::addColumn<QPointF>("centre");
    // Expected scene position of the item's origin. It varies with width and type, so a change in
    // how the bounds are reckoned shifts these numbers, and with them strokes that are already
    // stored.
    QTest::newRow("narrow pen") << int(ShapeStroke) << 4 << QPointF(214.0465, 265.9987);
    QTest::newRow("wide pen") << int(ShapeStroke) << 36 << QPointF(216.1725, 270.5578);
    QTest::newRow("highlighter") << int(ShapeHighlighter) << 36 << QPointF(213.7808, 265.4288);
}

/** A record tells the angle, not the place around which the stroke was turned. That must stay the same for ever. */
void TestStrokes::turnedStrokesLieWhereTheyLay()
{
    QFETCH(int, type);
    QFETCH(int, width);
    QFETCH(QPointF, centre);
    ZelXStrokeBase *stroke = draw(type, wave(20));
    stroke->setPenWidth(width);
    stroke->setPosAndRotation(stroke->getX(), stroke->getY(), 40);
    // Checks the stroke on the board and the one read back, as both must turn around the same
    // place.
    for (const ZelXStrokeBase *shown : {stroke, read(type, record(stroke, true), true)})
        QVERIFY(QLineF(shown->mapToScene(QPointF(0, 0)), centre).length() < 0.01);
}

void TestStrokes::longStrokesKeepBothEnds()
{
    Points points;
    for (int i = 0; i < 70000; ++i)
        points.append(QPointF(100 + i * 0.01, 100 + (i % 2)));
    // More points than a record takes: the checks below show that it stops at 65535, the largest
    // 16-bit number, while the stroke itself keeps all 70000.
    ZelXStrokeBase *stroke = make(ShapeStroke);
    stroke->drawPt(points.first(), true, false);
    stroke->drawingPts(QVector<ZelXTabletPoint>(points.begin(), points.end()));
    stroke->drawEnd();
    QCOMPARE(stroke->getPoints().size(), 70000);

    for (bool compact : {false, true}) {
        const QByteArray bytes = record(stroke, compact);
        // The points make up 8 * 65535 = 524280 bytes in the compact record and 16 * 65535 =
        // 1048560 in the full one; the other terms are what stands before them. Any change to the
        // layout shows up here.
        QCOMPARE(bytes.size(), compact ? 28 + 8 + 8 * 65535 : 62 + 13 + 16 * 65535);
        const Points stored = read(ShapeStroke, bytes, compact)->getPoints();
        QCOMPARE(stored.size(), 65535);
        QVERIFY(QLineF(stored.first(), points.first()).length() < 0.001);
        // The last point survives the limit, so points are left out before the end and the stored
        // stroke does not stop short.
        QVERIFY(QLineF(stored.last(), points.last()).length() < 0.001);
    }

    QByteArray drawing;
    QDataStream stream(&drawing, QIODevice::WriteOnly);
    stroke->encodeDrawing(stream);
    // The drawing message has its own limit, one point lower than the record's: 4 bytes and then
    // 65534 points of 16.
    QCOMPARE(drawing.size(), 4 + 16 * 65534);
}

/** Somebody else may have drawn them, and no memory holds a pixmap of that size. */
void TestStrokes::strokesFromAfarAreInPictures()
{
    Points points{{500, 250}};
    // Far off, but below the 3e7 that badPointsDoNotHoldTheStroke sees refused. The first piece
    // runs level from (500, 250) to the right, so there must be ink at x = 505, which also lies in
    // the first dash.
    for (int i = 0; i < 500; ++i)
        points.append(QPointF(i % 2 == 0 ? 1.9e7 : -1.9e7, 250 + 3e4 * i));
    for (bool dashed : {false, true})
        QVERIFY(picture(draw(ShapeStroke, points, dashed)).pixelColor(505, 250).alpha() > 0);
}

void TestStrokes::cutRecordsGiveWhatIsThere_data()
{
    QTest::addColumn<bool>("compact");
    QTest::newRow("full") << false;
    QTest::newRow("compact") << true;
}

void TestStrokes::cutRecordsGiveWhatIsThere()
{
    QFETCH(bool, compact);
    const Points points = wave(5);
    const QByteArray whole = record(draw(ShapeStroke, points), compact);
    const int pointBytes = compact ? 8 : 16;
    // The points stand at the end of the record, so their start is found by counting back from its
    // size.
    const int firstPoint = whole.size() - 5 * pointBytes;
    // Starts at 5 because read drops that many bytes; the first round thus passes on an empty
    // record.
    for (int size = 5; size < whole.size(); ++size) {
        // An expected message that fails to appear fails the test, so a warning is required for
        // every cut.
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("stroke record ends early.*type: 0"));
        ZelXStrokeBase *stroke = read(ShapeStroke, whole.left(size), compact);
        // Counts whole points: 40 bytes of point data in a full record hold two points of 16, and
        // the 8 left over are ignored.
        QCOMPARE(stroke->getPoints().size(), qMax(size - firstPoint, 0) / pointBytes);
        if (!stroke->getPoints().isEmpty())
            QVERIFY(QLineF(stroke->getPoints().last(), points.at(stroke->getPoints().size() - 1)).length() < 0.01);
        delete stroke;
    }
}

void TestStrokes::oldRecords()
{
    WbfObject::_tagStroke old;
    old.penWidth = 6;
    old.color = QColor(Qt::blue);
    old.pointCount = 9;
    // Pairs of x and y as fractions of the board, with one value too many. On 1000 by 500, (0.1,
    // 0.2) becomes (100, 100) and (0.5, 0.4) becomes (500, 200); the pair with NaN and the single
    // 7.0 are dropped, which leaves three of the nine points claimed.
    for (double value : {0.1, 0.2, notANumber, 0.2, 0.3, 0.2, 0.5, 0.4, 7.0}) {
        char bytes[sizeof value];
        // The old points are raw doubles in the byte order of the machine, unlike numbers written
        // through QDataStream.
        std::memcpy(bytes, &value, sizeof value);
        old.points.bytes.append(bytes, sizeof value);
    }
    QByteArray record;
    QDataStream writer(&record, QIODevice::WriteOnly);
    writer << old;
    QDataStream reader(record);
    // Dashed on purpose: reading must replace the look the stroke had, so the line style is
    // expected to be 0 afterwards.
    ZelXStrokeBase *stroke = make(ShapeStroke, true);
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("stroke record claims more points than it holds"));
    stroke->deserialize(reader);
    QCOMPARE(stroke->getPoints(), Points({QPointF(100, 100), QPointF(300, 100), QPointF(500, 200)}));
    QCOMPARE(stroke->getLineStyle(), 0);
    QCOMPARE(stroke->getLineColor(), QColor(Qt::blue));
    QVERIFY(stroke->canSelect());
}

void TestStrokes::copiesLookTheSame_data()
{
    growingStrokeIsPaintedWhole_data();
}

void TestStrokes::copiesLookTheSame()
{
    QFETCH(int, type);
    QFETCH(bool, dashed);
    ZelXStrokeBase *stroke = draw(type, wave(40), dashed);
    stroke->setPosAndRotation(stroke->getX() + 30, stroke->getY() - 20, 15);
    auto *copy = dynamic_cast<ZelXStrokeBase *>(stroke->clone());
    m_scene->addItem(copy);
    QCOMPARE(picture(copy), picture(stroke));
    const QImage before = picture(copy);
    // The copy must not lean on anything the original owned, so it is changed and painted again
    // after the original is gone.
    delete stroke;
    // Red is the colour it already has, so the picture may not change although the stroke is made
    // to deal with a new setting.
    copy->setLineColor(QColor(Qt::red));
    QCOMPARE(picture(copy), before);
}

void TestStrokes::eraser_data()
{
    QTest::addColumn<int>("algorithm");
    QTest::addColumn<Points>("stroke");
    QTest::addColumn<QPainterPath>("eraser");
    QTest::addColumn<bool>("changed");
    QTest::addColumn<int>("pieces");
    const Points line = {QPointF(100, 250), QPointF(200, 250), QPointF(300, 250), QPointF(400, 250), QPointF(500, 250)};
    const Points two = {QPointF(100, 250), QPointF(500, 250)};
    const Points dot = {QPointF(100, 250), QPointF(100, 250)};
    for (int algorithm : {0, 1}) {
        // Opens a row with the algorithm filled in; the caller streams the other four values in
        // the order of the columns.
        const auto row = [&](const char *name) -> QTestData & {
            return QTest::addRow("%s, algorithm %d", name, algorithm) << algorithm;
        };
        row("middle") << line << box(290, 200, 20, 100) << true << 2;
        // Ends at 249.5, just short of 250, which is halfway between the points at 200 and 300.
        row("up to where two pieces meet") << line << box(230, 200, 19.5, 100) << true << 2;
        row("end") << line << box(480, 200, 90, 100) << true << 1;
        row("beginning") << line << box(80, 200, 40, 100) << true << 1;
        row("everything") << line << box(80, 200, 600, 100) << true << 0;
        row("beside") << line << box(80, 260, 600, 100) << false << 0;
        row("two points") << two << box(400, 200, 20, 100) << true << 2;
        row("a dot") << dot << box(80, 200, 90, 100) << true << 0;
        // The box begins right at the middle of the dot. Touching half of it is not enough to
        // erase it.
        row("half a dot") << dot << box(100, 200, 90, 100) << false << 0;
    }
}

void TestStrokes::eraser()
{
    QFETCH(int, algorithm);
    QFETCH(Points, stroke);
    QFETCH(QPainterPath, eraser);
    QFETCH(bool, changed);
    QFETCH(int, pieces);
    ZelSettings::instance()->setSetting("CurveAlgorithm", algorithm);
    init();
    QCOMPARE(m_scene->curveAlgorithm(), algorithm);
    ZelXStrokeBase *whole = draw(ShapeHighlighter, stroke);
    // Starts as the opposite of what is expected, so eraseByPath has to write the result in both
    // cases.
    bool hit = !changed;
    // An empty list can mean that nothing was touched or that nothing is left; the flag tells
    // these apart. The pieces are not in the scene and belong to the caller.
    const QList<ZelXShape *> left = whole->eraseByPath(eraser, &hit);
    QCOMPARE(hit, changed);
    QCOMPARE(left.size(), pieces);
    double length = 0;
    for (ZelXShape *piece : left) {
        // Pieces may reach to the eraser's edge.
        QVERIFY(!eraser.intersects(QRectF(piece->getX() + 1, piece->getY(), piece->getWidth() - 2, 1)));
        length += piece->getWidth();
        delete piece;
    }
    if (pieces > 0)
        QVERIFY(qAbs(length - (400 - eraser.intersected(box(100, 249, 400, 2)).boundingRect().width())) < 4);
}

void TestStrokes::piecesKeepLookAndTail()
{
    ZelXStrokeBase *stroke = draw(ShapeStroke, wave(40));
    stroke->setPosAndRotation(stroke->getX() + 30, stroke->getY() + 20, 30);
    // The qualified name calls the version of ZelXShape itself, past any override in a derived
    // class.
    stroke->ZelXShape::setZValue(17);
    stroke->setOperatorUid(99);
    const QImage before = picture(stroke);
    // The origin of the item stays in the middle of the stroke when it is turned, so the eraser
    // cuts there, in a strip 10 wide and as high as the board.
    const QPointF middle = stroke->mapToScene(QPointF(0, 0));
    bool changed = false;
    QList<ZelXShape *> pieces = stroke->eraseByPath(box(middle.x() - 5, 0, 10, 500), &changed);
    QCOMPARE(pieces.size(), 2);

    QImage after(boardSize, QImage::Format_ARGB32_Premultiplied);
    after.fill(Qt::transparent);
    for (ZelXShape *piece : pieces) {
        QCOMPARE(piece->getZValue(), 17);
        QCOMPARE(piece->getOperatorUid(), quint64(99));
        auto *part = dynamic_cast<ZelXStrokeBase *>(piece);
        m_scene->addItem(part);
        QPainter painter(&after);
        // Lays the pictures of the pieces over each other, since picture shows one stroke at a
        // time.
        painter.drawImage(0, 0, picture(part));
    }
    // Apart from the gap, nothing has changed.
    const int gap = 50;
    const int x = int(middle.x());
    QVERIFY(isAlike(before.copy(0, 0, x - gap, 500), after.copy(0, 0, x - gap, 500)));
    QVERIFY(isAlike(before.copy(x + gap, 0, 400, 500), after.copy(x + gap, 0, 400, 500)));
    QCOMPARE(after.pixelColor(x, int(middle.y())).alpha(), 0);
}

void TestStrokes::unlockedPieceKeepsItsEnd()
{
    ZelXStrokeBase *stroke = draw(ShapeStroke, wave(40));
    bool changed = false;
    // Takes away the right half, from the middle of the stroke to well past its end, so one piece
    // with a cut end remains.
    const QList<ZelXShape *> pieces = stroke->eraseByPath(box(stroke->x(), 0, 400, 500), &changed);
    QCOMPARE(pieces.size(), 1);
    auto *piece = dynamic_cast<ZelXStrokeBase *>(pieces.first());
    m_scene->userAddShape(piece, true);
    // Locks and then unlocks, as the end must survive the way there and back.
    for (bool lock : {true, false}) {
        Board::CommandLockOrUnlock command(m_scene, m_board->view());
        command.setLockAll({piece}, lock);
        command.doCommand();
        QCOMPARE(piece->isLockAll(), lock);
    }
    // The eraser has cut it straight off, where a fast pen leaves a tail.
    QVERIFY(isAlike(picture(piece), picture(read(ShapeStroke, record(piece, true), true))));
}

void TestStrokes::otherBoardsSeeItGrow_data()
{
    QTest::addColumn<int>("type");
    QTest::newRow("pen") << int(ShapeStroke);
    QTest::newRow("highlighter") << int(ShapeHighlighter);
}

void TestStrokes::otherBoardsSeeItGrow()
{
    QFETCH(int, type);
    TestBoard other(2, 8);
    other.scene()->setSceneRect(m_scene->sceneRect());
    TestChannel channel;
    channel.join(*m_board);
    channel.join(other);
    // Delivers what is waiting and then looks the stroke up by its id. No pointer to it is held
    // across a delivery, so it would not matter if the other board replaced the item.
    const auto seen = [&](Board::CommandDraw *command) {
        channel.deliverAll();
        return dynamic_cast<ZelXStrokeBase *>(other.scene()->findShape(command->getItem()->getItemId()));
    };

    const Points points = wave(40);
    Board::CommandDraw *command = m_board->press(points.first(), type);
    // Point 0 went with the press, 1 to 20 go here and 21 onwards in the next move, so the other
    // board is checked with the stroke half grown.
    m_board->move(command, points.mid(1, 20));
    auto *mine = dynamic_cast<ZelXStrokeBase *>(command->getItem());
    QVERIFY(seen(command));
    QVERIFY(isAlike(picture(seen(command)), picture(mine)));
    m_board->move(command, points.mid(21));
    QVERIFY(isAlike(picture(seen(command)), picture(mine)));
    m_board->release(command);
    // A stroke that can be selected counts as finished, so the release has arrived and not just
    // the points.
    QVERIFY(seen(command)->canSelect());
    QVERIFY(isAlike(picture(seen(command)), picture(mine)));
}

// Supplies main with a full application object, which the views need. The moc file is included
// below because the class with Q_OBJECT is defined in this source file and not in a header.
QTEST_MAIN(TestStrokes)
#include "tst_strokes.moc"
