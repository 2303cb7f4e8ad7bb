/*
 * Draws tiny pen movements and checks that each leaves about as much ink as the dot of a single
 * press. begin() puts an unfinished stroke into the scene, ink() renders the surroundings of the
 * place and adds up the opacity, and reread() sends a stroke through its binary record. They share
 * the scene of m_board, so only the stroke under test may be in it when ink() looks. Each stroke
 * is measured while drawn, when finished, after rereading, and after it was turned and widened.
 */
#include "boardtest.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxshape.h"

#include <QDataStream>
#include <QGraphicsItem>
#include <QPainter>

#include <cmath>
#include <memory>

using Points = QVector<QPointF>;

namespace {

// The ways are given around zero and moved here, so ink() can look at one fixed square.
const QPointF place(200, 160);

// The cast is made at run time and gives null for a shape that is no graphics item.
QGraphicsItem *itemOf(ZelXShape *stroke)
{
    return dynamic_cast<QGraphicsItem *>(stroke);
}

} // namespace

/** Whoever writes an i or a full stop hardly moves the pen, and often ends where it began. */
class TestDots : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        // Made anew for each data row. The strokes are locals of the test function, so they are
        // gone before cleanup() ends the scene they lie in.
        m_board = std::make_unique<TestBoard>();
        m_board->scene()->getPaintParam()->setLineColor(Qt::red);
    }
    void cleanup() { m_board.reset(); }
    void smallWaysLeaveADot_data();
    void smallWaysLeaveADot();

private:
    struct Pen
    {
        ShapeType type;
        int width;
        LineStyle style;
    };

    std::unique_ptr<ZelXShape> begin(const Pen &pen, const Points &way) const;
    std::unique_ptr<ZelXShape> reread(ZelXShape *stroke) const;
    double ink(double scale) const;

    std::unique_ptr<TestBoard> m_board;
};

