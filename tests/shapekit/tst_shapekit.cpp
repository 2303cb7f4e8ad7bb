/*
 * Tests the shape kit from outside: it implements the host functions that the kit calls, stores
 * the packets and judges the kit by them. Shape closes the loop as a board would. It hands the
 * last known corners to drawShape or transformShape, and lastInfo decodes the newest information
 * record into the input of the next step. Corners travel as fractions of the page relative to an
 * origin, and most checks turn them back into pixels. Records, log and id budget are shared by all
 * kits, so init resets them before each test.
 */
#include "shapekit/skbaseshape.h"
#include "shapekit/skcatalogue.h"
#include "shapekit/skgeometry.h"
#include "shapekit/skhost.h"
#include "shapekit/zelshapekit.h"

#include <QDataStream>
#include <QtTest>

#include <cmath>
#include <cstring>
#include <random>

/** The host that the kit asks for ids; it keeps what the kit sends. */
namespace host {

// Kept in the order of sending. Byte 0 tells the kind of a record; in kinds 71 and 90, byte 18
// tells the step.
std::vector<QByteArray> records;
QStringList log;
int idsLeft = -1; // none when 0, endless when negative
// Not touched by reset, so ids stay different from one test to the next.
quint64 counter = 0;

// An id is 16 bytes: a fixed 1 and the counter, each as a big-endian 64-bit number. Item and
// action ids draw on the same budget, so with idsLeft at 2 the third request of either sort gets
// an empty buffer. A negative budget only moves further from 0 and does not run out.
SKBuffer newId()
{
    if (idsLeft == 0)
        return {};
    --idsLeft;
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << quint64(1) << ++counter;
    return SKBuffer(bytes.constData(), bytes.size());
}

void reset()
{
    records.clear();
    log.clear();
    idsLeft = -1;
}

} // namespace host

SKBuffer skHostNewItemId(std::uint32_t)
{
    return host::newId();
}

SKBuffer skHostNewActionId(std::uint32_t)
{
    return host::newId();
}

void skHostLog(int, const char *text)
{
    host::log << text;
}

void skHostSendPacket(std::uint32_t, const std::uint8_t *bytes, int length)
{
    // QByteArray copies the bytes here, so a record does not depend on the kit's buffer after the
    // call.
    host::records.emplace_back(reinterpret_cast<const char *>(bytes), length);
}

namespace {

// Positions and sizes are fractions of the page, and the corners are relative to the origin. The
// same values go back to the kit in the next step.
struct Info
{
    quint16 type = 0;
    QPointF origin;
    QSizeF size;
    float angle = 0;
    SKPoints corners;
    std::vector<SKBuffer> members;
};

/** The last information record that the host got, or the known one when there is none. */
Info lastInfo(const Info &known = Info())
{
    // Searches from the newest record back. The known state is returned only if no record of kind
    // 89 is left at all: after a silent step the search finds an older one, possibly of another
    // shape, unless the test cleared the records first.
    for (auto found = host::records.rbegin(); found != host::records.rend(); ++found) {
        const QByteArray &record = *found;
        if (record[0] != 89)
            continue;
        Info info;
        QDataStream stream(record.mid(20));
        // Together with the 20 bytes cut off above, this puts the type at byte 37.
        stream.skipRawData(17);
        quint32 zValue = 0;
        float x = 0, y = 0, width = 0, height = 0;
        quint8 count = 0;
        quint16 members = 0;
        // The numbers are 4-byte floats. At its default precision the stream would take 8 bytes
        // for each and lose its place in the record.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream >> info.type >> zValue >> x >> y >> width >> height >> info.angle;
        stream.skipRawData(10);
        stream >> count;
        for (int i = 0; i < count; ++i) {
            quint8 valid = 0;
            float cornerX = 0, cornerY = 0;
            stream >> valid >> cornerX >> cornerY;
            info.corners.emplace_back(cornerX, cornerY);
            info.corners.back().valid = valid;
        }
        stream >> members;
        for (int i = 0; i < members; ++i) {
            char id[16];
            stream.readRawData(id, 16);
            info.members.emplace_back(id, 16);
        }
        info.origin = QPointF(x, y);
        info.size = QSizeF(width, height);
        return info;
    }
    return known;
}

/** A shape on a board of which one corner after the other is dragged, as the selection frame does it. */
class Shape
{
public:
    // Takes the box in pixels and draws it in a single step of phase 4, as fractions of the page:
    // an x of 200 on 1280 becomes 0.15625. No corners are passed, so the kit works them out from
    // the box and info learns them from the record. The item id comes from the host, which must
    // have one left.
    Shape(quint32 type, QSizeF page = QSizeF(1280, 590), QRectF rect = QRectF(200, 100, 300, 200))
        : kit(1)
        , page(page)
        , m_type(type)
        , m_id(host::newId())
    {
        kit.setContentSize(page.width(), page.height());
        kit.setShapeConfig(4, 0, nullptr, nullptr);
        kit.drawShape(type, 5, 4, m_id.data.data(), nullptr, rect.x() / page.width(), rect.y() / page.height(),
                      rect.width() / page.width(), rect.height() / page.height(), nullptr, 0, 0, nullptr);
        info = lastInfo();
    }

