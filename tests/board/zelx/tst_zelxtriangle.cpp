/*
 * Tests a triangle shape through its life: drawing vertex by vertex, saving and reopening,
 * resizing by pen, handle or factor, and hit testing. Each test starts with two empty boards,
 * draws on the first and uses the second only where the same change must give the same picture
 * elsewhere. Results are mostly compared as corner positions in the scene, so position, rotation
 * and local geometry are checked together. Resizing goes in two steps throughout: a calculation
 * returns geometry bytes, and the shape changes when those bytes are set.
 */
#include "boardtest.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBase/painttypes.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxtriangle.h"

#include <QDataStream>

#include <memory>

namespace {

using Points = QVector<QPointF>;

const Points corners{QPointF(10, 10), QPointF(50, 10), QPointF(30, 40)};

/** What everybody sees, turned as it is. */
Points shownCorners(const ZelXTriangle *triangle)
{
    // polygon() holds coordinates relative to pos(), so two equal polygons may still be shown in
    // different places. Mapping to the scene brings in position and rotation.
    return triangle->mapToScene(triangle->polygon());
}

// Vertex order counts: the same corners listed from another start are not near. The size test
// comes first because this form of std::equal reads as many elements from b as a has.
bool isNear(const Points &a, const Points &b, double tolerance = 0.01)
{
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), [tolerance](QPointF p, QPointF q) {
               return QLineF(p, q).length() <= tolerance;
           });
}

} // namespace

class TestTriangle : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();
    void isASliverUntilTheThirdVertex();
    void recordsKeepTheTriangle_data();
    void recordsKeepTheTriangle();
    void oldRecordsOpenFinished();
    void geometryDataAreTakenWholeOrNotAtAll();
    void penSetsTheSize();
    void draggedCornerLeavesTheOppositeOne_data();
    void draggedCornerLeavesTheOppositeOne();
    void lockedOneKeepsItsSize();
    void pressHitsTheOutline();

private:
    static ZelXTriangle *draw(TestBoard &board, const Points &points = corners);

    std::unique_ptr<TestBoard> m_board;
    std::unique_ptr<TestBoard> m_otherBoard;
};

// Qt Test calls this before each test function and again for each data row, so no shape or flag
// carries over. The line width of 2 is what recordsKeepTheTriangle later expects to read back.
void TestTriangle::init()
{
    m_board = std::make_unique<TestBoard>(1);
    m_otherBoard = std::make_unique<TestBoard>(2);
    m_board->scene()->getPaintParam()->setLineWidth(2);
}

void TestTriangle::cleanup()
{
    m_board.reset();
    m_otherBoard.reset();
}

// The result is null if the board yields some other shape type. Callers use it unchecked and never
// delete it.
ZelXTriangle *TestTriangle::draw(TestBoard &board, const Points &points)
{
    return dynamic_cast<ZelXTriangle *>(board.draw(points, ShapeTriangle));
}

void TestTriangle::isASliverUntilTheThirdVertex()
{
    ZelXTriangle triangle(m_board->scene());
    const QPointF a = corners[0], b = corners[1], c = corners[2];
    triangle.drawPt(a, false, true);
    // There are three vertices from the first press on: the second is one unit away on both axes,
    // which keeps the bounding rectangle from being empty while the shape still offers nothing to
    // hit.
    QCOMPARE(triangle.polygon(), Points({a, a + QPointF(1, 1), a}));
    QVERIFY(triangle.shape().isEmpty() && !triangle.boundingRect().isEmpty());
    triangle.drawingPt(b);
    QCOMPARE(triangle.polygon(), Points({a, b, a}));
    triangle.drawingPt(c);
    QCOMPARE(triangle.polygon(), corners);
    triangle.drawEnd();
    // Finishing moves the origin to the middle of the bounding box: x (10 + 50) / 2 = 30, y (10 +
    // 40) / 2 = 25. The corner (10, 10) then becomes (-20, -15) locally.
    QCOMPARE(triangle.pos(), QPointF(30, 25));
    QCOMPARE(triangle.polygon(), Points({QPointF(-20, -15), QPointF(20, -15), QPointF(0, 15)}));

    // Its end was taken for granted too early.
    ZelXTriangle another(m_board->scene());
    another.drawPt(a, false, true);
    another.drawingPt(b);
    another.drawEnd();
    another.drawingPt(c);
    another.drawEnd();
    QCOMPARE(another.pos(), triangle.pos());
    QCOMPARE(another.polygon(), triangle.polygon());
}

