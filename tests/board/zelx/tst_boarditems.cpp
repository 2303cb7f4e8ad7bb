/*
 * Tests drawable board items by building them on throwaway boards and comparing box, look, hits or
 * painted pixels with expected values. Before each run two boards are made with scenes of 1000 by
 * 500; most tests use the first, and the second receives what is decoded from records or delivered
 * through a channel. Items come either from the local helpers, which go through press, move and
 * release by hand, or from the board's own drawing. Geometry changes follow a fixed order: begin a
 * resize or pinch, ask the item for new geometry data, then hand those data back to it.
 */
#include "boardtest.h"

#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commandchangesize.h"
#include "commands/newcommands/commandfactory.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxellipse.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxsymbols.h"

#include <QPaintEvent>
#include <QPainter>

#include <cmath>
#include <cstring>
#include <limits>
#include <memory>

namespace {

const double notANumber = std::numeric_limits<double>::quiet_NaN();
// Default matrix, passed wherever a record is to be read without being shifted or scaled; the
// tests that compare scene rectangles after reading depend on that.
const ZelXShape::TransMatrix inPlace;

// A cast across the class hierarchy, decided at run time: it yields null for a shape that is no
// graphics item, and the callers here use the result without asking.
QGraphicsItem *graphics(ZelXShape *shape)
{
    return dynamic_cast<QGraphicsItem *>(shape);
}

// The box is in scene coordinates but leaves out rotation: an item turned by 90 degrees still
// reports the width and height it had before. The graphics item's own position is the centre of
// this box, not its corner.
QRectF box(const ZelXShape *shape)
{
    return QRectF(shape->getX(), shape->getY(), shape->getWidth(), shape->getHeight());
}

// Compares by absolute distance, since coordinates that went through single precision or
// trigonometry are rarely equal to the last bit. A rectangle containing NaN is near nothing, not
// even itself, because each comparison with NaN is false.
bool isNear(const QRectF &a, const QRectF &b, double tolerance = 1e-3)
{
    return QLineF(a.topLeft(), b.topLeft()).length() < tolerance &&
           QLineF(a.bottomRight(), b.bottomRight()).length() < tolerance;
}

// A macro and not a function, so that a failure is reported with the line of the test and the
// return inside QVERIFY2 leaves the test itself. For the same reason it fits only into functions
// returning void. Both arguments are evaluated once.
#define COMPARE_RECTS(actual, expected)                                                                                \
    do {                                                                                                               \
        const QRectF actualRect = actual;                                                                              \
        const QRectF expectedRect = expected;                                                                          \
        QString message;                                                                                               \
        QDebug(&message) << actualRect << "instead of" << expectedRect;                                                \
        QVERIFY2(isNear(actualRect, expectedRect), qPrintable(message));                                               \
    } while (false)

/** What a user sees of an item. */
QString look(ZelXShape *shape)
{
    QString text;
    // The temporary QDebug writes into the string when it is destroyed at the end of this
    // statement, so the text is complete before more is appended. Rectangle and rotation are
    // rounded to whole numbers, which hides the small losses of a single-precision record.
    QDebug(&text) << shape->getType() << shape->getSceneRect().toRect() << shape->getPenWidth() << shape->getLineColor()
                  << shape->getFillColor() << shape->getLineStyle() << shape->getDashPattern()
                  << qRound(shape->getRotation()) << shape->getFlags() << shape->isDrawFinished();
    // A line has the same rectangle whichever end was drawn first, so the side of p2 is added to
    // tell the directions apart. The sign of x is enough because the line's coordinates are
    // relative to its centre.
    if (const auto *line = dynamic_cast<QGraphicsLineItem *>(shape))
        text += QStringLiteral(" dashes begin at %1").arg(line->line().p2().x() > 0 ? "the right" : "the left");
    return text;
}

// Builds a stroke record in the old layout. The claimed number of points is independent of the
// points really stored, so a test can let a record promise more than it holds.
QByteArray oldRecord(const QVector<QPointF> &points, quint32 claimed)
{
    WbfObject::_tagStroke stroke;
    stroke.penWidth = 3;
    stroke.color = QColor(Qt::red);
    stroke.pointCount = claimed;
    for (const QPointF &point : points) {
        // Each point becomes two raw doubles, 16 bytes in the byte order of the machine, and not a
        // QPointF written by the stream.
        const double values[] = {point.x(), point.y()};
        stroke.points.bytes.append(reinterpret_cast<const char *>(values), sizeof(values));
    }
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    // The number behind the stroke is a marker: a reader that takes too few or too many bytes will
    // not find it as the next value.
    stream << stroke << quint32(0xABCD);
    return bytes;
}

} // namespace

/** Rectangles, lines, ellipses and circles, and what every item does the same way. */
class TestBoardItems : public QObject
{
    Q_OBJECT

private slots:
    // QtTest calls init before and cleanup after each data row, not just once for each function,
    // so no row sees the items or paint settings of another.
    void init();
    void cleanup();
    void drawnBox_data();
    void drawnBox();
    void shiftSnapsALine_data();
    void shiftSnapsALine();
    void recordsKeepTheLook_data();
    void recordsKeepTheLook();
    void newerRecordKeepsTheOwnGeometry();
    void damagedRecordKeepsTheOwnGeometry();
    void oldRecords_data();
    void oldRecords();
    void oldCircleIsSolid();
    void otherBoardShowsTheSame_data();
    void otherBoardShowsTheSame();
    void copyLiesBesideTheItem();
    void flagsDecideWhatIsAllowed();
    void withoutAViewThereAreNoItems();
    void pressBesideAThinLine();
    void pressOnInkHits_data();
    void pressOnInkHits();
    void onlyFilledItemsAreHitInside();
    void selectionToolHasTheMoveCursor();
    void decorations();
    void removedDashesLeaveNothingBehind();
    void finestDashesAreSolid();
    void damagedGeometryDataChangeNothing_data();
    void damagedGeometryDataChangeNothing();
    void lockedItemKeepsItsSize_data();
    void lockedItemKeepsItsSize();
    void turnedItemFollowsItsHandleOnBothBoards_data();
    void turnedItemFollowsItsHandleOnBothBoards();
    void undoGetsTheGeometryFromBefore();
    void draggedEndOfALine();
    void penSetsTheSizeOfARecognisedShape();
    void pinchedItemStaysInView();

private:
    // Creates an item of the given type and adds it to the scene, which then owns it. Without a
    // scene argument it goes to the first board. Its drawing has not begun yet.
    ZelXShape *make(int type, ZelGraphicsScene *scene = nullptr);
    // Draws a whole item from two points. The caller gets a borrowed pointer; the scene keeps the
    // item.
    ZelXShape *draw(int type, QPointF from, QPointF to, ZelGraphicsScene *scene = nullptr);