    // Moves one corner of the kept state by a distance in pixels, then lets the kit fit the others
    // to it. The kit gets the corner's index as well, because its rules depend on which one moved.
    // Steps add up, as each starts from what the previous one reported.
    void drag(int corner, QPointF by, quint32 phase = 1)
    {
        info.corners[std::size_t(corner)].translate(by.x() / page.width(), by.y() / page.height());
        kit.drawShape(m_type, 5, phase, m_id.data.data(), nullptr, info.origin.x(), info.origin.y(), info.size.width(),
                      info.size.height(), &info.corners, corner, info.angle, &info.members);
        info = lastInfo(info);
    }

    // The angle is absolute and in degrees. The current one goes along with it, so turn(72)
    // followed by turn(0) leads back to the start.
    void turn(double angle)
    {
        kit.transformShape(m_type, 5, 0, m_id.data.data(), nullptr, info.origin.x(), info.origin.y(), info.size.width(),
                           info.size.height(), &info.corners, info.angle, angle, &info.members);
        info = lastInfo(info);
    }

    /** A corner's place on the board in pixels. */
    SKPoint at(int corner) const
    {
        // For a corner 0.234375 from an origin of 0.15625 on a page 1280 wide, the sum is
        // 0.390625, which is pixel 500.
        const SKPoint &c = info.corners[std::size_t(corner)];
        return SKPoint((c.x + info.origin.x()) * page.width(), (c.y + info.origin.y()) * page.height());
    }

    // Measured in pixels, where 0 means a right angle. Taken from the fractions it would be wrong,
    // since x and y have different scales.
    double cosine(int vertex, int a, int b) const { return SKGeometry::cosineAtVertex(at(vertex), at(a), at(b)); }
    double side(int a, int b) const { return SKGeometry::distance(at(a), at(b)); }

    ZELShapeKit kit;
    Info info;
    QSizeF page;

private:
    quint32 m_type;
    SKBuffer m_id;
};

// The default tolerance of a tenth of a pixel lies well above the rounding in the records: a float
// just below 1 is off by at most 3e-8, under 0.001 pixels even on a page of 29500. A NaN fails,
// because its comparison is false.
bool near(double a, double b, double tolerance = 0.1)
{
    return std::abs(a - b) <= tolerance;
}

bool near(const SKPoint &a, const SKPoint &b)
{
    return near(a.x, b.x) && near(a.y, b.y);
}

/** Every number in every record, read back by the layout of the record. */
bool allFinite()
{
    for (const QByteArray &record : host::records) {
        QDataStream stream(record.mid(20));
        std::vector<double> values;
        const auto read = [&](int count) {
            for (int i = 0; i < count; ++i) {
                // The precision set on the stream decides whether 4 or 8 bytes are taken, so one
                // double serves both kinds of record.
                double value = 0;
                stream >> value;
                values.push_back(value);
            }
        };
        if (record[0] == 89) {
            // The 17 bytes that lastInfo skips too, then 2 for the type and 4 for the z value.
            stream.skipRawData(23);
            stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
            read(5);
            stream.skipRawData(10);
            quint8 count = 0;
            stream >> count;
            for (int i = 0; i < count; ++i) {
                stream.skipRawData(1);
                read(2);
            }
        } else if (record[0] == 71 && record[18] == 0) {
            const bool isArc = record[20] == 16;
            // The five numbers start at byte 42: the first point, two scales and the turn. The 12
            // bytes after them hold a zero field, the width and the colour.
            stream.skipRawData(22);
            read(5);
            stream.skipRawData(12);
            if (isArc)
                read(3);
        } else if (record[0] == 71 && record[18] == 1) {
            quint32 count = 0;
            stream.skipRawData(1);
            stream >> count;
            read(int(2 * count));
        }
        // A record shorter than its layout fails here as well, since a read past the end changes
        // the status.
        if (stream.status() != QDataStream::Ok ||
            !std::all_of(values.begin(), values.end(), [](double value) { return std::isfinite(value); }))
            return false;
    }
    return true;
}

} // namespace