void TestTriangle::recordsKeepTheTriangle_data()
{
    QTest::addColumn<bool>("compact");
    QTest::addColumn<int>("length");
    QTest::newRow("full") << false << 127;
    QTest::newRow("compact") << true << 64;
}

void TestTriangle::recordsKeepTheTriangle()
{
    QFETCH(bool, compact);
    QFETCH(int, length);
    const auto record = [compact](ZelXShape *shape) {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        if (compact) {
            // Must be set before encoding: it makes the stream write each double as 4 bytes
            // instead of 8.
            stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
            shape->encodeZip(stream, 0, 1, true);
        } else {
            shape->encode(stream, 0, 1);
        }
        return bytes;
    };
    const auto read = [&](const QByteArray &bytes) {
        // The leading 5 bytes are the quint8 type and the qint32 length, which createFromData does
        // not get.
        return std::unique_ptr<ZelXTriangle>(dynamic_cast<ZelXTriangle *>(ZelXShape::createFromData(
            ShapeTriangle, bytes.mid(5), ZelXShape::TransMatrix(), m_board->scene(), compact, true)));
    };

    ZelXTriangle *triangle = draw(*m_board);
    triangle->setFillColor(QColor(1, 2, 3, 4));
    triangle->setPosAndRotation(10, 10, 30);
    const QByteArray bytes = record(triangle);
    QDataStream start(bytes);
    quint8 type;
    qint32 announced;
    start >> type >> announced;
    QCOMPARE(announced, length);
    const auto same = read(bytes);
    QVERIFY(isNear(shownCorners(same.get()), shownCorners(triangle)));
    QCOMPARE(same->getFillColor(), triangle->getFillColor());
    QCOMPARE(same->getPenWidth(), 2);

    // Every shorter prefix must still give an object, since the result is dereferenced without a
    // check. Up to size 5 nothing at all is left after the header is skipped.
    for (int size = 0; size < bytes.size(); ++size)
        QVERIFY(read(bytes.left(size))->getPoints().size() <= 3);
    // Four vertices at most, none of them off the board.
    const QPointF far(1e12, 0);
    const Points many{corners[0], far, corners[1], corners[2], QPointF(20, 20), QPointF(5, 5)};
    ZelXTriangle *crowded = draw(*m_board, many);
    // Six points go in and five stay on the drawn shape; reading its record back cuts them to
    // four.
    QCOMPARE(crowded->getPoints().size(), 5);
    QCOMPARE(read(record(crowded))->getPoints().size(), 4);
}

void TestTriangle::oldRecordsOpenFinished()
{
    // Records with one or two points must open as well, and keep just that many vertices, because
    // isNear compares the sizes too.
    for (int count = 1; count <= 3; ++count) {
        WbfObject::_tagStroke stroke;
        stroke.penWidth = 3;
        stroke.color = QColor(Qt::red);
        stroke.pointCount = quint32(count);
        for (const QPointF &point : corners.mid(0, count)) {
            const double values[] = {m_board->scene()->normalizeX(point.x()), m_board->scene()->normalizeY(point.y())};
            // The doubles are copied as they lie in memory, so they have the byte order of the
            // machine, not the one QDataStream would give them.
            stroke.points.bytes.append(reinterpret_cast<const char *>(values), sizeof(values));
        }
        QByteArray bytes;
        QDataStream out(&bytes, QIODevice::WriteOnly);
        out << stroke;
        ZelXTriangle triangle(m_board->scene());
        QDataStream stream(bytes);
        triangle.deserialize(stream);
        QVERIFY(triangle.isDrawFinished());
        QVERIFY(isNear(shownCorners(&triangle), corners.mid(0, count)));
        QCOMPARE(triangle.getPenWidth(), 3);
    }
}