    std::unique_ptr<TestBoard> m_board;
    std::unique_ptr<TestBoard> m_otherBoard;
    // Borrowed from the boards above and set again for each run, so these pointers must not be
    // used after cleanup.
    ZelGraphicsScene *m_scene = nullptr;
    ZelGraphicsScene *m_otherScene = nullptr;
};

void TestBoardItems::init()
{
    m_board = std::make_unique<TestBoard>(1);
    m_otherBoard = std::make_unique<TestBoard>(2);
    m_scene = m_board->scene();
    m_otherScene = m_otherBoard->scene();
    // The size matters to the expected numbers: old records store points as fractions of the
    // scene, so 0.1 and 0.2 become x = 100 and y = 100 here.
    m_scene->setSceneRect(0, 0, 1000, 500);
    m_otherScene->setSceneRect(0, 0, 1000, 500);
}

void TestBoardItems::cleanup()
{
    m_board.reset();
    m_otherBoard.reset();
}

ZelXShape *TestBoardItems::make(int type, ZelGraphicsScene *scene)
{
    if (!scene)
        scene = m_scene;
    ZelXShape *shape = ZelXShape::createShape(type, scene);
    scene->addItem(graphics(shape));
    return shape;
}

ZelXShape *TestBoardItems::draw(int type, QPointF from, QPointF to, ZelGraphicsScene *scene)
{
    ZelXShape *shape = make(type, scene);
    // The order is part of what an item expects: press, move, release. Until drawEnd the item
    // counts as unfinished and cannot be selected.
    shape->drawPt(from, false, true);
    shape->drawingPt(to);
    shape->drawEnd();
    return shape;
}

void TestBoardItems::drawnBox_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("fromCentre");
    QTest::addColumn<QPointF>("to");
    QTest::addColumn<QRectF>("expected");

    // All begin at (100, 100).
    const QPointF pressOnly(notANumber, notANumber);
    QTest::newRow("rectangle") << 1 << false << QPointF(160, 130) << QRectF(100, 100, 60, 30);
    QTest::newRow("rectangle to the upper left") << 1 << false << QPointF(40, 70) << QRectF(40, 70, 60, 30);
    // Without a height the box would be 30 by 0 and invisible; both sides grow by one instead,
    // which gives 31 by 1.
    QTest::newRow("rectangle never flat") << 1 << false << QPointF(130, 100) << QRectF(100, 100, 31, 1);
    QTest::newRow("pressed rectangle") << 1 << false << pressOnly << QRectF(100, 100, 2, 2);
    QTest::newRow("ellipse") << 6 << false << QPointF(160, 130) << QRectF(100, 100, 60, 30);
    QTest::newRow("ellipse from its centre") << 6 << true << QPointF(160, 130) << QRectF(40, 70, 120, 60);
    // With the pointer never moving, the smallest ellipse reaches 2 to each side of its centre: 98
    // to 102 in both directions. Drawn from a corner, the smallest box is 2 by 2.
    QTest::newRow("pressed ellipse from its centre") << 6 << true << pressOnly << QRectF(98, 98, 4, 4);
    // The shorter side decides: 60 across and 30 down make a circle of 30, which stays attached to
    // the starting corner. Drawn to the left it therefore begins at x = 100 - 30 = 70.
    QTest::newRow("circle") << 2 << false << QPointF(160, 130) << QRectF(100, 100, 30, 30);
    QTest::newRow("circle to the left") << 2 << false << QPointF(40, 130) << QRectF(70, 100, 30, 30);
    // From the centre the distance to the pointer is the radius: offsets of 30 and 40 give 50, so
    // the box runs from 50 to 150.
    QTest::newRow("circle by its radius") << 2 << true << QPointF(130, 140) << QRectF(50, 50, 100, 100);
    QTest::newRow("line") << 7 << false << QPointF(40, 130) << QRectF(40, 100, 60, 30);
    QTest::newRow("pressed line") << 7 << false << pressOnly << QRectF(100, 100, 0.1, 0.1);
}

void TestBoardItems::drawnBox()
{
    QFETCH(int, type);
    QFETCH(bool, fromCentre);
    QFETCH(QPointF, to);
    QFETCH(QRectF, expected);
    ZelXShape *shape = make(type);
    // Has to be set before the press. For types that are no ZelXEllipse the cast gives null and
    // the column has no effect.
    if (auto *ellipse = dynamic_cast<ZelXEllipse *>(shape))
        ellipse->setDrawFromCenter(fromCentre);
    shape->drawPt(QPointF(100, 100), false, true);
    QVERIFY(!shape->canSelect());
    if (qIsNaN(to.x()))
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("invalid point"));
    // A point that is not a number has to be dropped with a warning, leaving the geometry of the
    // press. The expected message is registered beforehand, and the test also fails if it never
    // comes.
    shape->drawingPt(to);
    shape->drawEnd();
    QVERIFY(shape->canSelect());
    COMPARE_RECTS(box(shape), expected);
    // The item's position is the centre of its box, which makes rotation turn it around its
    // middle. The circle drawn to the left, with the box (70, 100, 30, 30), sits at (85, 115).
    QCOMPARE(graphics(shape)->pos(), expected.center());
}

void TestBoardItems::shiftSnapsALine_data()
{
    QTest::addColumn<QPointF>("pointer");
    QTest::addColumn<QPointF>("snapped");
    QTest::newRow("nearly horizontal") << QPointF(100, 10) << QPointF(100, 0);
    // On a diagonal the shorter offset counts: 100 across and 90 down become 90 and 90. Near an
    // axis the longer offset is kept and the other one becomes zero.
    QTest::newRow("diagonal") << QPointF(100, 90) << QPointF(90, 90);
    QTest::newRow("diagonal upwards") << QPointF(-100, -90) << QPointF(-90, -90);
    QTest::newRow("to the left") << QPointF(-100, 10) << QPointF(-100, 0);
    QTest::newRow("nearly vertical") << QPointF(10, 100) << QPointF(0, 100);
    QTest::newRow("vertical") << QPointF(0, -40) << QPointF(0, -40);
}