void TestDots::smallWaysLeaveADot_data()
{
    QTest::addColumn<Points>("way");
    // Takes the way by value, because it moves every point before the row is stored.
    const auto row = [](const char *name, Points way) {
        for (QPointF &point : way)
            point += place;
        QTest::newRow(name) << way;
    };
    row("stands still", {{0, 0}, {0, 0}, {0, 0}});
    row("a step and back", {{0, 0}, {1, 0}, {0, 0}});
    row("less than a pixel and back", {{0, 0}, {0.53, -0.53}, {0, 0}});
    row("to both sides", {{0, 0}, {1, 0}, {-1, 0}, {0, 0}});
    row("some steps and back", {{0, 0}, {0, 1.25}, {0, 2.5}, {0, 3.75}, {0, 2.5}, {0, 1.25}, {0, 0}});
    row("a ring", {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    Points toAndFro, tremor;
    for (int i = 0; i < 40; ++i) {
        // Alternates between x = 0 and x = 1 and, with 40 points, ends at 1, not where it began.
        toAndFro.append(QPointF(i % 2, 0));
        // Stays within 0.45 of the place in each direction, so no two points are far apart.
        tremor.append(0.45 * QPointF(std::sin(i * 2.3), std::cos(i * 3.7)));
    }
    row("to and fro again and again", toAndFro);
    row("a trembling finger", tremor);
}

void TestDots::smallWaysLeaveADot()
{
    QFETCH(Points, way);
    for (const Pen &pen :
         {Pen{ShapeStroke, 1, LineSolid}, Pen{ShapeStroke, 4, LineSolid}, Pen{ShapeStroke, 36, LineSolid},
          Pen{ShapeStroke, 1, LineDashed}, Pen{ShapeStroke, 8, LineDashed}, Pen{ShapeHighlighter, 8, LineSolid},
          Pen{ShapeHighlighter, 2, LineDashed}, Pen{ShapePressureStroke, 4, LineSolid},
          Pen{ShapePressureStroke, 36, LineSolid}}) {
        for (double scale : {0.5, 1.0, 2.0}) {
            // A way of one point is the reference. It is measured again for each pen and scale,
            // because the sum grows with the scale.
            std::unique_ptr<ZelXShape> stroke = begin(pen, {place});
            stroke->drawEnd();
            const double dot = ink(scale);
            QVERIFY(dot > 0);
            // The dot of the finest pen is larger than the pen.
            const double least = pen.width == 1 ? 0.55 : 0.85;
            // With a reference of 40, a stroke with 30 has a share of 0.75: enough for width 1,
            // which needs 0.55, but too little for the others, which need 0.85.
            const auto isThere = [&](const char *when) {
                const double share = ink(scale) / dot;
                if (share < least)
                    qWarning("%s: %g of a dot, type %d, width %d, scale %g", when, share, pen.type, pen.width, scale);
                return share >= least;
            };
            // Takes the reference dot out of the scene before the new stroke starts, so the two
            // never lie there together.
            stroke.reset();
            stroke = begin(pen, way);
            QVERIFY(isThere("under the pen"));
            stroke->drawEnd();
            stroke->updateGeometry();
            QVERIFY(isThere("finished"));
            // contains() expects item coordinates, so the place has to be mapped from the scene
            // first.
            QVERIFY(itemOf(stroke.get())->contains(itemOf(stroke.get())->mapFromScene(place)));
            // The copy is made while the old stroke still exists. The assignment then deletes the
            // old one, so ink() sees the copy alone.
            stroke = reread(stroke.get());
            QVERIFY(isThere("on another board"));
            // A shift by 5 stays well inside the square of ink(), and the wider pen may not leave
            // less than the share asked of the old width.
            stroke->setPosAndRotation(stroke->getX() + 5, stroke->getY(), 90);
            stroke->setPenWidth(pen.width + 1);
            QVERIFY(isThere("turned and wider"));
        }
    }
}

// Leaves the stroke unfinished, so the caller decides when to call drawEnd(). The way needs at
// least one point.
std::unique_ptr<ZelXShape> TestDots::begin(const Pen &pen, const Points &way) const
{
    std::unique_ptr<ZelXShape> stroke(ZelXShape::createShape(pen.type, m_board->scene()));
    stroke->setPenWidthAndDash(pen.width, dashPattern(pen.style, pen.width));
    m_board->scene()->addItem(itemOf(stroke.get()));
    stroke->startDrawing(way.first(), true);
    // The first point has already started the stroke. For a way of one point this list is empty.
    stroke->drawingPts(QVector<ZelXTabletPoint>(way.begin() + 1, way.end()));
    return stroke;
}

/** As documents keep it, and as others get it. */
std::unique_ptr<ZelXShape> TestDots::reread(ZelXShape *stroke) const
{
    QByteArray record;
    QDataStream stream(&record, QIODevice::WriteOnly);
    // Has to be set before anything is encoded, since a stream writes doubles in full otherwise.
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    stroke->encodeZip(stream, 0, 1, true);
    const int typeAndLength = 5;
    std::unique_ptr<ZelXShape> copy(
        ZelXShape::createFromData(stroke->getType(), record.mid(typeAndLength), {}, m_board->scene(), true, true));
    m_board->scene()->addItem(itemOf(copy.get()));
    return copy;
}

/** Around the place, in pixels. */
double TestDots::ink(double scale) const
{
    // 120 units wide, which gives an image of 60, 120 or 240 pixels at the scales 0.5, 1 and 2.
    const QRectF around(place - QPointF(60, 60), QSizeF(120, 120));
    QImage image((around.size() * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    m_board->scene()->render(&painter, image.rect(), around);
    // An opaque pixel counts 1 and one with alpha 51 counts 0.2, so soft edges add their part and
    // the colour does not matter.
    double sum = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            sum += qAlpha(image.pixel(x, y)) / 255.0;
    }
    return sum;
}

QTEST_MAIN(TestDots)
#include "tst_dots.moc"