void TestTriangle::geometryDataAreTakenWholeOrNotAtAll()
{
    ZelXTriangle *triangle = draw(*m_board);
    for (bool compact : {false, true}) {
        const QByteArray data = triangle->getGeometryData(compact);
        // Both sizes fit a leading count of 2 or 4 bytes and three x, y pairs: 2 + 6 * 4 = 26 and
        // 4 + 6 * 8 = 52.
        QCOMPARE(data.size(), compact ? 26 : 52);
        for (int size = 0; size < data.size(); ++size)
            triangle->setGeometryData(data.left(size), compact);
        QByteArray boundless = data;
        boundless.replace(0, compact ? 2 : 4, QByteArray(compact ? 2 : 4, '\xFF'));
        triangle->setGeometryData(boundless, compact);
        triangle->setGeometryData(QByteArray(compact ? 2 : 4, '\0'), compact);
        // Read as a float, four 0x7F bytes give about 3.4e38 in either byte order. That is finite,
        // so a test for NaN or infinity alone would let it through.
        triangle->setGeometryData(data.left(data.size() - 4) + QByteArray(4, '\x7F'), compact);
        // One check covers all the bad input above, as no good data are set in between that could
        // repair a damaged triangle.
        QVERIFY(isNear(shownCorners(triangle), corners));
    }
}

void TestTriangle::penSetsTheSize()
{
    ZelXTriangle *triangle = draw(*m_board, {QPointF(100, 100), QPointF(190, 100), QPointF(100, 190)});
    const auto step = [triangle](QPointF pen) {
        triangle->setGeometryData(triangle->calcuSize(pen, true, true), true);
        return shownCorners(triangle);
    };
    triangle->calcuSizeStart(QRectF(), -1, true, true);
    // This first pen position is near the corner (190, 100), and its result is not checked.
    step(QPointF(195, 95));
    const Points doubled{QPointF(70, 70), QPointF(250, 70), QPointF(70, 250)};
    // The expected corners are twice as far from the mean of the three, (130, 130). The corner
    // (190, 100) is (60, -30) away from it and the pen (120, -60), hence the factor 2.
    QVERIFY(isNear(step(QPointF(250, 70)), doubled));
    // ignoreMessage also demands the message: the test fails if the warning does not come. The
    // refused pen must leave the last accepted size.
    QTest::ignoreMessage(QtWarningMsg, "newSceneRectF out of the minimum region.");
    QVERIFY(isNear(step(QPointF(145, 115)), doubled));
    QTest::ignoreMessage(QtWarningMsg, "newSceneRectF out of view screen.");
    QVERIFY(isNear(step(QPointF(9000, 9000)), doubled));

    // The next pen begins with the triangle as it is now.
    triangle->ZelXShape::setPos(300, 300);
    triangle->calcuSizeStart(QRectF(), -1, true, true);
    // The triangle is now 180 wide with its top left at (300, 300), so the pen is right on its
    // corner and the factor is 1. A start that kept the earlier geometry would miss these corners.
    QVERIFY(isNear(step(QPointF(480, 300)), {QPointF(300, 300), QPointF(480, 300), QPointF(300, 480)}));
}

void TestTriangle::draggedCornerLeavesTheOppositeOne_data()
{
    QTest::addColumn<int>("handle");
    QTest::newRow("top left") << int(HandleTopLeft);
    QTest::newRow("top right") << int(HandleTopRight);
    QTest::newRow("bottom right") << int(HandleBottomRight);
    QTest::newRow("bottom left") << int(HandleBottomLeft);
}