void TestBoardItems::shiftSnapsALine()
{
    QFETCH(QPointF, pointer);
    QFETCH(QPointF, snapped);
    ZelXShape *line = make(ShapeLine);
    // The press gives the fixed point from which the angle is measured, so it must come before the
    // pointer is asked for.
    line->drawPt(QPointF(0, 0), false, true);
    const QVector<ZelXTabletPoint> points = line->getDrawPoints(pointer, Qt::ShiftModifier);
    QCOMPARE(points.size(), 1);
    QVERIFY(QLineF(points[0].pos(), snapped).length() < 1e-4);
}

void TestBoardItems::recordsKeepTheLook_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("compact");
    for (int type : {ShapeRectangle, ShapeCircle, ShapeEllipse, ShapeLine}) {
        QTest::addRow("type %d, full", type) << type << false;
        QTest::addRow("type %d, compact", type) << type << true;
    }
}

void TestBoardItems::recordsKeepTheLook()
{
    QFETCH(int, type);
    QFETCH(bool, compact);
    m_scene->getPaintParam()->setLineWidth(2);
    // New items take over the paint settings when they are made. Changing the style to solid
    // further down therefore leaves this first item dashed, and the two records differ in style.
    m_scene->getPaintParam()->setLineStyle(LineDashed);
    ZelXShape *dashed = draw(type, QPointF(100, 100), QPointF(260, 180));
    QCOMPARE(dashed->getLineStyle(), 1);
    if (type != ShapeLine)
        dashed->setFillColor(QColor(10, 20, 30, 40));
    dashed->setFlags(ZelXShape::FlagLockSize | 8);
    dashed->setPosAndRotation(150, 120, 30);
    m_scene->getPaintParam()->setLineStyle(LineSolid);
    // Drawn towards the upper left, unlike the first item, so that the direction of a line is
    // checked as well.
    ZelXShape *solid = draw(type, QPointF(500, 300), QPointF(400, 250));

    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    // Appends one record to the stream. The 7 is the stacking value and is expected back from the
    // item that was read.
    const auto write = [&](ZelXShape *shape) {
        shape->setVersion(40);
        if (compact)
            shape->encodeZip(out, 0, 7, false);
        else
            shape->encode(out, 0, 7);
    };
    // Compact records use single-precision numbers. The stream has to be switched before the first
    // item is written.
    if (compact)
        out.setFloatingPointPrecision(QDataStream::SinglePrecision);
    write(dashed);
    // A record of a type nobody knows, between two known ones. Its length counts the 5 bytes of
    // type and length too, so 3 bytes of content make 8. A reader can skip it by this length
    // alone, and the solid item behind it must still come out right.
    out << quint8(99) << quint32(5 + 3) << quint8(1) << quint8(2) << quint8(3);
    write(solid);

    QList<ZelXShape *> read;
    QDataStream in(bytes);
    while (!in.atEnd()) {
        quint8 code;
        quint32 length;
        in >> code >> length;
        // The length includes the 5 bytes already read, so only the rest is content. This stream
        // reads nothing but whole numbers and raw bytes, so its floating-point precision need not
        // be set.
        QByteArray record(int(length) - 5, 0);
        QCOMPARE(in.readRawData(record.data(), record.size()), record.size());
        read.append(ZelXShape::createFromData(code, record, inPlace, m_otherScene, compact, false));
        m_otherScene->addItem(graphics(read.last()));
    }
    QCOMPARE(read.size(), 3);
    QCOMPARE(look(read[0]), look(dashed));
    // An unknown type still yields an item that keeps its type number, and the scene accepts it
    // like the others.
    QCOMPARE(read[1]->getType(), 99);
    QCOMPARE(look(read[2]), look(solid));
    QCOMPARE(read[2]->getZValue(), 7);
}

void TestBoardItems::newerRecordKeepsTheOwnGeometry()
{
    ZelXShape *shape = draw(ShapeRectangle, QPointF(100, 100), QPointF(160, 130));
    shape->setPosAndRotation(100, 100, 45);
    shape->setVersion(51);
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    shape->encodeZip(stream, 0, 3, false);
    // Nobody adds this item to a scene, so the test has to own it. The first 5 bytes are cut off
    // because they are type and length, which are passed separately or not at all.
    std::unique_ptr<ZelXShape> read(
        ZelXShape::createFromData(ShapeRectangle, bytes.mid(5), inPlace, m_scene, true, false));
    // The rotation is taken from the record although the version is newer, but the size is not:
    // the item keeps the width of zero it was created with and counts as unfinished.
    QCOMPARE(read->getRotation(), 45.0);
    QCOMPARE(read->getWidth(), 0.0);
    QVERIFY(!read->isDrawFinished());

    // Without a size there is nothing to see, not even the pen.
    QImage picture(20, 20, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::white);
    const QImage blank = picture.copy();
    QPainter painter(&picture);
    graphics(read.get())->paint(&painter, nullptr, nullptr);
    QCOMPARE(picture, blank);
}

void TestBoardItems::damagedRecordKeepsTheOwnGeometry()
{
    for (int type : {ShapeRectangle, ShapeEllipse, ShapeLine}) {
        ZelXShape *shape = draw(type, QPointF(100, 100), QPointF(160, 130));
        shape->setVersion(40);
        // Neither a gigantic scale nor zero is accepted; both factors stay 1. Otherwise the record
        // written below would already begin with a useless geometry.
        shape->setCenterAndScale(130, 115, 1e20, 0);
        QCOMPARE(QSizeF(shape->getScaleX(), shape->getScaleY()), QSizeF(1, 1));
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        shape->encode(stream, 0, 3);
        // The last double of the corners; boxes have their fill colour behind it.
        const int fillColour = type == ShapeLine ? 0 : 4;
        std::unique_ptr<ZelXShape> read;
        for (int damage : {0xFF, 0x77}) { // no number, and one so large that its dashes would never be painted
            std::memset(bytes.data() + bytes.size() - fillColour - 8, damage, 8);
            QTest::ignoreMessage(QtWarningMsg, QRegularExpression("without usable geometry: " + QString::number(type)));
            read.reset(ZelXShape::createFromData(type, bytes.mid(5), inPlace, m_scene, false, false));
            QCOMPARE(read->getWidth(), 0.0);
        }
        // A missing scale must not send the item to infinity with its next move.
        bytes.resize(46);
        read.reset(ZelXShape::createFromData(type, bytes.mid(5), inPlace, m_scene, false, false));
        read->setPos(10, 10);
        QVERIFY(qIsFinite(graphics(read.get())->x()));
    }
}