class ShapeKitTest : public QObject
{
    Q_OBJECT

private slots:
    // QtTest calls this before each test function and each data row, so neither records nor an id
    // budget leak from one into the next.
    void init() { host::reset(); }

    // Pins the exact bytes. The other tests check geometry through their own reading of the
    // records, and a field that changed its place would mislead them.
    void recordsHaveTheBoardsLayout()
    {
        ZELShapeKit kit(1);
        kit.setContentSize(1280, 590);
        const std::uint8_t red[] = {255, 0, 0, 255};
        kit.setShapeConfig(8, 2, red, nullptr);
        const SKBuffer id(QByteArray(16, 'i').constData(), 16);
        const SKBuffer action(QByteArray(16, 'a').constData(), 16);
        kit.drawShape(SKLine, 7, 4, id.data.data(), action.data.data(), 0.25, 0.5, 0.5, 0.25, nullptr, 0, 0, nullptr);
        // In this order: start, points and end of the item, its information, and the package that
        // names them.
        QCOMPARE(host::records.size(), std::size_t(5));

        const QByteArray start = host::records[0];
        QCOMPARE(start.left(2), QByteArray::fromHex("4728"));
        QCOMPARE(start.mid(18, 4), QByteArray::fromHex("00010d28"));
        // The second argument of drawShape.
        QCOMPARE(start.mid(38, 4), QByteArray::fromHex("00000007"));
        QCOMPARE(start.mid(42).toHex(), QByteArray("3fd0000000000000" // x and y of the first point
                                                   "3fe0000000000000"
                                                   "3ff0000000000000" // not scaled, not turned
                                                   "3ff0000000000000"
                                                   "0000000000000000"
                                                   "00000000"
                                                   "00000008" // width and colour
                                                   "ff0000ff"
                                                   "020d2a" // dashes with long gaps
                                                   "00000000"
                                                   "01"));
        // The line ends at x = 0.25 + 0.5 = 0.75, which is 3fe8 and zeros. Its y stays at 0.5
        // although the box is 0.25 high: a fresh line runs level.
        QCOMPARE(host::records[1].mid(18).toHex(), QByteArray("01010d00000001"
                                                              "3fe8000000000000"
                                                              "3fe0000000000000"));
        // The end of an item is a bare header without any payload.
        QCOMPARE(host::records[2].size(), 20);
        const QByteArray package = host::records[4];
        // The action id given to drawShape becomes the id of the package.
        QCOMPARE(package.mid(2, 16), QByteArray(16, 'a'));
        // The 04 is the phase, and the id after the next byte is the item's own.
        QCOMPARE(package.mid(18, 18), QByteArray::fromHex("0400") + QByteArray(16, 'i'));
        QCOMPARE(package.mid(36, 2).toHex(), QByteArray("0002"));
        // The members are the drawn item and the information record, which start at bytes 2 of
        // their own records.
        QCOMPARE(package.mid(38), start.mid(2, 16) + host::records[3].mid(2, 16));
    }