void TestTriangle::draggedCornerLeavesTheOppositeOne()
{
    QFETCH(int, handle);
    TestChannel channel;
    channel.join(*m_board);
    channel.join(*m_otherBoard);
    ZelXTriangle *triangle = draw(*m_board, {QPointF(400, 300), QPointF(520, 310), QPointF(430, 400)});
    // The second board has no triangle to find until the channel has delivered the drawing.
    channel.deliverAll();
    auto *other = dynamic_cast<ZelXTriangle *>(m_otherBoard->scene()->findShape(triangle->getItemId()));
    QVERIFY(other);
    for (ZelXTriangle *shape : {triangle, other})
        shape->setPosAndRotation(shape->getX(), shape->getY(), 40);
    QVERIFY(isNear(shownCorners(other), shownCorners(triangle)));

    const QRectF frame = triangle->getSceneRect();
    const Points frameCorners{frame.topLeft(), frame.topRight(), frame.bottomRight(), frame.bottomLeft()};
    // Needs even handle values running clockwise from 0 at the top left, in the order of
    // frameCorners. A handle of 4 gives index 2, bottom right, and its opposite (2 + 2) % 4 = 0,
    // top left.
    const QPointF dragged = frameCorners[handle / 2], opposite = frameCorners[(handle / 2 + 2) % 4];
    triangle->calcuSizeStart(frame, handle, true, false);
    const QByteArray data = triangle->calcuSize(opposite + (dragged - opposite) * 1.5, true, false);
    for (ZelXTriangle *shape : {triangle, other}) {
        shape->setGeometryData(data, true);
        const QRectF grown = shape->getSceneRect();
        const Points now{grown.topLeft(), grown.topRight(), grown.bottomRight(), grown.bottomLeft()};
        // The pen keeps its width.
        QVERIFY(QLineF(now[(handle / 2 + 2) % 4], opposite).length() < 1.5);
        QVERIFY(grown.width() > frame.width() * 1.4);
    }
    QVERIFY(isNear(shownCorners(other), shownCorners(triangle)));
}

void TestTriangle::lockedOneKeepsItsSize()
{
    ZelXTriangle *triangle = draw(*m_board);
    triangle->ZelXShape::setFlags(ZelXShape::FlagLockSize);
    triangle->calcuSizeStart(triangle->getSceneRect(), HandleBottomRight, true, false);
    triangle->setGeometryData(triangle->calcuSize(QPointF(300, 300), true, false), true);
    triangle->startScale(true);
    triangle->setGeometryData(triangle->scaleBy(3, true), true);
    // canResize() stays true under the lock, so it cannot be used to tell whether the size is
    // locked.
    QVERIFY(triangle->canResize() && isNear(shownCorners(triangle), corners));
    triangle->ZelXShape::setFlags(0);
    // The startScale made under the lock still serves here: the width goes from 40 to 3 * 40 =
    // 120.
    triangle->setGeometryData(triangle->scaleBy(3, true), true);
    QCOMPARE(qRound(triangle->getWidth()), 120);
}

void TestTriangle::pressHitsTheOutline()
{
    ZelXTriangle *triangle = draw(*m_board, {QPointF(100, 100), QPointF(300, 100), QPointF(200, 300)});
    const auto isHit = [triangle](QPointF point) { return triangle->shape().contains(triangle->mapFromScene(point)); };
    // (150, 200) is the middle of the left edge, and (200, 105) is 5 units inside the top one,
    // still close enough to hit. (200, 180) is well inside and is missed while there is no fill.
    QVERIFY(isHit(QPointF(200, 105)) && isHit(QPointF(150, 200)) && !isHit(QPointF(200, 180)));
    triangle->setFillColor(QColor(Qt::green));
    // With a fill the inside counts too, but not the whole bounding box: at y = 250 the left edge
    // is at x = 175, so (110, 250) stays outside.
    QVERIFY(isHit(QPointF(200, 180)) && !isHit(QPointF(110, 250)));
}

QTEST_MAIN(TestTriangle)

#include "tst_zelxtriangle.moc"