void TestBoardItems::oldRecords_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QVector<QPointF>>("points");
    QTest::addColumn<int>("claimed");
    QTest::addColumn<QRectF>("expected");

    using Points = QVector<QPointF>;
    // Where a rectangle or a circle finds no usable points, its box is expected at this far-off
    // place with no size. A line in the same situation ends with an empty rectangle at the origin.
    const QRectF none(999999999999.0, 999999999999.0, 0, 0);
    // As fractions of the 1000 by 500 scene these are (100, 100) and (160, 130), hence the box of
    // 60 by 30 in the rows using them.
    const Points two{QPointF(0.1, 0.2), QPointF(0.16, 0.26)};
    QTest::newRow("rectangle") << 1 << two << 2 << QRectF(100, 100, 60, 30);
    // The claimed number is far above the two points stored. The reader has to go by the bytes
    // that are there.
    QTest::newRow("rectangle claims more") << 1 << two << 1000000 << QRectF(100, 100, 60, 30);
    QTest::newRow("rectangle without points") << 1 << Points() << 2 << none;
    QTest::newRow("line") << 7 << two << 2 << QRectF(100, 100, 60, 30);
    QTest::newRow("line with one point") << 7 << Points{QPointF(0.1, 0.2)} << 2 << QRectF();
    QTest::newRow("line to nowhere") << 7 << Points{QPointF(0.1, 0.2), QPointF(notANumber, 0)} << 2 << QRectF();
    QTest::newRow("ellipse around its first point")
        << 6 << Points{QPointF(0.5, 0.5), QPointF(0.6, 0.7)} << 2 << QRectF(400, 150, 200, 200);
    // Centre (500, 250) and a second point at (530, 290): 30 and 40 make a radius of 50, so the
    // box begins at (450, 200) and is 100 wide.
    QTest::newRow("circle") << 2 << Points{QPointF(0.5, 0.5), QPointF(0.53, 0.58)} << 2 << QRectF(450, 200, 100, 100);
    QTest::newRow("circle claims more") << 2 << Points{QPointF(0.5, 0.5)} << 2 << none;
}

void TestBoardItems::oldRecords()
{
    QFETCH(int, type);
    QFETCH(QVector<QPointF>, points);
    QFETCH(int, claimed);
    QFETCH(QRectF, expected);
    ZelXShape *shape = make(type);
    const QByteArray bytes = oldRecord(points, quint32(claimed));
    QDataStream stream(bytes);
    shape->deserialize(stream);
    COMPARE_RECTS(box(shape), expected);
    QCOMPARE(shape->getPenWidth(), 3);
    QCOMPARE(shape->getLineColor(), QColor(Qt::red));
    // Reading the marker shows that the item consumed exactly its own record, even when the
    // claimed number of points was wrong. Whatever follows in a stream depends on that.
    quint32 next;
    stream >> next;
    QCOMPARE(next, 0xABCDu);
}

void TestBoardItems::oldCircleIsSolid()
{
    // Gives the new circle dashes first, since otherwise a solid line after reading would prove
    // nothing. Reading the old record has to replace the style the item got from the board.
    m_scene->getPaintParam()->setLineStyle(LineDashed);
    ZelXShape *shape = make(ShapeCircle);
    QCOMPARE(shape->getLineStyle(), 1);
    const QByteArray bytes = oldRecord({QPointF(0.5, 0.5), QPointF(0.53, 0.58)}, 2);
    QDataStream stream(bytes);
    shape->deserialize(stream);
    QCOMPARE(shape->getLineStyle(), 0);
}

void TestBoardItems::otherBoardShowsTheSame_data()
{
    QTest::addColumn<int>("type");
    for (int type : {ShapeRectangle, ShapeCircle, ShapeEllipse, ShapeLine})
        QTest::addRow("type %d", type) << type;
}

void TestBoardItems::otherBoardShowsTheSame()
{
    QFETCH(int, type);
    TestChannel channel;
    // Both boards join before anything is drawn, so that the second one gets the item from its
    // first point on.
    channel.join(*m_board);
    channel.join(*m_otherBoard);
    m_scene->getPaintParam()->setLineWidth(2);
    m_scene->getPaintParam()->setLineStyle(LineDashed);
    // Three points, going up and to the left, so that the other board also has to follow a move in
    // between and the direction of a line.
    ZelXShape *shape = m_board->draw({QPointF(300, 200), QPointF(200, 180), QPointF(120, 20)}, type);
    channel.deliverAll();
    QCOMPARE(m_otherBoard->content(), m_board->content());
    QCOMPARE(look(m_otherScene->findShape(shape->getItemId())), look(shape));

    // An item that is announced when it is there, like a pasted one.
    ZelXShape *copy = shape->clone();
    copy->sendShape(false);
    channel.deliverAll();
    QCOMPARE(m_otherBoard->content().size(), 2);
    QCOMPARE(m_otherBoard->content(), m_board->content());
    QCOMPARE(look(m_otherScene->findShape(copy->getItemId())), look(shape));
}

void TestBoardItems::copyLiesBesideTheItem()
{
    ZelXShape *shape = draw(ShapeRectangle, QPointF(100, 100), QPointF(160, 130));
    // Shifts by 20 in both directions. The copy belongs to the caller, is in no scene yet and has
    // a number of its own, so it can live beside its source.
    std::unique_ptr<ZelXShape> copy(shape->copyShape({20, 20, 1, 1}, 4));
    COMPARE_RECTS(box(copy.get()), box(shape).translated(20, 20));
    QCOMPARE(copy->getZValue(), 4);
    QVERIFY(copy->getItemId() != shape->getItemId());
}