    // The item keeps its id through a whole drag, so that each step replaces the last. The package
    // id may change at phase 0, but phases 1 and 2 must repeat the one that phase 0 used.
    void aDragKeepsItsIds()
    {
        Shape shape(SKRectangle);
        const std::vector<SKBuffer> members = shape.info.members;
        QByteArray packageId;
        for (quint32 phase : {0u, 1u, 2u}) {
            host::records.clear();
            shape.drag(2, QPointF(10, 20), phase);
            QByteArray kinds;
            for (const QByteArray &record : host::records)
                kinds += QByteArray::number(record[0]) + ':' + QByteArray::number(record[18]) + ' ';
            // Each step sends the complete set again, and the package at its end carries the
            // phase.
            QCOMPARE(kinds, "71:0 71:1 71:2 89:0 90:" + QByteArray::number(phase) + ' ');
            QVERIFY(shape.info.members.size() == 1 && shape.info.members[0].equals(members[0]));
            const QByteArray id = host::records.back().mid(2, 16);
            QVERIFY(phase == 0 || id == packageId);
            packageId = id;
        }
        // The step that ends an insertion has no corners and nothing to say.
        host::records.clear();
        shape.kit.drawShape(SKRectangle, 5, 2, shape.kit.currentShape->itemId.data.data(), nullptr, 0, 0, 1, 1, nullptr,
                            0, 0, nullptr);
        QVERIFY(host::records.empty());
    }

    // The tall page tells a rule kept in pixels from one kept in fractions: there 200 pixels are
    // 0.156 of the width but only 0.0068 of the height.
    void rulesHoldInPixels_data()
    {
        QTest::addColumn<QSizeF>("page");
        QTest::newRow("one page") << QSizeF(1280, 590);
        QTest::newRow("fifty pages") << QSizeF(1280, 29500);
    }
    void rulesHoldInPixels()
    {
        QFETCH(QSizeF, page);
        // Each corner gets new shapes, so one drag cannot hide or add to the error of another.
        for (int corner = 0; corner < 3; ++corner) {
            Shape right(SKRightTriangle, page);
            right.drag(corner, QPointF(33, -21));
            // The right angle sits at corner 1, whichever corner is dragged.
            QVERIFY(near(right.cosine(1, 0, 2), 0, 0.001));
            Shape isosceles(SKIsoscelesTriangle, page);
            isosceles.drag(corner, QPointF(33, -21));
            // Corner 0 is the tip between the two equal sides.
            QVERIFY(near(isosceles.side(0, 1), isosceles.side(0, 2)));
            Shape equilateral(SKEquilateralTriangle, page);
            equilateral.drag(corner, QPointF(33, -21));
            QVERIFY(near(equilateral.side(0, 1), equilateral.side(0, 2)));
            QVERIFY(near(equilateral.side(0, 1), equilateral.side(1, 2)));
        }
        for (int corner = 0; corner < 4; ++corner) {
            Shape rectangle(SKRectangle, page);
            // Turned first, so the right angles cannot come from sides that merely follow the
            // page's axes.
            rectangle.turn(30);
            rectangle.drag(corner, QPointF(33, -21));
            QVERIFY(near(rectangle.cosine(0, 1, 3), 0, 0.001) && near(rectangle.cosine(2, 1, 3), 0, 0.001));
            Shape square(SKSquare, page);
            square.drag(corner, QPointF(33, -21));
            QVERIFY(near(square.side(0, 1), square.side(1, 2)) && near(square.cosine(0, 1, 3), 0, 0.001));
            Shape rhombus(SKRhombus, page);
            const SKPoint still = rhombus.at((corner + 1) % 4);
            rhombus.drag(corner, QPointF(33, -21));
            QVERIFY(near(rhombus.at((corner + 1) % 4), still));
            QVERIFY(near(rhombus.side(0, 1), rhombus.side(1, 2)) && near(rhombus.side(2, 3), rhombus.side(3, 0)));
            Shape parallelogram(SKParallelogram, page);
            const SKPoint beside = parallelogram.at((corner + 1) % 4);
            const SKPoint opposite = parallelogram.at((corner + 2) % 4);
            parallelogram.drag(corner, QPointF(33, -21));
            QVERIFY(near(parallelogram.at((corner + 1) % 4), beside));
            // The dragged corner moves by (33, -21) and the opposite one by (-33, 21). Their sum
            // is unchanged, so with one neighbour fixed the other stays in place too.
            QVERIFY(near(parallelogram.at((corner + 2) % 4), SKPoint(opposite.x - 33, opposite.y + 21)));
        }
    }