void TestBoardItems::flagsDecideWhatIsAllowed()
{
    ZelXShape *shape = draw(ShapeRectangle, QPointF(100, 100), QPointF(160, 130));
    const auto allowed = [shape] {
        return QVector<bool>{shape->canSelect(), shape->canDelete(), shape->canCopy(), shape->canRotate(),
                             shape->canResize()};
    };
    shape->setFlags(ZelXShape::FlagLockSize);
    QCOMPARE(allowed(), QVector<bool>({true, true, true, true, false}));
    // Locking everything replaces the flags set before: the value afterwards is exactly
    // FlagLockAll. The item can still be selected, but not deleted, copied, turned or resized.
    shape->setLockAll(true);
    QCOMPARE(shape->getFlags(), quint32(ZelXShape::FlagLockAll));
    QCOMPARE(allowed(), QVector<bool>({true, false, false, false, false}));
    // As a document brings it back.
    const std::unique_ptr<ZelXShape> stored(shape->copyShape({}, 1));
    QVERIFY(!stored->canDelete() && !stored->canResize());
    shape->setFlags(0);
    QCOMPARE(allowed(), QVector<bool>(5, true));
}

void TestBoardItems::withoutAViewThereAreNoItems()
{
    ZelXShape *shape = draw(ShapeRectangle, QPointF(100, 100), QPointF(160, 130));
    ZelXShape *line = draw(ShapeLine, QPointF(100, 100), QPointF(160, 130));
    // A second view on the same scene is enough: from then on createShape, copyShape and clone
    // give null for this scene. The two items had to be made before it.
    QGraphicsView second(m_scene);
    QVERIFY(!ZelXShape::createShape(ShapeRectangle, m_scene));
    QVERIFY(!shape->copyShape(inPlace, 0));
    QVERIFY(!shape->clone());
    QVERIFY(!line->clone());
}

void TestBoardItems::pressBesideAThinLine()
{
    m_scene->getPaintParam()->setLineWidth(2);
    ZelXShape *under = draw(ShapeLine, QPointF(100, 100), QPointF(300, 100.2));
    ZelXShape *above = draw(ShapeLine, QPointF(200, 50), QPointF(200.2, 150));
    under->setZValue(1);
    above->setZValue(2);
    // The line is only 2 wide, but a press 6.45 from its middle still hits it, and one 7.95 away
    // does not. The pen's own half width is 1, the rest is tolerance.
    QCOMPARE(itemsAtScenePoint(m_scene, QPointF(150, 106.5)), QList<ZelXShape *>{under});
    QVERIFY(itemsAtScenePoint(m_scene, QPointF(150, 108)).isEmpty());
    // The point is about 4.9 away from both lines, so both are found, the one with the higher
    // stacking value first.
    QCOMPARE(itemsAtScenePoint(m_scene, QPointF(205, 105)), (QList<ZelXShape *>{above, under}));
}

void TestBoardItems::pressOnInkHits_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<double>("size");
    QTest::addColumn<int>("penWidth");
    for (int type :
         {ShapeRectangle, ShapeLine, ShapeEllipse, ShapeCircle, ShapeStroke, ShapeHighlighter, ShapePressureStroke}) {
        // Dots are made with pens only.
        for (double size : {type == ShapeLine ? 1.0 : 0.0, 3.0, 8.0, 60.0}) {
            for (int penWidth : {2, 36})
                QTest::addRow("type %d, %g wide, pen %d", type, size, penWidth) << type << size << penWidth;
        }
    }
}