    // The box of 100 by 50 gives a square of side 100, so corner 2 starts at (300, 200). The drag
    // takes it to (340, 220), which is 140 by 120 from corner 0 at (200, 100). The shorter 120
    // becomes the side and puts the corner at (320, 220).
    void aSquareTakesItsShorterSide()
    {
        Shape square(SKSquare, QSizeF(1280, 590), QRectF(200, 100, 100, 50));
        square.drag(2, QPointF(40, 20));
        QVERIFY(near(square.side(0, 1), 120));
        QVERIFY(near(square.at(2), SKPoint(320, 220)));
    }

    void theBoardMayGrowBetweenTwoSteps()
    {
        Shape circle(SKCircle);
        Shape square(SKSquare);
        for (Shape *shape : {&circle, &square}) {
            // Pixels must not move when the page grows, so the y fractions shrink by 0.02: 0.5 of
            // 590 and 0.01 of 29500 are both 295.
            const double factor = 590.0 / 29500.0;
            shape->page.setHeight(29500);
            shape->kit.setContentSize(1280, 29500);
            shape->info.origin.ry() *= factor;
            for (SKPoint &corner : shape->info.corners)
                corner.y *= factor;
        }
        circle.drag(2, QPointF(10, 0));
        // The circle starts with half the box's width, 150, as its radius and gains 10. Corner 1
        // is the upper left corner of the square around it, one radius from the centre on both
        // axes. A height remembered from before would spoil this.
        QVERIFY(near(circle.at(0).x - circle.at(1).x, 160) && near(circle.at(0).y - circle.at(1).y, 160));
        square.drag(2, QPointF(10, 10));
        QVERIFY(near(square.side(0, 1), 310) && near(square.side(1, 2), 310));
    }

    void handlesEndOnTheirAxis()
    {
        Shape circle(SKCircle);
        const SKPoint centre = circle.at(0);
        // The pointer ends 30 right of and 40 below the centre. The radius becomes the larger of
        // the two, 40, not the distance of 50, and the handle returns to the level axis.
        circle.drag(2, QPointF(30 - 150, 40));
        QVERIFY(near(circle.at(2), SKPoint(centre.x + 40, centre.y)));

        Shape sector(SKSector);
        QVERIFY(near(sector.side(0, 1), 200) && near(sector.side(1, 2), 200));
        // Corner 0 lies 200 above corner 1, so 50 downwards leaves a radius of 150, and corner 2
        // has to follow.
        sector.drag(0, QPointF(0, 50));
        QVERIFY(near(sector.side(0, 1), 150) && near(sector.side(1, 2), 150));

        Shape ellipse(SKEllipse);
        ellipse.turn(90);
        const double halfHeight = ellipse.side(0, 1);
        // Only the part along the axis counts: 150 + 50 = 200, while the 25 sideways are dropped
        // and the other axis keeps its length.
        ellipse.drag(2, QPointF(25, 50)); // the wide axis now points down
        QVERIFY(near(ellipse.side(0, 2), 200) && near(ellipse.side(0, 1), halfHeight));
        QVERIFY(near(ellipse.at(2), SKPoint(ellipse.at(0).x, ellipse.at(0).y + 200)));
        // From 200 below the centre, 450 upwards leads to 250 above it. The handle stays on the
        // side of the pointer.
        ellipse.drag(2, QPointF(0, -450)); // past the centre
        QVERIFY(near(ellipse.at(2).y, ellipse.at(0).y - 250));
    }

    void turningKeepsASolidShape()
    {
        for (quint32 type :
             {SKLine, SKTriangle, SKRightTriangle, SKQuadrilateral, SKRectangle, SKTrapezoid, SKEllipse}) {
            Shape shape(type);
            const double before = shape.side(0, 1);
            const SKPoint first = shape.at(0);
            const QSizeF size = shape.info.size;
            // After a load the kit does not know the shape, and still has to report its size.
            shape.kit.currentShape = createShapeByType(0);
            shape.turn(72);
            QVERIFY2(shape.info.size.width() > 0 && shape.info.size.height() >= 0, qPrintable(QString::number(type)));
            QVERIFY(near(shape.side(0, 1), before));
            if (type == SKRectangle) {
                // Back at 0 degrees the first corner and the width must be the original ones, so
                // the turn may not be worked into the reported size.
                shape.turn(0);
                QVERIFY(near(shape.at(0), first) && near(shape.info.size.width(), size.width(), 0.001));
            }
        }
        // These types do not turn: the kit must answer with no record at all, not with an
        // unchanged one.
        for (quint32 type : {SKArrow, SKCircle, SKSector}) {
            Shape shape(type);
            host::records.clear();
            shape.turn(45);
            QVERIFY(host::records.empty());
        }
    }

    void theEndOfADragKeepsTheShapeInPlace()
    {
        Shape triangle(SKTriangle);
        triangle.drag(1, QPointF(50, 0));
        // Moves two corners by 12.8 and 5.9 pixels without telling the origin, so the corners no
        // longer fit their box. The closing step has to shift the origin to them while the corner
        // keeps its place on the board.
        triangle.info.corners[1].translate(0.01, 0);
        triangle.info.corners[0].translate(0, 0.01);
        const SKPoint corner = triangle.at(1);
        triangle.drag(1, QPointF(), 2);
        QVERIFY(near(triangle.at(1), corner));
        QCOMPARE(SKGeometry::minCorner(triangle.info.corners).x, 0.0);
    }

    void trapezoidsStayTrapezoids()
    {
        // The fixed seed lets a failing run be repeated, and the message names type, angle and
        // step.
        std::mt19937 random(7);
        std::uniform_real_distribution<double> step(-120, 120);
        for (quint32 type : {SKTrapezoid, SKRightTrapezoid, SKIsoscelesTrapezoid}) {
            for (int angle = 0; angle < 360; angle += 24) {
                Shape shape(type, QSizeF(1280, 590), QRectF(400, 200, 300, 200));
                shape.turn(angle);
                const double a = SKGeometry::degToRad(angle);
                // Turns a side back into the shape's own axes, so one check serves all angles. At
                // 90 degrees a side of (0, 10) on the board becomes (10, 0).
                const auto along = [&](int from, int to) {
                    const SKPoint p = shape.at(from), q = shape.at(to);
                    return QPointF((q.x - p.x) * std::cos(a) + (q.y - p.y) * std::sin(a),
                                   (q.y - p.y) * std::cos(a) - (q.x - p.x) * std::sin(a));
                };
                for (int i = 0; i < 200; ++i) {
                    shape.drag(int(random() % 4), QPointF(step(random), step(random)));
                    const QPointF top = along(0, 1);
                    const QPointF bottom = along(3, 2);
                    const QString where = QString("%1 at %2, step %3").arg(type).arg(angle).arg(i);
                    QVERIFY2(near(top.y(), 0, 0.5) && near(bottom.y(), 0, 0.5), qPrintable(where));
                    // Both parallel sides must point the same way, or the shape would cross
                    // itself. A side may shrink to nothing, hence the 2 pixels of slack.
                    QVERIFY2(top.x() > -2 && bottom.x() > -2, qPrintable(where));
                    if (type == SKRightTrapezoid)
                        QVERIFY2(near(along(0, 3).x(), 0, 0.5), qPrintable(where));
                }
            }
        }
    }