void TestBoardItems::pressOnInkHits()
{
    QFETCH(int, type);
    QFETCH(double, size);
    QFETCH(int, penWidth);
    m_scene->getPaintParam()->setLineColor(Qt::red);
    m_scene->getPaintParam()->setLineWidth(penWidth);
    const QPointF centre(150, 150);
    QVector<QPointF> points = {centre, centre + QPointF(size, size)};
    // Pens get a closed ring of 13 points, 30 degrees apart, with the given size as its diameter.
    // With size 0 there is a single point, a dot. The other types are described by two corners.
    if (type == ShapeStroke || type == ShapeHighlighter || type == ShapePressureStroke) {
        points.clear();
        for (int i = 0; i <= (size > 0 ? 12 : 0); ++i)
            points.append(centre + size / 2 * QPointF(std::cos(i * M_PI / 6), std::sin(i * M_PI / 6)));
    }
    ZelXShape *shape = m_board->draw(points, type);
    QImage image(300, 300, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    // An empty target means the whole image, and the source has the same 300 by 300, so one pixel
    // is one scene unit. The hit test below relies on this when it turns pixels into scene points.
    m_scene->render(&painter, QRectF(), image.rect());
    // Some ink may be translucent, so full opacity cannot be expected. The strongest pixel in row
    // 150, which every item here touches, sets the measure: 255 would make everything from 229 up
    // count as ink.
    int darkest = 0;
    for (int x = 0; x < image.width(); ++x)
        darkest = qMax(darkest, qAlpha(image.pixel(x, 150)));
    // The soft edge of the ink does not count.
    const int solid = darkest * 9 / 10;
    QVERIFY(solid > 0);
    // A wide pen leaves no hole in a small item.
    if (2 * size < penWidth)
        QVERIFY(qAlpha(image.pixel(((points.first() + points.last()) / 2).toPoint())) >= solid);
    // A wide pen paints many more pixels, so they are sampled: each one for a pen of 2, each
    // seventh in both directions for a pen of 36.
    const int step = penWidth / 6 + 1;
    for (int y = 0; y < image.height(); y += step) {
        for (int x = 0; x < image.width(); x += step) {
            if (qAlpha(image.pixel(x, y)) < solid)
                continue;
            // Half a unit is added to test the middle of the pixel and not its upper left corner.
            QVERIFY2(itemsAtScenePoint(m_scene, QPointF(x + 0.5, y + 0.5)).contains(shape),
                     qPrintable(QString("%1, %2").arg(x).arg(y)));
        }
    }
}

void TestBoardItems::onlyFilledItemsAreHitInside()
{
    for (int type : {ShapeRectangle, ShapeEllipse}) {
        ZelXShape *shape = draw(type, QPointF(100, 100), QPointF(300, 200));
        QVERIFY(itemsAtScenePoint(m_scene, QPointF(200, 150)).isEmpty());
        // The faintest possible fill is enough to make the inside respond to a press; only the
        // opacity being above zero counts.
        shape->setFillColor(QColor(0, 0, 0, 1));
        QCOMPARE(itemsAtScenePoint(m_scene, QPointF(200, 150)), QList<ZelXShape *>{shape});
        // setPos takes the upper left corner of the box, so an item of 200 by 100 has its middle
        // at (500, 150) afterwards. The area for hits has to move with it.
        shape->setPos(400, 100);
        QVERIFY(itemsAtScenePoint(m_scene, QPointF(200, 150)).isEmpty());
        QCOMPARE(itemsAtScenePoint(m_scene, QPointF(500, 150)), QList<ZelXShape *>{shape});
        // The item stays on the board. If it kept its fill, it would also be found at (500, 150)
        // when the next type is moved there.
        shape->setFillColor(QColor(Qt::transparent));
    }
}

void TestBoardItems::selectionToolHasTheMoveCursor()
{
    const BoardToolBase select(ZelPainterBase::ModeSelect);
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    // One item exists before the selection tool is chosen and one is made while it is active. The
    // cursor has to reach both, and has to leave both when a pen is chosen.
    QGraphicsItem *before = graphics(draw(ShapeLine, QPointF(100, 100), QPointF(160, 130)));
    m_board->view()->setBoardToolNew(&select);
    QGraphicsItem *after = graphics(draw(ShapeCircle, QPointF(100, 100), QPointF(160, 130)));
    QVERIFY(before->hasCursor() && after->hasCursor());
    m_board->view()->setBoardToolNew(&pen);
    QVERIFY(!before->hasCursor() && !after->hasCursor());
}

void TestBoardItems::decorations()
{
    ZelXShape *shape = draw(ShapeRectangle, QPointF(12, 12), QPointF(108, 108));
    shape->setPenWidth(4);
    // Looks for a symbol by type: the pointer passed in is null and serves only to name the class.
    // The negative rectangle means that there is no such symbol, which differs from a symbol with
    // empty bounds.
    const auto symbol = [this](auto *kind) {
        for (QGraphicsItem *item : m_scene->items()) {
            if (auto *found = dynamic_cast<decltype(kind)>(item))
                return found->boundingRect();
        }
        return QRectF(-1, -1, -1, -1);
    };
    ZelXPromptSymbol *prompt = nullptr;
    ZelXSelectedSymbol *frame = nullptr;
    const QRectF none(-1, -1, -1, -1);

    shape->addPromptSymbol();
    // After the first call the symbol exists but covers nothing; the second call gives it its
    // bounds.
    QCOMPARE(symbol(prompt), QRectF());
    shape->addPromptSymbol();
    // With half the pen of 4 the rectangle reaches from 10 to 110. The symbol keeps the left and
    // lower edges and extends 9 further at the top and on the right: x from 10 to 119, y from 1 to
    // 110.
    COMPARE_RECTS(symbol(prompt), QRectF(10, 1, 109, 109));
    shape->removePromptSymbol();
    QCOMPARE(symbol(prompt), none);

    shape->addSelectedSymbol();
    // An item that is not locked gets no frame from this call.
    QCOMPARE(symbol(frame), none);
    shape->setFlags(ZelXShape::FlagLockAll);
    shape->addSelectedSymbol();
    // Half a unit outside the painted edge on each side: 9.5 to 110.5, so 101 wide.
    COMPARE_RECTS(symbol(frame), QRectF(9.5, 9.5, 101, 101));
    shape->removeSelectedSymbol();
    QCOMPARE(symbol(frame), none);

    // Whoever takes a locked item off the board need not know of its frame.
    shape->addSelectedSymbol();
    delete shape;
    QCOMPARE(symbol(frame), none);
    shape = m_board->draw({QPointF(100, 100), QPointF(200, 150)}, ShapeRectangle);
    shape->setFlags(ZelXShape::FlagLockAll);
    shape->addSelectedSymbol();
    QVERIFY(symbol(frame) != none);
    m_scene->userRemoveShape(shape, true);
    QCOMPARE(symbol(frame), none);
}

/** A page full of them took minutes to paint. */
void TestBoardItems::finestDashesAreSolid()
{
    ZelXShape *ellipse = m_board->draw({QPointF(100, 100), QPointF(500, 400)}, ShapeEllipse);
    ellipse->setLineColor(QColor(Qt::red));
    for (const int width : {1, 40}) {
        // An empty pattern is a solid line. It serves as the picture with which the finest dashes
        // must agree pixel by pixel, with a thin and with a wide pen.
        ellipse->setPenWidthAndDash(width, {});
        const QImage solid = m_board->grab();
        ellipse->setPenWidthAndDash(width, {1, 2});
        QVERIFY(m_board->grab() == solid);
    }
    // The counter-check: coarser dashes do change the picture. Without it, the equality above
    // would also hold if no dashes were ever painted.
    ellipse->setPenWidthAndDash(1, {4, 4});
    const QImage dashed = m_board->grab();
    ellipse->setPenWidthAndDash(1, {});
    QVERIFY(m_board->grab() != dashed);
}

void TestBoardItems::removedDashesLeaveNothingBehind()
{
    // Collects the regions of all paint events of the widget it watches. It returns false, so the
    // widget still handles each event itself.
    class PaintWatcher : public QObject
    {
    public:
        QRegion painted;

    private:
        bool eventFilter(QObject *, QEvent *event) override
        {
            if (event->type() == QEvent::Paint)
                painted |= static_cast<QPaintEvent *>(event)->region();
            return false;
        }
    };

    ZelGraphicsView *view = m_board->view();
    // A hidden widget gets no paint events, so the view has to be on the screen before anything
    // can be watched.
    view->show();
    QVERIFY(QTest::qWaitForWindowExposed(view));
    ZelXShape *line = m_board->draw({QPointF(100, 100), QPointF(200, 200)}, ShapeLine);
    line->setPenWidthAndDash(40, {40, 40});
    // Lets the painting of the new line happen before the watcher is installed. Otherwise the
    // point below could be covered by that and not by the removal.
    QCoreApplication::processEvents();
    PaintWatcher watcher;
    view->viewport()->installEventFilter(&watcher);
    m_scene->userRemoveShape(line, true);
    QTRY_VERIFY(!watcher.painted.isEmpty());
    // The square end of the first dash reaches beyond the bounds of the line.
    QVERIFY(watcher.painted.contains(view->mapFromScene(QPointF(100 - 38 * M_SQRT1_2, 100))));
}

void TestBoardItems::damagedGeometryDataChangeNothing_data()
{
    QTest::addColumn<int>("type");
    for (int type : {ShapeRectangle, ShapeEllipse, ShapeLine})
        QTest::addRow("type %d", type) << type;
}

void TestBoardItems::damagedGeometryDataChangeNothing()
{
    QFETCH(int, type);
    ZelXShape *shape = draw(type, QPointF(100, 100), QPointF(160, 130));
    for (bool compact : {true, false}) {
        const QByteArray data = shape->getGeometryData(compact);
        QCOMPARE(data.size(), compact ? 18 : 36);
        // Tries every length shorter than the full data, down to none at all. Each of them has to
        // be refused as a whole, without taking over the part that could be read.
        for (int length = 0; length < data.size(); ++length)
            shape->setGeometryData(data.left(length), compact);
        for (char damage : {'\xFF', '\x77'})
            shape->setGeometryData(data.left(data.size() - 8) + QByteArray(8, damage), compact);
        COMPARE_RECTS(box(shape), QRectF(100, 100, 60, 30));
        QVERIFY(shape->isDrawFinished());
    }
}

void TestBoardItems::lockedItemKeepsItsSize_data()
{
    // The same three types are wanted, so the rows of the other test are reused.
    damagedGeometryDataChangeNothing_data();
}

void TestBoardItems::lockedItemKeepsItsSize()
{
    QFETCH(int, type);
    ZelXShape *shape = draw(type, QPointF(100, 100), QPointF(160, 130));
    // Begins a resize while the item is still free, then moves, turns and locks it. What was
    // remembered at this start, a box at (100, 100), must not come back in any of the steps below.
    shape->calcuSizeStart(shape->getSceneRect(), HandleBottomRight, true, false);
    shape->setPosAndRotation(300, 200, 90);
    shape->setFlags(ZelXShape::FlagLockSize);
    // By the pen, by a pinch, by a handle.
    shape->calcuSizeStart(QRectF(), -1, true, true);
    shape->setGeometryData(shape->calcuSize(QPointF(450, 300), true, true), true);
    COMPARE_RECTS(box(shape), QRectF(300, 200, 60, 30));
    shape->startScale(true);
    shape->setGeometryData(shape->scaleBy(3, true), true);
    COMPARE_RECTS(box(shape), QRectF(300, 200, 60, 30));
    shape->calcuSizeStart(shape->getSceneRect(), HandleBottomRight, true, false);
    shape->setGeometryData(shape->calcuSize(QPointF(450, 300), true, false), true);
    COMPARE_RECTS(box(shape), QRectF(300, 200, 60, 30));
}

void TestBoardItems::turnedItemFollowsItsHandleOnBothBoards_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<double>("rotation");
    for (int type : {ShapeRectangle, ShapeEllipse, ShapeLine}) {
        for (double rotation : {0.0, 30.0, -150.0})
            QTest::addRow("type %d at %g", type, rotation) << type << rotation;
    }
}