    void aFlatShapeFollowsThePointer()
    {
        // Rounding in the records moves corners that lay at one place; it must not give the shape a direction.
        const auto dragOnto = [](Shape &shape, int corner, const SKPoint &target) {
            // Brings the corner to a place on the board, whatever its present position.
            shape.drag(corner, QPointF(target.x - shape.at(corner).x, target.y - shape.at(corner).y));
        };
        for (int angle = 0; angle < 360; angle += 15) {
            const QByteArray where = "at " + QByteArray::number(angle);
            Shape ellipse(SKEllipse);
            ellipse.turn(angle);
            // The target lies on the wide axis, so the height becomes zero. The width handle must
            // still work without the other axis to give a direction.
            dragOnto(ellipse, 1, SKGeometry::midPoint(ellipse.at(0), ellipse.at(2)));
            const double halfWidth = ellipse.side(0, 2);
            dragOnto(ellipse, 2, SKGeometry::midPoint(ellipse.at(0), ellipse.at(2)));
            QVERIFY2(near(ellipse.side(0, 2), halfWidth / 2), where);

            Shape rhombus(SKRhombus, QSizeF(1280, 2950), QRectF(10, 110, 100, 200));
            rhombus.turn(angle);
            const SKPoint right = rhombus.at(1);
            const SKPoint left = rhombus.at(3);
            // 35 percent of the way from right to left, so the target is on the diagonal but off
            // its centre. Corner 0 presses the rhombus flat there, then corner 1 is brought to the
            // very same point.
            const SKPoint target(0.65 * right.x + 0.35 * left.x, 0.65 * right.y + 0.35 * left.y);
            dragOnto(rhombus, 0, target);
            dragOnto(rhombus, 1, target);
            QVERIFY2(near(rhombus.at(1), target), where);
        }
        // Pressed flat, a rhombus opens again in any direction.
        Shape rhombus(SKRhombus);
        dragOnto(rhombus, 0, SKGeometry::midPoint(rhombus.at(1), rhombus.at(3)));
        const SKPoint centre = rhombus.at(0);
        dragOnto(rhombus, 1, SKPoint(centre.x + 112, centre.y - 68));
        // The corner opposite the dragged one mirrors it through the centre.
        QVERIFY(near(rhombus.at(3), SKPoint(centre.x - 112, centre.y + 68)));

        Shape triangle(SKRightTriangle);
        // The ends of the two legs. Pulling one onto the right angle leaves a leg without length
        // or direction, and 2 - corner, the other end, may not move then or on the way back.
        for (const int corner : {0, 2}) {
            const SKPoint still = triangle.at(2 - corner);
            const SKPoint before = triangle.at(corner);
            dragOnto(triangle, corner, triangle.at(1));
            QVERIFY(near(triangle.at(2 - corner), still));
            dragOnto(triangle, corner, before);
            QVERIFY(near(triangle.at(2 - corner), still));
        }

        Shape trapezoid(SKTrapezoid);
        // Lifts the lower side onto the upper one, so the height is zero.
        trapezoid.drag(3, QPointF(0, trapezoid.at(0).y - trapezoid.at(3).y));
        const auto middle = [&trapezoid] {
            return SKGeometry::midPoint(SKGeometry::midPoint(trapezoid.at(0), trapezoid.at(1)),
                                        SKGeometry::midPoint(trapezoid.at(2), trapezoid.at(3)));
        };
        const SKPoint before = middle();
        // Ninety turns of one degree each, so that a small drift in each step would add up to a
        // visible one.
        for (int angle = 1; angle <= 90; ++angle)
            trapezoid.turn(angle);
        QVERIFY(near(middle(), before));
    }

    void noRecordCarriesANonFiniteNumber()
    {
        std::mt19937 random(11);
        // Few values make corners coincide often, which gives sides of length zero to divide by; 0
        // and 0.5 stand twice for that reason. 1e25 still fits into a float, but its square does
        // not.
        const double places[] = {0, 0, 0.25, 0.5, 0.5, 1, -3, 1e25};
        std::vector<quint32> types{SKArrow, SKLine};
        for (quint32 type = SKTriangle; type <= SKEllipse; ++type) {
            if (isDrawnShapeType(type))
                types.push_back(type);
        }
        for (quint32 type : types) {
            Shape shape(type);
            for (int i = 0; i < 300; ++i) {
                for (SKPoint &corner : shape.info.corners) {
                    corner.x = places[random() % std::size(places)];
                    corner.y = places[random() % std::size(places)];
                }
                // Cleared so that allFinite judges this step alone. A step that sends nothing
                // passes.
                host::records.clear();
                shape.drag(int(random() % shape.info.corners.size()), QPointF(), random() % 3);
                QVERIFY2(allFinite(), qPrintable(QString::number(type)));
                host::records.clear();
                shape.turn(double(random() % 360));
                QVERIFY2(allFinite(), qPrintable(QString::number(type)));
            }
        }
    }