void TestBoardItems::turnedItemFollowsItsHandleOnBothBoards()
{
    QFETCH(int, type);
    QFETCH(double, rotation);
    TestChannel channel;
    channel.join(*m_board);
    channel.join(*m_otherBoard);
    ZelXShape *shape = m_board->draw({QPointF(300, 200), QPointF(400, 260)}, type);
    channel.deliverAll();
    shape->setPosAndRotation(300, 200, rotation);
    // Turned by hand on both boards, so that they agree before the command begins; the later
    // comparison then concerns only the resize.
    m_otherScene->findShape(shape->getItemId())->setPosAndRotation(300, 200, rotation);
    const QStringList before = m_board->content();

    auto *resize = dynamic_cast<Board::CommandChangeSize *>(
        Board::createCommand(Board::TypeChangeSize2, m_scene, m_board->view(), true));
    const QRectF frame = shape->getSceneRect();
    // The command is added again after each stage: once begun, once for each step and once
    // finished. The same object carries all of them.
    resize->startResize({shape}, frame, HandleBottomRight, false);
    m_scene->addCommand(resize);
    // Half the frame's size beyond its corner, so the item should end 1.5 times as large.
    const QPointF pointer = frame.bottomRight() + QPointF(frame.width(), frame.height()) / 2;
    // The first step goes to the centre and shrinks the item to half. The second must be measured
    // from the frame at the beginning, not from the shrunken one, or the end would miss the
    // pointer.
    for (const QPointF &step : {frame.center(), pointer}) {
        resize->resizeTo(step, false);
        m_scene->addCommand(resize);
    }
    resize->finish();
    m_scene->addCommand(resize);
    channel.deliverAll();

    QCOMPARE(m_otherBoard->content(), m_board->content());
    // The corner across stays, the dragged one is under the pointer, and the proportions are the same. The pen is not
    // stretched with the item.
    const double pen = shape->getPenWidth();
    QVERIFY(QLineF(shape->getSceneRect().topLeft(), frame.topLeft()).length() < pen);
    QVERIFY(QLineF(shape->getSceneRect().bottomRight(), pointer).length() < pen);
    QVERIFY(qAbs(shape->getWidth() / shape->getHeight() - 100.0 / 60.0) < 1e-3);

    // The contents to compare with were noted after the turning, so undo has to bring back the
    // turned item in its old size, on both boards.
    m_scene->undo();
    channel.deliverAll();
    QCOMPARE(m_board->content(), before);
    QCOMPARE(m_otherBoard->content(), before);
}