    void unusableInputSendsNothing()
    {
        // Runs the first and last phase of a drag and a turn on a fresh kit. The reset comes after
        // the set-up, so only these calls count. The log must be empty exactly when isLogged is
        // false, and the caller's corners must come back untouched.
        const auto expectSilence = [](quint32 type, SKPoints corners, double angle, bool isLogged) {
            ZELShapeKit kit(1);
            kit.setContentSize(1280, 590);
            host::reset();
            const SKPoints before = corners;
            for (quint32 phase : {0, 2})
                kit.drawShape(type, 0, phase, nullptr, nullptr, 0, 0, 0.1, 0.1, &corners, 0, angle, nullptr);
            kit.transformShape(type, 0, 0, nullptr, nullptr, 0, 0, 0.1, 0.1, &corners, 0, angle, nullptr);
            bool same = host::records.empty() && host::log.isEmpty() == !isLogged;
            for (std::size_t i = 0; i < before.size(); ++i)
                same = same && std::memcmp(&before[i].x, &corners[i].x, 2 * sizeof(double)) == 0;
            return same;
        };
        const SKPoints four{SKPoint(0.1, 0.1), SKPoint(0.2, 0.1), SKPoint(0.2, 0.2), SKPoint(0.1, 0.2)};
        QVERIFY(expectSilence(SKRectangle, SKPoints(four.begin(), four.begin() + 3), 0, false));
        // Three corners are too few even for a triangle.
        QVERIFY(expectSilence(SKTriangle, SKPoints(four.begin(), four.begin() + 3), 0, false));
        QVERIFY(expectSilence(SKEllipse, SKPoints(four.begin(), four.begin() + 2), 0, false));
        QVERIFY(expectSilence(SKLine, SKPoints(four.begin(), four.begin() + 1), 0, false));
        QVERIFY(expectSilence(SKQuadrilateral, {}, 0, false));
        QVERIFY(expectSilence(2314, four, 0, false));
        QVERIFY(expectSilence(SKUnnamedTriangle, four, 0, false));
        // Numbers that are not finite are refused with a log entry, unlike a wrong count or type,
        // which is passed over in silence.
        QVERIFY(expectSilence(SKRectangle, four, std::nan(""), true));
        SKPoints broken = four;
        broken[2].x = INFINITY;
        QVERIFY(expectSilence(SKRectangle, broken, 0, true));

        ZELShapeKit kit(1);
        kit.setContentSize(0, 590);
        host::reset();
        kit.drawShape(SKRectangle, 0, 4, nullptr, nullptr, 0, 0, 1, 1, nullptr, 0, 0, nullptr);
        QVERIFY(host::records.empty());
        QCOMPARE(host::log, QStringList("error draw content size"));
    }

    void itemsNeverGoOutWithoutTheirPackage()
    {
        // The arrow needs seven: for itself, its package, two items with their records and the information.
        for (int ids = 0; ids < 8; ++ids) {
            ZELShapeKit kit(1);
            kit.setContentSize(1280, 590);
            host::reset();
            // Must follow reset, which makes the budget endless again.
            host::idsLeft = ids;
            kit.drawShape(SKArrow, 0, 4, nullptr, nullptr, 0, 0, 1, 1, nullptr, 0, 0, nullptr);
            // All or nothing: with six ids the kit may not send even the items it already has ids
            // for.
            QCOMPARE(host::records.empty(), ids < 7);
        }
        ZELShapeKit kit(1);
        kit.setContentSize(1280, 590);
        host::reset();
        kit.drawShape(SKArrow, 0, 1, nullptr, nullptr, 0, 0, 1, 1, nullptr, 0, 0, nullptr);
        QVERIFY(host::records.empty()); // a drag that never began
    }
};

// The kit needs no window, so the tests run without a GUI application.
QTEST_GUILESS_MAIN(ShapeKitTest)
#include "tst_shapekit.moc"