void TestBoardItems::undoGetsTheGeometryFromBefore()
{
    ZelXShape *shape = draw(ShapeEllipse, QPointF(100, 100), QPointF(160, 130));
    const QByteArray before = shape->getGeometryData(true);
    shape->startScale(true);
    shape->setGeometryData(shape->scaleBy(2, true), true);
    // Doubled around its centre (130, 115): 60 by 30 becomes 120 by 60 and begins at (70, 85).
    COMPARE_RECTS(box(shape), QRectF(70, 85, 120, 60));
    // While the pinch is going on, the item still hands out the geometry from its start, which is
    // what undo needs. Only setBoxGeometry(true) makes it hand out the present one; with false
    // nothing changes.
    QCOMPARE(shape->getGeometryData(true), before);
    shape->setBoxGeometry(false);
    QCOMPARE(shape->getGeometryData(true), before);
    shape->setBoxGeometry(true);
    QVERIFY(shape->getGeometryData(true) != before);
    shape->setGeometryData(before, true);
    COMPARE_RECTS(box(shape), QRectF(100, 100, 60, 30));
}

void TestBoardItems::draggedEndOfALine()
{
    ZelXShape *line = draw(ShapeLine, QPointF(0, 0), QPointF(100, 0));
    // For the pen, calcuSizeStart returns nothing, and calcuSize changes the item directly, as the
    // box checked below shows.
    QVERIFY(line->calcuSizeStart(QRectF(), -1, true, true).isEmpty());
    // The first pointer selects the end to be moved: (90, 10) is close to (100, 0), so (0, 0)
    // stays fixed. The choice holds until the next start.
    line->calcuSize(QPointF(90, 10), true, true);
    COMPARE_RECTS(box(line), QRectF(0, 0, 90, 10));
    // The same end stays while the other passes it.
    line->calcuSize(QPointF(-50, 40), true, true);
    COMPARE_RECTS(box(line), QRectF(-50, 0, 50, 40));

    // The line now runs from (250, 200) to (200, 240). The pointer at (300, 200) is 50 from the
    // first of these and about 108 from the other, so this time the end that was fixed before
    // moves, and (200, 240) stays.
    line->setPos(200, 200);
    line->calcuSizeStart(QRectF(), -1, true, true);
    line->calcuSize(QPointF(300, 200), true, true);
    COMPARE_RECTS(box(line), QRectF(200, 200, 100, 40));

    // A turned line, from (500, 50) down to (500, 150).
    auto *turned = dynamic_cast<QGraphicsLineItem *>(draw(ShapeLine, QPointF(450, 100), QPointF(550, 100)));
    auto *shape = dynamic_cast<ZelXShape *>(turned);
    shape->setPosAndRotation(450, 100, 90);
    shape->calcuSizeStart(QRectF(), -1, true, true);
    for (const QPointF &pointer : {QPointF(500, 160), QPointF(580, 130)}) {
        shape->setGeometryData(shape->calcuSize(pointer, true, true), true);
        // p2 holds the point where drawing began, here (450, 100), which the turn by 90 degrees
        // around (500, 100) brings to (500, 50). Changing the length also moves the centre, so the
        // position has to be corrected for the fixed end to stay.
        QVERIFY(QLineF(turned->mapToScene(turned->line().p2()), QPointF(500, 50)).length() < 1e-3);
        QVERIFY(QLineF(turned->mapToScene(turned->line().p1()), pointer).length() < 1e-3);
    }
}

void TestBoardItems::penSetsTheSizeOfARecognisedShape()
{
    m_scene->getPaintParam()->setLineWidth(2);
    for (int type : {ShapeRectangle, ShapeEllipse}) {
        // One unit inside the intended frame on each side, because the pen of 2 adds one unit
        // there: painted, the item fills exactly 400 to 500 and 200 to 250.
        ZelXShape *shape = draw(type, QPointF(401, 201), QPointF(499, 249));
        const QRectF start(400, 200, 100, 50);
        // The pen stands on a corner of the rectangle, on the right side of the ellipse.
        const QPointF reference = type == ShapeRectangle ? start.bottomRight() : QPointF(500, 225);
        // Places the pen on the ray from the centre through the reference point. A factor of 2 is
        // twice as far from the centre as the outline and asks for twice the size.
        const auto step = [&](double factor) {
            shape->calcuSize(start.center() + (reference - start.center()) * factor, true, true);
        };
        QVERIFY(shape->calcuSizeStart(QRectF(), -1, true, true).isEmpty());
        // The first position gives the distance against which the later ones are measured, so it
        // must come before any other factor.
        step(1);
        step(2);
        const QRectF doubled(350, 175, 200, 100);
        COMPARE_RECTS(box(shape), doubled);
        QTest::ignoreMessage(QtWarningMsg, "newSceneRectF out of view screen.");
        // Twenty times the size would leave the view, and a tenth is too small. Both are refused,
        // and the item keeps the last size that was accepted.
        step(20);
        COMPARE_RECTS(box(shape), doubled);
        step(0.1);
        COMPARE_RECTS(box(shape), doubled);

        // The next one begins with the shape as it is now.
        shape->setPos(100, 100);
        shape->calcuSizeStart(QRectF(), -1, true, true);
        shape->calcuSize(QPointF(300, 200), true, true);
        // The item now covers 100 to 300 and 100 to 200, and the pen starts at its corner, so its
        // size should hardly change. The bounds are loose on purpose, but a start taken from the
        // former place at (350, 175) would miss them.
        QVERIFY(box(shape).contains(QPointF(200, 150)) && box(shape).width() < 260);
    }
}

void TestBoardItems::pinchedItemStaysInView()
{
    const QPointF corner = m_board->view()->getVisibleSceneRect().bottomRight();
    for (int type : {ShapeRectangle, ShapeEllipse}) {
        ZelXShape *shape = draw(type, corner + QPointF(200, 100), corner + QPointF(300, 150));
        shape->startScale(true);
        // A factor of 1 changes no size, so any movement comes from the rule that an item must not
        // be lost outside the view.
        shape->setGeometryData(shape->scaleBy(1, true), true);
        // The item lay 200 and 100 beyond the lower right corner of the visible area. It is
        // brought back just far enough for 48 units to show in each direction; the rest may stay
        // outside.
        COMPARE_RECTS(box(shape), QRectF(corner - QPointF(48, 48), QSizeF(100, 50)));
    }
}

// Creates the application object that the views and painting need, then runs the slots. The
// include below brings in the code moc generates for a Q_OBJECT class defined in a source file.
QTEST_MAIN(TestBoardItems)

#include "tst_boarditems.moc"
